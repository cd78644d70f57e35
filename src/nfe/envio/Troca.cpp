/*
 * Exchanges requests and answers with the transmitter as files. EntregaPedido clears old answers
 * and puts the request in place, AguardaResposta polls until an answer file appears or the time
 * runs out, and PedeAoTransmissor does both. The caller then reads the success file through a
 * Parecer, or the error texts through leErro, and deletes the success file itself once it has been
 * read.
 */
#include "nfe/envio/Troca.h"

#include "core/Configuracao.h"
#include "core/Operador.h"
#include "fiscal_files/LeitorXmlFiscal.h"
#include "platform/Arquivos.h"
#include "platform/Texto.h"
#include "platform/Xml.h"

using namespace std::chrono_literals;

namespace {

// With half a second after each failed attempt, a file that stays locked is given up after about
// 25 seconds.
constexpr int tentativasDeLeitura = 51;

std::chrono::milliseconds limiteDeEspera()
{
    // In milliseconds; zero or a negative value gives one minute.
    const int configurado = ConfigInteira("NfeTimeOut");
    return configurado > 0 ? std::chrono::milliseconds(configurado) : 60s;
}

QString decodifica(const QByteArray& bytes)
{
    // Stateless makes a character cut off at the end count as an error too, so such bytes are read
    // again as Windows-1252.
    QStringDecoder utf8(QStringDecoder::Utf8, QStringDecoder::Flag::Stateless);
    QString texto = utf8(bytes);
    if (utf8.hasError())
        texto = De1252(bytes);
    texto.remove(u'\r');
    return texto.isEmpty() || texto.endsWith(u'\n') ? texto : texto + u'\n';
}

Parecer parecer(const QString& arquivo, int ocorrencia)
{
    // The protocol is read without the occurrence, unlike the other two tags.
    return {.cStat = LerTagXML(arquivo, "cStat", {.ocorrencia = ocorrencia}).trimmed(),
            .motivo = DesescapaXml(LerTagXML(arquivo, "xMotivo", {.ocorrencia = ocorrencia})).trimmed(),
            .protocolo = LerTagXML(arquivo, "nProt").trimmed()};
}

} // namespace

SemResposta::SemResposta(bool pedidoRetirado)
    : Erro(QString("O transmissor de NF-e não respondeu no tempo esperado.\n")
           + (pedidoRetirado ? "A solicitação foi retirada. Verifique se ele está em execução."
                             : "A solicitação pode ter chegado à SEFAZ. Tente novamente em instantes."))
    , retirado(pedidoRetirado)
{
}

void Respostas::apaga() const
{
    for (const QString& arquivo : QStringList{sucesso} + erros + anexos)
        deleteFile2(arquivo);
}

QString Respostas::leErro() const
{
    QStringList textos;
    for (const QString& arquivo : erros + anexos)
        textos << LeArquivoRetornoNFe(arquivo, true);
    textos.removeAll("");
    return textos.join(u'\n');
}

PedidoAoTransmissor PedidoEmTexto(const QString& arquivo, const QStringList& linhas)
{
    return {arquivo, Para1252(linhas.join("\r\n") + "\r\n")};
}

void EntregaPedido(const PedidoAoTransmissor& pedido, const Respostas& respostas)
{
    // Only the last extension changes, "x-ped-sit.txt" to "x-ped-sit.tmp", so the file stays in
    // its folder and the rename reveals it complete.
    const QString provisorio = pedido.arquivo.section(u'.', 0, -2) + ".tmp";
    // QFile::rename does not overwrite, so an old request must go first. Old answers must go
    // before the new request arrives, or they would be taken for its own.
    deleteFile2(pedido.arquivo);
    respostas.apaga();
    GravaArquivo(provisorio, pedido.conteudo);
    if (!QFile::rename(provisorio, pedido.arquivo)) {
        QFile::remove(provisorio);
        throw Erro("Não foi possível entregar a solicitação ao transmissor de NF-e:\n" + pedido.arquivo);
    }
}

bool AguardaResposta(const Respostas& respostas, const Espera& espera)
{
    const auto existe = [](const QString& arquivo) { return QFileInfo::exists(arquivo); };
    const QDeadlineTimer prazo(limiteDeEspera());
    // Files are looked for before the time is checked, so an answer that comes at the last moment
    // still counts. Starting from -1 makes the first count of seconds be told.
    for (int mostrado = -1;; Aguarda(50ms)) {
        if (existe(respostas.sucesso))
            return true;
        if (std::ranges::any_of(respostas.erros, existe))
            return false;
        if (prazo.hasExpired())
            break;
        const int restante = static_cast<int>(prazo.remainingTime() / 1000);
        if (espera.mostraRestante && std::exchange(mostrado, restante) != restante)
            espera.mostraRestante(restante);
    }
    // A successful removal proves the request was still waiting. With no path given, or the file
    // gone, it may have been sent on.
    throw SemResposta(!espera.pedido.isEmpty() && QFile::remove(espera.pedido));
}

bool PedeAoTransmissor(const PedidoAoTransmissor& pedido, const Respostas& respostas)
{
    EntregaPedido(pedido, respostas);
    return AguardaResposta(respostas, {.pedido = pedido.arquivo});
}

QString LeArquivoRetornoNFe(const QString& arquivo, bool apagar)
{
    QString texto;
    // A missing file ends the loop at once; only one that exists but cannot be opened is tried
    // again.
    for (int tentativa = 0; tentativa < tentativasDeLeitura && QFileInfo::exists(arquivo); ++tentativa) {
        if (QFile resposta(arquivo); resposta.open(QIODevice::ReadOnly)) {
            texto = decodifica(resposta.readAll());
            break;
        }
        Aguarda(500ms);
    }
    if (apagar)
        deleteFile2(arquivo);
    return texto;
}

Parecer ParecerDoPedido(const QString& arquivo)
{
    return parecer(arquivo, 1);
}

Parecer ParecerDoDocumento(const QString& arquivo)
{
    // An answer with a single cStat has no second occurrence, and the first is used instead.
    const Parecer doDocumento = parecer(arquivo, 2);
    return doDocumento.cStat.isEmpty() ? ParecerDoPedido(arquivo) : doDocumento;
}
