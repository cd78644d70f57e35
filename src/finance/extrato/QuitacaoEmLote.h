#pragma once

#include "finance/CtrlFinanc.h"
#include "finance/gerencial/BaixaGerencial.h"

/// An instalment to be settled, or one that an operation settled.
struct LinhaDeQuitacao {
    int codigo = 0;
    QString documento; ///< "VE-000123/1"
    QDate emissao;
    QString nome;
    QDate vencto;
    QDate dtQuitado;
    QDate ultimaQuitacao;
    QString nossoNum;
    int numeroNf = 0;
    Currency valor;
    Currency aberto, juros;        ///< Before settling.
    Currency quitado, transferido; ///< After.
    int portador = 0;
    QString nomePortador; ///< "1.CARTEIRA"
    QString obs;
    bool selecionado = false;
};

/// What the operator typed to settle the selected instalments.
struct PagamentoDoLote {
    Currency descAcres; ///< Negative for a discount.
    Currency dinheiro;  ///< These two only for receivables: payables are paid whole.
    Currency cheque;
    QString obs;
};

/// The dialogs of the posting to the management ledger. Each answers that it was given up with nothing, or false.
class DialogosDaBaixa {
public:
    virtual ~DialogosDaBaixa() = default;

    virtual void abreArquivosGerenciais() = 0;
    virtual std::optional<MovimentoGerencial>
    selecionarMovimentoGerencial(const QList<MovimentoGerencial>& abertos) = 0;
    virtual bool selecionarContaReceber(BaixaGerencial& baixa) = 0;
};

/// Settles several open instalments of one person in one operation, as the logged user.
class QuitacaoEmLote {
public:
    QuitacaoEmLote(Banco& banco, TipoFinanc tipo);

    /// Lists what is open, with the fine and interest of that day.
    void Carrega(int pessoa, QDate data);
    /// Lists the same person's again, with none selected. The cheques typed stay.
    void Recarrega();
    void Limpa() { m_controle.Limpa(); }

    const tCtrlFinanc& controle() const { return m_controle; }
    int quantidade() const { return m_controle.itens().size(); }
    LinhaDeQuitacao linha(int indice) const;

    /// Whether a selected instalment has a boleto, which the bank goes on charging.
    bool temBoleto() const;

    void alternaSelecao(int indice);
    void selecionaTodas();
    /// Gives that instalment another bearer, and the selected ones too if asked. It is stored with the settlement.
    void trocaPortador(int indice, int portador, bool tambemAsSelecionadas);

    /// Asks what is left to ask, then writes the settlement and its management entries together; gives the operation's
    /// number. When it stops, only the accounts chosen and the cheques typed are kept for the next attempt.
    int finaliza(const PagamentoDoLote& pagamento, DialogosDaBaixa& dialogos);

private:
    QString nomeDoPortador(int portador) const;
    MovimentoGerencial escolheMovimento(DialogosDaBaixa& dialogos) const;
    BaixaGerencial baixaAutomatizada(Currency descAcres, DialogosDaBaixa& dialogos);
    void gravaPortadores();
    Quitacao quitacaoDe(const PagamentoDoLote& pagamento) const;
    /// Asks before several payables are paid, as F8 selects all beside F6, before a surcharge is, as a discount without
    /// its sign would be one, and before something stays open.
    void confirma(const Quitacao& quitacao, const tCtrlFinanc& tentativa, bool noGerencial) const;

    Banco& m_banco;
    tCtrlFinanc m_controle;
    QDate m_data;
    QHash<int, QString> m_portadores;
    QList<tFinanc> m_gravadas; ///< As they were loaded.
};

/// The amount that a discount or surcharge typed as an amount or as a percentage comes to.
Currency DescAcresDoLote(Currency selecionado, Currency digitado, bool percentual);

/// A lookup's condition on people: those who ever had an instalment of that kind.
Sql PessoasComTitulos(TipoFinanc tipo);

/// A cheque or a card payment that a settlement left to be received.
struct DocumentoTransferido {
    QString documento;
    QDate vencto;
    QString posicao;
    Currency valor;
    Currency aberto;
};

/// A settlement operation made earlier.
struct OperacaoDeQuitacao {
    int resp = 0; ///< 0 when it was not of one person.
    QDate data;
    QString origem;
    QString obs;
    QList<LinhaDeQuitacao> parcelas;
    QList<DocumentoTransferido> transferidos;
    Currency valor, descAcres, dinheiro, cheque, outros;

    Currency total() const { return dinheiro + cheque + outros; }
};

/// An unknown number warns and ends the operation.
OperacaoDeQuitacao CarregaOperacaoDeQuitacao(Banco& banco, TipoFinanc tipo, int operacao);
