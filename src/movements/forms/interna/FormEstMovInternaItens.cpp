/*
 * Handles the entry, display and removal of the movement's lines. Leaving the code field looks the
 * product up into m_produto, leaving the quantity converts it and adjusts the price, and including
 * passes the result to m_mov and clears the entry fields. m_quantConvertida and m_precoProposto
 * remember what the form itself put in the fields, so that it can be told from what the user
 * typed. After a change to the lines, mostraItens redraws grid, totals and the locks on the
 * header; the grid must stay in the order of m_mov.itens, because removal goes by row index.
 */
#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/PrecoUnitario.h"
#include "movements/forms/interna/FormEstMovInterna.h"
#include "movements/interna/InclusaoMovInterna.h"
#include "platform/Formatos.h"
#include "stock/Locais.h"
#include "stock/PontoDeEstoque.h"
#include "stock/forms/QuantidadeDoItem.h"

namespace {

QString saldosDe(const b_CheckCadEstoque& produto)
{
    QStringList partes{(produto.lote ? "(Em Lote) " : "") + QString("Qt.Loja: ") + fCurrStr(3, produto.qtl),
                       "Qt.Depósito: " + fCurrStr(3, produto.qtd), "Mínimo: " + fCurrStr(2, produto.quantM)};
    if (produto.multiplo > 0)
        partes << "Múltiplo: " + fCurrStr(3, produto.multiplo);
    if (tConfig::EstGradeCor() && produto.grade > 0)
        partes << "Grade: " + produto.descGrade << "Cor: " + produto.descCor;
    // Converting a quantity of 1 reveals the purchase package: if it yields 12, the text starts
    // with "1 = 12" and the unit. A result of 1 means there is nothing to convert and no hint.
    if (const Currency unidades = QuantidadeConvertida(produto, 1); unidades != 1)
        partes.prepend("Digite em embalagens de compra: 1 = " + CurrToStr(unidades) + u' ' + produto.un);
    return partes.join("    ");
}

} // namespace

void TFormEstMovInterna::ligaItens()
{
    // Any edit of the code drops the product found, which makes edtCodigoExit search again.
    aoMudar(edtCodigo, [this] { m_produto.reset(); });
    DefinePapel(edtCodigo, "item");
    aoSair(edtCodigo, [this] { edtCodigoExit(); });
    aoSair(edtQuant, [this] { edtQuantExit(); });
    aoSair(edtUnitario, [this] { mostraSubtotal(); });
    for (TCombo* caixa : {boxEstLocal, boxEstLocalDest}) {
        // Leaving a box without a point opens the stock search. The exit is aborted even if a
        // point was picked there; the next attempt then passes.
        aoSair(caixa, [this, caixa] {
            if (caixa->currentIndex() >= 0)
                return;
            btnF2Click();
            throw Abortado();
        });
    }
    dbGrid->DefineColunas({{"Código", &ItemEstornado::codigo, 6},
                           {"Descrição", &ItemEstornado::nome},
                           {"Estoque", &ItemEstornado::tipo, 8},
                           {"UN", &ItemEstornado::un, 3},
                           {"Quantidade", &ItemEstornado::quant, 9, decimaisDeQuantidade},
                           {"Usuário", &ItemEstornado::usuario, 16},
                           {"Data", &ItemEstornado::data, 17}});
}

