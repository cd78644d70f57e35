/*
 * Keeps the visible columns of a grid, with their order and widths, in the central database under
 * an owner and an id. `Carregar` applies the saved list and notes how the grid ended up;
 * `salvaSeMudou` compares the grid with that note, and `Salvar` writes and renews it. The dialog
 * only changes the grid, and `escolheCampos` saves afterwards.
 */
#include "core/forms/PosicaoCamposGrid.h"

#include "core/Dados.h"

#include <QHeaderView>

tPosicaoCamposGrid::tPosicaoCamposGrid(GradeBase* grade, QString id, DonoDasColunas dono)
    : m_grade(grade)
    , m_id(std::move(id))
    , m_dono(dono)
{
    grade->horizontalHeader()->setSectionsMovable(true);
}

void tPosicaoCamposGrid::Carregar()
{
    QList<int> visiveis;
    QList<int> larguras;
    for (const ColunaSalva& salva : LeColunasSalvas(BancoCentral(), m_dono, m_id)) {
        // A saved name that the grid does not have, or that repeats, is skipped along with its
        // width, so the two lists stay matched by position.
        if (const int coluna = m_grade->colunaChamada(salva.campo); coluna >= 0 && !visiveis.contains(coluna)) {
            visiveis << coluna;
            larguras << salva.largura;
        }
    }
    if (!visiveis.isEmpty())
        m_grade->SetColunasVisiveis(visiveis, larguras);
    // Taken from the grid and not from what was read, so a skipped column does not count as a
    // change by the operator.
    m_carregado = colunas();
}

void tPosicaoCamposGrid::Salvar()
{
    GravaColunasSalvas(BancoCentral(), m_dono, m_id, colunas());
    m_carregado = colunas();
}

void tPosicaoCamposGrid::salvaSeMudou()
{
    // An empty note means that nothing was loaded yet; saving then would replace the stored layout
    // with the grid's initial one.
    if (!m_carregado.isEmpty() && m_carregado != colunas())
        Salvar();
}

void tPosicaoCamposGrid::escolheCampos()
{
    if (!TFormConsultaDispFields(m_grade).exibe())
        return;
    const StatusEmCurso status("Aguarde...");
    Salvar();
}

QList<ColunaSalva> tPosicaoCamposGrid::colunas() const
{
    QList<ColunaSalva> visiveis;
    for (const int coluna : m_grade->colunasVisiveis()) {
        // A column whose format has width 0 is saved as 0 whatever it measures on screen, so
        // stretching it does not count as a change.
        const bool elastica = m_grade->formatos()[coluna].largura == 0;
        visiveis.append({m_grade->nomeDaColuna(coluna), elastica ? 0 : m_grade->larguraPropria(coluna)});
    }
    return visiveis;
}

TFormConsultaDispFields::TFormConsultaDispFields(GradeBase* grade)
    : TFormPadrao("Seleção de Campos", "A barra de espaço marca e desmarca.")
    , m_grade(grade)
{
    for (int lugar = 0; lugar < grade->horizontalHeader()->count(); ++lugar) {
        // The rows follow the order on screen, while each keeps its logical index: with column 3
        // dragged to the front, row 0 holds 3. `salva` thus returns the columns in the order
        // shown.
        const int coluna = grade->horizontalHeader()->logicalIndex(lugar);
        auto* item = new QListWidgetItem(grade->formatos()[coluna].titulo, lstCampos);
        item->setData(Qt::UserRole, coluna);
        item->setCheckState(grade->isColumnHidden(coluna) ? Qt::Unchecked : Qt::Checked);
    }
    lstCampos->ensurePolished(); // The rows get their height now, and would get it without the style sheet.
    lstCampos->setCurrentRow(0);
    monta({lstCampos});
    botaoPrincipal("btnF7", "Salvar", [this] { salva(); });
    botaoFechar("btnCancelar", "Cancelar");
    SetTamanho(400, 540);
}

void TFormConsultaDispFields::salva()
{
    QList<int> marcadas;
    for (int linha = 0; linha < lstCampos->count(); ++linha) {
        if (lstCampos->item(linha)->checkState() == Qt::Checked)
            marcadas << lstCampos->item(linha)->data(Qt::UserRole).toInt();
    }
    if (marcadas.isEmpty())
        AbortaComMsg("Selecione ao menos um campo.");
    m_grade->SetColunasVisiveis(marcadas);
    conclui();
}
