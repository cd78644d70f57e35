#pragma once

#include "platform/Banco.h"

/// The program's one connection to the central database. Forms hand it to the rules, which take a `Banco&`.
Banco& BancoCentral();

/// Whether the central connection is open or could be opened again.
bool ReconectaBase();

enum class Conexao { OnLine = 1, OffLine = 2 };

/// Whether the till works with the central database, or on the off-line store alone.
Conexao StatusConexao();
void DefineStatusConexao(Conexao status);
bool EstaOnLine();

/// The next number of a named sequence. It is given back when the caller's transaction is undone.
int PegaProximoNumero(Banco& banco, const QString& sequencia);

/// A flag of the central database; empty when absent.
QString AcessaFlagDB(Banco& banco, const QString& nome);
void AcessaFlagDB(Banco& banco, const QString& nome, const QString& valor);

/// Sets our clock by the database server's.
void AjustaRelogioServidor(Banco& banco);
