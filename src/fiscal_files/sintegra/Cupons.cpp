/*
 * Writes the records of retail sales and the closing stock. For each Z reduction, r60 writes a
 * 60M, its 60A totals and, if asked, its 60I items; r60R adds up the same kind of coupon items by
 * month. The daily totals of r61 come from the book instead, and the last group of a day and
 * series of model 02 is followed by its 61R records. Products pass through incItem on the way,
 * which is how record 75 learns of them.
 */
#include "core/Operador.h"
#include "core/Sessao.h"
#include "core/fiscal/SituacaoTributaria.h"
#include "fiscal_files/sintegra/Arquivo.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"
#include "stock/Inventario.h"

namespace {

/// The items of standing coupons from that day to before the other, of one printer or of all. Each `valor` has its
/// share of the sale's discount or surcharge.
Sql itensDeCupons(QDate inicio, QDate limite, const QString& serie)
{
    // The discount is spread in proportion. With items of 100.00 and descacres of -10.00, valor is
    // 90.00 and the factor 90 / 100, so an item of 40.00 counts 36.00. When the divisor is zero,
    // nullif gives null and the item keeps its subtotal. The text begins at the subquery, so each
    // caller puts its SELECT before it and its filter or order after.
    return {
        R"((SELECT v.data, d.coo, i.seq, i.codprod, trim(i.aliquota) AS aliquota, round(i.quant, 3) AS quant, i.unitario,
                       round(coalesce(i.subtotal * v.valor / nullif(v.valor - v.descacres, 0), i.subtotal), 2) AS valor
                FROM venda v
                JOIN fc_ecfops d ON d.codvnd = v.codigo
                JOIN fc_ecf e ON e.codigo = d.ecfcod AND $4 IN ('', trim(e.serial))
                JOIN vendai i ON i.nvenda = v.codigo AND i.seq <> 0
                WHERE v.flagvnd = 'CF' AND v.cancelado IS NULL AND v.codfil = $1 AND v.data >= $2 AND v.data < $3) item)",
        {CodFilialAtual(), inicio, limite, serie.trimmed()}};
}

/// One Z reduction, with its totals and its coupons' items.
class ReducaoNoSintegra {
public:
    ReducaoNoSintegra(ArquivoSintegra& arquivo, const Linha& reducao)
        : m_arquivo(arquivo)
        , m_reducao(reducao)
    {
    }

    void r60M();
    void r60A();
    void r60I();

private:
    RegistroSintegra inicia(const QString& tipo);
    void escreveTotal(const QString& situacao, Currency valor);
    void escreveTotal(const Linha& total);

    ArquivoSintegra& m_arquivo;
    // A reference: the row must outlive this object.
    const Linha& m_reducao;
    // Members are initialized in the order of their declaration, so this one and m_serie have to
    // stay below m_reducao, which they read.
    const QDate m_dia = m_reducao["ecfdtmovto"].data();
    const QString m_serie = m_reducao["serial"].texto().trimmed();
};

RegistroSintegra ReducaoNoSintegra::inicia(const QString& tipo)
{
    // The text also stays in andamento, where percorre finds it when it reports progress on the
    // items.
    MsgStatus(m_arquivo.andamento = QString("Processando %1 de %2 de %3...").arg(tipo, FormataData(m_dia), m_serie));
    return RegistroSintegra(tipo).fData(m_dia).texto(20, m_serie);
}

void ReducaoNoSintegra::r60M()
{
    const auto contador = [&](const char* coluna) { return m_reducao[coluna].inteiro(); };
    RegistroSintegra registro = inicia("60M");
    // documento keeps the last six digits, so a counter of 1234567 becomes 234567. The fields
    // written with numero end the run when the value is too wide.
    registro.numero(3, contador("ncaixa")).texto(2, "2D").documento(contador("cont1")).documento(contador("cont2"));
    registro.numero(6, contador("ecfcrz")).numero(3, contador("ecfcro"));
    m_arquivo.escreve(registro.valor(16, m_reducao["vndbruta"].valor()).valor(16, m_reducao["gt"].valor()).brancos(37));
}

