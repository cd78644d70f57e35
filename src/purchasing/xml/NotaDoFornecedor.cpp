/*
 * Reads an NF-e file into a NotaDoFornecedor, or stops with a message that tells the operator why
 * it can't. The bytes are checked for size, decoded and parsed; then the authorisation is checked,
 * and small readers turn each XML group into its struct. They all go through the same text and
 * amount helpers, so capitals, trimming and absent fields are treated alike. Trial invoices and
 * incomplete ones are refused before the result is returned. A separate function warns when the
 * addressee is another company.
 */
#include "purchasing/xml/NotaDoFornecedor.h"

#include "core/Documentos.h"
#include "core/Operador.h"
#include "core/Sessao.h"
#include "core/fiscal/AmbienteNFe.h"
#include "nfce/NFCe.h"
#include "platform/Arquivos.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"
#include "platform/Xml.h"

#include <QFileInfo>
#include <QRegularExpression>
#include <QStringDecoder>

namespace {

// Equals 10,485,760 bytes; a file of exactly that size is still accepted.
constexpr qint64 maiorArquivo = 10 << 20;

QString decodifica(const QByteArray& bytes)
{
    static const QRegularExpression latino(
        R"(^\s*<\?xml[^>]*encoding\s*=\s*["'](iso-8859-1|latin-?1|windows-1252)["'])",
        QRegularExpression::CaseInsensitiveOption);
    // Only the first 200 bytes are searched for the declaration, and they are read as Latin-1
    // because that accepts any byte. A declared Latin encoding skips the UTF-8 attempt.
    if (latino.match(QString::fromLatin1(bytes.left(200))).hasMatch())
        return De1252(bytes);
    // With no byte order mark or other sign of the encoding, UTF-8 is assumed.
    QStringDecoder decodificador(QStringConverter::encodingForData(bytes).value_or(QStringConverter::Utf8));
    const QString texto = decodificador(bytes);
    // Bytes that don't decode are taken for Windows-1252 whatever the file declares. The UTF-8
    // mark is cut off first, since in 1252 its three bytes would become visible characters before
    // the XML.
    return decodificador.hasError() ? De1252(bytes.startsWith("\xEF\xBB\xBF") ? bytes.mid(3) : bytes) : texto;
}

XmlDaCompra leXml(const QString& arquivo)
{
    const QFileInfo info(arquivo);
    if (!info.isFile())
        AbortaComMsg("Arquivo XML informado para carregamento em memória inexistente.");
    // The size is checked before the file is read, so a huge one is not loaded into memory.
    if (info.size() > maiorArquivo)
        AbortaComMsg("O arquivo tem mais de 10 MB: não é o XML de uma NF-e.");
    return {info.fileName(), LeArquivo(arquivo)};
}

QString texto(const NoXml& grupo, const char* nome)
{
    // The capitals reach codes, names and e-mails alike, so comparisons in this code must use
    // capitals, as "SEM GTIN" does.
    return grupo.filho(nome).texto().trimmed().toUpper();
}

Currency valor(const NoXml& grupo, const char* nome)
{
    const QString escrito = texto(grupo, nome);
    // An absent or empty field counts as 0, but one that is written and can't be read, or is
    // negative, refuses the whole invoice instead of entering as 0.
    const auto lido = escrito.isEmpty() ? Currency() : Currency::deTexto(escrito);
    if (!lido || *lido < 0)
        AbortaComMsg(QString("Valor inválido no campo %1 do XML: \"%2\".").arg(nome, escrito.left(30)));
    return *lido;
}

/// "A nota nº 12, de FULANO,"
QString identificacao(const NoXml& nota)
{
    return "A nota nº " + texto(nota.filho("ide"), "nNF") + ", de " + texto(nota.filho("emit"), "xNome") + ",";
}

