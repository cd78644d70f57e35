/*
 * Checks how a signed note and its protocol are joined into the XML meant for the recipient.
 * envia() lays out the logs of a transmission and an index file named after the access key or the
 * receipt; the generator follows that index to both logs and writes its result in the Xml folder.
 * The tests then look at which files remain there, which were announced and what they contain. The
 * last test joins a cancellation with its reply from text, without the index.
 */
#include "nfce/document/XmlDestinatario.h"
#include "nfce/document/IDfeUtilitarios.h"
#include "nfce/document/XmlLogs.h"
#include "nfce/document/support/TesteDeNota.h"
#include "platform/Arquivos.h"

namespace {

class XmlDestinatario : public TesteDeNota {
protected:
    XmlDestinatario()
    {
        gerador.DiretorioLog = pasta + "Log/";
        gerador.DiretorioXmlDestinatario = pasta + "Xml/";
        gerador.Template = IDfeUtilitarios::ReadTextFile(modelos + "envioxml_dest.xml");
        gerador.OnXmlDestinatario = [this](const QString& arquivo) { anunciados << QFileInfo(arquivo).fileName(); };
    }

    void envia(const QString& indice, const QString& notas, const QStringList& protocolos)
    {
        // The three arguments are filled in a single pass, so a percent sign in the body is not
        // taken for a placeholder.
        const auto em = [](const QString& raiz, const QString& corpo) {
            return QString("<%1 xmlns=\"%2\">%3</%1>").arg(raiz, NamespaceNFe, corpo).toUtf8();
        };
        GravaArquivo(pasta + "Log/envio.xml", em("enviNFe", notas));
        GravaArquivo(pasta + "Log/retorno.xml",
                     em("ret", "<protNFe>" + protocolos.join("</protNFe><protNFe>") + "</protNFe>"));
        // The index points to the send log. A name of 44 characters is an access key, whose reply
        // is read from LogRetorno; a shorter one is a receipt, whose reply is read from
        // LogConsultaRecibo.
        GravaArquivo(pasta + "Xml/" + indice, "env-lot=envio.xml\r\n");
        (indice.size() == 44 ? gerador.LogRetorno : gerador.LogConsultaRecibo) = "retorno.xml";
    }

    QStringList gravados() const { return QDir(pasta + "Xml").entryList(QDir::Files); }

    TDfeNFCeXmlDestinatario gerador;
    QStringList anunciados;
    // Must stay above chave: members are initialised in order of declaration, and the key is read
    // from this text.
    const QString assinada = assina(notaCompleta());
    const QString chave = GetChaveDoId(assinada);
};

} // namespace

TEST_F(XmlDestinatario, TheNoteAndItsProtocolGoInByteForByte)
{
    // With no index file there is nothing to do, and that is not an error.
    gerador.GerarPorReciboOuChave(chave);
    EXPECT_EQ(gravados(), QStringList());

    envia(chave, assinada, {protocoloDe(assinada, 150)});
    EXPECT_EQ(TDfeNFCeXMLLogs::ChavesDoLog("envio.xml", pasta + "Log"), QStringList{chave});
    gerador.GerarPorReciboOuChave(chave);
    // Success also removes the index, so the note is the sole file left.
    EXPECT_EQ(gravados(), QStringList{chave + "-nfce.xml"});
    EXPECT_EQ(anunciados, gravados());
    const QByteArray arquivo = LeArquivo(pasta + "Xml/" + chave + "-nfce.xml");
    // Compared as bytes, because a change inside the signed part would break the signature that
    // xmlsec then verifies.
    EXPECT_EQ(arquivo, nfeProcDe(assinada, 150).toUtf8());
    EXPECT_EQ(queixasDoXmlsec(arquivo), "");
}

TEST_F(XmlDestinatario, ARejectionOrAnotherDigestGivesNoNoteAndKeepsTheIndex)
{
    envia(chave, assinada, {protocoloDe(assinada, 539)});
    gerador.GerarPorReciboOuChave(chave);
    EXPECT_EQ(gravados(), QStringList{chave});

    // A protocol whose digest differs from the note's, or is empty, must not be joined to it. The
    // index stays and an Erro- file appears beside it; the second round leaves the same two names.
    for (const QString digest : {"outro", ""}) {
        envia(chave, assinada, {protocoloDe(assinada).replace(GetValorTag("DigestValue", assinada), digest)});
        gerador.GerarPorReciboOuChave(chave);
        EXPECT_EQ(gravados(), QStringList({chave, "Erro-" + chave}));
    }
    EXPECT_EQ(anunciados, QStringList());
    EXPECT_EQ(LeArquivo(pasta + "nfce_exception.log").count("difere do digVal"), 2);
    EXPECT_THAT(falhaDe([&] { gerador.GerarPorReciboOuChave("../../../../etc"); }), Contem("não se refere"));
}

TEST_F(XmlDestinatario, AReceiptWritesEachAuthorisedAndDeniedNote)
{
    const QString negada = assina(notaCompleta("nNF_B08=124"));
    const QString rejeitada = assina(notaCompleta("nNF_B08=125"));
    // The protocols come in another order than the notes, so they have to be paired by key, not by
    // position. Status 225 yields no file, 301 yields a -den file, and the index goes although one
    // note was rejected.
    envia("351000000000001", assinada + negada + rejeitada,
          {protocoloDe(rejeitada, 225), protocoloDe(negada, 301), protocoloDe(assinada)});
    gerador.GerarPorReciboOuChave("351000000000001");
    EXPECT_EQ(gravados(), QStringList({chave + "-nfce.xml", GetChaveDoId(negada) + "-den.xml"}));
}

TEST_F(XmlDestinatario, ACancellationIsJoinedOnlyWithItsOwnAcceptance)
{
    const QString evento = "<evento versao=\"1.00\"><infEvento Id=\"ID110111" + chave + "01\"><chNFe>" + chave
        + "</chNFe><tpEvento>110111</tpEvento></infEvento></evento>";
    const auto retEvento = [](const QString& chNFe, const QString& cStat) -> QString {
        return "<retEvento><infEvento><cStat>" + cStat + "</cStat><chNFe>" + chNFe + "</chNFe></infEvento></retEvento>";
    };
    TDfeNFCeEventoXmlCancelamentoDestinatario cancelamento;
    cancelamento.IdEvento = "110111" + chave + "01";
    cancelamento.Template = "<proc>%s%s</proc>";
    // The request arrives with a declaration and an envelope around it; the result must hold the
    // bare event, unchanged.
    cancelamento.SetLogPedido("<?xml version=\"1.0\"?><envEvento xmlns=\"" + NamespaceNFe + "\">" + evento
                              + "</envEvento>");
    const auto com = [&](const QString& retorno) {
        // The outer 128 is the status of the batch. Acceptance has to be judged by the status
        // inside the event's own reply: 155 is joined, 501 is refused.
        cancelamento.SetLogRetornoEvento("<retEnvEvento><cStat>128</cStat>" + retorno + "</retEnvEvento>");
        return cancelamento.GerarXmlCancelamentoDestinatario();
    };
    EXPECT_EQ(com(retEvento(chave, "155")), "<proc>" + evento + retEvento(chave, "155") + "</proc>");
    EXPECT_THAT(falhaDe([&] { com(retEvento(chave, "501")); }), Contem("homologado"));
    // An accepted reply for another key is refused too, and so is a batch that carries no event
    // reply.
    EXPECT_THAT(falhaDe([&] { com(retEvento("1", "135")); }), Contem("não confere"));
    EXPECT_THAT(falhaDe([&] { com(""); }), Contem("Retorno de Cancelamento é inválido"));
}
