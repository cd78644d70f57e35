/*
 * Acts as an erratic cashier who, from a seed, works a demonstration shop with one or two tills
 * while the network, the tax service and the printer come and go. The constructor registers a
 * script for each dialog, abreALoja fills and installs the shop, trabalha draws weighted actions
 * that suit the till's state, and encerraODia puts things back to normal and closes the tills.
 * Steps and messages go into the operator's diary, and messages that point to a defect into its
 * falhas, which TearDown requires to be empty. Cards and back-office changes are noted by till and
 * sale, since both sides number sales differently.
 */
#include "app/support/CaixaErratico.h"

#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/IniPDV.h"
#include "core/Sessao.h"
#include "core/forms/FormConsulta.h"
#include "core/forms/FormPedeTexto.h"
#include "finance/forms/CtrlChequeReg.h"
#include "fiscal_devices/forms/FormTefFormaPagto.h"
#include "fiscal_devices/forms/FormTefFormaParcelamento.h"
#include "fiscal_devices/support/TesteComEcf.h"
#include "offline/forms/FormConDbf.h"
#include "platform/Relogio.h"
#include "pos/forms/caixa/FormDevolucVnd.h"
#include "pos/forms/caixa/FormFechamento.h"
#include "pos/forms/caixa/FormRecebimento.h"
#include "pos/forms/caixa/FormTransacoes.h"
#include "pos/forms/caixa/FormsDeCaixa.h"
#include "pos/forms/cliente/FormAvisoLimiteExcedido.h"
#include "pos/forms/cliente/FormPagtoDesc.h"
#include "pos/forms/cliente/FormPlanoVenda.h"
#include "pos/forms/itens/FormDescontoItem.h"
#include "pos/forms/itens/FormGradeCor.h"
#include "pos/forms/itens/FormPedeNumero.h"
#include "pos/forms/itens/FormPreVendaSelect.h"
#include "pos/forms/pagamento/FormFormaPagto.h"
#include "pos/forms/pagamento/FormPagtoCC.h"
#include "pos/forms/pagamento/FormPagtoCH.h"
#include "pos/forms/pagamento/FormPagtoCR.h"
#include "pos/forms/pagamento/FormPagtoValor.h"
#include "pos/forms/pagamento/FormsDoFechamento.h"
#include "sales_list/AlteracaoDaVenda.h"
#include "sales_list/CancelamentoNaRetaguarda.h"
#include "sales_list/DetalheDaVenda.h"
#include "sales_list/ListaDeVendas.h"
#include "sales_list/ManutencaoNFCe.h"
#include "stock/forms/FormEstInformaLote.h"
#include "till_state/RotinasCaixa.h"
#include "till_state/forms/FormLiberacaoSupervisorECF.h"

#include <QApplication>
#include <QScopedValueRollback>

namespace {

// Shared by criaDavs, which numbers them from 1 to 12, and by the selection dialog, which goes
// down far enough to reach the last.
constexpr int davs = 12;
// Messages that follow from the outages this test causes itself. One of these phrases in a message
// is enough to excuse it, even if the rest looks like a defect.
const QRegularExpression semConexao(
    "Falha na conexão com a Base|Não foi possível conectar ao servidor|foi interrompida|A SEFAZ não respondeu|"
    "com ECF|no ECF|encerrar o cupom|Falha na emissão|Cancelamento da Pré-Venda");
// Repetition is weight: of the ten entries, 1 has three and 999999 two.
const QStringList clientes{"999999", "999999", "1", "1", "1", "2", "3", "4", "5", "6"};
/// Settings that are on or off.
const QStringList chavesDeLigar =
    QString("Ecf_ExportarAuto EcfUsoOffLine Ecf_PlanoVeAtivo Ecf_DadosCheque ECF_TROCOCREDITO Ecf_TrocoCartao "
            "DevSemCupom EcfControleGav Ecf_SupOpVnd ECF_SUPOP Est_GradeCor Ecf_ObsFinalVnd Ecf_Entrega EcfEmitirCarne "
            "EcfEmitirDuplicata PdvGerarBoleto PdvVisualizarBoleto EcfEmissaoIncondicionalCredito "
            "Ecf_SupRecebimentoCredito Ecf_AlterarVencto Ecf_Vendor EcfInformarNumInterno Ecf_ProdAuto Dav_AtuEstDep "
            "EST_ESTOQUEDEPOSITO EST_QUANTLOC Ecf_InformarAdm ECF_BloqCarteiraVndOffLine Ecf_SupTrocoCartao "
            "BarRestCompCozinha Ecf_SupOpEstInsuficiente Ecf_SupOpInformarQuant Ecf_SolicitarMotivoCancelamento "
            "ECF_DESATIVARIMPRESSAOCUPOM ECF_PERGUNTARDESATIVARIMPRESSAO ECFPRECODIFERENCIADO Est_FatorMultiplo "
            "EstLoteVencidoBloquear Est_LoteNegativo BloqRecComParcAntAberta CompraCustoPorFilial "
            "EcfSolicitarSupDescAcresRecebimento")
        .split(u' ');

} // namespace

// A warning fails the test only if it reads like a defect and no outage explains it. "Falha na
// solicitação" is let through by the lookahead, while "Falha na emissão" matches as a defect but
// is excused by semConexao.
void OperadorErratico::atencao(const QString& texto)
{
    static const QRegularExpression defeito(
        "Falha n(?!a solicitação)|Rejei|ERROR|[Ss]chema|desconhecid|possível (encerrar|finalizar a(?! solicitação)|cancelar)");
    anota("atenção: " + texto);
    if (texto.contains(defeito) && !texto.contains(semConexao))
        falhas << texto;
}

