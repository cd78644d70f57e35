/*
 * Builds a person's financial statement: open, settled and other instalments and, for a debtor,
 * dependants, sales and credit. `CarregaExtrato` runs the readers of one `Leitor` in turn, and
 * each fills its list in `extrato` and adds to the shared totals. The instalment pages share the
 * query of `parcelasDe`, add their own columns, joins and conditions, and turn rows into structs
 * with `parcelaDe`, so the column names have to agree among them. The summary methods then only
 * format totals that are already there.
 */
#include "finance/extrato/Extrato.h"

#include "core/Configuracao.h"
#include "core/Consumidor.h"
#include "core/NotasDoRecibo.h"
#include "core/Operador.h"
#include "finance/CtrlFinanc.h"
#include "platform/Formatos.h"

namespace {

/// The person's instalments as `r`, with what every page shows. No join here can repeat a row.
Sql parcelasDe(TipoFinanc tipo, int pessoa, const QString& colunasDaPagina)
{
    // A payable has no sale, seller or linked invoice. It gets constants under the same column
    // names, so `parcelaDe` can read either type without asking which it is.
    const bool receber = tipo == TipoFinanc::Receber;
    // The invoice is looked up for each row's sale, and is shown only when it was issued to the
    // same person.
    const char* daVenda = R"(
        LEFT JOIN at_funario fun ON fun.codigo = r.vendor
        LEFT JOIN LATERAL usp_NfVinculada(r.venda) nf ON nf.resp = r.resp)";
    const char* colunasDaVenda =
        "r.venda, fun.codigo || '.' || fun.nome AS vendedor, nf.codigo AS pk_nf, nf.numero AS nf";
    // `titulo_de_venda` receives the whole row, so the inner query must read `receber` without an
    // alias. A `processo` that is zero or is not a sale gives a NULL `venda`.
    const char* venda = ", CASE WHEN titulo_de_venda(receber) THEN nullif(processo, 0) END AS venda";
    const char* semVenda = "0 AS venda, '' AS vendedor, 0 AS pk_nf, 0 AS nf";
    // `ultima` is worked out in the inner query, over all the person's instalments of the
    // document, before a page applies its filter. If only the second of five is left on the page,
    // it still reads "2/5".
    return Sql(QString(R"(
        SELECT r.codigo, concat(r.docto, '/', r.parcela) AS documento, concat(r.parcela, '/', r.ultima) AS parcela,
               r.posicao, r.emissao, r.vencto, r.valor, r.taxa, r.valorab, r.processo, r.fprocesso, r.refcia, r.obs,
               r.portador, port.codigo || '.' || port.nome AS nport, f.codigo || '.' || f.nome AS filial, %2, %3
        FROM (SELECT *, max(parcela) OVER (PARTITION BY docto) AS ultima %5 FROM %1 WHERE resp = $1) r
        LEFT JOIN portador port ON port.codigo = r.portador
        LEFT JOIN filiais f ON f.codigo = r.codfil %4)")
                   .arg(TabelasDe(tipo).parcelas, receber ? colunasDaVenda : semVenda, colunasDaPagina,
                        receber ? daVenda : "", receber ? venda : ""),
               {pessoa});
}

// `quitadas` says whether the query has the payments joined as `p`. Without them, a filter by
// settlement date adds no condition, because there is no `p.dtquitado` to compare.
Sql condicaoDe(const FiltroDoExtrato& filtro, bool quitadas)
{
    using enum FiltroDoExtrato::Periodo;
    // The end is exclusive and one day later, so the last day counts whole even if the column
    // carries a time: a filter ending on 31/03 becomes "< 01/04".
    const auto nosDias = [&](const QString& coluna) {
        return Sql(coluna + " >= $1 AND " + coluna + " < $2", {filtro.inicio.date(), filtro.fim.date().addDays(1)});
    };
    Sql condicao;
    // The status period goes by time as well as date. Its end is stretched to the last second of
    // the minute, so 10:30:00 becomes 10:30:59 and a change made at 10:30:40 is included.
    if (filtro.periodo == Emissao)
        condicao = nosDias("r.emissao");
    else if (filtro.periodo == Vencimento)
        condicao = nosDias("r.vencto");
    else if (filtro.periodo == Quitacao && quitadas)
        condicao = nosDias("p.dtquitado");
    else if (filtro.periodo == Status)
        condicao =
            Sql("r.dtstatus BETWEEN $1 AND $2", {filtro.inicio, filtro.fim.addSecs(59 - filtro.fim.time().second())});
    if (filtro.docto)
        condicao.e(Sql("r.docto = $1", {*filtro.docto}));
    return condicao;
}

