#pragma once

#include "platform/Sql.h"

#include <QRegularExpression>

/// The column of `estoque` and `cliente` that holds the name as searches compare it: in capitals, without accents. It
/// is no field of its own.
inline const QString campoDeBusca = "busca";

/// The words typed to find something by. Whoever types them knows the name, but not how it was written, so what stands
/// between the parts of a word makes no difference: "5kg" finds 5 KG, "coca-cola" COCA COLA, and "2.5" 2,5 but not 25.
/// A number is found by its beginning, whatever zeros stand before it: "5kg" doesn't find 15 KG. Before its last three
/// digits there may be a comma or a point: "900" finds 0,900 ML. A sign at a word's end still counts, and "%" separates
/// words as a blank does.
class PalavrasProcuradas {
public:
    explicit PalavrasProcuradas(const QString& digitado);

    /// For what may be a document, a telephone or an amount too. More than three digits and no letter are found
    /// whatever signs stand among them, here or there.
    static PalavrasProcuradas ouNumero(const QString& digitado);

    /// The condition that the column has each word; empty when none was typed. The column is a `campoDeBusca`; any
    /// other goes through SQL's `sem_acento`.
    Sql naColuna(const QString& coluna) const;
    bool estaoEm(const QString& texto) const;

private:
    struct Palavra {
        QRegularExpression expressao;
        QString partes; ///< Its letters and digits, for LIKE.
    };
    std::vector<Palavra> m_palavras;
};

/// A condition on what a name begins with, by the same rule, but for "%", which stands for any text. The column is one
/// that `PalavrasProcuradas::naColuna` takes.
Sql NomeComecandoCom(const QString& coluna, const QString& digitado);
