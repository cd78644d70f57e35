/*
 * Reads NFC-e XML and fills the data sets from which the DANFE is printed. CarregarNotas empties
 * the tables, parses the XML and handles the notes one by one, optionally validating each before
 * loading it. For a note, one map is built up by several steps, some of which read fields set by
 * earlier ones, and is then stored as the main row. Items, references, payments, instalments and
 * remarks follow as rows of their own, tied to the note by its padded number.
 */
#include "nfce/document/danfce/TDfeNFCeDanfceDados.h"

#include "nfce/document/ChaveAcesso.h"
#include "nfce/document/Codigos.h"
#include "nfce/document/Datas.h"
#include "nfce/document/Excecoes.h"
#include "nfce/document/IDfeUtilitarios.h"
#include "nfce/document/Listas.h"
#include "nfce/document/Parametros.h"
#include "nfce/document/QrCode.h"
#include "nfce/document/danfce/Textos.h"
#include "platform/Formatos.h"

namespace {

using Linha = TDfeDataSet::Linha;

/// Fills fields from the tags of a group, given as "Field=tag Field=tag"; a tag alone fills the field of its name.
void copia(Linha& linha, NoXml grupo, std::string_view pares, const auto& formata)
{
    // In "EmitNome=xNome" the value of tag xNome goes to field EmitNome. In "mod" there is no
    // equals sign, so the whole word serves as both. The assignment replaces what the field held
    // before.
    ParaCadaNome(pares, [&](std::string_view par) {
        const size_t igual = par.find('=');
        const std::string tag(igual == par.npos ? par : par.substr(igual + 1));
        linha[QString::fromStdString(std::string(par.substr(0, igual)))] = formata(grupo.valor(tag.c_str()));
    });
}

void copiaTextos(Linha& linha, NoXml grupo, std::string_view pares)
{
    copia(linha, grupo, pares, std::identity());
}

void copiaValores(Linha& linha, NoXml grupo, std::string_view pares)
{
    copia(linha, grupo, pares, [](const QString& valor) { return FormatarValor(valor); });
}

Linha comTextos(Linha linha, NoXml grupo, std::string_view pares)
{
    copiaTextos(linha, grupo, pares);
    return linha;
}

/// Reads "1.234,50" and "1234.50" alike; empty is zero.
Currency leValor(const QString& texto)
{
    // Empty text skips the conversion and counts as zero; text that cannot be converted stops the
    // loading with an exception.
    const auto valor = texto.isEmpty() ? Currency() : Currency::deTexto(ValorDecimalComPonto(texto));
    if (!valor)
        throw Erro(QString("\"%1\" não é um valor válido.").arg(texto));
    return *valor;
}

// A missing parameter stays empty instead of becoming zero, so that the caller can tell the two
// apart and choose a fallback.
QString valorAvancado(const QString& avancados, const QString& nome)
{
    const QString texto = ParametroAvancado(avancados, nome);
    return texto.isEmpty() ? QString() : leValor(texto).texto(2);
}

// The signature and the supplementary data sit beside infNFe, not inside it, so they are looked up
// from the enclosing NFe. An infNFe without that parent stands in for itself.
NoXml nfeDe(NoXml infNFe)
{
    return infNFe.pai().nome() == "NFe" ? infNFe.pai() : infNFe;
}

// The protocol is a sibling of NFe within nfeProc. A note that is not wrapped in nfeProc yields an
// empty node.
NoXml protocoloDe(NoXml infNFe)
{
    const NoXml proc = nfeDe(infNFe).pai();
    return proc.nome() == "nfeProc" ? proc.filho("protNFe") : NoXml();
}

void carregaPessoas(Linha& nota, NoXml infNFe)
{
    copiaTextos(nota, infNFe.filho("emit"),
                "EmitNome=xNome EmitCNPJ=CNPJ EmitIE=IE EmitIEST=IEST EmitLogradouro=xLgr EmitNumero=nro "
                "EmitBairro=xBairro EmitMun=xMun EmitUF=UF EmitCep=CEP EmitIM=IM EmitFone=fone EmitPais=xPais "
                "EmitFantasia=xFant EmitComplemento=xCpl");
    // Built from the two fields just copied, so it has to come after them; the comma is added even
    // when both are empty.
    nota["EmitEnd"] = nota.value("EmitLogradouro") + ", " + nota.value("EmitNumero");

    copiaTextos(nota, infNFe.filho("dest"),
                "DestNome=xNome DestIE=IE DestLogradouro=xLgr DestNumero=nro DestBairro=xBairro DestMun=xMun DestUF=UF "
                "DestCep=CEP DestFoneFax=fone DestPaisCod=cPais DestPais=xPais DestEmail=email DestComplemento=xCpl");
    // Set apart from the tag list because the recipient's document is picked by DocumentoDaPessoa
    // rather than read from one fixed tag.
    nota["DestCNPJ"] = DocumentoDaPessoa(infNFe.filho("dest"));
    nota["DestEnd"] = nota.value("DestLogradouro") + ", " + nota.value("DestNumero");

    copiaTextos(nota, infNFe.filho("entrega"),
                "EntCNPJ=CNPJ EntEnd=xLgr EntNumero=nro EntComplemento=xCpl EntBairro=xBairro EntMun=xMun EntUF=UF");
}

void carregaTotais(Linha& nota, NoXml total)
{
    copiaValores(nota, total.filho("ICMSTot"),
                 "BaseCalcIcms=vBC ValorIcms=vICMS BaseCalcIcmsSubs=vBCST ValorIcmsSubs=vST ValorTotProd=vProd "
                 "ValorFrete=vFrete ValorSeguro=vSeg Desconto=vDesc OutrasDesp=vOutro ValorIPI=vIPI ValorTotNota=vNF "
                 "ValorTotCOFINS=vCOFINS ValorTotPIS=vPIS ValorTotTrib=vTotTrib ValorTotOutro=vOutro");
    copiaValores(nota, total.filho("ISSQNtot"),
                 "BaseCalcISSQN=vBC ValorTotServ=vServ ValorTotISSQN=vISS ValorTotOutroServico=vOutro");
    // Adds up fields already formatted for printing, which leValor can read back, so both copies
    // above must have run. Freight 10,00, insurance 5,00 and other expenses 2,50 give 17,50; a
    // field that is empty adds nothing.
    Currency acrescimo;
    for (const char* campo : {"ValorFrete", "ValorSeguro", "ValorTotOutro", "ValorTotOutroServico"})
        acrescimo += leValor(nota.value(campo));
    nota["ValorAcrescimo"] = FormatarValor(CurrToStr(acrescimo));
}

void CarregarTransporte(Linha& nota, NoXml transp)
{
    static const QMap<QString, QString> modalidades{
        {"0", "0-Emitente"}, {"1", "1-Dest/Rem"}, {"2", "2-Terceiros"}, {"9", "9-Sem Frete"}};
    copiaTextos(nota, transp, "TraModFrete=modFrete TraNome=xNome TraIE=IE TraEnd=xEnder TraMun=xMun TraUF=UF");
    nota["TraCNPJ"] = DocumentoDaPessoa(transp);
    // A code that is not in the map leaves the description empty.
    nota["TraDescMod"] = modalidades.value(nota.value("TraModFrete"));
    copiaTextos(nota, transp.filho("veicTransp"), "VeiCodigoANTT=RNTC VeiPlaca=placa VeiUF=UF");
}

void CarregarCodigoBarras(Linha& nota, NoXml infNFe)
{
    // The Id is "NFe" followed by the 44 digits of the access key, so the first three characters
    // are skipped.
    nota["CodBarra"] = infNFe.atributo("Id").mid(3, 44);
    // Only emission types 2 and 5 carry the second, contingency code; for the others the field is
    // not set.
    if (!EstaEntre(nota.value("tpEmis"), "2 5"))
        return;
    const NoXml total = infNFe.filho("total");
    // The comparison is textual: exactly "0.00" gives "2", anything else gives "1".
    const auto destaque = [&](const char* base) { return total.valor(base) != "0.00" ? "1" : "2"; };
    const QString uf = nota.value("DestUF");
    // Relies on tpEmis, DestUF and DestCNPJ being in the row already. A total of 123.45 goes in as
    // 12345, a recipient abroad (EX) uses state code 99, and a date such as 2024-03-15 contributes
    // its day, 15. Joining dEmi and dhEmi lets whichever one is present supply the date.
    nota["CodBarraDadosNFe"] =
        GerarCodigoDadosContingencia({.cUF = uf == "EX" ? "99" : CodigoUF(uf),
                                      .tpEmis = nota.value("tpEmis"),
                                      .CNPJ = IDfeUtilitarios::PadZeros(nota.value("DestCNPJ"), 14),
                                      .vNF = total.valor("vNF").remove('.'),
                                      .icmsProprio = destaque("vBC"),
                                      .icmsST = destaque("vBCST"),
                                      .dia = (infNFe.valor("dEmi") + infNFe.valor("dhEmi")).mid(8, 2)});
}

// Replaces the volume fields of the note, which until now held those of the last volume, by
// figures for all of them. Kind, brand and numbering cannot be added up, so they point to the
// additional information instead.
void resumeVolumes(Linha& nota, const QList<Linha>& volumes)
{
    const auto soma = [&](const char* campo) {
        Currency total;
        for (const Linha& volume : volumes)
            total += leValor(volume.value(campo));
        return total;
    };
    for (const char* campo : {"VolEspecie", "VolMarca", "VolNumeracao"})
        nota[campo] = "VER INF. COMP.";
    nota["VolQuantidade"] = CurrToStr(soma("VolQuantidade"));
    // A total weight of zero is left blank rather than printed; 3.75 becomes "3,750".
    for (const char* campo : {"VolPesoBruto", "VolPesoLiquido"})
        nota[campo] = soma(campo) > 0 ? soma(campo).texto(3).replace('.', ',') : QString();
}

} // namespace

