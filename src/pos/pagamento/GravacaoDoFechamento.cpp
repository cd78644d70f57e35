/*
 * Saves a paid sale or receipt on the till and in the central database, and takes it back when
 * that fails. GravaFechamento runs one Gravacao: the questions come first, then the central
 * transaction opens, the off-line rows are written as a group, and the central commit is last. So
 * the till already has its rows and a note of what is pending if the connection drops during the
 * commit. On an error or a cancelled question, desfaz removes what was written, the payment is
 * reopened and Abortado is thrown. TransfereContasReceber works from rows already saved, in a
 * transaction of its own.
 */
#include "pos/pagamento/GravacaoDoFechamento.h"

#include "core/Dados.h"
#include "core/FalhaDeConexao.h"
#include "core/Sessao.h"
#include "platform/Formatos.h"
#include "pos/exportacao/DavsDaVenda.h"
#include "pos/exportacao/Parcelas.h"
#include "pos/pagamento/Efetivacao.h"
#include "pos/pagamento/Especies.h"
#include "pos/pagamento/MovimentoCaixa.h"
#include "pos/pagamento/PendenciasCentrais.h"
#include "pos/pagamento/RegistroVenda.h"
#include "pos/pagamento/Telas.h"
#include "till_state/FechamentoEmCurso.h"
#include "till_state/Modo.h"
#include "till_state/RotinasCaixa.h"

namespace {

/// One attempt to save.
class Gravacao {
public:
    explicit Gravacao(Pdv& pdv)
        : m_pdv(pdv)
    {
    }

    /// Answers what `GravaFechamento` does.
    QString executa();
    /// Leaves the sale as it was before it was paid.
    void desfaz();

private:
    void pedeComplementos();
    void abreTransacao();
    Quitacao quitacao() const;
    void preparaQuitacao();
    void quitaParcelas();
    void finalizaDavPre();
    void gravaLinhas();
    void confirmaTransacao();