// Stricter than atencao: whatever its wording, an error counts as a failure unless an outage
// explains it.
void OperadorErratico::erro(const QString& texto)
{
    anota("erro: " + texto);
    if (!texto.contains(semConexao))
        falhas << texto;
}

// The suggested answer is ignored. The reply is yes unless the operator hesitates, and encerraODia
// counts on a sensible operator not doing so.
bool OperadorErratico::pergunta(const QString& texto, bool)
{
    const bool sim = !hesita(15);
    anota((sim ? "sim: " : "não: ") + texto);
    return sim;
}

std::optional<OpcaoEscolhida> OperadorErratico::escolhe(const Escolha& escolha)
{
    // Minus one stands for Esc. It is outside the list, so the diary gets the fallback word and
    // the caller gets no option.
    const int opcao = hesita(15) ? -1 : m_sorte.ate(escolha.opcoes.size());
    anota("escolha: " + escolha.titulo + ' ' + escolha.opcoes.value(opcao, "Esc"));
    return opcao < 0 ? std::nullopt : std::optional(OpcaoEscolhida{opcao});
}

int OperadorErratico::liberacaoSupervisor(const QString& mensagem)
{
    // Zero refuses the release. Going through pergunta gives it the same odds as other questions
    // and leaves it in the diary.
    return pergunta(mensagem, true) ? LojaDemonstracao::supervisor : 0;
}

// The seed's remainders by 2 and by 3 pick the kind of document and the card operator, so any six
// seeds in a row cover all six pairs. Seed 7, for instance, gives a fiscal printer with Cappta.
// The seed must not be negative, because its remainder indexes the array.
CaixaErratico::CaixaErratico(int semente, int caixas)
    : comNFCe(semente % 2 == 0)
    , m_operadora(std::array{Operadora::Discado, Operadora::Cappta, Operadora::Scope}[semente % 3])
    , m_sorte(semente)
    , m_caixas(caixas)
{
    qApp->installEventFilter(&m_semPintura);
    qunsetenv("PDV_TOUR_DIR"); // The tour keeps the other tests' pictures, which were painted.
    // The scripts are registered for every opening of their dialogs, so once is enough, and it has
    // to happen before the program first runs.
    aprendeItens();
    aprendePagamento();
    aprendeCartoes();
    aprendeOperacoesDeCaixa();
}

void CaixaErratico::TearDown()
{
    // Checked first, so that a bad message alone already makes HasFailure true and gets the diary
    // printed. With PDV_SEMENTE set, a run that passes prints it too.
    EXPECT_THAT(m_operador.falhas, testing::IsEmpty());
    if (HasFailure() || qEnvironmentVariableIsSet("PDV_SEMENTE"))
        std::cout << m_operador.diario.join('\n').toStdString() << std::endl;
}

// The shop

void CaixaErratico::abreALoja()
{
    // Three decimals on purpose, to exercise rounding: three units, which lancaItem can type as
    // 3*15, come to 14.397.
    banco.ExecutaSQL("UPDATE estoque SET venda = 4.799 WHERE codigo = 15");
    // Orders and accounts go in before the tills are installed, so that the publication below
    // already includes them.
    criaDavs();
    criaContas();
    // Drawn once, outside the loop, so that both tills work under the same settings.
    const QMap<QString, QString> parametros = sorteiaParametros();
    for (int caixa = 1; caixa <= m_caixas; ++caixa) {
        if (comNFCe) {
            instalaComNFCe(caixa, m_operadora);
        } else {
            instala(caixa, m_operadora);
            // The second till's printer needs a serial number of its own.
            admin({"ecf", "register", "--virtual", "--serial", caixa == 1 ? serieDoEcfDeTeste : "OUTRA", "--till",
                   QString::number(caixa)});
        }
        // The settings must be saved before publishing, since a till goes on with what was last
        // published.
        GravaConfig(parametros);
        admin({"publish"});
        LeGravaIniPDV("ECF_SPOOL2", "cozinha.txt");
        if (m_operadora == Operadora::Discado)
            LeGravaIniPDV("TEFCHQ", "TRUE");
    }
    liga(1);
}

QStringList CaixaErratico::pastas() const
{
    QStringList pastas;
    for (int caixa = 1; caixa <= m_caixas; ++caixa)
        pastas << pastaDo(caixa);
    return pastas;
}

QMap<QString, QString> CaixaErratico::sorteiaParametros()
{
    QMap<QString, QString> parametros{{"PdvNMaxParcela", "3"}, {"PdvNDias", "30"},      {"RecMulta", "2"},
                                      {"RecJuros", "0,33"},    {"PDVMSGCC", "Pagarei"}, {"PdvMsgCC_nVias", "2"}};
    // Each value goes into the diary, so a failing run shows the settings it had.
    const auto sorteia = [&](const QString& chave, const QStringList& valores) {
        const QString valor = m_sorte.um(valores);
        parametros[chave] = valor;
        m_operador.anota(chave + '=' + valor);
    };
    // Every key takes one draw, in the order of the list. Adding, removing or moving a key
    // therefore changes what later draws give for the same seed.
    for (const QString& chave : chavesDeLigar)
        sorteia(chave, {"TRUE", "FALSE"});
    // The doubled zero makes no automatic discount or surcharge twice as likely as 3.
    for (const char* chave : {"PdvDescVista", "PdvAcresAuto"})
        sorteia(chave, {"0", "0", "3"});
    sorteia("PdvDescMaxVnd", {"10", "50"});
    sorteia("EcfComprovanteTroca", {"0", "2", "3"});
    if (comNFCe)
        sorteia("EcfTipoEmissaoFiscal", {"4", "4", "0"});
    return parametros;
}

