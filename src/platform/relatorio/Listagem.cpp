/*
 * Lays out a table of typed values as bands of a report, with titles, nested groups, striped rows
 * and totals. Tabelador first measures the columns, splits them into lines when they cannot fit
 * side by side, picks one letter size for all the cells, and only then fixes the widths on paper.
 * It then walks the rows recursively, one grouping column at a time. Titles, records and totals go
 * through the same cell drawing, so they line up. Rows must arrive already ordered by the grouping
 * columns.
 */
#include "platform/relatorio/Listagem.h"

#include "platform/Formatos.h"

#include <numeric>

namespace {

constexpr double pontosUsuais = 8;
constexpr double menorEscala = 0.875; ///< Smaller letters would not be read at arm's length.
constexpr double folga = 1.2;         ///< On each side of a cell.

using Registro = QList<ValorListagem>;
using Registros = std::span<const Registro>;

bool numerica(const ColunaListagem& coluna)
{
    return coluna.tipo == TipoColuna::Inteiro || coluna.tipo == TipoColuna::Decimal;
}

// This text is not only printed: it is also measured for widths, compared to form groups and used
// as the key of separate sums, so a change here can move all of them.
struct Formatador {
    int decimais;

    QString operator()(std::monostate) const { return {}; }
    QString operator()(const QString& texto) const { return texto.trimmed(); }
    QString operator()(qint64 numero) const { return QString::number(numero); }
    QString operator()(Currency valor) const { return decimais ? CurrToStr2(valor, decimais) : fCurrStr(3, valor); }
    QString operator()(QDate data) const { return FormataData(data); }
    QString operator()(const QDateTime& momento) const
    {
        // A time of midnight is taken to mean a date alone, and is left out.
        return momento.time() == QTime(0, 0) ? FormataData(momento.date()) : FormataDataHora(momento);
    }
};

QString textoDe(const Listagem& listagem, const Registro& registro, int coluna)
{
    return std::visit(Formatador{listagem.colunas[coluna].decimais}, registro.value(coluna));
}

// Integers and Currency add up in one Currency sum, and other values count for nothing. A column
// that is not totalled gives an empty text, which keeps its place in the row.
QString totalDe(const Listagem& listagem, Registros registros, int coluna)
{
    const ColunaListagem& definicao = listagem.colunas[coluna];
    if (!definicao.totaliza)
        return {};
    Currency soma;
    for (const Registro& registro : registros) {
        const ValorListagem valor = registro.value(coluna);
        if (const auto* quantia = std::get_if<Currency>(&valor))
            soma += *quantia;
        else if (const auto* numero = std::get_if<qint64>(&valor))
            soma += Currency::deInteiro(*numero, 0);
    }
    return Formatador{definicao.tipo == TipoColuna::Inteiro ? 0 : definicao.decimais}(soma);
}

/// Each sum that the rows make, by what sets it apart; what most rows are in comes first, and has no text.
std::map<QString, QList<Registro>> somas(const Listagem& listagem, Registros registros)
{
    // With no such column, the position equals the number of columns and all records share the
    // empty key. The map sorts its keys, so an empty one leads: "", "Cancelado", "" gives a sum of
    // two records, then one of a single record.
    const auto separa = std::ranges::find_if(listagem.colunas, &ColunaListagem::separa) - listagem.colunas.begin();
    std::map<QString, QList<Registro>> partes;
    for (const Registro& registro : registros)
        partes[separa < listagem.colunas.size() ? textoDe(listagem, registro, int(separa)) : QString()] << registro;
    // Without records there is still one sum, so the totals have something to print.
    if (partes.empty())
        partes[QString()];
    return partes;
}

/// A printed column and its room.
struct Faixa {
    int coluna;
    double largura; ///< With nothing wrapped.
    double minima;  ///< With texts and title wrapped between words.
};

double soma(const QList<Faixa>& faixas, double Faixa::*medida)
{
    return std::transform_reduce(faixas.begin(), faixas.end(), 0.0, std::plus(), std::mem_fn(medida));
}

Faixa mede(const Listagem& listagem, int coluna)
{
    constexpr double textoEstreito = 28;
    constexpr double textoLargo = 90;
    const EstiloTexto normal{.pontos = pontosUsuais};
    const EstiloTexto forte{.pontos = pontosUsuais, .negrito = true};
    const ColunaListagem& definicao = listagem.colunas[coluna];

    // The total may be wider than any single value, and it is set in bold.
    double conteudo = forte.largura(totalDe(listagem, listagem.linhas, coluna));
    double palavra = textoEstreito;
    for (const Registro& registro : listagem.linhas) {
        const QString texto = textoDe(listagem, registro, coluna);
        const double largura = normal.largura(texto);
        conteudo = std::max(conteudo, largura);
        // A text no wider than the longest word so far cannot hold a longer one, so it is not
        // split.
        for (const QString& parte : largura > palavra ? texto.split(u' ') : QStringList())
            palavra = std::max(palavra, normal.largura(parte));
    }
    const bool quebravel = definicao.tipo == TipoColuna::Texto;
    // Only texts may wrap. A longest text of 60 mm with a longest word of 35 gives a minimum of 35
    // and a full width of 60, before the side gaps and unless the title needs more.
    double minima = quebravel ? std::min({conteudo, palavra, textoLargo}) : conteudo;
    for (const QString& palavra : definicao.titulo.split(u' '))
        minima = std::max(minima, forte.largura(palavra));
    const double largura = std::max(std::min(conteudo, textoLargo), forte.largura(definicao.titulo));
    return {coluna, largura + 2 * folga + 0.3, minima + 2 * folga + 0.3};
}

QList<Faixa> mede(const Listagem& listagem)
{
    QList<Faixa> faixas;
    for (int i = 0; i < listagem.colunas.size(); ++i) {
        // Grouping columns go to the headings and separating ones to the totals, so neither gets a
        // place among the cells.
        if (!listagem.colunas[i].agrupa && !listagem.colunas[i].separa)
            faixas << mede(listagem, i);
    }
    return faixas;
}

/// The lines that a record takes: columns that do not fit beside the others go below them.
QList<QList<Faixa>> emLinhas(const QList<Faixa>& faixas, double disponivel)
{
    QList<QList<Faixa>> linhas{{}};
    for (const Faixa& faixa : faixas) {
        // The limit is what fits at the smallest letters: 190 mm hold 190 / 0.875 = 217 mm of
        // columns measured at the usual size. A column too wide by itself still gets a line, since
        // an empty line is never left behind.
        if (!linhas.last().isEmpty() && soma(linhas.last(), &Faixa::minima) + faixa.minima > disponivel / menorEscala)
            linhas << QList<Faixa>();
        linhas.last() << faixa;
    }
    return linhas;
}

class Tabelador {
public:
    Tabelador(Relatorio& relatorio, const Listagem& listagem)
        : m_relatorio(relatorio)
        , m_listagem(listagem)
        , m_linhas(emLinhas(mede(listagem), relatorio.largura()))
    {
        // The tightest line sets the scale for all: at 190 mm, a line of 200 asks for 0.95, and
        // one of 240 would ask for 0.79 but stops at 0.875. This must end before the widths are
        // shared out, which overwrites the natural ones.
        for (const QList<Faixa>& faixas : std::as_const(m_linhas))
            m_escala = std::clamp(m_relatorio.largura() / soma(faixas, &Faixa::largura), menorEscala, m_escala);
        for (QList<Faixa>& faixas : m_linhas)
            distribuiLargura(faixas);
    }

