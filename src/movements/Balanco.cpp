#include "movements/Balanco.h"

#include "core/Configuracao.h"
#include "core/Operador.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"
#include "sales/Devolucao.h"
#include "stock/Arquivamento.h"
#include "stock/Contagens.h"
#include "stock/GradeCor.h"
#include "stock/Lancamento.h"
#include "stock/LinhasDeProduto.h"
#include "stock/Locais.h"
#include "stock/Lotes.h"
#include "stock/ProdutoAtual.h"
#include "stock/ProdutosLidos.h"
#include "stock/Reparticao.h"
#include "stock/Saldos.h"

namespace {

/// How the current store keeps a product.
struct Detalhes {
    bool porGrade = false;
    bool porLote = false;

    bool algum() const { return porGrade || porLote; }
};

Detalhes detalhesDe(Banco& banco, int produto)
{
    return {est_ProdutoTemGrades(banco, produto), CarregaResumoDoProduto(banco, produto).lote};
}

/// A numbered location, whose balance is kept neither by size nor by lot.
bool numerado(const QString& lugar)
{
    return tConfig::EstQuantLoc() && NumeroDoLocal(lugar) > 0;
}

/// What is asked about by size and lot: the whole count or, in a numbered location, the difference.
Currency aRepartir(Banco& banco, const Contagem& contagem)
{
    return contagem.quant
        - (numerado(contagem.lugar) ? SaldoNoLugar(banco, contagem.produto, contagem.lugar) : Currency());
}

/// What the books have there of each size and lot.
QuantPorParte nosLivros(Banco& banco, const Contagem& contagem, Detalhes detalhes)
{
    QuantPorParte saldos;
    for (const Linha& saldo :
         banco.AbreSQL("SELECT CASE WHEN $4 THEN grade ELSE 0 END AS grade, CASE WHEN $4 THEN cor ELSE 0 END AS cor, "
                       "  CASE WHEN $5 THEN lote ELSE 0 END AS lote, sum(CASE WHEN $3 THEN qtl ELSE qtd END) AS quant "
                       "FROM estqt WHERE codprod = $1 AND codfil = $2 GROUP BY 1, 2, 3 "
                       "HAVING sum(CASE WHEN $3 THEN qtl ELSE qtd END) <> 0",
                       {contagem.produto, CodFilialAtual(), EstoqueDoLugar(contagem.lugar) == Estoque::loja,
                        detalhes.porGrade, detalhes.porLote}))
        saldos[{saldo["grade"].inteiro(), saldo["cor"].inteiro(), saldo["lote"].inteiro()}] = saldo["quant"].valor();
    return saldos;
}

/// What each size and lot differs by from those balances.
QuantPorParte diferencas(const Contagem& contagem, const QuantPorParte& saldos)
{
    QuantPorParte diferencas;
    for (const ParteDaContagem& parte : contagem.partes)
        diferencas[{parte.grade, parte.cor, parte.lote}] += parte.quant;
    for (const auto& [parte, saldo] : saldos)
        diferencas[parte] -= saldo;
    return diferencas;
}

/// What the dialogs of a count begin with; empty for a numbered location, where they ask about the difference alone.
QuantPorParte inicioDa(const Contagem& contagem)
{
    QuantPorParte inicio = contagem.livros.value_or(QuantPorParte());
    for (const auto& [parte, correcao] : contagem.correcoes)
        inicio[parte] += correcao;
    return inicio;
}

// Nothing leaves: the goods are there, or were not found. So both are asked as an entry, which needs no supervisor.
constexpr int seq = 1;

QList<b_GradesCorItem> pedeGrades(Banco& banco, const Contagem& contagem, b_CheckCadEstoque produto, Currency total)
{
    std::map<std::pair<int, int>, Currency> porGrade;
    for (const auto& [parte, quant] : inicioDa(contagem))
        porGrade[{std::get<0>(parte), std::get<1>(parte)}] += quant;
    ListasDeLancamento listas;
    b_ItensLancSeq& linha = listas.ListaItensLancSeq[seq];
    linha.contagem = contagem.livros.has_value();
    for (const auto& [grade, quant] : porGrade)
        linha.gradesCor << b_GradesCorItem{
            .grade = grade.first, .cor = grade.second, .quant = std::max<Currency>(0, quant)};
    if (!est_SolicitaGradeCorReferencia(banco, listas, produto, seq, total))
        AbortaComMsg("Operação não confirmada.");
    return listas.ListaItensLancSeq.value(seq).gradesCor;
}

QList<b_LoteItem> pedeLotes(Banco& banco, const Contagem& contagem, const b_CheckCadEstoque& produto,
                            const b_GradesCorItem& daGrade, bool falta)
{
    ListasDeLancamento listas;
    b_ItensLancSeq& linha = listas.ListaItensLancSeq[seq];
    linha.contagem = contagem.livros.has_value();
    for (const auto& [parte, quant] : inicioDa(contagem)) {
        const auto& [grade, cor, lote] = parte;
        // What has no lot yet is found, not missing.
        if (grade == daGrade.grade && cor == daGrade.cor && lote != 0)
            linha.lotes << b_LoteItem{.lote = lote, .quant = std::max<Currency>(0, quant)};
    }
    if (linha.contagem)
        falta = daGrade.quant < QtLancado(linha.lotes);
    if (!est_SolicitaLote(
            banco, listas, produto,
            {.flagQt = EstoqueDoLugar(contagem.lugar), .seq = seq, .quant = daGrade.quant, .baixa = falta}))
        AbortaComMsg("Operação não confirmada.");
    return listas.ListaItensLancSeq.value(seq).lotes;
}

QList<LancamentoEstoque> lancamentosDa(Banco& banco, const Contagem& contagem)
{
    const LancamentoEstoque semDiferenca{
        .codigo = contagem.produto, .movto = MovtoEstoque::balanco, .tipo = contagem.lugar};
    const Detalhes detalhes = detalhesDe(banco, contagem.produto);
    QList<LancamentoEstoque> lancamentos{semDiferenca};
    if (!detalhes.algum()) {
        lancamentos.first().quant = contagem.quant - SaldoNoLugar(banco, contagem.produto, contagem.lugar);
        return lancamentos;
    }
    Currency repartido;
    for (const ParteDaContagem& parte : contagem.partes)
        repartido += parte.quant;
    const QuantPorParte saldos = numerado(contagem.lugar) ? QuantPorParte() : nosLivros(banco, contagem, detalhes);
    if (repartido != aRepartir(banco, contagem) || contagem.livros.value_or(saldos) != saldos)
        AbortaComMsg(
            "O estoque do item mudou enquanto a contagem era lançada.\nConfira a diferença e processe de novo.");

    // One that found everything in its place is a count too.
    lancamentos.first().jaOcorreu = true;
    for (const auto& [parte, diferenca] : diferencas(contagem, saldos)) {
        if (diferenca == 0)
            continue;
        if (lancamentos.last().quant != 0)
            lancamentos << semDiferenca;
        LancamentoEstoque& lancamento = lancamentos.last();
        std::tie(lancamento.grade, lancamento.cor, lancamento.lote) = parte;
        lancamento.quant = diferenca;
        // What was posted before the product had sizes leaves without one.
        lancamento.jaOcorreu = lancamento.grade == 0;
    }
    return lancamentos;
}

} // namespace

