#include "app/support/TesteComPrograma.h"
#include "platform/Arquivos.h"

#include <QAbstractTextDocumentLayout>
#include <QPdfWriter>
#include <QTextDocument>

TEST(Manual, EachSheetOfTheCashierFitsOneSideOfA4)
{
    for (const char* folha : {"folha-venda.md", "folha-dia.md"}) {
        QTemporaryFile arquivo;
        ASSERT_TRUE(arquivo.open());
        QPdfWriter papel(&arquivo);
        papel.setPageSize(QPageSize(QPageSize::A4));
        QTextDocument documento;
        documento.documentLayout()->setPaintDevice(&papel);
        documento.setDefaultFont(QFont("Sans", 10));
        documento.setMarkdown(QString::fromUtf8(LeArquivo(DoManual(QString("manual/") + folha))));
        documento.setPageSize(QSizeF(papel.width(), papel.height()));
        EXPECT_EQ(documento.pageCount(), 1) << folha;
    }
}

class ComandosDosRamos : public TesteComLoja {};

TEST_F(ComandosDosRamos, EachRunsInAShopAsItStandsThere)
{
    const QStringList blocos = QString::fromUtf8(LeArquivo(DoManual("manual/ramos.md"))).split("```sql\n").mid(1);
    ASSERT_GT(blocos.size(), 10);
    for (const QString& bloco : blocos)
        EXPECT_NO_THROW(banco.executaRoteiro(bloco.section("```", 0, 0))) << bloco.section("```", 0, 0).toStdString();
    EXPECT_THAT(linhas("SELECT codparte, perc_rendimento FROM est_rendimento_abate ORDER BY 1"),
                testing::ElementsAre("301|30", "302|70"));
}
