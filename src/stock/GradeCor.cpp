/*
 * Lists a product's sizes and colours with their balances at the current store, and takes the
 * operator's choice. With sequence 0 one combination is written into the product; with a line's
 * sequence the quantity is shared among several and kept in the entry's lists. For composites the
 * shares are returned to the caller instead. In both ways of sharing, the shares must add up
 * exactly to the quantity.
 */
#include "stock/GradeCor.h"

#include "core/Configuracao.h"
#include "core/Sessao.h"
#include "platform/Formatos.h"
#include "stock/CodbarGradeCor.h"
#include "stock/ProdutosComGrades.h"
#include "stock/Reparticao.h"
#include "stock/TelasDeEstoque.h"

namespace {

// `selecaoEOrdem` lands right after the GROUP BY, so it may begin with HAVING or ORDER BY but not
// with WHERE. The store is tested inside the sums and not in the WHERE, so that a combination
// known just at another store is still offered. Lots are added together.
QList<CombinacaoGradeCor> carregaCombinacoes(Banco& banco, int produto, const Sql& selecaoEOrdem)
{
    const Sql consulta(
        "SELECT q.grade, q.cor, g.nome AS descgrade, c.nome AS desccor, "
        "  sum(q.qtl) FILTER (WHERE q.codfil = $2) AS qtl, sum(q.qtd) FILTER (WHERE q.codfil = $2) AS qtd "
        "FROM estqt q LEFT JOIN grade g ON g.codigo = q.grade LEFT JOIN cor c ON c.codigo = q.cor "
        "WHERE q.codprod = $1 AND q.grade > 0 GROUP BY q.grade, q.cor, g.nome, c.nome",
        {produto, CodFilialAtual()});
    QList<CombinacaoGradeCor> combinacoes;
    for (const Linha& linha : banco.AbreSQL(consulta + selecaoEOrdem)) {
        const int grade = linha["grade"].inteiro();
        const int cor = linha["cor"].inteiro();
        combinacoes << CombinacaoGradeCor{{.grade = grade,
                                           .cor = cor,
                                           .descGrade = NomeDeGradeOuCor(linha["descgrade"].texto()),
                                           .descCor = NomeDeGradeOuCor(linha["desccor"].texto())},
                                          est_MontaCodBarGradeCor({.codigo = produto, .grade = grade, .cor = cor}),
                                          linha["qtl"].valor(),
                                          linha["qtd"].valor()};
    }
    return combinacoes;
}

} // namespace

bool est_ProdutoTemGrades(Banco& banco, int produto)
{
    return !est_ProdutosComGrades(banco, {produto}).isEmpty();
}

bool est_SolicitaGradeCorReferencia(Banco& banco, ListasDeLancamento& listas, b_CheckCadEstoque& produto, int seq,
                                    Currency quant)
{
    // True here means that there is nothing to ask and the caller may go on. Whether the product
    // has grids is looked up just for sequence 0; for a line the question is asked regardless.
    if (!tConfig::EstGradeCor() || produto.grade > 0 || (seq == 0 && !est_ProdutoTemGrades(banco, produto.codigo)))
        return true;
    TravaTeclado(false);
    GradeCorDaReferencia referencia(banco, listas, produto, seq, quant);
    return AbreTela(TelaGradeCorReferencia{referencia});
}

std::optional<GradesDoItem> est_SolicitaGradeCorComposto(Banco& banco, const b_CheckCadEstoque& produto, Currency quant)
{
    if (produto.grade > 0 || !est_ProdutoTemGrades(banco, produto.codigo))
        return GradesDoItem();
    const auto grades = AbreTela(TelaGradeCorComposto{.produto = produto.codigo, .quant = quant});
    // An empty share list tells the caller that there was nothing to ask, so a screen closed
    // without shares must return none instead.
    return grades && !grades->ListaGradesCorItem.isEmpty() ? grades : std::nullopt;
}

