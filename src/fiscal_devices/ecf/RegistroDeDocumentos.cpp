/*
 * Keeps the register of printer documents, in which a row is found by the printer's code and the
 * document's COO. Opening a document adds its row without a date and puts its number in
 * `CooDocumentoAtual`; stamping it adds the date and sets that field back to 0. Documents that the
 * printer finishes in one command, like the X reading, go through both steps at once.
 */
#include "fiscal_devices/ecf/RegistroDeDocumentos.h"

#include "fiscal_devices/ecf/Ecf.h"
#include "fiscal_devices/ecf/TextoEcf.h"
#include "platform/Relogio.h"

bool RegistraDocumentoEcfOp(Caixa& caixa, const QString& tipo, const QString& transf)
{
    if (caixa.ecf.EcfDesligado)
        return true;
    ImpressoraFiscal& ecf = Ecf(caixa);
    // Cleared before the printer is asked, so that a failed reading does not leave the previous
    // document's number as the current one.
    caixa.ecf.CooDocumentoAtual = 0;
    const int coo = ecf.ecf_NumeroCupom();
    if (coo < 1)
        return false;
    // A second call for the same COO adds no row, but still makes the document current.
    if (!caixa.dmECF.LocalizaEcfOp(caixa.ecf.CodigoEcf, coo)) {
        caixa.dmECF.ecfop.inclui({.coo = coo,
                                  .ccf = ecf.ecf_NumeroCCF(),
                                  .ecfcod = caixa.ecf.CodigoEcf,
                                  .gnf = ecf.ecf_NumeroGNF(),
                                  .grg = tipo == MovtoEcf::gerencial ? ecf.ecf_NumeroGRG() : 0,
                                  .cdc = tipo == MovtoEcf::vinculado ? ecf.ecf_NumeroCDC() : 0,
                                  .movto = tipo,
                                  .transf = transf});
    }
    caixa.ecf.CooDocumentoAtual = coo;
    return true;
}

bool GravaDataHoraDocumentoEcfOp(Caixa& caixa, int coo, TipoDoDocumento tipo)
{
    auto documento = caixa.dmECF.LocalizaEcfOp(caixa.ecf.CodigoEcf, coo);
    if (!documento)
        return false;
    // Left without a date because the printer did not answer, a finished coupon would later be cancelled.
    const QDateTime doEcf = Ecf(caixa).ecf_UltDataHoraDocumento();
    documento->data = doEcf.isValid() ? doEcf : Agora();
    documento->transf = "0";
    if (tipo == TipoDoDocumento::Cancela)
        documento->movto = MovtoEcf::cancelamento;
    caixa.dmECF.ecfop.grava(*documento);
    caixa.ecf.CooDocumentoAtual = 0;
    return true;
}

void RegistraDocumentoEncerrado(Caixa& caixa, const QString& tipo)
{
    if (RegistraDocumentoEcfOp(caixa, tipo))
        GravaDataHoraDocumentoEcfOp(caixa, caixa.ecf.CooDocumentoAtual);
}

QString PegaMovtoEcfOp(Caixa& caixa, int coo)
{
    const auto documento = caixa.dmECF.LocalizaEcfOp(caixa.ecf.CodigoEcf, coo);
    // Trimmed because callers compare the type with the `MovtoEcf` values by equality.
    return documento ? documento->movto.trimmed() : QString();
}

void RecebimentoNaoFiscalEspecie(Caixa& caixa, const QString& especie, Currency valor)
{
    const PorEspecie<QString>& nomes = caixa.ecf.NomesEspeciesEcf;
    if (valor <= 0)
        return;
    // A species without a name of its own goes out under the name of `DN`.
    ExigeImpresso(Ecf(caixa).ecf_RecebimentoNaoFiscal("Recebimento", valor, nomes.de(especie).value_or(nomes.DN)));
    RegistraDocumentoEncerrado(caixa, MovtoEcf::naoFiscal);
}

bool LeituraXEcf(Caixa& caixa)
{
    const bool emitida = Ecf(caixa).ecf_LeituraX();
    if (emitida)
        RegistraDocumentoEncerrado(caixa, MovtoEcf::leituraX);
    return emitida;
}
