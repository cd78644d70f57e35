/*
 * Changes a sale that is already recorded: puts another product in the place of a sold line, or
 * hands the sale to another customer or seller. It also issues the boletos that a sale still lacks
 * and reads back the log of such changes. A change runs in two stages: questions and first checks
 * come before the transaction, and inside it the sale's row is locked and what may have changed
 * meanwhile is checked again. An error thrown in the second stage undoes all of its steps
 * together, so the writes must stay inside that transaction.
 */
#include "sales_list/AlteracaoDaVenda.h"

#include "core/Consumidor.h"
#include "core/EmTransacao.h"
#include "core/Operador.h"
#include "core/VersaoDeDocumento.h"
#include "core/fiscal/GeracaoNfe.h"
#include "finance/boleto/Boletos.h"
#include "fiscal_files/escrituracao/TributosGravados.h"
#include "platform/Formatos.h"
#include "sales/Carga.h"
#include "sales/ProducaoDaVenda.h"
#include "sales/Razao.h"
#include "sales/StatusDeEntrega.h"
#include "sales/dav/Entrega.h"
#include "sales/pedido/Lancamento.h"
#include "stock/Contagens.h"
#include "stock/GradeCor.h"
#include "stock/Lotes.h"

namespace {

const QString erroAoAlterarItem = "Não foi possível efetuar operação. Erro ao alterar ítem de venda.";

/// Locks the sale, and gives the line's store. Another machine may have changed either, or invoiced the sale, since
/// they were shown.
int travaItem(Banco& banco, int venda, const ItemVendido& item)
{
    // The row lock lasts until the transaction ends, so this has to be called inside one. Others
    // that lock the same sale, such as ClienteEVendedorDaVenda, then wait for it.
    if (!banco.escalar("SELECT cancelado FROM venda WHERE codigo = $1 FOR NO KEY UPDATE", {venda}).nulo())
        throw Erro("A venda está cancelada!");
    fisco_ChecaNfVinculada(banco, {{venda}});
    // The line must still exist as a 'VE' movement. If another workstation has taken it out
    // meanwhile, the store comes back null and the replacement stops before anything is written.
    const Celula filial =
        banco.escalar("SELECT codfil FROM razaloja WHERE chavepri = $1 AND movto = 'VE'", {item.chavePri});
    if (filial.nulo())
        throw Erro(erroAoAlterarItem);
    return filial.inteiro();
}

/// What was returned is back in stock already, and the replacement would put it there again.
void exigeSemDevolucao(Banco& banco, int venda, int produto)
{
    // The match is by product and not by line: if the sale has two lines of product 10 and one was
    // returned, neither can be replaced. Returns in a `posicao` other than 'F' don't count.
    if (banco.linha("SELECT 1 FROM devoluc d JOIN razaloja r ON r.processo = d.codigo::text AND r.movto = 'DV' "
                    "WHERE d.nvenda = $1 AND d.posicao = 'F' AND r.codigo = $2 LIMIT 1",
                    {venda, produto}))
        throw Erro("Este produto tem devolução nesta venda e não pode ser substituído.");
}

/// When the line was sold, if a count made since saw the shelves as the replacement will have them. Where the customer
/// only now changes the goods, it did not.
QDateTime saidaJaContada(Banco& banco, const ItemVendido& item, const b_CheckCadEstoque& novo)
{
    // `ocorrido`, where it is filled, takes precedence over the recording date. The location is
    // joined with LEFT because a line may have no row there.
    const auto linha = banco.linha("SELECT r.*, d.locdep, coalesce(r.ocorrido, r.data) AS saida FROM razaloja r "
                                   "LEFT JOIN razalocdep d USING (chavepri) WHERE r.chavepri = $1",
                                   {item.chavePri});
    // A line that has vanished is reported as not counted. It isn't an error yet, since travaItem
    // refuses it later under the lock.
    if (!linha)
        return {};
    const QDateTime saida = (*linha)["saida"].dataHora();
    // Two places matter: the one that the old product left from, and the shop, for the new
    // product. A count of either since the sale is enough to ask.
    const UltimasContagens contados =
        est_ContadosDesde(banco, {{item.produto, LugarDoMovimento(*linha)}, {novo.codigo, Estoque::loja}}, saida,
                          (*linha)["codfil"].inteiro());
    if (contados.isEmpty())
        return {};
    // Suppose a line sold on the 3rd, a count on the 5th and the correction on the 10th. Yes
    // returns the 3rd, so that the entries fall before the count; No, the default, returns a null
    // date.
    return PerguntaDefNao("Houve balanço desde a venda, em " + FormataData(saida.date()) + ":"
                          + est_NomesComContagem(banco, contados)
                          + "\n\nO cliente já tinha levado o produto certo, e só o registro estava errado?\n"
                            "Se ele só troca a mercadoria agora, responda Não.")
        ? saida
        : QDateTime();
}

// Moves one matching row of `vendai` to the new product. Product, quantity and price must be
// equal; among several such rows, one with the same `descacres` comes first (false sorts before
// true), then the one nearest to the shown place, then the lowest `seq`. With place 3 and equal
// rows at seq 2 and 6, the distances are 1 and 3, so 2 is taken. The `ctid` subquery limits the
// UPDATE to a single row.
void trocaNaLinhaDoCaixa(Banco& banco, int venda, const ItemVendido& item, int produto)
{
    // The place in the grid only tells equal lines apart: cancelled items leave gaps in `seq`.
    const Celula trocada =
        banco.escalar(R"(
        UPDATE vendai SET codprod = $2
        WHERE ctid = (SELECT ctid FROM vendai WHERE nvenda = $1 AND codprod = $3 AND quant = $4 AND unitario = $5
                      ORDER BY descacres <> $6, abs(seq - $7), seq LIMIT 1)
        RETURNING seq)",
                      {venda, produto, item.produto, item.quant, item.unitario, item.descAcres, item.ordem});
    // The taxes are redone for the row that changed, as the product decides them. A sale without
    // any `vendai` rows passes, but one that has rows and no match among them is an error, which
    // rolls back the whole replacement.
    if (!trocada.nulo())
        TributaComoOsProdutos(banco, venda, trocada.inteiro());
    else if (banco.linha("SELECT 1 FROM vendai WHERE nvenda = $1 LIMIT 1", {venda}))
        throw Erro(erroAoAlterarItem);
}

