#include "sales/TrocaDePlano.h"

#include "core/Configuracao.h"
#include "sales/Carga.h"
#include "sales/TelasDeVendas.h"
#include "stock/ProdutoAtual.h"

namespace {

/// A plan that is no cheaper and allows no less discount leaves every line within its limits.
bool trocaInofensiva(Banco& banco, int atual, int novo)
{
    return banco
        .escalar("SELECT n.descacresi >= a.descacresi AND n.descmaxi >= a.descmaxi "
                 "FROM at_planove a, at_planove n WHERE a.codigo = $1 AND n.codigo = $2",
                 {atual, novo})
        .logico();
}

/// Answers whether the lines' discounts are to go.
bool confirmaTroca(const tve_Venda& venda)
{
    MsgStatus("Aguarde, verificando ocorrências do Plano...");
    const bool comDesconto = std::ranges::any_of(venda.itens, [](const tve_Itens& item) { return item.descAcres < 0; });
    if (!PerguntaSimNao(comDesconto ? "Há aplicação de desconto informado nos itens.\n"
                                      "A alteração do plano implicará na perda dos descontos lançados.\n"
                                      "Deseja continuar?\n\nObs.: A operação não poderá ser desfeita."
                                    : "Confirma alteração do plano de venda?")) {
        throw Abortado();
    }
    return comDesconto;
}

void reajusta(Banco& banco, tve_Itens& item, int tabela)
{
    const bool peloEan = tConfig::EstEmbalagemPorItem() && !item.eanEmb.isEmpty();
    const auto embalagem = peloEan ? EscolhaDeEmbalagem::Todas
        : item.embalagem != 0      ? EscolhaDeEmbalagem::SoAcabados
                                   : EscolhaDeEmbalagem::Nenhuma;
    const auto produto = est_PesquisaProduto(banco,
                                             {.texto = peloEan ? item.eanEmb : QString::number(item.codProd),
                                              .tabelaPreco = tabela,
                                              .embalagem = embalagem,
                                              .soCodigo = !peloEan,
                                              .inativos = true});
    if (produto && produto->codigo == item.codProd) {
        const Fracao embalagens = item.fator / (peloEan ? produto->fatorEan : 1);
        item.unitarioTab = produto->vendaPadrao * embalagens;
        item.unitario = produto->venda * embalagens;
    }
    item.total = RoundToCurr(2, item.unitario * item.quant + item.descAcres);
}

void reajustaItens(Banco& banco, tve_Venda& venda, bool tiraDescontos)
{
    for (tve_Itens& item : venda.itens) {
        MsgStatus("Reajustando plano de pagamento...", static_cast<int>(100 * item.seq / venda.itens.size()));
        if (tiraDescontos && item.descAcres < 0)
            item.descAcres = 0;
        reajusta(banco, item, venda.plano.codigo);
    }
}

} // namespace

void vnd_AlteraPlano(Banco& banco, tve_Venda& venda, bool perguntaPrecos)
{
    venda.precosReajustados = false;
    const int novo = AbreTela(TelaEscolhePlano{venda.plano.codigo});
    if (novo == 0)
        AbortaComMsg("Operação cancelada pelo usuário.");
    const bool tiraDescontos = !trocaInofensiva(banco, venda.plano.codigo, novo) && confirmaTroca(venda);

    const StatusEmCurso status("Reajustando plano de pagamento...");
    tve_Venda alterada = venda;
    if (perguntaPrecos && !PerguntaSimNao("Deseja atualizar os preços já laçados?")) {
        alterada.plano.codigo = novo;
    } else {
        vnd_CarregaPlano(banco, alterada, novo);
        alterada.precosReajustados = true;
        if (tConfig::AtTabPreco())
            reajustaItens(banco, alterada, tiraDescontos);
    }
    MsgStatus("Finalizando alteração do plano...");
    vnd_TotalizaVenda(alterada);
    venda = alterada;
}
