#pragma once

#include "fiscal_devices/tef/ClienteTef.h"
#include "fiscal_devices/tef/DialogosTef.h"
#include "simulators/card_manager/RedeDeCartoes.h"

#include <QProcess>

enum class Operadora { Discado = 0, Cappta = operadoraCappta, Scope = operadoraScope };

/// Configures a till for a simulated card provider, and runs the card manager when it is the file exchange. Make the
/// client afterwards, with `CriaClienteTef` or `CriaDispositivos`.
class CartoesDeTeste {
public:
    CartoesDeTeste(Caixa& caixa, Operadora operadora);
    ~CartoesDeTeste() { paraGerenciador(); }

    void iniciaGerenciador();
    void paraGerenciador();
    /// Every request that the card manager got.
    QString pedidos() const;

    /// What customers are charged.
    Currency cobrado() const { return rede.total(SituacaoCartao::Confirmada); }
    /// What is neither confirmed nor undone.
    Currency pendente() const { return rede.total(SituacaoCartao::Aprovada); }

    RedeDeCartoes rede;

private:
    QProcess m_gerenciador;
};

/// A cashier who takes the card dialogs without windows: all that remains on debit, unless told otherwise. A Scope
/// window that opens is cancelled.
class DialogosTefDeTeste : public DialogosTef {
public:
    std::optional<Currency> valor;
    std::optional<ParcelamentoTef> credito;
    bool desiste = false;
    QString resposta;

    std::optional<FormaPagtoTef> formaPagto(Currency maximo) override;
    std::optional<ParcelamentoTef> parcelamento() override { return credito; }
    QString pergunta(const QString&, const QString&) override { return resposta; }
    std::unique_ptr<InteracaoScope> interacaoScope() override;
};
