/*
 * Plays the tax authority: takes a request's XML, judges it against the rules and the ledger, and
 * returns the reply's XML. Sefaz::atende checks the environment and the schema, then hands the
 * request to the method for its root element. A refusal travels as a Rejeicao; one about a single
 * note or event is caught close by and answered inside the batch, and the others become the reply
 * to the whole request. What is accepted goes into m_livro, and later requests are judged by the
 * entries found there. The operator's switches can force refusals and denials.
 */
#include "simulators/tax_authority/Sefaz.h"

#include "simulators/tax_authority/Conferencia.h"

namespace {

const QString espacoNFe = "http://www.portalfiscal.inf.br/nfe";
// These words are written to the ledger and into the names of its files, so changing one would
// hide the entries already stored.
const QString autorizada = "authorised";
const QString cancelada = "cancelled";
const QString inutilizada = "voided";
const QString denegada = "denied";
const QString corrigida = "corrected";
const QString recebido = "received";
const QString tipoCancelamento = "110111";
const QString tipoCorrecao = "110110";
constexpr int prazoDeAutorizacao = 24 * 3600;
// Thirty minutes for an NFC-e against 24 hours for an NF-e, counted from the authorisation.
constexpr int prazoDeCancelamentoDaNFCe = 30 * 60;
constexpr int prazoDeCancelamentoDaNFe = 24 * 3600;

// An empty text drops the whole element, so callers can pass an optional field without testing it.
QString el(const QString& tag, const QString& texto)
{
    return texto.isEmpty() ? QString() : QString("<%1>%2</%1>").arg(tag, EscapaXml(texto));
}

// The content goes in unescaped, so it must already be XML; el is what escapes plain text.
QString grupo(const QString& tag, const QString& versao, const QString& conteudo)
{
    return QString("<%1 versao=\"%2\">%3</%1>").arg(tag, versao, conteudo);
}

QString raiz(const QString& tag, const QString& versao, const QString& conteudo)
{
    return QString("<%1 xmlns=\"%2\" versao=\"%3\">%4</%1>").arg(tag, espacoNFe, versao, conteudo);
}

QString cabecalho(const QString& ambiente)
{
    return el("tpAmb", ambiente.isEmpty() ? "2" : ambiente) + el("verAplic", "SIMULADOR");
}

// Trimmed again after the cut, which may leave a space at the end. The escaping in el comes later,
// so the cut cannot split an entity.
QString situacao(int cStat, const QString& motivo)
{
    return el("cStat", QString::number(cStat)) + el("xMotivo", motivo.simplified().left(250).trimmed());
}

// Codes under 200 report a state and get no prefix: 108 stays plain, 204 starts with the word.
QString situacao(const Rejeicao& rejeicao)
{
    return situacao(rejeicao.cStat, (rejeicao.cStat < 200 ? "" : "Rejeição: ") + rejeicao.motivo);
}

// The environment must stay first: protocoloDe reads it from the first character and consulta
// compares the beginning.
QString numeracaoDe(const QString& ambiente, const QString& cnpj, const QString& modelo, const QString& serie)
{
    return QStringList{ambiente, cnpj, modelo, serie}.join(u'/');
}

QString situacaoDaNota(const Assento& nota)
{
    if (nota.tipo == denegada)
        return situacao(302, "Uso Denegado: Irregularidade fiscal do destinatário");
    // Any stored cStat other than 100 is reported as 150.
    return nota.cStat == "100" ? situacao(100, "Autorizado o uso da NF-e")
                               : situacao(150, "Autorizado o uso da NF-e, autorização fora de prazo");
}

// Built from the entry alone, so a later query repeats the protocol, moment and digest given at
// the authorisation.
QString protocoloDe(const Assento& nota)
{
    return grupo("protNFe", "4.00",
                 "<infProt Id=\"ID" + nota.protocolo + "\">" + cabecalho(nota.numeracao.left(1))
                     + el("chNFe", nota.chave) + el("dhRecbto", nota.momento) + el("nProt", nota.protocolo)
                     + el("digVal", nota.digest) + situacaoDaNota(nota) + "</infProt>");
}

// A refused event has no entry: the reply then bears the present moment, and el leaves nProt out.
QString retornoDoEvento(NoXml evento, const QString& resultado, const Assento* registro)
{
    const QString chave = evento.valor("chNFe");
    return grupo("retEvento", "1.00",
                 "<infEvento>" + cabecalho(evento.valor("tpAmb")) + el("cOrgao", chave.left(2)) + resultado
                     + el("chNFe", chave) + el("tpEvento", evento.valor("tpEvento"))
                     + el("nSeqEvento", evento.valor("nSeqEvento"))
                     + el("dhRegEvento", registro ? registro->momento : AgoraNaSefaz())
                     + el("nProt", registro ? registro->protocolo : QString()) + "</infEvento>");
}

QString eventoRegistrado(NoXml evento, const Assento& registro)
{
    return retornoDoEvento(evento, situacao(135, "Evento registrado e vinculado a NF-e"), &registro);
}

/// The reply to a request, with the outcome of the request as a whole and whatever follows it.
QString resposta(NoXml pedido, const QString& resultado, const QString& resto = {})
{
    const QString nome = pedido.nome();
    const QString inicio = cabecalho(pedido.valor("tpAmb"));
    // A request without cUF takes the state from the first two digits of its key.
    const QString uf = pedido.busca("cUF") ? pedido.valor("cUF") : pedido.valor("chNFe").left(2);
    const QString recebimento = el("dhRecbto", AgoraNaSefaz());
    // The receipt is a ledger protocol, a 1 followed by the state, so its second and third digits
    // are the cUF.
    if (const QString recibo = pedido.valor("nRec"); nome == "consReciNFe")
        return raiz("retConsReciNFe", "4.00",
                    inicio + el("nRec", recibo) + resultado + el("cUF", recibo.mid(1, 2)) + recebimento + resto);
    if (nome == "envEvento")
        return raiz("retEnvEvento", "1.00",
                    el("idLote", pedido.valor("idLote")) + inicio + el("cOrgao", uf) + resultado + resto);
    // An accepted voiding brings its own dhRecbto in the rest, so the general one is added only
    // when the rest is empty.
    if (nome == "inutNFe")
        return raiz("retInutNFe", "4.00",
                    "<infInut>" + inicio + resultado + el("cUF", uf) + (resto.isEmpty() ? recebimento : resto)
                        + "</infInut>");
    // The name comes from the request's: consSitNFe is answered by retConsSitNFe.
    return raiz("ret" + nome.left(1).toUpper() + nome.mid(1), "4.00",
                inicio + resultado + el("cUF", uf) + recebimento + resto);
}

} // namespace

