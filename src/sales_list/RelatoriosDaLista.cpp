/*
 * Produces what the sales list prints or exports: the listing with products, the comparison with
 * costs, the payment book and the check of XML files against the recorded notes. Each one queries
 * the database, shapes the rows and hands them to a shared report or printing routine. The first
 * three stop with a message when nothing is found, while the XML check has no such stop.
 */
#include "sales_list/RelatoriosDaLista.h"

#include "core/Configuracao.h"
#include "core/Operador.h"
#include "core/Relatorios.h"
#include "core/Sessao.h"
#include "core/fiscal/CStat.h"
#include "platform/Arquivos.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"
#include "sales/Cancelamento.h"
#include "sales/ComparativoDeCusto.h"
#include "sales/dav/RelatDav.h"
#include "sales_list/RelatVndVenda.h"

namespace {

Resultado itensComCusto(Banco& banco, int venda)
{
    // The query is built in pieces because the stock table depends on the store. The left joins
    // keep an item whose product, grade, colour or lot is no longer registered. Data of the sale
    // itself, such as date, customer and total, repeat on every row.
    return banco.AbreSQL(Sql(R"(
        SELECT r.codigo AS codprod, e.nome, e.un, r.unemb AS embalagem, g.nome AS grade, o.nome AS cor, l.nome AS lote,
               r.quant, r.unitario, r.descacres AS descacresitem, r.custo, r.liquido AS subtotal,
               v.data, v.descacres, v.valor, concat_ws('.', v.resp, c.nome) AS cliente,
               concat_ws('.', f.codigo, f.nome) AS vendedor
        FROM linhas_da_venda($1) r LEFT JOIN)",
                             {venda})
                         + SqlTabelaEstoqueFilial()
                         + Sql(R"(e ON e.codigo = r.codigo
        JOIN venda v ON v.codigo = $1
        LEFT JOIN at_pedido p ON p.codigo = v.codigo
        LEFT JOIN at_funario f ON f.codigo = p.funario
        LEFT JOIN cliente c ON c.codigo = v.resp
        LEFT JOIN grade g ON g.codigo = r.grade
        LEFT JOIN cor o ON o.codigo = r.cor
        LEFT JOIN estlote l ON l.codigo = r.lote
        ORDER BY r.chavepri)",
                               {venda}));
}

QStringList chavesDosArquivos()
{
    QStringList chaves;
    for (const QString& arquivo : ListaArquivos(PastaSistema() + "xmlsUtil", "*.xml")) {
        // Only the file name is looked at, never the contents. An access key has 44 digits, so
        // letters around it do no harm, but a name such as the key followed by "_2" has 45 digits
        // and is left out.
        if (const QString chave = soNumero(QFileInfo(arquivo).fileName()); chave.size() == 44)
            chaves << chave;
    }
    return chaves;
}

} // namespace

void RelatAnaliticoDeVendas(Banco& banco, const FiltroDeVendas& filtro, const QString& titulo)
{
    const StatusEmCurso status("Aguarde, processando...");
    // The true asks for the query with items, which is what gives TFormRelatVndVenda its one row
    // for each product.
    const Resultado itens = banco.AbreSQL(qryPesq(filtro, true));
    if (itens.vazio())
        AbortaComMsg("Registro não encontrado.");
    MsgStatus("Aguarde, gerando relatório...");
    VisualizarRelatorio(TFormRelatVndVenda(titulo, itens).conclui());
}

void RelatCustosDaVenda(Banco& banco, int venda)
{
    const StatusEmCurso status("Aguarde Processando...");
    const Resultado itens = itensComCusto(banco, venda);
    if (itens.vazio())
        AbortaComMsg("Registro não encontrado.");
    // The heading, the discount and the total are the sale's, equal on every row, so they are
    // taken from the first and must not be added up.
    const Linha primeiro = itens[0];
    ComparativoDeCusto comparativo{.titulo = "Relatório de Comparativo de Custos da Venda \nNúmero: "
                                       + QString::number(DocumentoDaVenda(banco, venda).numero)
                                       + " - Emissão: " + FormataDataHora(primeiro["data"].dataHora()) + " - Vendedor: "
                                       + primeiro["vendedor"].texto() + " - Cliente: " + primeiro["cliente"].texto(),
                                   .descAcres = primeiro["descacres"].valor(),
                                   .total = primeiro["valor"].valor()};
    for (const Linha& item : itens)
        comparativo.itens << ItemComparadoDe(item, NomeDoItemDoDav(item));
    VisualizaComparativoDeCusto(comparativo);
}

