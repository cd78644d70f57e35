#pragma once

#include <QString>

/// What an access key is made of, as the note writes it.
struct DadosDaChave {
    QString dhEmi; ///< A date, or a date and time with its UTC offset.
    QString cUF;
    QString CNPJ;
    QString mod;
    QString serie;
    QString nNF;
    QString tpEmis; ///< Not part of the older key.
    QString cNF;
};

/// The nine fields of a 44-digit access key.
struct TDfeDecodeChaveNFCe {
    QString cUF, AAMM, CNPJ, mod, serie, nNF, tpEmis, cNF, cDV;
};

// Data that cannot make a key throw `EDfeNFCeCheckParamsException`.

QString MontaChaveAcessoManual5(const DadosDaChave& dados);
QString MontaChaveAcessoManual4(const DadosDaChave& dados);
TDfeDecodeChaveNFCe DecodificaChave(const QString& chave);
bool ChaveAcessoValida(const QString& chave);

/// The second barcode of a note printed in contingency on security paper.
struct DadosDeContingencia {
    QString cUF;
    QString tpEmis;
    QString CNPJ; ///< The recipient's, with 14 digits.
    QString vNF;  ///< Without its decimal point.
    QString icmsProprio;
    QString icmsST;
    QString dia;
};

QString GerarCodigoDadosContingencia(const DadosDeContingencia& dados);

enum class TipoEvento { Cancelamento, Epec, CancelamentoPorSubstituicao };

QString MontaIdEvento(int sequencia, const QString& chave, TipoEvento tipo);
