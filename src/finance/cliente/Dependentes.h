#pragma once

#include "platform/Banco.h"

/// Someone who may buy on a customer's account.
struct Dependente {
    int codigo = 0; ///< 0 until it is saved.
    QDateTime cadastro;
    QString nome;
    QString cpf;
    bool liberado = true;
    int codOp = 0;          ///< The user who registered it.
    bool alternado = false; ///< Its release was switched since it was read.
};

/// The released ones by name, or all of them, oldest first.
QList<Dependente> CarregaDependentesCliente(Banco& banco, int cliente, bool soLiberados);

/// Inserts the new ones and stores the releases that were switched.
void GravaDependentesCliente(Banco& banco, int cliente, const QList<Dependente>& dependentes);

/// A condition on `cliente`: those with a dependant whose name or CPF begins so.
Sql ClientesComDependente(const QString& nomeOuCpf);

/// Someone who vouches for a customer.
struct Referencia {
    int codigo = 0; ///< 0 until it is saved.
    QString tipo;   ///< P personal, C commercial, B bank.
    QString nome;
    QString fone;
    bool excluida = false; ///< To be deleted by the next save.
};

/// By type and name.
QList<Referencia> CarregaReferenciasCliente(Banco& banco, int cliente);

/// Inserts the new ones and deletes those marked.
void GravaReferenciasCliente(Banco& banco, int cliente, const QList<Referencia>& referencias);
