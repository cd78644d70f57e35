/*
 * Compares the same month told three ways: the notebook kept by hand, the database, and the files
 * made for the tax office. The expected side is mostly built as text lines with fields joined by
 * '|', then set against query rows or file records of the same shape. What the notebook does not
 * hold, such as the CFOP or PIS of an item, comes from the XML of the invoices that still stand,
 * gathered by notasEmVigor and broken down by ItensAutorizados. Except for the statements, these
 * checks need the SPED and Sintegra files to exist already.
 */
#include "app/mes/UmMes.h"
#include "finance/forms/extrato/FormFinancExtrato.h"
#include "fiscal_files/support/LeitorSintegra.h"
#include "fiscal_files/support/LeitorSped.h"
#include "platform/Arquivos.h"
#include "platform/Formatos.h"
#include "platform/Xml.h"

using testing::ElementsAre;
using testing::UnorderedElementsAreArray;

namespace {

// Field order is the whole contract here: a line equals a row or record only if both list the same
// fields in the same order and number format.
template <class... Campos>
QString linha(const Campos&... campos)
{
    return QStringList{QString("%1").arg(campos)...}.join(u'|');
}

// Works on the text, so no binary fraction gets in: 10.90 gives "10.90", then "1090". The trip
// through an integer drops leading zeros, so 0.05 becomes "5" and not "005".
QString centavos(Currency valor)
{
    return QString::number(valor.texto(2).remove(u'.').toLongLong());
}

Currency soma(const std::map<int, Currency>& valores)
{
    Currency total;
    for (const auto& [chave, valor] : valores)
        total += valor;
    return total;
}

/// Adds up Sintegra records whose last field is an amount in cents, by their other fields.
QStringList somados(const QStringList& registros)
{
    // The map sorts by key, so two lists that went through here can be compared in order.
    // "20260309|1000" and "20260309|250" come out as the one line "20260309|1250".
    std::map<QString, qint64> somas;
    for (const QString& registro : registros)
        somas[registro.section(u'|', 0, -2)] += registro.section(u'|', -1).toLongLong();
    QStringList linhas;
    for (const auto& [chave, valor] : somas)
        linhas << linha(chave, valor);
    return linhas;
}

// Day 9 gives 20260309, the year-month-day form of Sintegra dates; the month is fixed to March
// 2026.
QString diaDe(const DocumentoAnotado& documento)
{
    return QString::number(20260300 + documento.dia);
}

// Skips to the totals group first, because each item may carry a vICMS of its own ahead of it.
// There is no fallback as in valorDe: an invoice without a readable total must not pass for zero.
Currency icmsDaNota(const QString& xml)
{
    return Currency::deTexto(xml.section("<ICMSTot>", 1).section("<vICMS>", 1).section(u'<', 0, 0)).value();
}

// A field that is absent or unreadable counts as zero, since exempt items and some tax groups
// carry no base, rate or amount.
Currency valorDe(const NoXml& no, const char* campo)
{
    return Currency::deTexto(no.valor(campo)).value_or(0);
}

/// Sums of money, by what their lines have in common.
class Somas {
public:
    void soma(const QString& chave, const QList<Currency>& valores)
    {
        // A new key starts with an empty list that resize fills with zeros. Calls for one key must
        // bring the same number of values, as a shorter list would cut off sums already made.
        QList<Currency>& somas = m_somas[chave];
        somas.resize(valores.size());
        for (qsizetype i = 0; i < valores.size(); ++i)
            somas[i] += valores[i];
    }

    /// Without what tells the documents apart, the first `documento` fields.
    QStringList linhas(int documento = 0) const
    {
        QStringList linhas;
        // Lines that become equal once the document's fields are cut stay separate, one per
        // document, so a comparison still notices a missing or repeated one.
        for (const auto& [chave, somas] : m_somas) {
            linhas << chave.section(u'|', documento);
            for (const Currency soma : somas)
                linhas.last() += u'|' + soma.texto(2);
        }
        return linhas;
    }

private:
    std::map<QString, QList<Currency>> m_somas;
};

/// What each file must repeat of the items of the invoices and consumer's notes that stand.
struct ItensAutorizados {
    // The keys of the first three begin with model and number, two fields that linhas(2) removes
    // for records that do not show them. r61 is keyed by day and rate instead, adding up different
    // notes.
    Somas livro, c190, c175, r61;
    // One line per item with nothing summed, and filled only by documents that are not model 65.
    QStringList c170, r54;

