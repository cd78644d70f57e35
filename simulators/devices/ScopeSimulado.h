/*
 * Declares a simulated terminal library in which flags record what has been opened and a step
 * records how far the current operation has got. Purchases and reversals share `inicia`, and
 * differ by the type they pass; the polling methods then move the step on. The network object
 * holds only file paths, so several instances over one folder share the same ledger.
 */
#pragma once

#include "fiscal_devices/tef/scope/BibliotecaScope.h"
#include "simulators/card_manager/RedeDeCartoes.h"

/// The Scope library over the simulated network. It refuses calls out of order, as the real one does.
class ScopeSimulado : public BibliotecaScope {
public:
    explicit ScopeSimulado(RedeDeCartoes rede)
        : m_rede(std::move(rede))
    {
    }

    int ScopeOpen(const QString& modo, const QString& empresa, const QString& filial, const QString& pdv) override;
    int ScopeAbreSessaoTEF() override;
    int ScopeFechaSessaoTEF(bool confirmar, bool& anteriorDesfeita) override;
    int ScopeSetAplColeta() override;
    int ScopeConfigura(int, int) override { return exige(m_aberto); }
    int ScopeValidaInterfacePP(int) override { return exige(m_aberto); }
    int ScopeConsultaPP(scope::PinPad& pinPad) override;
    int ScopePPOpen(int porta) override;

    int ScopeCompraCartaoCredito(const QString& valor, const QString&) override { return inicia("CREDITO", valor); }
    int ScopeCompraCartaoDebito(const QString& valor) override { return inicia("DEBITO", valor); }
    int ScopeCancelamento(const QString& valor, const QString&) override { return inicia("ESTORNO", valor); }

    int ScopeStatus() override;
    int ScopeGetParam(int estado, TelaScope& tela) override;
    int ScopeResumeParam(int estado, const QString& dados, AcaoScope acao) override;
    int ScopeGetLastMsg(TelaScope& tela) override;

    int ScopeGetCupomEx(scope::Cupom& cupom) override;
    // This network takes neither cheques nor top-ups.
    int ScopeGetCheque(scope::Cheque&) override { return foraDeOrdem; }
    int ScopeRecuperaValoresRecCel(int, scope::ValoresRecarga&) override { return foraDeOrdem; }
    int ScopeRecuperaOperadorasRecCel(int, QList<scope::OperadoraRecarga>&) override { return foraDeOrdem; }
    int ScopeObtemHandle(int qual) override;
    QString ScopeObtemCampoExt(int handle, scope::Campo campo) override;

private:
    // `estadoAtual` uses these values as indexes into its table, so a new step needs its code at
    // the same place there.
    enum class Passo { Parado, PinPad, Digitado, Senha, AVista, Tipo, Parcelas, Controle, Rede, Cupom, Retire };

    static constexpr int foraDeOrdem = 0xFE01;
    // Turns a precondition into a return code: 0 when it holds, out of order when not.
    static int exige(bool condicao) { return condicao ? 0 : foraDeOrdem; }

    int inicia(const QString& tipo, const QString& centavos);
    int estadoAtual() const;
    bool aceita(const QString& dados);
    // Only credit asks about instalments; debit goes straight to the network.
    Passo depoisDoCartao() const { return m_transacao.tipo == "CREDITO" ? Passo::AVista : Passo::Rede; }
    void consultaRede();
    void termina(int resultado);

    RedeDeCartoes m_rede;
    bool m_aberto = false;
    bool m_sessao = false;
    bool m_coleta = false;
    bool m_pinPad = false;
    Passo m_passo = Passo::Parado;
    // Final code of the last operation, reported while `m_passo` is Parado.
    int m_resultado = 0;
    // Drawn by `inicia` and applied by `consultaRede`.
    Desfecho m_desfecho = Desfecho::Aprova;
    // Kept after the operation ends, so that its handle can still be asked for.
    TransacaoCartao m_transacao;
    QList<int> m_estornos; ///< They take effect when the session is confirmed.
};
