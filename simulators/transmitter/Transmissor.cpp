/*
 * Serves request files left in a folder by playing both the transmitter and its client side
 * towards an in-process tax authority. `atende` reads the mode, claims each file by renaming it
 * and calls the handler for its suffix. A handler runs one or more steps through `cumpre`, which
 * applies the failure mode and writes either the result or the error to the return folder.
 * Requests to the authority pass through `chamaSefaz`, and authorised notes and registered events
 * are then stored under backup. The mode, the silence flag and the withheld answers are state
 * shared between requests.
 */
#include "simulators/transmitter/Transmissor.h"

#include "platform/Arquivos.h"
#include "platform/AssinaturaXml.h"
#include "platform/Texto.h"
#include "simulators/transmitter/Conversao.h"
#include "simulators/transmitter/Leiaute.h"

namespace {

// Added only when a file is written. The XML passed between methods goes without it, so that one
// document can be embedded in another.
const QString declaracao = R"(<?xml version="1.0" encoding="UTF-8"?>)";
// Goes into xCondUso without escaping, so it must hold no character that XML reserves.
const QString condicoesDeUso =
    "A Carta de Correcao e disciplinada pelo paragrafo 1o-A do art. 7o do Convenio S/N, de 15 de dezembro de 1970 e pode "
    "ser utilizada para regularizacao de erro ocorrido na emissao de documento fiscal, desde que o erro nao esteja "
    "relacionado com: I - as variaveis que determinam o valor do imposto tais como: base de calculo, aliquota, diferenca "
    "de preco, quantidade, valor da operacao ou da prestacao; II - a correcao de dados cadastrais que implique mudanca do "
    "remetente ou do destinatario; III - a data de emissao ou de saida.";

// The four strings are replaced in a single pass, so a "%1" inside the content is left alone.
QString raiz(const QString& tag, const QString& versao, const QString& conteudo)
{
    return QString("<%1 xmlns=\"%2\" versao=\"%3\">%4</%1>").arg(tag, espacoDaNFe, versao, conteudo);
}

// `AssinaXml` is later given the same Id to find the element to sign.
QString comId(const QString& tag, const QString& id, const QString& conteudo)
{
    return QString("<%1 Id=\"%2\">%3</%1>").arg(tag, EscapaXml(id), conteudo);
}

QStringList linhasDe(const QByteArray& pedido)
{
    return De1252(pedido).remove(u'\r').split(u'\n', Qt::SkipEmptyParts);
}

/// A request of "name|value" lines, which must be exactly those named, in that order.
Campos lePedido(const QByteArray& pedido, const QString& nomes)
{
    // The hash keeps no order, so the names are also listed in `lidos` for the check at the end.
    Campos campos;
    QStringList lidos;
    for (const QString& linha : linhasDe(pedido)) {
        const QStringList partes = linha.split(u'|');
        // A value cannot contain a bar. An empty one, as in "xJust|", passes here and is left for
        // `Elementos` to refuse.
        if (partes.size() != 2)
            throw Erro("Linha inválida: " + linha);
        lidos << partes[0];
        campos[partes[0]] = partes[1].trimmed();
    }
    // One comparison catches names that are missing, extra, repeated or out of order.
    if (lidos.join(u' ') != nomes)
        throw Erro("O pedido deve trazer, nesta ordem: " + nomes + ".");
    return campos;
}

void exigeHomologacao(const QString& ambiente)
{
    if (ambiente != "2")
        throw Erro("Este transmissor é um simulador e só atende o ambiente de homologação.");
}

QString valorDe(const QString& xml, const char* tag)
{
    return DocumentoXml(xml).raiz().valor(tag);
}

} // namespace

// `pasta` must end in a slash, and the certificate and its password must already be in sefaz/,
// since they are read here. The password is trimmed so that a line break at the end of its file
// does not count.
Transmissor::Transmissor(const QString& pasta, const Cadastro& cadastro, const QString& pastaDeEsquemas)
    : m_pasta(pasta)
    , m_credencial(
          Credencial::dePkcs12(LeArquivo(pasta + "sefaz/loja.pfx"), LeArquivo(pasta + "sefaz/loja.senha").trimmed()))
    , m_sefaz(pasta + "sefaz/", cadastro, pastaDeEsquemas, Sefaz::Modelo::NFe)
{
    for (const char* subpasta : {"envio", "retorno", "backup"})
        CriaPasta(pasta + subpasta);
}

