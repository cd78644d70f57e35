/*
 * Fills an internal movement's lines from a package, a CSV, a data collector, another movement, a
 * purchase or a store's sales. The importers build their lines apart from the caller's movement,
 * have them named and priced, and write to the movement last, so an abort on the way leaves it as
 * it was. Writing goes through SubstituiItens, except in ImportarArq, which appends. A shipment
 * from another store takes three calls in order: CarregaRemessa reads it, ConfirmaRemessa checks
 * that it may be received and asks the operator, and ImportarWeb copies the lines without
 * repeating those checks.
 */
#include "movements/interna/ImportacaoMovInterna.h"

#include "core/Campos.h"
#include "core/Configuracao.h"
#include "core/FtpSuporte.h"
#include "core/Operador.h"
#include "movements/interna/InclusaoMovInterna.h"
#include "platform/Formatos.h"
#include "platform/Ini.h"
#include "platform/NumeroDigitado.h"
#include "stock/Coletor.h"
#include "stock/LinhasDeProduto.h"
#include "stock/Produtos.h"

namespace {

/// The most that can be typed as a price. More is a barcode in the wrong column.
constexpr Currency maiorPrecoImportado = 999'999'999.9999_rs;

/// An import that brings nothing must not clear the grid.
void exigeItens(const ItensMovInterna& itens)
{
    if (itens.isEmpty())
        AbortaComMsg("Nenhum item do arquivo foi importado.");
}

// Shared by the number reader and by the CSV's whole-unit check, so both refusals read the same.
// Being noreturn, it lets LeQuantidadeImportada dereference its value right after the test.
[[noreturn]] void recusaQuantidade(const QString& onde)
{
    AbortaComMsg("Quantidade inválida " + onde + " do arquivo.");
}

/// The sale price in force of one unit of each product; 0 for one that does not exist.
QHash<int, Currency> unitarioItemMovIntImportado(Banco& banco, const QList<int>& produtos)
{
    QList<ChaveDeProduto> chaves;
    for (const int produto : produtos)
        chaves << ChaveDeProduto{produto};
    QHash<int, Currency> precos;
    for (const Linha& linha : banco.AbreSQL("SELECT codigo, venda FROM (" + SqlLinhasDeProduto(chaves, {}) + ") p"))
        precos[linha["codigo"].inteiro()] = linha["venda"].valor();
    return precos;
}

// For lines that come from the database. The unknown codes that NomeiaItens answers are ignored
// here, whereas PreparaItensDeArquivo ends the import over them.
void prepara(Banco& banco, const TipoMovInterna& tipo, ItensMovInterna& itens)
{
    NomeiaItens(banco, itens);
    AplicaPrecoDeImportacao(banco, tipo, itens);
}

/// What that movement posted, as new lines of the logged user.
ItensMovInterna copiaDosItens(const MovInterna& origem)
{
    ItensMovInterna itens;
    // The sign is dropped, so a posted -3 is copied as 3. Only the fields named below are carried
    // over: the destination and the product's name stay at their defaults until the caller fills
    // them.
    for (const ItemMovInterna& item : UnidadesLancadas(origem)) {
        itens << ItemMovInterna{.codigo = item.codigo,
                                .quant = item.quant.abs(),
                                .unitario = item.unitario,
                                .grade = item.grade,
                                .cor = item.cor,
                                .lote = item.lote,
                                .local = item.local};
    }
    return itens;
}

// Both copying imports load their source through here before they touch the target, so a wrong
// number ends them with nothing changed.
MovInterna exigeMovimento(Banco& banco, int numero)
{
    const auto movimento = CarregaMovInterna(banco, numero);
    if (!movimento)
        AbortaComMsg("Registro não encontrado.");
    return *movimento;
}

// Unpacks the one text file that a package must hold into the temporary folder and opens it as an
// INI.
Ini abrePacote(const QString& arquivo)
{
    if (!QFileInfo::exists(arquivo))
        AbortaComMsg("Arquivo de exportação não encontrado.\nA solicitação será abortada.");
    const QString nome = "mov.txt";
    // Removed first because the check below only asks whether the file exists: one left by an
    // earlier import would otherwise pass for this package's content.
    deleteFile2(PastaTemp() + nome);
    if (!DescompactaArquivo(arquivo, {}, {nome}) || !QFileInfo::exists(PastaTemp() + nome))
        AbortaComMsg("A importação não poderá ser efetuada.\nO arquivo informado possui conteúdo inválido.");
    return Ini(PastaTemp() + nome);
}

ItensMovInterna itensDoPacote(const Ini& pacote)
{
    ItensMovInterna itens;
    // Sections are numbered from 1 and the first whose code reads as 0 ends the list, so the
    // numbering must have no gap: with ITEM_1, ITEM_2 and ITEM_4, only the first two are read.
    for (int n = 1;; ++n) {
        const QString secao = "ITEM_" + QString::number(n);
        const auto inteiro = [&](const char* chave) { return StrToInt2(pacote.le(secao, chave)); };
        const int codigo = inteiro("CODIGO");
        if (codigo == 0)
            return itens;
        // Completes the messages of both readers, as in "Quantidade inválida no item 3 do
        // arquivo."
        const QString onde = "no item " + QString::number(n);
        itens << ItemMovInterna{.codigo = codigo,
                                .quant = LeQuantidadeImportada(pacote.le(secao, "QUANT"), onde),
                                .unitario = LePrecoImportado(pacote.le(secao, "UNITARIO"), onde),
                                .grade = inteiro("GRADE"),
                                .cor = inteiro("COR"),
                                .lote = inteiro("LOTE")};
    }
}

// The query must bring `quant` and `unitario`. The code columns are looked for first, and one that
// the row does not have becomes 0.
ItensMovInterna itensDaConsulta(const Resultado& linhas)
{
    ItensMovInterna itens;
    for (const Linha& linha : linhas) {
        const auto codigo = [&](const char* coluna) { return linha.tem(coluna) ? linha[coluna].inteiro() : 0; };
        itens << ItemMovInterna{.codigo = codigo("codigo"),
                                .quant = linha["quant"].valor(),
                                .unitario = linha["unitario"].valor(),
                                .grade = codigo("grade"),
                                .cor = codigo("cor"),
                                .lote = codigo("lote")};
    }
    return itens;
}

} // namespace

