/*
 * Builds the SQL behind the list of till sales and shapes its rows for display. A filter goes
 * through `qryPesq`, which joins the columns, a shared FROM clause and a WHERE assembled from
 * small fragments, and `ListaDeVendas` runs the result. The fragments and the choices of
 * `FiltrosDasVendas` depend on the table aliases of that FROM clause, and each counts its own
 * parameters from $1. `DescreveListaDeVendas` then matches titles and hidden columns by the names
 * the SELECT gives them, so a renamed column has to change in both places.
 */
#include "sales_list/ListaDeVendas.h"

#include "core/CondicaoPagto.h"
#include "core/Configuracao.h"
#include "core/Sessao.h"
#include "core/fiscal/CStat.h"
#include "sales/Buscas.h"

namespace {

// Only the column list, without SELECT, so that `qryPesq` can append the item columns. Each
// optional piece brings its own leading comma.
Sql colunasDaVenda()
{
    // `descacres` adds the sale's own discount or surcharge to that of its lines: with -3 on the
    // sale and -5 on the lines it shows -8, while `descacresvenda` keeps the -3. A coupon number
    // takes precedence over an NFC-e number in deciding `modelo`. A zero `nfce_num` or an empty
    // `nfce_chv` counts as absent, and the event's value takes its place. The list passes of
    // `tManutencaoNFCe` read `codigo`, `codoff`, `modelo`, `cstat`, `cancelado` and `chv_nfe` by
    // these names.
    Sql colunas(R"(
        v.codigo, numero_da_venda(v, ecf.coo, $1) AS codoff,
        CASE WHEN ecf.coo IS NOT NULL THEN '2D' WHEN v.nfce_num > 0 THEN '65' ELSE '' END AS modelo, ce.cstat,
        v.data, v.resp, c.naocontribuinte, cid.uf, concat_ws('.', v.resp, c.nome) AS cliente,
        r.bruto AS valor, v.descacres + r.descacres AS descacres, v.descacres AS descacresvenda,
        v.valor AS valortot, CASE WHEN v.cancelado IS NULL THEN 'Confirmado' ELSE 'Cancelado' END AS situacao,
        m.especie, v.condicao, m.ncaixa, concat_ws('.', m.coduser, u.nome) AS operador, v.cancelado,
        p.funario, concat_ws('.', vn.codigo, vn.nome) AS vendedor, pl.nome AS nomeplanove,
        (SELECT min(codoff) FROM davpre WHERE nvenda = v.codigo) AS numero_dav,
        CASE v.davvendido WHEN '1' THEN 'Sim' ELSE '' END AS davvendido, c.fone1 AS telefone,
        (SELECT numero FROM usp_NfVinculada(v.codigo)) AS nf,
        coalesce(nullif(v.nfce_num, 0), ce.numero) AS nfce, coalesce(v.nfce_ser, ce.serie) AS nfce_ser,
        ce.datahora AS nfce_dh, ce.xmotivo, coalesce(nullif(v.nfce_chv, ''), ce.chave) AS chv_nfe,
        ce.nprot AS nprot_nfce)",
                {tConfig::EcfInformarNumInterno()});
    // The join to `rep` is there whatever this setting says; only the columns depend on it.
    if (tConfig::AtPedInfoRep())
        colunas += ", p.reptante, rep.nome AS reptantenome";
    // With the list held to one store, the column would repeat the same name on every row.
    if (MultiLojas() && !FiltrarPorFilial())
        colunas += ", (SELECT concat_ws('.', codigo, nome) FROM filiais WHERE codigo = v.codfil) AS filial";
    return colunas;
}

// Whatever a sale may have several of is reduced to one row before it is joined, so that no total is multiplied.
// What was paid in most names a sale; change comes out of the cash.
const char* const origem = R"(
    FROM venda v
    JOIN LATERAL (SELECT sum(bruto) AS bruto, sum(descacres) AS descacres FROM linhas_da_venda(v.codigo)
                  HAVING count(*) > 0) r ON true
    LEFT JOIN eventos_nfce ce ON ce.codvnd = v.codigo
    LEFT JOIN at_pedido p ON p.codigo = v.codigo
    LEFT JOIN cliente c ON c.codigo = v.resp
    LEFT JOIN LATERAL (SELECT CASE WHEN especie IN ('TR', 'CS') THEN 'DN' ELSE especie END AS especie, ncaixa, coduser
                       FROM movpdv WHERE processo = v.codigo AND movto IN ('VE', 'VE-')
                       GROUP BY 1, 2, 3 ORDER BY sum(valor) DESC, max(chavepri) DESC LIMIT 1) m ON true
    LEFT JOIN LATERAL (SELECT coo, ecfcod FROM fc_ecfops WHERE codvnd = v.codigo AND coo > 0
                       ORDER BY coo LIMIT 1) ecf ON true
    LEFT JOIN cidades cid ON cid.codigo = c.municipio
    LEFT JOIN usuario u ON u.codigo = m.coduser
    LEFT JOIN cliente rep ON rep.codigo = p.reptante
    LEFT JOIN at_funario vn ON vn.codigo = p.funario
    LEFT JOIN at_planove pl ON pl.codigo = p.planove)";

