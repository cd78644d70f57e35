/*
 * Sets up the master table of a DANFCE and its ten detail tables, each described by one string of
 * field names parted by spaces. The constructor first builds the tables, giving them their fields,
 * and then its body attaches the details to `Dados`. Each table, master or detail, has an nNF
 * field, which names the note that a row belongs to. No rows are written here; code that fills the
 * tables finds the columns by these names.
 */
#include "nfce/document/danfce/TabelasDanfce.h"

namespace {

// The literals join into one string, so each piece but the last has to end with a space: without
// the one after tpEmis, the list would hold a single field tpEmisEmitNome. The six Vol fields from
// VolQuantidade to VolPesoLiquido also exist in `vol`, so a change to one of them concerns both
// tables.
const char* const camposDaNota =
    "CodBarra CodBarraDadosNFe NatOper Serie DtEmissao DtEmissaoFormatoOriginal DtSaida nNF nTpNF tpEmis "
    "EmitNome EmitCNPJ EmitIE EmitIEST EmitLogradouro EmitEnd EmitNumero EmitBairro EmitMun EmitUF EmitCep "
    "EmitIM EmitFone EmitPais EmitFantasia LogotipoEmitente DestNome DestCNPJ DestIE DestLogradouro DestEnd "
    "DestNumero DestBairro DestMun DestUF DestCep DestFoneFax DestPaisCod DestPais DestEmail BaseCalcIcms "
    "ValorIcms BaseCalcIcmsSubs ValorIcmsSubs ValorTotProd ValorFrete ValorSeguro Desconto OutrasDesp "
    "ValorIPI ValorTotNota BaseCalcISSQN ValorTotServ ValorTotISSQN ValorTotCOFINS ValorTotPIS ValorTotTrib "
    "ValorTotOutro ValorAcrescimo ValorTotOutroServico TraModFrete TraCNPJ TraNome TraIE TraEnd TraMun TraUF "
    "TraDescMod VeiCodigoANTT VeiPlaca VeiUF VolQuantidade VolEspecie VolMarca VolNumeracao VolPesoBruto "
    "VolPesoLiquido ContinuaObsContribuinte ObsContribuinte nProt nProtEpec dhRecbto FraseHomologacao "
    "FraseContingencia DestComplemento EmitComplemento XCampo XTexto EntCNPJ EntEnd EntNumero EntComplemento "
    "EntBairro EntMun EntUF JustContingencia dhContingencia hSaida indPag tpImp QuantidadeItensNota tpAmb "
    "digestValue mod ExibirDetalhamentoNFCe URLQRCode URLChave IdentificacaoVia TextoLivre TarjaCancelada "
    "QRCodeLateral ModeloQrCode";

// The same rule on spaces between the pieces holds here.
const char* const camposDoItem =
    "nNF QtdeItem Item ItemCodigo ItemEAN ItemNCM ItemDescricao ItemCST ItemORIG ItemCFOP ItemUnidade "
    "ItemQuantidade ItemVUnit ItemVTotal ItemBCalcIcms ItemVIcms ItemAliqIcms ItemObs ItemVPIS ItemBCalcPIS "
    "ItemAliqPIS ItemCSTPIS ItemQBCProdPIS ItemVAliqProdPIS ItemVCOFINS ItemBCalcCOFINS ItemAliqCOFINS "
    "ItemCSTCOFINS ItemQBCProdCOFINS ItemVAliqProdCOFINS ItemBCalcIcmsST ItemAliqIcmsST ItemVIcmsST ItemVDesc "
    "ItemVTotTrib ItemVOutro";

} // namespace

// The entries in braces refer to fields by name, so a field renamed in the string must be renamed
// there too.
TabelasDanfce::TabelasDanfce()
    : Dados(
        "Dados", camposDaNota,
        {{"ObsContribuinte", 8000}, {"ContinuaObsContribuinte", 8000}, {"URLQRCode", 500, true}, {"TextoLivre", 10000}})
    , vol("vol", "nNF VolQuantidade VolEspecie VolMarca VolNumeracao VolPesoBruto VolPesoLiquido")
    , DadosNFeReferenciada("DadosNFeReferenciada", "nNF ChaveNFeRef")
    , DadosNF1AReferenciada("DadosNF1AReferenciada",
                            "nNF UFNF1ARef AnoMesNF1ARef ModeloNF1ARef SerieNF1ARef NumeroNF1ARef CNPJNF1ARef")
    , DadosNFProdutorRuralReferenciada("DadosNFProdutorRuralReferenciada",
                                       "nNF UFNFProdutorRef AnoMesNFProdutorRef ModeloNFProdutorRef "
                                       "SerieNFProdutorRef NumeroNFProdutorRef IENFProdutorRef CNPJNFProdutorRef")
    , DadosCupomFiscalReferenciado("DadosCupomFiscalReferenciado",
                                   "nNF NumeroECFCupomFiscalRef NumeroCOOCupomFiscalRef ModeloCupomFiscalRef")
    , DadosCTeReferenciado("DadosCTeReferenciado", "nNF ChaveCTeRef")
    , DadosItens("DadosItens", camposDoItem, {{"ItemObs", 500, true}})
    , DadosPagamentos("DadosPagamentos",
                      "nNF formaPagamento valorPago valorTroco valorRecebido cnpj bandeira cAut xPag")
    , DadosCobranca("DadosCobranca", "nNF NumDuplicata DtVencimento ValorDuplicata")
    , InfAdicObsFisco("InfAdicObsFisco", "nNF InfAdicObsFiscoTexto InfAdicObsFiscoCampo")
{
    // This runs in the body, when all the members have been built. A detail table added to the
    // struct must also be named in this loop, or it stays unattached to `Dados`.
    for (TDfeDataSet* detalhe : {&vol, &DadosNFeReferenciada, &DadosNF1AReferenciada, &DadosNFProdutorRuralReferenciada,
                                 &DadosCupomFiscalReferenciado, &DadosCTeReferenciado, &DadosItens, &DadosPagamentos,
                                 &DadosCobranca, &InfAdicObsFisco})
        Dados.anexa(*detalhe);
}
