/*
 * Connects commands to the central database. Most commands that need an installed till go through
 * AbreInstalacao, which refuses a database that does not fit this program. `init` and `demo`
 * instead combine EnderecoPedido, which settles the address, with AbreOuCriaBanco, which may
 * create the database. Both ways connect and return the one shared connection of BancoCentral().
 */
#include "admin/Conexao.h"

#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/PastaCompartilhada.h"
#include "core/Sessao.h"
#include "schema/Atualizacao.h"

namespace {

/// Answers false when the database exists already, or the server will not say.
bool criaBanco(const EnderecoBanco& endereco)
{
    EnderecoBanco manutencao = endereco;
    // A connection needs a database that exists, so the server is asked through its "postgres"
    // one.
    manutencao.nome = "postgres";
    Banco servidor;
    try {
        servidor.conecta(manutencao);
    } catch (const ConexaoPerdida&) {
        return false;
    }
    if (servidor.linha("SELECT 1 FROM pg_database WHERE datname = $1", {endereco.nome}))
        return false;
    // CREATE DATABASE takes no parameters, so the name goes into the text by way of Identificador.
    // It cannot run inside a transaction either: callers open theirs after AbreOuCriaBanco. With
    // template0 the encoding may differ from the server's default.
    servidor.executaRoteiro("CREATE DATABASE " + Identificador(endereco.nome) + " ENCODING 'UTF8' TEMPLATE template0");
    return true;
}

} // namespace

Banco& AbreInstalacao()
{
    // The package is published for every till, so it must follow the shop's settings and not an older copy of them.
    {
        const EsperaPastaCompartilhada pedida;
        AtualizaConfigDaPastaOnLine();
    }
    if (tConfig::IdEstabelecimento() <= 0)
        throw Erro("Esta pasta do programa ainda não foi instalada: rode antes \"pdv-admin init\".");
    Banco& banco = BancoCentral();
    banco.conecta(EnderecoDoBancoCentral());
    RecusaBancoMaisNovo(banco);
    if (AtualizadoPorOutraCompilacao(banco)) {
        throw Erro("Não foi este programa que atualizou o banco. Se os outros caixas abrem, copie os dois programas de "
                   "um deles. Se não, \"pdv-admin init\" atualiza o banco de novo.");
    }
    if (VerificaEsquema(banco) == EstadoDoBanco::Antigo)
        throw Erro("O banco é mais antigo do que este programa: atualize-o com \"pdv-admin init\".");
    // Reached only once the checks above have passed, so a refused database never becomes the
    // current one.
    DefineStatusConexao(Conexao::OnLine);
    CarregaFilialAtual(banco);
    return banco;
}

QList<QCommandLineOption> OpcoesDeConexao()
{
    return {
        {"host", "O servidor PostgreSQL.", "nome"},
        {"port", "A porta dele.", "número"},
        {"database", "O banco de dados; pdv, se não for dito.", "nome"},
        {"db-user", "O usuário do PostgreSQL, com a senha em ~/.pgpass ou PGPASSWORD.", "nome"},
    };
}

EnderecoBanco EnderecoPedido(const Argumentos& argumentos)
{
    const EnderecoBanco atual = EnderecoDoBancoCentral();
    const auto dado = [&](const char* opcao, const QString& padrao) {
        // An option given blank is refused by exigido; only one left out falls back to the
        // default.
        return argumentos.tem(opcao) ? argumentos.exigido(opcao) : padrao;
    };
    const EnderecoBanco pedido{.servidor = dado("host", atual.servidor),
                               .porta = dado("port", atual.porta),
                               .nome = dado("database", atual.nome.isEmpty() ? "pdv" : atual.nome),
                               .usuario = dado("db-user", atual.usuario)};
    // The user is not compared, so another --db-user is accepted. For a folder set up on port
    // 5432, --port 5433 is refused; a folder with no database name yet takes any address.
    const bool outro = pedido.servidor != atual.servidor || pedido.porta != atual.porta || pedido.nome != atual.nome;
    if (outro && !atual.nome.isEmpty()) {
        throw Erro(
            "Esta pasta do programa é de outro banco de dados. Se ele mudou de lugar, corrija BancoServidor, BancoPorta "
            "ou BancoNome com \"pdv-admin config\".");
    }
    return pedido;
}

Banco& AbreOuCriaBanco(const EnderecoBanco& endereco)
{
    Banco& banco = BancoCentral();
    try {
        banco.conecta(endereco);
    } catch (const ConexaoPerdida&) {
        // When nothing was created, the first ConexaoPerdida goes on to the caller, and
        // ExecutaAdmin answers 3.
        if (!criaBanco(endereco))
            throw;
        banco.conecta(endereco);
    }
    return banco;
}
