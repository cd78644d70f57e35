/*
 * Asks for a code and a password and leaves to each derived form what they must satisfy.
 * `confirma` passes both to the virtual `confere` and reaches `conclui` only if that returns, so a
 * refusal is an exception and the dialog stays open for another try. The login puts the user in
 * the session, while the supervisor's release only checks and leaves the session as it is.
 */
#include "core/forms/FormIdentificacao.h"

#include "core/Dados.h"
#include "core/Sessao.h"
#include "platform/Versao.h"

TFormIdentificacao::TFormIdentificacao(const QString& titulo, const QString& subtitulo, const QString& rotuloDoBotao)
    : TFormPadrao(titulo, subtitulo)
{
    lblMsg->setWordWrap(true);
    lblMsg->setMinimumWidth(420);
    monta({lblMsg, EmLinha({{"Código:", edtCodigo, 8}, {"Senha:", edtSenha}})});
    botaoPrincipal("btnF7", rotuloDoBotao, [this] { confirma(); });
    botaoFechar("btnCancelar", "Cancelar");
    aoTeclar(edtSenha, Qt::Key_Return, [this] { confirma(); });
}

void TFormIdentificacao::confirma()
{
    VerificaEdits({edtCodigo, edtSenha});
    // Read before the field is cleared, and cleared before the check, so that a refusal finds it
    // empty and focused.
    const QString senha = edtSenha->text();
    edtSenha->clear();
    Foca(edtSenha);
    confere(codigo(), senha);
    conclui();
}

TFormLogin::TFormLogin()
    : TFormIdentificacao("Identificação do Operador", DadosEmpresa().fantasia, "Entrar")
{
    lblMsg->setText("Informe o seu código e a sua senha.");
    Status("Versão " + VersaoPrograma() + (EstaOnLine() ? "" : "  ·  Modo Off-Line"));
}

void TFormLogin::confere(int codigo, const QString& senha)
{
    // If this throws, the session keeps its former user and `aposLogin` does not run.
    SessaoAtual().usuario = AutenticaUsuario(codigo, senha);
    SessaoAtual().multiAnalise = false;
    if (SessaoAtual().aposLogin)
        SessaoAtual().aposLogin();
}

TFormLiberacaoSupervisor::TFormLiberacaoSupervisor(const QString& mensagem)
    : TFormIdentificacao("Liberação de Supervisor", {}, "Liberar")
{
    // "Desconto|Acima de 10%" becomes two paragraphs with a blank line between them.
    lblMsg->setText(QString(mensagem).replace("|", "\n\n").trimmed());
}

void TFormLiberacaoSupervisor::confere(int codigo, const QString& senha)
{
    if (!ConfereSupervisor(codigo, senha))
        AbortaComMsg("Senha ou Operador inválido.");
}
