/*
 * Displays rows held by a derived grid and keeps its columns wide enough for their figures. The
 * Modelo answers the view by asking the grid for values, texts and colours. Changes to the rows go
 * through trocaLinhas, acrescenta or remove, which notify the view and schedule a measurement.
 * alargaPelasFiguras then widens columns for the lines in sight, and distribuiSobra shares what is
 * left among the elastic columns, those whose format has width 0. m_ajustando is raised while the
 * grid sets widths itself, so that guardaLargura records only those that come from outside.
 */
#include "core/forms/Grade.h"

#include "core/Operador.h"
#include "core/forms/Estilo.h"
#include "platform/Formatos.h"

#include <QApplication>
#include <QHeaderView>
#include <QScopedValueRollback>
#include <QScrollBar>
#include <QTimer>

namespace {

/// Numbers, and texts such as "12,50%".
bool ficaADireita(const ValorExibido& valor)
{
    const auto* texto = std::get_if<QString>(&valor);
    return EhNumero(valor) || (texto && texto->endsWith(u'%') && TentaStrToCurr(*texto));
}

/// What would pass for another value if it were cut.
bool ehFigura(const ValorExibido& valor)
{
    return ficaADireita(valor) || std::holds_alternative<QDate>(valor) || std::holds_alternative<QDateTime>(valor);
}

constexpr int menorColunaElastica = 18;

} // namespace

// Answers with its own row count, m_linhas, which changes only in muda. The view thus never sees a
// count that it was not notified of.
class GradeBase::Modelo : public QAbstractTableModel {
public:
    explicit Modelo(GradeBase& grade)
        : QAbstractTableModel(&grade)
        , m_grade(grade)
    {
    }

    int rowCount(const QModelIndex& pai = {}) const override { return pai.isValid() ? 0 : m_linhas; }
    int columnCount(const QModelIndex& = {}) const override { return static_cast<int>(m_grade.m_formatos.size()); }

    QVariant data(const QModelIndex& celula, int papel) const override
    {
        // Cells are read while painting, where a failure can be neither shown nor let through.
        try {
            return dado(celula.row(), celula.column(), papel);
        } catch (const std::exception&) {
            return papel == Qt::DisplayRole ? "?" : QVariant();
        }
    }

    QVariant headerData(int coluna, Qt::Orientation sentido, int papel) const override
    {
        if (sentido != Qt::Horizontal || coluna >= columnCount())
            return {};
        // A title is aligned like the first row's cell of its column, and to the left while there
        // are no rows.
        if (papel == Qt::TextAlignmentRole)
            return m_linhas > 0 ? data(index(0, coluna), papel) : alinhamento(false);
        return papel == Qt::DisplayRole ? m_grade.m_formatos[coluna].titulo : QVariant();
    }

    Qt::ItemFlags flags(const QModelIndex& celula) const override
    {
        const bool editavel = celula.isValid() && m_grade.m_formatos[celula.column()].editavel;
        return QAbstractTableModel::flags(celula).setFlag(Qt::ItemIsEditable, editavel);
    }

    bool setData(const QModelIndex& celula, const QVariant& texto, int) override
    {
        // A refusal's message box takes the focus from the editor, which then offers its text again.
        if (std::exchange(m_editando, true))
            return false;
        // Protege turns a refusal into false, so m_editando is lowered either way and the old
        // value is drawn again.
        const bool aceito = Protege([&] { m_grade.edita(celula.row(), celula.column(), texto.toString()); });
        m_editando = false;
        m_grade.redesenha();
        return aceito;
    }

    /// A name may be cut, a figure never.
    bool temFigura(const QModelIndex& celula) const
    {
        try {
            return ehFigura(m_grade.valor(celula.row(), celula.column()));
        } catch (const std::exception&) {
            return false;
        }
    }

    /// Runs a change to the grid's rows between the two notices that the view needs.
    void muda(const std::function<void()>& mudanca)
    {
        // The count is taken after the change, so that it moves from old to new between the begin
        // and end calls.
        mudanca();
        m_linhas = m_grade.totalDeLinhas();
    }

