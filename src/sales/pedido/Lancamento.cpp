/*
 * Takes an order from a blank entry or a quote to a saved sale. The two ways of starting share one
 * reset of state, after which the customer's standing is read into an `AnaliseDoCliente` that the
 * plan and credit checks work from without asking the database again. `LiberaPedido` is the gate
 * before `GravaLancamento`: credit, then stock, then cost. Refusals there leave as exceptions, so
 * the caller's steps after them don't run. A supervisor's release is remembered in the order's
 * `codSup`, which the credit and the discount checks both write.
 */
#include "sales/pedido/Lancamento.h"

#include "core/ArquivoDeTexto.h"
#include "core/Configuracao.h"
#include "core/Consumidor.h"
#include "core/Dados.h"
#include "core/Operador.h"
#include "core/Sessao.h"
#include "core/fiscal/GeracaoNfe.h"
#include "platform/Arquivos.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"
#include "sales/Carga.h"
#include "sales/Descontos.h"
#include "sales/FaltaDeEstoque.h"
#include "sales/FormasPrevistas.h"
#include "sales/Pedido.h"
#include "sales/pedido/Carteira.h"
#include "sales/pedido/CobrancaDaNota.h"
#include "stock/Precos.h"

namespace {

// Sets what a blank order and one made from a quote have in common. `tipo` is filled in only when
// empty, so that a type brought by the quote survives.
void NovoReg(tve_Venda& pedido)
{
    pedido.operacao = OperacaoVenda::pedido;
    pedido.codUser = CodUsuarioLogado();
    pedido.posicao = PosicaoPedido::aberto;
    pedido.frete = 0;
    if (pedido.tipo.isEmpty())
        pedido.tipo = TipoPedido::faturamento;
}

// Asks once for all occurrences together. With none it answers true and leaves `codSup` alone, so
// an earlier release stands; otherwise the answer replaces `codSup`, and a refusal also loses the
// earlier one.
bool liberaOcorrencias(tve_Venda& pedido, const QStringList& ocorrencias)
{
    if (ocorrencias.isEmpty())
        return true;
    pedido.codSup = SolicitaLiberacaoSupervisor("Ocorrência(s):  " + ocorrencias.join(", ") + ".");
    // A supervisor was identified but lacks this right: the code is zeroed so that the order
    // doesn't carry a release that wasn't given, and the answer becomes false.
    if (pedido.codSup > 0 && !PodeLiberarDebito(pedido.codSup)) {
        pedido.codSup = 0;
        MsgAtencao("Supervisor não autorizado a liberar cliente bloqueado ou com débito.");
    }
    return pedido.codSup > 0;
}

/// The cost and the weights of the lines' products, by code.
std::map<int, Linha> produtosDe(Banco& banco, const QList<tve_Itens>& itens)
{
    // A product on several lines is asked for repeatedly but comes back once. One that the store's
    // stock table lacks gets no entry, so callers must test `contains` before `at`, which would
    // throw.
    QList<int> codigos;
    for (const tve_Itens& item : itens)
        codigos << item.codProd;
    std::map<int, Linha> produtos;
    for (const Linha& produto :
         banco.AbreSQL("SELECT e.codigo, e.custo, e.pesob, e.pesol FROM" + SqlTabelaEstoqueFilial()
                       + Sql("e WHERE e.codigo = ANY($1)", {codigos})))
        produtos.emplace(produto["codigo"].inteiro(), produto);
    return produtos;
}

} // namespace

tve_Venda NovoPedido(Banco& banco)
{
    tve_Venda pedido = vnd_NovaVenda(banco);
    NovoReg(pedido);
    return pedido;
}

bool PedidoAlteravel(Banco& banco, const tve_Venda& pedido)
{
    // An external order skips both settings, and only receivables can hold it back. Any other must
    // be open with `AtAlterPed` on; `AtAlterPedNFeVinculada` further locks it once an invoice is
    // linked to it.
    if (pedido.posicao != PosicaoPedido::externo) {
        if (pedido.posicao != PosicaoPedido::aberto || !ConfigLigada("AtAlterPed"))
            return false;
        if (ConfigLigada("AtAlterPedNFeVinculada") && fisco_NfVinculada(banco, {pedido.codigo}) > 0)
            return false;
    }
    return RecebiveisDoPedido(banco, pedido.codigo).isEmpty();
}

