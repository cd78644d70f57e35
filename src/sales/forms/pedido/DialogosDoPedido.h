#pragma once

#include "core/forms/FormConfRelat2.h"
#include "sales/pedido/Finalizacao.h"
#include "sales/pedido/ItensDoPedido.h"

#include <QCheckBox>

// The dialogs of the order entry.

/// Picks the quote that becomes an order, and the order's store.
class TFormAt_PedConfirmaOrc : public TFormConfRelat2 {
public:
    TFormAt_PedConfirmaOrc();

    int orcamento() const { return edtCodigo->inteiro(); }
    int filial() const;

private:
    void ProcessarRelat() override;
    void edtCodigoExit();

    TEditCodigo* edtCodigo = cria<TEditCodigo>("edtCodigo");
    TVisor* edtEmissao = cria<TVisor>("edtEmissao");
    TVisor* edtDtValid = cria<TVisor>("edtDtValid");
    TVisor* edtPosicao = cria<TVisor>("edtPosicao");
    TVisor* edtNomeResp = cria<TVisor>("edtNomeResp");
    TVisor* edtTotal = cria<TVisor>("edtTotal", Qt::AlignRight);
    TEditCodigo* edtCodfil = cria<TEditCodigo>("edtCodfil");
    TVisor* edtNomeFil = cria<TVisor>("edtNomeFil");
};

/// Changes the quantity, the price or the discount of an external order's line.
class TFormAt_PedLancto_AlteraItem : public TFormConfRelat2 {
public:
    TFormAt_PedLancto_AlteraItem(int numeroDoPedido, const tve_Itens& linha);

    const ItemDoPedido& item() const { return m_item; }

private:
    void ProcessarRelat() override;
    void calcula();
    void exibeItem();

    ItemDoPedido m_item;
    TEditNum* edtQuant = cria<TEditNum>("edtQuant", {.decimais = 3});
    TEditNum* edtUnitario = cria<TEditNum>("edtUnitario");
    TCombo* BoxTpDescAcres = cria<TCombo>("BoxTpDescAcres", {"$", "%"});
    TEditNum* edtDescAcres = cria<TEditNum>("edtDescAcres", {.negativo = true});
    TVisor* edtTotal = cria<TVisor>("edtTotal", Qt::AlignRight);
};

struct OpcoesDaFinalizacao {
    bool alteravel = true; ///< Otherwise the dialog only shows.
    bool fechaEmSeguida = false;
};

/// Takes an order's discount, down payment, instalments, delivery and species, on a copy of it.
class TFormAt_PedFechto : public TFormConfRelat2 {
public:
    TFormAt_PedFechto(const tve_Venda& pedido, OpcoesDaFinalizacao opcoes);

    const tve_Venda& pedido() const { return m_pedido; }
    bool fechaEmSeguida() const { return boxFechto->isChecked(); }

private:
    void ProcessarRelat() override;
    QMap<QString, QCheckBox*> criaFormas();
    void montaTela();
    void exibePedido();
    void ofereceEspecies();
    /// The order, with the species that are marked.
    tve_Venda comEspecies() const;
    /// Says that the order still waits to be charged, unless something else will.
    void avisaQueFaltaCobrar();
    void edtDescAcresExit();

    tve_Venda m_pedido;
    const bool m_alteravel;
    DescAcres m_aceito; ///< The discount that stands, which is not put to a supervisor a second time.

    TVisor* edtTotalBruto = cria<TVisor>("edtTotalBruto", Qt::AlignRight);
    TVisor* edtTotalItens = cria<TVisor>("edtTotalItens", Qt::AlignRight);
    TCombo* boxDescAcres = cria<TCombo>("boxDescAcres", {"$", "%"});
    TEditNum* edtDescAcres = cria<TEditNum>("edtDescAcres", {.negativo = true});
    TVisor* edtVTotal = cria<TVisor>("edtVTotal", Qt::AlignRight);
    TEditNum* edtEntrada = cria<TEditNum>("edtEntrada");
    TAlignEdit* edtParc = cria<TAlignEdit>("edtParc", {.maximo = 3, .numerico = true});
    TEditDate* edtDtEntrega = cria<TEditDate>("edtDtEntrega", TEditDate::Vencimento);
    TEditNum* edtFrete = cria<TEditNum>("edtFrete");
    TVisor* edtTratPagto = cria<TVisor>("edtTratPagto");
    const QMap<QString, QCheckBox*> m_formas = criaFormas(); ///< By species: "boxDn" for "DN".
    TRotulo* lblFrete = cria<TRotulo>("lblFrete", "Não entra no valor total.");
    TRotulo* lblRestricoes = cria<TRotulo>("lblRestricoes");
    QCheckBox* boxEntrega = cria<QCheckBox>("boxEntrega", "Clique aqui se for efetuar a Entrega.");
    QCheckBox* boxFechto = cria<QCheckBox>("boxFechto", "Efetuar o Fechamento após o Lançamento.");
    TRotulo* lblFechto =
        cria<TRotulo>("lblFechto", "Sem ele, o pedido só é cobrado ao ser fechado (F8, na lista de pedidos).");
    QCheckBox* boxConfirmaPedExterno =
        cria<QCheckBox>("boxConfirmaPedExterno", "Confirmar o Pedido Externo para Venda.");
    TRotulo* lblInfoFechamento = cria<TRotulo>(
        "lblInfoFechamento",
        "Não é permitido efetuar fechamento  se o pedido não estiver associado a um romaneio de entrega.");
};
