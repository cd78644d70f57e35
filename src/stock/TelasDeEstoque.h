#pragma once

#include "core/Telas.h"
#include "stock/DistribuicaoDeLotes.h"
#include "stock/Embalagens.h"
#include "stock/GradeCor.h"
#include "stock/PesquisaDeProdutos.h"

// The screens that the stock rules open, and those that the stock screens lead to.

/// The product list, over a search that may already have run. It answers the row selected.
struct TelaPesquisaProduto {
    using Resposta = std::optional<Linha>;
    PesquisaDeProdutos& pesquisa;
    QString texto;
    int posicao = 0; ///< The row that the cursor starts on.
    bool mostraSelecionar = true;
};

/// Asks for a barcode to look for.
struct TelaCodigoDeBarras {
    using Resposta = std::optional<QString>;
};

/// It answers the index of the package chosen.
struct TelaEscolheEmbalagem {
    using Resposta = std::optional<int>;
    QList<Embalagem> embalagens;
};

/// It answers whether the distribution was finished.
struct TelaInformaLote {
    using Resposta = bool;
    DistribuicaoDeLotes& lotes;
};

/// It answers whether the distribution was finished.
struct TelaGradeCorReferencia {
    using Resposta = bool;
    GradeCorDaReferencia& referencia;
};

struct TelaGradeCorComposto {
    using Resposta = std::optional<GradesDoItem>;
    int produto = 0;
    Currency quant;
};

/// A product's balances by store and by size, colour or lot.
struct TelaSaldoGradeCor {
    using Resposta = void;
    int produto = 0;
    bool comHistorico = true;
};

/// A product's balances by location. It answers the text of the one confirmed, or an empty text.
struct TelaSaldoPorLocal {
    using Resposta = QString;
    int produto = 0;
};

/// Gives a product its sizes and colours.
struct TelaAtribuiGradeCor {
    using Resposta = void;
    int produto = 0;
};

/// The report of the customers who bought most of a product in a period.
struct TelaMaioresConsumidores {
    using Resposta = void;
    int produto = 0;
    QDate inicio;
    QDate fim;
};

/// A product's ledger at a store; a lot, size or colour other than 0 narrows it. With product 0 the operator chooses.
struct TelaHistoricoEstoque {
    using Resposta = void;
    int produto = 0;
    int filial = 0;
    int lote = 0;
    int grade = 0;
    int cor = 0;
};
