/*
 * Searches on database tables and on results already in memory are offered through the same kind
 * of source, which delivers its rows page by page. For a table, the column types are learnt once
 * and cached; they decide whether a typed text becomes an exact comparison or a search by words,
 * and the database filters and sorts. For a result in memory, the same request is answered by
 * comparing what each row would show. Looking up single records skips the pages and takes the
 * first match of an exact comparison.
 */
#include "core/PesquisaDeVarios.h"

#include "core/Busca.h"
#include "platform/Formatos.h"
#include "platform/NumeroDigitado.h"
#include "platform/Texto.h"

namespace {

/// By the table's query: no rows, only the names and types of the columns, which stay as long as the program runs.
QHash<QString, Resultado> colunasConhecidas;

void conheceColunas(Banco& banco, const std::vector<TabelaDeDados>& tabelas)
{
    QStringList novas;
    std::vector<Sql> consultas;
    for (const TabelaDeDados& tabela : tabelas) {
        const Sql consulta = SQL_CODIGO(tabela);
        // The same query may come twice in one list, before the cache knows it, so the new ones
        // are checked as well.
        if (colunasConhecidas.contains(consulta.texto()) || novas.contains(consulta.texto()))
            continue;
        novas << consulta.texto();
        // LIMIT 0 brings the column names and types without reading rows.
        consultas.push_back(consulta + "LIMIT 0");
    }
    if (novas.isEmpty())
        return;
    const std::vector<Resultado> lidas = banco.AbreVarias(consultas);
    // Results are matched to queries by position, so both lists must grow together in the loop
    // above.
    for (qsizetype indice = 0; indice < novas.size(); ++indice)
        colunasConhecidas.insert(novas[indice], lidas[indice]);
}

Resultado colunasDe(Banco& banco, const TabelaDeDados& tabela)
{
    conheceColunas(banco, {tabela});
    return colunasConhecidas.value(SQL_CODIGO(tabela).texto());
}

TipoColuna tipoDe(const Resultado& colunas, const QString& coluna)
{
    return colunas.tipo(static_cast<int>(colunas.colunas().indexOf(coluna.toLower())));
}

/// "3012" for "30/12", and "30122026" for "30/12/2026".
QString digitosDaData(const QString& texto)
{
    // Only a digit with no other digit beside it gets a zero: "5/1/26" becomes "05/01/26" and then
    // "050126", while "30/12" stays as it is.
    static const QRegularExpression digitoSozinho("(?<![0-9])([0-9])(?![0-9])");
    return soNumero(QString(texto).replace(digitoSozinho, "0\\1"));
}

/// The digits of a day, such as 5/1 or 30/12/26; none for another part of what a date shows, such as 12/26 or 10:12.
QString diaEm(const QString& texto)
{
    static const QRegularExpression soDeData("^[-/.0-9]+$");
    const QString digitos = digitosDaData(texto);
    const bool inteiro = digitos.size() == 4 || digitos.size() == 6 || digitos.size() == 8;
    // The year 2000 is a leap year, so 29/2 passes when no year is known. "12/26" fails because
    // there is no month 26, and "10:12" because of its colon, although its digits would make a
    // day.
    const bool umDia = inteiro && texto.contains(soDeData)
        && QDate(2000, digitos.mid(2, 2).toInt(), digitos.left(2).toInt()).isValid();
    return umDia ? digitos : QString();
}

/// A text that cannot be a value of the column's type equals nothing. A date without its year is that of any.
Sql igualA(const QString& coluna, TipoColuna tipo, const QString& texto)
{
    const QString nome = Identificador(coluna.toLower());
    bool inteiro = false;
    // Letters, an empty text or a number beyond 64 bits leave the flag false, and the condition
    // then matches no row.
    const qint64 numero = texto.toLongLong(&inteiro);
    switch (tipo) {
    case TipoColuna::Inteiro:
        return inteiro ? Sql(nome + " = $1::bigint", {numero}) : Sql("false");
    case TipoColuna::Decimal:
        return Sql(nome + " = $1", {TentaStrToCurr(ComVirgula(texto, 2))});
    case TipoColuna::Data:
    case TipoColuna::DataHora:
        // The three forms differ in length, so the typed digits can equal only the one written
        // with as much of the year: "0501" any year, "050126" the short one, "05012026" the full
        // one.
        return Sql(QString("$1 IN (to_char(%1, 'DDMM'), to_char(%1, 'DDMMYY'), to_char(%1, 'DDMMYYYY'))").arg(nome),
                   {digitosDaData(texto)});
    default:
        return Sql("upper(" + nome + "::text) = upper($1)", {texto});
    }
}

/// A text column as it is searched and sorted. Only products and people have so many names that they are kept so.
QString semAcento(const Resultado& colunas, const QString& coluna)
{
    return coluna == "nome" && colunas.colunas().contains(campoDeBusca)
        ? campoDeBusca
        : "sem_acento(" + Identificador(coluna) + "::text)";
}

Sql condicaoDe(const PedidoDeBusca& pedido, const Resultado& colunas)
{
    // Types other than text are compared as values. With nothing typed there is no value to
    // compare, so they go on to the word search below.
    const TipoColuna tipo = tipoDe(colunas, pedido.coluna);
    if (tipo != TipoColuna::Texto && !pedido.texto.isEmpty())
        return igualA(pedido.coluna, tipo, pedido.texto);
    const QString coluna = semAcento(colunas, pedido.coluna);
    // A scanned barcode, which no name has, is looked for by the names' index.
    const bool soNomes = coluna == campoDeBusca;
    return (soNomes ? PalavrasProcuradas(pedido.texto) : PalavrasProcuradas::ouNumero(pedido.texto)).naColuna(coluna);
}

/// The table's own columns first and showing; the rest hidden.
DescricoesDeCampos camposDaLista(const TabelaDeDados& tabela, const Resultado& colunas)
{
    DescricoesDeCampos campos = DescreveCampos(colunas, tabela.nome);
    for (DescricaoCampo& campo : campos)
        campo.visivel = tabela.colunas.contains(campo.nome);
    // Visible fields sort by their place in the table's own list and hidden ones all by its size,
    // which puts them last; the stable sort keeps the hidden ones in their former order.
    std::ranges::stable_sort(campos, {}, [&](const DescricaoCampo& campo) {
        return campo.visivel ? tabela.colunas.indexOf(campo.nome) : tabela.colunas.size();
    });
    return campos;
}

QDate dataDe(const ValorExibido& valor)
{
    if (const auto* momento = std::get_if<QDateTime>(&valor))
        return momento->date();
    const auto* data = std::get_if<QDate>(&valor);
    return data ? *data : QDate();
}

/// A day finds that day alone. Any other text finds what is shown, where 12/26 is in 30/12/2026 too.
class TextoProcurado {
public:
    explicit TextoProcurado(const QString& texto)
        : m_dia(diaEm(texto))
        , m_palavras(PalavrasProcuradas::ouNumero(texto))
    {
    }

