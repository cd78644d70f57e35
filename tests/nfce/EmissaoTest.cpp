/*
 * Runs the issuing, cancelling and voiding of NFC-e notes against a simulated authority, from the
 * till and from the back office. A test usually lets emite write a sale under the next code and
 * issue its note, then compares three views: the till's record (gravada), the notes the simulator
 * holds (sefaz.notas) and the messages the operator saw. The back-office tests go on from there:
 * exporta copies the same sale to the central database, and retaguarda sends, repairs or cancels
 * its note, with evento giving the outcome. The simulator, the emitter and the sale counter are
 * shared by both fixtures through ComEmissor. Much depends on order, because a simulator mode, a
 * setting or a clock change stays in force for the steps that follow it.
 */
#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/PastaCompartilhada.h"
#include "core/Sessao.h"
#include "fiscal_files/escrituracao/TributosGravados.h"
#include "nfce/ArquivosNFCe.h"
#include "nfce/GuardaNotas.h"
#include "nfce/NFCeDao.h"
#include "nfce/NFCeDbf.h"
#include "nfce/RespostaSefaz.h"
#include "nfce/document/PastaDeCertificados.h"
#include "nfce/forms/FormNFCe_DadosCertificado.h"
#include "nfce/support/SefazDeTeste.h"
#include "nfce/support/VendaDeTeste.h"
#include "platform/Relogio.h"
#include "platform/Xml.h"
#include "support/Tela.h"
#include "till_state/support/TesteComCaixa.h"

using testing::AllOf;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;
using testing::SizeIs;

namespace {

// Holds markup characters and an accented letter on purpose: it goes into the XML of cancellations
// and voidings, which must stay well-formed and valid against the schema.
const QString justificativa = "Cliente desistiu <já> & foi embora";

/// The texts of every element with each of those names under the first `grupo`, joined by blanks.
QString valores(const QString& xml, const char* grupo, std::initializer_list<const char*> tags)
{
    const DocumentoXml documento(xml);
    QStringList textos;
    // The outer loop runs over the names, so the result is grouped by tag and not by element: two
    // payments asked for as tPag, vPag give "01 02 5.00 55.00". A tag that is absent adds nothing,
    // not even a blank, which is how the tests show that an element was left out.
    for (const char* tag : tags) {
        for (const NoXml no : documento.raiz().busca(grupo).buscaTodos(tag))
            textos << no.texto();
    }
    return textos.join(u' ');
}

// The value carries its offset from UTC and QDateTime compares instants, so the result can be
// compared with a time read from the database.
QDateTime emissaoDe(const QString& xml)
{
    return QDateTime::fromString(valores(xml, "ide", {"dhEmi"}), Qt::ISODate);
}

/// What xmllint holds against a file; nothing when the official schemas are not at hand.
QString queixasDoEsquema(const QString& arquivo, const QString& xsd)
{
    // The variable names the folder of the .xsd files. When it is unset, xmllint is not started
    // and a default Execucao takes the place of its result, so comparisons with "" hold without
    // any validation having run.
    const QString esquemas = qEnvironmentVariable("NFE_ESQUEMAS");
    const Execucao leitura =
        esquemas.isEmpty() ? Execucao{} : Executa("xmllint", {"--noout", "--schema", esquemas + u'/' + xsd, arquivo});
    return leitura.codigo == 0 ? QString() : leitura.erros;
}

// Base has to supply base, caixa, pasta and operador. They are reached through this-> because
// names inherited from a template parameter are not looked up otherwise.
template <class Base>
class ComEmissor : public Base {
protected:
    bool emite(const VendaDeTeste& venda = {})
    {
        // The counter goes up before the sale is written, so the first sale has code 1 and codigo
        // keeps naming the latest sale until the next call. A test that wants to issue the same
        // sale again must therefore call the emitter directly.
        venda.grava(this->base, ++codigo);
        // The line break, the symbol and the trailing blank in infCpl test how free text is
        // cleaned: for sale 1 the note is expected to hold "Venda 1   |". The amount received is
        // always 50, while the change comes from the sale.
        return emissor.EmiteNFCe({.venda = codigo,
                                  .infCpl = "Venda " + QString::number(codigo) + "\r\n☕ | ",
                                  .troco = venda.troco,
                                  .recebido = 50});
    }

    /// The XML that the authority holds for a sale that it must authorise.
    QString autorizada(const VendaDeTeste& venda = {})
    {
        // These are EXPECTs because ASSERT cannot be used in a function that returns a value. The
        // run therefore goes on after a failure, and value() then yields an empty note where an
        // index would be out of range.
        EXPECT_TRUE(emite(venda));
        EXPECT_EQ(gravada().nfce_cstat, "100")
            << qPrintable(this->operador.mensagens.join(u'\n') + gravada().nfce_motivo);
        return sefaz.notas().value(sefaz.notas().size() - 1).xml;
    }

    // Reads the till's table anew at each call, so it shows what the latest operation stored. The
    // caller gets a copy and may alter its fields without touching the record. The sale must
    // exist.
    VendaDbf gravada() { return this->base.venda.localiza(&VendaDbf::codigo, codigo).value(); }

    // Sets up the shared network folder inside the test's own folder. The path has to be in the
    // configuration file before Carrega reads it. The result is the archive folder below it, with
    // its final slash, ready for names to be appended.
    QString criaPastaOnLine()
    {
        GravaArquivo(this->pasta + "rede/config.ini", "");
        LerGravarIni(ArquivoDeConfiguracao(), "OUTROS", "PathOnLine", this->pasta + "rede/");
        tConfig::Carrega();
        return this->pasta + "rede/nfce_bak/";
    }

    // Declared before emissor, so the simulator is built first and destroyed last. The fixtures
    // configure the till in their constructor bodies, when emissor already exists, so the emitter
    // has to work with settings made after its construction.
    SefazDeTeste sefaz;
    tNFCeDbf emissor{this->caixa};
    int codigo = 0;
};

// The till on its own, with no central database: the simulator's settings go straight into the
// till's tables.
class NFCeDoCaixa : public ComEmissor<TesteComCaixaSemBanco> {
protected:
    NFCeDoCaixa() { sefaz.configuraCaixa(base); }

    // Changes the record of store 1 in the till's tables. The next issue has to work with the new
    // values, as the tests change regime, certificate or address between two sales of the same
    // emitter.
    void alteraLoja(const std::function<void(FilialDbf&)>& alteracao)
    {
        base.filiais.alteraOnde(&FilialDbf::codigo, 1, alteracao);
    }
};

// The till together with the central database. The simulator's settings are written centrally, and
// publica must come after them so that what it publishes already includes them.
class NFCeDaRetaguarda : public ComEmissor<TesteComCaixa> {
protected:
    NFCeDaRetaguarda()
    {
        sefaz.configuraCaixa(banco);
        publica();
    }

    /// The till's last sale as the central database gets it, under the same code.
    void exporta(const VendaDeTeste& venda = {})
    {
        // Uses the current codigo without advancing it, so it belongs after emite and needs the
        // same sale as argument; otherwise the two databases would hold different sales under one
        // code. Key and status are taken from the till's record as it stands at that moment.
        venda.grava(banco, codigo);
        usp_IncEvento_Nfce(banco,
                           {.venda = codigo,
                            .registro = "V",
                            .chave = gravada().nfce_chave,
                            .cStat = gravada().nfce_cstat,
                            .serie = 1,
                            .numero = codigo});
    }

    /// As on a machine that sent none of the notes.
    static void esqueceEnvios()
    {
        // Till and back office run in one process and share these folders. Without this step the
        // back office would find the files that the till's own sending left behind.
        ApagaArquivos(PastaXmlDestinatario(), "*");
        ApagaArquivos(PastaNFCe() + "Log", "*", Subpastas::Sim);
    }

