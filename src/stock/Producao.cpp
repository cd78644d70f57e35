/*
 * Works out the raw materials that a production needs, launches it in stock and takes it back, in
 * part or whole. `est_CalculaMateriaPrima` reads composition and balances into a `tEst_AProduzir`,
 * and `est_LancaProducao` turns a list of these into movements, materials out and product in. The
 * way back starts from the net movements recorded under the production's number and launches their
 * opposites, so it doesn't depend on the composition as it is by then.
 */
#include "stock/Producao.h"

#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/Operador.h"
#include "core/fiscal/TipoDeItem.h"
#include "platform/Formatos.h"
#include "stock/Lancamento.h"

namespace {

Resultado composicaoDe(Banco& banco, const ItemAProduzir& item)
{
    // The recipe's materials come first, then the packaging's own product. A recipe quantity of
    // 0,250 in a packaging with a `fatorprod` of 6 becomes 1,500; without a factor it stays.
    // `greatest` ignores nulls, so a material with no stock row, like one with a negative balance,
    // counts as 0.
    return banco.AbreSQL(
        "SELECT c.codmat, c.quant, mat.nome, mat.un, mat.tipo, greatest(q.qtl, 0) AS qtl, greatest(q.qtd, 0) AS qtd "
        "FROM (SELECT 1 AS ordem, codmat, "
        "        round(quant * fator_da_embalagem((SELECT fatorprod FROM embalagem WHERE codigo = $2)), 3) AS quant "
        "      FROM prodcad WHERE codigo = $1 "
        "      UNION ALL "
        "      SELECT 2, codprod, quant FROM embalagem WHERE codigo = $2 AND codprod IN (SELECT codigo FROM estoque)) c "
        "LEFT JOIN estoque mat ON mat.codigo = c.codmat, "
        "LATERAL (SELECT sum(qtl) AS qtl, sum(qtd) AS qtd FROM estqt WHERE codprod = c.codmat AND codfil = $3) q "
        "ORDER BY c.ordem, c.codmat",
        {item.codigo, item.embalagem, CodFilialAtual()});
}

/// The deposit gives all when it can, else the store when it can, else the deposit gives what it has.
Currency parteDoDeposito(const tEst_MateriaPrima& materia)
{
    if (tConfig::EstQuantLoc())
        return 0;
    // For a need of 10: with 12 in the deposit it gives 10; with 4 there and 10 in the store, 0;
    // with 4 there and 3 in the store, 4. `lancamentosDo` then takes the other 6 from the store,
    // even beyond its balance.
    if (materia.qtd >= materia.quantNec)
        return materia.quantNec;
    return materia.qtl >= materia.quantNec ? 0 : materia.qtd;
}

/// The item with its raw materials' balances less what the items before it took.
tEst_AProduzir depoisDe(const QList<LancamentoEstoque>& anteriores, tEst_AProduzir item)
{
    for (tEst_MateriaPrima& materia : item.materias) {
        for (const LancamentoEstoque& linha : anteriores) {
            // Only what went out counts, so what an earlier item produces isn't offered to a later
            // one. With 10 in the deposit and 6 already taken from it, the next item sees 4; the
            // balance stops at 0.
            if (linha.codigo == materia.codMat && linha.quant < 0) {
                Currency& saldo = linha.tipo == Estoque::deposito ? materia.qtd : materia.qtl;
                saldo = std::max(saldo + linha.quant, Currency());
            }
        }
    }
    return item;
}

QList<LancamentoEstoque> lancamentosDo(const tEst_AProduzir& item, int numero, const QString& tipo,
                                       const QDateTime& momento)
{
    QList<LancamentoEstoque> lancamentos;
    // Without a production number the document is the item's code. `info` holds that code in
    // either case, and `est_RetiraDaProducao` finds an item's movements by it.
    const auto lanca = [&](int produto, Currency quant, const QString& lugar) {
        lancamentos << LancamentoEstoque{.codigo = produto,
                                         .movto = MovtoEstoque::producao,
                                         .docto = QString::number(numero != 0 ? numero : item.codigo),
                                         .data = momento,
                                         .quant = quant,
                                         .tipo = lugar,
                                         .info = QString::number(item.codigo),
                                         .jaOcorreu = item.jaOcorreu};
    };
    for (const tEst_MateriaPrima& materia : item.materias) {
        const Currency doDeposito = parteDoDeposito(materia);
        if (doDeposito > 0)
            lanca(materia.codMat, -doDeposito, Estoque::deposito);
        if (materia.quantNec > doDeposito)
            lanca(materia.codMat, doDeposito - materia.quantNec, Estoque::loja);
    }
    // The product goes in last, so that `last()` gives the grade and colour to it and not to a
    // material.
    lanca(item.codigo, item.quant, tipo);
    lancamentos.last().grade = item.grade;
    lancamentos.last().cor = item.cor;
    return lancamentos;
}

/// Less what was taken back out of it.
Resultado movimentosDaProducao(Banco& banco, int numero)
{
    // An entry of 10 and a return of 4 from the same place come out as one row of 6. What was
    // wholly returned drops out, so it can't be returned twice.
    return banco.AbreSQL("SELECT r.codigo, sum(r.quant) AS quant, r.tipo, r.info, r.codfil, r.grade, r.cor, d.locdep "
                         "FROM razaloja r LEFT JOIN razalocdep d USING (chavepri) "
                         "WHERE r.movto IN ('PS', 'PS-') AND r.processo = $1 "
                         "GROUP BY r.codigo, r.tipo, r.info, r.codfil, r.grade, r.cor, d.locdep "
                         "HAVING sum(r.quant) <> 0 ORDER BY min(r.chavepri)",
                         {numero});
}

/// Puts that much of a production's movement back where it came from.
void estorna(Banco& banco, int numero, const Linha& movimento, Currency quant)
{
    // With stock kept by location, a deposit movement goes back to the location recorded for it,
    // whose number then stands in for the type. `quant` carries the movement's own sign: negated,
    // a material comes back in and a product goes out.
    const bool noLocal = tConfig::EstQuantLoc() && movimento["tipo"].texto() == Estoque::deposito;
    est_LancaEstoque(banco,
                     {.codigo = movimento["codigo"].inteiro(),
                      .movto = MovtoDoEstorno(MovtoEstoque::producao),
                      .docto = QString::number(numero),
                      .quant = -quant,
                      .grade = movimento["grade"].inteiro(),
                      .cor = movimento["cor"].inteiro(),
                      .tipo = noLocal ? QString::number(movimento["locdep"].inteiro()) : movimento["tipo"].texto(),
                      .info = movimento["info"].texto(),
                      .filial = movimento["codfil"].inteiro()});
}

} // namespace

