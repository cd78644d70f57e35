#include "pos/pagamento/CancelamentoVenda.h"

#include "core/Caminhos.h"
#include "core/Dados.h"
#include "core/Internet.h"
#include "core/Sessao.h"
#include "core/fiscal/AmbienteNFe.h"
#include "fiscal_devices/ecf/Cupom.h"
#include "fiscal_devices/ecf/Ecf.h"
#include "fiscal_devices/ecf/RegistroDeDocumentos.h"
#include "platform/Formatos.h"
#include "platform/Juncao.h"
#include "platform/Relogio.h"
#include "platform/Texto.h"
#include "pos/Reinicio.h"
#include "pos/exportacao/DavsDaVenda.h"
#include "pos/exportacao/MovimentoCentral.h"
#include "pos/itens/Liberacoes.h"
#include "pos/pagamento/MovimentoCaixa.h"
#include "pos/pagamento/RegistroVenda.h"
#include "pos/pagamento/Telas.h"
#include "sales/Cancelamento.h"
#include "sales/Devolucao.h"
#include "till_state/Modo.h"

#include <QScopeGuard>
#include <QScopedValueRollback>

namespace {

/// The sale whose closed coupon the printer is being told to cancel.
constexpr auto registroDoCancelamento = "CANCELANDO";
/// The sale whose NFC-e the authority is being told to cancel.
constexpr auto registroDaNFCe = "CANCELANFCE";

bool cancelaCupomEncerrado(Caixa& caixa, int venda)
{
    if (caixa.ecf.EcfDesligado)
        return false;
    caixa.dmECF.GravaUltreg(registroDoCancelamento, venda);
    if (CancelaCupomEcf(caixa))
        return true;
    caixa.dmECF.GravaUltreg(registroDoCancelamento, 0);
    return false;
}

/// A trial note, in a shop that has since gone into production: its number is a real note's there, or will be.
bool notaDeEnsaio(const VendaDbf& venda)
{
    return venda.nfce_amb == AmbienteGravado::homologacao && tNFCe::EmProducao();
}

bool temNotaACancelar(const VendaDbf& venda)
{
    return venda.nfce_num > 0 && !SerieForaDaNFCe(venda.nfce_ser) && !CStatSemEfeito(venda.nfce_cstat)
        && !notaDeEnsaio(venda);
}

void exigeMesmoAmbiente(const VendaDbf& venda)
{
    // A sale whose note was never made does not say.
    if (temNotaACancelar(venda) && !venda.nfce_amb.isEmpty())
        tNFCe::ExigeMesmoAmbiente(venda.nfce_amb == AmbienteGravado::homologacao);
}

bool cancelaNaSefaz(tNFCe& emissor, const VendaDbf& venda, const QString& motivo)
{
    const QString texto =
        "Efetuado por " + ComZeros(4, CodUsuarioLogado()) + ' ' + NomeUsuarioLogado() + " - " + motivo;
    if (!venda.nfce_chave.isEmpty())
        return emissor.CancelaPorChave(
            {.venda = venda.codigo, .chave = venda.nfce_chave, .protocolo = venda.nfce_nprot, .justificativa = texto});
    return emissor.CancelaNFCe({.venda = venda.codigo,
                                .serie = venda.nfce_ser,
                                .numeroInicial = venda.nfce_num,
                                .numeroFinal = venda.nfce_num,
                                .justificativa = texto});
}

/// The back office sees to a note that the authority has not had yet, so only one that it is known to have keeps the
/// sale from being cancelled.
bool cancelaNotaEmContingencia(Pdv& pdv, const VendaDbf& venda, const QString& motivo)
{
    tNFCe& emissor = pdv.NFCeCaixa;
    if (emissor.SefazForaDoAr())
        return true;
    QString situacao;
    try {
        situacao = emissor.ConsultaCStat(venda.nfce_chave);
    } catch (const Erro&) {
        return true;
    }
    if (CStatIndisponivel(situacao))
        return true;
    // An earlier note of the sale, whose reply was lost, may turn out to be authorised.
    const auto autorizada = [&] {
        const auto gravada = pdv.caixa.dmECF.venda.localiza(&VendaDbf::codigo, venda.codigo);
        return CStatAutorizado(situacao) || (gravada && CStatAutorizado(gravada->nfce_cstat));
    };
    try {
        return cancelaNaSefaz(emissor, venda, motivo) || !autorizada();
    } catch (const Erro&) {
        if (autorizada())
            throw;
        return true;
    }
}

bool cancelaNotaDaVenda(Pdv& pdv, const VendaDbf& venda, const QString& motivo)
{
    if (venda.nfce_cstat == cStatContingencia)
        return cancelaNotaEmContingencia(pdv, venda, motivo);
    if (!TemInternet()) {
        MsgAtencao("Venda não cancelada por falta de conexão com o SEFAZ.");
        return false;
    }
    return cancelaNaSefaz(pdv.NFCeCaixa, venda, motivo);
}

/// Whether the sale's NFC-e, if it has one, no longer keeps it from being cancelled. Until it is, the register names
/// it.
bool cancelaNota(Pdv& pdv, const VendaDbf& venda, const QString& motivo)
{
    if (!temNotaACancelar(venda))
        return true;
    exigeMesmoAmbiente(venda);
    BaseOffLine& dmECF = pdv.caixa.dmECF;
    dmECF.GravaUltreg(registroDaNFCe, venda.codigo);
    auto aNotaFica = qScopeGuard([&] { Protege([&] { dmECF.GravaUltreg(registroDaNFCe, 0); }); });
    const bool cancelada = cancelaNotaDaVenda(pdv, venda, motivo);
    if (cancelada)
        aNotaFica.dismiss();
    return cancelada;
}

/// So that the customer can have them picked up again at once. Failing that, the export does it.
void reabreDavs(Caixa& caixa, int codigo)
{
    const auto venda = caixa.dmECF.venda.localiza(&VendaDbf::codigo, codigo);
    const auto movimento = caixa.dmECF.movpdv.localiza(&MovpdvDbf::codigo, codigo);
    try {
        if (EstaOnLine() && venda && movimento)
            SeServidorLivre(caixa.banco, [&] { ReabreDavs(caixa.banco, *venda, *movimento); });
    } catch (const ConexaoPerdida&) {
        PassaAoModoOffLine(caixa);
    }
}

void marcaCancelada(Caixa& caixa, int codigo, const QString& motivo)
{
    BaseOffLine& dmECF = caixa.dmECF;
    const int supervisor = caixa.venda.supervisor;
    GrupoDeGravacao grupo(dmECF);
    dmECF.venda.alteraOnde(&VendaDbf::codigo, codigo, [&](VendaDbf& venda) {
        venda.cancelado = Agora();
        venda.codsup = supervisor;
    });
    // A sale that got as far as its payment is a cancelled one, not an unfinished one.
    if (dmECF.movpdv.onde(&MovpdvDbf::codigo, codigo).size() > 1)
        ApagaRegistroNaoFinalizado(dmECF, codigo);
    dmECF.movpdv.alteraOnde(&MovpdvDbf::codigo, codigo, [&](MovpdvDbf& linha) {
        linha.chavepri = MovpdvDbf::pendente;
        linha.movto = MovtoCaixa::vendaCancelada;
        linha.coduser = CodUsuarioLogado();
        linha.codsup = supervisor;
        linha.motivo = motivo.left(MovpdvDbf::tamanhoMotivo);
    });
    for (const char* registro : {registroDoCancelamento, registroDaNFCe}) {
        if (dmECF.LeUltreg(registro) == codigo)
            dmECF.GravaUltreg(registro, 0);
    }
    grupo.confirma();
    Protege([&] { reabreDavs(caixa, codigo); });
}

/// For a cancellation that nobody asked for, which the next return to idle exports.
void marcaAnulada(Caixa& caixa, int codigo, const QString& motivo)
{
    caixa.dmECF.GravaUltreg(registroDaAnulada, codigo);
    marcaCancelada(caixa, codigo, motivo);
}

/// Its money may have been given back already, and come out of this drawer as a "Sangria".
void confereSeJaCancelada(Banco& banco, int venda)
{
    const Celula cancelada = banco.escalar("SELECT cancelado FROM venda WHERE codigo = $1", {venda});
    if (!cancelada.nulo()
        && !PerguntaDefNao("O escritório já cancelou esta venda, em " + FormataDataHora(cancelada.dataHora())
                           + ".\nSe o valor já foi devolvido ao cliente, responda \"Não\".\n\n"
                             "Deseja cancelá-la também neste caixa?"))
        throw Abortado();
}

/// What only the server knows: whether the office cancelled the sale, its returns, and the NF-e made for it. Without
/// the server the cancellation goes on, and the export sees to the returns.
void confereNoServidor(Caixa& caixa, int venda)
{
    try {
        const int exportada = VendaExportada(caixa, venda);
        ExigeVendaSemDevolucao(caixa.banco, exportada);
        if (exportada != 0) {
            confereSeJaCancelada(caixa.banco, exportada);
            ConfirmaCancelamentoApesarDaNfe(caixa.banco, exportada);
        }
    } catch (const ConexaoPerdida&) {
        PassaAoModoOffLine(caixa);
    }
}

QString comClienteEValor(BaseOffLine& dmECF, const QString& numero, const VendaDbf& venda)
{
    return JuntaPreenchidos({numero, ClienteGravado(dmECF, venda).nome.trimmed(), "R$ " + CurrToStr2(venda.valor)},
                            " - ");
}

/// The list begins with the till's own numbers, and the customer's note has another: whoever cancels sees whose it is.
QString identificacaoDaNota(BaseOffLine& dmECF, int codigo)
{
    const VendaDbf venda = dmECF.venda.localiza(&VendaDbf::codigo, codigo).value_or(VendaDbf());
    const QString numero =
        venda.nfce_num > 0 ? QString("NFC-e nº %1").arg(venda.nfce_num) : QString("Venda nº %1, sem NFC-e").arg(codigo);
    return comClienteEValor(dmECF, numero, venda);
}

bool vendaFinalizada(const std::optional<MovpdvDbf>& movimento)
{
    return movimento && movimento->movto == MovtoCaixa::venda && movimento->especie != Especie::naoFinalizada;
}

/// On a line of its own; empty when the last movement is none, which is refused afterwards.
QString identificacaoDaUltimaVenda(BaseOffLine& dmECF)
{
    const auto movimento = UltimoMovimento(dmECF);
    const auto venda =
        vendaFinalizada(movimento) ? dmECF.venda.localiza(&VendaDbf::codigo, movimento->codigo) : std::nullopt;
    return venda ? '\n' + comClienteEValor(dmECF, QString("Venda nº %1").arg(venda->codigo), *venda) : QString();
}

int supervisorQueLibera(Caixa& caixa, const QString& mensagem, const QString& semDireito)
{
    return SupervisorDoCancelamento(caixa,
                                    {.mensagem = mensagem, .direito = "nSuperCancelarVenda", .semDireito = semDireito});
}

} // namespace

