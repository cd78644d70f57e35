#include "purchasing/forms/xml/FormFisco_nfeSiteSefaz.h"

#include "platform/Arquivos.h"
#include "platform/Texto.h"

TFormFisco_nfeSiteSefaz::TFormFisco_nfeSiteSefaz()
    : TFormConfRelat2("Módulo de Consulta a NF-e on-line.",
                      "Informe os dados, conforme solicitado e pressione \"Processar\".")
{
    setWindowTitle("Consulta NF-e");
    Image2->setFixedSize(220, 72);
    Image2->setAlignment(Qt::AlignCenter);
    Image2->setFrameShape(QFrame::StyledPanel);
    TBotao* Label3 = criaBotao(
        "Label3", "Clique aqui caso não consiga visualizar a imagem.", [this] { Label3Click(); }, Qt::Key_F5);
    Label3->setFocusPolicy(Qt::NoFocus);
    DefinePapel(lblImportante, "alerta");
    DefinePapel(lblRodape, "dica");
    lblRodape->setWordWrap(true);
    monta({
        {"Chave de acesso ao NF-e: ", edtChaveNFe, 56},
        EmLinha({Image2, {"Código para Liberação:", edtCaptcha, 20}, ItemDeTela::folga()}),
        EmLinha({Label3, ItemDeTela::folga()}),
        ProgressBar1,
        lblImportante,
        lblRodape,
    });
    mostraProgresso(0, 0);
}

void TFormFisco_nfeSiteSefaz::FormShow()
{
    // The form opens even when the portal does not, for a new try.
    Protege([this] { NovaConsulta(); });
}

void TFormFisco_nfeSiteSefaz::NovaConsulta()
{
    const StatusEmCurso status("Aguarde, acessando o portal da NF-e...");
    edtChaveNFe->clear();
    edtCaptcha->clear();
    Foca(edtChaveNFe);
    m_consulta.emplace([this](int feitas, int maximo) { mostraProgresso(feitas, maximo); });
    noPortal([this] { m_consulta->abre(); });
}

void TFormFisco_nfeSiteSefaz::Label3Click()
{
    if (PerguntaSimNao("Deseja efetivar nova consulta?"))
        NovaConsulta();
}

void TFormFisco_nfeSiteSefaz::ProcessarRelat()
{
    VerificaEdits({{edtChaveNFe, "Chave de Acesso NF-e"}, {edtCaptcha, "Código para Liberação"}});
    const QString chave = soNumero(edtChaveNFe->text());
    edtChaveNFe->setText(chave);
    if (!ChaveDeAcessoValida(chave))
        recusa(edtChaveNFe, "Chave inválida.");
    Foca(edtCaptcha);
    noPortal([&] { m_arquivo = m_consulta->consulta(chave, edtCaptcha->texto()); });
    conclui();
}

void TFormFisco_nfeSiteSefaz::mostraProgresso(int feitas, int maximo)
{
    ProgressBar1->setRange(0, std::max(1, maximo));
    ProgressBar1->setValue(feitas);
    ProgressBar1->setVisible(maximo > 0);
    AcessarVisible({lblImportante, lblRodape}, maximo == 0);
}

void TFormFisco_nfeSiteSefaz::noPortal(const std::function<void()>& passo)
{
    Image2->clear();
    const bool concluido = Protege(passo);
    mostraProgresso(0, 0);
    if (const QString captcha = m_consulta->arquivoDoCaptcha(); !captcha.isEmpty()) {
        const QImage imagem = QImage::fromData(LeArquivo(captcha));
        if (imagem.isNull())
            AbortaComMsg("Falha ao carregar: a imagem do código veio ilegível.");
        Image2->setPixmap(QPixmap::fromImage(imagem));
    }
    if (!concluido)
        throw Abortado();
}