Sql OrcamentosAbertos()
{
    // The table is named in full, so a query that uses this condition must not give `at_orcped` an
    // alias.
    return "at_orcped.posicao = 'A'";
}

void ConfereOrcamento(Banco& banco, int orcamento)
{
    const auto aberto = banco.linha("SELECT dtvalid FROM at_orcped WHERE codigo = $1 AND posicao = 'A'", {orcamento});
    if (!aberto)
        AbortaComMsg("A confirmação de Orçamento só é possível em posição \"Aberto\".");
    // The last day still counts: a quote valid until the 10th passes on the 10th and is refused on
    // the 11th. One without a date doesn't expire.
    if (const QDate validade = (*aberto)["dtvalid"].data(); validade.isValid() && Hoje() > validade)
        AbortaComMsg("Orçamento se encontra com a data de validade vencido.\nNão é possível processar em pedido.");
}

tve_Venda PedidoDoOrcamento(Banco& banco, int orcamento, int filial)
{
    tve_Venda pedido = vnd_CarregaOrcamento(banco, orcamento);
    NovoReg(pedido);
    // The quote's code moves to `vinculado`, and the order's own codes become 0. That 0 is what
    // makes `SugereEspecies` and `GravaLancamento` treat it as new.
    pedido.vinculado = orcamento;
    pedido.codigo = pedido.codOff = 0;
    pedido.codFil = filial;
    pedido.data = Agora();
    // Done here because `GravaLancamento` checks the seller of a new order; the logged user's
    // seller takes the place of a missing or inactive one.
    if (pedido.vendor.codigo == 0 || pedido.vendor.inativo)
        vnd_CarregaVendedor(banco, pedido, VendedorUsuarioLogado());
    return pedido;
}

bool SomenteDinheiro(const tve_Venda& pedido)
{
    // The whole list is compared, so cash together with another species answers false, and so does
    // an order with no species marked.
    return EspeciesPrevistas(pedido) == QStringList{Especie::dinheiro};
}

AnaliseDoCliente AnalisaCliente(Banco& banco, const tve_Pessoa& cliente)
{
    // Without a customer everything is blank, including `planos`, which `PlanoPermitido` reads as
    // no restriction.
    if (cliente.codigo == 0)
        return {};
    return {.debitos = ChecaCreditoCliente(banco, cliente.codigo),
            .credito = cliente.creditoAberto,
            .pedidos = PedidosAbertosCliente(banco, cliente.codigo),
            .obs = banco
                       .escalar("SELECT o.obs FROM cliente c JOIN obs o ON o.codigo = c.obs WHERE c.codigo = $1",
                                {cliente.codigo})
                       .texto()
                       .trimmed(),
            .planos = ContaTabelasSegmento(banco, cliente.segto) > 0 ? FiltroTabelasSegmento(cliente.segto) : Sql()};
}

bool PlanoPermitido(Banco& banco, const AnaliseDoCliente& cliente, int plano)
{
    // An empty condition accepts the plan without a query. Otherwise the segment's condition is
    // joined to the plan's code, and a row found means that the plan fits; the condition must
    // therefore make sense on `at_planove` alone.
    return cliente.planos.vazio()
        || banco.linha(Sql("SELECT 1 FROM at_planove WHERE codigo = $1 AND", {plano}) + cliente.planos);
}

