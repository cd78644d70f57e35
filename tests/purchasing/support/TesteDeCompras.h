#pragma once

#include "core/Configuracao.h"
#include "core/fiscal/TextosNFe.h"
#include "platform/Relogio.h"
#include "platform/Texto.h"
#include "purchasing/recebimento/Conferencia.h"
#include "purchasing/recebimento/Gravacao.h"
#include "support/TesteComLoja.h"

/// Receipts made without the form, in the demonstration shop.
class TesteDeCompras : public TesteComLoja {
protected:
    using TesteComLoja::TesteComLoja;

    static constexpr int pedidoAberto = 500, compraArquivada = 500;

    static void liga(const QStringList& chaves)
    {
        for (const QString& chave : chaves)
            GravaConfig(chave, "TRUE");
    }

    /// The key of supplier 7's NF-e of series 1 with that number.
    static QString chaveDe(int numero, const QString& cnpj = "33444555000181", const QString& modelo = "55")
    {
        const QString digitos =
            "31" + Hoje().toString("yyMM") + cnpj + modelo + "001" + ComZeros(9, numero) + "100000001";
        return digitos + CalculaDigitoChaveNFe(digitos);
    }

    /// A line from another state, taxed at 12%.
    static ItemDeCompra item(int produto, Currency quant, Currency unitario)
    {
        return {.codprod = produto,
                .nome = "ITEM",
                .quant = quant,
                .unitario = unitario,
                .cfop = "6102",
                .cst = "000",
                .baseIcms = RoundToCurr(2, quant * unitario),
                .aliqIcms = 12};
    }

    /// Makes the invoice declare what its lines add up to.
    static void fechaTotais(Recebimento& compra)
    {
        compra.declarado = compra.somas();
        compra.declarado.total = 0;
        compra.declaraSomas();
    }

    /// Supplier 7's NF-e of today.
    Recebimento nota(std::vector<ItemDeCompra> itens, int numero = 123)
    {
        Recebimento compra{.fornecedor = tPessoa(banco, 7),
                           .modelo = "55",
                           .numero = numero,
                           .serie = "1",
                           .emissao = Hoje(),
                           .dtEntrada = Hoje(),
                           .crt = 3,
                           .chave = chaveDe(numero),
                           .itens = std::move(itens)};
        fechaTotais(compra);
        return compra;
    }

    /// Checks and finishes it; answers its code.
    int finaliza(Recebimento compra)
    {
        ConfereRecebimento(compra);
        ConfereDuplicidade(banco, compra);
        ConfereParaFinalizar(banco, compra);
        return GravaRecebimento(banco, compra, ModoDeSalvar::Finalizar);
    }

    /// The purchases' ledger rows: "product|units|unit value".
    QStringList entradas(const QString& colunas = "codigo, quant, unitario")
    {
        return linhas(Sql("SELECT " + colunas + " FROM razaloja WHERE movto = 'CO' ORDER BY chavepri"));
    }

    QString posicaoDoPedido() { return linhas({"SELECT posicao FROM pedido WHERE codigo = $1", {pedidoAberto}})[0]; }
};
