/*
 * Every local document whose transf is not "1" gets a transaction of its own, and only once that
 * has committed is the mark set and stored. A run cut short between the two sends the same
 * document again, which then updates its row instead of adding another.
 */
#include "pos/exportacao/DocumentosEcf.h"

#include "core/Operador.h"
#include "fiscal_devices/paf/Selos.h"
#include "platform/TransacaoDesfeita.h"

namespace {

void gravaDocumento(Banco& banco, const EcfOpDbf& documento)
{
    const Atribuicoes valores = {{"coo", documento.coo},
                                 {"ccf", documento.ccf},
                                 {"ecfcod", documento.ecfcod},
                                 {"gnf", documento.gnf},
                                 {"grg", documento.grg},
                                 {"cdc", documento.cdc},
                                 {"flagop", documento.movto.trimmed()},
                                 {"dthorafinal", documento.data}};
    Transacao transacao(banco);
    // The commit of a run that lost its connection may still be under way.
    banco.ExecutaSQL("SELECT pg_advisory_xact_lock(hashtext('fc_ecfops'), $1)", {documento.ecfcod});
    // Zero rows updated means that this ecfcod and coo are not there yet. The lock above, held
    // until the commit, keeps another run for the same ecfcod from inserting in between.
    if (banco.atualiza("fc_ecfops", valores, {"ecfcod = $1 AND coo = $2", {documento.ecfcod, documento.coo}}) == 0)
        banco.insere("fc_ecfops", valores);
    SelaDocumentoEcf(banco, documento.ecfcod, documento.coo);
    transacao.confirma();
}

} // namespace

void ExportaEcfOp(Banco& banco, BaseOffLine& base)
{
    for (EcfOpDbf& documento :
         base.ecfop.emQue(&EcfOpDbf::transf, [](const QString& transf) { return transf != "1"; })) {
        try {
            gravaDocumento(banco, documento);
        } catch (const ErroSQL& erro) {
            // Passed on unchanged, so the caller can still tell a busy server from a failure.
            if (erro.ocupado())
                throw;
            AbortaComMsg(TextoDaTransacaoDesfeita(erro.mensagem()));
        }
        documento.transf = "1";
        base.ecfop.grava(documento);
    }
}
