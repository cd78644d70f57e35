/*
 * Closes an order: takes back returned goods, spreads the amount due over the payment species and
 * hands the result to FechamentoPedido. That object, held in m_fechamento, owns the order, the
 * returned items and the rules. It exists only after carrega(), and the other handlers depend on
 * it. A change in the returns goes through AtualizaTotalItens(), which redraws the grid, locks or
 * frees the species, and passes on to edtDescAcresEspExit() and AtuTotalizadores().
 * ProcessarRelat() then checks the payment, collects the details of each species in its own dialog
 * and only after that runs the closing.
 */
#include "sales/forms/pedido/FormAt_PedFinal.h"

#include "core/Campos.h"
#include "core/Configuracao.h"
#include "core/Dados.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"
#include "sales/Razao.h"
#include "sales/forms/pedido/ConsultasDePreco.h"
#include "sales/forms/pedido/FormAt_PedLancto.h"
#include "sales/forms/pedido/FormsDePagamento.h"
#include "sales/pedido/CobrancaDaNota.h"
#include "stock/Produtos.h"

namespace {

// Takes a temporary dialog and returns the payment by value, so the answer outlives the dialog. A
// dialog left without confirming stops the whole closing with the given message.
auto detalhe(auto&& dialogo, const QString& semConfirmacao)
{
    if (!dialogo.exibe())
        AbortaComMsg(semConfirmacao);
    return dialogo.pagamento();
}

QString naoConfirmado(const QString& especie)
{
    return "Não é possível continuar.\nPagamento em " + especie + " não confirmado.";
}

} // namespace

// Only builds the screen. The order is read by carrega(), which runs again after the order is
// edited, while the stock locations are read just once, here.
TFormAt_PedFinal::TFormAt_PedFinal(int venda)
    : TFormConfRelat2("Fechamento de Pedido")
    , m_venda(venda)
    , m_locais(LocaisDeBaixa(BancoCentral()))
{
    setWindowTitle("Pedido");
    DefinePapel(edtModoPlano, "valores");
    monta({
        EmLinha({{"Número:", edtCodigo, 8},
                 {"Emissão:", edtData, 18},
                 {"Cliente:", edtNome},
                 {"Dt. Entrega:", edtDtEntrega, 11},
                 {"Total em Itens:", edtTotalItens, 12}}),
        EmLinha({{"Plano de Venda:", edtPlanoveNome, 20},
                 {" ", edtModoPlano},
                 {"Desc./Acrés.:", edtDescAcres, 9},
                 {"Entrada:", edtEntrada, 9},
                 {"Parcelas:", edtParcela, 5}}),
        montaDevolucao(),
        montaPagamento(),
    });
    defineColunas();
    botao("btnF1", "Visualizar Pedido", [this] { btnF1Click(); });
    // Kept in a member, unlike the other buttons, because carrega() hides it when the order can no
    // longer be changed.
    btnF4 = botao("btnF4", "Devolver Item", [this] { Foca(edtCodProd); });
    botao("btnF6", "Visualizar Receber", [this] { btnF6Click(); });
    SetTamanho(1010, 720);
}

QWidget* TFormAt_PedFinal::montaDevolucao()
{
    pnlDevoluc =
        Bloco({EmLinha({{"Código:", edtCodProd, 15},
                        {"Descrição:", edtNomeProd},
                        {"Qt.Devolvida:", edtQtProd, 10},
                        {" ", edtUnProd, 4},
                        {"Local para Baixa do Estoque:", edtEstoque, 22},
                        criaBotao(
                            "btnSalvaItemDevoluc", "Salvar", [this] { btnSalvaItemDevolucClick(); }, Qt::Key_F5)})});
    edtEstoque->setVisible(PedeLocalDeBaixa());
    DefinePapel(edtCodProd, "item");
    aoSair(edtCodProd, [this] { edtCodProdExit(); });
    // textEdited comes only from typing, not from setText(). The product found is thus forgotten
    // when the operator changes the code, but not when edtCodProdExit() replaces a barcode with
    // the product's code.
    aoSinal(edtCodProd, &QLineEdit::textEdited, [this] { m_produto = {}; });
    // clicked is not emitted by setChecked(), so AtualizaTotalItens() can set the box without
    // coming back into this handler.
    aoSinal(boxCredDev, &QCheckBox::clicked, [this] { boxCredDevClick(); });
    return Quadro("Devolução de Itens", {pnlDevoluc, gridItens, boxCredDev});
}

