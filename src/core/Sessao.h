#pragma once

#include "core/Filial.h"
#include "core/Usuarios.h"

/// Who is working, and at which store. It lasts the whole run.
struct Sessao {
    tMdlFilial filial;
    bool multiLojas = false;   ///< The company has more than one store.
    bool multiAnalise = false; ///< Lists and reports cover all stores.
    Usuario usuario;
    int modoExecucao = 2;            ///< Which module of the suite is running: 1 and 3 are back offices, 2 is the till.
    bool naRetaguarda = false;       ///< A screen of the till's back-office menu is open.
    std::function<void()> aposLogin; ///< Forgets what belonged to the previous user.
};

Sessao& SessaoAtual();

/// Makes the configured store the current one; throws when the database does not have it.
void CarregaFilialAtual(Banco& banco);

const tMdlFilial& PegaFilialAtual();
int CodFilialAtual();
/// The current store's taxpayer data.
tContribuinte DadosEmpresa();
bool MultiLojas();
/// Whether queries keep to the current store.
bool FiltrarPorFilial();
/// The product table for a FROM or JOIN: with the current store's own prices and costs, where each store keeps them.
Sql SqlTabelaEstoqueFilial();

int CodUsuarioLogado();
QString NomeUsuarioLogado();
/// The seller bound to the logged user; 0 for none.
int VendedorUsuarioLogado();

// In these, user 0 is the logged one. A user who does not exist holds no right.

bool UsuarioTemAcesso(const QString& area, int usuario = 0);
/// Tells a user without the right that the area is restricted, and ends the operation.
void VerificaAcesso(const QString& area, int usuario = 0);
QString PegaParametroUsuario(const QString& chave, int usuario = 0);

bool PermiteCadastroEstoque();
bool PermiteCadastroCliente();
