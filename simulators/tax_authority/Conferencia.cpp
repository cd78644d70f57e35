#include "simulators/tax_authority/Conferencia.h"

#include "platform/AssinaturaXml.h"
#include "platform/Currency.h"
#include "platform/Digest.h"
#include "platform/Relogio.h"

namespace {

constexpr int atrasoTolerado = 5 * 60;
constexpr int atrasoEmContingencia = 168 * 3600;

void confereIdentificacao(NoXml infNFe)
{
    const NoXml ide = infNFe.filho("ide");
    const QString emissao = ide.valor("dhEmi");
    Exige(ide.valor("mod") == "65", 775, "Modelo da NFC-e diferente de 65");

    const bool contingencia = ide.valor("tpEmis") == "9";
    Exige(contingencia || IdadeDe(emissao) <= atrasoTolerado, 704, "NFC-e com Data-Hora de emissão atrasada");
    Exige(IdadeDe(emissao) <= atrasoEmContingencia, 776, "NFC-e em contingência transmitida fora do prazo");
    Exige(!contingencia || (ide.filho("dhCont") && ide.filho("xJust")), 557,
          "A Justificativa de entrada em contingência deve ser informada");
    Exige(ide.valor("dhCont") <= emissao, 558, "Data de entrada em contingência posterior a data de emissão");
}

void confereTextosDeHomologacao(NoXml infNFe)
{
    Exige(infNFe.filho("det").valor("xProd") == "NOTA FISCAL EMITIDA EM AMBIENTE DE HOMOLOGACAO - SEM VALOR FISCAL",
          373,
          "Descrição do primeiro item diferente de NOTA FISCAL EMITIDA EM AMBIENTE DE HOMOLOGACAO - SEM VALOR FISCAL");
}

void confereItem(NoXml det, bool simples)
{
    ConfereValoresDoItem(det, simples);
    const NoXml prod = det.filho("prod");
    const NoXml icms = det.busca("ICMS");
    const bool substituido = icms.valor("CST") == "60" || icms.valor("CSOSN") == "500";
    Exige(substituido == (prod.valor("CFOP") == "5405"), simples ? 386 : 382,
          "CFOP não permitido para o CST informado");
}

void confereTotais(NoXml infNFe)
{
    ConfereSomas(infNFe,
                 {{"ICMS", "vBC", 531},
                  {"ICMS", "vICMS", 532},
                  {"ICMS", "vFCP", 861},
                  {"prod", "vProd", 564},
                  {"prod", "vDesc", 537},
                  {"prod", "vOutro", 604},
                  {"PIS", "vPIS", 602},
                  {"COFINS", "vCOFINS", 603},
                  {"imposto", "vTotTrib", 685}});
    const NoXml total = infNFe.filho("total").filho("ICMSTot");
    Exige(Quantia(total, "vNF") == Quantia(total, "vProd") - Quantia(total, "vDesc") + Quantia(total, "vOutro"), 610,
          "Total da NF difere do somatório dos Valores compõe o valor Total da NF");
}

void conferePagamentos(NoXml infNFe)
{
    const NoXml pag = infNFe.filho("pag");
    Currency pago;
    for (const NoXml meio : pag.filhos("detPag")) {
        Exige(meio.valor("tPag") != "99" || meio.filho("xPag"), 441,
              "Descrição do pagamento obrigatória para meio de pagamento 99-outros");
        pago += Quantia(meio, "vPag");
    }
    const Currency sobra = pago - Quantia(infNFe.filho("total"), "vNF");
    Exige(sobra >= 0, 865, "Total dos pagamentos menor que o total da nota");
    Exige(sobra == 0 || pag.filho("vTroco"), 866,
          "Ausência de troco quando o valor dos pagamentos informados for maior que o total da nota");
    Exige(sobra == Quantia(pag, "vTroco"), 869, "Valor do troco incorreto");
}

void confereQrCode(NoXml nfe, const QString& csc)
{
    const NoXml infNFe = nfe.filho("infNFe");
    const NoXml ide = infNFe.filho("ide");
    const QString link = nfe.filho("infNFeSupl").valor("qrCode");
    Exige(!link.isEmpty(), 394, "Nota Fiscal sem a informação do QR-Code");
    Exige(!nfe.filho("infNFeSupl").valor("urlChave").isEmpty(), 878, "Endereço de consulta por chave não informado");

    QStringList campos = link.section("?p=", 1).split(u'|');
    const QString hash = campos.takeLast();
    QStringList esperados{infNFe.atributo("Id").mid(3), "2", ide.valor("tpAmb")};
    if (ide.valor("tpEmis") == "9") {
        esperados << ide.valor("dhEmi").mid(8, 2) << infNFe.filho("total").valor("vNF")
                  << nfe.filho("Signature").valor("DigestValue").toLatin1().toHex();
    }
    Exige(campos.mid(0, campos.size() - 1) == esperados, 397, "Parâmetro do QR-Code divergente da Nota Fiscal");
    Exige(campos.last() == "1", 462, "Código Identificador do CSC no QR-Code não cadastrado na SEFAZ");
    Exige(hash.toLower() == Sha1((campos.join(u'|') + csc).toUtf8()).toHex(), 464,
          "Código de Hash no QR-Code difere do calculado");
}

} // namespace

void Exige(bool condicao, int cStat, const QString& motivo)
{
    if (!condicao)
        throw Rejeicao{cStat, motivo};
}

