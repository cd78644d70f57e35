/*
 * Saves, posts and reverses internal stock movements. GravaMovInterna writes the header and keeps
 * the lines in movint_tmp; EncerraMovInt reads them back and turns them into rows of the ledger,
 * razaloja. A pending movement can be posted again: its former rows are undone and erased, and the
 * new ones are compared with them so that counts made since still hold. EstornaItemMovInterna
 * instead reverses a single line and leaves both the line and its opposite in the ledger. The
 * order matters throughout: the header comes first, then the product locks, then the balance
 * check, then the posting.
 */
#include "movements/interna/GravacaoMovInterna.h"

#include "core/CadastrosCitados.h"
#include "core/Campos.h"
#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/EmTransacao.h"
#include "core/Operador.h"
#include "core/fiscal/GeracaoNfe.h"
#include "movements/interna/PedidoMovInterna.h"
#include "movements/interna/SaldosMovInterna.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"
#include "sales/MercadoriaDeVolta.h"
#include "stock/Contagens.h"
#include "stock/Lancamento.h"
#include "stock/Precos.h"

namespace {

/// `razaloja.info` of a row whose price became the product's cost.
const QString deuCusto = "CUSTO";

/// A ledger row, and the package that it is kept with.
struct Lancamento {
    // With an empty ean, lanca ignores un and fator.
    LancamentoEstoque linha;
    QString ean, un;
    Currency fator = 1;
};

// Posts all rows in one batch and relies on the keys coming back in the order of the rows, so that
// chaves[i] belongs to lancamentos[i]. The package is written afterwards because it needs the key:
// its code goes to razaloja_emb, its unit and factor to the ledger row itself.
QList<qint64> lanca(Banco& banco, const QList<Lancamento>& lancamentos)
{
    QList<LancamentoEstoque> linhas;
    std::ranges::transform(lancamentos, std::back_inserter(linhas), &Lancamento::linha);
    const QList<qint64> chaves = est_LancaEstoqueEmLote(banco, linhas);
    for (qsizetype i = 0; i < chaves.size(); ++i) {
        if (const Lancamento& feito = lancamentos[i]; !feito.ean.isEmpty()) {
            banco.enfileira("INSERT INTO razaloja_emb (razaloja, eanemb) VALUES ($1, $2)", {chaves[i], feito.ean});
            banco.enfileira("UPDATE razaloja SET unemb = $2, fatorve = $3 WHERE chavepri = $1",
                            {chaves[i], feito.un, feito.fator});
        }
    }
    return chaves;
}

/// The movement's standing ledger rows that meet the condition on `r`, in their order.
Resultado razaoDe(Banco& banco, int numero, const Sql& condicao = {})
{
    // The outer joins keep rows that have no stock point or no package; locdep and eanemb are then
    // null. Reversed lines drop out by themselves, since EstornaItemMovInterna changes their
    // movto.
    return banco.AbreSQL(
        "SELECT r.*, d.locdep, m.eanemb FROM razaloja r LEFT JOIN razalocdep d ON d.chavepri = r.chavepri "
        "LEFT JOIN razaloja_emb m ON m.razaloja = r.chavepri"
        + Sql("r.processo = $1 AND r.movto = $2", {QString::number(numero), MovtoInterno::lancado})
              .e(condicao)
              .comoWhere()
        + "ORDER BY r.chavepri");
}

QList<Linha> linhasDe(const Resultado& resultado)
{
    QList<Linha> linhas;
    for (const Linha& linha : resultado)
        linhas << linha;
    return linhas;
}

// Both rows of a line have the same movto, so info is what tells the counter-posting from the line
// itself.
bool ehContrapartida(const Linha& razao)
{
    return razao["info"].texto() == MovtoInterno::contrapartida;
}

/// What left with the kits of those ledger rows: each is followed by its components.
Resultado componentesDe(Banco& banco, int numero, const QList<Linha>& razao)
{
    QStringList chaves;
    for (const Linha& linha : razao)
        chaves << linha["chavepri"].texto();
    // A component belongs to the nearest earlier row of the movement that is posted or reversed.
    // With a kit at key 10, components at 11 and 12 and the next line at 13, asking for 10 gives
    // 11 and 12. Reversed rows must take part in that search: without them, the components of a
    // reversed kit would be taken for those of the line before it.
    return banco.AbreSQL(
        "SELECT r.*, NULL AS locdep, NULL AS eanemb FROM razaloja r "
        "WHERE r.processo = $1 AND r.movto = $2 AND r.info = $3 "
        "  AND (SELECT max(chavepri) FROM razaloja WHERE processo = $1 AND movto IN ($3, $4) "
        "       AND chavepri < r.chavepri) = ANY($5::bigint[]) ORDER BY r.chavepri",
        {QString::number(numero), MovtoEstoque::componente, MovtoInterno::lancado, MovtoInterno::estornado, chaves});
}

/// The movement's standing ledger rows, and then what left with the kits among them.
QList<Linha> razaoComComponentes(Banco& banco, int numero)
{
    const QList<Linha> razao = linhasDe(razaoDe(banco, numero));
    return razao + linhasDe(componentesDe(banco, numero, razao));
}

/// The opposite of a ledger row, at its own store and place. What a kit is made of may have changed since, so its
/// components go back by their own rows.
LancamentoEstoque opostoDe(const Linha& razao, const QString& movto)
{
    // Where stock is kept by point, the place is the point's number; otherwise it is the row's own
    // tipo. Rows from componentesDe come with a null locdep and so use their tipo.
    const bool noPonto = tConfig::EstQuantLoc() && !razao["locdep"].nulo();
    // The sign is turned whatever it was: a row of -3 goes back as +3. Date and price are not
    // carried over.
    return {.codigo = razao["codigo"].inteiro(),
            .movto = movto,
            .docto = razao["processo"].texto(),
            .quant = -razao["quant"].valor(),
            .grade = razao["grade"].inteiro(),
            .cor = razao["cor"].inteiro(),
            .lote = razao["lote"].inteiro(),
            .tipo = razao[noPonto ? "locdep" : "tipo"].texto(),
            .filial = razao["codfil"].inteiro(),
            .semComponentes = true};
}

/// Leaves the balances, and the ledger, as if the movement had posted nothing.
void desfazLancamentos(Banco& banco, int numero)
{
    // The opposites are posted first, which brings the balances back; then the old rows and their
    // opposites are deleted together. As each pair adds up to zero, the ledger still agrees with
    // the balances afterwards.
    const QList<Linha> lancadas = razaoComComponentes(banco, numero);
    QList<LancamentoEstoque> opostos;
    QStringList chaves;
    for (const Linha& linha : lancadas) {
        opostos << opostoDe(linha, MovtoInterno::desfeito);
        chaves << linha["chavepri"].texto();
    }
    for (const qint64 chave : est_LancaEstoqueEmLote(banco, opostos))
        chaves << QString::number(chave);
    // The ledger rows go first, and the keys they return pick the stock points and packages to
    // delete, all within one statement.
    banco.enfileira("WITH apagada AS (DELETE FROM razaloja WHERE chavepri = ANY($1::bigint[]) RETURNING chavepri), "
                    "  ponto AS (DELETE FROM razalocdep WHERE chavepri IN (SELECT chavepri FROM apagada)) "
                    "DELETE FROM razaloja_emb WHERE razaloja IN (SELECT chavepri FROM apagada)",
                    {chaves});
}

// Turns each line into one or two ledger rows. The first has the line's quantity with the sign of
// the type. A transfer adds the opposite at the destination. An entry whose goods were already
// back in stock adds a row that takes them out again, so that they do not count twice. Other lines
// add nothing.
QList<Lancamento> lancamentosDe(const MovInterna& movimento)
{
    const TipoMovInterna& tipo = movimento.tipo;
    const bool comPontos = tConfig::EstQuantLoc(), transfere = tipo.transfere(), embala = tipo.comEmbalagens();
    // A copy that is used up line by line, so lines of the same product and grid share it. With 5
    // already back and lines of 3 and 4, the counter-postings are -3 and -2.
    QuantNaGrade jaVoltou = movimento.jaVoltou;
    QList<Lancamento> lancamentos;
    for (const ItemMovInterna& item : movimento.itens) {
        Lancamento lancamento{.linha = {.codigo = item.codigo,
                                        .movto = MovtoInterno::lancado,
                                        .docto = QString::number(movimento.numero),
                                        .data = item.data,
                                        .quant = item.unidades() * tipo.sinal(),
                                        .grade = item.grade,
                                        .cor = item.cor,
                                        .lote = item.lote,
                                        .unitario = item.precoDaUnidade(),
                                        .tipo = comPontos ? QString::number(item.local) : movimento.est,
                                        .codUser = item.codUser,
                                        .filial = movimento.filial,
                                        .semComponentes = transfere},
                              .ean = embala ? item.ean : QString(),
                              .un = item.un,
                              .fator = item.fator};
        // The list holds a copy. From here on the same variable is reshaped into the
        // counter-posting.
        lancamentos << lancamento;
        Currency& noEstoque = jaVoltou[item.naGrade()];
        // For an exit the quantity is negative, so the smaller value is negative too and the line
        // ends at the continue below. A transfer with -4 at its origin gets sai = -4, and
        // therefore +4 at the destination.
        const Currency sai = transfere ? lancamento.linha.quant : std::min(lancamento.linha.quant, noEstoque);
        if (transfere) {
            lancamento.linha.tipo = comPontos    ? QString::number(item.destino)
                : movimento.est == Estoque::loja ? Estoque::deposito
                                                 : Estoque::loja;
        } else if (sai > 0) {
            noEstoque -= sai;
        } else {
            continue;
        }
        lancamento.linha.quant = -sai;
        lancamento.linha.info = MovtoInterno::contrapartida;
        // The counter-posting moves the product alone, even where the first row also moves a kit's
        // components.
        lancamento.linha.semComponentes = true;
        lancamentos << lancamento;
    }
    return lancamentos;
}

/// By what a line is known again when the movement is posted anew.
QStringList identidadeNoRazao(const Linha& linha)
{
    // A line that is saved again has lost its seconds.
    QStringList identidade{linha["data"].dataHora().toString("yyyyMMddHHmm")};
    // Quantity, price and info are left out on purpose of the key: a line whose quantity alone was
    // edited must still match its former row, because the difference between the two is what
    // mantemContagens needs.
    for (const char* coluna : {"movto", "codigo", "tipo", "locdep", "grade", "cor", "lote", "eanemb"})
        identidade << linha[coluna].texto();
    return identidade;
}

// The time at which the goods moved: ocorrido when the row has one, otherwise its data.
QDateTime quandoOcorreu(const Linha& razao)
{
    return razao[razao["ocorrido"].nulo() ? "data" : "ocorrido"].dataHora();
}

/// A line that was replaced says what had moved on its day. A count made since saw that, so it stands.
void mantemContagens(Banco& banco, int numero, const QList<Linha>& antes)
{
    // Net change for each former line, the new quantity less the old. An entry of 10 saved again
    // as 12 gives +2; one that was taken out of the movement stays at -10.
    std::map<QStringList, Currency> mudancas;
    for (const Linha& linha : antes)
        mudancas[identidadeNoRazao(linha)] -= linha["quant"].valor();
    for (const Linha& nova : razaoComComponentes(banco, numero)) {
        // Only lines that existed before take part. One that was added in this edit has no former
        // row and calls for no correction.
        if (const auto mudanca = mudancas.find(identidadeNoRazao(nova)); mudanca != mudancas.end())
            mudanca->second += nova["quant"].valor();
    }
    for (const Linha& linha : antes) {
        if (!linha["ocorrido"].nulo()) {
            // The undo deleted the former rows together with their ocorrido, so it is copied to
            // the rows that now stand for the same product.
            banco.enfileira("UPDATE razaloja SET ocorrido = $4 WHERE processo = $1 AND movto = $2 AND codigo = $3",
                            {linha["processo"].texto(), MovtoInterno::lancado, linha["codigo"].inteiro(),
                             linha["ocorrido"].dataHora()});
        }
        // Taking the change out of the map makes sure that former rows with the same identity lead
        // to one correction, not one each.
        const Currency mudanca = std::exchange(mudancas[identidadeNoRazao(linha)], 0);
        // Where nothing changed, no count is looked up. A null answer, here or from the query,
        // means that there is nothing to correct for this line.
        const Celula contagem = mudanca == 0
            ? Celula()
            : banco.escalar("SELECT usp_PrimeiraContagem($1, $2, $3, $4, $5, $6)",
                            {linha["codigo"].inteiro(), linha["codfil"].inteiro(), linha["tipo"].texto(),
                             linha["locdep"].inteiro(), quandoOcorreu(linha), Agora()});
        if (contagem.nulo())
            continue;
        // Gives the next posting the moment of the count, so that the correction takes effect
        // there and not now.
        est_OcorreuEm(banco, contagem.dataHora());
        // opostoDe serves here for the product, place, grid and lot; its quantity is replaced by
        // the net change with the sign turned. A change of +2 is thus balanced by -2, and the
        // counted balance stays as it was.
        LancamentoEstoque devolvido = opostoDe(linha, MovtoEstoque::balanco);
        devolvido.quant = -mudanca;
        devolvido.jaOcorreu = true;
        est_LancaEstoque(banco, devolvido);
    }
    // Clears the moment; otherwise later postings would still be dated at the last count.
    est_OcorreuEm(banco, {});
}

/// Locks the movement until the transaction ends and answers its position; empty when there is none.
QString travaMovimento(Banco& banco, int numero)
{
    // This lock mode makes other editors of the movement wait, but still lets rows be inserted
    // that refer to it by foreign key.
    return banco.escalar("SELECT posicao FROM movintc WHERE codigo = $1 FOR NO KEY UPDATE", {numero}).texto();
}

QString entreAspas(const QString& posicao)
{
    return u'"' + TextoDoCodigo("movintc", "posicao", posicao) + u'"';
}

// A code of 0 stands for none and is stored as NULL.
std::optional<int> seHouver(int codigo)
{
    return codigo == 0 ? std::nullopt : std::optional(codigo);
}

Atribuicoes colunasDoCabecalho(const MovInterna& movimento)
{
    const NotaModelo01& nota = movimento.referencias.modelo01;
    // Holds what an insert and an update have in common; insereCabecalho adds the number,
    // position, store and origin. A pending movement keeps its date of issue, while a save in
    // another position sets it to the present time.
    return {{"movint", movimento.tipo.codigo},
            {"emissao", movimento.posicao == PosicaoMovInterna::pendente ? movimento.emissao : Agora()},
            {"dtstatus", Agora()},
            {"coduser", CodUsuarioLogado()},
            {"tipo", movimento.tipo.movto},
            {"obs", movimento.obs},
            {"est", tConfig::EstQuantLoc() ? QString() : movimento.est},
            {"resp", movimento.resp},
            {"vendor", seHouver(movimento.vendor)},
            {"filop", seHouver(movimento.filOp)},
            {"reptante", seHouver(movimento.reptante)},
            {"nfvinculado", seHouver(movimento.referencias.vinculado)},
            {"nferefavulsas", movimento.referencias.chaves},
            {"ufrefnf", nota.uf},
            {"emissaoanonf", nota.ano},
            {"emissaomesnf", nota.mes},
            {"cpfcgcnf", nota.cnpj},
            {"serienf", nota.serie},
            {"numerorefnf", seHouver(nota.numero)},
            {"npedido", seHouver(movimento.pedido)},
            {"ocultar_tributos", movimento.tipo.ocultarTributos}};
}

/// The goods that the other store sees must be those that were sent, line by line.
void fechaOrigem(Banco& banco, const MovInterna& recebimento, int numero)
{
    const int origem = recebimento.origem;
    // The position is read under the lock. If two workstations receive the same shipment, the
    // second waits here, then finds it finalised and stops.
    const QString posicao = travaMovimento(banco, origem);
    if (posicao == PosicaoMovInterna::finalizada || posicao == PosicaoMovInterna::cancelada) {
        AbortaComMsg("A Movimentação Interna de origem nº " + QString::number(origem) + " já se encontra em posição "
                     + entreAspas(posicao) + ".\nNão é possível finalizar o processo.");
    }
    // A receipt with an origin must bring versaoDaOrigem. The check comes before the advance,
    // since afterwards it would meet the change made by this very save.
    recebimento.versaoDaOrigem->confere(banco);
    recebimento.versaoDaOrigem->avanca(banco);
    // The shipment gets the receipt's number in codorigem, as the receipt has the shipment's, so
    // each leads to the other.
    banco.enfileira(
        "UPDATE movintc SET posicao = $2, dtstatus = localtimestamp, coduser = $3, codorigem = $4 WHERE codigo = $1",
        {origem, PosicaoMovInterna::finalizada, CodUsuarioLogado(), numero});
}

int insereCabecalho(Banco& banco, const MovInterna& movimento)
{
    const int numero = PegaProximoNumero(banco, "MOVINTC");
    // A new header starts as open whatever status its type has. EncerraMovInt moves it on later in
    // the same transaction.
    Atribuicoes colunas = colunasDoCabecalho(movimento);
    colunas.insert(colunas.end(),
                   {{"codigo", numero},
                    {"posicao", PosicaoMovInterna::aberta},
                    {"codfil", movimento.filial},
                    {"codorigem", movimento.origem}});
    banco.enfileira(SqlInsere("movintc", colunas));
    if (movimento.origem != 0)
        fechaOrigem(banco, movimento, numero);
    return numero;
}

int atualizaCabecalho(Banco& banco, const MovInterna& movimento)
{
    const QString posicao = travaMovimento(banco, movimento.numero);
    // Another workstation may have closed the movement after the form loaded it, so the position
    // is judged from the locked row and not from movimento.posicao.
    if (posicao != PosicaoMovInterna::aberta && posicao != PosicaoMovInterna::pendente) {
        AbortaComMsg("A Movimentação Interna nº " + QString::number(movimento.numero) + " já se encontra em posição "
                     + entreAspas(posicao) + ".\nNão é possível finalizar o processo.");
    }
    movimento.versao->confere(banco);
    movimento.versao->avanca(banco);
    banco.enfileira(SqlAtualiza("movintc", colunasDoCabecalho(movimento), {"codigo = $1", {movimento.numero}}));
    return movimento.numero;
}

void gravaLinhas(Banco& banco, int numero, const ItensMovInterna& itens)
{
    const bool comPontos = tConfig::EstQuantLoc();
    // The lines are replaced as a whole instead of being matched one by one, so a first save and
    // an edit take the same path.
    banco.enfileira("DELETE FROM movint_tmp WHERE codigo = $1", {numero});
    for (const ItemMovInterna& item : itens) {
        // The date is cut to the minute, which is why identidadeNoRazao compares no seconds.
        banco.enfileira(
            "INSERT INTO movint_tmp (codigo, codprod, quant, unitario, grade, cor, lote, locdep, locdep2, "
            "  coduser, data, fatorve, unemb, eanemb) "
            "VALUES ($1, $2, $3, $4, $5, $6, $7, $8, $9, $10, date_trunc('minute', $11::timestamp), $12, $13, nullif($14, ''))",
            {numero, item.codigo, item.quant, item.unitario, item.grade, item.cor, item.lote,
             comPontos ? std::optional(item.local) : std::nullopt, seHouver(item.destino), item.codUser, item.data,
             item.fator, item.un, item.ean});
    }
}

/// The costs that the movement's standing rows gave.
QList<NovoCusto> custosDados(Banco& banco, int numero)
{
    QList<NovoCusto> dados;
    for (const Linha& linha : razaoDe(banco, numero, {"r.info = $1", {deuCusto}}))
        dados << NovoCusto{linha["codigo"].inteiro(), linha["unitario"].valor()};
    return dados;
}

/// Answers the costs that are the movement's doing. A line without a price says nothing of the cost.
QList<NovoCusto> atualizaCustos(Banco& banco, const MovInterna& movimento)
{
    QHash<int, Currency> custos;
    for (const ItemMovInterna& item : movimento.itens) {
        // With several priced lines of one product, the last one decides: unit prices of 5.00 and
        // then 6.00 leave 6.00.
        if (item.unitario > 0)
            custos[item.codigo] = item.precoDaUnidade();
    }
    // These are read from the ledger, so this has to run before EncerraMovInt, which deletes the
    // former rows of a pending movement.
    QList<NovoCusto> mantidos = custosDados(banco, movimento.numero), retirados;
    // A product that has left the movement, or has lost its price, is not in custos and yields the
    // default value. Its former cost then counts as changed and is given back.
    const auto mudou = [&](const NovoCusto& dado) { return custos.value(dado.codigo) != dado.custo; };
    std::ranges::copy_if(mantidos, std::back_inserter(retirados), mudou);
    mantidos.removeIf(mudou);
    est_DevolveCustos(banco, retirados, movimento.filial);

    QList<NovoCusto> mudados;
    for (const Linha& produto : banco.AbreSQL("SELECT codigo, custo FROM" + SqlTabelaEstoqueDoEmitente(movimento.filial)
                                              + Sql("e WHERE codigo = ANY($1) ORDER BY codigo", {custos.keys()}))) {
        // The comparison follows the return of the withdrawn costs. A product that already has the
        // new cost is not updated, nor counted as changed by this movement.
        if (const int codigo = produto["codigo"].inteiro(); produto["custo"].valor() != custos[codigo])
            mudados << NovoCusto{codigo, custos[codigo]};
    }
    est_AtualizaCustos(banco, mudados, movimento.filial);
    return mantidos + mudados;
}

/// So that reversing them can give the former costs back.
void marcaCustosDados(Banco& banco, int numero, const QList<NovoCusto>& dados)
{
    for (const NovoCusto& custo : dados) {
        // The price is part of the match: with lines at 5.00 and 6.00 and a cost of 6.00, only the
        // second row is marked.
        banco.enfileira("UPDATE razaloja SET info = $5 WHERE processo = $1 AND movto = $2 AND info = '' "
                        "AND codigo = $3 AND unitario = $4",
                        {QString::number(numero), MovtoInterno::lancado, custo.codigo, custo.custo, deuCusto});
    }
}

/// Another workstation may have sold the goods since the lines were checked. What the movement had taken already does
/// not have to be there twice.
void exigeSaldos(Banco& banco, const MovInterna& movimento)
{
    QHash<int, Currency> lancado, pedido;
    for (const Linha& linha : razaoDe(banco, movimento.numero)) {
        // The counter-posting repeats the line with the other sign. Adding its absolute value as
        // well would make a transfer of 4 look like 8.
        if (!ehContrapartida(linha))
            lancado[linha["codigo"].inteiro()] += linha["quant"].valor().abs();
    }
    for (const ItemMovInterna& item : movimento.itens)
        pedido[item.codigo] += item.unidades();
    QList<ItemSemSaldo> faltas = ItensSemSaldo(banco, movimento, movimento.itens);
    // A shortage is dropped when the movement asks for no more of the product than it had posted.
    // After 10 posted, asking for 8 needs nothing new, while for 12 the shortage stands.
    faltas.removeIf([&](const ItemSemSaldo& falta) { return pedido[falta.item.codigo] <= lancado[falta.item.codigo]; });
    RecusaSemSaldo(movimento, faltas);
}

/// The products of ledger rows, and what left with the kits among them.
QList<int> produtosDoRazao(Banco& banco, int numero, const QList<Linha>& razao)
{
    QList<int> produtos;
    for (const Linha& linha : razao + linhasDe(componentesDe(banco, numero, razao)))
        produtos << linha["codigo"].inteiro();
    return produtos;
}

/// Those of its lines, and those that it posted before.
QList<int> produtosATravar(Banco& banco, const MovInterna& movimento)
{
    // Posting anew changes the balances of both sets: a product that was removed from the lines
    // still has its former rows undone.
    return ProdutosDe(movimento.itens)
        + produtosDoRazao(banco, movimento.numero, linhasDe(razaoDe(banco, movimento.numero)));
}

/// Gives the cost back that the reversed row replaced, unless another line of the movement gave the same.
void devolveCusto(Banco& banco, const MovInterna& movimento, const Linha& estornada)
{
    if (estornada["info"].texto() != deuCusto)
        return;
    const NovoCusto dado{estornada["codigo"].inteiro(), estornada["unitario"].valor()};
    // The reversed row must already be marked as such when this runs. Otherwise the query would
    // find that same row and the cost would not be given back.
    const QList<NovoCusto> demais = custosDados(banco, movimento.numero);
    if (std::ranges::find(demais, dado.codigo, &NovoCusto::codigo) == demais.end())
        est_DevolveCustos(banco, {dado}, movimento.filial);
}

/// The ledger row of a line and, when it has one, its counter-posting: the next of the same product.
QList<Linha> linhasDoItem(Banco& banco, int numero, qint64 chave)
{
    // The rows start at the requested key and are of one product, so the first has to be the line
    // itself. The second is its counter-posting only if info says so; if not, it belongs to
    // another line.
    const Resultado razao = razaoDe(
        banco, numero, {"r.chavepri >= $1 AND r.codigo = (SELECT codigo FROM razaloja WHERE chavepri = $1)", {chave}});
    // The first key differs when the line was reversed in the meantime, because razaoDe leaves
    // reversed rows out.
    if (razao.vazio() || razao[0]["chavepri"].inteiroLongo() != chave)
        AbortaComMsg("Registro não encontrado.");
    if (razao.tamanho() > 1 && ehContrapartida(razao[1]))
        return {razao[0], razao[1]};
    return {razao[0]};
}

} // namespace

