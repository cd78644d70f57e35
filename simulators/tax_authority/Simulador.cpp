/*
 * Ties the simulated services to one folder and makes them fail on demand. A request passes from
 * the HTTPS server to `atende`, which sends it to the archive service or, with a known
 * certificate, to `atendeSefaz`; there the current mode is applied around the SOAP call. A timer
 * serves the Integrador's folders with the same `m_sefaz`, so both ways in share its state.
 */
#include "simulators/tax_authority/Simulador.h"

#include "platform/Arquivos.h"
#include "simulators/tax_authority/GuardaNotas.h"
#include "simulators/tax_authority/Integrador.h"
#include "simulators/tax_authority/Soap.h"

using namespace std::chrono_literals;

// `m_sefaz` keeps a reference to the registry and the server takes its credential from it, so both
// must be given the member, declared before them, and not the moved-from parameter.
Simulador::Simulador(const QString& pasta, Cadastro cadastro, const QString& pastaDeEsquemas, Ambientes ambientes)
    : m_pasta(pasta)
    , m_cadastro(std::move(cadastro))
    , m_sefaz(pasta, m_cadastro, pastaDeEsquemas)
    , m_servidor(m_cadastro.servidor)
{
    m_sefaz.soHomologacao = ambientes == Ambientes::SoHomologacao;
    m_servidor.foraDoAr = [this] { return modo().nome == "down"; };
    m_servidor.atende = [this](const PedidoHttp& pedido) { return atende(pedido); };

    const QString integrador = m_pasta + "integrador/";
    CriaPasta(integrador + "entrada");
    CriaPasta(integrador + "saida");
    // The exception is caught here because it must not escape into Qt's event loop; the next tick
    // tries again.
    m_vigiaDoIntegrador.callOnTimeout([this, integrador] {
        try {
            if (!m_servidor.foraDoAr())
                AtendeIntegrador(m_sefaz, integrador);
        } catch (const Erro& erro) {
            qWarning("%s", erro.what());
        }
    });
}

QString Simulador::inicia(quint16 porta)
{
    if (!m_servidor.listen(QHostAddress::LocalHost, porta))
        throw Erro(m_servidor.errorString());
    m_vigiaDoIntegrador.start(100ms);
    return "https://127.0.0.1:" + QString::number(m_servidor.serverPort());
}

Simulador::Modo Simulador::modo() const
{
    // "reject 539" gives the name "reject" and the number 539. A missing file gives an empty name,
    // which matches no failure, and a missing number gives 0.
    QFile arquivo(m_pasta + "modo");
    const QString texto = arquivo.open(QIODevice::ReadOnly) ? arquivo.readAll().simplified() : QByteArray();
    return {texto.section(u' ', 0, 0), texto.section(u' ', 1).toInt()};
}

void Simulador::mudaModo(const QString& nome) const
{
    GravaArquivo(m_pasta + "modo", nome.toLatin1());
}

RespostaDoServidor Simulador::atende(const PedidoHttp& pedido)
{
    try {
        if (pedido.caminho == "/api/invoices")
            return AtendeGuardaNotas(pedido, m_pasta + "guarda/");
        if (!pedido.cliente || m_cadastro.cnpjDe(*pedido.cliente).isEmpty())
            return {403, "text/html", "<html><h1>403 - Forbidden: Access is denied.</h1></html>"};
        return atendeSefaz(pedido);
    } catch (const Erro& erro) {
        return {.status = 500, .corpo = FalhaSoap(erro.mensagem()).toUtf8()};
    }
}

RespostaDoServidor Simulador::atendeSefaz(const PedidoHttp& pedido)
{
    static const QRegularExpression acaoSoap("^application/soap\\+xml;.*action=\"([^\"]*)\"");
    AcertaRelogioDaSefaz(m_pasta);
    const Modo atual = modo();
    if (atual.nome == "garbage")
        return {200, "text/html", "<html><body>Manutenção <b>programada"};

    if (atual.nome == "status-only" && pedido.caminho != "/NfeStatusServico4")
        return {.perdida = true};

    // Set anew from the file at each request, so a refusal or a pause ends once the mode changes.
    m_sefaz.servicoParado = atual.nome == "paused";
    m_sefaz.rejeicaoForcada = atual.nome == "reject" ? atual.numero : 0;
    const QString acao = acaoSoap.match(pedido.cabecalhos["content-type"]).captured(1);
    RespostaDoServidor resposta{.corpo = AtendeSoap(m_sefaz, pedido.caminho, acao, pedido.corpo).toUtf8(),
                                .atrasoMs = atual.nome == "slow" ? atual.numero : 0};
    const bool soPergunta = pedido.caminho == "/NfeStatusServico4" || pedido.caminho == "/NfeConsulta4";
    // The request has already been carried out by now and only its answer is lost. The mode then
    // changes itself, so a retry gets through, or finds the server down after "drop-then-down".
    // Status and note queries are answered normally and don't use up the drop.
    if (atual.nome.startsWith("drop") && !soPergunta) {
        resposta.perdida = true;
        mudaModo(atual.nome == "drop-then-down" ? "down" : "normal");
    }
    return resposta;
}
