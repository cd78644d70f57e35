/*
 * Writes the lines by which an invoice refers to earlier documents, be they access keys, fiscal
 * coupons or invoices on paper. `NfeTxtReferencias` reads the invoice's links and picks by type
 * how to find the document: through a sale, a return, a purchase or an internal movement. Those
 * paths end in three small writers that append to `txt` and skip a document whose identification
 * is missing. Where several kinds are possible they are tried in a fixed order, and repeated lines
 * are removed at the end.
 */
#include "core/fiscal/Estados.h"
#include "core/fiscal/GeracaoNfe.h"
#include "nfe/envio/txt/Grupos.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"

namespace {

/// The values of `fc_nfref.tipo` beyond those of `TipoDeAnexo`.
namespace Referida {
const QString devolucao = "D", devolucaoAFornecedor = "F";
}

/// The layout has two sets of tags for the same things: a sale is referred to by one, all else by the other.
struct Tags {
    QString chave;
    QString cupom;
};
// Used for links of the sale type alone; returns, movements and the remaining types use the set
// below.
const Tags deVenda{"BA02", "BA20"};
const Tags dasDemais{"B13", "B20j"};

// Identifies an invoice that has no access key.
struct NotaEmPapel {
    QString uf;
    // Two digits of the year, then two of the month: March 2024 is "2403".
    QString anoEMes;
    QString documento;
    QString serie;
    // Zero or less means that there is no such invoice, and nothing is written.
    int numero;
};

// Keeps the digits alone, so a key typed with blanks or dots still fits. A text without digits
// writes nothing, which spares the callers a check.
void escreveChave(NfeTxt& txt, const QString& tag, const QString& chave)
{
    if (!soNumero(chave).isEmpty())
        txt.escreve({tag, soNumero(chave)});
}

void escrevePapel(NfeTxt& txt, const NotaEmPapel& papel)
{
    if (papel.numero <= 0)
        return;
    txt.escreve({"B14", QString::number(CodigoIbgeUF(papel.uf)), papel.anoEMes, soNumero(papel.documento), "01",
                 QString::number(StrToInt2(papel.serie.trimmed())), QString::number(papel.numero)});
}

/// Each of these answers whether the sale has a document of that kind.
bool escreveCupom(NfeTxt& txt, const Tags& tags, int venda)
{
    const auto cupom =
        txt.banco.linha("SELECT e.ncaixa, p.coo FROM fc_ecfops p LEFT JOIN fc_ecf e ON e.codigo = p.ecfcod "
                        "WHERE p.codvnd = $1 ORDER BY e.ncaixa, p.coo",
                        {venda});
    // The answer goes by the row, not by the line written: a coupon without a number writes
    // nothing, yet still keeps the caller from looking for another document. Register 2 and coupon
    // 1234 go out as "002" and "001234".
    if (cupom && (*cupom)["coo"].inteiro() > 0)
        txt.escreve(
            {tags.cupom, "2D", ComZeros(3, (*cupom)["ncaixa"].inteiro()), ComZeros(6, (*cupom)["coo"].inteiro())});
    return cupom.has_value();
}

// The query must give the key as its first column. The answer tells whether it found rows, even if
// their keys turned out empty.
bool escreveChaves(NfeTxt& txt, const Tags& tags, const Sql& consulta)
{
    const Resultado chaves = txt.banco.AbreSQL(consulta);
    for (const Linha& linha : chaves)
        escreveChave(txt, tags.chave, linha[0].texto());
    return !chaves.vazio();
}

Sql nfceDe(int venda)
{
    return {"SELECT chave FROM eventos_nfce WHERE codvnd = $1 ORDER BY chave", {venda}};
}

// Refers to the document of the sale that was returned, not to the return itself.
void referenciaDevolucao(NfeTxt& txt, int devolucao)
{
    const int venda = txt.banco.escalar("SELECT nvenda FROM devoluc WHERE codigo = $1", {devolucao}).inteiro();
    const Sql nfeDaVenda("SELECT n.nfe_key FROM fc_nf n JOIN fc_nfref r ON r.codnf = n.codigo "
                         "WHERE r.tipo = 'V' AND r.codvnd = $1 AND n.nfe_sit = 'A' ORDER BY n.codigo",
                         {venda});
    // Tries the coupon, then an NF-e of the sale, then its NFC-e, and stops at the first kind
    // found. Without a sale nothing is written.
    if (venda > 0 && !escreveCupom(txt, dasDemais, venda) && !escreveChaves(txt, dasDemais, nfeDaVenda))
        escreveChaves(txt, dasDemais, nfceDe(venda));
}

/// `origem` gives the `chave`, `serie`, `numero`, `emissao` and `pessoa` of an invoice.
void referenciaNota(NfeTxt& txt, const Sql& origem)
{
    // `origem` becomes a subquery, so its column names are a contract with the code below. The
    // left joins keep an invoice whose person or city is not found.
    for (const Linha& nota : txt.banco.AbreSQL(
             Sql("SELECT n.*, p.cpfcgc, c.uf FROM (") + origem
             + ") n LEFT JOIN cliente p ON p.codigo = n.pessoa LEFT JOIN cidades c ON c.codigo = p.municipio")) {
        // A key identifies the invoice by itself, so the paper details are used only when the
        // column is blank.
        if (!nota["chave"].texto().trimmed().isEmpty()) {
            escreveChave(txt, dasDemais.chave, nota["chave"].texto());
            continue;
        }
        escrevePapel(txt,
                     {.uf = nota["uf"].texto(),
                      .anoEMes = nota["emissao"].dataHora().date().toString("yyMM"),
                      .documento = nota["cpfcgc"].texto(),
                      .serie = nota["serie"].texto(),
                      .numero = StrToInt2(nota["numero"].texto().trimmed())});
    }
}

// The number begins at the fourth character of `refcia`; the first three are dropped.
void referenciaCompra(NfeTxt& txt, int compra)
{
    referenciaNota(txt,
                   {"SELECT chavenfe AS chave, serie, substr(refcia, 4) AS numero, emissao, fornec AS pessoa "
                    "FROM compra WHERE codigo = $1",
                    {compra}});
}

// References typed by hand in the movement: any number of keys parted by ";", and at most one
// invoice on paper.
void NfeTxtReferenciasAvulsas(NfeTxt& txt, const Linha& movimento)
{
    for (const QString& chave : QuebraTexto(movimento["nferefavulsas"].texto(), ";"))
        escreveChave(txt, dasDemais.chave, chave);
    // The state doubles as the sign that a paper invoice was filled in.
    if (movimento["ufrefnf"].texto().trimmed().isEmpty())
        return;
    // Pads with a zero on the left, so month 3 becomes "03" and the pair keeps its four digits.
    const auto doisDigitos = [&](const char* coluna) { return lStr(2, soNumero(movimento[coluna].texto()), u'0'); };
    escrevePapel(txt,
                 {.uf = movimento["ufrefnf"].texto(),
                  .anoEMes = doisDigitos("emissaoanonf") + doisDigitos("emissaomesnf"),
                  .documento = movimento["cpfcgcnf"].texto(),
                  .serie = movimento["serienf"].texto(),
                  .numero = movimento["numerorefnf"].inteiro()});
}

void referenciaMovimento(NfeTxt& txt, int codigo)
{
    // `decompra` holds only if all four CFOPs of the movement's type are in the list. One that is
    // null, or a type that is not found, makes it false.
    const auto movimento = txt.banco.linha(
        R"(SELECT m.*, ARRAY[t.cfoptribe, t.cfoptribi, t.cfopste, t.cfopsti] <@ ARRAY[5202, 5411, 6202, 6411] AS decompra
           FROM movintc m LEFT JOIN movint t ON t.codigo = m.movint WHERE m.codigo = $1)",
        {codigo});
    if (!movimento)
        return;
    NfeTxtReferenciasAvulsas(txt, *movimento);
    // The same column holds the code of a purchase or of an own invoice, and `decompra` tells
    // which; reading it the wrong way would refer to an unrelated document.
    const int vinculado = (*movimento)["nfvinculado"].inteiro();
    if ((*movimento)["decompra"].logico()) {
        referenciaCompra(txt, vinculado);
        return;
    }
    referenciaNota(
        txt,
        {"SELECT nfe_key AS chave, serie, numero, emissao, resp AS pessoa FROM fc_nf WHERE codigo = $1", {vinculado}});
}

} // namespace

