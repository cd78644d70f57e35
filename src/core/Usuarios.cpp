/*
 * Reads, edits and stores a user's rights record, and answers logins and supervisor releases from
 * it. The record is a list of entries that is stored as one scrambled text, with ";" between them.
 * Both kinds of check look the user up through `BuscaUsuario`, which turns to the source given to
 * `DefineUsuariosOffLine` when the central database is out of reach. Until that source is set, an
 * off-line lookup finds nobody.
 */
#include "core/Usuarios.h"

#include "core/Dados.h"
#include "core/Embaralhador.h"
#include "platform/Senha.h"

namespace {

constexpr auto chaveDaSenha = "SENHA";

FonteDeUsuarios usuariosOffLine;

// The "=" is part of the prefix, so that the key SENHA finds "SENHA=x" but not "SENHAS=x".
auto ehParametro(const QString& chave)
{
    return [prefixo = chave.trimmed() + u'='](const QString& entrada) {
        return entrada.startsWith(prefixo, Qt::CaseInsensitive);
    };
}

} // namespace

Direitos Direitos::deGuardado(const QString& guardado)
{
    Direitos direitos;
    // Empty parts are dropped, as the stored text also begins and ends with ";": ";A;SUPVND=S;"
    // gives two entries, and ";;" gives none.
    direitos.m_entradas = DesembaralhaTexto(guardado).trimmed().split(u';', Qt::SkipEmptyParts);
    return direitos;
}

QString Direitos::guardado() const
{
    return EmbaralhaTexto(u';' + m_entradas.join(u';') + u';');
}

bool Direitos::lista(const QString& entrada) const
{
    // Entries are compared whole: "SUPVND" does not find "SUPVND=S".
    return m_entradas.contains(entrada.trimmed(), Qt::CaseInsensitive);
}

void Direitos::proibe(const QString& area)
{
    if (!lista(area))
        acrescenta(area.trimmed());
}

void Direitos::libera(const QString& area)
{
    m_entradas.removeIf(
        [&](const QString& entrada) { return entrada.compare(area.trimmed(), Qt::CaseInsensitive) == 0; });
}

QString Direitos::parametro(const QString& chave) const
{
    const auto entrada = std::ranges::find_if(m_entradas, ehParametro(chave));
    // Takes all that follows the first "=", so a value may hold that sign itself: "K=a=b" gives
    // "a=b".
    return entrada == m_entradas.end() ? QString() : entrada->section(u'=', 1);
}

void Direitos::defineParametro(const QString& chave, const QString& valor)
{
    // Earlier values go first, whatever the case of their key, so that a key stands only once in
    // the record.
    m_entradas.removeIf(ehParametro(chave));
    if (!valor.isEmpty())
        acrescenta(chave.trimmed().toUpper() + u'=' + valor);
}

void Direitos::defineSenha(const QString& senha)
{
    defineParametro(chaveDaSenha, HashDeSenha(senha));
}

bool Direitos::confereSenha(const QString& senha) const
{
    return ConfereSenha(senha, parametro(chaveDaSenha));
}

QStringList Direitos::entradas() const
{
    QStringList visiveis = m_entradas;
    visiveis.removeIf(ehParametro(chaveDaSenha));
    return visiveis;
}

void Direitos::acrescenta(const QString& entrada)
{
    // An entry with the separator inside would come back from storage as two entries.
    if (entrada.contains(u';'))
        throw Erro("Um direito ou parâmetro de usuário não pode conter \";\".");
    m_entradas << entrada;
}

Usuario NovoUsuario(int codigo, const QString& nome, const QString& senha, bool supervisor)
{
    Usuario usuario{.codigo = codigo, .nome = nome};
    // Must be written even for a new user, as a record without "USERINATIVO=N" counts as inactive.
    usuario.direitos.defineAtivo(true);
    usuario.direitos.defineSupervisor(supervisor);
    usuario.direitos.defineSenha(senha);
    return usuario;
}

std::optional<Usuario> CarregaUsuario(Banco& banco, int codigo)
{
    const auto linha = banco.linha("SELECT nome, cod1, multianalise FROM usuario WHERE codigo = $1", {codigo});
    if (!linha)
        return std::nullopt;
    return Usuario{.codigo = codigo,
                   .nome = (*linha)["nome"].texto().trimmed(),
                   .direitos = Direitos::deGuardado((*linha)["cod1"].texto()),
                   .multiAnalise = (*linha)["multianalise"].logico()};
}

void GravaUsuario(Banco& banco, const Usuario& usuario)
{
    banco.ExecutaSQL(R"(
        INSERT INTO usuario (codigo, nome, cod1, multianalise) VALUES ($1, $2, $3, $4)
        ON CONFLICT (codigo) DO UPDATE SET nome = $2, cod1 = $3, multianalise = $4)",
                     {usuario.codigo, usuario.nome, usuario.direitos.guardado(), usuario.multiAnalise});
}

void DefineUsuariosOffLine(FonteDeUsuarios fonte)
{
    usuariosOffLine = std::move(fonte);
}

std::optional<Usuario> BuscaUsuario(int codigo)
{
    try {
        // While on-line the central answer is final, also when it finds nobody. Only a lost
        // connection goes on to the off-line source.
        if (EstaOnLine())
            return CarregaUsuario(BancoCentral(), codigo);
    } catch (const ConexaoPerdida&) {
        // A server that has just gone away must not keep a cashier or a supervisor from the till.
        if (!usuariosOffLine)
            throw;
    }
    return usuariosOffLine ? usuariosOffLine(codigo) : std::nullopt;
}

Usuario AutenticaUsuario(int codigo, const QString& senha)
{
    const auto usuario = BuscaUsuario(codigo);
    // An unknown code and a wrong password get the same message. That the user is inactive is told
    // only after the password has matched.
    if (!usuario || !usuario->direitos.confereSenha(senha))
        throw Erro("Senha ou Operador inválido.");
    if (!usuario->direitos.ativo())
        throw Erro("Usuário inativo.\nEntre em contato com o Administrador do Sistema.");
    return *usuario;
}

bool ConfereSupervisor(int codigo, const QString& senha, const QString& impedimento)
{
    // The password comes last, so that it is checked only for a user who could grant the release.
    // An empty `impedimento` bars nobody, as `deGuardado` keeps no empty entries.
    const auto usuario = BuscaUsuario(codigo);
    return usuario && usuario->direitos.supervisor() && usuario->direitos.ativo()
        && !usuario->direitos.lista(impedimento) && usuario->direitos.confereSenha(senha);
}
