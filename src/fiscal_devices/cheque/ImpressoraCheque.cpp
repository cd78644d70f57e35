/*
 * Prints one cheque in a fixed sequence of driver calls: open the port, lock the paper, print,
 * unlock, close. Each answer goes through confere, which ends the operation on anything but 1, and
 * a scope guard releases paper and port when that happens midway.
 */
#include "fiscal_devices/cheque/ImpressoraCheque.h"

#include "core/Operador.h"
#include "core/Sessao.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"
#include "till_state/ConfiguracaoCaixa.h"

#include <QScopeGuard>

namespace {

QString modelo()
{
    return LeGravaIniPDV("PRINTCHEQUE").trimmed().toUpper();
}

void confere(int retorno)
{
    // AbortaComMsg does not return, so the failing cases need no break.
    switch (retorno) {
    case 1:
        return;
    case 0:
        AbortaComMsg("Falha de comunicação.");
    case -2:
        AbortaComMsg("Parâmetro inválido.");
    case -3:
        AbortaComMsg("Banco não encontrado no arquivo de bancos.");
    default:
        AbortaComMsg(QString("Falha desconhecida na impressora de cheque.\nRetorno:  %1").arg(retorno));
    }
}

} // namespace

bool TemImpressoraCheque()
{
    return !modelo().isEmpty() && !modelo().contains("NENHUM");
}

bool ImprimirCheque(ImpressoraCheque* impressora, const ChequeVenda& cheque)
{
    if (!impressora || modelo() != "BEMADP32") {
        MsgAtencao("A impressora de cheque \"" + modelo() + "\" (PRINTCHEQUE) não está disponível.");
        return false;
    }
    confere(impressora->IniciaPorta(LeGravaIniPDV("PRINTCHEQUEPORTA").trimmed()));
    // After a failure the customer's cheque must still come out.
    auto libera = qScopeGuard([&] {
        // The answers are ignored here, since the first failure is already ending the operation.
        impressora->TravaDocumento(false);
        impressora->FechaPorta();
    });
    Alo("Insira o documento na impressora de cheque e pressione \"OK\".");
    const StatusEmCurso status("Travando o documento...");
    confere(impressora->TravaDocumento(true));
    MsgStatus("Imprimindo o cheque...");
    confere(impressora->ImprimeCheque({
        .banco = ComZeros(3, cheque.banco),
        .valor = CurrToStr2(cheque.valor),
        .cidade = DadosEmpresa().cidade,
        .data = cheque.vencimento.toString("ddMMyyyy"),
    }));
    MsgStatus("Destravando o documento...");
    confere(impressora->TravaDocumento(false));
    // Dismissed only once the paper is free: a failed unlock is still tried again by the guard,
    // while a failed close is not followed by a second one.
    libera.dismiss();
    MsgStatus("Fechando a comunicação...");
    confere(impressora->FechaPorta());
    return true;
}