QSet<int> est_ComComposicao(Banco& banco, const QList<int>& produtos)
{
    QSet<int> compostos;
    for (const Linha& produto : banco.AbreSQL("SELECT DISTINCT codigo FROM prodcad WHERE codigo = ANY($1)", {produtos}))
        compostos << produto[0].inteiro();
    return compostos;
}

tEst_AProduzir est_CalculaMateriaPrima(Banco& banco, const ItemAProduzir& item)
{
    if (item.quant <= 0) {
        AbortaComMsg(QString("Quantidade para produção do item %1 não informada ou inválida: %2")
                         .arg(item.codigo)
                         .arg(CurrToStr(item.quant)));
    }
    const auto produto = banco.linha(
        "SELECT e.nome, e.un, r.rendprod FROM estoque e LEFT JOIN estout r USING (codigo) WHERE codigo = $1",
        {item.codigo});
    const Resultado composicao = composicaoDe(banco, item);
    if (!produto || composicao.vazio())
        AbortaComMsg("Item informado não contém base de produção cadastrada.");

    // A missing or zero yield counts as 1, because it divides the quantities below.
    const Currency rendimento = (*produto)["rendprod"].valor();
    tEst_AProduzir aProduzir{.codigo = item.codigo,
                             .descProd = (*produto)["nome"].texto().trimmed(),
                             .unProd = (*produto)["un"].texto().trimmed(),
                             .quant = item.quant,
                             .grade = item.grade,
                             .cor = item.cor,
                             .rendimento = rendimento > 0 ? rendimento : 1};
    for (const Linha& materia : composicao) {
        const Currency porReceita = materia["quant"].valor();
        // A material of this type keeps the recipe's quantity, however much is produced. Others
        // scale: 0,500 in a recipe that yields 10 becomes 2,000 for 40.
        const bool quantFixa = materia["tipo"].texto() == TipoDeItem::embalagem;
        aProduzir.materias << tEst_MateriaPrima{
            .codMat = materia["codmat"].inteiro(),
            .descMat = materia["nome"].texto().trimmed(),
            .unMat = materia["un"].texto().trimmed(),
            .quantNec = quantFixa ? porReceita : Currency(porReceita * item.quant / aProduzir.rendimento),
            .qtl = materia["qtl"].valor(),
            .qtd = materia["qtd"].valor()};
    }
    return aProduzir;
}

int est_ProximoCodProducao(Banco& banco)
{
    return PegaProximoNumero(banco, "PRODUCAO");
}

