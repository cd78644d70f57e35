/*
 * Holds the one session of the program and answers from it who is working, at which store and with
 * what rights. CarregaFilialAtual must run before the store's functions mean anything; until then
 * they see a blank store and a single-store company. Rights and parameters of the logged user come
 * from the session, those of others from BuscaUsuario.
 */
#include "core/Sessao.h"

#include "core/Caminhos.h"
#include "core/Configuracao.h"
#include "core/Operador.h"
#include "platform/Formatos.h"

namespace {

std::optional<Usuario> usuarioOuLogado(int codigo)
{
    return codigo == 0 || codigo == CodUsuarioLogado() ? SessaoAtual().usuario : BuscaUsuario(codigo);
}

// Registering takes three rights at once: for "NCADEST" they are NCAD, NCADEST and NCADESTCAD.
bool permiteCadastro(const QString& area)
{
    return UsuarioTemAcesso("NCAD") && UsuarioTemAcesso(area) && UsuarioTemAcesso(area + "CAD");
}

} // namespace

Sessao& SessaoAtual()
{
    // Built on the first call and shared by every caller, who gets a reference and may change it.
    static Sessao sessao;
    return sessao;
}

void CarregaFilialAtual(Banco& banco)
{
    const auto filial = CarregaFilial(banco, tConfig::IdEstabelecimento());
    // Throws before the session is touched, so the store already there stays.
    if (!filial)
        throw Erro(QString("A filial %1 não está cadastrada na Base de Dados.").arg(tConfig::IdEstabelecimento()));
    SessaoAtual().filial = *filial;
    SessaoAtual().multiLojas = banco.escalar("SELECT count(*) > 1 FROM filiais").logico();
}

const tMdlFilial& PegaFilialAtual()
{
    return SessaoAtual().filial;
}

int CodFilialAtual()
{
    return PegaFilialAtual().codigo;
}

tContribuinte DadosEmpresa()
{
    return ContribuinteDe(PegaFilialAtual());
}

bool MultiLojas()
{
    return SessaoAtual().multiLojas;
}

bool FiltrarPorFilial()
{
    // Multi-analysis has an effect only with several stores; with a single one this is false, and
    // queries needn't filter.
    return MultiLojas() && !SessaoAtual().multiAnalise;
}

Sql SqlTabelaEstoqueFilial()
{
    // The function's store code travels as a parameter inside the fragment, so callers must join
    // it as Sql rather than paste its text.
    return tConfig::CompraCustoPorFilial() ? Sql("function_estoque_auxiliar($1)", {CodFilialAtual()}) : Sql("estoque");
}

int CodUsuarioLogado()
{
    return SessaoAtual().usuario.codigo;
}

QString NomeUsuarioLogado()
{
    return SessaoAtual().usuario.nome;
}

int VendedorUsuarioLogado()
{
    return StrToInt2(PegaParametroUsuario("VENDOR"));
}

bool UsuarioTemAcesso(const QString& area, int usuario)
{
    const auto achado = usuarioOuLogado(usuario);
    // A code that finds no user gives false here, not an error.
    return achado && achado->direitos.permite(area);
}

void VerificaAcesso(const QString& area, int usuario)
{
    if (UsuarioTemAcesso(area, usuario))
        return;
    // During a sale nobody can take his place.
    const bool outroPode = SessaoAtual().naRetaguarda && (usuario == 0 || usuario == CodUsuarioLogado());
    AbortaComMsg("Não é possível atender a solicitação - Área Restrita.\n"
                 "Para ativação entre em contato com o Administrador do Sistema."
                 + (outroPode ? "\nQuem tem acesso pode fazê-lo: " + Caminho::trocarOperador + "." : QString()));
}

QString PegaParametroUsuario(const QString& chave, int usuario)
{
    // An unknown user is replaced by a blank one, so the answer is what a user without parameters
    // would get.
    return usuarioOuLogado(usuario).value_or(Usuario()).direitos.parametro(chave);
}

bool PermiteCadastroEstoque()
{
    return permiteCadastro("NCADEST");
}

bool PermiteCadastroCliente()
{
    return permiteCadastro("NCADCLI");
}
