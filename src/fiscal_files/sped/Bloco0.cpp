/*
 * Writes block 0 of both SPED files: the opening record, the company, its accountant, and the
 * people, units and items that other records cite. p0140 has to run first, as it fills Lista0140
 * with the stores and gives each the set where citations are collected. sBloco0 declares what
 * those sets hold when it is called, so the citing must be done by then. A Contribuições file
 * repeats the registries under each store, while the fiscal file has one set for all its stores.
 */
#include "core/Configuracao.h"
#include "core/Operador.h"
#include "core/Sessao.h"
#include "core/fiscal/SituacaoTributaria.h"
#include "fiscal_files/escrituracao/CargaComum.h"
#include "fiscal_files/sped/Conferencias.h"
#include "fiscal_files/sped/Geracao.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"

namespace {

constexpr int codigoDoBrasil = 1058;
constexpr int digitosDoCpf = 11, digitosDoCnpj = 14;

void s0000(GeracaoSped& sped)
{
    const tContribuinte& empresa = sped.contribuinte;
    const QString versao = ComZeros(3, sped.Versao), nome = RetiraAcentos(fStr(empresa.razaoSocial));
    // With several stores the single setting is left out; in a Contribuições file, record 0140
    // gives the registration of each store.
    const QString cnpj = soNumero(empresa.cnpj), suframa = MultiLojas() ? QString() : LerConfig("SUFRAMA");
    // The setting is used only when the company's record has no city code.
    const QString municipio = empresa.ibge > 0 ? QString::number(empresa.ibge) : soNumero(LerConfig("IBGE"));
    // Both layouts mark an industry with 0, but any other activity is 2 in Contribuições and 1 in
    // the fiscal file.
    const bool industria = tConfig::Industria();
    if (sped.Contribuicoes)
        sped.w("0000",
               {versao, sped.opcoes.finalidade, "", "", sped.DataIni, sped.DataFim, nome, cnpj, empresa.uf, municipio,
                suframa, "00", industria ? "0" : "2"});
    else
        sped.w("0000",
               {versao, sped.opcoes.finalidade, sped.DataIni, sped.DataFim, nome, cnpj, "", empresa.uf,
                soNumero(empresa.inscEst), municipio, soNumero(empresa.inscMunicipal), suframa, sped.opcoes.perfil,
                industria ? "0" : "1"});
}

void s0005(GeracaoSped& sped)
{
    // Relies on p0140 having refused an empty list.
    const tMdlFilial& filial = sped.Lista0140.front().filial;
    const auto simples = [](const QString& texto) { return RetiraAcentos(fStr(texto)); };
    sped.w("0005",
           {simples(filial.nome), soNumero(filial.cep), simples(filial.endereco), filial.numero,
            simples(filial.complem), simples(filial.bairro), soNumero(filial.fone), "", filial.email.toLower()});
}

void s0100(GeracaoSped& sped)
{
    // Documents, postcode and phones may be typed with punctuation in the settings; only their
    // digits reach the file.
    const auto digitos = [](const char* chave) { return soNumero(LerConfig(chave)); };
    sped.w("0100",
           {LerConfig("CONTABILNOME"), digitos("CONTABILCPF"), LerConfig("CONTABILCRC"), digitos("CONTABILCNPJ"),
            digitos("CONTABILCEP"), LerConfig("CONTABILENDERECO"), digitos("CONTABILNUMERO"),
            LerConfig("CONTABILCOMPLEMENTO"), LerConfig("CONTABILBAIRRO"), digitos("CONTABILFONE"),
            digitos("CONTABILFAX"), LerConfig("CONTABILMAIL").toLower(), LerConfig("CONTABILIBGE")});
}

void s0110(GeracaoSped& sped)
{
    const int CodIncTrib = int(sped.CodIncTrib), IndAproCred = CodIncTrib, CodTipoCont = 1, IndRegCum = 9;
    // The last field belongs to periods that start in July 2012 or later, and even there it is
    // blank unless the regime is cumulative.
    sped.w("0110",
           {CodIncTrib, IndAproCred, CodTipoCont,
            SeExiste(sped.DataIni >= QDate(2012, 7, 1), VazioSe(!sped.cumulativa(), IndRegCum))});
}

void s0150(GeracaoSped& sped, const QList<int>& pessoas)
{
    // The document number is the key of the record, so two codes with the same CPF or CNPJ are
    // declared once, with the data of the one cited first.
    QSet<QString> declarados;
    // The ordinality keeps the order of citation. The left join keeps a code that has no
    // registration, which then arrives with a null name and is refused instead of vanishing from
    // the file.
    for (const Linha& pessoa : sped.banco.AbreSQL(R"(
            SELECT citada.codigo, c.nome, c.cpfcgc, c.inscestrg, m.ibge, c.endereco, c.numero, c.complem, c.bairro
            FROM unnest($1::integer[]) WITH ORDINALITY citada (codigo, ordem)
            LEFT JOIN cliente c ON c.codigo = citada.codigo
            LEFT JOIN cidades m ON m.codigo = c.municipio
            ORDER BY citada.ordem)",
                                                  {pessoas})) {
        const auto texto = [&](const char* coluna) { return TextoAparado(pessoa, coluna); };
        if (pessoa["nome"].nulo())
            AbortaComMsg("Pessoa de código " + texto("codigo") + " não encontrado!");
        const QString documento = soNumero(texto("cpfcgc"));
        const bool empresa = documento.size() == digitosDoCnpj;
        // A person is accepted only with 11 or 14 digits. The size also decides between the CPF
        // and CNPJ fields, and a CPF gets no state registration.
        if (!empresa && documento.size() != digitosDoCpf)
            AbortaComMsg("CPF/CNPJ de '" + texto("nome") + "' não informado.\nFavor atualizar o cadastro de Pessoas.");
        if (declarados.contains(documento))
            continue;
        declarados << documento;
        sped.w("0150",
               {documento, texto("nome"), codigoDoBrasil, VazioSe(!empresa, documento), VazioSe(empresa, documento),
                VazioSe(!empresa, soNumero(texto("inscestrg"))), pessoa["ibge"].inteiro(), "", texto("endereco"),
                soNumero(texto("numero")), texto("complem"), texto("bairro")});
    }
}

