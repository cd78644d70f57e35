#pragma once

#include <QMap>
#include <QStringList>

/// Reads a Sintegra file by the published layout, and fails the test for whatever is wrong with it.
class LeitorSintegra {
public:
    /// The signature line that the fiscal menu appends is not part of the layout, and is skipped.
    explicit LeitorSintegra(const QString& arquivo);

    /// Those fields of each record of a type, joined by "|": texts trimmed, numbers without their leading zeros.
    QStringList campos(const QString& tipo, const QString& nomes) const;

private:
    struct Registro {
        QString tipo;
        QMap<QString, QString> campos;
    };

    void le(const QString& linha);
    void confereTotais(const QString& linha90) const;
    void confereReducoes() const;

    QList<Registro> m_registros;
};
