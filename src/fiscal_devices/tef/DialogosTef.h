#pragma once

#include "platform/Currency.h"

#include <chrono>
#include <memory>

struct FormaPagtoTef {
    Currency valor;
    bool credito = false;
};

struct ParcelamentoTef {
    int parcelas = 1;
    int tipo = 1; ///< Who finances: 1 the administrator, 2 the store.
};

enum class AcaoScope { Proximo = 0, Voltar = 1, Cancelar = 2 };

/// What the Scope library has for the operator and for the customer.
struct TelaScope {
    static constexpr int comCancelar = 1;
    static constexpr int comDados = 128; ///< The text is a page to be read, not the entry's caption.
    static constexpr int senha = 256;
    static constexpr int aoLadoDoPinPad = 512;

    int exibicao = 0;
    QString operador1;
    QString operador2;
    QString cliente1;
    QString cliente2;
    QString texto; ///< Empty disables the entry.
};

struct RespostaScope {
    std::optional<AcaoScope> botao;
    QString texto;
};

/// The window of one Scope transaction.
class InteracaoScope {
public:
    virtual ~InteracaoScope() = default;

    /// Waits for the operator, unless the screen goes beside the PIN pad: that one stays up and is heard by `espera`.
    virtual RespostaScope execFormAux(const TelaScope& tela) = 0;
    /// Lets time pass with the window taking keys. A button closes the window, and is answered once.
    virtual RespostaScope espera(std::chrono::milliseconds tempo) = 0;
    virtual bool visivel() const = 0;
    virtual void esconde() = 0;
};

/// What the card clients ask the cashier. Nothing means that the dialog was given up.
class DialogosTef {
public:
    virtual ~DialogosTef() = default;

    virtual std::optional<FormaPagtoTef> formaPagto(Currency maximo) = 0;
    virtual std::optional<ParcelamentoTef> parcelamento() = 0;
    /// Empty when given up.
    virtual QString pergunta(const QString& titulo, const QString& texto) = 0;
    virtual std::unique_ptr<InteracaoScope> interacaoScope() = 0;
};

/// Why that amount cannot go to the card; empty when it can.
QString RecusaValorTef(Currency valor, Currency maximo);
/// Why that many instalments are not allowed; empty when they are.
QString RecusaParcelasTef(int parcelas);
/// The configured kind of instalment, or else the one chosen.
int TipoParcelamentoTef(int escolhido);
