/*
 * Sets the weight of the font while the style option is prepared, so both the painting and the
 * size hint of a cell use it.
 */
#pragma once

#include <QStyledItemDelegate>

/// Draws a grid's selected rows in bold.
class SelecaoEmNegrito : public QStyledItemDelegate {
public:
    using QStyledItemDelegate::QStyledItemDelegate;

private:
    void initStyleOption(QStyleOptionViewItem* opcao, const QModelIndex& celula) const override
    {
        // Has to come first, since it may replace the font with the model's.
        QStyledItemDelegate::initStyleOption(opcao, celula);
        opcao->font.setBold(opcao->state & QStyle::State_Selected);
    }
};