    EventoNFCe evento()
    {
        // A sale has a single event row that is updated in place. The count is checked at each
        // call, so an operation that added a second row would be noticed here.
        EXPECT_EQ(banco.escalar("SELECT count(*) FROM eventos_nfce WHERE codvnd = $1", {codigo}).inteiro(), 1);
        return EventoDaVenda(banco, codigo).value();
    }

    // The key in the central sale, which may differ from gravada().nfce_chave: the back office can
    // settle on another note while the till's record keeps the key it printed.
    QString chaveDaVenda() { return banco.escalar("SELECT nfce_chv FROM venda WHERE codigo = $1", {codigo}).texto(); }

    // Works on the central database, so its results are read through evento() and chaveDaVenda();
    // gravada() still shows what the till knows.
    tNFCeDao retaguarda{banco};
};

TEST_F(NFCeDoCaixa, ADiscountedSaleIsAuthorisedWithAFileThatOutsideReadersAccept)
{
    const QString xml = autorizada();
    // Goods of 50.00 less a discount of 5.00 give a note of 45.00. ICMS falls on 18.00 of that, at
    // 18%: 3.24.
    EXPECT_EQ(valores(xml, "total", {"vBC", "vICMS", "vProd", "vDesc", "vNF", "vTotTrib"}),
              "18.00 3.24 50.00 5.00 45.00 1.35");
    // The 50.00 received is declared in full, and the 5.00 of change separately, so that 50.00 -
    // 5.00 equals the note's 45.00.
    EXPECT_EQ(valores(xml, "pag", {"tPag", "vPag", "vTroco"}), "01 50.00 5.00");
    EXPECT_EQ(valores(xml, "infNFe", {"CFOP", "NCM", "CEST", "infCpl"}),
              "5102 5405 09012100 22030000 0302100 Venda 1   |");
    EXPECT_EQ(std::tuple(gravada().nfce_chave, gravada().nfce_nprot, gravada().nfce_amb),
              std::tuple(sefaz.notas()[0].chave, sefaz.notas()[0].protocolo, "H"));
    EXPECT_THAT(operador.mensagens, IsEmpty());

    const QString nfeProc = PastaXmlDestinatario() + gravada().nfce_chave + "-nfce.xml";
    EXPECT_EQ(queixasDoEsquema(nfeProc, "procNFe_v4.00.xsd"), "");
    // Checks the signature with a tool independent of the program. The option --id-attr tells
    // xmlsec1 that Id on infNFe is an identifier; without a DTD it could not resolve the reference
    // that the signature makes to that element.
    EXPECT_EQ(Executa("xmlsec1",
                      {"--verify", "--trusted-pem", sefaz.arquivo("autoridade.pem"), "--id-attr:Id", "infNFe", nfeProc})
                  .codigo,
              0);

    // Asking again for a sale that is already authorised reports success without sending anything:
    // the simulator still holds one note.
    EXPECT_TRUE(emissor.EmiteNFCe({.venda = codigo}));
    EXPECT_THAT(sefaz.notas(), SizeIs(1));

    // Above the sub-limit the taxes are those of the normal regime.
    alteraLoja([](FilialDbf& loja) { loja.enquadfisco = 2; });
    EXPECT_EQ(valores(autorizada(), "infNFe", {"CRT", "vNF"}) + valores(xml, "total", {"vICMS"}), "2 45.003.24");

    // In this regime the items carry a CSOSN instead of a CST, and the totals show neither a base
    // nor ICMS. The amount of the note stays at 45.00.
    alteraLoja([](FilialDbf& loja) { loja.enquadfisco = 1; });
    const QString doSimples = autorizada();
    EXPECT_EQ(valores(doSimples, "infNFe", {"CSOSN", "CRT", "vTroco"}), "102 500 1 5.00");
    EXPECT_EQ(valores(doSimples, "total", {"vBC", "vICMS", "vNF"}), "0.00 0.00 45.00");
}

// The rule under test is that the sum of vPag equals vNF + vTroco. The default sale gives a note
// of 45.00, so a change of 5 requires payments of 50.00.
TEST_F(NFCeDoCaixa, PaymentsAddUpToTheNotePlusTheChange)
{
    const struct {
        // Lines of one kind are merged: 20 + 25 in cash plus 5 of change becomes a single 50.00.
        // The negative TR line is not declared, leaving 55 + 5 = 60 = 45 + 15. Kinds written as 99
        // are summed too, 20 + 15 = 35.00, and named together in xPag.
        std::vector<PagamentoDaNota> linhas;
        // Change is declared as cash even when no cash was paid: a cheque of 45 with a change of 5
        // gives 5.00 under 01 and 45.00 under 02.
        Currency troco;
        // An excess is cut down to the note: of 50 on card and 10 in cash, 45.00 stays on the card
        // and the cash shrinks to the 2.00 of change. A shortage of one cent, 44.99 against 45.00,
        // is rounded up instead of refused.
        QString esperado;
    } casos[]{
        {{{"DN", 20}, {"DN", 25}}, 5, "01 50.00"},
        {{{"CH", 55}, {"DN", 5}, {"TR", -15}}, 15, "01 02 5.00 55.00"},
        {{{"CH", 45}}, 5, "01 02 5.00 45.00"},
        {{{"CR", 10}, {"CT", 20}, {"TK", 15}}, 0, "05 99 10.00 35.00 Cartao, Ticket"},
        {{{"CT", 50}, {"DN", 10}}, 2, "01 99 2.00 45.00 Cartao"}, // 15.00 of it paid for a service
        {{{"DN", 44.99_rs}}, 0, "01 45.00"},
    };
    for (const auto& caso : casos)
        EXPECT_EQ(
            valores(autorizada({.pagamentos = caso.linhas, .troco = caso.troco}), "pag", {"tPag", "vPag", "xPag"}),
            caso.esperado);
}

TEST_F(NFCeDoCaixa, TaxesAndTextsThatTheAuthorityWouldRefuseAreWrittenAsItWantsThem)
{
    // The order of the declarators matters: servico copies cancelado while it is still an ordinary
    // item, before its number is made negative below.
    ItemDbf cancelado = VendaDeTeste::cafe(1, 10), servico = cancelado, reduzido = VendaDeTeste::cafe(10, 100),
            isento = VendaDeTeste::cafe(1, 12);
    // A negative item number marks a cancelled line. It and the service must stay out of the note,
    // whose total is 100 + 12 + 30 = 142.00. The payment is 152 because the customer also paid 10
    // for the service.
    cancelado.item = -1;
    servico.tipo = "09";
    // The base falls from 100 to 60.00, which gives ICMS of 10.80 at 18% and FCP of 1.20 at 2%.
    // PIS and COFINS are still taken on the full 100: 1.65 and 7.60.
    reduzido.reducaobasecalculo = 40;
    reduzido.aliqfcp = 2;
    reduzido.cstsaida = "01";
    // Both items get the rates, but cstsaida is set on reduzido alone, so the totals must not
    // include PIS or COFINS for isento.
    reduzido.aliqpis = isento.aliqpis = 1.65_rs;
    reduzido.aliqcofins = isento.aliqcofins = 7.6_rs;
    isento.cst = "I";
    // Accents are folded and the ampersand is dropped, which leaves two blanks in "Pao  maca". The
    // word xJust is also the name of an XML tag and has to survive as plain text.
    isento.nome = "Pão & maçã xJust";
    base.cliente.inclui({.codigo = 1,
                         .nome = "José",
                         .cpfcgc = "529.982.247-25",
                         .cidade = "São Paulo",
                         .estado = "SP",
                         .fone1 = "(11) 3000-1000",
                         .ibge = 3550308});
    base.cliente.inclui({.codigo = 5,
                         .nome = "Ana",
                         .cpfcgc = "529.982.247-25",
                         .cidade = "Salvador",
                         .estado = "BA",
                         .ibge = 2927408});
    // With this setting the goods go out under CFOP 5101, where the first test gets 5102; the 5405
    // of the beer is not affected.
    configura("IND_ATIV", "0");

    VendaDeTeste venda{.itens = {cancelado, servico, reduzido, isento, VendaDeTeste::cerveja(30)},
                       .pagamentos = {{"DN", 152}},
                       .cliente = 1};
    const QString xml = autorizada(venda);
    EXPECT_EQ(valores(xml, "total", {"vBC", "vICMS", "vFCP", "vPIS", "vCOFINS", "vOutro", "vNF"}),
              "60.00 10.80 1.20 1.65 7.60 2.00 142.00");
    EXPECT_EQ(valores(xml, "infNFe", {"CFOP"}), "5101 5101 5405");
    EXPECT_THAT(xml, Contem("<xProd>Pao  maca xJust</xProd>"));
    // A missing house number and district are filled with fixed texts, and the telephone is
    // reduced to its digits.
    EXPECT_EQ(valores(xml, "enderDest", {"nro", "xBairro", "fone"}), "S/N NAO INFORMADO 1130001000");

    GravaNfceIni("Ambiente", "Producao");
    venda.cliente = 5;
    // In production the customer's real name appears. Customer 5 is registered in another state,
    // and the note then names the buyer without an address: xLgr yields nothing.
    EXPECT_EQ(valores(autorizada(venda), "dest", {"CPF", "xNome", "xLgr"}), "52998224725 Ana");
    EXPECT_EQ(gravada().nfce_amb, "P");
}

// Combines 4 ICMS codes, 8 PIS codes and 4 variants into one sale of 128 items, so that a rounding
// error in a single combination is enough to upset the totals.
TEST_F(NFCeDoCaixa, EveryTaxSituationWithAwkwardAmountsIsAuthorisedInBothRegimes)
{
    // The fixed seed gives the same amounts at each run, so a failure can be reproduced.
    QRandomGenerator sorteio(1);
    VendaDeTeste venda{.itens = {}};
    Currency total;
    for (const char* icms : {"T", "I", "N", "F"}) {
        for (const char* pis : {"", "1", "02", "03", "04", "09", "49", "99"}) {
            // The variant works as two bits: odd ones have a reduced base, and 2 and 3 have FCP.
            // This covers neither, each alone and both together.
            for (int variante = 0; variante < 4; ++variante) {
                ItemDbf item = VendaDeTeste::cafe(Currency::deInteiro(sorteio.bounded(5, 9000), 3), 0);
                item.venda = Currency::deInteiro(sorteio.bounded(1000, 99000), 3);
                // The amount charged is 0 to 119% of quantity times price, since bounded leaves
                // out its upper end. Items thus occur with discounts and with surcharges. It is
                // rounded before being summed, so vNF must match total to the cent.
                item.basenfce = RoundToCurr(2, item.quant * item.venda * sorteio.bounded(0, 120) / 100);
                item.cst = icms;
                item.icms = 20.5_rs;
                item.reducaobasecalculo = variante % 2 ? 41.6667_rs : 0;
                item.aliqfcp = variante / 2 ? 2 : 0;
                item.cstsaida = pis;
                item.aliqpis = 0.165_rs;
                item.aliqcofins = 7.6_rs;
                total += item.basenfce;
                venda.itens.push_back(item);
            }
        }
    }
    venda.pagamentos = {{"DN", total}};
    EXPECT_EQ(valores(autorizada(venda), "total", {"vNF"}), total.texto(2));
    alteraLoja([](FilialDbf& loja) { loja.enquadfisco = 1; });
    // The change of regime clears the taxes but must leave the amount of the note as it was.
    EXPECT_EQ(valores(autorizada(venda), "total", {"vICMS", "vPIS", "vNF"}), "0.00 0.00 " + total.texto(2));
}

TEST_F(NFCeDoCaixa, AnInvalidSaleIsReportedAndNeverKeptInContingency)
{
    // Starts from a sale that would be accepted and spoils one field, so a refusal can be put down
    // to that field.
    const auto com = [](const std::function<void(ItemDbf&)>& defeito) {
        VendaDeTeste venda{.itens = {VendaDeTeste::cafe(1, 10)}};
        defeito(venda.itens[0]);
        return venda;
    };
    // The payment of 40 is tried against the default note of 45.00. The last sale has one item
    // more than the limit of 990 and is paid exactly, 991 x 10 = 9910, so that nothing but the
    // count is wrong.
    const std::pair<VendaDeTeste, QString> casos[]{
        {com([](ItemDbf& item) { item.ncm = ""; }), "não tem um NCM válido"},
        {com([](ItemDbf& item) { item.cst = "X"; }), "identificar tributo de item em NFC-e: 'X'"},
        {com([](ItemDbf& item) { item.tipo = "09"; }), "Não existem itens"},
        {com([](ItemDbf& item) { item.basenfce = 0; }), "Valor de nota R$ 0,00"},
        {{.pagamentos = {{"DN", 40}}}, "não cobrem"},
        {{.itens = std::vector(991, VendaDeTeste::cafe(1, 10)), .pagamentos = {{"DN", 9910}}}, "mais de 990 itens"},
    };
    // With the authority down, a sale that got past validation would end in contingency and emite
    // would return true. The refusals must therefore come before any attempt to send.
    sefaz.foraDoAr();
    for (const auto& [venda, mensagem] : casos) {
        EXPECT_FALSE(emite(venda));
        EXPECT_THAT(operador.mensagens.last(), Contem(mensagem));
    }
    alteraLoja([](FilialDbf& loja) { loja.cep = loja.inscest = ""; });
    EXPECT_FALSE(emite());
    // The index is the number of cases, so this message is found there only if each earlier sale
    // left exactly one.
    EXPECT_THAT(operador.mensagens.value(std::size(casos)), Contem("cadastro da loja: inscrição estadual, CEP."));
    EXPECT_THAT(ListaArquivos(PastaContingencia(), "*"), IsEmpty());
}

TEST_F(NFCeDoCaixa, ARejectionIsShownAndRecorded)
{
    sefaz.rejeita(225);
    EXPECT_FALSE(emite());
    EXPECT_THAT(operador.mensagens, ElementsAre("Rejeição 225: Falha no Schema do Lote NFC-e."));
    EXPECT_EQ(gravada().nfce_cstat, "225");

    sefaz.normal();
    // The token goes into the hash of the QR code. The simulator still computes it with the former
    // token, so the two differ and the note is refused.
    alteraLoja([](FilialDbf& loja) { loja.token_nfce = "OUTRO CODIGO DE SEGURANCA"; });
    EXPECT_FALSE(emite());
    EXPECT_THAT(operador.mensagens.last(), Contem("Hash no QR-Code difere do calculado (cStat464)."));
    EXPECT_EQ(gravada().nfce_cstat, "464");
    // A refusal is an answer: it must neither switch the till to contingency nor leave a copy
    // waiting to be sent.
    EXPECT_FALSE(tela.contingencia || emissor.ExisteXmlContingencia(gravada().nfce_chave));
}

TEST_F(NFCeDoCaixa, WhateverKeepsTheAuthorityFromAnsweringSendsTheNoteToContingency)
{
    // The second member is the text the operator must see; an empty one means that the till goes
    // offline without a word. In the last case the reply takes 5000 against a timeout of 300.
    const std::pair<std::function<void()>, QString> casos[]{
        {[&] { sefaz.foraDoAr(); }, ""},
        {[&] { sefaz.modo("paused"); }, ""},
        {[&] { sefaz.internet(false); }, ""},
        {[&] { configura("SeriesForaNFCe", ";1;"); }, ""},
        {[&] { sefaz.respondeLixo(); }, "resposta ilegível"},
        {[&] { configura("NFCeArquivoCA", ""); }, "conexão segura"},
        {[&] { configura("NFCeTimeOut", "300"), sefaz.lenta(5000); }, ""},
    };
    for (const auto& [falha, mensagem] : casos) {
        SCOPED_TRACE(codigo);
        falha();
        EXPECT_TRUE(emite());
        // Status "000" marks a note still to be sent. Position 34 of the key holds the type of
        // issue, after state, month, CNPJ, model, series and number (2+4+14+2+3+9 digits); 9
        // stands for offline contingency.
        EXPECT_EQ(std::tuple(gravada().nfce_cstat, gravada().nfce_chave.mid(34, 1)), std::tuple("000", "9"));
        EXPECT_TRUE(emissor.ExisteXmlContingencia(gravada().nfce_chave));
        EXPECT_THAT(operador.mensagens.join(u'\n'), Contem(mensagem));
        EXPECT_EQ(operador.mensagens.size(), mensagem.isEmpty() ? 0 : 1);

        // Undoes whatever the case changed. The contingency state has to be cleared as well, or
        // the next sale would go offline without trying and its own fault would never be
        // exercised.
        operador.mensagens.clear();
        sefaz.normal();
        sefaz.configuraCaixa(base);
        configura("SeriesForaNFCe", "");
        emissor.atuStatContingencia(false);
    }
    EXPECT_THAT(sefaz.notas(), IsEmpty());
}

TEST_F(NFCeDoCaixa, ACutReplyAuthorisesNothingAndAGarbledOneIsStillRead)
{
    autorizada();
    // Trimmed because the loop below cuts from the end: with a trailing line break left in, the
    // first cuts would still hold a complete document and authorise the note.
    const QString inteira = QString(LeArquivo(PastaNFCe() + "Resp.xml")).trimmed();
    ASSERT_EQ(EventoDaResposta(inteira, codigo).cStat, "100");

    // The protocol is at the end.
    QRandomGenerator sorteio(1);
    for (qsizetype posicao = std::max<qsizetype>(0, inteira.size() - 500); posicao < inteira.size(); ++posicao) {
        // A prefix that lacks even the last character must give no status at all.
        EXPECT_EQ(EventoDaResposta(inteira.left(posicao), codigo).cStat, "") << posicao;
        // A replaced character may leave the status readable or not, so the requirement is just
        // that nothing is thrown. The text is copied first because replace works in place.
        EXPECT_NO_THROW(EventoDaResposta(QString(inteira).replace(posicao, 1, QChar(sorteio.bounded(256))), codigo));
    }
}

TEST_F(NFCeDoCaixa, ANoteAuthorisedAtItsFirstSendingHasNoCopiesToLookFor)
{
    const QString arquivo = criaPastaOnLine();
    autorizada();
    // Plants a file for the number that the next sale will take: the nine digits from position 25
    // are the number, here set to 2. If the till searched for copies of that note, it would come
    // upon this file and remove it.
    const QString outra = arquivo + "Contingencia/" + gravada().nfce_chave.replace(25, 9, "000000002") + ".xml";
    GravaArquivo(outra, "");
    autorizada();
    // Characters 6 to 33 run from the CNPJ to the number. They have to agree, or the planted file
    // would not count as a copy of the second note and its survival would prove nothing.
    ASSERT_EQ(gravada().nfce_chave.mid(6, 28), QFileInfo(outra).fileName().mid(6, 28));
    EXPECT_TRUE(QFileInfo::exists(outra)) << "the till listed a folder that grows for years";
}

TEST_F(NFCeDoCaixa, TheTillStaysInContingencyForSomeMinutesAndThenTriesAgain)
{
    sefaz.foraDoAr();
    EXPECT_TRUE(emite());
    sefaz.normal();
    // The authority answers again, but the till still issues offline because its waiting time has
    // not run out.
    EXPECT_TRUE(emite());
    EXPECT_TRUE(tela.contingencia && gravada().nfce_cstat == "000");
    emissor.ImprimeDanfce(gravada().nfce_chave);
    EXPECT_TRUE(impressos.texto().contains("contingência", Qt::CaseInsensitive));

    sefaz.lenta(60'000);
    // Moves the program's clock past the waiting time, so that sondaSefaz really probes. The reply
    // would take a minute, and the probe has to give up within the 8 seconds allowed.
    AjustaRelogio(Agora().addSecs(200));
    const QDeadlineTimer limite(8000);
    emissor.sondaSefaz();
    EXPECT_TRUE(tela.contingencia && !limite.hasExpired()) << "the next customer waits for no dead authority";
    sefaz.normal();

    // The authority would refuse a note dated this far ahead, had it not set our clock first.
    AjustaRelogio(Agora().addSecs(600));
    autorizada();
    EXPECT_FALSE(tela.contingencia);
}

TEST_F(NFCeDoCaixa, ALostReplyEndsInTheSameAuthorisedNote)
{
    // The simulator registers the note but its reply never arrives. The till must find that note
    // again instead of sending another, and end with its protocol and its file.
    sefaz.perdeResposta();
    autorizada();
    ASSERT_THAT(sefaz.notas(), SizeIs(1));
    EXPECT_EQ(gravada().nfce_nprot, sefaz.notas()[0].protocolo);
    EXPECT_TRUE(QFileInfo::exists(PastaXmlDestinatario() + sefaz.notas()[0].chave + "-nfce.xml"));
    EXPECT_THAT(operador.mensagens, IsEmpty());
}

TEST_F(NFCeDoCaixa, ANumberUsedTwiceDoesNotGiveASaleTheNoteOfAnother)
{
    autorizada();
    VendaDeTeste().grava(base, ++codigo);
    // Forces the number of sale 1 on sale 2. The emitter is called directly, since emite would
    // write a further sale with a free number.
    base.venda.alteraOnde(&VendaDbf::codigo, codigo, [](VendaDbf& venda) { venda.nfce_num = 1; });
    EXPECT_FALSE(emissor.EmiteNFCe({.venda = codigo}));
    EXPECT_EQ(gravada().nfce_cstat, "539");
    EXPECT_EQ(base.venda.localiza(&VendaDbf::codigo, 1)->nfce_cstat, "100");
}

TEST_F(NFCeDoCaixa, ANoteFromBeforeTheSaleIsNotItsOwnThoughItsFileIsStillHere)
{
    autorizada();
    // With the records gone, no other sale of the till claims number 1, though the XML file of its
    // note is still in the folder.
    base.venda.apaga(base.venda.todas());
    VendaDeTeste().grava(base, ++codigo);
    base.venda.alteraOnde(&VendaDbf::codigo, codigo, [](VendaDbf& venda) { venda.nfce_num = 1; });
    // Puts the sale an hour after the note. That leaves the time as the sign that the authorised
    // note cannot belong to this sale.
    base.movpdv.alteraOnde(&MovpdvDbf::codigo, codigo,
                           [](MovpdvDbf& movimento) { movimento.dtstatus = Agora().addSecs(3600); });
    EXPECT_FALSE(emissor.EmiteNFCe({.venda = codigo}));
    EXPECT_EQ(gravada().nfce_cstat, "539");
}

TEST_F(NFCeDoCaixa, ATillThatIsNotSetUpSaysWhatIsMissing)
{
    const Credencial vencida =
        Credencial::emite({.titular = "VENCIDO", .validoDesde = Agora().addDays(-9), .validoAte = Agora().addDays(-1)});
    PastaDeCertificados().instala(vencida.pkcs12("1"), "1");
    // The faults pile up, as none is undone. Store 7 is reported while the certificate is still
    // wrong, and the environment while the store is still unknown, so the settings are checked in
    // the order environment, store, certificate. A new case has to respect this.
    const std::pair<std::function<void()>, QString> casos[]{
        {[&] { alteraLoja([](FilialDbf& loja) { loja.cert_nfce = "VENCIDO"; }); }, "venceu em"},
        {[&] { alteraLoja([](FilialDbf& loja) { loja.cert_nfce = "NENHUM"; }); }, "não configurado ou inválido"},
        {[&] { configura("IdEstabelecimento", "7"); }, "Filial de código 7 não encontrado."},
        {[&] { GravaNfceIni("Ambiente", "homologacao"); }, "Ambiente de NFC-e não configurado."},
    };
    for (const auto& [defeito, mensagem] : casos) {
        defeito();
        EXPECT_FALSE(emite());
        EXPECT_THAT(operador.mensagens.last(), Contem(mensagem));
        // Nothing was sent, so the sale must be left without a status.
        EXPECT_EQ(gravada().nfce_cstat, "");
    }
}

TEST_F(NFCeDoCaixa, ACompanyThatChangedItsNameKeepsTheCertificatesOfItsOtherTills)
{
    const QString cnpj = ":11222333000181";
    const QString simulado = emissor.ListaCertificados().value(0);
    ASSERT_TRUE(simulado.startsWith("SIMULADO ") && simulado.endsWith(cnpj));
    // Only the simulated certificate is installed so far. It has the same CNPJ but must not be
    // offered in place of a real one.
    EXPECT_EQ(emissor.NomeCertificadoInstalado("LOJA NOVA" + cnpj), "");
    // The second value is the number of days left, so -1 is a certificate that has already
    // expired.
    for (const auto& [nome, dias] : {std::pair("LOJA ANTIGA", 9), {"LOJA", 99}, {"LOJA VENCIDA", -1}}) {
        PastaDeCertificados().instala(
            Credencial::emite(
                {.titular = nome + cnpj, .validoDesde = Agora().addDays(-100), .validoAte = Agora().addDays(dias)})
                .pkcs12("1"),
            "1");
    }
    // A matching name wins, whatever its case and surrounding quotes, even if it expires sooner.
    // Otherwise a valid certificate of the same CNPJ is taken, and LOJA with 99 days beats LOJA
    // ANTIGA with 9. A simulated name, another CNPJ or a name without one gets no substitute.
    const std::pair<QString, QString> casos[]{
        {"LOJA NOVA" + cnpj, "LOJA" + cnpj},
        {"\"loja antiga" + cnpj + '"', "LOJA ANTIGA" + cnpj},
        {simulado, simulado},
        {"SIMULADO OUTRO" + cnpj, ""},
        {"LOJA:11222333000262", ""},
        {"LOJA", ""},
    };
    for (const auto& [daLoja, instalado] : casos)
        EXPECT_EQ(emissor.NomeCertificadoInstalado(daLoja), instalado) << daLoja.toStdString();
}

TEST_F(NFCeDoCaixa, ACertificateInItsLastMonthIsWarnedOfOnceADay)
{
    const QDateTime vencimento = emissor.GetDadosCertificado().Vencimento;
    // At 31 days before expiry there is no warning; at 29 days and one day after there is one.
    // Each date calls the check twice, and the second call must stay silent, which makes two
    // messages in all.
    for (const int dias : {-31, -29, 1}) {
        AjustaRelogio(vencimento.addDays(dias));
        emissor.avisaDoVencimento();
        emissor.avisaDoVencimento();
    }
    EXPECT_THAT(operador.mensagens, ElementsAre(Contem(" vence em "), Contem(" venceu em ")));
}

TEST_F(NFCeDoCaixa, TheArchiveServiceGetsTheNoteAndItsFailureIsOnlyReported)
{
    GravaConfig({{"GuardaNotasNFCe", "TRUE"},
                 {"GuardaNotasServidor", sefaz.endereco()},
                 {"GuardaNotasToken", "abc"},
                 {"EmailGuardaNotas", "Loja@Example.com"},
                 {"SenhaGuardaNotas", "SEGREDO"}});
    const auto arquivada = [&] { return QFileInfo::exists(sefaz.arquivo("guarda/" + gravada().nfce_chave + ".xml")); };
    // The service does not know the account yet. The note is authorised all the same, and a
    // failure here must not be mistaken for an outage of the authority.
    autorizada();
    EXPECT_TRUE(operador.viu("Conta ou token inválido."));
    EXPECT_FALSE(tela.contingencia);

    // It is left alone for some minutes.
    GravaLinhas(sefaz.arquivo("guarda/conta"), {"loja@example.com:segredo", "abc"});
    autorizada();
    EXPECT_FALSE(arquivada());
    // Moves the simulator's clock so that the pause ends without real waiting.
    GravaArquivo(sefaz.arquivo("relogio"), "400");
    autorizada();
    EXPECT_TRUE(arquivada());

    AvisaGuardaNotasIncompleta();
    // The single message is the one of the first sale: neither the pause nor a complete
    // configuration adds another.
    EXPECT_THAT(operador.mensagens, SizeIs(1));
    // The address now lacks its scheme, and token and password are empty. One message has to name
    // all three.
    GravaConfig({{"GuardaNotasServidor", "guarda.example.com"}, {"GuardaNotasToken", ""}, {"SenhaGuardaNotas", ""}});
    AvisaGuardaNotasIncompleta();
    EXPECT_THAT(operador.mensagens.last(),
                AllOf(Contem("https://"), Contem("GuardaNotasToken"), Contem("SenhaGuardaNotas")));
}

TEST_F(NFCeDoCaixa, AnArchivedNoteIsReprintedWithItsOwnChangeAndThenAsCancelled)
{
    const QString arquivo = criaPastaOnLine();
    autorizada();
    const VendaDbf primeira = gravada();
    const QString mes = arquivo + MesDaChave(primeira.nfce_chave) + u'/';
    // The second sale has an unusual change, so "77,00" in the reprint of the first would show
    // that the latest sale's figures had been used.
    autorizada({.troco = 77});
    emissor.TransfereXmls();
    EXPECT_THAT(ListaArquivos(mes, "*-nfce.xml"), SizeIs(2));
    EXPECT_THAT(ListaArquivos(PastaXmlDestinatario(), "*"), IsEmpty());
    // Removes the local copies too, which leaves the archive as the source of the reprint.
    ApagaArquivos(PastaXmlDestinatario() + "transferidos", "*");

    // The setting has a leading blank and a small initial; it must still select the printer called
    // "Bobina".
    configuraPDV("PRINTNAOFISCO", " bobina");
    emissor.ImprimeDanfce(primeira.nfce_chave, 2);
    EXPECT_THAT(impressos.texto(),
                AllOf(Contem("45,00"), Contem("Venda 1"), Not(Contem("77,00")), Not(Contem("CANCELADA"))));
    EXPECT_EQ(std::tuple(impressos.registros.last().destino->impressora, impressos.registros.last().destino->copias),
              std::tuple("Bobina", 2));

    EXPECT_TRUE(emissor.CancelaPorChave({1, primeira.nfce_chave, primeira.nfce_nprot, justificativa}));
    EXPECT_THAT(ListaArquivos(mes + "cancelados", "*"), SizeIs(2));
    EXPECT_EQ(
        queixasDoEsquema(mes + "cancelados/" + primeira.nfce_chave + "-caneve.xml", "procEventoCancNFe_v1.00.xsd"), "");
    emissor.VisualizaDanfce(primeira.nfce_chave);
    EXPECT_THAT(impressos.texto(), Contem("CANCELADA"));

    emissor.ImprimeDanfce("");
    EXPECT_EQ(operador.mensagens.last(),
              "XML declarado para emissão do DANFE não encontrado.\n"
              "A nota não foi autorizada, ou o seu arquivo está em outro computador.");
}

TEST_F(NFCeDoCaixa, ACancellationCountsOnlyWhenTheAuthorityShowsIt)
{
    autorizada();
    const CancelamentoNFCe pedido{.venda = codigo, .chave = gravada().nfce_chave, .justificativa = justificativa};
    // An authorised note cannot be cancelled here without its protocol: the call throws, and
    // falhaDe returns the text of the exception.
    EXPECT_THAT(falhaDe([&] {
                    (void)emissor.CancelaNFCe({codigo, pedido.chave, 1, 1, 1, justificativa});
                }),
                Contem("Código do Protocolo não pode ser vazio."));
    EXPECT_FALSE(emissor.CancelaNFCe({codigo, "", 1, 1, 1, justificativa}));
    sefaz.rejeita(501);
    EXPECT_FALSE(emissor.CancelaPorChave(pedido));
    EXPECT_THAT(operador.mensagens, ElementsAre(testing::_, Contem("(cStat 241)."), Contem("(cStat 501).")));

    sefaz.foraDoAr();
    EXPECT_THAT(falhaDe([&] { (void)emissor.CancelaPorChave(pedido); }),
                AllOf(Contem("não respondeu.\n\nA operação da NFC-e não está confirmada"), Not(Contem("SSL"))));
    // The authority registers the cancellation, but the till learns nothing and must keep status
    // 100. Repeating the request then has to end as cancelled, although the event already exists.
    sefaz.perdeResposta();
    EXPECT_THAT(falhaDe([&] { (void)emissor.CancelaPorChave(pedido); }), Contem("interrompida"));
    EXPECT_EQ(gravada().nfce_cstat, "100");
    EXPECT_TRUE(emissor.CancelaPorChave(pedido));
    EXPECT_EQ(std::tuple(gravada().nfce_cstat, emissor.ConsultaCStat(pedido.chave)), std::tuple("135", "101"));

    // A cancelled sale is not issued again and keeps its 135.
    EXPECT_FALSE(emissor.EmiteNFCe({.venda = codigo}));
    EXPECT_EQ(gravada().nfce_cstat, "135");
}

TEST_F(NFCeDoCaixa, ANoteNeverSentHasItsNumberVoided)
{
    sefaz.foraDoAr();
    EXPECT_TRUE(emite());
    sefaz.normal();
    const InutilizacaoNFCe pedido{
        .venda = codigo, .chave = gravada().nfce_chave, .serie = 1, .justificativa = justificativa};
    // With series 1 out of service the authority cannot be asked, so nothing is voided. The
    // message list at the end shows that this refusal is silent.
    configura("SeriesForaNFCe", ";1;");
    EXPECT_FALSE(emissor.CancelaNFCe(pedido));
    configura("SeriesForaNFCe", "");

    EXPECT_TRUE(emissor.CancelaNFCe(pedido));
    EXPECT_THAT(sefaz.numerosInutilizados(), ElementsAre(1));
    // The sale keeps the key it printed although the number is now void, and the copy waiting to
    // be sent is gone.
    EXPECT_EQ(std::tuple(gravada().nfce_cstat, gravada().nfce_chave), std::tuple("102", pedido.chave));
    EXPECT_FALSE(emissor.ExisteXmlContingencia(pedido.chave));
    EXPECT_EQ(queixasDoEsquema(ListaArquivos(PastaXmlDestinatario(), "*-inut.xml").value(0), "procInutNFe_v4.00.xsd"),
              "");

    EXPECT_FALSE(emissor.CancelaNFCe(pedido));
    EXPECT_THAT(operador.mensagens, ElementsAre(Contem("(cStat 563).")));
}

TEST_F(NFCeDoCaixa, CancellingASaleInContingencyUndoesItsNoteWhoseReplyWasLost)
{
    sefaz.perdeRespostaECai();
    EXPECT_TRUE(emite());
    sefaz.normal();
    // The till printed this key after losing the reply to the first sending, so the note that the
    // authority holds has another one. Cancelling must reach that other note, and the sale then
    // takes over its key.
    const QString emContingencia = gravada().nfce_chave;
    ASSERT_THAT(sefaz.notas(), SizeIs(1));
    EXPECT_TRUE(emissor.CancelaNFCe({codigo, emContingencia, 1, codigo, codigo, justificativa}));
    EXPECT_TRUE(sefaz.notas()[0].cancelada);
    EXPECT_EQ(std::tuple(gravada().nfce_cstat, gravada().nfce_chave), std::tuple("135", sefaz.notas()[0].chave));
    EXPECT_FALSE(emissor.ExisteXmlContingencia(emContingencia));
}

TEST_F(NFCeDoCaixa, TheCertificateDialogShowsTheCertificateInUse)
{
    TFormNFCe_DadosCertificado form(emissor);
    tela::mostra(form);
    EXPECT_EQ(tela::texto("edtCertificado"), "SIMULADO MERCADO BOA COMPRA LTDA:11222333000181");
    EXPECT_EQ(tela::texto("edtAmbiente"), "Homologação");
    tela::tecla(Qt::Key_Escape);
    EXPECT_FALSE(form.isVisible());
}

TEST_F(NFCeDaRetaguarda, ANoteKeptInContingencyIsLaterSentFromTheArchiveUnderTheSameKey)
{
    const QString arquivo = criaPastaOnLine();
    sefaz.foraDoAr();
    EXPECT_TRUE(emite());
    exporta();
    emissor.TransfereXmls();
    EXPECT_THAT(ListaArquivos(arquivo + "Contingencia", "*"), SizeIs(1));

    // A failed attempt from the back office throws and leaves the event at "000", so the note can
    // still be sent later.
    EXPECT_THAT(falhaDe([&] { (void)retaguarda.EmiteNFCe(codigo); }), Contem("conectar"));
    EXPECT_EQ(evento().cStat, "000");

    sefaz.normal();
    EXPECT_TRUE(retaguarda.EmiteNFCe(codigo));
    EXPECT_EQ(std::tuple(evento().registro, evento().cStat, evento().chave),
              std::tuple("V", "100", gravada().nfce_chave));
    EXPECT_EQ(evento().dataHora, emissaoDe(sefaz.notas().value(0).xml));
    EXPECT_EQ(sefaz.notas().value(0).chave, gravada().nfce_chave);
    EXPECT_FALSE(retaguarda.ExisteXmlContingencia(gravada().nfce_chave));

    // The till's older report may arrive after the note has been authorised. It must not set the
    // event back to "000".
    usp_IncEvento_Nfce(banco, {.venda = codigo, .cStat = "000", .serie = 1, .numero = codigo});
    EXPECT_EQ(evento().cStat, "100");
}

TEST_F(NFCeDaRetaguarda, AfterARejectionTheNoteIsMadeFromTheCorrectedProductAndTheSaleRepeatsIt)
{
    banco.ExecutaSQL("UPDATE estoque SET icms_sai = 'T', origem = '2' WHERE codigo = 1");
    sefaz.rejeita(778);
    EXPECT_FALSE(emite());
    exporta();
    // Makes the sale two months old, so that the date of the new note can be told apart from the
    // date of the sale.
    banco.ExecutaSQL("UPDATE venda SET data = data - interval '2 months'");
    banco.ExecutaSQL("UPDATE estoque SET icms_sai = 'I', origem = '1' WHERE codigo = 1");

    sefaz.normal();
    ASSERT_TRUE(retaguarda.EmiteNFCe(codigo)) << qPrintable(operador.mensagens.join(u'\n'));
    const QString xml = sefaz.notas()[0].xml;
    EXPECT_EQ(valores(xml, "ICMS", {"orig", "CST"}), "1 40");
    // The items of the central sale are rewritten from the note: origin 1 followed by CST 40 gives
    // codtrib 140.
    EXPECT_EQ(linhas("SELECT codtrib, cfop, cst FROM vendai ORDER BY seq").value(0), "140|5102|I");
    EXPECT_EQ(evento().dataHora, emissaoDe(xml)) << "it is booked in the month in which it was issued";
}

TEST_F(NFCeDaRetaguarda, APrintedKeyOutlivesARefusalThatIsNotAboutItsNote)
{
    sefaz.foraDoAr();
    EXPECT_TRUE(emite());
    exporta();
    sefaz.normal();

    banco.ExecutaSQL("UPDATE cidades SET uf = 'BA' WHERE uf = 'SP'");
    EXPECT_THAT(falhaDe([&] { (void)retaguarda.EmiteNFCe(codigo); }), Contem("de outro estado"));
    // Selects by city code, because the first update made all these cities 'BA' along with those
    // that already were. The integer division keeps the two digits of the state: 3550308 / 100000
    // = 35.
    banco.ExecutaSQL("UPDATE cidades SET uf = 'SP' WHERE ibge / 100000 = 35");

    const QString modelo = "Templates/vm60/pedido_enviarnota.xml";
    // A template in the till's folder takes precedence over the built-in one. The added blank
    // draws refusal 588, which concerns the message and not the note, so the printed key must
    // remain in use. The file is removed again before the last attempt.
    GravaArquivo(PastaNFCe() + modelo, LeArquivo(":/nfce/" + modelo).replace("</idLote>", "</idLote> "));
    EXPECT_FALSE(retaguarda.EmiteNFCe(codigo));
    EXPECT_EQ(evento().cStat, "588");
    QFile::remove(PastaNFCe() + modelo);

    EXPECT_TRUE(retaguarda.EmiteNFCe(codigo));
    EXPECT_EQ(sefaz.notas().value(0).chave, gravada().nfce_chave);
}

TEST_F(NFCeDaRetaguarda, ACorrectedContingencyNoteMakesThePrintedKeyValid)
{
    const VendaDeTeste venda{.cpfDigitado = "52998224725"};
    criaPastaOnLine();
    sefaz.foraDoAr();
    EXPECT_TRUE(emite(venda));
    exporta(venda);
    const QString impressa = gravada().nfce_chave;
    // Read before TransfereXmls moves the file out of the contingency folder; it is needed again
    // below.
    const QString recusada = LeArquivo(PastaContingencia() + impressa + ".xml");
    emissor.TransfereXmls();
    sefaz.rejeita(778);
    EXPECT_FALSE(retaguarda.EmiteNFCe(codigo));

    // As the till keeps it when another machine has learnt of the refusal.
    GravaArquivo(PastaContingencia() + "transferidos/" + impressa + ".xml", recusada.toUtf8());
    banco.ExecutaSQL("UPDATE estoque SET codncm = '09012200' WHERE codigo = 1");
    sefaz.normal();
    ASSERT_TRUE(retaguarda.EmiteNFCe(codigo)) << qPrintable(operador.mensagens.join(u'\n'));
    const NotaNaSefaz nota = sefaz.notas().value(0);
    // The note is made anew with the corrected NCM, yet under the key the customer already holds,
    // and with the CPF that was typed at the till.
    EXPECT_EQ(nota.chave, impressa);
    EXPECT_THAT(valores(nota.xml, "infNFe", {"NCM", "CPF"}), AllOf(Contem("09012200"), Contem("52998224725")));
}

TEST_F(NFCeDaRetaguarda, AContingencyNoteThatIsTooOldIsReplacedByOneOfToday)
{
    const VendaDeTeste venda{.cpfDigitado = "52998224725"};
    sefaz.foraDoAr();
    EXPECT_TRUE(emite(venda));
    exporta(venda);
    sefaz.normal();
    // Both clocks go forward by eight days, the simulator's in seconds and the program's in days,
    // so that the two still agree and the age of the note is the reason for the refusal.
    GravaArquivo(sefaz.arquivo("relogio"), QByteArray::number(8 * 24 * 3600));
    AjustaRelogio(Agora().addDays(8));
    EXPECT_FALSE(retaguarda.EmiteNFCe(codigo));
    EXPECT_EQ(evento().cStat, cStatForaDoPrazo);

    // The first attempt only records the refusal; this second one makes the replacement. It is an
    // ordinary issue (tpEmis 1) with today's date and so has a new key.
    ASSERT_TRUE(retaguarda.EmiteNFCe(codigo)) << qPrintable(operador.mensagens.join(u'\n'));
    const NotaNaSefaz nota = sefaz.notas().value(0);
    EXPECT_NE(nota.chave, gravada().nfce_chave);
    EXPECT_EQ(valores(nota.xml, "infNFe", {"tpEmis", "CPF"}), "1 52998224725");
    EXPECT_EQ(emissaoDe(nota.xml).date(), Hoje());
}

TEST_F(NFCeDaRetaguarda, ASaleOfServicesAloneMakesNoNote)
{
    // Written straight to the central database under code 1, since no till sale takes part and
    // codigo is still 0. The unit 'SE' then turns its one item into a service.
    VendaDeTeste{.itens = {VendaDeTeste::cafe(1, 0)}}.grava(banco, 1);
    banco.ExecutaSQL("UPDATE estoque SET un = 'SE' WHERE codigo = 1");
    EXPECT_THAT(falhaDe([&] { (void)retaguarda.EmiteNFCe(1); }), Contem("Não existem itens"));
}

TEST_F(NFCeDaRetaguarda, ANoteAuthorisedJustBeforeAnOutageIsTheOneThatTheSaleEndsWith)
{
    sefaz.perdeRespostaECai();
    EXPECT_TRUE(emite());
    ASSERT_THAT(sefaz.notas(), SizeIs(1));
    const QString valida = sefaz.notas()[0].chave;
    // The till printed a contingency note under a key of its own, while the authority holds the
    // first one. The sale has to end with the latter, or it would be declared twice.
    EXPECT_NE(gravada().nfce_chave, valida);
    exporta();

    esqueceEnvios();
    sefaz.normal();
    EXPECT_TRUE(retaguarda.EmiteNFCe(codigo));
    EXPECT_THAT(sefaz.notas(), SizeIs(1));
    EXPECT_EQ(std::tuple(evento().cStat, evento().chave, chaveDaVenda()), std::tuple("100", valida, valida));
    EXPECT_EQ(queixasDoEsquema(PastaXmlDestinatario() + valida + "-nfce.xml", "procNFe_v4.00.xsd"), "");
    // The contingency copy has to go as well, or it could later be sent as a second note for the
    // same sale.
    EXPECT_THAT(ListaArquivos(PastaContingencia(), "*"), IsEmpty());
}

TEST_F(NFCeDaRetaguarda, TheXmlOfANoteThatAnotherMachineSentIsMadeBeforeItsCopyGoes)
{
    sefaz.internet(false);
    EXPECT_TRUE(emite());
    exporta();
    sefaz.internet(true);
    sefaz.perdeRespostaECai();
    // This attempt reaches the authority, which keeps the note, but its reply is lost and the
    // event cannot be updated.
    EXPECT_ANY_THROW((void)retaguarda.EmiteNFCe(codigo));

    esqueceEnvios();
    sefaz.normal();
    const QString chave = gravada().nfce_chave;
    const QString bloqueio = PastaXmlDestinatario() + chave + "-nfce.xml";
    // A folder with the name of the XML file keeps that file from being written. The status may be
    // recorded, but the contingency copy must stay until the XML exists.
    QDir().mkpath(bloqueio);
    retaguarda.ConsultaESalvaEvento(chave, codigo);
    EXPECT_EQ(evento().cStat, "100");
    EXPECT_TRUE(retaguarda.ExisteXmlContingencia(chave)) << "the only text of an authorised note";

    QDir().rmdir(bloqueio);
    retaguarda.ConsultaESalvaEvento(chave, codigo);
    EXPECT_TRUE(TemXmlDoDestinatario(chave));
    EXPECT_FALSE(retaguarda.ExisteXmlContingencia(chave));
}

TEST_F(NFCeDaRetaguarda, WithTheServerGoneTheTillSettlesADuplicateByItsOwnRecords)
{
    // The authority has the note, and the till stopped before it recorded the reply.
    autorizada();
    VendaDbf interrompida = gravada();
    interrompida.nfce_chave = interrompida.nfce_cstat = interrompida.nfce_nprot = "";
    base.venda.grava(interrompida);
    // Closes the central database, so the duplicate has to be resolved from the till's own tables
    // and files.
    banco.fecha();
    EXPECT_TRUE(emissor.EmiteNFCe({.venda = codigo}));
    EXPECT_EQ(std::tuple(gravada().nfce_cstat, gravada().nfce_chave), std::tuple("100", sefaz.notas()[0].chave));

    sefaz.perdeResposta();
    autorizada();
    EXPECT_THAT(sefaz.notas(), SizeIs(2));
}

TEST_F(NFCeDaRetaguarda, ANumberThatAnotherProgramUsedIsNotTakenForTheSalesNote)
{
    autorizada();
    // Removes the record and the file, so that nothing on the till explains who used number 1.
    base.venda.apagaOnde(&VendaDbf::codigo, codigo);
    ApagaArquivos(PastaXmlDestinatario(), "*");

    VendaDeTeste().grava(base, ++codigo);
    base.venda.alteraOnde(&VendaDbf::codigo, codigo, [](VendaDbf& venda) { venda.nfce_num = 1; });
    EXPECT_FALSE(emissor.EmiteNFCe({.venda = codigo}));
    EXPECT_EQ(gravada().nfce_cstat, "539");

    exporta();
    // Sets the central sale two hours later than the note that holds the number, so the back
    // office must not adopt it either.
    banco.ExecutaSQL("UPDATE venda SET nfce_num = 1, data = data + interval '2 hours'");
    EXPECT_FALSE(retaguarda.EmiteNFCe(codigo));
    EXPECT_EQ(evento().cStat, "539");
}

TEST_F(NFCeDaRetaguarda, ALostContingencyFileIsMadeAgainFromTheCentralSale)
{
    VendaDeTeste venda{.cliente = 1};
    // Puts a cancelled line in front of the sold ones. The rebuilt note has to leave it out, as
    // the original did.
    venda.itens.insert(venda.itens.begin(), VendaDeTeste::cafe(1, 0))->item = -1;
    sefaz.foraDoAr();
    EXPECT_TRUE(emite(venda));
    exporta(venda);
    // Stores the taxes with the sale before the product is changed below. The rebuilt note must
    // use these and not the new origin.
    GravaTributosDaVenda(banco, codigo);
    banco.executaRoteiro("UPDATE estoque SET origem = '1'; UPDATE estcod SET fator = NULL WHERE codigo = 1;"
                         "INSERT INTO estcod (codigo, ean, un, fator) VALUES (1, '7899900000004', 'PC', 0.5)");
    ApagaCopiasDeContingencia(gravada().nfce_chave);
    sefaz.normal();

    // The customer's print is worth nothing under another key, so the file must really be lost.
    const auto envia = [&] {
        const EsperaPastaCompartilhada pedida; // As the sales list asks for it.
        (void)retaguarda.EmiteNFCe(codigo);
    };
    // The refusals that follow name the place where the file may still exist: another till, a
    // shared folder that cannot be reached, another store. The file is rebuilt once none of them
    // applies.
    banco.ExecutaSQL("UPDATE movpdv SET ncaixa = 7");
    EXPECT_THAT(falhaDe(envia), Contem("está no caixa 7"));
    criaPastaOnLine();
    // Renaming the folder stands for a network share that is not mounted. An unreachable folder
    // must not be taken for one without the file.
    QFile::rename(pasta + "rede", pasta + "desmontada");
    EXPECT_THAT(falhaDe(envia), Contem("fora de alcance"));
    QFile::rename(pasta + "desmontada", pasta + "rede");
    EXPECT_THAT(falhaDe(envia), Contem("está no caixa 7"));
    configuraPDV("NCAIXA", "7");
    banco.ExecutaSQL("UPDATE venda SET codfil = 2");
    EXPECT_THAT(falhaDe(envia), Contem("está na loja 2"));
    banco.ExecutaSQL("UPDATE venda SET codfil = 1");

    // Stays in force until the end of the test, unlike the one inside envia, which ends with each
    // call.
    const EsperaPastaCompartilhada pedida;
    ASSERT_TRUE(retaguarda.EmiteNFCe(codigo)) << qPrintable(operador.mensagens.join(u'\n'));
    const QString xml = sefaz.notas()[0].xml;
    // The rebuilt note is again a contingency one with the original amounts, 50.00 - 5.00 = 45.00.
    // The closing 9 is indIEDest; infCpl adds nothing, so the till's additional text is not
    // recovered.
    EXPECT_EQ(valores(xml, "infNFe", {"tpEmis", "cEAN", "vNF", "vPag", "vTroco", "indIEDest", "infCpl"}),
              "9 7899900000011 7899900000035 45.00 50.00 5.00 9");
    EXPECT_FALSE(xml.contains("<orig>1")) << "the sale keeps the origin that its goods had";
    EXPECT_EQ(emissaoDe(xml), evento().dataHora);
    EXPECT_EQ(gravada().nfce_chave, sefaz.notas()[0].chave) << "the customer's print is good again";

    EXPECT_TRUE(retaguarda.CancelaPorChave({codigo, chaveDaVenda(), evento().nProt, justificativa}));
    retaguarda.ConsultaESalvaEvento(chaveDaVenda(), codigo);
    EXPECT_EQ(std::tuple(evento().registro, evento().cStat), std::tuple("C", "135"));
}

TEST_F(NFCeDaRetaguarda, ANoteMissingFromTheArchiveIsSentFromTheCopyThatItsTillKept)
{
    const QString arquivo = criaPastaOnLine();
    sefaz.foraDoAr();
    EXPECT_TRUE(emite());
    exporta();
    emissor.TransfereXmls();
    ApagaArquivos(arquivo + "Contingencia", "*");
    // Without its items the sale cannot be rebuilt, so a note with the same key can only come from
    // the copy the till kept when it transferred the file.
    banco.ExecutaSQL("DELETE FROM vendai");
    sefaz.normal();
    EXPECT_TRUE(retaguarda.EmiteNFCe(codigo));
    EXPECT_EQ(sefaz.notas().value(0).chave, gravada().nfce_chave);
}

TEST_F(NFCeDaRetaguarda, TheTillNamesItsBuyerWithOrWithoutTheServer)
{
    // The owner's, typed there by mistake.
    banco.ExecutaSQL("UPDATE cliente SET cpfcgc = '111.444.777-35' WHERE codigo = $1", {consumidorSemCadastro});
    // A typed CPF without a registered customer gets a filler street and number, plus a postcode
    // and a city.
    EXPECT_EQ(valores(autorizada({.cpfDigitado = "52998224725"}), "dest", {"CPF", "xLgr", "nro", "CEP", "cMun"}),
              "52998224725 NAO INFORMADO 1 01226010 3550308");
    // The CPF set above belongs to the placeholder customer and must not appear on the note of a
    // buyer who gave none.
    EXPECT_EQ(valores(autorizada(), "dest", {"CPF"}), "");
    EXPECT_EQ(valores(autorizada({.cliente = 5}), "dest", {"indIEDest", "UF"}), "9");
    // From here the till works without the server: it still knows the address of customer 1, and a
    // typed CPF still gets its filler street and city.
    banco.fecha();
    EXPECT_EQ(valores(autorizada({.cliente = 1}), "dest", {"UF"}), "SP");
    EXPECT_EQ(valores(autorizada({.cpfDigitado = "52998224725"}), "dest", {"CPF", "xLgr", "cMun"}),
              "52998224725 NAO INFORMADO 3550308");
    EXPECT_EQ(valores(autorizada(), "dest", {"CPF"}), "");
}

} // namespace