// Gives one row for each cited item, in the order of citation. One without registration comes with
// a null name, which sCadastros looks for.
Resultado itensCitados(Banco& banco, const QList<int>& itens)
{
    return banco.AbreSQL(
        Sql("SELECT citado.codigo, e.nome, e.un, e.tipo, e.codncm, e.codcest, e.estgen, e.icms_sai, a.valor AS aliqicm"
            " FROM unnest($1::integer[]) WITH ORDINALITY citado (codigo, ordem) LEFT JOIN",
            {itens})
        + SqlTabelaEstoqueFilial()
        + "e ON e.codigo = citado.codigo LEFT JOIN aliquota a ON a.codigo = e.aliquota ORDER BY citado.ordem");
}

void s0200(GeracaoSped& sped, CadastrosCitados& citados, const Linha& item)
{
    // A code of the wrong size is left blank instead of being written in part.
    const auto digitos = [&](const char* coluna, int quantos) {
        const QString codigo = soNumero(item[coluna].texto());
        return codigo.size() == quantos ? codigo : QString();
    };
    const QString ncm = digitos("codncm", 8), tributo = TextoAparado(item, "icms_sai");
    // The genre is the first two digits of the NCM, so 22030000 gives 22; only without a valid NCM
    // does the item's own genre serve. The rate is zero unless the item is taxed, and the CEST is
    // filled only for one under tax substitution.
    sped.w("0200",
           {item["codigo"].inteiro(), item["nome"].texto(), "", "", citados.IncUnidade(item["un"].texto()),
            item["tipo"].texto(), ncm, "", ncm.isEmpty() ? ComZeros(2, item["estgen"].inteiro()) : ncm.left(2), "",
            tributo == SituacaoTributaria::tributada ? item["aliqicm"].valor() : Currency(),
            SeExiste(sped.icmsDesde(11), VazioSe(tributo != SituacaoTributaria::substituida, digitos("codcest", 7)))});
}

