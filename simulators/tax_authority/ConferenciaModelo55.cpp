/*
 * Judges the content of a model 55 NF-e and refuses it at the first rule that fails.
 * ConfereNotaModelo55 leads the note from the signature to the payment; each step reads the XML
 * and calls Exige, which throws a Rejeicao. The steps share no state, so their order only decides
 * which cStat answers a note that breaks several rules. Taxes worked out from a rate may be a cent
 * off, while the differences and sums of declared amounts made here must match exactly.
 */
#include "simulators/tax_authority/Conferencia.h"

#include "platform/Relogio.h"

namespace {

// Thirty days in seconds, 2,592,000; a note issued exactly that long ago still passes.
constexpr int atrasoDeEmissao = 30 * 24 * 3600;

void confereIdentificacao(NoXml infNFe)
{
    const NoXml ide = infNFe.filho("ide");
    Exige(ide.valor("mod") == "55", 450, "Modelo da NF-e diferente de 55");
    Exige(IdadeDe(ide.valor("dhEmi")) <= atrasoDeEmissao, 228, "Data de Emissão muito atrasada");
    const NoXml dest = infNFe.filho("dest");
    Exige(dest.valor("indIEDest") != "2" || !dest.filho("IE"), 791,
          "NF-e com indicação de destinatário isento de IE, com a informação da IE do destinatário");
    QSet<QString> chaves;
    for (const NoXml referida : ide.buscaTodos("refNFe")) {
        // The digit is checked before the repetition, so a key with a wrong digit listed twice
        // answers 547, not 680.
        Exige(DigitoDaChaveConfere(referida.texto()), 547,
              "Dígito Verificador da Chave de Acesso Referenciada inválido");
        Exige(!chaves.contains(referida.texto()), 680, "Duplicidade de NF-e referenciada");
        chaves << referida.texto();
    }
}

void confereDestinatario(NoXml infNFe)
{
    static const QStringList semIsentos{"AM", "BA", "CE", "GO", "MG", "MS", "MT", "PA", "PE", "RN", "SE", "SP"};
    const NoXml dest = infNFe.filho("dest");
    const QString indicador = dest.valor("indIEDest");
    Exige(indicador != "9" || infNFe.filho("ide").valor("indFinal") == "1", 696,
          "Operação com não contribuinte deve indicar operação com consumidor final");
    // The list binds indicator 2 alone: a recipient in SP with indicator 1 passes.
    Exige(indicador != "2" || !semIsentos.contains(dest.filho("enderDest").valor("UF")), 805,
          "A SEFAZ do destinatário não permite Contribuinte Isento de Inscrição Estadual");
}

/// What depends on where an exit goes, and to whom.
void confereSaida(NoXml infNFe)
{
    const NoXml ide = infNFe.filho("ide");
    // An exit with finNFe 4 skips these rules too; conferePagamento has its own rule for it.
    if (ide.valor("tpNF") != "1" || ide.valor("finNFe") == "4")
        return;
    const bool naoContribuinte = infNFe.filho("dest").valor("indIEDest") == "9";
    const bool interestadual = ide.valor("idDest") == "2";
    for (const NoXml det : infNFe.filhos("det")) {
        const NoXml icms = det.busca("ICMS");
        // The second digit decides: 5949 counts as a remittance, 5102 does not. It lifts the CSOSN
        // rule only, not the limit of 4 per cent.
        const bool remessa = det.filho("prod").valor("CFOP")[1] == u'9';
        Exige(!naoContribuinte || remessa
                  || !QStringList{"101", "201", "202", "203", "900"}.contains(icms.valor("CSOSN")),
              600, "CSOSN incompatível na operação com Não Contribuinte");
        // A rate of 4.00 passes and 7.00 does not; a missing pICMS counts as 0 and passes.
        Exige(
            !interestadual || !QStringList{"1", "2", "3", "8"}.contains(icms.valor("orig"))
                || Quantia(icms, "pICMS") <= 4,
            663,
            "Alíquota do ICMS com valor superior a 4 por cento na operação de saída interestadual com produtos importados");
    }
    Exige(!interestadual || !infNFe.busca("veicTransp"), 868,
          "Grupos Veiculo Transporte e Reboque não devem ser informados");
}

void confereDiferimento(NoXml icms)
{
    // The presence of vICMSOp marks the deferral here; the CST itself is not read.
    if (!icms.busca("vICMSOp"))
        return;
    const Currency daOperacao = Quantia(icms, "vICMSOp");
    // With vICMSOp 180.00 and pDif 50, vICMSDif must be 90.00, give or take the cent, and vICMS
    // then exactly 90.00.
    Exige(AUmCentavo(Quantia(icms, "vICMSDif"), daOperacao * Quantia(icms, "pDif") / 100), 352,
          "Valor do ICMS Diferido no CST=51 difere do produto Valor ICMS Operação e percentual diferimento");
    Exige(Quantia(icms, "vICMS") == daOperacao - Quantia(icms, "vICMSDif"), 353,
          "Valor do ICMS no CST=51 não corresponde a diferença do ICMS operação e ICMS diferido");
}

/// IPI, PIS and COFINS: a percentage of a base, or an amount for each unit.
void confereTributo(NoXml det, const QByteArray& nome, const char* quantidade, const char* porUnidade)
{
    // The field names are built from the tax's name, so PIS is read from pPIS and vPIS.
    const NoXml grupo = det.filho("imposto").filho(nome);
    // The presence of the quantity element picks the formula, whatever its amount. By rate, vBC
    // 200.00 at pPIS 1.65 gives 3.30; by unit, qBCProd 10 at vAliqProd 0.50 gives 5.00. A group
    // with none of these fields calculates 0.
    const Currency calculado = grupo.busca(quantidade) ? Quantia(grupo, quantidade) * Quantia(grupo, porUnidade)
                                                       : Quantia(grupo, "vBC") * Quantia(grupo, "p" + nome) / 100;
    Exige(AUmCentavo(Quantia(grupo, "v" + nome), calculado), 528,
          "Valor do " + nome + " difere do produto BC e Alíquota");
}

/// Immune, suspended and exempt IPI each have their hundred of framing codes.
void confereEnquadramento(NoXml ipi)
{
    static const QHash<QString, int> centenas{{"04", 0}, {"54", 0}, {"05", 1}, {"55", 1}, {"02", 3}, {"52", 3}};
    const auto centena = centenas.constFind(ipi.valor("CST"));
    // The end is tested first, since it cannot be dereferenced; a CST outside the table passes
    // with any code. Integer division gives the hundred: for CST 05, cEnq 101 gives 1 and passes,
    // 301 gives 3 and is refused.
    Exige(centena == centenas.cend() || *centena == ipi.valor("cEnq").toInt() / 100, 388,
          "Código de Situação Tributária do IPI incompatível com o Código de Enquadramento Legal do IPI");
}

void conferePartilha(NoXml partilha)
{
    Exige(AUmCentavo(Quantia(partilha, "vFCPUFDest"),
                     Quantia(partilha, "vBCFCPUFDest") * Quantia(partilha, "pFCPUFDest") / 100),
          793, "Valor do ICMS relativo ao Fundo de Combate à Pobreza na UF de destino difere do calculado");
    // The destination is due the gap between the two rates: 1000.00 at 18 less 12 gives 60.00,
    // which pICMSInterPart 100 leaves whole.
    const Currency diferenca =
        Quantia(partilha, "vBCUFDest") * (Quantia(partilha, "pICMSUFDest") - Quantia(partilha, "pICMSInter")) / 100;
    Exige(AUmCentavo(Quantia(partilha, "vICMSUFDest"), diferenca * Quantia(partilha, "pICMSInterPart") / 100), 815,
          "Valor do ICMS Interestadual para UF de Destino difere do calculado");
}

void confereItem(NoXml det, bool simples)
{
    ConfereValoresDoItem(det, simples);
    confereDiferimento(det.busca("ICMS"));
    confereEnquadramento(det.busca("IPI"));
    confereTributo(det, "IPI", "qUnid", "vUnid");
    confereTributo(det, "PIS", "qBCProd", "vAliqProd");
    confereTributo(det, "COFINS", "qBCProd", "vAliqProd");
    if (!simples)
        conferePartilha(det.busca("ICMSUFDest"));
}

void confereTotais(NoXml infNFe)
{
    // Ties the totals to the items, so that the sum below can work from the totals alone. A total
    // bears the name of the item's field, except that of vICMSST, which is vST.
    ConfereSomas(infNFe,
                 {{"ICMS", "vBC", 531},
                  {"ICMS", "vICMS", 532},
                  {"ICMS", "vICMSDeson", 795},
                  {"ICMS", "vFCP", 861},
                  {"ICMS", "vBCST", 533},
                  {"ICMS", "vICMSST", 534, "vST"},
                  {"ICMS", "vFCPST", 862},
                  {"ICMS", "vFCPSTRet", 859},
                  {"ICMSUFDest", "vFCPUFDest", 798},
                  {"ICMSUFDest", "vICMSUFDest", 799},
                  {"ICMSUFDest", "vICMSUFRemet", 800},
                  {"prod", "vProd", 564},
                  {"prod", "vFrete", 535},
                  {"prod", "vSeg", 536},
                  {"prod", "vDesc", 537},
                  {"prod", "vOutro", 604},
                  {"II", "vII", 601},
                  {"IPI", "vIPI", 538},
                  {"impostoDevol", "vIPIDevol", 863},
                  {"PIS", "vPIS", 602},
                  {"COFINS", "vCOFINS", 603},
                  {"imposto", "vTotTrib", 685}});
    const NoXml total = infNFe.filho("total");
    // Products 100.00, freight 10.00 and discount 5.00 make 105.00. With vICMSDeson 12.00, the
    // note may declare 105.00 or 93.00.
    Currency calculado = -Quantia(total, "vDesc");
    for (const char* parcela : {"vProd", "vST", "vFCPST", "vFrete", "vSeg", "vOutro", "vII", "vIPI", "vIPIDevol"})
        calculado += Quantia(total, parcela);
    const Currency declarado = Quantia(total, "vNF");
    Exige(declarado == calculado || declarado == calculado - Quantia(total, "vICMSDeson"), 610,
          "Total da NF difere do somatório dos Valores compõe o valor Total da NF");
}

void confereCobranca(NoXml cobr)
{
    // Without amounts and instalments every check here compares zeros or is skipped, so a note
    // with no invoice passes.
    const Currency liquido = Quantia(cobr, "vLiq");
    Exige(liquido == Quantia(cobr, "vOrig") - Quantia(cobr, "vDesc"), 902,
          "Valor Liquido da Fatura difere do Valor Original menos o Valor do Desconto");
    int numero = 0;
    Currency soma;
    QString anterior;
    for (const NoXml parcela : cobr.filhos("dup")) {
        const QString vencimento = parcela.valor("dVenc");
        // Instalments must come in order and without gaps: 001, 002, 003.
        Exige(parcela.valor("nDup") == QString::number(++numero).rightJustified(3, u'0'), 852,
              "Número da parcela inválido ou não informado");
        // ISO dates sort as text in the order of the calendar. An empty date sorts before today
        // and is refused; today itself passes.
        Exige(vencimento >= Hoje().toString(Qt::ISODate), 898,
              "Data de vencimento da parcela não informada ou menor que Data de Autorização");
        // The exchange stores this date for the next round and hands back the previous one, empty
        // at first. Equal dates pass.
        Exige(vencimento >= std::exchange(anterior, vencimento), 850,
              "Data de vencimento da parcela não informada ou menor que a Data de vencimento da parcela anterior");
        soma += Quantia(parcela, "vDup");
    }
    Exige(numero == 0 || soma == liquido, 851, "Soma do valor das parcelas difere do Valor Líquido da Fatura");
}

void conferePagamento(NoXml infNFe)
{
    const NoXml pag = infNFe.filho("pag");
    Currency pago;
    for (const NoXml meio : pag.filhos("detPag"))
        pago += Quantia(meio, "vPag");
    // This case returns before the finNFe rule, so a note with finNFe 4 passes only with tPag 90
    // and nothing paid.
    if (pag.valor("tPag") == "90")
        return Exige(pago == 0, 904, "Informado indevidamente campo valor de pagamento");
    Exige(infNFe.valor("finNFe") != "4", 871,
          "O campo Meio de Pagamento deve ser preenchido com a opção Sem Pagamento");
    // Paying more than the total is accepted.
    Exige(pago >= Quantia(infNFe.filho("total"), "vNF"), 865, "Total dos pagamentos menor que o total da nota");
}

} // namespace

void ConfereNotaModelo55(NoXml nfe, const Cadastro& cadastro)
{
    const NoXml infNFe = nfe.filho("infNFe");
    ConfereDocumento(infNFe, cadastro);
    confereIdentificacao(infNFe);
    confereDestinatario(infNFe);
    confereSaida(infNFe);
    for (const NoXml det : infNFe.filhos("det"))
        confereItem(det, infNFe.filho("emit").valor("CRT") == "1");
    confereTotais(infNFe);
    confereCobranca(infNFe.filho("cobr"));
    conferePagamento(infNFe);
}
