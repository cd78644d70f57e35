/*
 * Holds the process-wide link to the central database and the till's on-line status, with thin
 * wrappers over server functions. The status starts as OffLine and changes only through
 * DefineStatusConexao: ReconectaBase reopens the connection but leaves the status to its caller.
 */
#include "core/Dados.h"

#include "platform/Relogio.h"

#include <QScopedValueRollback>

namespace {

Conexao statusConexao = Conexao::OffLine;

} // namespace

Banco& BancoCentral()
{
    static Banco banco;
    return banco;
}

bool ReconectaBase()
{
    // Read before reconecta, which may change the answer: the clock is set only when a lost
    // connection has come back, not on every call.
    const bool estavaSemServidor = !BancoCentral().conectado();
    const bool conectada = BancoCentral().reconecta();
    if (conectada && estavaSemServidor) {
        // What became of a save whose answer was lost is left for the operator's own statement to find out.
        const QScopedValueRollback semAviso(BancoCentral().reabreAoTentar, false);
        AjustaRelogioServidor(BancoCentral());
    }
    return conectada;
}

Conexao StatusConexao()
{
    return statusConexao;
}

void DefineStatusConexao(Conexao status)
{
    statusConexao = status;
}

bool EstaOnLine()
{
    return StatusConexao() == Conexao::OnLine;
}

int PegaProximoNumero(Banco& banco, const QString& sequencia)
{
    // Trimming and upper-casing make " pedido" and "PEDIDO" draw from the same sequence.
    return banco.escalar("SELECT usp_PegaNumero($1)", {sequencia.trimmed().toUpper()}).inteiro();
}

QString AcessaFlagDB(Banco& banco, const QString& nome)
{
    return banco.escalar("SELECT usp_rflagdb($1)", {nome}).texto();
}

void AcessaFlagDB(Banco& banco, const QString& nome, const QString& valor)
{
    banco.ExecutaSQL("SELECT usp_wflagdb($1, $2)", {nome, valor});
}

void AjustaRelogioServidor(Banco& banco)
{
    AjustaRelogio(banco.escalar("SELECT clock_timestamp()").dataHora());
}
