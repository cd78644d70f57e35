/*
 * Creates, loads, checks and saves invoices. A NotaFiscal starts blank, from another screen's
 * request or from the database, and ends in GravaNota. There, one transaction locks what the
 * invoice depends on, writes the header to fc_nf, the rows to fc_nfi and the links to procend and
 * fc_nfref, and then has the fiscal books written. The column tables near the top serve both the
 * writing and the reading of rows, which keeps the two in step. Of the Verifica functions, saving
 * calls only the one for the number; the person and the dates are for the caller to check
 * beforehand.
 */
#include "nfe/nota/NotaFiscal.h"

#include "core/CadastrosCitados.h"
#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/Operador.h"
#include "core/Sessao.h"
#include "core/fiscal/PafMd5.h"
#include "core/fiscal/SituacaoNFe.h"
#include "fiscal_files/Escrituracao.h"
#include "nfe/envio/ArquivoNFe.h"
#include "nfe/envio/NotaEmEnvio.h"
#include "nfe/nota/EnderecoDaNota.h"
#include "platform/Formatos.h"
#include "platform/Percentual.h"
#include "platform/Relogio.h"
#include "platform/Texto.h"
#include "sales/pedido/Lancamento.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QRegularExpression>

namespace {

constexpr int modoDoCaixa = 2;
// Applied both when a request becomes an invoice and when the header is stored, so a longer text
// typed in between is cut as well.
constexpr int maximoDaNatureza = 40;
// Key under which GravaNota leaves the model of the last saved invoice, for NovaNota to offer
// again.
const QString flagDoUltimoModelo = "ESP_NF";

// Ties a column to a member of the row, so that one loop can write it and another read it. The
// member's type is checked by the compiler, but a wrong column name shows up only when the
// database runs the query.
template <class T>
struct Coluna {
    const char* nome;
    T ItemFaturado::*campo;
};

// The columns of `fc_nfi` that hold a field of the row as it is.

const Coluna<int> inteirosDoItem[] = {
    {"codprod", &ItemFaturado::codigo}, {"cfop", &ItemFaturado::cfop}, {"codpiscof", &ItemFaturado::codPisCof}};

// A pair added here enters both the insert and the load, so fc_nfi must have the column first.
const Coluna<QString> textosDoItem[] = {{"un", &ItemFaturado::unEmb},
                                        {"eannf", &ItemFaturado::eanEmb},
                                        {"desccomp", &ItemFaturado::descComp},
                                        {"cst", &ItemFaturado::cst},
                                        {"ipitribut", &ItemFaturado::cstIpi},
                                        {"calcipi", &ItemFaturado::calcIpi},
                                        {"cstpis", &ItemFaturado::cstPis},
                                        {"cstcofins", &ItemFaturado::cstCofins},
                                        {"motivo_deson", &ItemFaturado::motivoDeson}};

const Coluna<Currency> valoresDoItem[] = {{"quant", &ItemFaturado::quant},
                                          {"fatorean", &ItemFaturado::fator},
                                          {"unitario", &ItemFaturado::unitario},
                                          {"descto", &ItemFaturado::descto},
                                          {"seguro", &ItemFaturado::seguro},
                                          {"frete", &ItemFaturado::frete},
                                          {"outros", &ItemFaturado::outros},
                                          {"pesob", &ItemFaturado::pesoB},
                                          {"pesol", &ItemFaturado::pesoL},
                                          {"bicms", &ItemFaturado::baseIcms},
                                          {"aicms", &ItemFaturado::aliqIcms},
                                          {"reducbc", &ItemFaturado::reducBC},
                                          {"percdiferimento", &ItemFaturado::percDiferimento},
                                          {"valordiferimento", &ItemFaturado::valorDiferimento},
                                          {"valor_icmsdeson", &ItemFaturado::valorIcmsDeson},
                                          {"mvast", &ItemFaturado::mvaSt},
                                          {"pst", &ItemFaturado::pSt},
                                          {"icmsstdest", &ItemFaturado::icmsStDest},
                                          {"base_fcp", &ItemFaturado::baseFcp},
                                          {"aliq_fcp", &ItemFaturado::aliqFcp},
                                          {"vl_fcp", &ItemFaturado::valorFcp},
                                          {"base_fcpst", &ItemFaturado::baseFcpSt},
                                          {"aliq_fcpst", &ItemFaturado::aliqFcpSt},
                                          {"vl_fcpst", &ItemFaturado::valorFcpSt},
                                          {"base_fcpstret", &ItemFaturado::baseFcpStRet},
                                          {"aliq_fcpstret", &ItemFaturado::aliqFcpStRet},
                                          {"vl_fcpstret", &ItemFaturado::valorFcpStRet},
                                          {"baseipi", &ItemFaturado::baseIpi},
                                          {"aliqipi", &ItemFaturado::aliqIpi},
                                          {"vipi", &ItemFaturado::valorIpi},
                                          {"basepis", &ItemFaturado::basePis},
                                          {"aliqpis", &ItemFaturado::aliqPis},
                                          {"aliqcofins", &ItemFaturado::aliqCofins}};

// Substituted ICMS has two pairs of columns: bst and vst for what the invoice charges, bstant and
// vstant for what a Simples code says was withheld earlier. The pair not in use is written as 0,
// which lets CarregaItensDaNota simply add the two. basecofins repeats the PIS base, since one
// base serves both.
QJsonObject linhaDoItem(const ItemFaturado& item, const NotaFiscal& nota)
{
    const bool anterior = nota.partes.simples() && item.stRetido(true);
    QJsonObject linha{{"codigo", nota.codigo},
                      {"basecofins", item.basePis.texto()},
                      {anterior ? "bstant" : "bst", item.baseSt.texto()},
                      {anterior ? "vstant" : "vst", item.valorSt.texto()},
                      {anterior ? "bst" : "bstant", 0},
                      {anterior ? "vst" : "vstant", 0}};
    for (const auto& [nome, campo] : inteirosDoItem)
        linha[nome] = item.*campo;
    for (const auto& [nome, campo] : textosDoItem)
        linha[nome] = item.*campo;
    // Goes as text, because a JSON number in Qt is a double and could not hold each decimal
    // exactly.
    for (const auto& [nome, campo] : valoresDoItem)
        linha[nome] = (item.*campo).texto();
    return linha;
}

// Replaces the whole set of rows instead of comparing old with new. They travel as one JSON
// parameter, which json_populate_recordset turns into typed rows of fc_nfi, and the ordinality
// keeps the order of the list.
void gravaItens(Banco& banco, const NotaFiscal& nota, const ItensDaNota& itens)
{
    QJsonArray linhas;
    for (const ItemFaturado& item : itens)
        linhas << linhaDoItem(item, nota);
    // An empty row has the same keys as a filled one, whichever substitution pair it uses, so it
    // can supply the column names even when the list is empty.
    const QString colunas = linhaDoItem({}, nota).keys().join(", ");
    // Must be queued before the insert, or it would remove the new rows.
    banco.enfileira("DELETE FROM fc_nfi WHERE codigo = $1", {nota.codigo});
    banco.enfileira(Sql("INSERT INTO fc_nfi (" + colunas + ") SELECT " + colunas
                            + " FROM json_populate_recordset(NULL::fc_nfi, $1) WITH ORDINALITY ORDER BY ordinality",
                        {QString::fromUtf8(QJsonDocument(linhas).toJson(QJsonDocument::Compact))}));
}

// The delivery address is replaced, and goes away when codEndereco is 0. Links to sales and
// movements are only added: CarregaNota does not fill anexos, so saving a loaded invoice again
// does not by itself repeat them.
void gravaVinculos(Banco& banco, const NotaFiscal& nota)
{
    banco.enfileira("DELETE FROM procend WHERE tipo = 'N' AND codigo = $1", {nota.codigo});
    if (nota.codEndereco > 0)
        banco.enfileira(SqlInsere("procend", {{"tipo", "N"}, {"codigo", nota.codigo}, {"codend", nota.codEndereco}}));
    for (const tCodAnexo& anexo : nota.anexos) {
        banco.enfileira(
            SqlInsere("fc_nfref", {{"codnf", nota.codigo}, {"codvnd", anexo.codigo}, {"tipo", anexo.tipo.trimmed()}}));
    }
}

// The header keeps its own copy of the buyer's state and situation and of the issuer's crt, so a
// later change to the registry does not alter what was stored. The totals come from the rows.
// codigo and numero are absent on purpose of the update: GravaNota adds them for a new invoice,
// and saving an old one leaves them alone.
Atribuicoes colunasDaNota(const NotaFiscal& nota, const TotaisDaNota& totais)
{
    Atribuicoes colunas{{"modelo", nota.modelo},
                        {"serie", nota.serie},
                        {"operacao", nota.partes.entrada ? OperacaoDaNota::entrada : OperacaoDaNota::saida},
                        {"natureza", nota.natureza.trimmed().left(maximoDaNatureza)},
                        {"posicao", "F"},
                        {"emissao", nota.emissao},
                        {"dtsaida", nota.saida},
                        {"resp", nota.partes.pessoa.codigo},
                        {"uf", nota.partes.pessoa.uf},
                        {"contribuinte", nota.partes.pessoa.situacao.contribuinte()},
                        {"codfil", nota.partes.filial.codigo},
                        {"crt", nota.partes.filial.enquadFisco},
                        {"fpagto", nota.fPagto},
                        {"totitens", totais.itens},
                        {"desconto", totais.desconto},
                        {"frete", totais.frete},
                        {"seguro", totais.seguro},
                        {"outros", totais.outros},
                        {"ipi", totais.ipi},
                        {"bicms", totais.baseIcms},
                        {"vicms", totais.icms},
                        {"bsubst", totais.baseSt},
                        {"vsubst", totais.st},
                        {"vl_fcp", totais.fcp},
                        {"vl_fcpst", totais.fcpSt},
                        {"vl_fcpstret", totais.fcpStRet},
                        {"vl_icmsdeson", totais.icmsDeson},
                        {"totnf", totais.nota()},
                        {"nfe_vol", nota.transporte.volumes.inteiro()},
                        {"obsf", nota.obsF},
                        {"obsc", nota.obsC},
                        {"flag_ocultarfatura", nota.ocultarFatura},
                        {"flag_ocultar_tributos", nota.ocultarTributos},
                        {"codecf", nota.codEcf},
                        {"coduser", CodUsuarioLogado()},
                        {"dtstatus", Agora()}};
    const Atribuicoes doTransporte = ColunasDoTransporte(nota.transporte);
    colunas.insert(colunas.end(), doTransporte.begin(), doTransporte.end());
    return colunas;
}

QString textoDosTributosAproximados(Banco& banco, const ItensDaNota& itens, Currency totalDosItens)
{
    QList<int> produtos;
    for (const ItemFaturado& item : itens)
        produtos << item.codigo;
    QHash<int, Currency> aliquotas;
    // The join leaves out a product whose NCM is not in ibpt_ncm; it then counts at a rate of 0 in
    // the sum.
    for (const Linha& produto :
         banco.AbreSQL("SELECT e.codigo, aliquota_aproximada(n, e.origem) "
                       "FROM estoque e JOIN ibpt_ncm n ON n.ncm = e.codncm WHERE e.codigo = ANY ($1)",
                       {produtos}))
        aliquotas[produto[0].inteiro()] = produto[1].valor();

    Currency tributos;
    for (const ItemFaturado& item : itens)
        tributos += Percentual(item.subtotal(), aliquotas.value(item.codigo));
    if (tributos <= 0)
        return {};
    return " Valor Aproximado dos Tributos " + CurrToStr2(tributos) + " ("
        + CurrToStr2(RoundToCurr(2, tributos * 100 / totalDosItens)) + "%) Fonte: IBPT.";
}

/// Keeps the invoice locked.
void exigeNotaNaoEnviada(Banco& banco, int codigo)
{
    ExigeNotaForaDeEnvio(banco, codigo);
    // FOR UPDATE holds the row until the transaction ends, so its situation cannot change between
    // this check and the save. It therefore needs an open transaction, which GravaNota provides.
    const auto gravada = banco.linha(
        Sql("SELECT nfe_sit," + SituacaoNFe::emDuvida + " AS emduvida FROM fc_nf n WHERE codigo = $1 FOR UPDATE",
            {codigo}));
    if (!gravada)
        AbortaComMsg("Registro não encontrado.");
    // Comes before the test of nfe_sit, because an invoice in doubt has a way out that this
    // message explains: sending it again.
    if ((*gravada)["emduvida"].logico())
        AbortaComMsg("Esta Nota Fiscal já foi enviada à SEFAZ, e pode estar autorizada.\n"
                     "Envie-a novamente: se for recusada pelo transmissor, poderá ser corrigida.");
    // A blank situation is what leaves an invoice open to changes.
    if (!(*gravada)["nfe_sit"].texto().trimmed().isEmpty())
        AbortaComMsg("Esta Nota Fiscal já foi enviada à SEFAZ ou cancelada, e não pode mais ser alterada.");
}

/// Locks what the invoice documents, which another workstation may have given another customer, or cancelled, since.
void confereTransacoes(Banco& banco, const NotaFiscal& nota)
{
    // Sales and movements live in different tables, so their codes are locked separately. An anexo
    // that is not a sale is taken as a movement.
    QList<int> vendas, movimentos;
    for (const tCodAnexo& anexo : nota.anexos)
        (anexo.tipo.trimmed() == TipoDeAnexo::venda ? vendas : movimentos) << anexo.codigo;
    // FOR SHARE keeps others from changing or cancelling these sales until the transaction ends.
    // Locking in order of code makes two concurrent saves take shared rows in the same sequence,
    // which avoids a deadlock between them.
    for (const Linha& venda : banco.AbreSQL(
             "SELECT codoff, cancelado FROM venda WHERE codigo = ANY ($1) ORDER BY codigo FOR SHARE", {vendas})) {
        if (!venda["cancelado"].nulo())
            AbortaComMsg("A venda nº " + venda["codoff"].texto() + " foi cancelada.\nNada foi gravado.");
    }
    if (!movimentos.isEmpty())
        banco.ExecutaSQL("SELECT FROM movintc WHERE codigo = ANY ($1) ORDER BY codigo FOR SHARE", {movimentos});
    for (const VersaoDeDocumento& versao : nota.versoes)
        versao.confere(banco);
}

// Cuts at the end, so when the limit is reached the added text is lost first and the default one
// stays. The trim removes the joining space when either part is empty.
QString acrescenta(const QString& obs, const QString& acrescimo, int maximo)
{
    return (obs + " " + acrescimo).trimmed().left(maximo);
}

} // namespace

