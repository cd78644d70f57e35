/*
 * Plays one fixed fiscal day on the virtual printer and fills the central database with matching
 * rows, so that tests can work from both sides of the same movement. The constructor pins the
 * clock and hooks exporta into the till as its movement export; vendeEReduz then makes the sales
 * and issues the Z reduction. The export copies reductions and register rows from the till, adds
 * the sales by script and seals the records. The amounts in the script repeat those sold on the
 * printer, so a change to one side must be made to the other.
 */
#include "fiscal_devices/paf/DiaFiscal.h"

#include "fiscal_devices/ecf/ReducaoZ.h"
#include "fiscal_devices/ecf/TextoEcf.h"
#include "fiscal_devices/paf/Selos.h"
#include "platform/Arquivos.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"

DiaFiscal::DiaFiscal()
{
    // The date is repeated in the name built by arquivoDoDia and in the SQL of exporta, so the
    // three must change together.
    AjustaRelogio(QDateTime({2026, 3, 10}, {9, 0}));
    caixa.ecf.exportaMovimento = [this] { exporta(); };
}

void DiaFiscal::vendeEReduz()
{
    vendeNoEcf({.codigo = "1", .nome = "CAFÉ", .quant = 1, .unitario = 25});
    vendeNoEcf({.codigo = "2", .nome = "AZEITE", .quant = 1, .unitario = 20});
    vendeNoEcf({.codigo = "3", .nome = "CERVEJA", .cst = "F", .quant = 1, .unitario = 30});
    ASSERT_TRUE(ecf.ecf_CancelaItemGenerico(2));
    // The item is cancelled directly on the printer, which leaves the till's subtotal at 75;
    // taking 20 off by hand brings it to 55 before the discount of 5.
    caixa.venda.subtotal -= 20;
    fechaNoEcf(-5);
    // 1.5 x 12 = 18, plus the surcharge of 2, gives the 20 paid by card.
    vendeNoEcf({.codigo = "4", .nome = "OVOS", .cst = "I", .quant = 1.5_rs, .unitario = 12, .descAcres = 2});
    caixa.pagamento.ValorCT = 20;
    fechaNoEcf();
    ImprimeGerencialEcf(caixa, {"AVISO"});
    EmiteReducaoZ(caixa);
}

QString DiaFiscal::arquivoDoDia() const
{
    return pasta + "Registros PAF-ECF/990101" + serieDoEcfDeTeste.right(14) + "10032026.txt";
}

void DiaFiscal::exporta()
{
    for (const QString& arquivo : ArquivosDeReducaoZ())
        exportaReducao(arquivo);
    // The export can run more than once. Reductions are checked one by one, but the register and
    // the sales are written only while fc_ecfops is empty.
    if (banco.linha("SELECT 1 FROM fc_ecfops"))
        return;
    for (const EcfOpDbf& d : base.ecfop.todas()) {
        banco.insere("fc_ecfops",
                     {{"ecfcod", d.ecfcod},
                      {"coo", d.coo},
                      {"ccf", d.ccf},
                      {"gnf", d.gnf},
                      {"grg", d.grg},
                      {"flagop", d.movto},
                      {"dthorafinal", d.data}});
        SelaDocumentoEcf(banco, d.ecfcod, d.coo);
    }
    // Sale codes follow 70 + coo, so coupons 1 and 2 become sales 71 and 72, and the update ties
    // each RV row to its sale. Sale 71 skips seq 2, the cancelled item: 25 + 30 - 5 = 50. The last
    // two movpdv rows differ in movto or codfil from those of the two sales.
    banco.executaRoteiro(R"(
        INSERT INTO venda (codigo, data, resp, valor, descacres) VALUES (71, '2026-03-10 09:00', 1, 50, -5), (72, '2026-03-10 09:01', NULL, 20, 0);
        INSERT INTO vendai (nvenda, seq, codprod, quant, unitario, descacres, subtotal, aliquota)
        VALUES (71, 1, 1, 1, 25, 0, 25, 'T1800'), (71, 3, 3, 1, 30, 0, 30, 'F'), (72, 1, 4, 1.5, 12, 2, 20, 'I');
        INSERT INTO movpdv (movto, processo, data, especie, valor, coduser, codfil)
        VALUES ('VE', 71, '2026-03-10 09:00', 'DN', 50, 2, 1), ('VE', 72, '2026-03-10 09:01', 'CT', 20, 2, 1),
               ('RE', 71, '2026-03-10 09:02', 'DN', 9, 2, 1), ('VE', 90, '2026-03-10 09:03', 'DN', 400, 2, 2);
        UPDATE fc_ecfops SET codvnd = 70 + coo WHERE flagop = 'RV')");
    SelaVendaEcf(banco, 71);
    SelaVendaEcf(banco, 72);
}

void DiaFiscal::exportaReducao(const QString& arquivo)
{
    const auto texto = [&](const char* chave) { return LeChaveReducaoZ(arquivo, chave); };
    const auto valor = [&](const char* chave) { return StrToCurr2(texto(chave)); };
    const int crz = texto("CRZ").toInt();
    // The reduction counter doubles as the primary code, so a file already exported is skipped
    // instead of inserted twice.
    if (banco.linha("SELECT 1 FROM fc_regs WHERE codigo = $1", {crz}))
        return;
    banco.insere("fc_regs",
                 {{"codigo", crz},
                  {"serie", "ECF"},
                  {"numero", texto("NREDUC")},
                  {"dtemissao", QDateTime::fromString(texto("DTEMISSAO"), "dd/MM/yyyy HH:mm:ss")}});
    banco.insere("fc_regsecf",
                 {{"codigo", crz},
                  {"codecf", 1},
                  {"ecfdtmovto", LeData(texto("DTMOVTO"))},
                  {"ecfcrz", crz},
                  {"ecfcro", texto("CRO")},
                  {"ecfnusuario", 1},
                  {"vndbruta", valor("VNDBRUTO")},
                  {"canc_icm", valor("CANC_ICM")},
                  {"desc_icm", valor("DESC_ICM")},
                  {"acres_icm", valor("ACRES_ICM")}});
    // One row for each kind of total: taxed with its rate and base, exempt from II1_ICM, and
    // others from FF1_ICM. All three share $1, the code of the header row.
    banco.ExecutaSQL("INSERT INTO fc_regsi (codigo, tipoop, indicealiq, aliq, basecalc, isento, outros) "
                     "VALUES ($1, '1', 1, $2, $3, 0, 0), ($1, '2', 0, 0, 0, $4, 0), ($1, '5', 0, 0, 0, 0, $5)",
                     {crz, valor("TRIBUTO1"), valor("VTRIBUTO1"), valor("II1_ICM"), valor("FF1_ICM")});
    // Sealing comes last, when the header, totals and item rows of this reduction are all in
    // place.
    SelaReducaoZ(banco, crz);
}

QStringList Registros(const QString& arquivo, const QString& tipo)
{
    // The type is used as a regular expression anchored at the line start, so "E0" would match
    // both "E01" and "E02", and special characters in it are not taken literally.
    return LeLinhas(arquivo).filter(QRegularExpression('^' + tipo));
}
