/*
 * Lays out a stored sale as a receipt while the object is being constructed, from rows that repeat
 * the sale's columns on each item. The heading comes from the current shop's data, then come the
 * sale's identification, the item list and the totals. The subtotal is added up from the printed
 * lines, while the overall discount and the total are the stored ones.
 */
#include "sales/RelatVndImagemCupom.h"

#include "core/CondicaoPagto.h"
#include "core/Configuracao.h"
#include "core/PrecoUnitario.h"
#include "core/Sessao.h"
#include "finance/QuadroImpresso.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"

namespace {

QString titulo()
{
    // An empty number or complement leaves no gap in the address, because `simplified` collapses
    // the spaces around it.
    const tContribuinte loja = DadosEmpresa();
    const QString inscricao = loja.inscEst.isEmpty() ? QString() : " - Insc.Estadual: " + loja.inscEst;
    return QStringList{"Comprovante de Venda",
                       QStringList{loja.endereco, loja.numero, loja.complem, "-", loja.bairro}.join(u' ').simplified(),
                       loja.cidade + " - " + loja.uf + " - CEP: " + loja.cep,
                       "CNPJ: " + loja.cnpj + inscricao + " - Tel.: " + loja.fone}
        .join(u'\n');
}

QString textoDaCondicao(const QString& condicao)
{
    // A text that is neither of the two stored conditions, such as a plan's name, is printed as it
    // stands.
    const CondicaoPagto gravada = CondicaoGravada(condicao);
    return gravada == CondicaoPagto::AVista ? "A VISTA" : gravada == CondicaoPagto::APrazo ? "A PRAZO" : condicao;
}

} // namespace

TFormRelatVndImagemCupom::TFormRelatVndImagemCupom(const Resultado& itens)
    : TFormRelat({.titulo = titulo(), .loja = LojaNoTitulo::Nenhuma})
{
    // There must be at least one row. The sale's own columns are the same on every row, so the
    // first serves.
    const Linha venda = itens[0];
    if (!venda["cancelado"].nulo())
        paragrafo("CANCELADO", {.pontos = 22, .negrito = true, .alinhamento = Qt::AlignHCenter, .cor = Qt::red});
    identifica(venda);
    const Currency subtotal = listaItens(itens);
    espaco(2);
    paragrafo("Subtotal:  " + CurrToStr2(subtotal), estiloADireita);
    paragrafo("Desc./Acrés.:  " + CurrToStr2(venda["descacres"].valor()), estiloADireita);
    paragrafo("Total:  " + CurrToStr2(venda["valor"].valor()), estiloEmDestaque);
}

void TFormRelatVndImagemCupom::identifica(const Linha& venda)
{
    // The till finds the sale by this number too, but asks whose it is.
    const int numero = venda["numero"].inteiro();
    // Both numbers may be 0 on a sale without an NFC-e, so equality alone would not be enough to
    // call it one.
    const bool daNota = numero > 0 && numero == venda["nfce_num"].inteiro();
    Banda banda;
    AdicionaCampos(
        banda, 9,
        {{40, daNota ? "NFC-e, série " + venda["nfce_ser"].texto() : "Número", ComZeros(6, numero), {.negrito = true}},
         {50, "Data", FormataDataHora(venda["data"].dataHora())},
         {largura() - 90, "Condição", textoDaCondicao(venda["condicao"].texto())}});
    QList<CampoImpresso> pessoas{{largura(), "Cliente", venda["nomecli"].texto()}};
    if (!venda["vendor"].nulo()) {
        pessoas << CampoImpresso{70, "Vendedor", venda["vendor"].texto()};
        // The seller's 70 come out of the customer's field, so that the row still fills the width
        // exactly.
        pessoas.first().largura -= pessoas.last().largura;
    }
    AdicionaCampos(banda, 9, pessoas);
    banda.espaco(3);
    adiciona(banda);
}

Currency TFormRelatVndImagemCupom::listaItens(const Resultado& itens)
{
    using enum TipoColuna;
    Listagem listagem{.colunas = {{"Código", Inteiro},
                                  {"Descrição"},
                                  {"Quantidade", Decimal, 3},
                                  {"Unitário", Decimal},
                                  {"Desc./Acrés.", Decimal},
                                  {"Subtotal", Decimal}},
                      .contaRegistros = false};
    Currency subtotal;
    for (const Linha& item : itens) {
        const Currency quant = item["quant"].valor();
        Currency unitario = item["unitario"].valor();
        Currency descAcres = item["descitem"].valor();
        // Worked out before a surcharge is hidden, so that hiding it never changes the line's
        // total or the subtotal.
        const Currency total = RoundToCurr(2, quant * unitario) + descAcres;
        // A hidden surcharge is spread over the unit price: 2 at 10.00 with 1.00 added print as 2
        // at 10.50 with nothing added, still 21.00. Discounts stay visible, and a zero quantity is
        // skipped because it would be the divisor.
        if (tConfig::PdvOcultarAcresReimprimirVenda() && descAcres > 0 && quant != 0)
            unitario += std::exchange(descAcres, 0) / quant;
        listagem.linhas << QList<ValorListagem>{item["codprod"].inteiroLongo(),
                                                item["nomeprod"].texto(),
                                                quant,
                                                TextoDoUnitario(unitario),
                                                descAcres,
                                                total};
        subtotal += total;
    }
    AdicionaListagem(*this, listagem);
    return subtotal;
}
