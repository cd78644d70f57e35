/*
 * Keeps two kinds of list preference in the database: the columns each user chose and the colour
 * rules of a table. Column layouts are read and replaced as a whole under the logged user's code,
 * with Guarda telling which table and key hold them. Colour rules are loaded once into a list,
 * which AplicaCorCondicional then tests against each row without going back to the server.
 */
#include "core/Preferencias.h"

#include "core/Sessao.h"
#include "platform/Formatos.h"

namespace {

// Maps the owner to its table and key column, so that reading, deleting and inserting agree on
// where a layout lives.
struct Guarda {
    QString tabela;
    QString coluna;

    explicit Guarda(DonoDasColunas dono)
        : tabela(dono == DonoDasColunas::Grade ? "dbgrid_pos" : "fieldscon")
        , coluna(dono == DonoDasColunas::Grade ? "id" : "tabela")
    {
    }

    Sql linhasDe(const QString& id) const
    {
        // Starts at FROM so that it completes both a SELECT and a DELETE. The id is trimmed and
        // upper-cased just as GravaColunasSalvas inserts it; if the two differed, saved rows
        // wouldn't be found or replaced.
        return Sql("FROM " + tabela + " WHERE " + coluna + " = $1 AND coduser = $2",
                   {id.trimmed().toUpper(), CodUsuarioLogado()});
    }
};

// The type of the row's column, not the look of the rule's text, decides the comparison: as text,
// "10" would come before "9".
std::strong_ordering compara(const Linha& linha, const RegraDeCor& regra)
{
    const Celula celula = linha[regra.campo];
    switch (linha.tipo(regra.campo)) {
    case TipoColuna::Inteiro:
    case TipoColuna::Decimal:
        return celula.valor() <=> Currency::deTexto(regra.valor).value_or(StrToCurr2(regra.valor));
    case TipoColuna::Data:
    case TipoColuna::DataHora:
        // Whole days are compared, so a date with a time of 15:30 still equals a rule for that
        // day.
        return celula.data().toJulianDay() <=> LeData(regra.valor).toJulianDay();
    default:
        return celula.texto().trimmed().compare(regra.valor.trimmed(), Qt::CaseInsensitive) <=> 0;
    }
}

bool atende(const Linha& linha, const RegraDeCor& regra)
{
    // A query without the column meets no rule on it, not even one with <>.
    if (!linha.tem(regra.campo))
        return false;
    // Each operator is written with the outcomes that it accepts.
    const std::strong_ordering ordem = compara(linha, regra);
    // For example, 5 against a rule "<= 10" gives '<', which "<=" contains; 10 gives '=', also
    // contained; 11 gives '>', which isn't.
    return regra.operador.contains(ordem < 0 ? u'<' : ordem > 0 ? u'>' : u'=');
}

} // namespace

QList<ColunaSalva> LeColunasSalvas(Banco& banco, DonoDasColunas dono, const QString& id)
{
    QList<ColunaSalva> colunas;
    for (const Linha& linha :
         banco.AbreSQL(Sql("SELECT campo, largura") + Guarda(dono).linhasDe(id) + "ORDER BY indice"))
        colunas.append({linha["campo"].texto(), linha["largura"].inteiro()});
    return colunas;
}

void GravaColunasSalvas(Banco& banco, DonoDasColunas dono, const QString& id, const QList<ColunaSalva>& colunas)
{
    const Guarda guarda(dono);
    // Delete and inserts go in one transaction, confirmed after the last column, so a failure
    // midway doesn't leave half a layout. An empty list just deletes, and the next reading finds
    // nothing saved.
    Transacao transacao(banco);
    banco.ExecutaSQL(Sql("DELETE") + guarda.linhasDe(id));
    for (int indice = 0; indice < colunas.size(); ++indice) {
        banco.insere(guarda.tabela,
                     {{guarda.coluna, id.trimmed().toUpper()},
                      {"coduser", CodUsuarioLogado()},
                      {"campo", colunas[indice].campo},
                      {"indice", indice},
                      {"largura", colunas[indice].largura}});
    }
    transacao.confirma();
}

bool PodeEscolherColunas()
{
    return UsuarioTemAcesso("nOutSelectFieldCon");
}

QList<RegraDeCor> CarregaCorCondicional(Banco& banco, const QString& tabela)
{
    QList<RegraDeCor> regras;
    // The order of seq matters: AplicaCorCondicional stops at the first rule met.
    for (const Linha& linha :
         banco.AbreSQL("SELECT * FROM confcor WHERE upper(tabela) = upper($1) ORDER BY seq", {tabela})) {
        regras.append({.campo = linha["campo"].texto(),
                       .operador = linha["operador"].texto(),
                       .valor = linha["valor"].texto(),
                       .cor = QColor(linha["cor"].texto())});
    }
    return regras;
}

QColor AplicaCorCondicional(const QList<RegraDeCor>& regras, const Linha& linha)
{
    const auto regra =
        std::ranges::find_if(regras, [&](const RegraDeCor& candidata) { return atende(linha, candidata); });
    return regra == regras.end() ? QColor() : regra->cor;
}
