#include "labels/forms/RegistroDeTelas.h"

#include "core/Dados.h"
#include "core/forms/FormConsulta.h"
#include "labels/ImpressaoDeEtiquetas.h"
#include "labels/forms/FormEtiq_Avulso.h"
#include "sales/TelasDeVendas.h"

namespace {

void abreMenuDeEtiquetas()
{
    using enum ModoDeEtiquetas;
    const QList<std::pair<QString, ModoDeEtiquetas>> modos{{"&1.Produtos", Produtos},
                                                           {"&2.Itens Alterados", Alterados},
                                                           {"&3.Itens com Preço de Venda Alterado", PrecoAlterado},
                                                           {"&4.Itens em Promoção", EmPromocao},
                                                           {"&5.Itens Recebidos por Período", Recebidos},
                                                           {"&6.Itens Recebidos por Nota", RecebidosPorNota},
                                                           {"&7.Clientes", Clientes},
                                                           {"&8.Fornecedores", Fornecedores}};
    Escolha escolha{.titulo = "Etiquetas"};
    for (const auto& [legenda, modo] : modos)
        escolha.opcoes << legenda;
    if (const auto escolhida = EscolheOpcao(escolha))
        TFormEtiq_Avulso(modos[escolhida->indice].second).exibe();
}

int escolheLayout(const TelaEscolheLayout& tela)
{
    const Resultado layouts = LayoutsDasFontes(BancoCentral(), {tela.fonte});
    if (layouts.vazio()) {
        MsgAtencao(AvisoDeLayoutAusente(tela.documento));
        return 0;
    }
    const auto layout =
        layouts.tamanho() == 1 ? layouts.primeira() : MostraConsulta(layouts, "Emissão " + tela.documento);
    return layout ? (*layout)["codigo"].inteiro() : 0;
}

void imprimeDocumento(const TelaImprimeLayout& tela)
{
    etiq_ImprimeEtiquetas(BancoCentral(),
                          {.layout = tela.layout,
                           .fonte = tela.fonte,
                           .registros = {{.codigo = tela.codigo}},
                           .direto = !tela.visualizar,
                           .copias = tela.copias,
                           .impressora = tela.impressora});
}

} // namespace

void RegistraTelasDeEtiquetas()
{
    RegistraTela<TelaMenuEtiquetas>([](const auto&) { abreMenuDeEtiquetas(); });
    RegistraTela<TelaEtiquetasDeProdutos>([](const auto& tela) {
        TFormEtiq_Avulso(ModoDeEtiquetas::Produtos, ItensPreSelecionados(BancoCentral(), tela.registros)).exibe();
    });
    RegistraTela<TelaEtiquetasDeLinhas>([](const auto& tela) { TFormEtiq_Avulso{tela}.exibe(); });
    RegistraTela<TelaEtiquetaDoProduto>(
        [](const auto& tela) { TFormEtiq_Avulso(LinhasDoProduto(BancoCentral(), tela.produto)).exibe(); });
    RegistraTela<TelaEscolheLayout>(escolheLayout);
    RegistraTela<TelaImprimeLayout>(imprimeDocumento);
    RegistraTela<TelaImprimeLayoutDav>([](const auto& tela) {
        imprimeDocumento({.layout = tela.layout,
                          .fonte = FonteDoLayout::dav,
                          .codigo = tela.dav,
                          .visualizar = tela.visualizar,
                          .copias = tela.copias});
    });
}
