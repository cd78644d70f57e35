#pragma once

#include "platform/Banco.h"

/// A product's balance at the current store: in "L" the store, "D" the deposit, or the location with that code.
Currency est_PegaSaldoEstoque(Banco& banco, int produto, const QString& local);

/// The end of a refusal, for whoever holds the goods that the books lack; nothing where a deposit may have them.
QString est_SeAMercadoriaEstaAi();

/// Shows a product's balances: by location where those are kept, else by store.
void est_ExibeSaldos(int produto);

/// What the balance screens tell of the product itself.
struct ResumoDoProduto {
    int codigo = 0;
    QString nome;
    QString un;
    bool lote = false; ///< It is kept by lot.
    QString grupo;     ///< "GROUP :: SUBGROUP"
    QString genero;    ///< "22.NAME"
};

ResumoDoProduto CarregaResumoDoProduto(Banco& banco, int produto);

struct FilialAtiva {
    int codigo = 0;
    QString sigla;
    QString nome;
};

QList<FilialAtiva> FiliaisAtivas(Banco& banco);

enum class QuebraDoSaldo { Grade, Cor, Lote };

/// The balances of one size, colour or lot.
struct SaldoPorFilial {
    int chave = 0; ///< Its code; 0 for what has none, and for the row of totals.
    QString descricao;
    Currency total;
    QList<Currency> porFilial; ///< In the order of the stores given.
};

/// A product's balances by name of size, colour or lot; several rows are followed by one of totals.
QList<SaldoPorFilial> SaldosPorFilial(Banco& banco, int produto, QuebraDoSaldo quebra,
                                      const QList<FilialAtiva>& filiais);

/// Tells the operator how one of those rows stands, at one store, between the store and its deposit.
void InformaLojaEDeposito(Banco& banco, int produto, QuebraDoSaldo quebra, const SaldoPorFilial& saldo, int filial);

struct SaldoDoLocal {
    QString local; ///< "03.NAME"
    Currency saldo;
};

struct SaldosPorLocal {
    QList<SaldoDoLocal> locais; ///< The store first.
    Currency total;             ///< With what lies in locations no longer registered.
};

/// A product's balances at the current store.
SaldosPorLocal CarregaSaldosPorLocal(Banco& banco, int produto);
