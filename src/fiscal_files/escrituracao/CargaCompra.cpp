/*
 * Turns a finished purchase into a book record, deciding for each item the CFOP of our entry, its
 * column of the book and its CST. The header, store and supplier are loaded first because those
 * decisions depend on them; numbering, accounts and totals come last because they need the
 * finished items. Outside SPED the decisions are queued as an update of the purchase, and a later
 * SPED load takes the recorded CFOP and column back instead of deciding again.
 */
#include "core/CodigosDaCompra.h"
#include "core/Operador.h"
#include "core/fiscal/Cfop.h"
#include "core/fiscal/CodTributario.h"
#include "core/fiscal/SituacaoTributaria.h"
#include "core/fiscal/TipoDeItem.h"
#include "fiscal_files/escrituracao/Carga.h"
#include "fiscal_files/escrituracao/CargaComum.h"
#include "platform/Formatos.h"

namespace {

constexpr int crtSimples = 1;

// Swaps the last three digits and keeps the first: 1102 becomes 1101 and 2353 becomes 2352. A
// substitution CFOP becomes 401 under the same first digit, and one that is not in the table, such
// as 1556, is returned unchanged.
int paraIndustrializacao(int cfop)
{
    static const QMap<int, int> equivalentes{{102, 101}, {202, 201}, {353, 352}};
    const int operacao = cfop % 1000;
    return cfop - operacao + (CfopDeSubstituicao(cfop) ? 401 : equivalentes.value(operacao, operacao));
}

int cfopDeDestino(const tEscrit_Registro& compra, const tEscrit_Itens& item, const RegrasFiscais& regras)
{
    // The rules may answer with a whole CFOP or only its last three digits. The short form is
    // completed from the purchase before the raw material swap, which has to keep the first digit.
    int destino = regras.CfopDeEntrada(item.tipo, item.cfop);
    if (destino <= 999)
        destino = compra.cfopDeEntrada(destino);
    return item.tipo.trimmed() == TipoDeItem::materiaPrima ? paraIndustrializacao(destino) : destino;
}

/// ICMS is credited only on what the store will itself sell taxed. Once booked, a purchase keeps its treatment in SPED,
/// though its products may have been classed anew since.
Codre decideCodre(const tEscrit_Registro& compra, const tEscrit_Itens& item, const Linha& linha,
                  const tRegistroTipo& regra, GerandoSped sped)
{
    const int gravado = StrToIntEstrito(linha["codre"].texto());
    const bool decidido = gravado >= 1 && gravado <= 3;
    if (decidido && sped == GerandoSped::Sim)
        return Codre(gravado);
    // The test takes in a regime of 0 as well as 1, while the comparisons with == further down
    // accept 1 alone.
    const CodTributario& tributo = fisco_CodTributario(item.cst, compra.crt <= crtSimples);
    const bool todoDiferido = tributo.tem(Icms::Diferido) && linha["vicms_nf"].valor() == 0;
    // These cases outrank the item's rule and a column recorded earlier. The CFOP tested is the
    // one of our entry, already set by leItem. An item whose ICMS is only partly deferred still
    // has a value in vicms_nf and goes on.
    if (compra.filial.isSimplesNacional() || CfopDeSubstituicao(item.cfop) || todoDiferido)
        return Codre::Outros;
    // A Simples supplier's item reaches the taxed column by this way or by a recorded choice,
    // since the rule below gives him Outros. It takes a code that grants credit without charging
    // ST, a rate above 0 and a product that we sell taxed.
    const bool comCredito = tributo.tem(Icms::SoCredito) && !tributo.cobraSt();
    if (comCredito && compra.crt == crtSimples && linha["aicms"].valor() > 0
        && item.tributo == SituacaoTributaria::tributada)
        return Codre::Tributado;
    if (decidido && linha["codre_auto"].logico())
        return Codre(gravado);

    // A type rule can only narrow the result: exempt or other is final, while taxed still depends
    // on how the product is sold. A taxed product bought under CST 090 therefore ends in Outros.
    const Codre daRegra = compra.crt == crtSimples ? Codre::Outros : Codre(regra.Tributo);
    if (daRegra != Codre::Tributado)
        return daRegra;
    if (item.tributo == SituacaoTributaria::tributada && item.cst != "090")
        return Codre::Tributado;
    return item.tributo == SituacaoTributaria::isenta ? Codre::Isento : Codre::Outros;
}

tEscrit_Itens leItem(const Linha& linha, const tEscrit_Registro& compra, const RegrasFiscais& regras, GerandoSped sped)
{
    tEscrit_Itens item = Escrit_ItemDeNota(linha);
    if (!linha["vprod_nf"].nulo())
        item.vProdutoDaNota = linha["vprod_nf"].valor();
    // A null amount falls back on the percentage, so 5 on products of 200.00 gives 10.00. An
    // amount of 0 is a real answer and leaves the percentage unused.
    item.desconto = linha["vdesc_nf"].nulo() ? RoundToCurr(2, item.valorDosProdutos() * linha["desconto"].valor() / 100)
                                             : linha["vdesc_nf"].valor();
    item.vFcp = linha["valorfcp"].valor();
    item.fator = linha["fator"].valor();
    item.vIcmsDeson = linha["icmsdeson"].valor();

    const tRegistroTipo regra = regras.tipos.PegaRegistro(item.tipo);
    // Once booked, a purchase keeps its CFOP in SPED too. Until then its row may have only the last three digits.
    const int gravado = linha["cfop_dest"].inteiro();
    // In SPED a recorded 1102 is kept, but a recorded 102 is worked out again. From here on
    // item.cfop is our CFOP and no longer the supplier's, so this has to come before decideCodre.
    item.cfop = sped == GerandoSped::Sim && gravado > 999 ? gravado : cfopDeDestino(compra, item, regras);
    item.codre = decideCodre(compra, item, linha, regra, sped);
    if (item.codre == Codre::Tributado) {
        item.vBcIcms = linha["bicms"].valor();
        item.aliqIcms = linha["aicms"].valor();
        item.vIcms = linha["vicms_nf"].valor();
    }
    // The code is translated only now, because decideCodre must see the supplier's own code and
    // the translation needs the column it chose. Outside SPED a Simples supplier's CSOSN stays as
    // it is.
    if (compra.crt > crtSimples || sped == GerandoSped::Sim)
        item.cst = Escrit_CstDeEntrada(item.cst, item.codre, compra.crt);

    // A CPF has 11 digits and a CNPJ 14. A purchase from a person gives no PIS or COFINS credit,
    // which CST 70 declares, so the rates go to 0 with it.
    const bool dePessoaFisica = compra.resp.cpfcgc.size() == 11;
    if (dePessoaFisica) {
        item.cstPis = item.cstCofins = "70";
        item.aliqPis = item.aliqCofins = 0;
    }
    return item;
}

void Escrit_CarregaCompraItens(Banco& banco, tEscrit_Registro& compra, const Resultado& linhas,
                               const RegrasFiscais& regras, GerandoSped sped)
{
    QList<int> seqs, cfops;
    QStringList destinos;
    for (const Linha& linha : linhas) {
        const tEscrit_Itens item = leItem(linha, compra, regras, sped);
        seqs << linha["seq"].inteiro();
        cfops << item.cfop;
        destinos << QString::number(static_cast<int>(item.codre));
        compra.itens << item;
    }
    if (sped == GerandoSped::Nao) {
        // Rows are matched by seq, so the three lists must grow together in the loop above. The
        // column is stored as the number of its Codre, which decideCodre reads back as 1 to 3.
        banco.enfileira("UPDATE icompra i SET cfop_dest = n.cfop, codre = n.codre "
                        "FROM unnest($2::integer[], $3::integer[], $4::text[]) n (seq, cfop, codre) "
                        "WHERE i.codigo = $1 AND i.seq = n.seq",
                        {compra.codigo, seqs, cfops, destinos});
    }
}

} // namespace