QString origemDe(const Linha& linha, TipoFinanc tipo)
{
    // Without a process the instalment was typed in by hand, so `fprocesso` is looked at only
    // after this test.
    if (linha["processo"].inteiro() == 0)
        return "Manual";
    if (linha["fprocesso"].texto() == "F")
        return "Quitação";
    return tipo == TipoFinanc::Receber ? "Venda" : "Compra";
}

// Sets what the instalment pages have in common. Fields that belong to one page, such as `juros`,
// `motivo` or `dtQuitado`, keep their defaults until that page's reader fills them.
ParcelaDoExtrato parcelaDe(const Linha& linha, TipoFinanc tipo)
{
    return {.codigo = linha["codigo"].inteiro(),
            .documento = linha["documento"].texto(),
            .parcela = linha["parcela"].texto(),
            .posicao = linha["posicao"].texto(),
            .emissao = linha["emissao"].data(),
            .vencto = linha["vencto"].data(),
            .dtStatus = linha["dtstatus"].dataHora(),
            .valor = linha["valor"].valor(),
            .taxa = linha["taxa"].valor(),
            .aberto = linha["valorab"].valor(),
            .processo = linha["processo"].inteiro(),
            .origem = origemDe(linha, tipo),
            .venda = linha["venda"].inteiro(),
            .chaveNf = linha["pk_nf"].inteiro(),
            .numeroNf = linha["nf"].inteiro(),
            .portador = linha["portador"].inteiro(),
            .nomePortador = linha["nport"].texto(),
            .vendedor = linha["vendedor"].texto(),
            .operador = linha["operador"].texto(),
            .filial = linha["filial"].texto(),
            .refcia = linha["refcia"].texto().trimmed(),
            .obs = linha["obs"].texto().simplified()};
}

// Holds one load of the statement. The totals are only ever added to, so a reader that ran twice
// would count its rows twice. The filter and the connection are kept by reference and must outlive
// the object.
class Leitor {
public:
    Leitor(Banco& banco, TipoFinanc tipo, int pessoa, const FiltroDoExtrato& filtro)
        : m_banco(banco)
        , m_tipo(tipo)
        , m_pessoa(pessoa)
        , m_filtro(filtro)
    {
    }

    void leAbertas();
    void leQuitadas();
    void leOutras();
    void leDependentes();
    void leVendasPorMes();
    void leVendasAVista();

    ExtratoFinanceiro extrato;

private:
    void somaAberta(const ParcelaDoExtrato& parcela);

    Banco& m_banco;
    const TipoFinanc m_tipo;
    const int m_pessoa;
    const FiltroDoExtrato& m_filtro;
    // Taken once, so all the pages reckon their days from the same date even if midnight passes
    // during the load.
    const QDate m_hoje = Hoje();
};

