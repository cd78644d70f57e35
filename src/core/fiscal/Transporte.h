#pragma once

#include "platform/Banco.h"

/// How the goods of an order or of an invoice travel.
struct Transporte {
    static inline const QString semFrete = "S";

    QString modo = semFrete; ///< Or "0" to "4": who hires or does the transport.
    int transportador = 0;
    /// Of an invoice, each of these that is blank comes from the carrier's registry.
    QString placa, uf, rntc;
    Currency volumes; ///< An order's may have decimals; an invoice's are whole.
    QString especie, marca, numeracao;
    Currency pesoB, pesoL;

    bool comFrete() const { return modo != semFrete; }
    bool operator==(const Transporte&) const = default;
};

// Orders and invoices keep it in columns of the same names, but for the prefix.

Transporte TransporteGravado(const Linha& documento, const QString& prefixo = {});
/// All but the volumes, which only an order keeps with their decimals.
Atribuicoes ColunasDoTransporte(const Transporte& transporte, const QString& prefixo = {});

/// A condition on `cliente`.
Sql Transportadoras();
/// Takes from the carrier's registry each of the plate, state and RNTC that is blank.
void CompletaVeiculo(Banco& banco, Transporte& transporte);