// Cancellations and discounts come from the reduction itself and are written only above zero. The
// other totals come from its lines in the book, in their order there.
void ReducaoNoSintegra::r60A()
{
    for (const auto& [situacao, coluna] : {std::pair("CANC", "canc"), {"DESC", "descto"}}) {
        if (m_reducao[coluna].valor() > 0)
            escreveTotal(situacao, m_reducao[coluna].valor());
    }
    for (const Linha& total : m_arquivo.banco.AbreSQL(
             "SELECT * FROM fc_regsi WHERE codigo = $1 AND tributado + isento + outros > 0 ORDER BY id",
             {m_reducao["codigo"].inteiro()}))
        escreveTotal(total);
}

void ReducaoNoSintegra::escreveTotal(const QString& situacao, Currency valor)
{
    m_arquivo.escreve(inicia("60A").texto(4, situacao).valor(12, valor).brancos(79));
}

// The first positive column decides the line, in the order exempt, taxed, others. A taxed line is
// named by its rate, so 18% gives "1800" and 7% gives "0700", and it carries the base rather than
// the tax. Others need a tipoop of 4, written "N", or 5, written "F"; a different one stops the
// run.
void ReducaoNoSintegra::escreveTotal(const Linha& total)
{
    if (total["isento"].valor() > 0)
        return escreveTotal("I", total["isento"].valor());
    if (total["tributado"].valor() > 0)
        return escreveTotal(ComZeros(4, total["aliq"].valor().paraInteiro(2)), total["basecalc"].valor());
    if (total["outros"].valor() <= 0)
        AbortaComMsg("Informação incompleta para emissão do registro 60A.");
    const QString tipoOp = total["tipoop"].texto().trimmed();
    if (tipoOp != "4" && tipoOp != "5")
        AbortaComMsg("Tipo de Operação desconhecida em Outros: '" + tipoOp + "'.");
    escreveTotal(tipoOp == "4" ? "N" : "F", total["outros"].valor());
}

