#pragma once

#include "products/cadastro/CodigosDeBarras.h"
#include "stock/PrecoDeVenda.h"

// A product's promotion, and its prices in the price tables.

struct Promocao {
    Currency preco; ///< 0 for none.
    QDateTime inicio, fim;

    bool emCurso() const;
    bool mesmosDias(const Promocao& outra) const;
    bool operator==(const Promocao&) const = default;
};

/// What a promotion's price is held against.
struct BasesDaPromocao {
    Currency venda; ///< Without the promotion.
    Currency custo; ///< The product's.
    /// The code under which a unit costs least, which the promotion lowers too; the unit's own when none is cheaper.
    CodigoDoProduto maisBarato;
    QList<FaixaDePreco> faixas; ///< The prices by quantity, which it suspends.
};

/// What to tell the operator about a promotion that lowers no price, that is above a price by quantity, or that doesn't
/// pay the cost, be it only of a package; else nothing.
QString AlertaDaPromocao(Currency preco, const BasesDaPromocao& bases);

/// "De sexta-feira, 15/01 18:00, a sexta-feira, 15/01 20:00."
QString DiasDaPromocao(const Promocao& promocao);

/// A product's own promotion. Without one, or once it is over, the period is the last that anybody used or, when that
/// is over too, the next with the hours and the length of the product's last one, or else of anybody's. One of some
/// days, such as a weekend, keeps its days of the week.
struct PromocaoDoItem {
    QString nome;
    Promocao promocao;
    Promocao emCurso;        ///< The one that holds now, `promocao` itself or beside a later one.
    bool sincroniza = false; ///< It goes into the synchronisation files.
    bool embalagens = false; ///< The product has packages, which cost what the units in them do.
    BasesDaPromocao bases;
};

/// What to tell the operator about another promotion that the new one ends or replaces for good; else nothing.
QString AlertaDoQueTermina(const Promocao& nova, const PromocaoDoItem& lida);

PromocaoDoItem CarregaPromocaoDoItem(Banco& banco, int produto);
/// Puts the promotion in force at every store. It replaces one that hasn't begun and, if it begins now, the running
/// one. Beside one that begins later the running one goes on, and is read again when that is over. A price of 0 ends
/// the last that was typed, which is the one that was read. What is still as it was read stays as somebody else may
/// have left it.
void GravaPromocaoDoItem(Banco& banco, int produto, const PromocaoDoItem& lida, const PromocaoDoItem& item);

struct PrecoNaTabela {
    int tabela = 0;
    QString nome;
    Currency fator;    ///< The percentage that the table adds.
    Currency tabelado; ///< What the product costs there without a price or promotion of its own.
    Currency proprio;  ///< 0 leaves the price to the table.
    Promocao promocao;

    /// Without the promotion.
    Currency preco() const { return proprio != 0 ? proprio : tabelado; }
};

struct PrecosPorTabela {
    QString nome;
    Currency base;         ///< Without a table: the product's price, or its running promotion's.
    BasesDaPromocao bases; ///< Without a table.
    QList<PrecoNaTabela> tabelas;
};

PrecosPorTabela CarregaPrecosPorTabela(Banco& banco, int produto);
/// Saves the product's own price and promotion in the table, each unless it is still as it was read. Asks before a
/// promotion that begins later ends the running one. Without either there must be a promotion to end.
void GravaPrecoNaTabela(Banco& banco, int produto, const PrecoNaTabela& lido, const PrecoNaTabela& preco);
/// Leaves the product's price to the table again. Its promotion there stays.
void TornaPrecoAutomatico(Banco& banco, int produto, int tabela);