const char* letraDe(RegistroAlterado registro)
{
    // These letters are stored in `logvnd1` and are also the search key of LogDaVenda. Changing
    // one would hide the entries already written with it.
    return registro == RegistroAlterado::Vendedor ? "V" : "C";
}

void anota(Banco& banco, int venda, RegistroAlterado registro, int anterior, int atual)
{
    // The entry is written in the caller's transaction, so it disappears along with the change if
    // that is rolled back.
    banco.insere("logvnd1",
                 {{"nvenda", venda},
                  {"registro", letraDe(registro)},
                  {"anterior", anterior},
                  {"atual", atual},
                  {"usuario", CodUsuarioLogado()}});
}

Sql parcelasEmAberto(int venda)
{
    // `titulo_de_venda(receber)` takes the row by the table's own name, so a statement that uses
    // this condition must not give `receber` an alias.
    return {"processo = $1 AND titulo_de_venda(receber) AND posicao = 'AB'", {venda}};
}

/// The sale may have been invoiced since the dialog opened.
void confereNovoCliente(Banco& banco, int venda, int cliente)
{
    const Sql emAberto = parcelasEmAberto(venda);
    if (fisco_NfVinculada(banco, {venda}) != 0)
        throw Erro("Não é possível alterar o cliente.\nExiste uma Nota Fiscal vinculada à venda.");
    // The unregistered consumer can't take over a debt, but may still receive a sale that has no
    // open instalment.
    if (cliente == consumidorSemCadastro && banco.linha("SELECT 1 FROM receber WHERE" + emAberto + "LIMIT 1"))
        throw Erro("A venda tem débito em aberto.\nInforme um cliente cadastrado.");
}