// One row per product of the sale, however many lines it took. `unitario` is the plain mean of the
// line prices, not weighted by quantity: 2 units at 10 and 3 at 12 give a `quant` of 5 and a
// `unitario` of 11. The amount to add up is `totitem`.
const char* const itens = R"(
    JOIN LATERAL (SELECT i.codigo AS codprod, e.nome, sum(i.quant) AS quant, round(avg(i.unitario), 4) AS unitario,
                         sum(i.descacres) AS descacresitem, sum(i.liquido) AS totitem
                  FROM linhas_da_venda(v.codigo) i LEFT JOIN estoque e ON e.codigo = i.codigo
                  GROUP BY i.codigo, e.nome) item ON true)";

// Each through its own index: a number is one of few, and the period may hold years.
const char* const comNumero =
    R"(v.codigo = ANY (ARRAY(SELECT $1::integer UNION SELECT codigo FROM venda WHERE codoff = $1
                                 UNION SELECT codigo FROM venda WHERE nfce_num = $1
                                 UNION SELECT codvnd FROM fc_ecfops WHERE coo = $1
                                 UNION SELECT codvnd FROM eventos_nfce WHERE numero = $1)))";

// EXISTS keeps the sale to one row even when the product is on several of its lines. `processo` is
// compared as text, hence the cast.
const char* const comProduto =
    "EXISTS (SELECT FROM razaloja r WHERE processo = v.codigo::text AND linha_de_venda(r) AND codigo = $1)";

/// The order of a sale names one car; several DAVs charged together have one each.
const char* const comItemSe = "(p.itemse = $1 OR EXISTS (SELECT FROM davpre WHERE nvenda = v.codigo AND itemse = $1))";
// Narrows the lookup to items named by an order or by a DAV that already became a sale.
const char* const itensSeVendidos =
    "codigo IN (SELECT itemse FROM at_pedido UNION SELECT itemse FROM davpre WHERE nvenda > 0)";

// An empty result means no restriction. Apart from `AProcessar`, each position tests the event, so
// a sale without one has NULL there and drops out.
Sql daPosicao(PosicaoDaNFCe posicao)
{
    switch (posicao) {
    case PosicaoDaNFCe::EmContingencia:
        return {"ce.cstat = ANY ($1)", {CStatsPendentes()}};
    case PosicaoDaNFCe::Autorizada:
        return {"ce.registro = 'V' AND ce.cstat = ANY ($1)", {CStatsAutorizados()}};
    case PosicaoDaNFCe::Cancelada:
        return "ce.registro = 'C' AND ce.cstat <> '204'";
    case PosicaoDaNFCe::Inutilizada:
        return "ce.registro = 'I'";
    // The sales with an NFC-e number, and no coupon, whose note has reached no final status. The
    // coalesce matters: without it a sale with no event would compare NULL with the list and
    // vanish, though it is one of those still to process.
    case PosicaoDaNFCe::AProcessar:
        return {"ecf.coo IS NULL AND v.nfce_num > 0 AND coalesce(ce.cstat, '') <> ALL ($1)",
                {CStatsAutorizados() + CStatsCancelados() + CStatsInutilizados() + CStatsDenegados()}};
    case PosicaoDaNFCe::Geral:
        break;
    }
    return {};
}

