/*
 * Rings up DAVs and pre-sales from the central database as lines of the till's sale, and cancels
 * pre-sales there. A chosen document is loaded afresh and checked by importa, then handed to
 * CarregaDavPreNaTela, which converts all its lines before it writes the first. So a refusal up to
 * that point leaves the lines of an open sale alone, while a later failure discards the whole
 * sale. With the fiscal printer on, cancelling takes the same road: the pre-sale is rung up, its
 * coupon closed and cancelled, and only then does the server mark it.
 */
#include "pos/itens/DavPreVenda.h"

#include "core/Caminhos.h"
#include "core/Configuracao.h"
#include "core/Dados.h"
#include "fiscal_devices/ecf/Cupom.h"
#include "fiscal_devices/ecf/Ecf.h"
#include "fiscal_devices/ecf/RegistroDeDocumentos.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"
#include "platform/Texto.h"
#include "platform/TransacaoDesfeita.h"
#include "pos/Reinicio.h"
#include "pos/exportacao/DavsDaVenda.h"
#include "pos/itens/Cancelamentos.h"
#include "pos/itens/Catalogo.h"
#include "pos/itens/DavsLancados.h"
#include "pos/itens/Liberacoes.h"
#include "pos/itens/LotesDoDocumento.h"
#include "pos/itens/PrecoPorQuantidade.h"
#include "pos/itens/RegistroDeItem.h"
#include "pos/itens/Restauracao.h"
#include "pos/pagamento/MovimentoCaixa.h"
#include "sales/Carga.h"
#include "sales/Devolucao.h"
#include "sales/FaltaDeEstoque.h"
#include "sales/dav/Dav.h"
#include "stock/Lancamento.h"
#include "stock/Producao.h"
#include "till_state/Modo.h"
#include "till_state/RotinasCaixa.h"

