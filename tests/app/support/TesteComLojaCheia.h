#pragma once

#include "app/support/TesteNoBalcao.h"
#include "nfe/support/TransmissorDeTeste.h"

/// Eight tills and two workstations on one database, each in a process of its own.
class TesteComLojaCheia : public TesteNoBalcao {
protected:
    static constexpr int caixas = 8, itensDaCompra = 990, reajustados = 10'000, pedidosPorRodada = 5;

    TesteComLojaCheia();

    /// The tills sell and export for as long as the office takes over that many rounds. In each, one workstation
    /// finishes a purchase and bills orders, and the other raises prices by 10% and writes both SPED files.
    void trabalham(int rodadas);

    int vendas = 0;           ///< Each of one unit of products 1 and 2, which the orders and purchases also have.
    double maiorEsperaMs = 0; ///< From a sale's payment key until its till was ready for the next customer.
    TransmissorDeTeste transmissor;

private:
    pid_t noCaixa(int caixa);
    pid_t noEscritorio(int rodadas, const std::function<void(int rodada)>& trabalho);
    void vendeAteOFim(int caixa);
    void compra(int numero);
    void faturaPedidos();
    void reajusta();
    void escreveSped();
    void encerraProcesso();

    const QString m_escritorio;
};
