/*
 * Computes check codes from the columns of fiscal rows, stores them in `assinatura` and inserts
 * the matching shadows in `regr`. Codes are stored before shadows are derived, because the shadows
 * of reductions, totalisers and items copy the code into `flagstr`. `sombrasDevidas` defines which
 * shadows are due, and both the writer `gravaSombras` and the checker `HaAlteracaoManualPaf` use
 * it: a change there alters what is written and what is expected at once.
 */
#include "fiscal_devices/paf/Selos.h"

#include "fiscal_devices/paf/AssinaturasFiscais.h"
#include "platform/Formatos.h"

namespace {

/// The shadow that each fiscal row should have. `dono` is the printer, reduction or sale that it belongs to.
constexpr const char* sombrasDevidas = R"((
    SELECT '2D' AS tipo, codigo, codigo AS ecfcod, NULL::timestamp AS dtmovto, '' AS flagstr, codigo AS dono FROM fc_ecf
    UNION ALL
    SELECT '02', z.codigo, z.codecf, z.ecfdtmovto, z.assinatura, z.codigo
    FROM fc_regsecf z JOIN fc_regs r ON r.codigo = z.codigo AND r.posicao = 'F'
    UNION ALL
    SELECT '03', z.codigo, z.codecf, z.ecfdtmovto, t.assinatura, z.codigo
    FROM fc_regsecf z JOIN fc_regsi t ON t.codigo = z.codigo
    UNION ALL
    SELECT '05', v.codigo, d.ecfcod, v.data, i.assinatura, v.codigo
    FROM venda v JOIN fc_ecfops d ON d.codvnd = v.codigo JOIN vendai i ON i.nvenda = v.codigo
    UNION ALL
    SELECT '06', d.coo, d.ecfcod, v.data, '', v.codigo FROM venda v JOIN fc_ecfops d ON d.codvnd = v.codigo
    UNION ALL
    SELECT '07', m.chavepri, d.ecfcod, m.data, '', d.codvnd
    FROM fc_ecfops d JOIN movpdv m ON m.processo = d.codvnd AND m.movto IN ('VE', 'VE-')) s)";

// Inserts the shadows of the given types and owner that `regr` still lacks. `flagstr` is part of
// the match, so a row whose code has changed since its last sealing gets a second shadow beside
// the first, which `HaAlteracaoManualPaf` would then count as one too many for items and
// totalisers.
void gravaSombras(Banco& banco, const QStringList& tipos, int dono)
{
    banco.ExecutaSQL(
        Sql("INSERT INTO regr (tipo, codigo, ecfcod, dtmovto, flagstr) SELECT tipo, codigo, ecfcod, dtmovto, flagstr FROM")
        + sombrasDevidas
        + Sql(R"(WHERE tipo = ANY($1) AND dono = $2 AND NOT EXISTS (
                                  SELECT 1 FROM regr g
                                  WHERE g.tipo = s.tipo AND g.codigo = s.codigo AND g.ecfcod = s.ecfcod AND g.flagstr = s.flagstr))",
              {tipos, dono}));
}

// The unit is filled in first and the updated rows are read back, because the unit is part of the
// item's code: a code made from the old unit would not agree with the stored row. The codes then
// return in one statement, as two parallel arrays paired by position and matched by `seq`.
void selaItens(Banco& banco, int venda)
{
    const Resultado itens = banco.AbreSQL(R"(
        UPDATE vendai i SET unidade = coalesce(nullif(i.unidade, ''), (SELECT un FROM estoque WHERE codigo = i.codprod), '')
        WHERE nvenda = $1 RETURNING *)",
                                          {venda});
    QList<int> numeros;
    QStringList codigos;
    for (const Linha& item : itens) {
        numeros << item["seq"].inteiro();
        codigos << AssinaturaDoItem(item);
    }
    banco.ExecutaSQL(R"(UPDATE vendai i SET assinatura = a.codigo FROM unnest($2::integer[], $3::text[]) a (seq, codigo)
                        WHERE i.nvenda = $1 AND i.seq = a.seq)",
                     {venda, numeros, codigos});
}

