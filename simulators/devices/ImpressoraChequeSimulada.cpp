/*
 * Appends each accepted cheque to a text file as one line of fields. The port must be open and the
 * document locked before printing; otherwise the result is 0.
 */
#include "simulators/devices/ImpressoraChequeSimulada.h"

#include "platform/Arquivos.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"

int ImpressoraChequeSimulada::IniciaPorta(const QString& porta)
{
    m_aberta = ligada && !porta.isEmpty();
    return m_aberta;
}

int ImpressoraChequeSimulada::TravaDocumento(bool travar)
{
    m_travado = travar;
    return ligada && m_aberta;
}

int ImpressoraChequeSimulada::ImprimeCheque(const TextoDoCheque& cheque)
{
    static const QStringList bancos{"001", "033", "041", "104", "237", "341", "422", "748", "756"};
    if (!ligada || !m_aberta || !m_travado)
        return 0;
    // Returns -2 for an amount or date that cannot be used: 31022024 fails, as February has no
    // 31st.
    if (StrToCurr2(cheque.valor) <= 0 || !QDate::fromString(cheque.data, "ddMMyyyy").isValid())
        return -2;
    if (!bancos.contains(cheque.banco))
        return -3;
    const QStringList campos{cheque.banco,  cheque.valor, cheque.favorecido,
                             cheque.cidade, cheque.data,  cheque.mensagem};
    // The lock stays on after printing.
    AcrescentaArquivo(m_arquivo, Para1252(campos.join(';') + "\r\n"));
    return 1;
}