void TFormEstMovInterna::defineColunas()
{
    using Item = ItemMovInterna;
    std::vector<tGrade<Item>::Coluna> colunas;
    const auto coluna = [&](bool visivel, tGrade<Item>::Coluna nova) {
        if (visivel)
            colunas.push_back(std::move(nova));
    };
    const auto deOutroUsuario = [this](const Item& item) { return item.codUser != m_mov.codUser; };
    coluna(true, {"Código", &Item::codigo, 6});
    coluna(tConfig::EstEmbalagemPorItem(), {"Cód. Barras", &Item::ean, 14});
    coluna(true, {"Descrição", &Item::nome});
    coluna(true, {"UN", &Item::un, 3});
    coluna(true, {"Quantidade", &Item::quant, 9, decimaisDeQuantidade});
    coluna(tConfig::EstGradeCor(), {"Grade", &Item::nomeGrade, 5});
    coluna(tConfig::EstGradeCor(), {"Cor", &Item::nomeCor, 7});
    coluna(tConfig::EstLote(),
           {"Lote", [](const Item& i) { return (i.nomeLote + " " + FormataData(i.validade)).trimmed(); }, 15});
    coluna(true, {"Unitário", &Item::unitario, 8, decimaisDeUnitario});
    coluna(true, {"Subtotal", &Item::subtotal, 9});
    coluna(tConfig::EstQuantLoc(), {"Ponto de Estoque", [this](const Item& i) { return m_pontos.value(i.local); }, 14});
    coluna(!boxEstLocalDest->isHidden(),
           {"Transf.Recursivo", [this](const Item& i) { return m_pontos.value(i.destino); }, 14});
    // Shown only while some line was entered by a user other than the movement's own.
    coluna(std::ranges::any_of(m_mov.itens, deOutroUsuario),
           {"Usuário", [](const Item& i) { return QString::number(i.codUser) + "." + i.nomeUser; }, 12});
    coluna(true, {"Dt./Hora Lançamento", &Item::data, 17});
    if (colunas.size() != grid->formatos().size())
        grid->DefineColunas(std::move(colunas));
}

void TFormEstMovInterna::carregaPontos()
{
    m_pontos = PontosDeEstoque(BancoCentral(), m_mov.filial);
    for (TCombo* caixa : {boxEstLocal, boxEstLocalDest}) {
        caixa->clear();
        caixa->addItems(m_pontos.values());
        // Qt selects the first entry when an empty box is filled. Index -1 undoes that, so a point
        // counts as chosen only when somebody chose it.
        caixa->setCurrentIndex(-1);
    }
    AcessarVisible({boxEstLocal, btnF2}, tConfig::EstQuantLoc());
}

PontosEscolhidos TFormEstMovInterna::pontosEscolhidos() const
{
    // A hidden box counts as point 0, whatever text it still holds.
    const auto ponto = [](const TCombo* caixa) { return caixa->isHidden() ? 0 : NumeroDoLocal(caixa->currentText()); };
    return {ponto(boxEstLocal), ponto(boxEstLocalDest)};
}

PontosEscolhidos TFormEstMovInterna::exigePontos(const QList<TCombo*>& caixas)
{
    for (TCombo* caixa : caixas) {
        // Only visible boxes without a choice are asked about, so points already chosen are kept.
        if (!caixa->isHidden() && caixa->currentIndex() < 0)
            caixa->setCurrentText(est_SolicitaPontoDeEstoque(m_pontos.values(), RotuloDe(caixa)->text().remove(u':')));
    }
    return pontosEscolhidos();
}

void TFormEstMovInterna::btnF2Click()
{
    if (!m_produto)
        recusa(edtCodigo, "Favor informar o campo \"Código\".");
    TCombo* caixa = focusWidget() == boxEstLocalDest ? boxEstLocalDest : boxEstLocal;
    if (const QString ponto = est_SelecionaLocalEstoque(m_produto->codigo); !ponto.isEmpty())
        ComboBoxLocate(caixa, ponto);
}

void TFormEstMovInterna::edtCodigoExit()
{
    // Must come first: the comparison and the search below use the linked document held in m_mov.
    leCabecalho();
    // What was found stays, with what was typed for it, unless a document given since then limits and prices it.
    const int vinculado = m_mov.referencias.vinculado;
    if (const int anterior = std::exchange(m_vinculadoDoProduto, vinculado); !m_produto || anterior != vinculado)
        pesquisaProduto();
    // Types with lancRotativo include the product as soon as it is found, with the quantity and
    // price shown, unless inclusion is disabled.
    if (m_produto && m_mov.tipo.lancRotativo && btnIncluir->isEnabled())
        btnIncluirClick();
}

