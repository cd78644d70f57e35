/*
 * Handles the items of the document being entered. A typed code becomes m_produto in
 * edtCodProdExit, calculaItem prices it from the fields around it, and btnIncluirClick puts the
 * result into m_venda.itens. The grid holds a described copy of those items in the same order, so
 * a row index is also an item index. Code that changes an item already listed must call
 * atualizaLinhas, or the grid keeps the old figures. While m_produto is empty, calculaItem does
 * nothing.
 */
#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/PrecoUnitario.h"
#include "core/forms/Dialogos.h"
#include "platform/Formatos.h"
#include "sales/Itens.h"
#include "sales/forms/ColunasDosItens.h"
#include "sales/forms/FormDavReg.h"

namespace {

DescAcres valorDe(const TEditNum* campo)
{
    return {campo->Valor(), campo->Percentual()};
}

void mostraEm(TEditNum* campo, DescAcres valor)
{
    campo->SetPercentual(valor.percentual);
    campo->SetValor(valor.valor);
}

} // namespace

void TFormDavReg::defineColunas()
{
    using L = const ItemDoDav&;
    // Discount and surcharge share one signed field, descAcres. A value of -5.00 gives -5.00 under
    // Desconto and zero under Acréscimo; 3.00 gives zero and 3.00.
    grid->DefineColunas({
        {"Código", [](L l) { return l.item.codProd; }, 5},
        {"Cód.Aux.(1)", &ItemDoDav::codAux1, 8},
        {ConfigLigada("Dav_NotaAuxItem") ? "Descrição ( F2 - Observação )" : "Descrição", &ItemDoDav::descricao},
        {"Un.", [](L l) { return l.item.un; }, 3},
        {"Local", &ItemDoDav::local, 10},
        {"Quantidade", [](L l) { return l.item.quant; }, 8, decimaisDeQuantidade},
        {"Lote", [](L l) { return l.item.loteDesc; }, 6},
        {"Unitário", [](L l) { return l.item.unitario; }, 8, decimaisDeUnitario},
        {"Desconto", [](L l) { return std::min(l.item.descAcres, {}); }, 8},
        {"Acréscimo", [](L l) { return std::max(l.item.descAcres, {}); }, 8},
        {"Subtotal", [](L l) { return l.item.total; }, 9},
    });
    mostraColunas();
    grid->corDaLinha = [](L l) {
        return l.item.cancelado ? Cores::cinza : l.item.semEstoque ? Cores::laranja : QColor();
    };
}

void TFormDavReg::ligaItens()
{
    DefinePapel(edtCodProd, "item");
    aoSair(edtCodProd, [this] { edtCodProdExit(); });
    // Qt emits textEdited for typing, not for setText, so the code that edtCodProdExit writes back
    // does not drop the product it has just found.
    aoSinal(edtCodProd, &QLineEdit::textEdited, [this] { m_produto.reset(); });
    aoTeclar(edtCodProd, Qt::Key_Down, [this] { grid->setFocus(); });
    for (TEditNum* campo : {edtQuant, edtUnitario, edtDescItem, edtAcresItem}) {
        aoSair(campo, [this] {
            exibeTotais();
            calculaItem();
        });
    }
    alternaComP(edtDescItem);
    alternaComP(edtAcresItem);
    if (ConfigLigada("Dav_NotaAuxItem"))
        aoTeclar(grid, Qt::Key_F2, [this] { anotaItem(); });
}

void TFormDavReg::alternaComP(TEditNum* campo)
{
    aoEntrar(campo, [this] { Status("Pressione \"P\" para alternar entre Percentual e Real."); });
    for (const QKeyCombination tecla : {QKeyCombination(Qt::Key_P), Qt::SHIFT | Qt::Key_P}) {
        aoTeclar(campo, tecla, [this, campo] {
            campo->SetPercentual(!campo->Percentual());
            campo->selectAll();
            // The key serves fields inside and outside the item panel, and the field's place
            // decides which figures are recalculated.
            if (pnlRegItem->isAncestorOf(campo))
                calculaItem();
            else
                totaliza();
        });
    }
}

// Turns the typed code into m_produto and fills the item fields from it. The text is read first
// because limparGets empties edtCodProd too. A search with no result throws Abortado, so a caller
// that gets past this has a product.
void TFormDavReg::edtCodProdExit()
{
    const QString digitado = edtCodProd->texto();
    // Passing through the code again must not turn a scanned package back into a unit.
    if (m_produto && digitado == QString::number(m_produto->codigo))
        return;
    limparGets();
    m_produto = est_PesquisaProduto(
        BancoCentral(), {.texto = digitado, .comMarca = true, .tabelaPreco = m_venda.limitesPdv.PlanoTabelaPreco});
    if (!m_produto)
        throw Abortado();

    const b_CheckCadEstoque& produto = *m_produto;
    const bool comGrade = produto.grade > 0 || produto.cor > 0;
    edtCodProd->SetInteiro(produto.codigo);
    edtNomeProd->setText(comGrade ? produto.nome + " - " + produto.descGrade + " - " + produto.descCor : produto.nome);
    edtUnProd->setText(produto.un);
    edtQuant->SetDecimais(produto.casasDecimais());
    edtQuant->SetValor(produto.quant > 0 ? produto.quant : 1);
    edtUnitario->SetValor(produto.venda);
    // calculaItem tells a list price from a typed one by this value, so it must equal what was
    // just put into edtUnitario.
    m_precoTabelado = produto.venda;
    edtDescItem->setVisible(produto.descItem);
    lblEstoque->setText("Qt.Loja: " + CurrToStr2(produto.qtl, 3) + "      Qt.Depósito: " + CurrToStr2(produto.qtd, 3)
                        + "      Est.Mínimo: " + CurrToStr2(produto.quantM, 3));
    calculaItem();
}