QList<CombinacaoGradeCor> CombinacoesAtivas(Banco& banco, int produto)
{
    // The rows of all stores are grouped, so one that is not "N" at any store keeps the
    // combination on offer.
    return carregaCombinacoes(banco, produto,
                              "HAVING bool_or(q.ativo <> 'N') ORDER BY q.grade, sem_acento(c.nome), q.cor");
}

GradesDoItem ReparteEntreCombinacoes(const QList<CombinacaoGradeCor>& combinacoes, Currency quant)
{
    if (const Currency lancada = QtLancado(combinacoes); lancada != quant) {
        AbortaComMsg("Quantidade lançada não confere com a informada.\n       Lançada: " + fCurrStr(3, lancada)
                     + "\n       Informada: " + fCurrStr(3, quant) + comoRepartir);
    }
    GradesDoItem grades;
    for (const CombinacaoGradeCor& parte : PartesLancadas<CombinacaoGradeCor>(combinacoes)) {
        grades.ListaGradesCorItem << parte;
        // A short share raises the flag without stopping, and its balance is left out. Shares of 5
        // against a balance of 3 and of 2 against 10 give saldoInsuficiente and a saldo of 10.
        if (parte.saldo() < parte.quant)
            grades.saldoInsuficiente = true;
        else
            grades.saldo += parte.saldo();
    }
    return grades;
}

// `m_falta` needs the sign, so it tests the argument and not `m_quant`, which has lost it. It also
// calls `reparte()`, so `m_seq` must stay declared before it.
GradeCorDaReferencia::GradeCorDaReferencia(Banco& banco, ListasDeLancamento& listas, b_CheckCadEstoque& produto,
                                           int seq, Currency quant)
    : m_banco(banco)
    , m_listas(listas)
    , m_produto(produto)
    , m_seq(seq)
    , m_quant(quant.abs())
    , m_falta(reparte() && quant < 0)
{
    Consulta();
}

// Rebuilds the list and, when sharing, puts back the shares that the entry already holds.
// Quantities typed but not yet finalised are lost.
void GradeCorDaReferencia::Consulta()
{
    combinacoes = carregaCombinacoes(m_banco, m_produto.codigo, "ORDER BY g.nome, sem_acento(c.nome), q.grade, q.cor");
    if (!reparte())
        return;
    for (const b_GradesCorItem& parte : m_listas.ListaItensLancSeq.value(m_seq).gradesCor) {
        for (CombinacaoGradeCor& combinacao : combinacoes) {
            if (combinacao.grade == parte.grade && combinacao.cor == parte.cor)
                combinacao.quant += parte.quant;
        }
    }
}

bool GradeCorDaReferencia::podeAtribuir()
{
    return UsuarioTemAcesso("nOutAtribGradeCor");
}

void GradeCorDaReferencia::atribui()
{
    // Checked again here, so that the rule holds even if the screen offers the command.
    if (!podeAtribuir())
        AbortaComMsg("Acesso não permitido.");
    AbreTela(TelaAtribuiGradeCor{m_produto.codigo});
    Consulta();
}

void GradeCorDaReferencia::finaliza(int selecionada)
{
    if (reparte()) {
        if (QtLancado(combinacoes) != m_quant)
            AbortaComMsg("Quantidade a movimentar não concluída." + comoRepartir);
        // The new shares replace the line's earlier ones, so finalising again does not double
        // them.
        m_listas.ListaItensLancSeq[m_seq].gradesCor = PartesLancadas<b_GradesCorItem>(combinacoes);
        return;
    }
    // `at` needs a valid row; when sharing, `selecionada` is not used at all.
    const CombinacaoGradeCor& escolhida = combinacoes.at(selecionada);
    m_produto.grade = escolhida.grade;
    m_produto.descGrade = escolhida.descGrade;
    m_produto.cor = escolhida.cor;
    m_produto.descCor = escolhida.descCor;
    m_produto.qtl = escolhida.qtl;
    m_produto.qtd = escolhida.qtd;
}
