/*
 * Lists, creates and changes users from the command line. Both commands that change an existing
 * user, for the password and for the rights, pass a function to alteraUsuario, which locks the
 * row, loads the user, applies the function, saves and confirms. Creation has its own path,
 * because it must first take a free code. Each path prints a user with the same one-line layout,
 * and the functions at the end tie names, options and handlers together.
 */
#include "admin/Comandos.h"
#include "admin/Conexao.h"
#include "admin/Terminal.h"
#include "core/Dados.h"
#include "core/Usuarios.h"

namespace {

/// The login screen takes four digits.
constexpr int maiorCodigo = 9999;

void mostra(const Usuario& usuario)
{
    QStringList direitos = usuario.direitos.entradas();
    if (usuario.multiAnalise)
        direitos << "(todas as lojas)";
    // The three values go in with one call to arg, so a "%1" inside a user's name stays as typed.
    // Padding does not cut: a name longer than 24 characters is shown whole and pushes the rights
    // to the right.
    Escreve(QString("%1  %2  %3")
                .arg(QString::number(usuario.codigo).rightJustified(4), usuario.nome.leftJustified(24),
                     direitos.join(u' ')));
}

/// Changes the user whose code was given, with the row locked so that two changes at once both count.
void alteraUsuario(const Argumentos& argumentos, const std::function<void(Usuario&)>& altera)
{
    // Checked before the database is opened: 0 or 10000 is refused without a connection.
    const int codigo = InteiroEntre(argumentos.posicionais().first(), 1, maiorCodigo, "CODIGO");
    Banco& banco = AbreInstalacao();
    Transacao transacao(banco);
    if (!banco.linha("SELECT 1 FROM usuario WHERE codigo = $1 FOR UPDATE", {codigo}))
        throw Erro(QString("Não há o usuário %1.").arg(codigo));
    // Loaded only after the lock is held, so a command that had to wait starts from what the other
    // one saved. The row was just found, hence value() without a test.
    Usuario usuario = CarregaUsuario(banco, codigo).value();
    // An exception thrown by the change skips both the saving and the confirmation, so a
    // half-applied set of options is not stored.
    altera(usuario);
    GravaUsuario(banco, usuario);
    transacao.confirma();
    mostra(usuario);
}

void lista(const Argumentos&)
{
    Banco& banco = AbreInstalacao();
    for (const Linha& linha : banco.AbreSQL("SELECT codigo FROM usuario ORDER BY codigo"))
        mostra(CarregaUsuario(banco, linha[0].inteiro()).value());
}

void cria(const Argumentos& argumentos)
{
    const QString nome = argumentos.posicionais().first().trimmed();
    if (nome.isEmpty())
        throw ErroDeUso("NOME está em branco.");
    Banco& banco = AbreInstalacao();
    // Asked for before the transaction begins, so none stays open while somebody types.
    const QString senha = PedeSenha("Senha de " + nome);

    Transacao transacao(banco);
    banco.ExecutaSQL("SELECT usp_AcertaSequencia('usuario')");
    const int codigo = PegaProximoNumero(banco, "USUARIO");
    // Code 9999 can still be given out; 10000 stops here, before anything is saved.
    if (codigo > maiorCodigo)
        throw Erro("Não há mais códigos de usuário.");
    const Usuario usuario = NovoUsuario(codigo, nome, senha, argumentos.tem("supervisor"));
    GravaUsuario(banco, usuario);
    transacao.confirma();
    mostra(usuario);
}

void trocaSenha(const Argumentos& argumentos)
{
    // The prompt shows the user's name, so the password can be asked for only once alteraUsuario
    // has loaded the user.
    alteraUsuario(argumentos,
                  [](Usuario& usuario) { usuario.direitos.defineSenha(PedeSenha("Senha nova de " + usuario.nome)); });
}

QString area(const QString& nome)
{
    // Catches a parameter given to the wrong option: "--deny VENDOR=2" ends in this message
    // instead of denying a right with that odd name.
    if (nome.trimmed().isEmpty() || nome.contains(u'='))
        throw ErroDeUso("--deny e --allow aceitam o nome de um direito; um parâmetro vai com --set.");
    return nome;
}

// Denials are applied before permissions, so a right named in both --deny and --allow gets libera
// last, whatever their order on the command line.
void aplicaDireitos(const Argumentos& argumentos, Usuario& usuario)
{
    Direitos& direitos = usuario.direitos;
    for (const QString& nome : argumentos.textos("deny"))
        direitos.proibe(area(nome));
    for (const QString& nome : argumentos.textos("allow"))
        direitos.libera(area(nome));
    for (const QString& atribuicao : argumentos.textos("set")) {
        const auto [chave, valor] = ChaveEValor(atribuicao);
        // Compared in upper case, so "senha=1" is refused as well. The throw also discards the
        // rights already changed above, since alteraUsuario does not reach its saving step.
        if (chave.toUpper() == "SENHA")
            throw ErroDeUso("A senha se troca com \"pdv-admin user password\".");
        direitos.defineParametro(chave, valor);
    }
    // An option left out gives no value, and value_or then writes back the present setting; only
    // an explicit yes or no changes it. The next two lines work alike.
    direitos.defineSupervisor(argumentos.simOuNao("supervisor").value_or(direitos.supervisor()));
    direitos.defineAtivo(argumentos.simOuNao("active").value_or(direitos.ativo()));
    usuario.multiAnalise = argumentos.simOuNao("all-stores").value_or(usuario.multiAnalise);
}

void mudaDireitos(const Argumentos& argumentos)
{
    alteraUsuario(argumentos, [&](Usuario& usuario) { aplicaDireitos(argumentos, usuario); });
}

} // namespace

Comando ComandoUserList()
{
    return {.nome = "user list",
            .resumo = "Lista os usuários, com os seus parâmetros e os direitos negados.",
            .executa = lista};
}

Comando ComandoUserCreate()
{
    return {.nome = "user create",
            .resumo = "Cria um usuário com todos os direitos.",
            .sintaxe = "NOME",
            .posicionais = 1,
            .opcoes = {{"supervisor", "Pode liberar o que um operador não faz sozinho."}},
            .executa = cria};
}

Comando ComandoUserPassword()
{
    return {.nome = "user password",
            .resumo = "Troca a senha de um usuário.",
            .sintaxe = "CODIGO",
            .posicionais = 1,
            .executa = trocaSenha};
}

Comando ComandoUserRights()
{
    return {.nome = "user rights",
            .resumo = "Muda o que um usuário pode fazer.",
            .sintaxe = "CODIGO",
            .posicionais = 1,
            .opcoes = {{"deny", "Nega um direito. Pode repetir-se.", "direito"},
                       {"allow", "Devolve-o. Pode repetir-se.", "direito"},
                       {"set", "Um parâmetro, como VENDOR=2. Sem valor, ele é tirado.", "CHAVE=VALOR"},
                       {"supervisor", "Se o usuário libera operações.", "yes|no"},
                       {"active", "Se o usuário pode entrar.", "yes|no"},
                       {"all-stores", "Se o usuário pode ver todas as lojas juntas.", "yes|no"}},
            .executa = mudaDireitos};
}
