#pragma once

#include "labels/Layout.h"

// What a layout finds to print. Stored layouts name these queries' columns, so a column is never renamed or dropped;
// docs/labels.md lists them.

/// A record to print.
struct RegistroDeEtiqueta {
    int codigo = 0;
    int quant = 1; ///< How many labels; at least one is printed, and of a DAV or a sale only one.
    int grade = 0;
    int cor = 0;
};

/// The rows that the layout prints for these records of a `FonteDoLayout`, in their order. The promotions of products
/// are those of the moment given, or of now.
Resultado DadosDoLayout(Banco& banco, const Layout& layout, const QString& fonte,
                        const QList<RegistroDeEtiqueta>& registros, const QDateTime& momento = {});

/// Ends with a warning unless it is a source that records can be selected from.
void ConfereFonte(const QString& fonte);

/// The barcode that a product's label carries, for a select list.
Sql SqlEanDoProduto(const char* produto);
