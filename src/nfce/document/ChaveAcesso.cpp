/*
 * Builds, splits and checks the 44-digit access key, and composes the contingency code and the
 * event id. Both key builders check their fields, then montaChave pads and joins them into 43
 * digits and comDigito appends the check digit. ChaveAcessoValida goes the other way round: it
 * splits a key, builds it again from the parts and compares the last digit. Nothing is kept
 * between calls, and bad input is reported by exceptions.
 */
#include "nfce/document/ChaveAcesso.h"

#include "core/Documentos.h"
#include "nfce/document/Datas.h"
#include "nfce/document/Excecoes.h"
#include "platform/Texto.h"

namespace {

constexpr int tamanhoDaChave = 44;

QString zeros(const QString& texto, int largura)
{
    // Pads but does not cut: "7" at width 3 gives "007", while "1234" stays whole and makes the
    // key too long for the check in montaChave.
    return texto.rightJustified(largura, '0');
}

// The exception is a parameter because the contingency code reports a bad CNPJ as a different kind
// from the keys.
template <class Excecao>
void exigeCnpjNumerico(const QString& cnpj)
{
    if (!SoTemDigitos(cnpj))
        throw Excecao(QString("O campo CNPJ: %1 deve ser um número Inteiro").arg(cnpj));
}

void exigeObrigatorios(const DadosDaChave& dados, bool comTpEmis)
{
    // The series is not required: left empty, it becomes "000" in the key.
    if (!QStringList{dados.cUF, dados.CNPJ, dados.mod, dados.nNF, dados.cNF}.contains(""))
        return;
    QStringList linhas{"Os Campos: Código da UF Emitente =  " + dados.cUF, "CNPJ do Emitente = " + dados.CNPJ + ' ',
                       "Código do Modelo do Documento Fiscal = " + dados.mod + ' ',
                       "Número da Nota Fiscal = " + dados.nNF};
    if (comTpEmis)
        linhas << "Tipo de emissão = " + dados.tpEmis;
    linhas << "Código (controle do sistema) Nota Fiscal = " + dados.cNF
           << "são campos obrigatórios para o cálculo do dígito verificador.";
    throw EDfeNFCeCheckParamsException(linhas.join('\r'));
}

QString comDigito(const QString& corpo)
{
    return corpo + QString::number(DigitoModulo11(corpo));
}

/// The two key layouts differ only in what follows the note's number.
QString montaChave(const DadosDaChave& dados, const QString& final)
{
    // An issue date of "2024-03-15" gives "24" and "03". The widths are 2 + 2 + 2 + 14 + 2 + 3 + 9
    // = 34, and the final part adds 9 to make 43. The CNPJ and the model are not padded, so a CNPJ
    // of 13 digits gives 42 and is refused.
    const QString corpo = zeros(dados.cUF, 2) + dados.dhEmi.mid(2, 2) + dados.dhEmi.mid(5, 2) + dados.CNPJ + dados.mod
        + zeros(dados.serie, 3) + zeros(dados.nNF, 9) + final;
    if (corpo.size() != tamanhoDaChave - 1 || !SoTemDigitos(corpo)) {
        throw EDfeNFCeCheckParamsException(QString("Os dados da nota não formam os 43 dígitos da chave de acesso: %1. "
                                                   "Confira o CNPJ, a UF, a série e o número.")
                                               .arg(corpo));
    }
    return comDigito(corpo);
}

} // namespace

