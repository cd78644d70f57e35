#pragma once

#include "platform/Sql.h"

/// What narrows every product search until the operator switches it off or another user logs in.
struct FiltroDeProdutos {
    enum class Tipo { Nenhum, Grupo, Subgrupo, FaixaDeValores };

    Tipo tipo = Tipo::Nenhum;
    int codigo = 0; ///< The group or subgroup.
    QString nome;   ///< Its name.
    Currency valor1, valor2;
    int fabricante = 0;
    QString nomeFabricante;
    bool saldoPositivo = false;

    bool ativo() const;
    /// Ends with a warning when the range of prices is upside down.
    void valida() const;
    /// As the banner over the list tells it.
    QString descricao() const;
};

/// The people who may be a product's maker, as a condition on `cliente`.
Sql FiltroDeFabricantes();

/// The text and row of the last selection, where a lookup without a text starts.
struct UltimaPesquisa {
    QString texto;
    int posicao = 0;
};

/// What the product search remembers from one lookup to the next.
struct MemoriaDaPesquisa {
    FiltroDeProdutos filtro;
    UltimaPesquisa ultima;
};

MemoriaDaPesquisa& MemoriaDaPesquisaAtual();

/// Every login calls it.
void est_DesativaFiltroPesquisa();
