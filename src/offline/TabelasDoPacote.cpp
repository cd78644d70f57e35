/*
 * Names the tables of the offline package and reads their rows from the central database.
 * TabelasDoPacote() pairs each file name with its dBase columns and a function that builds the
 * query for a store. AbreTabelaDoPacote() finds an entry by name and runs its query for the
 * current store. CopiaLinhaCentral() then looks up each dBase column by name in the row, so a new
 * column needs a query column of that name, while extra ones are ignored.
 */
#include "offline/TabelasDoPacote.h"

#include "core/Configuracao.h"
#include "core/Sessao.h"
#include "offline/TabelasCadastro.h"
#include "platform/Relogio.h"

namespace {

/// Store 0 has no values of its own, so it sees the products as registered.
int filialDosPrecos(int filial)
{
    return tConfig::CompraCustoPorFilial() ? filial : 0;
}

// Gives a row for each barcode of an active product, so codigo can repeat. If a barcode has
// several packagings, DISTINCT ON keeps the smallest converted factor. The second half of codigos
// adds a row with an empty ean where no barcode has factor 1 without a price of its own, so a
// product sold only in boxes of 12 still has a row for one unit.
Sql produtos(int filial)
{
    // False sorts before true, so factor 1 comes first, then those below 1, then those above: 12,
    // 0.5 and 1 come out as 1, 0.5, 12. At equal factors, rows without their own price lead. A
    // packaging price of 0 counts as absent and falls back to e.venda.
    return {R"(
        WITH oferecidos AS (
            SELECT c.*, $2 AND (coalesce(emb.difvenda, c.difvenda, 0) <> 0 OR coalesce(emb.venda, 0) <> 0) AS compreco
            FROM (SELECT DISTINCT ON (codigo, ean) codigo, ean, un, fator_da_embalagem(fator) AS fator, difvenda
                  FROM estcod
                  WHERE ean <> '' AND ean NOT LIKE 'F%' AND NOT ($2 AND emb_inativarcaixa = '1')
                  ORDER BY codigo, ean, fator) c
            LEFT JOIN estcodemb emb ON emb.ean = c.ean AND emb.codfil = $1
        ), codigos AS (
            SELECT * FROM oferecidos
            UNION ALL
            SELECT e.codigo, '', NULL, 1, 0, false FROM estoque e
            WHERE NOT EXISTS (SELECT FROM oferecidos o WHERE o.codigo = e.codigo AND o.fator = 1 AND NOT o.compreco)
        )
        SELECT e.codigo, e.nome, e.un, coalesce(nullif(emb.venda, 0), e.venda) AS venda, s.ean, s.fator AS fatorean,
               coalesce(nullif(s.un, ''), e.un) AS unean, coalesce(emb.difvenda, s.difvenda) AS difvenda,
               e.codaux1, e.codaux2, e.codaux3, e.desccomp, e.tipo, e.balanca, e.flag_comparapeso AS compeso, e.pesob,
               sub.qntint, e.multiplo, e.descitem, e.descplano, sub.descmaxitem AS descmaxit, e.lote,
               g.codprod IS NOT NULL AS gradecor, e.chkfunariovnd AS chkfunario, e.selink, e.iat, e.icms_sai AS cst,
               a.valor AS icms, a.aliq_fcp AS aliqfcp, a.reducaobasecalculo, e.codcest AS cest, e.codncm AS ncm,
               e.origem, p.aliqpis, p.aliqcofins, p.saida AS cstsaida,
               aliquota_aproximada(i, e.origem) AS ibpt
        FROM function_estoque_auxiliar($1) e
        JOIN codigos s ON s.codigo = e.codigo
        LEFT JOIN estcodemb emb ON $2 AND emb.ean = s.ean AND emb.codfil = $1
        LEFT JOIN subgrupo sub ON sub.codigo = e.subgrupo
        LEFT JOIN aliquota a ON a.codigo = e.aliquota
        LEFT JOIN piscof p ON p.codigo = e.piscof
        LEFT JOIN ibpt_ncm i ON i.ncm = e.codncm
        LEFT JOIN (SELECT DISTINCT codprod FROM estqt WHERE grade > 0) g ON g.codprod = e.codigo
        WHERE e.situacao = 'A'
        ORDER BY e.codigo, s.fator > 1, s.fator <> 1, s.fator, s.compreco, s.ean = '' DESC, s.ean)",
            {filialDosPrecos(filial), tConfig::EstEmbalagemPorItem()}};
}

// A promotion that ends today still goes, and so does one yet to begin, because data1 is not
// tested. For store 3 only rows with codfil 3 pass; when filialDosPrecos() gives 0, the test holds
// for every row.
Sql promocoes(int filial)
{
    return {"SELECT codprod, promocv, data1, data2, planove FROM promocoes_do_caixa "
            "WHERE data2 >= $1 AND $2 IN (0, codfil) ORDER BY codprod, ordem",
            {Hoje().startOfDay(), filialDosPrecos(filial)}};
}