    /// The lines whose figures have had their room: until they change, only those that come beside them are looked at.
    int primeiraMedida = 0;
    // A last line below the first means that none is measured: with 40 and 39, no line passes both
    // comparisons.
    int ultimaMedida = -1;
    void esqueceMedidas() { ultimaMedida = primeiraMedida - 1; }

    using QAbstractTableModel::beginInsertRows;
    using QAbstractTableModel::beginRemoveRows;
    using QAbstractTableModel::beginResetModel;
    using QAbstractTableModel::endInsertRows;
    using QAbstractTableModel::endRemoveRows;
    using QAbstractTableModel::endResetModel;

private:
    static QVariant alinhamento(bool numero)
    {
        return int(Qt::AlignVCenter | (numero ? Qt::AlignRight : Qt::AlignLeft));
    }

    QVariant dado(int linha, int coluna, int papel) const
    {
        switch (papel) {
        case Qt::DisplayRole:
        case Qt::EditRole:
            return m_grade.texto(linha, coluna);
        case Qt::TextAlignmentRole:
            return alinhamento(ficaADireita(m_grade.valor(linha, coluna)));
        case Qt::ForegroundRole:
            if (const QColor cor = m_grade.cor(linha); cor.isValid())
                return cor;
        }
        return {};
    }

    GradeBase& m_grade;
    int m_linhas = 0;
    bool m_editando = false;
};

GradeBase::GradeBase()
    : m_modelo(new Modelo(*this))
{
    setModel(m_modelo);
    setSelectionBehavior(SelectRows);
    setSelectionMode(SingleSelection);
    setEditTriggers(AnyKeyPressed | DoubleClicked);
    setTabKeyNavigation(false);
    setAlternatingRowColors(true);
    setShowGrid(false);
    setWordWrap(false);
    // A product's name ends with its size.
    setTextElideMode(Qt::ElideMiddle);
    setHorizontalScrollMode(ScrollPerPixel);
    verticalHeader()->hide();
    horizontalHeader()->setHighlightSections(false);
    horizontalHeader()->setSortIndicator(-1, Qt::AscendingOrder);

    connect(horizontalHeader(), &QHeaderView::sectionResized, this, &GradeBase::guardaLargura);
    connect(horizontalHeader(), &QHeaderView::sectionPressed, this, [this] { m_desdeOClique.start(); });
    connect(horizontalHeader(), &QHeaderView::sortIndicatorChanged, this, [this](int coluna, Qt::SortOrder sentido) {
        // Column -1, set to clear the indicator, sorts nothing, and neither does a change while
        // SetIndexar keeps the indicator hidden.
        if (coluna >= 0 && horizontalHeader()->isSortIndicatorShown())
            Protege([&] { aoOrdenar ? aoOrdenar(coluna, sentido) : Ordena(coluna, sentido); });
    });
    connect(verticalScrollBar(), &QScrollBar::valueChanged, this, [this](int posicao) {
        agendaMedicao();
        // Asks for more rows when a page or less remains below: with a maximum of 500 and a page
        // of 20, from 480 on. The function is taken out before it is called, so the rows it adds
        // cannot call it again; whoever wants another batch must set it anew.
        if (buscaMais && posicao > 0 && posicao >= verticalScrollBar()->maximum() - verticalScrollBar()->pageStep())
            Protege(std::exchange(buscaMais, nullptr));
    });
}

void GradeBase::vaiPara(int indice)
{
    if (Vazia())
        return;
    const int coluna = currentIndex().isValid() ? currentIndex().column() : colunasVisiveis().value(0);
    // An index past the end lands on the last row: with 5 rows, 9 becomes 4. Removing the last row
    // relies on this.
    const QModelIndex celula = m_modelo->index(std::clamp(indice, 0, quantidade() - 1), coluna);
    selectionModel()->setCurrentIndex(celula, QItemSelectionModel::ClearAndSelect | QItemSelectionModel::Rows);
}

