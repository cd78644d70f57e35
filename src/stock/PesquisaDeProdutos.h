#pragma once

#include "stock/FiltroDeProdutos.h"
#include "stock/LinhasDeProduto.h"
#include "stock/ProdutoAtual.h"

#include <QMap>

/// The searches of one lookup, and what the last of them found. A search finds only the products' keys; their rows
/// are read a page at a time, as they are looked at.
class PesquisaDeProdutos {
public:
    PesquisaDeProdutos(Banco& banco, const PedidoDeProduto& pedido);

    /// By the start of the name, the maker's name, the code, a barcode or an auxiliary code. "%" stands for any text.
    void procura(const QString& texto);
    /// The same for what was typed outside the list, where up to six digits are a code or a barcode and never a name.
    void procuraSemTela(const QString& texto);
    /// Every product of the row's group of similar ones, whatever the filter.
    void procuraSimilares(const Linha& produto);
    /// Sorts what was found by a column; the same column again turns the order round. The next search undoes it.
    void ordenaPor(const QString& coluna);
    void fecha();

    bool aberta() const { return m_aberta; }
    int tamanho() const { return int(m_chaves.size()); }
    /// Laid out as `SqlLinhasDeProduto` says. A product deleted since the search has only nulls.
    Linha linha(int indice) const;
    /// The first row of that product; -1 when there is none.
    int indiceDe(int produto) const;
    /// Even an empty page tells the columns.
    Resultado pagina(int numero) const;
    const FormatoDaLinha& formato() const { return m_formato; }

    struct Ordem {
        QString coluna; ///< Empty for the usual order, by name.
        bool decrescente = false;
    };
    const Ordem& ordem() const { return m_ordem; }

    /// "Acesso ao Estoque", or the price table that changes the prices.
    QString titulo() const;
    /// How many were found, and whether the limit cut the list short.
    QString contagem() const;

    /// The words of the text are looked for anywhere in the name.
    bool consultaRapida;
    /// Where finished goods are listed apart (`Dav_EmbalagemProdAcab`): their maker, or 0 to list the other products.
    int fabricanteDeAcabados = 0;

private:
    void procura(const QString& texto, bool codigoExato);
    void executa(const Sql& condicao, const QString& eanProcurado);
    Sql condicaoDosAcabados() const;
    Sql condicaoDoFiltro() const;
    Sql condicaoDoCodigo(const QString& texto) const;
    Sql condicaoDoTexto(const QString& texto) const;

    Banco& m_banco;
    PedidoDeProduto m_pedido;
    FormatoDaLinha m_formato;
    bool m_aberta = false;
    Sql m_consultaDasChaves;
    QList<ChaveDeProduto> m_chaves;
    Ordem m_ordem;
    mutable QMap<int, Resultado> m_paginas;
};

/// The makers of finished goods, by name.
Resultado FabricantesDeAcabados(Banco& banco);
