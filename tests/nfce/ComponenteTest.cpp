#include "nfce/ArquivosNFCe.h"
#include "nfce/ConfiguracaoNFCe.h"
#include "nfce/TextosNFCe.h"
#include "nfce/componente/Integrador.h"
#include "nfce/componente/TDfeNFCe.h"
#include "nfce/document/support/TesteDeNota.h"
#include "nfce/support/SefazDeTeste.h"
#include "platform/Digest.h"
#include "platform/Relogio.h"
#include "platform/Zip.h"
#include "support/ServidorLocal.h"

using testing::AllOf;
using testing::IsEmpty;
using testing::Not;
using testing::SizeIs;

namespace {

// A reply can hold a status for the lot and, further on, one for the note itself. The last one is
// taken: 104 followed by 100 answers 100.
QString cStatDe(const QString& resposta)
{
    return GetValorTag("cStat", resposta.mid(resposta.lastIndexOf("<cStat>")));
}

class ComponenteNFCe : public TesteDeNota {
protected:
    ComponenteNFCe()
    {
        PreparaPastaNFCe();
        componente.SetVersaoManual(vm60);
        componente.Ambiente = akProducao;
        componente.SetUF("sp");
        componente.CNPJ = "11222333000181";
        componente.CaminhoCertificado = sefaz.arquivo("loja.pfx");
        componente.SenhaCertificado = sefaz.linhaDe("loja.senha");
        componente.DanfceSettings.TokenNFCe = sefaz.linhaDe("csc");
        componente.ArquivoCA = sefaz.arquivo("autoridade.pem");
        componente.ServidorSimulado = sefaz.endereco();
        componente.ArquivoServidoresProd = PastaNFCe() + "nfceServidoresProd.ini";
        componente.ArquivoServidoresHom = PastaNFCe() + "nfceServidoresHom.ini";
        componente.DiretorioEsquemas = PastaNFCe() + "Esquemas";
    }

    // The fields are name=value pairs parted by semicolons, and they change the complete note
    // before it is signed, so the signature matches the altered content.
    QString assinada(const QString& campos = {}) { return componente.AssinarNota(notaCompleta(campos)); }
    QString envia(const QString& xml) { return cStatDe(componente.EnviarNFSincrono("1", xml)); }

    QString cancela(const NotaNaSefaz& autorizada)
    {
        return cStatDe(componente.CancelarNF({.chave = autorizada.chave,
                                              .protocolo = autorizada.protocolo,
                                              .justificativa = "Cancelamento de teste",
                                              .dataHora = DataHoraXml(Agora())}));
    }

    PedidoInutilizarNF faixa(const QString& primeiro, const QString& ultimo)
    {
        // The values go by position, so a field inserted in PedidoInutilizarNF would shift them.
        // The year has two digits, and 65 is the model of the NFC-e.
        return {{}, Hoje().toString("yy"), componente.CNPJ, "65", "1", primeiro, ultimo, "Numeração pulada por engano"};
    }