namespace {

// The answer becomes modoDevolucao in lancaDocumento, which keeps the items of a return off the
// fiscal printer.
bool ehDevolucao(const tve_Venda& documento)
{
    return documento.operacao == OperacaoVenda::devolucaoPreVenda || documento.operacao == OperacaoVenda::devolucaoDav;
}

// Until such a sale is exported the server can still have its documents as open, and the list
// would offer them a second time. A sale that was cancelled or not finished holds nothing back.
QList<int> vendidosSemExportar(BaseOffLine& base)
{
    QList<int> documentos;
    for (const int processo : base.processosPendentes()) {
        const auto venda = base.venda.localiza(&VendaDbf::codigo, processo);
        if (venda && !venda->cancelado.isValid() && !VendaNaoFinalizada(base, processo))
            documentos += venda->davpres;
    }
    return documentos;
}

// Never answers an empty list, so callers may take first() without a test; giving up on the screen
// ends the operation here.
QList<int> escolheDocumentos(Caixa& caixa, TipoDavPre tipo, bool varios = false)
{
    ExigeServidor(caixa);
    const QList<int> codigos = AbreTela(TelaPreVendaSelect{
        .tipo = tipo,
        .documentos = DocumentosEmAberto(caixa, tipo),
        .varios = varios,
        .busca = [&](int numero) { return DocumentosEmAberto(caixa, tipo, numero); },
    });
    if (codigos.isEmpty())
        AbortaComMsg("Não foi possível continuar.\nNúmero da operação não informado ou processo abortado.");
    return codigos;
}

void exigeTelaLivre(const Caixa& caixa)
{
    if (OperacaoEmAndamento(caixa))
        AbortaComMsg("Uma operação de venda ou pré-venda está em execução.\nNão é possível atender a solicitação.");
}

/// How the list of DAVs leads to its lines again: by default only an issued one may be changed, as another in its
/// place.
QString comoAbrirDav(const tve_Venda& dav)
{
    if (DavEmitidoAlteravel())
        return "abra o documento com F7";
    return dav.posicao == PosicaoDav::aberto ? "imprima o documento com F8, replique-o com F7"
                                             : "replique o documento com F7";
}

void confereFuncionarios(const tve_Venda& documento)
{
    QStringList pendentes;
    for (const tve_Itens& item : documento.itens) {
        if (!item.cancelado && item.servico() && item.exigeFuncionario && item.funcionarios.isEmpty())
            pendentes << "  " + ComZeros(6, item.codProd) + "  " + item.nome;
    }
    if (pendentes.isEmpty())
        return;
    const QString ondeVincular = "\nEm " + Caminho::dav + ", " + comoAbrirDav(documento) + " e tecle F4 no serviço.";
    AbortaComMsg("Favor verificar o vínculo de funcionário do(s) serviço(s) abaixo: \n" + pendentes.join(u'\n')
                 + (documento.operacao == OperacaoVenda::dav ? ondeVincular : QString()));
}

/// What doesn't fit is refused as a whole: met at its line, the limit would take the open sale along.
void confereSeCabe(const EstadoVenda& venda, const tve_Venda& documento)
{
    // More don't always fit into the sale's header.
    constexpr int maximoDeDocumentos = 28;
    if (venda.davPre.size() >= maximoDeDocumentos) {
        AbortaComMsg(QString("A venda já reúne %1 documentos.\nFinalize-a e lance os demais em outra.")
                         .arg(venda.davPre.size()));
    }
    // proximoItem is the number that the next line will take, so 5 means four lines used. The
    // document's cancelled lines count as well, since they are rung up too.
    const int lancados = venda.proximoItem - 1;
    const qsizetype novos = documento.itens.size();
    if (lancados + novos <= maximoDeItens)
        return;
    // A document that would fit an empty sale only has to wait for the next one; a longer one has
    // to be split.
    AbortaComMsg(novos <= maximoDeItens
                     ? QString("Itens: %1 na venda e %2 no documento, mas cabem %3.\n"
                               "Finalize a venda e lance o documento em outra.")
                           .arg(lancados)
                           .arg(novos)
                           .arg(maximoDeItens)
                     : QString("O documento tem %1 itens, mas cabem %2 em uma venda.\nDivida-o em dois.")
                           .arg(novos)
                           .arg(maximoDeItens));
}

void confereDocumento(Pdv& pdv, const tve_Venda& documento)
{
    const EstadoVenda& venda = pdv.caixa.venda;
    // Also true of a document with no lines at all, so an empty one is refused here as well.
    if (std::ranges::all_of(documento.itens, &tve_Itens::cancelado))
        AbortaComMsg("O documento não tem itens a lançar.");
    if (OperacaoEmAndamento(pdv.caixa) && venda.modoDevolucao != ehDevolucao(documento))
        AbortaComMsg("Não é possível reunir uma venda e uma devolução na mesma operação.");
    confereSeCabe(venda, documento);
    confereFuncionarios(documento);
    if (!ehDevolucao(documento))
        ConfereLotesDoDocumento(pdv.caixa.banco, documento);
    else if (!tConfig::DevSemCupom())
        std::ignore = CarregaItensVendaDevolucao(pdv.caixa.banco, documento.vinculado);
}

// Takes the product's fiscal data from the catalogue, but name, price and discount from the
// document, so that a price changed since then does not alter what was agreed.
tLanctoItem lanctoDe(Caixa& caixa, const tve_Venda& documento, const tve_Itens& item)
{
    // Inactive products are let in, since the document may be older than the product's withdrawal.
    const auto produto = CarregaProduto(caixa, item.codProd, {}, Inativos::Incluidos);
    if (!produto)
        AbortaComMsg(QString("Item do Código \"%1\" não encontrado.").arg(item.codProd));
    ItemDbf linha = LinhaDoItem(*produto);
    linha.item = item.cancelado ? -item.seq : item.seq;
    linha.nome = item.nome;
    for (const QString& detalhe : {item.nomeGrade, item.nomeCor}) {
        if (item.grade > 0 && !detalhe.isEmpty())
            linha.nome += u' ' + detalhe;
    }
    linha.quant = item.quantBase();
    // A package of 12 at 24.00 becomes 2.00 a unit, so the quantity above has to be in single
    // units too.
    linha.venda = item.unitario / item.fator;
    linha.descto = item.descAcres;
    linha.coduser = documento.codUser != 0 ? documento.codUser : linha.coduser;
    linha.codsup = item.codSup;
    linha.grade = item.grade;
    linha.cor = item.cor;
    linha.lote = item.lote;
    // These two marks let AcertaDavs find the document's lines when some of them are cancelled
    // later.
    linha.davpre = true;
    linha.ndavpre = documento.codigo;
    linha.embalagem = item.embalagem;
    linha.encomenda = item.encomenda;
    // Comes last, as the totals depend on the quantity, price and discount set above.
    TotalizaItem(linha, produto->cadastro.ibpt);
    return {.linha = linha, .funcionarios = FuncionariosDoItem(item.funcionarios)};
}

// The order matters. The mode comes first because VendaNoEcf reads it to decide whether items go
// on a coupon. AssumeDav has to run before AnotaDav, which adds the code to davPre: an empty
// davPre is AssumeDav's sign to keep a copy of the sale without documents. The header is written
// after both, so that it can name the document.
void lancaDocumento(Pdv& pdv, const tve_Venda& documento, const std::vector<tLanctoItem>& itens)
{
    Caixa& caixa = pdv.caixa;
    caixa.venda.modoDevolucao = ehDevolucao(documento);
    AssumeDav(pdv, documento);
    for (const tLanctoItem& item : itens)
        RelancaItem(pdv, item);
    AnotaDav(caixa.venda, documento);
    GravaCabecalhoProvisorio(pdv);
    SomaSubtotalVenda(caixa, 0);
    MostraPartesDaVenda(caixa);
}

/// Nobody pays for what somebody else ordered.
void exigeUmCliente(Banco& banco, const QList<int>& documentos, const QString& recusa)
{
    // Documents without a registered customer don't count: codes 0, 15 and 15 make one customer
    // and pass, 15 and 20 make two and are refused.
    const Celula clientes =
        banco.escalar("SELECT count(DISTINCT resp) FROM davpre WHERE codigo = ANY($1) AND resp NOT IN (0, $2)",
                      {documentos, consumidorSemCadastro});
    if (clientes.inteiro() > 1)
        AbortaComMsg(recusa);
}

/// Its last day still counts.
void confereValidade(const tve_Venda& documento)
{
    if (!documento.dtValid.isValid() || documento.dtValid >= Hoje())
        return;
    const QString comoAtualizar = "\nPara os preços de hoje, responda \"Não\" e, em " + Caminho::dav + ", "
        + comoAbrirDav(documento) + " e finalize-o.";
    if (!PerguntaDefNao(QString("A validade do documento nº %1 terminou em %2.\nDeseja vendê-lo nas mesmas condições?")
                            .arg(documento.codOff)
                            .arg(FormataData(documento.dtValid))
                        + (documento.operacao == OperacaoVenda::dav ? comoAtualizar : QString())))
        throw Abortado();
}

// Takes its own copy, so nothing that the check may write into the document reaches the one rung
// up.
void confereEstoque(Caixa& caixa, tve_Venda documento)
{
    if (!caixa.config.Ecf_SupOpEstInsuficiente)
        return;
    if (!vnd_ChecaLiberacaoItensFinal(caixa.banco, documento))
        AbortaComMsg("Operação não confirmada por Supervisão.");
}

// A document already in the sale is passed over in silence, so choosing it again can't double its
// lines.
void importa(Pdv& pdv, int codigo)
{
    Caixa& caixa = pdv.caixa;
    if (DavsDaVendaAberta(caixa).contains(codigo))
        return;
    tve_Venda documento = vnd_CarregaDavPre(caixa.banco, codigo);
    // Another till may have sold it while the list was open.
    if (!PosicaoDav::emAberto.contains(documento.posicao))
        AbortaComMsg(QString("O documento nº %1 já foi finalizado ou cancelado.").arg(documento.codOff));
    exigeUmCliente(caixa.banco, DavsDaVendaAberta(caixa) << codigo,
                   QString("A venda já tem itens de outro cliente.\n"
                           "Finalize-a ou cancele esses itens antes de lançar o documento nº %1.")
                       .arg(documento.codOff));
    if (!ehDevolucao(documento)) {
        confereValidade(documento);
        confereEstoque(caixa, documento);
    }
    if (!documento.obs.trimmed().isEmpty())
        Alo("Observação:  " + documento.obs);
    // Has to come before CarregaDavPreNaTela, whose checks look at the document's lots as they
    // stand after this.
    if (!ehDevolucao(documento))
        CompletaLotesDoDocumento(caixa.banco, documento, pdv.registroVenda.listas);
    // Carries no message, as CarregaDavPreNaTela has already shown one.
    if (!CarregaDavPreNaTela(pdv, documento))
        throw Abortado();
}

/// The fiscal rules want a cancelled pre-sale on paper: as a coupon, paid in cash and then cancelled.
bool fechaCupomDaPreVenda(Caixa& caixa, int numero)
{
    ImpressoraFiscal& ecf = Ecf(caixa);
    // Each step runs only if the one before succeeded. The discount of zero leaves the total as it
    // is, and the cash payment is exactly the printer's subtotal.
    return ecf.ecf_IniciaFechamentoCupom(AjusteDoCupom::Desconto, 0)
        && RegistraPagamentoEcf(caixa, caixa.ecf.NomesEspeciesEcf.DN, ecf.ecf_SubtotalCupom())
        && ecf.ecf_TerminaFechamentoCupom("PV" + ComZeros(10, numero))
        && GravaDataHoraDocumentoEcfOp(caixa, caixa.venda.coo);
}

// Stays all zeros when no coupon was issued, and cancelaNoServidor stores it like that.
struct CupomCancelado {
    int ecf = 0;
    int coo = 0;
    int ccf = 0;
};

// Gives up the till's sale whether or not the printer obeyed. Any failure aborts before the server
// hears of the cancellation.
CupomCancelado passaPorCupom(Pdv& pdv, const tve_Venda& documento)
{
    Caixa& caixa = pdv.caixa;
    const QString falha =
        QString("Falha na efetivação do Cancelamento da Pré-Venda nº %1.\nTente novamente.").arg(documento.codOff);
    if (!CarregaDavPreNaTela(pdv, documento))
        AbortaComMsg(falha);
    // Read while the sale that holds the coupon's number is still open; DescartaVendaAberta gives
    // it up below.
    const CupomCancelado cupom{caixa.ecf.CodigoEcf, caixa.venda.coo, Ecf(caixa).ecf_NumeroCCF()};
    bool cancelado = fechaCupomDaPreVenda(caixa, documento.codOff);
    if (cancelado) {
        MostraMensagemPDV(caixa, "AGUARDE O CANCELAMENTO DO CUPOM...");
        cancelado = CancelaCupomEcf(caixa);
    }
    DescartaVendaAberta(pdv, "Pré-Venda Cancelada");
    if (!cancelado)
        AbortaComMsg(falha);
    return cupom;
}

// The update itself tests the position, so when two tills cancel the same pre-sale only one
// changes the row. The other gets zero rows and throws before production is touched, with the
// transaction unconfirmed.
void cancelaNoServidor(Banco& banco, const tve_Venda& documento, const CupomCancelado& cupom)
{
    const SemEsperarTravas semEsperar(banco);
    Transacao transacao(banco);
    if (banco.ExecutaSQL("UPDATE davpre SET posicao = 'C', ecfcod = $2, ecfcoo = $3, ecfccf = $4 "
                         "WHERE codigo = $1 AND posicao NOT IN ('C', 'F')",
                         {documento.codigo, cupom.ecf, cupom.coo, cupom.ccf})
        == 0)
        throw Erro("A pré-venda já foi finalizada ou cancelada em outro caixa.");
    if (documento.produc > 0) {
        est_TravaProdutos(banco, est_ProdutosDaProducao(banco, documento.produc));
        est_EstornaProducao(banco, documento.produc);
    }
    transacao.confirma();
}

} // namespace

