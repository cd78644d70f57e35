#pragma once

#include "platform/Banco.h"

/// An address that a customer has besides the main one.
struct EnderecoCliente {
    int codigo = 0; ///< 0 until it is saved.
    QString tipo;   ///< By name; one of `TiposDeEndereco`.
    QString endereco;
    int numero = 0;
    QString compto;
    QString bairro;
    int municipio = 0;
    QString cidade;
    QString uf;
    QString cep;
};

QStringList TiposDeEndereco();

/// An address type's name from its letter, or its letter from its name. An unknown one warns and ends the operation.
QString ClassificaTipoDeEndereco(const QString& texto);

/// The active ones, or the cancelled ones, oldest first.
QList<EnderecoCliente> CarregaEnderecosCliente(Banco& banco, int cliente, bool ativos);

void IncluiEnderecoCliente(Banco& banco, int cliente, const EnderecoCliente& endereco);

/// Cancels an address or brings it back. None is ever deleted: documents point to them.
void AtivaEnderecoCliente(Banco& banco, int codigo, bool ativo);