void SugereEspecies(Banco& banco, tve_Venda& pedido, int plano)
{
    if (pedido.codigo != 0)
        return;
    // Only the newest uncancelled order on this same plan counts; what the customer did on other
    // plans is ignored.
    const auto ultimo = banco.linha(R"(SELECT p.*
                                       FROM venda v JOIN at_pedido p ON p.codigo = v.codigo
                                       WHERE v.resp = $1 AND v.flagvnd = 'PE' AND v.cancelado IS NULL AND p.planove = $2
                                       ORDER BY v.codigo DESC LIMIT 1)",
                                    {pedido.pessoa.codigo, plano});
    for (const FormaPrevista& forma : FormasDoPedido()) {
        // With an earlier order, a species is marked only if it may be suggested and was marked
        // there. Every mark is rewritten, so none is left over from a plan chosen before.
        pedido.*forma.marca =
            ultimo ? forma.sugerida && (*ultimo)[forma.coluna()].logico() : forma.especie == Especie::dinheiro;
    }
    // Must come after the loop, since it judges the marks just made, whether they came from an
    // earlier order or from the default.
    TrocaSomenteDinheiro(banco, pedido, plano);
}

void TrocaSomenteDinheiro(Banco& banco, tve_Venda& pedido, int plano)
{
    if (!SomenteDinheiro(pedido) || pedido.pessoa.codigo == consumidorSemCadastro)
        return;
    // No row means that cash may stay. A plan on terms with `cc` off, no days and a single
    // instalment gives none, even if it asks for money down.
    const auto comPrazo = banco.linha("SELECT cc FROM at_planove WHERE codigo = $1 AND modalidade = $2 "
                                      "AND (cc = '1' OR diasprazo > 0 OR nparcelas > 1)",
                                      {plano, Modalidade::aPrazo});
    if (!comPrazo)
        return;
    // Cash goes off before it is known whether something replaces it. With `cc` off, no species is
    // left marked and the operator has to choose; otherwise a customer with `atBanco` gets a
    // boleto and the others the account.
    pedido.pagtoDn = false;
    if ((*comPrazo)["cc"].logico())
        (pedido.pessoa.atBanco != 0 ? pedido.pagtoBo : pedido.pagtoCc) = true;
}

QString CondicoesDoPlano(const tve_Plano& plano)
{
    if (plano.codigo == 0)
        return "--";
    const bool aPrazo = plano.aPrazo();
    QStringList partes{aPrazo ? "A Prazo" : "A Vista"};
    // A maximum of 0 is shown as no discount allowed, not as 0%.
    partes << (plano.descMaxP > 0 ? "Desc.Máx.: " + CurrToStr(plano.descMaxP) + "%" : QString("Não Permite Desconto"));
    if (aPrazo && plano.entrada > 0)
        partes << "Entrada: " + CurrToStr(plano.entrada) + "%";
    if (aPrazo)
        partes << "Parcelas: " + QString::number(plano.nParcelas);
    return partes.join("  |  ");
}

QString NomeDoSupervisor(Banco& banco, int usuario)
{
    return QString::number(usuario) + "."
        + banco.escalar("SELECT nome FROM usuario WHERE codigo = $1", {usuario}).texto().trimmed();
}

bool CheckSupervisorDeb(tve_Venda& pedido, const AnaliseDoCliente& cliente)
{
    // The reasons are gathered first, so that the supervisor sees them all in one request.
    const CreditoCliente& debitos = cliente.debitos;
    QStringList ocorrencias;
    if (debitos.posicao == PosicaoCliente::bloqueado)
        ocorrencias << "Bloqueado";
    if (debitos.vencido > 0)
        ocorrencias << "Débito Vencido";
    if (cliente.disponivel() < 0)
        ocorrencias << "Limite Ultrapassado";
    // Only this test spares an order in cash alone, as it adds nothing to the debt. A customer
    // already blocked, overdue or past the limit needs a release even then.
    if (debitos.excede(pedido.total) && !SomenteDinheiro(pedido))
        ocorrencias << "Limite Excedido";
    return liberaOcorrencias(pedido, ocorrencias);
}

bool CheckSupervisorSomenteDinheiro(tve_Venda& pedido, const AnaliseDoCliente& cliente)
{
    const bool semLimite = cliente.debitos.limite == 0 && ConfigLigada("CliLimiteObrigatorio");
    return !semLimite || SomenteDinheiro(pedido) || liberaOcorrencias(pedido, {"Cliente sem limite"});
}

