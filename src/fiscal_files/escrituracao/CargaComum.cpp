#include "fiscal_files/escrituracao/CargaComum.h"

#include "core/fiscal/SituacaoTributaria.h"
#include "fiscal_files/escrituracao/ContasContabeis.h"
#include "fiscal_files/escrituracao/Totais.h"
#include "platform/Texto.h"

namespace {

tEscrit_Resp carregaResp(Banco& banco, int codigo)
{
    const auto linha = banco.linha(
        "SELECT p.nome, p.endereco, p.numero, p.complem, p.bairro, c.nome AS cidade, c.uf, p.cep, p.cpfcgc, p.inscestrg"
        " FROM cliente p LEFT JOIN cidades c ON c.codigo = p.municipio WHERE p.codigo = $1",
        {codigo});
    if (!linha)
        return {.codigo = codigo};
    const auto texto = [&](const char* coluna) { return TextoAparado(*linha, coluna); };
    return {.codigo = codigo,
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

void Escrit_CarregaPartes(Banco& banco, tEscrit_Registro& registro, const Linha& cabecalho)
{
    const int codfil = cabecalho["codfil"].inteiro();
    const auto filial = CarregaFilial(banco, codfil);
    if (!filial)
        throw Erro(QString("A filial %1 do documento %2 não está cadastrada.").arg(codfil).arg(registro.codigo));
    registro.filial = *filial;
    registro.resp = carregaResp(banco, cabecalho["resp"].inteiro());
}

tEscrit_Itens Escrit_ItemDoProduto(const Linha& linha)
{
    const QString tributo = TextoAparado(linha, "icms_sai");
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
    item.cfop = linha["cfop"].inteiro();
    item.cst = TextoAparado(linha, "cst");
    item.vBcSt = linha["basest"].valor();
    item.vSt = linha["vst"].valor();
    item.vIpi = linha["vipi"].valor();
    return item;
}

void Escrit_ConcluiCarga(Banco& banco, tEscrit_Registro& registro, QStringList* listaErros)
{
    QMap<int, int> contaDoCfop;
    Escrit_ConcluiCarga(banco, registro, listaErros, contaDoCfop);
}

void Escrit_ConcluiCarga(Banco& banco, tEscrit_Registro& registro, QStringList* listaErros, QMap<int, int>& contaDoCfop)
{
    int numero = 0;
    for (tEscrit_Itens& item : registro.itens) {
        if (!contaDoCfop.contains(item.cfop))
            contaDoCfop[item.cfop] = Escrit_GrupoCfop(banco, item.cfop, registro.filial.codigo);
        item.contaContabil = contaDoCfop[item.cfop];
        item.item = ++numero;
    }
    Escrit_TotalizaRegistro(registro, listaErros);
}
