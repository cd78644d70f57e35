/*
 * Builds the lists of items from which labels are printed, and picks the layouts that suit each
 * mode. Items come either from queries, through `itensDe`, or from lines that other screens
 * already hold, which are added up by product. `ItensDoPeriodo` is the main choice: it checks the
 * period and turns each mode into a condition for `ativos` or `recebidos`. Those two hold the
 * common parts of the queries, so a change there affects several modes.
 */
#include "labels/Selecao.h"

#include "core/Configuracao.h"
#include "core/Operador.h"
#include "core/Sessao.h"
#include "platform/Relogio.h"
#include "platform/Texto.h"
#include "stock/PrecoDeVenda.h"

namespace {

// Grade and colour are read only if the query has a `grade` column and it is above 0. The rows of
// `ativos` have none, so those items stay without them.
ItensDeEtiqueta itensDe(const Resultado& linhas)
{
    ItensDeEtiqueta itens;
    for (const Linha& linha : linhas) {
        ItemDeEtiqueta item{.codigo = linha["codigo"].inteiro(), .nome = linha["nome"].texto().trimmed()};
        if (linha.tem("grade") && linha["grade"].inteiro() > 0) {
            item.grade = linha["grade"].inteiro();
            item.cor = linha["cor"].inteiro();
            item.nome = NomeComGradeCor(item.nome, linha["descgrade"].texto(), linha["desccor"].texto());
        }
        itens << item;
    }
    return itens;
}

// `condicao` is joined by AND to the active-product test, so one with an OR must bring its own
// parentheses. The product table is `e`, and `juncao` may add others.
ItensDeEtiqueta ativos(Banco& banco, const Sql& condicao, const Sql& juncao = {})
{
    return itensDe(banco.AbreSQL("SELECT codigo, nome FROM" + SqlTabelaEstoqueFilial() + "e" + juncao
                                 + "WHERE situacao = 'A' AND" + condicao + "ORDER BY e.busca, codigo"));
}

/// Whether a promotion of the store gave way to the price in that period: the minute after its last. A price table's
/// too, since labels also have the tables' prices.
Sql promocaoTerminada(const QDateTime& inicio, const QDateTime& depois)
{
    // Both limits move back a minute, because the normal price returns one minute after `data2`.
    // For a period from 08:00 to 08:30, `depois` is 08:31 and `data2` must be from 07:59 up to,
    // but not including, 08:30. `Agora()` caps the upper limit, so a period reaching into the
    // future leaves out promotions whose end is still ahead. A first parameter of 0 accepts every
    // branch.
    return {"EXISTS (SELECT FROM ipromoc p WHERE p.codprod = e.codigo AND $1 IN (0, p.codfil) AND p.promocv > 0 "
            "AND p.data2 >= $2 AND p.data2 < $3)",
            {tConfig::CompraCustoPorFilial() ? CodFilialAtual() : 0, inicio.addSecs(-60),
             std::min(depois.addSecs(-60), Agora())}};
}

/// Whether the product is on promotion in a price table during the whole period.
Sql promocaoDeTabela(const QDateTime& inicio, const QDateTime& fim)
{
    // The first parameter switches the whole condition off when price tables are not in use.
    return {"$1 AND EXISTS (SELECT FROM at_preco p JOIN at_planove t ON t.codigo = p.planove AND t.tabpreco = '1' "
            "WHERE p.codprod = e.codigo AND p.promocv > 0 AND p.promocdt1 <= $2 AND p.promocdt2 >= $3)",
            {tConfig::AtTabPreco(), inicio, fim}};
}

/// What the purchases `c` that meet the condition brought into stock.
ItensDeEtiqueta recebidos(Banco& banco, const Sql& condicao)
{
    // Each stock movement gives a row, and the left joins keep products without grade or colour.
    // The purchase code is cast because `info` is compared as text.
    return itensDe(banco.AbreSQL(R"(
        SELECT r.codigo, e.nome, r.grade, g.nome AS descgrade, r.cor, k.nome AS desccor
        FROM compra c
        JOIN razaloja r ON r.info = c.codigo::text AND r.movto = 'CO'
        JOIN estoque e ON e.codigo = r.codigo
        LEFT JOIN grade g ON g.codigo = r.grade
        LEFT JOIN cor k ON k.codigo = r.cor
        WHERE)" + condicao + "ORDER BY e.busca, g.nome, sem_acento(k.nome), r.chavepri"));
}

} // namespace

QString FonteDoModo(ModoDeEtiquetas modo)
{
    if (modo == ModoDeEtiquetas::Clientes)
        return FonteDoLayout::cliente;
    if (modo == ModoDeEtiquetas::Fornecedores)
        return FonteDoLayout::fornecedor;
    return ConfigLigada("Est_SitVnd") ? FonteDoLayout::situacao : FonteDoLayout::produto;
}

Resultado LayoutsDoModo(Banco& banco, ModoDeEtiquetas modo)
{
    // The additions build on each other: the situation source brings in the product one, which in
    // turn brings in the price by quantity when that is in use. Customers and suppliers keep their
    // single source.
    QStringList fontes{FonteDoModo(modo)};
    if (fontes.contains(FonteDoLayout::situacao))
        fontes << FonteDoLayout::produto;
    if (fontes.contains(FonteDoLayout::produto) && VendePorQuantidade())
        fontes << FonteDoLayout::precoPorQuantidade;
    return LayoutsDasFontes(banco, fontes);
}

QString NomeComGradeCor(const QString& nome, const QString& grade, const QString& cor)
{
    return nome.trimmed() + " [" + grade.trimmed() + "/" + cor.trimmed() + "]";
}

ItensDeEtiqueta ItensPreSelecionados(Banco& banco, const QList<t_etiq_RegistrosPre>& registros)
{
    QList<int> codigos, grades, cores;
    QStringList nomes;
    for (const t_etiq_RegistrosPre& registro : registros) {
        codigos << registro.codigo;
        nomes << registro.nome;
        grades << registro.grade;
        cores << registro.cor;
    }
    // The four arrays run in parallel, one position for each record. The left joins keep records
    // whose grade or colour is not found, and `ordem` restores the order received.
    ItensDeEtiqueta itens = itensDe(banco.AbreSQL(R"(
        SELECT s.*, g.nome AS descgrade, k.nome AS desccor
        FROM unnest($1::integer[], $2::text[], $3::integer[], $4::integer[]) WITH ORDINALITY
            AS s (codigo, nome, grade, cor, ordem)
        LEFT JOIN grade g ON g.codigo = s.grade
        LEFT JOIN cor k ON k.codigo = s.cor
        ORDER BY s.ordem)",
                                                  {codigos, nomes, grades, cores}));
    // Quantities are matched by position, so the query above must return one row for each record,
    // in the same order.
    for (qsizetype i = 0; i < itens.size(); ++i)
        itens[i].quant = registros[i].quant;
    return itens;
}

