#pragma once

#include "fiscal_files/OperacoesNFe.h"
#include "nfe/nota/Aliquotas.h"
#include "platform/Percentual.h"
#include "stock/ProdutoAtual.h"

/// Whether a registered operation brings goods in, as its CFOP says.
bool OperacaoDeEntrada(const tNfe_Operacoes& operacao);

/// What the invoice tells the item dialog.
struct PedidoDeItem {
    PartesDaNota partes;
    std::optional<ItemFaturado> item;       ///< The row being edited; none for a new one.
    std::optional<tNfe_Operacoes> operacao; ///< The registered operation that gives the CFOP, if any.
    Currency percVariacao;                  ///< On the price proposed for a new item.
    int cfopReferenciado = 0;               ///< The CFOP to start with, in an invoice that documents transactions.
    bool somenteLeitura = false;
};

/// Which of the ICMS fields a tax code uses.
struct CamposDoCst {
    bool retido = false;         ///< Only the substitution withheld earlier is stated.
    bool soSubstituicao = false; ///< CSOSN 202: the rate serves the substitution, and there is no ICMS base.
    bool tributado = true;       ///< Reduction, base and rate may be typed.
    bool substituicao = true;    ///< The substitution's base and value are shown.
    bool stDestino = false;
    bool diferimento = false;
    bool motivoDeson = false;
    bool valorDeson = false;
    bool baseFcp = false, aliqFcp = false, fcpSt = false, fcpStRet = false;

    bool base() const { return !retido && !soSubstituicao; }
    bool mva() const { return substituicao && !retido; }
};

/// A refusal of the item dialog that points at one of its fields.
class CampoDoItemRecusado : public Erro {
public:
    enum Campo { Primeiro, Cfop, Ncm, CstIpi, Aliquota, Reducao };

    CampoDoItemRecusado(Campo campo, const QString& mensagem)
        : Erro(mensagem)
        , campo(campo)
    {
    }

    const Campo campo;
};

/// One invoice item as it is typed. The dialog writes what the operator typed into `item`, tells which field was left,
/// and shows the result.
class DigitacaoDeItem {
public:
    DigitacaoDeItem(Banco& banco, PedidoDeItem pedido);

    ItemFaturado item;
    Currency desconto; ///< As typed: an amount or a percentage.
    bool descontoPercentual = false;

    const PedidoDeItem& pedido() const { return m_pedido; }
    const CamposDoCst& campos() const { return m_campos; }
    bool cfopFixo() const { return m_pedido.operacao || m_pedido.cfopReferenciado % 1000 == cfopDeCupom; }
    bool temCest() const { return CfopDeSubstituicao(item.cfop); }
    bool ipiTributado() const { return item.cstIpi == "00" || item.cstIpi == "50"; }
    /// The IPI situations of an entry or of an exit, each beginning with its code.
    QStringList situacoesDoIpi() const;
    QString textoDoPeso() const;

    /// A package is invoiced as such: in its own unit, at its own price.
    void escolheProduto(const b_CheckCadEstoque& produto);
    /// After the quantity, the price, the discount or a charge.
    void calculaSubtotal();
    void saiuDoCfop();
    /// Sets the fields up for the tax code. A bad one gives a warning and ends the operation.
    void saiuDoCst();
    void calculaBase();
    void saiuDaBase();
    void saiuDaAliquota();
    void calculaIcms();
    void calculaSubstituicao();
    void saiuDoMotivoDeson();

    void saiuDaBaseFcp();
    void entrouNaAliqFcp();
    void saiuDaAliqFcp();
    void entrouNaAliqFcpSt() { item.aliqFcpSt = item.baseFcpSt > 0 ? m_aliquotas.fcp : 0; }
    void saiuDaAliqFcpSt();
    void entrouNaAliqFcpStRet() { item.aliqFcpStRet = item.baseFcpStRet > 0 ? m_aliquotas.fcp : 0; }
    void saiuDaAliqFcpStRet() { item.valorFcpStRet = Percentual(item.baseFcpStRet, item.aliqFcpStRet); }

    void mudouSituacaoDoIpi();
    void mudouCalculoDoIpi();
    void calculaIpi();

    /// Reads the PIS/COFINS table of `item.codPisCof` and answers its name. An unknown code becomes 0.
    QString lePisCofins();

    /// The checks of the codes, as the item is confirmed.
    void verificaCodigos() const;
    /// Brings every amount up to date with the fields as they stand.
    void recalcula();
    /// Makes what was changed here of the item's NCM, CEST and taxes the product's.
    void gravaNoProduto() const;

private:
    void carregaProduto(int codigo, bool propoeValores);
    Currency comVariacao(Currency preco) const { return preco * (100 + m_pedido.percVariacao) / 100; }
    CamposDoCst camposDoCst() const;
    void aplicaCst();
    void propoeTributos();
    Currency reducaoDoCodigo() const;
    Currency mvaDoCodigo() const;
    int cfopDaOperacao() const;
    Currency subtotal() const { return std::max(item.subtotal(), Currency()); }
    Currency valorDaOperacao() const { return std::max(item.valorDaOperacao(), Currency()); }
    void limpaBaseSemAliquota();

    Banco& m_banco;
    const PedidoDeItem m_pedido;
    ItemFaturado m_lido; ///< As it was opened, or as its product proposed it.
    CamposDoCst m_campos;
    QString m_cstAplicado; ///< The code that `m_campos` is for.
    // What the IPI's base and the ICMS's were worked out from.
    Currency m_subtotal, m_valorDaBase;
    bool m_stPeloMva = false; ///< The substitution's amounts were worked out, and not typed.
    AliquotasDoItem m_aliquotas;
    Currency m_reducao, m_mva;                 ///< Of the product's own registry, which few products have.
    Currency m_ipi;                            ///< The same, or else what was confirmed last.
    Currency m_reducaoProposta, m_mvaProposta; ///< What stands in the item unless something else was typed.
    QString m_codigoAnp;
};
