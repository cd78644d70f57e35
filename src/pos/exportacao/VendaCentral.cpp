/*
 * Writes one off-line sale into the central database under the key it was given. The header goes
 * first, then order data, credits and instalments, and then the items with their stock movements,
 * whose keys tie employees, reservations and DAVs to each line. A cancelled sale takes the same
 * path and is then undone by the cancellation, which yields the amounts to reverse; a valid one
 * goes on to its DAVs, delivery and production. Most writes are queued on the shared connection,
 * and no transaction is opened here.
 */
#include "pos/exportacao/VendaCentral.h"

#include "core/Configuracao.h"
#include "core/Consumidor.h"
#include "core/Dados.h"
#include "core/fiscal/SituacaoTributaria.h"
#include "finance/Credito.h"
#include "fiscal_devices/paf/AssinaturasFiscais.h"
#include "offline/TributosDoCaixa.h"
#include "platform/CampoDeCada.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"
#include "pos/exportacao/DavsDaVenda.h"
#include "pos/exportacao/Parcelas.h"
#include "pos/itens/Catalogo.h"
#include "sales/ProducaoDaVenda.h"
#include "sales/StatusDeEntrega.h"
#include "sales/Venda.h"
#include "sales/dav/Entrega.h"
#include "stock/Lancamento.h"

namespace {

// The till's rows use 0 for no reference, and the central columns written through this take null
// instead.
std::optional<int> ouNulo(int codigo)
{
    return codigo == 0 ? std::nullopt : std::optional(codigo);
}

/// When the goods left. A cashier who chooses the movement's day leaves its hour to chance, so it lasts all day.
QDateTime momentoDaSaida(const MovpdvDbf& origem, const ConfiguracaoCaixa& config)
{
    // With the option on, a sale stamped 14:10 leaves at 23:59:59 of the same day.
    return config.AlterarDataMovto ? QDateTime(origem.dtstatus.date(), QTime(23, 59, 59)) : origem.dtstatus;
}

// Holds the state for one sale and serves a single call of executa. It keeps references to the
// connection and the process, so both must outlive it, and the process must have its venda filled
// in.
class GravacaoDaVenda {
public:
    GravacaoDaVenda(Banco& banco, const tProcesso& processo, int chave)
        : m_banco(banco)
        , m_processo(processo)
        , m_chave(chave)
    {
    }

    ValoresAEstornar executa(const ConfiguracaoCaixa& config);

private:
    // The line written just before the current one: its product and its stock movement. Both are 0
    // ahead of the first line.
    struct Lancado {
        int produto = 0;
        qint64 movimento = 0;
    };

    void gravaCabecalho();
    void gravaEntrega(const EntregaDbf& entrega);
    void gravaDadosDoPedido();
    void gravaItens();
    void gravaItemCancelado(const ItemDbf& item);
    void gravaItem(const ItemDbf& item);
    LancamentoEstoque saidaDe(const ItemDbf& item) const;
    void gravaEncomenda(const ItemDbf& item, qint64 movimento);
    void gravaFuncionarios(const ItemDbf& item, qint64 movimento, const Lancado& anterior);
    void vinculaCreditos();
    void gravaParcelas();
    ListaAProduzir aProduzirEm(const QString& lugar, const QSet<int>& compostos);
    void ExportaProducaoVenda();
    ValoresAEstornar cancela();

