#include "platform/Arquivos.h"
#include "platform/Xml.h"

// Stands in for the DANFE program. It prints nothing: each call adds a line to "danfe.log" in the working folder, with
// the outcome and the arguments, separated by tabs.

namespace {

void confereNotaAutorizada(const QStringList& argumentos)
{
    const QString prefixo = "Arquivo=";
    if (!argumentos.value(0).startsWith(prefixo))
        throw Erro("the first argument must be Arquivo=XML");
    const DocumentoXml xml(LeArquivo(argumentos.first().mid(prefixo.size())));
    const NoXml protocolo = xml.raiz().filho("protNFe");
    if (xml.raiz().nome() != "nfeProc" || !QStringList{"100", "150"}.contains(protocolo.valor("cStat"))
        || xml.raiz().busca("infNFe").atributo("Id") != "NFe" + protocolo.valor("chNFe"))
        throw Erro("not an authorised note");
}

} // namespace

int main(int argc, char** argv)
{
    const QCoreApplication programa(argc, argv);
    const QStringList argumentos = programa.arguments().mid(1);
    QString resultado = "ok";
    try {
        confereNotaAutorizada(argumentos);
    } catch (const Erro& erro) {
        resultado = "failed: " + erro.mensagem().simplified();
        QTextStream(stderr) << "pdv-danfe: " << resultado << '\n';
    }
    AcrescentaArquivo("danfe.log", (QStringList{resultado} + argumentos).join(u'\t').toUtf8() + '\n');
    return resultado == "ok" ? 0 : 1;
}