    void le(const QString& xml);
};

// Adds one document to the sums, so it must be called once for each XML. An item feeds the book
// and C190 whatever its model, then goes either to C175 and record 61 or to C170 and record 54.
void ItensAutorizados::le(const QString& xml)
{
    const DocumentoXml documento(xml);
    const NoXml ide = documento.raiz().busca("ide");
    const QString modelo = ide.valor("mod"), nota = linha(modelo, ide.valor("nNF"));
    // "2026-03-09T10:00:00-03:00" is cut to its date and becomes "20260309", as record 61 writes
    // it.
    const QString dia = ide.valor("dhEmi").left(10).remove(u'-');
    for (const NoXml& item : documento.raiz().buscaTodos("det")) {
        const NoXml icms = item.busca("ICMS"), pis = item.busca("PIS"), cofins = item.busca("COFINS");
        // A CSOSN stands by itself, while a CST takes the origin digit in front: origin 0 and CST
        // 40 make "040".
        const QString codigo = icms.valor("CSOSN") + (icms.busca("CST") ? icms.valor("orig") + icms.valor("CST") : "");
        const QString cfop = item.valor("CFOP");
        // The poverty fund's rate is declared together with the ICMS, so 18 plus 2 is looked for
        // as 20.00, and its amount joins the ICMS below in the same way.
        const Currency aliquota = valorDe(icms, "pICMS") + valorDe(icms, "pFCP");
        const QList<Currency> daNota{valorDe(icms, "vBC"), valorDe(icms, "vICMS") + valorDe(icms, "vFCP")};
        livro.soma(linha(nota, cfop, aliquota.texto(2)), daNota);
        c190.soma(linha(nota, codigo, cfop, aliquota.texto(2)), daNota);

        // A consumer's note of the Simples Nacional has no group for these.
        const QString contribuicoes = linha(cfop, pis ? pis.valor("CST") : "49", valorDe(pis, "pPIS").texto(4),
                                            pis ? cofins.valor("CST") : "49", valorDe(cofins, "pCOFINS").texto(4));
        // This order must follow the end of the field list that conciliaItens asks of C170 and
        // C175: base and amount of PIS, then of COFINS.
        const QList<Currency> valores{valorDe(pis, "vBC"), valorDe(pis, "vPIS"), valorDe(cofins, "vBC"),
                                      valorDe(cofins, "vCOFINS")};
        if (modelo == "65") {
            c175.soma(linha(nota, contribuicoes), valores);
            r61.soma(linha(dia, aliquota.texto(2)), daNota);
            continue;
        }
        // A sum of a single item, used just to get its line in the same format as the C175 ones.
        Somas doItem;
        doItem.soma(contribuicoes, valores);
        c170 << doItem.linhas();
        r54 << linha(ide.valor("nNF"), codigo, cfop, centavos(daNota[0]), centavos(aliquota));
    }
}

/// The records of a file that are exits, with a decimal point.
QStringList saidasDe(QStringList registros, int campoDoCfop)
{
    // A CFOP starting with 1, 2 or 3 is an entry and with 5, 6 or 7 an exit. Compared as text,
    // "1102" is less than "5" and goes, while "5102" is greater and stays.
    registros.removeIf([=](const QString& registro) { return registro.section(u'|', campoDoCfop, campoDoCfop) < "5"; });
    return registros.replaceInStrings(",", ".");
}

} // namespace

