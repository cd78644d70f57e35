#pragma once

#include "core/EmTransacao.h"
#include "finance/Cartao.h"
#include "finance/CtrlFinanc.h"
#include "finance/support/Titulos.h"
#include "support/IdasEVoltas.h"
#include "support/TesteComLoja.h"

/// What a person owes, or is owed, in many documents, where the server is far away.
class TitulosADistancia : public TesteComLoja {
protected:
    /// Settles them all at once. Each payable comes back next month.
    IdasEVoltas quita(TipoFinanc tipo, int documentos)
    {
        banco.ExecutaSQL("UPDATE portador SET relancpag = '1'");
        banco.ExecutaSQL("DELETE FROM pagar");
        for (int i = 1; i <= documentos; ++i)
            LancaTitulo(banco, {.valor = 10_rs, .parcela = i, .tipo = tipo});
        tCtrlFinanc controle(banco, tipo);
        controle.Extrato(1, PosicaoFinanc::aberta, Hoje());
        for (tFinanc& parcela : controle.itens())
            parcela.selecionado = true;
        const Quitacao quitacao{.origem = OrigemDaQuitacao::porPessoa, .dinheiro = 10_rs * documentos};
        controle.PreparaQuitacao(quitacao);
        return ContaIdasEVoltas(banco, m_cabo, [&] { EmTransacao(banco, [&] { controle.GravaQuitacao(quitacao); }); });
    }

    /// Records a card payment, the first of its batch.
    IdasEVoltas cartao(int parcelas)
    {
        return ContaIdasEVoltas(banco, m_cabo, [&] {
            LancaVendaCartao(banco,
                             {.numero = 1,
                              .lote = 260300 + parcelas,
                              .data = Hoje(),
                              .admc = 1,
                              .total = 100_rs,
                              .condicao = "2",
                              .parcelas = parcelas});
        });
    }

private:
    CaboDeRede m_cabo{endereco};
};