Sql condicaoDe(const FiltroDeVendas& filtro)
{
    // The end is exclusive and one day later, so the whole last day counts: 1 to 31 March becomes
    // from 1 March up to, but not including, 1 April, and a sale at 23:59 on the 31st is in. By
    // processing date, sales without an event are left out.
    Sql condicao(filtro.base == BaseDoPeriodo::Emissao ? "v.data >= $1 AND v.data < $2"
                                                       : "ce.datahora >= $1 AND ce.datahora < $2",
                 {filtro.inicio, filtro.fim.addDays(1)});
    condicao.e("v.flagvnd = 'CF'");
    if (FiltrarPorFilial())
        condicao.e({"v.codfil = $1", {CodFilialAtual()}});
    if (filtro.posicao != PosicaoDaVenda::Geral)
        condicao.e(filtro.posicao == PosicaoDaVenda::Confirmadas ? "v.cancelado IS NULL" : "v.cancelado IS NOT NULL");
    condicao.e(daPosicao(filtro.posicaoNFCe));
    // IS NOT TRUE keeps sales that have no series at all, for which the comparison gives NULL; a
    // plain NOT would drop them. Sales still to process leave these series out even when the flag
    // is off.
    if (filtro.semSeriesExcluidas || filtro.posicaoNFCe == PosicaoDaNFCe::AProcessar)
        condicao.e({"(coalesce(v.nfce_ser, ce.serie) = ANY ($1)) IS NOT TRUE", {tConfig::SeriesForaNFCe()}});
    return condicao.e(filtro.escolhido.condicao());
}

} // namespace

// The conditions use the aliases `v`, `c`, `p`, `m`, `ecf` and `rep` of the list's FROM clause, so
// they only work inside that query. Some choices appear only under the settings that bring the
// matching feature.
FiltrosDeLista FiltrosDasVendas()
{
    using enum FiltroDeLista::Pede;
    const TabelaDeDados ecfs{.nome = "fc_ecf", .titulo = "ECF", .colunas = {"codigo", "serial", "marca", "modelo"}};
    FiltrosDeLista filtros{
        {"Nenhum"},
        {"Cliente", Codigo, "v.resp = $1", Dados::tPessoa, "codigo IN (SELECT resp FROM venda)"},
        {"Dependente", Codigo, "v.clidep = $1", Dados::tClidep},
        {"Nº Venda", Codigo, comNumero},
        {"Faixa de Valores", Valores, "v.valor BETWEEN $1 AND $2"},
        {"Operador", Codigo, "m.coduser = $1", Dados::tUsers},
        {.titulo = "Mercadoria", .pede = Codigo, .condicao = comProduto, .tabela = Dados::tEstoque, .porItem = true},
        {.titulo = "ECF", .pede = Codigo, .condicao = "ecf.ecfcod = $1", .tabela = ecfs, .colunaDoNome = "serial"},
        {"Caixa", Codigo, "m.ncaixa = $1"},
        {"Dav", Codigo, "EXISTS (SELECT FROM davpre WHERE nvenda = v.codigo AND codoff = $1)"},
    };
    // The same setting decides whether the `vendedor` column is shown.
    if (tConfig::EcfVendor())
        filtros.push_back({"Vendedor", Codigo, "p.funario = $1", Dados::tFunario});
    if (UsaPlanoDeVenda())
        filtros.push_back({"Plano de Venda", Codigo, "p.planove = $1", Dados::tPlanove});
    if (tConfig::AtPedInfoRep())
        filtros.push_back(
            {"Representante", Codigo, "p.reptante = $1", Dados::tPessoa, "codigo IN (SELECT reptante FROM at_pedido)"});
    if (tConfig::ServCtrl() != 0)
        filtros.push_back({.titulo = tConfig::NomeItensSe(),
                           .pede = Codigo,
                           .condicao = comItemSe,
                           .tabela = TabelaDeItensSe(),
                           .restricao = itensSeVendidos,
                           .colunaDoNome = "modelo"});
    filtros.push_back({"Série", Opcao, "v.nfce_ser = $1"});
    filtros.push_back({"Segmento", Codigo, "c.segto = $1", Dados::tCliSegto});
    // Offered whatever the representative setting, since `rep` is always joined.
    filtros.push_back({"Segmento(Representante)", Codigo, "rep.segto = $1", Dados::tCliSegto});
    return filtros;
}

// A sale without lines yields no row, with items or without. With items, the sale's columns repeat
// on each product row: a sale of three products carries its `valortot` three times, so that column
// must not be summed there.
Sql qryPesq(const FiltroDeVendas& filtro, bool comItens)
{
    // Equal dates are valid and mean a single day.
    if (filtro.inicio > filtro.fim)
        throw Erro("Data inicial não pode ser maior que final.");
    const Sql condicao = condicaoDe(filtro).comoWhere();
    if (!comItens)
        return "SELECT" + colunasDaVenda() + origem + condicao + "ORDER BY v.data, cliente, v.codigo";
    // `v.codigo` comes before the item keys so that the products of one sale stay together.
    return "SELECT" + colunasDaVenda() + ", item.*" + origem + itens + condicao
        + "ORDER BY v.data, cliente, v.codigo, sem_acento(item.nome), item.codprod";
}