QString AvisoDoEstorno(Caixa& caixa, int venda, CartaoDaVenda cartao)
{
    PorEspecie<Currency> pago;
    int controle = 0;
    for (const MovpdvDbf& linha : caixa.dmECF.movpdv.onde(&MovpdvDbf::codigo, venda)) {
        controle = linha.controle;
        const bool emDinheiro = Especie::doDinheiro.contains(linha.especie);
        if (Currency* valor = pago.busca(emDinheiro ? Especie::dinheiro : linha.especie))
            *valor += linha.valor;
    }
    const int aberto = caixa.controle();
    // Only the server knows where the cheques of an earlier period are.
    if (controle != aberto)
        pago.CH = pago.TK = 0;
    return AvisoDeEstornoDoCartao(cartao == CartaoDaVenda::Desfeito ? 0 : pago.CT) + AvisoDosPapeis(pago.CH, pago.TK)
        + AvisoDoDinheiro(venda, pago.DN,
                          aberto == 0 || controle == aberto ? CaixaDaVenda::Aberto : CaixaDaVenda::Outro);
}

QString AvisoDaVendaDesfeita(Caixa& caixa, int venda, CartaoDaVenda cartao)
{
    try {
        const auto registro = caixa.dmECF.venda.localiza(&VendaDbf::codigo, venda);
        const std::vector<MovpdvDbf> pago = caixa.dmECF.movpdv.onde(&MovpdvDbf::codigo, venda);
        const bool emDinheiro = std::ranges::count(pago, Especie::trocoCredito, &MovpdvDbf::especie) == 0;
        return AvisoDoEstorno(caixa, venda, cartao)
            + (registro && registro->troco > 0 && emDinheiro
                   ? "\nNessa conta, o troco de R$ " + CurrToStr2(registro->troco) + " já foi entregue."
                   : QString());
    } catch (const std::exception&) {
        // With a full disk the tables can't be read, and the sale has to fall all the same.
        return AvisoDeEstornoDoCartao(cartao == CartaoDaVenda::Desfeito ? 0 : caixa.pagamento.ValorCT);
    }
}