/// Each has coffee below the shelf price, cheese by weight and a cancelled line; most have a discount or a surcharge.
void CaixaErratico::criaDavs()
{
    for (int codigo = 1; codigo <= davs; ++codigo) {
        const Currency ajuste = std::array{0_rs, -3_rs, -0.01_rs, 1.37_rs}[m_sorte.ate(4)];
        // Odd codes are DAVs with davop 2 and even ones are PRE with none. The total leaves out
        // the cancelled line of 20: 2 x 9 is 18.00 and 0.355 x 39.90 rounds to 14.16, which makes
        // 32.16 before the adjustment.
        banco.insere("davpre",
                     {{"codigo", codigo},
                      {"codoff", codigo},
                      {"operacao", codigo % 2 ? "DAV" : "PRE"},
                      {"davop", codigo % 2 ? std::optional(2) : std::nullopt},
                      {"resp", m_sorte.um(clientes).toInt()},
                      {"codfil", LojaDemonstracao::filial},
                      {"descacres", ajuste},
                      {"total", 32.16_rs + ajuste}});
        banco.ExecutaSQL("INSERT INTO davpre_i (codigo, seq, codprod, posicao, quant, unitario) "
                         "VALUES ($1, 1, 1, 'A', 2, 9), ($1, 2, 2, 'C', 1, 20), ($1, 3, 6, 'A', 0.355, 39.90)",
                         {codigo});
    }
}

/// Instalments from before today, some of them late, and store credit to spend.
void CaixaErratico::criaContas()
{
    for (int vez = 0; vez < 24; ++vez) {
        // From 5.00 to 29.99. The same amount makes an instalment and a credit.
        const Currency valor = Currency::deInteiro(500 + m_sorte.ate(2500), 2);
        // Due dates run in steps of five days from 50 days ago to 65 days ahead: the first ten are
        // late and the eleventh is due today. Customers 1, 2 and 4 take turns, with eight each,
        // and aprendeOperacoesDeCaixa looks for those same three when it receives payments.
        banco.insere("receber",
                     {{"codigo", PegaProximoNumero(banco, "RECEBER")},
                      {"docto", QString("00-9000%1").arg(vez + 10)},
                      {"resp", std::array{1, 2, 4}[vez % 3]},
                      {"vencto", Hoje().addDays(vez * 5 - 50)},
                      {"valor", valor},
                      {"valorab", valor},
                      {"portador", 1},
                      {"codfil", LojaDemonstracao::filial}});
        // Odd turns give the credit to customer 1 and even ones to consumidorSemCadastro, twelve
        // each.
        banco.insere("credito",
                     {{"codigo", PegaProximoNumero(banco, "CREDITO")},
                      {"resp", vez % 2 ? 1 : consumidorSemCadastro},
                      {"valor", valor},
                      {"valorab", valor},
                      {"codfil", LojaDemonstracao::filial}});
    }
}

// At the till's own screen

std::vector<CaixaErratico::Acao> CaixaErratico::repertorio()
{
    const auto tecla = [](Qt::Key qual) { return [qual] { tela::tecla(qual); }; };
    const auto item = [this](const char* nome) { return [this, nome] { menu(nome); }; };
    // Name, when it fits, weight and what it does. Weights matter only against the others that fit
    // at that moment, and zero keeps an action out of this kind of shop. An action may appear
    // twice with different conditions: off line, "servidor" counts both its 2 and its 25.
    return {
        {"abertura", Quando::Fechado, 30, item("mAbertura")},
        {"item", Quando::Livre, 30, [this] { lancaItem(); }},
        {"item", Quando::EmVenda, 15, [this] { lancaItem(); }},
        {"DAV", Quando::Aberto, 4, item("mDav")},
        {"pré-venda", Quando::Aberto, 3, item("mPreVenda")},
        {"mescla pré-vendas", Quando::Livre, 3, item("mMesclaPreVendas")},
        {"cancela pré-venda", Quando::Livre, 2, item("mCancelaPreVenda")},
        {"tabela de preço", Quando::Livre, 2, item("mTabelaPreco")},
        {"gaveta", Quando::Aberto, 3, item("mGaveta")},
        {"cliente", Quando::Aberto, 4, tecla(Qt::Key_F5)},
        {"cancela item", Quando::EmVenda, 8, tecla(Qt::Key_F3)},
        {"cancela venda", Quando::EmVenda, 2, tecla(Qt::Key_F4)},
        {"finaliza", Quando::EmVenda, 30, tecla(Qt::Key_F7)},
        {"dinheiro", Quando::EmVenda, 5, tecla(Qt::Key_F8)},
        {"devolução", Quando::Livre, 8, item("mDevolucao")},
        {"recebimento", Quando::Livre, 12, item("mRecebimento")},
        {"cancela venda fechada", Quando::Livre, 12,
         [this] { cancelaVendaFechada(comNFCe ? "mTransacoes" : "mCancelaUltimaVenda"); }},
        {"sangria", Quando::Livre, 2, item("mSangria")},
        {"suprimento", Quando::Livre, 2, item("mSuprimento")},
        {"exportação", Quando::Livre, 2, item("mExportar")},
        {"importação", Quando::Livre, 1, item("menuAtuOffLine")},
        {"fechamento", Quando::Livre, 2, item("mFechamento")},
        {"servidor", Quando::Sempre, 2, [this] { alternaServidor(); }},
        {"servidor", Quando::OffLine, 25, [this] { alternaServidor(); }},
        {"SEFAZ", Quando::Sempre, comNFCe ? 7 : 0, [this] { alternaSefaz(); }},
        {"impressora", Quando::Sempre, comNFCe ? 0 : 7, [this] { alternaImpressora(); }},
        {"retaguarda", Quando::Sempre, 6, [this] { mudaNaRetaguarda(); }},
        {"status das notas", Quando::Livre, comNFCe ? 3 : 0, [this] { atualizaStatus(); }},
        {"reinício", Quando::Sempre, 3, [this] { liga(m_caixa); }},
        {"outro caixa", Quando::Sempre, m_caixas > 1 ? 10 : 0, [this] { vaiAoCaixa(3 - m_caixa); }},
        {"escritório cancela", Quando::Livre, m_caixas > 1 ? 6 : 0, [this] { cancelaNoEscritorio(); }},
        {"escritório substitui item", Quando::Livre, m_caixas > 1 ? 6 : 0, [this] { substituiItemNoEscritorio(); }},
        {"escritório troca cliente", Quando::Livre, m_caixas > 1 ? 3 : 0, [this] { trocaClienteNoEscritorio(); }},
    };
}

