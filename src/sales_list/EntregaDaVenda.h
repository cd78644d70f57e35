#pragma once

#include "platform/Banco.h"
#include "sales/StatusDeEntrega.h"

/// Where and to whom a till sale is delivered.
struct EntregaDaVenda {
    int venda = 0;
    int numero = 0; ///< The coupon's, or else the till's.
    QDateTime emissao;
    bool registrada = false; ///< Otherwise the address is a proposal, from the customer's registry.
    QString posicao;         ///< `PosicaoVendaEnt`; empty before it is recorded.
    int destinatario = 0;
    QString nome;
    std::optional<int> entregador; ///< A carrier; 0 is nobody.
    QString endereco;
    QString complemento;
    QString bairro;
    QString referencia;
    QString tel1;
    QString tel2;
    QString carregamento;
    QString obs;

    bool aberta() const { return posicao.isEmpty() || posicao == PosicaoVendaEnt::aberta; }
    QString textoDaPosicao() const
    {
        return posicao == PosicaoVendaEnt::fechada  ? "Fechado"
            : posicao == PosicaoVendaEnt::cancelada ? "Cancelado"
                                                    : "Aberto";
    }
};

EntregaDaVenda CarregaEntregaDaVenda(Banco& banco, int venda);

/// Replaces the sale's delivery. It throws when the sale was cancelled, or the delivery closed, meanwhile.
void GravaEntregaDaVenda(Banco& banco, const EntregaDaVenda& entrega);