QStringList LugaresDoEstoque(Banco& banco)
{
    if (tConfig::EstQuantLoc())
        return est_CarregaLocaisEstoque(banco);
    return tConfig::EstEstoqueDeposito() ? QStringList{"Loja", "Depósito"} : QStringList{"Loja"};
}

Currency SaldoNoLugar(Banco& banco, int produto, const QString& lugar)
{
    return est_PegaSaldoEstoque(banco, produto, tConfig::EstQuantLoc() ? lugar : lugar.left(1));
}

QString EstoqueDoLugar(const QString& lugar)
{
    return numerado(lugar) || lugar.startsWith(Estoque::deposito) ? Estoque::deposito : Estoque::loja;
}

std::optional<ProdutoLocalizado> ProdutoPeloCodigo(Banco& banco, const QString& texto)
{
    constexpr int menorCodBarras = 7;
    const int codigo = StrToInt2(texto);
    // As a collector's file finds it: also by the label of one of its sizes.
    std::optional<ProdutoLocalizado> produto;
    if (const auto lidos = est_ProdutosLidos(banco, {texto}); !lidos.isEmpty())
        produto = *lidos.begin();
    const bool nome = std::ranges::any_of(texto, [](QChar caractere) { return caractere.isLetter(); });
    if (!produto && (texto.size() >= menorCodBarras || codigo == 0))
        produto = est_PegaProduto(banco, {.codBarras = texto, .avisa = !nome && codigo == 0});
    if (produto || nome)
        return produto;
    produto = est_PegaProduto(banco, {.codigo = codigo, .avisa = true});
    if (!produto)
        throw Abortado();
    return produto;
}