bool CancelaUltimaVenda(Pdv& pdv)
{
    Caixa& caixa = pdv.caixa;
    const auto movimento = UltimoMovimento(caixa.dmECF);
    if (!vendaFinalizada(movimento))
        AbortaComMsg(
            "Último movimento registrado não é de venda.\nNão é possível processar a solicitação."
            + (caixa.ecf.EcfDesligado ? "\nCancele a venda em " + Caminho::consultaDeVendas + " (F3)." : QString()));
    if (const auto venda = caixa.dmECF.venda.ultima(); !venda || venda->codigo != movimento->codigo)
        AbortaComMsg("Não é possível processar o cancelamento.\nRegistro de venda não encontrado.");
    confereNoServidor(caixa, movimento->codigo);

    const QString motivo = MotivoDoCancelamento(caixa, "Cancelamento última venda.");
    // An empty coupon left open would be cancelled in place of the sale's.
    OperacaoCupomEcf(caixa, OperacaoEcf::CancelaInacabado);
    if (movimento->ecfcod != 0 && !cancelaCupomEncerrado(caixa, movimento->codigo))
        AbortaComMsg("O ECF não cancelou o cupom fiscal.\nA venda não foi cancelada.");
    return CancelaVendaOffLine(pdv, movimento->codigo, motivo);
}

