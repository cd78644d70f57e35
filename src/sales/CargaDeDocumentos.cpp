/*
 * Rebuilds a whole document from its stored rows: a DAV or pre-sale, a sale or order, or a quote.
 * The three loaders read the header first, so that a missing document ends the operation before
 * anything is built, then add the lines to a blank document and pass the header's codes to the
 * loaders of sales/Carga.h. The line helpers share column names, so a query that feeds them must
 * supply the same aliases. Order matters at the end: totals are worked out from the lines, and for
 * DAVs and sales the stored ones then replace them.
 */
#include "core/Configuracao.h"
#include "core/Motivo.h"
#include "core/Operador.h"
#include "core/Sessao.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"
#include "sales/Carga.h"
#include "sales/FormasPrevistas.h"
#include "sales/Itens.h"
#include "sales/Razao.h"
#include "sales/StatusDeEntrega.h"
#include "stock/PrecoDoCodBarras.h"

namespace {

Linha cabecalho(Banco& banco, const Sql& consulta)
{
    const auto linha = banco.linha(consulta);
    // The row is dereferenced right after this, so the function relies on AbortaComMsg not
    // returning.
    if (!linha)
        AbortaComMsg("Registro não encontrado.");
    return *linha;
}

/// What every kind of stored line has.
NovoItem itemGuardado(const Linha& linha)
{
    // The stored price serves as both the table price and the charged price, so a reloaded line
    // shows no difference between them. The queries must give the product's columns under these
    // names beside the line's own.
    return {.codProd = linha["codprod"].inteiro(),
            .nome = linha["nome"].texto(),
            .un = linha["un"].texto(),
            .icmsSai = linha["icms_sai"].texto(),
            .quant = linha["quant"].valor(),
            .unitarioTab = linha["unitario"].valor(),
            .unitario = linha["unitario"].valor(),
            .descAcres = {linha["descacres"].valor()},
            .descPlano = linha["descplano"].logico()};
}

tve_Itens& inclui(tve_Venda& venda, const NovoItem& novo, const Linha& linha)
{
    // The reference points into the document's list and may dangle once another line is added, so
    // callers finish with one line before including the next.
    tve_Itens& item = venda.itens[vnd_IncluiItem(venda, novo)];
    item.tipoProd = linha["tipo"].texto().trimmed();
    return item;
}

void copiaLote(tve_Itens& item, const Linha& linha)
{
    // Where lots are off the columns are not read and the line keeps its default lot, which the
    // test for a lot in incluiItemDoDav relies on.
    if (!tConfig::EstLote())
        return;
    item.lote = linha["lote"].inteiro();
    item.loteDesc = linha["nomelote"].texto().trimmed();
    item.loteValid = FormataData(linha["venctolote"].data());
}

void copiaGradeECor(tve_Itens& item, const Linha& linha)
{
    if (!tConfig::EstGradeCor())
        return;
    item.grade = linha["grade"].inteiro();
    item.cor = linha["cor"].inteiro();
    item.nomeGrade = linha["nomegrade"].texto().trimmed();
    item.nomeCor = linha["nomecor"].texto().trimmed();
}

void copiaEmbalagem(tve_Itens& item, const Linha& linha)
{
    item.eanEmb = linha["eanemb"].texto().trimmed();
    const QString unidade = linha["unemb"].texto().trimmed();
    // The package's unit takes the place of the product's only when one was stored.
    if (!unidade.isEmpty())
        item.un = unidade;
    // The trim also removes the joining blank when there is no package note: "Arroz" with an empty
    // note stays "Arroz".
    item.nome = (item.nome + " " + linha["obsemb"].texto()).trimmed();
}

void incluiItemDoDav(tve_Venda& venda, const Linha& linha)
{
    tve_Itens& item = inclui(venda, itemGuardado(linha), linha);
    // Taken whatever the grade and colour setting says, unlike copiaGradeECor, which the lines of
    // sales and external orders go through.
    item.grade = linha["grade"].inteiro();
    item.cor = linha["cor"].inteiro();
    item.nomeGrade = linha["nomegrade"].texto().trimmed();
    item.nomeCor = linha["nomecor"].texto().trimmed();
    item.codSup = linha["codsup"].inteiro();
    item.cancelado = linha["posicao"].texto() == PosicaoDav::cancelado;
    item.aliqIcms = linha["aliq"].valor();
    item.embalagem = linha["embalagem"].inteiro();
    // Three conditions must hold before an employee is demanded: services are in use, the line is
    // a service, and the product asks for one.
    item.exigeFuncionario = tConfig::Servico() && item.servico() && linha["chkfunariovnd"].logico();
    item.recolher = linha["recolher"].texto() == "S";
    item.encomenda = linha["encomenda"].texto() == "S";
    item.descricaoAux = linha["descricao_aux"].texto();
    item.eanEmb = linha["eanemb"].texto();
    // The package goes into fields of its own, and neither quantity nor price is divided by it:
    // the lines of a DAV stay in base units.
    item.fatorEmb = FatorDaEmbalagem(linha["fatorean"].valor());
    item.precoEmb = linha["precoean"].valor();
    item.precoAntes = linha["precoantes"].valor();
    // Must come before the test below, which reads the lot that this sets.
    copiaLote(item, linha);
    // Cancelled lines are left out, so they do not add to the quantity that the document takes
    // from a lot.
    if (item.lote != 0 && !item.cancelado)
        est_AcumulaLoteItem(venda.listas, {item.codProd, item.lote, item.quant});
}

void carregaItensDoDav(Banco& banco, tve_Venda& venda, int codigo)
{
    // Starts empty, which differs from any number, so the first row opens a line even if its seq
    // is 0.
    std::optional<int> seq;
    for (const Linha& linha :
         banco.AbreSQL("SELECT * FROM usp_CarregaItensDavPre($1, $2)", {codigo, CodFilialAtual()})) {
        // The query repeats a line once for each of its employee rows. The exchange stores the new
        // seq and answers the previous one, so rows with seq 1, 1, 2 make two lines, and the
        // second row only adds an employee to the first line. Rows of one line must come together:
        // a seq that returned later would add the line again.
        if (std::exchange(seq, linha["seq"].inteiro()) != linha["seq"].inteiro())
            incluiItemDoDav(venda, linha);
        const tve_ItensFunc parte{.funario = linha["funario"].inteiro(),
                                  .nFun = linha["nfun"].texto().trimmed(),
                                  .fracao = linha["fracao"].texto().trimmed(),
                                  .funario2 = linha["funario2"].inteiro(),
                                  .nFun2 = linha["nfun2"].texto().trimmed(),
                                  .fracao2 = linha["fracao2"].texto().trimmed(),
                                  .dtIniFracao = linha["dtinifracao"].dataHora(),
                                  .dtFimFracao = linha["dtfimfracao"].dataHora(),
                                  .dtIniFracao2 = linha["dtinifracao2"].dataHora(),
                                  .dtFimFracao2 = linha["dtfimfracao2"].dataHora()};
        // A row that names neither employee adds no part. last() is the line that the row belongs
        // to, as long as vnd_IncluiItem appends.
        if (parte.funario > 0 || parte.funario2 > 0)
            venda.itens.last().funcionarios << parte;
    }
}

void copiaEspecies(tve_Venda& venda, const Linha& linha)
{
    // A form without a column in this header is set to false rather than skipped, so the helper
    // serves headers with different sets of columns.
    for (const FormaPrevista& forma : formasPrevistas)
        venda.*forma.marca = linha.tem(forma.coluna()) && linha[forma.coluna()].logico();
}

/// The ledger counts base units, at a price that may not multiply back exactly: the line's total is what is kept.
void reembala(NovoItem& item, Currency fator)
{
    // Taken before the fields change, as it is what the last step restores.
    const Currency total = RoundToCurr(2, item.quant * item.unitario) + item.descAcres.valor;
    const Currency emCentavos = RoundToCurr(2, item.unitario * fator);
    // The price rounded to cents is used if dividing it by the factor gives the stored unit price
    // again. With four decimals, 0.8333 by 12 is 9.9996, which rounds to 10.00, and 10.00 / 12 is
    // 0.8333 again, so the package costs 10.00. Otherwise the plain product stands.
    item.unitario = Currency(emCentavos / fator) == item.unitario ? emCentavos : Currency(item.unitario * fator);
    item.unitarioTab = item.unitario;
    item.quant = item.quant / fator;
    item.fator = fator;
    // Whatever the new price shifts goes into the discount. At 0.8333, 1200 units make 999.96,
    // while 100 packages of 12 at 10.00 make 1000.00, so a line without a discount gets -0.04 and
    // still totals 999.96.
    item.descAcres = {total - RoundToCurr(2, item.quant * item.unitario)};
}

// One row for each ledger movement, in the order of its key. Numbering equal rows on both sides
// lets the first meet the first: without it, two equal lines would match two fiscal rows each and
// come out as four. The left joins keep movements that lack a fiscal row, a lot or a package, but
// each must match at most one row, or the line would repeat. An ordered item's lot goes before the
// movement's own.
Sql movimentosDaVenda(int codigo)
{
    // Equal lines of one sale are paired with their fiscal rows in order, as their bases may differ by a cent.
    return Sql(R"(
        SELECT r.chavepri, r.codigo AS codprod, e.nome, e.un, e.icms_sai, e.tipo, e.descplano, e.codncm, e.codcest,
               r.quant, r.unitario, r.descacres, r.info, r.grade, r.cor, g.nome AS nomegrade, k.nome AS nomecor,
               r.fatorve, r.unemb, b.eanemb, (SELECT min(obs) FROM estcod WHERE ean = b.eanemb) AS obsemb,
               coalesce(n.lote, r.lote) AS lote, l.nome AS nomelote, l.dtvalid AS venctolote, d.locdep,
               f.basenfce, f.aliqfcp, f.reducaobasecalculo, f.aliqicm, p.aliqpis, p.aliqcofins, p.saida AS cstpiscof
        FROM (SELECT *, row_number() OVER (PARTITION BY codigo, quant, unitario, descacres ORDER BY chavepri) AS vez
              FROM linhas_da_venda($1)) r
        LEFT JOIN (SELECT *, row_number() OVER (PARTITION BY codprod, quant, unitario, descacres ORDER BY seq) AS vez
                   FROM vendai WHERE nvenda = $1) f
            ON (f.codprod, f.quant, f.unitario, f.descacres, f.vez) = (r.codigo, r.quant, r.unitario, r.descacres, r.vez)
        LEFT JOIN)",
               {codigo})
        + SqlTabelaEstoqueFilial() + R"(e ON e.codigo = r.codigo
        LEFT JOIN piscof p ON p.codigo = e.piscof
        LEFT JOIN estencomenda n ON n.codigo = r.encomenda
        LEFT JOIN estlote l ON l.codigo = coalesce(n.lote, r.lote)
        LEFT JOIN grade g ON g.codigo = r.grade
        LEFT JOIN cor k ON k.codigo = r.cor
        LEFT JOIN razalocdep d ON d.chavepri = r.chavepri
        LEFT JOIN razaloja_emb b ON b.razaloja = r.chavepri
        ORDER BY r.chavepri)";
}

