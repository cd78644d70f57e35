/*
 * Reads and saves the promotions of a product, its own at the stores and the one it may have in a
 * price table, and words the warnings about them. Loading gives a snapshot, and saving takes that
 * snapshot back beside the edited values, so that their differences decide what is written. A
 * product's own promotion lives twice, in the registry's columns and as rows of `ipromoc`, and
 * both are changed in one transaction with the product locked. Periods are judged against the
 * present moment at loading and again at saving, so a promotion may begin or end in between.
 */
#include "products/precos/Promocoes.h"

#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/EmTransacao.h"
#include "core/Operador.h"
#include "platform/Formatos.h"
#include "products/precos/PrecificacaoDoItem.h"
#include "stock/Arquivamento.h"
#include "stock/Estoque.h"
#include "stock/Lancamento.h"
#include "stock/PrecoDeVenda.h"
#include "stock/PrecoDoCodBarras.h"
#include "stock/Precos.h"

namespace {

// Flags with the last period that was saved for a product's own promotion, whichever the product.
// GravaPromocaoDoItem writes them and CarregaPromocaoDoItem offers them as the period for the next
// one.
const QString ultimoInicio = "PROMOCDT1", ultimoFim = "PROMOCDT2";

// Splits the remembered text at its first space into date and time. When the flag holds no valid
// date, the result is today at `semLembranca`, so the caller gets a valid moment either way.
QDateTime momentoLembrado(Banco& banco, const QString& flag, const QTime& semLembranca)
{
    // Trimmed first, as a leading space would leave the first section empty and the date would be
    // lost.
    const QString texto = AcessaFlagDB(banco, flag).trimmed();
    const QDate data = LeData(texto.section(u' ', 0, 0));
    return data.isValid() ? QDateTime(data, QTime::fromString(texto.section(u' ', 1), Qt::ISODate))
                          : QDateTime(Hoje(), semLembranca);
}

/// A new promotion that is already over would never apply. The one that was read, `antes`, may stay, and a running one
/// may be given an end that has passed, which ends it.
void conferePeriodo(const Promocao& promocao, const Promocao& antes)
{
    // Equal moments pass here.
    if (promocao.inicio > promocao.fim)
        AbortaComMsg("Data/Hora inicial não pode ser maior que final.");
    // The screens show no seconds.
    const bool aMesma =
        promocao.preco == antes.preco && (antes.emCurso() || std::abs(antes.fim.secsTo(promocao.fim)) < 60);
    // A price of 0 is let through with a past end, since it means no promotion. With `antes` empty
    // its price is 0, so a priced promotion can't match it. Example: an end read as 20:00:45 comes
    // back from the screen as 20:00:00, which is 45 seconds away and still the same promotion; one
    // of 19:58 is a new end, accepted after the fact only if `antes` is running.
    if (promocao.preco > 0 && promocao.fim <= Agora() && !aMesma) {
        AbortaComMsg("Esta promoção nunca valeria: terminou em " + FormataDataHora(promocao.fim)
                     + ".\nInforme uma Data/Hora Final que ainda não passou.");
    }
}

Promocao promocaoDe(const tEstoque& produto)
{
    return {produto.promocV, produto.promocDt1, produto.promocDt2};
}

/// Those that may have a price of their own.
QList<CodigoDoProduto> codigosDeVenda(Banco& banco, int produto)
{
    // With no codes, basesDe leaves `maisBarato` as it is built and the product counts as having
    // no packages.
    if (!tConfig::EstEmbalagemPorItem())
        return {};
    QList<CodigoDoProduto> codigos = CodigosDoProduto(banco, produto);
    // A code has to be inactive in both ways to be dropped; with one of the two flags it still
    // counts.
    codigos.removeIf([](const CodigoDoProduto& codigo) {
        return codigo.doFornecedor() || (codigo.inativo && codigo.inativoNoCaixa);
    });
    // Done once here, so that the warning about a package's cost and the test for packages use the
    // same factor.
    for (CodigoDoProduto& codigo : codigos)
        codigo.fator = FatorDaEmbalagem(codigo.fator);
    return codigos;
}

BasesDaPromocao basesDe(Banco& banco, const tEstoque& produto, const QList<CodigoDoProduto>& codigos)
{
    // `maisBarato` starts as the plain unit and gives way to a code only for a strictly lower
    // `difVenda`, so among equals the first one stays.
    BasesDaPromocao bases{.venda = produto.venda,
                          .custo = produto.custo,
                          .maisBarato = {},
                          .faixas = FaixasDePreco(banco, produto.codigo)};
    for (const CodigoDoProduto& codigo : codigos) {
        if (codigo.difVenda < bases.maisBarato.difVenda)
            bases.maisBarato = codigo;
    }
    return bases;
}

/// With only its end put right, last night's promotion would run from this morning on. A weekend's is for the next one.
void passaAProxima(Promocao& promocao)
{
    // The end must be valid: adding days to an invalid one leaves it invalid, and the loop would
    // not finish.
    constexpr qint64 dia = 24 * 60 * 60;
    const qint64 duracao = promocao.inicio.secsTo(promocao.fim);
    // Longer than a day and shorter than a week moves by whole weeks, which keeps the days of the
    // week. Friday 18:00 to Sunday 22:00 is 52 hours, so it moves by 7 days; two hours of one
    // evening move by 1.
    const qint64 passo = duracao > dia && duracao < 7 * dia ? 7 : 1;
    // The first pass jumps by the whole steps that fit between the start and today, and later
    // passes add one step until the end is ahead. With Friday 1 to Sunday 3 and today Wednesday
    // 13, 12 days give 12 / 7 * 7 = 7, so the 8th to the 10th; that is over too, and one more step
    // gives the 15th to the 17th. The first jump may be 0.
    for (qint64 dias = promocao.inicio.daysTo(Agora()) / passo * passo; promocao.fim <= Agora(); dias = passo) {
        promocao.inicio = promocao.inicio.addDays(dias);
        promocao.fim = promocao.fim.addDays(dias);
    }
}

/// The product's promotions that aren't over: the registry's, which is the last that was typed, and then the running
/// ones that only `ipromoc` has, the newest first.
QList<Promocao> promocoesAbertas(Banco& banco, int produto, const Promocao& doCadastro)
{
    QList<Promocao> abertas;
    if (doCadastro.preco > 0 && doCadastro.fim > Agora())
        abertas << doCadastro;
    // GravaPromocaoDoItem inserts a row per store, so the grouping turns them back into one
    // promotion. Rows with a `cod_atpreco` belong to a price table and stay out.
    for (const Linha& linha :
         banco.AbreSQL("SELECT promocv, data1, data2 FROM ipromoc WHERE codprod = $1 AND codfil <> 0 "
                       "AND coalesce(cod_atpreco, 0) = 0 AND promocao_em_curso(promocv, data1, data2, $2) IS NOT NULL "
                       "GROUP BY promocv, data1, data2 ORDER BY max(dtlancto) DESC NULLS LAST, promocv",
                       {produto, Agora()})) {
        const Promocao promocao{linha["promocv"].valor(), linha["data1"].dataHora(), linha["data2"].dataHora()};
        // Compared by days alone: a row with the registry's days is taken for the registry's own
        // promotion, which must not be listed twice.
        if (!promocao.mesmosDias(doCadastro))
            abertas << promocao;
    }
    return abertas;
}

Promocao emCursoDe(const QList<Promocao>& abertas)
{
    // The registry's promotion may not have begun, in which case a later item of the list is the
    // running one. With none running, the result is an empty promotion with a price of 0.
    const auto emCurso = std::ranges::find_if(abertas, &Promocao::emCurso);
    return emCurso != abertas.end() ? *emCurso : Promocao();
}

/// Whether a new promotion ends the running one: not before it begins, as the other days are still the running one's.
/// But later days within its own, at its price, would change nothing: if it was `ultima`, which the operator saw, they
/// are its days put right.
bool encerraEmCurso(const Promocao& nova, const Promocao& emCurso, const Promocao& ultima)
{
    // Say 9.90 runs from the 1st to the 10th and today is the 3rd. A new 9.90 from the 5th to the
    // 8th ends it now, if it was the last one typed; 8.90 for the same days leaves it running
    // until its own end.
    return nova.inicio <= Agora() || (emCurso == ultima && nova.preco == emCurso.preco && nova.fim <= emCurso.fim);
}

/// At every store. Of one that had begun, the row stays and says until when: the shelf's labels still show its price.
void encerraPromocao(Banco& banco, int produto, const Promocao& promocao)
{
    // The rows are found by their exact days, not by price, and a price table's promotions are
    // left out.
    const Sql daPromocao("codprod = $1 AND coalesce(cod_atpreco, 0) = 0 AND data1 = $2 AND data2 = $3",
                         {produto, promocao.inicio, promocao.fim});
    // Before its beginning no label shows it, so the rows go. A running one gets an end one second
    // in the past, so at 15:00:00 it ended at 14:59:59 and no longer counts as running. One
    // already over is not touched, nor is the empty promotion, whose invalid times compare as
    // earlier than now.
    if (promocao.inicio >= Agora())
        banco.ExecutaSQL("DELETE FROM ipromoc WHERE" + daPromocao);
    else if (promocao.fim >= Agora())
        banco.atualiza("ipromoc", {{"data2", Agora().addSecs(-1)}}, daPromocao);
}

/// A table's change, in the product's log beside its own price's.
void anotaNaTabela(Banco& banco, int produto, int tabela, const QString& campo, const QString& anterior,
                   const QString& novo)
{
    // The product is the key and the table's number goes into the field's name, as in "Tabela 3:
    // preço".
    est_GravaLogCad(banco,
                    {.pk = produto,
                     .tabela = "ESTOQUE",
                     .campo = QString("Tabela %1: %2").arg(tabela).arg(campo),
                     .valorAnterior = anterior,
                     .valorNovo = novo});
}

/// Blank for a table's price that is left to the table.
QString textoDoProprio(Currency preco)
{
    return preco > 0 ? CurrToStr2(preco) : QString();
}

// Blank without a promotion, so that the log shows one being created or removed as a change from
// or to nothing.
QString textoDaPromocao(const Promocao& promocao)
{
    return promocao.preco > 0 ? CurrToStr2(promocao.preco) + ", de " + FormataDataHora(promocao.inicio) + " a "
            + FormataDataHora(promocao.fim)
                              : QString();
}

} // namespace

