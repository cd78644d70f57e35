#pragma once

#include "core/forms/FormConsultaFiltrada.h"
#include "nfe/envio/ListaDeNotas.h"

#include <QMenu>

/// The invoices of a period, and all that can be done with one: open, send, query, correct, cancel and void it.
class TFormFisco_NfCon : public TFormConsultaFiltrada {
public:
    /// Both are handed on to a new invoice: the till's fiscal printer, and whether only model 55 may be entered.
    explicit TFormFisco_NfCon(int codEcf = 0, bool somenteNFe = false);

private:
    using AcaoDaNota = void (TFormFisco_NfCon::*)(const Linha& nota);

    void montaBotoes();
    void montaMenu();
    void FormShow() override { novo(); }
    void btnPesquisarClick() override;
    void descreveCampos(DescricoesDeCampos& campos) override;
    void tQryAfterOpen() override { AcessarEnabled(m_botoesDaLista, true); }
    void novo() override { AcessarEnabled(m_botoesDaLista, false); }
    void btnPrintClick() override;
    bool cancelada(const Linha& nota) const override;

    /// Runs the action on the current invoice and reads the list again, also after a failure.
    Acao naNotaAtual(AcaoDaNota acao);
    /// The codes listed from that row on.
    QList<int> notasListadas(int primeira = 0) const;

    void btnF5Click();
    void btnF6Click(const Linha& nota);
    void mUnimakeClick(const Linha& nota);
    void mCancelClick(const Linha& nota);
    void mDtSaidaClick(const Linha& nota);
    void btnGeraNfeArqGovClick(const Linha& nota);
    void btnRegsClick(const Linha& nota);
    void ToolButton8Click(const Linha& nota);
    void brnEmitirDANFEsClick(const Linha& nota);
    void GerarArquivoNFe1Click(const Linha& nota);
    void EmitirDANFE1Click(const Linha& nota);
    void CopiarChaveNFe1Click(const Linha& nota);
    void VerificarDisponibilidadedoServioNFe1Click(const Linha& nota);
    void VerificarsituaodaNFe1Click(const Linha& nota);
    void mCCeClick(const Linha& nota);
    void Inutilizao1Click(const Linha& nota);
    void CancelarNFe1Click(const Linha& nota);

    const int CodEcf;
    const bool SomenteNFe;
    QString m_pastaDoArquivo = QDir::homePath();
    QWidgetList m_botoesDaLista;

    TAlignEdit* edtCodigo = cria<TAlignEdit>("edtCodigo", {.maximo = 6, .numerico = true, .codigo = true});
    TVisor* edtNome = cria<TVisor>("edtNome");
    TAlignEdit* edtNatureza = cria<TAlignEdit>("edtNatureza", {.maximo = 60});
    TCombo* boxPosicao = cria<TCombo>("boxPosicao");
    TCombo* boxSituacao = cria<TCombo>("boxSituacao");
    QMenu* popupOp = new QMenu(this);
    QAction* mCCe = nullptr;
    TBotao* mUnimake = nullptr;
};

/// Offers the list as `TelaConsultaNotasFiscais`. The routine answers the code of the till's fiscal printer.
void RegistraListaDeNotasFiscais(std::function<int()> codigoDoEcf);