void incluiMovimento(tve_Venda& venda, const Linha& linha)
{
    NovoItem novo = itemGuardado(linha);
    novo.info = linha["info"].texto();
    // Converted before the line is included, because the line is built from these figures.
    reembala(novo, FatorDaEmbalagem(linha["fatorve"].valor()));

    tve_Itens& item = inclui(venda, novo, linha);
    // Ties the line to its ledger movement, so two equal lines of one sale can still be told
    // apart.
    item.chavePri = linha["chavepri"].inteiroLongo();
    item.codNcm = linha["codncm"].texto().trimmed();
    item.codCest = linha["codcest"].texto().trimmed();
    item.baseNfce = linha["basenfce"].valor();
    item.aliqIcms = linha["aliqicm"].valor();
    item.aliqFcp = linha["aliqfcp"].valor();
    item.reducaoBaseCalculo = linha["reducaobasecalculo"].valor();
    item.aliqPis = linha["aliqpis"].valor();
    item.aliqCofins = linha["aliqcofins"].valor();
    item.cstPisCof = linha["cstpiscof"].texto().trimmed();
    copiaGradeECor(item, linha);
    // Kept as text of two digits, so location 3 becomes "03", and only where the shop asks for a
    // location.
    if (PedeLocalDeBaixa())
        item.localDep = ComZeros(2, linha["locdep"].inteiro());
    copiaLote(item, linha);
    // Comes after the line exists, since it overwrites the product's unit and extends its name.
    copiaEmbalagem(item, linha);
}

