/*
 * Turns card payments into receivables owed by the card's administrator. Both ways in take the
 * issue date from the batch and hand their instalments to `acumulaNoLote` inside a transaction; a
 * sale then also writes one `icartao` row for each instalment, pointing to its receivable.
 * Payments of the same batch, administrator, store and instalment number share one open
 * receivable, whose value grows. The codes come back in the order of the instalments, and the
 * pairing of rows depends on that.
 */
#include "finance/Cartao.h"

#include "core/CondicaoPagto.h"
#include "core/Configuracao.h"
#include "core/Operador.h"
#include "core/ProximosNumeros.h"
#include "core/Sessao.h"
#include "finance/Financ.h"
#include "platform/Relogio.h"
#include "platform/Texto.h"

namespace {

// Makes the condition agree with the number of instalments while keeping its notation: a letter
// stays a letter, a digit a digit. "V" with 3 instalments becomes `Modalidade::aPrazo`. A
// condition that `CondicaoGravada` does not recognise is returned untouched.
QString condicaoPara(const QString& condicao, int parcelas)
{
    if (CondicaoGravada(condicao) == CondicaoPagto::Indefinida)
        return condicao;
    if (condicao.front().isLetter())
        return parcelas > 1 ? Modalidade::aPrazo : Modalidade::aVista;
    return QString::number(int(parcelas > 1 ? CondicaoPagto::APrazo : CondicaoPagto::AVista));
}

// Reads the first six characters as yymmdd in the 2000s: "240315" gives 15 March 2024. "999999" is
// no date, so the operator is told and today is used.
QDate emissaoDoLote(const QString& lote)
{
    if (const QDate data = QDate::fromString("20" + lote.left(6), "yyyyMMdd"); data.isValid())
        return data;
    MsgAtencao("Data de emissão do lote " + lote
               + " não foi reconhecida.\nSerá utilizado a data atual para preenchimento da emissão.");
    return Hoje();
}

/// One sale's instalments, by number: their values and due dates.
struct PrestacaoCartao {
    int parcela;
    QDate vencto;
    Currency valor;
};

/// Adds them to this store's open receivables of the batch, or opens new ones; gives their codes.
QList<int> acumulaNoLote(Banco& banco, const QString& lote, int admc, int resp,
                         const QList<PrestacaoCartao>& prestacoes, QDate emissao)
{
    const QString docto = "CT-" + lote;
    const QString refcia = "ADM" + ComZeros(5, admc);
    // Without the lock, two tills that both find no receivable would each open one.
    banco.enfileira("SELECT usp_TravaSequencia('RECEBER')");
    // Instalment number to receivable code. Should one number have several open receivables, the
    // highest code stays, since the rows come ordered by code.
    QMap<int, int> abertos;
    // The range takes the first and last numbers, so the list must not be empty and must run
    // upwards without gaps. The row locks last until the transaction ends, so no other till can
    // change these receivables before the new values are added.
    for (const Linha& linha : banco.AbreSQL(
             "SELECT parcela, codigo FROM receber WHERE docto = $1 AND posicao = 'AB' AND resp = $2 "
             "AND codfil = $3 AND refcia = $4 AND parcela BETWEEN $5 AND $6 ORDER BY codigo FOR NO KEY UPDATE",
             {docto, resp, CodFilialAtual(), refcia, prestacoes.first().parcela, prestacoes.last().parcela}))
        abertos[linha["parcela"].inteiro()] = linha["codigo"].inteiro();

    // Only instalments without an open receivable use up a number: with 3 instalments and 1
    // already open, 2 are taken. The count has to match exactly, as each new receivable below
    // removes one from the list.
    QList<int> novos = PegaProximosNumeros(banco, "RECEBER", prestacoes.size() - abertos.size());
    QList<int> codigos;
    for (const PrestacaoCartao& prestacao : prestacoes) {
        // A number that is not in the map gives 0, which counts as no open receivable.
        if (const int aberto = abertos.value(prestacao.parcela)) {
            // The full and the open value rise together, so whatever was already paid stays
            // accounted for. The due date becomes that of the latest payment added.
            banco.enfileira(
                "UPDATE receber SET valor = valor + $1, valorab = valorab + $1, vencto = $2 WHERE codigo = $3",
                {prestacao.valor, prestacao.vencto, aberto});
            codigos << aberto;
            continue;
        }
        codigos << novos.takeFirst();
        banco.enfileira(SqlInsere("receber",
                                  {{"codigo", codigos.last()},
                                   {"docto", docto},
                                   {"resp", resp},
                                   {"parcela", prestacao.parcela},
                                   {"vencto", prestacao.vencto},
                                   {"emissao", emissao},
                                   {"valor", prestacao.valor},
                                   {"valorab", prestacao.valor},
                                   {"portador", PortadorDoCartao()},
                                   {"useratu", CodUsuarioLogado()},
                                   {"codfil", CodFilialAtual()},
                                   {"refcia", refcia},
                                   {"grconta", ContaGerencialDoCaixa()}}));
    }
    return codigos;
}

} // namespace