Sql clientes(int)
{
    return R"(
        SELECT c.codigo, c.nome, c.cpfcgc, c.inscestrg, c.posicao, c.limite, c.endereco, c.numero, c.complem, c.bairro,
               m.nome AS cidade, m.uf AS estado, c.cep, c.fone1, c.senha, c.segto, c.refcia, m.ibge, c.planove,
               c.at_funario AS vendor
        FROM cliente c LEFT JOIN cidades m ON m.codigo = c.municipio
        ORDER BY c.codigo)";
}

// Lists every store, but nossa matches only the row of $1, so the NFC-e token and its id are null
// for the others. The store number must not go through filialDosPrecos(), which can turn it into
// 0.
Sql lojas(int filial)
{
    return {R"(
        SELECT f.codigo, f.nome, f.fantasia, f.cnpj, f.inscest, f.inscm, f.endereco, f.numero, f.complem, f.bairro,
               m.ibge, m.nome AS municipio, m.uf, f.cep, f.fone, f.enquadfisco, f.cert_nfce, f.cert_tipo,
               nossa.token_nfce, nossa.idtoken_nfce AS idtoken
        FROM filiais f
        LEFT JOIN cidades m ON m.codigo = f.cidade
        LEFT JOIN filiais nossa ON nossa.codigo = f.codigo AND nossa.codigo = $1
        ORDER BY f.codigo)",
            {filial}};
}

// Captures only the pointer and reads it at each call, so the text has to outlive the list, as
// string literals do.
auto sempre(const char* consulta)
{
    return [consulta](int) { return Sql(consulta); };
}

} // namespace

const std::vector<TabelaDoPacote>& TabelasDoPacote()
{
    static const std::vector<TabelaDoPacote> tabelas = {
        {"estcod", EstcodDbf::colunas(), produtos},
        {"tabpreco", TabPrecoDbf::colunas(), sempre("SELECT * FROM at_preco ORDER BY codprod, planove")},
        {"ipromoc", IpromocDbf::colunas(), promocoes},
        {"est_precoporquant", PrecoPorQuantDbf::colunas(),
         sempre("SELECT * FROM est_precoporquant ORDER BY codprod, quant")},
        {"estsit", EstsitDbf::colunas(), sempre("SELECT * FROM estsit ORDER BY codigo, nome")},
        {"grade", CodigoNomeDbf::colunas(), sempre("SELECT * FROM grade ORDER BY codigo")},
        {"cor", CodigoNomeDbf::colunas(), sempre("SELECT * FROM cor ORDER BY codigo")},
        {"funario", CodigoNomeDbf::colunas(), sempre("SELECT * FROM at_funario WHERE inativo <> '1' ORDER BY codigo")},
        {"cliente", ClienteDbf::colunas(), clientes},
        {"clisegto", CliSegtoDbf::colunas(), sempre("SELECT * FROM clisegto ORDER BY codigo")},
        {"clisegtotab", CliSegtoTabDbf::colunas(), sempre("SELECT * FROM clisegto_tab ORDER BY clisegto, tabela")},
        {"planove", PlanoveDbf::colunas(), sempre("SELECT * FROM at_planove ORDER BY codigo")},
        {"aliq", AliqDbf::colunas(), sempre("SELECT * FROM aliquota WHERE estado <> '' ORDER BY estado, codigo")},
        {"admc", AdmcDbf::colunas(), sempre("SELECT * FROM admc ORDER BY codigo")},
        {"sys_tefadmc", TefAdmcDbf::colunas(), sempre("SELECT * FROM sys_tefadmc ORDER BY idbandtef, codigo")},
        {"itemse", ItemSeDbf::colunas(), sempre("SELECT * FROM itemse ORDER BY codigo")},
        {"usuario", UsuarioDbf::colunas(), sempre("SELECT * FROM usuario ORDER BY codigo")},
        {"filiais", FilialDbf::colunas(), lojas},
    };
    return tabelas;
}

// The name has to be one in the list, such as aliq, not the central aliquota. With a code, the
// query must output a column called codigo, and estcod can still return several rows.
Resultado AbreTabelaDoPacote(Banco& banco, const QString& nome, std::optional<int> codigo)
{
    const auto tabela = std::ranges::find(TabelasDoPacote(), nome, &TabelaDoPacote::nome);
    const Sql linhas = tabela->consulta(CodFilialAtual());
    if (!codigo)
        return banco.AbreSQL(linhas);
    return banco.AbreSQL("SELECT * FROM (" + linhas + Sql(") t WHERE codigo = $1", {*codigo}));
}

// The member's type decides how the cell is read, so that the value suits coluna.atribui(). Types
// not tested here are read as text.
ValorDbf ValorCentral(const Celula& celula, const ColunaDbf& coluna)
{
    const MembroDbf& membro = coluna.membro;
    if (std::holds_alternative<int LinhaDbf::*>(membro))
        return celula.inteiro();
    if (std::holds_alternative<Currency LinhaDbf::*>(membro))
        return celula.valor();
    if (std::holds_alternative<bool LinhaDbf::*>(membro))
        return celula.logico();
    if (std::holds_alternative<QDateTime LinhaDbf::*>(membro))
        return celula.dataHora();
    return celula.texto();
}

void CopiaLinhaCentral(const Linha& central, const ColunasDbf& colunas, LinhaDbf& linha)
{
    for (const ColunaDbf& coluna : colunas)
        coluna.atribui(linha, ValorCentral(central[coluna.nome], coluna));
}
