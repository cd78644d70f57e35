/*
 * Moves the till between on-line and off-line work, keeping the mode, the central connection and
 * the screen in step. Leaving the server is one path, which a failed connection attempt takes too.
 * Coming back needs an answer from the server, then the checks of database and store, and only
 * then the change of mode. Work that can wait runs under a short lock limit, where a busy server
 * becomes a plain false.
 */
#include "till_state/Modo.h"

#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/Operador.h"
#include "core/Sessao.h"
#include "schema/Atualizacao.h"

namespace {

/// For whoever is told that the server is gone; empty when the till was off-line already.
QString avisoDaPassagem()
{
    return EstaOnLine() ? "\nO caixa passou ao modo Off-Line.\n" + comoVoltarOnLine : QString();
}

} // namespace

bool UsaBaseOffLine()
{
    return !EstaOnLine() || tConfig::EcfUsoOffLine();
}

void AtivaModoOffLine(Caixa& caixa)
{
    DefineStatusConexao(Conexao::OffLine);
    if (caixa.banco.emTransacao()) {
        try {
            caixa.banco.ExecutaSQL("ROLLBACK");
        } catch (const Erro&) {
            MsgAtencao("Falha na transação atual.\nInicializando módulo off-line.");
        }
    }
    // On the server this also ends a transaction whose ROLLBACK failed.
    caixa.banco.fecha();
    MostraModoDoCaixa(caixa);
}

void PassaAoModoOffLine(Caixa& caixa)
{
    // Taken before the switch: afterwards the till is off-line and the text would be empty.
    const QString passagem = avisoDaPassagem();
    AtivaModoOffLine(caixa);
    if (!passagem.isEmpty())
        MostraNotificacao(ConexaoPerdida().mensagem() + passagem);
}

bool ConectaServidor(Caixa& caixa)
{
    const StatusEmCurso status("Aguarde, acessando a Base de Dados...");
    // Asked before reconnecting, which would change the answer. The server's clock is adjusted
    // only for a connection that was down.
    const bool estavaSemServidor = !caixa.banco.conectado();
    try {
        if (caixa.banco.reconecta()) {
            if (estavaSemServidor)
                AjustaRelogioServidor(caixa.banco);
            return true;
        }
    } catch (const ConexaoPerdida&) {
        // It went away again at once.
    }
    MsgAtencao("Não foi possível acessar o Servidor da Base de Dados." + avisoDaPassagem());
    AtivaModoOffLine(caixa);
    return false;
}

void ExigeServidor(Caixa& caixa)
{
    if (!EstaOnLine())
        AbortaComMsg("Operação indisponível em modo Off-Line.\n" + comoVoltarOnLine);
    // The failure has already been shown, so this ends the operation without a second message.
    if (!ConectaServidor(caixa))
        throw Abortado();
}

void AlternaModoOffLine(Caixa& caixa)
{
    if (EstaOnLine()) {
        // The same keys bring a till back on-line, and another cashier may have pressed them already.
        if (PerguntaDefNao("Confirma modo de operação para Modelo Off-Line?"))
            AtivaModoOffLine(caixa);
    } else if (PerguntaSimNao("Confirma modo de operação On-Line ?") && ConectaServidor(caixa)) {
        // A till that started without the server has asked neither.
        const bool conferido = Protege([&] {
            ExigeBancoAtual(caixa.banco);
            CarregaFilialAtual(caixa.banco);
        });
        if (!conferido)
            return AtivaModoOffLine(caixa);
        // Set only after both checks, so a database that does not suit leaves the till off-line.
        DefineStatusConexao(Conexao::OnLine);
        MostraModoDoCaixa(caixa);
    }
}

void MostraModoDoCaixa(Caixa& caixa)
{
    caixa.tela().mostraModo(!EstaOnLine(), EstaOnLine() ? "Modo Off-Line" : "Modo On-Line");
}

SemEsperarTravas::SemEsperarTravas(Banco& banco, std::chrono::milliseconds limite)
    : LimiteDeEspera(banco, limite)
{
}

bool SeServidorLivre(Banco& banco, const std::function<void()>& trabalho)
{
    const SemEsperarTravas semEsperar(banco);
    try {
        trabalho();
        return true;
    } catch (const ErroSQL& erro) {
        // Only a busy server means "later"; other database errors go on to the caller.
        if (!erro.ocupado())
            throw;
        return false;
    }
}
