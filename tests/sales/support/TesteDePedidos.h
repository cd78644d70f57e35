#pragma once

#include "core/Configuracao.h"
#include "sales/Pedido.h"
#include "sales/forms/RegistroDeTelas.h"
#include "sales/pedido/Carteira.h"
#include "sales/pedido/Lancamento.h"
#include "sales/support/TesteDeVendas.h"

/// The demonstration shop, with orders of customer 4 on plan 3.
class TesteDePedidos : public TesteDeVendas {
protected:
    TesteDePedidos()
    {
        RegistraTelasDeVendas();
        GravaConfig({{"PORTCC", "1"}, {"PORTCH", "2"}, {"PORTCT", "3"}});
    }

    /// Saves an order, in cash unless the routine changes it, and answers its sale code.
    int gravaPedido(const QList<NovoItem>& itens, const std::function<void(tve_Venda&)>& ajusta = {})
    {
        tve_Venda pedido = NovoPedido(banco);
        vnd_CarregaCliente(banco, pedido, 4);
        vnd_CarregaVendedor(banco, pedido, 1);
        vnd_CarregaPlano(banco, pedido, 3);
        for (const NovoItem& item : itens)
            vnd_IncluiItem(pedido, item);
        if (ajusta)
            ajusta(pedido);
        vnd_TotalizaVenda(pedido);
        return vnd_GravaPedido(banco, pedido);
    }

    Currency saldo(int produto)
    {
        return banco.escalar("SELECT sum(qtl) FROM estqt WHERE codprod = $1", {produto}).valor();
    }
};