Sefaz::Sefaz(const QString& pasta, const Cadastro& cadastro, const QString& pastaDeEsquemas, Modelo modelo)
    : m_modelo(modelo)
    , m_cadastro(cadastro)
    , m_livro(pasta)
{
    // Without a folder no schema is loaded, and confereEsquema then checks only the namespace and
    // the spacing.
    if (pastaDeEsquemas.isEmpty())
        return;
    for (const QString nome : {"enviNFe", "consSitNFe", "consStatServ", "inutNFe"})
        m_esquemas.emplace(nome, EsquemaXml(pastaDeEsquemas + u'/' + nome + "_v4.00.xsd"));
    m_esquemas.emplace("envEvento", EsquemaXml(pastaDeEsquemas + "/envEventoCancNFe_v1.00.xsd"));
    if (modelo == Modelo::NFe) {
        m_esquemas.emplace("consReciNFe", EsquemaXml(pastaDeEsquemas + "/consReciNFe_v4.00.xsd"));
        // Both kinds of event arrive as envEvento, so the letter's schema is filed under its event
        // type instead.
        m_esquemas.emplace(tipoCorrecao, EsquemaXml(pastaDeEsquemas + "/envCCe_v1.00.xsd"));
    }
}

QString Sefaz::atende(NoXml pedido)
{
    try {
        Exige(!soHomologacao || pedido.valor("tpAmb") != "1", 252,
              "Ambiente informado diverge do Ambiente de recebimento: este é um simulador");
        Exige(!servicoParado, 108, "Serviço Paralisado Momentaneamente (curto prazo)");
        // Comes before the dispatch, so that with schemas loaded the methods below receive only
        // requests of the expected shape.
        confereEsquema(pedido);
        const QString nome = pedido.nome();
        if (nome == "enviNFe")
            return autorizacao(pedido);
        if (nome == "consReciNFe")
            return recibo(pedido);
        if (nome == "consSitNFe")
            return consulta(pedido);
        if (nome == "envEvento")
            return evento(pedido);
        if (nome == "inutNFe")
            return inutilizacao(pedido);
        // Any other root element is answered as a status query.
        return resposta(pedido, situacao(107, "Serviço em Operação"));
    } catch (const Rejeicao& rejeicao) {
        // Only a Rejeicao becomes a reply; other exceptions go on to the caller.
        return resposta(pedido, situacao(rejeicao));
    }
}