// The notebook's balance of each product must be found in the stock table, in the sum of the
// ledger's movements and in the inventories of both files.
void UmMes::conciliaEstoque()
{
    // Beer also cost its share of the substituted tax, 72.00 over 50 bottles.
    const std::map<int, Currency> custos{{cafe.codigo, 6},
                                         {cerveja.codigo, 21.44_rs},
                                         {ovos.codigo, 8.20_rs},
                                         {farinha.codigo, 4},
                                         {bolo.codigo, 3.60_rs}};
    QStringList saldos, inventario, doSintegra;
    for (const Mercadoria& mercadoria : mercadorias) {
        // Indexing creates a zero for a product that never went through the deposit, which is the
        // balance expected of it.
        const Currency loja = caderno.naLoja[mercadoria.codigo], deposito = caderno.noDeposito[mercadoria.codigo];
        // The value is rounded once, over shop and deposit together, since the inventories have a
        // single line per product.
        const Currency valor = RoundToCurr(2, (loja + deposito) * custos.at(mercadoria.codigo));
        saldos << linha(mercadoria.codigo, loja.texto(0), deposito.texto(0));
        inventario << linha(mercadoria.codigo, ComVirgula(loja + deposito, 3), ComVirgula(valor));
        doSintegra << linha(mercadoria.codigo, (loja + deposito).texto(3).remove(u'.'), centavos(valor));
    }
    // Product 999999 is the accountant's and is not in the notebook. Both queries sort by code,
    // which is also the order of mercadorias, so plain equality is enough.
    EXPECT_EQ(linhas("SELECT codprod, qtl, qtd FROM estqt WHERE codprod <> 999999 ORDER BY 1"), saldos);
    EXPECT_EQ(
        linhas(R"(SELECT codigo, sum(quant) FILTER (WHERE tipo = 'L'), coalesce(sum(quant) FILTER (WHERE tipo = 'D'), 0)
                        FROM razaloja GROUP BY 1 ORDER BY 1)"),
        saldos);
    EXPECT_THAT(LeitorSped(arquivo("sped-icms-ipi.txt")).campos("H010", "item quant valor"),
                UnorderedElementsAreArray(inventario));
    EXPECT_THAT(LeitorSintegra(arquivo("sintegra.txt")).campos("74", "produto quant valor"),
                UnorderedElementsAreArray(doSintegra));
}

void UmMes::conciliaExtratos()
{
    // Checks one side of the accounts, receivable or payable, on the statement's screen and in its
    // two tables. Every person in cobrado needs an entry in quitado, because at() throws for a
    // missing one.
    const auto confere = [this](const QString& entrada, const QString& titulos, const QString& baixas,
                                const std::map<int, Currency>& cobrado, const std::map<int, Currency>& quitado) {
        QStringList contas;
        for (const auto& [pessoa, valor] : cobrado) {
            const Currency aberto = valor - quitado.at(pessoa);
            contas << linha(pessoa, valor.texto(2), quitado.at(pessoa).texto(2), aberto.texto(2));
            em<TFormFinancExtrato>(entrada, [&, codigo = pessoa] {
                tela::digita(QString("%1\n").arg(codigo));
                EXPECT_EQ(tela::texto("edtTotalAB"), CurrToStr2(aberto)) << "the statement of " << codigo;
            });
        }
        // Settlements are added up per title before the join; joined one by one, a title paid in
        // two parts would count its value twice. A title with no settlement gets a null, which
        // coalesce turns into zero.
        const QString consulta = R"(
            SELECT resp, round(sum(valor), 2)::text, round(coalesce(sum(baixado), 0), 2)::text, round(sum(valorab), 2)::text
            FROM %1 LEFT JOIN (SELECT codigo, sum(valor + descacres) AS baixado FROM %2 GROUP BY 1) b USING (codigo)
            WHERE posicao <> 'CA' GROUP BY 1 ORDER BY 1)";
        EXPECT_EQ(linhas(Sql(consulta.arg(titulos, baixas))), contas);
    };
    confere("mExtratoReceber", "receber", "recebido", caderno.cobrado, caderno.recebido);
    confere("mExtratoPagar", "pagar", "pago", caderno.devido, caderno.pago);

    // Money received and paid must each end as a single row between the cash account and its
    // counterpart. Sorting by movto puts C before D, the order that ElementsAre requires.
    EXPECT_THAT(linhas(R"(SELECT de.nome, para.nome, i.movto, round(sum(i.valor), 2)::text FROM gr_arqi i
                          JOIN gr_placon de ON de.codigo = i.conta1 JOIN gr_placon para ON para.codigo = i.conta2
                          WHERE i.posicao = 'F' GROUP BY 1, 2, 3 ORDER BY 3)"),
                ElementsAre("CAIXA|VENDAS|C|" + soma(caderno.recebido).texto(2),
                            "CAIXA|FORNECEDORES|D|" + soma(caderno.pago).texto(2)));
}

// Standing documents come from two places: the ones the simulated Sefaz holds, with a flag of
// their own, and the ones in the transmitter's backup, whose cancellations are in a separate list.
QStringList UmMes::notasEmVigor() const
{
    QStringList notas;
    for (const NotaNaSefaz& nota : sefaz.notas()) {
        if (!nota.cancelada)
            notas << nota.xml;
    }
    const QStringList canceladas = m_transmissor->assentos("cancelled");
    for (const QString& xml : arquivosDoTransmissor("*-procNFe.xml")) {
        // The file name begins with the 44 digits of the access key, by which the transmitter's
        // list knows the cancelled ones.
        if (!canceladas.contains(QFileInfo(xml).fileName().left(44)))
            notas << LeArquivo(xml);
    }
    return notas;
}