void Leitor::leAbertas()
{
    // `tCtrlFinanc` works out interest and the total owed as of today. It is not given the filter,
    // so `devido` does not shrink with the period chosen, while the totals below cover only the
    // listed rows.
    tCtrlFinanc controle(m_banco, m_tipo);
    controle.Extrato(m_pessoa, PosicaoFinanc::aberta, m_hoje);
    extrato.devido = controle.GetTotalQuitar();
    // The pointers lead into the items of `controle`, which must stay alive and unchanged until
    // the loop below ends.
    QHash<int, const tFinanc*> calculadas;
    for (const tFinanc& parcela : std::as_const(controle).itens())
        calculadas.insert(parcela.codigo, &parcela);

    // Both versions yield `protesto` and `dependente`, so the loop needs no test of the type. The
    // dependant comes from a subquery in the column list, which cannot repeat the instalment.
    const QString doTipo = m_tipo == TipoFinanc::Pagar
        ? "r.protesto, '' AS dependente"
        : "0 AS protesto, (SELECT d.nome FROM venda v JOIN clidep d ON d.codigo = v.clidep "
          "WHERE v.codigo = r.venda) AS dependente";
    // Each piece numbers its own parameters from `$1`, and joining them as `Sql` keeps them apart;
    // pasting the texts together as plain strings would mix them up.
    const Sql consulta = parcelasDe(m_tipo, m_pessoa, "r.dtstatus, u.codigo || '.' || u.nome AS operador, " + doTipo)
        + "LEFT JOIN usuario u ON u.codigo = r.useratu"
        + Sql("r.posicao = 'AB'").e(condicaoDe(m_filtro, false)).comoWhere() + "ORDER BY r.vencto, r.emissao, r.codigo";
    for (const Linha& linha : m_banco.AbreSQL(consulta)) {
        ParcelaDoExtrato parcela = parcelaDe(linha, m_tipo);
        parcela.dependente = linha["dependente"].texto();
        // `protesto` is a number of days after the due date: 5 on an instalment due 10/03 gives
        // 15/03. Zero means no date.
        if (const int protesto = linha["protesto"].inteiro(); protesto > 0)
            parcela.dtProtesto = parcela.vencto.addDays(protesto);
        // `value` gives null for a code that `controle` does not have; the row is then listed with
        // its defaults, without interest.
        if (const tFinanc* calculada = calculadas.value(parcela.codigo)) {
            parcela.juros = calculada->descAcres;
            parcela.ultimaQuitacao = calculada->ultimaQuitacao;
            parcela.banco = calculada->chBanco;
            parcela.conta = calculada->chConta;
            parcela.devolvido = calculada->chDevolvido;
        }
        // Counts from today to the due date or the last payment, whichever is later, so overdue
        // days are negative. Due on 01/03, partly paid on 10/03 and seen on 15/03, it gives -5.
        // Without a payment the date is invalid, sorts before a valid one, and the due date is
        // used.
        parcela.dias = m_hoje.daysTo(std::max(parcela.vencto, parcela.ultimaQuitacao));
        // Must follow the block that fills `juros` and `devolvido`, because it adds them up.
        somaAberta(parcela);
        extrato.abertas << parcela;
    }
}

void Leitor::somaAberta(const ParcelaDoExtrato& parcela)
{
    // Only the due date decides here, whatever was paid since. An instalment due today still
    // counts as not overdue.
    TotaisDoExtrato& totais = extrato.totais;
    (parcela.vencto < m_hoje ? totais.vencido : totais.aVencer) += parcela.subtotal();
    totais.juros += parcela.juros;
    if (parcela.deCheque()) {
        totais.cheques += parcela.subtotal();
        ++totais.qtdeCheques;
        totais.qtdeDevolvidos += parcela.devolvido;
    }
}

