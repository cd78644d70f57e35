#pragma once

#include "core/forms/Grade.h"
#include "offline/TabelasMovimento.h"

/// The items of the sale on the till screen. It shows as many columns as there is room and need for.
class ListaDeItens : public tGrade<ItemDbf> {
public:
    ListaDeItens();

    void acrescentaItem(const ItemDbf& item);
    void atualizaItem(const ItemDbf& item);
    void Limpa() override;

    /// How many items stand, not counting the cancelled ones.
    int vendidos() const;
    /// Sizes the columns and rows again, after the font or the width changed.
    void ajusta();

private:
    void mostraDescontoDe(const ItemDbf& item);

    bool m_comDesconto = false;
};
