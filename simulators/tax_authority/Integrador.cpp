/*
 * Carries requests left as files to the simulated authority and leaves the replies as files. The
 * method named in a request chooses the service, and the reply goes back in base64 inside an
 * envelope that repeats the request's session number. An Erro raised on the way puts an error text
 * in the place of the reply, so the till still gets its answer.
 */
#include "simulators/tax_authority/Integrador.h"

#include "platform/Arquivos.h"
#include "simulators/tax_authority/Soap.h"

namespace {

QString parametro(NoXml pedido, const QString& nome)
{
    for (const NoXml parametro : pedido.buscaTodos("Parametro")) {
        if (parametro.valor("Nome") == nome)
            return parametro.valor("Valor");
    }
    return {};
}

QString executa(Sefaz& sefaz, NoXml pedido)
{
    static const QMap<QString, QString> caminhos{{"NfeAutorizacaoLote12", "/NfeRecepcao4"},
                                                 {"NfeConsulta2Soap12", "/NfeConsulta4"},
                                                 {"NfeInutilizacao2Soap12", "/NfeInutilizacao4"},
                                                 {"NfeStatusServico2Soap12", "/NfeStatusServico4"}};
    // Without the leading H, HNfeConsulta2Soap12 finds the same path as NfeConsulta2Soap12.
    const QString metodo = pedido.busca("Metodo").atributo("Nome").remove(QRegularExpression("^H"));
    // A cancellation comes as plain XML and skips the SOAP layer; the other methods send base64.
    if (metodo == "nfceCancelamentoSefaz")
        return sefaz.atende(DocumentoXml(parametro(pedido, "xml")).raiz());
    return AtendeSoap(sefaz, caminhos.value(metodo), std::nullopt,
                      QByteArray::fromBase64(parametro(pedido, "dados").toLatin1()));
}

QByteArray responde(Sefaz& sefaz, NoXml pedido)
{
    const QString sessao = pedido.filho("Identificador").valor("Valor");
    QString dados;
    try {
        dados = executa(sefaz, pedido).toUtf8().toBase64();
    } catch (const Erro&) {
        dados = "500 Internal Server Error";
    }
    // All three values go in by one call of arg, so a per cent sign in the session is not taken
    // for a placeholder. Session 123 is padded to 000123.
    return QString("<Integrador><Identificador><Valor>%1</Valor></Identificador>"
                   "<Resposta><retorno>[\"%2|06000|0000|Processado|||%3|\"]</retorno></Resposta></Integrador>")
        .arg(EscapaXml(sessao), EscapaXml(sessao.rightJustified(6, u'0')), dados)
        .toUtf8();
}

} // namespace

void AtendeIntegrador(Sefaz& sefaz, const QString& pasta)
{
    for (const QString& arquivo : ListaArquivos(pasta + "entrada", "*.xml")) {
        const auto pedido = DocumentoXml::tenta(QString::fromUtf8(LeArquivo(arquivo)));
        // Removed before it is answered, so that an unreadable request is not met again on the
        // next call.
        QFile::remove(arquivo);
        if (!pedido)
            continue;
        // Written aside first, so that the till never sees half an answer.
        const QString nome = QFileInfo(arquivo).fileName();
        GravaArquivo(pasta + nome, responde(sefaz, pedido->raiz()));
        QFile::rename(pasta + nome, pasta + "saida/" + nome);
    }
}