void TDfeNFCeDanfceDados::CarregarNotas(const QString& parametros)
{
    // Old rows go before the XML is parsed, so a failed load leaves no data of the previous one
    // behind. Emptying Dados also empties the tables attached to it.
    Dados.limpa();
    m_notas.clear();
    m_documento = LeXmlAvulso(Xml);
    if (!m_documento)
        throw EDfeNFCeReportException("O XML para impressão da Danfce é inválido.", DiretorioLogErro);

    const QString avancados = ParamValue(parametros, "ParamsAvancados");
    // The search finds infNFe at any depth, so a file with several notes loads them all, in
    // document order.
    for (const NoXml infNFe : m_documento->xpath(".//nfe:infNFe", PrefixoNFe)) {
        // Checked before loading, so a refused note adds no rows. Notes loaded earlier in the same
        // pass stay in the tables when the exception leaves this method.
        if (ValidarRegrasNegocio)
            ValidarImpressao(infNFe);
        carregaNota(infNFe, avancados);
        // Stores the enclosing NFe rather than infNFe, in the same order as the rows of Dados.
        m_notas.push_back(nfeDe(infNFe));
    }
}

void TDfeNFCeDanfceDados::ValidarImpressao(NoXml infNFe) const
{
    const QString tipoEmissao = infNFe.valor("tpEmis");
    if (!IDfeUtilitarios::IsNumeric(tipoEmissao))
        throw EDfeNFCeReportException("O XML não informa o tipo de emissão da nota.", DiretorioLogErro);
    // Only types 1 and 3 must show an authorization here; other types pass without a protocol.
    // Type 4 has a check of its own in carregaProtocolo.
    if (!EstaEntre(tipoEmissao, "1 3"))
        return;
    const NoXml protocolo = protocoloDe(infNFe);
    if (!protocolo)
        throw EDfeNFCeReportException("O Xml não é válido para impressão em modo Normal / SCAN", DiretorioLogErro);
    // Status 100 is an authorized note and 150 one authorized late; both may be printed.
    if (!EstaEntre(protocolo.valor("cStat"), "100 150"))
        throw EDfeNFCeReportException("Danfce não autorizada para Impressão.", DiretorioLogErro);
    if (protocolo.valor("nProt").isEmpty())
        throw EDfeNFCeReportException("Número de Protocolo não encontrado.", DiretorioLogErro);
}