// Reads the row that `quais` selects, computes its code and updates by the same condition. The
// condition has to single out one row: the code is made from one row, yet the update reaches
// whatever matches. If nothing matches, nothing happens.
void assina(Banco& banco, const QString& tabela, const Sql& quais, QString (*assinaturaDe)(const Linha&))
{
    if (const auto linha = banco.linha(Sql("SELECT * FROM " + Identificador(tabela)) + quais.comoWhere()))
        banco.atualiza(tabela, {{"assinatura", assinaturaDe(*linha)}}, quais);
}

} // namespace

void SelaEcf(Banco& banco, int ecfcod)
{
    assina(banco, "fc_ecf", Sql("codigo = $1", {ecfcod}), AssinaturaDoEcf);
    gravaSombras(banco, {"2D"}, ecfcod);
}

void SelaDocumentoEcf(Banco& banco, int ecfcod, int coo)
{
    assina(banco, "fc_ecfops", Sql("ecfcod = $1 AND coo = $2", {ecfcod, coo}), AssinaturaDoDocumento);
}

void SelaVendaEcf(Banco& banco, int venda)
{
    // `selado` has to be read before the sealing below, since this function itself inserts the
    // '06' shadow that it looks for. Read afterwards, a first sealing would pass for a repeated
    // one and the items would stay without codes.
    const auto cupom = banco.linha(R"(
        SELECT ecfcod, coo, EXISTS (SELECT 1 FROM regr WHERE tipo = '06' AND codigo = d.coo AND ecfcod = d.ecfcod) AS selado
        FROM fc_ecfops d WHERE codvnd = $1)",
                                   {venda});
    if (!cupom)
        return;
    SelaDocumentoEcf(banco, (*cupom)["ecfcod"].inteiro(), (*cupom)["coo"].inteiro());
    // The sale's own code is renewed even when its items are sealed already, because it covers the
    // cancellation, which comes after the first sealing.
    assina(banco, "venda", Sql("codigo = $1", {venda}), AssinaturaDaVenda);
    // Items are sealed once, or a cancellation would make good whatever was done to them meanwhile.
    if ((*cupom)["selado"].logico())
        return gravaSombras(banco, {"07"}, venda);
    // The codes must be in `vendai` before the next step copies them into the '05' shadows.
    selaItens(banco, venda);
    gravaSombras(banco, {"05", "06", "07"}, venda);
}

void SelaReducaoZ(Banco& banco, int codigo)
{
    // The reduction's code is made from columns of both tables, hence the join.
    for (const Linha& reducao :
         banco.AbreSQL("SELECT * FROM fc_regs JOIN fc_regsecf USING (codigo) WHERE codigo = $1", {codigo}))
        banco.ExecutaSQL("UPDATE fc_regsecf SET assinatura = $2 WHERE codigo = $1",
                         {codigo, AssinaturaDaReducao(reducao)});
    // The totalisers of a reduction share its `codigo`, so each is updated by its `id`. Updating
    // by `codigo` would leave them all with the code of the last one.
    for (const Linha& total : banco.AbreSQL("SELECT * FROM fc_regsi WHERE codigo = $1", {codigo}))
        banco.ExecutaSQL("UPDATE fc_regsi SET assinatura = $2 WHERE id = $1",
                         {total["id"].inteiro(), AssinaturaDoTotalizador(total)});
    // A '02' shadow is due only while `fc_regs.posicao` is 'F'. A reduction in another position
    // gets its codes here, but no '02' shadow.
    gravaSombras(banco, {"02", "03"}, codigo);
}

QString AssinaturaDoEcf(const Linha& l)
{
    return fisco_AssinaturaEcf(l["ncaixa"].inteiro(), l["serial"].texto());
}