    bool estaEm(const ValorExibido& valor, int decimais) const
    {
        constexpr int inicioDoAno = 6;
        const QDate data = dataDe(valor);
        // The format is cut to the length typed: four digits remove "yyyy" and compare "ddMM", six
        // remove two letters and compare "ddMMyy", eight remove nothing. The comparison is final,
        // so a day never matches by its text.
        if (data.isValid() && !m_dia.isEmpty())
            return m_dia == data.toString(QString("ddMMyyyy").remove(4, 8 - m_dia.size()));
        QString exibido = TextoExibido(valor, decimais);
        // The text is tried in full first, because `remove` then changes it: "30/12/2026" loses
        // the two characters at position 6 and becomes "30/12/26", where "12/26" is found.
        return m_palavras.estaoEm(exibido) || (data.isValid() && m_palavras.estaoEm(exibido.remove(inicioDoAno, 2)));
    }

private:
    const QString m_dia;
    const PalavrasProcuradas m_palavras;
};

std::vector<Linha> filtraEOrdena(const Resultado& resultado, const DescricoesDeCampos& campos,
                                 const PedidoDeBusca& pedido)
{
    const auto buscado = std::ranges::find(campos, pedido.coluna, &DescricaoCampo::nome);
    const TextoProcurado procurado(pedido.texto);
    std::vector<Linha> linhas;
    for (const Linha& linha : resultado) {
        // A column that is not among the fields filters nothing, and all rows are kept.
        if (buscado == campos.end() || procurado.estaEm(buscado->valor(linha), buscado->decimais))
            linhas.push_back(linha);
    }
    if (const auto ordem = std::ranges::find(campos, pedido.ordem, &DescricaoCampo::nome); ordem != campos.end()) {
        // Descending order is the ascending one reversed, so rows with equal values also change
        // places.
        std::ranges::stable_sort(linhas, VemAntes, [&](const Linha& linha) { return ordem->valor(linha); });
        if (pedido.decrescente)
            std::ranges::reverse(linhas);
    } else if (buscado != campos.end() && !pedido.texto.isEmpty()) {
        // Whoever types a whole number means it: 120 is no beginning of 1205.
        std::ranges::stable_partition(linhas, [&](const Linha& linha) {
            return TextoExibido(buscado->valor(linha), buscado->decimais) == pedido.texto;
        });
    }
    return linhas;
}

} // namespace

