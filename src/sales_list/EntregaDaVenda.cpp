/*
 * Loads the delivery data of a sale for editing and writes it back. A sale with no delivery on
 * record gets a proposal built from its customer's registration, cut to the widths of the delivery
 * table, and nothing is stored until it is saved. Saving replaces the former delivery row inside a
 * transaction, after checking that the sale stands and that the earlier delivery was still open.
 */
#include "sales_list/EntregaDaVenda.h"

#include "core/EmTransacao.h"
#include "core/Sessao.h"
#include "offline/TabelasMovimento.h"
#include "sales/StatusDeEntrega.h"

namespace {

void propoeEndereco(EntregaDaVenda& entrega, const Linha& cliente)
{
    // A long street gives way to the house number.
    const QString numero = cliente["numerovnd"].inteiro() > 0 ? " Nº " + cliente["numerovnd"].texto() : QString();
    entrega.destinatario = cliente["resp_vnd"].inteiro();
    entrega.entregador = 0;
    // Only the street is shortened, so the house number survives whole. If the width were 40,
    // number 125 would add the 7 characters " Nº 125" and leave 33 for the street.
    entrega.endereco =
        cliente["enderecovnd"].texto().left(EntregaDbf::larguraEndereco - numero.size()).trimmed() + numero;
    entrega.complemento = cliente["complemvnd"].texto();
    entrega.bairro = cliente["bairrovnd"].texto().left(EntregaDbf::larguraBairro);
    entrega.referencia = cliente["refciavnd"].texto().left(EntregaDbf::larguraReferencia);
    entrega.tel1 = cliente["fone1vnd"].texto();
    entrega.tel2 = cliente["fone2vnd"].texto();
}

} // namespace

EntregaDaVenda CarregaEntregaDaVenda(Banco& banco, int venda)
{
    // The number shown is the lowest positive coo, so receipts 0, 812 and 815 give 812; without
    // one it falls back to codoff. The customer joined is the delivery's recipient, or the buyer
    // when there is no delivery, which keeps the name in step with the proposed address.
    const auto linha = banco.linha(R"(
        SELECT et.*, coalesce((SELECT min(coo) FROM fc_ecfops WHERE codvnd = v.codigo AND coo > 0), v.codoff) AS coo,
               v.data, v.entrega, v.resp AS resp_vnd, concat_ws('.', c.codigo, c.nome) AS nome, c.endereco AS enderecovnd,
               c.numero AS numerovnd, c.complem AS complemvnd, c.bairro AS bairrovnd, c.fone1 AS fone1vnd,
               c.fone2 AS fone2vnd, c.refcia AS refciavnd
        FROM venda v
        LEFT JOIN venda_ent et ON et.nvenda = v.codigo
        LEFT JOIN cliente c ON c.codigo = CASE WHEN v.entrega = 'N' THEN v.resp ELSE coalesce(et.resp, v.resp) END
        WHERE v.codigo = $1)",
                                   {venda});
    if (!linha)
        throw Erro("Registro não encontrado.");
    using StatusDeEntrega::naoEntregar;
    const Linha& dados = *linha;
    // A delivery counts as registered only when the sale is flagged for it and its row exists.
    // Mind the names: refcia in venda_ent is the carregamento, while in cliente it is the address
    // reference.
    EntregaDaVenda entrega{.venda = venda,
                           .numero = dados["coo"].inteiro(),
                           .emissao = dados["data"].dataHora(),
                           .registrada = dados["entrega"].texto() != naoEntregar && !dados["nvenda"].nulo(),
                           .posicao = dados["posicao"].texto(),
                           .destinatario = dados["resp"].inteiro(),
                           .nome = dados["nome"].texto(),
                           .entregador =
                               dados["resp_ent"].nulo() ? std::nullopt : std::optional(dados["resp_ent"].inteiro()),
                           .endereco = dados["endereco"].texto(),
                           .complemento = dados["complemento"].texto(),
                           .bairro = dados["bairro"].texto(),
                           .referencia = dados["referencia"].texto(),
                           .tel1 = dados["tel1"].texto(),
                           .tel2 = dados["tel2"].texto(),
                           .carregamento = dados["refcia"].texto(),
                           .obs = dados["obs"].texto()};
    if (!entrega.registrada)
        propoeEndereco(entrega, dados);
    return entrega;
}

void GravaEntregaDaVenda(Banco& banco, const EntregaDaVenda& entrega)
{
    EmTransacao(banco, [&] {
        // Updating the sale first both refuses a cancelled one and locks its row, so two operators
        // saving the same delivery take turns.
        if (!banco.atualiza("venda", {{"entrega", StatusDeEntrega::aEntregar}},
                            {"codigo = $1 AND cancelado IS NULL", {entrega.venda}}))
            throw Erro("A venda está cancelada!");
        // The old row is deleted before its position is judged; the exception for a closed
        // delivery abandons the transaction, and the deletion with it. A first save deletes
        // nothing, and the check then runs on an empty position.
        const Celula anterior =
            banco.escalar("DELETE FROM venda_ent WHERE nvenda = $1 RETURNING posicao", {entrega.venda});
        if (!EntregaDaVenda{.posicao = anterior.texto()}.aberta())
            throw Erro("A entrega desta venda já foi fechada ou cancelada.");
        banco.insere("venda_ent",
                     {{"nvenda", entrega.venda},
                      {"resp", entrega.destinatario},
                      {"resp_ent", entrega.entregador},
                      {"endereco", entrega.endereco},
                      {"bairro", entrega.bairro},
                      {"referencia", entrega.referencia},
                      {"refcia", entrega.carregamento},
                      {"obs", entrega.obs},
                      {"coduser", CodUsuarioLogado()},
                      {"tel1", entrega.tel1},
                      {"tel2", entrega.tel2},
                      {"posicao", PosicaoVendaEnt::aberta},
                      {"complemento", entrega.complemento}});
    });
}