QString AssinaturaDoDocumento(const Linha& l)
{
    return fisco_AssinaturaDocumentoEcf({.ecfcod = l["ecfcod"].inteiro(),
                                         .ccf = l["ccf"].inteiro(),
                                         .coo = l["coo"].inteiro(),
                                         .fim = l["dthorafinal"].dataHora(),
                                         .flagOp = l["flagop"].texto(),
                                         .venda = l["codvnd"].inteiro(),
                                         .cdc = l["cdc"].inteiro(),
                                         .gnf = l["gnf"].inteiro()});
}

QString AssinaturaDaVenda(const Linha& l)
{
    return fisco_AssinaturaVenda(l["valor"].valor(), !l["cancelado"].nulo());
}

QString AssinaturaDoItem(const Linha& l)
{
    return fisco_AssinaturaVendaItem({.produto = l["codprod"].inteiro(),
                                      .un = l["unidade"].texto(),
                                      .item = l["seq"].inteiro(),
                                      .subtotal = l["subtotal"].valor(),
                                      .quant = l["quant"].valor(),
                                      .unitario = l["unitario"].valor()});
}

QString AssinaturaDaReducao(const Linha& l)
{
    return fisco_AssinaturaReducaoZ({.ecfcod = l["codecf"].inteiro(),
                                     .crz = l["ecfcrz"].inteiro(),
                                     .coo = l["numero"].inteiro(),
                                     .vendaBruta = l["vndbruta"].valor(),
                                     .emissao = l["dtemissao"].dataHora(),
                                     .movimento = l["ecfdtmovto"].data(),
                                     .cro = l["ecfcro"].inteiro()});
}

QString AssinaturaDoTotalizador(const Linha& l)
{
    return fisco_AssinaturaTotalizador({.codigo = l["codigo"].inteiro(),
                                        .indice = l["indicealiq"].inteiro(),
                                        .tipoOp = StrToInt2(l["tipoop"].texto()),
                                        .aliquota = l["aliq"].valor()});
}

// Computes the code again from the row as it now stands and compares it with the stored one, so it
// reads `regr` for nothing and tells nothing about shadows.
bool EcfAlteradoPaf(Banco& banco, int ecfcod)
{
    const auto ecf = banco.linha("SELECT * FROM fc_ecf WHERE codigo = $1", {ecfcod});
    return !ecf || (*ecf)["assinatura"].texto() != AssinaturaDoEcf(*ecf);
}

bool HaAlteracaoManualPaf(Banco& banco, int ecfcod, const PeriodoPaf& periodo)
{
    // Only items and totalisers are told apart by their check codes.
    const Sql chaves("SELECT tipo, codigo, CASE WHEN tipo IN ('03', '05') THEN flagstr END FROM");
    // The end is exclusive and one day later, to take in the whole last day: for a period ending
    // on 31 March, a sale at 23:59 that day is before 1 April and counts. Printers are let through
    // by type, as their shadow has a null `dtmovto`, which would fail both date comparisons.
    const Sql doPeriodo("WHERE ecfcod = $1 AND (tipo = '2D' OR dtmovto >= $2 AND dtmovto < $3)",
                        {ecfcod, periodo.inicio, periodo.fim.addDays(1)});
    // Subtracts the due and the stored shadows from each other, as one direction alone would miss
    // either insertions or deletions. `EXCEPT ALL` respects repetition: three equal rows due
    // against two stored leave one over, where a plain `EXCEPT` would leave none.
    return banco
        .escalar(
            Sql("WITH devidas AS (") + chaves + sombrasDevidas + doPeriodo + "), gravadas AS (" + chaves + "regr"
            + doPeriodo
            + ") SELECT EXISTS (TABLE devidas EXCEPT ALL TABLE gravadas) OR EXISTS (TABLE gravadas EXCEPT ALL TABLE devidas)")
        .logico();
}
