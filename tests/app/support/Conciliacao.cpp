/*
 * Checks, after a simulated run, that the records of the same sales agree: each till's local
 * tables, the central database, the simulated card network and the simulated SEFAZ. ConciliaLoja
 * compares totals, first till by till and then for the whole shop. ConciliaVendaAVenda goes
 * through each sale of each till and gathers in a Vendido what can only be compared once all tills
 * are added up. Sales that only the office cancelled are first marked as cancelled in the till's
 * tables, so that the comparisons after that see them as the central database does. Differences
 * are reported by expectations that do not stop the run, so one pass can show several.
 */
#include "app/support/Conciliacao.h"

#include "core/Configuracao.h"
#include "core/IniPDV.h"
#include "fiscal_devices/recibos/ComprovanteOuRelatorio.h"
#include "simulators/card_manager/RedeDeCartoes.h"
#include "support/ProdutosDaLoja.h"
#include "support/Teste.h"

#include <QDirIterator>
#include <QRegularExpression>

using ProdutosDaLoja::servico;
using testing::IsEmpty;
using testing::UnorderedElementsAreArray;

namespace {

// Only the first column is read. Queries that compare several facts therefore join them into one
// text, such as number and amount, and a wrong amount then shows up as a missing and an extra
// element.
QStringList coluna(Banco& banco, const Sql& consulta)
{
    QStringList textos;
    for (const Linha& linha : banco.AbreSQL(consulta))
        textos << linha[0].texto();
    return textos;
}

// A sale stands when it has movements and all of them are "VE" with a kind other than "NN"; one
// "VE-" line is enough to undo it. The test for emptiness is needed because all_of is true for no
// lines at all.
bool vale(BaseOffLine& base, int venda)
{
    const auto linhas = base.movpdv.onde(&MovpdvDbf::codigo, venda);
    return !linhas.empty() && std::ranges::all_of(linhas, [](const MovpdvDbf& linha) {
        return linha.movto == "VE" && linha.especie != "NN";
    });
}

// Takes the number from the last movement, which presumes that a base holds the movements of a
// single till. Without movements it is whatever a new MovpdvDbf holds.
int numeroDoCaixa(BaseOffLine& base)
{
    return base.movpdv.ultima().value_or(MovpdvDbf()).ncaixa;
}

/// Its till never learns of it, and goes on counting the cash.
void cancelaComoOEscritorio(BaseOffLine& base, const FeitoNoEscritorio& escritorio)
{
    // Sales are known here by the number their till gave them, which another till may have used
    // too, hence the test of the till. Once its lines read "VE-", vale() refuses the sale and the
    // later checks expect nothing of it.
    for (const auto& [caixa, venda] : escritorio.canceladas) {
        if (caixa == numeroDoCaixa(base))
            base.movpdv.alteraOnde(&MovpdvDbf::codigo, venda, [](MovpdvDbf& linha) { linha.movto = "VE-"; });
    }
}

// Within each period the "FE" lines must equal the sum of the other cash lines: movements of 100,
// 50 and -30 ask for a count of 120. Only periods that have a count are compared, so one still
// open does not fail.
void conciliaDinheiro(BaseOffLine& base)
{
    std::map<int, Currency> contado;
    std::map<int, Currency> movimentado;
    for (const MovpdvDbf& linha : base.movpdv.todas()) {
        // Only sales can be undone in this sense. Other movements, such as "RE", count whatever
        // vale() would say of their number.
        const bool deVendaDesfeita = linha.movto.startsWith("VE") && !vale(base, linha.codigo);
        if ((linha.especie == "DN" || linha.especie == "TR") && !deVendaDesfeita)
            (linha.movto == "FE" ? contado : movimentado)[linha.controle] += linha.valor;
    }
    for (const auto& [controle, valor] : contado)
        EXPECT_EQ(valor, movimentado[controle]) << "the cash counted in period " << controle;
}

void conciliaVendas(Banco& banco, BaseOffLine& base, int caixa)
{
    QStringList vendas;
    for (const VendaDbf& venda : base.venda.todas()) {
        if (vale(base, venda.codigo))
            vendas << QString("%1: %2").arg(venda.codigo).arg(venda.valor.texto());
    }
    // The till's number for a sale is codoff in the central database, whose own number is
    // processo. The grouping folds several payments into one row, and the HAVING drops a sale
    // whose payments do not add up to its value, so that it is then missed in the comparison.
    EXPECT_THAT(coluna(banco,
                       {R"(SELECT m.codoff || ': ' || v.valor FROM venda v
                                  JOIN movpdv m ON m.processo = v.codigo AND m.movto = 'VE' AND m.ncaixa = $1
                                  WHERE v.cancelado IS NULL GROUP BY v.codigo, m.codoff HAVING sum(m.valor) = v.valor)",
                        {caixa}}),
                UnorderedElementsAreArray(vendas))
        << "the standing sales";
    // Counts cancelled and non-sale movements as well, so a line exported twice or not at all is
    // noticed even where the list of sales would still match.
    EXPECT_EQ(banco.escalar("SELECT count(*) FROM movpdv WHERE ncaixa = $1", {caixa}).inteiro(),
              int(base.movpdv.todas().size()));
}

