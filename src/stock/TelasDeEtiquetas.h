#pragma once

#include "core/Telas.h"
#include "platform/Currency.h"

// The screens and prints of the labels area that the menu and other areas ask for.

/// Asks which kind of label is wanted, then opens the label form.
using TelaMenuEtiquetas = TelaDoMenu<struct MenuEtiquetas>;

/// The label form, holding one label of that product.
struct TelaEtiquetaDoProduto {
    using Resposta = void;
    int produto = 0;
};

/// A product that the label form opens with.
struct t_etiq_RegistrosPre {
    int codigo = 0;
    int quant = 1; ///< How many labels.
    QString nome;
    int grade = 0;
    int cor = 0;
};

/// Appends the product, with its quantity made positive and at least 1; gives its index.
int etiq_AdicionaRegistroPre(QList<t_etiq_RegistrosPre>& registros, t_etiq_RegistrosPre registro);

/// The product label form, opened with the items of an order or a movement; the operator may add others.
struct TelaEtiquetasDeProdutos {
    using Resposta = void;
    QList<t_etiq_RegistrosPre> registros;
};

/// The label form over a closed list of rows. Consecutive rows of one product add up.
struct TelaEtiquetasDeLinhas {
    using Resposta = void;
    enum class Origem { Vendidos = 34, TransferenciaEntreFiliais = 35, TransferenciaDeEstoque = 36, Avulsa = 38 };
    struct Item {
        int codigo = 0;
        QString nome;
        Currency quant; ///< A sold item counts 1, whatever this says.
    };

    Origem origem = Origem::Avulsa;
    QList<Item> itens;
    int numero = 0; ///< The transfer's, for the title.
    QDate inicio;   ///< The period of the sales, for the title.
    QDate fim;
};

/// `etiq_cad.tabela`: what a layout prints.
namespace FonteDoLayout {
inline const QString credito = "W", cliente = "C", dav = "D", consignacao = "E", fornecedor = "F", entrega = "I",
                     movimentacao = "M", produto = "P", receber = "R", pedidoDeCompra = "S", venda = "V",
                     orcamento = "O", expedicao = "1", situacao = "B", precoPorQuantidade = "A";
}

/// The only layout of that source, or the operator's choice. It answers 0, and nothing is to be printed, when the
/// operator gives up or there is no layout, which the operator is told.
struct TelaEscolheLayout {
    using Resposta = int;
    QString fonte;     ///< A `FonteDoLayout`.
    QString documento; ///< Ends "emissão personalizada ...": "do Pedido", "da Consignação".
};

/// What the operator is told when a document is set to print in a layout of the shop's own, and there is none.
QString AvisoDeLayoutAusente(const QString& documento);

/// `etiq_ImprimeEtiquetas` for one document. Ask for it outside a transaction; a failure throws.
struct TelaImprimeLayout {
    using Resposta = void;
    int layout = 0;
    QString fonte;  ///< A `FonteDoLayout`.
    int codigo = 0; ///< The document's key.
    bool visualizar = true;
    int copias = 1;
    QString impressora; ///< For a layout that names no printer; empty for the default one.
};
