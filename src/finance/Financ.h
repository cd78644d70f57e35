#pragma once

#include "core/Especie.h"
#include "finance/Pessoa.h"

enum class TipoFinanc { Receber, Pagar };

/// The hint where the office takes cash, which is in no till's closing by itself.
inline const QString dinheiroNaGaveta = "O que for para a gaveta, registre também no caixa, como \"Suprimento\".";

/// `posicao` of `receber`, `pagar` and `credito`.
namespace PosicaoFinanc {
inline const QString aberta = "AB", paga = "PG", cancelada = "CA";
}

/// Where each kind is kept. The first two also name their sequences.
struct TabelasFinanc {
    QString parcelas;  ///< receber or pagar
    QString operacoes; ///< recop or pagop
    QString baixas;    ///< recebido or pago
};

TabelasFinanc TabelasDe(TipoFinanc tipo);

/// What a late receivable costs.
struct Encargos {
    Currency multa;   ///< A percentage, charged once.
    Currency juros;   ///< A percentage a day.
    int carencia = 0; ///< Days without either.

    static Encargos configurados();
};

/// What pays a receivable, told by its document: `Especie::cheque`, `Especie::cartao`, or `Especie::carteira` for what
/// the customer owes on account, with a boleto or without. `especie_do_titulo` answers the same in SQL.
QString EspecieDoTitulo(const QString& docto);

/// One instalment of a receivable or of a payable.
struct tFinanc {
    TipoFinanc tipo = TipoFinanc::Receber;
    int codigo = 0;
    QString docto; ///< Begins with "CT-" for cards, "CH-" for a cheque, "BO-" once it has a boleto.
    tMdlPessoa pessoa;
    int parcela = 0;
    QString posicao;
    QDateTime emissao;
    QDate vencto;
    QDate ultimaQuitacao; ///< Of a receivable; none when it was never settled.
    Currency valor;
    Currency valorAb; ///< Still open.
    QDateTime dtStatus;
    int portador = 0;
    int processo = 0; ///< The sale, order or settlement that created it.
    int userAtu = 0;
    Currency taxa;
    QString refcia;
    int codFil = 0;
    int numeroNf = 0; ///< The latest invoice of a receivable's sale.
    QString obs;
    int grConta = 0;
    int grCentroCusto = 0;

    QString chBanco, chAgencia, chConta, chCpfCgc;
    bool chDevolvido = false;

    QDate dataBaseJuros; ///< The day interest runs from.
    Currency descAcres;  ///< Fine and interest, or a share of what was typed; negative for a discount.
    bool selecionado = false;
    QDate dtQuitado; ///< The day that its settlement is recorded on.

    bool aberta() const { return posicao == PosicaoFinanc::aberta; }
    bool deCartao() const { return EspecieDoTitulo(docto) == Especie::cartao; }
    /// The customer has paid with it, also once its day has come: the bank has it until it bounces.
    bool chequeACompensar() const { return EspecieDoTitulo(docto) == Especie::cheque && !chDevolvido; }

    /// Fine and interest on the open value, when it is paid on that day. Only a first payment is fined.
    Currency acrescimoEm(QDate quitacao, const Encargos& encargos) const;

    /// The instalment with what it has accrued on that day. An unknown code warns and ends the operation.
    static tFinanc Carrega(Banco& banco, TipoFinanc tipo, int codigo, QDate quitacao);
};

/// A person's instalments by due date, issue and document; those in one position, unless that is empty.
QList<tFinanc> CarregaParcelas(Banco& banco, TipoFinanc tipo, const tMdlPessoa& pessoa, const QString& posicao,
                               QDate quitacao);

/// An instalment as another record names it.
struct DoctoFinanc {
    QString docto;
    int parcela = 0;
    int resp = 0;
    QString posicao = PosicaoFinanc::aberta;
    TipoFinanc tipo = TipoFinanc::Receber;
};

/// The value of the matching instalments, when they add up to more than zero.
std::optional<Currency> FinancAchaDocto(Banco& banco, const DoctoFinanc& procurado);

/// The management account that the till's receivables are posted to; 0 for none.
int ContaGerencialDoCaixa();
