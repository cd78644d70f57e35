#pragma once

#include "platform/Currency.h"

#include <QDateTime>
#include <QMap>

/// Amounts by totaliser: a rate ("T1800", "S0500"), "I", "F" or "N"; a key of the reduction file, such as "DESC_ICM";
/// or, after `meioDePagamento` or `naoFiscal`, a payment method or a non-fiscal operation.
using TotaisEcf = QMap<QString, Currency>;
inline const QString meioDePagamento = "$";
inline const QString naoFiscal = "#";

struct ItemVirtual {
    QString totalizador;
    Currency bruto;
    Currency descAcres;
    bool cancelado = false;

    Currency liquido() const { return cancelado ? Currency() : bruto + descAcres; }
};

/// The open coupon, or the last one.
struct CupomVirtual {
    int coo = 0;
    QList<ItemVirtual> itens;
    Currency descAcres;
    TotaisEcf pagamentos;
    bool cancelado = false;

    Currency subtotal() const;
    Currency total() const { return subtotal() + descAcres; }
    Currency pago() const;
    /// What it adds to the day's totalisers.
    TotaisEcf totais() const;
};

enum class FaseEcf { Livre, Itens, Pagamento, Vinculado, Gerencial };

/// What the virtual printer keeps through a power cut.
struct MemoriaEcf {
    QString numeroDeSerie;
    int ncaixa = 0;
    QStringList cliche; ///< The lines that head every document.

    int coo = 0, ccf = 0, gnf = 0, grg = 0, cdc = 0, crz = 0, cro = 1;
    Currency gt;
    Currency gtDaUltimaReducao;
    QDate diaEmMovimento; ///< Invalid until the first operation after a reduction.
    QDate diaReduzido;
    QDateTime ultimoDocumento;
    QStringList aliquotas; ///< The rate totalisers, in the order they were first used.
    TotaisEcf totais;

    FaseEcf fase = FaseEcf::Livre;
    CupomVirtual cupom;
    bool cupomCancelavel = false; ///< Nothing but its linked receipts followed it.
    int cooVinculavel = 0;        ///< The coupon or receipt that a linked receipt may be opened for, and its payments.
    TotaisEcf vinculaveis;

    Currency vendaBruta() const { return gt - gtDaUltimaReducao; }
    /// What the tax totalisers add up to.
    Currency vendaLiquida() const;
    void soma(const TotaisEcf& parcelas, int sinal = 1);

    static std::optional<MemoriaEcf> le(const QString& arquivo);
    void grava(const QString& arquivo);
};