/// The lines that an external order or a quote keeps in a table of its own, by product name.
Resultado linhasProprias(Banco& banco, const QString& tabela, int codigo, const QString& outrasColunas = {})
{
    // A table name cannot be a query parameter, so it goes through Identificador. The extra
    // columns are pasted in as SQL right after an alias, so they must begin with a comma and be
    // fixed text. The left join keeps lines whose product is no longer found, and min(obs) keeps
    // the subquery to one value where several rows share an EAN.
    return banco.AbreSQL(
        Sql("SELECT i.*, e.nome, e.un, e.icms_sai, e.tipo, e.descplano, e.codncm, "
            "  (SELECT min(obs) FROM estcod WHERE ean = i.eanemb) AS obsemb "
            + outrasColunas + " FROM " + Identificador(tabela) + " i LEFT JOIN")
        + SqlTabelaEstoqueFilial()
        + Sql("e ON e.codigo = i.codprod WHERE i.codigo = $1 ORDER BY e.busca, i.codprod, i.eanemb", {codigo}));
}

void incluiItemExterno(tve_Venda& venda, const Linha& linha)
{
    NovoItem novo = itemGuardado(linha);
    novo.fator = FatorDaEmbalagem(linha["fatorve"].valor());
    // Only the quantity is converted here, as opposed to reembala: 24 units with a factor of 12
    // become 2, and the price and the discount stay as stored.
    novo.quant = novo.quant / novo.fator;
    tve_Itens& item = inclui(venda, novo, linha);
    item.codNcm = linha["codncm"].texto().trimmed();
    item.cstPisCof = "00";
    copiaGradeECor(item, linha);
    copiaEmbalagem(item, linha);
}

