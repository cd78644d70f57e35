/*
 * Asks for a fiscal file's kind, period and options, and hands them to the generator as one
 * OpcoesSped. The kind chosen in boxArquivo decides which controls show, which norm is quoted and
 * which path is suggested. Both the normal run and the model run read the fields in
 * ProcessarRelat; the model run differs just by m_modelo. GeraSpedOuMostraErros stands outside the
 * form because a request from elsewhere uses it without opening the form: it runs the generator
 * and, when errors come back, lists them in a TFormErrosSped.
 */
#include "fiscal_files/forms/FormFisco_SpedFisco.h"

#include "core/Caminhos.h"
#include "core/Dados.h"
#include "core/Internet.h"
#include "core/Relatorios.h"
#include "fiscal_files/sped/Conferencias.h"
#include "platform/Arquivos.h"

#include <QScopedValueRollback>

TFormFisco_SpedFisco::TFormFisco_SpedFisco()
    : TFormConfRelat2("SPED :: Sistema Público de Escrituração Digital")
{
    setWindowTitle("Módulo Fiscal");
    boxArquivo->botoes.button(0)->setObjectName("boxICMS");
    boxArquivo->botoes.button(1)->setObjectName("boxPis");

    // The path and the key are captured by value, since a click comes long after the constructor's
    // own strings are gone.
    const auto site = [this](const QString& nome, const QString& caminho) {
        return link(nome, "Para mais, acesse o conteúdo on-line clicando aqui.",
                    [caminho] { AcessarSite("http://www1.receita.fazenda.gov.br" + caminho); });
    };
    const auto download = [this](const QString& nome, const QString& rotulo, const QString& chave) {
        return link(nome, rotulo, [chave] { AbreLinkDownload(chave); });
    };
    lblSiteSpedIcms = site("lblSiteSpedIcms", "/sistemas/sped-fiscal");
    lblSiteSpedPisCof = site("lblSiteSpedPisCof", "/sistemas/efd-contribuicoes/");
    TBotao* quebras = criaBotao(
        "btnRelatQuebraSequencia", "Relatório", [this] { btnRelatQuebraSequenciaClick(); }, Qt::Key_F3);
    monta({
        Quadro({}, {boxArquivo, lblNorma}),
        EmLinha({{"Data Inicial/Final:", edtDt1}, {" ", edtDt2}, {"Finalidade:", boxOp}}),
        {"Perfil de apresentação do arquivo, conforme definido pelo Fisco Estadual.", boxPerfil},
        {"Opções para o Inventário:", boxInventario},
        {"Nome do arquivo, com caminho completo, para recebimento dos dados:", edtCaminho},
        EmLinha({cria<TRotulo>("lblQuebras", "Relatório de Quebra de sequência de notas de venda. ( Mod. 55 e 65 )"),
                 ItemDeTela::folga(), quebras}),
        Quadro("Download dos Validadores",
               {EmLinha({download("Label10", "Validador EFD ICMS-IPI", "SPEDEFD"),
                         download("Label11", "Validador EFD-Contribuições", "SPEDCONTRIBUICAO"),
                         download("Label8", "Máquina Virtual Java (JVM) - Necessário para execução.", "JVM")}),
                EmLinha({lblSiteSpedIcms, lblSiteSpedPisCof, ItemDeTela::folga()})}),
    });
    botao(
        "btnArqModelo", "Arq. Modelo", [this] { btnArqModeloClick(); }, Qt::Key_F2);
    aoMudar(boxArquivo, [this] { boxArquivoClick(); });
    // The first call sets up the initial choice, before there has been any change. It must come
    // after both site links are created: they are null until then, and boxArquivoClick uses them.
    boxArquivoClick();
}

TBotao* TFormFisco_SpedFisco::link(const QString& nome, const QString& rotulo, Acao acao)
{
    TBotao* novo = criaBotao(nome, rotulo, std::move(acao));
    DefinePapel(novo, "atalho");
    return novo;
}