QList<ParcelaCarne> ParcelasDoCarne(Banco& banco, int venda)
{
    QList<ParcelaCarne> parcelas;
    // Only open titles of the sale enter, so a sale already paid, or paid by cheque alone, gives
    // an empty list. Sorting by due date puts the slips in the order in which they will be paid.
    for (const Linha& titulo : banco.AbreSQL(R"(
             SELECT r.*, f.nome AS vendedor FROM receber r LEFT JOIN at_funario f ON f.codigo = r.vendor
             WHERE r.processo = $1 AND titulo_de_venda(r) AND r.posicao = 'AB' AND especie_do_titulo(r) <> 'CH'
             ORDER BY r.vencto, r.parcela)",
                                             {venda})) {
        // The store is looked up for each title, since the row carries its own; when that one
        // cannot be loaded, the current store stands in as the creditor.
        const tContribuinte loja =
            ContribuinteDe(CarregaFilial(banco, titulo["codfil"].inteiro()).value_or(PegaFilialAtual()));
        parcelas << ParcelaCarne{.docto = titulo["docto"].texto(),
                                 .parcela = titulo["parcela"].inteiro(),
                                 .emissao = titulo["emissao"].data(),
                                 .vencto = titulo["vencto"].data(),
                                 .valor = titulo["valorab"].valor(),
                                 .sacado = tPessoa(banco, titulo["resp"].inteiro()),
                                 .vendorNome = titulo["vendedor"].texto(),
                                 .cedente = loja.razaoSocial};
    }
    return parcelas;
}

void ImprimeCarneDaVenda(Banco& banco, int venda, bool visualizar, const DestinoImpressao& destino)
{
    const QList<ParcelaCarne> parcelas = ParcelasDoCarne(banco, venda);
    // Stops before the printer or the preview is touched, as there would be no slip to show.
    if (parcelas.isEmpty())
        AbortaComMsg("Registro de débito para a venda selecionada não encontrado.");
    ImprimeCarne(parcelas, visualizar, destino);
}

void GeraCsvDeXmls(Banco& banco, QDate inicio, QDate fim)
{
    const StatusEmCurso status("Aguarde, processando...");
    const QStringList chaves = chavesDosArquivos();
    QStringList linhas;
    // The series and the number are cut from the key itself, at positions 22 and 25 counted from
    // zero. They keep their leading zeros: series 1 and number 123 come out as "001" and
    // "000000123". Every file found is written, whatever its store or period.
    for (const QString& chave : chaves)
        linhas << chave + ";" + chave.mid(22, 3) + ";" + chave.mid(25, 9);
    GravaLinhas(PastaSistema() + "csvxmls.csv", linhas);

    using enum TipoColuna;
    Listagem faltantes{.colunas = {{"Chave"}, {"Série", Inteiro}, {"Número", Inteiro}, {"Data", DataHora}}};
    // The end is the day after the last, and is excluded, so a period up to 31 March takes in
    // notes issued late that evening but none from midnight on. With no files at all, the
    // comparison with an empty list holds for every row, and all the authorised notes of the
    // period are listed as missing.
    for (const Linha& nota : banco.AbreSQL(R"(
             SELECT e.chave, e.serie, e.numero, e.datahora FROM eventos_nfce e JOIN venda v ON v.codigo = e.codvnd
             WHERE v.codfil = $1 AND e.chave <> '' AND e.cstat = ANY ($2) AND e.datahora >= $3 AND e.datahora < $4
               AND e.chave <> ALL ($5)
             ORDER BY e.serie, e.numero)",
                                           {CodFilialAtual(), CStatsAutorizados(), inicio, fim.addDays(1), chaves})) {
        faltantes.linhas << QList<ValorListagem>{nota["chave"].texto(), nota["serie"].inteiroLongo(),
                                                 nota["numero"].inteiroLongo(), nota["datahora"].dataHora()};
    }
    RelatorioDataSet(" Lista de arquivos xmls faltantes ", faltantes, LojaNoTitulo::Atual);
}
