#pragma once

#include "platform/Banco.h"

// The password with which a customer releases a purchase on account.

/// The form in which it is stored: a salted hash, different each time, so check it with `ConfereSenhaCliente`.
/// A blank password is stored blank, and means none.
QString CodificaSenhaCliente(const QString& senha);

/// Whether what was typed is the stored password. Only a blank matches a customer without one.
bool ConfereSenhaCliente(const QString& digitada, const QString& guardada);

/// As stored; empty for a customer without one.
QString SenhaGuardadaDoCliente(Banco& banco, int cliente);

struct TrocaDeSenha {
    QString atual;
    QString nova;
    QString confirmacao;
};

/// Warns and ends the operation unless the change is acceptable.
void ConfereTrocaDeSenha(const TrocaDeSenha& troca, const QString& guardada);

enum class OperacaoSenha { Implementacao = 1, Alteracao = 2, Desbloqueio = 3 };

/// Stores a coded password and logs who did it.
void GravaSenhaLibCompra(Banco& banco, int cliente, const QString& codificada, OperacaoSenha operacao);

/// Takes the customer's password away, once the operator confirms it.
void DesbloqueiaSenhaCliente(Banco& banco, int cliente);

/// When, what and by whom, oldest first, with the columns titled for the operator.
Sql HistoricoDeSenhas(int cliente);
