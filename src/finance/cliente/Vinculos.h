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

/// Makes these, and no others, the carrier's vehicles.
void VinculaVeiculos(Banco& banco, int transportadora, const QList<int>& veiculos);

/// A seller who also visits a customer, besides the usual one.
struct VendedorAdicional {
    int codigo = 0;
    QString nome;
};

/// A condition on `at_funario`: those who may be added beside the usual one.
Sql VendedoresExceto(int principal);
QList<VendedorAdicional> VendedoresAdicionais(Banco& banco, int cliente);

/// Makes these, and no others, the customer's additional sellers.
void GravaVendedoresAdicionais(Banco& banco, int cliente, const QList<int>& vendedores);

void ExcluiVendedorAdicional(Banco& banco, int cliente, int vendedor);