void LiberaCredito(tve_Venda& pedido, const AnaliseDoCliente& cliente)
{
    // Spares a second request when the supervisor on record may release debts and the order fits:
    // with 200 open and a total of 300, 500 available is enough and 499 is not. Failing that, both
    // checks must pass, and the second isn't asked once the first is refused.
    const bool liberado =
        PodeLiberarDebito(pedido.codSup) && cliente.debitos.aberto() + pedido.total <= cliente.disponivel();
    if (!liberado && !(CheckSupervisorDeb(pedido, cliente) && CheckSupervisorSomenteDinheiro(pedido, cliente)))
        AbortaComMsg("Operação não confirmada por supervisão.\nNão é possível finalizar a solicitação.");
}

bool checkEstoque(Banco& banco, tve_Venda& pedido)
{
    if (!tConfig::AtImpedirVndEstNeg())
        return true;
    // Must stay alive until the check has answered, so that the check runs in the order's store.
    const NaFilialDoPedido naFilial(banco, pedido.codFil);
    return vnd_ChecaLiberacaoItensFinal(banco, pedido, {.supervisor = false, .acoes = true});
}

bool LiberaDescontoDosItens(tve_Venda& pedido)
{
    const tve_Plano& plano = pedido.plano;
    // The plan's `descMaxP` rules when it has one; `descMaxI` serves only when that is 0. The
    // refusal below picks its wording by the same test.
    const Currency limite = plano.descMaxP != 0 ? plano.descMaxP : plano.descMaxI;
    // The lines are judged together: a gross value of 1000 with a subtotal of 930 lies 70 below,
    // which passes if the maximum is 70 or more.
    if (pedido.valorBruto - pedido.subtotal <= DescontoMaximoNosItens(pedido, limite))
        return false;
    if (!vnd_AplicaRestricoes(pedido)) {
        AbortaComMsg(plano.descMaxP != 0 ? "Não é possível finalizar o pedido:  Desconto acima do permitido."
                                         : "Descontos em item acima do permitido.");
    }
    // The check runs on a copy and only the supervisor's code is brought back, so nothing else
    // that it may change reaches the order.
    tve_Venda conferido = pedido;
    if (!vnd_CheckDescTotal(conferido, {}))
        throw Abortado();
    pedido.codSup = conferido.codSup;
    return true;
}

void verificaCustoVendaExterno(Banco& banco, const tve_Venda& pedido)
{
    const std::map<int, Linha> produtos = produtosDe(banco, pedido.itens);
    QStringList lista{"Produtos com preço de custo maior que o preço de venda"};
    for (const tve_Itens& item : pedido.itens) {
        // A line with a `chavePri` is stored already and keeps its agreed price, unless the prices
        // were readjusted.
        const bool combinado = item.chavePri != 0 && !pedido.precosReajustados;
        if (combinado || item.cancelado || item.quant <= 0 || !produtos.contains(item.codProd))
            continue;
        const Currency custo = produtos.at(item.codProd)["custo"].valor();
        // Compared by base unit, with the line's discount counted: a total of 90 for 10 units
        // gives 9.00, listed against a cost of 9.50 but not against 9.00. The test on `quant`
        // above keeps empty lines out of this division.
        if (const Currency liquido = item.total / item.quantBase(); liquido < custo) {
            lista << QString()
                  << QString("Codigo: %1 - Nome: %2 - Custo: %3 -  Venda: %4")
                         .arg(QString::number(item.codProd), item.nome, est_TextoDoCusto(custo), CurrToStr2(liquido));
        }
    }
    // The heading is the first entry, so a size of 1 means that no line was found.
    if (lista.size() == 1)
        return;
    const QString arquivo = PastaSistema() + "listacusto_maior_venda.txt";
    GravaLinhas(arquivo, lista);
    MsgAtencao("Há produtos com preço de custo maior que o preço de venda.");
    AbreArquivoDeTexto(arquivo);
    // The operator has been warned already, so this ends the operation without a second message.
    throw Abortado();
}