    void executa()
    {
        m_relatorio.abreGrupo(titulos());
        agrupa(m_listagem.linhas, 0);
        m_relatorio.fechaGrupo(totais(m_listagem.linhas, {.espessura = 0.35}));
    }

private:
    // Turns measured widths into widths on paper, which add up to the report's width in all three
    // cases. The sums are taken before the loop because it changes what they are made of.
    void distribuiLargura(QList<Faixa>& faixas) const
    {
        const double disponivel = m_relatorio.largura();
        const double natural = soma(faixas, &Faixa::largura);
        const double minima = soma(faixas, &Faixa::minima);
        const double alvo = disponivel / m_escala;
        for (Faixa& faixa : faixas) {
            // Spare room is shared in proportion, and so is the lack of it when even the minimums
            // are too wide. In between, each column goes the same part of the way from minimum to
            // natural: for 190 mm at 0.875 the target is 217.1, so with sums of 200 and 240 that
            // part is 0.43, and a column of 30 to 50 gets 38.57 * 0.875 = 33.75.
            if (natural <= alvo)
                faixa.largura *= disponivel / natural;
            else if (minima >= alvo)
                faixa.largura = faixa.minima * disponivel / minima;
            else
                faixa.largura = m_escala * std::lerp(faixa.minima, faixa.largura, (alvo - minima) / (natural - minima));
        }
    }

