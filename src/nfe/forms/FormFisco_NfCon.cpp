#include "nfe/forms/FormFisco_NfCon.h"

#include "core/Dados.h"
#include "core/IniPDV.h"
#include "core/Sessao.h"
#include "core/Telas.h"
#include "core/fiscal/GeracaoNfe.h"
#include "core/fiscal/SituacaoNFe.h"
#include "core/forms/Dialogos.h"
#include "core/forms/Estilo.h"
#include "core/forms/FormPedeTexto.h"
#include "fiscal_files/Escrituracao.h"
#include "nfe/envio/ArquivoNFe.h"
#include "nfe/envio/Cancelamento.h"
#include "nfe/envio/Danfe.h"
#include "nfe/envio/Envio.h"
#include "nfe/envio/Situacao.h"
#include "nfe/forms/DialogosDaLista.h"
#include "nfe/nota/NotaFiscal.h"
#include "platform/Formatos.h"

#include <QClipboard>
#include <QFileDialog>

namespace {

const QString posicaoFechada = "F";
const QString posicaoCancelada = "C";
constexpr QColor roxo{0x7a, 0x2e, 0xb0};

int codigoDe(const Linha& nota)
{
    return nota["codigo"].inteiro();
}

QString chaveDe(const Linha& nota)
{
    return nota["nfe_key"].texto().trimmed();
}

/// The row may have changed under the operator's fingers.
QString identificacao(const Linha& nota)
{
    return "Nota nº " + nota["numeronf"].texto() + " - " + nota["pessoa"].texto().trimmed() + " - R$ "
        + CurrToStr2(nota["totnf"].valor()) + "\n\n";
}

std::optional<QString> pergunta(const QString& texto)
{
    return PedeTexto(texto);
}

QColor corDaNota(const Linha& nota)
{
    static const QHash<QString, QColor> cores{{SituacaoNFe::cancelada, Cores::vermelho},
                                              {SituacaoNFe::rejeitada, roxo},
                                              {SituacaoNFe::inutilizada, Cores::azul},
                                              {SituacaoNFe::autorizada, {}},
                                              {SituacaoNFe::denegada, {}}};
    return cores.value(nota["nfe_sit"].texto().trimmed(), Cores::verde);
}

} // namespace

void RegistraListaDeNotasFiscais(std::function<int()> codigoDoEcf)
{
    RegistraTela<TelaConsultaNotasFiscais>([codigoDoEcf](const TelaConsultaNotasFiscais&) {
        // Paper invoices are not issued while the fiscal printer's day is open.
        TFormFisco_NfCon(codigoDoEcf(), LeGravaIniPDV("MOD02") == "0").exibe();
    });
}

TFormFisco_NfCon::TFormFisco_NfCon(int codEcf, bool somenteNFe)
    : TFormConsultaFiltrada("Notas Fiscais", "fc_nf")
    , CodEcf(codEcf)
    , SomenteNFe(somenteNFe)
{
    boxPosicao->addItem("Geral");
    boxPosicao->addItem("Fechado", posicaoFechada);
    boxPosicao->addItem("Cancelado", posicaoCancelada);
    boxSituacao->addItem("Geral");
    boxSituacao->addItem("Autorizada", SituacaoNFe::autorizada);
    boxSituacao->addItem("Cancelada", SituacaoNFe::cancelada);
    boxSituacao->addItem("Inutilizada", SituacaoNFe::inutilizada);
    boxSituacao->addItem("Rejeitada", SituacaoNFe::rejeitada);
    boxSituacao->addItem("Não processada", QString(""));

    montaFiltros({EmLinha({{"Data Inicial/Final:", edtDt1},
                           {" ", edtDt2},
                           {"Posição:", boxPosicao},
                           {"Situação:", boxSituacao},
                           {"Filtro:", boxFiltro}}),
                  EmLinha({{"Código:", edtCodigo, 8},
                           {"Nome:", edtNome},
                           {"De:", edtV1},
                           {"Até:", edtV2},
                           {"Nat. de Operação:", edtNatureza}})});
    ofereceFiltros(FiltrosDasNotas(), edtCodigo, edtNome, {{FiltroDeLista::Pede::Texto, edtNatureza}});
    aoMudar(boxFiltro, [this] { RotuloDe(edtV1)->setText(boxFiltro->currentText() + ":"); });
    dbGrid->corDaLinha = corDaNota;
    aoEscolher(dbGrid, naNotaAtual(&TFormFisco_NfCon::btnF6Click));
    camposTotalizados = {"totnf", "totitens", "pesobruto", "pesoliq"};
    montaBotoes();
    montaMenu();
}