void incluiItemDoOrcamento(tve_Venda& venda, const Linha& linha)
{
    tve_Itens& item = inclui(venda, itemGuardado(linha), linha);
    // The factor is noted on the line, but quantity and price are not converted by it.
    item.fator = FatorDaEmbalagem(linha["fatorean"].valor());
    item.posicaoItem = linha["posicao"].texto();
    item.motivo = linha["motivo"].texto();
    item.cancelado = item.posicaoItem == PosicaoPedido::cancelado;
    copiaEmbalagem(item, linha);
}

} // namespace

tve_Venda vnd_CarregaDavPre(Banco& banco, int codigo)
{
    const Linha dav = cabecalho(banco,
                                {"SELECT d.*, u.nome AS nomesup, usp_ResumoDoDav(d.codigo) AS resumo FROM davpre d "
                                 "LEFT JOIN usuario u ON u.codigo = d.codsup WHERE d.codigo = $1",
                                 {codigo}});
    tve_Venda venda = vnd_NovaVenda();
    // Goes first, on the blank document, as the lines need nothing from the header.
    carregaItensDoDav(banco, venda, codigo);
    venda.codigo = codigo;
    venda.resumo = dav["resumo"].inteiro();
    venda.codOff = dav["codoff"].inteiro();
    venda.comanda = dav["comanda"].inteiro();
    venda.data = dav["emissao"].dataHora();
    venda.dtValid = dav["dtvalid"].data();
    venda.posicao = dav["posicao"].texto().trimmed();
    venda.codSup = dav["codsup"].inteiro();
    venda.nomeSup = dav["nomesup"].texto().trimmed();
    venda.codUser = dav["coduser"].inteiro();
    venda.operacao = dav["operacao"].texto().trimmed();
    venda.obs = dav["obs"].texto().trimmed();
    // A DAV stored without a condition counts as paid at once. This value lasts only if the DAV
    // has no plan, since loading a plan below replaces it.
    venda.condicao = dav["condicao"].texto().trimmed().isEmpty() ? Modalidade::aVista : dav["condicao"].texto();
    venda.previsto = dav["previsto"].dataHora();
    venda.dtStatus = dav["dtstatus"].dataHora();
    venda.dtPrevEntrega = dav["dtpreventrega"].dataHora();
    // The reason is looked up for cancelled documents alone, which spares the others a query.
    if (venda.posicao == PosicaoDav::cancelado)
        venda.motivo = PegaMotivo(banco, codigo, "DAVPRE");
    copiaEspecies(venda, dav);

    vnd_CarregaDavOp(banco, venda, dav["davop"].inteiro());
    vnd_CarregaItemSe(banco, venda, dav["itemse"].inteiro());
    vnd_CarregaPlano(banco, venda, dav["planove"].inteiro());
    vnd_CarregaCliente(banco, venda, dav["resp"].inteiro());
    vnd_CarregaVendedor(banco, venda, dav["vendor"].inteiro());
    vnd_CarregaReptante(banco, venda, dav["reptante"].inteiro());

    venda.ecfCod = dav["ecfcod"].inteiro();
    venda.ecfCoo = dav["ecfcoo"].inteiro();
    venda.ecfCcf = dav["ecfccf"].inteiro();
    venda.produc = dav["produc"].inteiro();
    // Has to follow the plan, which would put its own number of instalments over the stored one.
    venda.nParcelas = dav["nparcelas"].inteiro();
    venda.vinculado = dav["vinculado"].inteiro();
    // Needs the lines in place, and must come before the two stored values below, which overwrite
    // what it works out. A total of 90 with a descacres of -10 gives a subtotal of 100.
    vnd_TotalizaVenda(venda);
    venda.total = dav["total"].valor();
    venda.subtotal = venda.total - dav["descacres"].valor();
    return venda;
}

