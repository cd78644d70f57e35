#pragma once

#include "platform/Banco.h"

struct FiltroDeNotas {
    enum class Tipo { Nenhum, Numero, Cliente, ValorDosItens, ValorTotal, Natureza, Vendedor, Mercadoria };

    QDate inicio;
    QDate fim;
    Tipo tipo = Tipo::Nenhum;
    int codigo = 0;
    Currency menorValor;
    Currency maiorValor;
    QString natureza;
    QString posicao;                 ///< Empty for any.
    std::optional<QString> situacao; ///< None for any; empty for those never processed.
};

/// The invoices issued in a period, by number. Dates or amounts the wrong way round end the operation.
Resultado ListaDeNotas(Banco& banco, const FiltroDeNotas& filtro);

/// Conditions for the lookups of the list's filters.
Sql ClientesComNota();
Sql VendedoresComPedido();

/// Books again those of the invoices that are finished or authorised. It stops at the first that fails, keeping those
/// before it.
void RecompoeRegistroDeSaida(Banco& banco, const QList<int>& notas);

/// A moment before the invoice's issue ends the operation.
void AtualizaDataDeSaida(Banco& banco, int nota, const QDateTime& saida);