void ConfereTipoMovInterna(Banco& banco, const TipoMovInterna& tipo)
{
    if (!tipo.transf)
        AbortaComMsg("Conteúdo inválido em \"flagTransf\".");
    if (!est_MovintCheckUserRestrict(banco, tipo.codigo, CodUsuarioLogado(), "INS"))
        AbortaComMsg("Inserção/Edição não permitido - Acesso restrito.");
    if (!tipo.entrada() && !tipo.saida())
        AbortaComMsg("Tipo de movimento não identificado (Entrada ou Saída).\nTipo:  '" + tipo.movto + "'");
}

QDateTime RemessaJaContada(Banco& banco, const MovInterna& recebimento)
{
    // Only a new receipt of a shipment, of a type that posts at once, can have been counted before
    // it was posted. The others get an empty time.
    if (recebimento.numero != 0 || recebimento.origem == 0 || recebimento.tipo.status == PosicaoMovInterna::aberta)
        return {};
    // Has to be read before the receipt is saved, because fechaOrigem overwrites the dtstatus of
    // the shipment.
    const QDateTime remessa =
        banco.escalar("SELECT dtstatus FROM movintc WHERE codigo = $1", {recebimento.origem}).dataHora();
    QList<ProdutoNoLugar> lugares;
    // Nothing is posted here. The rows are built only to learn which products and places the
    // receipt would touch.
    for (const Lancamento& lancamento : lancamentosDe(recebimento))
        lugares << ProdutoNoLugar{lancamento.linha.codigo, lancamento.linha.tipo};
    const UltimasContagens contados = est_ContadosDesde(banco, lugares, remessa);
    // Without a count since the shipment, the user is not asked.
    const bool vistas = !contados.isEmpty()
        && est_ContagensJaViram(banco, contados,
                                {.nome = "a remessa",
                                 .dia = remessa.date(),
                                 .pergunta = "As mercadorias desta nota já estavam nessas contagens?",
                                 .seAlgumas = "Se só algumas estavam",
                                 .chegadaIncerta = true});
    return vistas ? remessa : QDateTime();
}