void conciliaCartoes(Banco& banco, BaseOffLine& base, int caixa, const RedeDeCartoes& rede)
{
    Currency pago;
    Currency comAdministradora;
    for (const MovpdvDbf& linha : base.movpdv.todas()) {
        // Cheques go through the card network only when TEFCHQ is on; otherwise they must not be
        // expected in its totals.
        const bool aprovada = linha.especie == "CT" || (linha.especie == "CH" && IniPDVLigada("TEFCHQ"));
        // Receipts ("RE") count as they are, while a sale has to stand.
        if (!aprovada || !(linha.movto == "RE" || vale(base, linha.codigo)))
            continue;
        pago += linha.valor;
        for (const RecCtDbf& cartao : base.rec_ct.onde(&RecCtDbf::codigo, linha.codigo))
            comAdministradora += cartao.valor;
    }
    EXPECT_EQ(rede.total(SituacaoCartao::Confirmada), pago) << "what the cards were charged";
    // An approval has to end up confirmed or undone. One left in between would be money that
    // neither side can account for.
    EXPECT_EQ(rede.total(SituacaoCartao::Aprovada), 0) << "approvals left pending";
    // EXISTS instead of a join keeps a receivable from being added once for each payment line of
    // its sale. Sales are found by nvenda and receipts by codop_dopaf.
    EXPECT_EQ(banco
                  .escalar(R"(SELECT sum(valor) FROM icartao c WHERE posicao = 'F' AND EXISTS (
                                   SELECT 1 FROM movpdv m WHERE m.ncaixa = $1 AND (m.movto, m.processo) IN (('VE', c.nvenda), ('RE', c.codop_dopaf))))",
                           {caixa})
                  .valor(),
              comAdministradora)
        << "the card receivables";
}

// Three lists must hold the same notes, each written as series/number: amount. These are the notes
// not cancelled at the SEFAZ, the standing sales with a note number and the entries of the exit
// book.
void conciliaNotas(Banco& banco, const SefazDeTeste& sefaz)
{
    static const QRegularExpression total("<vNF>([0-9.]+)</vNF>");
    QStringList validas;
    for (const NotaNaSefaz& nota : sefaz.notas()) {
        if (!nota.cancelada)
            validas << QString("%1/%2: %3").arg(nota.serie).arg(nota.numero).arg(total.match(nota.xml).captured(1));
    }
    // A sale that includes the service product has a note for less than its value, so the sum of
    // basenfce takes its place: a sale of 100 whose items have 70 and 0 there is listed with
    // 70.00.
    EXPECT_THAT(
        coluna(
            banco,
            {R"(SELECT nfce_ser || '/' || nfce_num || ': ' || round(CASE WHEN comservico THEN mercadorias ELSE valor END, 2)
                   FROM venda, LATERAL (SELECT sum(basenfce) AS mercadorias, bool_or(codprod = $1) AS comservico
                                        FROM vendai WHERE nvenda = codigo) itens
                   WHERE cancelado IS NULL AND nfce_num > 0)",
             {servico}}),
        UnorderedElementsAreArray(validas))
        << "the sales with a note";
    // The cast of the series drops leading zeros, which would otherwise make equal notes differ as
    // text.
    EXPECT_THAT(
        coluna(
            banco,
            "SELECT serie::int || '/' || numero || ': ' || round(vcontabil, 2) FROM fc_regs WHERE especie = '65' AND posicao = 'F'"),
        UnorderedElementsAreArray(validas))
        << "the exit book";
    // Cancelled sales are included on purpose of the query's lack of a filter: a number stays used
    // even after its sale is undone.
    EXPECT_THAT(
        coluna(banco, "SELECT nfce_num FROM venda WHERE nfce_num > 0 GROUP BY nfce_ser, nfce_num HAVING count(*) > 1"),
        IsEmpty())
        << "numbers used for two sales";
}

