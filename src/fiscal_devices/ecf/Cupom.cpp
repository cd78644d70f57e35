#include "fiscal_devices/ecf/Cupom.h"

#include "core/Operador.h"
#include "fiscal_devices/ecf/ArquivoAuxiliar.h"
#include "fiscal_devices/ecf/Ecf.h"
#include "fiscal_devices/ecf/RegistroDeDocumentos.h"
#include "platform/Texto.h"
#include "till_state/FechamentoEmCurso.h"

using namespace std::chrono_literals;

namespace {

const QString tentarNovamente = "Falha na comunicação com ECF.\nDeseja tentar novamente?";
const QString cupomEmDuvida = "Falha na comunicação com ECF.\n"
                              "Há uma venda paga cujo cupom só ele sabe se foi encerrado. Ligue-o para concluí-la.\n\n"
                              "Deseja tentar novamente?";
/// The number of the coupon about to be opened, noted while the register has no row to tell it.
constexpr auto registroDoPrimeiroCcf = "PRIMEIROCCF";
/// The closing's commands are the adjustment, the six payments, and this one.
constexpr int passoDoTermino = Especie::quantas + 1;

/// Sends a command until it is done, or the operator gives up, or its failure is not one to repeat.
bool insiste(const QString& pergunta, const std::function<bool()>& comando, const std::function<bool()>& repetivel = {})
{
    do {
        TravaTeclado(true);
        if (comando())
            return true;
        TravaTeclado(false);
    } while ((!repetivel || repetivel()) && PerguntaSimNao(pergunta));
    return false;
}

std::optional<int> ultimoCcfRegistrado(Caixa& caixa)
{
    const auto ultimo = caixa.dmECF.ecfop.ultima();
    return ultimo && ultimo->ecfcod == caixa.ecf.CodigoEcf ? std::optional(ultimo->ccf) : std::nullopt;
}

bool abreCupom(Caixa& caixa)
{
    ImpressoraFiscal& ecf = Ecf(caixa);
    // A given-up coupon that the printer did close can be cancelled only while no other follows it.
    OperacaoCupomEcf(caixa, OperacaoEcf::CancelaInacabado);
    if (!ultimoCcfRegistrado(caixa))
        caixa.dmECF.GravaUltreg(registroDoPrimeiroCcf, ecf.ecf_NumeroCCF() + 1);
    if (!ecf.ecf_AbreCupom()) {
        // A report or a given-up coupon that the printer could not end, for want of paper, is still open on it.
        ecf.ecf_DestravaImpressora();
        OperacaoCupomEcf(caixa, OperacaoEcf::CancelaInacabado);
        if (!ecf.ecf_AbreCupom())
            return false;
    }
    caixa.venda.inicio = ecf.ecf_DataHora();
    if (!RegistraDocumentoEcfOp(caixa, MovtoEcf::cupom))
        return false;
    caixa.venda.coo = caixa.ecf.CooDocumentoAtual;
    caixa.venda.ccf = ecf.ecf_NumeroCCF();
    return true;
}

tItemEcf comoOEcfRecebe(tItemEcf item)
{
    item.nome = RemoveAcentos(item.nome);
    item.quant = RoundToCurr(3, item.quant);
    item.unitario = RoundToCurr(2, item.unitario);
    item.descAcres = RoundToCurr(2, item.descAcres);
    return item;
}

/// The item is already on the coupon, so a printer that stays silent leaves the sum to us.
Currency subtotalDoEcf(Caixa& caixa, const tItemEcf& item)
{
    constexpr int tentativas = 20;
    const StatusEmCurso status("TOTALIZANDO...");
    for (int i = 0; i < tentativas; ++i) {
        if (const Currency subtotal = Ecf(caixa).ecf_SubtotalCupom(); subtotal > 0)
            return subtotal;
        Aguarda(500ms);
    }
    MsgAtencao("O ECF não informou o subtotal do cupom.\nConfira o valor impresso.");
    const Fracao bruto = item.quant * item.unitario;
    return caixa.venda.subtotal + (item.arredonda ? RoundToCurr(2, bruto) : TruncToCurr(2, bruto)) + item.descAcres;
}

bool registraItem(Caixa& caixa)
{
    if (caixa.ecf.CooDocumentoAtual == 0 && !abreCupom(caixa))
        return false;

    const tItemEcf item = comoOEcfRecebe(caixa.venda.ItemEcf);
    if (!Ecf(caixa).ecf_VendeItem(item)) {
        AtualizaGtEcf(caixa);
        AbortaComMsg("Falha no lançamento do item no ECF.");
    }
    // Only a whole quantity at full price is sure to come to the same amount here and on the printer.
    const bool exato = item.descAcres == 0 && TruncToCurr(0, item.quant) == item.quant;
    const Currency valor = exato ? Currency(item.quant * item.unitario) : Currency();
    caixa.venda.subtotal = exato ? caixa.venda.subtotal + valor : subtotalDoEcf(caixa, item);
    // The item is on the coupon, so the sale must take it or cancel it.
    Protege([&] { AtualizaGtEcf(caixa, valor); });
    return true;
}

/// A closing that is tried again goes on from the command that failed: the printer takes none of them twice.
bool umaVez(Caixa& caixa, int passo, const std::function<bool()>& comando)
{
    if (passo < caixa.venda.passosDoCupom)
        return true;
    caixa.venda.passosDoCupom += comando();
    return passo < caixa.venda.passosDoCupom;
}

bool aplicaAjuste(Caixa& caixa)
{
    ImpressoraFiscal& ecf = Ecf(caixa);
    const Currency ajuste = RoundToCurr(2, caixa.venda.total - caixa.venda.subtotal);
    const AjusteDoCupom tipo = ajuste < 0 ? AjusteDoCupom::Desconto : AjusteDoCupom::Acrescimo;
    const bool aplicado = insiste(
        "Falha na comunicação com impressora fiscal.\nDeseja tentar novamente?",
        [&] { return ecf.ecf_IniciaFechamentoCupom(tipo, ajuste.abs()); },
        [&] { return ecf.ecf_TratarDesligamento(); });
    if (ajuste != 0)
        AtualizaGtEcf(caixa);
    return aplicado;
}

bool registraPagamentos(Caixa& caixa)
{
    EstadoPagamento& pago = caixa.pagamento;
    const Currency soma = TotalEspeciesPagto(pago);
    const Currency total = caixa.venda.total;
    // Cash alone is registered as handed over, and the printer works the change out.
    if (soma > total && pago.ValorDN != soma && pago.ValorDN >= total)
        pago.ValorDN -= soma - total;

    const PorEspecie<QString>& nomes = caixa.ecf.NomesEspeciesEcf;
    const QStringList ordem = Especie::todas(Especie::ticket, Especie::carteira, Especie::cheque, Especie::credito,
                                             Especie::dinheiro, Especie::cartao);
    int passo = 0;
    return std::ranges::all_of(ordem, [&](const QString& especie) {
        return umaVez(caixa, ++passo,
                      [&] { return RegistraPagamentoEcf(caixa, *nomes.de(especie), ValorPago(pago, especie)); });
    });
}

QString linhaDaOrigem(const OrigemDoCupom& origem)
{
    if (origem.numero <= 0)
        return {};
    return (origem.dav ? "DAV" : "PV") + ComZeros(10, origem.numero) + '\n';
}

bool fechaCupom(Caixa& caixa, const OrigemDoCupom& origem)
{
    ImpressoraFiscal& ecf = Ecf(caixa);
    if (!insiste("Falha na comunicação com ECF.\nDeseja continuar?", [&] { return ecf.ecf_Ligado(); }))
        return false;

    const StatusEmCurso status("ATRIBUINDO DESCONTO/ACRÉSCIMO...");
    ecf.set_CpfCliente(caixa.venda.cliente.cpfcgc);
    ecf.set_vIcmCupom(caixa.venda.icms);
    if (!VerificaArquivoAuxiliarEcf(caixa, true))
        throw Abortado();
    if (!umaVez(caixa, 0, [&] { return aplicaAjuste(caixa); }) || !registraPagamentos(caixa))
        return false;

    MsgStatus("FECHANDO O CUPOM...");
    const QString mensagem = linhaDaOrigem(origem) + caixa.venda.rodapeCupom.trimmed();
    const auto termina = [&] { return ecf.ecf_TerminaFechamentoCupom(mensagem); };
    if (!umaVez(caixa, passoDoTermino, [&] { return insiste(tentarNovamente, termina); }))
        return false;

    // The printer may have been silent when the surcharge went into its grand total.
    if (caixa.venda.total > caixa.venda.subtotal)
        AtualizaGtEcf(caixa);
    MsgStatus("VERIFICANDO DATA/HORA ENCERRAMENTO DO CUPOM FISCAL...");
    GravaDataHoraDocumentoEcfOp(caixa, caixa.ecf.CooDocumentoAtual);
    if (LeGravaIniPDV("MOD02") != "0")
        LeGravaIniPDV("MOD02", "0");
    caixa.venda.passosDoCupom = 0;
    return true;
}

/// The program may stop between the printer's opening a coupon and the register's row for it.
void cancelaCupomSemRegistro(Caixa& caixa)
{
    const int ccf = Ecf(caixa).ecf_NumeroCCF();
    const auto ultimo = ultimoCcfRegistrado(caixa);
    // The cancellation of a closed coupon takes a number too, and may have missed the register in the same way.
    const bool nosso = ultimo ? ccf == *ultimo + 1 || ccf == *ultimo + 2
                              : ccf > 0 && ccf == caixa.dmECF.LeUltreg(registroDoPrimeiroCcf);
    if (nosso && CancelaCupomEcf(caixa))
        AtualizaGtEcf(caixa);
}

/// Whether the coupon is of a sale that was paid just before a stop. Whoever concludes that sale first asks the printer
/// whether it stands.
bool aguardaConclusao(Caixa& caixa, int coo)
{
    const int emCurso = FechamentoEmCurso(caixa.dmECF);
    if (emCurso == 0 || emCurso == caixa.venda.numero)
        return false;
    const auto movimento = caixa.dmECF.movpdv.localiza(&MovpdvDbf::codigo, emCurso);
    return movimento && movimento->coo == coo;
}

void cancelaInacabado(Caixa& caixa)
{
    ImpressoraFiscal& ecf = Ecf(caixa);
    const int coo = ecf.ecf_NumeroCupom();
    const auto documento = caixa.dmECF.LocalizaEcfOp(caixa.ecf.CodigoEcf, coo);
    if (!documento)
        return cancelaCupomSemRegistro(caixa);
    if (documento->movto.isEmpty() || documento->data.isValid() || aguardaConclusao(caixa, coo))
        return;
    // Told to cancel after a linked receipt, the printer would take the finished coupon before it.
    if (documento->movto != MovtoEcf::cupom) {
        if (ecf.ecf_DestravaImpressora())
            GravaDataHoraDocumentoEcfOp(caixa, coo);
        return;
    }
    // Only an unfinished coupon explains a grand total that is ahead of the stored one.
    AtualizaGtEcf(caixa);
    if (!ecf.ecf_CancelaCupom())
        return;
    GravaDataHoraDocumentoEcfOp(caixa, coo, TipoDoDocumento::Cancela);
    // One that the printer had already closed is cancelled by a document of its own.
    if (ecf.ecf_NumeroCupom() > coo)
        RegistraDocumentoEncerrado(caixa, MovtoEcf::cancelamento);
}

} // namespace

