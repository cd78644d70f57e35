/*
 * Settles what a lost connection left uncertain between the till and the central database. Before
 * the central commit, AnotaPendenciaCentral notes the operation in the till's registers; once the
 * outcome is known, ApagaPendenciaCentral clears the note. A note that survives makes
 * AcertaPendenciasCentrais compare both sides: a sale's store credit is redone on the server where
 * it is missing, while a receipt is made to exist on both sides or on neither. Central changes
 * commit before the note is cleared, so a settlement that breaks off is tried again.
 */
#include "pos/pagamento/PendenciasCentrais.h"

#include "core/Dados.h"
#include "core/Operador.h"
#include "core/Sessao.h"
#include "finance/CtrlFinanc.h"
#include "finance/boleto/Boletos.h"
#include "platform/Formatos.h"
#include "pos/pagamento/DuvidasCentrais.h"
#include "pos/pagamento/RegistroVenda.h"
#include "till_state/Modo.h"

namespace {

using DuvidaCentral::recebimento, DuvidaCentral::vendaComCredito;
constexpr auto operacaoDoRecebimento = "DUVIDA_RECOP";
// The server's transaction number is wider than a register.
constexpr auto transacaoAlta = "DUVIDA_TRANS1";
constexpr auto transacaoBaixa = "DUVIDA_TRANS2";
// Transaction 4312345678 is kept as 43 and 12345678, and read back as 43 * 100000000 + 12345678.
constexpr qint64 baseDaTransacao = 100'000'000;

bool mexeEmCredito(BaseOffLine& dmECF, int venda)
{
    return std::ranges::any_of(dmECF.movpdv.onde(&MovpdvDbf::codigo, venda), [](const MovpdvDbf& linha) {
        return linha.movto != MovtoCaixa::vendaCancelada
            && (linha.especie == Especie::credito || linha.especie == Especie::trocoCredito);
    });
}

// The till's rows decide: the sale stands and the server is brought into line with it. With no
// sale row, or no row that moves credit, just the note goes.
void acertaVenda(Caixa& caixa, int numero)
{
    const auto venda = caixa.dmECF.venda.localiza(&VendaDbf::codigo, numero);
    if (venda && mexeEmCredito(caixa.dmECF, numero)) {
        Transacao transacao(caixa.banco);
        RefazUsosDeCredito(caixa, *venda);
        RefazCreditoDoTroco(caixa, *venda);
        transacao.confirma();
    }
    ApagaPendenciaCentral(caixa, numero);
}

/// Reopens the instalments and puts store credit back as it was.
void estornaRecebimento(Caixa& caixa, int numero, int operacao)
{
    Banco& banco = caixa.banco;
    Transacao transacao(banco);
    // Stores repeat each other's documents, but what one transaction wrote has one moment.
    const Parametros doRecebimento = {DocumentoDoCaixa(caixa.config.NCAIXA, numero), operacao};
    // The uses that this receipt made of store credit are marked and their amounts given back: a
    // credit with 20 open, of which 30 was spent here, has 50 open again.
    banco.ExecutaSQL(R"(WITH usos AS (UPDATE creditopg p SET posicao = 'C' FROM recop o
                                      WHERE o.codigo = $2 AND p.operacao = $1 AND p.posicao = 'F' AND p.dtstatus = o.dtstatus
                                      RETURNING p.codigo, p.valor)
                        UPDATE credito c SET posicao = 'AB', valorab = c.valorab + u.valor FROM usos u
                        WHERE c.codigo = u.codigo)",
                     doRecebimento);
    // Credit that the receipt itself created, as for its change, is found by document, customer
    // and moment.
    banco.ExecutaSQL(R"(UPDATE credito c SET posicao = 'CA' FROM recop o
                        WHERE o.codigo = $2 AND c.processo = $1 AND c.resp = o.resp AND c.data = o.dtstatus)",
                     doRecebimento);
    tCtrlFinanc controle(banco);
    controle.SetCodUser(CodUsuarioLogado());
    controle.Estorna(operacao, TipoFinanc::Receber);
    transacao.confirma();
}

