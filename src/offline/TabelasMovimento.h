#pragma once

#include "core/Especie.h"
#include "platform/dbase/ColunaDbf.h"

// The rows that the till itself writes. They exist nowhere else until exported. Each member is the column of its name.

/// `movpdv.movto`: the operation that an amount belongs to.
namespace MovtoCaixa {
inline const QString venda = "VE", vendaCancelada = "VE-", devolucao = "DV", recebimento = "RE";
inline const QString abertura = "AB", suprimento = "SU", sangria = "SA", fechamento = "FE";
inline const QString gaveta = "GA"; ///< The drawer was opened.
} // namespace MovtoCaixa

/// `ecfop.movto`: a kind of document of the fiscal printer.
namespace MovtoEcf {
inline const QString cupom = "RV", vinculado = "CC", gerencial = "RG", naoFiscal = "CN", leituraX = "LX";
inline const QString cancelamento = "NC"; ///< Of a coupon.
} // namespace MovtoEcf

/// `movpdv`: one amount of one species. The rows of a sale, return, receipt or cash operation share its `codigo`.
struct MovpdvDbf : LinhaDbf {
    static constexpr int pendente = -1;
    static constexpr int semCentral = -2; ///< Counts in the till's closing, and is never exported.
    static constexpr int tamanhoMotivo = 25;

    int chavepri = pendente; ///< The central row's key, once the export is confirmed.
    int codigo = 0;
    int controle = 0; ///< The cash period.
    QDateTime dtstatus;
    QString movto; ///< Of `MovtoCaixa`.
    int ncaixa = 0;
    QString especie; ///< Of `Especie`.
    Currency valor;
    int coduser = 0;
    int codsup = 0;
    QString motivo;
    int coo = 0; ///< The sale number when there is no fiscal printer.
    int ecfcod = 0;
    int codfil = 0;
    int codop = 0; ///< The central settlement or return that it belongs to.
    QString flag_gr1;
    QString assinatura;

    static const ColunasDbf& colunas();
};

/// `venda`: a sale's header.
struct VendaDbf : LinhaDbf {
    static constexpr int tamanhoObs = 762;

    int codigo = 0;
    QString momento = "F";
    int resp = 0;   ///< The customer.
    QString cpfcgc; ///< As typed for a consumer without registration.
    int clidep = 0;
    Currency valor;
    Currency descacres; ///< Negative for a discount.
    QString condicao;   ///< "1" cash, "2" term.
    int codsup = 0;
    int tabpreco = 0;
    QDateTime cancelado; ///< Invalid while the sale stands.
    int vendor = 0;
    int itemse = 0;
    int codinterno = 0;
    int davpre = 0;
    QList<int> davpres;    ///< Every DAV or pre-sale that it sells; until it is paid, every one picked up.
    QList<int> resumosdav; ///< What each held when it was picked up, as a checksum.
    QList<int> desctosdav; ///< What each takes off its own lines, in cents; negative for a surcharge.
    QList<int> itemsesdav; ///< The vehicle or animal that each names; 0 for none.
    QString obs;
    bool entrega = false;
    Currency troco;
    int reptante = 0;
    int planove = 0; ///< What was agreed before the payment, for a sale that is interrupted.
    int nparcelas = 0;
    QString assinatura;
    int nfce_num = 0;
    int nfce_ser = 0;
    QString nfce_chave;
    QString nfce_nprot;
    QString nfce_amb;   ///< H or P.
    QString nfce_cstat; ///< "000" while kept in contingency.
    QString nfce_motivo;
    QDateTime nfce_dthora;

    static const ColunasDbf& colunas();
};