/// A document rounds its ICMS item by item and a Z reduction rate by rate; on this month's amounts they agree to the
/// cent.
void UmMes::conciliaIcms()
{
    Currency dasNFCe, dasNFe;
    for (const QString& xml : notasEmVigor())
        (xml.contains("<mod>65<") ? dasNFCe : dasNFe) += icmsDaNota(xml);
    EXPECT_EQ(dasNFCe, Soma(caderno.emVigor("65"), &DocumentoAnotado::icms));
    EXPECT_EQ(dasNFe, Soma(caderno.emVigor("55"), &DocumentoAnotado::icms));

    for (const QString modelo : {"55", "65", "2D"}) {
        const QList<DocumentoAnotado> documentos = caderno.emVigor(modelo);
        // Items are summed in a subquery for each document, since a join would repeat vcontabil
        // once per item. An aggregate without GROUP BY returns one row even when nothing matches,
        // so there is a row to dereference.
        const Linha livro = *banco.linha(R"(
            SELECT sum(vcontabil), sum((SELECT sum(tributado) FROM fc_regsi WHERE codigo = r.codigo))
            FROM fc_regs r WHERE especie = $1 AND posicao = 'F')",
                                         {modelo});
        EXPECT_EQ(livro[0].valor(), Soma(documentos, &DocumentoAnotado::total)) << modelo.toStdString();
        // Rounded only after the whole sum, so that fractions of a cent in the book's lines are
        // not lost one by one.
        EXPECT_EQ(RoundToCurr(2, livro[1].valor()), Soma(documentos, &DocumentoAnotado::icms)) << modelo.toStdString();
    }
    const Currency debitos = Soma(caderno.emVigor(), &DocumentoAnotado::icms),
                   creditos = Soma(caderno.entradas, &DocumentoAnotado::icms);
    EXPECT_EQ(banco.escalar("SELECT sum(tributado) FROM fc_regei").valor(), creditos);

    const LeitorSped sped(arquivo("sped-icms-ipi.txt"));
    EXPECT_EQ(sped.soma("E110", "debitos"), debitos);
    EXPECT_EQ(sped.soma("E110", "creditos"), creditos);
    // The balance is either carried over or paid, and this difference gives it a sign. With
    // credits of 264 and debits of 300, 36 is to be paied and both sides are -36.
    EXPECT_EQ(sped.soma("E110", "transportar") - sped.soma("E110", "recolher"), creditos - debitos);
}

/// Code, CFOP, base, rate, ICMS, PIS and COFINS of every item, wherever they are declared.
void UmMes::conciliaItens()
{
    // Sums from all standing XML must be complete before the first comparison, since each list is
    // matched whole, with its repetitions.
    ItensAutorizados itens;
    for (const QString& xml : notasEmVigor())
        itens.le(xml);

    EXPECT_THAT(linhas(R"(SELECT r.especie, r.numero, i.codfisco, round(i.aliq, 2)::text, round(i.basecalc, 2)::text,
                                 round(i.tributado, 2)::text
                          FROM fc_regs r JOIN fc_regsi i USING (codigo)
                          WHERE r.especie IN ('55', '65') AND r.posicao = 'F')"),
                UnorderedElementsAreArray(itens.livro.linhas()));

    const LeitorSped icms(arquivo("sped-icms-ipi.txt")), federal(arquivo("sped-contribuicoes.txt"));
    // The second argument of saidasDe is the zero-based place of the CFOP in the requested fields:
    // 1 here, 0 for the PIS and COFINS records and 2 for record 54.
    EXPECT_THAT(saidasDe(icms.campos("C190", "cst cfop aliq base icms"), 1),
                UnorderedElementsAreArray(itens.c190.linhas(2)));
    const QString contribuicoes = "cfop cstpis aliqpis cstcofins aliqcofins basepis pis basecofins cofins";
    EXPECT_THAT(saidasDe(federal.campos("C175", contribuicoes), 0), UnorderedElementsAreArray(itens.c175.linhas(2)));
    EXPECT_THAT(saidasDe(federal.campos("C170", contribuicoes), 0), UnorderedElementsAreArray(itens.c170));

    const LeitorSintegra sintegra(arquivo("sintegra.txt"));
    EXPECT_THAT(saidasDe(sintegra.campos("54", "numero cst cfop base aliquota"), 2),
                UnorderedElementsAreArray(itens.r54));
    // Record 61 brings rate, base and ICMS without a decimal point, so "1800" is turned back into
    // 18.00 to match the sums. It has no CFOP, and so does not go through saidasDe.
    QStringList porDia;
    for (const QString& registro : sintegra.campos("61", "data aliquota base icms")) {
        const QStringList campos = registro.split(u'|');
        const auto reais = [&](int campo) { return Currency::deInteiro(campos[campo].toLongLong(), 2).texto(2); };
        porDia << linha(campos[0], reais(1), reais(2), reais(3));
    }
    EXPECT_THAT(porDia, UnorderedElementsAreArray(itens.r61.linhas()));
}

