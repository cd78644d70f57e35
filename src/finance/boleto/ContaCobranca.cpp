/*
 * Reads from the database the account that a boleto is drawn on, and finds which account a
 * receivable should use. The two searches return only an account code, which CarregaContaCobranca
 * turns into the data that the bank layouts need.
 */
#include "finance/boleto/ContaCobranca.h"

#include "platform/Texto.h"

bool ContaCobranca::completa() const
{
    return !agencia.isEmpty() && !conta.isEmpty() && !cedente.isEmpty() && !carteira.isEmpty();
}

std::optional<ContaCobranca> CarregaContaCobranca(Banco& banco, int codigo)
{
    // Code 0 means no account, so it finds nothing even if the table has such a row.
    const auto linha = banco.linha("SELECT * FROM chpagb WHERE codigo = $1 AND codigo > 0", {codigo});
    if (!linha)
        return std::nullopt;
    const auto texto = [&](const char* coluna) { return (*linha)[coluna].texto().trimmed(); };
    // The bank code is padded, "1" to "001", to match the layout keys. The agreement keeps
    // whatever was typed, so the layout that needs it checks its digits.
    return ContaCobranca{
        .codigo = codigo,
        .nBanco = lStr(3, texto("nbanco"), u'0'),
        .agencia = soNumero(texto("agencia")),
        .dvAgencia = texto("dvagencia"),
        .conta = soNumero(texto("conta")),
        .dvConta = texto("dvconta"),
        .convenio = texto("infoaux"),
        .cedente = soNumero(texto("cedente")),
        .carteira = texto("carteira"),
        .localPag = texto("localpag"),
        .instrucao = texto("instrucao"),
    };
}

int BancoPreferencialCliente(Banco& banco, int receber)
{
    return banco
        .escalar("SELECT c.at_banco FROM receber r JOIN cliente c ON c.codigo = r.resp WHERE r.codigo = $1", {receber})
        .inteiro();
}

int BancoBoletoReceber(Banco& banco, int receber)
{
    // False sorts before true, so a boleto in position 'C' counts only when there is no other;
    // among equals the latest dtstatus wins.
    return banco
        .escalar(R"(SELECT coalesce((SELECT banco FROM recbo WHERE codrec = $1 AND banco <> 0
                                     ORDER BY posicao = 'C', dtstatus DESC LIMIT 1),
                                    (SELECT f.bancobol FROM receber r JOIN filiais f ON f.codigo = r.codfil
                                     WHERE r.codigo = $1)))",
                 {receber})
        .inteiro();
}
