#include "simulators/devices/ecf/FitaEcf.h"

#include "platform/Arquivos.h"
#include "platform/Formatos.h"

#include <QFileInfo>
#include <QRegularExpression>

void FitaEcf::corta() const
{
    AcrescentaArquivo(m_arquivo, "\f\n");
}

void FitaEcf::imprime(const QStringList& textos) const
{
    QString papel;
    for (QString texto : textos) {
        texto.remove(u'\r').remove(u'\f');
        if (texto.endsWith(u'\n'))
            texto.chop(1);
        for (const QString& linha : texto.split(u'\n')) {
            for (qsizetype i = 0; i == 0 || i < linha.size(); i += colunas)
                papel += linha.mid(i, colunas) + u'\n';
        }
    }
    AcrescentaArquivo(m_arquivo, papel.toUtf8());
}

QString FitaEcf::texto() const
{
    return QFileInfo::exists(m_arquivo) ? QString::fromUtf8(LeArquivo(m_arquivo)) : QString();
}

QList<DocumentoDaFita> FitaEcf::documentos() const
{
    static const QRegularExpression cabecalho(R"(\n(\d\d/\d\d/\d{4} \d\d:\d\d:\d\d).* COO:(\d+)\n)");
    QList<DocumentoDaFita> documentos;
    for (const QString& papel : texto().split("\f\n", Qt::SkipEmptyParts)) {
        const QRegularExpressionMatch achado = cabecalho.match(papel);
        documentos << DocumentoDaFita{.coo = achado.captured(2).toInt(),
                                      .momento = QDateTime::fromString(achado.captured(1), "dd/MM/yyyy HH:mm:ss"),
                                      .linhas = papel.chopped(1).split(u'\n')};
    }
    return documentos;
}

QString FitaEcf::centro(const QString& texto)
{
    return texto.rightJustified((colunas + texto.size()) / 2);
}

QString FitaEcf::par(const QString& rotulo, const QString& valor)
{
    return rotulo.leftJustified(colunas - valor.size() - 1) + u' ' + valor;
}

QString FitaEcf::par(const QString& rotulo, Currency valor)
{
    return par(rotulo, CurrToStr2(valor));
}