// Returns the access key from the protocol, not from the invoice's body. The refusals go from the
// general to the particular: no protocol at all, a protocol without a key, then a status that is
// not an authorisation. Each names the invoice or gives the SEFAZ's reason where it can, so that
// the operator knows what to ask for.
QString chaveAutorizada(const NoXml& raiz)
{
    const QString pedido = " ainda não tem no arquivo a autorização da SEFAZ.\nPeça ao fornecedor o XML autorizado.";
    if (!raiz.filho("protNFe")) {
        // A carrier's CT-e only names the notes that it carries.
        const NoXml nota = raiz.busca("infNFe");
        AbortaComMsg(
            "Xml não possui protocolo.\n"
            + (nota.filho("ide") ? identificacao(nota) + pedido : QString("O arquivo não é o XML de uma NF-e.")));
    }
    const NoXml protocolo = raiz.filho("protNFe").filho("infProt");
    const QString chave = texto(protocolo, "chNFe");
    if (chave.isEmpty()) {
        AbortaComMsg("Essa nota não está protocolada. Para sua segurança\n"
                     + identificacao(raiz.filho("NFe").filho("infNFe")) + pedido);
    }
    // 100 is an authorised invoice and 150 one that was authorised late; any other status is
    // refused with its own text.
    if (const QString situacao = texto(protocolo, "cStat"); situacao != "100" && situacao != "150")
        AbortaComMsg("Essa nota não está autorizada.\n" + situacao + " - " + texto(protocolo, "xMotivo"));
    return chave;
}

void recusaEnsaio(const NoXml& corpo, const NoXml& protocolo)
{
    const QString ensaio = "2";
    // A trial mark in either the body or the protocol is enough. It is refused if this shop issues
    // real NFC-e or real NF-e, so a shop that is still testing both can read trial invoices.
    if ((texto(corpo.filho("ide"), "tpAmb") == ensaio || texto(protocolo, "tpAmb") == ensaio)
        && (tNFCe::EmProducao() || NfeEmProducao())) {
        AbortaComMsg(identificacao(corpo) + " é um teste, SEM VALOR FISCAL.\nPeça ao fornecedor a nota verdadeira.");
    }
}

bool temParcelaAPrazo(const NoXml& corpo, QDate emissao)
{
    return std::ranges::any_of(corpo.filho("cobr").filhos("dup"), [&](const NoXml& parcela) {
        // Due on the issue date counts as cash: issued on the 10th, an instalment for the 10th
        // doesn't count and one for the 11th does. A missing date gives an invalid QDate, which
        // sorts before any valid one and so doesn't count either.
        return QDate::fromString(texto(parcela, "dVenc"), Qt::ISODate) > emissao;
    });
}

ParteDaNota leParte(const NoXml& parte, const char* grupoDoEndereco)
{
    const NoXml endereco = parte.filho(grupoDoEndereco);
    const QString cnpj = texto(parte, "CNPJ");
    // The CPF is used only when there is no CNPJ. The formatting matters beyond display, because
    // FornecedorDaNota compares this text as it is with the register's cpfcgc.
    return {.cpfCnpj = FormataCPFCNPJ(cnpj.isEmpty() ? texto(parte, "CPF") : cnpj),
            .nome = texto(parte, "xNome"),
            .ie = texto(parte, "IE"),
            .email = texto(parte, "email"),
            .logradouro = texto(endereco, "xLgr"),
            .numero = texto(endereco, "nro"),
            .bairro = texto(endereco, "xBairro"),
            .cidade = texto(endereco, "xMun"),
            .uf = texto(endereco, "UF"),
            .cep = texto(endereco, "CEP"),
            .fone = texto(endereco, "fone"),
            .ibge = StrToInt2(texto(endereco, "cMun"))};
}

IcmsDaNota leIcms(const NoXml& icms)
{
    const std::vector<NoXml> grupos = icms.filhos();
    // The group's name changes with the tax situation, such as ICMS00 or ICMSSN102, so the first
    // child with that prefix is taken. When there is none, an empty node makes the texts empty and
    // the amounts 0.
    const auto achado = std::ranges::find_if(grupos, [](const NoXml& no) { return no.nome().startsWith("ICMS"); });
    const NoXml grupo = achado == grupos.end() ? NoXml() : *achado;
    const QString deduz = texto(grupo, "indDeduzDeson");
    // Two fields keep absence apart from a value. Without vFCPST the receipt estimates the amount,
    // whereas a written 0 is respected; without indDeduzDeson the invoice's totals decide whether
    // the relief is deducted.
    return {.orig = texto(grupo, "orig"),
            .cst = texto(grupo, "CST"),
            .csosn = texto(grupo, "CSOSN"),
            .pRedBC = valor(grupo, "pRedBC"),
            .vBC = valor(grupo, "vBC"),
            .pICMS = valor(grupo, "pICMS"),
            .vICMS = valor(grupo, "vICMS"),
            .pDif = valor(grupo, "pDif"),
            .vICMSDif = valor(grupo, "vICMSDif"),
            .pRedBCST = valor(grupo, "pRedBCST"),
            .pMVAST = valor(grupo, "pMVAST"),
            .vBCST = valor(grupo, "vBCST"),
            .vICMSST = valor(grupo, "vICMSST"),
            .pFCPST = valor(grupo, "pFCPST"),
            .vFCPST = grupo.filho("vFCPST") ? std::optional(valor(grupo, "vFCPST")) : std::nullopt,
            .pCredSN = valor(grupo, "pCredSN"),
            .vCredICMSSN = valor(grupo, "vCredICMSSN"),
            .vICMSDeson = valor(grupo, "vICMSDeson"),
            .motDesICMS = texto(grupo, "motDesICMS"),
            .deduzDeson = deduz.isEmpty() ? std::nullopt : std::optional(deduz == "1")};
}