QWidget* TFormAt_PedFinal::montaPagamento()
{
    for (const QString& especie : especiesDoPedido) {
        m_especies[especie] = cria<TEditNum>("edt" + especie);
        // The species is captured by value, because the handler outlives the loop's reference.
        aoSair(m_especies[especie], [this, especie] { especieExit(especie); });
    }
    dica(m_especies[Especie::dinheiro], dinheiroNaGaveta);
    aoSair(edtDescAcresEsp, [this] { edtDescAcresEspExit(); });
    QList<TEditNum*> valores = m_especies.values();
    for (TEditNum* campo : std::as_const(valores << edtDescAcresEsp))
        campo->setSizePolicy(QSizePolicy::Expanding, campo->sizePolicy().verticalPolicy());
    DefinePapel(edtTotalGeral, "destaque");
    DefinePapel(lblBonificacao, "destaque");
    DefinePapel(edtFalta, "alerta");
    return Quadro({},
                  {EmLinha({{"Dinheiro:", m_especies[Especie::dinheiro]},
                            {"Cheque:", m_especies[Especie::cheque]},
                            {"Carteira/Boleto:", m_especies[Especie::carteira]},
                            {NomeNoPagamento(Especie::credito) + ":", m_especies[Especie::credito]},
                            {NomeNoPagamento(Especie::cartao) + ":", m_especies[Especie::cartao]},
                            {"Desc./Acrés.:", edtDescAcresEsp}}),
                   EmLinha({lblBonificacao,
                            ItemDeTela::folga(),
                            EmColuna({lblFrete, lblImpostos}),
                            {"Recebido", edtRecebido, 15},
                            {"Falta:", edtFalta, 15},
                            {"Total:", edtTotalGeral, 15}})});
}

void TFormAt_PedFinal::defineColunas()
{
    using Item = const t_ItensDev&;
    // Adds what is being returned now to what came back before. The "Total" column takes that
    // share off the sale: 3 pieces sold for 10.00 with 1 returned give 10.00 - 3.33 = 6.67, and
    // with all 3 returned 0.00.
    const auto devolvido = [](Item i) { return i.qtDevolvida + i.quant; };
    gridItens->DefineColunas({
        {"Código", &t_ItensDev::codProd, 6},
        {"Cód. Barras", &t_ItensDev::ean, 13},
        {"Descrição", &t_ItensDev::nome},
        {"Lote", &t_ItensDev::nomeLote, 7},
        {"Loc. Baixa do Estoque", [this](Item i) { return NomeDoLocal(m_locais, i.local); }, 15},
        {"Un.", &t_ItensDev::un, 4},
        {"Quantidade", &t_ItensDev::qtVendida, 8, decimaisDeQuantidade},
        {"Subtotal", &t_ItensDev::valorVendido, 9},
        {"Devolvido", devolvido, 8, 3},
        {"Total",
         [devolvido](Item i) { return i.valorVendido - RoundToCurr(2, i.valorVendido * devolvido(i) / i.qtVendida); },
         9},
    });
    // The columns are found by their headings, so a heading renamed above must be renamed here
    // too.
    gridItens->setColumnHidden(gridItens->colunaChamada("Cód. Barras"), !tConfig::EstEmbalagemPorItem());
    gridItens->setColumnHidden(gridItens->colunaChamada("Lote"), !tConfig::EstLote());
    gridItens->setColumnHidden(gridItens->colunaChamada("Loc. Baixa do Estoque"), !PedeLocalDeBaixa());
    // Marks only the rows with a quantity being returned now; earlier returns do not colour a row.
    gridItens->corDaLinha = [](Item i) { return i.quant > 0 ? Cores::laranja : QColor(); };
}

