/*
 * Stores an authorised note sent over HTTP, after checking first the account and then the
 * document, and answers with a short XML message.
 */
#include "simulators/tax_authority/GuardaNotas.h"

#include "platform/Arquivos.h"
#include "platform/Texto.h"
#include "platform/Xml.h"

namespace {

RespostaDoServidor mensagem(int status, const QString& texto)
{
    return {status, "application/xml", ("<response><message>" + texto + "</message></response>").toUtf8()};
}

} // namespace

RespostaDoServidor AtendeGuardaNotas(const PedidoHttp& pedido, const QString& pasta)
{
    const QStringList conta = QFileInfo::exists(pasta + "conta") ? LeLinhas(pasta + "conta") : QStringList();
    // The size is tested first, so that both lines exist when they are read; without the file,
    // every request gets 401.
    if (conta.size() < 2 || pedido.cabecalhos["authorization"] != "Basic " + conta[0].toUtf8().toBase64()
        || pedido.cabecalhos["x-api-token"] != conta[1])
        return mensagem(401, "Conta ou token inválido.");

    const auto documento = DocumentoXml::tenta(QString::fromUtf8(pedido.corpo));
    const QString chave = documento ? documento->raiz().busca("infProt").valor("chNFe") : QString();
    // The key becomes the file's name, so it must be digits before it enters the path.
    if (!SoTemDigitos(chave))
        return mensagem(422, "O XML não é de uma nota autorizada.");
    GravaArquivo(pasta + chave + ".xml", pedido.corpo);
    return mensagem(200, "Nota armazenada.");
}