/// The sale with what its customer owes for it, or is to owe, as its total: its open instalments or, before an order
/// has any, all that isn't agreed in cash only.
tve_Venda vendaComDivida(Banco& banco, int codigo)
{
    // An aggregate without GROUP BY yields one row even when nothing matches, so the result can be
    // dereferenced directly. `tem` also counts instalments that are already paid: with 100 paid
    // and 50 open, `tem` is true and `devido` is 50.
    const Linha parcelas =
        *banco.linha("SELECT count(*) > 0 AS tem, coalesce(sum(valorab) FILTER (WHERE posicao = 'AB'), 0) "
                     "AS devido FROM receber "
                     "WHERE processo = $1 AND titulo_de_venda(receber) AND posicao <> 'CA'",
                     {codigo});
    tve_Venda venda = vnd_CarregaVenda(banco, codigo);
    // Instalments, once there are any, decide the debt, even when it comes to 0 because all are
    // paid. Without them the sale keeps its full total only as an open or invoiced order that is
    // neither a bonificação nor agreed in cash only; otherwise the debt is 0.
    if (parcelas["tem"].logico()) {
        venda.total = parcelas["devido"].valor();
        venda.pagtoCc = true;
    } else if (!QStringList{PosicaoPedido::aberto, PosicaoPedido::faturado}.contains(venda.posicao)
               || venda.tipo == TipoPedido::bonificacao || SomenteDinheiro(venda)) {
        venda.total = 0;
    }
    return venda;
}

// The result of a credit clearance. The default, a debt of zero and no supervisor, means that
// nothing was cleared, and then no debt may pass to the new customer.
struct NovoDevedor {
    Currency divida;
    int supervisor = 0; ///< Who let him take it over, where somebody had to.
};

/// Whoever takes over a debt is checked as if he had bought.
NovoDevedor liberaNovoDevedor(Banco& banco, int codigo, int cliente)
{
    tve_Venda venda = vendaComDivida(banco, codigo);
    // Where nothing is owed, the new customer isn't checked at all.
    if (venda.total <= 0)
        return {};
    // The right is asked for when instalments already stand open, not for an order whose debt is
    // so far only agreed.
    if (banco.linha("SELECT 1 FROM receber WHERE" + parcelasEmAberto(codigo) + "LIMIT 1"))
        VerificaAcesso("nOutTrocaVendorVnd");
    // Cleared so that the code returned below is that of whoever approves this customer, and not
    // of the supervisor who let the former one buy.
    venda.codSup = 0;
    vnd_CarregaCliente(banco, venda, cliente);
    LiberaCredito(venda, AnalisaCliente(banco, venda.pessoa));
    return {venda.total, venda.codSup};
}

} // namespace

bool SolicitaSubstituicaoDeItem(Banco& banco, int venda, const ItemVendido& item)
{
    // A first check, so that the operator isn't led through all the questions in vain. travaItem
    // repeats it under the lock, where it counts.
    fisco_ChecaNfVinculada(banco, {{venda}});
    // The right is tested on the supervisor who answered, not on the user who is logged in. A
    // result of 0 means that nobody authorized it.
    const int supervisor = SolicitaLiberacaoSupervisor("Alterar ítem da venda.");
    if (supervisor == 0 || !UsuarioTemAcesso("nSuperCancelarItem", supervisor))
        AbortaComMsg("Sem autorização para alterar item da venda.");
    auto novo = est_PesquisaProduto(banco, {});
    if (!novo)
        AbortaComMsg("Item não selecionado.");
    // The quantity goes over to the new product as it stands, so it has to mean the same in both:
    // 2 KG can't become 2 UN. Surrounding spaces don't count as a difference.
    if (novo->un.trimmed() != item.un.trimmed())
        AbortaComMsg("Não é possível efetuar substituição. Produtos com UNIDADE DE MEDIDA diferente.");
    ListasDeLancamento listas;
    if (!est_SolicitaGradeCorReferencia(banco, listas, *novo, 0, item.quant))
        AbortaComMsg("Item não selecionado.");
    // The quantity is negative because the goods go out. The lot has to cover it whole, since the
    // replacement is written as one stock entry with one lot.
    if (!est_SolicitaLote(banco, listas, *novo, {.quant = -item.quant, .indivisivel = true}))
        AbortaComMsg("Item não selecionado.");
    // Declining here returns false with nothing written, whereas the refusals above abort the
    // operation with a message.
    if (!PerguntaSimNao(" Confirma a substituição do ítem " + QString::number(item.produto) + " - " + item.nome
                        + " de R$ " + CurrToStr2(item.unitario) + " para o produto " + QString::number(novo->codigo)
                        + " - " + novo->nome + " de R$ " + CurrToStr2(novo->venda) + " ? \nO valor da venda não muda."))
        return false;
    // saidaJaContada may put a question to the operator. As an argument it is evaluated before the
    // call, so the sale isn't locked while the answer is awaited.
    SubstituiItemDaVenda(banco, venda, item, *novo, supervisor, listas.LoteAtual.lote,
                         saidaJaContada(banco, item, *novo));
    Alo("Concluído.");
    return true;
}