    Pdv& m_pdv;
    Caixa& m_caixa = m_pdv.caixa;
    EstadoVenda& m_venda = m_caixa.venda;
    DestinoDoTroco m_troco = DestinoDoTroco::Dinheiro;
    std::optional<EntregaDbf> m_entrega;
    std::optional<Transacao> m_transacao;
    std::optional<MovpdvDbf> m_marca; ///< The "NN" row that the save removed.
    bool m_emDuvida = false;          ///< The server may or may not have committed.
    QString m_avisoDosDavs;
};

QString Gravacao::executa()
{
    // Whatever the cashier has to answer comes before any central row is locked.
    pedeComplementos();
    const SemEsperarTravas semEsperar(m_caixa.banco);
    abreTransacao();
    // The settlement comes before the rows, since they carry the codop and the reason that it
    // sets.
    if (m_venda.modoRecebimento)
        quitaParcelas();
    gravaLinhas();
    confirmaTransacao();
    return m_avisoDosDavs;
}

void Gravacao::pedeComplementos()
{
    // A retry keeps the number that the first attempt drew.
    if (m_venda.numero == 0)
        m_venda.numero = ProximoNumeroVenda(m_caixa);
    if (!m_venda.modoRecebimento && m_caixa.config.Ecf_ObsFinalVnd)
        AbreTela(TelaObservacaoDaVenda{m_caixa});
    if (!m_venda.modoRecebimento && m_caixa.config.Ecf_Entrega)
        m_entrega = AbreTela(TelaEntregaDaVenda{m_caixa});
    m_troco = AplicaTroco(m_caixa);
    if (m_venda.modoRecebimento)
        preparaQuitacao();
}

// A receipt, store credit spent or change kept as credit can't do without the server, so there a
// lost connection ends the save. Any other sale drops the transaction, passes to off-line mode and
// is saved on the till alone.
void Gravacao::abreTransacao()
{
    MsgStatus("ACESSANDO A BASE DE DADOS...");
    const bool exigeServidor =
        m_venda.modoRecebimento || m_caixa.pagamento.ValorCR > 0 || m_troco == DestinoDoTroco::Credito;
    if (!EstaOnLine() && !exigeServidor)
        return;
    try {
        // What an earlier operation left in doubt is settled first, because AnotaPendenciaCentral
        // will write this one into the same registers.
        if (exigeServidor)
            AcertaPendenciasCentrais(m_caixa);
        m_transacao.emplace(m_caixa.banco);
        if (!m_venda.modoRecebimento)
            finalizaDavPre();
    } catch (const ConexaoPerdida&) {
        if (exigeServidor)
            throw;
        m_transacao.reset();
        PassaAoModoOffLine(m_caixa);
    }
}

// Cash here means whatever is neither cheque nor card: of 100 paid with a cheque of 30 and a card
// of 50, dinheiro is 20.
Quitacao Gravacao::quitacao() const
{
    const EstadoPagamento& pago = m_caixa.pagamento;
    return {.origem = OrigemDaQuitacao::caixa,
            .dinheiro = TotalEspeciesPagto(pago) - pago.ValorCH - pago.ValorCT,
            .cheque = pago.ValorCH,
            .outros = pago.ValorCT};
}

void Gravacao::preparaQuitacao()
{
    tCtrlFinanc& controle = m_pdv.ControleRecebimento;
    controle.SetCodFil(CodFilialAtual());
    controle.SetCodUser(CodUsuarioLogado());
    controle.RateiaDescAcres(m_venda.descAcres);
    controle.PreparaQuitacao(quitacao());
}

void Gravacao::quitaParcelas()
{
    MsgStatus("ATUALIZANDO CONTAS A RECEBER...");
    // Customer 15 named "LOJA SUL" gives the reason "15.LOJA SUL", which novoMovimento copies into
    // the receipt's rows.
    m_venda.motivo = QString::number(m_venda.cliente.codigo) + '.' + m_venda.cliente.nome.trimmed();
    m_venda.codop = m_pdv.ControleRecebimento.GravaQuitacao(quitacao());
    AtualizaDataHoraMovimento(m_caixa);
}

void Gravacao::finalizaDavPre()
{
    const QList<int> davs = DavsDaVendaAberta(m_caixa);
    if (davs.isEmpty())
        return;
    MsgStatus(m_pdv.registroVenda.operacao == OperacaoVenda::preVenda ? "FINALIZANDO PRÉ-VENDA ..."
                                                                      : "FINALIZANDO DAV ...");
    // One that the office is holding is left to the export.
    SeServidorLivre(m_caixa.banco, [&] {
        Transacao transacao(m_caixa.banco);
        const QList<DavFinalizado> finalizados =
            FinalizaDavs(m_caixa.banco, davs,
                         {.codfil = CodFilialAtual(),
                          .ncaixa = m_caixa.config.NCAIXA,
                          .numero = m_venda.numero,
                          .ecfcod = m_caixa.ecf.EcfDesligado ? 0 : m_caixa.ecf.CodigoEcf,
                          .coo = CooDaOperacao(m_caixa)},
                         m_venda.ccf);
        m_avisoDosDavs = AvisoDosDavs(m_venda, finalizados);
        transacao.confirmaComAExterna();
    });
}

// Writes what the till keeps of the operation in one group, confirmed at the end, so that the rows
// and the mark of the closing in course stand or fall together. By that mark desfaz can tell
// whether there is anything to delete.
void Gravacao::gravaLinhas()
{
    BaseOffLine& dmECF = m_caixa.dmECF;
    GrupoDeGravacao grupo(dmECF);
    if (!m_venda.modoRecebimento) {
        MsgStatus("SALVANDO OS DADOS DA VENDA...");
        RateiaDescontoItensNFCe(m_caixa);
        dmECF.entrega.apagaOnde(&EntregaDbf::nvenda, m_venda.numero);
        if (m_entrega)
            dmECF.entrega.inclui(*m_entrega);
        SalvaVenda(m_caixa);
    }
    MsgStatus("REGISTRANDO FORMAS DE PAGAMENTO...");
    EfetivaPagamento(m_caixa, m_troco);
    if (m_caixa.ecf.EcfDesligado && VendaNaoFinalizada(dmECF, m_venda.numero)) {
        // Copied before it is deleted, so that desfaz can put the sale back as not finished.
        m_marca = dmECF.movpdv.localiza(&MovpdvDbf::codigo, m_venda.numero);
        ApagaRegistroNaoFinalizado(dmECF, m_venda.numero);
    }
    // Needs the payment rows, where it looks for store credit, and the central transaction still
    // open, whose number it notes for a receipt.
    AnotaPendenciaCentral(m_caixa);
    MarcaFechamentoEmCurso(dmECF, m_venda.numero);
    MsgStatus("SALVANDO OS DADOS...");
    grupo.confirma();
}

// When the connection drops here, the commit may still have taken effect. A sale is kept as saved:
// the till goes off-line and any note of store credit stays, to be settled later. A receipt holds
// only if the server confirms it; if it denies it or can't tell, the failure goes on to desfaz.
void Gravacao::confirmaTransacao()
{
    if (!m_transacao)
        return;
    MsgStatus("SALVANDO OS DADOS INTERNAMENTE...");
    try {
        m_transacao->confirma();
        m_transacao.reset();
    } catch (const ConexaoPerdida&) {
        m_transacao.reset();
        m_emDuvida = true;
        if (!m_venda.modoRecebimento)
            return PassaAoModoOffLine(m_caixa);
        if (RecebimentoEfetivado(m_caixa) != true)
            throw;
    }
    // The note would only be settled again, to no effect.
    Protege([&] { ApagaPendenciaCentral(m_caixa, m_venda.numero); });
}

void Gravacao::desfaz()
{
    m_transacao.reset();
    // The advice that comoTentarDeNovo gives the cashier afterwards depends on this mode.
    if (EstaOnLine() && !m_caixa.banco.conectado())
        AtivaModoOffLine(m_caixa);
    BaseOffLine& dmECF = m_caixa.dmECF;
    // Without this operation's mark, the group of rows was not confirmed and there is nothing on
    // the till to remove.
    if (FechamentoEmCurso(dmECF) != m_venda.numero)
        return;
    GrupoDeGravacao grupo(dmECF);
    ApagaPagamentoGravado(dmECF, m_venda.numero);
    if (m_marca)
        dmECF.movpdv.inclui(*m_marca);
    // In doubt the note has to stay: the next settlement of pending operations finds the till's
    // rows gone and, if the server did commit, reverses the receipt there.
    if (!m_emDuvida)
        ApagaPendenciaCentral(m_caixa, m_venda.numero);
    EncerraFechamentoEmCurso(dmECF);
    grupo.confirma();
}

/// Empty when there is nothing to enter again.
QString informarDeNovo(const EstadoVenda& venda)
{
    return venda.recebidoSemSalvar > 0 ? "Informe de novo os R$ " + CurrToStr2(venda.recebidoSemSalvar) + " recebidos."
                                       : QString();
}

/// Off-line a receipt fails however often it is tried, and is nowhere but in this program.
QString comoTentarDeNovo(const EstadoVenda& venda)
{
    const QString informar = venda.recebidoSemSalvar > 0 ? '\n' + informarDeNovo(venda) : QString();
    if (EstaOnLine())
        return "Pressione \"OK\" e tente novamente." + informar;
    return "O caixa está em modo Off-Line. " + comoVoltarOnLine + "\nDepois, tecle F7."
        + (venda.modoRecebimento ? " Até lá, não desligue o computador: o recebimento ainda não foi salvo." : "")
        + informar;
}

/// A sale is paid whole, so its total says what to type again; of a receipt only the customer and the drawer know.
/// Store credit isn't spent until the receipt is saved.
Currency recebidoSemCartaoAprovado(const Caixa& caixa)
{
    const AprovadoTef aprovado = AprovadoNoTef(caixa);
    // For a receipt of 200 with an approved card of 80 and 30 of store credit, 90 is to be entered
    // again.
    const Currency naoEntregue = aprovado.cartao + aprovado.cheque + CreditoUtilizado(caixa);
    return caixa.venda.modoRecebimento ? std::max<Currency>(caixa.venda.total - naoEntregue, 0) : 0;
}

/// For a receipt broken off at its cheques, which the customer still holds.
Currency recebidoAlemDosCheques(const Caixa& caixa)
{
    const EstadoPagamento& pago = caixa.pagamento;
    // 70 in cash, a cheque of 50 and an approved card of 30 give 150 - 50 - 30 = 70. The cap below
    // leaves change out: 120 in cash towards a total of 100 counts as 100.
    const Currency recebido = TotalEspeciesPagto(pago) - pago.ValorCH - pago.ValorCR - AprovadoNoTef(caixa).cartao;
    return caixa.venda.modoRecebimento ? std::min(recebido, caixa.venda.total) : 0;
}

void reabrePagamento(Caixa& caixa)
{
    EstadoVenda& venda = caixa.venda;
    ZeraTotaisEspecies(caixa);
    caixa.pagamento.TrocoVenda = caixa.pagamento.TrocoEfetivado = 0;
    caixa.pagamento.saldoCredito = {};
    venda.codop = 0;
    // A partial receipt had lowered the total to what was paid. With a subtotal of 100 and a
    // descAcres of -5, a total of 60 goes back to 95.
    venda.total = venda.subtotal + venda.descAcres;
    MostraMensagemPDV(caixa, {});
    SomaSubtotalVenda(caixa, 0);
}

} // namespace