QString codBarras(const NoXml& produto, const char* nome)
{
    const QString ean = texto(produto, nome);
    // An empty barcode is what the rest of the import tests for, so the layout's text for "no
    // barcode" must not pass as a code.
    return ean == "SEM GTIN" ? QString() : ean;
}

ItemDoFornecedor leItem(const NoXml& det)
{
    const NoXml produto = det.filho("prod");
    const NoXml imposto = det.filho("imposto");
    const NoXml ipi = imposto.filho("IPI").filho("IPITrib");
    // PIS and COFINS are read only from the groups taxed by a percentage, and IPI only from the
    // taxed group. Under any other group these amounts are 0.
    return {.nItem = StrToInt2(det.atributo("nItem")),
            .cProd = texto(produto, "cProd"),
            .xProd = texto(produto, "xProd"),
            .ncm = texto(produto, "NCM"),
            .cest = texto(produto, "CEST"),
            .cfop = texto(produto, "CFOP"),
            .uCom = texto(produto, "uCom"),
            .cEan = codBarras(produto, "cEAN"),
            .qCom = valor(produto, "qCom"),
            .vUnCom = valor(produto, "vUnCom"),
            .vProd = valor(produto, "vProd"),
            .vDesc = valor(produto, "vDesc"),
            .vFrete = valor(produto, "vFrete"),
            .vSeg = valor(produto, "vSeg"),
            .vOutro = valor(produto, "vOutro"),
            .uTrib = texto(produto, "uTrib"),
            .cEanTrib = codBarras(produto, "cEANTrib"),
            .qTrib = valor(produto, "qTrib"),
            .vUnTrib = valor(produto, "vUnTrib"),
            .pIpi = valor(ipi, "pIPI"),
            .vIpi = valor(ipi, "vIPI"),
            .vPis = valor(imposto.filho("PIS").filho("PISAliq"), "vPIS"),
            .vCofins = valor(imposto.filho("COFINS").filho("COFINSAliq"), "vCOFINS"),
            .icms = leIcms(imposto.filho("ICMS"))};
}

TotaisDaCompra leTotais(const NoXml& totais)
{
    // The fcp total is the one for substitution, vFCPST, which matches the fcpSt of the lines.
    return {.baseIcms = valor(totais, "vBC"),
            .valorIcms = valor(totais, "vICMS"),
            .baseSubst = valor(totais, "vBCST"),
            .valorSubst = valor(totais, "vST"),
            .itens = valor(totais, "vProd"),
            .frete = valor(totais, "vFrete"),
            .seguro = valor(totais, "vSeg"),
            .outros = valor(totais, "vOutro"),
            .ipi = valor(totais, "vIPI"),
            .desconto = valor(totais, "vDesc"),
            .fcp = valor(totais, "vFCPST"),
            .pis = valor(totais, "vPIS"),
            .cofins = valor(totais, "vCOFINS"),
            .icmsDeson = valor(totais, "vICMSDeson"),
            .total = valor(totais, "vNF")};
}

/// A sole trader (4) is taxed as the Simples Nacional is.
int leRegime(const NoXml& emitente)
{
    const QString crt = texto(emitente, "CRT");
    // An issuer that doesn't state its regime is taken to be under the normal one, 3.
    return crt.isEmpty() ? 3 : crt == "4" ? 1 : StrToInt2(crt);
}

