#include "core/forms/FormVisualizaRelatorio.h"

#include "core/Impressao.h"
#include "core/Operador.h"
#include "platform/Arquivos.h"

class FormVisualizaRelatorio::Folha : public QWidget {
public:
    void mostra(const PaginaImpressa& pagina, int zoom)
    {
        m_pagina = pagina;
        m_resolucao = 1.1 * zoom;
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

FormVisualizaRelatorio::FormVisualizaRelatorio(Impresso impresso, QWidget* pai)
    : QDialog(pai)
    , m_impresso(std::move(impresso))
    , m_folha(new Folha)
    , m_rolagem(new QScrollArea)
    , lblPagina(new QLabel)
    , lblZoom(new QLabel)
{
    setObjectName("FormVisualizaRelatorio");
    setWindowTitle(m_impresso.titulo);
    lblPagina->setObjectName("lblPagina");
    lblZoom->setObjectName("lblZoom");
    m_rolagem->setWidget(m_folha);
    m_rolagem->setAlignment(Qt::AlignHCenter);
    m_rolagem->viewport()->setStyleSheet("background: #6b7280");

    auto* leiaute = new QVBoxLayout(this);
    leiaute->addWidget(m_rolagem, 1);
    leiaute->addLayout(criaBarra());
    connect(new QShortcut(Qt::Key_Home, this), &QShortcut::activated, [this] { mostraPagina(0); });
    connect(new QShortcut(Qt::Key_End, this), &QShortcut::activated,
            [this] { mostraPagina(m_impresso.paginas.size() - 1); });
    resize(screen()->availableSize().boundedTo({1400, 1200}).expandedTo({1000, 700}));
    mostraPagina(0);
}

QPushButton* FormVisualizaRelatorio::criaBotao(QBoxLayout* barra, const QString& nome, const QString& texto,
                                               const QList<QKeySequence>& teclas, std::function<void()> acao)
{
    auto* botao = new QPushButton(texto);
    botao->setObjectName(nome);
    botao->setFocusPolicy(Qt::NoFocus);
    botao->setAutoDefault(false);
    connect(botao, &QPushButton::clicked, [acao] { Protege(acao); });
    for (const QKeySequence& tecla : teclas)
        connect(new QShortcut(tecla, this), &QShortcut::activated, botao, &QPushButton::click);
    barra->addWidget(botao);
    return botao;
}

QBoxLayout* FormVisualizaRelatorio::criaBarra()
{
    auto* barra = new QHBoxLayout;
    criaBotao(barra, "btnAnterior", "PgUp Anterior", {Qt::Key_PageUp}, [this] { mostraPagina(m_pagina - 1); });
    barra->addWidget(lblPagina);
    criaBotao(barra, "btnProxima", "PgDn Próxima", {Qt::Key_PageDown}, [this] { mostraPagina(m_pagina + 1); });
    barra->addStretch();
    criaBotao(barra, "btnReduzir", "−", {Qt::Key_Minus}, [this] { amplia(-1); });
    barra->addWidget(lblZoom);
    criaBotao(barra, "btnAmpliar", "+", {Qt::Key_Plus, Qt::Key_Equal}, [this] { amplia(1); });
    barra->addStretch();
    criaBotao(barra, "btnPdf", "F5 Salvar PDF", {Qt::Key_F5}, [this] { salvaPdf(); });
    criaBotao(barra, "btnPrint", "F7 Imprimir", {Qt::Key_F7, QKeySequence::Print},
              [this] { ImprimirDireto(m_impresso, {.perguntar = true}); });
    criaBotao(barra, "btnFechar", "Esc Fechar", {}, [this] { reject(); });
    return barra;
}

void FormVisualizaRelatorio::mostraPagina(int pagina)
{
    if (pagina < 0 || pagina >= m_impresso.paginas.size())
        return;
    if (std::exchange(m_pagina, pagina) != pagina)
        m_rolagem->verticalScrollBar()->setValue(0);
    m_folha->mostra(m_impresso.paginas[pagina], m_zoom);
    lblPagina->setText(QString("Página %1 de %2").arg(pagina + 1).arg(m_impresso.paginas.size()));
    lblZoom->setText(QString("%1%").arg(m_zoom));
}

void FormVisualizaRelatorio::amplia(int passos)
{
    m_zoom = std::clamp(m_zoom + 25 * passos, 50, 300);
    mostraPagina(m_pagina);
}

void FormVisualizaRelatorio::salvaPdf()
{
    QFileDialog dialogo(this, "Salvar PDF", QDir::home().filePath(NomeDeArquivoPara(m_impresso) + ".pdf"),
                        "PDF (*.pdf)");
    dialogo.setAcceptMode(QFileDialog::AcceptSave);
    dialogo.setDefaultSuffix("pdf");
    if (dialogo.exec() == QDialog::Accepted)
        GravaArquivo(dialogo.selectedFiles().first(), m_impresso.pdf());
}