    Banco& m_banco;
    const tProcesso& m_processo;
    const int m_chave;
    // These are initialised in order of declaration, so m_processo must stay declared above them.
    // m_cancelada is fixed here once for the whole run.
    const MovpdvDbf& m_origem = m_processo.origem();
    const VendaDbf& m_venda = *m_processo.venda;
    const bool m_cancelada = m_processo.vendaCancelada();
};

ValoresAEstornar GravacaoDaVenda::executa(const ConfiguracaoCaixa& config)
{
    gravaCabecalho();
    gravaDadosDoPedido();
    vinculaCreditos();
    gravaParcelas();
    const QDateTime saida = momentoDaSaida(m_origem, config);
    // The moment must be set before the items, whose stock movements are all flagged as having
    // already occurred.
    est_OcorreuEm(m_banco, saida);
    gravaItens();
    // The cancelled sale has by now its header, items and instalments, which the cancellation
    // works on. If its goods left at 23:59:59 and it was cancelled at 15:00 of that day, the
    // return is also dated 23:59:59.
    if (m_cancelada) {
        // Goods never come back before they left, and those of a sale never finished did both at once.
        est_OcorreuEm(m_banco, std::max(saida, m_venda.cancelado));
        return cancela();
    }
    VinculaDavsAVenda(m_banco, m_venda, m_origem, m_chave);
    if (config.Ecf_Entrega && m_processo.entrega)
        gravaEntrega(*m_processo.entrega);
    if (config.Ecf_ProdAuto)
        ExportaProducaoVenda();
    // A valid sale has nothing to reverse.
    return {};
}

// Writes the row that the rest of the sale refers to through m_chave. The customer's last purchase
// is raised with greatest, so sales exported out of order never move it back, and a null date is
// simply replaced. Cancelled sales leave that date alone.
void GravacaoDaVenda::gravaCabecalho()
{
    // A recognised payment condition is stored as its number; one that is not recognised keeps the
    // text the till had.
    const CondicaoPagto gravada = CondicaoGravada(m_venda.condicao);
    const QString condicao = gravada == CondicaoPagto::Indefinida ? m_venda.condicao : QString::number(int(gravada));
    // The till's own number survives in codoff, as codinterno when it is positive and as codigo
    // otherwise. The signature is cut to 20 characters.
    m_banco.enfileira(
        SqlInsere("venda",
                  {
                      {"codigo", m_chave},
                      {"codoff", m_venda.codinterno > 0 ? m_venda.codinterno : m_venda.codigo},
                      {"data", m_origem.dtstatus},
                      {"resp", ouNulo(m_venda.resp)},
                      {"clidep", m_venda.clidep},
                      {"cpfcgc", m_venda.cpfcgc},
                      {"valor", m_venda.valor},
                      {"descacres", m_venda.descacres},
                      {"condicao", condicao},
                      {"codsup", m_venda.codsup},
                      {"codfil", m_origem.codfil},
                      {"flagvnd", OperacaoVenda::vendaNoCaixa},
                      {"tabpreco", m_venda.tabpreco},
                      {"assinatura", m_venda.assinatura.left(20)},
                      {"obs", m_venda.obs},
                      {"entrega", m_venda.entrega ? "S" : "N"},
                      {"nfce_num", ouNulo(m_venda.nfce_num)},
                      {"nfce_ser", ouNulo(m_venda.nfce_ser)},
                      {"nfce_chv", m_venda.nfce_chave.isEmpty() ? std::nullopt : std::optional(m_venda.nfce_chave)},
                      {"troco", m_venda.troco},
                  }));
    // Every till sells to the one without registration, whose row they would all wait for.
    if (m_venda.resp > 0 && m_venda.resp != consumidorSemCadastro && !m_cancelada)
        m_banco.enfileira("UPDATE cliente SET dtultvnd = greatest(dtultvnd, $2) WHERE codigo = $1",
                          {m_venda.resp, m_origem.dtstatus});
    // The printer operation was recorded apart from the sale and is found by printer and coo, to
    // receive the sale's key.
    if (m_origem.ecfcod > 0)
        m_banco.enfileira("UPDATE fc_ecfops SET codvnd = $1 WHERE ecfcod = $2 AND coo = $3",
                          {m_chave, m_origem.ecfcod, m_origem.coo});
}

void GravacaoDaVenda::gravaEntrega(const EntregaDbf& entrega)
{
    m_banco.enfileira(SqlInsere("venda_ent",
                                {{"nvenda", m_chave},
                                 {"dtstatus", entrega.dtstatus},
                                 {"resp", entrega.resp},
                                 {"endereco", entrega.endereco},
                                 {"bairro", entrega.bairro},
                                 {"referencia", entrega.referencia},
                                 {"refcia", entrega.refcia},
                                 {"obs", entrega.obs},
                                 {"coduser", entrega.coduser},
                                 {"tel1", entrega.tel1},
                                 {"tel2", entrega.tel2},
                                 {"posicao", PosicaoVendaEnt::aberta},
                                 {"complemento", entrega.complemento}}));
}

void GravacaoDaVenda::gravaDadosDoPedido()
{
    // The row exists only when at least one of the four references is present.
    if (m_venda.vendor <= 0 && m_venda.tabpreco <= 0 && m_venda.reptante <= 0 && m_venda.itemse <= 0)
        return;
    m_banco.enfileira(SqlInsere("at_pedido",
                                {{"codigo", m_chave},
                                 {"funario", m_venda.vendor},
                                 {"planove", m_venda.tabpreco},
                                 {"reptante", ouNulo(m_venda.reptante)},
                                 {"itemse", ouNulo(m_venda.itemse)}}));
}

// Works in two passes. The first sends the stock exits in batches and collects their movement
// keys; the second writes the rows that need those keys. Sold lines and keys are matched by
// position, so each exit must give exactly one key, in order.
void GravacaoDaVenda::gravaItens()
{
    // One call covers the products of every line, cancelled ones included, ahead of the first
    // stock movement.
    m_banco.enfileira("SELECT usp_TravaProdutos($1)", {CampoDeCada(m_processo.itens, &ItemDbf::codigo)});

    std::vector<const ItemDbf*> vendidos;
    QList<LancamentoEstoque> saidas;
    QList<qint64> movimentos;
    for (const ItemDbf& item : m_processo.itens) {
        if (item.cancelado()) {
            // A cancelled line moves no stock and must stay out of vendidos, or the positions
            // would no longer match.
            gravaItemCancelado(item);
            continue;
        }
        vendidos.push_back(&item);
        saidas << saidaDe(item);
        // In the ledger the reservation follows its own exit.
        if (!m_cancelada && item.encomenda) {
            // Sends what has gathered so far and leaves the batch empty. For lines A, B and C with
            // B reserved, A and B go out together, then B's reservation is made, and C waits for
            // the final batch. The last key is therefore the one for this very item.
            movimentos << est_LancaEstoqueEmLote(m_banco, std::exchange(saidas, {}));
            gravaEncomenda(item, movimentos.last());
        }
    }
    // Whatever followed the last reservation, or all the lines when there was none.
    movimentos << est_LancaEstoqueEmLote(m_banco, saidas);

    Lancado anterior;
    for (int i = 0; i < movimentos.size(); ++i) {
        if (const int dav = vendidos[i]->ndavpre)
            m_banco.enfileira(SqlInsere("razaloja_dav", {{"razaloja", movimentos[i]}, {"davpre", dav}}));
        // Employees are left out of a cancelled sale, though its items and DAV links are still
        // written.
        if (!m_cancelada)
            gravaFuncionarios(*vendidos[i], movimentos[i], anterior);
        gravaItem(*vendidos[i]);
        // Updated only at the end, because gravaFuncionarios needs the line before this one.
        anterior = {vendidos[i]->codigo, movimentos[i]};
    }
}

void GravacaoDaVenda::gravaItemCancelado(const ItemDbf& item)
{
    // Kept in a table of its own, so cancelled lines do not appear among the sale's items in
    // vendai.
    m_banco.enfileira(SqlInsere("prodcave",
                                {{"nvenda", m_chave},
                                 {"codigo", item.codigo},
                                 {"quant", item.quant},
                                 {"unitario", item.venda},
                                 {"descacres", item.descto},
                                 {"codsup", item.codsup}}));
}

void GravacaoDaVenda::gravaItem(const ItemDbf& item)
{
    // A line from before these were stored keeps them null, and is worked out by whoever reads it.
    const auto gravado = [antiga = SemTributosGravados(item)](const auto& valor) {
        return antiga ? Parametro(std::nullopt) : Parametro(valor);
    };
    // A taxed line joins its cst to the rate in hundredths, padded to four digits, so 7.00 adds
    // 0700. For other situations the cst alone is stored.
    const QString aliquota =
        item.cst == SituacaoTributaria::tributada ? item.cst + ComZeros(4, item.icms.paraInteiro(2)) : item.cst;
    m_banco.enfileira(SqlInsere("vendai",
                                {{"nvenda", m_chave},
                                 {"seq", item.item},
                                 {"codprod", item.codigo},
                                 {"quant", item.quant},
                                 {"unidade", item.un},
                                 {"unitario", item.venda},
                                 {"descacres", item.descto},
                                 {"aliquota", aliquota},
                                 {"cst", item.cst},
                                 {"aliqicm", item.icms},
                                 {"subtotal", item.subtotal},
                                 {"basenfce", item.basenfce},
                                 {"aliqfcp", item.aliqfcp},
                                 {"reducaobasecalculo", item.reducaobasecalculo},
                                 {"codtrib", gravado(item.codtrib)},
                                 {"cfop", gravado(item.cfop)},
                                 {"cst_piscofins", gravado(item.cstsaida)},
                                 {"aliqpis", gravado(item.aliqpis)},
                                 {"aliqcofins", gravado(item.aliqcofins)},
                                 {"assinatura",
                                  fisco_AssinaturaVendaItem({.produto = item.codigo,
                                                             .un = item.un,
                                                             .item = item.item,
                                                             .subtotal = item.subtotal,
                                                             .quant = item.quant,
                                                             .unitario = item.venda})}}));
}

LancamentoEstoque GravacaoDaVenda::saidaDe(const ItemDbf& item) const
{
    // The quantity is negative because goods leave. gravaEncomenda starts from this same entry, so
    // a field added here reaches the reservation as well.
    return {.codigo = item.codigo,
            .movto = MovtoEstoque::venda,
            .docto = QString::number(m_chave),
            .quant = -item.quant,
            .grade = item.grade,
            .cor = item.cor,
            .lote = item.lote,
            .unitario = item.venda,
            .descAcres = item.descto,
            .tipo = LugarDaSaida(item),
            .codUser = item.coduser,
            .filial = m_origem.codfil,
            .jaOcorreu = true};
}

/// The goods stay in the store until they are handed over.
void GravacaoDaVenda::gravaEncomenda(const ItemDbf& item, qint64 movimento)
{
    const int codigo = PegaProximoNumero(m_banco, "ENCOMEND");
    // Same product, grade, colour, lot and place as the exit, but with the quantity positive: an
    // exit of -3 is matched by a reservation of +3. The document becomes the reservation's number
    // instead of the sale's.
    LancamentoEstoque reserva = saidaDe(item);
    reserva.movto = MovtoEstoque::encomenda;
    reserva.docto = QString::number(codigo);
    reserva.quant = item.quant;
    est_LancaEstoque(m_banco, reserva);

    // Looks for a delivery in state E of the line's own DAV or, when the line has none, of any DAV
    // of the sale. The lowest code wins if there are several.
    const auto entrega = m_banco.linha(R"(SELECT codigo, davpre FROM entrega WHERE davpre = ANY($1) AND posicao = 'E'
                                          ORDER BY codigo LIMIT 1)",
                                       {item.ndavpre > 0 ? QList{item.ndavpre} : DavsDaVenda(m_venda)});
    // The DAV recorded is that of the delivery found, otherwise the line's, otherwise the sale's.
    // Without a delivery, entrega is 0.
    m_banco.enfileira(SqlInsere("estencomenda",
                                {{"codigo", codigo},
                                 {"processo", m_chave},
                                 {"razaloja", movimento},
                                 {"codprod", item.codigo},
                                 {"lote", item.lote},
                                 {"quant", item.quant},
                                 {"status", "P"},
                                 {"coduser", item.coduser},
                                 {"useratu", item.coduser},
                                 {"davpre",
                                  entrega                ? (*entrega)["davpre"].inteiro()
                                      : item.ndavpre > 0 ? item.ndavpre
                                                         : m_venda.davpre},
                                 {"entrega", entrega ? (*entrega)["codigo"].inteiro() : 0}}));
    // Closes the link in the other direction, since estencomenda already holds the movement in
    // razaloja.
    m_banco.enfileira("UPDATE razaloja SET encomenda = $1 WHERE chavepri = $2", {codigo, movimento});
}