// The order matters. CarregarIde supplies nNF and tpEmis, which the protocol, volume and bar code
// steps read, and carregaPessoas supplies the recipient fields the bar code needs.
void TDfeNFCeDanfceDados::carregaNota(NoXml infNFe, const QString& avancados)
{
    Linha nota;
    CarregarIde(nota, infNFe);
    carregaProtocolo(nota, infNFe);
    carregaPessoas(nota, infNFe);
    carregaTotais(nota, infNFe.filho("total"));
    CarregarTransporte(nota, infNFe.filho("transp"));
    CarregarCodigoBarras(nota, infNFe);
    // carregaVolumes runs first, as an argument: it writes the volume fields into the row and
    // returns the text that opens the additional information.
    carregaInformacoesAdicionais(nota, infNFe.filho("infAdic"), carregaVolumes(nota, infNFe.filho("transp")));
    nota["QuantidadeItensNota"] = QString::number(infNFe.filhos("det").size());
    nota["digestValue"] = nfeDe(infNFe).valor("DigestValue");
    nota["ExibirDetalhamentoNFCe"] = ExibirDetalhamento ? "T" : "F";
    nota["TarjaCancelada"] = ImprimirTarjaCancelada ? "NOTA CANCELADA" : "";
    nota["IdentificacaoVia"] = ParametroAvancado(avancados, "IDENTIFICACAOVIA");
    // A parameter value marks its line breaks with a vertical bar: "a|b" prints as two lines.
    nota["TextoLivre"] = ParametroAvancado(avancados, "textoLivre").replace('|', '\r');
    nota["QRCodeLateral"] = ParametroAvancado(avancados, "QRCodeLateral");
    // The table takes a copy, so a field set on the row after this point would not be printed.
    Dados.acrescenta(nota);

    // The detail rows start from this single field. It must equal the nNF of the main row, since
    // the serializer matches details to their note by comparing the two texts.
    const Linha daNota{{"nNF", nota.value("nNF")}};
    for (const NoXml det : infNFe.filhos("det"))
        CarregarItem(daNota, det);
    for (const NoXml referencia : infNFe.filho("ide").filhos("NFref"))
        carregaReferencia(daNota, referencia);
    carregaPagamentos(daNota, infNFe, avancados);
    carregaDuplicatasEObservacoes(daNota, infNFe);
}

