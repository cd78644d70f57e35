/*
 * Runs the till's cash operations: opening, cash put in or taken out, the drawer and closing. Each
 * checks the till's state before it writes, then works through an `OperacaoDeCaixa`, which lends
 * the till a blank sale state until the operation ends. The fiscal printer's document comes before
 * the rows, and the drawer opens after them. The current `controle` ties a session's rows
 * together: opening sets a new one and closing sets it to 0.
 */
#include "pos/caixa/MovimentosDeCaixa.h"

#include "core/Campos.h"
#include "core/Configuracao.h"
#include "core/Operador.h"
#include "fiscal_devices/ecf/ArquivoAuxiliar.h"
#include "fiscal_devices/ecf/Cupom.h"
#include "fiscal_devices/ecf/Ecf.h"
#include "fiscal_devices/ecf/RegistroDeDocumentos.h"
#include "fiscal_devices/recibos/ComprovantesCaixa.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"
#include "pos/Pdv.h"
#include "pos/caixa/RelatorioDeFechamento.h"
#include "pos/pagamento/MovimentoCaixa.h"
#include "till_state/LiberacaoSupervisor.h"
#include "till_state/RotinasCaixa.h"

#include <QScopedValueRollback>

namespace {

/// An operation's own number, reason and supervisor, in place of whatever the idle till had.
class OperacaoDeCaixa {
public:
    // The blank state starts with number 0 and no items or customer, so nothing of an earlier sale
    // gets into the operation's rows.
    OperacaoDeCaixa(Caixa& caixa, const QString& motivo, int supervisor)
        : m_caixa(caixa)
        , m_ociosa(caixa.venda, {.supervisor = supervisor, .supervisorOperacao = supervisor, .motivo = motivo})
    {
        AtualizaDataHoraMovimento(caixa);
    }

    /// The fiscal printer's own document, when one is in use. The rows then carry its COO.
    void documentaNoEcf(Currency valor)
    {
        // Must run before `grava`, so that the rows find the COO, and a refusal by the printer
        // leaves no row behind.
        if (m_caixa.ecf.EcfDesligado || valor == 0)
            return;
        // The sign chooses the document, and the printer gets a positive amount: 100.00 is a
        // supply of 100.00, -30.00 a withdrawal of 30.00.
        if (!(valor > 0 ? Ecf(m_caixa).ecf_Suprimento(valor) : Ecf(m_caixa).ecf_Sangria(-valor)))
            AbortaComMsg("A impressora fiscal não emitiu o comprovante.\nA operação não foi registrada.");
        RegistraDocumentoEcfOp(m_caixa, MovtoEcf::naoFiscal);
        m_caixa.venda.coo = m_caixa.ecf.CooDocumentoAtual;
        GravaDataHoraDocumentoEcfOp(m_caixa, m_caixa.venda.coo);
    }

    /// Even an amount of zero leaves its row.
    void grava(const QString& movto, const QString& especie, Currency valor)
    {
        valor != 0 ? GravaMovimentoCaixa(m_caixa, movto, especie, valor)
                   : GravaMovimentoGaveta(m_caixa, movto, especie, valor);
    }

    // With a fiscal printer nothing is printed here, because `documentaNoEcf` issues the paper.
    void abreGavetaEImprime()
    {
        AcionaGaveta(m_caixa);
        if (m_caixa.ecf.EcfDesligado)
            ImprimeComprovanteMovimentoSQL(m_caixa, m_caixa.venda.numero);
    }

private:
    Caixa& m_caixa;
    // Being const it cannot be committed, so the till's former state comes back at the end of the
    // operation, even after an exception.
    const QScopedValueRollback<EstadoVenda> m_ociosa;
};

/// The till proposes them as expected, so cash that was keyed as one of them leaves no difference.
QString papeisAConferir(const PorEspecie<Currency>& contado)
{
    // Only species with an amount are named; with none, the supervisor's message gets no extra
    // line.
    QStringList papeis;
    for (const QString& especie : {Especie::ticket, Especie::cheque, Especie::cartao}) {
        if (const Currency valor = *contado.de(especie); valor != 0)
            papeis << NomeNoPagamento(especie) + " R$ " + CurrToStr2(valor);
    }
    return papeis.isEmpty() ? QString() : "\nConfira: " + papeis.join(", ") + '.';
}

// The amount is checked as typed, before a withdrawal turns it negative. The printer comes last,
// as that step may act on the device.
void confereMovimento(Caixa& caixa, Currency valor)
{
    ExigeCaixaAberto(caixa);
    ExigeCaixaOcioso(caixa);
    if (valor <= 0)
        AbortaComMsg("Informe o valor.");
    ExigeEcfParaOperacao(caixa);
}

// Expects the amount already signed, negative for money going out; only the supervisor's message
// shows it without the sign.
void movimentaDinheiro(Caixa& caixa, const QString& movto, const ValorDeCaixa& dinheiro, const QString& liberacao)
{
    // The supervisor may have been told another amount, and the window lies over the one typed.
    const int supervisor =
        ExigeSupervisorDaOperacao(caixa, liberacao + ": R$ " + CurrToStr2(dinheiro.valor.abs()) + '.');
    OperacaoDeCaixa operacao(caixa, dinheiro.motivo, supervisor);
    operacao.documentaNoEcf(dinheiro.valor);
    operacao.grava(movto, Especie::dinheiro, dinheiro.valor);
    operacao.abreGavetaEImprime();
}

} // namespace

