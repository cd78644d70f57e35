#pragma once

#include "finance/Financ.h"

struct ParcelaAvulsa {
    int numero = 0;
    QDate vencto;
    Currency valor;
};

/// How a series of instalments is made from one amount.
struct SerieDeParcelas {
    int parcelas = 0;
    QDate emissao;
    bool diaFixo = false;
    int dias = 0; ///< The day of each following month, or else the days between instalments.
    bool dividir = true;
    Currency valor; ///< The whole, or else that of each instalment.

    /// The last one takes what the rounding left. A count or a day that cannot be warns and ends the operation.
    QList<ParcelaAvulsa> gera() const;
    /// Whether the instalments, which the operator may have changed, still add up to what was declared.
    bool confere(const QList<ParcelaAvulsa>& geradas) const;
};

/// Receivables or payables entered by hand, outside sales and purchases.
struct LancamentoAvulso {
    TipoFinanc tipo = TipoFinanc::Receber;
    QString docto;
    int resp = 0;
    QDate emissao;
    Currency taxa;    ///< Added to the open value.
    int protesto = 0; ///< Of a payable: days from its due date to its protest.
    int vendor = 0;   ///< Of a receivable.
    int portador = 0;
    int codFil = 0;
    int grConta = 0;
    int grCentroCusto = 0;
    QString refcia;
    QString obs;
    QList<ParcelaAvulsa> parcelas;
};

/// Warns and ends the operation when the number is incomplete, or its prefix belongs to another kind of entry.
void ConfereDocumentoAvulso(const QString& docto);

/// The bills among which a new one may stand already.
enum class ContasDaLoja { Todas, DigitadasAvulsas };

/// Asks, once, whether to owe what the store seems to have of that supplier already: a bill of the same due date and
/// value, open or paid, under whatever document. "Não" ends the operation. A purchase looks only at bills typed by
/// hand, since those of other deliveries are their own.
void ConfereContaRepetida(Banco& banco, int fornecedor, int codFil, const QList<ParcelaAvulsa>& novas,
                          ContasDaLoja onde = ContasDaLoja::Todas);

/// Writes all the instalments, as the logged user; none, answering false, when one of them is already open. A payable
/// that the store seems to have under another document, open or paid, is asked about first.
[[nodiscard]] bool GravaLancamentoAvulso(Banco& banco, const LancamentoAvulso& lancamento);
