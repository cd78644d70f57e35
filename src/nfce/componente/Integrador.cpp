#include "nfce/componente/Integrador.h"

#include "core/Operador.h"
#include "nfce/document/Excecoes.h"
#include "nfce/document/IDfeUtilitarios.h"
#include "platform/Arquivos.h"
#include "platform/Relogio.h"

using namespace std::chrono_literals;

namespace {

constexpr int passadasMinimas = 4;

QString carimbo()
{
    const QDateTime agora = Agora();
    return agora.toString("yyyy-MM-dd-hh-mm-ss-") + QString::number(agora.time().msec());
}

/// The answer in the file, when it is to this session.
std::optional<QString> LerRetornoIntegrador(const QString& arquivo, int sessao)
{
    const QString conteudo = IDfeUtilitarios::ReadTextFile(arquivo);
    const auto documento = LeXmlAvulso(conteudo);
    const NoXml integrador = documento ? documento->raiz().busca("Integrador") : NoXml();
    const QString retorno = integrador.filho("Resposta").valor("retorno");
    bool numerado = false;
    if (retorno.mid(2, 6).toInt(&numerado) == sessao && numerado)
        return retorno;
    if (integrador.filho("Identificador").valor("Valor") == QString::number(sessao))
        return conteudo;
    return std::nullopt;
}

std::optional<QString> procuraResposta(const TDfeIntegrador& integrador, const QString& pastaLog)
{
    for (const QString& arquivo : ListaArquivos(integrador.DiretorioSaida(), "*")) {
        std::optional<QString> resposta;
        try {
            resposta = LerRetornoIntegrador(arquivo, integrador.NumeroSessao);
        } catch (const Erro&) {
            // The Integrador may still be writing it.
            Aguarda(5s);
            resposta = LerRetornoIntegrador(arquivo, integrador.NumeroSessao);
        }
        if (resposta) {
            GravaArquivo(pastaLog + QFileInfo(arquivo).fileName(), LeArquivo(arquivo));
            deleteFile2(arquivo);
            return resposta;
        }
    }
    return std::nullopt;
}

} // namespace

QString ComunicarIntegrador(const TDfeIntegrador& integrador, const QString& pedido, const QString& pastaLog,
                            const QString& pastaLogErro)
{
    const QString& entrada = integrador.DiretorioEntrada();
    if (entrada.isEmpty() || integrador.DiretorioSaida().isEmpty()) {
        throw EDfeNFCeCheckParamsException(
            "As propriedades \"DiretorioEntrada\" ou \"DiretorioSaida\" não podem ser vazias se a propriedade "
            "\"Ativar\" estiver configurada como verdadeiro. DiretorioEntrada: "
                + entrada + " DiretorioSaida: " + integrador.DiretorioSaida(),
            pastaLogErro);
    }
    try {
        IDfeUtilitarios::SaveXmlFile(
            pedido, IncluiBarraFinal(entrada) + carimbo() + u'_' + QString::number(integrador.NumeroSessao) + ".xml");
        const QDeadlineTimer prazo{std::chrono::seconds(integrador.TimeOut)};
        for (int passadas = 0; passadas < passadasMinimas || !prazo.hasExpired(); ++passadas) {
            if (const auto resposta = procuraResposta(integrador, pastaLog))
                return *resposta;
            Aguarda(20ms);
        }
        throw Erro("Não obteve retorno do Integrador, verifique se o mesmo está executando na máquina ou se as "
                   "propriedades DiretorioEntrada e DiretorioSaida foram configurados corretamente.");
    } catch (const Erro& erro) {
        throw EDfeNFCeIntegradorException("Ocorreu um problema ao comunicar com Integrador: " + erro.mensagem(),
                                          pastaLogErro);
    }
}

QString DecodificarRetornoIntegrador(const QString& resposta, const QString& pastaLogErro)
{
    const QString dados = resposta.section(u'|', 6, 6).remove("\r\n");
    if (dados.isEmpty())
        return resposta;
    if (dados.contains("Internal Server Error"))
        throw EDfeNFCeIntegradorException("Integrador não respondeu corretamente, resposta: " + dados, pastaLogErro);
    return QString::fromUtf8(IDfeUtilitarios::Base64Decode(dados)).replace("\n", "\r\n");
}

QString NomeDeLogDoIntegrador(const TDfeIntegrador& integrador, const QString& tipo)
{
    return QString("%1-%2-%3-nfce.xml").arg(carimbo(), QString::number(integrador.NumeroSessao), tipo);
}