QuantNaGrade JaVoltouComAVenda(Banco& banco, const MovInterna& movimento)
{
    const TipoMovInterna& tipo = movimento.tipo;
    // Leaves only entries that post at once and neither return a purchase nor transfer goods.
    if (!tipo.entrada() || tipo.devolveCompra() || tipo.transfere() || tipo.status == PosicaoMovInterna::aberta)
        return {};
    // Holds what this save would add to what is posted, per product, grid and colour. If a pending
    // entry posted 3 with a counter-posting of -1, it brought in 2; saved again with 5, it has 3
    // to enter.
    QuantNaGrade aEntrar;
    for (const ItemMovInterna& item : movimento.itens)
        aEntrar[item.naGrade()] += item.unidades();
    // What a pending one has brought in was not in stock.
    for (const Linha& linha : razaoDe(banco, movimento.numero))
        aEntrar[{linha["codigo"].inteiro(), linha["grade"].inteiro(), linha["cor"].inteiro()}] -=
            linha["quant"].valor();
    return JaVoltouComAVenda(banco, {movimento.referencias.vinculado, movimento.referencias.chaves}, aEntrar,
                             movimento.numero);
}

// Saves a new movement, with number 0, or an edited one, and answers its number. Unless its type
// stays open, it is posted too. Header, lines, costs and ledger share one transaction and stand
// only once confirma is reached.
int GravaMovInterna(Banco& banco, const MovInterna& movimento)
{
    // Most imports give their lines no stock points.
    for (const ItemMovInterna& item : movimento.itens)
        ConferePontosDaTransferencia(movimento.tipo, item.local, item.destino, item.nome);
    Transacao transacao(banco);
    const int numero = movimento.numero == 0 ? insereCabecalho(banco, movimento) : atualizaCabecalho(banco, movimento);
    ExigeCadastros(banco, {{Dados::tPessoa, {movimento.resp}}, {Dados::tEstoque, ProdutosDe(movimento.itens)}});
    // The locks come before exigeSaldos; without them another sale could take the goods between
    // the check and the posting.
    est_TravaProdutos(banco, produtosATravar(banco, movimento));
    if (movimento.tipo.status != PosicaoMovInterna::aberta)
        exigeSaldos(banco, movimento);
    const QList<NovoCusto> custos = movimento.tipo.alterarCusto ? atualizaCustos(banco, movimento) : QList<NovoCusto>();
    gravaLinhas(banco, numero, movimento.itens);
    if (movimento.ocorrido.isValid()) {
        // The form may have been open since before the count: only what is posted after it can leave it as it was.
        banco.enfileira("UPDATE movint_tmp SET data = $2 WHERE codigo = $1", {numero, Agora()});
        // Has to come before EncerraMovInt, so that its postings take this moment.
        est_OcorreuEm(banco, movimento.ocorrido);
    }
    if (movimento.tipo.status != PosicaoMovInterna::aberta)
        EncerraMovInt(banco, numero, movimento.jaVoltou);
    // The marks go on the new ledger rows, so the posting has to come first.
    marcaCustosDados(banco, numero, custos);
    AtualizaPedidoRecebido(banco, movimento);
    transacao.confirma();
    return numero;
}