void Sefaz::confereEsquema(NoXml pedido)
{
    static const QRegularExpression espacoEntreTags(R"(>\s+<)");
    Exige(pedido.espacoDeNomes() == espacoNFe, 587, "Usar somente o namespace padrão da NF-e");
    Exige(!pedido.xml().contains(espacoEntreTags), 588,
          "Não é permitida a presença de caracteres de edição no início/fim da mensagem ou entre as tags da mensagem");
    // The event type is looked at before the root's name, to tell a letter from a cancellation. A
    // name with no schema yields no errors.
    const auto esquema = m_esquemas.find(pedido.valor("tpEvento") == tipoCorrecao ? tipoCorrecao : pedido.nome());
    const QStringList erros = esquema == m_esquemas.end() ? QStringList() : esquema->second.erros(pedido);
    // A batch of notes has its own code, 225, which the operator can also force on a valid one;
    // other requests answer 215.
    if (pedido.nome() == "enviNFe")
        Exige(erros.isEmpty() && rejeicaoForcada != 225, 225, "Falha no Schema XML do lote de NFe. " + erros.value(0));
    Exige(erros.isEmpty(), 215, "Falha no schema XML. " + erros.value(0));
}

void Sefaz::exigeSemRecusaForcada() const
{
    // For an NFC-e this never refuses: there a forced code acts only on schemas, authorisations
    // and, as 501, cancellations.
    Exige(m_modelo == Modelo::NFCe || rejeicaoForcada == 0, rejeicaoForcada,
          "Pedido recusado a mando do operador do simulador");
}

QString Sefaz::autorizacao(NoXml lote)
{
    // The notes are judged at once, but the sender gets only a receipt. The replies are stored as
    // the batch's document, which recibo hands over when asked.
    if (m_modelo == Modelo::NFe && lote.valor("indSinc") == "0") {
        QString protocolos;
        for (const NoXml nfe : lote.filhos("NFe"))
            protocolos += autoriza(nfe);
        // The key of the first note and the batch's number name the entry and its file.
        const QString chave = lote.busca("infNFe").atributo("Id").mid(3) + u'-' + lote.valor("idLote");
        const Assento registro = m_livro.assenta({.tipo = recebido, .chave = chave, .cStat = "103"}, protocolos);
        return resposta(lote, situacao(103, "Lote recebido com sucesso"),
                        "<infRec>" + el("nRec", registro.protocolo) + el("tMed", "1") + "</infRec>");
    }
    // A synchronous request must hold exactly one note. An NFC-e batch with indSinc 0 ends here
    // too.
    Exige(lote.valor("indSinc") == "1" && lote.filhos("NFe").size() == 1, 452,
          "Solicitada resposta assíncrona para Lote com somente 1 (uma) NFC-e");
    return resposta(lote, situacao(104, "Lote processado"), autoriza(lote.filho("NFe")));
}

