#pragma once

#include "finance/Cheque.h"
#include "finance/Financ.h"

/// `recop.origem` and `pagop.origem`, as this program writes them; others are in `NomeOrigemQuitacao`.
namespace OrigemDaQuitacao {
inline const QString caixa = "E", porPessoa = "P", baixaGerencial = "L";
}

/// A balance this small is forgiven.
inline constexpr Currency residuo = 0.01_rs;

/// What was handed over to settle the selected instalments.
struct Quitacao {
    QString origem; ///< `OrigemDaQuitacao`.
    QString obs;
    Currency dinheiro; ///< What exceeds the debt is change, and is not recorded.
    Currency cheque;   ///< The operator is asked for the cheques that make it up.
    Currency outros;   ///< Cards, and whatever else becomes another receivable.
};

/// Settles a person's instalments, and reverses settlements:
///
///     controle.Extrato(cliente, PosicaoFinanc::aberta, Hoje());
///     controle.SelecionaItem(codigo, true);
///     const int operacao = controle.Quitar({.origem = OrigemDaQuitacao::caixa, .dinheiro = 50_rs});
///
/// The list is not refreshed by settling: load it again. A refusal warns, ends the operation and writes nothing.
class tCtrlFinanc {
public:
    explicit tCtrlFinanc(Banco& banco, TipoFinanc tipo = TipoFinanc::Receber);

    /// Forgets the person, the instalments and the cheques.
    void Limpa();

    TipoFinanc tipo() const { return m_tipo; }
    void SetTipo(TipoFinanc tipo) { m_tipo = tipo; }
    void SetCodUser(int usuario) { m_codUser = usuario; }
    void SetCodFil(int filial) { m_codFil = filial; }
    /// A day still to come is refused.
    void SetDataQuitacao(QDate data);

    /// Lists the person's instalments in a position, or in all when that is empty. The totals then cover every open
    /// one.
    void Extrato(int pessoa, const QString& filtroPos, QDate dataQuitacao);

    const tMdlPessoa& pessoa() const { return m_pessoa; }
    /// Before settling, a caller may change an instalment's settlement date and management account.
    QList<tFinanc>& itens() { return m_itens; }
    const QList<tFinanc>& itens() const { return m_itens; }
    /// Adds an instalment loaded elsewhere; gives its index.
    int NovoItem(const tFinanc& parcela);
    tCtrlCheque& cheques() { return m_cheques; }

    /// Whether the code is in the list. From now on the totals cover the selected instalments only.
    bool SelecionaItem(int codigo, bool selecionado);
    /// The index of the instalment last found by `SelecionaItem`; -1 for none.
    int indice() const { return m_indice; }
    /// The open ones that were selected, in list order.
    QList<tFinanc> selecionadas() const;

    /// Replaces every fine and interest by shares of this amount, negative for a discount, over the selected
    /// instalments. They add up to it, so that whoever pays the whole owes nothing more.
    void RateiaDescAcres(Currency valor);

    void AtualizaTotais();
    void LimpaTotais() { m_totais = {}; }
    Currency GetTotalAVencer() const { return m_totais.aVencer; }
    Currency GetTotalVencido() const { return m_totais.vencido; }
    Currency GetTotalDescAcres() const { return m_totais.descAcres; }
    Currency GetTotalSelecionado() const { return m_totais.aVencer + m_totais.vencido; }
    Currency GetTotalQuitar() const { return GetTotalSelecionado() + m_totais.descAcres; }

    /// Pays the selected instalments in list order, the last one perhaps in part, and gives the operation's number.
    /// One that another till changed since it was listed is refused. It joins the caller's transaction.
    int Quitar(const Quitacao& quitacao);
    /// Its two halves, for a caller with a transaction of its own: the first refuses what it can and asks for the
    /// cheques, the second writes.
    void PreparaQuitacao(const Quitacao& quitacao);
    int GravaQuitacao(const Quitacao& quitacao);

    /// Reopens what the operation paid and cancels the cheques it took. False when it is unknown or already reversed.
    bool Estorna(int operacao, TipoFinanc tipo);

private:
    struct Totais {
        Currency aVencer, vencido, descAcres;
    };
    /// Money on its way to the instalments.
    struct Verba {
        Currency dinheiro, transferido;
    };

    void totaliza(bool soSelecionadas);
    Verba verbaDe(const Quitacao& quitacao) const;
    void pedeCheques(Currency valor);
    void travaSelecionadas();
    int abreOperacao(const Quitacao& quitacao);
    void baixa(const tFinanc& parcela, int operacao, const Verba& pago, int grConta);
    void relancaPagamento(const tFinanc& parcela, int operacao);
    void gravaCheque(const tCheque& cheque, int operacao);

    Banco& m_banco;
    TipoFinanc m_tipo;
    int m_codUser = 0;
    int m_codFil = 0;
    QDate m_dataQuitacao = Hoje();
    Totais m_totais;
    tPessoa m_pessoa;
    QList<tFinanc> m_itens;
    int m_indice = -1;
    tCtrlCheque m_cheques;
};

/// "Baixa por PAF-ECF" for "E"; an unknown code is shown as it is.
QString NomeOrigemQuitacao(const QString& origem);

/// With `BloqRecComParcAntAberta` on, paying an instalment ahead of an older one takes a supervisor; without one the
/// operation ends.
void ConfereParcelasAnteriores(const tCtrlFinanc& controle);