/// The shop must keep each note that came into force for years, wherever it was learned of.
void conciliaXmls(const SefazDeTeste& sefaz)
{
    QStringList guardados;
    // Searches the whole temporary tree and keeps bare file names, so it does not matter which
    // folder holds the XML.
    for (QDirIterator arquivos(QDir::tempPath(), {"*-nfce.xml"}, QDir::Files, QDirIterator::Subdirectories);
         arquivos.hasNext();)
        guardados << QFileInfo(arquivos.next()).fileName();
    // Cancelled notes are asked for too, since they were in force before.
    for (const NotaNaSefaz& nota : sefaz.notas())
        EXPECT_TRUE(guardados.contains(nota.chave + "-nfce.xml")) << "no XML of the note " << nota.numero;
}

void conciliaCupons(Banco& banco)
{
    // The IN counts a sale once even if fc_ecfops has several rows for it.
    EXPECT_EQ(
        banco
            .escalar(
                "SELECT sum(valor) FROM venda WHERE cancelado IS NULL AND codigo IN (SELECT codvnd FROM fc_ecfops)")
            .valor(),
        banco.escalar("SELECT sum(vcontabil) FROM fc_regs WHERE especie = '2D' AND posicao = 'F'").valor())
        << "the printer's own totals, as booked";
}

void conciliaEstoque(Banco& banco)
{
    // Balances enter with a plus and ledger entries with a minus, so each product, lot, grade and
    // colour must sum to zero: 7 + 3 in stock against entries of 15 and -5. UNION ALL is
    // essential, as UNION would merge equal entries. Grouping also reveals a ledger with no
    // balance row. Types 07, 08 and 09 are left out of the ledger side only, so their balances
    // must be zero.
    EXPECT_THAT(coluna(banco, R"(
        SELECT codprod FROM (SELECT codprod, lote, grade, cor, qtl + qtd AS quant FROM estqt WHERE codprod > 0
                             UNION ALL
                             SELECT r.codigo, r.lote, r.grade, r.cor, -r.quant FROM razaloja r JOIN estoque e USING (codigo)
                             WHERE e.tipo NOT IN ('07', '08', '09')) saldos
        GROUP BY codprod, lote, grade, cor HAVING sum(quant) <> 0)"),
                IsEmpty())
        << "balances that differ from their ledger";
}

Currency pagoEm(const std::vector<MovpdvDbf>& linhas, const QStringList& especies)
{
    Currency soma;
    for (const MovpdvDbf& linha : linhas)
        soma += especies.contains(linha.especie) ? linha.valor : 0;
    return soma;
}

/// The sum of the amounts that follow that pattern in the note.
Currency naNota(const NotaNaSefaz& nota, const QString& antes)
{
    Currency soma;
    // The pattern must end right before the amount and have no capture groups of its own, as
    // groups 1 and 2 are taken for reais and cents. Joined as digits, 12 and 50 become 1250 with
    // two decimals, with no floating point involved. An amount without exactly two decimals is
    // passed over.
    for (const auto& achado : QRegularExpression(antes + R"((\d+)\.(\d\d)<)").globalMatch(nota.xml))
        soma += Currency::deInteiro((achado.captured(1) + achado.captured(2)).toLongLong(), 2);
    return soma;
}

void conciliaPagamentosDaNota(const NotaNaSefaz& nota, const std::vector<MovpdvDbf>& linhas, bool comServico)
{
    const Currency troco = naNota(nota, "<vTroco>");
    // The note states what was handed over, so change comes off first: 50 paid with 10 of change
    // is a note of 40.
    EXPECT_EQ(naNota(nota, "<vPag>") - troco, naNota(nota, "<vNF>"));
    // With services the note covers only part of the sale, and its payments cannot be matched to
    // the till's kind by kind.
    if (comServico)
        return;
    EXPECT_EQ(naNota(nota, "<tPag>01</tPag><vPag>") - troco, pagoEm(linhas, {"DN", "TR", "TC"}));
    EXPECT_EQ(naNota(nota, "<tPag>02</tPag><vPag>"), pagoEm(linhas, {"CH"}));
    EXPECT_EQ(naNota(nota, "<tPag>05</tPag><vPag>"), pagoEm(linhas, {"CR"}));
    // These entries have a description between the code and the amount, which keeps them out of
    // the patterns above. The three kinds are compared as one sum, so a swap among them would not
    // show.
    EXPECT_EQ(naNota(nota, "</xPag><vPag>"), pagoEm(linhas, {"CT", "TK", "CC"}));
}

