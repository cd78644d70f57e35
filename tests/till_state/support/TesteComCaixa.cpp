/*
 * Builds the till used by the tests and replaces its screen and supervisor with recorders the
 * tests can inspect. The till calls back into both: titles and mode changes are stored, and
 * release requests are answered from a script in strict order. Settings are written to their store
 * and then read back into the till, so a change takes effect at once.
 */
#include "till_state/support/TesteComCaixa.h"

#include "core/Configuracao.h"
#include "core/Sessao.h"
#include "offline/Publicacao.h"
#include "till_state/RotinasCaixa.h"

void TelaGravada::mostraLetreiro(const Letreiro& letreiro)
{
    // The upper line is used only when there is a lower one; otherwise the single-line text is
    // recorded.
    letreiros << (letreiro.inferior.isEmpty() ? letreiro.unica : letreiro.superior + " / " + letreiro.inferior);
}

void TelaGravada::mostraModo(bool semServidor, const QString& legenda)
{
    offLine = semServidor;
    legendaDoModo = legenda;
}

SupervisorRoteirizado::~SupervisorRoteirizado()
{
    // Answers left in the script mean an expected request never came, so each is reported when the
    // fixture is destroyed.
    for (const auto& [trecho, resposta] : m_roteiro)
        ADD_FAILURE() << "A release was never asked for: " << trecho.toStdString();
}

void SupervisorRoteirizado::libera(const QString& trecho, int codigo, Currency valor)
{
    m_roteiro.emplace_back(trecho, Liberacao{codigo, valor});
}

void SupervisorRoteirizado::recusa(const QString& trecho)
{
    m_roteiro.emplace_back(trecho, std::nullopt);
}

std::optional<Liberacao> SupervisorRoteirizado::responde(const PedidoLiberacao& pedido)
{
    pedidos.push_back(pedido);
    // Only the front entry is compared, so a request arriving out of order fails even if a later
    // entry would match; the throw is needed because there is no answer to return.
    if (m_roteiro.empty() || !pedido.mensagem.contains(m_roteiro.front().first)) {
        ADD_FAILURE() << "Unexpected release: " << pedido.mensagem.toStdString();
        throw Abortado();
    }
    // Copied before pop_front, which destroys the entry.
    const auto resposta = m_roteiro.front().second;
    m_roteiro.pop_front();
    return resposta;
}

CaixaDeTeste::CaixaDeTeste()
    : caixa(BancoCentral())
{
    configuraPDV("NCAIXA", "1");
    caixa.usaTela(&tela);
    caixa.pedeLiberacao = [this](const PedidoLiberacao& pedido) { return supervisor.responde(pedido); };
}

int CaixaDeTeste::abreCaixa()
{
    StatusCaixaAberto(caixa, base.ProximoNumeroUltreg("CONTROLE"));
    return caixa.controle();
}

void CaixaDeTeste::configura(const QString& chave, const QString& valor)
{
    GravaConfig(chave, valor);
    caixa.config = LeConfiguracaoCaixa();
}

void CaixaDeTeste::configuraPDV(const QString& chave, const QString& valor)
{
    LeGravaIniPDV(chave, valor);
    caixa.config = LeConfiguracaoCaixa();
}

TesteComCaixaSemBanco::TesteComCaixaSemBanco()
{
    DefineStatusConexao(Conexao::OffLine);
    SessaoAtual().filial.codigo = LojaDemonstracao::filial;
    SessaoAtual().usuario = {.codigo = LojaDemonstracao::caixa, .nome = "CAIXA"};
}

TesteComCaixa::TesteComCaixa(int produtos)
    : TesteComLoja(produtos)
{
    // The shop base is constructed before the till base, so both the database and the local tables
    // exist by now.
    publica();
}

void TesteComCaixa::publica()
{
    // Unlike a real till, a test may have written to the tables about to be replaced.
    base.GravaTabelasDbf();
    PublicaPacoteOffLine(banco, LojaDemonstracao::filial);
}