ValoresDoItem TFormDavReg::calculaItem()
{
    if (!m_produto)
        return {};
    // Unless another price was typed, it follows the quantity.
    const Currency preco = ve_PrecoPorQuantidade(BancoCentral(), m_venda, *m_produto, edtQuant->Valor());
    // If the list price was 10.00 and the new quantity brings 9.00, a field still showing 10.00
    // becomes 9.00. A typed 8.50 stays, but m_precoTabelado moves to 9.00 all the same.
    if (edtUnitario->Valor() == std::exchange(m_precoTabelado, preco))
        edtUnitario->SetValor(preco);
    ValoresDoItem valores{.quant = edtQuant->Valor(),
                          .unitario = edtUnitario->Valor(),
                          .precoCad = preco,
                          .acrescimo = valorDe(edtAcresItem),
                          .desconto = valorDe(edtDescItem),
                          .aceitaDesconto = m_produto->descItem};
    edtSubtotal->setText(CurrToStr2(CalculaDescAcresItem(valores)));
    // Taken from valores after CalculaDescAcresItem has run, so the screen agrees with what the
    // method returns.
    edtUnitario->SetValor(valores.unitario);
    if (valores.precoAlterado) {
        mostraEm(edtAcresItem, valores.acrescimo);
        mostraEm(edtDescItem, valores.desconto);
    }
    return valores;
}

void TFormDavReg::btnIncluirClick()
{
    Foca(edtCodProd);
    confereCabecalho();
    VerificaEdits({edtCodProd});
    // Covers a code that was typed but never left; one already resolved returns at once. The
    // dereference of m_produto below depends on this call.
    edtCodProdExit();
    VerificaEdits({edtQuant, edtUnitario});
    const int indice = IncluiItemNoDav(BancoCentral(), m_venda, *m_produto, calculaItem());

    grid->AdicionaLinha(DescreveItemDoDav(BancoCentral(), m_venda.itens[indice]));
    // Needs the new row in place, since it reads one grid row for each item of m_venda.
    atualizaLinhas();
    limpaDescAcres();
    totaliza();
    limparGets();
    vnd_FuncionariosItem(BancoCentral(), m_venda, indice);
}

void TFormDavReg::btnF3Click()
{
    if (grid->Vazia() || !vnd_CancelaItem(BancoCentral(), m_venda, grid->atual()->item.seq, true))
        return;
    atualizaLinhas();
    limpaDescAcres();
    totaliza();
    Foca(edtCodProd);
}

void TFormDavReg::btnFuncionarioItemClick()
{
    if (grid->Vazia())
        AbortaComMsg("Registro de item não lançado.");
    vnd_FuncionariosItem(BancoCentral(), m_venda, grid->indiceAtual());
}

void TFormDavReg::anotaItem()
{
    if (grid->Vazia() || grid->atual()->item.cancelado)
        return;
    QString& nota = m_venda.itens[grid->indiceAtual()].descricaoAux;
    nota = InformaObsAuxiliar(nota, {.editavel = m_modo != ModoDav::Consulta});
    atualizaLinhas();
}

void TFormDavReg::limparGets()
{
    m_produto.reset();
    for (QWidget* campo :
         QWidgetList{edtCodProd, edtNomeProd, edtUnProd, edtQuant, edtUnitario, edtSubtotal, lblEstoque})
        LimpaControle(campo);
    edtDescItem->SetPercentual(true);
    edtAcresItem->SetPercentual(true);
    edtDescItem->setVisible(m_venda.limitesPdv.LimiteDescItemPdv != 0);
}

void TFormDavReg::PreencheGrid()
{
    std::vector<ItemDoDav> linhas;
    for (const tve_Itens& item : std::as_const(m_venda.itens))
        linhas.push_back(DescreveItemDoDav(BancoCentral(), item));
    grid->DefineLinhas(linhas);
    mostraColunas();
}

// Replaces only the item part of each row and keeps what DescreveItemDoDav supplied, such as
// codAux1 and local, so that need not be looked up again. The grid must have at least as many rows
// as m_venda has items.
void TFormDavReg::atualizaLinhas()
{
    for (int indice = 0; indice < m_venda.itens.size(); ++indice) {
        ItemDoDav linha = grid->linhas()[indice];
        linha.item = m_venda.itens[indice];
        grid->SubstituiLinha(indice, linha);
    }
    mostraColunas();
}

void TFormDavReg::mostraColunas()
{
    const QStringList opcionais{"Cód.Aux.(1)", "Local", "Lote", "Desconto", "Acréscimo"};
    // The last argument takes the first two names of the list, so the order of opcionais matters.
    MostraColunasQueCabem(*grid, ColunasUsadas(*grid, opcionais), opcionais.mid(0, 2));
}
