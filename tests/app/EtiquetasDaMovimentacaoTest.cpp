/*
 * Enters an internal stock movement through its form, prints it with F7 in the layout chosen for
 * its type, and checks the labels offered afterwards.
 */
#include "core/Configuracao.h"
#include "labels/forms/FormEtiq_Avulso.h"
#include "labels/forms/RegistroDeTelas.h"
#include "labels/support/TesteDeEtiquetas.h"
#include "movements/forms/interna/FormEstMovInterna.h"
#include "movements/support/TesteComMovInterna.h"
#include "support/Tela.h"

namespace {

using EtiquetasDaMovimentacao = TesteComMovInterna;

TEST_F(EtiquetasDaMovimentacao, ItPrintsInItsTypesLayoutAndOffersALabelForEachUnit)
{
    RegistraTelasDeEtiquetas();
    CarregaLayoutsDeExemplo(banco);
    GravaConfig("EstEmbalagemPorItem", "TRUE");
    const int tipo = criaTipo({{"movto", "E"}, {"relat", LayoutDeExemplo::movimentacao}, {"etiqitens", "S"}});
    TFormEstMovInterna form;
    tela::mostra(form);
    tela::digita(QString("1\n%1\n%2\n2\n\n\n").arg(tipo).arg(caixaDeGuarana));
    // Registered before F7, because the label form opens while that key is being handled.
    tela::aoAbrir<TFormEtiq_Avulso>([](auto&) {
        // Two cases were entered and 24 labels are offered, so the count is in units, twelve to a
        // case.
        EXPECT_THAT(tela::linhas("grid"), testing::ElementsAre(Contem("8|GUARANA PRIMAVERA LATA 350ML|24")));
        tela::tecla(Qt::Key_Escape);
    });
    tela::tecla(Qt::Key_F7);
    EXPECT_THAT(impressos.texto(),
                testing::AllOf(Contem("GUARANA"), Contem("43,20"), testing::Not(Contem("IDENTIFICAÇÃO"))));
}

} // namespace