void TFormAt_PedFinal::carrega()
{
    // Replaces any earlier closing, so references taken from the old one must not be kept across
    // this call.
    const FechamentoPedido& fechamento = m_fechamento.emplace(FechamentoPedido(BancoCentral(), m_venda));
    const PagamentoDoPedido inicial = fechamento.pagamentoInicial();
    exibeCabecalho();
    for (const QString& especie : especiesDoPedido)
        m_especies[especie]->SetValor(inicial.valores[especie]);
    edtDescAcresEsp->SetValor(inicial.descAcres);
    // Must be set before AtualizaTotalItens(), which ends up comparing the amounts on screen with
    // it to decide whether a payment follows the total.
    m_aPagar = fechamento.pedido().total;
    edtDescAcresEsp->setEnabled(fechamento.editavel() && !fechamento.bonificacao());
    AcessarVisible({btnOK, pnlDevoluc, btnF4}, fechamento.editavel());
    AtualizaTotalItens();

    // Focus goes to the first species that has an amount and is accepted, or to cash if there is
    // none. When cash itself is not accepted, the grid takes the focus instead.
    const auto preenchida = std::ranges::find_if(especiesDoPedido, [&](const QString& especie) {
        return inicial.valores[especie] != 0 && fechamento.aceita(especie);
    });
    if (fechamento.aceita(Especie::dinheiro))
        Foca(m_especies[preenchida == especiesDoPedido.end() ? Especie::dinheiro : *preenchida]);
    else
        gridItens->setFocus();
}

void TFormAt_PedFinal::exibeCabecalho()
{
    const tve_Venda& pedido = m_fechamento->pedido();
    edtCodigo->setText(ComZeros(6, pedido.codOff));
    edtData->setText(FormataDataHora(pedido.data));
    edtNome->setText(pedido.pessoa.nome);
    edtDtEntrega->setText(FormataData(pedido.dtEntrega));
    // Before the discount and the down payment, which are shown beside it.
    edtTotalItens->setText(CurrToStr2(pedido.subtotal + pedido.entrada));
    edtPlanoveNome->setText(QString::number(pedido.plano.codigo) + "." + pedido.plano.nome);
    edtModoPlano->setText(m_fechamento->condicoesDoPlano());
    edtDescAcres->setText(CurrToStr2(pedido.descAcres));
    edtEntrada->setText(CurrToStr2(pedido.entrada));
    edtParcela->setText(QString::number(pedido.nParcelas));
    lblBonificacao->setVisible(m_fechamento->bonificacao());
    lblFrete->setVisible(pedido.frete != 0);
    lblFrete->setText("Frete, não incluído: " + CurrToStr2(pedido.frete));
    // The lookup takes a list of orders, here just this one. If the answer has no entry for it,
    // the value is zero and the label stays hidden.
    const Currency impostos = ImpostosNaoCobrados(BancoCentral(), {m_venda}).value(m_venda);
    lblImpostos->setVisible(impostos > 0);
    lblImpostos->setText("Substituição e IPI da NF-e, não incluídos: " + CurrToStr2(impostos));
    // The customer's open credit is shown beside the field only while the order is not closed.
    const bool comCredito = pedido.pessoa.creditoAberto != 0 && pedido.posicao != PosicaoPedido::fechado;
    RotuloDe(m_especies[Especie::credito])
        ->setText(NomeNoPagamento(Especie::credito)
                  + (comCredito ? " (" + CurrToStr2(pedido.pessoa.creditoAberto) + "): " : ":"));
}

void TFormAt_PedFinal::btnF1Click()
{
    // Reloading starts a new closing, so returns entered and amounts typed here are replaced by
    // what is read again.
    if (TFormAt_PedLancto(m_venda).exibe())
        carrega();
}

void TFormAt_PedFinal::btnF6Click()
{
    const QList<ReceberDoPedido> recebiveis = RecebiveisDoPedido(BancoCentral(), m_venda);
    if (recebiveis.isEmpty())
        AbortaComMsg("Registro não encontrado.");
    TFormAt_ReceberPedido(m_fechamento->pedido().codOff, recebiveis).exibe();
}

PagamentoDoPedido TFormAt_PedFinal::pagamento() const
{
    // Only the amounts come from the screen. The details of carteira, cheque, credit and card stay
    // empty until ProcessarRelat() asks for them.
    PagamentoDoPedido digitado{.descAcres = edtDescAcresEsp->Valor()};
    for (const QString& especie : especiesDoPedido)
        digitado.valores[especie] = m_especies[especie]->Valor();
    return digitado;
}

void TFormAt_PedFinal::especieExit(const QString& especie)
{
    // The answer is a message, empty when the amount is acceptable. A refused amount is zeroed and
    // the totals redone before the message, because the abort ends the method and the totals would
    // still count it.
    const QString recusado = FechamentoPedido::abaixoDoMinimo(especie, m_especies[especie]->Valor());
    if (!recusado.isEmpty())
        m_especies[especie]->SetValor(0);
    AtuTotalizadores();
    if (!recusado.isEmpty())
        AbortaComMsg(recusado);
}