bool Promocao::emCurso() const
{
    return PromocaoEmCurso(preco, inicio, fim);
}

// Leaves the price out, unlike the comparison with ==.
bool Promocao::mesmosDias(const Promocao& outra) const
{
    return inicio == outra.inicio && fim == outra.fim;
}

QString AlertaDaPromocao(Currency preco, const BasesDaPromocao& bases)
{
    QStringList alertas;
    // A product without a sale price has nothing to compare with. An equal price warns too, since
    // it lowers nothing.
    if (bases.venda > 0 && preco >= bases.venda) {
        alertas << "A promoção, R$ " + CurrToStr2(preco) + ", não está abaixo do preço de venda, R$ "
                + CurrToStr2(bases.venda) + ".";
    }
    // The names are bound by position, so they depend on the order of the fields in
    // BasesDaPromocao; `codigo` is its `maisBarato`. Swapping two Currency fields there would
    // compile and compare the wrong figures.
    const auto& [venda, custo, codigo, faixas] = bases;
    for (const FaixaDePreco& faixa : FaixasAplicadas(faixas, venda)) {
        // The first cheaper price by quantity is enough for the warning.
        if (faixa.valor < preco) {
            alertas << "A partir de " + CurrToStr(faixa.quant) + ", custa R$ " + CurrToStr2(faixa.valor)
                    + " sem a promoção.";
            break;
        }
    }
    // The unit is held against its own cost and the package against the cost of the units in it:
    // at 1.255 each, 12 of them cost 15.06.
    const QString daUnidade = VendaAbaixoDoCusto(preco, custo);
    const QString daEmbalagem = VendaAbaixoDoCusto(PrecoDaEmbalagem(preco, codigo.difVenda, codigo.fator),
                                                   RoundToCurr(2, custo * codigo.fator));
    // The package is mentioned only when the unit by itself gives no warning.
    if (!daUnidade.isEmpty())
        alertas << daUnidade;
    else if (!daEmbalagem.isEmpty())
        alertas << "Embalagem de " + CurrToStr(codigo.fator) + ": " + daEmbalagem;
    return alertas.join(u'\n');
}

