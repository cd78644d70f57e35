/*
 * Gathers the elements of a strip of a report, placed in millimetres, and paints them later on any
 * painter. The methods that add elements settle line breaks and font sizes at once and keep the
 * height up to date. `desenha` paints in the order of addition, so a background must be added
 * before what lies on it. Measuring and painting share `fonteDe` and `unidadesPorMm`, which is why
 * the breaks still fit when drawn.
 */
#include "platform/relatorio/Banda.h"

#include <QFontMetricsF>
#include <QPainter>
#include <QTextLayout>

namespace {

// Letters are measured and drawn this many times larger, so that a line is as long on every device.
constexpr double unidadesPorMm = 40;
constexpr double mmPorPonto = 25.4 / 72;

QFont fonteDe(const EstiloTexto& estilo)
{
    const QString usual = estilo.monoespacado ? "Liberation Mono" : "Liberation Sans";
    QFont fonte(QStringList{estilo.fonte.isEmpty() ? usual : estilo.fonte});
    // The size is in the enlarged units: 10 points are 3.53 mm, or 141 units.
    fonte.setPixelSize(qRound(estilo.pontos * mmPorPonto * unidadesPorMm));
    fonte.setBold(estilo.negrito);
    fonte.setItalic(estilo.italico);
    fonte.setKerning(false);
    fonte.setHintingPreference(QFont::PreferNoHinting);
    return fonte;
}

QStringList quebraParagrafo(const QString& paragrafo, const QFont& fonte, double largura)
{
    QTextOption opcao;
    // A word longer than the line is broken inside instead of running past the edge.
    opcao.setWrapMode(QTextOption::WrapAtWordBoundaryOrAnywhere);
    opcao.setUseDesignMetrics(true);
    QTextLayout leiaute(paragrafo, fonte);
    leiaute.setTextOption(opcao);
    QStringList linhas;
    leiaute.beginLayout();
    for (QTextLine linha = leiaute.createLine(); linha.isValid(); linha = leiaute.createLine()) {
        linha.setLineWidth(largura * unidadesPorMm);
        linhas << paragrafo.mid(linha.textStart(), linha.textLength());
        // Trailing blanks would count in the measured width and push right-aligned or centred
        // lines aside.
        while (linhas.last().endsWith(u' '))
            linhas.last().chop(1);
    }
    leiaute.endLayout();
    return linhas;
}

} // namespace

double EstiloTexto::alturaLinha() const
{
    return pontos * mmPorPonto * 1.2;
}

double EstiloTexto::largura(const QString& texto) const
{
    return QFontMetricsF(fonteDe(*this)).horizontalAdvance(texto) / unidadesPorMm;
}

QStringList EstiloTexto::quebra(const QString& texto, double larguraMaxima) const
{
    QStringList linhas;
    // An empty text still gives one empty line, so it takes up the height of a line.
    for (const QString& paragrafo : QString(texto).remove(u'\r').split(u'\n')) {
        // The small allowance keeps rounding from breaking a text that just fits.
        if (largura(paragrafo) <= larguraMaxima + 0.01)
            linhas << paragrafo;
        else
            linhas << quebraParagrafo(paragrafo, fonteDe(*this), larguraMaxima);
    }
    return linhas;
}

void Banda::poe(Elemento elemento)
{
    // A line drawn upwards has its bottom above its top, so both ends are considered.
    m_altura = std::max({m_altura, elemento.area.top(), elemento.area.bottom()});
    m_elementos.push_back(std::move(elemento));
}

double Banda::texto(double x, double y, double largura, const QString& texto, const EstiloTexto& estilo)
{
    const QStringList linhas = estilo.quebra(texto, largura);
    const QRectF area(x, y, largura, linhas.size() * estilo.alturaLinha());
    poe({area, Texto{texto, linhas, estilo}});
    return area.bottom();
}

void Banda::rotulo(const QRectF& area, const QString& texto, const EstiloTexto& estilo)
{
    QString linha = QString(texto).remove(u'\r').replace(u'\n', u' ');
    EstiloTexto ajustado = estilo;
    if (const double largura = estilo.largura(linha); largura > area.width() + 0.01) {
        // Shrinks to 70% at the least: in 40 mm, a text of 44 mm at 10 points goes to 8.9, while
        // one of 60 mm stops at 7 and is cut with an ellipsis. The 0.98 leaves room for the
        // rounding of the font size.
        ajustado.pontos *= std::max(0.7, 0.98 * area.width() / largura);
        linha = QFontMetricsF(fonteDe(ajustado)).elidedText(linha, Qt::ElideRight, area.width() * unidadesPorMm);
    }
    poe({area, Texto{linha, {linha}, ajustado}});
}