ItensDeEtiqueta ItensDasLinhas(const TelaEtiquetasDeLinhas& linhas)
{
    const bool vendidos = linhas.origem == TelaEtiquetasDeLinhas::Origem::Vendidos;
    ItensDeEtiqueta itens;
    for (const TelaEtiquetasDeLinhas::Item& linha : linhas.itens) {
        // Only neighbouring lines of the same product are added together. Sold lines of products
        // 7, 7, 9 and 7 give three items, with quantities 2, 1 and 1.
        if (itens.isEmpty() || itens.last().codigo != linha.codigo)
            itens << ItemDeEtiqueta{.codigo = linha.codigo, .nome = linha.nome.trimmed(), .quant = 0};
        // A sold line counts as one label whatever its quantity; other origins use the quantity
        // without its sign, truncated.
        itens.last().quant += vendidos ? Currency(1) : TruncToCurr(0, linha.quant.abs());
    }
    return itens;
}

ItensDeEtiqueta ItensDoColetor(const QList<tEst_ItensColetor>& lidos)
{
    ItensDeEtiqueta itens;
    // Maps a product to its place in `itens`, so readings add up even when they are not
    // neighbours. Codes 5, 9, 5 with quantities 1, 2, 3 give 5 with 4 and 9 with 2, in order of
    // first reading.
    QHash<int, qsizetype> lugares;
    for (const tEst_ItensColetor& lido : lidos) {
        if (!lugares.contains(lido.codigo)) {
            lugares[lido.codigo] = itens.size();
            itens << ItemDeEtiqueta{.codigo = lido.codigo, .nome = lido.nome, .quant = 0};
        }
        itens[lugares[lido.codigo]].quant += lido.quant;
    }
    return itens;
}

