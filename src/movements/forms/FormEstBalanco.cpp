/*
 * Takes the counted quantity of a product in one place and posts it as a count. Leaving the code
 * loads the product and its balance there, and the difference follows the quantity as it is typed.
 * btnOkClick asks about an earlier count or a doubtful package before the base class goes on, and
 * ProcessarRelat repeats the posting until LancaBalanco accepts it. m_contado and m_correcoes
 * belong to one product in one place, and are dropped when a different product is loaded or the
 * place changes.
 */
#include "movements/forms/FormEstBalanco.h"

#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/forms/FormConsulta.h"
#include "core/forms/Leitura.h"
#include "platform/Formatos.h"
#include "stock/forms/QuantidadeDoItem.h"

TFormEstBalanco::TFormEstBalanco(int produto)
    : TFormConfRelat2(
        "Balanço - Lançamento Avulso",
        tConfig::EstEstoqueDeposito()
            ? "Conte só o lugar de \"Tipo\", sem o que já foi vendido e ainda não saiu, e digite em seguida."
            : "Conte e digite em seguida, sem o que já foi vendido e ainda não saiu.")
    , m_recebido(produto)
{
    setWindowTitle("Estoque");
    monta({
        EmLinha({{"Tipo:", boxTipo, 30}, ItemDeTela::folga()}),
        EmLinha({{"Código:", edtCodigo, 14}, {"Descrição Item:", edtNome, 66}, {"Un.:", edtUn, 4}}),
        EmLinha({ItemDeTela::folga(),
                 {"Quantidade:", edtQuant, 14},
                 {"Saldo Atual:", edtQuantAtu, 14},
                 {"Diferença:", edtDif, 14}}),
    });
    aoSair(edtCodigo, [this] { edtCodigoExit(); });
    aoSinal(edtCodigo, &QLineEdit::textEdited, [this] { m_embalagem = {}; });
    aoMudar(edtQuant, [this] { exibeDiferenca(); });
    // Qt emits textEdited for typing and not for text set by code, so the 0 that esqueceContagem
    // puts in does not pass for a count. A typed 0 does, since the text is then not empty.
    aoSinal(edtQuant, &QLineEdit::textEdited, [this] { m_contado = !edtQuant->texto().isEmpty(); });
    DefineMarcaDeDigitado(edtQuant, m_contado);
    // The balance belongs to the place, so a count typed for another one is dropped.
    aoMudar(boxTipo, [this] {
        esqueceContagem();
        exibeSaldo();
    });
}

void TFormEstBalanco::FormShow()
{
    boxTipo->addItems(LugaresDoEstoque(BancoCentral()));
    boxTipo->setEnabled(tConfig::EstEstoqueDeposito());
    if (m_recebido == 0)
        return;
    exibeProduto(ProdutoParaBalanco(BancoCentral(), QString::number(m_recebido)));
    // The code is locked because the form was opened to count that one product, and it ends after
    // the count is posted.
    edtCodigo->setEnabled(false);
    Foca(edtQuant);
}

void TFormEstBalanco::edtCodigoExit()
{
    if (edtCodigo->texto().isEmpty() && !SQL_Browser(Dados::tEstoque, {{"codigo", edtCodigo}})) {
        exibeProduto({});
        throw Abortado();
    }
    // Should the code be unknown, the previous product must not be what is counted.
    const int anterior = std::exchange(m_produto, 0);
    const ProdutoLocalizado produto = ProdutoParaBalanco(BancoCentral(), edtCodigo->texto());
    if (produto.codigo != anterior)
        esqueceContagem();
    // Left once more, the field has the product's code, which no longer tells the package.
    if (!produto.ean.isEmpty())
        m_embalagem = est_EmbalagemLida(BancoCentral(), produto);
    exibeProduto(produto);
}

void TFormEstBalanco::exibeProduto(const ProdutoLocalizado& produto)
{
    m_produto = produto.codigo;
    edtCodigo->SetInteiro(produto.codigo);
    edtNome->setText(produto.nome);
    edtUn->setText(produto.un);
    AjustaAoProduto(edtQuant, produto.codigo);
    exibeSaldo();
}

