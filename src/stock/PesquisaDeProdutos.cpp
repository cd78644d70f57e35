/*
 * Searches products in two stages: one query finds the keys, a code and a barcode, in name order,
 * and the full rows are read a page at a time when a line is asked for. A search closes the one
 * before, sets the row format, builds a condition from the text and leaves the key query and its
 * keys in `executa`. Sorting runs that stored query again and rearranges the keys. The pages kept
 * are valid just for the present keys and format, so closing and sorting both drop them.
 */
#include "stock/PesquisaDeProdutos.h"

#include "core/Busca.h"
#include "core/Configuracao.h"
#include "core/Operador.h"
#include "core/Sessao.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"
#include "stock/CodBarras.h"
#include "stock/ProdutosAdmitidos.h"
#include "stock/ProdutosLidos.h"

namespace {

constexpr int linhasPorPagina = 60;
constexpr int maiorTexto = 40;
constexpr int maiorCodAux = 15;

int limiteDeLinhas()
{
    // A setting of 0 or less means no limit.
    return std::max(0, ConfigInteira("DatabasePacketRecords"));
}

Sql clausulaDoLimite()
{
    return limiteDeLinhas() > 0 ? Sql("LIMIT $1", {limiteDeLinhas()}) : Sql();
}

// Up to six digits can be a product code; a longer number is left to the barcode and text
// searches.
bool pareceCodigo(const QString& texto)
{
    return texto.size() <= 6 && SoTemDigitos(texto);
}

Sql formataPesquisaRapida(const QString& texto, bool rapida)
{
    if (!rapida)
        return NomeComecandoCom("e.busca", texto);
    const Sql palavras = PalavrasProcuradas(texto).naColuna("e.busca");
    // Without words to look for the condition is "true", because the caller appends "OR" to it and
    // an empty piece would break the SQL.
    return palavras.vazio() ? "true" : palavras;
}

/// A condition on the barcode `s`. Found without its package, one switched off would sell a box for a unit's price.
Sql oferecidoNoCaixa()
{
    const bool noCaixa = SessaoAtual().modoExecucao == 2 && !SessaoAtual().naRetaguarda;
    return tConfig::EstEmbalagemPorItem() && noCaixa ? "s.emb_inativarcaixa <> '1'" : "true";
}

// Begins with "OR", so it must follow another condition. The ARRAY does not depend on `e`: it is
// worked out once, and the product can then be reached by its code's index.
Sql ouTemCodBarras(const QString& texto)
{
    return Sql("OR e.codigo = ANY (ARRAY(SELECT s.codigo FROM estcod s WHERE s.ean = $1 AND", {texto.toUpper()})
        + oferecidoNoCaixa() + "))";
}

QList<ChaveDeProduto> chavesDe(const Resultado& resultado)
{
    QList<ChaveDeProduto> chaves;
    chaves.reserve(resultado.tamanho());
    // Read by position: the query must give the code first and the barcode second.
    for (const Linha& linha : resultado)
        chaves << ChaveDeProduto{linha[0].inteiro(), linha[1].texto()};
    return chaves;
}

} // namespace

PesquisaDeProdutos::PesquisaDeProdutos(Banco& banco, const PedidoDeProduto& pedido)
    : consultaRapida(tConfig::AtivaPesqRapidaConsModular())
    , m_banco(banco)
    , m_pedido(pedido)
    , m_formato{.tabela = TabelaEmVigor(banco, pedido.tabelaPreco)}
{
    // The price columns of the tables are shown only while a table is in force.
    if (m_formato.tabela.codigo > 0)
        m_formato.precosPorTabela = TabelasPreco(banco);
}

void PesquisaDeProdutos::procura(const QString& texto)
{
    procura(est_CodBarrasRegistrado(m_banco, texto.trimmed().left(maiorTexto)), m_pedido.soCodigo);
}

void PesquisaDeProdutos::procuraSemTela(const QString& texto)
{
    // A short number is taken as a code here, so "12" does not list the names that begin with 12.
    procura(texto.trimmed().left(maiorTexto), m_pedido.soCodigo || pareceCodigo(texto.trimmed()));
}