ProdutoLocalizado ProdutoParaBalanco(Banco& banco, const QString& texto)
{
    auto produto = ProdutoPeloCodigo(banco, texto);
    if (!produto) {
        if (const auto escolhido = est_PesquisaProduto(banco, {.texto = texto, .inativos = true}))
            produto = est_PegaProduto(banco, {.codigo = escolhido->codigo});
    }
    if (!produto)
        throw Abortado();
    if (est_ProdutoTemGrades(banco, produto->codigo))
        produto->nome += " (todos os tamanhos e cores)";
    return *produto;
}

void ConfereMultiploContado(Banco& banco, int produto, Currency quant, const EmbalagemLida& lida)
{
    if (!est_MultiploAtivo())
        return;
    const b_CheckCadEstoque cadastro = ProdutoDaLinha(LinhaDoProduto(banco, {produto}).value());
    if (cadastro.multiplo == lida.fator && !lida.duvida(quant, cadastro.un).isEmpty())
        return;
    ConfirmaForaDoMultiplo({.un = cadastro.un, .inteiro = cadastro.inteiro, .multiplo = cadastro.multiplo}, quant,
                           "Lançar");
}

QDateTime ContadoHoje(Banco& banco, int produto, const QString& lugar)
{
    return est_ContadosDesde(banco, {{produto, lugar}}, Hoje().startOfDay()).value(produto);
}

Contagem ComSuasPartes(Banco& banco, Contagem contagem)
{
    const bool soDiferenca = numerado(contagem.lugar);
    // Asked again after the balance moved, it is another difference. What was counted of each size and lot stands.
    if (soDiferenca)
        contagem.partes.clear();
    const Detalhes detalhes = detalhesDe(banco, contagem.produto);
    const Currency total = aRepartir(banco, contagem);
    if (!detalhes.algum() || total == 0)
        return contagem;
    if (!soDiferenca)
        contagem.livros = nosLivros(banco, contagem, detalhes);
    if (!contagem.partes.isEmpty())
        return contagem;

    const ResumoDoProduto resumo = CarregaResumoDoProduto(banco, contagem.produto);
    const QString nome = resumo.nome + (!soDiferenca ? "" : total < 0 ? " (falta)" : " (sobra)");
    b_CheckCadEstoque produto{.codigo = contagem.produto, .nome = nome, .un = resumo.un, .lote = detalhes.porLote};
    QList<b_GradesCorItem> grades{{.quant = total.abs()}};
    if (detalhes.porGrade)
        grades = pedeGrades(banco, contagem, produto, total);
    for (const b_GradesCorItem& grade : std::as_const(grades)) {
        QList<b_LoteItem> lotes{{.quant = grade.quant}};
        if (detalhes.porLote) {
            if (detalhes.porGrade)
                produto.nome = nome + " [" + grade.descGrade + "/" + grade.descCor + "]";
            lotes = pedeLotes(banco, contagem, produto, grade, total < 0);
        }
        for (const b_LoteItem& lote : std::as_const(lotes))
            contagem.partes << ParteDaContagem{grade.grade, grade.cor, lote.lote, total < 0 ? -lote.quant : lote.quant};
    }
    if (contagem.livros)
        contagem.correcoes = diferencas(contagem, *contagem.livros);
    return contagem;
}

bool LancaBalanco(Banco& banco, const Contagem& contagem)
{
    Transacao transacao(banco);
    est_TravaProdutos(banco, {contagem.produto});
    if (contagem.saldo && *contagem.saldo != SaldoNoLugar(banco, contagem.produto, contagem.lugar))
        return false;
    est_LancaEstoqueEmLote(banco, lancamentosDa(banco, contagem));
    est_GravaDataBalanco(banco, contagem.produto);
    transacao.confirma();
    return true;
}