QString Escrit_CstDeEntrada(const QString& codigo, Codre codre, int crt)
{
    static const QMap<QString, QString> tributados{{"20", "020"}, {"51", "000"}, {"90", "000"}};
    static const QMap<QString, QString> doSimples{{"201", "010"}, {"202", "030"}, {"203", "070"}, {"500", "060"},
                                                  {"101", "000"}, {"102", "000"}, {"103", "000"}, {"300", "040"},
                                                  {"400", "040"}, {"900", "090"}};
    // Only the last two digits are looked up. For a supplier outside Simples "120" becomes "020"
    // and "051" becomes "000", while "100" is not in the table and keeps its origin.
    if (codre == Codre::Tributado)
        return crt == crtSimples ? "000" : tributados.value(codigo.mid(1, 2), codigo);
    if (codre == Codre::Isento)
        return "040";
    // In the column for others, a substitution CST is kept with origin 0, so "160" becomes "060".
    // Otherwise a CSOSN goes through the table, and a code unknown there is returned as it came.
    if (const CodTributario& cst = fisco_Cst(codigo.mid(1, 2)); cst.letra == SituacaoTributaria::substituida)
        return u'0' + cst.codigo;
    return crt > crtSimples ? codigo : doSimples.value(codigo, codigo);
}

tEscrit_Registro Escrit_CarregaCompra(Banco& banco, int compra, GerandoSped sped)
{
    // Reads the rules on each call; a caller with many purchases can load them once and use the
    // other overload.
    return Escrit_CarregaCompra(banco, compra, Escrit_CarregaRegras(banco), sped);
}