void LiberaPedido(Banco& banco, tve_Venda& pedido, const AnaliseDoCliente& cliente)
{
    // Orders that the restrictions don't apply to skip credit and stock, but not the cost check
    // below.
    if (vnd_AplicaRestricoes(pedido)) {
        LiberaCredito(pedido, cliente);
        if (!checkEstoque(banco, pedido))
            throw Abortado();
    }
    // Comes last so that it judges the lines as the stock step left them, without those cancelled
    // there.
    if (!tConfig::AtPermiteItemCustoMaiorVenda())
        verificaCustoVendaExterno(banco, pedido);
}

bool PedidoComFrete()
{
    return ConfigLigada("AtFreteNoPedido");
}

Transporte carregaTransportadorPedido(Banco& banco, int venda)
{
    const auto pedido = banco.linha("SELECT * FROM at_pedido WHERE codigo = $1", {venda});
    return pedido ? TransporteGravado(*pedido, "at_") : Transporte();
}

void salvaTransportadorPedido(Banco& banco, int venda, const Transporte& frete)
{
    // The `at_` prefix must match the one that `carregaTransportadorPedido` reads with. The
    // volumes go to a column of their own, added by hand.
    Atribuicoes colunas = ColunasDoTransporte(frete, "at_");
    colunas.push_back({"at_nfe_vol", frete.volumes});
    banco.enfileira(SqlAtualiza("at_pedido", colunas, {"codigo = $1", {venda}}));
}

Sql VeiculosDe(int transportador)
{
    return {"veiculotransporte.codtransportadora = $1", {transportador}};
}

Pesos calculaPeso(Banco& banco, const QList<tve_Itens>& itens)
{
    const std::map<int, Linha> produtos = produtosDe(banco, itens);
    Pesos pesos;
    for (const tve_Itens& item : itens) {
        // Cancelled lines and products that weren't found weigh nothing. The weights are per base
        // unit: 24 units at a `pesob` of 0.5 add 12 to the gross weight.
        if (item.cancelado || !produtos.contains(item.codProd))
            continue;
        pesos.bruto += item.quantBase() * produtos.at(item.codProd)["pesob"].valor();
        pesos.liquido += item.quantBase() * produtos.at(item.codProd)["pesol"].valor();
    }
    return pesos;
}

Currency TotalDeVolumes(const QList<tve_Itens>& itens)
{
    Currency volumes;
    // The volumes are typed as text in the line's `info`. Lines with "2" and "3" and a cancelled
    // one with "5" total 5.
    for (const tve_Itens& item : itens)
        volumes += item.cancelado ? 0 : StrToCurr2(item.info);
    return volumes;
}

int GravaLancamento(Banco& banco, tve_Venda pedido, const std::optional<Transporte>& frete, bool fechaEmSeguida)
{
    // Code 0 means a new order: only then is the seller checked and the date set, so a stored
    // order keeps its date. The order is a copy, and the caller's own doesn't get this date.
    if (pedido.codigo == 0) {
        vnd_ChecaVendedorInativo(banco, pedido.vendor.codigo);
        pedido.data = Agora();
    }
    // Has to be read before the save replaces it. A total going from 100 to 110 because
    // `descAcres` went from 0 to 10 is checked against the receivables; the same rise from an
    // added line is not.
    const auto antes = banco.linha("SELECT valor, descacres FROM venda WHERE codigo = $1", {pedido.codigo});
    const int codigo = vnd_GravaPedido(banco, pedido);
    // Lines that were added or got dearer raise the value too, but of those billing and closing tell.
    if (antes && pedido.total > (*antes)["valor"].valor() && pedido.descAcres > (*antes)["descacres"].valor())
        RecusaCobrancaAlemDaNota(banco, codigo, false); // With receivables it isn't `PedidoAlteravel`.
    // Without freight data the stored ones stay untouched. It waits for the save because a new
    // order has its code only from there.
    if (frete)
        salvaTransportadorPedido(banco, codigo, *frete);
    AcessaFlagDB(banco, "at_fechtoPed", fechaEmSeguida ? "T" : "F");
    return codigo;
}
