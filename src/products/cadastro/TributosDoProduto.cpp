/*
 * Loads, saves and deletes the tax data of one product: rates per state in `esticmsinteruf`,
 * wholesale codes in `estcfop` and the codes of other invoices in `estout`. The first two may hold
 * a store's own rows beside general ones with a null `codfil`, and reads go through one query that
 * picks one set or the other. The savers receive what was read as well as what is wanted now, and
 * work out the changed part before writing inside `AlteraProduto`. The deletions ignore the store.
 */
#include "products/cadastro/TributosDoProduto.h"

#include "core/Configuracao.h"
#include "core/MudancasDaTela.h"
#include "core/Operador.h"
#include "core/Sessao.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"
#include "products/cadastro/CadastroDeProdutos.h"
#include "stock/Arquivamento.h"

namespace {

/// None where the stores share their data.
std::optional<int> filialPropria()
{
    // The null goes straight into the queries as `codfil`, and a null `codfil` is also what marks
    // a row that serves all stores. The same SQL therefore works whether or not stores keep their
    // own data.
    return tConfig::CompraCustoPorFilial() ? std::optional(CodFilialAtual()) : std::nullopt;
}

/// The product's rows of the current store or, failing those, the ones that serve all.
Resultado linhasEmVigor(Banco& banco, const QString& tabela, int produto, const char* ordem)
{
    // The inner `min` gives the store's number when it has at least one row and null when it has
    // none, and `IS NOT DISTINCT FROM` lets that null match the general rows. If store 3 has a
    // single row, only that row comes back, so the two sets are never mixed. `tabela` and `ordem`
    // are pasted into the text and must be constants of the code.
    return banco.AbreSQL(Sql(QString("SELECT * FROM %1 WHERE codigo = $1 AND codfil IS NOT DISTINCT FROM "
                                     "(SELECT min(codfil) FROM %1 WHERE codigo = $1 AND codfil = $2) ORDER BY %2")
                                 .arg(tabela, ordem),
                             {produto, filialPropria()}));
}

// Used both to insert a row and to compare the codes read with the new ones. A field left out here
// would be neither saved nor noticed as changed.
Atribuicoes colunasDoCfop(const CfopDeAtacado& cfop)
{
    return {{"cfoptribe", cfop.cfopTribE},
            {"cfopste", cfop.cfopStE},
            {"cfoptribi", cfop.cfopTribI},
            {"cfopsti", cfop.cfopStI},
            {"cst", cfop.cst},
            {"csosn", cfop.csosn},
            {"cstipi", cfop.cstIpi},
            {"cstpiscof", cfop.cstPisCof},
            {"aliqicms", cfop.aliqIcms},
            {"aliqicmscrt1", cfop.aliqIcmsCrt1},
            {"mvast", cfop.mvaSt},
            {"percdiferimento", cfop.percDiferimento}};
}

/// `mudadas` for a row that is there; else a new one.
void gravaCfop(Banco& banco, int produto, std::optional<int> filial, const CfopDeAtacado& cfop,
               const Atribuicoes& mudadas)
{
    // A plain `=` would never find the general row, since its `codfil` is null.
    const Sql daFilial("codigo = $1 AND codfil IS NOT DISTINCT FROM $2::integer", {produto, filial});
    if (banco.linha("SELECT FROM estcfop" + daFilial.comoWhere())) {
        if (!mudadas.empty())
            banco.atualiza("estcfop", mudadas, daFilial);
        return;
    }
    // A new row needs all the codes, not just the changed ones. When a store that was using the
    // general row gets its own, the codes that nobody touched must be copied too.
    Atribuicoes valores = colunasDoCfop(cfop);
    valores.insert(valores.end(), {{"codigo", produto}, {"codfil", filial}});
    banco.insere("estcfop", valores);
}

// The table keeps only the last three digits, as a number: 102 with a first digit of 5 becomes
// "5102". Zero stands for no CFOP and gives an empty text.
QString cfopInteiro(QChar primeiro, int finais)
{
    return finais == 0 ? QString() : primeiro + ComZeros(3, finais);
}

// Undoes `cfopInteiro`: "5102" gives 102. An empty text fails the length test, so it is refused as
// well.
int finaisDoCfop(const QString& cfop, QChar primeiro, const QString& coluna, const QString& nome)
{
    if (cfop.size() != 4 || !cfop.startsWith(primeiro))
        throw CampoRecusado(coluna, QString("O CFOP %1 deve ter 4 dígitos e começar com %2.").arg(nome, primeiro));
    return StrToInt2(cfop.mid(1));
}

} // namespace