void GravacaoDaVenda::gravaFuncionarios(const ItemDbf& item, qint64 movimento, const Lancado& anterior)
{
    // Employees are matched to the line by its sequence, not by product, as one product may be
    // sold on several lines. Suppose service 15 is rung up and then product 40, whose selink is
    // 15: the employee of 40 is also written on the movement of 15, unless already there. On the
    // first line the previous product is 0, and selink > 0 keeps it from matching.
    for (const ItemFuncionarioDbf& parte : m_processo.funcionarios) {
        for (const int funcionario : {parte.funario, parte.funario2}) {
            if (parte.seq != item.item || funcionario <= 0)
                continue;
            m_banco.enfileira(SqlInsere("razaloja_fu", {{"razaloja", movimento}, {"funario", funcionario}}));
            // The service that is sold with this product, when rung up just before it, is the same employee's.
            m_banco.enfileira(R"(INSERT INTO razaloja_fu (razaloja, funario)
                                  SELECT $1, $2 FROM estoque WHERE codigo = $3 AND selink > 0 AND selink = $4
                                    AND NOT EXISTS (SELECT 1 FROM razaloja_fu WHERE razaloja = $1 AND funario = $2))",
                              {anterior.movimento, funcionario, item.codigo, anterior.produto});
        }
    }
}

