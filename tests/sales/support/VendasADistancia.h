/*
 * Counts the round trips to the database taken by saving an order, a DAV or a run of instalments
 * of a chosen size. Each measuring method first builds its document outside the count, and hands
 * ContaIdasEVoltas just the closing steps. Those writes run in a Transacao confirmed inside the
 * counted lambda, so the confirmation is part of the figure.
 */
#pragma once

#include "core/Configuracao.h"
#include "sales/Carga.h"
#include "sales/FaltaDeEstoque.h"
#include "sales/Itens.h"
#include "sales/dav/Dav.h"
#include "sales/pedido/Lancamento.h"
#include "sales/pedido/Pagamentos.h"
#include "support/IdasEVoltas.h"
#include "support/TesteComLoja.h"

/// Documents of many products, saved where the server is far away. Each is refused beyond the balance.
class VendasADistancia : public TesteComLoja {
protected:
    VendasADistancia() { GravaConfig("AtImpedirVndEstNeg", "TRUE"); }

    IdasEVoltas pedido(int linhas)
    {
        tve_Venda pedido = NovoPedido(banco);
        vnd_CarregaCliente(banco, pedido, 4);
        vnd_CarregaVendedor(banco, pedido, 1);
        vnd_CarregaPlano(banco, pedido, 3);
        inclui(pedido, linhas);
        return ContaIdasEVoltas(banco, m_cabo, [&] {
            // The release runs before the transaction opens, yet inside the count.
            LiberaPedido(banco, pedido, {});
            Transacao transacao(banco);
            GravaLancamento(banco, pedido, Transporte(), false);
            transacao.confirma();
        });
    }

    IdasEVoltas dav(int linhas)
    {
        tve_Venda dav = vnd_NovaVenda();
        dav.operacao = OperacaoVenda::dav;
        vnd_CarregaCliente(banco, dav, 1);
        vnd_CarregaDavOp(banco, dav, 2);
        inclui(dav, linhas);
        return ContaIdasEVoltas(banco, m_cabo, [&] {
            // A failed ASSERT leaves just this lambda, before the transaction opens, and the
            // caller still gets a count.
            ASSERT_TRUE(vnd_ChecaLiberacaoItensFinal(banco, dav));
            Transacao transacao(banco);
            vnd_GravaDav(banco, dav, {});
            transacao.confirma();
        });
    }

    /// What an order's closing writes of its instalments, and of as many cheques.
    IdasEVoltas parcelas(int quantas)
    {
        tve_Venda pedido = NovoPedido(banco);
        vnd_CarregaCliente(banco, pedido, 4);
        vnd_CarregaVendedor(banco, pedido, 1);
        ParcelasCarteira carteira;
        PagamentoEmCheque emCheque;
        for (int i = 1; i <= quantas; ++i) {
            carteira << tParcelaCarteira{Hoje().addMonths(i), 10, 1};
            ChequeDoPedido cheque;
            // Numbers differ between calls of different sizes up to a hundred: 2 gives 201 and
            // 202, 20 gives 2001 to 2020.
            cheque.numero = 100 * quantas + i;
            cheque.valor = 10;
            cheque.portador = 1;
            emCheque.cheques << cheque;
        }
        return ContaIdasEVoltas(banco, m_cabo, [&] {
            Transacao transacao(banco);
            GravaReceberPedido(banco, pedido, carteira);
            emCheque.grava(banco, pedido);
            transacao.confirma();
        });
    }

private:
    static void inclui(tve_Venda& venda, int linhas)
    {
        // Each line takes a product of its own, so three lines are products 21, 22 and 23,
        // totalling 150.
        for (int i = 0; i < linhas; ++i)
            vnd_IncluiItem(venda, {.codProd = 21 + i, .quant = 1, .unitarioTab = 50, .unitario = 50});
        vnd_TotalizaVenda(venda);
    }

    CaboDeRede m_cabo{endereco};
};