void SubstituiItemDaVenda(Banco& banco, int venda, const ItemVendido& item, const b_CheckCadEstoque& novo,
                          int supervisor, int lote, const QDateTime& ocorrido)
{
    EmTransacao(banco, [&] {
        // Comes ahead of the stock entries that it is to date. A null date stands for a change of
        // goods happening now.
        est_OcorreuEm(banco, ocorrido);
        const int filial = travaItem(banco, venda, item);
        exigeSemDevolucao(banco, venda, item.produto);
        // The old product, the new one and those of the sale's production are locked in a single
        // call, before the first stock entry.
        est_TravaProdutos(banco, QList{item.produto, novo.codigo} + ProdutosDaProducaoDaVenda(banco, venda));
        // The new line takes over quantity, unit price and discount from the old one, so the
        // sale's total stays the same: 2 at 10.00 with -4.00 remains 16.00 whatever the new
        // product's own price is. The store is the old line's and not the session's current one.
        const qint64 incluido = est_LancaEstoque(banco,
                                                 {.codigo = novo.codigo,
                                                  .movto = MovtoEstoque::venda,
                                                  .docto = QString::number(venda),
                                                  .quant = -item.quant,
                                                  .grade = novo.grade,
                                                  .cor = novo.cor,
                                                  .lote = lote,
                                                  .unitario = item.unitario,
                                                  .descAcres = item.descAcres,
                                                  .info = "VENDA",
                                                  .filial = filial});
        // Orders placed for this line are found by its key, so they are dealt with before the line
        // itself is taken out.
        CancelaEncomendas(banco, {"n.processo = $1 AND n.razaloja = $2", {venda, item.chavePri}}, supervisor);
        RetiraItensDaVenda(banco, {item.chavePri}, CodUsuarioLogado());
        SubstituiNaProducao(banco, venda, item.chavePri,
                            {.codigo = novo.codigo,
                             .embalagem = novo.codEmbalagem,
                             .quant = item.quant,
                             .grade = novo.grade,
                             .cor = novo.cor});
        // The delivery has to be moved from the old line's key to the new one's, which is why the
        // stock entry above is made first and its key kept.
        SubstituiNaEntrega(banco, {.venda = venda, .retirado = item.chavePri, .incluido = incluido});
        // Keeps what the line was before, with its price and the supervisor who authorized the
        // change.
        banco.insere("prodcave",
                     {{"nvenda", venda},
                      {"codigo", item.produto},
                      {"quant", item.quant},
                      {"unitario", item.unitario},
                      {"codsup", supervisor},
                      {"descacres", item.descAcres},
                      {"dtstatus", Agora()}});
        trocaNaLinhaDoCaixa(banco, venda, item, novo.codigo);
        AvancaVersao(banco, TipoDeDocumento::Pedido, {venda});
    });
}

ClienteEVendedor ClienteEVendedorDaVenda(Banco& banco, int venda)
{
    // The lock names `v` because PostgreSQL refuses to lock the nullable side of an outer join. A
    // sale without an `at_pedido` row is still found, but has no seller.
    const auto linha = banco.linha("SELECT v.resp, p.funario FROM venda v LEFT JOIN at_pedido p ON p.codigo = v.codigo "
                                   "WHERE v.codigo = $1 FOR NO KEY UPDATE OF v",
                                   {venda});
    if (!linha)
        throw Erro("Registro não encontrado.");
    return {.cliente = (*linha)["resp"].inteiro(), .vendedor = (*linha)["funario"].inteiro()};
}