void ReducaoNoSintegra::r60I()
{
    // The start is the same for all the items of the reduction, so it is built once and copied for
    // each.
    const RegistroSintegra daReducao = inicia("60I").texto(2, "2D");
    m_arquivo.percorre(
        "SELECT * FROM" + itensDeCupons(m_dia, m_dia.addDays(1), m_serie) + "ORDER BY coo, seq",
        [&](const Linha& item) {
            const QString aliquota = item["aliquota"].texto();
            // An item with "T1800" and a value of 50.00 has a base of 50.00, a rate of "1800" and
            // a tax of 50.00 * 1800 / 10000 = 9.00. Otherwise the code is written whole, since
            // `mid(false)` starts at 0, and the zero base makes the tax zero too.
            const bool tributado = aliquota.startsWith(SituacaoTributaria::tributada);
            const Currency valor = item["valor"].valor();
            const Currency base = tributado ? valor : 0;
            RegistroSintegra registro = daReducao;
            // The query lets negative sequences through, and numero would refuse them.
            registro.documento(item["coo"].inteiro()).numero(3, std::abs(item["seq"].inteiro()));
            registro.texto(14, m_arquivo.incItem(item["codprod"].inteiro())).quant(13, item["quant"].valor());
            registro.valor(13, valor).valor(12, base).texto(4, aliquota.mid(tributado));
            m_arquivo.escreve(
                registro.valor(12, RoundToCurr(2, base * StrToInt2(aliquota.mid(1)) / 10'000)).brancos(16));
        });
}

/// Records 60R and 61R: a product's sales of a month at one rate.
void escreveResumo(ArquivoSintegra& arquivo, const QString& tipo, QDate mes, const Linha& produto)
{
    RegistroSintegra registro(tipo);
    registro.numero(2, mes.month()).numero(4, mes.year()).texto(14, arquivo.incItem(produto["codprod"].inteiro()));
    registro.quant(13, produto["quant"].valor()).valor(16, produto["valor"].valor()).valor(16, produto["base"].valor());
    // Just the digits of the rate are kept, so "T1800" fills the field with 1800.
    arquivo.escreve(registro.numero(4, StrToInt2(soNumero(produto["aliquota"].texto()))).brancos(54));
}

void r61R(ArquivoSintegra& arquivo, QDate dia, const QString& serie)
{
    // The sums change sign because sales leave the stock as negative movements, and numero refuses
    // negative values. The key of the sale is cast to text to match processo, and the series is
    // looked up in condicao. The range is a single day, though the record shows only its month and
    // year.
    const Sql produtos(R"(
        SELECT r.codigo AS codprod, r.info AS aliquota, -sum(r.quant) AS quant, -sum(r.quant * r.unitario) AS valor,
               -sum(r.quant * r.unitario) AS base
        FROM razaloja r
        JOIN venda v ON v.codigo::text = r.processo AND v.flagvnd = '02' AND v.cancelado IS NULL AND v.codfil = $1
                        AND v.condicao = $4
        WHERE r.movto = 'VE' AND r.info LIKE 'T%' AND r.data >= $2 AND r.data < $3
        GROUP BY 1, 2 ORDER BY 1, 2)",
                       {CodFilialAtual(), dia, dia.addDays(1), serie});
    arquivo.percorre(produtos, [&](const Linha& produto) { escreveResumo(arquivo, "61R", dia, produto); });
}

} // namespace

void r60(ArquivoSintegra& arquivo)
{
    // Cancellations of both taxes and opnf are joined into one amount, as are the two discounts,
    // for r60A to write. The order keeps the reductions of one printer together.
    const Resultado reducoes = arquivo.banco.AbreSQL(R"(
        SELECT z.*, e.serial, e.ncaixa, z.canc_icm + z.canc_iss + coalesce(z.opnf, 0) AS canc,
               z.desc_icm + z.desc_iss AS descto
        FROM fc_regs r
        JOIN fc_regsecf z USING (codigo)
        JOIN fc_ecf e ON e.codigo = z.codecf AND $4 IN ('', trim(e.serial))
        WHERE r.serie = 'ECF' AND r.posicao = 'F' AND r.codfil = $1 AND z.ecfdtmovto >= $2 AND z.ecfdtmovto < $3
        ORDER BY e.serial, r.numero)",
                                                     arquivo.lojaEPeriodo({arquivo.opcoes.serieDoEcf.trimmed()}));
    for (const Linha& linha : reducoes) {
        ReducaoNoSintegra reducao(arquivo, linha);
        // The 60M comes first, and the details of the same reduction follow it before the next one
        // begins.
        reducao.r60M();
        reducao.r60A();
        if (arquivo.opcoes.r60I)
            reducao.r60I();
    }
}

void r60R(ArquivoSintegra& arquivo)
{
    MsgStatus(arquivo.andamento = "Aguarde a geração do registro 60R...");
    const OpcoesSintegra& opcoes = arquivo.opcoes;
    // The value is gross and the base has the discount in it: 2 units at 10.00 with 10% off give
    // 20.00 and 18.00. A period over two months gives separate lines for each month. Only positive
    // sequences count here, while 60I takes the negative ones as well. The parameters come with
    // itensDeCupons, so lojaEPeriodo is not needed.
    const Sql resumos = R"(SELECT date_trunc('month', data)::date AS mes, codprod, aliquota, sum(quant) AS quant,
                                  sum(quant * round(unitario, 2)) AS valor, sum(valor) AS base FROM)"
        + itensDeCupons(opcoes.inicio, opcoes.fim.addDays(1), opcoes.serieDoEcf)
        + "WHERE aliquota LIKE 'T%' AND seq > 0 GROUP BY 1, 2, 3 ORDER BY 1, 2, 3";
    arquivo.percorre(resumos,
                     [&](const Linha& produto) { escreveResumo(arquivo, "60R", produto["mes"].data(), produto); });
}

