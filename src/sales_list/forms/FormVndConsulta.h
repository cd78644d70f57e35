#pragma once

#include "core/Dados.h"
#include "core/Tabelas.h"
#include "core/forms/FormConsultaModulos.h"
#include "sales_list/ListaDeVendas.h"
#include "sales_list/ManutencaoNFCe.h"

/// The sales made at the tills, and all that the back office does with them.
class TFormVndConsulta : public TFormConsultaModulos {
public:
    /// With a customer, it opens filtered by that customer.
    explicit TFormVndConsulta(int cliente = 0);

private:
    /// What a filter asks the operator for, besides its name.
    enum class Pede { Nada, Codigo, Valores, Serie };

    /// An entry of `boxFiltro`. One with a table has its code looked up there.
    struct Filtro {
        QString titulo;
        TipoDeFiltro tipo;
        std::optional<TabelaDeDados> tabela;
        Sql restricao;
        QString colunaDoNome = "nome";
        Pede pede = Pede::Codigo;
    };

    // Filters
    static std::vector<Filtro> filtrosOferecidos();
    void montaPesquisa();
    const Filtro& filtroEscolhido() const { return m_filtros[boxFiltro->currentIndex()]; }
    void boxFiltroClick();
    void boxPosicaoClick();
    void boxPosicaoNFCeClick();
    void mostraPendentes();
    void PreencheBoxSeries();
    void edtRespExit();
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
    std::vector<Linha> vendasSelecionadas() const;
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

    const std::vector<Filtro> m_filtros = filtrosOferecidos();
    const bool m_usaNFCe;
    FiltroDeVendas m_pesquisado;
    NotasPendentes m_pendentes;
    tManutencaoNFCe m_nfce{BancoCentral()};

    TEditDate* edtDt1 = cria<TEditDate>("edtDt1");
    TEditDate* edtDt2 = cria<TEditDate>("edtDt2");
    TCombo* boxPeriodo = cria<TCombo>("boxPeriodo", {"Emissão", "Proc. da NFC-e"});
    TCombo* boxPosicao = cria<TCombo>("boxPosicao", {"Geral", "Confirmadas", "Canceladas"});
    TCombo* boxPosicaoNFCe = cria<TCombo>(
        "boxPosicaoNFCe", {"Geral", "Em contingência", "Autorizada", "Cancelada", "Inutilizada", "A Processar"});
    QCheckBox* cbFiltraDesasociado = cria<QCheckBox>("cbFiltraDesasociado", "Sem séries excluídas");
    TCombo* boxFiltro = cria<TCombo>("boxFiltro");
    TEditCodigo* edtResp = cria<TEditCodigo>("edtResp");
    TVisor* edtNome = cria<TVisor>("edtNome");
    TEditNum* edtV1 = cria<TEditNum>("edtV1");
    TEditNum* edtV2 = cria<TEditNum>("edtV2");
    TCombo* boxSeries = cria<TCombo>("boxSeries");
    QCheckBox* cbSelecionarTodos = cria<QCheckBox>("cbSelecionarTodos", "Selecionar todos para NF-e.");
    TRotulo* lblPendentes = cria<TRotulo>("lblPendentes");
    TRotulo* lblDica = cria<TRotulo>("lblDica", "Use Ctrl para selecionar varios registros para NF-e.");
};
