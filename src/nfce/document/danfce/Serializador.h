#pragma once

#include "nfce/document/danfce/TDfeDataSet.h"

/// The data sets as compact JSON: an array of {"Items", "Name"}, where each item is one row, an array of
/// {"Name", "Value", "Size", "Type"} followed by that row's details, the last attached first. A data set without rows
/// has one row of empty values. One that is a detail of another in the list appears only there; no list, no text.
QString DataSetsParaJson(const std::vector<const TDfeDataSet*>& lista);

/// A row read back from that text.
struct LinhaDoRelatorio {
    TDfeDataSet::Linha campos;
    QMap<QString, QList<TDfeDataSet::Linha>> detalhes;

    QString operator[](const QString& campo) const { return campos.value(campo); }
};

/// The rows of the text's first data set. Rows of empty values are left out.
QList<LinhaDoRelatorio> LinhasDoJson(const QString& json);
