#pragma once

#include "core/CondicaoPagto.h"
#include "core/PosicaoDav.h"
#include "core/VersaoDeDocumento.h"
#include "core/fiscal/TipoDeItem.h"
#include "finance/Pessoa.h"
#include "stock/ListasDeLancamento.h"
#include "stock/Locais.h"

#include <QDateTime>

/// What a DAV operation does about an item that is short of stock.
enum class TratEstoque { Ignora = 1, Recusa = 2, Supervisor = 3, Marca = 4 };

/// A kind of DAV, such as a quote or a service order.
struct tve_DavOp {
    int codigo = 0; ///< 0 for none.
    QString nome;
    bool lote = false; ///< Its items name their lots.
    TratEstoque tratEstoque = TratEstoque::Ignora;
    bool bloqVencido = false;   ///< Refuses a term sale to a customer with overdue debts.
    bool bloqBloqueado = false; ///< And to a blocked one.
    bool dtValid = false;       ///< The document has a validity date.
    int diasValid = 0;
    int codRelat = 0; ///< Its print layout.
    bool bloqEntrega = false;
};

/// A sale plan. Its discounts are positive percentages.
struct tve_Plano {
    int codigo = 0; ///< 0 for none.
    QString nome;
    QString modalidade;
    int diasPrazo = 0; ///< Until the first instalment.
    int nParcelas = 1;
    int nParcSup = 0; ///< With a supervisor.
    int nDiasParc = 0;
    QString prefixoRec;
    bool tabPreco = false; ///< The plan is a price table.
    Currency entrada;
    Currency descAcresI;
    Currency descMaxI;   ///< On an item.
    Currency descMaxP;   ///< On the sale.
    Currency descMaxSup; ///< On the sale, with a supervisor.
    /// The species that it accepts: cash, ticket, store credit, cheque, card, on account.
    bool dn = false, tk = false, cr = false, ch = false, ct = false, cc = false;

    bool aPrazo() const { return modalidade == Modalidade::aPrazo; }
};

/// The vehicle or animal that a service is about.
struct tve_ItemSe {
    int codigo = 0; ///< 0 for none.
    QString modelo, fabricante, cor, placa, chassi;
    int ano = 0;
    QDate nascimento;
    int pessoa = 0; ///< Its owner.
    QString obs;
    int codItemSeTipo = 0;
};

/// The customer.
struct tve_Pessoa : tMdlPessoa {
    int atFunario = 0; ///< The usual seller.
    int planove = 0;   ///< The usual plan.
    int atBanco = 0;
    int codFilNf = 0;       ///< The store that invoices this customer, in a wholesaler with several.
    Currency creditoAberto; ///< Store credit not yet used.
    Currency vencido;       ///< Overdue debt.
    bool bloqueado = false;
};

struct tve_Reptante {
    int codigo = 0;
    QString nome;
};

struct tve_Vendor {
    int codigo = 0;
    QString nome;
    bool inativo = false;
};

/// The share of one or two employees in a service.
struct tve_ItensFunc {
    int funario = 0;
    QString nFun;
    QString fracao;
    int funario2 = 0;
    QString nFun2;
    QString fracao2;
    QDateTime dtIniFracao, dtFimFracao, dtIniFracao2, dtFimFracao2;
};

/// One line of a document.
struct tve_Itens {
    int seq = 0; ///< From 1.
    int codProd = 0;
    qint64 chavePri = 0; ///< Its row in the stock ledger; 0 until it is posted.
    int grade = 0;
    int cor = 0;
    int embalagem = 0;
    int codSup = 0; ///< Who released it.
    int lote = 0;
    QString nome, un, icmsSai;
    QString info; ///< Free text of its ledger row.
    QString loteDesc, loteValid;
    QString nomeGrade, nomeCor;
    QString tipoProd;
    QString codNcm, codCest;
    QString eanEmb; ///< The barcode of the package sold.
    /// The units in that package and its price, where the line itself was loaded in base units.
    Currency fatorEmb = 1, precoEmb;
    QString localDep; ///< The deposit location that it leaves, as "03" or "03.NAME".
    QString cstPisCof;
    QString posicaoItem, motivo; ///< Of a quote's line.
    Currency quant;              ///< In packages.
    Currency fator = 1;          ///< Base units in a package.
    Currency unitarioTab;        ///< The catalogue price.
    Currency unitario;
    /// The unit price before a price by quantity; 0 when the line neither counts for one nor changes with it.
    Currency precoAntes;
    Currency descAcres; ///< Money, for the whole line; negative for a discount.
    Currency total;
    Currency aliqIcms, baseNfce, aliqPis, aliqCofins, aliqFcp, reducaoBaseCalculo;
    bool descPlano = false; ///< The product accepts the plan's discount.
    bool cancelado = false; ///< It stays in the document and counts in no total.
    bool doDav = false;
    bool semEstoque = false;
    bool exigeFuncionario = false;
    bool recolher = false;
    bool encomenda = false; ///< Sold without stock, to be ordered.
    QString descricaoAux;
    QList<tve_ItensFunc> funcionarios;

