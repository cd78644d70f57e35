/*
 * Supplies ready-made items and writes a whole sale, with its items and payments, under one code.
 * One `grava` fills the till's off-line tables and the other the central database. They number the
 * items alike but mark a cancelled one differently, so a change to the sale has to be made in
 * both.
 */
#include "nfce/support/VendaDeTeste.h"

#include "platform/Relogio.h"
#include "schema/Demonstracao.h"

ItemDbf VendaDeTeste::cafe(Currency quant, Currency base)
{
    // The subtotal is before the discount and the base after it. In the default sale 20 and 30
    // become 18 and 27, which add up to the payment of 45.
    return {.codigo = 1,
            .ean = "7899900000011",
            .nome = "CAFÉ TORRADO 500G",
            .un = "UN",
            .quant = quant,
            .venda = 10,
            .subtotal = quant * 10,
            .cst = "T",
            .icms = 18,
            .basenfce = base,
            .ibpt_aprox = 1.5_rs,
            .ncm = "9012100",
            .cstsaida = "06"};
}

ItemDbf VendaDeTeste::cerveja(Currency base)
{
    return {.codigo = 3,
            .nome = "CERVEJA FARDO",
            .un = "UN",
            .quant = 1,
            .venda = 30,
            .subtotal = 30,
            .cst = "F",
            .basenfce = base,
            .cest = "302100",
            .ncm = "22030000",
            .cstsaida = "04"};
}

void VendaDeTeste::grava(BaseOffLine& base, int codigo) const
{
    GrupoDeGravacao grupo(base);
    base.venda.inclui(
        {.codigo = codigo, .resp = cliente, .cpfcgc = cpfDigitado, .troco = troco, .nfce_num = codigo, .nfce_ser = 1});
    int numero = 0;
    for (ItemDbf item : itens) {
        item.nvenda = item.ecfcoo = codigo;
        // A cancelled item keeps its place but gets a negative number: with the second of three
        // cancelled, they are 1, -2 and 3.
        item.item = (item.cancelado() ? -1 : 1) * ++numero;
        base.itens.inclui(item);
    }
    for (const auto& [especie, valor] : pagamentos)
        base.movpdv.inclui({.codigo = codigo,
                            .movto = "VE",
                            .especie = especie,
                            .valor = valor,
                            .coo = codigo,
                            .codfil = LojaDemonstracao::filial});
    grupo.confirma();
}

void VendaDeTeste::grava(Banco& banco, int codigo) const
{
    banco.insere("venda",
                 {{"codigo", codigo},
                  {"data", Agora().addSecs(-3600)},
                  {"resp", cliente},
                  {"cpfcgc", cpfDigitado},
                  {"troco", troco},
                  {"nfce_num", codigo},
                  {"nfce_ser", 1},
                  {"codfil", LojaDemonstracao::filial}});
    int numero = 0;
    for (const ItemDbf& item : itens) {
        // Here the sequence stays positive and "CANC" in `aliquota` marks the cancelled item,
        // while `cst` keeps its own value.
        banco.insere("vendai",
                     {{"nvenda", codigo},
                      {"seq", ++numero},
                      {"codprod", item.codigo},
                      {"quant", item.quant},
                      {"unitario", item.venda},
                      {"subtotal", item.subtotal},
                      {"basenfce", item.basenfce},
                      {"aliquota", item.cancelado() ? "CANC" : item.cst},
                      {"cst", item.cst},
                      {"aliqicm", item.icms}});
    }
    for (const auto& [especie, valor] : pagamentos)
        banco.insere("movpdv", {{"movto", "VE"}, {"processo", codigo}, {"especie", especie}, {"valor", valor}});
}