bool CancelaVendaOffLine(Pdv& pdv, int codigo, const QString& motivo)
{
    BaseOffLine& dmECF = pdv.caixa.dmECF;
    const auto movimento = dmECF.movpdv.localiza(&MovpdvDbf::codigo, codigo);
    const auto venda = dmECF.venda.localiza(&VendaDbf::codigo, codigo);
    if (!movimento || movimento->movto != MovtoCaixa::venda || !venda) {
        MsgAtencao(QString("Registro no movimento local nº %1 não encontrado.").arg(codigo));
        return false;
    }
    if (!cancelaNota(pdv, *venda, motivo))
        return false;
    marcaCancelada(pdv.caixa, codigo, motivo);
    pdv.caixa.tela().mostraTrocoAnterior(0);
    Alo("Cancelamento de venda confirmado." + AvisoDoEstorno(pdv.caixa, codigo));
    return true;
}

void SolicitaCancelamentoUltimaVenda(Pdv& pdv)
{
    Caixa& caixa = pdv.caixa;
    if (caixa.ModoNFCe)
        AbortaComMsg("Opção indisponível no modo NFC-e.\nCancele a venda em " + Caminho::transacoes + " (F9).");
    const QScopedValueRollback supervisor(caixa.venda.supervisor);
    caixa.venda.supervisor =
        supervisorQueLibera(caixa, "CANCELAMENTO DA ÚLTIMA VENDA." + identificacaoDaUltimaVenda(caixa.dmECF),
                            "Supervisor não autorizado cancelar a venda.");
    const StatusEmCurso status("CANCELANDO ÚLTIMA VENDA, AGUARDE...");
    const auto ultima = UltimoMovimento(caixa.dmECF);
    // Until then the server counts the sale in the customer's limit and credit.
    if (CancelaUltimaVenda(pdv))
        ExportaSemInterromper(caixa, FilaNoCaixa::Sim, ultima->codigo);
}

bool SolicitaCancelamentoNFCe(Pdv& pdv, int venda)
{
    Caixa& caixa = pdv.caixa;
    // Before a supervisor is called.
    exigeMesmoAmbiente(caixa.dmECF.venda.localiza(&VendaDbf::codigo, venda).value_or(VendaDbf()));
    confereNoServidor(caixa, venda);
    const QString nota = identificacaoDaNota(caixa.dmECF, venda);
    const QScopedValueRollback supervisor(caixa.venda.supervisor);
    caixa.venda.supervisor = supervisorQueLibera(caixa, "CANCELAMENTO DE NFC-e.\n" + nota,
                                                 "Supervisor não autorizado cancelar cupom NFC-e.");
    const QString motivo = AbreTela(TelaMotivoDaNFCe{nota}).value_or(QString()).trimmed();
    if (motivo.isEmpty())
        AbortaComMsg("Cancelamento não confirmado.");
    const StatusEmCurso status("CANCELANDO NFC-e, AGUARDE...");
    if (!CancelaVendaOffLine(pdv, venda, motivo))
        return false;
    ExportaSemInterromper(caixa, FilaNoCaixa::Sim, venda);
    return true;
}