void TFormFisco_NfCon::montaBotoes()
{
    using F = TFormFisco_NfCon;
    const auto naBarra = [this](const char* nome, const char* rotulo, Acao acao, QKeyCombination tecla) {
        TBotao* novoBotao = botao(nome, rotulo, std::move(acao), tecla);
        m_botoesDaLista << novoBotao;
        return novoBotao;
    };
    // Changing the branch belongs to another module of the suite.
    TBotao* btnCtrlL = botao("btnCtrlL", "Filial", TelaIndisponivel);
    btnCtrlL->setToolTip("Ctrl+L - Alternar entre Filiais.");
    btnCtrlL->setVisible(MultiLojas());
    poeNoTitulo(btnCtrlL);
    TBotao* btnRegs = naBarra("btnRegs", "Recompor Saída", naNotaAtual(&F::btnRegsClick), Qt::Key_F10);
    btnRegs->setToolTip("Recompor o Registro de Saída das notas expostas na consulta.");
    btnRegs->setVisible(CodUsuarioLogado() == 1 || UsuarioTemAcesso("nAcessoRegistrosFiscais"));
    poeNoTitulo(btnRegs);

    botao("btnF5", "Incluir", [this] { btnF5Click(); })->setVisible(UsuarioTemAcesso("nFiscoIncluirNF"));
    naBarra("btnF6", "Visualizar", naNotaAtual(&F::btnF6Click), Qt::Key_F6);
    mUnimake = naBarra(
        "mUnimake", "NF-e...", [this] { mUnimakeClick(*dbGrid->atual()); }, Qt::Key_F7);
    mUnimake->setToolTip("Opções para emissão da NF-e...");
    naBarra("mCancel", "Cancelar", naNotaAtual(&F::mCancelClick), Qt::Key_F8);

    naBarra("mDtSaida", "Data de Saída", naNotaAtual(&F::mDtSaidaClick), Qt::Key_F2)
        ->setToolTip("Atualizar Data de Saída");
    naBarra("brnEmitirDANFEs", "Emitir Listadas", naNotaAtual(&F::brnEmitirDANFEsClick), Qt::Key_F3)
        ->setToolTip("Emitir Notas Listadas");
    naBarra("btnGeraNfeArqGov", "Arquivo Governo", naNotaAtual(&F::btnGeraNfeArqGovClick), Qt::Key_F4)
        ->setToolTip("Geração Arquivo NFe - Software Governo");
    naBarra("ToolButton8", "Inutilizar em Lote", naNotaAtual(&F::ToolButton8Click), Qt::Key_F9)
        ->setToolTip("Inutilizar em lote NFe pendentes");

    findChild<QWidget*>("btnPrint")->setVisible(UsuarioTemAcesso("nPrintPermNotaFiscal"));
}

