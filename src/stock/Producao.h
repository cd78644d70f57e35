#pragma once

#include "platform/Banco.h"
#include "stock/Locais.h"

// Producing takes raw materials out of stock and puts the product in, as movements "PS" under a production number:
// compute each item, take a number, write the header and post the list, all in the caller's transaction.

struct tEst_MateriaPrima {
    int codMat = 0;
    QString descMat;
    QString unMat;
    Currency quantNec; ///< What the item needs of it.
    Currency qtl;      ///< The current store's balances, never below 0.
    Currency qtd;
};

struct tEst_AProduzir {
    int codigo = 0;
    QString descProd;
    QString unProd;
    Currency quant;
    int grade = 0;
    int cor = 0;
    Currency rendimento = 1; ///< How much one batch of the composition yields.
    bool removido = false;   ///< Taken out of the production: it is not posted.
    bool jaOcorreu = false;  ///< It was sold at a till, so nothing may refuse it: see `LancamentoEstoque`.
    QList<tEst_MateriaPrima> materias;
};

using ListaAProduzir = QList<tEst_AProduzir>;

struct ItemAProduzir {
    int codigo = 0;
    int embalagem = 0; ///< The packaging it is produced in, which is consumed too.
    Currency quant;
    int grade = 0;
    int cor = 0;
};

/// Those of the products that are made here, out of others.
QSet<int> est_ComComposicao(Banco& banco, const QList<int>& produtos);

/// What producing the item takes. A product without a composition ends the operation with a warning.
tEst_AProduzir est_CalculaMateriaPrima(Banco& banco, const ItemAProduzir& item);

int est_ProximoCodProducao(Banco& banco);

struct CabecalhoProducao {
    int codigo = 0;
    int resp = 0;
    QString obs;
    QDateTime data;
};

void est_GravaProducao(Banco& banco, const CabecalhoProducao& producao);

/// Posts the list, the products entering the place `tipo`; answers whether there was anything to post.
bool est_LancaProducao(Banco& banco, const ListaAProduzir& lista, int numero, const QString& tipo = Estoque::loja);

/// Reverses what is left of a production. Answers true, and changes nothing, when it was already cancelled.
bool est_EstornaProducao(Banco& banco, int numero);

/// Takes one of its products back out of a production, from that place, and gives its share of the raw materials back.
void est_RetiraDaProducao(Banco& banco, int numero, const ItemAProduzir& item, const QString& tipo);

/// The products that a production moved, for `est_TravaProdutos`.
QList<int> est_ProdutosDaProducao(Banco& banco, int numero);
