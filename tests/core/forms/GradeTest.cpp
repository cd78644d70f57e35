/*
 * Checks how the columns of a grid get their width: a column of figures grows until the figures in
 * view can be read in full, while a column of names keeps its width and may cut them. Two widths
 * are compared throughout: columnWidth is what the screen shows now, and larguraPropria is the
 * column's own width, which growth must leave unchanged.
 */
#include "core/forms/Grade.h"

#include "core/forms/SelecaoEmNegrito.h"
#include "support/Tela.h"
#include "support/Teste.h"

#include <QHeaderView>
#include <QScrollBar>
#include <QTest>

namespace {

struct Movimento {
    QString nome;
    Currency saldo;
};

class Grade : public Teste {
protected:
    Grade()
    {
        grade.DefineColunas({{"Produto", &Movimento::nome, 8}, {"Saldo", &Movimento::saldo, 5, 3}, {"Obs.", nada}});
        grade.resize(500, 300);
    }

    /// Whether the text is read in full, also in bold, between the margins that a cell keeps.
    bool cabe(const QString& texto)
    {
        QFont negrito = grade.font();
        negrito.setBold(true);
        return grade.columnWidth(1) >= QFontMetrics(negrito).horizontalAdvance(texto) + 16;
    }

    static QString nada(const Movimento&) { return {}; }

    tGrade<Movimento> grade;
};

TEST_F(Grade, AFigureIsReadInFullWhereverItStandsAndANameMayBeCut)
{
    // With 200 rows the last one starts off the screen, while row 3 is in view from the beginning.
    // That separates the figure that must fit at once from the one that may wait.
    std::vector<Movimento> linhas(200, {"CIMENTO CP II 50KG VOTORAN", 1});
    linhas[3].saldo = -3800.565_rs;
    linhas.back().saldo = -1234567.125_rs;
    grade.setItemDelegate(new SelecaoEmNegrito(&grade));
    grade.DefineLinhas(linhas);
    const int doNome = grade.columnWidth(0), doSaldo = grade.larguraPropria(1);
    tela::mostra(grade);
    EXPECT_TRUE(cabe("-3.800,565"));
    EXPECT_FALSE(cabe("-1.234.567,125")) << "it is not on the screen yet";

    tela::tecla(Qt::CTRL | Qt::Key_End);
    tela::espera([&] { return cabe("-1.234.567,125"); });
    const int larga = grade.columnWidth(1);
    grade.Primeiro();
    // Lets pending events run, so that a late change of width would be seen by the checks below.
    QTest::qWait(0);
    EXPECT_EQ(grade.columnWidth(1), larga) << "nothing moves on the way back";
    EXPECT_EQ(grade.columnWidth(0), doNome);
    EXPECT_EQ(grade.larguraPropria(1), doSaldo) << "this is what is saved";
    EXPECT_EQ(grade.horizontalScrollBar()->maximum(), 0) << "the last column gave the room";
}

TEST_F(Grade, AColumnThatTheOperatorNarrowedStaysSoAndOneThatHeWidenedStillGrows)
{
    grade.DefineLinhas(std::vector<Movimento>(3, {"AREIA", 1}));
    tela::mostra(grade);
    const auto arrasta = [this](int quanto) {
        QWidget* titulos = grade.horizontalHeader()->viewport();
        // The last pixel of column 1, where its right border can be dragged. The points are mapped
        // to the window because the mouse events are sent to the window and not to the header.
        const int borda = grade.columnViewportPosition(2) - 1, y = titulos->height() / 2;
        const auto ponto = [&](int x) { return titulos->mapTo(grade.window(), QPoint(x, y)); };
        QWindow* janela = grade.window()->windowHandle();
        QTest::mousePress(janela, Qt::LeftButton, {}, ponto(borda));
        QTest::mouseMove(janela, ponto(borda + quanto));
        QTest::mouseRelease(janela, Qt::LeftButton, {}, ponto(borda + quanto));
    };
    const int definida = grade.columnWidth(1);
    arrasta(-10);
    const int arrastada = grade.columnWidth(1);
    EXPECT_LT(arrastada, definida);
    EXPECT_EQ(grade.larguraPropria(1), arrastada);
    // 1.234.567,125 needs more room than the narrowed column has, yet the operator's width stands.
    grade.SubstituiLinha(0, {"AREIA", 1234567.125_rs});
    QTest::qWait(0);
    EXPECT_EQ(grade.columnWidth(1), arrastada);

    arrasta(60);
    EXPECT_GT(grade.columnWidth(1), definida);
    // Longer than even the widened column can show, so the screen width must pass the width that
    // the operator set.
    grade.SubstituiLinha(0, {"AREIA", -123456789012.125_rs});
    tela::espera([&] { return grade.columnWidth(1) > grade.larguraPropria(1); });
}

} // namespace
