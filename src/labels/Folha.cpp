/*
 * Places labels, or the lines of a document, on pages and returns them ready to print. The
 * constructor sorts the layout's components into models for header, body and footer; desenha draws
 * a model for one record, garanteLugar finds it a column or page, and poe puts it at the position
 * kept in m_coluna and m_y. abrePagina and fechaPagina set the vertical limits and print header
 * and footer from m_registro. monta drives all this and moves the result out, so an object serves
 * for one print.
 */
#include "labels/Folha.h"

#include "core/Documentos.h"
#include "core/Operador.h"
#include "core/Sessao.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"
#include "sales/ClienteDaVenda.h"
#include "stock/TelasDeEtiquetas.h"

#include <QFileInfo>

namespace {

constexpr double alturaUsualDaEtiqueta = 75 * mmPorPixel;
constexpr double margemDasPromocoes = 3;
constexpr double tolerancia = 0.001;
/// Who writes the layouts, and so is shown the names that they get wrong.
constexpr int administrador = 1;

QRectF emMilimetros(const QRectF& pixels)
{
    return {pixels.topLeft() * mmPorPixel, pixels.size() * mmPorPixel};
}

double alturaDe(const QList<Banda>& bandas)
{
    double altura = 0;
    for (const Banda& banda : bandas)
        altura += banda.altura();
    return altura;
}

QImage figuraDe(const QString& arquivo)
{
    const QImage figura(arquivo);
    if (figura.isNull())
        throw Erro("Não foi possível ler a imagem do layout.\n" + arquivo);
    return figura;
}

/// The bars, one pixel a module after their quiet zone, over their digits; only the digits when they are no EAN-13.
void desenhaEan13(Banda& banda, QPoint canto, int altura, const QString& digitos)
{
    constexpr int zonaDeSilencio = 11, modulos = 95, alturaDosDigitos = 13, menorComDigitos = 30;
    // A code is valid when its 13th digit is the one computed from the first twelve.
    const bool valido = digitos.size() == 13 && SoTemDigitos(digitos) && CompletaDigitoEan(digitos.left(12)) == digitos;
    // At 30 pixels the digits take 13 and leave 17 for the bars; a shorter valid code has bars
    // alone.
    const bool comDigitos = !valido || altura >= menorComDigitos;
    const QRectF barras(canto.x() + zonaDeSilencio, canto.y(), modulos,
                        std::max(0, comDigitos ? altura - alturaDosDigitos : altura));
    if (valido)
        banda.barras(emMilimetros(barras), CodigoBarras::ean13(digitos));
    if (comDigitos) {
        banda.rotulo(emMilimetros({barras.bottomLeft(), QSizeF(modulos, alturaDosDigitos)}), digitos,
                     {.pontos = 8, .alinhamento = Qt::AlignHCenter});
    }
}

} // namespace

TFormEtiq_Relat::TFormEtiq_Relat(const Layout& layout)
    : m_layout(layout)
    , qrCabecalho{layout.alturaDoCabecalho}
    , QRBanda{layout.alturaDaEtiqueta > 0 ? layout.alturaDaEtiqueta : alturaUsualDaEtiqueta}
    , qrRodape{layout.alturaDoRodape}
    , m_impresso{.titulo = layout.documento() && !layout.nome.isEmpty() ? layout.nome : "Etiquetas"}
    , m_margemInferior(layout.margens.bottom())
{
    // From the bottom up: the texts lie over everything else.
    using namespace TipoDeComponente;
    for (const QString& tipo : {codigoDeBarras, figura, moldura, texto})
        etiq_RegistraComponentes(tipo);
}

void TFormEtiq_Relat::etiq_RegistraComponentes(const QString& tipo)
{
    for (const ComponenteDoLayout& guardado : m_layout.componentes) {
        if (guardado.tipo != tipo)
            continue;
        Componente componente{guardado};
        // Parsing here makes an invalid expression fail before any page is drawn.
        if (tipo == TipoDeComponente::texto)
            componente.expressao.emplace(guardado.comando);
        if (tipo == TipoDeComponente::figura) {
            // A missing picture is left out and the layout still prints; a file that exists but
            // can't be read as an image throws.
            if (!QFileInfo(ArquivoDoLayout(guardado.comando)).isFile())
                continue;
            componente.figura = figuraDe(ArquivoDoLayout(guardado.comando));
        }
        etiq_BandaComponente(guardado).componentes.push_back(componente);
    }
}