QList<ImpostoInterUF> CarregaImpostosInterUF(Banco& banco, int produto)
{
    QList<ImpostoInterUF> impostos;
    for (const Linha& linha : linhasEmVigor(banco, "esticmsinteruf", produto, "uf"))
        impostos << ImpostoInterUF{linha["uf"].texto(), linha["aliqicms"].valor(), linha["aliqfcp"].valor(),
                                   linha["mvast"].valor()};
    return impostos;
}

void GravaImpostosInterUF(Banco& banco, int produto, const QList<ImpostoInterUF>& lidos,
                          const std::vector<ImpostoInterUF>& impostos)
{
    // States missing from the list are not removed by this method; that is left to
    // `ExcluiImpostoInterUF`.
    if (impostos.empty())
        AbortaComMsg("Registro de imposto não informado.");
    const MudancasDaLista mudancas(lidos, impostos, &ImpostoInterUF::uf);
    AlteraProduto(banco, produto, [&] {
        // The rows are loaded again here, so that the check for repeats sees what the table holds
        // now and not what it held when `lidos` was read.
        mudancas.recusaRepetidas(CarregaImpostosInterUF(banco, produto), &ImpostoInterUF::uf, "Registro já lançado.");
        // A store's first rates of its own take the place of the general ones, which it must go on charging.
        const bool primeiras = filialPropria()
            && !banco.linha("SELECT FROM esticmsinteruf WHERE codigo = $1 AND codfil = $2", {produto, filialPropria()});
        // With general rates for MG, RJ and SP, a store that changes only SP gets all three rows.
        // With SP alone, `linhasEmVigor` would stop returning MG and RJ for it.
        for (const ImpostoInterUF& imposto : primeiras ? impostos : mudancas.gravadas) {
            const Parametros valores{produto,          imposto.uf,      filialPropria(),
                                     imposto.aliqIcms, imposto.aliqFcp, imposto.mvaSt};
            // With a null store the last condition is true for every row, so the new rates reach
            // the general row and also those that stores have of their own. With a store, only its
            // row changes.
            banco.enfileira("UPDATE esticmsinteruf SET aliqicms = $4, aliqfcp = $5, mvast = $6 "
                            "WHERE codigo = $1 AND uf = $2 AND ($3::integer IS NULL OR codfil = $3)",
                            valores);
            // Adds the row when the store, or the general set, has none for that state. The casts
            // are needed because parameters standing alone in a select list have no column to take
            // their type from.
            banco.enfileira("INSERT INTO esticmsinteruf (codigo, uf, codfil, aliqicms, aliqfcp, mvast) "
                            "SELECT $1::integer, $2::text, $3::integer, $4::numeric, $5::numeric, $6::numeric "
                            "WHERE NOT EXISTS (SELECT FROM esticmsinteruf "
                            "                  WHERE codigo = $1 AND uf = $2 AND codfil IS NOT DISTINCT FROM $3)",
                            valores);
        }
    });
}

void ExcluiImpostoInterUF(Banco& banco, int produto, const QString& uf)
{
    banco.ExecutaSQL("DELETE FROM esticmsinteruf WHERE codigo = $1 AND uf = $2", {produto, uf});
}

QStringList CstsDeIpi()
{
    return {"00.Entrada tributada c/ recup. crédito",
            "01.Entrada tributada c/ alíquota zero",
            "02.Entrada Isenta",
            "03.Entrada Não Tributada",
            "04.Entrada imune",
            "05.Entrada com Suspensão",
            "50.Saída Tributada",
            "51.Saída Tributada com Alíquota Zero",
            "52.Saída Isenta",
            "53.Saída Não Tributada",
            "54.Saída Imune",
            "55.Saída com Suspensão"};
}