void TFormAt_PedFinal::LiberaFormaPagto()
{
    for (const QString& especie : especiesDoPedido) {
        const bool livre = m_fechamento->aceita(especie);
        m_especies[especie]->setEnabled(livre);
        // While the order can be changed, a locked species goes back to what was already entered
        // for it, or to zero, so that no amount stays in a field the operator cannot reach. On an
        // order that cannot be changed the loaded amounts stay.
        if (!livre && m_fechamento->editavel())
            m_especies[especie]->SetValor(m_fechamento->jaLancado(especie).value_or(0));
    }
}

void TFormAt_PedFinal::AtuTotalizadores()
{
    const PagamentoDoPedido digitado = pagamento();
    const Currency devolvido = m_fechamento->temBoletos(PosicaoPedido::fechado) ? m_fechamento->devolvidoAntes() : 0;
    const bool aberto = m_fechamento->editavel();
    const Currency total = m_fechamento->totalAPagar(digitado.descAcres);
    // With 100.00 to pay, a discount of -10.00 and 60.00 received, 100.00 - 10.00 - 60.00 leaves
    // 30.00 missing. On an order that cannot be changed the same field shows the value returned
    // before, under another label.
    const Currency falta = aberto ? total + digitado.descAcres - digitado.recebido() : devolvido;
    edtTotalGeral->setText(CurrToStr2(total));
    RotuloDe(edtRecebido)->setText(aberto ? "Recebido" : "Valor Pago:");
    RotuloDe(edtFalta)->setText(aberto ? "Falta:" : "Devolvido:");
    edtRecebido->setText(CurrToStr2(aberto ? digitado.recebido() : m_fechamento->totalEmItens() - devolvido));
    edtFalta->setText(CurrToStr2(falta));
    // At zero or below both fields disappear, so a payment that covers the total shows neither.
    AcessarVisible({edtRecebido, edtFalta}, falta > 0);
}

void TFormAt_PedFinal::edtCodProdExit()
{
    // Without packaging per item the search fills only the two fields, and m_produto keeps its
    // defaults.
    if (!tConfig::EstEmbalagemPorItem()) {
        BuscaProduto(edtCodProd, edtNomeProd);
    } else if (m_produto.codigo == 0 || edtCodProd->texto() != QString::number(m_produto.codigo)) {
        m_produto = est_PesquisaProduto(BancoCentral(), {.texto = edtCodProd->texto(), .inativos = true})
                        .value_or(b_CheckCadEstoque());
        // The field may have held a barcode and now gets the product's code. The test above skips
        // a new search while that code stands; searching by it would lose which barcode, and so
        // which package, was typed.
        edtCodProd->SetInteiro(m_produto.codigo);
        edtNomeProd->setText((m_produto.nome + " " + est_PegaObsCodBarras(BancoCentral(), m_produto.ean)).trimmed());
    }
    const auto doProduto = [this](const t_ItensDev& item) { return item.codProd == edtCodProd->inteiro(); };
    // Read before the grid is searched, since the box is rewritten below with the location of the
    // row found. The search also makes that row the current one, which the following lines rely
    // on.
    const int escolhido = NumeroDoLocal(edtEstoque->currentText());
    // Of several locations the one that was chosen stays, also when the code is passed again.
    const bool daVenda = gridItens->Localiza([&](const t_ItensDev& item) {
        return PedeLocalDeBaixa() && doProduto(item) && NumeroDoLocal(item.local) == escolhido;
    }) || gridItens->Localiza(doProduto);
    edtUnProd->setText(daVenda ? unidadeDigitada() : QString());
    if (daVenda)
        edtEstoque->setCurrentText(NomeDoLocal(m_locais, gridItens->atual()->local));
    // Whole numbers only when the product is counted in pieces and no package was typed. A package
    // may be split: half of a box of 12 is 6 pieces.
    edtQtProd->SetDecimais(daVenda && gridItens->atual()->inteiro && m_produto.fatorEan == 1 ? 0 : 3);
}

QString TFormAt_PedFinal::unidadeDigitada() const
{
    const QList<tve_Itens>& itens = m_fechamento->pedido().itens;
    const auto embalagem = std::ranges::find(itens, m_produto.ean, &tve_Itens::eanEmb);
    // A package shows the unit of the order line sold under that barcode; anything else shows the
    // unit of the current row. The grid must therefore have a current row, which the caller
    // ensures by asking only when the product was found.
    return m_produto.fatorEan != 1 && embalagem != itens.end() ? embalagem->un : gridItens->atual()->un;
}