void conciliaParcelas(Banco& banco, BaseOffLine& base, int venda)
{
    // Each query given must end with the column that holds the central sale number, as the IN is
    // appended to it. LIKE 'VE%' also finds cancelled sales, which must be checked for leftovers.
    const auto central = [&](const char* consulta) {
        return banco
            .escalar(Sql(consulta)
                     + Sql("IN (SELECT processo FROM movpdv WHERE movto LIKE 'VE%' AND codoff = $1 AND ncaixa = $2)",
                           {venda, numeroDoCaixa(base)}))
            .valor();
    };
    const bool valida = vale(base, venda);
    Currency parcelado;
    // A cancelled sale is expected to have no live instalments in the central database, whatever
    // its till still lists.
    for (const ReceberDbf& parcela : base.receber.onde(&ReceberDbf::codigo, venda))
        parcelado += valida ? parcela.valor : 0;
    EXPECT_EQ(central("SELECT sum(valor) FROM receber WHERE posicao <> 'CA' AND docto NOT LIKE 'CT%' "
                      "AND coalesce(fprocesso, '') <> 'F' AND processo"),
              parcelado);
    if (valida) {
        // With Ecf_DadosCheque on, cheques become instalments too: 60 in "CC" and 40 in "CH" ask
        // for 100 with it and 60 without it.
        const QStringList especies = ConfigLigada("Ecf_DadosCheque") ? QStringList{"CC", "CH"} : QStringList{"CC"};
        EXPECT_EQ(parcelado, pagoEm(base.movpdv.onde(&MovpdvDbf::codigo, venda), especies));
    }
    // Goods returned cannot be worth more than the sale, nor anything if it was cancelled. The
    // sale must exist in the till's table, as the result of the lookup is used unchecked.
    EXPECT_LE(central("SELECT sum(valor) FROM devoluc WHERE posicao = 'F' AND nvenda"),
              valida ? base.venda.localiza(&VendaDbf::codigo, venda)->valor : 0);
}

void conciliaCreditos(Banco& banco)
{
    EXPECT_EQ(banco.escalar("SELECT sum(valor) FROM creditopg WHERE posicao = 'F'").valor(),
              banco.escalar("SELECT sum(valor) FROM movpdv WHERE especie = 'CR' AND movto IN ('VE', 'RE')").valor())
        << "store credit spent";
    // What is gone from a credit must equal its uses: 100 with a valorab of 30 needs uses of 70.
    // Without the coalesce, a credit with no uses would compare with NULL and never be listed.
    EXPECT_THAT(coluna(banco, R"(SELECT codigo FROM credito c WHERE posicao <> 'CA' AND valor - valorab <>
        (SELECT coalesce(sum(valor), 0) FROM creditopg WHERE codigo = c.codigo AND posicao = 'F'))"),
                IsEmpty())
        << "store credit left";
    // Refunds leave the till as negative movements, hence the change of sign.
    EXPECT_EQ(banco.escalar("SELECT sum(dinheiro + credito) FROM devoluc").valor(),
              banco.escalar("SELECT -sum(valor) FROM movpdv WHERE movto = 'DV' AND especie <> 'NN'").valor())
        << "refunds";
}

void conciliaRecebimentos(Banco& banco)
{
    EXPECT_EQ(
        banco.escalar("SELECT sum(valor + descacres + transferido) FROM recebido WHERE dtquitado IS NOT NULL").valor(),
        banco.escalar("SELECT sum(valor) FROM movpdv WHERE movto = 'RE'").valor())
        << "instalments received";
}

/// Those that standing sales have sold, which may be two made off-line.
void conciliaDavs(Banco& banco, const std::map<int, int>& vendidos)
{
    QStringList davs;
    int repetidas = 0;
    // A DAV sold three times is listed once and adds two to the repeated sales, which the central
    // database must have marked with davvendido.
    for (const auto& [dav, vezes] : vendidos) {
        davs << QString::number(dav);
        repetidas += vezes - 1;
    }
    EXPECT_THAT(coluna(banco,
                       "SELECT d.codigo FROM davpre d LEFT JOIN venda v ON v.codigo = d.nvenda "
                       "WHERE d.posicao = 'F' AND v.cancelado IS NULL"),
                UnorderedElementsAreArray(davs))
        << "the DAVs sold";
    EXPECT_EQ(banco.escalar("SELECT count(*) FROM venda WHERE davvendido = '1' AND cancelado IS NULL").inteiro(),
              repetidas)
        << "the sales of a DAV already sold";
}