bool OperacaoCupomEcf(Caixa& caixa, OperacaoEcf operacao, const OrigemDoCupom& origem)
{
    if (caixa.ecf.EcfDesligado)
        return true;
    if (operacao == OperacaoEcf::RegistraItem)
        return registraItem(caixa);
    if (operacao == OperacaoEcf::FechaCupom)
        return fechaCupom(caixa, origem);
    cancelaInacabado(caixa);
    return false;
}

bool RegistraPagamentoEcf(Caixa& caixa, const QString& forma, Currency valor)
{
    if (valor <= 0)
        return true;
    const StatusEmCurso status("REGISTRANDO PAGAMENTO " + forma.toUpper() + " NO ECF...");
    return insiste(tentarNovamente, [&] { return Ecf(caixa).ecf_EfetuaFormaPagto(forma.trimmed(), valor); });
}

bool CancelaCupomEcf(Caixa& caixa)
{
    if (caixa.ecf.CooDocumentoAtual != 0)
        AtualizaGtEcf(caixa);
    const bool cancelado = Ecf(caixa).ecf_CancelaCupom();
    // The coupon is gone even when the disk refuses its row.
    if (cancelado && !Protege([&] { RegistraDocumentoEncerrado(caixa, MovtoEcf::cancelamento); }))
        caixa.ecf.CooDocumentoAtual = 0;
    return cancelado;
}

