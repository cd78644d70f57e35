#pragma once

#include "platform/Banco.h"

#include <QStringList>

#include <functional>

/// A user's rights record: the areas barred to the user, and parameters written "KEY=value". Case is ignored.
class Direitos {
public:
    Direitos() = default;

    /// From the scrambled form that `usuario.cod1` holds.
    static Direitos deGuardado(const QString& guardado);
    QString guardado() const;

    /// Whether the record lists an area, or a whole parameter such as "SUPVND=S".
    bool lista(const QString& entrada) const;
    /// Rights are a deny list: what is not listed is allowed.
    bool permite(const QString& area) const { return !lista(area); }
    void proibe(const QString& area);
    void libera(const QString& area);

    QString parametro(const QString& chave) const;
    /// An empty value removes the parameter.
    void defineParametro(const QString& chave, const QString& valor);

    /// Only a salted hash is kept, as the record is copied to every till.
    void defineSenha(const QString& senha);
    bool confereSenha(const QString& senha) const;

    bool ativo() const { return lista("USERINATIVO=N"); }
    void defineAtivo(bool ativo) { defineParametro("USERINATIVO", ativo ? "N" : "S"); }
    bool supervisor() const { return lista("SUPVND=S"); }
    void defineSupervisor(bool supervisor) { defineParametro("SUPVND", supervisor ? "S" : "N"); }

    /// Everything but the password's hash.
    QStringList entradas() const;

private:
    void acrescenta(const QString& entrada);

    QStringList m_entradas;
};

struct Usuario {
    int codigo = 0;
    QString nome;
    Direitos direitos;
    bool multiAnalise = false; ///< May look at all branches at once.
};

/// An active user who holds every right.
Usuario NovoUsuario(int codigo, const QString& nome, const QString& senha, bool supervisor);

std::optional<Usuario> CarregaUsuario(Banco& banco, int codigo);
/// Creates the user, or replaces the one with that code.
void GravaUsuario(Banco& banco, const Usuario& usuario);

/// Where users are found while the till is off-line.
using FonteDeUsuarios = std::function<std::optional<Usuario>(int codigo)>;
void DefineUsuariosOffLine(FonteDeUsuarios fonte);

/// From the central database when on-line, else from the off-line store.
std::optional<Usuario> BuscaUsuario(int codigo);

/// The user of a login. A wrong code or password, or an inactive user, throws.
Usuario AutenticaUsuario(int codigo, const QString& senha);

/// Whether that is an active supervisor's password, and the record does not list the entry that would bar the release.
bool ConfereSupervisor(int codigo, const QString& senha, const QString& impedimento = {});
