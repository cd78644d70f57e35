#pragma once

#include "movements/interna/MovInterna.h"

/// Ends the operation unless the logged user may finish a movement of this type.
void ConfereTipoMovInterna(Banco& banco, const TipoMovInterna& tipo);

/// When the shipment that it receives was sent, if the operator says that counts made here since have seen the goods.
QDateTime RemessaJaContada(Banco& banco, const MovInterna& recebimento);

/// What of an entry is in stock already, as it came back with the order or the sale of a note that it refers to. Empty
/// also when the operator says that it comes in all the same.
QuantNaGrade JaVoltouComAVenda(Banco& banco, const MovInterna& movimento);

/// Saves the movement and, unless its type leaves it open, posts it; answers its number. A new one finishes the
/// shipment that it receives. Whatever a pending one had posted is undone first.
int GravaMovInterna(Banco& banco, const MovInterna& movimento);

/// Posts a movement's saved lines and gives it its type's position, inside the caller's transaction, which has locked
/// the movement and its products. `jaVoltou` is what is in stock already.
void EncerraMovInt(Banco& banco, int numero, const QuantNaGrade& jaVoltou);

/// Whether the logged user may reverse lines of this saved movement.
bool PodeEstornarItens(Banco& banco, const MovInterna& movimento);

/// What the operator should know before reversing a line: who received the goods, and which NF-e will still state them.
/// Empty when there is nothing to tell.
QString AvisoDeEstorno(Banco& banco, const MovInterna& movimento);

/// When a posted line was entered, if the operator says that nothing moved then and a count made since has put its
/// balance right. Else null: the goods move back as the line is reversed.
QDateTime LancamentoJaCorrigido(Banco& banco, int numero, qint64 chave);

/// Gives a posted line back, at both places when it was a transfer. One that is reversed already is refused. Counts
/// made since `ocorrido` stand.
void EstornaItemMovInterna(Banco& banco, const MovInterna& movimento, qint64 chave, const QDateTime& ocorrido = {});

struct ItemEstornado {
    int codigo = 0;
    QString nome;
    QString tipo; ///< "Loja" or "Depósito".
    QString un;
    Currency quant;
    QString usuario;
    QDateTime data;
};

/// By product name.
QList<ItemEstornado> listaItensEstornados(Banco& banco, int numero);
