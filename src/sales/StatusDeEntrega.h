#pragma once

#include <QString>

/// `entrega` of a sale and of an order. Only orders have the last two.
namespace StatusDeEntrega {
inline const QString naoEntregar = "N", aEntregar = "S", efetuada = "F", emTransito = "T";
}

/// `venda_ent.posicao`.
namespace PosicaoVendaEnt {
inline const QString aberta = "A", fechada = "F", cancelada = "C";
}