void TFormAt_PedFinal::btnSalvaItemDevolucClick()
{
    // F5 can be pressed with a field still being edited, so what it holds has to be taken in
    // before the quantity and the product are read.
    validaCampoEmEdicao();
    // The quantity is typed in packages and returned in pieces: 2 boxes with a factor of 12 become
    // 24.
    const Currency quant = edtQtProd->Valor() * m_produto.fatorEan;
    QList<t_ItensDev> doProduto = m_fechamento->itens();
    doProduto.removeIf([this](const t_ItensDev& item) { return item.codProd != edtCodProd->inteiro(); });
    // Focus is placed ahead of each check that may stop the method: on the quantity for the
    // multiple, then on the code for what devolve() may refuse.
    Foca(edtQtProd);
    ConfereMultiploDevolvido(doProduto, quant);
    Foca(edtCodProd);
    // A single piece's barcode is its code, unless the order has it under that barcode.
    const bool porCodBarras = m_produto.fatorEan != 1
        || std::ranges::any_of(doProduto, [this](const t_ItensDev& item) { return item.ean == m_produto.ean; });
    const int linha = m_fechamento->devolve({.codProd = edtCodProd->inteiro(),
                                             .grade = m_produto.grade,
                                             .cor = m_produto.cor,
                                             .ean = porCodBarras ? m_produto.ean : QString(),
                                             .local = edtEstoque->currentText(),
                                             .quant = quant});
    edtCodProd->setText({});
    edtNomeProd->clear();
    edtUnProd->clear();
    edtQtProd->SetValor(0);
    // Clearing the code with setText() does not emit textEdited, so the product is forgotten here
    // by hand. Otherwise its factor would apply to the next quantity.
    m_produto = {};
    // With invoiced boletos the returned value can also be settled in them, so the operator has to
    // choose. A bonus order is never asked.
    if (m_fechamento->temDevolucao() && !m_fechamento->bonificacao()
        && m_fechamento->temBoletos(PosicaoPedido::faturado))
        m_fechamento->escolheAcerto();
    AtualizaTotalItens();
    // Comes after AtualizaTotalItens(), which sets the grid's rows again.
    gridItens->vaiPara(linha);
}

void TFormAt_PedFinal::boxCredDevClick()
{
    // With invoiced boletos a click opens the choice instead of switching between credit and cash.
    // The tick the click made does not count: AtualizaTotalItens() sets the box again from the
    // settlement chosen.
    if (m_fechamento->temBoletos(PosicaoPedido::faturado))
        m_fechamento->escolheAcerto();
    else
        m_fechamento->acerto = boxCredDev->isChecked() ? AcertoDaDevolucao::Credito : AcertoDaDevolucao::Dinheiro;
    AtualizaTotalItens();
}

void TFormAt_PedFinal::AtualizaTotalItens()
{
    using enum AcertoDaDevolucao;
    const AcertoDaDevolucao acerto = m_fechamento->acerto;
    gridItens->DefineLinhas(m_fechamento->itens());
    boxCredDev->setVisible(m_fechamento->temDevolucao() && !m_fechamento->bonificacao());
    // Anything but cash ticks the box, also a choice still to be made, which the last of the texts
    // below asks for.
    boxCredDev->setChecked(acerto != Dinheiro);
    boxCredDev->setText(!m_fechamento->temBoletos(PosicaoPedido::faturado) ? "Gerar crédito do valor devolvido."
                            : acerto == Credito                            ? "1 - Gerar crédito do valor devolvido."
                            : acerto == Boletos                            ? "2 - Acertar valor nos boletos."
                                                : "Escolha a operação de pagamento do valor devolvido");
    // Comes before the totals, because locking a species can change its amount, and the next call
    // adds up what the fields hold.
    LiberaFormaPagto();
    edtDescAcresEspExit();
}

void TFormAt_PedFinal::edtDescAcresEspExit()
{
    const Currency descAcres = edtDescAcresEsp->Valor();
    const Currency aPagar = m_fechamento->totalAPagar(descAcres) + descAcres;
    // When the returns are settled in the boletos, the carteira amount is worked out from them and
    // not from what was typed.
    if (m_fechamento->acertaBoletos())
        m_especies[Especie::carteira]->SetValor(m_fechamento->boletosAcertados(descAcres));
    else
        acompanhaTotal(aPagar);
    // Updated only after acompanhaTotal(), which needs the previous amount to tell whether the
    // order was fully paid before the change.
    m_aPagar = aPagar;
    AtuTotalizadores();
}