void TDfeNFCeDanfceDados::CarregarIde(Linha& nota, NoXml infNFe) const
{
    const NoXml ide = infNFe.filho("ide");
    copiaTextos(nota, ide,
                "tpEmis tpImp indPag tpAmb mod NatOper=natOp Serie=serie DtEmissaoFormatoOriginal=dhEmi nTpNF=tpNF "
                "hSaida=hSaiEnt");
    copia(nota, ide, "DtEmissao=dhEmi DtSaida=dSaiEnt", DataXmlParaTexto);
    // Number 123 becomes 000000123. It is read from the direct child because the NFref groups
    // inside ide can hold an nNF of their own.
    nota["nNF"] = IDfeUtilitarios::PadZeros(ide.filho("nNF").texto(), 9);
    // The address for consulting the key lies outside infNFe, hence the lookup from the enclosing
    // NFe.
    if (m_versao == vm60)
        nota["URLChave"] = nfeDe(infNFe).valor("urlChave");

    // With the business rules off, the print is marked as a preview without fiscal value, and this
    // takes precedence over the test environment phrase. In production (tpAmb 1) with the rules
    // on, the field is not set.
    if (!ValidarRegrasNegocio)
        nota["FraseHomologacao"] = "\rPREVISÃO DE DANFCE. SEM VALOR FISCAL";
    else if (ide.valor("tpAmb") == "2")
        nota["FraseHomologacao"] = FraseHomologacao;
    // Anything but normal emission counts as contingency and prints its reason in brackets after
    // the phrase.
    if (ide.valor("tpEmis") != "1") {
        copiaTextos(nota, ide, "JustContingencia=xJust dhContingencia=dhCont");
        nota["FraseContingencia"] = FraseContingencia + " [" + ide.valor("xJust") + ']';
    }
}

void TDfeNFCeDanfceDados::carregaProtocolo(Linha& nota, NoXml infNFe) const
{
    // With the rules off the protocol is ignored even if the XML contains one, so a preview does
    // not show an authorization.
    const NoXml protocolo = ValidarRegrasNegocio ? protocoloDe(infNFe) : NoXml();
    if (EstaEntre(nota.value("tpEmis"), "1 3 9"))
        copiaTextos(nota, protocolo, "nProt dhRecbto");
    if (nota.value("tpEmis") != "4")
        return;

    // For type 4, a protocol number in the XML wins; otherwise the number and date supplied
    // through the properties are used together, so the two never come from different sources.
    if (protocolo.busca("nProt"))
        copiaTextos(nota, protocolo, "nProtEpec=nProt dhRecbto");
    else
        nota.insert({{"nProtEpec", ProtocoloEPEC}, {"dhRecbto", DataHoraEPEC}});
    // This holds even with the business rules off: a type 4 note without a number from either
    // source is not loaded.
    if (nota.value("nProtEpec").isEmpty())
        throw EDfeNFCeReportException("Protocolo de EPEC não foi informado", DiretorioLogErro);
}

