#pragma once

#include "billing/Faturamento.h"
#include "billing/forms/RegistroDeTelas.h"
#include "nfe/forms/RegistroDeTelas.h"
#include "nfe/support/TransmissorDeTeste.h"
#include "sales/support/TesteDePedidos.h"

/// An operator at whose screen the authority refuses one of the NF-e sent, by its place among them.
class OperadorComRecusa : public OperadorRoteirizado {
public:
    OperadorComRecusa(TransmissorDeTeste& transmissor, int qual)
        : m_transmissor(transmissor)
        , m_qual(qual)
    {
    }

    void status(const Andamento& andamento) override
    {
        if (andamento.texto == "Enviando NF-e...")
            m_transmissor.modo(++m_envios == m_qual ? "reject 778" : "normal");
    }

private:
    TransmissorDeTeste& m_transmissor;
    const int m_qual;
    int m_envios = 0;
};

/// Orders of the demonstration shop, with the invoice form and the transmitter's folders. The transmitter is off.
class TesteDeFaturamento : public TesteDePedidos {
protected:
    using Ajuste = std::function<void(tve_Venda&)>;

    TesteDeFaturamento()
    {
        RegistraTelasDeNotasFiscais();
        RegistraTelasDeFaturamento();
    }

    /// Fifty of product 2 at 20,00, less 50,00, by boleto alone.
    int emBoleto(const Ajuste& ajusta = {})
    {
        return gravaPedido({ItemDe(2, 50, 20)}, [&](tve_Venda& pedido) {
            pedido.descAcres = -50;
            std::swap(pedido.pagtoDn, pedido.pagtoBo);
            if (ajusta)
                ajusta(pedido);
        });
    }

    /// One of product 1 at 9,99 given away, though marked for a boleto.
    int bonificacao()
    {
        return gravaPedido({ItemDe(1, 1, 9.99_rs)}, [](tve_Venda& pedido) {
            pedido.tipo = "B";
            std::swap(pedido.pagtoDn, pedido.pagtoBo);
        });
    }

    /// A receivable that a settlement with the sale's number created, with a boleto already sent to the bank.
    void quitacaoHomonima(int venda)
    {
        banco.ExecutaSQL(
            R"(INSERT INTO receber (codigo, docto, resp, vencto, valor, valorab, processo, fprocesso, codfil)
                            VALUES (900, 'CC-000009', 1, current_date + 9, 55, 55, $1, 'F', 1))",
            {venda});
        banco.ExecutaSQL("INSERT INTO recbo (codrec, banco, nossonum, remessa) VALUES (900, 2, '900', 1)");
    }

    QStringList posicoes() { return linhas("SELECT posicao FROM at_pedido ORDER BY codigo"); }
    QString ultimaMensagem() const { return operador.mensagens.value(operador.mensagens.size() - 1); }

    TransmissorDeTeste transmissor;
};