void est_GravaProducao(Banco& banco, const CabecalhoProducao& producao)
{
    // Records the production without moving stock, which `est_LancaProducao` does. `posicao`
    // starts as "F", and `est_EstornaProducao` changes it to "C".
    banco.insere("producao",
                 {{"codigo", producao.codigo},
                  {"data", producao.data},
                  {"posicao", "F"},
                  {"resp", producao.resp},
                  {"obs", producao.obs},
                  {"coduser", CodUsuarioLogado()},
                  {"codfil", CodFilialAtual()}});
}

bool est_LancaProducao(Banco& banco, const ListaAProduzir& lista, int numero, const QString& tipo)
{
    const StatusEmCurso status("Aguarde...");
    ListaAProduzir itens = lista;
    itens.removeIf([](const tEst_AProduzir& item) { return item.removido; });
    QList<int> produtos;
    for (const tEst_AProduzir& item : itens)
        produtos << item.codigo;
    est_TravaProdutos(banco, produtos);

    const QDateTime momento = Agora();
    QList<LancamentoEstoque> lancamentos;
    // Nothing is launched until the batch below, so the balances in the items don't show what the
    // list itself consumes. `depoisDe` takes that off, using the movements gathered so far.
    for (const tEst_AProduzir& item : itens)
        lancamentos << lancamentosDo(depoisDe(lancamentos, item), numero, tipo, momento);
    est_LancaEstoqueEmLote(banco, lancamentos);
    // False when the list was empty or all its items were marked as removed.
    return !itens.isEmpty();
}

void est_RetiraDaProducao(Banco& banco, int numero, const ItemAProduzir& item, const QString& tipo)
{
    // Each movement names the product that it was for.
    QList<Linha> entradas, materias;
    Currency produzido;
    for (const Linha& movimento : movimentosDaProducao(banco, numero)) {
        if (movimento["info"].texto().trimmed() != QString::number(item.codigo))
            continue;
        const bool entrada = movimento["codigo"].inteiro() == item.codigo;
        (entrada ? entradas : materias) << movimento;
        produzido += entrada ? movimento["quant"].valor() : Currency();
    }
    // Takes back no more than what is left of the item. Stopping at 0 also keeps `produzido` from
    // being a zero divisor below.
    const Currency retirado = std::min(item.quant, produzido);
    if (retirado <= 0)
        return;
    // Entries of the same place, grade and colour are used first, and the others only for what
    // these don't cover. Within each group the order of launching is kept.
    std::ranges::stable_partition(entradas, [&](const Linha& entrada) {
        return entrada["tipo"].texto() == tipo && entrada["grade"].inteiro() == item.grade
            && entrada["cor"].inteiro() == item.cor;
    });
    Currency resta = retirado;
    for (const Linha& entrada : std::as_const(entradas)) {
        if (const Currency parte = std::min(resta, entrada["quant"].valor()); parte > 0) {
            estorna(banco, numero, entrada, parte);
            resta -= parte;
        }
    }
    // Materials return in proportion to what is left: with 10 produced from 5,000, taking back 4
    // returns 2,000. Then 6 and 3,000 remain, the same ratio for the next time, and taking back
    // all the rest returns all the material.
    for (const Linha& materia : std::as_const(materias))
        estorna(banco, numero, materia, materia["quant"].valor() * retirado / produzido);
}

QList<int> est_ProdutosDaProducao(Banco& banco, int numero)
{
    // Includes the raw materials, and repeats a product that has movements in more than one place,
    // grade or colour.
    QList<int> produtos;
    for (const Linha& movimento : movimentosDaProducao(banco, numero))
        produtos << movimento["codigo"].inteiro();
    return produtos;
}

bool est_EstornaProducao(Banco& banco, int numero)
{
    Transacao transacao(banco);
    est_TravaProdutos(banco, est_ProdutosDaProducao(banco, numero));
    // The row lock makes a second call for the same production wait for the first; it then finds
    // "C" and answers true, launching nothing.
    if (banco.escalar("SELECT posicao FROM producao WHERE codigo = $1 FOR UPDATE", {numero}).texto() == "C")
        return true;

    // The movements are read again now that the products are locked, since the first reading only
    // served to know which ones to lock.
    for (const Linha& movimento : movimentosDaProducao(banco, numero))
        estorna(banco, numero, movimento, movimento["quant"].valor());
    banco.ExecutaSQL("UPDATE producao SET posicao = 'C', dtstatus = localtimestamp, coduser = $2 WHERE codigo = $1",
                     {numero, CodUsuarioLogado()});
    transacao.confirma();
    return false;
}