// Posts the saved lines and moves the movement on to the position that its type asks for. It opens
// no transaction, so the caller needs one: the lock must last, and the undo must not stand without
// the new posting.
void EncerraMovInt(Banco& banco, int numero, const QuantNaGrade& jaVoltou)
{
    using namespace PosicaoMovInterna;
    const QString posicao = travaMovimento(banco, numero);
    if (posicao.isEmpty()) {
        AbortaComMsg("Não foi possível encerrar a movimentação interna nº " + QString::number(numero)
                     + ".\nRegistro não encontrado.");
    }
    if (posicao != aberta && posicao != emTransito && posicao != pendente) {
        AbortaComMsg("O encerramento de Movimentação Interna se dá apenas em posição \"Aberta\", \"Trânsito\" ou "
                     "\"Pendente\".\nNão será possível finalizar o movimento nº "
                     + ComZeros(4, numero) + ".");
    }
    // Kept in memory for mantemContagens, since the undo deletes these rows.
    QList<Linha> antes = posicao == pendente ? razaoComComponentes(banco, numero) : QList<Linha>();
    if (posicao == pendente)
        desfazLancamentos(banco, numero);
    // Loaded after the undo: once the ledger has no standing rows, the lines are those that
    // gravaLinhas saved.
    MovInterna movimento = CarregaMovInterna(banco, numero).value();
    // The movement is read anew here, so what had already come back is taken from the caller.
    movimento.jaVoltou = jaVoltou;
    if (movimento.tipo.status.isEmpty())
        AbortaComMsg("Favor informar a posição inicial no cadastro da Movimentação Interna.");
    // A movement gets into transit by being closed with that status, and its goods were posted
    // then. Posting them again would double them.
    if (posicao != emTransito)
        lanca(banco, lancamentosDe(movimento));
    // A received shipment's lines may have been counted before they were posted.
    if (!movimento.tipo.substItem)
        antes.removeIf([](const Linha& linha) { return linha["ocorrido"].nulo(); });
    // Compares the former rows with the new ones, so it has to follow lanca.
    if (!antes.isEmpty())
        mantemContagens(banco, numero, antes);

    // With an open status, the type's movements are saved first and closed later. Taking that
    // status over would leave the movement open with its goods posted.
    const QString nova = movimento.tipo.status == aberta ? finalizada : movimento.tipo.status;
    banco.enfileira("UPDATE movintc SET posicao = $2, coduser = $3, dtstatus = localtimestamp WHERE codigo = $1",
                    {numero, nova, CodUsuarioLogado()});
    // A pending movement can be posted again from its saved lines, so they stay. For the others
    // the ledger takes their place.
    if (nova != pendente)
        banco.enfileira("DELETE FROM movint_tmp WHERE codigo = $1", {numero});
}

