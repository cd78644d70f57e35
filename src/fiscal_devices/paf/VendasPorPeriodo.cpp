/*
 * Exports a period's sales by opening the Sintegra or the SPED screen with a file name made here,
 * then signs the file which that screen left.
 */
#include "fiscal_devices/paf/VendasPorPeriodo.h"

#include "core/Configuracao.h"
#include "core/Operador.h"
#include "core/Telas.h"
#include "fiscal_devices/paf/Ead.h"
#include "platform/Arquivos.h"
#include "platform/Relogio.h"

#include <QFileInfo>

void GeraVendasPorPeriodo(const Caixa& caixa, const PeriodoPaf& periodo, LeiauteDeVendas leiaute)
{
    // The value becomes part of a file name, where a slash would be read as a folder: "AB/12"
    // turns into "AB_12".
    const QString laudo = LerConfig("PAFLAUDO").trimmed().replace(u'/', u'_');
    const QString arquivo = PastaSistema() + laudo + Agora().toString("ddMMyyyyHHmmss") + ".TXT";
    // A leftover file of the same name would pass the existence test below and be signed as if the
    // screen had just written it.
    deleteFile2(arquivo);
    if (leiaute == LeiauteDeVendas::Sintegra)
        AbreTela(TelaSintegraDoPaf{periodo.inicio, periodo.fim, arquivo, caixa.ecf.NumeroSerieEcf});
    else
        AbreTela(TelaSpedDoPaf{periodo.inicio, periodo.fim, arquivo, caixa.ecf.NumeroSerieEcf});
    // A writer that made no file has said why.
    if (!QFileInfo::exists(arquivo))
        return;

    const StatusEmCurso status("AGUARDE, EFETIVANDO REGISTRO EAD ...");
    if (AplicaRegistroEAD(arquivo))
        Alo("Arquivo gerado com sucesso em \"" + arquivo + "\".");
    else
        MsgAtencao("Falha ao gerar Registro EAD.");
}