QString Sefaz::autoriza(NoXml nfe)
{
    const NoXml ide = nfe.busca("ide");
    // Drops the three letters before the key in the Id.
    const QString chave = nfe.filho("infNFe").atributo("Id").mid(3);
    const QString numeracao =
        numeracaoDe(ide.valor("tpAmb"), nfe.busca("emit").valor("CNPJ"), ide.valor("mod"), ide.valor("serie"));
    const int numero = ide.valor("nNF").toInt();
    // A refusal here concerns one note: it is caught below and becomes that note's protNFe, so the
    // rest of the batch goes on.
    try {
        Exige(rejeicaoForcada == 0, rejeicaoForcada, "Nota recusada a pedido do operador do simulador");
        (m_modelo == Modelo::NFe ? ConfereNotaModelo55 : ConfereNota)(nfe, m_cadastro);
        Exige(!m_livro.porNumero(denegada, numeracao, numero, numero), 205,
              "NF-e está denegada na base de dados da SEFAZ");
        // Must come before the search for authorised numbers: a cancelled note keeps its
        // authorised entry and would otherwise answer 204.
        Exige(!m_livro.porChave(cancelada, chave), 218, "NF-e já está cancelada na base de dados da SEFAZ");
        if (const Assento* anterior = m_livro.porNumero(autorizada, numeracao, numero, numero)) {
            const QString recibo = "[nRec:" + anterior->protocolo + ']';
            // The same key means the note was sent again, 204; another key on the same number is a
            // conflict, 539.
            Exige(anterior->chave != chave, 204, "Duplicidade de NF-e " + recibo);
            throw Rejeicao{
                539, "Duplicidade de NF-e com diferença na Chave de Acesso [chNFe:" + anterior->chave + ']' + recibo};
        }
        Exige(!m_livro.porNumero(inutilizada, numeracao, numero, numero), 206,
              "NF-e já está inutilizada na Base de dados da SEFAZ");
    } catch (const Rejeicao& rejeicao) {
        return grupo("protNFe", "4.00",
                     "<infProt>" + cabecalho(ide.valor("tpAmb")) + el("chNFe", chave) + el("dhRecbto", AgoraNaSefaz())
                         + situacao(rejeicao) + "</infProt>");
    }
    // A note issued 25 hours ago is still authorised, but with 150.
    const char* const cStat = IdadeDe(ide.valor("dhEmi")) > prazoDeAutorizacao ? "150" : "100";
    // A denied note is entered too and holds its number, so sending that number again answers 205.
    return protocoloDe(m_livro.assenta({.tipo = denegacaoForcada ? denegada : autorizada,
                                        .chave = chave,
                                        .cStat = denegacaoForcada ? "302" : cStat,
                                        .numeracao = numeracao,
                                        .primeiro = numero,
                                        .ultimo = numero,
                                        .digest = nfe.valor("DigestValue")},
                                       nfe.xml()));
}

QString Sefaz::recibo(NoXml pedido)
{
    // Searching by type as well keeps a note's protocol from passing for a receipt.
    const Assento* lote = m_livro.porProtocolo(recebido, pedido.valor("nRec"));
    Exige(lote, 106, "Lote não localizado");
    return resposta(pedido, situacao(104, "Lote processado"), m_livro.documento(*lote));
}

