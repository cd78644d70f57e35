#pragma once

#include "core/Impressao.h"
#include "platform/relatorio/Listagem.h"

/// With several stores, whose rows a title says that its report holds.
enum class LojaNoTitulo {
    Consultada, ///< The current store's, or every store's in "Multi-Análises", as most queries go.
    Atual,      ///< Always the current store's.
    Nenhuma,    ///< It says nothing: the rows are always every store's, or the document names its own.
};

/// The head of the shop's reports.
struct CabecalhoRelat {
    QString titulo; ///< Further lines, after a line break, come smaller below it.
    LojaNoTitulo loja = LojaNoTitulo::Consultada;
    QImage logo;
};

/// A report with the shop's name and the title on every page, and who printed it, when, and the page at the foot.
class TFormRelat : public Relatorio {
public:
    explicit TFormRelat(const CabecalhoRelat& cabecalho, Papel papel = Papel::a4());
};

/// The listing on A4, turned to landscape when it needs the room.
Impresso MontaListagem(const QString& titulo, const Listagem& listagem, LojaNoTitulo loja = LojaNoTitulo::Consultada);

/// Previews a query's rows as a listing, with the groups and totals that its columns ask for.
void RelatorioDataSet(const QString& titulo, const Listagem& listagem, LojaNoTitulo loja = LojaNoTitulo::Consultada);

/// Previews the rows of an entry grid as they stand, without groups.
void RelatorioGrade(const QString& titulo, Listagem grade);
