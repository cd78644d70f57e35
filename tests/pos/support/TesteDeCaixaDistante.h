#pragma once

#include "pos/exportacao/Exportacao.h"
#include "pos/support/VendaGravada.h"
#include "support/IdasEVoltas.h"
#include "till_state/support/TesteComCaixa.h"

/// A till whose server is far away: what counts is how often it waits.
class TesteDeCaixaDistante : public TesteComCaixa {
protected:
    TesteDeCaixaDistante() { abreCaixa(); }

    /// Exports one sale of that many products, paid so; "NN" is one given up.
    IdasEVoltas exporta(int itens, const QString& especie)
    {
        VendaGravada venda{.pagamentos = {{especie, 10_rs * itens}}};
        for (int produto = 21; produto < 21 + itens; ++produto)
            venda.itens.push_back({produto, 1, 10_rs});
        if (especie != Especie::naoFinalizada)
            venda.nfce = ++m_nota;
        GravaVendaOffLine(caixa, venda);
        const IdasEVoltas idas = ContaIdasEVoltas(banco, cabo, [&] { ExportaMovimento(caixa, true); });
        // Confirmed, so that the next one is counted alone.
        ExportaMovimento(caixa, true);
        return idas;
    }

    CaboDeRede cabo{endereco};

private:
    int m_nota = 0;
};