void Banda::campo(const QRectF& area, const QString& legenda, const QString& valor, const EstiloTexto& estilo)
{
    const EstiloTexto miudo{.pontos = 6};
    const QRectF dentro = area.adjusted(1, 0.3, -1, -0.2);
    // The value gets what one line of the caption leaves.
    const QRectF doValor = dentro.adjusted(0, miudo.alturaLinha(), 0, 0);
    caixa(area);
    rotulo({dentro.topLeft(), doValor.topRight()}, legenda, miudo);
    // The value is wrapped if all its lines fit, otherwise squeezed into one. In a box 10 mm high,
    // 6.96 mm are left: one line of 9 points takes 3.81 mm and fits, but two do not.
    if (estilo.quebra(valor, doValor.width()).size() * estilo.alturaLinha() > doValor.height())
        rotulo(doValor, valor, estilo);
    else
        texto(doValor.x(), doValor.y(), doValor.width(), valor, estilo);
}

void Banda::linha(const QLineF& linha, const EstiloTraco& traco)
{
    // The rectangle only carries the two ends, possibly with negative sizes; normalizing it would
    // turn some slanted lines the other way.
    poe({{linha.p1(), linha.p2()}, Traco{traco, false}});
}

void Banda::caixa(const QRectF& area, const EstiloTraco& traco)
{
    poe({area, Traco{traco, true}});
}

void Banda::fundo(const QRectF& area, const QColor& cor)
{
    poe({area, cor});
}

void Banda::imagem(const QRectF& area, const QImage& imagem)
{
    if (imagem.isNull())
        return;
    // Keeps the proportions and centres the rest: an image of 200 by 100 in a square of 30 mm
    // takes 30 by 15.
    QRectF ocupada({}, QSizeF(imagem.size()).scaled(area.size(), Qt::KeepAspectRatio));
    ocupada.moveCenter(area.center());
    poe({ocupada, imagem});
}

void Banda::barras(const QRectF& area, const CodigoBarras& codigo)
{
    poe({area, codigo});
}

void Banda::inclui(const Banda& outra, QPointF canto)
{
    for (const Elemento& elemento : outra.m_elementos)
        m_elementos.push_back({elemento.area.translated(canto), elemento.conteudo});
    // The other strip's whole height counts, even where it reaches below its elements.
    m_altura = std::max(m_altura, canto.y() + outra.m_altura);
}

QString Banda::textoCorrido() const
{
    QString corrido;
    double topoAnterior = 0;
    for (const auto& [area, conteudo] : m_elementos) {
        const auto* texto = std::get_if<Texto>(&conteudo);
        if (!texto || texto->texto.isEmpty())
            continue;
        // Texts whose tops are less than 1 mm apart are taken as one row. Each is compared with
        // the text added before it, so the order of addition matters.
        if (!corrido.isEmpty())
            corrido += std::abs(area.top() - topoAnterior) < 1 ? u' ' : u'\n';
        corrido += texto->texto;
        topoAnterior = area.top();
    }
    return corrido;
}

// Has one overload for each kind of content, as `std::visit` requires; a new kind does not compile
// without its own.
struct Banda::Desenhista {
    QPainter& pintor;
    QRectF area; ///< In drawing units.

    void operator()(const Texto& texto) const
    {
        const EstiloTexto& estilo = texto.estilo;
        const double entrelinha = estilo.alturaLinha() * unidadesPorMm;
        // The block of lines is centred in the area, and the first baseline lies 0.78 of a line
        // below its top. In `texto` the area is exactly as high as the block, so the lines begin
        // at its top.
        double base = area.center().y() - texto.linhas.size() * entrelinha / 2 + 0.78 * entrelinha;
        pintor.setFont(fonteDe(estilo));
        pintor.setPen(estilo.cor);
        for (const QString& linha : texto.linhas) {
            double recuo = 0;
            if (estilo.alinhamento != Qt::AlignLeft)
                recuo = (area.width() - estilo.largura(linha) * unidadesPorMm)
                    / (estilo.alinhamento == Qt::AlignRight ? 1 : 2);
            pintor.drawText(QPointF(area.x() + recuo, base), linha);
            base += entrelinha;
        }
    }

    void operator()(const Traco& traco) const
    {
        const EstiloTraco& estilo = traco.estilo;
        QPen pena(estilo.cor, estilo.espessura * unidadesPorMm, Qt::SolidLine, Qt::FlatCap, Qt::MiterJoin);
        if (estilo.tracejado)
            pena.setDashPattern({6, 4});
        pintor.setPen(pena);
        if (traco.contorno)
            pintor.drawRect(area);
        else
            pintor.drawLine(area.topLeft(), area.bottomRight());
    }

    void operator()(const QColor& cor) const { pintor.fillRect(area, cor); }
    void operator()(const QImage& imagem) const { pintor.drawImage(area, imagem); }
    void operator()(const CodigoBarras& codigo) const { codigo.desenha(pintor, area); }
};

void Banda::desenha(QPainter& pintor) const
{
    pintor.save();
    // The painter must come with the millimetre as its unit; this undoes the enlargement of the
    // areas and fonts.
    pintor.scale(1 / unidadesPorMm, 1 / unidadesPorMm);
    // Without it, outlines would be filled with whatever brush the painter had.
    pintor.setBrush(Qt::NoBrush);
    for (const auto& [area, conteudo] : m_elementos)
        std::visit(Desenhista{pintor, {area.topLeft() * unidadesPorMm, area.size() * unidadesPorMm}}, conteudo);
    pintor.restore();
}