QString AlertaDoQueTermina(const Promocao& nova, const PromocaoDoItem& lida)
{
    const Promocao& aberta = lida.promocao;
    const Promocao& emCurso = lida.emCurso;
    QStringList alertas;
    // Warns when the new price begins now and ends first. If 9.90 runs until the 30th and 8.90 is
    // given from today until the 20th, neither holds after the 20th. A new one that lasts as long
    // or longer leaves no such gap.
    if (emCurso.preco > 0 && nova.preco != emCurso.preco && nova.inicio <= Agora() && nova.fim < emCurso.fim) {
        alertas << "A promoção em curso, de R$ " + CurrToStr2(emCurso.preco)
                + ", acaba agora, e não volta depois desta.";
    }
    // Same price and periods that touch: moving the 10th to the 12th to the 11th to the 14th is
    // taken as the same promotion with its days corrected, and gives no warning.
    const bool diasCorrigidos = nova.preco == aberta.preco && nova.inicio <= aberta.fim && aberta.inicio <= nova.fim;
    if (aberta.preco > 0 && aberta.inicio > Agora() && !nova.mesmosDias(aberta) && !diasCorrigidos) {
        alertas << "Esta promoção substitui a de R$ " + CurrToStr2(aberta.preco) + ", que começaria em "
                + FormataDataHora(aberta.inicio) + ".";
    }
    return alertas.join(u'\n');
}

