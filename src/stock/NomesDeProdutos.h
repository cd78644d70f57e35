#pragma once

#include "platform/Banco.h"

/// The products for a message: "12.NAME" on a line of its own for each of the first ones, and how many more there are.
/// What is said of one follows its name.
QString est_NomesDeProdutos(Banco& banco, const QList<int>& produtos, const QHash<int, QString>& ditos = {});