QString NaturezaPadrao(bool entrada)
{
    return LerConfig(entrada ? "NfNaturezaEntrada" : "NfNaturezaSaida").trimmed();
}

QString ObsFiscoPadrao(const tMdlFilial& filial)
{
    return LerConfig(filial.isSimplesNacional() ? "NfObsFiscoSimples" : "NfObsFisco");
}

// The defaults are those of an exit issued today to nobody yet, with no exit date. The code is
// given when the invoice is saved.
NotaFiscal NovaNota(Banco& banco)
{
    const tMdlFilial filial = fisco_FilialDaNota(banco, 0);
    // Empty when no model has been recorded, and the NF-e is then the default.
    const QString ultimoModelo = AcessaFlagDB(banco, flagDoUltimoModelo);
    return {.partes = {.filial = filial},
            .modelo = ultimoModelo.isEmpty() ? modeloNFe : ultimoModelo,
            .serie = tConfig::NfeSerie(),
            .natureza = NaturezaPadrao(false),
            .emissao = Hoje(),
            .transporte = {.especie = "VOLUMES"},
            .obsF = ObsFiscoPadrao(filial),
            .obsC = SessaoAtual().modoExecucao == modoDoCaixa ? "MD5: " + PafMd5 : LerConfig("NfObsContribuinte")};
}