QString Sefaz::consulta(NoXml pedido)
{
    const QString chave = pedido.valor("chNFe");
    Exige(DigitoDaChaveConfere(chave), 236, "Chave de Acesso com dígito verificador inválido");
    if (const Assento* nota = m_livro.porChave(denegada, chave))
        return resposta(pedido, situacao(110, "Uso Denegado"), el("chNFe", chave) + protocoloDe(*nota));
    const Assento* nota = m_livro.porChave(autorizada, chave);
    // A note of the other environment is answered as unknown.
    if (!nota || !nota->numeracao.startsWith(pedido.valor("tpAmb")))
        return resposta(pedido, situacao({217, "NF-e não consta na base de dados da SEFAZ"}), el("chNFe", chave));

    const QString dados = el("chNFe", chave) + protocoloDe(*nota);
    const Assento* cancelamento = m_livro.porChave(cancelada, chave);
    if (!cancelamento)
        return resposta(pedido, situacaoDaNota(*nota), dados);
    // The reply to the event is rebuilt from the stored document and its entry, so it shows the
    // original protocol and moment.
    const QString evento = m_livro.documento(*cancelamento);
    return resposta(
        pedido, situacao(101, "Cancelamento de NF-e homologado"),
        dados + grupo("procEventoNFe", "1.00", evento + eventoRegistrado(DocumentoXml(evento).raiz(), *cancelamento)));
}

QString Sefaz::evento(NoXml lote)
{
    QString retornos;
    // Each event is judged alone: a refused one gets its own reply, and the batch still answers
    // 128.
    for (const NoXml evento : lote.filhos("evento")) {
        try {
            // Every type but the letter goes to cancela, which refuses an unknown one with 491.
            retornos += evento.valor("tpEvento") == tipoCorrecao ? corrige(evento) : cancela(evento);
        } catch (const Rejeicao& rejeicao) {
            retornos += retornoDoEvento(evento, situacao(rejeicao), nullptr);
        }
    }
    return resposta(lote, situacao(128, "Lote de Evento Processado"), retornos);
}

const Assento& Sefaz::notaDoEvento(NoXml infEvento) const
{
    const QString chave = infEvento.valor("chNFe");
    // Positions 7 to 20 of the key hold the issuer's CNPJ, so the signature is checked against the
    // company that issued the note.
    ConfereAssinatura(infEvento, chave.mid(6, 14), m_cadastro);
    // For a first cancellation, the Id is ID, 110111, the key and 01.
    Exige(infEvento.atributo("Id")
              == "ID" + infEvento.valor("tpEvento") + chave + infEvento.valor("nSeqEvento").rightJustified(2, u'0'),
          572, "Erro Atributo ID do evento não corresponde a concatenação dos campos");
    Exige(infEvento.valor("CNPJ") == chave.mid(6, 14), 574, "O autor do evento diverge do emissor da NF-e");
    const Assento* nota = m_livro.porChave(autorizada, chave);
    Exige(nota, 494, "Chave de Acesso inexistente");
    // A moment in the future has a negative age; up to five minutes ahead is accepted, for clocks
    // that differ.
    Exige(IdadeDe(infEvento.valor("dhEvento")) >= -300, 578,
          "A data do evento não pode ser maior que a data do processamento");
    exigeSemRecusaForcada();
    // The reference leads into the ledger, so callers copy the entry before they add another.
    return *nota;
}

QString Sefaz::cancela(NoXml evento)
{
    Exige(evento.valor("tpEvento") == tipoCancelamento, 491, "O tpEvento informado inválido");
    Exige(evento.valor("nSeqEvento") == "1", 594, "O número de sequencia do evento informado é maior que o permitido");
    // A copy, to be turned into the cancellation's entry below; the authorised one stays as it is.
    Assento registro = notaDoEvento(evento.filho("infEvento"));
    Exige(!m_livro.porChave(cancelada, registro.chave), 573, "Duplicidade de Evento");
    // registro still holds the authorisation's protocol here; assenta replaces it later.
    Exige(evento.valor("nProt") == registro.protocolo, 222, "Protocolo de Autorização de Uso difere do cadastrado");
    const int prazo = m_modelo == Modelo::NFe ? prazoDeCancelamentoDaNFe : prazoDeCancelamentoDaNFCe;
    // The age runs from the authorisation, not from the issue. The operator can force this refusal
    // within the term.
    Exige(IdadeDe(registro.momento) <= prazo && rejeicaoForcada != 501, 501,
          "Prazo de cancelamento superior ao previsto na Legislação");

    // Key, numbering and digest carry over from the note; assenta gives the new protocol and
    // moment.
    registro.tipo = cancelada;
    registro.cStat = "135";
    return eventoRegistrado(evento, m_livro.assenta(registro, evento.xml()));
}

