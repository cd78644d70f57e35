/*
 * Holds the base of the period dialogs and four that derive from it. Their F7 handlers take the
 * same path: read the period, check the input, ask for confirmation, call the routine that makes
 * the report or file, and close the form with `conclui`. A check that fails or a declined question
 * leaves before anything is made.
 */
#include "fiscal_devices/forms/FormPaf_Periodo.h"

#include "fiscal_devices/ecf/Ecf.h"
#include "fiscal_devices/ecf/TextoEcf.h"
#include "fiscal_devices/paf/DavEmitidos.h"
#include "fiscal_devices/paf/MeiosDePagamento.h"
#include "fiscal_devices/paf/MovimentoPorEcf.h"
#include "fiscal_devices/paf/VendasPorPeriodo.h"
#include "platform/Arquivos.h"
#include "platform/Relogio.h"

TFormPaf_Periodo::TFormPaf_Periodo(Caixa& caixa, const QString& legenda, const QString& titulo)
    : TFormPadraoECF(titulo)
    , caixa(caixa)
{
    // The window's caption is separate from the title that the base class receives.
    setWindowTitle(legenda);
    paf_DesativaMenuFiscal();
    edtDataIni->SetData(Hoje());
    edtDataFim->SetData(Hoje());
}

PeriodoPaf TFormPaf_Periodo::periodo()
{
    // Checked before the dates are read, so the period returned has both ends filled in.
    VerificaEdits({edtDataIni, edtDataFim});
    return {edtDataIni->Data(), edtDataFim->Data()};
}

TFormPAF_MovimentoPorEcf::TFormPAF_MovimentoPorEcf(Caixa& caixa)
    : TFormPaf_Periodo(caixa, "Menu Fiscal :: Movimento por Ecf", "MOVIMENTO POR ECF")
{
    monta({pnlDatas, {"Nº Série ECF", boxEcf}});
    boxEcf->addItems(SeriesDeEcf());
    // Comes after the items are added, since it picks the till's own printer from among them.
    ComboBoxLocate(boxEcf, caixa.ecf.NumeroSerieEcf);
}

void TFormPAF_MovimentoPorEcf::btnF7Click()
{
    const PeriodoPaf dias = periodo();
    VerificaEdits({boxEcf});
    if (!PerguntaSimNao("Confirma geração dos Registros de 01 a 07 ?"))
        return;
    const QString serie = boxEcf->currentText();
    const QString arquivo = PastaSistema() + NomeDoMovimento(caixa, serie, dias) + "MovimentoPorEcf.txt";
    // False means that the printer has no Z reduction in the period; the user is told so and the
    // success message is skipped.
    if (!GeraMovimentoPorEcf(caixa, CodigoDoEcf(serie), arquivo, dias))
        AbortaComMsg("Não há Redução Z deste ECF no período informado.");
    Alo("Processo concluído com sucesso em \"" + arquivo + "\".");
    conclui();
}

TFormPaf_MeiosPagto::TFormPaf_MeiosPagto(Caixa& caixa)
    : TFormPaf_Periodo(caixa, "Menu Fiscal :: Meios de Pagto.", "MEIOS DE PAGTO.")
{
    monta({pnlDatas});
}

void TFormPaf_MeiosPagto::btnF7Click()
{
    const PeriodoPaf dias = periodo();
    // Refused before the question, so the user is not asked to confirm a period that cannot be
    // printed.
    ExigePeriodoPassado(dias);
    if (!PerguntaSimNao("Dados OK?"))
        return;
    ExigeImpresso(ImprimeMeiosDePagamento(caixa, dias));
    conclui();
}

TFormPaf_VendasPorPeriodo::TFormPaf_VendasPorPeriodo(Caixa& caixa)
    : TFormPaf_Periodo(caixa, "Menu Fiscal :: Vendas por Período", "VENDAS POR PERÍODO")
{
    monta({pnlDatas, {"Modelo", boxModelo}});
}

void TFormPaf_VendasPorPeriodo::btnF7Click()
{
    const PeriodoPaf dias = periodo();
    ExigePeriodoPassado(dias, "O período informado não pode ser maior que data atual.");
    if (!PerguntaSimNao("Confirma geração do arquivo?"))
        return;
    // The combo's index is cast to the layout, so its items must keep the order of
    // `LeiauteDeVendas`.
    GeraVendasPorPeriodo(caixa, dias, LeiauteDeVendas(boxModelo->currentIndex()));
    conclui();
}

TFormPaf_DavEmitidos::TFormPaf_DavEmitidos(Caixa& caixa)
    : TFormPaf_Periodo(caixa, "PAF :: Menu Fiscal", "DAV Emitidos")
{
    monta({pnlDatas, {"Opção", boxOpcao}});
}

void TFormPaf_DavEmitidos::btnF7Click()
{
    const PeriodoPaf dias = periodo();
    ExigePeriodoEmOrdem(dias);
    if (!PerguntaSimNao("Dados OK?"))
        return;
    // The message lasts as long as this object, which needs a name: a temporary would be gone
    // before the work began.
    const StatusEmCurso status("AGUARDE, PROCESSANDO...");
    if (boxOpcao->currentIndex() == 0)
        ImprimeDavEmitidosGerencial(caixa, dias);
    else
        GeraArquivoDavEmitidos(caixa, dias);
    conclui();
}
