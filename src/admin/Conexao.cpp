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
    manutencao.nome = "postgres";
    Banco servidor;
    try {
        servidor.conecta(manutencao);
    } catch (const ConexaoPerdida&) {
        return false;
    }
    if (servidor.linha("SELECT 1 FROM pg_database WHERE datname = $1", {endereco.nome}))
        return false;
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
        throw Erro("This program folder is not set up: run \"pdv-admin init\" first.");
    Banco& banco = BancoCentral();
    banco.conecta(EnderecoDoBancoCentral());
    RecusaBancoMaisNovo(banco);
    if (AtualizadoPorOutraCompilacao(banco)) {
        throw Erro("This program is not the one that upgraded the database. If the other tills open, copy both "
                   "programs from one of them. If not, \"pdv-admin init\" upgrades the database again.");
    }
    if (VerificaEsquema(banco) == EstadoDoBanco::Antigo)
        throw Erro("The database is older than this program: run \"pdv-admin init\" to upgrade it.");
    DefineStatusConexao(Conexao::OnLine);
    CarregaFilialAtual(banco);
    return banco;
}

QList<QCommandLineOption> OpcoesDeConexao()
{
    return {
        {"host", "The PostgreSQL server.", "name"},
        {"port", "Its port.", "number"},
        {"database", "The database; pdv by default.", "name"},
        {"db-user", "The PostgreSQL user, whose password comes from ~/.pgpass or PGPASSWORD.", "name"},
    };
}

EnderecoBanco EnderecoPedido(const Argumentos& argumentos)
{
    const EnderecoBanco atual = EnderecoDoBancoCentral();
    const auto dado = [&](const char* opcao, const QString& padrao) {
        return argumentos.tem(opcao) ? argumentos.exigido(opcao) : padrao;
    };
    const EnderecoBanco pedido{.servidor = dado("host", atual.servidor),
                               .porta = dado("port", atual.porta),
                               .nome = dado("database", atual.nome.isEmpty() ? "pdv" : atual.nome),
                               .usuario = dado("db-user", atual.usuario)};
    const bool outro = pedido.servidor != atual.servidor || pedido.porta != atual.porta || pedido.nome != atual.nome;
    if (outro && !atual.nome.isEmpty()) {
        throw Erro("This program folder is set up for another database. If that one has moved, change BancoServidor, "
                   "BancoPorta or BancoNome with \"pdv-admin config\".");
    }
    return pedido;
}

Banco& AbreOuCriaBanco(const EnderecoBanco& endereco)
{
    Banco& banco = BancoCentral();
    try {
        banco.conecta(endereco);
    } catch (const ConexaoPerdida&) {
        if (!criaBanco(endereco))
            throw;
        banco.conecta(endereco);
    }
    return banco;
}