// Starts from the defaults and lays the request over them. The parties come first, because the
// natureza depends on the direction, and the note to the tax authority on the issuer. The rows are
// not made here.
NotaFiscal NotaDaGeracao(Banco& banco, const tNfeNota& geracao)
{
    NotaFiscal nota = NovaNota(banco);
    nota.partes = {.filial = fisco_FilialDaNota(banco, geracao.resp, geracao.filial),
                   .pessoa = CarregaPessoaDaNota(banco, geracao.resp),
                   .entrada = geracao.operacao == "E"};
    if (!geracao.modelo.isEmpty())
        nota.modelo = geracao.modelo;
    const QString natureza = geracao.natureza.trimmed();
    nota.natureza = natureza.isEmpty() ? NaturezaPadrao(nota.partes.entrada) : natureza.left(maximoDaNatureza);
    nota.saida = Agora();
    // Built again from the filial of this request, since NovaNota took the note of its own default
    // filial, which may be under another tax regime.
    nota.obsF = acrescenta(ObsFiscoPadrao(nota.partes.filial), geracao.obsF, maximoDeObsF);
    nota.obsC = acrescenta(nota.obsC, geracao.obsC, maximoDeObsC);
    // Set aside because the next line replaces the whole transport; it goes back when the request
    // names no kind of packaging.
    const QString especie = nota.transporte.especie;
    nota.transporte = geracao.transporte;
    // Made a whole number here too, as that is how colunasDaNota stores it.
    nota.transporte.volumes = geracao.transporte.volumes.inteiro();
    if (nota.transporte.especie.isEmpty())
        nota.transporte.especie = especie;
    CompletaVeiculo(banco, nota.transporte);
    nota.ocultarTributos = geracao.ocultarTributos;
    nota.vlrAproxIbpt = geracao.vlrAproxIbpt;
    // Both are for GravaNota: it locks the documents in anexos, compares versoes with the
    // database, and then stores the links.
    nota.anexos = geracao.anexos;
    nota.versoes = geracao.versoes;
    return nota;
}