std::vector<Linha> ListaDeVendas(Banco& banco, const FiltroDeVendas& filtro)
{
    std::vector<Linha> vendas;
    for (const Linha& venda : banco.AbreSQL(qryPesq(filtro)))
        vendas.push_back(venda);
    return vendas;
}

// Follows only the store restriction of the list, not its period or other filters. The current
// store is always included, and the others join it when the list is not held to one store.
NotasPendentes PendentesDaLista(Banco& banco)
{
    QList<int> filiais{CodFilialAtual()};
    if (!FiltrarPorFilial()) {
        for (const Linha& filial : banco.AbreSQL("SELECT codigo FROM filiais"))
            filiais << filial[0].inteiro();
    }
    return nfcePendentes(banco, {.filiais = filiais});
}

void DescreveListaDeVendas(DescricoesDeCampos& campos)
{
    static const QHash<QString, Aspecto> aspectos{
        {"codoff", {"Número", 7}},
        {"modelo", {"Modelo", 4}},
        {"data", {"Data", 18}},
        {"cliente", {"Cliente", 19}},
        {"valor", {"Valor", 9}},
        {"descacres", {"Desc./Acrés.", 9}},
        {"valortot", {"Total", 9}},
        {"situacao", {"Situação Venda", 10}},
        {"cstat", {"Status NFC-e", 5}},
        {"ncaixa", {"Cx.", 3}},
        {"operador", {"Operador", 16}},
        {"funario", {"Cód.Vendedor", 7}},
        {"vendedor", {"Vendedor", 16}},
        {"nomeplanove", {"Plano de Venda", 14}},
        {"numero_dav", {"Número Dav", 8}},
        {"davvendido", {"Dav já Vendido", 6}},
        {"telefone", {"Telefone", 13}},
        {"nf", {"Nota Fiscal", 8}},
        {"nfce", {"NFC-e", 8}},
        {"nfce_ser", {"Série", 4}},
        {"nfce_dh", {"Dt./Hora NFC-e", 17}},
        {"xmotivo", {"Situação NFC-e", 26}},
        {"chv_nfe", {"Chave NFC-e", 44}},
        {"nprot_nfce", {"Protocolo", 16}},
        {"descacresvenda", {"Desc./Acrés. Venda", 9}},
        {"reptante", {"Cód.Representante", 7}},
        {"reptantenome", {"Representante", 16}},
        {"filial", {"Filial", 18}},
    };
    // Hidden columns must stay in the SELECT, as `tManutencaoNFCe` reads some of them, such as
    // `codigo` and `cancelado`.
    QStringList ocultos{"codigo",         "resp",      "naocontribuinte", "uf",
                        "descacresvenda", "cancelado", "funario",         "nprot_nfce"};
    if (!tConfig::EcfVendor())
        ocultos << "vendedor";
    DefineAspectos(campos, aspectos, ocultos);
    // Assigns every field, so a formatter set earlier on any other column is cleared.
    for (DescricaoCampo& campo : campos)
        campo.texto = campo.nome == "especie" ? TextoDaEspecie : campo.nome == "condicao" ? TextoDaCondicao : nullptr;
}

// Comes from the recorded events of all stores, so a series appears only once a note of it has an
// event.
QStringList SeriesDeNFCe(Banco& banco)
{
    QStringList series;
    for (const Linha& linha : banco.AbreSQL("SELECT DISTINCT serie FROM eventos_nfce ORDER BY serie"))
        series << linha["serie"].texto();
    return series;
}

bool UsaPlanoDeVenda()
{
    return tConfig::ModoAtacado() || tConfig::EcfPlanoVeAtivo();
}

// A code that `CondicaoGravada` takes for neither condition is shown as it is, without its
// surrounding spaces.
QString TextoDaCondicao(const QString& condicao)
{
    const QString codigo = condicao.trimmed();
    const CondicaoPagto gravada = CondicaoGravada(codigo);
    return gravada == CondicaoPagto::AVista ? "À vista" : gravada == CondicaoPagto::APrazo ? "A prazo" : codigo;
}