bool RecuperaCupomEncerrado(Caixa& caixa, int ecfcod, int coo, const QDateTime& momentoDaVenda)
{
    auto cupom = caixa.dmECF.LocalizaEcfOp(ecfcod, coo);
    if (caixa.ecf.EcfDesligado || !cupom || cupom->movto != MovtoEcf::cupom)
        return false;
    ImpressoraFiscal& ecf = Ecf(caixa);
    const bool ligada = insiste(cupomEmDuvida, [&] {
        bool responde = false;
        Protege([&] { responde = EcfResponde(caixa); });
        return responde && (caixa.ecf.CodigoEcf > 0 || Protege([&] { InicializaEcf(caixa); }));
    });
    TravaTeclado(false);
    if (!ligada) {
        // The question has told it, so the return to idle only shows it in the title.
        caixa.ecf.MsgSituacaoEcf = falhaDeComunicacaoEcf;
        throw Abortado();
    }
    if (!ecf.ecf_CupomEncerrado(coo))
        return false;
    // After a night, the printer's last document may be the Z reduction that it made by itself.
    const QDateTime doEcf = ecf.ecf_NumeroCupom() == coo ? ecf.ecf_UltDataHoraDocumento() : QDateTime();
    cupom->data = doEcf.isValid() ? doEcf : momentoDaVenda;
    cupom->transf = "0";
    caixa.dmECF.ecfop.grava(*cupom);
    return true;
}

QString RemoveAcentos(QString texto)
{
    constexpr QStringView com = u"çÇàÀãÃáÁéÉíÍóÓõÕºªüÜúÚÊê";
    constexpr QStringView sem = u"cCaAaAaAeEiIoOoOoauUuUEe";
    for (QChar& letra : texto) {
        if (const qsizetype posicao = com.indexOf(letra); posicao >= 0)
            letra = sem[posicao];
    }
    return texto.isEmpty() ? " " : texto;
}
