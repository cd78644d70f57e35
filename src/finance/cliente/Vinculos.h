#pragma once

#include "platform/Banco.h"

/// A vehicle that a carrier uses.
struct Veiculo {
    int codigo = 0;
    QString modelo;
    QString placa;
    QString rntrc;
    /// Its owner, when that is not the carrier.
    QString nome;
    QString cpfCnpj;
};

QList<Veiculo> VeiculosDaTransportadora(Banco& banco, int transportadora);

/// What the operator changed in a list. The rest of it may have been changed by others meanwhile.
struct MudancaDeVinculos {
    QList<int> incluidos;
    QList<int> retirados;

    static MudancaDeVinculos entre(const QList<int>& antes, const QList<int>& depois);
};

void VinculaVeiculos(Banco& banco, int transportadora, const MudancaDeVinculos& mudanca);

/// A seller who also visits a customer, besides the usual one.
struct VendedorAdicional {
    int codigo = 0;
    QString nome;
};

/// A condition on `at_funario`: those who may be added beside the usual one.
Sql VendedoresExceto(int principal);
QList<VendedorAdicional> VendedoresAdicionais(Banco& banco, int cliente);

/// Leaves alone those that the customer already has.
void IncluiVendedoresAdicionais(Banco& banco, int cliente, const QList<int>& vendedores);

void ExcluiVendedorAdicional(Banco& banco, int cliente, int vendedor);