void GradeBase::SetIndexar(bool indexar)
{
    horizontalHeader()->setSortIndicatorShown(indexar);
}

// In the order on the screen, not by column number, so that the last one is the column at the
// right end.
QList<int> GradeBase::colunasVisiveis() const
{
    QList<int> colunas;
    for (int lugar = 0; lugar < horizontalHeader()->count(); ++lugar) {
        if (const int coluna = horizontalHeader()->logicalIndex(lugar); !isColumnHidden(coluna))
            colunas << coluna;
    }
    return colunas;
}

void GradeBase::SetColunasVisiveis(const QList<int>& colunas, const QList<int>& larguras)
{
    for (int coluna = 0; coluna < std::ssize(m_formatos); ++coluna)
        setColumnHidden(coluna, !colunas.contains(coluna));
    for (int lugar = 0; lugar < colunas.size(); ++lugar) {
        // Filling the places from the left never disturbs those already filled, but shifts the
        // rest, so each position is looked up afresh. With columns 0, 1, 2 and the list {2, 0},
        // the first move gives 2, 0, 1 and the second finds 0 in its place.
        horizontalHeader()->moveSection(horizontalHeader()->visualIndex(colunas[lugar]), lugar);
        // A list shorter than the columns yields 0 here, which keeps the width that the column
        // has.
        if (const int largura = larguras.value(lugar); largura > 0) {
            const QScopedValueRollback ajustando(m_ajustando, true);
            setColumnWidth(colunas[lugar], largura);
            // With both widths equal the column does not count as narrowed, and a wider figure can
            // still enlarge it.
            m_larguras[colunas[lugar]] = {largura, largura};
        }
    }
    distribuiSobra();
}

int GradeBase::colunaChamada(const QString& nome) const
{
    for (int coluna = 0; coluna < std::ssize(m_formatos); ++coluna) {
        if (nomeDaColuna(coluna).compare(nome, Qt::CaseInsensitive) == 0)
            return coluna;
    }
    return -1;
}

QString GradeBase::texto(int linha, int coluna) const
{
    return TextoExibido(valor(linha, coluna), m_formatos[coluna].decimais);
}

QSize GradeBase::sizeHint() const
{
    int largura = 20;
    // The width of an elastic column follows from the grid's own, so a fixed measure stands in for
    // it here.
    for (const int coluna : colunasVisiveis())
        largura += m_formatos[coluna].largura > 0 ? columnWidth(coluna) : LarguraDe(this, 28);
    return {std::min(largura, 940), 240};
}

void GradeBase::redefine(std::vector<FormatoDeColuna> formatos)
{
    // Held over the whole change, because m_larguras is being replaced and guardaLargura must not
    // write to it meanwhile.
    const QScopedValueRollback ajustando(m_ajustando, true);
    horizontalHeader()->setSortIndicator(-1, Qt::AscendingOrder);
    // Going through no columns at all drops the order and visibility that the old ones had.
    trocaLinhas([this] { m_formatos.clear(); });
    trocaLinhas([&] {
        m_formatos = std::move(formatos);
        m_larguras.assign(m_formatos.size(), {});
    });
    for (int coluna = 0; coluna < std::ssize(m_formatos); ++coluna) {
        // The title may outgrow the format: a title of 90 pixels needs 114, even where the format
        // asks for 80.
        const int titulo = horizontalHeader()->fontMetrics().horizontalAdvance(m_formatos[coluna].titulo) + 24;
        const int largura = std::max(titulo, LarguraDe(this, m_formatos[coluna].largura));
        setColumnWidth(coluna, largura);
        m_larguras[coluna] = {largura, largura};
    }
    distribuiSobra();
}

void GradeBase::trocaLinhas(const std::function<void()>& troca)
{
    m_modelo->beginResetModel();
    m_modelo->muda(troca);
    m_modelo->endResetModel();
    m_modelo->esqueceMedidas();
    agendaMedicao();
    Primeiro();
}