    // Declared before the component, so the server is built first and outlives it.
    SefazDeTeste sefaz;
    TDfeNFCe componente;
};

TEST_F(ComponenteNFCe, TheShippedAddressFilesServeEveryStateInBothEnvironments)
{
    const QString estados = "AC AL AM AP BA CE DF ES GO MA MG MS MT PA PB PE PI PR RJ RN RO RR RS SC SE SP TO";
    // This note is signed but never sent. The 494 expected for its cancellation therefore shows
    // that the request reached the server and found no such note.
    const NotaNaSefaz inexistente{.chave = GetChaveDoId(assinada()), .protocolo = QString(15, u'1')};
    for (const TAmbienteKind ambiente : {akProducao, akHomologacao}) {
        componente.Ambiente = ambiente;
        const Ini enderecos(ambiente == akProducao ? componente.ArquivoServidoresProd
                                                   : componente.ArquivoServidoresHom);
        for (const QString& uf : estados.split(u' ')) {
            SCOPED_TRACE(qPrintable(uf));
            componente.SetUF(uf);
            EXPECT_EQ(cStatDe(componente.StatusDoServico()), "107");
            EXPECT_EQ(cancela(inexistente), "494");
            for (const char* servico :
                 {"NfeRecepcao4", "NfeConsulta4", "NfeInutilizacao4", "NfeStatusServico4", "nfeRecepcaoEvento4"})
                EXPECT_TRUE(enderecos.le(uf, servico).startsWith("https://")) << servico;
            // The two consultation addresses are kept the other way round from the services: the
            // section is the kind of address and the key is the state.
            EXPECT_NE(enderecos.le("URLQRCODE", uf), "");
            EXPECT_NE(enderecos.le("URLCONSULTACHAVE", uf), "");
        }
    }

    // Without the simulator setting, the request goes to the address in the file.
    LerGravarIni(componente.ArquivoServidoresHom, "TO", "NfeStatusServico4", sefaz.endereco() + "/NfeStatusServico4");
    // The loops end at akHomologacao and TO, which is why the entry just rewritten is that state's
    // in that file.
    componente.ServidorSimulado.clear();
    EXPECT_EQ(cStatDe(componente.StatusDoServico()), "107");
}

TEST_F(ComponenteNFCe, TheSimulatorRefusesWhatTheAuthorityRefuses)
{
    // The product is changed after signing, so the digest no longer matches. The change of vTroco
    // below is made before signing, and is refused for its amount instead.
    EXPECT_EQ(envia(assinada().replace("Pao de queijo", "Pao de quiabo")), "297");
    EXPECT_EQ(envia(assinada("vICMS_W04=3.61")), "532");
    EXPECT_EQ(envia(assinada("vNF_W16=19.00")), "610");
    EXPECT_EQ(envia(componente.AssinarNota(notaCompleta().replace("<vTroco>5.00", "<vTroco>4.00"))), "869");
    EXPECT_EQ(envia(assinada("tpAmb_B24=2")), "373");
    EXPECT_EQ(envia(assinada()), "100");
    // Needs the authorisation just above: the same number with another cNF has another key, and
    // counts as a duplicate with a different key.
    EXPECT_EQ(envia(assinada("cNF_B03=999")), "539");
    EXPECT_EQ(cStatDe(componente.InutilizarNF(faixa("200", "210"))), "102");
    // The number 205 lies within the range 200 to 210 voided just before.
    EXPECT_EQ(envia(assinada("nNF_B08=205")), "206");

    LerGravarIni(componente.ArquivoServidoresProd, "SP", "SoapActionStatus", "");
    EXPECT_THAT(falhaDe([&] { componente.StatusDoServico(); }), Contem("Unknown action"));
    GravaArquivo(pasta + "estranho.pfx", Credencial::emite({.titular = "X:11222333000181"}).pkcs12("1"));
    componente.CaminhoCertificado = pasta + "estranho.pfx";
    componente.SenhaCertificado = "1";
    // The status action is still blank in the address file, so getting this message instead of the
    // earlier one shows that the certificate is refused before the action is looked at.
    EXPECT_THAT(falhaDe([&] { componente.StatusDoServico(); }), Contem("não aceitou o certificado da loja"));
}

TEST_F(ComponenteNFCe, ABadRequestIsRefusedBeforeAnythingIsSent)
{
    const QString nota = assinada();
    const QString chave = GetChaveDoId(nota);
    const QString protocolo(15, u'1');
    const QString motivo = "Cancelamento de teste";
    // Each request is paired with a part of its expected message, and several sit just past a
    // limit: 51 notes against 50, a justification of 14 characters against 15, a protocol of 14
    // digits against 15. They run in order on one component, and the last two leave it changed, so
    // the shortened CNPJ has to stay at the end.
    const std::pair<std::function<void()>, QString> casos[]{
        {[&] { componente.SetUF("XX"); }, "a sigla da UF XX, é inválida."},
        {[&] { componente.AssinarNota(notaCompleta().repeated(51)); }, "mais de 50 notas"},
        {[&] { assinada("xJust_B29=Sem conexao com Internet"); }, "556 - Rejeição"},
        {[&] { assinada("tpEmis_B22=9"); }, "557 - Rejeição"},
        {[&] { assinada("tpEmis_B22=9;xJust_B29=Sem internet.."); }, "no mínimo 15"},
        {[&] { envia(nota + nota); }, "somente uma NFCe"},
        {[&] {
             componente.CancelarNF({chave, protocolo.left(14), motivo});
         },
         "protocolo deve ter 15"},
        {[&] {
             componente.CancelarNF({chave, protocolo, motivo, {}, 1, "-3:00"});
         },
         "Fuso Horario"},
        {[&] { componente.InutilizarNF(faixa("1", "10002")); }, "[I04]"},
        {[&] { componente.InutilizarNF(faixa("0", "1")); }, "nNFIni"},
        {[&] { componente.ConsultarNF("</chNFe>"); }, "não confere com o esquema"},
        {[&] { componente.MaxSizeLoteEnvio = 1, envia(notaCompleta()); }, "não possui assinatura"},
        {[&] { componente.CNPJ.chop(1), componente.StatusDoServico(); }, "O CNPJ não possui 14 digitos."},
    };
    for (const auto& [pedido, mensagem] : casos)
        EXPECT_THAT(falhaDe(pedido), Contem(mensagem));
    // Sent lots and their replies are written to Log, as the oversize test relies on, so an empty
    // folder tells that nothing went out.
    EXPECT_THAT(ListaArquivos(pasta + "Log", "*"), IsEmpty());
}

TEST_F(ComponenteNFCe, TheCertificateChosenByItsHashSigns)
{
    EXPECT_EQ(componente.VersaoManual(), vm60);
    EXPECT_EQ(envia(assinada()), "100");
    const QString hash = componente.HashCertificado();
    EXPECT_NE(hash, "");
    componente.SetHashCertificado(hash);
    EXPECT_THAT(assinada(), Contem("<X509Certificate>"));
}

TEST_F(ComponenteNFCe, AnOversizeLotGoesZippedAndLeavesItsRecipientFile)
{
    QStringList gravados;
    componente.OnXmlDestinatario = [&](const QString& arquivo) { gravados << arquivo; };
    // A limit of 1 makes whatever lot is sent oversize.
    componente.MaxSizeLoteEnvio = 1;
    componente.IdCSRT = "01";
    componente.CSRT = QString(36, u'A');
    // Only the zipped operation can get through.
    LerGravarIni(componente.ArquivoServidoresProd, "SP", "SoapActionEnviarSincrono", "none");
    const QString nota =
        assinada("CNPJ_ZD02=11222333000181;xContato_ZD04=Suporte;email_ZD05=a@example.com;fone_ZD06=1130001000");
    const QString chave = GetChaveDoId(nota);
    // The hash is the Base64 of the SHA-1 digest of the CSRT followed by the access key, so it
    // differs from note to note.
    EXPECT_EQ(GetValorTag("hashCSRT", nota), Sha1((componente.CSRT + chave).toLatin1()).toBase64());
    EXPECT_EQ(envia(nota), "100");
    EXPECT_EQ(envia(nota), "204");
    // The second sending was refused as a duplicate and must not write another file. The assertion
    // stops the test here because gravados[0] is read next.
    ASSERT_THAT(gravados, SizeIs(1));

    const QString nfeProc = IDfeUtilitarios::ReadTextFile(gravados[0]);
    // Rebuilding the file from the logged lot and reply must give the same text as the one written
    // on sending. Both index 0 entries have to belong to the authorised sending, not to the one
    // that ended in 204.
    EXPECT_EQ(componente.GerarXMLEnvioDestinatario(chave, ListaArquivos(pasta + "Log", "*-lot.xml")[0],
                                                   ListaArquivos(pasta + "Log", "*-ret.xml")[0], pasta + "copia.xml"),
              nfeProc);
    QStringList erros;
    componente.ValidarArquivoXmlDestinatario(nfeProc, &erros);
    EXPECT_THAT(erros.join(u' '), Not(Contem("digVal")));
    // The replacement works on a copy, as nfeProc is const. Both validations share the list of
    // errors, so the new message is looked for at its end.
    EXPECT_FALSE(
        componente.ValidarArquivoXmlDestinatario(QString(nfeProc).replace("<digVal>", "<digVal>AAAA"), &erros));
    EXPECT_THAT(erros.last(), Contem("difere do digVal"));
}

TEST_F(ComponenteNFCe, AnAuthorisationIsNotLostWhenItsFileCannotBeWritten)
{
    QString aviso;
    componente.OnFalhaAoGuardar = [&](const Erro& erro) { aviso = erro.mensagem(); };
    const auto arquivoDe = [&](const QString& nota) {
        return pasta + "XmlDestinatario/" + GetChaveDoId(nota) + "-nfce.xml";
    };
    const QString nota = assinada(), seguinte = assinada("nNF_B08=124");
    // A folder with the file's own name stands in the way, so the write fails while the
    // authorisation still answers 100.
    CriaPasta(arquivoDe(nota));
    EXPECT_EQ(envia(nota), "100");
    EXPECT_THAT(aviso, Contem("-nfce.xml"));

    // The handler clears the way by removing the folder. The file can then exist only if the
    // component writes again after the handler returns.
    componente.OnFalhaAoGuardar = [&](const Erro&) { QDir().rmdir(arquivoDe(seguinte)); };
    CriaPasta(arquivoDe(seguinte));
    EXPECT_EQ(envia(seguinte), "100");
    EXPECT_TRUE(QFileInfo(arquivoDe(seguinte)).isFile()) << "nobody tries again once the way is clear";
}

TEST_F(ComponenteNFCe, EveryOperationWorksThroughTheIntegrador)
{
    // Direct requests would go to this address, where no test server listens, so the successes
    // below must have come through the Integrador's folders.
    componente.ServidorSimulado = "https://127.0.0.1:1";
    componente.Integrador.Ativar = true;
    componente.Integrador.NumeroSessao = 4321;
    EXPECT_THAT(falhaDe([&] { componente.StatusDoServico(); }), Contem("não podem ser vazias"));

    componente.Integrador.SetDiretorioEntrada(sefaz.arquivo("integrador/entrada"));
    componente.Integrador.SetDiretorioSaida(sefaz.arquivo("integrador/saida"));
    componente.Integrador.TimeOut = 60;
    // A reply with another identifier, 7, waits in the output folder. The component must pass over
    // it and leave it there: it is the one file counted at the end, its own replies having been
    // removed.
    GravaArquivo(sefaz.arquivo("integrador/saida/alheia.xml"),
                 "<Integrador><Identificador><Valor>7</Valor></Identificador></Integrador>");
    EXPECT_EQ(cStatDe(componente.StatusDoServico()), "107");
    ASSERT_EQ(envia(assinada()), "100");
    EXPECT_EQ(cStatDe(componente.ConsultarNF(sefaz.notas()[0].chave)), "100");
    EXPECT_EQ(cancela(sefaz.notas()[0]), "135");
    EXPECT_EQ(cStatDe(componente.InutilizarNF(faixa("5", "5"))), "102");
    // Five requests were answered, but three files are expected: the status and the query
    // authorise or register nothing to hand over.
    EXPECT_THAT(ListaArquivos(pasta + "XmlDestinatario", "*"), SizeIs(3));
    EXPECT_THAT(ListaArquivos(sefaz.arquivo("integrador/saida"), "*"), SizeIs(1));

    LerGravarIni(componente.ArquivoServidoresProd, "SP", "TargetNamespaceStatus", "none");
    EXPECT_THAT(falhaDe([&] { componente.StatusDoServico(); }), Contem("Integrador não respondeu corretamente"));
    sefaz.foraDoAr();
    // With the server down no reply will come, and a timeout of 0 spares the test the wait of 60
    // set earlier.
    componente.Integrador.TimeOut = 0;
    EXPECT_THAT(falhaDe([&] { componente.StatusDoServico(); }), Contem("Não obteve retorno do Integrador"));
}

TEST_F(Teste, OldAddressFilesAreReplacedOnlyWhenBothDownloadsAreSound)
{
    // Port 0 lets the system choose a free port, and the script prints it, flushed at once, so
    // that it can be read while the server runs. The handler serves the script's working
    // directory.
    const ServidorLocal site(R"(
import http.server, ssl
server = http.server.HTTPServer(("127.0.0.1", 0), http.server.SimpleHTTPRequestHandler)
tls = ssl.SSLContext(ssl.PROTOCOL_TLS_SERVER)
tls.load_cert_chain("certificado.pem", "chave.pem")
server.socket = tls.wrap_socket(server.socket, server_side=True)
print(server.server_port, flush=True)
server.serve_forever()
)");
    const auto publica = [&](const QString& ambiente, const QByteArray& conteudo) {
        GravaArquivo(site.arquivo("nfceServidores" + ambiente + ".zip"), CompactaZip({{"servidores.ini", conteudo}}));
    };
    // Each call starts again from two old files, aged by touch, and joins their contents after the
    // update: "antigoantigo" means that neither was replaced.
    const auto aposAtualizar = [&](int horas) {
        TDfeNFCe componente;
        componente.ArquivoCA = site.arquivo("certificado.pem");
        componente.EnderecoAtualizacao = "https://" + site.endereco();
        for (const QString nome : {"prod.ini", "hom.ini"}) {
            GravaArquivo(pasta + nome, "antigo");
            Executa("touch", {"-d", QString("%1 hours ago").arg(horas), pasta + nome});
        }
        componente.ArquivoServidoresProd = "prod.ini";
        componente.ArquivoServidoresHom = "hom.ini";
        componente.UpdateIniServidores();
        return QString(LeArquivo(pasta + "prod.ini") + LeArquivo(pasta + "hom.ini"));
    };
    publica("Prod", LeArquivo(":/nfce/nfceServidoresProd.ini"));
    // The production file is published as the homologation one too, so one of the two downloads is
    // wrong and both old files must stay.
    publica("Hom", LeArquivo(":/nfce/nfceServidoresProd.ini"));
    EXPECT_EQ(aposAtualizar(4), "antigoantigo");
    publica("Hom", LeArquivo(":/nfce/nfceServidoresHom.ini"));
    // Now both downloads are sound, but files three hours old are still too recent to be replaced;
    // at four hours they are.
    EXPECT_EQ(aposAtualizar(3), "antigoantigo");
    EXPECT_THAT(aposAtualizar(4), AllOf(Contem("[SP]"), Not(Contem("antigo"))));
}

TEST(TextosNFCe, TextsAndTimesTakeTheLayoutsForms)
{
    EXPECT_EQ(ExtraiTag("  <A>1</a><a>2</a>", "<a", "</a"), "1");
    EXPECT_EQ(ExtraiTag("1</a>", "<a", "</a"), "");
    EXPECT_EQ(RemoveCaracteresInvalidos(" José & Cia. "), "Jose  Cia.");
    EXPECT_EQ(NomeDoProdutoNaNota("ÁGUA 1,5L & PACK 12+3 (50%) 2*3:4"), "AGUA 1,5L  PACK 12+3 (50%) 2*3:4");
    // The whole number is set apart from its fraction, as 1½ run together would read 11/2.
    EXPECT_EQ(NomeDoProdutoNaNota("CANO ½ JOELHO 1½ ¾"), "CANO 1/2 JOELHO 1 1/2 3/4");
    EXPECT_EQ(GeraCodigoNumerico({9, 5, 7, 42}), "95742123");

    // In a POSIX TZ the number counts hours west of Greenwich, so AMT4 is -04:00. The time read,
    // 09:00 at -03:00, is 12:00 UTC and thus 08:00 there. The C library takes up the changed
    // variable through tzset.
    for (const auto& [fuso, texto] :
         {std::pair{"AMT4", "2026-03-05T08:00:00-04:00"}, {"UTC0", "2026-03-05T12:00:00+00:00"}}) {
        qputenv("TZ", fuso);
        tzset();
        EXPECT_EQ(DataHoraXml(LeDataHoraXml("2026-03-05T09:00:00-03:00")), texto);
    }
}

} // namespace