void SubstituiItens(MovInterna& movimento, const ItensMovInterna& itens)
{
    // The list is copied before it is marked, so the caller's own list keeps its flags.
    // ImportaColetor passes an empty one to start from a cleared movement.
    movimento.itens = itens;
    for (ItemMovInterna& item : movimento.itens)
        item.importado = true;
    movimento.importado = true;
    movimento.pedido = 0;
    // A saved movement has closed its origin already.
    if (movimento.numero == 0)
        movimento.origem = 0;
}

void AplicaPrecoDeImportacao(Banco& banco, const TipoMovInterna& tipo, ItensMovInterna& itens)
{
    // Without this option the price that the source brought stays on the line.
    if (!tipo.importPrecoCadastro)
        return;
    const QHash<int, Currency> precos = unitarioItemMovIntImportado(banco, ProdutosDe(itens));
    // This overwrites whatever price the source gave, also with zero when the registry has no such
    // product.
    for (ItemMovInterna& item : itens)
        item.unitario = precos.value(item.codigo);
}

void PreparaItensDeArquivo(Banco& banco, const TipoMovInterna& tipo, ItensMovInterna& itens)
{
    // The lowest unknown code is the one reported, since a QSet has no fixed order: with 70 and 12
    // both missing, the message always names 12. The abort comes before any price is looked up.
    if (const QSet<int> desconhecidos = NomeiaItens(banco, itens); !desconhecidos.isEmpty()) {
        AbortaComMsg("A importação não poderá ser efetuada.\nNão há mercadoria registrada com o código '"
                     + QString::number(std::ranges::min(desconhecidos)) + "'.");
    }
    AplicaPrecoDeImportacao(banco, tipo, itens);
}

Currency LeQuantidadeImportada(const QString& texto, const QString& onde)
{
    const auto valor = QuantidadeDeArquivo(texto);
    if (!valor)
        recusaQuantidade(onde);
    return *valor;
}

Currency LePrecoImportado(const QString& texto, const QString& onde)
{
    // A blank price is accepted as zero, while a text that cannot be read leaves `valor` empty and
    // is refused. The limit itself still passes; only a greater value does not.
    const auto valor = texto.trimmed().isEmpty() ? Currency() : PrecoDeArquivo(texto);
    if (!valor || *valor > maiorPrecoImportado)
        AbortaComMsg("Valor unitário inválido " + onde + " do arquivo.");
    return *valor;
}