void TFormFisco_NfCon::montaMenu()
{
    using F = TFormFisco_NfCon;
    const auto entrada = [this](const char* nome, const char* legenda, AcaoDaNota acao) {
        QAction* nova = popupOp->addAction(legenda);
        nova->setObjectName(nome);
        aoSinal(nova, &QAction::triggered, naNotaAtual(acao));
        return nova;
    };
    popupOp->setObjectName("popupOp");
    entrada("GerarArquivoNFe1", "&Processar NF-e", &F::GerarArquivoNFe1Click);
    entrada("EmitirDANFE1", "Emitir &DANFE", &F::EmitirDANFE1Click);
    entrada("CopiarChaveNFe1", "Copiar c&have NF-e", &F::CopiarChaveNFe1Click);
    popupOp->addSeparator();
    entrada("VerificarDisponibilidadedoServioNFe1", "Verificar o Serviço NF-e por &Estado",
            &F::VerificarDisponibilidadedoServioNFe1Click);
    entrada("VerificarsituaodaNFe1", "Verificar &situação da NF-e", &F::VerificarsituaodaNFe1Click);
    popupOp->addSeparator();
    mCCe = entrada("mCCe", "Ca&rta de Correção (CC-e)", &F::mCCeClick);
    entrada("Inutilizao1", "&Inutilização", &F::Inutilizao1Click);
    entrada("CancelarNFe1", "&Cancelamento", &F::CancelarNFe1Click);
}

void TFormFisco_NfCon::btnPesquisarClick()
{
    VerificaEdits({{edtDt1, "Data Inicial"},
                   {edtDt2, "Data Final"},
                   {edtCodigo, "Código"},
                   {edtV1, "Faixa de Valor Inicial"},
                   {edtV2, "Faixa de Valor Final"}});
    FiltroDeNotas filtro{.inicio = edtDt1->Data(),
                         .fim = edtDt2->Data(),
                         .escolhido = filtroEscolhido(),
                         .posicao = boxPosicao->currentData().toString()};
    if (boxSituacao->currentData().isValid())
        filtro.situacao = boxSituacao->currentData().toString();
    ConsultaSQL([filtro] { return ListaDeNotas(BancoCentral(), filtro); });
}

void TFormFisco_NfCon::descreveCampos(DescricoesDeCampos& campos)
{
    static const QHash<QString, Aspecto> aspectos{{"codigo", {"Id.Nota Fiscal", 7}},
                                                  {"modelo", {"Modelo", 6}},
                                                  {"numeronf", {"Número", 7}},
                                                  {"pessoa", {"Pessoa", 30}},
                                                  {"nfe_sit", {"Situação", 12}},
                                                  {"natureza", {"Natureza", 20}},
                                                  {"dtsaida", {"Saída", 17}},
                                                  {"totitens", {"Total dos Itens", 12}},
                                                  {"pesobruto", {"Peso Bruto", 9, 3}},
                                                  {"pesoliq", {"Peso Líquido", 9, 3}},
                                                  {"nfe_key", {"Chave", 44}},
                                                  {"nfe_lot", {"Lote", 7}},
                                                  {"nfe_rec", {"Recibo", 15}},
                                                  {"nfe_protid", {"Protocolo", 15}},
                                                  {"mdfe", {"MDFe", 6}}};
    QStringList ocultos{"codigo"};
    if (!MultiLojas() || FiltrarPorFilial())
        ocultos << "filial";
    DefineAspectos(campos, aspectos, ocultos);
}

bool TFormFisco_NfCon::cancelada(const Linha& nota) const
{
    return nota["posicao"].texto() == posicaoCancelada;
}

void TFormFisco_NfCon::btnPrintClick()
{
    tituloRelatorio = "Relação de Notas Fiscais emitidas entre " + edtDt1->text() + " e " + edtDt2->text()
        + " - Posição: " + boxPosicao->currentText() + "\nFiltro: " + boxFiltro->currentText();
    if (!EstaOculto(edtCodigo))
        tituloRelatorio += " - " + edtCodigo->texto() + "  " + edtNome->text();
    else if (!EstaOculto(edtV1))
        tituloRelatorio += " - " + edtV1->text() + " a " + edtV2->text();
    else if (!EstaOculto(edtNatureza))
        tituloRelatorio += " - " + edtNatureza->texto();
    TFormConsultaModulos::btnPrintClick();
}