int AlteraClienteEVendedor(Banco& banco, int venda, const NovoClienteOuVendedor& novos)
{
    int boletosCancelados = 0;
    bool mudaEntrega = false;
    NovoDevedor devedor;
    // Credit is cleared ahead of the transaction, which then only compares the result. A customer
    // that isn't given, or is the same, needs no clearance and leaves `devedor` at its default.
    if (const int anterior = ClienteEVendedorDaVenda(banco, venda).cliente;
        novos.cliente.value_or(anterior) != anterior) {
        confereNovoCliente(banco, venda, *novos.cliente);
        devedor = liberaNovoDevedor(banco, venda, *novos.cliente);
    }
    EmTransacao(banco, [&] {
        // Read again under a lock that now holds to the end. What changes, and what the log
        // records as the former value, is decided by this reading and not by the one above.
        const ClienteEVendedor atuais = ClienteEVendedorDaVenda(banco, venda);
        const Sql emAberto = parcelasEmAberto(venda);
        // A sale without a seller doesn't get one here, even if one is given.
        const bool mudaVendedor = atuais.vendedor > 0 && novos.vendedor.value_or(atuais.vendedor) != atuais.vendedor;
        const bool mudaCliente = novos.cliente.value_or(atuais.cliente) != atuais.cliente;
        if (mudaVendedor) {
            banco.atualiza("at_pedido", {{"funario", *novos.vendedor}}, {"codigo = $1", {venda}});
            // Only open instalments pass to the new seller; the settled ones stay with the former.
            banco.atualiza("receber", {{"vendor", *novos.vendedor}}, emAberto);
            anota(banco, venda, RegistroAlterado::Vendedor, atuais.vendedor, *novos.vendedor);
        }
        if (mudaCliente) {
            confereNovoCliente(banco, venda, *novos.cliente);
            // The clearance covers up to the amount it was given for. If 300 was cleared and 350
            // is owed now, the change is refused; 250 would pass. It also stops the case where the
            // customer looked unchanged before and no clearance was made, as the limit is then 0.
            if (vendaComDivida(banco, venda).total > devedor.divida)
                throw Erro("A venda foi alterada em outra estação.\nRefaça a operação.");
            // Whoever let the former customer buy would also cover the new one's debts at the order's closing.
            banco.ExecutaSQL("UPDATE venda SET codsup = $2 WHERE codigo = $1 AND ($2 > 0 OR codigo IN "
                             "(SELECT codigo FROM at_pedido WHERE posicao IN ('A', 'V')))",
                             {venda, devedor.supervisor});
            // The dependant who bought is the former customer's.
            banco.atualiza("venda", {{"resp", *novos.cliente}, {"clidep", 0}}, {"codigo = $1", {venda}});
            anota(banco, venda, RegistroAlterado::Cliente, atuais.cliente, *novos.cliente);
            // The boletos are dealt with while the instalments still belong to the former
            // customer, and their count is what the function returns.
            boletosCancelados = BoletoReceberAlterado(banco, emAberto);
            banco.atualiza("receber", {{"resp", *novos.cliente}}, emAberto);
            // Only an open delivery in the former customer's name follows the sale. One made out
            // to somebody else is left alone, and then no warning about the address is shown.
            mudaEntrega = banco.atualiza("venda_ent", {{"resp", *novos.cliente}},
                                         {"nvenda = $1 AND resp = $2 AND posicao = $3",
                                          {venda, atuais.cliente, PosicaoVendaEnt::aberta}})
                > 0;
        }
        // Changing both customer and seller advances the version once, and a call that changes
        // nothing leaves it as it was.
        if (mudaVendedor || mudaCliente)
            AvancaVersao(banco, TipoDeDocumento::Pedido, {venda});
    });
    // Shown after the transaction, so the message box doesn't keep the sale locked.
    if (mudaEntrega)
        MsgAtencao("Confira o endereço de entrega (Ctrl+E).");
    return boletosCancelados;
}

void EmiteBoletosQueFaltam(Banco& banco, int venda)
{
    // Declared outside the transaction because the same object generates the boletos inside it and
    // prints them afterwards.
    tBoletos boletos(banco);
    // Reserved, or two workstations could each register a boleto for one receivable.
    EmTransacao(banco, [&] {
        banco.ExecutaSQL("SELECT 1 FROM venda WHERE codigo = $1 FOR NO KEY UPDATE", {venda});
        boletos.GeraBoletosQueFaltam(venda);
    });
    // Printing waits for the transaction to end: if generation fails, the exception skips this
    // line and no paper comes out for boletos that were rolled back.
    boletos.ImprimeBoletos(true);
}

Resultado LogDaVenda(Banco& banco, int venda, RegistroAlterado registro)
{
    // The user is joined with LEFT, so an entry outlives its user's record. `concat_ws` skips the
    // missing name and then shows the code alone, "7" instead of "7.Name".
    return banco.AbreSQL(R"(SELECT l.dthora, l.anterior, l.atual, concat_ws('.', l.usuario, u.nome) AS usuario
                            FROM logvnd1 l LEFT JOIN usuario u ON u.codigo = l.usuario
                            WHERE l.nvenda = $1 AND l.registro = $2 ORDER BY l.dthora)",
                         {venda, letraDe(registro)});
}