// The removal of repeats runs over all of `txt.linhas`, including lines written before this call.
// It must therefore come before any part of the request that may rightly hold two equal lines,
// such as the items.
void NfeTxtReferencias(NfeTxt& txt)
{
    for (const Linha& referencia :
         txt.banco.AbreSQL("SELECT codvnd, tipo FROM fc_nfref WHERE codnf = $1 ORDER BY codvnd, tipo", {txt.codigo})) {
        const QString tipo = referencia["tipo"].texto();
        const int codigo = referencia["codvnd"].inteiro();
        if (tipo == TipoDeAnexo::venda) {
            // The NFC-e is looked up only when the sale has no coupon.
            if (!escreveCupom(txt, deVenda, codigo))
                escreveChaves(txt, deVenda, nfceDe(codigo));
        } else if (tipo == Referida::devolucao) {
            referenciaDevolucao(txt, codigo);
        } else if (tipo == Referida::devolucaoAFornecedor) {
            // The link holds the code of the return, from which the purchase is found first.
            referenciaCompra(txt,
                             txt.banco.escalar("SELECT codcompra FROM compradv WHERE codigo = $1", {codigo}).inteiro());
        } else if (tipo == TipoDeAnexo::movimentoInterno) {
            referenciaMovimento(txt, codigo);
        } else {
            // Types not named above are taken as sales with a coupon; without one, nothing is
            // written.
            escreveCupom(txt, dasDemais, codigo);
        }
    }
    // The authority rejects a document that is referred to twice.
    txt.linhas.removeDuplicates();
}