void Transmissor::atende()
{
    // No suffix here is the ending of another, so a file has at most one handler.
    const struct {
        QString sufixo;
        void (Transmissor::*atende)(const QString&, const QByteArray&);
    } servicos[]{{"-nfe.txt", &Transmissor::emite},        {"-ped-sta.txt", &Transmissor::informaStatus},
                 {"-ped-sit.txt", &Transmissor::consulta}, {"-env-canc.xml", &Transmissor::cancela},
                 {"-env-cce.txt", &Transmissor::corrige},  {"-ped-inu.txt", &Transmissor::inutiliza}};
    // Read once per pass: a mode changed while requests are being served takes effect at the next
    // pass.
    leModo();
    // The requests stay in envio/ and are served once the mode changes.
    if (m_modo.first() == "stopped")
        return;
    for (const QString& arquivo : ListaArquivos(m_pasta + "envio", "*")) {
        for (const auto& [sufixo, atende] : servicos) {
            // Renamed first, so that a request is either withdrawn or served, never both.
            const QString tomado = m_pasta + "em-atendimento";
            // A failed rename means that the file could not be claimed, for instance because it
            // was withdrawn, and it is skipped. The new name is outside envio/, so the file is not
            // listed again.
            if (!arquivo.endsWith(sufixo) || std::rename(QFile::encodeName(arquivo), QFile::encodeName(tomado)) != 0)
                continue;
            // Silence lasts for one request and must not reach the next.
            m_calado = false;
            AcertaRelogioDaSefaz(m_pasta);
            (this->*atende)(QFileInfo(arquivo).fileName().chopped(sufixo.size()), LeArquivo(tomado));
        }
    }
}

void Transmissor::leModo()
{
    QFile arquivo(m_pasta + "modo");
    // `simplified` leaves single spaces, so the split below gives no empty parts. A missing or
    // blank file means "normal".
    const QString texto = arquivo.open(QIODevice::ReadOnly) ? arquivo.readAll().simplified() : QByteArray();
    const QStringList modo = (texto.isEmpty() ? "normal" : texto).split(u' ');
    // `m_modo` starts empty, so the first call always goes on and writes `pronto`, even for
    // "normal".
    if (modo == m_modo)
        return;
    m_modo = modo;
    m_sefaz.servicoParado = modo.first() == "paused";
    m_sefaz.denegacaoForcada = modo.first() == "deny";
    // "reject 539" forces 539 and a bare "reject" forces 778; 0 forces none.
    m_sefaz.rejeicaoForcada = modo.first() == "reject" ? modo.value(1, "778").toInt() : 0;
    // Must come before the loop, or `responde` would withhold the same answers again.
    m_calado = false;
    for (const auto& [nome, resposta] : std::exchange(m_retidas, {}))
        responde(nome, resposta);
    // Written last, so that whoever waits for it finds the new mode in force and the withheld
    // answers delivered.
    GravaArquivo(m_pasta + "pronto", modo.join(u' ').toUtf8());
}

bool Transmissor::cumpre(const Passo& passo, const std::function<QString()>& trabalho)
{
    // Once set it stays for the later steps: with "silent batch", `emite` still writes the key,
    // but withholds the batch, receipt and protocol.
    m_calado |= modoE("silent", passo);
    try {
        // Thrown before the work, so the step has no effect on the authority or on the backup.
        if (modoE("error", passo))
            throw Erro("Falha provocada pelo operador do simulador.");
        const QString resposta = trabalho();
        // Here the work has been done and only its answer is lost. With "drop receipt" the
        // authority has received the batch, but no answer is written and the protocol is not asked
        // for.
        if (modoE("drop", passo))
            return false;
        responde(passo.sucesso, resposta);
        return true;
    } catch (const Erro& erro) {
        // Errors go through `responde` too, so a silent mode withholds them as well.
        responde(passo.erro, erro.mensagem() + "\r\n");
        return false;
    }
}

void Transmissor::responde(const QString& nome, const QString& texto)
{
    // Withheld as text; the encoding is chosen by the suffix when it is written: UTF-8 with the
    // declaration for .xml, Windows-1252 for the rest.
    if (m_calado)
        m_retidas.append({nome, texto});
    else
        GravaArquivo(m_pasta + "retorno/" + nome,
                     nome.endsWith(".xml") ? (declaracao + texto).toUtf8() : Para1252(texto));
}

QString Transmissor::chamaSefaz(const QString& pedido)
{
    const DocumentoXml documento(pedido);
    // Checked on the final XML, before the authority sees it, so it covers every kind of request.
    exigeHomologacao(documento.raiz().valor("tpAmb"));
    return m_sefaz.atende(documento.raiz());
}