QString DiasDaPromocao(const Promocao& promocao)
{
    const auto dia = [](const QDateTime& momento) {
        // Qt counts Monday as 1 and Sunday as 7, while here Sunday has to be 1 and Saturday 7:
        // Friday, 5, becomes 6, and Sunday, 7, becomes 1.
        return RetornarSemana(momento.date().dayOfWeek() % 7 + 1).toLower() + momento.toString(", dd/MM hh:mm");
    };
    return "De " + dia(promocao.inicio) + ", a " + dia(promocao.fim) + ".";
}

PromocaoDoItem CarregaPromocaoDoItem(Banco& banco, int produto)
{
    const tEstoque cadastro = CarregaEstoque(banco, produto);
    const QList<CodigoDoProduto> codigos = codigosDeVenda(banco, produto);
    const QList<Promocao> abertas = promocoesAbertas(banco, produto, promocaoDe(cadastro));
    // `promocao` takes the first open promotion or, without one, the registry's even if it is
    // over, because its hours and length may still serve for the next period.
    PromocaoDoItem item{
        .nome = cadastro.nome,
        .promocao = abertas.value(0, promocaoDe(cadastro)),
        .emCurso = emCursoDe(abertas),
        .sincroniza = cadastro.promocSinc,
        .embalagens = std::ranges::any_of(codigos, [](const CodigoDoProduto& codigo) { return codigo.fator != 1; }),
        .bases = basesDe(banco, cadastro, codigos)};
    // It has no price, only a period: the remembered one or, without any, the whole of today.
    const Promocao ultima{0, momentoLembrado(banco, ultimoInicio, {0, 0}), momentoLembrado(banco, ultimoFim, {23, 59})};
    Promocao& promocao = item.promocao;
    // The product's own period gives way when there is no price or no valid end, or when it is
    // over and the remembered one isn't. After this the end is valid, which passaAProxima needs.
    if (promocao.preco <= 0 || !promocao.fim.isValid() || (promocao.fim <= Agora() && ultima.fim > Agora()))
        promocao = ultima;
    // Reached with either period, as the remembered one may be over too. The price goes to 0 so
    // that an ended promotion isn't offered as if it were still open; only its period moves
    // forward.
    if (promocao.fim <= Agora()) {
        promocao.preco = 0;
        passaAProxima(promocao);
    }
    return item;
}