std::optional<Linha> PesquisaRegistro(Banco& banco, const TabelaDeDados& tabela, const QString& coluna,
                                      const QString& valor, const Sql& filtro)
{
    // One search gives exactly one entry, empty when no row matched, so `front` has something to
    // return.
    return PesquisaRegistros(banco, {{tabela, coluna, valor, filtro}}).front();
}

std::vector<std::optional<Linha>> PesquisaRegistros(Banco& banco, const std::vector<RegistroProcurado>& procurados)
{
    std::vector<std::optional<Linha>> linhas;
    if (procurados.empty())
        return linhas;
    std::vector<TabelaDeDados> tabelas;
    std::ranges::copy(procurados | std::views::transform(&RegistroProcurado::tabela), std::back_inserter(tabelas));
    // The columns of all the tables are learnt in one call here, so that `colunasDe` finds them in
    // the cache inside the loop.
    conheceColunas(banco, tabelas);
    std::vector<Sql> consultas;
    for (const auto& [tabela, coluna, valor, filtro] : procurados) {
        Sql condicao = igualA(coluna, tipoDe(colunasDe(banco, tabela), coluna), valor.trimmed());
        // Where several rows match, the one with the lowest first column wins. One query goes out
        // for each search, in the same order, so the answers line up with `procurados`.
        consultas.push_back(SQL_CODIGO(tabela) + condicao.e(filtro).comoWhere() + "ORDER BY 1 LIMIT 1");
    }
    for (const Resultado& resultado : banco.AbreVarias(consultas))
        linhas.push_back(resultado.primeira());
    return linhas;
}

