/*
 * Shows a finished document one page at a time and sends it to the printer or to a file. Changes
 * of page and of zoom both end in mostraPagina, which checks the range, hands the page to the
 * Folha and rewrites the title. The file buttons share salva, which takes the content as a
 * function, so that it is produced only once a file has been chosen.
 */
#include "core/forms/FormVisualizaRelatorio.h"

#include "core/ImpressaoExportavel.h"
#include "core/VisualizacaoImpressa.h"
#include "core/forms/Dialogos.h"
#include "platform/Arquivos.h"

// Paints the current page on white, inside a margin that lets the background of the scroll area
// show around it.
class TFormVisualizaRelatorio::Folha : public QWidget {
public:
    void mostra(const PaginaImpressa& pagina, int zoom)
    {
        m_pagina = pagina;
        // Zoom 100 gives a resolution of 110, and the limits 50 and 300 give 55 and 330.
        m_resolucao = 1.1 * zoom;
        // The margin counts on both sides: a page of 900 by 1200 pixels makes a widget of 924 by
        // 1224, from which the scroll area takes its range.
        setFixedSize(pagina.pixels(m_resolucao) + 2 * QSize(moldura, moldura));
        update();
    }

private:
    static constexpr int moldura = 12;

    void paintEvent(QPaintEvent*) override
    {
        QPainter pintor(this);
        pintor.translate(moldura, moldura);
        pintor.fillRect(QRect({}, m_pagina.pixels(m_resolucao)), Qt::white);
        m_pagina.desenha(pintor, m_resolucao);
    }

    PaginaImpressa m_pagina;
    double m_resolucao = 0;
};

TFormVisualizaRelatorio::TFormVisualizaRelatorio(Impresso impresso)
    : TFormPadrao(impresso.titulo)
    , m_impresso(std::move(impresso))
    , m_folha(new Folha)
{
    mesa->setWidget(m_folha);
    mesa->setAlignment(Qt::AlignHCenter);
    mesa->viewport()->setStyleSheet("background: #6b7280");
    monta({mesa});
    SetTamanho(1400, 1200);

    botao(
        "btnAnterior", "Anterior", [this] { mostraPagina(m_pagina - 1); }, Qt::Key_PageUp);
    botao(
        "btnProxima", "Próxima", [this] { mostraPagina(m_pagina + 1); }, Qt::Key_PageDown);
    botao("btnF3", "Reduzir", [this] { amplia(-1); });
    botao("btnF4", "Ampliar", [this] { amplia(1); });
    botao("btnF5", "PDF", [this] { salva("PDF", "pdf", [this] { return m_impresso.pdf(); }); });
    // The buttons keep a copy of the pointer, not of the document, which must therefore live as
    // long as they can be clicked.
    if (const DocumentoExportavel* conteudo = ConteudoEmVisualizacao()) {
        botao("btnF8", "Planilha", [=, this] { salva("Planilha", "xlsx", [=] { return ParaPlanilha(*conteudo); }); });
        botao("btnF9", "RTF", [=, this] { salva("RTF", "rtf", [=] { return ParaRtf(*conteudo); }); });
    }
    TBotao* imprimir = botaoPrincipal("btnF7", "Imprimir", [this] {
        ImprimirDireto(m_impresso, {.impressora = m_impresso.impressora, .copias = m_impresso.vias, .perguntar = true});
    });
    botaoFechar();
    aoTeclar(Qt::CTRL | Qt::Key_P, [imprimir] { imprimir->click(); });
    aoTeclar(Qt::Key_Home, [this] { mostraPagina(0); });
    aoTeclar(Qt::Key_End, [this] { mostraPagina(m_impresso.paginas.size() - 1); });
    rolaCom(mesa->verticalScrollBar(), Qt::Key_Up, Qt::Key_Down);
    rolaCom(mesa->horizontalScrollBar(), Qt::Key_Left, Qt::Key_Right);
    mostraPagina(0);
}

void TFormVisualizaRelatorio::rolaCom(QScrollBar* barra, Qt::Key recua, Qt::Key avanca)
{
    constexpr int passo = 60;
    aoTeclar(recua, [barra] { barra->setValue(barra->value() - passo); });
    aoTeclar(avanca, [barra] { barra->setValue(barra->value() + passo); });
}

void TFormVisualizaRelatorio::mostraPagina(int pagina)
{
    // Callers pass m_pagina - 1 or + 1 unchecked, and End passes -1 when there are no pages; all
    // of these stop here.
    if (pagina < 0 || pagina >= m_impresso.paginas.size())
        return;
    // Only a real change of page goes back to the top; a zoom shows the same page and leaves the
    // scroll bar alone.
    if (std::exchange(m_pagina, pagina) != pagina)
        mesa->verticalScrollBar()->setValue(0);
    m_folha->mostra(m_impresso.paginas[pagina], m_zoom);
    SetTitulo(m_impresso.titulo,
              QString("Página %1 de %2 · %3%").arg(pagina + 1).arg(m_impresso.paginas.size()).arg(m_zoom));
}

void TFormVisualizaRelatorio::amplia(int passos)
{
    // One step from 100 gives 125; at 300 a further step changes nothing.
    m_zoom = std::clamp(m_zoom + 25 * passos, 50, 300);
    mostraPagina(m_pagina);
}

void TFormVisualizaRelatorio::salva(const QString& formato, const QString& extensao,
                                    const std::function<QByteArray()>& conteudo)
{
    QFileDialog dialogo(this, "Salvar " + formato,
                        QDir::home().filePath(NomeDeArquivoPara(m_impresso) + "." + extensao),
                        formato + " (*." + extensao + ")");
    dialogo.setAcceptMode(QFileDialog::AcceptSave);
    dialogo.setDefaultSuffix(extensao);
    // An empty name ends it with nothing produced. The note comes after the writing, so a failure
    // there leaves none.
    if (const QString arquivo = EscolheArquivo(dialogo); !arquivo.isEmpty()) {
        GravaArquivo(arquivo, conteudo());
        AnotaImpressao();
    }
}
