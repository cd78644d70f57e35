/*
 * Shows rows of an off-line table in a grid and gives back the place of the one the operator
 * confirms. The grid holds only places in the table, and its cells read their values through
 * m_tabela, so the table must outlive the window. A letter or digit typed on the grid, or the
 * search button, leads to pesquisa, which sorts the rows by a column, asks for a value in a second
 * window and moves to the nearest row. m_colunas ties the grid's columns to the table's, so
 * defineColunas builds both together.
 */
#include "offline/forms/FormConDbf.h"

#include "offline/forms/FormConPesqDbf.h"

#include <QKeyEvent>
#include <QPainter>
#include <QStyledItemDelegate>

namespace {

/// Tints the column that a search would use.
class RealceDaColuna : public QStyledItemDelegate {
public:
    explicit RealceDaColuna(QAbstractItemView* grade)
        : QStyledItemDelegate(grade)
        , m_grade(grade)
    {
    }

    void paint(QPainter* pintor, const QStyleOptionViewItem& estilo, const QModelIndex& celula) const override
    {
        // The cell is drawn first and the tint laid over it with an alpha of 0x30 in 0xff, about
        // 19%, so the text still shows through.
        QStyledItemDelegate::paint(pintor, estilo, celula);
        if (celula.column() == m_grade->currentIndex().column())
            pintor->fillRect(estilo.rect, QColor(0xff, 0xd6, 0x33, 0x30));
    }

private:
    QAbstractItemView* m_grade;
};

/// In characters; 0 takes the room that the other columns leave.
int larguraNaGrade(const ColunaDbf& coluna)
{
    static const QMap<QString, int> larguras = {{"NOME", 0},      {"MODELO", 0},   {"CODIGO", 6}, {"CPFCGC", 16},
                                                {"ENDERECO", 18}, {"CIDADE", 13},  {"FONE1", 11}, {"UN", 3},
                                                {"EAN", 14},      {"FATOREAN", 5}, {"DOCTO", 10}, {"VENCTO", 10}};
    // A column that is not listed gets 8 characters.
    return larguras.value(coluna.nome, 8);
}

} // namespace

ValorExibido ValorParaExibir(const ValorDbf& valor)
{
    return std::visit(
        []<class T>(const T& conteudo) -> ValorExibido {
            // Settled at compile time for each type in the variant, so a list of numbers needs no
            // conversion to ValorExibido.
            if constexpr (std::is_same_v<T, QList<int>>)
                return QString();
            else
                return conteudo;
        },
        valor);
}

TFormConDbf::TFormConDbf(ArquivoDbf& tabela, const std::vector<int>& registros)
    : TFormPadrao("Módulo de Pesquisa", "Pressione \"F2\" no campo desejado e efetue a busca.")
    , m_tabela(tabela)
{
    setWindowTitle("Consulta");
    SetTamanho(1010, 640);
    pnlDetalhes->setObjectName("pnlDetalhes");
    monta({dbGrid, pnlDetalhes});
    pnlDetalhes->setVisible(tabela.coluna("DESCCOMP") >= 0);
    defineColunas();
    criaNavegacao();
    botao("btnF2", "Pesquisar", [this] { pesquisa({}); });
    // With no rows Enter does nothing, because escolhe reads the current row without checking that
    // there is one.
    botaoDeSaida(
        "btnOk", "Selecionar", [this] { dbGrid->Vazia() ? void() : conclui(); }, Qt::Key_Return);
    botaoFechar("btnEsc");
    // The buttons never take the focus, so typing keeps going to the grid, whose keys eventFilter
    // watches.
    for (QPushButton* naBarra : pnlRodape->findChildren<QPushButton*>())
        naBarra->setFocusPolicy(Qt::NoFocus);

    dbGrid->setItemDelegate(new RealceDaColuna(dbGrid));
    aoEscolher(dbGrid, [this] { conclui(); });
    aoSinal(dbGrid->selectionModel(), &QItemSelectionModel::currentChanged, [this] { mostraDetalhes(); });
    dbGrid->DefineLinhas(registros);
}

std::optional<int> TFormConDbf::escolhe()
{
    return exibe() ? std::optional(*dbGrid->atual()) : std::nullopt;
}

