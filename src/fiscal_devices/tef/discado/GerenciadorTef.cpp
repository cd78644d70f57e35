#include "fiscal_devices/tef/discado/GerenciadorTef.h"

#include "core/Operador.h"
#include "fiscal_devices/paf/IdentidadePaf.h"
#include "fiscal_devices/tef/ClienteTef.h"
#include "platform/Arquivos.h"
#include "platform/Texto.h"

#include <QDir>

using namespace std::chrono_literals;

namespace {

constexpr auto esperaPeloStatus = 8s;

std::optional<QString> pastaConfigurada(const QString& chave, const QString& nome)
{
    const QString valor = LeGravaIniPDV(chave).trimmed();
    const QDir pasta(QDir(PastaSistema()).absoluteFilePath(QString(valor).replace('\\', '/')));
    if (!valor.isEmpty() && pasta.exists())
        return pasta.absolutePath() + '/';
    MsgAtencao("Diretório \"" + nome + "\" do TEF está inválido.\n'" + valor + "'");
    return std::nullopt;
}

ArquivoTef montaRequisicao(const QString& comando, int id, const ArquivoTef& campos, const QString& capacidades)
{
    ArquivoTef requisicao;
    requisicao.poe("000-000", comando);
    requisicao.poe("001-000", QString::number(id));
    requisicao.linhas << campos.linhas;
    if (QStringList{"CRT", "ADM", "CNC", "CHQ"}.contains(comando)) {
        requisicao.poe("701-000", Paf::nomeComercial + " v" + Paf::versao);
        requisicao.poe("706-000", capacidades);
        requisicao.poe("716-000", Paf::razaoSocial);
    }
    requisicao.poe("999-999", "0");
    return requisicao;
}

QString inicioDoNome(DonoDaResposta dono)
{
    return dono == DonoDaResposta::Venda ? "INTPOS.0" : "INTPOS.D";
}

QString proximaCopia(DonoDaResposta dono)
{
    const QStringList copias = GerenciadorTef::copias(dono);
    return PastaSistema() + inicioDoNome(dono) + ComZeros(2, copias.value(copias.size() - 1).right(2).toInt() + 1);
}

bool jaGuardada(const ArquivoTef& resposta)
{
    const QStringList todas =
        GerenciadorTef::copias(DonoDaResposta::Venda) + GerenciadorTef::copias(DonoDaResposta::Ninguem);
    return std::ranges::any_of(todas,
                               [&](const QString& copia) { return ArquivoTef::le(copia).id() == resposta.id(); });
}

} // namespace

std::optional<ConfigTefDiscado> ConfiguraTefDiscado()
{
    const auto requisicoes = pastaConfigurada("TefDirReq", "REQ");
    const auto respostas = requisicoes ? pastaConfigurada("TefDirResp", "RESP") : std::nullopt;
    if (!respostas)
        return std::nullopt;
    const QString capacidades = LeGravaIniPDV("TEF706").trimmed().left(1);
    return ConfigTefDiscado{
        .TefDirReq = *requisicoes,
        .TefDirResp = *respostas,
        .TEF706 = QStringList{"1", "2", "3"}.contains(capacidades) ? capacidades : "0",
        .TEFCHQ = IniPDVLigada("TEFCHQ"),
        .TEFDISCADO = IniPDVLigada("TEFDISCADO"),
        .TefCupomResumido = IniPDVLigada("TefCupomResumido"),
    };
}

int GerenciadorTef::EnviaRequisicaoTef(const QString& comando, const ArquivoTef& campos)
{
    if (!pastasExistem())
        return 0;
    const int id = ProximoIdTef();
    const QString provisorio = m_config.TefDirReq + "INTPOS.TMP";
    const QString definitivo = m_config.TefDirReq + "INTPOS.001";
    GravaLinhas(provisorio, montaRequisicao(comando, id, campos, m_config.TEF706).linhas);
    deleteFile2(definitivo);
    if (!QFile::rename(provisorio, definitivo))
        throw Erro("Não foi possível gravar \"" + definitivo + "\".");
    if (aguardaStatus(id))
        return id;
    deleteFile2(definitivo);
    MsgAtencao(QString(m_config.TEFDISCADO ? "Gerenciador Padrão " : "")
               + "TEF não está ativo.\nAbra o programa do TEF, ou reinicie o computador, e tente novamente.");
    return 0;
}

std::optional<ArquivoTef> GerenciadorTef::aguardaResposta(int id)
{
    EsperaTef espera;
    // The customer may have typed his PIN while the cashier was asked, so it looks once more after he gave up.
    for (bool aguardando = true;; aguardando = espera.aguarda(espera.proximaPausa())) {
        const ArquivoTef lida = resposta();
        if (lida.completo() && lida.id() == id)
            return lida;
        recolheResposta(lida);
        if (!aguardando)
            return std::nullopt;
    }
}

QString GerenciadorTef::CopiaRespostaTef(DonoDaResposta dono)
{
    const QString copia = proximaCopia(dono);
    GravaArquivo(copia, LeArquivo(arquivoDaResposta()), Leitores::SoODono);
    apagaResposta();
    return copia;
}

void GerenciadorTef::passaParaVenda(const QString& copia)
{
    if (!QFile::rename(copia, proximaCopia(DonoDaResposta::Venda)))
        throw Erro("Não foi possível guardar \"" + copia + "\".");
}

void GerenciadorTef::apagaResposta()
{
    deleteFile2(arquivoDaResposta());
}

void GerenciadorTef::recolheResposta(const ArquivoTef& avulsa)
{
    if (!avulsa.completo())
        return;
    const bool transacao = avulsa.comando() != "CNF" && avulsa.comando() != "NCN";
    if (transacao && (avulsa.aprovada() || avulsa.temComprovante()) && !jaGuardada(avulsa))
        CopiaRespostaTef(DonoDaResposta::Ninguem);
    else
        apagaResposta();
}

QStringList GerenciadorTef::copias(DonoDaResposta dono)
{
    return ListaArquivos(PastaSistema(), inicioDoNome(dono) + "??");
}

bool GerenciadorTef::pastasExistem() const
{
    QString ausentes;
    if (!QDir(m_config.TefDirReq).exists())
        ausentes += "   " + m_config.TefDirReq + '\n';
    if (!QDir(m_config.TefDirResp).exists())
        ausentes += "    " + m_config.TefDirResp;
    if (!ausentes.isEmpty())
        MsgAtencao("Pasta para comunicação TEF não existe ou é inválida:\n" + ausentes);
    return ausentes.isEmpty();
}

bool GerenciadorTef::aguardaStatus(int id) const
{
    const QString status = m_config.TefDirResp + "INTPOS.STS";
    EsperaTef espera;
    bool chegou = false;
    while (!(chegou = ArquivoTef::le(status).id() == id) && espera.decorrido() < esperaPeloStatus)
        espera.aguarda(espera.proximaPausa());
    deleteFile2(status);
    return chegou;
}