// Committed but without till rows, the receipt is reversed on the server; with till rows but no
// commit, the rows are deleted. With both or neither, the two sides agree and just the note goes.
// An unknown outcome throws, which keeps the note and stops the operation about to start.
void acertaRecebimento(Caixa& caixa, int numero)
{
    const std::optional<bool> efetivado = RecebimentoEfetivado(caixa);
    if (!efetivado)
        throw Erro("O servidor ainda está processando o recebimento anterior deste caixa.\nTente novamente.");
    const auto linha = caixa.dmECF.movpdv.localiza(&MovpdvDbf::codigo, numero);
    const bool temLinhas = linha && linha->movto == MovtoCaixa::recebimento;
    if (*efetivado && !temLinhas)
        estornaRecebimento(caixa, numero, caixa.dmECF.LeUltreg(operacaoDoRecebimento));
    else if (!*efetivado && temLinhas)
        ApagaPagamentoGravado(caixa.dmECF, numero);
    ApagaPendenciaCentral(caixa, numero);
}

} // namespace

void AnotaPendenciaCentral(Caixa& caixa)
{
    BaseOffLine& dmECF = caixa.dmECF;
    if (caixa.venda.modoRecebimento) {
        // Asked inside the receipt's open transaction, so the number is that of the one about to
        // be committed.
        const qint64 transacao = caixa.banco.escalar("SELECT pg_current_xact_id()::text").inteiroLongo();
        dmECF.GravaUltreg(recebimento, caixa.venda.numero);
        dmECF.GravaUltreg(operacaoDoRecebimento, caixa.venda.codop);
        dmECF.GravaUltreg(transacaoAlta, int(transacao / baseDaTransacao));
        dmECF.GravaUltreg(transacaoBaixa, int(transacao % baseDaTransacao));
    } else if (mexeEmCredito(dmECF, caixa.venda.numero)) {
        dmECF.GravaUltreg(vendaComCredito, caixa.venda.numero);
    }
}

// Clears a register only if it holds this number. The operation and transaction registers keep
// their values, which AnulaRecebimento and CancelaBoletosDoRecebimento still depend on.
void ApagaPendenciaCentral(Caixa& caixa, int numero)
{
    for (const char* registro : {vendaComCredito, recebimento}) {
        if (caixa.dmECF.LeUltreg(registro) == numero)
            caixa.dmECF.GravaUltreg(registro, 0);
    }
}

// Answers true when no receipt is noted, and nothing while the server can't be asked or is still
// running the transaction.
std::optional<bool> RecebimentoEfetivado(Caixa& caixa)
{
    BaseOffLine& dmECF = caixa.dmECF;
    if (dmECF.LeUltreg(recebimento) == 0)
        return true;
    if (!EstaOnLine() || !caixa.banco.reconecta())
        return std::nullopt;
    // The operation's number alone does not tell: one that was undone is given to the next settlement of any till.
    const qint64 transacao = dmECF.LeUltreg(transacaoAlta) * baseDaTransacao + dmECF.LeUltreg(transacaoBaixa);
    // PostgreSQL raises an error when asked about a transaction number it has yet to reach, as can
    // happen after a database is restored from a backup. The comparison answers 'aborted' for
    // those instead.
    const QString estado =
        caixa.banco
            .escalar("SELECT CASE WHEN $1::xid8 < pg_current_xact_id() THEN pg_xact_status($1::xid8) "
                     "ELSE 'aborted' END",
                     {transacao})
            .texto();
    if (estado == "in progress")
        return std::nullopt;
    // Not having aborted isn't enough: the operation must also be in recop, for this branch and
    // with localop 'E'.
    return estado != "aborted"
        && caixa.banco.linha("SELECT 1 FROM recop WHERE codigo = $1 AND localop = 'E' AND codfil = $2",
                             {dmECF.LeUltreg(operacaoDoRecebimento), CodFilialAtual()});
}

void AcertaPendenciasCentrais(Caixa& caixa)
{
    if (!EstaOnLine())
        return;
    if (const int numero = caixa.dmECF.LeUltreg(vendaComCredito))
        acertaVenda(caixa, numero);
    if (const int numero = caixa.dmECF.LeUltreg(recebimento))
        acertaRecebimento(caixa, numero);
}

void TentaAcertarPendenciasCentrais(Caixa& caixa)
{
    Protege([&] { SeServidorLivre(caixa.banco, [&] { AcertaPendenciasCentrais(caixa); }); });
}