TFormEtiq_Relat::Modelo& TFormEtiq_Relat::etiq_BandaComponente(const ComponenteDoLayout& componente)
{
    // Plain labels have a single band, and bar codes belong to it whatever their posicao says.
    if (!m_layout.documento() || componente.tipo == TipoDeComponente::codigoDeBarras || componente.posicao == "2")
        return QRBanda;
    if (componente.posicao == "1")
        return qrCabecalho;
    if (componente.posicao == "3")
        return qrRodape;
    AbortaComMsg("Banda desconhecida para o componente.");
}

// Without a record just the frames and pictures are drawn, at the full height of the model, which
// is how a blank place on the sheet is kept.
TFormEtiq_Relat::Faixa TFormEtiq_Relat::desenha(const Modelo& modelo, const std::optional<Linha>& registro) const
{
    Faixa faixa{Banda(), modelo.altura};
    for (const Componente& componente : modelo.componentes) {
        if (componente.tipo == TipoDeComponente::moldura)
            faixa.desenho.caixa(emMilimetros(componente.area), {.espessura = mmPorPixel, .cor = componente.estilo.cor});
        else if (componente.tipo == TipoDeComponente::figura)
            faixa.desenho.imagem(emMilimetros(componente.area), componente.figura);
        else if (registro && componente.expressao)
            escreve(faixa, componente, *registro);
        else if (registro)
            poeBarras(faixa.desenho, componente, *registro);
    }
    return faixa;
}

void TFormEtiq_Relat::escreve(Faixa& faixa, const Componente& texto, const Linha& registro) const
{
    QString valor = texto.expressao->texto(registro);
    if (valor.isEmpty() || (CodUsuarioLogado() != administrador && valor.contains("UNKNOW", Qt::CaseInsensitive)))
        return;
    const QRectF area = emMilimetros(texto.area);
    const double largura = area.width() > 0 ? area.width() : texto.estilo.largura(valor);
    const QStringList linhas = texto.estilo.quebra(valor, largura);
    // For a text the area's height counts lines, not pixels as it does for bars; 0 still allows
    // one line.
    const int cabem = std::max(1, texto.area.height());
    if (!texto.cresce && linhas.size() > cabem) {
        // A name may end early, but the first line of an amount would be another amount, or none.
        if (TentaStrToCurr(QString(valor).remove("R$"))) {
            faixa.desenho.rotulo({area.topLeft(), QSizeF(largura, texto.estilo.alturaLinha())}, valor, texto.estilo);
            return;
        }
        valor = linhas.mid(0, cabem).join(u'\n');
    }
    const double fim = faixa.desenho.texto(area.x(), area.y(), largura, valor, texto.estilo);
    // A growing text stretches the whole band, and poe then moves what follows down by the new
    // height.
    if (texto.cresce)
        faixa.altura = std::max(faixa.altura, fim);
}

void TFormEtiq_Relat::poeBarras(Banda& banda, const Componente& barras, const Linha& registro) const
{
    constexpr int menorAltura = 10, maiorAltura = 67;
    QString codigo = TextoDoCampo(registro, barras.comando).trimmed();
    if (codigo.isEmpty())
        return;
    if (m_layout.tabela == FonteDoLayout::cliente)
        codigo = CodBarrasCliente(codigo);
    bool numerico = false;
    // Going through a number lets short codes be filled with zeros: 12345 becomes 0000000012345.
    const qint64 numero = codigo.toLongLong(&numerico);
    if (!numerico)
        throw Erro(QString("\"%1\" não é um número válido para o código de barras.").arg(codigo));
    const int altura = barras.area.height();
    // Heights outside 10 to 67 pixels become 67: 5 and 80 both do, while 40 stays.
    desenhaEan13(banda, barras.area.topLeft(), altura < menorAltura || altura > maiorAltura ? maiorAltura : altura,
                 ComZeros(13, numero));
}

void TFormEtiq_Relat::Modelo::acumula(const Linha& registro)
{
    for (Componente& componente : componentes) {
        if (componente.expressao)
            componente.expressao->acumula(registro);
    }
}