QString GravaFechamento(Pdv& pdv)
{
    Caixa& caixa = pdv.caixa;
    Gravacao gravacao(pdv);
    std::optional<QString> falha;
    try {
        const StatusEmCurso status("DETERMINANDO AS FLAGS DE CONTROLE...");
        return gravacao.executa();
    } catch (const Abortado&) {
        // The cashier gave up, or was already told why the settlement is refused.
    } catch (const Erro& erro) {
        falha = AvisoDaFalha(erro);
    }
    Protege([&] { gravacao.desfaz(); });
    if (falha) {
        // Reads the total as it was being paid, so it has to come before reabrePagamento sets it
        // back.
        caixa.venda.recebidoSemSalvar = recebidoSemCartaoAprovado(caixa);
        MsgAtencao(*falha + "\n\nNão foi possível finalizar a transação.\n" + comoTentarDeNovo(caixa.venda));
        ++caixa.venda.falhasGravacao;
        GravaLogFalhaVenda(caixa, "Falha no processo de gravação de venda - nº loop: 1.");
    } else {
        // What an earlier attempt took still lies in the drawer when nothing was entered again.
        caixa.venda.recebidoSemSalvar = std::max(caixa.venda.recebidoSemSalvar, recebidoAlemDosCheques(caixa));
        if (const QString informar = informarDeNovo(caixa.venda); !informar.isEmpty())
            MsgAtencao(informar);
    }
    reabrePagamento(caixa);
    throw Abortado();
}