QString Sefaz::corrige(NoXml evento)
{
    Exige(m_modelo == Modelo::NFe, 784, "NFC-e não permite o evento de Carta de Correção");
    Assento registro = notaDoEvento(evento.filho("infEvento"));
    // Must run before the key gets its suffix, since cancellations are filed under the plain key.
    Exige(!m_livro.porChave(cancelada, registro.chave), 580, "O evento exige uma NF-e autorizada");
    Exige(evento.valor("nSeqEvento").toInt() <= 20, 594,
          "O número de sequencia do evento informado é maior que o permitido");
    // Each letter has its own key, ending in -01 for the first, so a note can have several and
    // only a repeated number counts as a duplicate.
    registro.chave += u'-' + evento.valor("nSeqEvento").rightJustified(2, u'0');
    Exige(!m_livro.porChave(corrigida, registro.chave), 573, "Duplicidade de Evento");

    registro.tipo = corrigida;
    registro.cStat = "135";
    return eventoRegistrado(evento, m_livro.assenta(registro, evento.xml()));
}

QString Sefaz::inutilizacao(NoXml pedido)
{
    const NoXml infInut = pedido.filho("infInut");
    // Pads with zeros on the left up to the width; the default of 0 leaves the text as it is.
    const auto campo = [&](const char* tag, int largura = 0) {
        return infInut.valor(tag).rightJustified(largura, u'0');
    };
    // Series 1 enters as 001 and number 15 as 000000015.
    const QString id = campo("cUF") + campo("ano") + campo("CNPJ") + campo("mod") + campo("serie", 3)
        + campo("nNFIni", 9) + campo("nNFFin", 9);
    // The series goes in without padding, as autoriza writes it; 001 in the place of 1 would miss
    // the notes already entered.
    const QString numeracao = numeracaoDe(campo("tpAmb"), campo("CNPJ"), campo("mod"), campo("serie"));
    const int primeiro = campo("nNFIni").toInt();
    const int ultimo = campo("nNFFin").toInt();
    ConfereAssinatura(infInut, campo("CNPJ"), m_cadastro);
    Exige(infInut.atributo("Id") == "ID" + id, 502,
          "Campo Id não corresponde à concatenação dos campos correspondentes");
    exigeSemRecusaForcada();
    Exige(primeiro <= ultimo, 224, "A faixa inicial é maior que a faixa final");
    // The same range also overlaps itself, so this must come first for a repeated request to
    // answer 563 and not 256.
    Exige(!m_livro.porChave(inutilizada, id), 563,
          "Já existe pedido de Inutilização com a mesma faixa de inutilização");
    Exige(!m_livro.porNumero(inutilizada, numeracao, primeiro, ultimo), 256,
          "Uma NF-e da faixa já está inutilizada na Base de dados da SEFAZ");
    // Cancelled notes count as well, through the authorised entry they keep.
    Exige(!m_livro.porNumero(autorizada, numeracao, primeiro, ultimo)
              && !m_livro.porNumero(denegada, numeracao, primeiro, ultimo),
          241, "Um número da faixa já foi utilizado");

    const Assento registro = m_livro.assenta({.tipo = inutilizada,
                                              .chave = id,
                                              .cStat = "102",
                                              .numeracao = numeracao,
                                              .primeiro = primeiro,
                                              .ultimo = ultimo},
                                             pedido.xml());
    QString faixa;
    for (const char* tag : {"ano", "CNPJ", "mod", "serie", "nNFIni", "nNFFin"})
        faixa += el(tag, campo(tag));
    // The moment comes from the ledger, so the reply agrees with the entry.
    return resposta(pedido, situacao(102, "Inutilização de número homologado"),
                    faixa + el("dhRecbto", registro.momento) + el("nProt", registro.protocolo));
}