void r61(ArquivoSintegra& arquivo)
{
    // The window sorts in the reverse of the final order, so its number 1 is the last row written
    // for that day, model and series. With rates 18 and 12 under one tipoop, 18 is written first
    // and 12 is marked as `ultimo`. If one order changes, the other must too, or the 61R would
    // land between the 61 lines. The notes listed by usp_NfceDeEnsaio are left out.
    const Sql grupos(R"(
        SELECT *, row_number() OVER (PARTITION BY dia, especie, serie ORDER BY tipoop DESC, aliq) = 1 AS ultimo
        FROM (SELECT r.dtemissao::date AS dia, r.especie, r.serie, coalesce(i.tipoop, '') AS tipoop, i.aliq,
                     min(r.numero) AS n1, max(r.numero) AS n2, sum(i.basecalc) AS basecalc, sum(i.tributado) AS tributado,
                     sum(i.isento) AS isento, sum(i.outros) AS outros
              FROM fc_regs r JOIN fc_regsi i ON i.codigo = r.codigo
              WHERE r.posicao = 'F' AND r.codfil = $1 AND r.dtemissao >= $2 AND r.dtemissao < $3
                AND r.especie IN ('02', '65')
                AND NOT EXISTS (SELECT FROM usp_NfceDeEnsaio($1) e
                                WHERE r.especie = '65' AND e.serie::text = r.serie AND e.numero = r.numero)
              GROUP BY 1, 2, 3, 4, 5) grupo
        ORDER BY dia, serie, especie, tipoop, aliq DESC)",
                     arquivo.lojaEPeriodo());
    arquivo.percorre(grupos, [&](const Linha& grupo) {
        const auto valor = [&](const char* coluna) { return grupo[coluna].valor(); };
        RegistroSintegra registro("61");
        registro.brancos(28)
            .fData(grupo["dia"].data())
            .texto(2, grupo["especie"].texto())
            .texto(3, grupo["serie"].texto());
        registro.brancos(2).documento(grupo["n1"].inteiro()).documento(grupo["n2"].inteiro());
        // The total takes "outros" with its sign, while its own field stops at zero. A base of
        // 110.00 with -10.00 in others gives a total of 100.00 and others of 0.00.
        registro.valor(13, valor("basecalc") + valor("isento") + valor("outros")).valor(13, valor("basecalc"));
        registro.valor(12, valor("tributado")).valor(13, valor("isento")).valor(13, OutrosDe(grupo));
        arquivo.escreve(registro.valor(4, valor("aliq")).brancos(1));
        // r61R reads model 02 sales only, so groups of model 65 have nothing to call it for.
        if (grupo["ultimo"].logico() && grupo["especie"].texto() == "02")
            r61R(arquivo, grupo["dia"].data(), grupo["serie"].texto());
    });
}

void r74(ArquivoSintegra& arquivo)
{
    const QDate dia = arquivo.opcoes.fim;
    for (const tEst_Inventario& saldo :
         est_GeraInventario(arquivo.banco, {.data = dia, .agrupTipo = true, .soDaFilialAtual = true})) {
        // Zero has nothing to declare, and a negative balance would make quant throw.
        if (saldo.qt <= 0)
            continue;
        RegistroSintegra registro("74");
        // The quantity has three implied decimals and the value two: 3 units at 2.35 are written
        // as 3000 and 705, with zeros in front.
        registro.fData(dia).texto(14, arquivo.incItem(saldo.codigo)).quant(13, saldo.qt);
        // The goods are ours and in our hands, so no other owner is named.
        arquivo.escreve(registro.valor(13, RoundToCurr(2, saldo.qt * saldo.ct)).numero(1, 1).fCpfCgc({}).brancos(61));
    }
}
