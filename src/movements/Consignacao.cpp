/*
 * Stores goods lent to a customer as a numbered note in `at_consig` and takes them out of the
 * store as stock movements. The items are written only as those movements, and loading the note
 * rebuilds them from `razaloja` by its number. For a note of an earlier day, the question about
 * later counts comes before saving, which takes the answer as a flag and opens no transaction of
 * its own.
 */
#include "movements/Consignacao.h"

#include "core/CadastrosCitados.h"
#include "core/Dados.h"
#include "core/Operador.h"
#include "stock/Contagens.h"
#include "stock/Lancamento.h"

Currency TotalConsignado(const std::vector<ItemConsignado>& itens)
{
    Currency total;
    for (const ItemConsignado& item : itens)
        total += item.subtotal();
    return total;
}

bool ContagensSemOsConsignados(Banco& banco, const Consignacao& nota)
{
    // Only a note dated before today can raise the question.
    if (nota.data >= Hoje())
        return true;
    QList<ProdutoNoLugar> produtos;
    for (const ItemConsignado& item : nota.itens)
        produtos << ProdutoNoLugar{item.codigo, Estoque::loja};
    // The search starts at the beginning of the note's day, so a count made on that same day is
    // asked about too.
    return est_ContagensJaViram(banco, est_ContadosDesde(banco, produtos, nota.data.startOfDay()),
                                {.nome = "a consignação",
                                 .dia = nota.data,
                                 .pergunta = "As mercadorias desta nota já tinham saído antes dessas contagens?",
                                 .seAlgumas = "Se só algumas tinham saído"});
}

int GravaConsignacao(Banco& banco, const Consignacao& nota, bool contadoSemEles)
{
    const int numero = PegaProximoNumero(banco, "CONSIG");
    // One instant serves the note's status and its movements; the note's own day goes in `data` of
    // the header.
    const QDateTime agora = Agora();
    banco.enfileira(SqlInsere("at_consig",
                              {{"codigo", numero},
                               {"data", nota.data},
                               {"resp", nota.resp},
                               {"valor", TotalConsignado(nota.itens)},
                               {"posicao", "A"},
                               {"useratu", CodUsuarioLogado()},
                               {"codfil", CodFilialAtual()},
                               {"dtstatus", agora},
                               {"obs", nota.obs}}));
    QList<int> produtos;
    QList<LancamentoEstoque> saidas;
    // Lending 3 posts -3. The note's number goes along as the document, by which the items are
    // found again.
    for (const ItemConsignado& item : nota.itens) {
        produtos << item.codigo;
        saidas << LancamentoEstoque{.codigo = item.codigo,
                                    .movto = MovtoEstoque::consignacao,
                                    .docto = QString::number(numero),
                                    .data = agora,
                                    .quant = -item.quant,
                                    .unitario = item.unitario};
    }
    ExigeCadastros(banco, {{Dados::tPessoa, {nota.resp}}, {Dados::tEstoque, produtos}});
    est_TravaProdutos(banco, produtos);
    // The movements carry the moment of typing, so for an earlier day the real one is told before
    // they are posted.
    if (nota.data < Hoje())
        est_OcorreuEm(banco, nota.data.startOfDay());
    // Needed only when the goods were still there to be counted; by default the counts are taken
    // as made without them.
    if (!contadoSemEles)
        est_ForaDasContagens(banco);
    est_LancaEstoqueEmLote(banco, saidas);
    return numero;
}

Consignacao CarregaConsignacao(Banco& banco, int numero)
{
    // Movements of the same product become one item with the sign turned back: -2 and -3 come out
    // as 5. Those without a unit price are left out. Grouping by `e.codigo`, the key of `estoque`,
    // is what lets the name and the unit be selected without an aggregate.
    const auto respostas = banco.AbreVarias({
        {"SELECT data::date, resp, obs FROM at_consig WHERE codigo = $1", {numero}},
        {R"(SELECT r.codigo, e.nome, e.un, -sum(r.quant) AS quant, abs(max(r.unitario)) AS unitario
            FROM razaloja r LEFT JOIN estoque e ON e.codigo = r.codigo
            WHERE r.movto = 'CS' AND r.processo = $1 AND r.unitario IS NOT NULL
            GROUP BY r.codigo, e.codigo ORDER BY e.busca, r.codigo)",
         {numero}},
    });
    if (respostas[0].vazio())
        AbortaComMsg("Registro não encontrado.");
    const Linha cabecalho = respostas[0][0];
    Consignacao nota{.data = cabecalho["data"].data(),
                     .resp = cabecalho["resp"].inteiro(),
                     .obs = cabecalho["obs"].texto().trimmed()};
    for (const Linha& item : respostas[1]) {
        nota.itens.push_back({.codigo = item["codigo"].inteiro(),
                              .nome = item["nome"].texto().trimmed(),
                              .un = item["un"].texto().trimmed(),
                              .quant = item["quant"].valor(),
                              .unitario = item["unitario"].valor()});
    }
    return nota;
}
