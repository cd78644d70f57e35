#pragma once

#include <QStringList>

/// What an address lacks of what the authority demands in an NF-e: "o endereço", "o bairro".
QStringList FaltasNoEndereco(const QString& endereco, const QString& bairro);

/// Ends the operation when something is missing. `onde` says where to complete it: "O cadastro de 12.NAME".
void ExigeSemFaltas(const QString& onde, const QStringList& faltas);
