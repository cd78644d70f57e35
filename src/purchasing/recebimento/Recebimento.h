#pragma once

#include "core/CodigosDaCompra.h"
#include "core/VersaoDeDocumento.h"
#include "core/fiscal/CodTributario.h"
#include "core/fiscal/CodigosDaNota.h"
#include "finance/Pessoa.h"
#include "stock/ListasDeLancamento.h"
#include "stock/Locais.h"
#include "stock/PrecoDoCodBarras.h"

// A supplier's invoice while it is being received: plain data, typed in the receipt form or filled by an import.

/// `compra.crt` of a supplier in the Simples Nacional.
inline constexpr int crtSimples = 1;

/// The ICMS of fuel and bottled gas that its maker has paid. No receipt takes the code.
inline const QString cstMonofasicoCobrado = "61";

/// `compra.pagto`.
namespace PagtoCompra {
inline const QString vista = "V", prazo = "P", bonificado = "B";
}

/// `icompra.codre`: the column of the entry book. Empty leaves it to the booking.
namespace DestinoFiscal {
inline const QString tributado = "1", isento = "2", outros = "3";
}

/// What an imported line's invoice says, or a typed subtotal and substitution that cannot be worked out to the cent.
/// Each amount stands for the computed one until a value it comes from changes.
struct ValoresDaNota {
    std::optional<Currency> vProd, vDesc, vIcms, vSt;

    bool operator==(const ValoresDaNota&) const = default;
};

/// One line of the invoice. Amounts are the whole line's.
struct ItemDeCompra {
    int codprod = 0; ///< 0 while an imported line has no product.
    QString nome;
    QString un;                 ///< An imported line's purchase unit, as its invoice says: "CX".
    Currency quant;             ///< In purchase units.
    Currency unitario;          ///< Of a purchase unit.
    Currency desconto;          ///< A percentage.
    Currency fator = 1;         ///< Stock units in a purchase unit.
    Currency fatorProposto = 1; ///< The factor that the line came with.
    /// What an invoice being imported taxes a purchase unit as, such as 6 "UN". Not saved.
    Currency fatorTributado = 1;
    QString unTributada;
    /// Copied from an order in stock units, so that its factor is not the one that the product is bought with.
    bool emUnidades = false;
    QString eanEmb; ///< The barcode of the package that it came in, whose factor it has.
    Currency outros, frete, seguro;

    QString cfop; ///< The supplier's.
    QString cst;  ///< The origin and the CST, or the CSOSN.
    Currency reducIcms, baseIcms, aliqIcms;
    Currency percDiferimento, valorDiferimento;
    Currency icmsDeson;
    QString motivoDeson;
    Currency reducSt, baseSt, aliqSt, mvaSt, fcpSt;
    Currency aliqIpi, vIpi, vPis, vCofins;
    QString codre;            ///< A `DestinoFiscal`.
    bool codreManual = false; ///< The buyer chose it, and the booking keeps it.

    /// The tax letter that the buyer chose for the product's sales, which finishing gives it; empty when he chose none.
    QString cstVenda;
    int aliqVenda = 0; ///< The code of the rate chosen with it; 0 leaves the rate alone.
    QString local;     ///< "03.NAME", where quantities are kept by location.
    QString descComp;
    ValoresDaNota daNota;
    b_ItensLancSeq partes; ///< Its lots and sizes, in stock units.

    Currency unidades() const { return quant * FatorDaEmbalagem(fator); }
    /// Whether it becomes the product's, since the buyer changed it.
    bool fatorDoProduto() const { return fator != fatorProposto; }
    /// The goods before the discount, to four decimals, and in cents.
    Currency bruto() const { return daNota.vProd.value_or(quant * unitario); }
    Currency valorProdutos() const { return daNota.vProd.value_or(RoundToCurr(2, quant * unitario)); }
    Currency valorDesconto() const;
    /// The goods less the discount, cut to cents.
    Currency subtotal() const;
    bool diferido() const { return fisco_Cst(cst.mid(1, 2)).tem(Icms::Diferido); }
    Currency valorIcms() const;
    Currency valorSt() const;
    /// A customer's own invoice gives the goods back, so they say nothing of what the product is bought at, or in.
    bool devolvido() const;
    bool importado() const { return daNota.vIcms || daNota.vProd == Currency(); }
    /// An imported line that was given away: it needs no price and no ICMS.
    bool gratuito() const { return importado() && quant > 0 && subtotal() == 0; }
    /// The goods less the discount, with their charges: the ICMS base, but for a reduced one.
    Currency baseCheia() const { return subtotal() + outros + seguro + frete; }
    /// Whether it was given away, be it at a cent a piece: what it cost says nothing.
    bool brinde() const { return subtotal() <= 0.01_rs || Currency(subtotal() - quant * 0.01_rs).abs() < 0.01_rs; }
    /// The goods less the discount, with the taxes and charges that they came to cost.
    Currency custoTotal() const;
    /// What a stock unit cost on this invoice, which is the value of its ledger rows.
    Currency CustoUnitarioItem() const { return custoTotal() / unidades(); }
    /// "Tributado", "Isento" or "Outros", with "+" when the buyer chose it.
    QString tributacao() const;
    /// "12.NAME"
    QString identificacao() const { return QString::number(codprod) + "." + nome.trimmed(); }
};