    EstiloTexto estilo(bool negrito) const { return {.pontos = pontosUsuais * m_escala, .negrito = negrito}; }

    Banda celulas(const std::function<QString(int coluna)>& textoDaColuna, bool negrito) const
    {
        const double recuo = folga * m_escala;
        Banda banda;
        for (const QList<Faixa>& faixas : m_linhas) {
            // Taken once for each line, so its cells share a top and the next line starts below
            // the tallest of them.
            const double y = banda.altura() + 0.5;
            double x = 0;
            for (const Faixa& faixa : faixas) {
                EstiloTexto daColuna = estilo(negrito);
                daColuna.alinhamento = numerica(m_listagem.colunas[faixa.coluna]) ? Qt::AlignRight : Qt::AlignLeft;
                banda.texto(x + recuo, y, faixa.largura - 2 * recuo, textoDaColuna(faixa.coluna), daColuna);
                x += faixa.largura;
            }
        }
        banda.espaco(0.5);
        return banda;
    }

    Banda sobreFundo(const Banda& conteudo, const QColor& cor) const
    {
        Banda banda;
        banda.fundo({0, 0, m_relatorio.largura(), conteudo.altura()}, cor);
        banda.inclui(conteudo, {});
        return banda;
    }

    Banda titulos() const
    {
        return sobreFundo(celulas([&](int coluna) { return m_listagem.colunas[coluna].titulo; }, true),
                          {220, 220, 220});
    }

    // Stacks one block for each separate sum under a rule. The grand total passes no group, which
    // is how a custom count can tell it from a group's.
    Banda totais(Registros registros, const EstiloTraco& traco, const std::optional<QString>& grupo = {}) const
    {
        Banda banda;
        banda.linha({0, 0, m_relatorio.largura(), 0}, traco);
        double y = 0;
        for (const auto& [aparte, somados] : somas(m_listagem, registros)) {
            const Banda parte = total(somados, grupo, aparte);
            banda.inclui(parte, {0, y});
            y += parte.altura();
        }
        banda.espaco(1.5);
        return banda;
    }

