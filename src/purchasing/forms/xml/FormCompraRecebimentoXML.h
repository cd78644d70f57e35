#pragma once

#include "core/forms/FormPadrao.h"
#include "core/forms/Grade.h"
#include "purchasing/xml/Associacao.h"

/// Shows a supplier's NF-e, from its file or from the portal, and links each of its items to a product.
class TFormCompraRecebimentoXML : public TFormPadrao {
public:
    TFormCompraRecebimentoXML();

    /// Once it was confirmed, the receipt that the invoice gives.
    Recebimento recebimento() const;

protected:
    void FormShow() override;

    /// Whether F6 may go on; it offers to register an unknown supplier.
    virtual bool confereFornecedor();
    /// Which products an item may be linked to; empty for the active ones.
    virtual Sql produtosOferecidos() const { return "e.situacaocompra <> 'I'"; }
    virtual void btnF7Click();

    void status(const QString& texto, const QColor& cor = {});
    /// Shows the items, with the links that are stored for those that have none.
    void classifica(ItensAssociados itens, int atual = 0);
    /// Stops on the first item without a product.
    void exigeVinculos();

    int m_fornecedor = 0; ///< 0 while unknown.
    QWidget* pnlNota = nullptr;
    tGrade<ItemAssociado>* grid = cria<tGrade<ItemAssociado>>("grid");
    QCheckBox* boxVinculaCodbar =
        cria<QCheckBox>("boxVinculaCodbar", "Vincular o Código de Barras ao cadastro do item ao efetuar Anexo (F6).");
    TBotao* btnF1 = botao("btnF1", "Sefaz", [this] { btnF1Click(); });
    TBotao* btnF2 = botao("btnF2", "Arquivo XML", [this] { btnF2Click(); });

private:
    void btnF1Click();
    void btnF2Click();
    void btnF6Click();
    void boxVinculaCodbarClick();

    void Importar(const QString& arquivo);
    void mostraCabecalho();
    void mostraFornecedor(int fornecedor);
    void cadastraProduto();
    void anexaProduto();
    /// Makes it the current line, and stores its link for the next invoices.
    void vincula(const ItemAssociado& item, ChaveDoVinculo chave);

    NotaDoFornecedor m_nota;
    QString m_local;
    bool m_avisouDaGuia = false; ///< Once for each invoice.

    TVisor* edtNumero = cria<TVisor>("edtNumero");
    TVisor* edtEmissao = cria<TVisor>("edtEmissao");
    TVisor* edtValor = cria<TVisor>("edtValor", Qt::AlignRight);
    TVisor* edtNatureza = cria<TVisor>("edtNatureza");
    TVisor* edtEmissor = cria<TVisor>("edtEmissor");
    TVisor* edtCNPJ = cria<TVisor>("edtCNPJ");
    TVisor* edtIE = cria<TVisor>("edtIE");
    TVisor* edtEndereco = cria<TVisor>("edtEndereco");
    TRotulo* lblStatus = cria<TRotulo>("lblStatus", "Aguardando carregamento do XML.");
};
