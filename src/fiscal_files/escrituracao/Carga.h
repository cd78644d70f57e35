#pragma once

#include "fiscal_files/RegrasFiscais.h"
#include "fiscal_files/escrituracao/Registro.h"

// Each loader gives a document with its items and book lines. One whose items do not add up throws.

/// A sale's NFC-e, in the sale's own store; nothing when the sale has no NFC-e event. Given a list, a document that
/// does not add up is told there instead.
std::optional<tEscrit_Registro> Escrit_CarregaNfce(Banco& banco, int venda, QStringList* listaErros = nullptr);

/// The NFC-e of many sales of one store, by sale, in a few statements. Each has only the code of its customer.
QHash<int, tEscrit_Registro> Escrit_CarregaNfces(Banco& banco, const tMdlFilial& filial, const QList<int>& vendas,
                                                 QStringList* listaErros);

/// An invoice of `fc_nf`. A missing one warns and ends the operation.
tEscrit_Registro Escrit_CarregaNfe(Banco& banco, int nota);

/// A SPED file knows only the CST, so a Simples supplier's CSOSN is translated for it. It declares a purchase as the
/// book took it, and is read from a snapshot, so nothing is written on the purchase.
enum class GerandoSped { Nao, Sim };

/// The CST of our entry of an item, from the code on the supplier's invoice. His regime tells a CSOSN from an origin
/// and a CST, which can be the same three digits.
QString Escrit_CstDeEntrada(const QString& codigo, Codre codre, int crt);

/// A finished purchase; any other warns and ends the operation. What the fiscal rules decide for each item, its CFOP
/// and its column of the book, is also written on the purchase.
tEscrit_Registro Escrit_CarregaCompra(Banco& banco, int compra, const RegrasFiscais& regras,
                                      GerandoSped sped = GerandoSped::Nao);
/// The same, reading the rules too.
tEscrit_Registro Escrit_CarregaCompra(Banco& banco, int compra, GerandoSped sped = GerandoSped::Nao);