// A non-zero controle means that the till is open. Aberto covers an open till with or without a
// sale, while EmVenda and Livre split it in two. OffLine depends only on the connection, so it can
// hold together with any of them.
bool CaixaErratico::cabe(Quando quando)
{
    const bool aberto = caixa().controle() != 0;
    const bool emVenda = OperacaoEmAndamento(caixa());
    return quando == Quando::Sempre || (quando == Quando::OffLine && !EstaOnLine())
        || quando == (aberto ? Quando::Aberto : Quando::Fechado)
        || (aberto && quando == (emVenda ? Quando::EmVenda : Quando::Livre));
}

void CaixaErratico::trabalha(int acoes)
{
    // Has to outlive the loop, since the urn holds pointers into it.
    const std::vector<Acao> todas = repertorio();
    for (int vez = 1; vez <= acoes && !HasFailure(); ++vez) {
        // An action goes in as many times as its weight. With a single closed till on line,
        // opening has 30 tickets of 48. The urn can't be empty, because "reinício" always fits.
        std::vector<const Acao*> urna;
        for (const Acao& acao : todas)
            urna.insert(urna.end(), cabe(acao.quando) ? acao.peso : 0, &acao);
        const Acao& acao = *urna[m_sorte.ate(std::ssize(urna))];
        // Written before the action, so that if it fails the diary already tells the sale and the
        // total it started from.
        m_operador.anota(QString("== %1 %2 (operação %3, total %4)")
                             .arg(vez)
                             .arg(acao.nome)
                             .arg(caixa().venda.numero)
                             .arg(tela::texto("edtTot1")));
        acao.faz();
    }
}

void CaixaErratico::lancaItem()
{
    // The fiscal printer takes no service.
    if (comNFCe && m_sorte.chance(12))
        return digita(m_sorte.um({"16\n", "2*16\n"}));
    // Bare codes, bar codes and quantities before an asterisk, with fractions for goods by weight:
    // 0,355*6 is the same line that the orders of criaDavs carry.
    digita(m_sorte.um({"1",
                       "7899900000028",
                       "3*3",
                       "4",
                       "5",
                       "0,355*6",
                       "1,237*7",
                       "6",
                       "17899900000087",
                       "8",
                       "9",
                       "2*9",
                       "10",
                       "2*11",
                       "5*12",
                       "12",
                       "13",
                       "2*14",
                       "0,5*14",
                       "3*15",
                       "18",
                       "19",
                       "20",
                       "D1",
                       "3*D2",
                       "A4",
                       "0,777*D6",
                       "D15",
                       "D17899900000087"})
           + '\n');
}

/// Cancelling a sale leaves its cards charged, for the cashier to reverse.
void CaixaErratico::cancelaVendaFechada(const QString& itemDeMenu)
{
    // Looks in the till's own files, so it works without the server. A sale that isn't found there
    // counts as not cancelled.
    const auto cancelada = [this](int venda) {
        return caixa().dmECF.movpdv.localiza(&MovpdvDbf::codigo, venda).value_or(MovpdvDbf()).movto == "VE-";
    };
    // Keeps only the cards of sales that still stood before the menu item. Without this, cards of
    // sales cancelled earlier would be reversed again.
    std::map<int, int> dePe = m_vendaDoCartao[m_caixa];
    std::erase_if(dePe, [&](const auto& cartao) { return cancelada(cartao.second); });
    menu(itemDeMenu);
    // A sale paid with several cards has an entry for each, and all of them are reversed.
    for (const auto& [nsu, venda] : dePe) {
        if (cancelada(venda))
            rede().estorna(nsu);
    }
}

