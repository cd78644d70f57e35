#pragma once

#include "platform/Banco.h"

struct ItemConsignado {
    int codigo = 0;
    QString nome;
    QString un;
    Currency quant;
    Currency unitario;

    Currency subtotal() const { return RoundToCurr(2, quant * unitario); }
};

Currency TotalConsignado(const std::vector<ItemConsignado>& itens);

/// Goods lent to a customer.
struct Consignacao {
    QDate data;
    int resp = 0;
    QString obs;
    std::vector<ItemConsignado> itens;
};

/// Asks, for a note typed after its day, whether the counts made since then were made without its goods. True when
/// there were none.
bool ContagensSemOsConsignados(Banco& banco, const Consignacao& nota);

/// Takes the goods out of the store, inside the caller's transaction; answers the note's number. What was counted
/// without them stays as counted.
int GravaConsignacao(Banco& banco, const Consignacao& nota, bool contadoSemEles = true);

/// With each product once. A note that does not exist ends the operation with a warning.
Consignacao CarregaConsignacao(Banco& banco, int numero);