void Leitor::leQuitadas()
{
    // Gives one row per payment, so an instalment paid in three parts appears three times with the
    // same `valor`. That is why the totals add up the payments and not the instalments. Reversed
    // payments have no `dtquitado` and are left out. `dtstatus` and the operator are the
    // payment's, not the instalment's.
    const Sql consulta = parcelasDe(m_tipo, m_pessoa,
                                    "p.dtstatus, u.codigo || '.' || u.nome AS operador, p.dtquitado, p.valor AS pago, "
                                    "p.descacres, p.transferido, p.codop")
        + Sql("JOIN " + TabelasDe(m_tipo).baixas + " p ON p.codigo = r.codigo")
        + "LEFT JOIN usuario u ON u.codigo = p.useratu"
        + Sql("p.dtquitado IS NOT NULL").e(condicaoDe(m_filtro, true)).comoWhere()
        + "ORDER BY p.dtstatus DESC, p.codop DESC, r.vencto, r.emissao, r.docto, r.codigo";
    for (const Linha& linha : m_banco.AbreSQL(consulta)) {
        ParcelaDoExtrato parcela = parcelaDe(linha, m_tipo);
        // Positive when the payment was recorded before the due date: recorded on 05/03 and due on
        // 10/03 gives 5, while 12/03 gives -2.
        parcela.dias = parcela.dtStatus.date().daysTo(parcela.vencto);
        parcela.dtQuitado = linha["dtquitado"].data();
        // A negative payment shows as zero here, but `total` below uses the amount as stored. A
        // payment of 100.00 with an adjustment of -10.00 gives 100.00 here and 90.00 as the total.
        parcela.quitado = std::max<Currency>(0, linha["pago"].valor());
        parcela.descAcres = linha["descacres"].valor();
        parcela.total = linha["pago"].valor() + parcela.descAcres;
        parcela.transferido = linha["transferido"].valor();
        parcela.operacao = linha["codop"].inteiro();
        extrato.totais.quitado += parcela.total;
        extrato.totais.transferido += parcela.transferido;
        extrato.quitadas << parcela;
    }
}

void Leitor::leOutras()
{
    // Takes each position that is neither open nor paid, such as the 'CA' that a cancellation
    // writes. The reason is found by the instalment's code and the table's name in capitals; the
    // code alone could belong to another table's record.
    const Sql consulta = parcelasDe(m_tipo, m_pessoa,
                                    "r.dtstatus, u.codigo || '. ' || u.nome AS operador, "
                                    "sup.codigo || '. ' || sup.nome AS supervisor, m.motivo")
        + Sql(R"(LEFT JOIN usuario u ON u.codigo = r.useratu LEFT JOIN usuario sup ON sup.codigo = r.codsup
                 LEFT JOIN motivos m ON m.codvinculo = r.codigo AND m.tabela = upper($1))",
              {TabelasDe(m_tipo).parcelas})
        + Sql("r.posicao NOT IN ('AB', 'PG')").e(condicaoDe(m_filtro, false)).comoWhere()
        + "ORDER BY r.vencto, r.emissao, r.codigo";
    for (const Linha& linha : m_banco.AbreSQL(consulta)) {
        ParcelaDoExtrato parcela = parcelaDe(linha, m_tipo);
        parcela.supervisor = linha["supervisor"].texto();
        parcela.motivo = linha["motivo"].texto();
        // Adds the original value, not what was open.
        extrato.totais.outros += parcela.valor;
        extrato.outras << parcela;
    }
}

void Leitor::leDependentes()
{
    // Lists the blocked ones too; `liberado` tells them apart.
    for (const Linha& linha : m_banco.AbreSQL(
             "SELECT codigo, nome, cpf, liberado, cadastro FROM clidep WHERE resp = $1 ORDER BY codigo", {m_pessoa})) {
        extrato.dependentes << DependenteDoExtrato{.codigo = linha["codigo"].inteiro(),
                                                   .nome = linha["nome"].texto(),
                                                   .cpf = linha["cpf"].texto(),
                                                   .liberado = linha["liberado"].texto() == "S",
                                                   .cadastro = linha["cadastro"].data()};
    }
}

void Leitor::leVendasPorMes()
{
    // Starts on the first day of this month a year ago, so the oldest month is whole: on
    // 15/03/2025 it starts at 01/03/2024. A month without sales gives no row, which matters to the
    // average in `tituloDasVendas`.
    for (const Linha& linha : m_banco.AbreSQL(R"(SELECT date_trunc('month', data)::date AS mes, sum(valor) AS valor
                                                 FROM venda WHERE resp = $1 AND data >= $2 AND cancelado IS NULL
                                                 GROUP BY 1 ORDER BY 1)",
                                              {m_pessoa, QDate(m_hoje.year() - 1, m_hoje.month(), 1)})) {
        extrato.vendasPorMes << VendasDoMes{linha["mes"].data(), linha["valor"].valor()};
        extrato.totais.vendas += linha["valor"].valor();
    }
}