/// In the back office, with the till's sales still to be exported. Without a publication the till goes on with the old
/// data.
void CaixaErratico::mudaNaRetaguarda()
{
    // Each instruction takes one code as $1, from the list beside it. The price rise rounds to
    // cents, so product 15 goes from 4.799 to 5.13 and loses its third decimal.
    const struct {
        const char* instrucao;
        QList<int> codigos;
    } mudancas[] = {
        {"UPDATE estoque SET venda = round(venda * 1.07, 2) WHERE codigo = $1", {1, 3, 14, 15}},
        {"INSERT INTO estqt (codprod, codfil, grade, cor) VALUES ($1, 1, 2, 1) ON CONFLICT DO NOTHING", {1, 3, 14, 15}},
        {"UPDATE estoque SET lote = CASE lote WHEN '1' THEN '0' ELSE '1' END WHERE codigo = $1", {1, 4, 9}},
        {"UPDATE estoque SET situacao = CASE situacao WHEN 'A' THEN 'I' ELSE 'A' END WHERE codigo = $1",
         {2, 5, 13, 14}},
        {"UPDATE estoque SET icms_sai = CASE icms_sai WHEN 'T' THEN 'F' ELSE 'T' END WHERE codigo = $1", {2, 11, 13}},
        {"UPDATE cliente SET posicao = CASE posicao WHEN 'L' THEN 'B' ELSE 'L' END WHERE codigo = $1", {1, 2, 4}},
        {"UPDATE davpre SET descacres = descacres + 1, total = total + 1 WHERE codigo = $1 AND posicao IN ('A', 'E')",
         {1, 2, 3, 4, 5, 6}},
        {"UPDATE davpre SET posicao = 'C' WHERE codigo = $1 AND posicao = 'A'", {1, 2, 3, 4, 5, 6}},
    };
    const auto& [instrucao, codigos] = mudancas[m_sorte.ate(std::ssize(mudancas))];
    const int codigo = codigos[m_sorte.ate(codigos.size())];
    m_operador.anota(QString("%1: %2").arg(codigo).arg(instrucao));
    // Uses a connection opened just for this change. Publishing is left to chance and skipped with
    // the cable cut, so the till may go on selling with the old data.
    Banco(endereco).ExecutaSQL(instrucao, {codigo});
    if (!m_semCabo && m_sorte.chance(50))
        admin({"publish"});
}

/// The program that was running there just stops.
void CaixaErratico::vaiAoCaixa(int caixa)
{
    m_operador.anota(QString("== no caixa %1").arg(caixa));
    liga(m_caixa = caixa);
}

/// One of the latest that stand, of any till.
std::optional<CaixaErratico::VendaDoCaixa> CaixaErratico::vendaNoEscritorio(bool semDocumento)
{
    if (!EstaOnLine() || m_semCabo)
        return std::nullopt;
    // Counts back up to three sales from the latest, so a shop with few sales may give none, and
    // the callers then do nothing. With semDocumento, sales that have a consumer's note or a
    // fiscal printer record are left out.
    const auto venda = banco.linha(R"(
        SELECT v.codigo, m.ncaixa, m.codoff FROM venda v JOIN movpdv m ON m.processo = v.codigo AND m.movto = 'VE'
        WHERE v.cancelado IS NULL AND NOT ($2 AND (v.nfce_num > 0 OR EXISTS (SELECT FROM fc_ecfops WHERE codvnd = v.codigo)))
        ORDER BY v.codigo DESC OFFSET $1 LIMIT 1)",
                                   {m_sorte.ate(4), semDocumento});
    if (!venda)
        return std::nullopt;
    // The back office knows the sale by codigo, the till by its own number. The pair of till and
    // number is the key under which cards, cancellations and exchanges are noted.
    const VendaDoCaixa achada{(*venda)["codigo"].inteiro(),
                              {(*venda)["ncaixa"].inteiro(), (*venda)["codoff"].inteiro()}};
    m_operador.anota(QString("venda %1 do caixa %2").arg(achada.noCaixa.second).arg(achada.noCaixa.first));
    return achada;
}

void CaixaErratico::cancelaNoEscritorio()
{
    const auto venda = vendaNoEscritorio();
    if (!venda)
        return;
    const auto cancela = [&] {
        Protege([&] {
            tManutencaoNFCe manutencao(banco);
            CancelaVendaNaRetaguarda(banco, manutencao, venda->codigo);
        });
    };
    cancela();
    // The tax service did not answer. A sensible operator makes alternaSefaz bring it back to
    // normal, and the same cancellation is tried once more. The rollback then restores the
    // operator's mood. The diary can't be empty here, since vendaNoEscritorio has just written the
    // sale in it.
    if (m_operador.diario.last().contains("Repita a operação")) {
        const QScopedValueRollback ajuizado(m_operador.ajuizado, true);
        alternaSefaz();
        cancela();
    }
    // Only the database tells whether the cancellation went through. If it did not, nothing is
    // noted and the cards stay charged.
    if (banco.escalar("SELECT cancelado FROM venda WHERE codigo = $1", {venda->codigo}).nulo())
        return;
    escritorio.canceladas.insert(venda->noCaixa);
    const auto& [caixa, numero] = venda->noCaixa;
    for (const auto& [nsu, doCartao] : m_vendaDoCartao[caixa]) {
        // The sale may be from the other till, so the reversal goes to the network of the till
        // that sold it.
        if (doCartao == numero)
            redeDo(caixa).estorna(nsu);
    }
}

void CaixaErratico::trocaClienteNoEscritorio()
{
    if (const auto venda = vendaNoEscritorio())
        Protege([&] { AlteraClienteEVendedor(banco, venda->codigo, {.cliente = 1 + m_sorte.ate(3)}); });
}

void CaixaErratico::substituiItemNoEscritorio()
{
    // Only a sale without a fiscal document is picked, and an empty list covers both no sale and a
    // sale without items.
    const auto venda = vendaNoEscritorio(true);
    const QList<ItemVendido> itens = venda ? CarregaDetalheDaVenda(banco, venda->codigo).itens : QList<ItemVendido>();
    if (itens.isEmpty())
        return;
    const ItemVendido& item = itens[m_sorte.ate(itens.size())];
    const int novo = std::array{8, 12}[m_sorte.ate(2)];
    // The exchange is noted only if it was accepted. Two units of product 9 exchanged for 12 leave
    // -2 for 9 and +2 for 12, and later exchanges in the same sale add to these.
    if (Protege([&] { SubstituiItemDaVenda(banco, venda->codigo, item, {.codigo = novo, .un = "UN"}, 1, 0, {}); })) {
        std::map<int, Currency>& troca = escritorio.trocas[venda->noCaixa];
        troca[item.produto] -= item.quant;
        troca[novo] += item.quant;
    }
}

