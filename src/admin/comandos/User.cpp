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
        direitos << "(all stores)";
    Escreve(QString("%1  %2  %3")
                .arg(QString::number(usuario.codigo).rightJustified(4), usuario.nome.leftJustified(24),
                     direitos.join(u' ')));
}

/// Changes the user whose code was given, with the row locked so that two changes at once both count.
void alteraUsuario(const Argumentos& argumentos, const std::function<void(Usuario&)>& altera)
{
    const int codigo = InteiroEntre(argumentos.posicionais().first(), 1, maiorCodigo, "CODE");
    Banco& banco = AbreInstalacao();
    Transacao transacao(banco);
    if (!banco.linha("SELECT 1 FROM usuario WHERE codigo = $1 FOR UPDATE", {codigo}))
        throw Erro(QString("There is no user %1.").arg(codigo));
    Usuario usuario = CarregaUsuario(banco, codigo).value();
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
        throw ErroDeUso("NAME is blank.");
    Banco& banco = AbreInstalacao();
    const QString senha = PedeSenha("Password of " + nome);

    Transacao transacao(banco);
    banco.ExecutaSQL("SELECT usp_AcertaSequencia('usuario')");
    const int codigo = PegaProximoNumero(banco, "USUARIO");
    if (codigo > maiorCodigo)
        throw Erro("There is no user code left.");
    const Usuario usuario = NovoUsuario(codigo, nome, senha, argumentos.tem("supervisor"));
    GravaUsuario(banco, usuario);
    transacao.confirma();
    mostra(usuario);
}

void trocaSenha(const Argumentos& argumentos)
{
    alteraUsuario(argumentos,
                  [](Usuario& usuario) { usuario.direitos.defineSenha(PedeSenha("New password of " + usuario.nome)); });
}

QString area(const QString& nome)
{
    if (nome.trimmed().isEmpty() || nome.contains(u'='))
        throw ErroDeUso("--deny and --allow take the name of a right; parameters go with --set.");
    return nome;
}

void aplicaDireitos(const Argumentos& argumentos, Usuario& usuario)
{
    Direitos& direitos = usuario.direitos;
    for (const QString& nome : argumentos.textos("deny"))
        direitos.proibe(area(nome));
    for (const QString& nome : argumentos.textos("allow"))
        direitos.libera(area(nome));
    for (const QString& atribuicao : argumentos.textos("set")) {
        const auto [chave, valor] = ChaveEValor(atribuicao);
        if (chave.toUpper() == "SENHA")
            throw ErroDeUso("A password is changed with \"pdv-admin user password\".");
        direitos.defineParametro(chave, valor);
    }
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
    return {
        .nome = "user list", .resumo = "Lists the users, with their parameters and denied rights.", .executa = lista};
}

Comando ComandoUserCreate()
{
    return {.nome = "user create",
            .resumo = "Creates a user who holds every right.",
            .sintaxe = "NAME",
            .posicionais = 1,
            .opcoes = {{"supervisor", "May release what a cashier cannot do alone."}},
            .executa = cria};
}

Comando ComandoUserPassword()
{
    return {.nome = "user password",
            .resumo = "Changes a user's password.",
            .sintaxe = "CODE",
            .posicionais = 1,
            .executa = trocaSenha};
}

Comando ComandoUserRights()
{
    return {.nome = "user rights",
            .resumo = "Changes what a user may do.",
            .sintaxe = "CODE",
            .posicionais = 1,
            .opcoes = {{"deny", "Takes a right away; may be repeated.", "right"},
                       {"allow", "Gives it back; may be repeated.", "right"},
                       {"set", "A parameter such as VENDOR=2; an empty value removes it.", "KEY=VALUE"},
                       {"supervisor", "Whether the user may release operations.", "yes|no"},
                       {"active", "Whether the user may log in.", "yes|no"},
                       {"all-stores", "Whether the user may look at all stores at once.", "yes|no"}},
            .executa = mudaDireitos};
}
