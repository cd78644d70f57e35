/*
 * Two forms that list a product's combinations of size and colour. The first works on the caller's
 * GradeCorDaReferencia by reference, so what the operator gives lands there at once, and finaliza
 * gets the index of the current row. The second loads its own combinations, and its caller reads
 * the result from grades() after processaF7 has filled it. In both, btnF7Click puts a check of its
 * own before the one inherited.
 */
#include "stock/forms/FormEstInformaGradeCor.h"

#include "core/Configuracao.h"
#include "core/Dados.h"
#include "platform/Formatos.h"

namespace {

using Coluna = tGrade<CombinacaoGradeCor>::Coluna;

std::vector<Coluna> colunasDaCombinacao(const QString& tituloDoCodigo)
{
    return {{"Grade", &CombinacaoGradeCor::descGrade, 12},
            {"Cor", &CombinacaoGradeCor::descCor},
            {tituloDoCodigo, &CombinacaoGradeCor::codBarras, 16}};
}

Coluna colunaDoSaldo()
{
    return {"Saldo", &CombinacaoGradeCor::saldo, 10, decimaisDeQuantidade};
}

// F8 is mentioned under the same condition that puts its button on the form, so the two must
// change together.
QString comoSeguirSemGrades()
{
    return QString("Este produto não tem tamanhos nem cores. Tecle Esc para seguir sem eles")
        + (GradeCorDaReferencia::podeAtribuir() ? ", ou F8 para atribuí-los." : ".");
}

} // namespace

TFormEstInformaGradeCor_Refcia::TFormEstInformaGradeCor_Refcia(GradeCorDaReferencia& referencia)
    : TFormReparteQuantidade("Selecione uma Referência",
                             {.codigo = referencia.produto().codigo,
                              .nome = referencia.produto().nome,
                              .un = referencia.produto().un,
                              .quant = referencia.quant(),
                              .reparte = referencia.reparte(),
                              .contagem = referencia.contagem()},
                             referencia.combinacoes, referencia.faltaNoDeposito() ? &CombinacaoGradeCor::qtd : nullptr,
                             &CombinacaoGradeCor::qtd)
    , m_referencia(referencia)
{
    auto colunas = colunasDaCombinacao("Código");
    if (ConfigLigada("Est_exibeQuantConAux"))
        colunas.push_back(colunaDoSaldo());
    // Where the line takes a single combination, there are no quantities to show by row.
    if (referencia.reparte())
        colunas.push_back({"Lançado", &CombinacaoGradeCor::quant, 10, decimaisDeQuantidade});
    grid->DefineColunas(colunas);
    exibeCombinacoes();
    if (GradeCorDaReferencia::podeAtribuir())
        botao("btnF8", "Atribuição de Grade/Cor ao Item", [this] { btnF8Click(); });
}

// Needs a current row, since it dereferences it unchecked. The yes goes through btnF7Click, as if
// the key had been pressed.
void TFormEstInformaGradeCor_Refcia::escolheLinha()
{
    const CombinacaoGradeCor& escolhida = *grid->atual();
    if (PerguntaSimNao("Confirma seleção?\n\n    Registro:  " + escolhida.descGrade + " / " + escolhida.descCor
                       + "\n    Código:  " + escolhida.codBarras + "\n    Saldo:  " + fCurrStr(3, escolhida.saldo())))
        btnF7Click();
}

void TFormEstInformaGradeCor_Refcia::btnF8Click()
{
    // This may change the combinations, so the list and the notice about having none are both
    // renewed.
    m_referencia.atribui();
    exibeCombinacoes();
    grid->setFocus();
}

void TFormEstInformaGradeCor_Refcia::btnF7Click()
{
    // Without rows there is no current index for finaliza to take.
    if (grid->Vazia())
        AbortaComMsg(comoSeguirSemGrades());
    TFormReparticao::btnF7Click();
}

/// Only a purchase offers the list of a product without sizes.
void TFormEstInformaGradeCor_Refcia::exibeCombinacoes()
{
    Status(m_referencia.combinacoes.isEmpty() ? comoSeguirSemGrades() : QString());
    exibeItens(0);
}

// The base is built before m_combinacoes, so it receives a reference to a list that doesn't exist
// yet, and its constructor may only keep it. The rows reach the grid with exibeItens in the body,
// when the list has been loaded.
TFormEstInformaGradeCorComposto::TFormEstInformaGradeCorComposto(const ResumoDoProduto& produto, Currency quant)
    : TFormReparteQuantidade("Definição Grade/Cor",
                             {.codigo = produto.codigo, .nome = produto.nome, .un = produto.un, .quant = quant},
                             m_combinacoes)
    , m_combinacoes(CombinacoesAtivas(BancoCentral(), produto.codigo))
    , m_quant(quant)
{
    auto colunas = colunasDaCombinacao("Cód.Barras");
    colunas.push_back({"Quantidade", &CombinacaoGradeCor::quant, 10, decimaisDeQuantidade});
    colunas.push_back(colunaDoSaldo());
    grid->DefineColunas(colunas);
    exibeItens(0);
    btnF7->SetRotulo("Processar");
    btnFechar->SetRotulo("Cancelar");
}

// After a no, nothing is processed and grades() keeps its initial value.
void TFormEstInformaGradeCorComposto::btnF7Click()
{
    if (PerguntaSimNao("Confirma o lançamento efetuado?"))
        TFormReparticao::btnF7Click();
}
