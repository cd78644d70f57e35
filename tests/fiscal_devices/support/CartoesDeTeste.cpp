/*
 * Sets up a till for simulated card payments and answers the card dialogs without a person. The
 * constructor writes the settings and reloads them into the till, so it must run before a card
 * client is made. For Operadora::Discado it also runs the card manager as a separate process,
 * which exchanges files with the till through the tef folders and shares the simulated network's
 * folder.
 */
#include "fiscal_devices/support/CartoesDeTeste.h"

#include "app/dispositivos/CriaDispositivos.h"
#include "core/Configuracao.h"
#include "platform/Arquivos.h"
#include "platform/Texto.h"
#include "support/Teste.h"

namespace {

class JanelaCancelada : public InteracaoScope {
    RespostaScope execFormAux(const TelaScope& tela) override
    {
        // A window shown beside the pin pad is left open here and cancelled by the first espera,
        // which also closes it; other windows are cancelled at once.
        m_aberta = tela.exibicao & TelaScope::aoLadoDoPinPad;
        return m_aberta ? RespostaScope() : RespostaScope{AcaoScope::Cancelar};
    }
    RespostaScope espera(std::chrono::milliseconds) override
    {
        return std::exchange(m_aberta, false) ? RespostaScope{AcaoScope::Cancelar} : RespostaScope();
    }
    bool visivel() const override { return m_aberta; }
    void esconde() override { m_aberta = false; }

    bool m_aberta = false;
};

} // namespace

CartoesDeTeste::CartoesDeTeste(Caixa& caixa, Operadora operadora)
    : rede(PastaDaRedeSimulada())
{
    GravaConfig({
        {"EcfTefOperadora", QString::number(int(operadora))},
        {"TefMaxParcelas", "6"},
        {"GetCardEmpresa", "0001"},
        {"GetCardFilial", "0001"},
    });
    const std::pair<QString, QString> chaves[] = {
        {"TEF", "TRUE"},     {"Simuladores", "TEF"}, {"TefDirReq", "tef/req"}, {"TefDirResp", "tef/resp"},
        {"PDVScope", "001"},
    };
    for (const auto& [chave, valor] : chaves)
        LeGravaIniPDV(chave, valor);
    // The till holds its own copy of the settings, which has to be read again after the changes
    // above.
    caixa.config = LeConfiguracaoCaixa();
    GravaArquivo(PastaSistema() + "autenticacao.xml",
                 "<autenticacao><chave>TESTE</chave><cnpj>11222333000181</cnpj><pdv>1</pdv></autenticacao>");
    if (operadora == Operadora::Discado)
        iniciaGerenciador();
}

void CartoesDeTeste::iniciaGerenciador()
{
    m_gerenciador.start(ProgramaNosso("pdv-card-manager"),
                        {PastaSistema() + "tef/req", PastaSistema() + "tef/resp", PastaDaRedeSimulada()});
    // The first output is taken as the sign that the manager is running; without this wait a
    // request could come before it.
    if (!m_gerenciador.waitForReadyRead())
        throw std::runtime_error("The card manager did not start.");
}

void CartoesDeTeste::paraGerenciador()
{
    m_gerenciador.kill();
    // Waits for the process to end, so that iniciaGerenciador can start it again at once.
    m_gerenciador.waitForFinished();
}

QString CartoesDeTeste::pedidos() const
{
    return De1252(LeArquivo(PastaDaRedeSimulada() + "pedidos.txt")).remove('\r');
}

std::optional<FormaPagtoTef> DialogosTefDeTeste::formaPagto(Currency maximo)
{
    return desiste ? std::nullopt : std::optional(FormaPagtoTef{valor.value_or(maximo), credito.has_value()});
}

std::unique_ptr<InteracaoScope> DialogosTefDeTeste::interacaoScope()
{
    return std::make_unique<JanelaCancelada>();
}
