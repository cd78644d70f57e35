#pragma once

#include "finance/Credito.h"
#include "finance/Financ.h"

/// Narrows one load of a statement.
struct FiltroDoExtrato {
    /// `Quitacao` narrows only what was paid. Only `Status` looks at the time of day.
    enum class Periodo { Emissao, Vencimento, Quitacao, Status, Nenhum };

    Periodo periodo = Periodo::Nenhum;
    QDateTime inicio, fim;
    std::optional<QString> docto;
};

/// An instalment on a page of the statement; on the paid page, one payment of it. People and bearers come as "1.NAME".
struct ParcelaDoExtrato {
    int codigo = 0;
    QString documento; ///< "VE-000123/2"
    QString parcela;   ///< "2/3"
    QString posicao;
    QDate emissao, vencto;
    QDateTime dtStatus;
    Currency valor, taxa, aberto;
    int processo = 0;
    QString origem; ///< "Venda", "Compra", "Quitação" or "Manual".
    int venda = 0;  ///< The sale behind a receivable.
    int chaveNf = 0, numeroNf = 0;
    int portador = 0;
    QString nomePortador, vendedor, operador, filial, refcia, obs;

    // Open
    Currency juros; ///< Fine and interest up to today.
    int dias = 0;   ///< Until it is due; negative once late.
    QDate ultimaQuitacao, dtProtesto;
    QString dependente, banco, conta;
    bool devolvido = false;

    // Paid
    QDate dtQuitado;
    Currency quitado, descAcres, total;
    Currency transferido; ///< Paid by cheque or card, which is received later.
    int operacao = 0;

    // Cancelled
    QString supervisor, motivo;

    Currency subtotal() const { return aberto + juros; }
    bool deCheque() const { return EspecieDoTitulo(documento) == Especie::cheque; }
};

/// One payment of a sale in cash, by card or with store credit.
struct VendaAVista {
    int codigo = 0;
    int numero = 0; ///< The till's, or the order's.
    bool pedido = false;
    int chaveNf = 0;
    QDateTime data;
    QString especie;
    Currency valorEspecie, valor, descAcres;
    QString vendedor, operador, filial;
};

struct VendasDoMes {
    QDate mes;
    Currency valor;
};

struct DependenteDoExtrato {
    int codigo = 0;
    QString nome, cpf;
    bool liberado = false;
    QDate cadastro;
};

/// The open amounts include their fine and interest.
struct TotaisDoExtrato {
    Currency vencido, aVencer, juros, quitado, transferido, outros, aVista, cheques, vendas;
    int qtdeCheques = 0, qtdeDevolvidos = 0;

    Currency total() const { return vencido + aVencer; }
    Currency bruto() const { return total() - juros; }
};

/// What a person owes the shop, or is owed by it.
struct ExtratoFinanceiro {
    QList<ParcelaDoExtrato> abertas, quitadas, outras;
    TotaisDoExtrato totais;

    // Only for a customer
    QList<DependenteDoExtrato> dependentes;
    QList<VendasDoMes> vendasPorMes; ///< The months of the last year that had any.
    QList<VendaAVista> aVista;
    Currency credito; ///< Store credit not yet used.
    Currency devido;  ///< All that is open, with its fine and interest, whatever the filter shows.

    /// What is left of a credit limit; 0 when there is none.
    Currency disponivel(Currency limite) const
    {
        return CreditoCliente{.aVencer = devido, .limite = limite}.disponivel();
    }
    /// "Quitado: 10,00 | Vencido: ..."
    QString resumo() const;
    QString resumoDosQuitados() const;
    QString resumoDosCheques() const;
    QString tituloDasVendas() const;
};

ExtratoFinanceiro CarregaExtrato(Banco& banco, TipoFinanc tipo, int pessoa, const FiltroDoExtrato& filtro = {});

/// The person's registry data, with the names of the city, seller and segment and the text of the notes.
/// An unknown code warns and ends the operation.
Linha CabecalhoDoExtrato(Banco& banco, int pessoa);
