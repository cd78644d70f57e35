/*
 * Builds the query behind the order list, the filters offered for it and the look of its columns.
 * The query is put together from fixed pieces of SQL for the columns, the weights or freight and
 * the joins, and from a WHERE made of the chosen filter. The pieces lean on each other through
 * names: a filter's condition can use only table aliases that the joins define, and the column
 * descriptions are keyed by the names that the SELECT gives. Placeholders start again at $1 in
 * each piece and belong to the values given with it.
 */
#include "billing/ListaDePedidos.h"

#include "billing/PedidosEmLote.h"
#include "core/Busca.h"
#include "core/Configuracao.h"
#include "core/Sessao.h"
#include "sales/StatusDeEntrega.h"
#include "sales/pedido/Lancamento.h"

namespace {

// Ends in a comma, as the weight columns follow in either form of the query. In the address, a
// number 0 becomes null, which makes the whole ' Nº ' piece null, and concat skips it: 'Rua A', 0,
// 'Fundos' gives 'Rua A Fundos', while 12 gives 'Rua A Nº 12 Fundos'.
const char* const colunas = R"(
    v.codigo AS codpk, v.codoff AS codigo, v.data, p.posicao, concat_ws('.', c.codigo, c.nome) AS nome, v.valor,
    nf.numero AS notafisco, pl.nome AS planov, p.dtentrega, p.entrega, z.bruto AS total_itens,
    v.descacres + coalesce(z.descacres, 0) AS descacres, concat_ws('.', f.codigo, f.nome) AS vendedor, c.fantasia,
    trim(concat(c.endereco, ' Nº ' || nullif(c.numero, 0), ' ', c.complem)) AS endereco, c.bairro, cid.nome AS cidade,
    cid.uf AS estado, rota.nome AS rota, c.ordembarque, ri.romaneio, nf.emissao AS saidanf, p.dtstatus,
    concat_ws('.', sup.codigo, sup.nome) AS supervisor, concat_ws('.', u.codigo, u.nome) AS usuario, v.resp, v.codfil,
    p.tipo AS natureza, concat_ws('.', fil.codigo, fil.nome) AS filial, left(v.obs, 150) AS obscli,
    (SELECT left(motivo, 80) FROM motivos WHERE tabela = 'AT_PEDIDO' AND codvinculo = v.codoff) AS motivo,)";

// Has to name at_pesob and at_pesol, as the query without freight does, so that both forms give
// the same weight columns. The carrier stays empty for mode 'S'.
const char* const colunasDoFrete = R"(
    p.at_nfe_vol AS volumes, p.at_nfe_esp AS especie, p.at_nfe_marca AS marca, p.at_nfe_numeracao AS numeracao,
    p.at_pesob, p.at_pesol,
    (SELECT concat_ws('.', codigo, nome) FROM cliente
     WHERE codigo = p.at_transport AND p.at_transport_mode <> 'S') AS transportadora)";

// Whatever an order may have several of is reduced to one row before it is joined, so that no total is multiplied.
const char* const origem = R"(
    FROM venda v
    JOIN at_pedido p ON p.codigo = v.codigo
    JOIN cliente c ON c.codigo = v.resp
    LEFT JOIN LATERAL (SELECT sum(bruto) AS bruto, sum(descacres) AS descacres,
                              sum(quant * (SELECT pesob FROM estoque WHERE codigo = r.codigo)) AS peso
                       FROM linhas_da_venda(v.codigo) r) z ON true
    LEFT JOIN LATERAL usp_NfVinculada(v.codigo) nf ON true
    LEFT JOIN LATERAL (SELECT max(r.codigo + 0) AS romaneio
                       FROM at_rneioi i JOIN at_rneio r ON r.codigo = i.codigo AND r.posicao <> 'C'
                       WHERE i.pedido = v.codigo AND i.tipo = 'P') ri ON true
    LEFT JOIN at_planove pl ON pl.codigo = p.planove
    LEFT JOIN at_rota rota ON rota.codigo = c.at_rota
    LEFT JOIN cidades cid ON cid.codigo = c.municipio
    LEFT JOIN at_funario f ON f.codigo = p.funario
    LEFT JOIN usuario u ON u.codigo = p.coduser
    LEFT JOIN usuario sup ON sup.codigo = v.codsup
    LEFT JOIN filiais fil ON fil.codigo = v.codfil)";

