#include "core/Operador.h"
#include "core/fiscal/SituacaoTributaria.h"
#include "core/fiscal/TributosDoItem.h"
#include "fiscal_files/escrituracao/CargaComum.h"
#include "fiscal_files/escrituracao/ContasContabeis.h"
#include "fiscal_files/sped/Geracao.h"
#include "platform/Formatos.h"
#include "platform/Percentual.h"
#include "platform/Texto.h"

namespace {

/// Stands for what a reduction totalled and no coupon shows.
constexpr int produtoDaDiferenca = 999999;
constexpr int cfopVenda = 5102, cfopVendaSubstituida = 5405;

/// The CST of a printer's tax code, such as "F1" or "T1800"; empty for one that is not of ICMS.
QString cstDoCodigo(const QString& codigo)
{
    // Only the first character decides, so T1800 and T0700 both give 000; the rate itself is read
    // elsewhere.
    static const QMap<QString, QString> cst{{SituacaoTributaria::isenta, "040"},
                                            {SituacaoTributaria::naoTributada, "041"},
                                            {SituacaoTributaria::substituida, "060"},
                                            {SituacaoTributaria::tributada, "000"}};
    return cst.value(codigo.left(1));
}

/// One Z reduction, whose totalisers its coupons' items must account for exactly.
class ReducaoNoSped {
public:
    ReducaoNoSped(GeracaoSped& sped, t0140& loja, const Linha& linha);

    tC405 reune();

private:
    void IncTotalizadorC420(const QString& codigo, int indice, Currency valor);
    QString codigoDoTotalizador(const Linha& total) const;
    void reuneTotalizadores();
    void reuneCupons();
    void incluiItem(const Linha& item);
    void incluiDiferencas();
    void AcumulaItemC470(tC420& totalizador, const Linha& item, Currency valor);