TFormPadrao::Acao TFormFisco_NfCon::naNotaAtual(AcaoDaNota acao)
{
    return [this, acao] {
        if (!dbGrid->atual())
            return;
        Protege([&] { (this->*acao)(Linha(*dbGrid->atual())); });
        if (BancoCentral().conectado())
            refreshInterno();
    };
}

QList<int> TFormFisco_NfCon::notasListadas(int primeira) const
{
    QList<int> codigos;
    for (const Linha& nota : dbGrid->linhas() | std::views::drop(primeira))
        codigos << codigoDe(nota);
    return codigos;
}

void TFormFisco_NfCon::btnF5Click()
{
    const int nova = AbreTela(TelaNotaFiscal{.somenteNFe = SomenteNFe, .codEcf = CodEcf});
    refreshInterno();
    dbGrid->Localiza([nova](const Linha& nota) { return codigoDe(nota) == nova; });
}

void TFormFisco_NfCon::btnF6Click(const Linha& nota)
{
    AbreTela(TelaNotaFiscal{.codigo = codigoDe(nota), .somenteNFe = SomenteNFe});
}

void TFormFisco_NfCon::mUnimakeClick(const Linha& nota)
{
    if (nota["modelo"].texto() != modeloNFe)
        AbortaComMsg("Disponível somente para documentos Modelo \"55\" (NF-e).");
    mCCe->setVisible(nota["posicao"].texto() == posicaoFechada);
    popupOp->popup(mUnimake->mapToGlobal(QPoint(0, -popupOp->sizeHint().height())));
    popupOp->setActiveAction(popupOp->actions().first());
}

void TFormFisco_NfCon::mCancelClick(const Linha& nota)
{
    if (cancelada(nota)) {
        AbortaComMsg(QString("Nota Fiscal já cancelada.")
                     + (nota["nfe_sit"].texto().trimmed() == SituacaoNFe::rejeitada
                            ? "\nFalta inutilizar o seu número: NF-e (F7), Inutilização."
                            : ""));
    }
    if (nota["modelo"].texto() != modeloNFe) {
        if (PerguntaSimNao(identificacao(nota) + "Confirma cancelamento da Nota Fiscal?"))
            CancelaEscritNFe(BancoCentral(), codigoDe(nota));
    } else if (NotaDeEnsaio(BancoCentral(), codigoDe(nota))) {
        if (PerguntaSimNao(identificacao(nota)
                           + "Esta NF-e foi emitida em homologação e não tem valor fiscal.\nDeseja cancelá-la?"))
            CancelaNotaDeEnsaio(BancoCentral(), codigoDe(nota));
    } else if (!chaveDe(nota).isEmpty() && nota["nfe_sit"].texto() != SituacaoNFe::naoEnviada) {
        if (PerguntaSimNao(identificacao(nota)
                           + "O Registro de Nota Fiscal deve ser cancelado junto a SEFAZ.\nDeseja prosseguir?"))
            CancelaNFe(BancoCentral(), chaveDe(nota), nota["nfe_protid"].texto(), pergunta);
    } else if (PerguntaSimNao(identificacao(nota)
                              + "O Registro de Nota Fiscal deve ser inutilizado junto a SEFAZ.\nDeseja prosseguir?\n\n"
                                "Obs.: A operação não poderá ser desfeita.")) {
        InutilizaNumeracaoNFe(BancoCentral(), codigoDe(nota), pergunta);
    }
}

void TFormFisco_NfCon::mDtSaidaClick(const Linha& nota)
{
    TFormFisco_NfDtSaida(codigoDe(nota)).exibe();
}

void TFormFisco_NfCon::btnGeraNfeArqGovClick(const Linha& nota)
{
    QFileDialog dialogo(this, "Geração Arquivo NFe (Software Governamental)", m_pastaDoArquivo, "Texto (*.txt)");
    dialogo.setAcceptMode(QFileDialog::AcceptSave);
    dialogo.setDefaultSuffix("txt");
    const QString arquivo = EscolheArquivo(dialogo);
    if (arquivo.isEmpty())
        return;
    m_pastaDoArquivo = QFileInfo(arquivo).absolutePath();
    if (!PerguntaSimNao("Confirma geração arquivo NFe (Software Governamental) ?"))
        return;
    if (Protege([&] { GeraArquivoNFeTxt(BancoCentral(), codigoDe(nota), arquivo, {.emissorGov = true}); }))
        Alo("Arquivo gerado com sucesso.");
    else
        MsgAtencao("Não foi possível gerar a NF-e.\nFalha na geração do arquivo.");
}

