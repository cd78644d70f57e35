/*
 * Splits what a purchase owes into bills and files them as accounts payable. The constructor reads
 * the purchase and sets the amount and who is owed, inclui adds bills as long as they fit in what
 * remains, and grava accepts the list only when nothing remains. It then asks the operator, checks
 * for repeated bills and inserts the rows in one transaction. The purchase's code, kept in
 * processo, is how ContasAPagarDaCompra finds them again.
 */
#include "purchasing/ContasAPagar.h"

#include "core/Dados.h"
#include "core/EmTransacao.h"
#include "core/Operador.h"
#include "core/ProximosNumeros.h"
#include "core/Sessao.h"
#include "finance/extrato/LancamentoAvulso.h"
#include "platform/Relogio.h"
#include "purchasing/recebimento/Recebimento.h"

namespace {

/// The difference is open only while nothing is in the list.
QString comoVariar(const QList<ParcelaAPagar>& parcelas)
{
    // Begins in lower case and has no full stop, since both callers put it at the end of a
    // sentence of their own.
    return QString(parcelas.isEmpty() ? "" : "apague-as com F3 e ") + "informe a diferença em \"Variação (+/-)\"";
}

/// The number of the only bill is mostly how many there are, taken for one.
bool confirmaLancamento(const QList<ParcelaAPagar>& parcelas)
{
    const QString pergunta = "Confirma lançamento dos registros em Contas a Pagar?";
    // The size is tested first, so first() isn't called on an empty list. A sole bill numbered 3
    // gets the longer question, whose default is No; one numbered 1 gets the plain one.
    if (parcelas.size() != 1 || parcelas.first().parcela <= 1)
        return PerguntaSimNao(pergunta);
    return PerguntaDefNao(
        QString("Só há a parcela nº %1, com o valor todo.\nSe são %1 parcelas, responda Não, apague-a "
                "(F3) e inclua cada uma.\n")
            .arg(parcelas.first().parcela)
        + pergunta);
}

} // namespace

ParcelamentoDaCompra::ParcelamentoDaCompra(Banco& banco, int codigo)
    : compra(codigo)
{
    const auto linha = banco.linha(
        "SELECT refcia, emissao, dtentrada, fornec, valortot, pagto, fretec FROM compra WHERE codigo = $1", {codigo});
    if (!linha)
        AbortaComMsg("Registro não encontrado.");
    refcia = (*linha)["refcia"].texto().trimmed();
    emissao = (*linha)["emissao"].data();
    dtEntrada = (*linha)["dtentrada"].data();
    fornecedor = (*linha)["fornec"].inteiro();
    valorCompra = (*linha)["valortot"].valor();
    // Only the freight's own document is still owed, to a carrier whom the purchase doesn't name.
    if (const Currency frete = (*linha)["fretec"].valor();
        frete > 0 && (*linha)["pagto"].texto() != PagtoCompra::prazo) {
        // Brings the purchase's value to the freight: with 1000 of goods and 80 of freight it is
        // -920, and 1000 - 920 leaves 80 to bill.
        variacao = frete - valorCompra;
        fornecedor = 0;
    }
}

Currency ParcelamentoDaCompra::lancado() const
{
    Currency soma;
    for (const ParcelaAPagar& parcela : parcelas)
        soma += parcela.total();
    return soma;
}

void ParcelamentoDaCompra::inclui(const ParcelaAPagar& parcela)
{
    // A bill that takes exactly what remains is accepted: with 100 left, 100 goes in and 100.01
    // doesn't.
    if (parcela.total() > restante()) {
        AbortaComMsg("Lançamento ultrapassa o valor total da operação.\nSe as faturas somam mais, "
                     + comoVariar(parcelas) + '.');
    }
    parcelas << parcela;
}

void ParcelamentoDaCompra::grava(Banco& banco, const DestinoDasParcelas& destino) const
{
    if (restante() != 0) {
        AbortaComMsg("Valor dos registros lançados não conferem com o valor final da operação.\n"
                     + (parcelas.isEmpty() ? "Inclua a parcela com F5."
                                           : "Se as parcelas já estão todas aqui, " + comoVariar(parcelas) + '.'));
    }
    if (!confirmaLancamento(parcelas))
        throw Abortado();
    // Whoever typed the bill by hand may have taken its value before or after the discount.
    QList<ParcelaAvulsa> contas;
    // Each bill goes in twice: one of 100 whose total is 95 is looked for as 100 and as 95.
    for (const ParcelaAPagar& parcela : parcelas)
        contas << ParcelaAvulsa{parcela.parcela, parcela.vencto, parcela.valor}
               << ParcelaAvulsa{parcela.parcela, parcela.vencto, parcela.total()};
    // The first bill's supplier stands for them all. On an empty list value(0) gives a blank bill,
    // where first() would be invalid.
    ConfereContaRepetida(banco, parcelas.value(0).fornecedor, CodFilialAtual(), contas, ContasDaLoja::DigitadasAvulsas);
    EmTransacao(banco, [&] {
        // As many numbers as bills are taken at once, within the transaction, and handed out in
        // the order of the list.
        QList<int> novos = PegaProximosNumeros(banco, "PAGAR", parcelas.size());
        for (const ParcelaAPagar& parcela : parcelas) {
            banco.enfileira(SqlInsere("pagar",
                                      {{"codigo", novos.takeFirst()},
                                       {"docto", parcela.docto},
                                       {"refcia", parcela.refcia},
                                       {"resp", parcela.fornecedor},
                                       {"posicao", PosicaoFinanc::aberta},
                                       {"parcela", parcela.parcela},
                                       {"emissao", dtEntrada},
                                       {"vencto", parcela.vencto},
                                       {"valor", parcela.valor},
                                       {"descacres", parcela.descAcres},
                                       {"valorab", parcela.total()},
                                       {"dtstatus", Agora()},
                                       {"portador", destino.portador},
                                       {"useratu", CodUsuarioLogado()},
                                       {"processo", compra},
                                       {"codfil", CodFilialAtual()},
                                       {"grconta", destino.grConta},
                                       {"obs", destino.obs},
                                       {"grcentrocusto", destino.centroCusto}}));
        }
    });
}

// A plain <> would drop a row whose fprocesso is null, while IS DISTINCT FROM keeps it. The code
// settles the order of bills due on the same day.
Resultado ContasAPagarDaCompra(Banco& banco, int compra)
{
    // With "F" the process is a payment operation that happens to have the same number.
    return banco.AbreSQL("SELECT docto, posicao, vencto, valor, valorab FROM pagar "
                         "WHERE processo = $1 AND fprocesso IS DISTINCT FROM 'F' ORDER BY vencto, codigo",
                         {compra});
}
