#pragma once

#include "platform/Banco.h"

/// The schema's release, stamped as `VERSAO`. Raise it in every release that changes resources/sql, and the program's
/// version with it, to 1.`versaoEsquema`.0: a till that is refused names both programs by it.
constexpr int versaoEsquema = 13;

/// How a central database stands to this program.
enum class EstadoDoBanco {
    Antigo, ///< Empty, or in need of the upgrade.
    Atual,
    MaisNovo, ///< Upgraded by a later program: this one must not touch it.
};

EstadoDoBanco VerificaEsquema(Banco& banco);

/// The database's `VERSAO`; 0 when it is empty.
int VersaoDoBanco(Banco& banco);

/// Whether what upgraded the database was another build of this program's version: only their files differ.
bool AtualizadoPorOutraCompilacao(Banco& banco);

/// Throws when a later program has upgraded the database. `ateLa` says what can still be done.
void RecusaBancoMaisNovo(Banco& banco, const QString& ateLa = {});

/// Throws unless the database suits this program as it stands. The upgrade itself is offered only at the start.
void ExigeBancoAtual(Banco& banco);

/// Told of each stage of the upgrade as it begins.
using AoAvancar = std::function<void(const QString& etapa, int percentual)>;

/// Brings an empty or older database up to date, keeping its rows, and stamps `VERSAO` and `VERPAF`.
/// A failure changes nothing, and a second till that tries at the same time waits for the first.
void AtualizaBancoDados(Banco& banco, const AoAvancar& aoAvancar = {});