// An unknown product gives an empty list, without a warning.
TelaEtiquetasDeLinhas LinhasDoProduto(Banco& banco, int produto)
{
    TelaEtiquetasDeLinhas linhas;
    if (const auto achado = banco.linha("SELECT nome FROM estoque WHERE codigo = $1", {produto}))
        linhas.itens.append({produto, (*achado)["nome"].texto(), 1});
    return linhas;
}

Sql ProdutosEtiquetaveis()
{
    // The columns carry the table's name, so a query using this condition must not give `estoque`
    // an alias.
    return "estoque.situacao = 'A' AND estoque.tipo <> '09'";
}

ItensDeEtiqueta ItensDoPeriodo(Banco& banco, ModoDeEtiquetas modo, const PeriodoDeEtiquetas& periodo)
{
    const auto& [inicio, fim, usuario] = periodo;
    if (!inicio.isValid() || !fim.isValid())
        AbortaComMsg("Data/Hora inicial ou final está inválida.");
    if (inicio > fim)
        AbortaComMsg("Data/Hora inicial não pode ser maior que final.");
    // The final minute is included whole: with an end of 18:30, a change at 18:30:59 still counts.
    const QDateTime depois = fim.addSecs(60);
    switch (modo) {
    case ModoDeEtiquetas::Alterados:
        // User 0 stands for any user.
        return ativos(banco, {"alterado >= $1 AND alterado < $2 AND $3 IN (0, useratu)", {inicio, depois, usuario}});
    case ModoDeEtiquetas::PrecoAlterado:
        // The parentheses opened here and closed after the second condition keep the OR from
        // escaping the active-product test.
        return ativos(banco,
                      Sql("(dtultvnd >= $1 AND dtultvnd < $2 OR", {inicio, depois}) + promocaoTerminada(inicio, depois)
                          + ")");
    case ModoDeEtiquetas::EmPromocao:
        // `ip` comes from the join passed as the last argument, so the two must stay together.
        // Either a store promotion or a price table's is enough.
        return ativos(banco, Sql("(ip.data2 >= $1 OR", {fim}) + promocaoDeTabela(inicio, fim) + ")",
                      SqlPromocaoDaLoja(inicio));
    default:
        // Purchases are filtered by whole days: the times are dropped, and the last day is
        // included by stopping before the next one.
        return recebidos(banco,
                         {"c.dtentrada >= $1 AND c.dtentrada < $2 AND c.posicao = 'F' AND c.codfil = $3",
                          {inicio.date(), fim.date().addDays(1), CodFilialAtual()}});
    }
}

Resultado ComprasDoNumero(Banco& banco, int numero)
{
    // The pattern matches the end of the reference: number 123 finds those ending in 000123.
    // Several purchases may match, and one without a supplier record is still listed.
    return banco.AbreSQL(R"(
        SELECT c.codigo, c.refcia, f.nome, c.emissao, c.dtentrada, c.valortot
        FROM compra c LEFT JOIN cliente f ON f.codigo = c.fornec
        WHERE c.posicao = 'F' AND c.refcia LIKE $1 ORDER BY c.dtentrada, c.refcia, c.codigo)",
                         {"%" + ComZeros(6, numero)});
}

ItensDeEtiqueta ItensDaCompra(Banco& banco, int compra)
{
    // Uses the same query as purchases received in a period, so a product entered on two movements
    // gives two items here as well.
    return recebidos(banco, {"c.codigo = $1", {compra}});
}