void GradeBase::acrescenta(int quantas, const std::function<void()>& acrescimo)
{
    if (quantas == 0)
        return;
    // The last index is inclusive: 3 rows added to 10 are announced as 10 to 12. The measured
    // lines keep their positions, so the measures are not forgotten.
    m_modelo->beginInsertRows({}, quantidade(), quantidade() + quantas - 1);
    m_modelo->muda(acrescimo);
    m_modelo->endInsertRows();
    horizontalHeader()->viewport()->update();
    agendaMedicao();
    if (indiceAtual() < 0)
        Primeiro();
}

void GradeBase::remove(int indice, const std::function<void()>& remocao)
{
    // Whoever follows the current row hears of it only when the row is gone.
    selectionModel()->reset();
    m_modelo->beginRemoveRows({}, indice, indice);
    m_modelo->muda(remocao);
    m_modelo->endRemoveRows();
    m_modelo->esqueceMedidas();
    agendaMedicao();
    // The row that moved up into this place becomes current, or the new last one if the end was
    // removed.
    vaiPara(indice);
}

void GradeBase::redesenha()
{
    viewport()->update();
    m_modelo->esqueceMedidas();
    agendaMedicao();
}

QList<int> GradeBase::indicesSelecionados() const
{
    QList<int> indices;
    for (const QItemSelectionRange& faixa : selectionModel()->selection()) {
        for (int indice = faixa.top(); indice <= faixa.bottom(); ++indice)
            indices << indice;
    }
    // Ranges come in no fixed order and may share rows: 4 to 6 and 1 to 2 give 1, 2, 4, 5, 6.
    std::ranges::sort(indices);
    indices.erase(std::unique(indices.begin(), indices.end()), indices.end());
    return indices;
}

void GradeBase::resizeEvent(QResizeEvent* evento)
{
    QTableView::resizeEvent(evento);
    distribuiSobra();
    agendaMedicao();
}

bool GradeBase::event(QEvent* evento)
{
    if (evento->type() == QEvent::Show) {
        verticalHeader()->setDefaultSectionSize(fontMetrics().height() + 11);
        // Measurements that came due while the grid was hidden ended without measuring, so showing
        // it has to do the work.
        alargaPelasFiguras();
    } else if (evento->type() == QEvent::FocusIn || evento->type() == QEvent::FocusOut) {
        DefineEstado(this, "emFoco", evento->type() == QEvent::FocusIn);
    }
    return QTableView::event(evento);
}

bool GradeBase::viewportEvent(QEvent* evento)
{
    if (evento->type() == QEvent::MouseButtonPress)
        m_desdeOClique.start();
    return QTableView::viewportEvent(evento);
}

void GradeBase::guardaLargura(int coluna, int antes, int agora)
{
    // Measuring passes over hidden columns but still marks the lines as measured, so a column that
    // returns needs them all looked at again.
    if (antes == 0) { // It shows again.
        m_modelo->esqueceMedidas();
        agendaMedicao();
    }
    // Hiding and showing a column, or stretching the last one, leave its own width as it was.
    if (m_ajustando || antes == 0 || agora == 0
        || (horizontalHeader()->stretchLastSection() && coluna == colunasVisiveis().last()))
        return;
    Largura& largura = m_larguras[coluna];
    largura.propria = agora;
    // A change of width with the left button down is taken as the operator's. It leaves comFiguras
    // alone, so that a column dragged from 80 to 60 is known to be narrower than its figures.
    largura.arrastada = isVisible() && QGuiApplication::mouseButtons().testFlag(Qt::LeftButton);
    if (!largura.arrastada)
        largura.comFiguras = agora;
}

/// Once for all changes until the next painting, and before it.
void GradeBase::agendaMedicao()
{
    if (!std::exchange(m_medicaoAgendada, true))
        QMetaObject::invokeMethod(this, &GradeBase::alargaPelasFiguras, Qt::QueuedConnection);
}