// Shows the inventory options and the ICMS link for the first kind, and the other link for the
// second. The path is suggested again at each change, replacing whatever the field held, so that
// each kind has its own file name.
void TFormFisco_SpedFisco::boxArquivoClick()
{
    AcessarVisible({boxInventario, lblSiteSpedIcms}, !contribuicoes());
    lblSiteSpedPisCof->setVisible(contribuicoes());
    lblNorma->setText(contribuicoes()
                          ? "Instrução Normativa RFB nº 1.052 de 5 de julho de 2010"
                          : "Obedece o layout estabelecido no Convênio ICMS nº 143, de 15 de dezembro de 2006.");
    edtCaminho->setText(PastaSistema() + (contribuicoes() ? "EFD Contribuições.TXT" : "SPED Fiscal.TXT"));
}

void TFormFisco_SpedFisco::verificaCampos()
{
    VerificaEdits({{edtDt1, "Data Inicial"}, {edtDt2, "Data Final"}, {edtCaminho, "Caminho"}});
}

void TFormFisco_SpedFisco::ProcessarRelat()
{
    verificaCampos();
    // The positions in the combos are the values sent, so the order of their items matters. For
    // the inventory, position 0 leaves it out and 1 to 5 match the codes 01 to 05 in the captions.
    // The text of boxPerfil is sent, not its position.
    const OpcoesSped opcoes{.arquivo = edtCaminho->texto(),
                            .inicio = edtDt1->Data(),
                            .fim = edtDt2->Data(),
                            .Contribuicoes = contribuicoes(),
                            .finalidade = boxOp->currentIndex(),
                            .perfil = boxPerfil->currentText(),
                            .motivoDoInventario = boxInventario->currentIndex(),
                            .modelo = m_modelo};
    // On failure there is nothing to add here, as the errors have already been shown by the call.
    if (GeraSpedOuMostraErros(opcoes))
        Alo("Processo concluído com êxito.\nO arquivo está localizado em \"" + opcoes.arquivo + "\".");
}

void TFormFisco_SpedFisco::btnArqModeloClick()
{
    validaCampoEmEdicao();
    // The flag is true just while btnOkClick runs and returns to its former value even if an
    // exception leaves this method. Otherwise the next normal run would also produce a model.
    const QScopedValueRollback modelo(m_modelo, true);
    btnOkClick();
}

// Reads the same dates as the file does, but leads to a report. The field being edited is
// validated first, so that the checks see its final content.
void TFormFisco_SpedFisco::btnRelatQuebraSequenciaClick()
{
    validaCampoEmEdicao();
    verificaCampos();
    ConferePeriodoDoSped(edtDt1->Data(), edtDt2->Data());
    const ListagemDeQuebras quebras = QuebrasDeSequencia(BancoCentral(), edtDt1->Data(), edtDt2->Data());
    // The second line of the title appears only when notes are still to be sent. With porEnviar at
    // 3 it ends in "3 NFC-e."; with 0 the title stops at the period.
    RelatorioDataSet("Relatório de Análise de Sequência de Notas\nPeríodo: " + edtDt1->texto() + " a " + edtDt2->texto()
                         + (quebras.porEnviar == 0 ? QString()
                                                   : QString("\nFora dela, por enviar em %1 (F5): %2 NFC-e.")
                                                         .arg(Caminho::consultaDeVendas)
                                                         .arg(quebras.porEnviar)),
                     quebras, LojaNoTitulo::Atual);
}

TFormErrosSped::TFormErrosSped(const QStringList& erros)
    : TFormPadrao("Erros do SPED", ArquivoDeErrosDoSped())
{
    auto* edtErros = cria<TEditMemo>("edtErros");
    edtErros->setPlainText(erros.join(u'\n'));
    edtErros->setReadOnly(true);
    monta({edtErros});
    botaoFechar();
    SetTamanho(680, 520);
}

bool GeraSpedOuMostraErros(const OpcoesSped& opcoes)
{
    // An empty list is the sole sign of success.
    const QStringList erros = GeraSped(BancoCentral(), opcoes);
    if (erros.isEmpty())
        return true;
    MsgAtencao("Ocorreram erros no processamento do arquivo " + opcoes.arquivo);
    // The window is a temporary object and is destroyed as soon as exibe() returns.
    TFormErrosSped(erros).exibe();
    return false;
}