void CaixaErratico::cortaOCabo(bool corta)
{
    // Stores the new state and compares it with the old, so asking for the state it is already in
    // leaves the cable and the diary alone.
    if (std::exchange(m_semCabo, corta) == corta)
        return;
    m_operador.anota(corta ? "cabo cortado" : "cabo ligado");
    cabo.fica(corta ? CaboDeRede::Estado::Cortado : CaboDeRede::Estado::Ligado);
}

void CaixaErratico::alternaServidor()
{
    // With the cable already cut the condition is false, so the call always plugs it back in. The
    // menu item then follows whenever the till is off line, and now and then while it is on line.
    // For a sensible operator this amounts to getting connected.
    cortaOCabo(EstaOnLine() && !m_semCabo && m_operador.hesita(30));
    if (!m_semCabo && (!EstaOnLine() || m_operador.hesita(25)))
        menu("menuOffLine");
}

void CaixaErratico::alternaSefaz()
{
    // Unless the operator hesitates the service goes back to normal, which is how the other
    // methods use this to repair it.
    const QString estado =
        m_operador.hesita(55) ? m_sorte.um({"down", "drop", "drop-then-down", "no internet"}) : "normal";
    m_operador.anota(estado);
    sefaz.internet(estado != "no internet");
    // "no internet" is not a mode of the test service: it is made of the internet switched off and
    // the service down.
    sefaz.modo(estado == "no internet" ? "down" : estado);
}

void CaixaErratico::alternaImpressora()
{
    const FalhaEcf falhas[] = {FalhaEcf::Desligada, FalhaEcf::SemPapel, FalhaEcf::SemComunicacao};
    // Minus one means no failure, so an operator who doesn't hesitate mends the printer.
    const int falha = m_operador.hesita(45) ? m_sorte.ate(std::ssize(falhas)) : -1;
    m_operador.anota(falha < 0 ? "impressora normal" : QString("falha %1 da impressora").arg(falha));
    EcfVirtual::provoca(falha < 0 ? FalhaEcf::Nenhuma : falhas[falha]);
}

/// As the back office would, from another computer; it cancels the notes that it is told to.
void CaixaErratico::atualizaStatus()
{
    Protege([this] {
        tManutencaoNFCe manutencao(banco);
        // Marks where the diary stood, so that only the warnings of this update are read and not
        // those of earlier ones.
        const qsizetype antes = m_operador.diario.size();
        manutencao.AtuStatusNFCe(ListaDeVendas(banco, {.inicio = Hoje().addDays(-1), .fim = Hoje()}));
        // The filtered list is a copy, so what the cancellations write in the diary does not
        // disturb the loop.
        for (const QString& aviso : m_operador.diario.mid(antes).filter("a sua venda foi cancelada")) {
            // Takes the number between "nº " and the next comma, so "nº 12, " gives 12. The
            // wording of the warning then decides whether the note is voided or cancelled.
            const int nota = aviso.section("nº ", 1).section(',', 0, 0).toInt();
            const int venda = banco.escalar("SELECT codigo FROM venda WHERE nfce_num = $1", {nota}).inteiro();
            aviso.contains("inutilize") ? manutencao.InutilizarNFCe(venda) : manutencao.CancelarNFCe(venda);
        }
    });
}

void CaixaErratico::encerraODia()
{
    m_operador.anota("== fim do dia");
    // From here on the toggles below repair instead of breaking things. The service and the
    // printer come first, because closing the tills may need them.
    m_operador.ajuizado = true;
    alternaSefaz();
    if (!comNFCe)
        alternaImpressora();
    for (int vez = 0; vez < m_caixas; ++vez) {
        // With two tills, 3 minus the current one is the other.
        if (vez > 0)
            vaiAoCaixa(3 - m_caixa);
        // The order matters: get connected, drop any sale under way, close the till, and only then
        // ask for the printer's daily report and the export. The closing item is used only if the
        // till is open.
        alternaServidor();
        if (cabe(Quando::EmVenda))
            tela::tecla(Qt::Key_F4);
        if (cabe(Quando::Aberto))
            menu("mFechamento");
        ASSERT_TRUE(cabe(Quando::Fechado));
        if (!comNFCe)
            menu("mReducaoZ");
        // The first finds out whether the connection still stands, and each is confirmed by the next.
        for (int envio = 0; envio < 3; ++envio) {
            alternaServidor();
            menu("mExportar");
        }
        if (comNFCe)
            atualizaStatus();
    }
    // Ends the program only after the last till has been exported.
    programa.reset();
}

// In the dialogs

/// Whenever that dialog opens: tries until it closes, giving up with Esc that often or after too many refusals.
template <class Form>
void CaixaErratico::naTela(const Passo& tentativa, int desistencia)
{
    // At most six tries and then twenty Escs, so a dialog that refuses to close can't hold the
    // test forever. It captures by copy because it runs long after naTela has returned.
    const auto roteiro = [=, this](Form& form) {
        m_operador.anota('[' + form.nomeDaClasse() + ']');
        for (int vez = 0; vez < 6 && form.isVisible() && !m_operador.hesita(desistencia); ++vez)
            tentativa();
        for (int vez = 0; vez < 20 && form.isVisible(); ++vez) {
            m_operador.anota("Esc em " + form.nomeDaClasse());
            tela::tecla(Qt::Key_Escape);
        }
    };
    tela::aoAbrir<Form>(roteiro, tela::Vezes::Todas);
}