    GeracaoSped& m_sped;
    t0140& m_loja;
    // Held by reference, so the row must outlive this object. pC400 builds and uses the object
    // within one expression, while its row is still there.
    const Linha& m_linha;
    tC405 m_reducao;
    // Ledger account for each of the two sale CFOPs, looked up once per reduction rather than for
    // each item.
    QMap<int, int> m_contaDoCfop;
};

// The final COO is one below the row's number: a numero of 500 gives 499.
ReducaoNoSped::ReducaoNoSped(GeracaoSped& sped, t0140& loja, const Linha& linha)
    : m_sped(sped)
    , m_loja(loja)
    , m_linha(linha)
    , m_reducao{.DT_DOC = linha["ecfdtmovto"].data(),
                .CRO = linha["ecfcro"].inteiro(),
                .CRZ = linha["ecfcrz"].inteiro(),
                .NUM_COO_FIN = linha["numero"].inteiro() - 1,
                .GT_FIN = linha["gt"].valor(),
                .VL_BRT = linha["vndbruta"].valor()}
{
    for (const int cfop : {cfopVenda, cfopVendaSubstituida})
        m_contaDoCfop[cfop] = Escrit_GrupoCfop(sped.banco, cfop, loja.filial.codigo);
}

// The order matters: items can only be matched to totalisers already loaded, and the differences
// are known only after all the coupons. The result is moved out, so call this once per object.
tC405 ReducaoNoSped::reune()
{
    reuneTotalizadores();
    reuneCupons();
    // Differences are attached to the last coupon, so there has to be one. With a final COO of 499
    // the placeholder gets 498; if no difference is added to it, it stays empty and escreveCupom
    // leaves it out.
    if (m_reducao.RegC460.isEmpty())
        m_reducao.RegC460.append({.NUM_DOC = m_reducao.NUM_COO_FIN - 1, .DT_DOC = m_reducao.DT_DOC});
    incluiDiferencas();
    return std::move(m_reducao);
}

// The whole value starts as unexplained. A total of zero is not kept, so an item that matches no
// other totaliser makes incluiItem end the operation.
void ReducaoNoSped::IncTotalizadorC420(const QString& codigo, int indice, Currency valor)
{
    if (valor != 0)
        m_reducao.RegC420.append({.COD_TOT_PAR = codigo, .VLR_ACUM_TOT = valor, .NR_TOT = indice, .semItens = valor});
}

QString ReducaoNoSped::codigoDoTotalizador(const Linha& total) const
{
    const QString operacao = TextoAparado(total, "tipoop");
    // A blank rate type is padded to "I" and so counts as ICMS.
    const QString imposto = TextoAparado(total, "tipoaliq").leftJustified(1, u'I');
    const bool icms = imposto == "I";
    // The rate becomes four digits with two implied decimals: 18.00 gives T1800 and 7.00 gives
    // T0700, or S0700 when the type is not ICMS.
    if (operacao == "1")
        return (icms ? "T" : "S") + ComZeros(4, total["aliq"].valor().paraInteiro(2));
    if (operacao == "2")
        return icms ? "I1" : "I2";
    if (operacao == "4")
        return icms ? "N1" : "N2";
    if (operacao == "5")
        return icms ? "F1" : "FS1";
    // Any other operation type, "3" included, ends the operation here, since a total without a
    // code cannot be written in C420.
    AbortaComMsg(
        QString("Falha na geração de registro C420 do ECF '%1' em %2.\nNão foi possível determinar o Código do "
                "totalizador, conforme Tabela 4.4.6 do Ato COTEPE/ICMS.\n\n     Tipo Operação:  '%3'\n"
                "     Tipo Alíquota:  '%4'")
            .arg(TextoAparado(m_linha, "serial"), FormataData(m_reducao.DT_DOC), operacao, imposto));
}

void ReducaoNoSped::reuneTotalizadores()
{
    // These come from columns of the reduction itself and have no rate index; the 0 given here is
    // written as a blank field in C420.
    for (const auto& [codigo, coluna] : {std::pair("Can-T", "canc_icm"),
                                         {"Can-S", "canc_iss"},
                                         {"DT", "desc_icm"},
                                         {"DS", "desc_iss"},
                                         {"AT", "acres_icm"},
                                         {"AS", "acres_iss"}})
        IncTotalizadorC420(codigo, 0, m_linha[coluna].valor());
    // The sort order also settles which totaliser an item draws on when several match, because
    // incluiItem takes the first.
    for (const Linha& total : m_sped.banco.AbreSQL("SELECT *, basecalc + isento + outros AS acumulado FROM fc_regsi"
                                                   " WHERE codigo = $1 ORDER BY tipoop, indicealiq, id",
                                                   {m_linha["codigo"].inteiro()}))
        IncTotalizadorC420(codigoDoTotalizador(total), total["indicealiq"].inteiro(), total["acumulado"].valor());
}

/// A coupon belongs to the day it was opened, also when it was paid after midnight.
void ReducaoNoSped::reuneCupons()
{
    // The sale's date picks the reduction, while the coupon shows the date of its final time. A
    // sale dated the 31st and finished at 00:10 on the 1st goes into the reduction of the 31st,
    // with a coupon dated the 1st. Cancelled sales and printer operations without a final time are
    // left out.
    const Resultado itens =
        m_sped.banco.AbreSQL(R"(
        SELECT o.coo, o.dthorafinal::date AS dia, i.*
        FROM venda v
        JOIN fc_ecfops o ON o.codvnd = v.codigo AND o.ecfcod = $1 AND o.dthorafinal IS NOT NULL,
        LATERAL usp_r460(v.codigo) i
        WHERE v.cancelado IS NULL AND v.data >= $2 AND v.data < $3
        ORDER BY o.coo, i.seq)",
                             {m_linha["codecf"].inteiro(), m_reducao.DT_DOC, m_reducao.DT_DOC.addDays(1)});
    for (const Linha& item : itens) {
        const int coo = item["coo"].inteiro();
        // A new coupon starts when the COO changes, which works only because the query sorts by
        // COO; otherwise one coupon could be split into several.
        if (m_reducao.RegC460.isEmpty() || m_reducao.RegC460.last().NUM_DOC != coo)
            m_reducao.RegC460.append({.NUM_DOC = coo, .DT_DOC = item["dia"].data()});
        incluiItem(item);
    }
}

void ReducaoNoSped::incluiItem(const Linha& item)
{
    const QString codigo = TextoAparado(item, "aliquota");
    // Taxed codes must match in full, since each rate has its own total: T1800 never draws on
    // T0700. Other codes match by first letter alone, so an item with F meets the total F1.
    const auto totalizador = std::ranges::find_if(m_reducao.RegC420, [&](const tC420& total) {
        return codigo.startsWith(SituacaoTributaria::tributada) ? total.COD_TOT_PAR == codigo
                                                                : total.COD_TOT_PAR.left(1) == codigo.left(1);
    });
    if (totalizador == m_reducao.RegC420.end())
        AbortaComMsg(QString("Alíquota registrado em item no Cupom Fiscal desconhecido na Redução Z.\nVerifique o "
                             "registro e tente novamente.\n    COO: %1\n    Código Item: %2\n    Quantidade: %3\n"
                             "    Alíquota: %4")
                         .arg(item["coo"].texto(), item["codprod"].texto(), CurrToStr(item["quant"].valor()), codigo));
    // An item counts for no more than its totaliser still has. With a total of 100.00, items of
    // 60.00 and 50.00 count as 60.00 and 40.00, and a third one is dropped just below.
    const Currency valor = std::min(RoundToCurr(2, item["vl_item"].valor()), totalizador->semItens);
    if (valor <= 0)
        return;
    // Items with nothing left to count have already returned, so a code without a CST ends the
    // operation only when its value would be recorded.
    if (cstDoCodigo(codigo).isEmpty())
        AbortaComMsg("Alíquota em item de cupom fiscal desconhecido: '" + codigo + "'.");
    AcumulaItemC470(*totalizador, item, valor);
}