std::optional<CfopDeAtacado> CarregaCfopDeAtacado(Banco& banco, int produto)
{
    const auto achada = linhasEmVigor(banco, "estcfop", produto, "cfoptribe").primeira();
    // `GravaCfopDeAtacado` takes this empty result to mean that every column is new.
    if (!achada)
        return std::nullopt;
    const Linha& linha = *achada;
    return CfopDeAtacado{.cfopTribE = linha["cfoptribe"].inteiro(),
                         .cfopStE = linha["cfopste"].inteiro(),
                         .cfopTribI = linha["cfoptribi"].inteiro(),
                         .cfopStI = linha["cfopsti"].inteiro(),
                         .cst = linha["cst"].texto(),
                         .csosn = linha["csosn"].texto(),
                         .cstIpi = linha["cstipi"].texto(),
                         .cstPisCof = linha["cstpiscof"].inteiro(),
                         .aliqIcms = linha["aliqicms"].inteiro(),
                         .aliqIcmsCrt1 = linha["aliqicmscrt1"].inteiro(),
                         .mvaSt = linha["mvast"].valor(),
                         .percDiferimento = linha["percdiferimento"].valor()};
}

void GravaCfopDeAtacado(Banco& banco, int produto, const std::optional<CfopDeAtacado>& lido, const CfopDeAtacado& cfop)
{
    const Atribuicoes novas = colunasDoCfop(cfop), mudadas = lido ? ColunasMudadas(colunasDoCfop(*lido), novas) : novas;
    const StatusEmCurso status("Aguarde, salvando os dados...");
    AlteraProduto(banco, produto, [&] {
        // The general row is written even when the store keeps its own. Both get only the changed
        // columns if they exist: if just `cst` was edited, the other codes of the general row
        // stay, even where they differ from the store's.
        gravaCfop(banco, produto, std::nullopt, cfop, mudadas);
        if (filialPropria())
            gravaCfop(banco, produto, filialPropria(), cfop, mudadas);
        MsgStatus("Aguarde aplicação commit...");
    });
}

void ExcluiCfopDeAtacado(Banco& banco, int produto)
{
    banco.ExecutaSQL("DELETE FROM estcfop WHERE codigo = $1", {produto});
}

TributoNF CarregaTributoNF(Banco& banco, int produto)
{
    const auto linha = banco.linha("SELECT cst, cfop_uf, cfop FROM estout WHERE codigo = $1", {produto});
    // A product with no row in `estout` has all three texts empty.
    if (!linha)
        return {};
    return {.cst = (*linha)["cst"].texto().trimmed(),
            .cfopUf = cfopInteiro(u'5', (*linha)["cfop_uf"].inteiro()),
            .cfop = cfopInteiro(u'6', (*linha)["cfop"].inteiro())};
}

void GravaTributoNF(Banco& banco, int produto, const TributoNF& lido, const TributoNF& tributo)
{
    // Both CFOPs are checked before `AlteraProduto` starts, so a refused one leaves nothing half
    // written.
    Atribuicoes valores{{"cst", tributo.cst},
                        {"cfop", finaisDoCfop(tributo.cfop, u'6', "cfop", "Inter-Estadual")},
                        {"cfop_uf", finaisDoCfop(tributo.cfopUf, u'5', "cfop_uf", "Estadual")}};
    // The values read skip `finaisDoCfop`, because a product without codes was loaded with empty
    // texts and that check would refuse them.
    valores = ColunasMudadas(
        {{"cst", lido.cst}, {"cfop", StrToInt2(lido.cfop.mid(1))}, {"cfop_uf", StrToInt2(lido.cfopUf.mid(1))}},
        valores);
    if (!valores.empty())
        AlteraProduto(banco, produto, [&] { est_GravaEstOut(banco, produto, valores); });
}