// Does nothing unless the movement, the sale's header and at least one instalment are saved. The
// origin comes from those rows, not from caixa.venda.
void TransfereContasReceber(Caixa& caixa, int venda)
{
    BaseOffLine& dmECF = caixa.dmECF;
    const auto movimento = dmECF.movpdv.localiza(&MovpdvDbf::codigo, venda);
    const auto cabecalho = dmECF.venda.localiza(&VendaDbf::codigo, venda);
    const std::vector<ReceberDbf> parcelas = dmECF.receber.onde(&ReceberDbf::codigo, venda);
    if (!movimento || !cabecalho || parcelas.empty())
        return;

    const OrigemDasParcelas origem{.cliente = cabecalho->resp,
                                   .emissao = movimento->dtstatus,
                                   .codUser = movimento->coduser,
                                   .filial = movimento->codfil,
                                   .vendedor = cabecalho->vendor};
    try {
        SeServidorLivre(caixa.banco, [&] {
            Transacao transacao(caixa.banco);
            GravaParcelasCentrais(caixa.banco, parcelas, origem);
            transacao.confirma();
            // Marked only after the commit, so that a failure before it leaves transf as it was
            // and the export still takes the instalments.
            dmECF.receber.alteraOnde(&ReceberDbf::codigo, venda, [](ReceberDbf& parcela) { parcela.transf = true; });
        });
    } catch (const Erro&) {
        GravaLogFalhaVenda(caixa, "Transferência de registros para Contas a Receber pós-venda.");
    }
    if (!caixa.banco.conectado())
        PassaAoModoOffLine(caixa);
}
