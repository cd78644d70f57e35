/*
 * Tells whether a key is one of a fixed list of switches, whatever its case and the blanks around
 * it. The `config` command asks this before it turns a typed value into TRUE or FALSE.
 */
#include "admin/Interruptores.h"

#include <QStringList>

namespace {

// One string, cut at each single space. Every line but the last must end with a space inside its
// quotes, or its last name would join the first of the next line and neither would be found. A
// double space would add an empty name, and then an empty key would count as a switch. The case of
// the names is free, but underscores count: "DavAtiv" does not match "Dav_Ativ".
constexpr auto interruptores =
    "AFVAtivo AtAlterPed AtAlterPedFunario AtAlterPedNFeVinculada AtAlterPrecoVnd AtAtivarValorMinBOCC "
    "AtAtivarValorMinCH AtAtivarValorMinCR AtAtivarValorMinCT AtFechamentoEmLote AtFreteNoPedido "
    "AtImpedirVndEstNeg AtImpressaoConfiguradaConsig AtImpressaoConfiguradaPedido ATIVABANCOPREF "
    "AtivaPesqRapidaConsModular AtivaSeTempoTamanho AtNoDescImpressao AtOdernarItensOrcamento AtPedDep "
    "AtPedInfoRep AtPedirEstoqueDeBaixa AtPedItemDuplicadoGrid AtPermiteItemCustoMaiorVenda AtTabPreco "
    "AtTravarSemRomaneio AtVolInativoPed At_AlterVendPed At_AlterVendPedFechadoSUP At_VincularVeiculoTransp "
    "BarRestCompCozinha BarRestLancamentoSimplificado BarRestPerguntaSeTemAcres BloqRecComParcAntAberta "
    "BloqueiaAlteFatProd CARNECREDIARIO CliLimiteObrigatorio CompraCustoPorFilial CompraDeduzCreditoPrecific "
    "CompraFormarPrecoVendaComImpostos CompraOpAtuCusto Compra_AtualizarNCM Compra_InativarAplicVnd "
    "Compra_PrecificArredondamento Compra_PrecificLancto ControleDepFechado DavAtiv Dav_AlterarEmitido "
    "Dav_AtuEstDep Dav_ComandaAuto Dav_EmbalagemProdAcab Dav_Entrega Dav_ImpressaoDePromocaoBobina "
    "Dav_IndicadorDescAcresItem Dav_NaoVisualizarImpressao Dav_NotaAuxItem Dav_SupervisaoReplicar "
    "Dav_validarEndereco DEBUG DescComplProd DevSemCupom EcfAlteraData EcfBloqueioCliBloq EcfBloqueioCliVencido "
    "EcfControleGav EcfEmissaoIncondicionalCredito EcfEmitirCarne EcfEmitirDuplicata EcfInformarNumInterno EcfOFF "
    "ECFPRECODIFERENCIADO EcfSolicitarSupDescAcresRecebimento EcfUsoOffLine Ecf_AlterarVencto "
    "ECF_BloqCarteiraVndOffLine Ecf_ConcessaoDF ECF_DADOSCABECALHO Ecf_DadosCheque ECF_DADOSFECHTO "
    "Ecf_DadosFechtoIndic ECF_DESATIVARIMPRESSAOCUPOM Ecf_Entrega Ecf_ExportarAuto Ecf_HabilitarCadCli "
    "Ecf_ImpressaoEspecies Ecf_InformarAdm Ecf_NaoMostrarDebTotCupom Ecf_ObsFinalVnd "
    "ECF_PERGUNTARDESATIVARIMPRESSAO Ecf_PlanoVeAtivo Ecf_ProdAuto Ecf_SolicitarMotivoCancelamento ECF_SUPOP "
    "Ecf_SupOpEstInsuficiente Ecf_SupOpInformarQuant Ecf_SupOpVnd Ecf_SupRecebimentoCredito Ecf_SupTrocoCartao "
    "Ecf_TrocoCartao ECF_TROCOCREDITO Ecf_Vendor ecf_verao EstArtigo EstCodAux EstCodAuxAlertRepeat "
    "EstComissaoItem EstCtrlConsumoItem EstDescMaxItemSubgrupo ESTDESCRESUMIDO EstEmbalagemPorItem "
    "EstInfoFornecItem EstItensVendidosEmMovInterna EstLoteVencidoBloquear EstNoBalanca EstRendimentoBovino "
    "Est_ComissaoPorDesc EST_ESTOQUEALTERARCUSTOCADASTRO EST_ESTOQUEDEPOSITO Est_exibeEanConAux "
    "Est_exibeQuantConAux Est_exibeQuantConAuxTotFil Est_FatorMultiplo Est_GeraEanAuto Est_GradeCor Est_Indexador "
    "Est_InfoFabricItem Est_InfoLoc EST_LOTE Est_LoteNegativo Est_NoFatorMultiploVnd EST_QUANTLOC Est_SitVnd "
    "Est_TransfAgrupSldOrigem Est_TransfEstAb FiscalDesabVerificacaoSPED FtpSemTls GrBaixaAutomatizada "
    "GrBaixaAutoPergunta GrContaFixa GuardaNotasCompras GuardaNotasNFCe GuardaNotasNFe "
    "IncluiObsRecemIntrucoesBoleto MODATACADO NaoCalcQuantTipo01 NaoGeraNFeBonificacao NaoPermiteBoletoPedOutros "
    "NfeAlterarCodigo NfeCadOp NFLumarel OsVincularModeloCadastro PdvGerarBoleto PdvOcultarAcresReimprimirVenda "
    "PdvVisualizarBoleto PermitirSubstItemVnd PessoaSemCPF Prevnd_AltPreco Prevnd_ComandaAuto QuorNoEst "
    "QuorNoPessoas QuorNoUsuarios QuorNoVendores SELINK Servico TefHabDebParcelado";

} // namespace

// The list decides what `config` stores. A switch that is absent from it keeps the typed text, and
// so is not on, as only "TRUE" counts. A text key wrongly added to it could have its value
// replaced by "TRUE" or "FALSE".
bool EhInterruptor(const QString& chave)
{
    // Static, so the list is cut only at the first call. Both sides are in upper case, and
    // contains() compares whole names: "ecfusooffline" finds "EcfUsoOffLine", while "Ecf" alone
    // finds nothing.
    static const QStringList nomes = QString(interruptores).toUpper().split(u' ');
    return nomes.contains(chave.trimmed().toUpper());
}
