#include "pos/itens/Quantidade.h"

#include "platform/Formatos.h"
#include "pos/itens/Liberacoes.h"
#include "sales/Devolucao.h"
#include "stock/Produtos.h"
#include "till_state/Modo.h"

#include <QDeadlineTimer>

using namespace std::chrono_literals;

namespace {

constexpr Currency maiorQuantidade = 9999.999_rs;

bool vendidoAPeso(const EstcodDbf& cadastro)
{
    return cadastro.balanca && est_CasasDecimaisUnidade(cadastro.un) > 0;
}

/// The code is often typed while the scale is still settling.
LeituraBalanca pesoEstavel(const ConfigBalanca& balanca)
{
    const QDeadlineTimer prazo(3s);
    LeituraBalanca leitura = LePeso(balanca);
    while (leitura.situacao == SituacaoPeso::Instavel && !prazo.hasExpired()) {
        Aguarda(100ms);
        leitura = LePeso(balanca);
    }
    return leitura;
}

/// `seMuda` is the way out of a scale that doesn't answer; there may be none.
Currency pesa(const ConfigBalanca& balanca, const QString& seMuda = {})
{
    LeituraBalanca leitura;
    try {
        leitura = pesoEstavel(balanca);
    } catch (const Erro& erro) {
        // Without its cable a USB scale has no port.
        AbortaComMsg(erro.mensagem() + seMuda);
    }
    if (!leitura.problema().isEmpty())
        AbortaComMsg(leitura.problema() + (leitura.situacao == SituacaoPeso::SemResposta ? seMuda : QString()));
    return leitura.peso;
}

/// Empty for a product whose typed weight the scale has to confirm.
QString comoVenderSemBalanca(const ProdutoDoCaixa& produto)
{
    if (produto.cadastro.compeso)
        return {};
    // Where only barcodes are typed, goods that the shop weighs may have none.
    const QString codigo = est_CodificacaoItem() != CodificacaoItem::Barras ? QString::number(produto.cadastro.codigo)
        : produto.eanDaUnidade.isEmpty()                                    ? produto.cadastro.nome.trimmed()
                                                                            : produto.eanDaUnidade;
    return "\nConfira se a balança está ligada, ou digite o peso antes do código: 0,350*" + codigo;
}

void liberaQuantidadeDigitada(Caixa& caixa)
{
    if (caixa.config.Ecf_SupOpInformarQuant)
        ExigeLiberacaoDoItem(caixa, "Solicitação para informar a quantidade do item.");
}

Currency daEtiqueta(const EtiquetaDeBalanca& etiqueta, const ProdutoDoCaixa& produto)
{
    const bool aPeso = vendidoAPeso(produto.cadastro);
    if (!etiqueta.emDinheiro)
        return Currency::deInteiro(etiqueta.medida, aPeso ? 3 : 0);
    if (produto.preco <= 0)
        AbortaComMsg(MercadoriaSemPreco("Se o preço é novo, digite o código do produto em vez da etiqueta."));
    return RoundToCurr(aPeso ? 3 : 0, Currency::deInteiro(etiqueta.medida, 2) / produto.preco);
}

Currency pesoNoCaixa(Pdv& pdv, const ProdutoDoCaixa& produto)
{
    if (pdv.dispositivos.balanca.emUso)
        return pesa(pdv.dispositivos.balanca, comoVenderSemBalanca(produto));
    const auto peso = AbreTela(TelaInformaPeso{produto.nome(), produto.cadastro.un});
    if (!peso)
        throw Abortado();
    liberaQuantidadeDigitada(pdv.caixa);
    return *peso;
}

void comparaPeso(Pdv& pdv, const EstcodDbf& cadastro, Currency quant)
{
    const ConfigBalanca& balanca = pdv.dispositivos.balanca;
    const Currency esperado = vendidoAPeso(cadastro) ? quant : Currency(quant * cadastro.pesob);
    if (!cadastro.compeso || !balanca.emUso || esperado == 0)
        return;
    if (const Currency lido = pesa(balanca); (lido - esperado).abs() > balanca.margemPeso) {
        ExigeLiberacaoDoItem(pdv.caixa,
                             QString("Peso divergente: %1 kg informado, %2 kg na balança.")
                                 .arg(CurrToStr2(esperado, 3), CurrToStr2(lido, 3)));
    }
}

void confereParaOProduto(const EstcodDbf& cadastro, Currency quant, bool devolve)
{
    ConfereQuantidade(quant);
    const bool inteiro = est_VendidoInteiro(cadastro.un, cadastro.qntint);
    if (inteiro && quant != TruncToCurr(0, quant)) {
        const bool peloSubgrupo = est_CasasDecimaisUnidade(cadastro.un) > 0;
        AbortaComMsg(QString("Item de unidade inteiro.\nNão é possível operar com quantidade fracionada.")
                     + (peloSubgrupo ? "\nO subgrupo dele só aceita inteiros: troque-o no cadastro do produto." : ""));
    }
    if (devolve)
        ConfirmaForaDoMultiplo({.un = cadastro.un, .inteiro = inteiro, .multiplo = cadastro.multiplo}, quant);
    else
        est_ValidaQuantMultipla({.multiplo = cadastro.multiplo, .quant = quant, .avisa = true});
}

} // namespace

void ConfereQuantidade(Currency quant)
{
    if (quant <= 0 || quant > maiorQuantidade || quant != TruncToCurr(3, quant))
        AbortaComMsg("Quantidade inválida.\nInforme um valor entre 0,001 e " + CurrToStr2(maiorQuantidade, 3) + ".");
}

QString MercadoriaSemPreco(const QString& seForNovo)
{
    return "Mercadoria sem preço definido.\nFavor verificar o cadastro."
        + (UsaBaseOffLine() ? '\n' + seForNovo : QString());
}

Currency QuantidadeDoItem(Pdv& pdv, const ItemIdentificado& item, const ItemDigitado& digitado)
{
    const ProdutoDoCaixa& produto = item.produto;
    if (item.etiqueta && digitado.comQuant)
        AbortaComMsg("A etiqueta da balança já informa a quantidade do item.");
    const bool pesar = !item.etiqueta && !digitado.comQuant && produto.fator == 1 && vendidoAPeso(produto.cadastro);
    const bool inteiro = est_VendidoInteiro(produto.cadastro.un, produto.cadastro.qntint);
    const Currency quant = item.etiqueta ? daEtiqueta(*item.etiqueta, produto)
        : pesar                          ? pesoNoCaixa(pdv, produto)
                                         : Currency((inteiro ? digitado.quantInteira : digitado.quant) * produto.fator);
    confereParaOProduto(produto.cadastro, quant, pdv.caixa.venda.modoDevolucao);
    if (digitado.comQuant)
        liberaQuantidadeDigitada(pdv.caixa);
    if (!pesar)
        comparaPeso(pdv, produto.cadastro, quant);
    return quant;
}
