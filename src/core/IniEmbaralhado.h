#pragma once

#include "platform/Ini.h"

#include <QMap>

/// A section of an INI file whose keys and values are stored scrambled. Keys ignore case.
/// The file is read afresh at each use, and written at once, readable by its owner only.
class IniEmbaralhado {
public:
    using Valores = QMap<QString, QString>;

    /// The plain keys, given in capitals, are stored as they are, and so are their values.
    IniEmbaralhado(QString arquivo, QString secao, int deslocamento = 0, QStringList chavesClaras = {});

    /// Empty when missing.
    QString le(const QString& chave) const;
    /// Every value, by its key in capitals.
    Valores todos() const;

    void grava(const QString& chave, const QString& valor) const { grava({{chave, valor}}); }
    void grava(const Valores& valores) const;
    /// Leaves these values in the section and no others.
    void substitui(const Valores& valores) const;

private:
    void salva(Ini& ini, const Valores& valores) const;

    QString m_arquivo;
    QString m_secao;
    int m_deslocamento;
    QStringList m_chavesClaras;
};

/// `nfce.ini`: this till's NFC-e environment ("Ambiente"), series ("Serie") and next number ("COO").
IniEmbaralhado NfceIni();

/// `ecf_uso.ini`, which ties this till to one fiscal printer. It reads only under the CNPJ it was written for.
IniEmbaralhado EcfUsoIni(const QString& cnpj);