void GravaPromocaoDoItem(Banco& banco, int produto, const PromocaoDoItem& lida, const PromocaoDoItem& item)
{
    const Promocao& promocao = item.promocao;
    // Beside an ended promotion only the synchronism may change.
    const bool podeFicar = lida.promocao.emCurso() || item.sincroniza != lida.sincroniza;
    // Whether the promotion read is running is asked now, at saving: one that ended while it was
    // on the screen no longer excuses its past end, unless the synchronism changed too.
    conferePeriodo(promocao, podeFicar ? lida.promocao : Promocao());
    EmTransacao(banco, [&] {
        // Locked before the open promotions are read again below, since what is ended and what is
        // written depends on them.
        est_TravaProdutos(banco, {produto});
        if (item.sincroniza != lida.sincroniza)
            est_AtualizaCampos(banco, {produto}, {{"promocsinc", item.sincroniza}});
        // Returns from the lambda alone, after the synchronism was written. An untouched promotion
        // must not be written back, as somebody else may have changed it meanwhile.
        if (promocao == lida.promocao)
            return;
        const QList<Promocao> abertas = promocoesAbertas(banco, produto, promocaoDe(CarregaEstoque(banco, produto)));
        const Promocao ultima = abertas.value(0), emCurso = emCursoDe(abertas);
        const bool nova = promocao.preco > 0;
        // With a price of 0 the last one typed ends, running or not. With a new price it is ended
        // here only if it hasn't begun; a running one is left to the next test.
        if (!nova || !ultima.emCurso())
            encerraPromocao(banco, produto, ultima);
        if (nova && encerraEmCurso(promocao, emCurso, ultima))
            encerraPromocao(banco, produto, emCurso);
        // When a later promotion is ended beside a running one, the running one returns to the
        // registry: with 8.90 for next week removed, the 9.90 that holds today is read again. With
        // no other open, the columns keep the price of 0 and its days.
        const Promocao noCadastro = nova ? promocao : abertas.value(1, promocao);
        est_AtualizaCampos(
            banco, {produto},
            {{"promocv", noCadastro.preco}, {"promocdt1", noCadastro.inicio}, {"promocdt2", noCadastro.fim}});
        if (nova) {
            // A row for each store, all with the same days, by which they are later found again.
            banco.ExecutaSQL("INSERT INTO ipromoc (codprod, codfil, promocv, data1, data2, coduser) "
                             "SELECT $1, codigo, $2, $3, $4, $5 FROM filiais",
                             {produto, promocao.preco, promocao.inicio, promocao.fim, CodUsuarioLogado()});
        }
        // An end that had passed only ended this promotion, and days that a running one keeps are no period for the
        // next.
        if (promocao.fim > Agora() && !(lida.promocao.emCurso() && promocao.mesmosDias(lida.promocao))) {
            // Stored as text with a space between date and time, where momentoLembrado splits it.
            AcessaFlagDB(banco, ultimoInicio, FormataDataHora(promocao.inicio));
            AcessaFlagDB(banco, ultimoFim, FormataDataHora(promocao.fim));
        }
    });
}

PrecosPorTabela CarregaPrecosPorTabela(Banco& banco, int produto)
{
    const tEstoque cadastro = CarregaEstoque(banco, produto);
    PrecosPorTabela precos{.nome = cadastro.nome,
                           .base = PrecoDoProduto(banco, produto),
                           .bases = basesDe(banco, cadastro, codigosDeVenda(banco, produto)),
                           .tabelas = {}};
    // The left join lists each table, also those where the product has no row of its own yet.
    for (const Linha& linha : banco.AbreSQL(
             "SELECT p.codigo, p.nome, p.descacresi, t.venda, t.promocv, t.promocdt1, t.promocdt2 FROM at_planove p "
             "LEFT JOIN at_preco t ON t.planove = p.codigo AND t.codprod = $1 ORDER BY p.codigo",
             {produto})) {
        const Currency fator = linha["descacresi"].valor();
        Promocao promocao{linha["promocv"].valor(), linha["promocdt1"].dataHora(), linha["promocdt2"].dataHora()};
        // Shown, one that is over would be taken for the next, and saving it again would change nothing.
        if (promocao.fim <= Agora())
            promocao = {};
        // The table's percentage counts only for a product with `descPlano`; for the others the
        // rate is 0.
        precos.tabelas << PrecoNaTabela{
            .tabela = linha["codigo"].inteiro(),
            .nome = linha["nome"].texto().trimmed(),
            .fator = fator,
            .tabelado = PrecoEmVigor({.taxa = cadastro.descPlano ? TaxaDaTabela(fator) : 0, .padrao = cadastro.venda}),
            .proprio = linha["venda"].valor(),
            .promocao = promocao};
    }
    return precos;
}