void ExigeCaixaAberto(Caixa& caixa)
{
    if (!StatusCaixaAberto(caixa))
        AbortaComMsg("Não é possível processar a solicitação.\nCaixa não se encontra aberto.");
}

void ExigeCaixaOcioso(Caixa& caixa)
{
    if (OperacaoEmAndamento(caixa))
        AbortaComMsg("Há uma operação em andamento.\nFinalize-a ou cancele-a antes de continuar.");
}

void ExigeEcfParaOperacao(Caixa& caixa)
{
    if (caixa.ecf.EcfDesligado)
        return;
    PercebeReducaoPendente(caixa);
    if (!VerificaArquivoAuxiliarEcf(caixa, false))
        throw Abortado();
    if (!caixa.ecf.EcfDisponivel)
        AbortaComMsg((caixa.ecf.MsgSituacaoEcf + "\nTerminal disponível apenas para consulta.").trimmed());
    // A first item that the printer refused leaves its coupon open, with no sale on the till.
    if (!OperacaoEmAndamento(caixa))
        OperacaoCupomEcf(caixa, OperacaoEcf::CancelaInacabado);
}

// Gives back who approved, or 0 when the configuration asks for nobody. `ExigeLiberacao` leaves
// the approver in the sale, so the sale's own is put back afterwards: with 3 on the sale and 7
// approving, the result is 7 and the sale still has 3.
int ExigeSupervisorDaOperacao(Caixa& caixa, const QString& mensagem)
{
    if (!tConfig::EcfSupOp())
        return 0;
    const QScopedValueRollback daVenda(caixa.venda.supervisor);
    ExigeLiberacao(caixa, mensagem);
    return caixa.venda.supervisor;
}

void AbreCaixa(Caixa& caixa, const ValorDeCaixa& fundo)
{
    if (StatusCaixaAberto(caixa))
        AbortaComMsg("O caixa já se encontra aberto.");
    ExigeEcfParaOperacao(caixa);
    OperacaoDeCaixa operacao(caixa, fundo.motivo.trimmed().isEmpty() ? "Abertura de caixa" : fundo.motivo, 0);
    // Done before the status changes, so a printer that refuses leaves the till closed.
    operacao.documentaNoEcf(fundo.valor);
    GrupoDeGravacao grupo(caixa.dmECF);
    // The new `controle` is set before the opening row is written, because `AberturaDoCaixa` looks
    // for that row among those of the current one. Both are confirmed together.
    StatusCaixaAberto(caixa, caixa.dmECF.ProximoNumeroUltreg("CONTROLE"));
    operacao.grava(MovtoCaixa::abertura, Especie::dinheiro, fundo.valor);
    grupo.confirma();
    operacao.abreGavetaEImprime();
}

// Gives a null date and time when the current `controle` has no opening row.
QDateTime AberturaDoCaixa(Caixa& caixa)
{
    for (const MovpdvDbf& linha : caixa.dmECF.movpdv.onde(&MovpdvDbf::controle, caixa.controle())) {
        if (linha.movto == MovtoCaixa::abertura)
            return linha.dtstatus;
    }
    return {};
}