void ConfereAssinatura(NoXml assinado, const QString& cnpj, const Cadastro& cadastro)
{
    const auto certificado = ConfereAssinaturaXml(assinado);
    Exige(certificado.has_value(), 297, "Assinatura difere do calculado");
    const QString titular = cadastro.cnpjDe(*certificado);
    Exige(!titular.isEmpty(), 290, "Certificado Assinatura inválido");
    Exige(titular.left(8) == cnpj.left(8), 213, "CNPJ-Base do Emitente difere do CNPJ-Base do Certificado Digital");
}

bool DigitoDaChaveConfere(const QString& chave)
{
    if (chave.size() != 44)
        return false;
    int soma = 0;
    for (int i = 0; i < 43; ++i)
        soma += chave[42 - i].digitValue() * (2 + i % 8);
    return chave[43].digitValue() == (soma % 11 < 2 ? 0 : 11 - soma % 11);
}

Currency Quantia(NoXml grupo, const char* tag)
{
    return Currency::deTexto(grupo.valor(tag)).value_or(0);
}

bool AUmCentavo(Currency declarado, Currency calculado)
{
    return (declarado - calculado).abs() <= 0.01_rs;
}

qint64 IdadeDe(const QString& momento)
{
    return QDateTime::fromString(momento, Qt::ISODate).secsTo(Agora());
}

void ConfereDocumento(NoXml infNFe, const Cadastro& cadastro)
{
    ConfereAssinatura(infNFe, infNFe.filho("emit").valor("CNPJ"), cadastro);
    const NoXml ide = infNFe.filho("ide");
    const QString emissao = ide.valor("dhEmi");
    const QString chave = ide.valor("cUF") + emissao.mid(2, 2) + emissao.mid(5, 2) + infNFe.filho("emit").valor("CNPJ")
        + ide.valor("mod") + ide.valor("serie").rightJustified(3, u'0') + ide.valor("nNF").rightJustified(9, u'0')
        + ide.valor("tpEmis") + ide.valor("cNF") + ide.valor("cDV");
    Exige(infNFe.atributo("Id") == "NFe" + chave, 502,
          "Erro na Chave de Acesso - Campo Id não corresponde à concatenação dos campos correspondentes");
    Exige(DigitoDaChaveConfere(chave), 253, "Digito Verificador da chave de acesso composta inválida");
    Exige(IdadeDe(emissao) >= -atrasoTolerado, 703, "Data-Hora de Emissão posterior ao horário de recebimento");
    const NoXml nome = infNFe.filho("dest").filho("xNome");
    Exige(ide.valor("tpAmb") != "2" || !nome
              || nome.texto() == "NF-E EMITIDA EM AMBIENTE DE HOMOLOGACAO - SEM VALOR FISCAL",
          598, "NF-e emitida em ambiente de homologação com Razão Social do destinatário diferente do texto padrão");
    int numero = 0;
    for (const NoXml det : infNFe.filhos("det"))
        Exige(det.atributo("nItem").toInt() == ++numero, 927, "Número do item fora da ordem sequencial");
}

void ConfereValoresDoItem(NoXml det, bool simples)
{
    const NoXml prod = det.filho("prod");
    const NoXml icms = det.busca("ICMS");
    Exige(AUmCentavo(Quantia(prod, "vProd"), Quantia(prod, "qCom") * Quantia(prod, "vUnCom")), 629,
          "Valor do Produto difere do produto Valor Unitário de Comercialização e Quantidade Comercial");
    Exige(!simples || icms.busca("CSOSN"), 590, "Informado CST para emissor do Simples Nacional (CRT=1)");
    Exige(simples || icms.busca("CST"), 591, "Informado CSOSN para emissor que não é do Simples Nacional");

    const Currency base = Quantia(icms, "vBC");
    const char* const imposto = icms.busca("vICMSOp") ? "vICMSOp" : "vICMS";
    Exige(AUmCentavo(Quantia(icms, imposto), base * Quantia(icms, "pICMS") / 100), 528,
          "Valor do ICMS difere do produto BC e Alíquota");
    const Currency baseFcp = icms.busca("vBCFCP") ? Quantia(icms, "vBCFCP") : base;
    Exige(AUmCentavo(Quantia(icms, "vFCP"), baseFcp * Quantia(icms, "pFCP") / 100), 860,
          "Valor do FCP informado difere de base de cálculo*alíquota");
}

void ConfereSomas(NoXml infNFe, std::initializer_list<Soma> somas)
{
    const NoXml totais = infNFe.filho("total").filho("ICMSTot");
    for (const auto& [grupo, tag, cStat, total] : somas) {
        Currency soma;
        for (const NoXml det : infNFe.filhos("det"))
            soma += Quantia(det.busca(grupo), tag);
        Exige(Quantia(totais, total) == soma, cStat, QString("Total de %1 difere do somatório dos itens").arg(total));
    }
}

void ConfereNota(NoXml nfe, const Cadastro& cadastro)
{
    const NoXml infNFe = nfe.filho("infNFe");
    ConfereDocumento(infNFe, cadastro);
    confereIdentificacao(infNFe);
    if (infNFe.valor("tpAmb") == "2")
        confereTextosDeHomologacao(infNFe);
    for (const NoXml det : infNFe.filhos("det"))
        confereItem(det, infNFe.filho("emit").valor("CRT") == "1");
    confereTotais(infNFe);
    conferePagamentos(infNFe);
    confereQrCode(nfe, cadastro.csc);
}