bool PodeEstornarItens(Banco& banco, const MovInterna& movimento)
{
    // A cancelled movement is refused outright. An editable one needs nothing more; for the rest,
    // the user must have the estorno right for this type.
    return movimento.posicao != PosicaoMovInterna::cancelada
        && (movimento.editavel()
            || banco.linha("SELECT 1 FROM movintu WHERE codigo = $1 AND coduser = $2 AND estorno = '1'",
                           {movimento.tipo.codigo, CodUsuarioLogado()}));
}

QString AvisoDeEstorno(Banco& banco, const MovInterna& movimento)
{
    QStringList avisos;
    // Read again, as the shipment may have been received after the form loaded the movement.
    if (const auto atual = CarregaMovInterna(banco, movimento.numero); atual && atual->remessaRecebida()) {
        avisos << "A mercadoria já foi recebida pela Movimentação Interna nº " + QString::number(atual->origem)
                + ", que continuará valendo.";
    }
    avisos << fisco_AvisoDeNfeQueFica(banco, {movimento.numero, TipoDeAnexo::movimentoInterno});
    // An empty warning would leave a blank line in the message. When none remains, the answer is
    // an empty text.
    avisos.removeAll(QString());
    return avisos.join(u'\n');
}

QDateTime LancamentoJaCorrigido(Banco& banco, int numero, qint64 chave)
{
    // Works out when the reversal took effect. It answers the time of the posting if the user
    // confirms that a later count already reflected the correction, and an empty time if there was
    // no count or the answer is No.
    QList<Linha> razao = linhasDoItem(banco, numero, chave);
    razao += linhasDe(componentesDe(banco, numero, razao));
    QList<ProdutoNoLugar> lugares;
    // opostoDe is called without a movto, just for its choice between stock point and tipo.
    for (const Linha& linha : std::as_const(razao))
        lugares << ProdutoNoLugar{linha["codigo"].inteiro(), opostoDe(linha, {}).tipo};
    const QDateTime lancado = quandoOcorreu(razao.first());
    const UltimasContagens contados = est_ContadosDesde(banco, lugares, lancado, razao.first()["codfil"].inteiro());
    if (contados.isEmpty())
        return {};
    // What was lent is back now, after a count that did not see it: that is what Enter says.
    return PerguntaDefNao(
               "Houve balanço desde o lançamento, em " + FormataData(lancado.date()) + ":"
               + est_NomesComContagem(banco, contados)
               + (razao.first()["quant"].valor() < 0
                      ? "\n\nEsse balanço já contou a mercadoria?\nSe ela só voltou depois, responda Não."
                      : "\n\nEsse balanço já foi feito sem a mercadoria?\nSe ela só saiu depois, responda Não."))
        ? lancado
        : QDateTime();
}

