#pragma once

#include <QStringList>

inline const QString espacoDaNFe = "http://www.portalfiscal.inf.br/nfe";

struct NotaConvertida {
    QString chave;
    QString ambiente;
    QString xml; ///< The NFe element, not yet signed.
};

/// Makes the key and the XML of a text file of layout 4.00. A file that does not follow the layout throws `Erro`.
NotaConvertida ConverteNota(const QStringList& linhas);