std::vector<DocumentoEmAberto> DocumentosEmAberto(Caixa& caixa, TipoDavPre tipo, int numero)
{
    using namespace OperacaoVenda;
    const QStringList operacoes =
        tipo == TipoDavPre::Dav ? QStringList{dav, devolucaoDav} : QStringList{preVenda, devolucaoPreVenda};
    // Few pre-sales wait, and their tickets have no index.
    const Sql procurado = numero == 0 ? Sql()
        : tipo == TipoDavPre::Dav     ? Sql("AND d.codoff = $1", {numero})
                                      : Sql("AND $1 IN (d.codoff, d.comanda)", {numero});
    std::vector<DocumentoEmAberto> documentos;
    // The newest codes come first, so the limit drops the oldest. A number asked for is filtered
    // before the limit, which is how an older document still turns up. Each part of the statement
    // numbers its own parameters from $1.
    for (const Linha& d :
         caixa.banco.AbreSQL(Sql(R"(
             SELECT d.codigo, d.codoff, d.comanda, d.emissao, d.resp, nome_no_dav(d, c) AS nome, o.nome AS davop, d.total
             FROM davpre d
             LEFT JOIN cliente c ON c.codigo = d.resp LEFT JOIN davop o ON o.codigo = d.davop
             WHERE d.operacao = ANY($1) AND d.posicao = ANY($4) AND d.codfil = $2 AND d.codigo <> ALL($3))",
                                 {operacoes, CodFilialAtual(), vendidosSemExportar(caixa.dmECF), PosicaoDav::emAberto})
                             + procurado + Sql("ORDER BY d.codigo DESC LIMIT $1", {maximoDeDocumentosListados}))) {
        documentos.push_back({.codigo = d["codigo"].inteiro(),
                              .numero = d["codoff"].inteiro(),
                              .comanda = d["comanda"].inteiro(),
                              .emissao = d["emissao"].dataHora(),
                              .cliente = d["resp"].inteiro(),
                              .nomeCliente = d["nome"].texto(),
                              .operacao = d["davop"].texto(),
                              .total = d["total"].valor()});
    }
    return documentos;
}