void Leitor::leVendasAVista()
{
    // An ordinary sale takes its payments from `movpdv`; an order ('PE') takes them from
    // `at_pedpg` plus its down payment, counted as 'DN'. Each half tests `flagvnd`, so only one
    // yields rows. A cancelled order is left out, and in wholesale mode only those with `posicao`
    // 'F' count. `IS DISTINCT FROM` lets an order with a NULL position pass that first test.
    for (const Linha& linha : m_banco.AbreSQL(R"(
            SELECT v.codigo, v.codoff, v.flagvnd = 'PE' AS pedido, v.data, v.valor, v.descacres, pg.especie, pg.valor AS valorespecie,
                   fun.codigo || '.' || fun.nome AS vendedor, u.codigo || '.' || u.nome AS operador,
                   f.codigo || '.' || f.nome AS filial,
                   (SELECT codigo FROM usp_NfVinculada(v.codigo)) AS pk_nf
            FROM venda v
            LEFT JOIN at_pedido p ON p.codigo = v.codigo
            JOIN LATERAL (SELECT especie, valor, coduser FROM movpdv
                          WHERE v.flagvnd <> 'PE' AND processo = v.codigo AND movto = 'VE'
                          UNION ALL
                          SELECT especie, valor, p.coduser
                          FROM (SELECT especie, valor FROM at_pedpg WHERE codigo = v.codigo
                                UNION ALL SELECT 'DN', p.entrada) recebido
                          WHERE v.flagvnd = 'PE' AND valor > 0
                            AND p.posicao IS DISTINCT FROM 'C' AND (p.posicao = 'F' OR NOT $2)) pg
              ON pg.especie IN ('DN', 'CT', 'CR')
            LEFT JOIN at_funario fun ON fun.codigo = p.funario
            LEFT JOIN usuario u ON u.codigo = pg.coduser
            LEFT JOIN filiais f ON f.codigo = v.codfil
            WHERE v.resp = $1 AND v.cancelado IS NULL
            ORDER BY v.data, v.codigo, pg.especie DESC)",
                                              {m_pessoa, tConfig::ModoAtacado()})) {
        extrato.aVista << VendaAVista{.codigo = linha["codigo"].inteiro(),
                                      .numero = linha["codoff"].inteiro(),
                                      .pedido = linha["pedido"].logico(),
                                      .chaveNf = linha["pk_nf"].inteiro(),
                                      .data = linha["data"].dataHora(),
                                      .especie = linha["especie"].texto(),
                                      .valorEspecie = linha["valorespecie"].valor(),
                                      .valor = linha["valor"].valor(),
                                      .descAcres = linha["descacres"].valor(),
                                      .vendedor = linha["vendedor"].texto(),
                                      .operador = linha["operador"].texto(),
                                      .filial = linha["filial"].texto()};
        // A sale has one row per payment, each repeating its `valor`, so the payments are summed
        // instead. A sale of 100.00 paid as 60.00 in 'DN' and 40.00 in 'CT' adds 100.00, not
        // 200.00.
        extrato.totais.aVista += linha["valorespecie"].valor();
    }
}

} // namespace

QString ExtratoFinanceiro::resumo() const
{
    return QString("Quitado: %1 | Vencido: %2 | A Vencer: %3 | Valor Bruto: %4 | Juros: %5 | Subtotal: %6")
        .arg(CurrToStr2(totais.quitado), CurrToStr2(totais.vencido), CurrToStr2(totais.aVencer),
             CurrToStr2(totais.bruto()), CurrToStr2(totais.juros), CurrToStr2(totais.total()));
}