void TFormEstBalanco::esqueceContagem()
{
    edtQuant->SetValor(0);
    m_contado = false;
    m_correcoes.clear();
}

void TFormEstBalanco::exibeSaldo()
{
    m_saldo = m_produto == 0 ? 0 : SaldoNoLugar(BancoCentral(), m_produto, boxTipo->currentText());
    edtQuantAtu->setText(CurrToStr2(m_saldo, 3));
    exibeDiferenca();
}

/// What was sold while the operator counted may still be in his count, or not.
void TFormEstBalanco::confereSaldo()
{
    // Kept before exibeSaldo overwrites m_saldo. With 12 seen and 10 now, a count of 11 goes from
    // a difference of -1 to 1, and the operator has to confirm it.
    const Currency visto = m_saldo;
    exibeSaldo();
    if (m_saldo == visto
        || PerguntaDefNao("O saldo deste item mudou de " + CurrToStr2(visto, 3) + " para " + CurrToStr2(m_saldo, 3)
                          + " durante a contagem.\nA diferença agora é " + edtDif->text()
                          + ".\n\nConfirma a contagem de " + edtQuant->text() + "?"))
        return;
    Foca(edtQuant);
    throw Abortado();
}

void TFormEstBalanco::exibeDiferenca()
{
    edtDif->setText(CurrToStr2(edtQuant->Valor() - m_saldo, 3));
}

void TFormEstBalanco::btnOkClick()
{
    // After a "Não" the quantity is typed anew.
    if (m_produto != 0)
        Foca(edtQuant);
    // Two people who count one product in two spots would each replace the other's count.
    const QDateTime antes =
        m_produto == 0 ? QDateTime() : ContadoHoje(BancoCentral(), m_produto, boxTipo->currentText());
    if (!antes.isNull()
        && !PerguntaDefNao("Este item já foi contado aqui hoje, às " + antes.toString("HH:mm")
                           + ".\nEsta contagem substitui aquela: some o que há em todos os pontos.\n\nDados OK?"))
        return;
    const QString duvida = m_embalagem.duvida(edtQuant->Valor(), edtUn->text());
    // An earlier count of today was already put to the operator above, so the usual question is
    // blanked then and he is not asked twice.
    if (duvida.isEmpty())
        setPergunta(antes.isNull() ? "Dados OK?" : "");
    else
        setPergunta(duvida, false);
    TFormConfRelat2::btnOkClick();
}

void TFormEstBalanco::ProcessarRelat()
{
    VerificaEdits({edtCodigo});
    // At 0 the typed code has not been resolved, for instance after an unknown one, so it is
    // looked up here and may end the operation.
    if (m_produto == 0)
        edtCodigoExit();
    if (!m_contado)
        recusa(edtQuant, "Favor informar o campo \"Quantidade\".");
    ConfereMultiploContado(BancoCentral(), m_produto, edtQuant->Valor(), m_embalagem);
    Contagem contagem{
        .produto = m_produto, .lugar = boxTipo->currentText(), .quant = edtQuant->Valor(), .correcoes = m_correcoes};
    // Each round shows the balance of the moment and gives that same figure to LancaBalanco; when
    // the answer is false, the round starts over with a fresh one. The corrections go back to the
    // field, so a "Não" in a later round does not lose them.
    do {
        confereSaldo();
        contagem.saldo = m_saldo;
        contagem = ComSuasPartes(BancoCentral(), contagem);
        m_correcoes = contagem.correcoes;
    } while (!LancaBalanco(BancoCentral(), contagem));
    if (m_recebido != 0) {
        conclui();
        return Alo("Balanço realizado!");
    }
    // The form stays open for the next product. The text is built before the name and the quantity
    // are cleared.
    Status(edtNome->text() + ": contagem de " + edtQuant->text() + " lançada.");
    esqueceContagem();
    m_embalagem = {};
    exibeProduto({});
    Foca(edtCodigo);
}
