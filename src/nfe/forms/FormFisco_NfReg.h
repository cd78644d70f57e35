#pragma once

#include "core/forms/FormRegLancto.h"
#include "core/forms/PainelTransporte.h"
#include "fiscal_files/OperacoesNFe.h"
#include "nfe/nota/NotaFiscal.h"

/// One invoice: its header, items, transport and notes. Open it through `TelaNotaFiscal`.
class TFormFisco_NfReg : public TFormRegLancto<ItemFaturado> {
public:
    explicit TFormFisco_NfReg(const TelaNotaFiscal& pedido);

    /// Does what the request asks, and gives its answer.
    int executa();

private:
    void FormShow() override;
    void ProcAfterNovo() override;
    void procAposExcluir() override;
    void procSubProcesso() override;
    void processaF7() override;
    QString avisoDeFinalizado() const override;
    void procPosFinalizacao() override;
    QStringList retrato() const override { return TFormRegLancto::retrato() << edtEnderecoEntrega->text(); }

    // FormFisco_NfRegTela.cpp: the controls, and what they show.
    void montaCabecalho();
    void montaAbas();
    void montaBotoes();
    void ligaCampos();
    void defineColunas();
    void mostraNota();
    void mostraTransporte();
    /// Brings what was typed into `m_nota`.
    void leNota();
    void atuTotal();
    void SetarEnderecoEntrega(int codigo);

    /// Starts an entry. Only a typed one may use the registered operations.
    void abre(const NotaFiscal& nota, const ItensDaNota& itens, bool digitada);
    void defineItens(const ItensDaNota& itens, int atual);
    /// The one chosen; none when the nature is typed.
    std::optional<tNfe_Operacoes> operacao();
    bool editavel() const { return m_nota.situacao.isEmpty(); }
    /// Only a new NF-e of a sale, an order or a movement is sent from here.
    bool ofereceEnvio() const;
    QString modelo() const { return edtModelo->currentText().left(2); }

    void edtOpClick();
    void edtModeloClick();
    void edtModeloExit();
    void edtRespExit();
    void acertaHoraDaSaida();
    void btnEnderecoEntregaClick();

    /// What F7 would refuse of the person's record is told before there are items to lose.
    void conferePessoa();
    bool cadItem(bool editar);
    void btnF4Click();
    void btnF6Click();
    void lblClickVariacaoItemClick();
    void ToolButton4Click();

    const TelaNotaFiscal m_pedido;
    const NfeOperacoes m_operacoes;
    NotaFiscal m_nota;
    VersaoDeDocumento m_versao; ///< Of the stored invoice that was opened.
    bool m_gerada = false;      ///< This entry is the one that the request handed over.
    bool m_comOperacoes = false;
    bool m_rateioAplicado = false;
    ItensDaNota m_liberados; ///< The rows at the prices that it opened with, or that a supervisor has released since.
    Currency m_percVariacao; ///< Never positive.
    int m_gravada = 0;       ///< By the F7 under way.
    int m_resposta = 0;

    TCombo* edtOperacao = cria<TCombo>("edtOperacao", {"Entrada", "Saída"});
    TCombo* edtOp = cria<TCombo>("edtOp");
    TAlignEdit* edtNatureza = cria<TAlignEdit>("edtNatureza", {.maximo = 40});
    TCombo* edtModelo =
        cria<TCombo>("edtModelo", {"01 - Nota Fiscal ", "02 - Nota Fiscal a Consumidor", "55 - NF-e", "00 - Modelo"});
    TAlignEdit* edtSerie = cria<TAlignEdit>("edtSerie", {.maximo = 3, .maiusculas = true});
    TEditCodigo* edtNumero = cria<TEditCodigo>("edtNumero");
    TVisor* edtNfe_Sit = cria<TVisor>("edtNfe_Sit");
    TEditCodigo* edtResp = cria<TEditCodigo>("edtResp");
    TVisor* edtNome = cria<TVisor>("edtNome");
    TVisor* edtUfCli = cria<TVisor>("edtUfCli");
    TEditDate* edtEmissao = cria<TEditDate>("edtEmissao");
    TEditDate* edtDtSaida = cria<TEditDate>("edtDtSaida");
    TEditHora* edtHoraSai = cria<TEditHora>("edtHoraSai");
    TCombo* edtFPAGTO = cria<TCombo>("edtFPAGTO", {"1. Vista", "2. Prazo"});
    TRotulo* edtEnderecoEntrega = cria<TRotulo>("edtEnderecoEntrega");
    QWidget* pnlEnderecoEntrega = nullptr;

    QCheckBox* edtFlag_OcultarFatura =
        cria<QCheckBox>("edtFlag_OcultarFatura", "Ocultar informações de Fatura/Duplicata no DANFE.");
    QWidget* pnlImpostos = nullptr;
    std::vector<std::pair<TVisor*, Currency TotaisDaNota::*>> m_totais;
    TVisor* edtTotalNota = cria<TVisor>("edtTotalNota", Qt::AlignRight);

    TPainelTransporte* pnlTransporte = cria<TPainelTransporte>(
        "pnlTransporte",
        {.modos = {"Sem Frete", "0-Contratação do Frete por conta do Remetente (CIF) ",
                   "1-Contratação do Frete por conta do Destinatário (FOB) ",
                   "2-Contratação do Frete por conta de Terceiros ", "3-Transporte Próprio por conta do Remetente ",
                   "4-Transporte Próprio por conta do Destinatário "}});
    TEditMemo* edtObsF = cria<TEditMemo>("edtObsF", {.linhas = 2, .maximo = maximoDeObsF});
    TEditMemo* edtObsC = cria<TEditMemo>("edtObsC", {.linhas = 2, .maximo = maximoDeObsC});
    TRotulo* lblNCaracteresObsF = cria<TRotulo>("lblNCaracteresObsF");
    TRotulo* lblNCaracteresObsC = cria<TRotulo>("lblNCaracteresObsC");

    QWidgetList m_botoesDeEdicao; ///< Those that an invoice already sent does not offer.
};