tEscrit_Registro Escrit_CarregaCompra(Banco& banco, int compra, const RegrasFiscais& regras, GerandoSped sped)
{
    const DocumentoLido lido = Escrit_LeDocumento(
        banco,
        {.cabecalho = {"SELECT * FROM usp_Escrit_Compra($1)", {compra}},
         .partes = {"SELECT codfil, fornec AS resp FROM compra WHERE codigo = $1", {compra}},
         .itens = {"SELECT i.* FROM compra c, usp_Escrit_CompraItens(c.codigo, c.codfil) i WHERE c.codigo = $1 "
                   "ORDER BY i.seq",
                   {compra}}});
    if (!lido.cabecalho)
        AbortaComMsg(QString("Documento Fiscal de Compra para escrituração não encontrado.\nCódigo do Documento: %1")
                         .arg(compra));
    const Linha& cabecalho = *lido.cabecalho;
    if (TextoAparado(cabecalho, "posicao") != PosicaoCompra::finalizada)
        AbortaComMsg("Posição do documento fiscal inválido: " + cabecalho["posicao"].texto() + ".");

    // The nine characters from index 25 of an NF-e key are the document's number. Without a key it
    // is taken from refcia, whose first two characters give the kind and whose nine from index 3
    // give the number.
    const QString chave = TextoAparado(cabecalho, "chavenfe");
    const QString refcia = cabecalho["refcia"].texto();
    tEscrit_Registro registro{.codigo = compra,
                              .crt = StrToIntEstrito(cabecalho["crt"].texto()),
                              .emitente = "T",
                              .operacao = "E",
                              .numero = StrToIntEstrito(chave.isEmpty() ? refcia.mid(3, 9) : chave.mid(25, 9)),
                              .especie = refcia.trimmed().left(2),
                              .serie = TextoAparado(cabecalho, "serie").remove(QRegularExpression("^0+")),
                              .dtEmissao = cabecalho["emissao"].dataHora(),
                              .dtEntrada = cabecalho["dtentrada"].dataHora(),
                              .vContabil = cabecalho["valortot"].valor(),
                              .chave = chave,
                              .posicao = "F",
                              .modoFrete = TextoAparado(cabecalho, "modofrete"),
                              .vIcmsDeson = cabecalho["vl_icmsdeson"].valor()};
    Escrit_CarregaPartes(registro, lido);
    Escrit_CarregaCompraItens(banco, registro, lido.itens, regras, sped);
    Escrit_ConcluiCarga(registro, lido.contas);
    return registro;
}