void PesquisaDeProdutos::procura(const QString& texto, bool codigoExato)
{
    // Closed before the format changes, as the pages kept were read with the old one.
    fecha();
    m_formato.comEan = !codigoExato && ConfigLigada("Est_exibeEanConAux");
    m_formato.gradeCor = est_EtiquetaLida(m_banco, texto);
    Sql condicao = condicaoDosAcabados();
    // A label that names its product settles the search, whichever way the text would have been
    // read.
    if (m_formato.gradeCor.codigo > 0)
        condicao.e(Sql("e.codigo = $1", {m_formato.gradeCor.codigo}));
    else
        condicao.e(codigoExato ? condicaoDoCodigo(texto) : condicaoDoTexto(texto));
    // The request for a code holds for one search. It is cleared after the condition is built,
    // because `condicaoDoCodigo` still reads it.
    m_pedido.soCodigo = false;
    executa(condicao, texto.toUpper());
}

void PesquisaDeProdutos::procuraSimilares(const Linha& produto)
{
    const int grupo = produto["similar"].inteiro();
    if (grupo == 0)
        AbortaComMsg("Registro não tem produtos similares!");
    fecha();
    m_formato.comEan = ConfigLigada("Est_exibeEanConAux");
    // A label read earlier would otherwise narrow the balances of these products to its size and
    // colour.
    m_formato.gradeCor = {};
    executa(Sql("e.\"similar\" = $1", {grupo}), {});
}

Sql PesquisaDeProdutos::condicaoDosAcabados() const
{
    if (!tConfig::DavEmbalagemProdAcab())
        return {};
    // Without a maker chosen, products of type '04' are left out; with one, only that maker's are
    // listed.
    return fabricanteDeAcabados == 0 ? Sql("e.tipo <> '04'")
                                     : Sql("e.tipo = '04' AND e.fabric = $1", {fabricanteDeAcabados});
}

Sql PesquisaDeProdutos::condicaoDoFiltro() const
{
    using enum FiltroDeProdutos::Tipo;
    Sql condicao;
    const FiltroDeProdutos& filtro = MemoriaDaPesquisaAtual().filtro;
    if (!filtro.ativo())
        return condicao;
    // The maker and the balance add to whichever kind of filter is chosen, and the conditions must
    // all hold.
    if (filtro.fabricante > 0)
        condicao.e(Sql("e.fabric = $1", {filtro.fabricante}));
    if (filtro.saldoPositivo)
        condicao.e("(SELECT qtl + qtd > 0 FROM (" + SqlSaldosDoProduto({}) + ") q)");
    // Both ends are included, and the price compared is the registered `e.venda`, not the one in
    // force.
    if (filtro.tipo == FaixaDeValores)
        condicao.e(Sql("e.venda BETWEEN $1 AND $2", {filtro.valor1, filtro.valor2}));
    if (filtro.tipo == Subgrupo && filtro.codigo > 0)
        condicao.e(Sql("e.subgrupo = $1", {filtro.codigo}));
    if (filtro.tipo == Grupo && filtro.codigo > 0)
        condicao.e(Sql("e.subgrupo IN (SELECT codigo FROM subgrupo WHERE grupo = $1)", {filtro.codigo}));
    return condicao;
}

Sql PesquisaDeProdutos::condicaoDoCodigo(const QString& texto) const
{
    const CodificacaoItem codificacao = est_CodificacaoItem();
    const bool simplificado = tConfig::BarRestLancamentoSimplificado() && codificacao != CodificacaoItem::Barras;
    // Simplified entry lets a barcode through even when a code was asked for, unless items are
    // identified by code alone, which rules barcodes out in both cases.
    const bool soCodigo = (m_pedido.soCodigo && !simplificado) || codificacao == CodificacaoItem::Codigo;
    const Sql peloCodigo("e.codigo = $1", {StrToInt2(texto)});
    return soCodigo ? peloCodigo : peloCodigo + ouTemCodBarras(texto);
}