void ImportarArq(Banco& banco, MovInterna& movimento, const QString& arquivo)
{
    const Ini pacote = abrePacote(arquivo);
    // Reading, naming and pricing can all abort, so they work on a separate list and the movement
    // is first changed at the append below.
    ItensMovInterna itens = itensDoPacote(pacote);
    PreparaItensDeArquivo(banco, movimento.tipo, itens);
    // Only the new lines are marked. Those already in the movement keep their own flag, as they
    // stay in place beside the new ones.
    for (ItemMovInterna& item : itens)
        item.importado = true;
    movimento.itens += itens;
    movimento.importado = true;
    // The package's note replaces the one typed, unlike the lines, which are added.
    movimento.obs = pacote.le("GERAL", "OBS");
    // The store is taken only when the package gives a positive code and the movement's type has
    // `fil` set; otherwise the one already chosen stays.
    if (const int filial = StrToInt2(pacote.le("GERAL", "CODFIL")); filial > 0 && movimento.tipo.fil)
        movimento.filOp = filial;
}

RemessaEmTransito CarregaRemessa(Banco& banco, int numero)
{
    // The outer joins keep the row when the type or a store is not registered. In SQL, joining
    // text to NULL gives NULL, so a store that is not found has no name at all instead of a lone
    // dot, and ConfirmaRemessa leaves the origin out.
    const auto linha =
        banco.linha("SELECT m.*, t.nome AS movto, f.codigo || '.' || f.nome AS forigem, "
                    "  d.codigo || '.' || d.nome AS fdestino FROM movintc m "
                    "LEFT JOIN movint t ON t.codigo = m.movint LEFT JOIN filiais f ON f.codigo = m.codfil "
                    "LEFT JOIN filiais d ON d.codigo = m.filop WHERE m.codigo = $1",
                    {numero});
    if (!linha)
        AbortaComMsg("Registro não encontrado.");
    const auto texto = [&](const char* coluna) { return (*linha)[coluna].texto().trimmed(); };
    return {.numero = numero,
            .dtStatus = (*linha)["dtstatus"].dataHora(),
            .movto = texto("movto"),
            .obs = texto("obs"),
            .posicao = texto("posicao"),
            .filial = (*linha)["codfil"].inteiro(),
            .filOp = (*linha)["filop"].inteiro(),
            .nomeFilial = texto("forigem"),
            .nomeFilOp = texto("fdestino")};
}

bool ConfirmaRemessa(const RemessaEmTransito& remessa)
{
    const QString numero = QString::number(remessa.numero);
    // The position is the one read by CarregaRemessa, so the answer holds for that moment only.
    if (remessa.posicao != PosicaoMovInterna::emTransito) {
        AbortaComMsg("A operação está disponível somente para os movimentos em \"Trânsito\".\nPosição do Momento nº "
                     + numero + ":  \"" + TextoDoCodigo("movintc", "posicao", remessa.posicao) + "\".");
    }
    if (remessa.filial == CodFilialAtual())
        AbortaComMsg("Não é possível importar movimento de mesma filial.");
    // A shipment with no destination store, `filOp` 0, may be received by any store but its own;
    // one that names a store is only for that store.
    if (remessa.filOp > 0 && remessa.filOp != CodFilialAtual())
        AbortaComMsg("O Movimento nº " + numero + " está direcionado a \"" + remessa.nomeFilOp + "\".");
    return PerguntaSimNao("Confirma importação do Movimento nº " + numero + " ?\n\n   Processamento:  "
                          + FormataDataHora(remessa.dtStatus) + "\n   Movimento:  " + remessa.movto + "\n"
                          + (remessa.nomeFilial.isEmpty() ? QString() : "   Origem:  " + remessa.nomeFilial + "\n")
                          + "   Obs.:  " + remessa.obs);
}

void ImportarWeb(Banco& banco, MovInterna& movimento, int remessa)
{
    const MovInterna origem = exigeMovimento(banco, remessa);
    // The lines are meant to be the other side of the shipment, so a source with the same kind of
    // operation is refused.
    if (origem.tipo.movto == movimento.tipo.movto)
        AbortaComMsg("Não é possível efetuar a importação para movimentos cujo tipo de operação seja o mesmo.");
    ItensMovInterna itens = copiaDosItens(origem);
    // The other store's stock points mean nothing here.
    for (ItemMovInterna& item : itens)
        item.local = 0;
    // Prices follow the type of the receiving movement, not that of the shipment.
    prepara(banco, movimento.tipo, itens);
    SubstituiItens(movimento, itens);
    // Has to come after SubstituiItens, which clears the origin of a movement not yet saved. The
    // version kept with it is the one whose lines were copied, so a later change to the shipment
    // can be told.
    movimento.origem = remessa;
    movimento.versaoDaOrigem = origem.versao;
    // The sender becomes the other store of this movement, if its type has `fil` set.
    if (origem.filial > 0 && movimento.tipo.fil)
        movimento.filOp = origem.filial;
}