// An order in romaneios 7 and 9 is found by either, though its row shows 9, the highest. The tests
// on posicao and tipo match those of the join that fills that column.
const char* const noRomaneio = R"(
    v.codigo IN (SELECT i.pedido FROM at_rneioi i JOIN at_rneio r ON r.codigo = i.codigo
                 WHERE r.codigo = $1 AND r.posicao <> 'C' AND i.tipo = 'P'))";

/// " Rota: CENTRO | Obs.: SAI ÀS 8H"
QString textoDoRomaneio(Banco& banco, int romaneio)
{
    // A blank route or remark becomes null and takes its label with it, since concat skips nulls.
    return banco
        .escalar(R"(SELECT concat(' ', 'Rota: ' || nullif(trim(t.nome), ''), ' | Obs.: ' || nullif(trim(r.obs), ''))
                    FROM at_rneio r LEFT JOIN at_rota t ON t.codigo = r.rota WHERE r.codigo = $1)",
                 {romaneio})
        .texto();
}

Sql comItem(const Sql& produto)
{
    // EXISTS keeps an order to one row however many of its lines match. `produto` is a condition
    // on `e`, the product.
    return R"(EXISTS (SELECT FROM razaloja r JOIN estoque e ON e.codigo = r.codigo
                      WHERE r.processo = v.codigo::text AND linha_de_venda(r) AND)"
        + produto + ")";
}

Sql condicaoDe(const FiltroDePedidos& filtro)
{
    const auto seEscolhida = [](const char* condicao, const QString& letra) {
        return letra.isEmpty() ? Sql() : Sql(condicao, {letra});
    };
    // The upper bound is the day after the last and is itself left out, so the time of day does
    // not matter: a period to 31/03 takes an order of 31/03 at 18:40 and stops before 01/04 at
    // 00:00.
    Sql condicao(filtro.pelaEntrega ? "p.dtentrega >= $1 AND p.dtentrega < $2" : "v.data >= $1 AND v.data < $2",
                 {filtro.inicio, filtro.fim.addDays(1)});
    condicao.e("v.flagvnd = 'PE'");
    if (FiltrarPorFilial())
        condicao.e({"v.codfil = $1", {CodFilialAtual()}});
    // An empty letter already means any, so orders with no delivery status need a mark of their
    // own, tested with IS NULL.
    return condicao.e(seEscolhida("p.posicao = $1", filtro.posicao))
        .e(filtro.entrega == FiltroDePedidos::entregaVazia ? "p.entrega IS NULL"
                                                           : seEscolhida("p.entrega = $1", filtro.entrega))
        .e(seEscolhida("p.tipo = $1", filtro.natureza))
        .e(seEscolhida("pl.modalidade = $1", filtro.modalidade))
        .e(filtro.escolhido.condicao());
}

QString textoDaEntrega(const QString& entrega)
{
    using namespace StatusDeEntrega;
    static const QMap<QString, QString> textos{
        {aEntregar, "A Entregar"}, {naoEntregar, "Não Entregar"}, {efetuada, "Realizado"}, {emTransito, "Em Trânsito"}};
    // A letter that is not in the table is shown as it is.
    return textos.value(entrega, entrega);
}

} // namespace

FiltrosDeLista FiltrosDosPedidos()
{
    using enum FiltroDeLista::Pede;
    // In the invoice filter $2 is the branch in use when this list is built, so it does not follow
    // a later change of branch. The filters marked `porItem` are those that search the order's
    // lines through comItem.
    FiltrosDeLista filtros{
        {"Nenhum"},
        {"Cliente", Codigo, "v.resp = $1", Dados::tPessoa, "cliente.codigo IN (SELECT resp FROM venda)"},
        {"Vendedor", Codigo, "p.funario = $1", Dados::tFunario},
        {"Faixa de Valores", Valores, "v.valor BETWEEN $1 AND $2"},
        {.titulo = "Romaneio",
         .pede = Codigo,
         .condicao = noRomaneio,
         .tabela = Dados::tAt_Romaneio,
         .nomeDoCodigo = textoDoRomaneio},
        {"Nota Fiscal", Codigo, {"(nf.numero, nf.codfil) = ($1, $2)", {CodFilialAtual()}}},
        {"Nº Pedido", Codigo, "v.codoff = $1"},
        {"Operador", Codigo, "p.coduser = $1", Dados::tUsers},
        {"Supervisor", Codigo, "v.codsup = $1", Dados::tUsers},
        {.titulo = "Item",
         .pede = Codigo,
         .condicao = comItem("e.codigo = $1"),
         .tabela = Dados::tEstoque,
         .porItem = true},
        {.titulo = "Descrição (Item)",
         .pede = Texto,
         .condicaoDoTexto = [](const QString& texto) { return comItem(NomeComecandoCom("e.busca", texto)); },
         .porItem = true},
        {.titulo = "Fabricante",
         .pede = Codigo,
         .condicao = comItem("e.fabric = $1"),
         .tabela = Dados::tPessoa,
         .restricao = "cliente.codigo IN (SELECT fabric FROM estoque)",
         .porItem = true},
        {.titulo = "Bairro",
         .pede = Texto,
         .condicaoDoTexto =
             [](const QString& texto) { return PalavrasProcuradas(texto).naColuna("sem_acento(c.bairro)"); }},
        {"Plano de Venda", Codigo, "p.planove = $1", Dados::tPlanove},
    };
    if (tConfig::AtPedInfoRep())
        filtros.push_back({"Representante", Codigo, "p.reptante = $1", Dados::tPessoa,
                           "cliente.codigo IN (SELECT reptante FROM at_pedido)"});
    return filtros;
}