/// Makes room for the figures on the lines that show. No column narrows again, so that paging to and fro moves nothing.
void GradeBase::alargaPelasFiguras()
{
    // The second click of two must find the column that the first one found.
    const int doisCliques = QApplication::doubleClickInterval();
    if (m_desdeOClique.isValid() && !m_desdeOClique.hasExpired(doisCliques)) {
        QTimer::singleShot(doisCliques, this, &GradeBase::alargaPelasFiguras);
        return;
    }
    // Lowered only past the wait for a second click, so that changes made during a scheduled wait
    // queue no further calls.
    m_medicaoAgendada = false;
    if (Vazia() || !isVisible())
        return;

    const int primeira = std::max(0, rowAt(0)), abaixo = rowAt(viewport()->height());
    // No row at the bottom edge means that the rows end above it, and the last one is then the
    // limit.
    const int ultima = abaixo < 0 ? quantidade() - 1 : abaixo;
    QStyleOptionViewItem aparencia;
    initViewItemOption(&aparencia);
    // A grid may show its selected rows in bold, and selecting one must not move the columns.
    aparencia.state |= QStyle::State_Selected;
    bool alargou = false;
    for (const int coluna : colunasVisiveis()) {
        Largura& largura = m_larguras[coluna];
        // A column that the operator made narrower than its figures stays so.
        const bool estreitada = largura.arrastada && largura.propria < largura.comFiguras;
        if (m_formatos[coluna].largura == 0 || estreitada)
            continue;
        int precisa = 0;
        for (int linha = primeira; linha <= ultima; ++linha) {
            const bool medida = linha >= m_modelo->primeiraMedida && linha <= m_modelo->ultimaMedida;
            if (const QModelIndex celula = m_modelo->index(linha, coluna); !medida && m_modelo->temFigura(celula))
                precisa = std::max(precisa, itemDelegateForIndex(celula)->sizeHint(aparencia, celula).width());
        }
        if (precisa <= largura.comFiguras)
            continue;
        // Raised even when the column already has the room: with 120 of its own and 100 needed, a
        // later drag to 90 then counts as narrowing.
        largura.comFiguras = precisa;
        if (precisa <= largura.propria) // The operator had given it that room.
            continue;
        const QScopedValueRollback ajustando(m_ajustando, true);
        largura.arrastada = false;
        setColumnWidth(coluna, precisa);
        alargou = true;
    }
    // The new range replaces the old one. Lines seen before may be measured again, but comFiguras
    // keeps the widest need, so nothing shrinks.
    m_modelo->primeiraMedida = primeira;
    m_modelo->ultimaMedida = ultima;
    if (alargou)
        distribuiSobra();
}

void GradeBase::distribuiSobra()
{
    const QScopedValueRollback ajustando(m_ajustando, true);
    // Turned off first, so that columnWidth below does not return the stretched width of the last
    // column.
    horizontalHeader()->setStretchLastSection(false);
    QList<int> elasticas;
    int sobra = viewport()->width();
    for (const int coluna : colunasVisiveis()) {
        // An elastic column that the operator dragged keeps its width and is counted with the
        // fixed ones.
        if (m_formatos[coluna].largura == 0 && !m_larguras[coluna].arrastada)
            elasticas << coluna;
        else
            sobra -= columnWidth(coluna);
    }
    // Where nothing can be scrolled, the names give way before a figure would end outside.
    const int menor = horizontalScrollBarPolicy() == Qt::ScrollBarAlwaysOff ? 4 : menorColunaElastica;
    // In a viewport of 900 with 500 taken, two elastic columns get 200 each. When the rest is too
    // small or negative, each gets the minimum instead.
    for (const int coluna : elasticas)
        setColumnWidth(coluna, std::max<int>(sobra / elasticas.size(), LarguraDe(this, menor)));
    // With no elastic column to take the rest, the last column covers it; guardaLargura ignores
    // that width.
    horizontalHeader()->setStretchLastSection(elasticas.isEmpty() && sobra > 0);
}