bool AnulaVenda(Pdv& pdv, int codigo, const QString& motivo)
{
    Caixa& caixa = pdv.caixa;
    const auto movimento = caixa.dmECF.movpdv.localiza(&MovpdvDbf::codigo, codigo);
    const auto venda = caixa.dmECF.venda.localiza(&VendaDbf::codigo, codigo);
    if (!movimento || movimento->movto != MovtoCaixa::venda || !venda)
        return true;

    bool documentoCancelado = false;
    bool documentoValido = false;
    if (movimento->ecfcod == 0) {
        documentoValido = CStatAutorizado(venda->nfce_cstat);
        Protege([&] { documentoCancelado = cancelaNota(pdv, *venda, motivo); });
    } else if (CupomEncerrado(caixa.dmECF, *movimento)) {
        documentoValido = true;
        Protege([&] { documentoCancelado = cancelaCupomEncerrado(caixa, codigo); });
    } else if (caixa.ecf.CooDocumentoAtual == movimento->coo) {
        // A printer that does not answer now has the coupon cancelled before it opens the next.
        Protege([&] { OperacaoCupomEcf(caixa, OperacaoEcf::CancelaInacabado); });
        caixa.ecf.CooDocumentoAtual = 0;
    }
    if (documentoValido && !documentoCancelado)
        return false;
    marcaAnulada(caixa, codigo, motivo);
    return true;
}

void ConcluiCancelamentoInterrompido(Caixa& caixa)
{
    BaseOffLine& dmECF = caixa.dmECF;
    const int venda = dmECF.LeUltreg(registroDoCancelamento);
    const int ccf = venda == 0 ? 0 : Ecf(caixa).ecf_NumeroCCF();
    if (ccf == 0)
        return;
    const MovpdvDbf movimento = dmECF.movpdv.localiza(&MovpdvDbf::codigo, venda).value_or(MovpdvDbf());
    const auto cupom = dmECF.LocalizaEcfOp(movimento.ecfcod, movimento.coo);
    const int coo = Ecf(caixa).ecf_NumeroCupom();
    const QString ultimo = PegaMovtoEcfOp(caixa, coo);
    // The cancellation takes the next coupon's number.
    if (!cupom || ccf != cupom->ccf + 1 || !(ultimo.isEmpty() || ultimo == MovtoEcf::cancelamento))
        return dmECF.GravaUltreg(registroDoCancelamento, 0);
    RegistraDocumentoEncerrado(caixa, MovtoEcf::cancelamento);
    marcaAnulada(caixa, venda, "Cupom cancelado.");
    Alo(QString("O cupom da venda nº %1 foi cancelado no ECF.\nA venda foi cancelada.").arg(venda)
        + AvisoDoEstorno(caixa, venda));
}

void AvisaCancelamentoInterrompido(Caixa& caixa)
{
    const int venda = caixa.dmECF.LeUltreg(registroDaNFCe);
    if (venda == 0)
        return;
    MsgAtencao(QString("O programa foi interrompido durante o cancelamento da venda nº %1.\n"
                       "A sua NFC-e pode já não valer: repita o cancelamento em %2 (F9).")
                   .arg(venda)
                   .arg(Caminho::transacoes));
    caixa.dmECF.GravaUltreg(registroDaNFCe, 0);
}

void CancelaVendaSemPagamento(Pdv& pdv, int venda)
{
    const QString desfeito = QString("O pagamento TEF da venda nº %1 foi desfeito.\n").arg(venda);
    MsgAtencao(desfeito
               + (AnulaVenda(pdv, venda, "Pagamento TEF desfeito.")
                      ? "A venda foi cancelada." + AvisoDaVendaDesfeita(pdv.caixa, venda, CartaoDaVenda::Desfeito)
                      : "O documento fiscal não pôde ser cancelado: cancele a venda ou receba o valor."));
}

bool CupomEncerrado(BaseOffLine& dmECF, const MovpdvDbf& movimento)
{
    const auto cupom = dmECF.LocalizaEcfOp(movimento.ecfcod, movimento.coo);
    return cupom && cupom->movto == MovtoEcf::cupom && cupom->data.isValid();
}