// Issuer and buyer are read anew from the registry, not from the uf, contribuinte and crt stored
// with the invoice, so taxes worked out from here on follow the registry as it stands now. anexos
// and versoes are not loaded.
NotaFiscal CarregaNota(Banco& banco, int codigo)
{
    // The max() makes the subquery give exactly one value: null without a delivery address, and
    // the highest code if there were several.
    const auto linha =
        banco.linha("SELECT n.*, (SELECT max(codend) FROM procend WHERE tipo = 'N' AND codigo = n.codigo) AS codend "
                    "FROM fc_nf n WHERE codigo = $1",
                    {codigo});
    if (!linha)
        throw Erro("Registro não encontrado.");
    const Linha& nota = *linha;
    return {.codigo = codigo,
            .partes = {.filial = fisco_FilialDaNota(banco, 0, nota["codfil"].inteiro()),
                       .pessoa = CarregaPessoaDaNota(banco, nota["resp"].inteiro()),
                       .entrada = nota["operacao"].texto() == OperacaoDaNota::entrada},
            .modelo = nota["modelo"].texto().trimmed(),
            .serie = nota["serie"].texto(),
            .numero = nota["numero"].inteiro(),
            .natureza = nota["natureza"].texto(),
            .emissao = nota["emissao"].data(),
            .saida = nota["dtsaida"].dataHora(),
            .fPagto = nota["fpagto"].texto(),
            .transporte = TransporteGravado(nota),
            .obsF = nota["obsf"].texto(),
            .obsC = nota["obsc"].texto(),
            .codEndereco = nota["codend"].inteiro(),
            .codEcf = nota["codecf"].inteiro(),
            .ocultarFatura = nota["flag_ocultarfatura"].logico(),
            .ocultarTributos = nota["flag_ocultar_tributos"].logico(),
            .situacao = nota["nfe_sit"].texto().trimmed()};
}