void EfetuaSuprimento(Caixa& caixa, const ValorDeCaixa& entrada)
{
    confereMovimento(caixa, entrada.valor);
    movimentaDinheiro(caixa, MovtoCaixa::suprimento, entrada, "SUPRIMENTO DE CAIXA");
}

void EfetuaSangria(Caixa& caixa, const ValorDeCaixa& retirada)
{
    confereMovimento(caixa, retirada.valor);
    // Asks only above the recorded cash: with 200.00 in the till, 200.00 passes and 250.00 needs a
    // confirmation, whose default answer is no.
    if (retirada.valor > CalculaTotaisFechamento(caixa).especies.DN
        && !PerguntaDefNao("O valor de R$ " + CurrToStr2(retirada.valor)
                           + " é maior que o dinheiro registrado no caixa.\nConfirma a sangria?"))
        throw Abortado();
    movimentaDinheiro(caixa, MovtoCaixa::sangria, {-retirada.valor, retirada.motivo}, "SANGRIA DE CAIXA");
}

void AbreGaveta(Caixa& caixa, const QString& motivo)
{
    ExigeCaixaAberto(caixa);
    const bool controlada = ConfigLigada("EcfControleGav");
    if (controlada && motivo.trimmed().isEmpty())
        AbortaComMsg("Informe o motivo da abertura da gaveta.");
    const bool emVenda = OperacaoEmAndamento(caixa);
    // The pending opening is kept only when the drawer is controlled, so the limit of one opening
    // in a sale applies only then.
    if (emVenda && caixa.gavetaPendente)
        AbortaComMsg("A gaveta já foi aberta durante esta venda.");
    const int supervisor = ExigeSupervisorDaOperacao(caixa, "ABERTURA DA GAVETA.");
    if (emVenda) {
        // A row written now would hide the sale's own from the restore point, which looks at the last one.
        if (controlada)
            caixa.gavetaPendente = AberturaGaveta{motivo, supervisor, Agora()};
        return AcionaGaveta(caixa);
    }
    // With no sale under way the row is written at once, with an amount of 0 and whether or not
    // the drawer is controlled.
    OperacaoDeCaixa operacao(caixa, motivo, supervisor);
    operacao.grava(MovtoCaixa::gaveta, Especie::naoFinalizada, 0);
    operacao.abreGavetaEImprime();
}

void FechaCaixa(Caixa& caixa, const PorEspecie<Currency>& contado, bool dinheiroContado)
{
    ExigeCaixaAberto(caixa);
    ExigeCaixaOcioso(caixa);
    OperacaoDeCaixa operacao(caixa, "Fechamento de caixa",
                             ExigeSupervisorDaOperacao(caixa, "FECHAMENTO DE CAIXA." + papeisAConferir(contado)));
    // The totals are taken before the closing rows exist and while the `controle` is still the
    // session's, so they show only what happened before the close.
    const FechamentoDeCaixa fechamento{caixa.controle(), CalculaTotaisFechamento(caixa), contado, dinheiroContado};

    GrupoDeGravacao grupo(caixa.dmECF);
    for (const QString& especie : Especie::dePagamento)
        GravaMovimentoCaixa(caixa, MovtoCaixa::fechamento, especie, *contado.de(especie));
    // The operation began with number 0. If it is still 0, no species left a row, as when nothing
    // was counted, and this one records that the till was closed.
    if (caixa.venda.numero == 0)
        operacao.grava(MovtoCaixa::fechamento, Especie::fechamento, 0);
    Protege([&] { GuardaRelatorioDeFechamento(caixa, fechamento); });
    // Comes after the rows and the report, which still need the session's `controle`, and before
    // the confirmation, so the till is not closed without its rows.
    StatusCaixaAberto(caixa, 0);
    grupo.confirma();

    AcionaGaveta(caixa);
    ImprimeRelatorioDeFechamento(caixa, caixa.venda.numero);
}

void DefineDataMovimento(Caixa& caixa, QDate data)
{
    if (!data.isValid() || data > Hoje())
        AbortaComMsg("A data do movimento não pode ser maior que a data atual.");
    // Today is kept as a null date, so only another day stays fixed: on the 5th, choosing the 5th
    // stores nothing and choosing the 3rd stores the 3rd.
    caixa.dataMovimento = data == Hoje() ? QDate() : data;
    AtualizaDataHoraMovimento(caixa);
}