void TFormEstMovInterna::pesquisaProduto()
{
    // Built before the fields are cleared, since mostraProduto({}) also overwrites the code.
    // Clearing first means that a failed search leaves no old product on screen.
    const PedidoDeProduto pedido = PedidoDeProdutoDe(m_mov, edtCodigo->texto());
    const auto anterior = m_produto;
    const auto convertida = m_quantConvertida;
    const Currency quant = edtQuant->Valor();
    mostraProduto({});
    mostraProduto(est_PesquisaProduto(BancoCentral(), pedido));
    // The typed quantity survives only for the same product with the same barcode factor, as under
    // another factor it would mean another amount. The price is not restored: the newly proposed
    // one stands.
    if (!anterior || !m_produto || anterior->codigo != m_produto->codigo || anterior->fatorEan != m_produto->fatorEan)
        return;
    edtQuant->SetValor(quant);
    // Without this, a quantity already converted from 2 to 24 would become 288 on the next exit.
    m_quantConvertida = convertida;
    mostraSubtotal();
}

void TFormEstMovInterna::passaAoProximoCampo()
{
    // Focus stays on the code until a product is found. An inclusion clears m_produto, so the next
    // code can be typed right away.
    if (focusWidget() != edtCodigo || m_produto)
        TFormRegLancto::passaAoProximoCampo();
}

void TFormEstMovInterna::mostraProduto(const std::optional<b_CheckCadEstoque>& produto)
{
    // No product is shown as an empty one, with the quantity set to 0 explicitly.
    const b_CheckCadEstoque exibido = produto.value_or(b_CheckCadEstoque{.quant = 0});
    edtCodigo->SetInteiro(exibido.codigo);
    // Assigned after the code is written, because the change handler of edtCodigo clears
    // m_produto.
    m_produto = produto;
    edtNome->setText(exibido.nome);
    edtUn->setText(exibido.un);
    const int casas = DecimaisNoEstoque(exibido);
    // Three decimals are widened to four for typing; other settings are used as they are.
    edtQuant->SetDecimais(casas == 3 ? 4 : casas);
    edtQuant->SetValor(exibido.quant);
    m_quantConvertida.reset();
    m_precoProposto = PrecoProposto(BancoCentral(), m_mov, exibido);
    edtUnitario->SetValor(m_precoProposto);
    lblSaldos->setText(saldosDe(exibido));
    mostraSubtotal();
}

void TFormEstMovInterna::edtQuantExit()
{
    if (!m_produto)
        return;
    // Unless another price was typed, it follows the quantity.
    if (const auto preco = PrecoPorQuantidade(BancoCentral(), m_mov, *m_produto, edtQuant->Valor());
        preco && edtUnitario->Valor() == std::exchange(m_precoProposto, *preco))
        edtUnitario->SetValor(*preco);
    // An empty m_quantConvertida differs from any value, so the first exit converts: 2 packages of
    // 12 become 24. A second exit finds 24 equal to 24 and leaves it; typing 3 gives 36.
    if (edtQuant->Valor() != m_quantConvertida) {
        edtQuant->SetValor(QuantidadeConvertida(*m_produto, edtQuant->Valor()));
        m_quantConvertida = edtQuant->Valor();
    }
    mostraSubtotal();
}

void TFormEstMovInterna::mostraSubtotal()
{
    // A temporary line does the sum, so the amount shown follows the same rule as the grid's
    // subtotal.
    const ItemMovInterna item{.quant = edtQuant->Valor(), .unitario = edtUnitario->Valor()};
    edtSubtotal->setText(m_produto ? CurrToStr2(item.subtotal()) : QString());
}

void TFormEstMovInterna::btnIncluirClick()
{
    validaCampoEmEdicao();
    Foca(edtCodigo);
    VerificaEdits({{edtMovto, "Movimento"}});
    if (!m_produto)
        recusa(edtCodigo, "Favor informar o campo \"Código\".");
    // The button may be clicked without passing the field.
    if (!edtQuant->isHidden())
        edtQuantExit();
    VerificaEdits({edtQuant, boxEstLocal, {boxEstLocalDest, "Transf.Recursivo"}});
    confereReferencias();
    leCabecalho();
    const PontosEscolhidos pontos = pontosEscolhidos();
    IncluiItemMovInterna(BancoCentral(), m_mov,
                         {.produto = *m_produto,
                          .quant = edtQuant->Valor(),
                          .unitario = edtUnitario->Valor(),
                          .local = pontos.local,
                          .destino = pontos.destino});
    // Reached only if the inclusion did not throw; otherwise the fields keep what was typed for
    // another attempt.
    mostraProduto({});
    mostraItens(m_mov.itens.size() - 1);
}