/// A cancelled sale leaves nothing behind, and what is paid of a debt is what was received for it.
void conciliaDividas(Banco& banco)
{
    // Sale and cancellation entries in the stock ledger must offset each other. With no entries
    // the sum is NULL, which does not list the sale.
    EXPECT_THAT(coluna(banco, R"(
        SELECT codigo FROM venda v WHERE cancelado IS NOT NULL AND (
            EXISTS (SELECT FROM receber r WHERE r.processo = v.codigo AND titulo_de_venda(r) AND r.posicao <> 'CA')
            OR EXISTS (SELECT FROM icartao WHERE nvenda = v.codigo AND posicao <> 'C')
            OR EXISTS (SELECT FROM creditopg WHERE operacao = v.codigo::text AND posicao = 'F')
            OR (SELECT sum(quant) FROM razaloja WHERE processo = v.codigo::text AND movto IN ('VE', 'VE-')) <> 0))"),
                IsEmpty())
        << "cancelled sales that left something";
    // Card receivables are made up of their card transactions; for the others, the part no longer
    // open must equal what was received. Here descacres is left out, though it counts in the money
    // that conciliaRecebimentos compares.
    EXPECT_THAT(coluna(banco, R"(
        SELECT codigo FROM receber r WHERE posicao <> 'CA' AND CASE especie_do_titulo(r)
            WHEN 'CT' THEN valor <> (SELECT sum(valor) FROM icartao WHERE codreceber = r.codigo AND posicao <> 'C')
            ELSE valor - valorab <> (SELECT coalesce(sum(valor + transferido), 0) FROM recebido
                                     WHERE codigo = r.codigo AND dtquitado IS NOT NULL) END)"),
                IsEmpty())
        << "receivables that differ from what makes them up";
}

/// With automatic production, each sale makes what it sells of the goods that are made here.
void conciliaProducao(Banco& banco)
{
    if (ConfigLigada("Ecf_ProdAuto")) {
        // Quantities are summed by product within a sale, so lines of 3 and 2 need a net
        // production of 5. The coalesce makes a sale with no production at all count as 0 and be
        // listed.
        EXPECT_THAT(coluna(banco, R"(
            SELECT v.codigo FROM venda v JOIN vendai i ON i.nvenda = v.codigo
            WHERE v.cancelado IS NULL AND i.codprod IN (SELECT codigo FROM prodcad)
            GROUP BY v.codigo, i.codprod
            HAVING sum(i.quant) <> (SELECT coalesce(sum(r.quant), 0) FROM razaloja r
                                    WHERE r.codigo = i.codprod AND r.movto IN ('PS', 'PS-') AND r.processo = v.produc::text))"),
                    IsEmpty());
    }
}

/// What all sales add up to.
struct Vendido {
    // Quantities by product, to which the stock ledger is later applied with the opposite sign.
    std::map<int, Currency> produtos;
    std::map<int, int> davs; ///< How often each was sold.
    // Sales with a delivery, not delivery rows.
    int entregas = 0;
};

