/*
 * Builds the shop's reports: TFormRelat supplies the head and foot of each page, and the functions
 * below it fill one with a listing and preview it. RelatorioGrade passes through RelatorioDataSet,
 * which passes through MontaListagem, so a change to paper or heading there reaches them all. The
 * store named in the title follows the session's state when the report is built.
 */
#include "core/Relatorios.h"

#include "core/Sessao.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"

namespace {

// With one store nothing is added. With several, Atual names the current store even in
// multi-analysis, while Consultada names it only when queries keep to it and otherwise adds "
// [Multi-Análises]".
QString marcaDaLoja(LojaNoTitulo loja)
{
    if (!MultiLojas() || loja == LojaNoTitulo::Nenhuma)
        return {};
    return FiltrarPorFilial() || loja == LojaNoTitulo::Atual ? " por " + PegaFilialAtual().nome : " [Multi-Análises]";
}

Banda montaCabecalho(const CabecalhoRelat& cabecalho, double largura)
{
    const tContribuinte empresa = DadosEmpresa();
    const QString titulo = cabecalho.titulo.section(u'\n', 0, 0).trimmed();
    const QString subtitulo = cabecalho.titulo.section(u'\n', 1).trimmed();
    // With a logo the texts start at 32, which leaves a gap of 4 after its width of 28; without
    // one they take the whole width.
    const double x = cabecalho.logo.isNull() ? 0 : 32;

    Banda banda;
    banda.imagem({0, 0, 28, 14}, cabecalho.logo);
    // Each text returns the height where the next may start, so a name or title that wraps pushes
    // down what follows.
    double y = banda.texto(x, 0, largura - x, empresa.fantasia.isEmpty() ? empresa.razaoSocial : empresa.fantasia,
                           {.pontos = 10});
    y = banda.texto(x, y + 0.5, largura - x, titulo + marcaDaLoja(cabecalho.loja), {.pontos = 13, .negrito = true});
    if (!subtitulo.isEmpty())
        banda.texto(x, y + 0.5, largura - x, subtitulo);
    banda.espaco(1.5);
    banda.linha({0, banda.altura(), largura, banda.altura()}, {.espessura = 0.35});
    banda.espaco(2);
    return banda;
}

Banda montaRodape(const QString& emissao, const QString& paginacao, double largura)
{
    Banda banda;
    banda.linha({0, 2, largura, 2}, {.espessura = 0.1});
    banda.rotulo({0, 2.5, largura - 30, 4}, emissao, {.pontos = 7});
    banda.rotulo({largura - 30, 2.5, 30, 4}, paginacao, {.pontos = 7, .alinhamento = Qt::AlignRight});
    return banda;
}

} // namespace

TFormRelat::TFormRelat(const CabecalhoRelat& cabecalho, Papel papel)
    : Relatorio(cabecalho.titulo.section(u'\n', 0, 0).trimmed(), papel)
{
    QString emissao = "Emitido em " + FormataDataHora(Agora());
    if (!NomeUsuarioLogado().isEmpty())
        emissao += " por " + NomeUsuarioLogado();
    // The head is the same on every page, so it is built once here and kept in the lambda. The
    // foot is built per page because it carries the page number, but its time and user are taken
    // once and agree throughout.
    defineCabecalho([banda = montaCabecalho(cabecalho, largura())](int, int) { return banda; });
    defineRodape([emissao, largura = largura()](int pagina, int paginas) {
        return montaRodape(emissao, QString("Página %1 de %2").arg(pagina).arg(paginas), largura);
    });
}

Impresso MontaListagem(const QString& titulo, const Listagem& listagem, LojaNoTitulo loja)
{
    // A listing up to 15% too wide still stays upright: with a usable width of 190, one of 218
    // does and one of 219 turns to landscape.
    const bool cabeEmPe = listagem.larguraNatural() <= Papel::a4().larguraUtil() * 1.15;
    TFormRelat relatorio({.titulo = titulo, .loja = loja}, cabeEmPe ? Papel::a4() : Papel::a4().paisagem());
    AdicionaListagem(relatorio, listagem);
    return relatorio.conclui();
}

void RelatorioDataSet(const QString& titulo, const Listagem& listagem, LojaNoTitulo loja)
{
    VisualizarRelatorio(MontaListagem(titulo, listagem, loja));
}

// Takes the listing by value, so clearing the groups leaves the caller's own columns as they were.
void RelatorioGrade(const QString& titulo, Listagem grade)
{
    for (ColunaListagem& coluna : grade.colunas)
        coluna.agrupa = false;
    RelatorioDataSet(titulo, grade);
}