// Reverses one line by posting the opposite of its row, of its counter-posting and of the kit
// components that left with it. The original rows stay in the ledger under another movto.
void EstornaItemMovInterna(Banco& banco, const MovInterna& movimento, qint64 chave, const QDateTime& ocorrido)
{
    const QString marca = "MI-" + QString::number(movimento.numero);
    EmTransacao(banco, [&] {
        est_OcorreuEm(banco, ocorrido);
        // Lock and version check precede the reading of the line, so a second reversal begun from
        // the same state waits and is then refused.
        travaMovimento(banco, movimento.numero);
        movimento.versao->confere(banco);
        movimento.versao->avanca(banco);
        const QList<Linha> razao = linhasDoItem(banco, movimento.numero, chave);
        est_TravaProdutos(banco, produtosDoRazao(banco, movimento.numero, razao));
        const Resultado componentes = componentesDe(banco, movimento.numero, razao);
        QList<Lancamento> estornos;
        for (const Linha& linha : razao) {
            estornos << Lancamento{.linha = opostoDe(linha, MovtoInterno::estorno),
                                   .ean = linha["eanemb"].texto(),
                                   .un = linha["unemb"].texto(),
                                   .fator = linha["fatorve"].valor()};
            estornos.last().linha.info = marca;
            // The mark links the row to its reversal, but overwrites info, where the cost mark
            // was. devolveCusto still sees the former value, because razao was read before.
            banco.enfileira("UPDATE razaloja SET movto = $2, info = $3 WHERE chavepri = $1",
                            {linha["chavepri"].inteiroLongo(), MovtoInterno::estornado, marca});
        }
        for (const Linha& linha : componentes)
            estornos << Lancamento{.linha = opostoDe(linha, MovtoDoEstorno(MovtoEstoque::componente))};
        lanca(banco, estornos);
        devolveCusto(banco, movimento, razao.first());
        // With nothing left in the ledger, the saved lines would be taken for the movement's.
        banco.enfileira("DELETE FROM movint_tmp WHERE codigo = $1 "
                        "AND NOT EXISTS (SELECT FROM razaloja WHERE processo = $2 AND movto = $3)",
                        {movimento.numero, QString::number(movimento.numero), MovtoInterno::lancado});
        AtualizaPedidoRecebido(banco, movimento);
    });
}