// Four steps, each of which leaves in a local what the next one needs: the note, the batch number,
// the receipt. The answers change name along the way, from the request's name to the key, then the
// batch, then the receipt, and the first step that fails ends the exchange.
void Transmissor::emite(const QString& nome, const QByteArray& pedido)
{
    NotaConvertida nota;
    const auto converte = [&] {
        nota = ConverteNota(linhasDe(pedido));
        exigeHomologacao(nota.ambiente);
        // The text is kept byte for byte, and only once it has been converted and its environment
        // accepted.
        GravaArquivo(m_pasta + "backup/Textos/" + nota.chave + "-nfe.txt", pedido);
        return "cStat=01\r\nxMotivo=Convertido com sucesso.\r\nChaveNFe: " + nota.chave + "\r\n";
    };
    if (!cumpre({"key", nome + "-nfe.txt", nome + "-nfe.err"}, converte))
        return;

    QString lote;
    const auto assina = [&] {
        nota.xml = AssinaXml(nota.xml, "infNFe", "NFe" + nota.chave, m_credencial);
        // Saved before sending, because `guardaSeAutorizada` reads this file to join the note to
        // its protocol.
        GravaArquivo(m_pasta + "backup/Assinados/" + nota.chave + "-nfe.xml", nota.xml.toUtf8());
        lote = proximoLote();
        // The answer shows the number without zeros, as 7, while the receipt's file name keeps all
        // 15 digits, 000000000000007.
        return Grupo("DadosLoteNfe", Grupo("NumeroLoteGerado", QString::number(lote.toLongLong())));
    };
    if (!cumpre({"batch", nota.chave + "-num-lot.xml", nota.chave + "-nfe.err"}, assina))
        return;

    QString recibo;
    const auto envia = [&] {
        // indSinc 0 asks for asynchronous processing, so the reply brings a receipt and the result
        // has to be fetched with it.
        const QString resposta =
            chamaSefaz(raiz("enviNFe", "4.00", Grupo("idLote", lote) + Grupo("indSinc", "0") + nota.xml));
        recibo = valorDe(resposta, "nRec");
        return resposta;
    };
    // A reply without a receipt has already been written as the answer; there is just nothing left
    // to query.
    if (!cumpre({"receipt", lote + "-rec.xml", lote + "-rec.err"}, envia) || recibo.isEmpty())
        return;

    cumpre({"protocol", recibo + "-pro-rec.xml", recibo + "-pro-rec.err"}, [&] {
        return guardaSeAutorizada(
            nota.chave, chamaSefaz(raiz("consReciNFe", "4.00", Grupo("tpAmb", nota.ambiente) + Grupo("nRec", recibo))));
    });
}

void Transmissor::informaStatus(const QString& nome, const QByteArray& pedido)
{
    cumpre({"status", nome + "-sta.xml", nome + "-ped-sta.err"}, [&] {
        // Read inside the work, so that a malformed request is answered with the .err file.
        const Campos campos = lePedido(pedido, "tpEmis tpAmb cUF");
        return chamaSefaz(raiz("consStatServ", "4.00", Elementos("tpAmb cUF", campos) + Grupo("xServ", "STATUS")));
    });
}

void Transmissor::consulta(const QString& nome, const QByteArray& pedido)
{
    cumpre({"query", nome + "-sit.xml", nome + "-ped-sit.err"}, [&] {
        const Campos campos = lePedido(pedido, "tpAmb xServ chNFe versao");
        // Can also store a note whose protocol never arrived, for instance after "error protocol",
        // as long as its signed file is in the backup.
        return guardaSeAutorizada(
            campos["chNFe"], chamaSefaz(raiz("consSitNFe", campos["versao"], Elementos("tpAmb xServ chNFe", campos))));
    });
}

void Transmissor::cancela(const QString& nome, const QByteArray& pedido)
{
    // Space between tags would become part of the signed content, so it goes before `enviaEvento`
    // signs.
    static const QRegularExpression espacoEntreTags(R"(>\s+<)");
    cumpre({"cancel", nome + "-ret-env-canc.xml", nome + "-ret-env-canc.err"},
           [&] { return enviaEvento(DocumentoXml(pedido).raiz().xml().replace(espacoEntreTags, "><")); });
}