/// Mostly it is the DANFE's PDF, or an attachment that was cut off: where the text breaks helps nobody.
DocumentoXml leDocumento(const QByteArray& conteudo)
{
    try {
        // Trimmed because an XML declaration may not have blanks before it, and a file that was
        // saved or forwarded with some would not parse.
        return DocumentoXml(decodifica(conteudo).trimmed());
    } catch (const ErroXml&) {
        AbortaComMsg("XML inválido: o arquivo não é o XML da nota, ou veio incompleto.\nPeça ao fornecedor o arquivo "
                     ".xml da NF-e.");
    }
}

} // namespace

QString ParteDaNota::endereco() const
{
    return logradouro + " " + numero + " " + bairro + " - " + cidade;
}

NotaDoFornecedor LeNotaDoFornecedor(const QString& arquivo)
{
    XmlDaCompra xml = leXml(arquivo);
    const DocumentoXml documento = leDocumento(xml.conteudo);
    const NoXml corpo = documento.raiz().filho("NFe").filho("infNFe");
    const NoXml ide = corpo.filho("ide");
    const NoXml totais = corpo.filho("total").filho("ICMSTot");
    // The fields are evaluated in this order, so an unauthorised file is refused before a bad
    // amount can give a less useful message. The file's content is moved only now, after it has
    // been parsed. The number keeps its last nine digits, which fit an int, and the issue date is
    // the first ten characters of dhEmi, so its time and zone are ignored:
    // "2024-03-05T23:30:00-03:00" gives 5 March.
    NotaDoFornecedor nota{.xml = std::move(xml),
                          .chave = chaveAutorizada(documento.raiz()),
                          .modelo = texto(ide, "mod"),
                          .serie = texto(ide, "serie"),
                          .natureza = texto(ide, "natOp"),
                          .numero = soNumero(texto(ide, "nNF")).right(9).toInt(),
                          .emissao = QDate::fromString(texto(ide, "dhEmi").left(10), Qt::ISODate),
                          .crt = leRegime(corpo.filho("emit")),
                          .emitente = leParte(corpo.filho("emit"), "enderEmit"),
                          .destinatario = leParte(corpo.filho("dest"), "enderDest"),
                          .totais = leTotais(totais),
                          .modoFrete = texto(corpo.filho("transp"), "modFrete").left(1),
                          .semCampo = valor(totais, "vII") + valor(totais, "vIPIDevol")
                              + valor(corpo.filho("total").filho("ISSQNtot"), "vServ")};
    // Comes after the authorisation check, because a trial invoice can have a protocol with an
    // authorised status too.
    recusaEnsaio(corpo, documento.raiz().filho("protNFe").filho("infProt"));
    for (const NoXml& referencia : ide.filhos("NFref"))
        nota.referidas << texto(referencia, "refNFe");
    // Needs the issue date that was read above.
    nota.aPrazo = temParcelaAPrazo(corpo, nota.emissao);
    for (const NoXml& det : corpo.filhos("det"))
        nota.itens.push_back(leItem(det));
    // Sorted by number rather than trusting the order in the file; items with equal numbers keep
    // the order that they had there.
    std::ranges::stable_sort(nota.itens, {}, &ItemDoFornecedor::nItem);
    // Without the issuer's document no supplier can be looked up, and without items there is
    // nothing to receive.
    if (nota.emitente.cpfCnpj.isEmpty() || nota.itens.empty())
        AbortaComMsg("O XML está incompleto: faltam o emitente ou os itens da nota.");
    return nota;
}

void AvisaSeDeOutraEmpresa(const NotaDoFornecedor& nota)
{
    const ParteDaNota& destino = nota.destinatario;
    // Only the digits are compared, so the punctuation of either side makes no difference. A
    // different company gets just a warning: nothing is refused here, and the caller goes on.
    if (soNumero(destino.cpfCnpj) == soNumero(DadosEmpresa().cnpj))
        return;
    // The e-mail goes back to small letters because the reader put it in capitals.
    Alo("O arquivo XML não pertence ao estabelecimento.\nSegue os dados da Empresa destinada:\n\n   " + destino.nome
        + "\n   CNPJ:  " + destino.cpfCnpj + "\n   UF:  " + destino.uf + "\n   Fone:  " + destino.fone
        + "\n   E-Mail:  " + destino.email.toLower() + "\n\nA nota nº " + QString::number(nota.numero) + ", de "
        + nota.emitente.nome + ", deve ser recebida naquela empresa. Aqui, feche sem importar.");
}