/// Answers the lines about the volumes that go into the additional information.
QString TDfeNFCeDanfceDados::carregaVolumes(Linha& nota, NoXml transp)
{
    QList<Linha> volumes;
    QString descricao;
    for (const NoXml no : transp.filhos("vol")) {
        Linha volume = comTextos({{"nNF", nota.value("nNF")}}, no,
                                 "VolQuantidade=qVol VolEspecie=esp VolMarca=marca VolNumeracao=nVol");
        copiaValores(volume, no, "VolPesoBruto=pesoB VolPesoLiquido=pesoL");
        descricao +=
            QString("Esp.: %1 Marca: %2 Num.: %3\r\n").arg(no.valor("esp"), no.valor("marca"), no.valor("nVol"));
        vol.acrescenta(volume);
        // Each volume overwrites the fields of the one before. With a single volume the note thus
        // shows its actual data; nNF is the same in both rows and does not change.
        nota.insert(volume);
        volumes << volume;
    }
    // The summary and the text are needed only from two volumes on. Otherwise the note keeps the
    // values of its last volume, if it had one.
    if (!ImprimirVolume || volumes.size() < 2)
        return {};
    resumeVolumes(nota, volumes);
    return descricao;
}

void TDfeNFCeDanfceDados::carregaInformacoesAdicionais(Linha& nota, NoXml infAdic, const QString& volumes) const
{
    copia(nota, infAdic, "XCampo=infCpl XTexto=xTexto", [this](const QString& texto) { return comQuebras(texto); });
    // The parts are joined in a fixed order before the text is split: volumes, then the taxpayer's
    // information, then the remarks for the tax authority under their heading. The heading appears
    // only when there are such remarks.
    QString texto = volumes + comQuebras(infAdic.valor("infCpl"));
    if (const QString fisco = infAdic.valor("infAdFisco"); !fisco.isEmpty())
        texto += "\r\n Observações destinadas ao Fisco:\r\n" + comQuebras(fisco);
    // The split works on the joined text, so the volume lines also use up room in the box; what
    // does not fit goes to the continuation field.
    const InfCplQuebrada quebrada = QuebrarInfCpl(texto, InfCplMaxCol, InfCplMaxRow);
    nota["ObsContribuinte"] = quebrada.caixa;
    nota["ContinuaObsContribuinte"] = quebrada.continuacao;
}

void TDfeNFCeDanfceDados::CarregarItem(const Linha& daNota, NoXml det)
{
    Linha item = comTextos(daNota, det,
                           "ItemCodigo=cProd ItemEAN=cEAN ItemNCM=NCM ItemORIG=orig ItemCFOP=CFOP ItemUnidade=uCom");
    item["Item"] = det.atributo("nItem");
    // An item under ISSQN has no ICMS code, so the field stays empty. Otherwise CSOSN, used by
    // issuers under the Simples Nacional, is preferred when present, and CST is the fallback.
    item["ItemCST"] = det.busca("ISSQN") ? QString() : det.valor(det.busca("CSOSN") ? "CSOSN" : "CST");
    item["ItemQuantidade"] = FormatarValor(det.valor("qCom"), 4);
    copiaValores(item, det, "ItemVUnit=vUnCom");
    copia(item, det, "ItemDescricao=xProd ItemObs=infAdProd",
          [this](const QString& texto) { return comQuebras(texto); });
    copia(item, det, "ItemVTotal=vProd ItemVDesc=vDesc ItemVTotTrib=vTotTrib ItemVOutro=vOutro",
          [](const QString& valor) { return FormatarValor(valor, 2); });

    // The taxes repeat tag names such as vBC and CST, so each is read from its own group; reading
    // them from the whole item could mix the base of one tax with the rate of another.
    const NoXml icms = det.busca("ICMS");
    copiaValores(
        item, icms,
        "ItemBCalcIcms=vBC ItemAliqIcms=pICMS ItemBCalcIcmsST=vBCST ItemAliqIcmsST=pICMSST ItemVIcmsST=vICMSST");
    // With exemption reason 7 the ICMS value is not set, and the item prints none.
    if (icms.valor("motDesICMS") != "7")
        copiaValores(item, icms, "ItemVIcms=vICMS");
    copiaValores(item, det.busca("PIS"),
                 "ItemVPIS=vPIS ItemBCalcPIS=vBC ItemAliqPIS=pPIS ItemCSTPIS=CST ItemQBCProdPIS=qBCProd "
                 "ItemVAliqProdPIS=vAliqProd");
    copiaValores(item, det.busca("COFINS"),
                 "ItemVCOFINS=vCOFINS ItemBCalcCOFINS=vBC ItemAliqCOFINS=pCOFINS ItemCSTCOFINS=CST "
                 "ItemQBCProdCOFINS=qBCProd ItemVAliqProdCOFINS=vAliqProd");
    DadosItens.acrescenta(item);
}

