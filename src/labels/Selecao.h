#pragma once

#include "labels/Fontes.h"
#include "stock/Coletor.h"
#include "stock/TelasDeEtiquetas.h"

// The ways in which records get into the list of the label form.

/// What the label form labels, and how its records are brought in. The first digit tells the kind of record.
enum class ModoDeEtiquetas {
    Clientes = 1,
    Fornecedores = 2,
    Produtos = 3,
    Alterados = 31,
    PrecoAlterado = 32,
    Recebidos = 33,
    Vendidos = 34,
    TransferenciaEntreFiliais = 35,
    TransferenciaDeEstoque = 36,
    EmPromocao = 37,
    Avulsa = 38,
    RecebidosPorNota = 41,
};

/// A row of the list.
struct ItemDeEtiqueta {
    int codigo = 0;
    QString nome;
    Currency quant = 1; ///< A collector may bring a fraction, which prints no label of its own.
    int grade = 0;
    int cor = 0;

    RegistroDeEtiqueta registro() const { return {codigo, int(quant.inteiro()), grade, cor}; }
};

using ItensDeEtiqueta = QList<ItemDeEtiqueta>;

/// The `FonteDoLayout` that the mode prints.
QString FonteDoModo(ModoDeEtiquetas modo);
/// The code and name of the layouts that suit it.
Resultado LayoutsDoModo(Banco& banco, ModoDeEtiquetas modo);

QString NomeComGradeCor(const QString& nome, const QString& grade, const QString& cor);

ItensDeEtiqueta ItensPreSelecionados(Banco& banco, const QList<t_etiq_RegistrosPre>& registros);
ItensDeEtiqueta ItensDasLinhas(const TelaEtiquetasDeLinhas& linhas);
/// One row for each product, with all that was read of it.
ItensDeEtiqueta ItensDoColetor(const QList<tEst_ItensColetor>& lidos);
/// The product as the one row of a closed list.
TelaEtiquetasDeLinhas LinhasDoProduto(Banco& banco, int produto);

/// The products that may be picked from a list: active, and no services.
Sql ProdutosEtiquetaveis();

struct PeriodoDeEtiquetas {
    QDateTime inicio;
    QDateTime fim;   ///< Its whole minute counts.
    int usuario = 0; ///< Who changed the products; 0 for anyone.
};

/// For the modes that take a period; ends with a warning when the period makes no sense.
ItensDeEtiqueta ItensDoPeriodo(Banco& banco, ModoDeEtiquetas modo, const PeriodoDeEtiquetas& periodo);

/// The finished purchases whose invoice has that number.
Resultado ComprasDoNumero(Banco& banco, int numero);
ItensDeEtiqueta ItensDaCompra(Banco& banco, int compra);
