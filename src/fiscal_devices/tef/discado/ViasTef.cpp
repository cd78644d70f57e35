/*
 * Prints the receipt of a card manager's reply and reports whether the transaction may be
 * confirmed. ProcessaRespostaTef is the entry point: in NFC-e mode it first prints the shop's own
 * slips, then hands the reply's text to ImprimeViasTef, which chooses between the receipt printer
 * and the fiscal one. On the fiscal printer the path is to close whatever is open, open a linked
 * document for a payment, send the copies in small lots, and close again. A copy that fails there
 * is repeated from its first line until it succeeds or the cashier gives up, which comes back as
 * false.
 */
#include "fiscal_devices/tef/discado/ViasTef.h"

#include "core/Operador.h"
#include "devices/Comprovante.h"
#include "fiscal_devices/ecf/Ecf.h"
#include "fiscal_devices/ecf/TextoEcf.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"
#include "till_state/RotinasCaixa.h"

#include <QScopeGuard>

using namespace std::chrono_literals;

namespace {

constexpr int linhasPorLote = 3;
constexpr int linhasEntreVias = 10;
/// The fiscal printer ends by itself a document that stays open for two minutes.
constexpr int segundosPorDocumento = 90;

QString nomeDaVia(int via)
{
    return via == 1 ? "1a via do ESTABELECIMENTO" : "2a via do CLIENTE";
}

/// What this transaction charges, which may be one of a sale's several; 0 when the manager doesn't say.
Currency valorCobrado(const ArquivoTef& resposta)
{
    return resposta.centavos("003-000") + resposta.centavos("708-000");
}

/// Ties the card payment to the NFC-e that it paid, if it paid one: an instalment has neither note nor purchase.
void ImprimeComprovanteTef(Caixa& caixa, const ArquivoTef& resposta, bool resumido, int via)
{
    const auto linha = [&](const char* campo) { return resposta.campo(campo).replace('"', ' '); };
    // The sale may not be found; the note and purchase lines are then left out, and the payment
    // lines are still printed.
    const auto venda = caixa.dmECF.venda.localiza(&VendaDbf::codigo, caixa.venda.numero);
    const bool visa = linha("029-002").contains("VISA");
    const Currency valor = valorCobrado(resposta);
    AbreComprovante("COMPROVANTE CREDITO OU DEBITO ", Cabecalho::DaLoja);
    EscreveLinhaCentralizada("Não é DOCUMENTO FISCAL");
    EscreveLinhaCentralizada(nomeDaVia(via));
    // Tells the reader that two slips stand for one payment, so it is printed just when the reply
    // has a text of its own for this copy.
    if (!resposta.via(via, resumido).isEmpty())
        EscreveLinhaCentralizada("Mesmo pagamento do comprovante da operadora");
    QStringList linhas;
    if (venda && venda->nfce_num > 0)
        linhas << "Num. NFC-e:" + QString::number(venda->nfce_num) << "Chave NFC-e: " << venda->nfce_chave;
    if (venda)
        linhas << "Valor da Compra: " + CurrToStr2(venda->valor);
    // Without a positive amount from valorCobrado, the text of 029-009 is used from its eighth
    // character on. The empty entries become blank lines on the slip.
    linhas += QStringList{
        "Valor do Pagamento: " + (valor > 0 ? CurrToStr2(valor) : linha("029-009").mid(7).trimmed()),
        visa ? linha("711-003").trimmed() : "Parcelas: " + linha("711-002").mid(4, 15),
        {},
        linha("029-002") + "- " + linha("040-000"),
        linha("029-003"),
        {},
        linha("029-005"),
        {},
        linha("711-001"),
        linha("030-000"),
        linha("711-019"),
    };
    for (const QString& texto : linhas)
        EscreveLinhaComprovante(texto.trimmed());
    ConcluiComprovante();
}

bool imprimeViasNaBobina(const ArquivoTef& resposta, bool resumido, bool doCliente, const QString& seDesistir)
{
    // all_of stops at the first copy that fails, so giving up on the store's copy also skips the
    // customer's. A copy that is empty or was declined counts as printed.
    return std::ranges::all_of(std::array{1, 2}, [&](int via) {
        const QStringList linhas = via == 2 && !doCliente ? QStringList() : resposta.via(via, resumido);
        if (linhas.isEmpty())
            return true;
        AbreComprovante(nomeDaVia(via), Cabecalho::Nenhum);
        EscreveLinhaComprovante(linhas.join('\n'));
        return ConcluiComprovante(OperadorDoComprovante(), seDesistir);
    });
}

// Two null texts carry nothing to print; this is how the code asks for the open document to be
// closed.
bool fechaDocumento(Caixa& caixa)
{
    return ImprimeTextoEcf(caixa, TextoNuloEcf, TextoNuloEcf);
}

/// The manager may leave the coupon's number out. Instalments are paid by the printer's last receipt, not by a coupon.
int documentoPago(Caixa& caixa, const ArquivoTef& resposta)
{
    const int cupom = resposta.inteiro("002-000");
    if (cupom > 0)
        return cupom;
    return caixa.venda.coo > 0 ? caixa.venda.coo : Ecf(caixa).ecf_NumeroCupom();
}

void abreVinculado(Caixa& caixa, const ArquivoTef& resposta)
{
    const bool cheque = resposta.comando() == "CHQ";
    const PorEspecie<QString>& nomes = caixa.ecf.NomesEspeciesEcf;
    // The linked amount is capped at the till's total for this kind of payment. With 120.00 paid
    // by card and a reply of 50.00 the link is for 50.00; a reply without an amount gives 0, and
    // the whole 120.00 is used.
    const Currency pago = cheque ? caixa.pagamento.ValorCH : caixa.pagamento.ValorCT;
    const Currency desta = valorCobrado(resposta);
    // When the printer refuses the link, the lines go onto a management report.
    ImprimeTextoEcf(caixa, TextoNuloEcf, cheque ? nomes.CH : nomes.CT, documentoPago(caixa, resposta),
                    desta > 0 ? std::min(desta, pago) : pago);
}

bool imprimeViaNoEcf(Caixa& caixa, const QStringList& linhas, const QString& mensagem)
{
    QDateTime inicio = Agora();
    for (qsizetype i = 0; i < linhas.size(); i += linhasPorLote) {
        MsgStatus(mensagem);
        // Locked here and not once by the caller, because operadorReimprime unlocks the keyboard
        // for its question before a copy is repeated.
        TravaTeclado(true);
        if (!ImprimeTextoEcf(caixa, linhas.mid(i, linhasPorLote).join("\r\n") + "\r\n"))
            return false;
        // Past 90 seconds the document is closed between two lots, before the printer's own limit
        // can cut the copy short. The last lot never does this: with ten lines, i ends at 9, and
        // 12 is not below 10.
        if (inicio.secsTo(Agora()) > segundosPorDocumento && i + linhasPorLote < linhas.size()) {
            fechaDocumento(caixa);
            inicio = Agora();
        }
    }
    return true;
}

/// Waits for the printer to come back, and leaves it ready for a new document.
bool operadorReimprime(Caixa& caixa, const QString& seDesistir)
{
    // A yes is accepted once the printer answers; while it is off, the question comes back. A no
    // ends the loop whatever the printer's state.
    do {
        TravaTeclado(false);
        if (!PerguntaSimNao("Falha na comunicação com ECF (Impressora Fiscal).\nDeseja reimprimir o comprovante TEF ?"
                            + RespondendoNao(seDesistir)))
            return false;
    } while (!Ecf(caixa).ecf_Ligado());
    Aguarda(5s);
    fechaDocumento(caixa);
    return true;
}

void aguardaDestaque()
{
    // Counts from 5 down to 0 inclusive, so the pause is six seconds.
    for (int restam = 5; restam >= 0; --restam) {
        MsgStatus(QString("DESTAQUE A VIA DO COMPROVANTE TEF (%1) ...").arg(restam));
        Aguarda(1s);
    }
}

bool imprimeViasNoEcf(Caixa& caixa, const ArquivoTef& resposta, bool resumido, const QString& seDesistir)
{
    for (const int via : {1, 2}) {
        QStringList linhas = resposta.via(via, resumido);
        if (linhas.isEmpty())
            continue;
        if (via == 1)
            linhas << QStringList(linhasEntreVias, " ");
        else
            aguardaDestaque();
        // Each retry sends the whole copy again, but a store's copy that already came out is not
        // repeated with the customer's.
        while (!imprimeViaNoEcf(caixa, linhas, resposta.mensagem())) {
            if (!operadorReimprime(caixa, seDesistir))
                return false;
        }
    }
    return fechaDocumento(caixa);
}

/// On the fiscal printer the customer's copy always comes with the store's.
bool ImprimeViasTef(Caixa& caixa, const ArquivoTef& resposta, bool resumido, bool doCliente, const QString& seDesistir)
{
    if (caixa.ecf.EcfDesligado)
        return imprimeViasNaBobina(resposta, resumido, doCliente, seDesistir);
    FechaDocumentoEcfAberto(caixa);
    // An administrative reply has no payment to link to, so it skips the linked opening.
    if (resposta.comando() != "ADM")
        abreVinculado(caixa, resposta);
    if (imprimeViasNoEcf(caixa, resposta, resumido, seDesistir))
        return true;
    // One more attempt to close, so that a receipt given up halfway does not leave its document
    // open for the next one.
    fechaDocumento(caixa);
    return false;
}

} // namespace

bool ProcessaRespostaTef(Caixa& caixa, const ArquivoTef& resposta, bool cupomResumido, const QString& seDesistir)
{
    if (!resposta.temComprovante())
        return true;
    MostraMensagemPDV(caixa, "AGUARDANDO RESPOSTA", "DA TRANSAÇÃO TEF...");
    MostraMensagemPDV(caixa, resposta.rede());
    const StatusEmCurso status(resposta.mensagem());
    // Printing locks the keyboard, and this releases it on every way out from here.
    const auto destrava = qScopeGuard([] { TravaTeclado(false); });
    bool doCliente = true;
    if (caixa.ModoNFCe && resposta.comando() != "CHQ") {
        ImprimeComprovanteTef(caixa, resposta, cupomResumido, 1);
        if (resposta.comando() != "ADM") {
            // A no drops the shop's second slip and, on the receipt printer, the reply's customer
            // copy as well.
            doCliente = PerguntaSimNao("Deseja imprimir a via do cliente?");
            if (doCliente)
                ImprimeComprovanteTef(caixa, resposta, cupomResumido, 2);
        }
    }
    return ImprimeViasTef(caixa, resposta, cupomResumido, doCliente, seDesistir);
}
