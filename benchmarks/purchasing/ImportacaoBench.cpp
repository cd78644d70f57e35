/*
 * Times the import of a supplier's XML into the receipt form, with 99 and 990 items in a store of
 * 200000 products. importaCom writes the file first and then repeats the import five times on one
 * form, so the clock covers only the way through the screens.
 */
#include "purchasing/support/TesteDeXml.h"
#include "support/Medicao.h"

namespace {

class ImportacaoEmLojaGrande : public TesteDeXml {
protected:
    ImportacaoEmLojaGrande()
        : TesteDeXml(200'000)
    {
        banco.ExecutaSQL("VACUUM ANALYZE");
    }

    /// From asking for the import to the filled receipt, through the screens.
    double importaCom(int quantos)
    {
        NotaDeFornecedor nota{.itens = {}, .emitente = "33444555000181"};
        // One product code in 97 is taken, which spreads the items over the catalogue and still
        // leaves about 2000 codes, enough for 990.
        for (const QString& ean :
             linhas({"SELECT ean FROM estcod WHERE codigo % 97 = 0 ORDER BY ean LIMIT $1", {quantos}}))
            nota.itens.push_back({.cProd = ean, .cEan = ean, .cest = "1709600"});
        const QString arquivo = nota.grava(pasta + "nota.xml");

        TFormCompraRecebimento form;
        tela::mostra(form);
        const Tempos tempos(5, [&](int) {
            // From the second run on the form already holds items, so the answer to its question
            // is prepared beforehand.
            if (!form.recebimento().itens.empty())
                operador.responde("Itens já lançados nesta tela", true);
            naImportacao([&] {
                carrega(arquivo);
                tela::tecla(Qt::Key_F7);
            });
        });
        // Five imports must leave the items of one, not add up.
        EXPECT_EQ(std::ssize(form.recebimento().itens), quantos);
        return tempos.mediana();
    }
};

TEST_F(ImportacaoEmLojaGrande, Importing)
{
    const double pequena = importaCom(99);
    const double grande = importaCom(990);
    FiguraAte("purchase_xml_import_990", grande, "ms", 2'000);
    FiguraAte("purchase_xml_import_990_over_99", grande / pequena, "x", 12);
}

} // namespace