// Takes the rows as they were stored, without completing them again, so an old invoice shows the
// amounts it was saved with. Name, NCM and CEST do come from the registry of today. The left join
// keeps a row whose product is no longer there.
ItensDaNota CarregaItensDaNota(Banco& banco, int codigo)
{
    ItensDaNota itens;
    for (const Linha& linha : banco.AbreSQL(R"(
            SELECT i.*, e.nome, e.codncm, e.codcest, e.lote, f.fator,
                   CASE WHEN $2 THEN (SELECT obs FROM estcod WHERE ean = nullif(i.eannf, '') ORDER BY codigo LIMIT 1) END AS obs
            FROM fc_nfi i
            CROSS JOIN fator_do_item(i.fatorean, i.codprod, i.eannf) f
            LEFT JOIN estoque e ON e.codigo = i.codprod WHERE i.codigo = $1 ORDER BY i.id)",
                                            {codigo, tConfig::EstEmbalagemPorItem()})) {
        // The reference points into the vector and holds until the next emplace_back, by which
        // time this row is finished.
        ItemFaturado& item = itens.emplace_back();
        for (const auto& [nome, campo] : inteirosDoItem)
            item.*campo = linha[nome].inteiro();
        for (const auto& [nome, campo] : textosDoItem)
            item.*campo = linha[nome].texto().trimmed();
        for (const auto& [nome, campo] : valoresDoItem)
            item.*campo = linha[nome].valor();
        // linhaDoItem leaves one of the two pairs at 0, so the sum is right in both cases: 0 in
        // bst and 50.00 in bstant give 50.00.
        item.baseSt = linha["bst"].valor() + linha["bstant"].valor();
        item.valorSt = linha["vst"].valor() + linha["vstant"].valor();
        // Must follow the loop, which has just put the stored fatorean in this field; the answer
        // of fator_do_item takes its place.
        item.fator = linha["fator"].valor();
        // The packaging text is appended after this copy, which overwrites the description. The
        // query brings that text only when packaging is by item.
        CopiaCadastro(item, linha);
        item.descricao = (item.descricao + " " + linha["obs"].texto()).trimmed();
    }
    return itens;
}

