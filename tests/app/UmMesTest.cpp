/*
 * Takes one shop through a single story, run once for each tax regime, in which later steps build
 * on what earlier ones left behind. The number pairs given to vaiPara only rise, from 2, 9 to 31,
 * 15, and the concilia calls come last, after all the movements.
 */
#include "app/mes/UmMes.h"

// The suffix must differ for each parameter, so a third regime needs its own branch here.
INSTANTIATE_TEST_SUITE_P(Loja, UmMes, testing::Values(Regime::Normal, Regime::Simples), [](const auto& caso) {
    return caso.param == Regime::Simples ? "NoSimples" : "NoRegimeNormal";
});

TEST_P(UmMes, ANewShopBuysMakesSellsAndSettlesAndEveryRecordAgrees)
{
    // A fatal failure inside a helper only leaves that helper; the macro makes it end the test
    // too.
    ASSERT_NO_FATAL_FAILURE(montaALoja());

    ASSERT_NO_FATAL_FAILURE(vaiPara(escritorio, 2, 9));
    cadastraPessoas();
    cadastraMercadorias();
    recebeOXmlDoArmazem();
    digitaANotaDaDistribuidora();
    produzBolos();
    daPrecos();
    imprimeEtiquetas();
    admin({"publish"});

    ASSERT_NO_FATAL_FAILURE(vaiPara(caixaDeNFCe, 9, 9));
    diaNoCaixaDeNFCe();
    ASSERT_NO_FATAL_FAILURE(vaiPara(caixaComEcf, 9, 14));
    diaNoCaixaComEcf();

    ASSERT_NO_FATAL_FAILURE(vaiPara(escritorio, 10, 9));
    pedidoFaturadoEFechado();
    ASSERT_NO_FATAL_FAILURE(vaiPara(escritorio, 11, 9));
    pedidoFaturadoEDesfeito();

    ASSERT_NO_FATAL_FAILURE(vaiPara(caixaComEcf, 16, 9));
    outroDiaNoCaixaComEcf();

    ASSERT_NO_FATAL_FAILURE(vaiPara(escritorio, 17, 9));
    entraOSupervisor();
    precifica("OVOS", {{"edtCusto", "8,20"}});
    emprestaEPegaDeVolta(Pessoa::maria, "3");
    transferePerdeEConta();
    devolveADistribuidora();

    ASSERT_NO_FATAL_FAILURE(vaiPara(escritorio, 31, 15));
    quitaAsContas();
    geraOsArquivosFiscais();
    guardaOsArquivos();

    conciliaEstoque();
    conciliaExtratos();
    conciliaIcms();
    conciliaItens();
    conciliaSintegra();
    conciliaSped();
    conciliaPerguntas();
}