void vnd_CarregaItensVenda(Banco& banco, tve_Venda& venda, int codigo)
{
    // The lots accumulated for the old lines go along with them. The document's own code is not
    // touched, so the lines may come from a sale other than the document itself.
    venda.itens.clear();
    venda.listas = {};
    for (const Linha& linha : banco.AbreSQL(movimentosDaVenda(codigo)))
        incluiMovimento(venda, linha);
    // The ledger has priority: the order's own table is read only when the sale has no movement at
    // all, so lines are not taken from both.
    if (!venda.itens.isEmpty())
        return;
    // Begins with a comma because linhasProprias appends it to the column list.
    const QString gradeECor = ", (SELECT nome FROM grade WHERE codigo = i.grade) AS nomegrade, "
                              "(SELECT nome FROM cor WHERE codigo = i.cor) AS nomecor";
    for (const Linha& linha : linhasProprias(banco, "at_pedidoi", codigo, gradeECor))
        incluiItemExterno(venda, linha);
}

tve_Venda vnd_CarregaVenda(Banco& banco, int codigo)
{
    // Taken before the rows are read. Were it taken after them, a change made in between would
    // pair old data with the newer version and go unnoticed.
    const VersaoDeDocumento versao(banco, TipoDeDocumento::Pedido, codigo);
    // The left join lets a plain sale through without an order. The fields read below that are not
    // named from venda, such as the plan, the seller, the freight and the down payment, come from
    // at_pedido and are null in that case.
    const Linha linha = cabecalho(banco,
                                  {R"(
        SELECT v.codoff, v.data, v.codsup, v.flagvnd, v.resp, v.clidep, v.valor, v.descacres, v.codfil, v.obs, v.condicao,
               v.nfce_num, v.nfce_ser, v.nfce_chv, v.cancelado, v.troco, p.*
        FROM venda v LEFT JOIN at_pedido p ON p.codigo = v.codigo
        WHERE v.codigo = $1)",
                                   {codigo}});
    tve_Venda venda = vnd_NovaVenda();
    vnd_CarregaItensVenda(banco, venda, codigo);
    vnd_TotalizaVenda(venda);
    // Set before the plan is loaded, so it stands for sales without one; otherwise the plan's
    // modality replaces it.
    venda.condicao = linha["condicao"].texto().trimmed();
    vnd_CarregaCliente(banco, venda, linha["resp"].inteiro());
    vnd_CarregaReptante(banco, venda, linha["reptante"].inteiro());
    vnd_CarregaVendedor(banco, venda, linha["funario"].inteiro());
    vnd_CarregaPlano(banco, venda, linha["planove"].inteiro());

    venda.codigo = codigo;
    venda.codOff = linha["codoff"].inteiro();
    venda.data = linha["data"].dataHora();
    venda.codSup = linha["codsup"].inteiro();
    venda.codUser = linha["coduser"].inteiro();
    venda.operacao = venda.flagVndOrigem = linha["flagvnd"].texto().trimmed();
    venda.tipo = linha["tipo"].texto().trimmed();
    venda.cliDep = linha["clidep"].inteiro();
    // Any status other than naoEntregar counts as a delivery.
    venda.entrega = linha["entrega"].texto() != StatusDeEntrega::naoEntregar;
    venda.obs = linha["obs"].texto();
    venda.obsNf = linha["obsnf"].texto();
    venda.dtEntrega = linha["dtentrega"].data();
    // After the plan, so the instalments agreed in the sale win over the plan's.
    venda.nParcelas = linha["parcela"].inteiro();
    venda.posicao = linha["posicao"].texto().trimmed();
    // Keeps the stored state apart from the fields that may change later. It copies the position
    // and the delivery flag, so both must be set above. Its value still includes the down payment,
    // unlike the total below.
    venda.gravado = {versao, venda.posicao, linha["valor"].valor(), venda.entrega};
    venda.codFil = linha["codfil"].inteiro();
    // Held as text: empty means that the sale stands, and a date and time that it was cancelled.
    venda.cancelado = linha["cancelado"].nulo() ? QString() : FormataDataHora(linha["cancelado"].dataHora());
    venda.troco = linha["troco"].valor();
    venda.descAcres = linha["descacres"].valor();
    venda.frete = linha["frete"].valor();
    venda.entrada = linha["entrada"].valor();
    // Replaces the totals worked out from the lines. A value of 500 with 100 paid down and a
    // descacres of -20 gives a total of 400 and a subtotal of 420.
    venda.total = linha["valor"].valor() - venda.entrada;
    venda.subtotal = venda.total - venda.descAcres;
    copiaEspecies(venda, linha);
    venda.nfceNum = linha["nfce_num"].inteiro();
    venda.nfceSer = linha["nfce_ser"].inteiro();
    venda.nfceChave = linha["nfce_chv"].texto().trimmed();
    venda.codPedWeb = linha["codpedweb"].inteiro();
    venda.codPedAfv = linha["codpedafv"].inteiro();

    const bool pedido = venda.operacao == OperacaoVenda::pedido;
    // An order's reason is filed under its codOff, a sale's under its own code, so the key has to
    // change along with the table name.
    venda.motivo = pedido ? PegaMotivo(banco, venda.codOff, "AT_PEDIDO") : PegaMotivo(banco, codigo, "VENDA");
    // Only orders choose their stock by the setting; a plain sale keeps the one of a blank
    // document.
    if (pedido)
        venda.estoque = tConfig::AtPedDep() ? Estoque::deposito : Estoque::loja;
    return venda;
}