void RefazUsosDeCredito(Caixa& caixa, const VendaDbf& venda)
{
    Banco& banco = caixa.banco;
    for (const CreditoDbf& uso : caixa.dmECF.credito.onde(&CreditoDbf::nvenda, venda.codigo)) {
        const QString documento = DocumentoDoCaixa(uso.ncaixa, venda.codigo);
        const auto gasto = [&] {
            return banco.linha("SELECT 1 FROM creditopg WHERE codigo = $1 AND operacao = $2",
                               {uso.codcredito, documento});
        };
        // Looked up first without the lock, so that a use already recorded costs no wait, then
        // again once the lock is held, as the doubtful transaction may have committed meanwhile.
        // Without the second look the same amount could be taken twice.
        if (gasto())
            continue;
        // The lock waits for the doubtful transaction itself, should the server still be running it.
        TravaCreditoCliente(banco, uso.codcredito);
        if (gasto())
            continue;
        if (banco.linha("SELECT 1 FROM credito WHERE codigo = $1 AND resp IN ($2, $3)",
                        {uso.codcredito, venda.resp, consumidorSemCadastro})) {
            QuitaCreditoCliente(banco, uso.codcredito, documento, uso.valor);
        } else {
            MsgAtencao(QString("A venda nº %1 foi paga com %2 do crédito nº %3, que não está mais na Base de Dados.\n"
                               "Se ele for dado novamente, desconte esse valor.")
                           .arg(venda.codigo)
                           .arg(CurrToStr2(uso.valor))
                           .arg(uso.codcredito));
        }
    }
}

// The search uses the values that CreditoDoTroco derives from the row, so a credit already given
// is found and not given again.
void RefazCreditoDoTroco(Caixa& caixa, const VendaDbf& venda)
{
    for (const MovpdvDbf& linha : caixa.dmECF.movpdv.onde(&MovpdvDbf::codigo, venda.codigo)) {
        if (linha.especie != Especie::trocoCredito)
            continue;
        const NovoCredito credito = CreditoDoTroco(linha, venda.resp, venda.codinterno);
        if (!caixa.banco.linha("SELECT 1 FROM credito WHERE processo = $1 AND resp = $2 AND valor = $3 AND codfil = $4",
                               {credito.processo, credito.cliente, credito.valor, linha.codfil}))
            NovoCreditoCliente(caixa.banco, credito);
    }
}

// With the till's rows gone and the note set again, acertaRecebimento finds a committed receipt
// without rows and reverses it on the server. This holds only for the receipt noted last, whose
// operation and transaction are still in the registers. If the server can't be reached now, the
// note waits for a later settlement.
void AnulaRecebimento(Caixa& caixa)
{
    GrupoDeGravacao grupo(caixa.dmECF);
    ApagaPagamentoGravado(caixa.dmECF, caixa.venda.numero);
    // The other registers still describe this receipt.
    caixa.dmECF.GravaUltreg(recebimento, caixa.venda.numero);
    grupo.confirma();
    TentaAcertarPendenciasCentrais(caixa);
}

void CancelaBoletosDoRecebimento(Caixa& caixa)
{
    bool cancelou = false;
    try {
        // Stays false off-line, or when the server isn't free, and then the cashier gets the
        // warning below.
        cancelou = EstaOnLine() && SeServidorLivre(caixa.banco, [&] {
                       BoletoReceberAlterado(caixa.banco,
                                             {"codigo IN (SELECT codigo FROM recebido WHERE codop = $1)",
                                              {caixa.dmECF.LeUltreg(operacaoDoRecebimento)}});
                   });
    } catch (const ConexaoPerdida&) {
        PassaAoModoOffLine(caixa);
    }
    if (!cancelou)
        MsgAtencao("Se o que foi recebido tinha boletos, eles não puderam ser cancelados.\n"
                   "Informe ao banco que já foram pagos.");
}

// Change kept as credit is a negative movement, so a row of -5.00 becomes a credit of 5.00. Both
// the till number and the COO go into the document by which RefazCreditoDoTroco finds it again.
NovoCredito CreditoDoTroco(const MovpdvDbf& troco, int cliente, int numeroInterno)
{
    return {.cliente = cliente,
            .codUser = troco.coduser,
            .processo = DocumentoDoCaixa(troco.ncaixa, troco.coo),
            .valor = -troco.valor,
            .refcia = numeroInterno > 0 ? QString::number(numeroInterno) : QString()};
}
