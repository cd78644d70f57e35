/*
 * Gives the application its look and lets single controls change theirs. AplicaEstilo needs an
 * existing QApplication, since the translator, palette, font and style sheet are all attached to
 * it. After that, DefinePapel and DefineEstado change a property that style rules may select on,
 * and LarguraDe measures in the font a control ends up with.
 */
#include "core/forms/Estilo.h"

#include "platform/Arquivos.h"

#include <QApplication>
#include <QLibraryInfo>
#include <QStyle>
#include <QTranslator>
#include <QWidget>

namespace {

void falaPortugues()
{
    const QLocale brasil(QLocale::Portuguese, QLocale::Brazil);
    QLocale::setDefault(brasil);
    auto* tradutor = new QTranslator(qApp);
    if (tradutor->load(brasil, "qtbase", "_", QLibraryInfo::path(QLibraryInfo::TranslationsPath)))
        QApplication::installTranslator(tradutor);
}

/// For what the style draws by itself, such as check boxes, whatever the desktop's theme.
QPalette paleta()
{
    QPalette cores(Qt::white, QColor(0xf4, 0xf6, 0xf9));
    for (const auto papel : {QPalette::WindowText, QPalette::Text, QPalette::ButtonText}) {
        cores.setColor(papel, QColor(0x1b, 0x24, 0x32));
        cores.setColor(QPalette::Disabled, papel, Cores::cinza);
    }
    cores.setColor(QPalette::Highlight, Cores::azul);
    cores.setColor(QPalette::HighlightedText, Qt::white);
    cores.setColor(QPalette::PlaceholderText, Cores::cinza);
    cores.setColor(QPalette::Link, Cores::azul);
    return cores;
}

} // namespace

void AplicaEstilo()
{
    falaPortugues();
    QApplication::setStyle("Fusion");
    QApplication::setPalette(paleta());
    QFont fonte("Inter");
    fonte.setPixelSize(14);
    QApplication::setFont(fonte);
    qApp->setStyleSheet(QString::fromUtf8(LeArquivo(":/estilo/pdv.qss")));
}

void DefinePapel(QWidget* controle, const char* papel)
{
    DefineEstado(controle, "papel", QString(papel));
}

void DefineEstado(QWidget* controle, const char* propriedade, const QVariant& valor)
{
    if (controle->property(propriedade) == valor)
        return;
    controle->setProperty(propriedade, valor);
    // Qt does not weigh property selectors again by itself once a widget is polished. The children
    // are polished too, since a rule may select them through this parent.
    for (QWidget* parte : controle->findChildren<QWidget*>() + QWidgetList{controle}) {
        parte->style()->unpolish(parte);
        parte->style()->polish(parte);
    }
    controle->update();
}

int LarguraDe(const QWidget* controle, int caracteres)
{
    constexpr int folga = 22;
    // Polishing first brings in the style sheet's font, without which the measure could use
    // another one. With zeros 9 pixels wide, 5 characters give 5 * 9 + 22 = 67.
    controle->ensurePolished();
    return controle->fontMetrics().horizontalAdvance(u'0') * caracteres + folga;
}
