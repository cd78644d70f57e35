/*
 * Runs the Sintegra screen: it takes the period, the purpose and the records, has the file written
 * and reports what is still pending. The constructor arranges the fields and ties help, the
 * validator download and the site to F2, F3 and F4. ProcessarRelat checks the input, passes it to
 * GeraSintegra and then looks for pending documents in the same dates. Pending ones do not hold
 * back the file; they only change the closing message.
 */
#include "fiscal_files/forms/FormFisco_Sintegra.h"

#include "core/Dados.h"
#include "core/Internet.h"
#include "core/Operador.h"
#include "core/Sessao.h"
#include "fiscal_files/sintegra/Sintegra.h"
#include "fiscal_files/sped/Conferencias.h"
#include "platform/Arquivos.h"

TFormFisco_Sintegra::TFormFisco_Sintegra()
    : TFormConfRelat2("SINTEGRA - Geração de Arquivo Magnético",
                      "Obedece rigorosamente o layout estabelecido no Convênio ICMS 57/95.")
{
    setWindowTitle("Módulo Fiscal");
    monta({
        EmLinha({{"Data Inicial/Final:", edtDt1}, {" ", edtDt2}, {"Finalidade:", boxOp}}),
        {"Caminho:", edtCaminho},
        Quadro("Registros",
               {box50, box51, box54, EmLinha({box60, box60I, box60R, ItemDeTela::folga()}), box61, box74, box75}),
    });
    // Every checkbox on the form starts ticked except record 74, so a new one will start ticked
    // too unless it is excluded here.
    for (QCheckBox* registro : findChildren<QCheckBox*>())
        registro->setChecked(registro != box74);
    edtCaminho->setText(PastaSistema() + "SINTEGRA.TXT");

    botao(
        "btnCFOP", "Finalidades", [this] { btnCFOPClick(); }, Qt::Key_F2);
    botao(
        "lblDownloadValidadorSintegra", "Baixar Validador.", [] { AbreLinkDownload("Sintegra"); }, Qt::Key_F3);
    botao(
        "lblSiteSintegra", "Acessar o site.", [] { AcessarSite("http://www.sintegra.gov.br/"); }, Qt::Key_F4);
}

void TFormFisco_Sintegra::ProcessarRelat()
{
    // Comes first, so that the dates and the path are checked before GeraSintegra uses them.
    VerificaEdits({{edtDt1, "Data Inicial"}, {edtDt2, "Data Final"}, {edtCaminho, "Caminho"}});
    GeraSintegra(BancoCentral(),
                 {.arquivo = edtCaminho->texto(),
                  .inicio = edtDt1->Data(),
                  .fim = edtDt2->Data(),
                  .finalidade = boxOp->currentIndex() + 1,
                  .r50 = box50->isChecked(),
                  .r54 = box54->isChecked(),
                  .r60 = box60->isChecked(),
                  .r60I = box60I->isChecked(),
                  .r60R = box60R->isChecked(),
                  .r61 = box61->isChecked(),
                  .r74 = box74->isChecked(),
                  .r75 = box75->isChecked()});
    // Looks only at the current store.
    const PendenciasFiscais pendencias =
        fisco_PendenciasDoPeriodo(BancoCentral(), {CodFilialAtual()}, edtDt1->Data(), edtDt2->Data());
    // With both texts empty the join is a lone line break, which trimmed removes; without that,
    // the success message would never appear.
    const QString falta = (pendencias.impedimentos + "\n" + pendencias.semExportar).trimmed();
    falta.isEmpty() ? Alo("Processo concluído com êxito.") : MsgAtencao("Arquivo gerado com pendências:\n\n" + falta);
}

void TFormFisco_Sintegra::btnCFOPClick()
{
    // The numbers follow the order of boxOp, so a change to its choices must be made here as well.
    Alo("Tabela de Finalidades da Apresentação do Arquivo Magnético Sintegra\n\n"
        "1. NORMAL - Disponibiliza arquivo para processamento comum.\n"
        "2. RETIFICAÇÃO TOTAL DE ARQUIVO - Substituição total de informações prestadas pelo contribuinte referentes a "
        "este período.\n"
        "3. RETIFICAÇÃO ADITIVA DE ARQUIVO - Acréscimo de informação não incluída em arquivos já apresentados.");
}