QString MontaChaveAcessoManual5(const DadosDaChave& dados)
{
    exigeCnpjNumerico<EDfeNFCeCheckParamsException>(dados.CNPJ);
    if (dados.cNF.size() > 8) {
        throw EDfeNFCeCheckParamsException(
            QString("O Código da nota(cNF) \"%1\", excede o máximo de 8 dígitos (Manual 4.01)").arg(dados.cNF));
    }
    // One digit here and eight for cNF make up the nine that montaChave expects as its final part.
    if (dados.tpEmis.size() != 1) {
        throw EDfeNFCeCheckParamsException(
            QString("O valor do tipo de emissão(tpEmis) \"%1\" é inesperado.").arg(dados.tpEmis));
    }
    // 10 is the length of "2024-03-15", 25 that of "2024-03-15T10:20:30-03:00". Only the year and
    // the month reach the key.
    if (dados.dhEmi.size() != 10 && dados.dhEmi.size() != 25) {
        throw EDfeNFCeCheckParamsException(dados.dhEmi
                                           + " Data de Emissão no Formato inválido. Utilizar AAAA-MM-DD para versão "
                                             "manual 4.0ou AAAA-MM-DDThh:mm:ssTZD para versão manual 5.0");
    }
    exigeObrigatorios(dados, true);
    return montaChave(dados, dados.tpEmis + zeros(dados.cNF, 8));
}

QString MontaChaveAcessoManual4(const DadosDaChave& dados)
{
    if (dados.dhEmi.size() != 10)
        throw EDfeNFCeCheckParamsException(dados.dhEmi + " Data de Emissão no Formato inválido. Utilizar YYYY-MM-DD");
    exigeObrigatorios(dados, false);
    exigeCnpjNumerico<EDfeNFCeCheckParamsException>(dados.CNPJ);
    // This layout has no emission type, so cNF takes all nine places. A longer one is caught by
    // the length check in montaChave.
    return montaChave(dados, zeros(dados.cNF, 9));
}

TDfeDecodeChaveNFCe DecodificaChave(const QString& chave)
{
    if (chave.size() != tamanhoDaChave)
        throw EDfeNFCeCheckParamsException(
            QString("A Chave da NFCe %1 deve possuir exatamente 44 dígitos.").arg(chave));
    // Only the length has been checked, so the fields may hold other characters than digits. The
    // split follows the layout of manual 5; in a key of manual 4, tpEmis receives the first digit
    // of the nine-digit cNF.
    return {.cUF = chave.left(2),
            .AAMM = chave.mid(2, 4),
            .CNPJ = chave.mid(6, 14),
            .mod = chave.mid(20, 2),
            .serie = chave.mid(22, 3),
            .nNF = chave.mid(25, 9),
            .tpEmis = chave.mid(34, 1),
            .cNF = chave.mid(35, 8),
            .cDV = chave.right(1)};
}

bool ChaveAcessoValida(const QString& chave)
{
    const TDfeDecodeChaveNFCe campos = DecodificaChave(chave);
    // Keys of manual 4 pass through here too, because tpEmis and cNF are joined again in the same
    // order. False means that the check digit differs; a wrong length, or a letter before the last
    // place, throws instead.
    return MontaChaveAcessoManual5({.dhEmi = DataDoAAMM(campos.AAMM),
                                    .cUF = campos.cUF,
                                    .CNPJ = campos.CNPJ,
                                    .mod = campos.mod,
                                    .serie = campos.serie,
                                    .nNF = campos.nNF,
                                    .tpEmis = campos.tpEmis,
                                    .cNF = campos.cNF})
        .endsWith(campos.cDV);
}

QString GerarCodigoDadosContingencia(const DadosDeContingencia& dados)
{
    exigeCnpjNumerico<EDfeNFCeCheckTXT>(dados.CNPJ);
    // Only the state and vNF are padded: a vNF of "1050" becomes "00000000001050". The other
    // fields go in as given, so they must arrive at their final width.
    return comDigito(zeros(dados.cUF, 2) + dados.tpEmis + dados.CNPJ + zeros(dados.vNF, 14) + dados.icmsProprio
                     + dados.icmsST + dados.dia);
}

QString MontaIdEvento(int sequencia, const QString& chave, TipoEvento tipo)
{
    // Indexed by the tipo value, so the order must match the TipoEvento enumerators.
    static const QStringList codigos{"110111", "110140", "110112"};
    return "ID" + codigos[int(tipo)] + chave + ComZeros(2, sequencia);
}
