/*
 * Reads a customer's debt and limit from the database and gives, locks and spends store credit.
 * None of these functions opens a transaction: the row that `TravaCreditoCliente` locks stays
 * locked only as long as the caller's transaction, so a caller that locks a credit, decides how
 * much to spend and calls `QuitaCreditoCliente` must do it all within one.
 */
#include "finance/Credito.h"

#include "core/Configuracao.h"
#include "core/Consumidor.h"
#include "core/Dados.h"
#include "core/Sessao.h"
#include "platform/Relogio.h"
#include "platform/Texto.h"

bool CreditoCliente::excede(Currency valor, Currency tolerancia) const
{
    // With a limit of 1000, a tolerance of 10 and 950 open, 150 more comes to exactly 1100 and is
    // accepted; one cent more exceeds.
    return limite > 0 && limite + limite * tolerancia / 100 < aberto() + valor;
}

CreditoCliente ChecaCreditoCliente(Banco& banco, int cliente)
{
    const Linha linha = banco.AbreSQL("SELECT * FROM usp_ChecaCreditoCliente($1, $2, $3)",
                                      {cliente, tConfig::RecCarenciaParaBloqueio(), Hoje()})[0];
    CreditoCliente credito{.cliente = cliente, .limite = linha["limite"].valor(), .posicao = linha["posicao"].texto()};
    // What one stranger owes is no other stranger's debt.
    if (cliente == consumidorSemCadastro)
        return credito;
    credito.vencido = linha["vencido"].valor();
    // The open amount includes the overdue one, so it is taken out here, or `aberto()` would count
    // it twice.
    credito.aVencer = linha["aberto"].valor() - credito.vencido;
    credito.chequesDevolvidos = linha["chdevoluc"].valor();
    return credito;
}

bool PodeLiberarDebito(int supervisor)
{
    return supervisor > 0 && UsuarioTemAcesso(impedimentoDeDebito, supervisor);
}

QString DocumentoDoCaixa(int caixa, int numero)
{
    return ComZeros(2, caixa) + '-' + ComZeros(6, numero);
}

int NovoCreditoCliente(Banco& banco, const NovoCredito& credito)
{
    const int codigo = PegaProximoNumero(banco, "CREDITO");
    banco.ExecutaSQL(
        "SELECT usp_NovoCreditoCliente($1, $2, $3, $4, $5, $6, $7)",
        {codigo, credito.processo, credito.refcia, credito.cliente, credito.valor, credito.codUser, CodFilialAtual()});
    return codigo;
}

Currency TravaCreditoCliente(Banco& banco, int credito)
{
    return banco.escalar("SELECT valorab FROM credito WHERE codigo = $1 AND posicao = 'AB' FOR UPDATE", {credito})
        .valor();
}

void QuitaCreditoCliente(Banco& banco, int credito, const QString& operacao, Currency valor)
{
    banco.ExecutaSQL("SELECT usp_QuitaCreditoCliente($1, $2, $3, $4)", {credito, operacao, valor, CodUsuarioLogado()});
}