void sCadastros(GeracaoSped& sped, CadastrosCitados& citados)
{
    s0150(sped, citados.pessoas.emOrdem);
    const Resultado itens = itensCitados(sped.banco, citados.itens.emOrdem);
    // The items are read twice because the units are written before them. This first pass adds the
    // units of the items to those already cited, and refuses a missing item before any unit is
    // written. Were the units added only in s0200, their 0190 records would be lacking.
    for (const Linha& item : itens) {
        if (item["nome"].nulo())
            RecusaItemSemCadastro(item["codigo"].inteiro());
        citados.IncUnidade(item["un"].texto());
    }
    for (const QString& unidade : citados.unidades.emOrdem)
        sped.w("0190", {unidade, "UNIDADE"});
    for (const Linha& item : itens)
        s0200(sped, citados, item);
}

void s0140(GeracaoSped& sped)
{
    for (const t0140& loja : sped.Lista0140) {
        const tMdlFilial& filial = loja.filial;
        sped.w("0140",
               {filial.codigo, filial.nome, loja.Cnpj, filial.cidade.uf, soNumero(filial.inscEst), filial.cidade.ibge,
                soNumero(filial.inscMunicipal), loja.Suframa});
        // Each store's people, units and items follow its own 0140 record, so the order inside
        // this loop matters.
        sCadastros(sped, *loja.citados);
    }
}

void s0500(GeracaoSped& sped)
{
    // Rows that repeat an account are joined into one with the latest date. An account without a
    // date takes the first day of the period.
    for (const Linha& conta : sped.banco.AbreSQL(R"(
            SELECT codigo, nome, coalesce(max(data), $1) AS data, nivel, tipo, natureza, max(contaref) AS contaref
            FROM fisco_planocontacontabil GROUP BY codigo, natureza, nome, tipo, nivel ORDER BY codigo, nome)",
                                                 {sped.DataIni}))
        sped.w("0500",
               {conta["data"].data(), ComZeros(2, conta["natureza"].inteiro()), conta["tipo"].texto(),
                conta["nivel"].inteiro(), conta["codigo"].inteiro(), conta["nome"].texto(), conta["contaref"].texto(),
                sped.Lista0140.back().Cnpj});
}

} // namespace

void RecusaItemSemCadastro(int produto)
{
    AbortaComMsg(QString("Não foi possível efetuar a inclusão do item de Código %1 no Bloco 0200.").arg(produto));
}

void p0140(GeracaoSped& sped)
{
    // In the fiscal file all the stores point to this one set, so a citation made through any of
    // them reaches the single registry. A Contribuições file gives each store a set of its own.
    const auto doArquivo = std::make_shared<CadastrosCitados>();
    // The order of FiliaisDoSped is kept, and it matters: record 0005 describes the first store
    // and record 0500 carries the CNPJ of the last.
    for (const Linha& linha : sped.banco.AbreSQL("SELECT f.codigo, f.suframa, f.blocok, f.cnpj "
                                                 "FROM unnest($1::integer[]) WITH ORDINALITY d (codigo, ordem) "
                                                 "JOIN filiais f USING (codigo) ORDER BY d.ordem",
                                                 {FiliaisDoSped(sped.banco, sped.Contribuicoes)}))
        sped.Lista0140.push_back({.filial = CarregaFilial(sped.banco, linha["codigo"].inteiro()).value(),
                                  .Cnpj = soNumero(linha["cnpj"].texto()),
                                  .Suframa = linha["suframa"].texto(),
                                  .blocoK = linha["blocok"].logico(),
                                  .citados = sped.Contribuicoes ? std::make_shared<CadastrosCitados>() : doArquivo});
    // The writers take the first and the last store without testing, so an empty list has to stop
    // here.
    if (sped.Lista0140.empty())
        AbortaComMsg("Nenhuma filial cadastrada tem o CNPJ do contribuinte (" + sped.contribuinte.cnpj + ").");
}

void sBloco0(GeracaoSped& sped)
{
    // Record 0000 opens the whole file and so is written before the block itself is opened.
    s0000(sped);
    sped.arquivo.bloco('0', true, [&] {
        if (sped.Contribuicoes) {
            s0100(sped);
            s0110(sped);
            s0140(sped);
            s0500(sped);
        } else {
            s0005(sped);
            s0100(sped);
            // The first store's set is enough, as p0140 made it the same for all.
            sCadastros(sped, *sped.Lista0140.front().citados);
        }
    });
}