void TFormConDbf::defineColunas()
{
    std::vector<tGrade<int>::Coluna> colunas;
    for (int i = 0; i < int(m_tabela.colunas().size()); ++i) {
        const ColunaDbf& coluna = m_tabela.colunas()[i];
        if (coluna.titulo.isEmpty())
            continue;
        // Untitled columns are left out, so the two numberings drift apart: with titles on table
        // columns 0 and 2 only, m_colunas is {0, 2} and grid column 1 reads table column 2.
        m_colunas.push_back(i);
        colunas.push_back({coluna.titulo,
                           [this, i](int registro) { return ValorParaExibir(m_tabela.valor(registro, i)); },
                           larguraNaGrade(coluna)});
    }
    dbGrid->DefineColunas(std::move(colunas));
}

void TFormConDbf::criaNavegacao()
{
    const auto navega = [this](const char* nome, const char* simbolo, const char* dica, void (GradeBase::*passo)()) {
        botao(nome, simbolo, [grade = dbGrid, passo] { (grade->*passo)(); })->setToolTip(dica);
    };
    navega("btnFirst", "«", "Primeiro Registro", &GradeBase::Primeiro);
    navega("btnPrior", "‹", "Registro Anterior", &GradeBase::Anterior);
    navega("btnNext", "›", "Próximo Registro", &GradeBase::Proximo);
    navega("btnLast", "»", "Último Registro", &GradeBase::Ultimo);
}

void TFormConDbf::mostraDetalhes()
{
    // Moving the current cell does not by itself repaint the whole of the old and new columns,
    // which the tint covers.
    dbGrid->viewport()->update();
    if (const int coluna = m_tabela.coluna("DESCCOMP"); coluna >= 0 && dbGrid->atual())
        getDescComp->setText(std::get<QString>(m_tabela.valor(*dbGrid->atual(), coluna)));
}

void TFormConDbf::selecionaColuna(int coluna)
{
    dbGrid->setCurrentIndex(dbGrid->currentIndex().siblingAtColumn(coluna));
}

void TFormConDbf::pesquisa(const QString& inicio)
{
    if (dbGrid->Vazia())
        return;
    int naGrade = dbGrid->currentIndex().column();
    // No code begins with a letter: the operator is typing a name.
    const auto nome = std::ranges::find(m_colunas, m_tabela.coluna("NOME"));
    // Typing "m" while on a numeric column searches NOME instead, provided that NOME is among the
    // grid's columns.
    if (!inicio.isEmpty() && inicio[0].isLetter() && m_tabela.colunas()[m_colunas[naGrade]].tipo == 'N'
        && nome != m_colunas.end())
        naGrade = int(nome - m_colunas.begin());

    const int coluna = m_colunas[naGrade];
    const ColunaDbf& definicao = m_tabela.colunas()[coluna];
    if (!definicao.indexada)
        AbortaComMsg("Não é possível pequisar pelo campo \"" + definicao.titulo + "\".");

    // The row is remembered by its place in the table, since sorting changes its position in the
    // grid. Cancelling the search afterwards leaves the new order, with this row still current.
    const int atual = *dbGrid->atual();
    dbGrid->DefineLinhas(m_tabela.ordenados(coluna, dbGrid->linhas()));
    dbGrid->Localiza([&](int registro) { return registro == atual; });
    selecionaColuna(naGrade);

    TFormConPesqDbf procura(definicao, inicio);
    if (!procura.exibe())
        return;
    dbGrid->vaiPara(m_tabela.maisProximo(dbGrid->linhas(), coluna, procura.valor()));
    dbGrid->scrollTo(dbGrid->currentIndex(), QAbstractItemView::PositionAtTop);
}

bool TFormConDbf::eventFilter(QObject* alvo, QEvent* evento)
{
    if (alvo == dbGrid && evento->type() == QEvent::KeyPress) {
        const QString digitado = static_cast<QKeyEvent*>(evento)->text();
        // The typed character becomes the start of the search text, and returning true keeps the
        // grid from also acting on the key.
        if (digitado == "%" || (digitado.size() == 1 && digitado[0].isLetterOrNumber())) {
            Protege([&] { pesquisa(digitado); });
            return true;
        }
    }
    return TFormPadrao::eventFilter(alvo, evento);
}
