/*
 * Keeps printed and previewed documents in a list, so that a test can look at them afterwards, and
 * reads barcodes and PDF text back through outside programs. Previews and accepted prints both go
 * through guarda, and ultimo and imagem read from the end of that list.
 */
#include "support/GravadorDeImpressos.h"

#include "platform/Arquivos.h"
#include "support/Teste.h"

Impresso GravadorDeImpressos::ultimo() const
{
    if (registros.isEmpty())
        ADD_FAILURE() << "Nothing was printed.";
    // An empty list gives index -1, for which value returns a blank document: the test is marked
    // failed but runs on.
    return registros.value(registros.size() - 1).impresso;
}

QImage GravadorDeImpressos::imagem(int pagina, double pontosPorPolegada) const
{
    return ultimo().paginas.value(pagina).imagem(pontosPorPolegada);
}

void GravadorDeImpressos::imprime(const Impresso& impresso, const DestinoImpressao& destino)
{
    // With no printer named, one installed printer is enough. The throw comes before guarda, so a
    // refused print leaves no record.
    if (destino.impressora.isEmpty() ? instaladas.isEmpty() : !instaladas.contains(destino.impressora))
        throw ImpressoraAusente(destino.impressora);
    guarda({impresso, destino});
}

void GravadorDeImpressos::guarda(const Registro& registro)
{
    registros << registro;
    const QString passeio = qEnvironmentVariable("PDV_TOUR_DIR");
    if (passeio.isEmpty())
        return;
    const QString nome = passeio + "/prints/" + NomeDeArquivoPara(registro.impresso);
    QString arquivo = nome + ".pdf";
    // A second document of the same name becomes nome-2.pdf and a third nome-3.pdf, so earlier
    // ones stay.
    for (int i = 2; QFile::exists(arquivo); ++i)
        arquivo = QString("%1-%2.pdf").arg(nome).arg(i);
    GravaArquivo(arquivo, registro.impresso.pdf());
}

QStringList LeCodigosDeBarras(const QImage& imagem)
{
    const QTemporaryDir pasta;
    const QString arquivo = pasta.filePath("codigos.png");
    imagem.save(arquivo);
    return Executa("zbarimg", {"--quiet", "--raw", "--nodbus", arquivo}).saida.split(u'\n', Qt::SkipEmptyParts);
}

QString TextoDoPdf(const QByteArray& pdf)
{
    return Executa("pdftotext", {"-layout", "-", "-"}, pdf).saida;
}
