#pragma once

#include "platform/Currency.h"

#include <QWidget>

/// Amounts side by side, each a bar with its value above and its name below.
class TGraficoDeBarras : public QWidget {
public:
    struct Barra {
        QString nome;
        Currency valor;
    };

    TGraficoDeBarras() { setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Expanding); }

    void DefineBarras(const QList<Barra>& barras);

    QSize minimumSizeHint() const override { return {300, 120}; }

protected:
    void paintEvent(QPaintEvent* evento) override;

private:
    QList<Barra> m_barras;
};