void GravacaoDaVenda::vinculaCreditos()
{
    // A credit used at the till carries the till's document as its operation until the sale has a
    // central key. The old value is part of the condition, so a credit that now belongs to another
    // operation is left untouched.
    for (const CreditoDbf& uso : m_processo.creditos) {
        m_banco.enfileira("UPDATE creditopg SET operacao = $1 WHERE codigo = $2 AND operacao = $3",
                          {m_chave, uso.codcredito, DocumentoDoCaixa(uso.ncaixa, uso.nvenda)});
    }
}

void GravacaoDaVenda::gravaParcelas()
{
    // Giving the sale's key as processo is what makes copies made ahead be linked and new
    // receivables be born linked. This also runs for a cancelled sale, before its cancellation.
    const OrigemDasParcelas origem{.cliente = m_venda.resp,
                                   .emissao = m_origem.dtstatus,
                                   .processo = m_chave,
                                   .codUser = CodUsuarioLogado(),
                                   .filial = m_origem.codfil,
                                   .vendedor = m_venda.vendor};
    GravaParcelasCentrais(m_banco, m_processo.parcelas, origem);
}

/// What the sale took from that place and is made as it is sold.
ListaAProduzir GravacaoDaVenda::aProduzirEm(const QString& lugar, const QSet<int>& compostos)
{
    ListaAProduzir lista;
    for (const ItemDbf& item : m_processo.itens) {
        // Cancelled lines took nothing, and products without a composition have nothing to be made
        // from.
        if (item.cancelado() || LugarDaSaida(item) != lugar || !compostos.contains(item.codigo))
            continue;
        lista << est_CalculaMateriaPrima(m_banco,
                                         {.codigo = item.codigo,
                                          .embalagem = item.embalagem,
                                          .quant = item.quant,
                                          .grade = item.grade,
                                          .cor = item.cor});
        // The production belongs to the moment already set for the sale's movements.
        lista.last().jaOcorreu = true;
    }
    return lista;
}