Sql ConsultaDePedidos(const FiltroDePedidos& filtro)
{
    if (filtro.inicio > filtro.fim)
        throw Erro("Data inicial não pode ser maior que final.");
    // Without freight, both weights show the same sum of quantity times product weight: 3 units of
    // 2.5 give 7.5. The sale code comes last in the sort to settle ties.
    return Sql("SELECT") + colunas + (PedidoComFrete() ? colunasDoFrete : "z.peso AS at_pesob, z.peso AS at_pesol")
        + origem + condicaoDe(filtro).comoWhere() + "ORDER BY v.codoff, v.data, v.codigo";
}

void DescreveListaDePedidos(DescricoesDeCampos& campos)
{
    static const QHash<QString, Aspecto> aspectos{
        {"codpk", {"Id.Venda", 7}},
        {"codigo", {"Número", 6}},
        {"data", {"Emissão", 17}},
        {"posicao", {"Posição", 9}},
        {"nome", {"Cliente", 30}},
        {"valor", {"Valor", 10}},
        {"notafisco", {"Nota Fiscal", 8}},
        {"planov", {"Plano de Venda", 25}},
        {"dtentrega", {"Dt. Entrega", 10}},
        {"entrega", {"Entrega", 11}},
        {"total_itens", {"Total Itens", 10}},
        {"descacres", {"Desc./Acrés.", 9}},
        {"vendedor", {"Vendedor", 18}},
        {"fantasia", {"Fantasia", 18}},
        {"endereco", {"Endereço", 28}},
        {"bairro", {"Bairro", 16}},
        {"cidade", {"Cidade", 16}},
        {"rota", {"Rota", 12}},
        {"ordembarque", {"Ord. Embarque", 6}},
        {"romaneio", {"Romaneio", 7}},
        {"saidanf", {"Saída NF", 10}},
        {"dtstatus", {"Atualização", 17}},
        {"supervisor", {"Supervisor", 16}},
        {"usuario", {"Usuário", 16}},
        {"resp", {"Cód.Cliente", 7}},
        {"codfil", {"Cód.Filial", 5}},
        {"natureza", {"Natureza", 11}},
        {"filial", {"Filial", 22}},
        {"obscli", {"Observação", 28}},
        {"motivo", {"Motivo", 24}},
        {"volumes", {"Volumes", 7, decimaisDeQuantidade}},
        {"especie", {"Espécie", 10}},
        {"marca", {"Marca", 10}},
        {"numeracao", {"Numeração", 10}},
        {"at_pesob", {"Peso Bruto", 9, 3}},
        {"at_pesol", {"Peso Líquido", 9, 3}},
        {"transportadora", {"Transportadora", 22}},
    };
    // These are selected but hidden. The branch name joins them when there are not several stores
    // or when the list is limited to one branch, where it would repeat the same value.
    QStringList ocultos{"codpk", "estado", "resp", "codfil", "natureza"};
    if (!MultiLojas() || FiltrarPorFilial())
        ocultos << "filial";
    DefineAspectos(campos, aspectos, ocultos);
    // The position keeps the text function that it came with. The other fields have theirs
    // cleared, except delivery and nature, which get one here.
    for (DescricaoCampo& campo : campos) {
        if (campo.nome != "posicao")
            campo.texto = campo.nome == "entrega" ? textoDaEntrega
                : campo.nome == "natureza"        ? TextoDaNatureza
                                                  : nullptr;
    }
}