void PoeNosPontos(MovInterna& movimento, const PontosEscolhidos& pontos, qsizetype mantidas)
{
    // `mantidas` is the number of lines there before the import: after a package is appended to 3
    // lines, passing 3 changes the fourth onwards. With 0, every line is placed.
    for (qsizetype i = mantidas; i < movimento.itens.size(); ++i) {
        movimento.itens[i].local = pontos.local;
        movimento.itens[i].destino = pontos.destino;
    }
}

void ImportarMov(Banco& banco, MovInterna& movimento, int outro, const PontosEscolhidos& pontos)
{
    const MovInterna origem = exigeMovimento(banco, outro);
    ItensMovInterna itens = copiaDosItens(origem);
    const QMap<int, QString> existentes = PontosDeEstoque(banco, movimento.filial);
    for (ItemMovInterna& item : itens) {
        // The copied stock point is kept only if the source belongs to the same store and the
        // point still exists there. Otherwise the one chosen on the screen is used, as the same
        // number could mean another place elsewhere.
        if (origem.filial != movimento.filial || !existentes.contains(item.local))
            item.local = pontos.local;
        // The destination always comes from the screen, because copiaDosItens does not carry it.
        item.destino = pontos.destino;
    }
    // Must run before the sort, which needs the names that it fills in.
    prepara(banco, movimento.tipo, itens);
    OrdenaPorNome(itens);
    SubstituiItens(movimento, itens);
}

void ImportaCsv(Banco& banco, MovInterna& movimento, const QString& arquivo)
{
    // The heading is dropped, so index 0 is the file's second line; that is why messages number a
    // line as `i + 2`.
    const QStringList linhas = LeLinhas(arquivo).mid(1);
    const auto codigoDe = [&](qsizetype i) { return linhas[i].section(u';', 0, 0).trimmed(); };
    // One entry per line of the file, at the same index, which lets a single NomeiaItens call look
    // up all the products before any line is checked.
    ItensMovInterna lidos(linhas.size(), ItemMovInterna());
    for (qsizetype i = 0; i < linhas.size(); ++i)
        lidos[i].codigo = StrToInt2(codigoDe(i));
    const QSet<int> desconhecidos = NomeiaItens(banco, lidos);

    ItensMovInterna itens;
    QStringList naoEncontrados;
    for (qsizetype i = 0; i < linhas.size(); ++i) {
        const int linha = static_cast<int>(i) + 2;
        if (desconhecidos.contains(lidos[i].codigo)) {
            // A line with an empty code, such as a blank one at the end, is passed over in
            // silence. Other unknown codes are listed with their line number.
            if (!codigoDe(i).isEmpty())
                naoEncontrados << CodigoNaoEncontrado(codigoDe(i), linha);
            continue;
        }
        const QString onde = "na linha " + QString::number(linha);
        lidos[i].quant = LeQuantidadeImportada(linhas[i].section(u';', 1, 1), onde);
        // A unit without decimals takes whole quantities only: 2 passes, 2.5 ends the import. The
        // unit is known by now because NomeiaItens has filled it.
        if (est_CasasDecimaisUnidade(lidos[i].un) == 0 && lidos[i].quant != TruncToCurr(0, lidos[i].quant))
            recusaQuantidade(onde);
        lidos[i].unitario = LePrecoImportado(linhas[i].section(u';', 2, 2), onde);
        itens << lidos[i];
    }
    // Shown before the check for an empty result, so the operator learns which codes failed even
    // when no line was usable. The movement is still unchanged here.
    MostraNaoEncontrados(naoEncontrados);
    exigeItens(itens);
    AplicaPrecoDeImportacao(banco, movimento.tipo, itens);
    SubstituiItens(movimento, itens);
}

void ImportaColetor(Banco& banco, MovInterna& movimento, const QString& arquivo, const PontosEscolhidos& pontos)
{
    const QList<tEst_ItensColetor> coletados = est_ImportaArquivoColetor(banco, arquivo);
    if (coletados.isEmpty())
        return;
    // Items are entered one by one and any of them may abort, so they go into a copy that replaces
    // the movement only at the end. Clearing the copy first also keeps the old lines from mixing
    // with the collected ones.
    MovInterna novo = movimento;
    SubstituiItens(novo, {});
    const StatusEmCurso status("Importando dados do coletor...");
    IncluiColetados(coletados, [&](const tEst_ItensColetor& coletado) {
        const auto produto = ProdutoColetado(banco, coletado, PedidoDeProdutoDe(novo, coletado.codLido));
        // No product came of this reading; false tells IncluiColetados that it was not entered.
        if (!produto)
            return false;
        // The price is settled here, by the same type option that AplicaPrecoDeImportacao obeys,
        // so no later pass is needed.
        IncluiItemMovInterna(
            banco, novo,
            {.produto = *produto,
             .quant = coletado.quant,
             .unitario = novo.tipo.importPrecoCadastro ? produto->venda : PrecoProposto(banco, novo, *produto),
             .local = pontos.local,
             .destino = pontos.destino,
             .importada = true});
        return true;
    });
    // If every item was turned down, this aborts before the assignment and the old lines survive.
    exigeItens(novo.itens);
    movimento = novo;
}

