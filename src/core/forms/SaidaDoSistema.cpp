/*
 * Takes documents to the preview or to a printer through Qt, and raw bytes to the `lp` command.
 * `imprime` finds the printer, asks the operator if told to, draws the chosen pages and only then
 * records the printing. Failures that the caller must know of leave as exceptions.
 */
#include "core/forms/SaidaDoSistema.h"

#include "core/VisualizacaoImpressa.h"
#include "core/forms/FormVisualizaRelatorio.h"

#include <QPrintDialog>
#include <QPrinter>
#include <QPrinterInfo>
#include <QProcess>

namespace {

bool operadorConfirma(QPrinter& impressora, int paginas)
{
    QPrintDialog dialogo(&impressora, QApplication::activeWindow());
    // Printing to a file would rename, delete and replace a till's. The preview saves a PDF by itself.
    dialogo.setOption(QAbstractPrintDialog::PrintToFile, false);
    dialogo.setMinMax(1, paginas);
    dialogo.setMinimumWidth(600); // Its own width clips the texts of its options.
    return dialogo.exec() == QDialog::Accepted;
}

/// The chosen pages, repeated when the printer makes no copies by itself.
Impresso trabalhoPara(const QPrinter& impressora, const Impresso& impresso)
{
    // An empty range means the whole document, and ranges count pages from 1. With pages 2-3 and
    // two copies on a printer that makes none by itself, the job becomes 2, 3, 2, 3; otherwise one
    // pass is enough and the printer repeats it.
    const QPageRanges escolhidas = impressora.pageRanges();
    Impresso trabalho{.titulo = impresso.titulo};
    for (int copia = impressora.supportsMultipleCopies() ? 1 : impressora.copyCount(); copia > 0; --copia) {
        for (int i = 0; i < impresso.paginas.size(); ++i) {
            if (escolhidas.isEmpty() || escolhidas.contains(i + 1))
                trabalho.paginas << impresso.paginas[i];
        }
    }
    return trabalho;
}

} // namespace

void SaidaDoSistema::visualiza(const Impresso& impresso)
{
    TFormVisualizaRelatorio(impresso).exibe();
}

void SaidaDoSistema::imprime(const Impresso& impresso, const DestinoImpressao& destino)
{
    const QPrinterInfo escolhida =
        destino.impressora.isEmpty() ? QPrinterInfo::defaultPrinter() : QPrinterInfo::printerInfo(destino.impressora);
    // A printer asked for by name and not found is an error, while having no default one falls
    // back to the preview. When the operator is to be asked, the dialog can still offer another.
    if (escolhida.isNull() && !destino.perguntar) {
        if (!destino.impressora.isEmpty())
            throw ImpressoraAusente(destino.impressora);
        // On a machine with no printer the document can still be read and saved.
        return VisualizarRelatorio(impresso);
    }
    if (destino.perguntar && impressoras().isEmpty())
        throw Erro("Nenhuma impressora está instalada neste computador.\nPara guardar o documento, use F5 - PDF.");

    QPrinter impressora(escolhida, QPrinter::HighResolution);
    impressora.setDocName(impresso.titulo);
    // Zero or negative copies count as one.
    impressora.setCopyCount(std::max(1, destino.copias));
    // Cancelling returns before anything is drawn or recorded.
    if (destino.perguntar && !operadorConfirma(impressora, impresso.paginas.size()))
        return;
    // Puts the origin at the corner of the paper, not of the printable area.
    impressora.setFullPage(true);
    trabalhoPara(impressora, impresso).desenha(impressora);
    AnotaImpressao();
}

void SaidaDoSistema::enviaBytes(const QByteArray& bytes, const QString& impressora)
{
    // `-s` silences the job message and `-o raw` has the bytes go through unfiltered, as printer
    // commands need. Without `-d` the system's default destination is used.
    QStringList argumentos{"-s", "-o", "raw"};
    if (!impressora.isEmpty())
        argumentos << "-d" << impressora;
    QProcess lp;
    lp.start("lp", argumentos);
    lp.write(bytes);
    // `lp` reads its input to the end, so without this it would still be waiting when the time
    // below runs out.
    lp.closeWriteChannel();
    // Also fails when `lp` could not be started. Success means that the job was queued, not that
    // it was printed.
    if (!lp.waitForFinished(5000) || lp.exitStatus() != QProcess::NormalExit || lp.exitCode() != 0)
        throw Erro("A impressora não aceitou o comando.\n" + QString::fromLocal8Bit(lp.readAllStandardError()));
}

QStringList SaidaDoSistema::impressoras()
{
    return QPrinterInfo::availablePrinterNames();
}
