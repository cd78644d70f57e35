/*
 * Holds the steps that the document loaders share: reading a document with its store, party and
 * accounts in one batch, building items from rows, and closing the record. A loader calls
 * Escrit_LeDocumento, checks that there is a header, takes over the parties, fills the items and
 * ends with Escrit_ConcluiCarga. That order matters, since the parties need the header and the
 * closing step needs each item's final CFOP.
 */
#include "fiscal_files/escrituracao/CargaComum.h"

#include "core/LeituraDaFilial.h"
#include "core/fiscal/SituacaoTributaria.h"
#include "fiscal_files/escrituracao/Totais.h"
#include "platform/Texto.h"

namespace {

// Tax numbers are reduced to digits so that their length can tell a person from a company, as the
// purchase loader does.
tEscrit_Resp lePessoa(const Linha& pessoa)
{
    const auto texto = [&](const char* coluna) { return TextoAparado(pessoa, coluna); };
    return {.codigo = pessoa["codigo"].inteiro(),
            .nome = texto("nome"),
            .endereco = texto("endereco"),
            .numero = soNumero(texto("numero")),
            .complem = texto("complem"),
            .bairro = texto("bairro"),
            .cidade = texto("cidade"),
            .uf = texto("uf"),
            .cep = soNumero(texto("cep")),
            .cpfcgc = soNumero(texto("cpfcgc")),
            .inscestrg = soNumero(texto("inscestrg"))};
}

} // namespace

QString TextoAparado(const Linha& linha, const QString& coluna)
{
    return linha[coluna].texto().trimmed();
}

DocumentoLido Escrit_LeDocumento(Banco& banco, const LeituraDeDocumento& leitura)
{
    // Wraps the query for the parties as a scalar subquery, so the store, the party and the
    // accounts can be asked for in the same batch, before codfil and resp are known here. A
    // document that does not exist yields null, which matches no party.
    const auto parte = [&](const char* coluna) {
        return Sql(QString("(SELECT %1 FROM (").arg(coluna)) + leitura.partes + ") partes)";
    };
    const std::vector<Resultado> lido = banco.AbreVarias({
        leitura.cabecalho,
        SqlDaFilial(parte("codfil")),
        "SELECT p.codigo, p.nome, p.endereco, p.numero, p.complem, p.bairro, c.nome AS cidade, c.uf, p.cep, p.cpfcgc, "
        "  p.inscestrg "
        "FROM cliente p LEFT JOIN cidades c ON c.codigo = p.municipio WHERE p.codigo ="
            + parte("resp"),
        SqlContasDosGrupos(parte("codfil")),
        leitura.itens,
    });
    // Results are taken by position, so this must follow the order of the statements above.
    return {.cabecalho = lido[0].primeira(),
            .filial = lido[1].primeira(),
            .resp = lido[2].primeira(),
            .contas = LeContasDosGrupos(lido[3]),
            .itens = lido[4]};
}

void Escrit_CarregaPartes(tEscrit_Registro& registro, const DocumentoLido& lido)
{
    // The caller must already have dealt with a missing header, as value() throws without one.
    const Linha& cabecalho = lido.cabecalho.value();
    if (!lido.filial)
        throw Erro(QString("A filial %1 do documento %2 não está cadastrada.")
                       .arg(cabecalho["codfil"].inteiro())
                       .arg(registro.codigo));
    registro.filial = FilialDa(*lido.filial);
    // A party that is not registered does not stop the load; the record then carries just the code
    // from the header.
    registro.resp = lido.resp ? lePessoa(*lido.resp) : tEscrit_Resp{.codigo = cabecalho["resp"].inteiro()};
}

tEscrit_Itens Escrit_ItemDoProduto(const Linha& linha)
{
    const QString tributo = TextoAparado(linha, "icms_sai");
    // The registered ICMS rate is kept only for a product sold taxed, so aliqIcmsCad above 0 also
    // serves as the test for that.
    return {.codprod = linha["codprod"].inteiro(),
            .nome = TextoAparado(linha, "nome"),
            .un = TextoAparado(linha, "un"),
            .tipo = TextoAparado(linha, "tipo"),
            .tributo = tributo,
            .aliqIcmsCad = tributo == SituacaoTributaria::tributada ? linha["aliqicms_cad"].valor() : 0,
            .codncm = TextoAparado(linha, "codncm"),
            .quant = linha["quant"].valor(),
            .cstPis = TextoAparado(linha, "cstpis"),
            .cstCofins = TextoAparado(linha, "cstpis"),
            .aliqPis = linha["aliqpis"].valor(),
            .aliqCofins = linha["aliqcofins"].valor(),
            .naturezaPis = TextoAparado(linha, "naturezapis")};
}

tEscrit_Itens Escrit_ItemDeNota(const Linha& linha)
{
    tEscrit_Itens item = Escrit_ItemDoProduto(linha);
    item.unitario = linha["unitario"].valor();
    item.seguro = linha["seguro"].valor();
    item.frete = linha["frete"].valor();
    item.outros = linha["outros"].valor();
    // This is the CFOP written on the row; the purchase loader later replaces it with the one of
    // the entry.
    item.cfop = linha["cfop"].inteiro();
    item.cst = TextoAparado(linha, "cst");
    item.vBcSt = linha["basest"].valor();
    item.vSt = linha["vst"].valor();
    item.vIpi = linha["vipi"].valor();
    return item;
}

void Escrit_ConcluiCarga(tEscrit_Registro& registro, const ContasDosGrupos& contas, QStringList* listaErros)
{
    int numero = 0;
    for (tEscrit_Itens& item : registro.itens) {
        // The account follows from the CFOP, so a CFOP changed after this would leave the wrong
        // account. Numbers run from 1 in list order, whatever the rows' own seq.
        item.contaContabil = Escrit_GrupoCfop(contas, item.cfop);
        item.item = ++numero;
    }
    Escrit_TotalizaRegistro(registro, listaErros);
}