void TFormFisco_NfCon::btnRegsClick(const Linha&)
{
    RecompoeRegistroDeSaida(BancoCentral(), notasListadas(dbGrid->indiceAtual()));
}

void TFormFisco_NfCon::ToolButton8Click(const Linha&)
{
    const QList<int> pendentes = NFePorProcessar(BancoCentral(), notasListadas());
    // In other lists this key changes the customer.
    if (PerguntaDefNao(QString("Este comando Inutiliza os registros de NF-e ainda não processados em consulta.\n"
                               "São %1.\nDeseja continuar?")
                           .arg(pendentes.size())))
        InutilizaNFeEmLote(BancoCentral(), pendentes);
}

void TFormFisco_NfCon::brnEmitirDANFEsClick(const Linha&)
{
    const auto quantas = std::ssize(dbGrid->linhas());
    if (quantas > 1
        && !PerguntaSimNao(
            QString("Será emitido o DANFE das %1 notas listadas, que também vai por e-mail aos clientes.\n"
                    "Deseja continuar?")
                .arg(quantas),
            quantas))
        return;
    for (const Linha& nota : dbGrid->linhas())
        EmitirDANFE(BancoCentral(), chaveDe(nota), {.somenteAviso = true});
}

void TFormFisco_NfCon::GerarArquivoNFe1Click(const Linha& nota)
{
    ExigeNotaEnviavel(BancoCentral(), codigoDe(nota));
    if (PerguntaSimNao(identificacao(nota) + "Confirma geração do arquivo NF-e?\nEla será enviada à SEFAZ."))
        ProcessaNFe(BancoCentral(), codigoDe(nota), {.imprimeDanfe = true});
}

void TFormFisco_NfCon::EmitirDANFE1Click(const Linha& nota)
{
    EmitirDANFE(BancoCentral(), chaveDe(nota));
}

void TFormFisco_NfCon::CopiarChaveNFe1Click(const Linha& nota)
{
    QGuiApplication::clipboard()->setText(chaveDe(nota));
}

void TFormFisco_NfCon::VerificarDisponibilidadedoServioNFe1Click(const Linha&)
{
    const QString uf = PedeTexto("Informe estado do serviço:", PegaFilialAtual().cidade.uf).value_or("");
    if (uf.isEmpty())
        AbortaComMsg("Procedimento abortado.");
    ConsultaStatusServicoNFe(BancoCentral(), uf.toUpper(), true);
}

void TFormFisco_NfCon::VerificarsituaodaNFe1Click(const Linha& nota)
{
    const StatusEmCurso status("Aguarde, verificando situação da NF-e...");
    ConsultaSituacaoNFe(BancoCentral(), chaveDe(nota), true, pergunta);
}

void TFormFisco_NfCon::mCCeClick(const Linha& nota)
{
    TFormFisco_NfCCe(codigoDe(nota)).exibe();
}

void TFormFisco_NfCon::Inutilizao1Click(const Linha& nota)
{
    if (PerguntaSimNao(identificacao(nota) + "Confirma inutilização da NF-e ?"))
        InutilizaNumeracaoNFe(BancoCentral(), codigoDe(nota), pergunta);
}

void TFormFisco_NfCon::CancelarNFe1Click(const Linha& nota)
{
    if (PerguntaSimNao(identificacao(nota) + "Confirma cancelamento da NF-e ?"))
        CancelaNFe(BancoCentral(), chaveDe(nota), nota["nfe_protid"].texto(), pergunta);
}