void GravaPrecoNaTabela(Banco& banco, int produto, const PrecoNaTabela& lido, const PrecoNaTabela& preco)
{
    // Clearing both is allowed when there was a promotion to end. Clearing just the product's own
    // price, with no promotion before or after, is refused here; TornaPrecoAutomatico does that.
    if (preco.proprio <= 0 && preco.promocao.preco <= 0 && lido.promocao.preco <= 0)
        AbortaComMsg("Preço de venda ou promoção deve ser maior que 0(zero).");
    // Without a price the days are dropped too, so that dates left on the screen don't count as a
    // change against the empty promotion that was read.
    const Promocao promocao = preco.promocao.preco > 0 ? preco.promocao : Promocao();
    conferePeriodo(promocao, lido.promocao);
    // A table has room for one promotion of a product.
    if (lido.promocao.emCurso() && promocao.preco > 0 && promocao.inicio > Agora()
        && !PerguntaDefNao("A promoção em curso nesta tabela, de R$ " + CurrToStr2(lido.promocao.preco) + " até "
                           + FormataDataHora(lido.promocao.fim) + ", terminará agora.\nDeseja continuar?"))
        throw Abortado();
    // Nothing new to put on a label.
    if (preco.proprio == lido.proprio && promocao == lido.promocao)
        return;
    EmTransacao(banco, [&] {
        est_MarcaMudancaDePreco(banco, produto);
        // Makes sure that the row exists, since the updates below change nothing without it. An
        // existing row keeps its `promocsinc`.
        banco.ExecutaSQL("INSERT INTO at_preco (codprod, planove, promocsinc) VALUES ($1, $2, '1') "
                         "ON CONFLICT DO NOTHING",
                         {produto, preco.tabela});
        const Sql daTabela("codprod = $1 AND planove = $2", {produto, preco.tabela});
        if (preco.proprio != lido.proprio) {
            banco.atualiza("at_preco", {{"venda", preco.proprio}}, daTabela);
            anotaNaTabela(banco, produto, preco.tabela, "preço", textoDoProprio(lido.proprio),
                          textoDoProprio(preco.proprio));
        }
        if (promocao == lido.promocao)
            return;
        anotaNaTabela(banco, produto, preco.tabela, "promoção", textoDaPromocao(lido.promocao),
                      textoDaPromocao(promocao));
        banco.atualiza("at_preco",
                       {{"promocv", promocao.preco}, {"promocdt1", promocao.inicio}, {"promocdt2", promocao.fim}},
                       daTabela);
        // Removes the table's earlier rows for this product, so that at most the one inserted next
        // remains. The product's own promotions have no `cod_atpreco` and aren't touched.
        banco.ExecutaSQL("DELETE FROM ipromoc WHERE codprod = $1 AND cod_atpreco = $2", {produto, preco.tabela});
        if (promocao.preco > 0) {
            // `cod_atpreco` is what keeps this row away from promocoesAbertas and encerraPromocao.
            banco.insere("ipromoc",
                         {{"codprod", produto},
                          {"cod_atpreco", preco.tabela},
                          {"promocv", promocao.preco},
                          {"data1", promocao.inicio},
                          {"data2", promocao.fim},
                          {"coduser", CodUsuarioLogado()}});
        }
    });
}

void TornaPrecoAutomatico(Banco& banco, int produto, int tabela)
{
    EmTransacao(banco, [&] {
        est_MarcaMudancaDePreco(banco, produto);
        // Read before the row is changed, as the log needs the price being given up.
        const Currency anterior =
            banco.escalar("SELECT venda FROM at_preco WHERE codprod = $1 AND planove = $2", {produto, tabela}).valor();
        if (anterior > 0)
            anotaNaTabela(banco, produto, tabela, "preço", textoDoProprio(anterior), {});
        // A price of 0 means that the table decides. On an existing row nothing else changes, so
        // the promotion's columns stay.
        banco.ExecutaSQL("INSERT INTO at_preco (codprod, planove, promocsinc) VALUES ($1, $2, '1') "
                         "ON CONFLICT (codprod, planove) DO UPDATE SET venda = 0",
                         {produto, tabela});
    });
}
