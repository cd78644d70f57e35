/*
 * Handles the password kept in `cliente.senha`, from coding and checking it to changing, removing
 * and logging it. A change should pass `ConfereTrocaDeSenha` first and then be coded by
 * `CodificaSenhaCliente`, because `GravaSenhaLibCompra` stores what it is given without checking
 * or coding it. Each write to the customer goes with a row in `clisenha`, which
 * `HistoricoDeSenhas` reads back. Typed text is trimmed both when coded and when checked, and the
 * two must stay alike.
 */
#include "finance/cliente/SenhaCliente.h"

#include "core/Operador.h"
#include "core/Sessao.h"
#include "platform/Senha.h"
#include "platform/Texto.h"

QString CodificaSenhaCliente(const QString& senha)
{
    return senha.trimmed().isEmpty() ? QString() : HashDeSenha(senha.trimmed());
}

bool ConfereSenhaCliente(const QString& digitada, const QString& guardada)
{
    // A customer without a password has no hash to compare with, so this case is settled before
    // `ConfereSenha`.
    if (guardada.trimmed().isEmpty())
        return digitada.trimmed().isEmpty();
    return ConfereSenha(digitada.trimmed(), guardada.trimmed());
}

QString SenhaGuardadaDoCliente(Banco& banco, int cliente)
{
    return banco.escalar("SELECT senha FROM cliente WHERE codigo = $1", {cliente}).texto().trimmed();
}

void ConfereTrocaDeSenha(const TrocaDeSenha& troca, const QString& guardada)
{
    const QString atual = troca.atual.trimmed();
    const QString nova = troca.nova.trimmed();
    // Joining the two lets one test cover both. When both are blank the test is skipped, and the
    // checks below refuse the change.
    if (const QString ambas = atual + nova; !ambas.isEmpty() && !SoTemDigitos(ambas))
        AbortaComMsg("A senha de liberação deve ser numérica.");
    // `guardada` is the stored hash, not a readable password, so it can only be compared through
    // this function.
    if (!ConfereSenhaCliente(atual, guardada))
        AbortaComMsg("Senha atual inválida.");
    // For a customer without a password, `atual` is blank by now, so a blank new one is refused
    // here. For one who has a password, a blank new one fails the length check below. A password
    // can therefore not be removed by way of a change.
    if (nova == atual)
        AbortaComMsg("A nova senha não pode ser igual a senha atual.\nPor favor, informe outra.");
    // Only digits get this far, so "123" is refused and "0000" passes.
    if (nova.size() < 4)
        AbortaComMsg("A senha deve ter no mínimo 4 dígitos.");
    if (nova != troca.confirmacao.trimmed())
        AbortaComMsg("Senha de confirmação inválida.");
}

void GravaSenhaLibCompra(Banco& banco, int cliente, const QString& codificada, OperacaoSenha operacao)
{
    // The password and its log entry are confirmed together, so neither is stored without the
    // other. The entry tells who and which operation, never the password; its `data` is left to
    // the database.
    Transacao transacao(banco);
    banco.ExecutaSQL("UPDATE cliente SET senha = $2 WHERE codigo = $1", {cliente, codificada});
    banco.insere("clisenha",
                 {{"cliente", cliente}, {"coduser", CodUsuarioLogado()}, {"op", static_cast<int>(operacao)}});
    transacao.confirma();
}

void DesbloqueiaSenhaCliente(Banco& banco, int cliente)
{
    if (SenhaGuardadaDoCliente(banco, cliente).isEmpty())
        AbortaComMsg("Cliente já se encontra sem Senha de Liberação de Compra.");
    const QString nome = banco.escalar("SELECT nome FROM cliente WHERE codigo = $1", {cliente}).texto().trimmed();
    // The question comes before `GravaSenhaLibCompra` opens its transaction, so nothing stays
    // locked while the operator thinks.
    if (!PerguntaSimNao("Esse procedimento apagará a senha de liberação de compra do cliente.\nDeseja continuar?\n\n"
                        + QString::number(cliente) + u'.' + nome))
        return;
    // The empty text is what `SenhaGuardadaDoCliente` and `ConfereSenhaCliente` take as having no
    // password.
    GravaSenhaLibCompra(banco, cliente, {}, OperacaoSenha::Desbloqueio);
    Alo("Senha de liberação do cliente retirada com êxito por \"" + NomeUsuarioLogado() + "\".");
}

Sql HistoricoDeSenhas(int cliente)
{
    // PostgreSQL arrays start at 1, so `op` 1 gives 'Implementação', matching the values of
    // `OperacaoSenha`. A new operation needs its name here at the same position, or the column
    // comes out NULL.
    return {R"(SELECT s.data AS "Data", (ARRAY['Implementação', 'Alteração', 'Desbloqueio'])[s.op] AS "Operação",
                      concat(s.coduser, '.', u.nome) AS "Usuário"
               FROM clisenha s LEFT JOIN usuario u ON u.codigo = s.coduser
               WHERE s.cliente = $1 ORDER BY s.data, s.op)",
            {cliente}};
}