void Transmissor::corrige(const QString& nome, const QByteArray& pedido)
{
    cumpre({"letter", nome + "-ret-env-cce.xml", nome + "-ret-env-cce.err"}, [&] {
        const Campos campos = lePedido(
            pedido,
            "idLote evento cOrgao tpAmb CNPJ chNFe dhEvento tpEvento nSeqEvento verEvento descEvento xCorrecao");
        // The Id takes the sequence with two digits, "1" as "01", while the nSeqEvento element
        // keeps the value as it came.
        const QString id = "ID" + campos["tpEvento"] + campos["chNFe"] + campos["nSeqEvento"].rightJustified(2, u'0');
        const QString conteudo = Elementos("cOrgao tpAmb CNPJ chNFe dhEvento tpEvento nSeqEvento verEvento", campos)
            + "<detEvento versao=\"1.00\">" + Elementos("descEvento xCorrecao", campos)
            + Grupo("xCondUso", condicoesDeUso) + "</detEvento>";
        // The inner `evento` carries its own namespace, so it can later be cut out and stored by
        // itself.
        return enviaEvento(
            raiz("envEvento", "1.00",
                 Elementos("idLote", campos) + raiz("evento", "1.00", comId("infEvento", id, conteudo))));
    });
}

void Transmissor::inutiliza(const QString& nome, const QByteArray& pedido)
{
    cumpre({"void", nome + "-inu.xml", nome + "-inu.err"}, [&] {
        const Campos campos = lePedido(pedido, "tpAmb cUF ano CNPJ mod serie nNFIni nNFFin xJust versao");
        // Numbers are padded in the Id only: series 1 becomes 001 and number 10 becomes 000000010.
        // The elements keep them as they came.
        const QString id = "ID" + campos["cUF"] + campos["ano"] + campos["CNPJ"] + campos["mod"]
            + campos["serie"].rightJustified(3, u'0') + campos["nNFIni"].rightJustified(9, u'0')
            + campos["nNFFin"].rightJustified(9, u'0');
        // Split in two because xServ, which the request does not bring, stands between tpAmb and
        // cUF.
        const QString conteudo = Elementos("tpAmb", campos) + Grupo("xServ", "INUTILIZAR")
            + Elementos("cUF ano CNPJ mod serie nNFIni nNFFin xJust", campos);
        return chamaSefaz(
            AssinaXml(raiz("inutNFe", campos["versao"], comId("infInut", id, conteudo)), "infInut", id, m_credencial));
    });
}

QString Transmissor::proximoLote()
{
    const QString contador = m_pasta + "lote";
    // The file holds the last number used; when it is missing the first batch is 1.
    const qint64 lote = (QFileInfo::exists(contador) ? LeArquivo(contador).toLongLong() : 0) + 1;
    // Stored before the number is used, so a batch that fails later does not give its number to
    // the next.
    GravaArquivo(contador, QByteArray::number(lote));
    return ComZeros(15, lote);
}

QString Transmissor::enviaEvento(const QString& lote)
{
    // Reads the unsigned text, which already has the Id to sign and the fields that name the
    // stored file.
    const DocumentoXml documento(lote);
    const NoXml evento = documento.raiz().busca("infEvento");
    const QString assinado = AssinaXml(lote, "infEvento", evento.atributo("Id"), m_credencial);
    const QString resposta = chamaSefaz(assinado);
    const QString retorno = TrechosXml(resposta, "retEvento").value(0);
    // A protocol number shows that the event was registered. A refusal is handed back without
    // storing anything.
    if (retorno.contains("<nProt>")) {
        guarda(evento.valor("chNFe"),
               u'_' + evento.valor("tpEvento") + u'_' + evento.valor("nSeqEvento").rightJustified(2, u'0')
                   + "-procEventoNFe.xml",
               raiz("procEventoNFe", "1.00", TrechosXml(assinado, "evento").value(0) + retorno));
    }
    return resposta;
}

QString Transmissor::guardaSeAutorizada(const QString& chave, const QString& resposta)
{
    const QString protocolo = TrechosXml(resposta, "protNFe").value(0);
    const QString assinada = m_pasta + "backup/Assinados/" + chave + "-nfe.xml";
    // The status is read from the protocol, not from the whole reply, which has a status of its
    // own. 100 and 150 both mean authorised. A key may also be queried whose note was not signed
    // in this folder, and then there is nothing to store.
    if (!protocolo.isEmpty() && QStringList{"100", "150"}.contains(valorDe(protocolo, "cStat"))
        && QFileInfo::exists(assinada))
        guarda(chave, "-procNFe.xml", raiz("nfeProc", "4.00", QString::fromUtf8(LeArquivo(assinada)) + protocolo));
    return resposta;
}

void Transmissor::guarda(const QString& chave, const QString& sufixo, const QString& xml)
{
    // Characters 3 to 6 of the key are the year and month of issue: 352403... goes to 202403/.
    // Events therefore lie beside their note, whatever their own date.
    GravaArquivo(m_pasta + "backup/Autorizados/20" + chave.mid(2, 4) + u'/' + chave + sufixo,
                 (declaracao + xml).toUtf8());
}