void ReducaoNoSped::incluiDiferencas()
{
    for (tC420& totalizador : m_reducao.RegC420) {
        if (totalizador.semItens <= 0 || cstDoCodigo(totalizador.COD_TOT_PAR).isEmpty())
            continue;
        const auto item = m_sped.banco.linha(R"(
            SELECT $1::integer AS codprod, 1 AS quant, 'UN' AS un, cstpis AS cst_piscof, naturezapis, aliqpis,
                   aliqcofins AS aliqcof, false AS gravado
            FROM usp_Escrit_Produto($1, $2, false))",
                                             {produtoDaDiferenca, m_loja.filial.codigo});
        // RecusaItemSemCadastro does not return, so the row is known to exist when it is
        // dereferenced below.
        if (!item)
            RecusaItemSemCadastro(produtoDaDiferenca);
        AcumulaItemC470(totalizador, *item, totalizador.semItens);
    }
}

// Builds one item and posts it wherever it counts: the cited products, the sums for Contribuições
// or the unit for ICMS/IPI, the totaliser's balance, the C490 breakdown and the last coupon. It
// needs a coupon in RegC460 and a code that has a CST. The value is the capped one from the
// caller, not the price on the coupon.
void ReducaoNoSped::AcumulaItemC470(tC420& totalizador, const Linha& linha, Currency valor)
{
    const QString& codigo = totalizador.COD_TOT_PAR;
    // The Simples Nacional rule is asked for only when the row is not marked as gravado; a marked
    // row goes in with its own rates even in such a store.
    const bool simples = !linha["gravado"].logico() && m_loja.filial.isSimplesNacional();
    const PisCofinsDoItem contribuicoes = fisco_PisCofinsDoItem(
        {TextoAparado(linha, "cst_piscof"), linha["aliqpis"].valor(), linha["aliqcof"].valor()}, simples);
    // CFOP, CST and ICMS rate come from the totaliser's code and not from the item, so they agree
    // with C420. For T1800, the digits after the letter give 1800, which with two decimals is
    // 18.00.
    tEscrit_Itens item{.codprod = linha["codprod"].inteiro(),
                       .quant = linha["quant"].valor(),
                       .cfop = codigo.startsWith(SituacaoTributaria::substituida) ? cfopVendaSubstituida : cfopVenda,
                       .cst = cstDoCodigo(codigo),
                       .aliqIcms = codigo.startsWith(SituacaoTributaria::tributada)
                           ? Currency::deInteiro(StrToInt2(codigo.mid(1)), 2)
                           : 0,
                       .cstPis = contribuicoes.cst,
                       .aliqPis = contribuicoes.aliqPis,
                       .aliqCofins = contribuicoes.aliqCofins,
                       .naturezaPis = TextoAparado(linha, "naturezapis"),
                       .vProduto = valor,
                       .vTotal = valor};
    item.cstCofins = item.cstPis;
    item.contaContabil = m_contaDoCfop[item.cfop];
    // A rate of zero leaves the base at zero too. An item of 200.00 at 1.65% has a base of 200.00
    // and PIS of 3.30.
    item.vBcPis = item.aliqPis > 0 ? valor : 0;
    item.vBcCofins = item.aliqCofins > 0 ? valor : 0;
    item.vPis = Percentual(item.vBcPis, item.aliqPis);
    item.vCofins = Percentual(item.vBcCofins, item.aliqCofins);

    m_loja.citados->IncItem(item.codprod);
    if (m_sped.Contribuicoes)
        m_reducao.RegC481.soma(item, valor, item.codprod);
    else
        item.un = m_loja.citados->IncUnidade(linha["un"].texto());
    // The value was passed by copy, so when incluiDiferencas hands over the whole balance, this
    // brings it to exactly zero.
    totalizador.semItens -= valor;
    // The operation's value always counts, but the ICMS base only when there is a rate: exempt and
    // substituted sales add zero to it.
    AnaliticoDe(m_reducao.RegC490, item).somaNaBase(valor, item.aliqIcms > 0 ? valor : 0);
    m_reducao.RegC460.last().RegC470 << item;
}