/// The totals of an invoice: those it declares, or those that its lines add up to.
struct TotaisDaCompra {
    Currency baseIcms, valorIcms, baseSubst, valorSubst;
    Currency itens, frete, seguro, outros, ipi, desconto;
    Currency fcp, pis, cofins, icmsDeson;
    Currency total;

    /// What the total should be, given the rest.
    Currency totalDasPartes() const;
};

/// The supplier's file that a receipt was imported from. It is kept whole, as the original may be gone by the time the
/// purchase is finished.
struct XmlDaCompra {
    QString nome;
    QByteArray conteudo;
};

struct Recebimento {
    int codigo = 0; ///< 0 until it is saved.
    /// How a stored purchase stood when it was read. All copies of the receipt share it; null until it is saved.
    std::shared_ptr<VersaoDeDocumento> versao;
    QString posicao; ///< A `PosicaoCompra`; empty until it is saved.
    int pedido = 0;  ///< The order that it answers.
    tPessoa fornecedor;
    int supervisorFornec = 0; ///< Who released a supplier other than the order's.

    QString modelo = "01";
    int numero = 0;
    QString serie;
    QDate emissao, dtEntrada;
    int crt = crtSimples; ///< The supplier's tax regime; 1 is the Simples Nacional, whose lines carry a CSOSN.
    QString chave;
    QString notasReferidas; ///< The access keys that an imported invoice refers to, separated by ";".
    QString pagto = PagtoCompra::vista;
    QString estoque = Estoque::loja; ///< "L" the store, "D" the deposit.
    QString obs;

    TotaisDaCompra declarado;
    /// The goods, the IPI, the FCP and the total that the program filled in. While they stand so, they are filled in
    /// again when the lines or the charges change.
    TotaisDaCompra proposto;
    Currency semCampo;     ///< What the total holds and no field does: import duty, returned IPI, services.
    Currency icmsRet;      ///< Withheld ICMS, which is no part of the total.
    Currency freteC;       ///< Freight on its own document. It enters the cost, not the total.
    Currency outrosCustos; ///< Likewise.
    QString modoFrete;     ///< Who pays the freight, as an imported invoice says: "0" to "4", or "9" for none.
    QString rateioFrete = RateioFrete::valor;
    bool naoAtualizaCusto = false;
    bool naoAtualizaEstoque = false;

    std::vector<ItemDeCompra> itens;
    XmlDaCompra xml;       ///< Finishing archives it.
    QDate entradaProposta; ///< The day of its import.

    /// "55-000012345"
    QString refcia() const;
    bool temChave() const { return modelo == modeloNFe || modelo == modeloNFCe; }
    /// Whether the entry book takes its model.
    bool deveEscriturar() const { return !modelosForaDoLivroDeEntradas.contains(modelo); }
    bool editavel() const;
    /// Whether nobody has said on which day its goods came in.
    bool chegadaIncerta() const;
    /// Each once.
    QList<int> produtos() const;
    /// The lines' sums. Their total takes the declared charges, discount, substitution and relief.
    TotaisDaCompra somas() const;
    /// Declares the goods, the IPI and the FCP that the lines give, and the total of all parts. What somebody typed
    /// stays.
    void declaraSomas();
    /// After its lines have changed. Until something was filled in from them, whoever types an invoice types its
    /// totals.
    void acompanhaItens();
    /// Of a stored purchase, what agrees with its typed lines goes on following them. An imported one's stands: its
    /// total may hold an amount that no line has, such as import duty.
    void retomaTotais();
};

/// An empty receipt of an NF-e, with the stock place and the switches that the settings ask for.
Recebimento NovoRecebimento();

/// A line's lots and sizes as `icompra.partes` keeps them.
QString TextoDasPartes(const b_ItensLancSeq& partes);

/// A line as edited, less the invoice's amounts whose sources were changed, and with its deferred ICMS up to date.
ItemDeCompra ItemRevisado(const ItemDeCompra& antes, ItemDeCompra depois);

/// A line as edited, its ICMS base following its value when that was the base. An imported line's base stays.
ItemDeCompra ComBaseAtualizada(const ItemDeCompra& antes, ItemDeCompra depois);

/// An imported receipt that takes the place of an archived one of the same invoice. What the invoice does not say stays
/// as it was typed: the day of entry, the order, the notes, the separate costs and the choices of stock and cost.
Recebimento NoLugarDe(const Recebimento& arquivada, Recebimento importada);

/// Lets the buyer pick a supplier's file and link its items. It answers a `NovoRecebimento` filled from the file, or
/// nothing when given up. The receipt form then shows it in place of what it had, keeping the order number typed.
struct TelaImportaXmlCompra {
    using Resposta = std::optional<Recebimento>;
};
