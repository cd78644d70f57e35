#pragma once

#include <QStringList>

/// What an address lacks of what the authority demands in an NF-e: "o endereço", "o bairro".
QStringList FaltasNoEndereco(const QString& endereco, const QString& bairro);

/// Where to complete what a person lacks: "O cadastro de 12.NAME".
QString CadastroDe(int codigo, const QString& nome);
/// "O cadastro de 12.NAME não tem o endereço, nem o bairro."; empty when nothing is missing.
QString TextoDasFaltas(const QString& onde, const QStringList& faltas);
/// Ends the operation with that text when something is missing.
void ExigeSemFaltas(const QString& onde, const QStringList& faltas);