void ImportaDavPreVenda(Pdv& pdv, TipoDavPre tipo)
{
    OfereceRestauracaoAdiada(pdv);
    importa(pdv, escolheDocumentos(pdv.caixa, tipo).first());
}

void MesclaPreVendas(Pdv& pdv)
{
    exigeTelaLivre(pdv.caixa);
    OfereceRestauracaoAdiada(pdv);
    const QList<int> codigos = escolheDocumentos(pdv.caixa, TipoDavPre::PreVenda, true);
    if (codigos.size() < 2)
        AbortaComMsg("Marque ao menos duas pré-vendas para mesclar.");
    // All customers are compared before the first document goes in, so a mixed choice rings
    // nothing up.
    exigeUmCliente(pdv.caixa.banco, codigos, "Não é possível mesclar pré-vendas de clientes diferentes.");
    // Each document is written in its own group. One refused by the checks stops the loop with the
    // earlier ones still in the sale.
    for (const int codigo : codigos)
        importa(pdv, codigo);
}

bool CarregaDavPreNaTela(Pdv& pdv, const tve_Venda& documento)
{
    Caixa& caixa = pdv.caixa;
    const StatusEmCurso status("AGUARDE...");
    std::vector<tLanctoItem> itens;
    // Whatever can be refused without writing is done here, including the loading of every
    // product, so an unknown one stops the import before the first line.
    const bool conferido = Protege([&] {
        ExigeCaixaParaItem(pdv);
        confereDocumento(pdv, documento);
        for (const tve_Itens& item : documento.itens)
            itens.push_back(lanctoDe(caixa, documento, item));
    });
    bool lancado = false;
    if (conferido) {
        // One group, so that a power cut cannot leave some of its lines in a sale that does not name it.
        GrupoDeGravacao grupo(caixa.dmECF);
        lancado = Protege([&] { lancaDocumento(pdv, documento, itens); });
        // The confirmation stands left of the && so that it runs even when a line failed: what did
        // go in is recorded before the sale is discarded below.
        lancado = Protege([&] { grupo.confirma(); }) && lancado;
    }
    if (lancado)
        return true;
    MsgAtencao(QString("Falha na solicitação nº %1").arg(documento.codOff));
    // When the checks refused, no line was written, and a sale that was already open goes on.
    if (conferido)
        DescartaVendaAberta(pdv, "Falha na importação");
    return false;
}