void TFormEstMovInterna::AtivarEdicaoDeItens(bool ativa)
{
    // A type bound to another store's exit never allows lines to be added by hand, though removing
    // them can still be enabled.
    btnIncluir->setEnabled(ativa && !m_mov.tipo.vinculoSaida);
    btnF3->setEnabled(ativa);
}

void TFormEstMovInterna::btnF3Click()
{
    // A line with key 0 is simply deleted; one with a key has to be reversed in the database. The
    // empty grid is tested first because atual() needs a line.
    if (grid->Vazia() || grid->atual()->chave == 0)
        TFormRegLancto::btnF3Click();
    else if (confirmaEstorno())
        estornaItem();
}

bool TFormEstMovInterna::confirmaEstorno()
{
    const QString aviso = AvisoDeEstorno(BancoCentral(), m_mov);
    const ItemMovInterna& item = *grid->atual();
    // A warning, if there is one, adds a first question that defaults to no. Both must be
    // accepted.
    return (aviso.isEmpty() || PerguntaDefNao(aviso + "\nDeseja estornar mesmo assim?"))
        && PerguntaSimNao("Confirma estorno de item?\nObs.:  A operação não poderá ser desfeita.\n" + item.nome
                          + item.tamanho() + ": " + CurrToStr(item.quant) + " " + item.un + ", a linha toda.");
}

void TFormEstMovInterna::estornaItem()
{
    // Taken before the reversal alters the movement. If nothing was pending, the snapshot is
    // renewed at the end so that the reversal does not count as an unsaved change; if something
    // was, the old snapshot stays and the form still counts as changed.
    const bool intacto = !alterado();
    const qint64 chave = grid->atual()->chave;
    // The database goes first: if it throws, the line stays on screen.
    EstornaItemMovInterna(BancoCentral(), m_mov, chave, LancamentoJaCorrigido(BancoCentral(), m_mov.numero, chave));
    procDelete();
    procAposExcluir();
    mostraEstornados();
    if (intacto)
        guardaRetrato();
    Alo("Concluído.");
}

void TFormEstMovInterna::procDelete()
{
    // Uses the grid's current row, so it must run before the grid is refilled. The product's code
    // is kept because its remaining lines may change price now that the total quantity is smaller.
    const int produto = m_mov.itens.takeAt(grid->indiceAtual()).codigo;
    ReprecificaPorQuantidade(BancoCentral(), m_mov.itens, produto, MudancaDeQuantidade::Reducao);
}

void TFormEstMovInterna::procAposExcluir()
{
    // With none of its lines left, the shipment has not been received.
    if (m_mov.itens.isEmpty() && m_mov.numero == 0)
        m_mov.origem = 0;
    mostraItens(grid->indiceAtual());
}

void TFormEstMovInterna::mostraEstornados()
{
    dbGrid->DefineLinhas(listaItensEstornados(BancoCentral(), m_salvo));
    dbGrid->setVisible(!dbGrid->Vazia());
}

void TFormEstMovInterna::mostraItens(int linha)
{
    // The columns depend on the lines and on which boxes are visible, so they are settled before
    // the grid is filled.
    defineColunas();
    grid->DefineLinhas(m_mov.itens);
    grid->vaiPara(linha);
    edtTotal->setText(CurrToStr2(m_mov.total()));
    Status("Registros: " + QString::number(m_mov.itens.size())
           + ", Quantidade de Produtos: " + fCurrStr(3, m_mov.quantidade()));
    // The lines were priced and checked under these; lines imported before they were given still need them.
    edtMovto->setEnabled(m_salvo == 0 && (grid->Vazia() || m_mov.tipo.codigo == 0));
    // Unlike the type, this stays open in a saved movement, as long as there are no lines or no
    // number was given.
    edtNumVinculado->setEnabled(grid->Vazia() || edtNumVinculado->inteiro() == 0);
}