QList<ItemEstornado> listaItensEstornados(Banco& banco, int numero)
{
    const TipoMovInterna tipo = CarregaMovInterna(banco, numero).value().tipo;
    // What comes in when an entry is reversed is its counter-posting, beside the line itself.
    const bool soSaem = tipo.entrada() && !tipo.transfere();
    // Quantities are shown in packages: 24 units in packages of 12 appear as 2. Reversing an entry
    // of 5 with a counter-posting of -2 writes -5 and +2, and only the -5 is listed. For exits and
    // transfers both signs are listed.
    const Resultado estornos =
        banco.AbreSQL(R"(
        SELECT r.codigo, r.tipo, coalesce(r.unemb, e.un) AS un, r.data, concat_ws('.', r.coduser, u.nome) AS usuario,
               round(abs(r.quant) / fator_da_embalagem(r.fatorve), 4) AS quant,
               concat_ws(' ', e.nome, (SELECT nullif(max(obs), '') FROM estcod WHERE ean = m.eanemb),
                         CASE WHEN $3 AND r.grade > 0 THEN format('[%s/%s]', g.nome, c.nome) END) AS nome
        FROM razaloja r
        LEFT JOIN estoque e ON e.codigo = r.codigo LEFT JOIN grade g ON g.codigo = r.grade
        LEFT JOIN cor c ON c.codigo = r.cor LEFT JOIN usuario u ON u.codigo = r.coduser
        LEFT JOIN razaloja_emb m ON m.razaloja = r.chavepri
        WHERE r.processo = $1 AND r.movto = $2 AND (r.quant < 0 OR NOT $4) ORDER BY e.busca, r.chavepri)",
                      {QString::number(numero), MovtoInterno::estorno, tConfig::EstGradeCor(), soSaem});
    QList<ItemEstornado> itens;
    for (const Linha& linha : estornos) {
        itens << ItemEstornado{.codigo = linha["codigo"].inteiro(),
                               .nome = linha["nome"].texto(),
                               .tipo = linha["tipo"].texto() == Estoque::deposito ? "Depósito" : "Loja",
                               .un = linha["un"].texto(),
                               .quant = linha["quant"].valor(),
                               .usuario = linha["usuario"].texto(),
                               .data = linha["data"].dataHora()};
    }
    return itens;
}
