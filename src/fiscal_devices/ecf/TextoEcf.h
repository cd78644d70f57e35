#pragma once

#include "till_state/Caixa.h"

/// "Nothing", as opposed to an empty text.
inline const QString TextoNuloEcf{QChar(u'\0')};

inline constexpr int colunasEcf = 47;

/// Everything the fiscal printer prints outside the coupon. It does not look at `EcfDesligado`.
///
///     ImprimeTextoEcf(caixa, TextoNuloEcf, "Cartao", coo, valor); // opens a receipt linked to that coupon's payment
///     ImprimeTextoEcf(caixa, "linha");                    // goes on with it, or else opens a management report
///     ImprimeTextoEcf(caixa, "linha", "TITULO");          // the same, giving a new report its title
///     ImprimeTextoEcf(caixa, TextoNuloEcf, TextoNuloEcf); // closes either
bool ImprimeTextoEcf(Caixa& caixa, const QString& texto, const QString& formaOuTitulo = {}, int cooDoCupom = 0,
                     Currency valor = 0);

/// A whole management report. It is closed even after a text that failed, so that the next sale can open its coupon.
bool ImprimeGerencialEcf(Caixa& caixa, const QStringList& textos, const QString& titulo = {});

/// Closes the printer's current document when it is a report or a linked receipt.
void FechaDocumentoEcfAberto(Caixa& caixa);

/// A management report of a first line, the lines of a receipt, and the operator.
bool ImprimeListaGerencialEcf(Caixa& caixa, const QString& primeiraLinha, const QStringList& linhas);

/// Tells the operator of a document that the printer refused, and ends the operation.
void ExigeImpresso(bool impresso);

/// A line across the paper.
QString ReguaEcf(QChar traco = u'-');
QString CentralizaTexto(const QString& texto);
