/*
 * Builds a dialog that offers a list as a column of large tiles, and a version of it for a
 * product's packages. cartoesDe() turns each package into a tile, keeping the order, so
 * escolhido() is also an index into the caller's list. Arrows and clicks all go through
 * setFocoBtnChart(), which keeps the index, the checked tile, the focus, the scrolling and the
 * question in agreement.
 */
#include "stock/forms/FormRegEstoque_EmbalagemSelect.h"

#include "platform/Formatos.h"

#include <QScrollArea>

namespace {

// Sets the minimum height of the list; further tiles are reached by scrolling.
constexpr int cartoesVisiveis = 5;

QList<Cartao> cartoesDe(const QList<Embalagem>& embalagens)
{
    QList<Cartao> cartoes;
    for (const Embalagem& embalagem : embalagens) {
        cartoes << Cartao{.titulo = embalagem.nome,
                          .detalhe = "(" + fCurrStr(3, embalagem.quant) + " Un.)",
                          .valor = "R$ " + CurrToStr2(embalagem.preco),
                          .dica = embalagem.ean};
    }
    return cartoes;
}

} // namespace

TFormEscolheCartao::TFormEscolheCartao(const QString& titulo, const QString& subtitulo, const QList<Cartao>& cartoes)
    : TFormConfRelat2(titulo, subtitulo)
    , m_cartoes(cartoes)
    , ScrollBox(cria<QScrollArea>("ScrollBox"))
{
    QWidget* pilha = Bloco({});
    pilha->layout()->setAlignment(Qt::AlignTop);
    // constroiBtn() reads m_cartoes, and the position in m_botoes must equal the position there,
    // since one index serves both lists.
    for (int indice = 0; indice < m_cartoes.size(); ++indice) {
        m_botoes << constroiBtn(indice);
        pilha->layout()->addWidget(m_botoes.last());
    }
    ScrollBox->setWidget(pilha);
    ScrollBox->setWidgetResizable(true);
    ScrollBox->setFrameShape(QFrame::NoFrame);
    // The keyboard focus belongs to the tiles, so the scroll area stays out of the tab order.
    ScrollBox->setFocusPolicy(Qt::NoFocus);
    // Each tile is allowed three text lines plus 24 pixels. With a font 16 pixels high, that is 5
    // * (16 * 3 + 24) = 360.
    ScrollBox->setMinimumSize(LarguraDe(this, 64), cartoesVisiveis * (fontMetrics().height() * 3 + 24));
    monta({ScrollBox});

    // The arrows need no limits of their own: past either end, setFocoBtnChart() ignores the index
    // and the selection stays.
    aoTeclar(Qt::Key_Down, [this] { setFocoBtnChart(m_escolhido + 1); });
    aoTeclar(Qt::Key_Up, [this] { setFocoBtnChart(m_escolhido - 1); });
    aoTeclar(ScrollBox, Qt::Key_Return, [this] { btnOkClick(); });
}

QPushButton* TFormEscolheCartao::constroiBtn(int indice)
{
    const Cartao& cartao = m_cartoes[indice];
    const QString numero = QString::number(indice + 1);
    auto* lblTitle = cria<TRotulo>("lblCartao" + numero, cartao.titulo);
    auto* lblUn = cria<TRotulo>("lblUn" + numero, cartao.detalhe);
    auto* lblTotal = cria<TRotulo>("lblTotal" + numero, cartao.valor);
    // With its width ignored, a long title is cut short instead of widening the tile.
    lblTitle->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);
    DefinePapel(lblUn, "dica");
    DefinePapel(lblTotal, "destaque");
    auto* textos = new QVBoxLayout;
    textos->addWidget(lblTitle);
    textos->addWidget(lblUn);
    textos->setSpacing(2);

    auto* botao = cria<QPushButton>("BTN" + numero);
    auto* conteudo = new QHBoxLayout(botao);
    conteudo->setContentsMargins(16, 8, 20, 8);
    conteudo->addLayout(textos, 1);
    conteudo->addWidget(lblTotal);
    DefinePapel(botao, "cartao");
    botao->setCheckable(true);
    // Exclusion works among buttons with the same parent, which is why the tiles all go into the
    // one stack.
    botao->setAutoExclusive(true);
    botao->setToolTip(cartao.dica);
    aoEntrar(botao, [this, indice] { setFocoBtnChart(indice); });
    // A click only selects the tile; confirming it is a separate step.
    aoSinal(botao, &QPushButton::clicked, [this, indice] { setFocoBtnChart(indice); });
    return botao;
}

void TFormEscolheCartao::setFocoBtnChart(int indice)
{
    // This also covers an empty list, where FormShow() asks for tile 0. m_escolhido then remains 0
    // although there is no such tile.
    if (indice < 0 || indice >= m_botoes.size())
        return;
    m_escolhido = indice;
    m_botoes[indice]->setChecked(true);
    m_botoes[indice]->setFocus();
    ScrollBox->ensureWidgetVisible(m_botoes[indice], 0, 0);
    setPergunta(perguntaDe(m_cartoes[indice]));
}

TFormRegEstoque_EmbalagemSelect::TFormRegEstoque_EmbalagemSelect(const QList<Embalagem>& embalagens)
    : TFormEscolheCartao("Segue as Embalagens Disponíveis",
                         "Escolha uma embalagem e pressione \"Processar\". Esc lança por unidade.",
                         cartoesDe(embalagens))
{
    setWindowTitle("Embalagens");
}

QString TFormRegEstoque_EmbalagemSelect::perguntaDe(const Cartao& cartao) const
{
    return "Confirma Embalagem \"" + cartao.titulo + "\" ?\nValor:  " + cartao.valor;
}