Sql PesquisaDeProdutos::condicaoDoTexto(const QString& texto) const
{
    // The makers are found first: told their codes, the server can take every alternative from an index.
    QList<int> fabricantes;
    for (const Linha& pessoa : m_banco.AbreSQL("SELECT codigo FROM cliente WHERE" + NomeComecandoCom("busca", texto)))
        fabricantes << pessoa[0].inteiro();

    Sql alternativas = formataPesquisaRapida(texto, consultaRapida);
    if (!fabricantes.isEmpty())
        alternativas += Sql("OR e.fabric = ANY ($1)", {fabricantes});
    // The filter is for looking around by name: what was scanned, or typed as a code, is found whatever it says.
    const Sql filtro = condicaoDoFiltro();
    // Applied before the alternatives below are joined, so it narrows the names and makers but not
    // the codes and barcodes.
    alternativas.e(filtro);
    if (tConfig::EstCodAux() && texto.size() <= maiorCodAux) {
        // A reference keeps its accents.
        const auto comeca = [&](const QString& coluna) {
            // `^@` tests for a beginning without wildcards, so a "%" in the text stands for
            // itself.
            return NomeComecandoCom(coluna, texto) + "OR" + Sql(coluna + " ^@ $1", {texto.toUpper()});
        };
        Sql referencia =
            comeca("upper(e.codaux1)") + "OR" + comeca("upper(e.codaux2)") + "OR" + comeca("upper(e.codaux3)");
        // A reference made of digits counts as a typed code and escapes the filter; one with
        // letters does not.
        alternativas += "OR" + (SoTemDigitos(texto) ? referencia : referencia.e(filtro));
    }
    if (pareceCodigo(texto) && est_CodificacaoItem() != CodificacaoItem::Barras)
        alternativas += Sql("OR e.codigo = $1", {StrToInt2(texto)});
    if (est_CodificacaoItem() == CodificacaoItem::Codigo)
        return alternativas;
    // Kept apart from `alternativas`, which is needed below without the barcode part. A product
    // found by name is listed under each barcode shown, but one found by barcode only under that
    // one.
    Sql condicao = alternativas + ouTemCodBarras(texto);
    // With a row for each barcode, a product found only by one of them is listed only under that one.
    return m_formato.comEan ? condicao.e(alternativas + Sql("OR s.ean = $1", {texto.toUpper()})) : condicao;
}

void PesquisaDeProdutos::executa(const Sql& condicao, const QString& eanProcurado)
{
    MemoriaDaPesquisaAtual().ultima = {};
    // Decides how many rows a product has. With barcodes shown there is one for each that does not
    // begin with "F"; with packages per item, the barcode searched for brings its own package;
    // otherwise nothing joins and the product stands alone. As this is the join's condition and
    // not the WHERE, a product without a matching barcode stays listed.
    Sql doCodBarras = m_formato.comEan   ? Sql("s.ean NOT ILIKE 'F%'")
        : tConfig::EstEmbalagemPorItem() ? Sql("s.ean = $1", {eanProcurado})
                                         : Sql("false");
    doCodBarras.e(oferecidoNoCaixa());

    // Stored without the limit, which is added when it runs, since sorting needs the keys beyond
    // it. The barcode at the end of the order settles ties between packages of the same factor.
    m_consultaDasChaves = "SELECT e.codigo, s.ean FROM" + SqlTabelaEstoqueFilial()
        + "e LEFT JOIN estcod s ON s.codigo = e.codigo AND" + doCodBarras
        + ProdutosAdmitidos(m_pedido).e(condicao).comoWhere()
        + "ORDER BY e.busca, e.codigo, s.fator NULLS FIRST, s.ean";
    m_chaves = chavesDe(m_banco.AbreSQL(m_consultaDasChaves + clausulaDoLimite()));
    m_aberta = true;
}

