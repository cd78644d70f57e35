#pragma once

#include <QString>

/// The value of "name=value" among the lines of a text, the name's case ignored; empty when absent.
QString ParamValue(const QString& linhas, const QString& nome);

/// The same among entries separated by ";", as in the DANFCE's `ParamsAvancados`.
QString ParametroAvancado(const QString& entradas, const QString& nome);

/// Reads the fields of a delimited text by number.
class TDfeStringParse {
public:
    QString Delimitador = ";";

    /// Always ends with the delimiter.
    const QString& Texto() const { return m_texto; }
    void SetTexto(const QString& texto);

    int ContaDelimitadores() const;

    /// Counted from 1; empty when there is no such field.
    QString Campo(int numero) const;
    static QString CampoDe(const QString& delimitador, const QString& texto, int numero);

private:
    QString m_texto;
};
