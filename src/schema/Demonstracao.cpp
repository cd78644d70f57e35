/*
 * Creates the demonstration shop in one transaction: it checks that the database holds no shop,
 * saves the two users, then runs the SQL scripts that load the rest. If a step throws, the commit
 * is not reached.
 */
#include "schema/Demonstracao.h"

#include "core/Usuarios.h"
#include "schema/Roteiros.h"

namespace {

void exigeBancoVazio(Banco& banco)
{
    // Customer 999999 does not count as data, so a database that has just that customer is still
    // accepted.
    if (banco.linha("SELECT FROM filiais UNION ALL SELECT FROM usuario UNION ALL SELECT FROM estoque "
                    "UNION ALL SELECT FROM venda UNION ALL SELECT FROM cliente WHERE codigo <> 999999 LIMIT 1"))
        throw Erro("A loja de demonstração só pode ser criada em uma Base de Dados vazia.");
}

} // namespace

void CriaLojaDemonstracao(Banco& banco, const LojaDemonstracao& loja)
{
    Transacao transacao(banco);
    exigeBancoVazio(banco);
    GravaUsuario(banco, NovoUsuario(loja.supervisor, "HELENA GERENTE", loja.senha, true));
    GravaUsuario(banco, NovoUsuario(loja.caixa, "MARCOS CAIXA", loja.senha, false));
    // The third argument, true, keeps the setting until the end of this transaction, so scripts
    // that read it must run before the commit.
    banco.ExecutaSQL("SELECT set_config('pdv.produtos', $1, true)", {loja.produtos});
    for (const char* roteiro :
         {"loja/planilhas", "demonstracao/planilhas", "loja/cadastros", "loja/pessoas", "loja/produtos",
          "demonstracao/cadastros", "demonstracao/compras", "demonstracao/sped"})
        banco.executaRoteiro(LeRoteiro(QString("%1.sql").arg(roteiro)).texto);
    transacao.confirma();
}

// Nothing here stores these values; the caller does what is needed with them.
QMap<QString, QString> ParametrosDaDemonstracao()
{
    return {
        {"CADCIDADE", "3550308"},
        {"CONTABILNOME", "CELIA CONTADORA"},
        {"ContabilFone", "1130002000"},
        {"CONTABILCPF", "789.012.365-59"},
        {"CONTABILCRC", "1SP123456"},
        {"CONTABILCEP", "01.014-000"},
        {"CONTABILENDERECO", "RUA DOS GUARDA-LIVROS"},
        {"CONTABILNUMERO", "52"},
        {"CONTABILBAIRRO", "CENTRO"},
        {"CONTABILMAIL", "celia@contabil.example"},
        {"CONTABILIBGE", "3550308"},
    };
}