/// What is left of the keys is dropped if the window closes.
void CaixaErratico::digita(const QString& teclas)
{
    if (!teclas.isEmpty())
        m_operador.anota("> " + teclas);
    // Becomes null if the window is destroyed, and is checked before each key. Otherwise the
    // remaining keys would land in the window behind.
    const QPointer<QWidget> janela = &tela::atual();
    for (const QChar tecla : teclas) {
        if (janela && janela->isVisible())
            tela::digita(tecla);
    }
}

void CaixaErratico::confirma(const QString& teclas)
{
    const QWidget& janela = tela::atual();
    digita(teclas);
    // An Enter among the keys may already have closed the window, and F7 would then act on the one
    // below.
    if (janela.isVisible())
        tela::tecla(Qt::Key_F7);
}

void CaixaErratico::desce(int linhas)
{
    // Goes down from zero to one less than linhas, so the first line can be chosen as well.
    for (int vez = m_sorte.ate(linhas); vez > 0; --vez)
        tela::tecla(Qt::Key_Down);
}

void CaixaErratico::aprendeItens()
{
    naTela<TFormPedeNumero>([this] {
        // The same dialog asks for a weight or for an item's number. The 7 adds one more digit to
        // the weight, and the item goes from 1 up to proximoItem itself.
        const bool peso = tela::atual().windowTitle().contains("Peso");
        digita((peso ? m_sorte.quantia(2) + '7' : QString::number(1 + m_sorte.ate(caixa().venda.proximoItem))) + '\n');
    });
    // An Enter at the start skips the first field, so those values go into the second.
    naTela<TFormDescontoItem>([this] { confirma(m_sorte.um({"5\n", "3,33\n", "25\n", "\n0,07\n", "\n1\n"})); });
    naTela<TFormPreVendaSelect>([this] {
        desce(davs);
        // Merging takes more than one line, so Enter is pressed on two neighbours before
        // confirming.
        if (tela::atual().windowTitle().contains("Mesclar")) {
            digita("\n");
            tela::tecla(Qt::Key_Up);
            digita("\n");
        }
        confirma();
    });
    naTela<TFormLiberacaoSupervisorECF>([this] { confirma("1\n" + senhaDaLoja); }, 5);
    naTela<TFormAvisoLimiteExcedido>([this] { digita("\n"); });
    naTela<TFormEstInformaLote>([this] {
        desce(2);
        digita("\n");
    });
    naTela<TFormSelectGradeCor>([this] {
        desce(6);
        confirma();
    });
    naTela<TFormInfoGradeCor>([this] { confirma("2\n1\n"); });
    naTela<TFormConDbf>([this] { digita("\n"); });
    naTela<TFormConsulta>([this] { digita("\n"); });
}

void CaixaErratico::aprendePagamento()
{
    // When the draw fails the customer already on the screen stays, and the diary notes whoever
    // ended up there.
    const auto escolheCliente = [this](int porCento) {
        if (m_sorte.chance(porCento))
            tela::preenche("edtCliente", m_sorte.um(clientes) + '\n');
        m_operador.anota("cliente " + tela::texto("edtCliente"));
    };
    naTela<TFormPlanoVenda>([=, this] {
        escolheCliente(50);
        // Which field is filled depends on a setting that sorteiaParametros draws, as does the
        // internal number below.
        if (m_sorte.chance(50))
            tela::preenche(tConfig::EcfPlanoVeAtivo() ? "edtPlano" : "edtCondicao", m_sorte.um({"1", "2", "2", "3"}));
        if (tConfig::UsaVendedor())
            tela::preenche("edtVendedor", "1\n");
        // The diary keeps growing, so its size gives numbers that are not repeated from sale to
        // sale. The cheques below use the same trick.
        if (tConfig::EcfInformarNumInterno())
            tela::preenche("edtNumInterno", QString::number(5000 + m_operador.diario.size()));
        confirma();
    });
    naTela<TFormClienteVenda>([=, this] {
        escolheCliente(100);
        confirma();
    });
    naTela<TFormFormaPagto>([this] { escolheEspecie(); }, 18);
    naTela<TFormPagtoDesc>([this] {
        const bool percentual = m_sorte.chance(50);
        // Filling with nothing clears the field and leaves the typing there. The 30 is above one
        // of the two drawn values of PdvDescMaxVnd, 10, and below the other, 50.
        tela::preenche(percentual ? "edtPercentual" : "edtValor", {});
        confirma(percentual ? m_sorte.um({"5", "3,33", "30"}) : m_sorte.um({"0,01", m_sorte.quantia(9)}));
    });
    // Empty text accepts the amount offered, half of the time. The others may fall short of the
    // total or go over it.
    naTela<TFormPagtoValor>([this] { confirma(m_sorte.um({"", "", m_sorte.quantia(20), m_sorte.quantia(150)})); });
    naTela<TFormPagtoCC>([this] { confirma(); });
    naTela<TFormObsVnd>([this] { confirma("Embrulhar"); });
    naTela<TFormEntregaPorEcf>([this] {
        tela::preenche("edtResp", "1\n");
        tela::preenche("edtEndereco", "Rua A");
        tela::preenche("edtRefcia", "Doca 2");
        confirma();
    });
    naTela<TFormPagtoCR>([this] { confirma("\n\n"); }, 15);
    naTela<TFormPagtoCH>([this] {
        const QString valor = m_sorte.um({"", m_sorte.quantia(20), m_sorte.quantia(150)});
        tela::preenche("edtBanco", {});
        confirma(QString("1\n1234\n5678\n9\n%1\n%2\n\n52998224725\n\n").arg(m_operador.diario.size()).arg(valor));
    });
}