// The text goes as a bound parameter, never as part of the SQL, and ILIKE ignores case.
Sql ComprasComReferencia(const QString& texto)
{
    return {"compra.posicao = 'F' AND compra.refcia ILIKE $1", {Contendo(texto)}};
}

// Packages become stock units: 2 boxes of 12 at 60.00 give 24 units at 5.00. The ledger's split by
// size, colour and lot is used only when it adds up to the purchased quantity. For 10 units,
// entries of 4 and 6 give two lines, but 4 and 5 give a single line of 10 without sizes or lots.
void ImportaItensDaCompra(Banco& banco, MovInterna& movimento, int compra)
{
    const StatusEmCurso status("Aguarde...");
    // The ledger knows in which sizes and lots the goods came in.
    ItensMovInterna itens = itensDaConsulta(banco.AbreSQL(
        R"(
        WITH item AS (
            SELECT codprod, round(sum(quant * f), 4) AS quant, round(max(unitario / f), 4) AS unitario, min(seq) AS seq
            FROM icompra, fator_da_embalagem(fator) f WHERE codigo = $1 GROUP BY codprod
        ), parte AS (
            SELECT r.codigo, CASE WHEN $3 THEN r.grade END AS grade, CASE WHEN $3 THEN r.cor END AS cor,
                   CASE WHEN $4 AND e.lote = '1' THEN r.lote END AS lote, sum(r.quant) AS quant
            FROM razaloja r JOIN estoque e ON e.codigo = r.codigo
            WHERE r.movto = 'CO' AND r.info = $2 GROUP BY 1, 2, 3, 4
        )
        SELECT i.codprod AS codigo, coalesce(p.quant, i.quant) AS quant, i.unitario, p.grade, p.cor, p.lote
        FROM item i
        LEFT JOIN parte p ON p.codigo = i.codprod
                         AND i.quant = (SELECT sum(quant) FROM parte WHERE codigo = i.codprod)
        ORDER BY i.seq, i.codprod, p.grade, p.cor, p.lote)",
        {compra, QString::number(compra), tConfig::EstGradeCor(), tConfig::EstLote()}));
    // The price charged replaces the query's, which remains for a product missing from this table.
    // It is set before `prepara`, so that the registry's price still wins when the type asks for
    // it.
    const QHash<int, Currency> cobrados = PrecosDaCompra(banco, compra);
    for (ItemMovInterna& item : itens)
        item.unitario = cobrados.value(item.codigo, item.unitario);
    prepara(banco, movimento.tipo, itens);
    SubstituiItens(movimento, itens);
}

// Sales lower the ledger, so the sum is negated: -5 sold and 2 returned leave 3, and a product
// whose net is zero or less is left out. Comparing with the day after `fim` takes in the whole
// last day, whatever the hour. Where the cost is zero or missing, the sale price stands in.
void ImportaItensVendidos(Banco& banco, MovInterna& movimento, const VendasDaFilial& vendas)
{
    ItensMovInterna itens = itensDaConsulta(banco.AbreSQL(
        Sql(R"(SELECT s.*, coalesce(nullif(e.custo, 0), e.venda) AS unitario
               FROM (SELECT r.codigo, CASE WHEN $4 THEN r.grade END AS grade, CASE WHEN $4 THEN r.cor END AS cor, r.lote,
                            -sum(r.quant) AS quant
                     FROM venda v JOIN razaloja r ON r.processo = v.codigo::text
                     WHERE r.codfil = $1 AND r.movto LIKE 'VE%' AND r.info <> 'RET' AND v.cancelado IS NULL
                       AND v.data >= $2::date AND v.data < $3::date + 1
                     GROUP BY 1, 2, 3, 4) s JOIN)",
            {vendas.filial, vendas.inicio, vendas.fim, tConfig::EstGradeCor()})
        + SqlTabelaEstoqueFilial()
        + "e ON e.codigo = s.codigo WHERE s.quant > 0 ORDER BY e.busca, s.codigo, s.grade, s.cor, s.lote"));
    // Only names are filled in, not prices, so the cost stays even when the type asks for the
    // registry's price.
    NomeiaItens(banco, itens);
    SubstituiItens(movimento, itens);
}
