#pragma once

#include "core/forms/Controles.h"

/// A line of text read from afar. One too long for its room is set smaller, never cut and never wider.
class TLetreiro : public TRotulo {
public:
    explicit TLetreiro(Qt::Alignment alinhamento = Qt::AlignLeft);

    QSize sizeHint() const override { return {0, fontMetrics().height()}; }
    QSize minimumSizeHint() const override { return sizeHint(); }

protected:
    void paintEvent(QPaintEvent*) override;
};