void PesquisaDeProdutos::ordenaPor(const QString& coluna)
{
    if (coluna.compare("obs_item", Qt::CaseInsensitive) == 0)
        AbortaComMsg("Não é possível ordenar pelo campo " + coluna.toUpper() + "!");
    // The same column again turns the order round; another column starts ascending.
    const Ordem ordem{coluna, m_ordem.coluna == coluna && !m_ordem.decrescente};

    // The limit applies after the new order, so the keys that it left out are needed too.
    const QList<ChaveDeProduto> todas = chavesDe(m_banco.AbreSQL(m_consultaDasChaves));
    // The first page is read for the type of the column, as texts are sorted without accents.
    const Resultado listados = pagina(0);
    const bool deTexto = listados.tipo(static_cast<int>(listados.colunas().indexOf(coluna))) == TipoColuna::Texto;
    // The keys come by name, accents ignored.
    const QString expressao = coluna.compare("nome", Qt::CaseInsensitive) == 0 ? "ordem"
        : deTexto ? "sem_acento(" + Identificador(coluna) + "::text)"
                  : Identificador(coluna);
    // Nulls count as the lowest values, first when ascending and last when descending. The final
    // "ordem" keeps equal values in name order.
    const Resultado lugares = m_banco.AbreSQL(
        "SELECT ordem FROM (" + SqlLinhasDeProduto(todas, m_formato)
        + Sql(") linhas ORDER BY " + expressao + (ordem.decrescente ? " DESC NULLS LAST" : " NULLS FIRST")) + ", ordem"
        + clausulaDoLimite());
    // Replaced after the queries have run, so the former list stands if one of them fails.
    m_chaves.clear();
    m_paginas.clear();
    // `ordem` counts from 1 and the list from 0.
    for (const Linha& lugar : lugares)
        m_chaves << todas[lugar[0].inteiro() - 1];
    m_ordem = ordem;
}

void PesquisaDeProdutos::fecha()
{
    m_aberta = false;
    m_chaves.clear();
    m_paginas.clear();
    m_ordem = {};
}

Linha PesquisaDeProdutos::linha(int indice) const
{
    return pagina(indice / linhasPorPagina)[indice % linhasPorPagina];
}

Resultado PesquisaDeProdutos::pagina(int numero) const
{
    // Read when first needed and then kept. The last page may be shorter: 130 keys leave 10 for
    // page 2.
    if (!m_paginas.contains(numero)) {
        const auto chaves = m_chaves.mid(numero * linhasPorPagina, linhasPorPagina);
        m_paginas.insert(numero, m_banco.AbreSQL(SqlLinhasDeProduto(chaves, m_formato) + "ORDER BY k.ordem"));
    }
    return m_paginas[numero];
}

int PesquisaDeProdutos::indiceDe(int produto) const
{
    // With several barcodes listed, this is the product's first line; -1 when it is not among the
    // keys.
    const auto chave = std::ranges::find(m_chaves, produto, &ChaveDeProduto::codigo);
    return chave == m_chaves.end() ? -1 : int(chave - m_chaves.begin());
}

QString PesquisaDeProdutos::titulo() const
{
    const tTabela& tabela = m_formato.tabela;
    // A table that changes no price by its `descAcresI` gets the plain title.
    return tabela.descAcresI == 0 ? "Acesso ao Estoque"
                                  : "Preço Tabelado :: " + ComZeros(2, tabela.codigo) + " | " + tabela.nome;
}

QString PesquisaDeProdutos::contagem() const
{
    if (tamanho() == 0)
        return {};
    // An empty list has returned already, so a limit of 0, which means none, is not mistaken for
    // one that was reached.
    return QString(tamanho() == limiteDeLinhas() ? " Listado primeiros %1 Registro(s)." : " %1 Registro(s).")
        .arg(tamanho());
}

Resultado FabricantesDeAcabados(Banco& banco)
{
    // With IN a maker comes once, however many such products it has.
    return banco.AbreSQL("SELECT codigo, nome FROM cliente "
                         "WHERE codigo IN (SELECT fabric FROM estoque WHERE tipo = '04') ORDER BY busca, codigo");
}