void conciliaVendaAVenda(Banco& banco, BaseOffLine& base, const QList<NotaNaSefaz>& notas,
                         const FeitoNoEscritorio& escritorio, Vendido& vendido)
{
    for (const VendaDbf& venda : base.venda.todas()) {
        SCOPED_TRACE(testing::Message() << "sale " << venda.codigo);
        // Comes before the test below because cancelled sales also have to be checked for
        // instalments and returns.
        conciliaParcelas(banco, base, venda.codigo);
        if (!vale(base, venda.codigo))
            continue;
        Currency subtotal;
        Currency servicos;
        for (const ItemDbf& item : ItensValidos(base.itens.onde(&ItemDbf::nvenda, venda.codigo))) {
            subtotal += item.subtotal;
            servicos += item.codigo == servico ? item.subtotal : 0;
            vendido.produtos[item.codigo] += item.quant;
        }
        // The adjustment carries its own sign: items of 50 with -5 make a sale of 45.
        EXPECT_EQ(subtotal + venda.descacres, venda.valor);
        // Items replaced by the office changed the central sale but not the till's. The
        // differences are added as they stand, so goods taken out have to come with a minus for
        // the stock comparison to close.
        if (const auto troca = escritorio.trocas.find({numeroDoCaixa(base), venda.codigo});
            troca != escritorio.trocas.end()) {
            for (const auto& [produto, quant] : troca->second)
                vendido.produtos[produto] += quant;
        }
        for (const int dav : venda.davpres)
            ++vendido.davs[dav];
        vendido.entregas += base.entrega.existe(&EntregaDbf::nvenda, venda.codigo);

        const std::vector<MovpdvDbf> linhas = base.movpdv.onde(&MovpdvDbf::codigo, venda.codigo);
        const bool caixaDecide = LerConfig("EcfTipoEmissaoFiscal") == "0";
        const auto nota = std::ranges::find_if(notas, [&](const NotaNaSefaz& outra) {
            return outra.serie == venda.nfce_ser && outra.numero == venda.nfce_num;
        });
        // Without a note, the sale needs another excuse: the setting that leaves the choice to the
        // till, a coupon number on its first movement, or nothing but services. Taking the first
        // movement is possible because vale() has refused sales without any.
        if (nota != notas.end())
            conciliaPagamentosDaNota(*nota, linhas, servicos > 0);
        else
            EXPECT_TRUE(caixaDecide || linhas.front().ecfcod != 0 || servicos == subtotal)
                << "a sale with no fiscal document";
    }
}

} // namespace

void ConciliaLoja(Banco& banco, const QStringList& pastas, const SefazDeTeste& sefaz,
                  const FeitoNoEscritorio& escritorio)
{
    // Each folder name must end with a slash, as the subfolders are appended directly.
    for (const QString& pasta : pastas) {
        SCOPED_TRACE(pasta.toStdString());
        BaseOffLine base(pasta + "off/");
        const int caixa = numeroDoCaixa(base);
        // Anything still waiting to be sent would make the central database differ for no fault of
        // its own, so this is the first thing to look at when the rest fails.
        EXPECT_THAT(base.processosPendentes(), IsEmpty());
        // Must precede the office's cancellations: the till counted that cash as received, and
        // removing those sales first would leave the count too high.
        conciliaDinheiro(base);
        cancelaComoOEscritorio(base, escritorio);
        conciliaVendas(banco, base, caixa);
        conciliaCartoes(banco, base, caixa, RedeDeCartoes(pasta + "simuladores/cartoes/"));
    }
    // From here on the central tables are compared for all tills together, so once is enough.
    conciliaNotas(banco, sefaz);
    conciliaXmls(sefaz);
    // The coupon of a sale that only the office cancelled stands in the printer.
    if (escritorio.canceladas.empty())
        conciliaCupons(banco);
    conciliaEstoque(banco);
}

void ConciliaVendaAVenda(Banco& banco, const QStringList& pastas, const SefazDeTeste& sefaz,
                         const FeitoNoEscritorio& escritorio)
{
    // Shared by all tills, since a DAV may be sold at two of them and the stock ledger is read
    // without regard to the till.
    Vendido vendido;
    for (const QString& pasta : pastas) {
        SCOPED_TRACE(pasta.toStdString());
        BaseOffLine base(pasta + "off/");
        cancelaComoOEscritorio(base, escritorio);
        conciliaVendaAVenda(banco, base, sefaz.notas(), escritorio, vendido);
    }
    // Sales are negative in the ledger: entries of -6 and 1 are 5 gone, which cancels 5 sold. A
    // product that left the stock without being sold gets its own entry here and so fails below.
    for (const Linha& saida :
         banco.AbreSQL("SELECT codigo, -sum(quant) FROM razaloja WHERE movto IN ('VE', 'VE-') GROUP BY 1"))
        vendido.produtos[saida[0].inteiro()] -= saida[1].valor();
    EXPECT_THAT(vendido.produtos, testing::Each(testing::Pair(testing::_, 0)))
        << "goods sold less goods that left the stock";
    EXPECT_EQ(
        banco.escalar("SELECT count(*) FROM venda_ent JOIN venda ON codigo = nvenda WHERE cancelado IS NULL").inteiro(),
        vendido.entregas);
    conciliaCreditos(banco);
    conciliaRecebimentos(banco);
    conciliaDavs(banco, vendido.davs);
    conciliaDividas(banco);
    conciliaProducao(banco);
}