void GravacaoDaVenda::ExportaProducaoVenda()
{
    // Asked once for all the products, and reused for both places.
    const QSet<int> compostos = est_ComComposicao(m_banco, CampoDeCada(m_processo.itens, &ItemDbf::codigo));
    int producao = 0;
    for (const QString& lugar : {Estoque::loja, Estoque::deposito}) {
        // Each place in its turn, as the second finds only the raw materials that the first has left.
        const ListaAProduzir lista = aProduzirEm(lugar, compostos);
        if (lista.isEmpty())
            continue;
        // A production is opened only when the first place with something to make is reached, and
        // the second place joins the same one. A sale with no composed products opens none.
        if (producao == 0)
            producao = IniciaProducaoDaVenda(
                m_banco, {.codigo = m_chave, .cliente = m_venda.resp, .emissao = m_origem.dtstatus}, Agora());
        est_LancaProducao(m_banco, lista, producao, lugar);
    }
}

ValoresAEstornar GravacaoDaVenda::cancela()
{
    // First, so that another sale of theirs gets them.
    ReabreDavs(m_banco, m_venda, m_origem);
    // Works on the rows just written, so they must all be in place by now. Its result is what
    // executa hands back to the caller.
    ValoresAEstornar valores = CancelaVenda(m_banco, m_chave, m_venda.codsup, m_origem.motivo);
    GravaMomentoDoCancelamento(m_banco, m_venda, m_chave);
    // A sale never finished delivered nothing to account for, so only one that was finished and
    // later cancelled looks for goods handed over.
    if (!m_processo.naoFinalizado())
        valores.entregues = EntreguesSemVenda(m_banco, DavsDaVenda(m_venda));
    return valores;
}

} // namespace

void GravaMomentoDoCancelamento(Banco& banco, const VendaDbf& venda, int chave)
{
    // When no moment of cancellation was recorded, the sale's own date takes its place, so the
    // column never stays null for a cancelled sale that has a date.
    banco.enfileira("UPDATE venda SET cancelado = coalesce($2::timestamp, data) WHERE codigo = $1",
                    {chave, venda.cancelado});
}

ValoresAEstornar ExportaDadosVenda(Banco& banco, const ConfiguracaoCaixa& config, const tProcesso& processo, int chave)
{
    // The writer lives only for this call. The process must be that of a sale, with its header
    // loaded, as its constructor already reads it.
    return GravacaoDaVenda(banco, processo, chave).executa(config);
}