FonteDeConsulta ConsultaDaTabela(Banco& banco, const TabelaDeDados& tabela, const Sql& filtro)
{
    const Resultado colunas = colunasDe(banco, tabela);
    const QString chave = tabela.colunas.first();
    // A table with a single column is searched by its key.
    const QString segunda = tabela.colunas.value(1, chave);
    // A letter that shows in words can't be found by them.
    const QString busca = DescreveCampo(tabela.nome, segunda).texto ? chave : segunda;
    // A registry is listed by name; documents, whose name is someone else's, from the latest.
    const bool porNome = busca == "nome" || busca == "descricao";
    const QString ordemUsual = porNome ? semAcento(colunas, busca) : Identificador(chave) + " DESC";

    // The function lives on in the returned source, so it holds copies of the table, filter and
    // columns. The database is held by reference and must outlive the source.
    const auto pagina = [=, &banco](const PedidoDeBusca& pedido, int inicio, int limite) {
        const bool deTexto = !pedido.ordem.isEmpty() && tipoDe(colunas, pedido.ordem) == TipoColuna::Texto;
        const QString ordem = pedido.ordem.isEmpty()
            ? ordemUsual
            : (deTexto ? semAcento(colunas, pedido.ordem) : Identificador(pedido.ordem))
                + (pedido.decrescente ? " DESC" : "");
        const auto emOrdem = [&](Sql condicao, qint64 primeira, qint64 quantas) {
            // The key breaks ties between equal values. Without it their order could differ from
            // one query to the next, and a row could be repeated or skipped between pages.
            return SQL_CODIGO(tabela) + condicao.e(filtro).comoWhere()
                + Sql("ORDER BY " + ordem + ", " + Identificador(chave) + " OFFSET $1 LIMIT $2", {primeira, quantas});
        };
        const Sql condicao = condicaoDe(pedido, colunas);
        Sql consulta = emOrdem(condicao, inicio, limite);
        // Whoever types a whole name means its owner. A sort by that would give up the index, and read every match.
        if (porNome && pedido.coluna == busca && pedido.ordem.isEmpty() && !condicao.vazio()) {
            // The typed name loses its outer and doubled spaces before the comparison, as a stray
            // space would otherwise hide the exact match.
            const Sql exato(semAcento(colunas, busca) + " = sem_acento($1)", {pedido.texto.simplified()});
            const qint64 ate = qint64(inicio) + limite;
            // Exact names form the first half and the other matches the second, where NOT keeps a
            // row from coming twice. Each half must reach the end of the page by itself: for
            // offset 20 and limit 10 both read up to 30 rows, and the outer clause then skips 20
            // and keeps 10.
            consulta = "(" + emOrdem(exato, 0, ate) + ") UNION ALL ("
                + emOrdem(Sql(condicao).e("NOT (" + exato + ")"), 0, ate)
                + Sql(") OFFSET $1 LIMIT $2", {inicio, limite});
        }
        const Resultado lidas = banco.AbreSQL(consulta);
        std::vector<Linha> linhas;
        std::ranges::copy(lidas, std::back_inserter(linhas));
        return linhas;
    };
    return {.tabela = tabela.nome, .campos = camposDaLista(tabela, colunas), .colunaDeBusca = busca, .pagina = pagina};
}

FonteDeConsulta ConsultaDoResultado(const Resultado& resultado, DescricoesDeCampos campos)
{
    // The first visible text column is searched by default; without one it is the result's first
    // column, or an empty name when there are no columns.
    const auto deTexto = std::ranges::find_if(campos, [&](const DescricaoCampo& campo) {
        return campo.visivel && tipoDe(resultado, campo.nome) == TipoColuna::Texto;
    });
    const QString busca = deTexto != campos.end() ? deTexto->nome : resultado.colunas().value(0);
    // The result and fields are copied in, so the source depends on nothing of the caller's. Each
    // page filters and sorts the whole result again.
    const auto pagina = [resultado, campos](const PedidoDeBusca& pedido, int inicio, int limite) {
        const std::vector<Linha> linhas = filtraEOrdena(resultado, campos, pedido);
        // An offset past the last row gives an empty page.
        const auto trecho = linhas | std::views::drop(inicio) | std::views::take(limite);
        return std::vector<Linha>(trecho.begin(), trecho.end());
    };
    // The fields can be moved away now: `pagina` has its own copy, and `busca` was taken through
    // the iterator before.
    return {.campos = std::move(campos), .colunaDeBusca = busca, .pagina = pagina};
}
