#pragma once

#include "platform/Banco.h"

/// `situacao` and `situacaocompra` of a product.
namespace SituacaoProduto {
inline const QString ativo = "A", inativo = "I";
}

/// A PIS/COFINS class.
struct tPisCof {
    int codigo = 0;
    QString descricao;
    QString entrada; ///< The CST of an entry.
    QString saida;   ///< The CST of an exit.
    Currency aliqPis, aliqCofins;
};

std::optional<tPisCof> CarregaPisCof(Banco& banco, int codigo);

/// A product's supplier or maker; code 0 when it has none.
struct PessoaDoProduto {
    int codigo = 0;
    QString nome;
};

/// One balance of a product. Lots are not told apart: each has its own.
struct tSaldo {
    int codfil = 0;
    Currency qtl, qtd;
    QDateTime dt; ///< Its last movement.
    int grade = 0;
    QString descGrade;
    int cor = 0;
    QString descCor;
};

/// A product as the current store sees it, with the names of what it points to and its balances at every store.
struct tEstoque {
    int codigo = 0;
    bool ativo = false;
    QString nome, descComp, un, tipo, codAux1;
    QDateTime cadastro, alterado;
    int userAtu = 0;

    Currency custo, custoAnt, custoFixo, lucro, comissao;
    Currency venda;
    Currency ultVenda; ///< The price before the last change.
    int usrUltVnd = 0;
    QDateTime dtUltVnd;
    bool descItem = false;
    bool descPlano = false;

    Currency promocV;
    QDateTime promocDt1, promocDt2;
    bool promocSinc = false;

    Currency quantM, quantMax, multiplo, fatorC, pesoL, pesoB;
    bool balanca = false;
    int balancaVal = 0; ///< Days of shelf life.

    int aliquota = 0;
    Currency vIcms; ///< That rate's percentage.
    QString icmsSai, codNcm, ippt, iat;
    int estGen = 0;
    tPisCof pisCof;

    PessoaDoProduto fornecedor, fabricante;
    int subgrupo = 0, grupo = 0, artigo = 0, linha = 0, colecao = 0;
    QString descSubgrupo, descGrupo, descArtigo, descLinha, descColecao;
    QList<tSaldo> saldos;
};

/// A product that does not exist ends the operation with a warning.
tEstoque CarregaEstoque(Banco& banco, int codigo);
