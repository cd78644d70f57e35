/*
 * Shows the sales in a grid, narrowed by filters, and offers the actions that work on the selected
 * rows. A search copies the filters into m_pesquisado, which the query, the analytic report and
 * the CSV export then read. Most jobs that change a sale run through executaEAtualiza, which
 * reloads the grid and the notice of pending notes afterwards.
 */
#pragma once

#include "core/Dados.h"
#include "core/forms/FormConsultaFiltrada.h"
#include "sales_list/ListaDeVendas.h"
#include "sales_list/ManutencaoNFCe.h"

/// The sales made at the tills, and all that the back office does with them.
class TFormVndConsulta : public TFormConsultaFiltrada {
public:
    /// With a customer, it opens filtered by that customer.
    explicit TFormVndConsulta(int cliente = 0);

private:
    // Filters
    void montaPesquisa();
    void boxPosicaoClick();
    void boxPosicaoNFCeClick();
    void mostraPendentes();
    void PreencheBoxSeries();
    void btnPesquisarClick() override;
    void descreveCampos(DescricoesDeCampos& campos) override { DescreveListaDeVendas(campos); }
    void tQryAfterOpen() override;
    bool cancelada(const Linha& venda) const override { return !venda["cancelado"].nulo(); }
    void novo() override;
    QString alvoDoFiltro(const QString& separador) const;

    // Actions
    void montaAcoes();
    void montaAcoesDeNFCe();
    TBotao* acao(const QString& nome, const QString& rotulo, QKeyCombination tecla, const QString& dica, Acao faz);
    // Never returns an empty list: with nothing selected it stops the action with a message.
    std::vector<Linha> vendasSelecionadas() const;
    // Demands exactly one selected row; none or several stop the action.
    Linha vendaSelecionada() const;
    int codigoSelecionado() const { return vendaSelecionada()["codigo"].inteiro(); }
    /// Also after a failure, which may have come when part of the work was done.
    void executaEAtualiza(const Acao& trabalho);
    void btnImprimirClick();
    void btnAnaliticoClick();
    void btnEntregaClick();
    void btnNfeClick();
    void btnOperacoesNFCeClick();
    void btnAtuStatusNFCeClick();
    void popUpProcessarNFCe(int venda);
    void popUpCancelarNFCe(int venda);
    void popUpInutilizarNFCe(int venda);

    // Fixed for the life of the form, as it decides which entries and buttons are built in the
    // constructor.
    const bool m_usaNFCe;
    // The filters as they stood at the last search, not as the screen shows them now.
    FiltroDeVendas m_pesquisado;
    NotasPendentes m_pendentes;
    tManutencaoNFCe m_nfce{BancoCentral()};

    TCombo* boxPeriodo = cria<TCombo>("boxPeriodo", {"Emissão", "Proc. da NFC-e"});
    TCombo* boxPosicao = cria<TCombo>("boxPosicao", {"Geral", "Confirmadas", "Canceladas"});
    // The index is cast to PosicaoDaNFCe, so the entries must follow the order of that enum.
    TCombo* boxPosicaoNFCe = cria<TCombo>(
        "boxPosicaoNFCe", {"Geral", "Em contingência", "Autorizada", "Cancelada", "Inutilizada", "A Processar"});
    QCheckBox* cbFiltraDesasociado = cria<QCheckBox>("cbFiltraDesasociado", "Sem séries excluídas");
    TEditCodigo* edtResp = cria<TEditCodigo>("edtResp");
    TVisor* edtNome = cria<TVisor>("edtNome");
    TCombo* boxSeries = cria<TCombo>("boxSeries");
    QCheckBox* cbSelecionarTodos = cria<QCheckBox>("cbSelecionarTodos", "Selecionar todos para NF-e.");
    TRotulo* lblPendentes = cria<TRotulo>("lblPendentes");
    TRotulo* lblDica = cria<TRotulo>("lblDica", "Use Ctrl para selecionar vários registros para NF-e.");
};
