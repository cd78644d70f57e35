/*
 * Decides at start-up whether the program may use the database and, if not, refuses it or shows
 * the upgrade form. The form reads the versions when it is shown, and on confirmation runs the
 * upgrade, then the optional download of tables, and asks for the program to be reopened. The
 * download comes last because it must not affect an upgrade that is already committed.
 */
#include "schema/forms/FormSuporteAtuBancoDados.h"

#include "core/FtpSuporte.h"
#include "core/Internet.h"
#include "platform/Rede.h"
#include "platform/Versao.h"
#include "schema/Atualizacao.h"

namespace {

const QString aviso = "Feche os outros caixas e faça uma cópia de segurança antes de continuar.\n"
                      "Os dados são mantidos; se houver uma falha, nada é alterado.\n"
                      "Depois, os outros computadores só abrirão quando tiverem esta versão do programa.";

const QString avisoDeOutraCompilacao = "Este programa não é igual ao que atualizou a Base de Dados.\n"
                                       "Se os outros caixas abrem, copie os dois programas de um deles.\n\n";

} // namespace

TFormSuporteAtuBancoDados::TFormSuporteAtuBancoDados(Banco& banco, Acao atualizaTabelasOnLine)
    : TFormConfRelat2("Atualização da Base de Dados", "Programa na versão " + VersaoPrograma())
    , m_banco(banco)
    , m_atualizaTabelasOnLine(std::move(atualizaTabelasOnLine))
{
    monta({
        {"Base de Dados:", lblBanco},
        EmLinha({{"Versão atual:", lblVersaoBanco}, {"Nova versão:", lblVersaoPrograma}}),
        lblAviso,
        cbTabelasOnLine,
    });
    btnOK->SetRotulo("Atualizar");
}

void TFormSuporteAtuBancoDados::FormShow()
{
    const EnderecoBanco& endereco = m_banco.endereco();
    const int versao = VersaoDoBanco(m_banco);
    const bool outraCompilacao = AtualizadoPorOutraCompilacao(m_banco);
    lblAviso->setText(outraCompilacao ? avisoDeOutraCompilacao + aviso : aviso);
    setPergunta("Confirma a atualização da Base de Dados?", !outraCompilacao);
    lblBanco->setText(endereco.servidor.isEmpty() ? endereco.nome : endereco.nome + " em " + endereco.servidor);
    // An empty database answers 0, which is shown as "Nenhuma".
    lblVersaoBanco->setText(versao > 0 ? QString::number(versao) : "Nenhuma");
    lblVersaoPrograma->setText(QString::number(versaoEsquema) + (outraCompilacao ? " (revisada)" : ""));

    // The offer needs a callback, a configured FTP and a connection. Hiding the box also unchecks
    // it, so ProcessarRelat can go by the check mark alone and never calls an empty callback.
    const bool haTabelasOnLine = m_atualizaTabelasOnLine && FtpConfigurado() && TemInternet();
    cbTabelasOnLine->setVisible(haTabelasOnLine);
    cbTabelasOnLine->setChecked(haTabelasOnLine);
}

void TFormSuporteAtuBancoDados::ProcessarRelat()
{
    m_banco.reconecta();
    AtualizaBancoDados(m_banco, [](const QString& etapa, int percentual) {
        OperadorAtual().status({.texto = "Atualizando a Base de Dados...", .detalhe = etapa, .percentual = percentual});
    });
    // The upgrade is committed: a failed download is shown and undoes nothing.
    if (cbTabelasOnLine->isChecked())
        Protege(m_atualizaTabelasOnLine);
    MsgStatus({});
    Alo("Base de Dados atualizada.\nO programa será encerrado. Abra-o novamente.");
    conclui();
}

// True means the database was already current. False is returned even after a successful upgrade,
// because the program has to be started again.
bool ConfereBancoNaPartida(Banco& banco, const TFormPadrao::Acao& atualizaTabelasOnLine)
{
    if (VerificaEsquema(banco) == EstadoDoBanco::Atual)
        return true;
    // For a newer database the refusal throws, so the upgrade form below it is never built. Advice
    // on selling off-line is added when the server is another machine, since unplugging the
    // network cannot cut off a local one.
    Protege([&] {
        // Out of the server's reach the till opens off-line, and sells.
        RecusaBancoMaisNovo(
            banco,
            ServidorDestaMaquina(banco.endereco().servidor)
                ? QString()
                : "\nPara vender até lá, desligue a rede deste computador, abra o programa e religue-a.");
        TFormSuporteAtuBancoDados(banco, atualizaTabelasOnLine).exibe();
    });
    return false;
}