// The promotions are stacked under the layout's footer. When that footer is only for the end, they
// are all that each page reserves.
TFormEtiq_Relat::Faixa TFormEtiq_Relat::rodapeDaPagina() const
{
    Faixa rodape = m_layout.rodapeSoNoFim ? Faixa{Banda()} : desenha(qrRodape, m_registro);
    for (const Banda& banda : chBandPromocao) {
        rodape.desenho.inclui(banda, {0, rodape.altura});
        rodape.altura += banda.altura();
    }
    return rodape;
}

void TFormEtiq_Relat::abrePagina()
{
    m_impresso.paginas << PaginaImpressa{m_layout.pagina, Banda()};
    m_coluna = 0;
    m_y = m_layout.margens.top();
    // The page was added just above, so a size of 1 means the first one, which always gets its
    // header.
    if (m_impresso.paginas.size() == 1 || !m_layout.cabecalhoSoNoInicio)
        poe(desenha(qrCabecalho, m_registro));
    m_topo = m_y;
    // The footer is drawn here only to learn its height; fechaPagina draws it again with the
    // record current by then.
    m_fundo = m_layout.pagina.height() - m_margemInferior - rodapeDaPagina().altura;
}

void TFormEtiq_Relat::fechaPagina()
{
    m_coluna = 0;
    m_y = m_fundo;
    poe(rodapeDaPagina());
}

void TFormEtiq_Relat::garanteLugar(double altura, const Linha& proximo)
{
    // The tolerance keeps rounding from pushing out a band that fits exactly. A band already at
    // the top stays even if it is too tall, since another column would give it no more room.
    if (m_y + altura <= m_fundo + tolerancia || m_y <= m_topo)
        return;
    if (++m_coluna < m_layout.colunas) {
        m_y = m_topo;
        return;
    }
    // The order matters: the footer must still print the last record of its page, and the new
    // header the first of the next.
    fechaPagina();
    m_registro = proximo;
    abrePagina();
}

void TFormEtiq_Relat::poe(const Faixa& faixa)
{
    const double util = m_layout.pagina.width() - m_layout.margens.left() - m_layout.margens.right();
    // With 100 mm of usable width, 4 mm between columns and 2 columns, the step is 52: each column
    // has 48 and the second starts at 52.
    const double passo = (util + m_layout.entreColunas) / m_layout.colunas;
    m_impresso.paginas.last().conteudo.inclui(faixa.desenho, {m_layout.margens.left() + m_coluna * passo, m_y});
    m_y += faixa.altura;
}

Impresso TFormEtiq_Relat::monta(const Resultado& registros, int emBranco, const QList<Banda>& promocoes) &&
{
    if (!promocoes.isEmpty())
        m_margemInferior += margemDasPromocoes;
    // A block that would leave the pages little room for their lines is printed once, at the end.
    if (!m_layout.rodapeSoNoFim && alturaDe(promocoes) <= m_layout.pagina.height() / 2)
        chBandPromocao = promocoes;

    const auto segue = [this](const Faixa& faixa, const Linha& registro) {
        garanteLugar(faixa.altura, registro);
        poe(faixa);
    };
    // Needs at least one record; it has to be set before abrePagina, whose header and footer print
    // it.
    m_registro = registros[0];
    abrePagina();
    for (int lugar = 0; lugar < emBranco; ++lugar)
        segue(desenha(QRBanda, std::nullopt), registros[0]);
    for (const Linha& registro : registros) {
        // The label counts its own record; a page's footer, only those that fitted above it.
        QRBanda.acumula(registro);
        // This may close the page, so header and footer count the record only afterwards: if ten
        // labels fill page one, its footer counts 10, and so does the header of page two.
        segue(desenha(QRBanda, registro), registro);
        qrCabecalho.acumula(registro);
        qrRodape.acumula(registro);
        m_registro = registro;
    }

    const Linha ultimo = *m_registro;
    // This footer follows the last record in the flow and may itself open a new column or page.
    if (m_layout.rodapeSoNoFim)
        segue(desenha(qrRodape, ultimo), ultimo);
    if (chBandPromocao.isEmpty()) {
        for (const Banda& banda : promocoes)
            segue({banda, banda.altura()}, ultimo);
    }
    fechaPagina();
    return std::move(m_impresso);
}