int PortadorDoCartao()
{
    return ConfigInteira("PORTCT");
}

void LancaVendaCartao(Banco& banco, const VendaCartao& venda)
{
    const auto admc = banco.linha("SELECT ndias, resp FROM admc WHERE codigo = $1", {venda.admc});
    // Without the number of days no due date can be worked out, so a null there ends the operation
    // just like an unknown code.
    if (!admc || (*admc)["ndias"].nulo())
        AbortaComMsg(
            QString("Não foi encontrado o Administrador do Cartão correspondente ao código %1.").arg(venda.admc));

    // Zero or less counts as a single payment, which also keeps the division below from dividing
    // by zero.
    const int parcelas = std::max(1, venda.parcelas);
    const QString lote = venda.lote == 0 ? venda.data.toString("yyMMdd") : QString::number(venda.lote);
    const Currency prestacao = RoundToCurr(2, venda.total / parcelas);
    QList<PrestacaoCartao> prestacoes;
    // Due dates step by the administrator's days: with 30, they fall 30, 60 and 90 days after the
    // sale.
    for (int i = 1; i <= parcelas; ++i)
        prestacoes << PrestacaoCartao{i, venda.data.addDays(i * (*admc)["ndias"].inteiro()), prestacao};
    // The last one takes what rounding left over, so the sum equals the total: 100.00 in 3 gives
    // 33.33, 33.33 and 33.34.
    prestacoes.last().valor = venda.total - prestacao * (parcelas - 1);
    // Settled before the receivables are locked, because it may put a message before the operator.
    const QDate emissao = emissaoDoLote(lote);
    // For "R" the number is that of a settlement: it goes to `codop_dopaf` and `nvenda` gets 0.
    // Otherwise it is the other way round.
    const bool recebimento = venda.condicao == "R";

    Transacao transacao(banco);
    const QList<int> recebiveis =
        acumulaNoLote(banco, lote, venda.admc, (*admc)["resp"].inteiro(), prestacoes, emissao);
    const QList<int> itens = PegaProximosNumeros(banco, "SEQCT", parcelas);
    for (int i = 0; i < parcelas; ++i) {
        banco.enfileira(SqlInsere("icartao",
                                  {{"seq", itens[i]},
                                   {"codreceber", recebiveis[i]},
                                   {"nvenda", recebimento ? 0 : venda.numero},
                                   {"codop_dopaf", recebimento ? venda.numero : 0},
                                   {"condicao", condicaoPara(venda.condicao, parcelas)},
                                   {"lote", lote},
                                   {"autorizacao", venda.autorizacao},
                                   {"admc", venda.admc},
                                   {"valor", prestacoes[i].valor},
                                   {"coduser", venda.codUser},
                                   {"vendor", venda.vendor}}));
    }
    transacao.confirmaComAExterna();
}

int LancaReceberCartao(Banco& banco, const ParcelaCartao& parcela)
{
    const QDate emissao = emissaoDoLote(parcela.lote);
    const int resp = banco.escalar("SELECT resp FROM admc WHERE codigo = $1", {parcela.admc}).inteiro();
    Transacao transacao(banco);
    // A list of one narrows the search to this instalment number alone. No `icartao` row is
    // written on this path.
    const int codigo = acumulaNoLote(banco, parcela.lote, parcela.admc, resp,
                                     {{parcela.parcela, parcela.vencto, parcela.valor}}, emissao)
                           .first();
    transacao.confirma();
    return codigo;
}