// Each reference adds one row to all five tables, whichever kind it is. A row therefore does not
// prove a reference of that kind; its own fields have to be looked at.
void TDfeNFCeDanfceDados::carregaReferencia(const Linha& daNota, NoXml referencia)
{
    DadosNFeReferenciada.acrescenta(comTextos(daNota, referencia, "ChaveNFeRef=refNFe"));
    DadosNF1AReferenciada.acrescenta(comTextos(
        daNota, referencia,
        "UFNF1ARef=cUF AnoMesNF1ARef=AAMM ModeloNF1ARef=mod SerieNF1ARef=serie NumeroNF1ARef=nNF CNPJNF1ARef=CNPJ"));
    Linha produtor = comTextos(daNota, referencia,
                               "UFNFProdutorRef=cUF AnoMesNFProdutorRef=AAMM ModeloNFProdutorRef=mod "
                               "SerieNFProdutorRef=serie NumeroNFProdutorRef=nNF IENFProdutorRef=IE");
    produtor["CNPJNFProdutorRef"] = DocumentoDaPessoa(referencia);
    DadosNFProdutorRuralReferenciada.acrescenta(produtor);
    DadosCupomFiscalReferenciado.acrescenta(comTextos(
        daNota, referencia, "NumeroECFCupomFiscalRef=nECF NumeroCOOCupomFiscalRef=nCOO ModeloCupomFiscalRef=mod"));
    DadosCTeReferenciado.acrescenta(comTextos(daNota, referencia, "ChaveCTeRef=refCTe"));
}

void TDfeNFCeDanfceDados::carregaPagamentos(const Linha& daNota, NoXml infNFe, const QString& avancados)
{
    const bool agrupados = m_versao == vm60;
    const QString trocoInformado = valorAvancado(avancados, "VALORTROCO");
    // The newer layout has one pag with several detPag inside, while the others repeat pag itself.
    // Both give one row for each means of payment.
    for (const NoXml no : agrupados ? infNFe.filho("pag").filhos("detPag") : infNFe.filhos("pag")) {
        Linha pagamento = comTextos(daNota, no.filho("card"), "cnpj=CNPJ bandeira=tBand cAut");
        copiaTextos(pagamento, no, "formaPagamento=tPag xPag");
        copiaValores(pagamento, no, "valorPago=vPag");

        // In the grouped layout the change belongs to pag, the parent, so each payment row of the
        // note repeats the same amount. The rows must not be summed to get the total change.
        const QString trocoDaNota = (agrupados ? no.pai() : no).valor("vTroco");
        // The XML comes first, then the VALORTROCO parameter, then zero. Without vTroco, a
        // parameter of "5,00" is used as 5.00.
        const QString troco = trocoDaNota.isEmpty() ? trocoInformado : trocoDaNota;
        pagamento["valorTroco"] = FormatarValor(troco.isEmpty() ? "0.00" : troco);
        // The amount received comes from the parameter alone and is the same on each row.
        pagamento["valorRecebido"] = FormatarValor(valorAvancado(avancados, "VALORRECEBIDO"));
        DadosPagamentos.acrescenta(pagamento);
    }
}

void TDfeNFCeDanfceDados::carregaDuplicatasEObservacoes(const Linha& daNota, NoXml infNFe)
{
    for (const NoXml no : infNFe.filho("cobr").filhos("dup")) {
        Linha duplicata = comTextos(daNota, no, "NumDuplicata=nDup");
        copia(duplicata, no, "DtVencimento=dVenc", DataXmlParaTexto);
        copiaValores(duplicata, no, "ValorDuplicata=vDup");
        DadosCobranca.acrescenta(duplicata);
    }
    for (const NoXml no : infNFe.filho("infAdic").filhos("obsCont")) {
        Linha observacao = comTextos(daNota, no, "InfAdicObsFiscoTexto=xTexto");
        // The name of the remark is an attribute of obsCont, not a tag, so it cannot go through
        // the tag list.
        observacao["InfAdicObsFiscoCampo"] = no.atributo("xCampo");
        InfAdicObsFisco.acrescenta(observacao);
    }
}

QString TDfeNFCeDanfceDados::comQuebras(QString texto) const
{
    // Replacing an empty delimiter would insert a break between all characters, so the text is
    // then returned as it is. With ";" as the delimiter, "a;b" becomes two lines.
    return LineDelimiter.isEmpty() ? texto : texto.replace(LineDelimiter, "\r");
}