    Banda total(Registros registros, const std::optional<QString>& grupo, const QString& aparte) const
    {
        const auto temTotal = [&](const Faixa& faixa) { return m_listagem.colunas[faixa.coluna].totaliza; };
        const QList<Faixa>& faixas = m_linhas.first();
        const auto primeiroTotal = std::ranges::find_if(faixas, temTotal);
        Banda banda;
        double y = 0;
        if (m_listagem.contaRegistros) {
            const QString contagem = m_listagem.contagem
                ? m_listagem.contagem(std::ssize(registros), grupo, aparte)
                : (aparte.isEmpty() ? QString() : aparte + ": ") + QString("%1 Registro(s)").arg(registros.size());
            const double fim =
                banda.texto(folga * m_escala, 0.5, m_relatorio.largura() - 2 * folga, contagem, estilo(true));
            // The totals stay beside the count only if it ends before the first totalled column:
            // with 60 mm before that column, a count of 50 fits, while one of 59 pushes them below
            // (59 + 1.2 > 60). Records of several lines always have them below.
            if (m_linhas.size() > 1
                || estilo(true).largura(contagem) + folga > soma({faixas.begin(), primeiroTotal}, &Faixa::largura))
                y = fim;
        }
        if (std::ranges::any_of(m_listagem.colunas, &ColunaListagem::totaliza))
            banda.inclui(celulas([&](int coluna) { return totalDe(m_listagem, registros, coluna); }, true), {0, y});
        return banda;
    }

    // Shading restarts at each call, so the first record of every innermost group is plain.
    void detalha(Registros registros)
    {
        bool sombreada = false;
        for (const Registro& registro : registros) {
            const Banda banda = celulas([&](int coluna) { return textoDe(m_listagem, registro, coluna); }, false);
            m_relatorio.adiciona(sombreada ? sobreFundo(banda, {245, 245, 245}) : banda);
            sombreada = !sombreada;
        }
    }

    /// Groups by the first grouping column from this one on.
    void agrupa(Registros registros, int coluna)
    {
        while (coluna < m_listagem.colunas.size() && !m_listagem.colunas[coluna].agrupa)
            ++coluna;
        if (coluna == m_listagem.colunas.size())
            return detalha(registros);

        const auto chaveDe = [&](const Registro& registro) { return textoDe(m_listagem, registro, coluna); };
        const QString& titulo = m_listagem.colunas[coluna].titulo;
        for (auto inicio = registros.begin(); inicio != registros.end();) {
            const QString chave = chaveDe(*inicio);
            // Only neighbours with the same text form a group: A, A, B, A gives three groups, not
            // two.
            const auto fim =
                std::find_if(inicio, registros.end(), [&](const Registro& r) { return chaveDe(r) != chave; });
            Banda cabecalho;
            cabecalho.texto(folga * m_escala, 1.5, m_relatorio.largura() - 2 * folga,
                            titulo.isEmpty() ? chave : titulo + ": " + chave, {.negrito = true});
            cabecalho.espaco(0.5);
            m_relatorio.abreGrupo(cabecalho);
            agrupa({inicio, fim}, coluna + 1);
            m_relatorio.fechaGrupo(totais({inicio, fim}, {.espessura = 0.1}, chave));
            inicio = fim;
        }
    }

    Relatorio& m_relatorio;
    const Listagem& m_listagem;
    QList<QList<Faixa>> m_linhas;
    double m_escala = 1;
};

} // namespace

// Takes all printed columns side by side at the usual letter size, before any split or scaling.
// Long contents count for at most 90 mm, though a longer title still counts in full.
double Listagem::larguraNatural() const
{
    return soma(mede(*this), &Faixa::largura);
}

ValorListagem ValorDaCelula(const Celula& celula, TipoColuna tipo)
{
    // Nulls leave first, so the readers below never meet one. Like binary contents, they print as
    // blank and add nothing to a sum.
    if (celula.nulo() || tipo == TipoColuna::Bytes)
        return {};
    switch (tipo) {
    case TipoColuna::Inteiro:
        return celula.inteiroLongo();
    case TipoColuna::Decimal:
        return celula.valor();
    case TipoColuna::Data:
        return celula.data();
    case TipoColuna::DataHora:
        return celula.dataHora();
    case TipoColuna::Logico:
        return QString(celula.logico() ? "Sim" : "Não");
    default:
        return celula.texto();
    }
}

void AdicionaListagem(Relatorio& relatorio, const Listagem& listagem)
{
    Tabelador(relatorio, listagem).executa();
}