void UmMes::conciliaSintegra()
{
    // T marks a third party's invoice and P the shop's own. The amount has to be the last field of
    // every line, because somados adds that one up.
    QStringList notas, dosCupons, dasNFCe, brutas;
    for (const DocumentoAnotado& documento : caderno.entradas)
        notas << linha("T", documento.numero, diaDe(documento), "N", centavos(documento.total));
    // It has no line for a cancelled document, though a printer's gross sales keep what it cancelled.
    for (const DocumentoAnotado& documento : caderno.emVigor("55"))
        notas << linha("P", documento.numero, diaDe(documento), "N", centavos(documento.total));
    // Goes over cancelled documents too: a cancelled coupon stays out of dosCupons and still
    // counts in brutas.
    for (const DocumentoAnotado& documento : caderno.saidas) {
        const QString doDia = linha(diaDe(documento), centavos(documento.total));
        if (documento.modelo == "2D")
            brutas << doDia;
        if (documento.modelo != "55" && !documento.cancelado)
            (documento.modelo == "65" ? dasNFCe : dosCupons) << doDia;
    }
    const LeitorSintegra sintegra(arquivo("sintegra.txt"));
    EXPECT_EQ(somados(sintegra.campos("50", "emitente numero data situacao total")), somados(notas));
    EXPECT_EQ(somados(sintegra.campos("61", "data total")), somados(dasNFCe));
    EXPECT_EQ(somados(sintegra.campos("60I", "data valor")), somados(dosCupons));
    // The file's side is not summed here, so 60M must already come with one record per day, in
    // date order.
    EXPECT_EQ(sintegra.campos("60M", "data bruta"), somados(brutas));
}

void UmMes::conciliaSped()
{
    QStringList compras, notas, cupons;
    // Operation 0 is an entry and 1 an exit; situation 00 is a regular document and 02 a cancelled
    // one.
    for (const DocumentoAnotado& documento : caderno.entradas)
        compras << linha(0, documento.modelo, documento.numero, "00", ComVirgula(documento.total));
    for (const DocumentoAnotado& documento : caderno.saidas) {
        // A cancelled document keeps the separator with nothing after it, because its total is an
        // empty field in the record, not a zero.
        const QString situacao = documento.cancelado ? "02|" : "00|" + ComVirgula(documento.total);
        if (documento.modelo != "2D")
            notas << linha(1, documento.modelo, documento.numero, situacao);
        else if (!documento.cancelado) // A cancelled coupon is only in its reduction's totals.
            cupons << situacao;
    }
    const QString campos = "oper modelo numero sit total";
    const LeitorSped icms(arquivo("sped-icms-ipi.txt"));
    EXPECT_THAT(icms.campos("C100", campos), UnorderedElementsAreArray(compras + notas));
    // Coupons are compared in order, so the notebook must have them in the order in which they
    // were sold.
    EXPECT_EQ(icms.campos("C460", "sit total"), cupons);
    EXPECT_THAT(icms.campos("C405", "data"), ElementsAre("09032026", "16032026"));

    const LeitorSped federal(arquivo("sped-contribuicoes.txt"));
    // Both SPED files must list the same purchases and invoices, cancelled ones included.
    EXPECT_THAT(federal.campos("C100", campos), UnorderedElementsAreArray(compras + notas));
    EXPECT_EQ(federal.soma("C481", "valor"), Soma(caderno.emVigor("2D"), &DocumentoAnotado::total));
    EXPECT_EQ(federal.soma("M210", "base"), Soma(caderno.emVigor(), &DocumentoAnotado::comPisCofins));
    EXPECT_EQ(federal.soma("M610", "base"), Soma(caderno.emVigor(), &DocumentoAnotado::comPisCofins));
}