// Answers the plate trimmed and in capitals: " gzo1234" becomes "GZO1234", while "GZO-1234" ends
// the operation because of the hyphen. An empty plate passes, since the test looks for a foreign
// character and not for a length.
QString PlacaConferida(const QString& placa)
{
    static const QRegularExpression estranho("[^0-9A-Z]");
    const QString maiuscula = placa.trimmed().toUpper();
    if (maiuscula.contains(estranho))
        AbortaComMsg("Dados da placa informada é inválida.\nUtilize apenas Letras ou Números.\nEx.:  GZO1234");
    return maiuscula;
}

// Puts the weights summed from the rows over those in the transport. A sum of 0, as when the
// products have no weight on record, leaves what is there, and gross and net are treated apart.
// With PedidoComFrete() on, neither is touched.
void AtualizaPesos(Transporte& transporte, const TotaisDaNota& totais)
{
    if (PedidoComFrete())
        return;
    if (totais.pesoB != 0)
        transporte.pesoB = totais.pesoB;
    if (totais.pesoL != 0)
        transporte.pesoL = totais.pesoL;
}

Resultado EnderecosDeEntrega(Banco& banco, int pessoa, int primeiro)
{
    // False sorts before true, so g.codigo <> $2 puts the address in primeiro at the head of the
    // list, and the others follow by code. If primeiro matches none, the order is simply by code.
    return banco.AbreSQL("SELECT g.codigo, g.endereco, g.numero, g.compto, g.bairro, c.nome AS cidade, c.uf, g.cep "
                         "FROM cliend g LEFT JOIN cidades c ON c.codigo = g.municipio "
                         "WHERE g.resp = $1 AND g.posicao = 'F' ORDER BY g.codigo <> $2, g.codigo",
                         {pessoa, primeiro});
}

// Joining a separator to a null gives null, and concat skips nulls, so an empty complement or
// district disappears together with its dash. A number that is 0 or null prints as S/N. The text
// starts with a space, as in " RUA A 10 - CENTRO - NATAL/RN".
QString TextoDoEnderecoDeEntrega(Banco& banco, int endereco)
{
    return banco
        .escalar(R"(
            SELECT concat(' ', trim(g.endereco), ' ', CASE WHEN g.numero > 0 THEN g.numero::text ELSE 'S/N' END,
                          ' ' || nullif(trim(g.compto), ''), ' - ' || nullif(trim(g.bairro), ''),
                          ' - ' || nullif(trim(c.nome), ''), '/', trim(c.uf))
            FROM cliend g LEFT JOIN cidades c ON c.codigo = g.municipio WHERE g.codigo = $1)",
                 {endereco})
        .texto();
}

// Gathers what is missing before it ends the operation, so that the user can complete the registry
// in one go. The address counts only when comEndereco asks for it.
void VerificaPessoaDaNota(const PessoaDaNota& pessoa, bool comEndereco)
{
    QStringList faltas;
    // Punctuation is dropped before counting: a CPF has 11 digits and a CNPJ 14.
    if (const qsizetype digitos = soNumero(pessoa.cpfCgc).size(); digitos != 11 && digitos != 14)
        faltas << "CPF/CNPJ do destinatário não informado ou inválido.";
    if (pessoa.uf.isEmpty())
        faltas << "Estado do cliente não informado.";
    const QString doEndereco =
        TextoDasFaltas(CadastroDe(pessoa.codigo, pessoa.nome), FaltasNoEndereco(pessoa.endereco, pessoa.bairro));
    if (comEndereco && !doEndereco.isEmpty())
        faltas << doEndereco;
    if (!faltas.isEmpty())
        AbortaComMsg(faltas.join(u'\n') + "\nVerifique o cadastro do mesmo.");
}

