/*
 * Writes a finished sale straight into the till's local tables, without going through the sale
 * screens. Items and payments are written first under a newly drawn number, the header last, and
 * the group is confirmed at the end so that they stand together.
 */
#include "pos/support/VendaGravada.h"

#include "core/Sessao.h"
#include "platform/Relogio.h"
#include "platform/Texto.h"

int GravaVendaOffLine(Caixa& caixa, const VendaGravada& venda)
{
    BaseOffLine& base = caixa.dmECF;
    GrupoDeGravacao grupo(base);
    VendaDbf cabecalho{.codigo = base.ProximoNumeroUltreg("NVENDA"), .resp = venda.cliente, .condicao = "1"};
    int numero = 0;
    for (const auto& [produto, quant, unitario] : venda.itens) {
        // Rounded to cents: 0,333 at 10,00 gives 3,33.
        const Currency subtotal = RoundToCurr(2, quant * unitario);
        base.itens.inclui({.nvenda = cabecalho.codigo,
                           .item = ++numero,
                           .codigo = produto,
                           .un = "UN",
                           .quant = quant,
                           .venda = unitario,
                           .subtotal = subtotal,
                           .cst = "T",
                           .icms = 18,
                           .basenfce = subtotal});
    }
    for (const auto& [especie, valor] : venda.pagamentos) {
        // The header's total is the sum of the payments, whatever the items add up to.
        cabecalho.valor += valor;
        base.movpdv.inclui({.codigo = cabecalho.codigo,
                            .controle = caixa.controle(),
                            .dtstatus = Agora(),
                            .movto = "VE",
                            .ncaixa = caixa.config.NCAIXA,
                            .especie = especie,
                            .valor = valor,
                            .coduser = CodUsuarioLogado(),
                            .coo = cabecalho.codigo,
                            .codfil = CodFilialAtual()});
    }
    if (venda.nfce > 0) {
        cabecalho.nfce_num = venda.nfce;
        cabecalho.nfce_ser = 1;
        // The key is the note's number padded to 44 digits, so 7 becomes 43 zeros and a 7.
        cabecalho.nfce_chave = ComZeros(44, venda.nfce);
        cabecalho.nfce_cstat = "100";
    }
    base.venda.grava(cabecalho);
    grupo.confirma();
    return cabecalho.codigo;
}