/// `itens`: one line of a sale or return.
struct ItemDbf : LinhaDbf {
    int nvenda = 0;
    int item = 0; ///< Its number in the sale, negated when cancelled.
    int codigo = 0;
    QString ean;
    QString nome;
    QString un; ///< SE marks a service.
    Currency quant;
    Currency venda;    ///< The unit price.
    Currency descto;   ///< Of the whole line; negative for a discount.
    Currency subtotal; ///< The amount as sold, never computed again.
    QString cst;       ///< T, I, N or F.
    Currency icms;
    int coduser = 0;
    int codsup = 0;        ///< Who released its cancellation.
    bool descitem = false; ///< Counts in the discountable subtotal.
    int ecfcod = 0;
    int ecfcoo = 0;
    int grade = 0;
    int cor = 0;
    int lote = 0;
    bool davpre = false; ///< Leaves from the deposit.
    int ndavpre = 0;     ///< The DAV or pre-sale that it came from.
    /// The unit price before a price by quantity; 0 when the line neither counts for one nor changes with it.
    Currency precoantes;
    int embalagem = 0;
    bool encomenda = false;
    Currency aliqfcp;
    Currency reducaobasecalculo;
    Currency basenfce;   ///< The subtotal with its share of the sale's discount.
    QString tipo;        ///< 09 is a service.
    Currency ibpt_aprox; ///< The line's approximate tax, as an amount.
    QString cest;
    QString ncm;
    QString origem;
    Currency aliqpis;
    Currency aliqcofins;
    QString cstsaida; ///< The PIS/COFINS situation.
    QString codtrib;  ///< Origin and CST, or the CSOSN, as the note says; empty for a service.
    QString cfop;     ///< As the note says.

    bool cancelado() const { return item < 0; }
    static const ColunasDbf& colunas();
};

/// `itens_fu`: the employees who share a sold service.
struct ItemFuncionarioDbf : LinhaDbf {
    int codigo = 0; ///< The sale.
    int seq = 0;    ///< The item's number.
    int funario = 0;
    int funario2 = 0;

    static const ColunasDbf& colunas();
};

/// `receber`: a cheque or an on-account instalment.
struct ReceberDbf : LinhaDbf {
    bool transf = false; ///< Already in the central database.
    int codigo = 0;      ///< The sale.
    QString docto;
    int parcela = 0;
    QDate vencto;
    Currency valor;
    int chbanco = 0;
    QString chagencia;
    QString chconta;
    QString chcpfcgc;
    QString assinatura;

    static const ColunasDbf& colunas();
};

/// `rec_ct`: a card payment.
struct RecCtDbf : LinhaDbf {
    int codigo = 0; ///< The sale.
    int adm = 0;
    QString autoriza;
    int parcela = 0; ///< How many instalments.
    Currency valor;

    static const ColunasDbf& colunas();
};

/// `credito`: what a sale used of a store credit.
struct CreditoDbf : LinhaDbf {
    int ncaixa = 0;
    int controle = 0;
    int nvenda = 0;
    int coduser = 0;
    int codcredito = 0;
    Currency valor;

    static const ColunasDbf& colunas();
};

/// `entrega`: where a sale is to be delivered.
struct EntregaDbf : LinhaDbf {
    /// As in `venda_ent`; the complement and the telephones are as long as in the customer's registry.
    static constexpr int larguraEndereco = 40, larguraComplemento = 60, larguraBairro = 40, larguraReferencia = 60,
                         larguraTelefone = 20, larguraCarregamento = 100;

    int nvenda = 0;
    QDateTime dtstatus;
    int resp = 0;
    QString endereco;
    QString bairro;
    QString referencia;
    QString refcia; ///< The loading place.
    QString obs;    ///< As long as a sale's.
    int coduser = 0;
    QString tel1;
    QString tel2;
    QString complemento;

    static const ColunasDbf& colunas();
};

/// `ecfop`: a document of the fiscal printer.
struct EcfOpDbf : LinhaDbf {
    int coo = 0;
    int ccf = 0;
    int ecfcod = 0;
    int gnf = 0;
    int grg = 0;
    int cdc = 0;
    QString movto;  ///< Of `MovtoEcf`.
    QDateTime data; ///< Invalid while the document is open.
    QString transf; ///< "1" once exported.

    static const ColunasDbf& colunas();
};

/// `ultreg`: a named counter or register of the till.
struct UltregDbf : LinhaDbf {
    QString nome;
    int valor = 0;

    static const ColunasDbf& colunas();
};