tve_Venda vnd_CarregaOrcamento(Banco& banco, int codigo)
{
    const Linha orcamento = cabecalho(banco, {"SELECT * FROM at_orcped WHERE codigo = $1", {codigo}});
    tve_Venda venda = vnd_NovaVenda();
    for (const Linha& linha : linhasProprias(banco, "at_orcpedi", codigo))
        incluiItemDoOrcamento(venda, linha);
    venda.codigo = codigo;
    venda.data = orcamento["emissao"].dataHora();
    venda.dtValid = orcamento["dtvalid"].data();
    venda.posicao = orcamento["posicao"].texto().trimmed();
    venda.tipo = orcamento["tipo"].texto().trimmed();
    venda.codUser = orcamento["useratu"].inteiro();
    venda.obs = orcamento["obs"].texto();
    venda.vinculado = orcamento["npedido"].inteiro();
    venda.codFil = orcamento["codfil"].inteiro();
    // Looked up whatever the position, whereas a DAV's reason is read only once it is cancelled.
    venda.motivo = PegaMotivo(banco, codigo, "AT_ORCPED");
    vnd_CarregaPlano(banco, venda, orcamento["planove"].inteiro());
    vnd_CarregaCliente(banco, venda, orcamento["resp"].inteiro());
    vnd_CarregaVendedor(banco, venda, orcamento["funario"].inteiro());
    if (tConfig::AtPedInfoRep())
        vnd_CarregaReptante(banco, venda, orcamento["reptante"].inteiro());
    // Set before the totals are worked out, so that the call finds it in place. A quote keeps the
    // totals of that call, as no stored ones are read over them.
    venda.descAcres = orcamento["descacres"].valor();
    vnd_TotalizaVenda(venda);
    return venda;
}