void SolicitaCancelamentoPreVenda(Pdv& pdv)
{
    exigeTelaLivre(pdv.caixa);
    const int codigo = escolheDocumentos(pdv.caixa, TipoDavPre::PreVenda).first();
    const tve_Venda preVenda = vnd_CarregaDavPre(pdv.caixa.banco, codigo);
    const QString comanda = preVenda.comanda > 0 ? QString(", comanda %1").arg(preVenda.comanda) : QString();
    if (!PerguntaDefNao(QString("Confirma o cancelamento da pré-venda nº %1%2, de R$ %3?")
                            .arg(QString::number(preVenda.codOff), comanda, CurrToStr2(preVenda.total))))
        return;
    pdv.caixa.venda.supervisor =
        SupervisorDoCancelamento(pdv.caixa,
                                 {.mensagem = "CANCELAMENTO DE PRÉ-VENDA.",
                                  .direito = "nSuperCancelarVenda",
                                  .semDireito = "Supervisor não autorizado cancelar a venda."});
    CancelaPreVenda(pdv, codigo);
    Alo("Pré-venda cancelada.");
}

// The coupon comes before the server: if the printer fails, passaPorCupom aborts and the pre-sale
// is still open there for another try. Returns, and tills with the printer off, go straight to the
// server.
void CancelaPreVenda(Pdv& pdv, int codigo)
{
    Caixa& caixa = pdv.caixa;
    exigeTelaLivre(caixa);
    const tve_Venda documento = vnd_CarregaDavPre(caixa.banco, codigo);
    const bool comCupom = !caixa.ecf.EcfDesligado && !ehDevolucao(documento);
    const CupomCancelado cupom = comCupom ? passaPorCupom(pdv, documento) : CupomCancelado();
    MostraMensagemPDV(caixa, "ATUALIZANDO BASE DE DADOS...");
    const bool gravado = Protege([&] {
        try {
            cancelaNoServidor(caixa.banco, documento, cupom);
        } catch (const Erro& erro) {
            RelataTransacaoDesfeita(erro);
        }
    });
    // The till is reset after success and failure alike, and only then is a failure passed on.
    ReiniciaPDV(pdv);
    if (!gravado)
        throw Abortado();
}

bool ExpiraPreVendas(Banco& banco, QDate ate)
{
    if (!EstaOnLine())
        return false;
    return SeServidorLivre(banco, [&] {
        // Issue times are compared with the start of the next day, so for 10 March all of that day
        // is included.
        banco.ExecutaSQL("UPDATE davpre SET posicao = 'C' WHERE emissao < $1 AND operacao = 'PRE' AND posicao = 'A'",
                         {ate.addDays(1)});
    });
}