void escreveProdutos(GeracaoSped& sped, const LinhasPisCof& produtos)
{
    for (const auto& [registro, linhas] : {std::pair("C481", &produtos.pis), {"C485", &produtos.cofins}}) {
        for (const tLinhaPisCof& linha : *linhas)
            sped.w(registro,
                   {linha.CST, linha.VL_ITEM, linha.VL_BC, {linha.ALIQ, 4}, "", "", linha.valor(), linha.COD_ITEM, ""});
    }
}

void escreveCupom(GeracaoSped& sped, const tC460& cupom)
{
    const QList<tEscrit_Itens>& itens = cupom.RegC470;
    // Empty are the placeholder that received no difference and a coupon whose items all came
    // after their totals were used up.
    if (itens.isEmpty())
        return;
    sped.w("C460",
           {"2D", "00", cupom.NUM_DOC, cupom.DT_DOC, SomaDe(itens, &tEscrit_Itens::vTotal),
            SomaDe(itens, &tEscrit_Itens::vPis), SomaDe(itens, &tEscrit_Itens::vCofins), "", ""});
    for (const tEscrit_Itens& item : itens)
        sped.w("C470",
               {item.codprod,
                {item.quant, 3},
                {Currency(), 3},
                item.un,
                item.vTotal,
                item.cst,
                item.cfop,
                item.aliqIcms,
                item.vPis,
                item.vCofins});
}

void escreveReducao(GeracaoSped& sped, const tC405& reducao)
{
    sped.w("C405", {reducao.DT_DOC, reducao.CRO, reducao.CRZ, reducao.NUM_COO_FIN, reducao.GT_FIN, reducao.VL_BRT});
    // Contribuições takes only the sums by product, so the totalisers, coupons and ICMS breakdown
    // below are for ICMS/IPI alone.
    if (sped.Contribuicoes)
        return escreveProdutos(sped, reducao.RegC481);
    for (const tC420& total : reducao.RegC420)
        sped.w("C420", {total.COD_TOT_PAR, total.VLR_ACUM_TOT, SePositivo(total.NR_TOT), ""});
    for (const tC460& cupom : reducao.RegC460)
        escreveCupom(sped, cupom);
    for (const tAnalitico& linha : reducao.RegC490)
        sped.w("C490",
               {linha.CST_ICMS, linha.CFOP, linha.ALIQ_ICMS, linha.VL_OPR, linha.VL_BC_ICMS, linha.VL_ICMS, ""});
}

} // namespace

void pC400(GeracaoSped& sped, t0140& loja)
{
    MsgStatus("Verificando Reduções Z ...");
    // The printer's serial is appended after the store and period, as $4; an empty one lets all
    // printers through. The sort keeps a printer's reductions together and in order of number.
    const Resultado reducoes = sped.banco.AbreSQL(R"(
        SELECT z.*, r.numero, e.modelo, e.serial, e.ncaixa
        FROM fc_regs r
        JOIN fc_regsecf z USING (codigo)
        JOIN fc_ecf e ON e.codigo = z.codecf AND $4 IN ('', trim(e.serial))
        WHERE r.serie = 'ECF' AND r.posicao = 'F' AND r.codfil = $1 AND z.ecfdtmovto >= $2 AND z.ecfdtmovto < $3
        ORDER BY e.serial, e.ncaixa, r.numero, z.ecfdtmovto)",
                                                  sped.lojaEPeriodo(loja.filial.codigo, {sped.soDoEcf()}));
    for (int feitas = 0; const Linha& linha : reducoes) {
        const QString serial = TextoAparado(linha, "serial");
        const QDate dia = linha["ecfdtmovto"].data();
        // Qt counts Monday as 1 and Sunday as 7; the sum turns that into Sunday 1, Monday 2, up to
        // Saturday 7.
        sped.informa(QString("(Reduções Z) - ECF: %1\nCupons Fiscais [dia %2 - %3]")
                         .arg(serial, QString::number(dia.day()), RetornarSemana(dia.dayOfWeek() % 7 + 1)),
                     ++feitas, reducoes.tamanho());
        // This reference is still in use after the reduction is built, so nothing that reune calls
        // may add to loja.RegC400.
        tC400& ecf = loja.RegC400.linhaDe(
            {.ECF_MOD = TextoAparado(linha, "modelo"), .ECF_FAB = serial, .ECF_CX = linha["ncaixa"].inteiro()});
        ecf.RegC405 << ReducaoNoSped(sped, loja, linha).reune();
    }
}

void sC400(GeracaoSped& sped, const t0140& loja)
{
    for (const tC400& ecf : loja.RegC400) {
        sped.w("C400", {"2D", ecf.ECF_MOD, ecf.ECF_FAB, ecf.ECF_CX});
        for (const tC405& reducao : ecf.RegC405)
            escreveReducao(sped, reducao);
    }
}