void TFormAt_PedFinal::acompanhaTotal(Currency aPagar)
{
    const PagamentoDoPedido digitado = pagamento();
    // Only a payment that matched the old amount exactly follows the new one. With 100.00 in cash
    // for 100.00, a discount of -10.00 brings the cash to 90.00; had 80.00 been typed, it would
    // stay.
    if (digitado.recebido() != m_aPagar)
        return;
    // While all the goods are back no amount tells which it was.
    if (m_aPagar != 0)
        m_pagaTudo = digitado.valores.key(m_aPagar);
    // A payment split as 60.00 and 40.00 matches no single species, so the key is empty and
    // neither part moves. An amount below the species' minimum is not filled in either.
    if (!m_pagaTudo.isEmpty() && m_fechamento->aceita(m_pagaTudo)
        && FechamentoPedido::abaixoDoMinimo(m_pagaTudo, aPagar).isEmpty())
        m_especies[m_pagaTudo]->SetValor(aPagar);
}

void TFormAt_PedFinal::ProcessarRelat()
{
    FechamentoPedido& fechamento = *m_fechamento;
    // The operator gets one more chance to choose how the returned value is settled. The screen is
    // refreshed before the payment is read, because the choice can change the amounts; if it is
    // still open, the closing stops.
    if (fechamento.faltaAcerto()) {
        fechamento.escolheAcerto();
        AtualizaTotalItens();
        if (fechamento.faltaAcerto())
            AbortaComMsg("Informe o que será feito do valor devolvido.");
    }
    const tve_Venda& pedido = fechamento.pedido();
    PagamentoDoPedido pago = pagamento();
    // A copy of the amounts as typed, so the detail dialogs open with them whatever the checks do
    // to pago.
    const ValoresPorEspecie valores = pago.valores;
    Foca(m_especies[Especie::dinheiro]);
    fechamento.confere(pago);
    fechamento.libera(pago);

    // A detail dialog opens only for the species that need one, and leaving any of them
    // unconfirmed stops the method before ProcessaFechamento(). The existing receivables are
    // passed along only when the returns are settled in the boletos.
    if (fechamento.pedeDetalhe(pago, Especie::carteira))
        pago.carteira =
            detalhe(TFormAt_PedPagtoCC(pedido, valores[Especie::carteira],
                                       fechamento.acertaBoletos() ? fechamento.recebiveis() : QList<ReceberDoPedido>()),
                    "Dados para pagamento em Carteira não confirmado.");
    if (fechamento.pedeDetalhe(pago, Especie::cheque))
        pago.cheque = detalhe(TFormAt_PedPagtoCH(pedido, valores[Especie::cheque]), naoConfirmado("Cheque"));
    if (fechamento.pedeDetalhe(pago, Especie::credito))
        pago.credito =
            detalhe(TFormAt_PedPagtoCR(pedido.pessoa.codigo, valores[Especie::credito]), naoConfirmado("Crédito"));
    if (fechamento.pedeDetalhe(pago, Especie::cartao))
        pago.cartao = detalhe(TFormAt_PedPagtoCT(pedido, valores[Especie::cartao]), naoConfirmado("Cartão"));

    // Taken before the closing runs, so the refund rests on the state the operator has just
    // confirmed.
    const Currency reembolso = fechamento.reembolso(pago.descAcres);
    const bool completo = fechamento.ProcessaFechamento(pago);
    // What failed beside it has been told by now, and would be taken for the closing.
    Alo(QString("Pedido nº %1 fechado%2.").arg(pedido.codOff).arg(completo ? " com sucesso" : ""));
    if (reembolso > 0)
        Alo("Devolva ao cliente R$ " + CurrToStr2(reembolso)
            + " em dinheiro, pela mercadoria devolvida.\n"
              "Se saírem da gaveta, registre uma \"Sangria\" no caixa.");
    // Both notices are asked for after the closing, and an empty one is not shown.
    if (const QString aviso = fechamento.avisoDosBoletos(); !aviso.isEmpty())
        Alo(aviso);
    if (const QString aviso = fechamento.avisoDaNfe(); !aviso.isEmpty())
        MsgAtencao(aviso);
    conclui();
}