QString ExtratoFinanceiro::resumoDosQuitados() const
{
    // The transferred amount gets a line of its own above the summary, and only when there is one.
    return totais.transferido == 0
        ? resumo()
        : "Transf. (cartão, PIX ou cheque): " + CurrToStr2(totais.transferido) + "\n" + resumo();
}

QString ExtratoFinanceiro::resumoDosCheques() const
{
    if (totais.qtdeCheques == 0)
        return "Não há registro de cheque.";
    return QString("Subtotal de R$ %1 em %2 cheque(s) - %3 devolvido.")
        .arg(CurrToStr2(totais.cheques))
        .arg(totais.qtdeCheques)
        .arg(totais.qtdeDevolvidos);
}

QString ExtratoFinanceiro::tituloDasVendas() const
{
    // Also keeps the average below from dividing by zero.
    if (vendasPorMes.isEmpty())
        return "Proporção de Vendas - Últimos 12 meses";
    // The average is over the months that had sales, not over twelve: 600.00 sold in three
    // different months gives 200.00.
    return "Proporção dos últimos 12 meses - Total: R$ " + CurrToStr2(totais.vendas) + " - Média Mensal: R$ "
        + CurrToStr2(RoundToCurr(2, totais.vendas / vendasPorMes.size()));
}

ExtratoFinanceiro CarregaExtrato(Banco& banco, TipoFinanc tipo, int pessoa, const FiltroDoExtrato& filtro)
{
    const StatusEmCurso status("Aguarde, processando...");
    // All the pages are read within this one transaction, so a new reader belongs before
    // `confirma`.
    Transacao retrato(banco, Transacao::Modo::Retrato);
    Leitor leitor(banco, tipo, pessoa, filtro);
    leitor.leAbertas();
    leitor.leQuitadas();
    leitor.leOutras();
    // Dependants, sales and store credit belong to a debtor; for a creditor these lists stay empty
    // and the credit keeps its default.
    if (tipo == TipoFinanc::Receber) {
        MsgStatus("Listando dependentes...");
        leitor.leDependentes();
        // Every sale ever made without a customer is his.
        if (pessoa != consumidorSemCadastro) {
            MsgStatus("Disponibilizando cálculo da Proporção de Vendas...");
            leitor.leVendasAVista();
            leitor.leVendasPorMes();
        }
        MsgStatus("Calculando crédito disponível...");
        leitor.extrato.credito = CreditoDaLojaEmAberto(banco, pessoa);
    }
    retrato.confirma();
    return leitor.extrato;
}

Linha CabecalhoDoExtrato(Banco& banco, int pessoa)
{
    // `CabecalhoImpresso` reads these columns by name, so an alias cannot change here alone.
    // `c.obs` is the code of the notes and `obstext` their text. The LEFT JOINs keep a person who
    // has no city, seller, segment or notes.
    const auto linha = banco.linha(R"(
        SELECT c.codigo AS resp, c.nome, c.fantasia, c.cpfcgc, c.endereco, c.numero, c.bairro, cid.nome AS cidade,
               cid.uf AS estado, c.fone1, c.fone2, c.fax AS fone3, c.morad AS morafornec, c.limite, c.renda, c.posicao,
               c.spc AS dataspc, c.obs, o.obs AS obstext, c.emprego, c.cadastro::date, fun.nome AS vendedor, c.contato,
               s.nome AS segtonome
        FROM cliente c
        LEFT JOIN cidades cid ON cid.codigo = c.municipio
        LEFT JOIN obs o ON o.codigo = c.obs
        LEFT JOIN at_funario fun ON fun.codigo = c.at_funario
        LEFT JOIN clisegto s ON s.codigo = c.segto
        WHERE c.codigo = $1)",
                                   {pessoa});
    // Ends the operation when the code matches nobody, so there is always a row to return below.
    if (!linha)
        AbortaComMsg("Registro não encontrado.");
    return *linha;
}