    /// Its name, with the size and colour that it has.
    QString descricao() const;
    bool servico() const { return tipoProd == TipoDeItem::servico; }
    Currency quantBase() const { return quant * fator; }
    /// At the catalogue price.
    Currency bruto() const { return RoundToCurr(2, unitarioTab * quant); }
    /// The line in whole packages, as it was typed.
    tve_Itens emEmbalagens() const;
};

/// The largest discounts at the till, as positive percentages; 0 allows none.
struct LimitesDescontoPdv {
    Currency LimiteDescVndPdv;
    Currency LimiteDescItemPdv;
    int PlanoTabelaPreco = 0; ///< The plan whose prices are in force; 0 for none.
};

/// A document's `operacao`: `davpre.operacao`, or `venda.flagvnd`.
namespace OperacaoVenda {
inline const QString dav = "DAV", preVenda = "PRE", pedido = "PE", vendaNoCaixa = "CF";
inline const QString devolucao = "DEV", devolucaoDav = "DD", devolucaoPreVenda = "DP";
} // namespace OperacaoVenda

/// `at_pedido.posicao`. A quote and its lines use three of them.
namespace PosicaoPedido {
inline const QString aberto = "A", externo = "X", faturado = "V", fechado = "F", cancelado = "C";
}

/// `at_pedido.tipo`, its nature.
namespace TipoPedido {
inline const QString faturamento = "F", bonificacao = "B", outros = "O";
}

/// A sale, DAV, pre-sale, quote or order in memory. Start one with `vnd_NovaVenda`, or load one with sales/Carga.h.
struct tve_Venda {
    int codigo = 0; ///< The key it is stored under; 0 until then.
    int codOff = 0; ///< The number that people see.
    int comanda = 0;
    QDateTime data;
    tve_DavOp davOp;
    QDate dtValid;
    tve_Plano plano;
    QString condicao; ///< `Modalidade`; a till's sale loads 1 or 2.
    tve_ItemSe itemSe;
    tve_Pessoa pessoa;
    tve_Reptante reptante;
    int cliDep = 0; ///< The customer's dependant who bought.
    tve_Vendor vendor;
    QString posicao = PosicaoDav::aberto; ///< Or a `PosicaoPedido`.
    int codSup = 0;                       ///< Who gave the last release.
    int codUser = 0;
    int codFil = 0;
    bool pagtoDn = true, pagtoTk = false, pagtoCr = false, pagtoCh = false, pagtoCt = false, pagtoCc = false,
         pagtoBo = false;
    Currency entrada; ///< An order's down payment.
    QString operacao; ///< `OperacaoVenda`.
    QString tipo;     ///< `TipoPedido`.
    QString obs, obsNf;
    QString assinatura;
    bool entrega = false;
    QDate dtEntrega;
    QString estoque = Estoque::loja; ///< L store, D deposit, or a location's number.
    QString cancelado;               ///< When the sale was cancelled; empty while it stands.
    QString motivo;
    QString flagVndOrigem;
    QDateTime previsto; ///< When the DAV was released for delivery.
    QDateTime dtStatus;
    QString nomeSup;
    QDateTime dtPrevEntrega;
    Currency troco;
    QList<tve_Itens> itens;
    int ecfCod = 0, ecfCoo = 0, ecfCcf = 0; ///< The coupon that finished the DAV.
    int davPre = 0;                         ///< The DAV or pre-sale that a till sale came from.
    int produc = 0;
    int nParcelas = 1;
    int vinculado = 0; ///< The quote that an order came from, or the sale that a return refers to.

    Currency valorBruto; ///< The lines at their catalogue prices.
    Currency subtotal;
    Currency total;
    Currency percDescItens; ///< The lines' discounts over `valorBruto`; negative.
    Currency descAcres;     ///< On the whole document; negative for a discount.
    Currency frete;
    Currency qtdTotal;

    int nfceNum = 0, nfceSer = 0;
    QString nfceChave;
    int codPedWeb = 0, codPedAfv = 0;

    // Kept only while it is being entered.
    /// How a stored sale stood when it was loaded, which tells whether another workstation changed it since.
    struct Gravado {
        VersaoDeDocumento versao;
        QString posicao;
        Currency valor;
        bool entrega = false;
    };
    std::optional<Gravado> gravado;
    ListasDeLancamento listas;
    LimitesDescontoPdv limitesPdv;
    int davReplicado = 0;           ///< The DAV that this one replaces.
    int resumo = 0;                 ///< A checksum of what the stored DAV sold when it was loaded.
    bool precosReajustados = false; ///< A change of plan gave its lines other prices.

    bool aPrazo() const { return CondicaoGravada(condicao) == CondicaoPagto::APrazo; }
};

/// An empty document of the current store, dated now. It needs no database, and has no seller and no plan.
tve_Venda vnd_NovaVenda();

/// Works the totals out again from every line, and answers `total`.
Currency vnd_TotalizaVenda(tve_Venda& venda);

/// Whether discount limits and stock checks apply: to all but an external order.
bool vnd_AplicaRestricoes(const tve_Venda& venda);