void VerificaDatasDaNota(const NotaFiscal& nota)
{
    if (nota.emissao > Hoje())
        AbortaComMsg("Emissão não pode ser maior que data atual.");
    // The exit date is optional, hence isValid(). Only the day is compared, so goods may leave at
    // any hour of the day of issue.
    if (nota.saida.isValid() && nota.saida.date() < nota.emissao)
        AbortaComMsg("Data de Saída não pode ser inferior a Emissão.");
}

// Concerns the models other than the NF-e, which gets its number from a sequence in GravaNota.
// Spaces and leading zeros in the series are ignored, so "001" and "1" are the same one. The
// invoice's own code is left out, or saving it again would collide with itself.
void VerificaNumeroDaNota(Banco& banco, const NotaFiscal& nota)
{
    // Each branch numbers its own invoices, series by series.
    if (nota.modelo != modeloNFe
        && banco.linha("SELECT FROM fc_nf WHERE codigo <> $1 AND numero = $2 AND modelo = $3 AND posicao <> 'C' "
                       "AND codfil = $4 AND ltrim(trim(serie), '0') = ltrim(trim($5), '0')",
                       {nota.codigo, nota.numero, nota.modelo, nota.partes.filial.codigo, nota.serie}))
        AbortaComMsg("Nota Fiscal já lançada.");
}

// Locks and checks come first, then the header, the rows and the links, and last the books, which
// are given just the code. Nothing is final before confirma(), so a check that ends the operation
// stops the whole save. nota is a copy: the caller learns the new code from the answer, and its
// own object does not get the code or the number. versao is the caller's, and moves on when an
// existing invoice is saved.
int GravaNota(Banco& banco, NotaFiscal nota, const ItensDaNota& itens, VersaoDeDocumento& versao)
{
    const TotaisDaNota totais = TotalizaItens(itens, nota.partes.simples());
    const QString tributos = nota.vlrAproxIbpt ? textoDosTributosAproximados(banco, itens, totais.itens) : QString();
    // The note is cut to make room for the tax text, so that the latter is kept whole and both fit
    // in maximoDeObsF. If the limit were 2000, a text of 60 characters would leave 1940 for the
    // note.
    nota.obsF = nota.obsF.trimmed().left(maximoDeObsF - tributos.size()) + tributos;

    Transacao transacao(banco);
    QList<int> produtos;
    for (const ItemFaturado& item : itens)
        produtos << item.codigo;
    ExigeCadastros(banco, {{Dados::tPessoa, {nota.partes.pessoa.codigo}}, {Dados::tEstoque, produtos}});
    confereTransacoes(banco, nota);
    // Invoices are saved one at a time, so that what is checked here still holds at the commit.
    banco.ExecutaSQL("SELECT usp_TravaSequencia('nfe')");
    // This check and the next rely on the lock just taken: without it, two workstations could each
    // find the same sale free, or the same number unused.
    fisco_ChecaNfVinculada(banco, nota.anexos);
    VerificaNumeroDaNota(banco, nota);

    Atribuicoes colunas = colunasDaNota(nota, totais);
    if (nota.codigo != 0) {
        // Locks the invoice's row first, and only then is the version compared and moved on, so
        // another save of the same invoice has to wait and will find a newer version.
        exigeNotaNaoEnviada(banco, nota.codigo);
        versao.confere(banco);
        versao.avanca(banco);
        banco.atualiza("fc_nf", colunas, {"codigo = $1", {nota.codigo}});
    } else {
        // Taken after the checks, so a refused invoice does not reach the sequences. An NF-e is
        // numbered by the sequence of its filial, such as NF_1 for filial 1; other models keep the
        // number they came with, which VerificaNumeroDaNota has just checked.
        nota.codigo = PegaProximoNumero(banco, "nfe");
        if (nota.modelo == modeloNFe)
            nota.numero = PegaProximoNumero(banco, "NF_" + QString::number(nota.partes.filial.codigo));
        colunas.insert(colunas.end(), {{"codigo", nota.codigo}, {"numero", nota.numero}});
        banco.insere("fc_nf", colunas);
    }
    gravaItens(banco, nota, itens);
    gravaVinculos(banco, nota);
    // Gets nothing but the code, so the header, the rows and the links must go before it.
    Escrit_EscrituraNFe(banco, nota.codigo);
    AcessaFlagDB(banco, flagDoUltimoModelo, nota.modelo);
    if (nota.modelo == modeloNFe)
        LinhasDaNFe(banco, nota.codigo);
    transacao.confirma();
    return nota.codigo;
}