void CaixaErratico::escolheEspecie()
{
    // Once in a while the cable is cut in the middle of a payment, with part of the sale perhaps
    // already paid.
    if (m_operador.hesita(3))
        cortaOCabo(true);
    if (caixa().venda.modoRecebimento && m_sorte.chance(25))
        return confirma();
    const bool aPrazo = caixa().venda.condicao == CondicaoPagto::APrazo;
    // A sale on credit first gets a 30% chance of 6. Otherwise the twelve entries decide, with 5,
    // the card, taking three of them.
    const QString tecla =
        aPrazo && m_sorte.chance(30) ? "6" : m_sorte.um({"1", "1", "2", "3", "3", "4", "5", "5", "5", "6", "7", "8"});
    // Read before the key, because the key may finish the sale and the number would then be
    // another.
    const int venda = caixa().venda.numero;
    if (tecla == "5") {
        const Desfecho contratempo = std::array{Desfecho::Recusa, Desfecho::Cancela, Desfecho::Falha}[m_sorte.ate(3)];
        // The network's answer has to be set before the 5 starts the transaction.
        rede().roteiriza({m_operador.hesita(25) ? contratempo : Desfecho::Aprova});
    }
    digita(tecla);
    // Goes through the whole ledger, but try_emplace leaves known transactions with the sale they
    // were first noted under, so only the new ones go to this sale.
    for (const TransacaoCartao& transacao : rede().livro())
        m_vendaDoCartao[m_caixa].try_emplace(transacao.nsu, venda);
}

void CaixaErratico::aprendeCartoes()
{
    naTela<TFormTefFormaPagto>([this] {
        // Half of the time another amount is typed, so that a sale can be split between a card and
        // other means.
        if (m_sorte.chance(50))
            tela::preenche("edtTefPagValor", m_sorte.quantia(20) + '\n');
        m_operador.anota("cartão de " + tela::texto("edtTefPagValor"));
        confirma(m_sorte.um({"1", "2"}));
    });
    naTela<TFormTefFormaParcelamento>([this] { confirma(m_sorte.um({"1", "3"})); });
}

void CaixaErratico::aprendeOperacoesDeCaixa()
{
    naTela<TFormAbertura>([this] { confirma("2000"); });
    naTela<TFormValorDeCaixa>([this] { confirma(m_sorte.quantia(50) + "\nCofre"); });
    naTela<TFormAbrirGaveta>([this] { confirma("Troco"); });
    naTela<TFormFechamento>([this] { confirma(); });
    naTela<TFormPedeTexto>([this] { confirma("Cliente desistiu da compra"); });
    naTela<TFormTransacoes>(
        [this] {
            for (int vez = m_sorte.ate(3); vez > 0; --vez)
                tela::tecla(m_sorte.chance(50) ? Qt::Key_Up : Qt::Key_Down);
            tela::tecla(Qt::Key_F9);
            // As in cancelaNoEscritorio, the service is restored and the cancellation is repeated
            // on the same line.
            if (m_operador.diario.last().contains("Repita a operação")) {
                const QScopedValueRollback ajuizado(m_operador.ajuizado, true);
                alternaSefaz();
                tela::tecla(Qt::Key_F9);
            }
        },
        25);
    naTela<Tf_CtrlChequeReg>(
        [this] {
            confirma(QString("1\n1234\n5678\n9\n%1\n\n%2\n\n52998224725\n\n\n\n")
                         .arg(m_operador.diario.size())
                         .arg(FormataData(Hoje())));
        },
        25);
    naTela<TFormRecebimento>([this] {
        tela::preenche("edtCliente", m_sorte.um({"1", "1", "2", "4"}) + '\n');
        // Without the focus on the list there is nothing to mark. Returning leaves naTela to try
        // another customer.
        if (tela::foco() != "gridTitulos")
            return;
        const bool todas = m_sorte.chance(40);
        if (todas)
            tela::tecla(Qt::Key_F5);
        confirma(todas ? "" : m_sorte.um({"\n", "\n", "\n\n"}));
    });
    naTela<TFormDevolucVnd>([this] {
        // A second try may find the return already started. The sale is then not chosen again, and
        // only the refund is filled in.
        if (!caixa().venda.modoDevolucao) {
            if (tConfig::DevSemCupom() && m_sorte.chance(15))
                return tela::tecla(Qt::Key_F6);
            const std::vector<VendaDbf> vendas = caixa().dmECF.venda.todas();
            // One of the last four sales in the till's own file, or fewer if there are not that
            // many. With none, it asks for sale 1.
            const int venda =
                vendas.empty() ? 1 : vendas.rbegin()[m_sorte.ate(std::min<qsizetype>(std::ssize(vendas), 4))].codigo;
            m_operador.anota(QString("venda %1").arg(venda));
            tela::preenche("edtVenda", QString::number(venda) + '\n');
            if (tela::foco() != "gridItens")
                return;
            desce(3);
            // F5 instead of a typed quantity on the chosen line, where 0,1 tries a fraction of a
            // unit.
            m_sorte.chance(30) ? tela::tecla(Qt::Key_F5) : digita(m_sorte.um({"\n", "1\n", "0,1\n"}));
        }
        tela::preenche("edtReembolso", m_sorte.um({"1", "2"}));
        if (m_sorte.chance(50))
            tela::preenche("edtCliente", "1\n");
        confirma();
    });
}
