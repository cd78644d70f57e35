/*
 * Three dialogs work the same way: the constructor lays out the screen and connects the handlers
 * that run when a field is left, and ProcessarRelat() checks the fields again before conclui().
 * Refusals leave by an exception, so conclui() is reached only when no check has thrown. The
 * answer stays in the dialog, and the caller reads it through filial(), item() or pedido(). The
 * closing dialog has the most state: its handlers keep m_pedido in step with the discount and the
 * instalments, since the species on offer are worked out from it, while the other fields are taken
 * in by ProcessarRelat().
 */
#include "sales/forms/pedido/DialogosDoPedido.h"

#include "core/Campos.h"
#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/Sessao.h"
#include "core/forms/FormConsulta.h"
#include "finance/Financ.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"
#include "sales/FormasPrevistas.h"
#include "sales/pedido/Carteira.h"
#include "sales/pedido/Lancamento.h"
#include "stock/forms/QuantidadeDoItem.h"

namespace {

/// What an order of that nature lacks, since one letter typed in its field is enough to choose it.
QString avisoDaNatureza(const QString& tipo)
{
    // An empty answer means there is nothing to warn of, and the closing dialog then leaves its
    // confirmation question as it was.
    return tipo == TipoPedido::bonificacao ? "Bonificação: o cliente não será cobrado."
        : tipo == TipoPedido::outros       ? "Outros: o pedido não terá NF-e."
                                           : QString();
}

QString nomeNaTela(const QString& especie)
{
    // Boleto and carteira have a box each in the closing dialog, so boleto needs a label of its
    // own here.
    return especie == Especie::boleto ? "Boleto" : NomeNoPagamento(especie);
}

} // namespace

TFormAt_PedConfirmaOrc::TFormAt_PedConfirmaOrc()
    : TFormConfRelat2("Pedido", "Assistente para Confirmação de Orçamento.")
{
    monta({
        EmLinha({{"Número:", edtCodigo},
                 {"Emissão:", edtEmissao, 18},
                 {"Validade:", edtDtValid, 11},
                 {"Posição:", edtPosicao, 12}}),
        EmLinha({{"Cliente:", edtNomeResp}, {"Total:", edtTotal, 12}}),
        EmLinha({{"Filial para o Pedido:", edtCodfil}, {" ", edtNomeFil}}),
    });
    // Hiding the store does not empty it: edtCodigoExit() still writes the quote's store there,
    // and filial() still reads it.
    AcessarVisible({edtCodfil, edtNomeFil}, MultiLojas() && UsuarioTemAcesso("nOutFilSelect"));
    aoSair(edtCodigo, [this] { edtCodigoExit(); });
    aoSair(edtCodfil, [this] { SQL_Browser(Dados::tFiliais, {{"codigo", edtCodfil}, {"nome", edtNomeFil}}); });
}

int TFormAt_PedConfirmaOrc::filial() const
{
    // An empty or zero store falls back to the current one. With several stores a typed 3 gives 3;
    // with a single store whatever the field holds is ignored.
    return MultiLojas() && edtCodfil->inteiro() > 0 ? edtCodfil->inteiro() : CodFilialAtual();
}

void TFormAt_PedConfirmaOrc::edtCodigoExit()
{
    // Pairs of column and field, shared by the direct lookup and the browse list, so both fill the
    // same fields.
    const DestinosDeBusca destinos{{"codigo", edtCodigo}, {"nomeresp", edtNomeResp}, {"emissao", edtEmissao},
                                   {"total", edtTotal},   {"posicao", edtPosicao},   {"dtvalid", edtDtValid},
                                   {"codfil", edtCodfil}};
    // The typed number is tried first, and the list opens only when that finds nothing. The filter
    // for open quotes belongs to the list alone; a number typed by hand goes through
    // ConfereOrcamento() in ProcessarRelat().
    if (!PreencheBusca(Dados::tOrcPed, destinos))
        SQL_Browser(Dados::tOrcPed, destinos, {.filtro = OrcamentosAbertos()});
    // Comes last because it looks up the store code that the quote has just filled in.
    PreencheBusca(Dados::tFiliais, {{"codigo", edtCodfil}, {"nome", edtNomeFil}});
}

void TFormAt_PedConfirmaOrc::ProcessarRelat()
{
    // Focus moves before the checks, so that a quote refused by ConfereOrcamento() leaves the
    // operator on its number.
    Foca(edtCodigo);
    VerificaEdits({edtCodigo, {edtCodfil, "Filial"}});
    ConfereOrcamento(BancoCentral(), orcamento());
    conclui();
}

// The line's discount is rebuilt as an amount, the difference between its total and the rounded
// quantity times price. With 3 at 10.00 and a total of 27.00 it is 27.00 - 30.00 = -3.00, so a
// discount is negative and a surcharge positive.
TFormAt_PedLancto_AlteraItem::TFormAt_PedLancto_AlteraItem(int numeroDoPedido, const tve_Itens& linha)
    : TFormConfRelat2(linha.nome, "Alteração de Lançamento de Item em Pedido de Venda")
    , m_item{.quant = linha.quant,
             .unitario = linha.unitario,
             .descAcres = {linha.total - RoundToCurr(2, linha.quant * linha.unitario)}}
{
    setWindowTitle("Pedido nº " + ComZeros(4, numeroDoPedido));
    // These labels get their text once, so the "Atual" row keeps showing the line as it came in
    // while m_item changes.
    const auto atual = [this](const char* nome, const QString& texto) {
        auto* visor = cria<TVisor>(nome, Qt::AlignRight);
        visor->setText(texto);
        return visor;
    };
    monta({
        Quadro("Atual:",
               {EmLinha({{"Quantidade:", atual("lblQuant", fCurrStr(3, m_item.quant)), 11},
                         {"Unitário:", atual("lblUnitario", CurrToStr2(m_item.unitario)), 11},
                         {"Desc./Acrés.:", atual("lblDescAcres", CurrToStr2(m_item.descAcres.valor))},
                         {"Total:", atual("lblTotal", CurrToStr2(m_item.total())), 12}})}),
        Quadro("Ajuste:",
               {EmLinha({{"Quantidade:", edtQuant, 11},
                         {"Unitário:", edtUnitario, 11},
                         {"Tipo:", BoxTpDescAcres, 5},
                         {"Desc./Acrés.:", edtDescAcres, 11},
                         {"Total:", edtTotal, 12}})}),
    });
    exibeItem();
    // Only a line with factor 1 and a whole quantity has its field fitted to the product. A
    // quantity of 2.000 passes the test; 2.500 does not, and the field keeps its three decimals.
    if (linha.fator == 1 && linha.quant == TruncToCurr(0, linha.quant))
        AjustaAoProduto(edtQuant, linha.codProd);
    for (TEditNum* campo : {edtQuant, edtUnitario, edtDescAcres})
        aoSair(campo, [this] { calcula(); });
    // The same number means something else under the other type: -5 on 30.00 is 5.00 off as "$"
    // but 1.50 off as "%". The discount therefore starts again from zero and the total shows the
    // gross value. m_item itself changes only at the next calcula().
    aoMudar(BoxTpDescAcres, [this] {
        edtDescAcres->SetValor(0);
        edtTotal->setText(CurrToStr2(RoundToCurr(2, m_item.quant * m_item.unitario)));
    });
}

void TFormAt_PedLancto_AlteraItem::calcula()
{
    // Kept aside because the next assignment overwrites m_item, and voltaAoPreco() needs the price
    // from before it.
    const Currency preco = m_item.unitario;
    // A new quantity drops the discount, which was given for the old one. The comparison is with
    // the last calculated quantity, not the original line, so a discount typed afterwards survives
    // the next pass.
    const bool outraQuantidade = edtQuant->Valor() != m_item.quant;
    m_item = {.quant = edtQuant->Valor(),
              .unitario = edtUnitario->Valor(),
              .descAcres = {outraQuantidade ? 0 : edtDescAcres->Valor(), BoxTpDescAcres->currentIndex() == 1}};
    m_item.voltaAoPreco(preco);
    exibeItem();
}

void TFormAt_PedLancto_AlteraItem::exibeItem()
{
    edtQuant->SetValor(m_item.quant);
    edtUnitario->SetValor(m_item.unitario);
    // False and true map to the positions of "$" and "%", the order calcula() relies on when it
    // reads the box. The type goes in before the value: should the box's change handler run, it
    // zeroes the discount, and the next line puts it back.
    BoxTpDescAcres->setCurrentIndex(m_item.descAcres.percentual);
    edtDescAcres->SetValor(m_item.descAcres.valor);
    edtTotal->setText(CurrToStr2(m_item.total()));
}

void TFormAt_PedLancto_AlteraItem::ProcessarRelat()
{
    VerificaEdits({edtQuant, edtUnitario});
    // The last field may not have been left yet, so what it holds is taken in here before the
    // dialog concludes.
    calcula();
    conclui();
}

TFormAt_PedFechto::TFormAt_PedFechto(const tve_Venda& pedido, OpcoesDaFinalizacao opcoes)
    : TFormConfRelat2("Fechamento do Pedido de Venda",
                      opcoes.alteravel ? "Informe os dados abaixo e pressione \"Processar\" para finalizar." : "")
    , m_pedido(pedido)
    , m_alteravel(opcoes.alteravel)
{
    setWindowTitle("Finalização do Pedido");
    // Must come before the screen is filled, since the values shown and the later discount are
    // worked out from the totals in m_pedido.
    vnd_TotalizaVenda(m_pedido);
    if (const QString aviso = avisoDaNatureza(m_pedido.tipo); !aviso.isEmpty())
        setPergunta(aviso + "\nDados OK?", false);
    boxFechto->setChecked(opcoes.fechaEmSeguida);
    // The order of these three matters: exibePedido() marks the species stored in the order, and
    // ofereceEspecies() then clears those not allowed. The handlers are connected only afterwards,
    // so loading the values cannot set them off.
    montaTela();
    exibePedido();
    ofereceEspecies();

    // Leaving the zeroed discount by hand brings the total back to the subtotal at once and makes
    // zero the accepted discount.
    aoMudar(boxDescAcres, [this] {
        edtDescAcres->SetValor(0);
        edtDescAcresExit();
    });
    aoSair(edtDescAcres, [this] { edtDescAcresExit(); });
    // The number goes into m_pedido first, because ofereceEspecies() works from the order and not
    // from the field.
    aoSair(edtParc, [this] {
        m_pedido.nParcelas = edtParc->inteiro();
        ofereceEspecies();
    });
    QCheckBox *const boxBo = m_formas[Especie::boleto], *const boxCc = m_formas[Especie::carteira];
    // Boleto and carteira exclude each other. Marking one clears the other; clearing one leaves
    // the other as it is, so the second handler that this sets off changes nothing and the pair
    // does not loop.
    for (const auto& [caixa, oposta] : {std::pair(boxBo, boxCc), std::pair(boxCc, boxBo)})
        aoMudar(caixa, [caixa, oposta] { oposta->setChecked(oposta->isChecked() && !caixa->isChecked()); });
    for (QCheckBox* caixa : m_formas)
        aoMudar(caixa, [this] { avisaQueFaltaCobrar(); });
    // The handlers were not yet connected while the marks were loaded, so the first state of the
    // notice is worked out here.
    avisaQueFaltaCobrar();
    dica(edtEntrada, dinheiroNaGaveta);
    // A dialog that only shows has its body disabled and its OK button hidden, which leaves Cancel
    // to take the focus.
    Foca(m_alteravel ? static_cast<QWidget*>(edtDtEntrega) : btnCancelar);
}

QMap<QString, QCheckBox*> TFormAt_PedFechto::criaFormas()
{
    // Runs while the members are being initialised, before the constructor's body. Later lookups
    // go through a const map, where a species missing here would give a null box, so they must use
    // species that FormasDoPedido() lists.
    QMap<QString, QCheckBox*> formas;
    for (const FormaPrevista& forma : FormasDoPedido())
        formas[forma.especie] =
            cria<QCheckBox>("box" + forma.especie.left(1) + forma.especie.mid(1).toLower(), nomeNaTela(forma.especie));
    return formas;
}

void TFormAt_PedFechto::montaTela()
{
    QBoxLayout* formas = EmLinha({});
    // Each box goes in just before the row's last item. With one item there, the first box lands
    // at 0 and the next at 1, which keeps the order of FormasDoPedido().
    for (const FormaPrevista& forma : FormasDoPedido())
        formas->insertWidget(formas->count() - 1, m_formas[forma.especie]);
    DefinePapel(edtVTotal, "destaque");
    DefinePapel(edtTratPagto, "valores");
    DefinePapel(lblRestricoes, "alerta");
    DefinePapel(lblInfoFechamento, "dica");
    DefinePapel(lblFrete, "dica");
    DefinePapel(lblFechto, "dica");
    monta({
        EmLinha({{"Valor Bruto:", edtTotalBruto, 13},
                 {"Total Tabelado:", edtTotalItens, 13},
                 {"Tipo:", boxDescAcres, 5},
                 {"(-)Desc./Acrés.:", edtDescAcres, 13},
                 {"Valor Total:", edtVTotal, 13}}),
        EmLinha({{"Entrada:", edtEntrada, 13},
                 {"Parc.:", edtParc, 5},
                 {"Dt. Entrega:", edtDtEntrega},
                 {"Frete:", edtFrete, 13},
                 {" ", lblFrete}}),
        {"Disponibilidade:", edtTratPagto},
        Quadro("Meios de Pagamento", {formas, lblRestricoes}),
        boxEntrega,
        boxFechto,
        lblFechto,
        boxConfirmaPedExterno,
        lblInfoFechamento,
        ItemDeTela::folga(),
    });
    const bool externo = m_pedido.posicao == PosicaoPedido::externo;
    const bool exigeRomaneio = ConfigLigada("AtTravarSemRomaneio");
    boxConfirmaPedExterno->setVisible(externo);
    boxFechto->setVisible(!externo && m_alteravel);
    // The notice comes and goes as species are marked. Its space is reserved so that the rows
    // below do not jump, but not where the closing box is hidden, since the notice never shows
    // there.
    QSizePolicy tamanho = lblFechto->sizePolicy();
    tamanho.setRetainSizeWhenHidden(!externo && m_alteravel);
    lblFechto->setSizePolicy(tamanho);
    boxFechto->setEnabled(!exigeRomaneio && UsuarioTemAcesso(direitoDeFecharPedidos));
    // The database is asked about the delivery list only when the setting demands one.
    lblInfoFechamento->setVisible(exigeRomaneio && !PedidoEmRomaneio(BancoCentral(), m_pedido.codigo));
    // What was paid down under another plan still counts, and must be there to be taken out.
    AcessarVisible({edtEntrada}, m_pedido.plano.aPrazo() || m_pedido.entrada != 0);
    AcessarVisible({edtParc}, m_pedido.plano.aPrazo());
    // What an order has from another plan can always be taken off.
    AcessarEnabled({boxDescAcres, edtDescAcres}, m_pedido.plano.descMaxP != 0 || m_pedido.descAcres != 0);
    AcessarVisible({edtTotalBruto, btnOK}, m_alteravel);
    pnlCorpo->setEnabled(m_alteravel);
    // ofereceEspecies() shows it again when there are restrictions; in a dialog that only shows,
    // it returns early and the label stays hidden.
    lblRestricoes->hide();
}

void TFormAt_PedFechto::exibePedido()
{
    edtTotalBruto->setText(CurrToStr2(m_pedido.valorBruto));
    edtTotalItens->setText(CurrToStr2(m_pedido.subtotal));
    edtDescAcres->SetValor(m_pedido.descAcres);
    edtVTotal->setText(CurrToStr2(m_pedido.total));
    // A suggestion is made only while the order can be changed; otherwise the stored down payment
    // is shown.
    edtEntrada->SetValor(m_alteravel ? EntradaSugerida(m_pedido) : m_pedido.entrada);
    edtParc->SetInteiro(m_pedido.nParcelas);
    edtDtEntrega->SetData(m_pedido.dtEntrega);
    edtFrete->SetValor(m_pedido.frete);
    boxEntrega->setChecked(m_pedido.entrega);
    const bool temBanco = m_pedido.pessoa.atBanco != 0;
    edtTratPagto->setText(CondicoesDoPlano(m_pedido.plano) + (temBanco ? " <<BOLETO BANCÁRIO>>" : ""));
    DefineEstado(edtTratPagto, "sinal", temBanco ? "negativo" : "");
    // Each species carries a pointer to its flag in the order. comEspecies() uses the same
    // pointers to write the marks back.
    for (const FormaPrevista& forma : FormasDoPedido())
        m_formas[forma.especie]->setChecked(m_pedido.*forma.marca);
}

void TFormAt_PedFechto::ofereceEspecies()
{
    // The marks then stay as stored, even for a species that would not be offered now.
    if (!m_alteravel)
        return;
    const EspeciesOferecidas especies = EspeciesDoPedido(BancoCentral(), m_pedido);
    const std::pair<QString, EspecieOferecida> ofertas[] = {{Especie::cheque, especies.cheque},
                                                            {Especie::carteira, especies.carteira},
                                                            {Especie::boleto, especies.boleto},
                                                            {Especie::cartao, especies.cartao},
                                                            {Especie::credito, especies.credito}};
    // Adding a species stops the build here until it joins the list above. Cash is left out, so
    // its box is never disabled by this method.
    static_assert(std::size(ofertas) == Especie::quantas - 1, "All that an order may foresee, but for cash.");
    QStringList restricoes;
    int numero = 0;
    for (const auto& [codigo, especie] : ofertas) {
        QCheckBox* caixa = m_formas[codigo];
        // The number follows the position in the list and not the count of restrictions: if only
        // boleto has one, it is shown as "(3)", both on its box and in the text below.
        const QString nome = nomeNaTela(codigo), marca = QString("(%1)").arg(++numero);
        caixa->setEnabled(especie.permitida);
        // A species that stops being allowed loses its mark, and does not get it back if a later
        // discount or number of instalments allows it again.
        caixa->setChecked(caixa->isChecked() && especie.permitida);
        caixa->setText(especie.restricoes.isEmpty() ? nome : nome + " " + marca);
        if (!especie.restricoes.isEmpty())
            restricoes << marca + " - Restrições: " + especie.restricoes;
    }
    lblRestricoes->setText(restricoes.join(u'\n'));
    lblRestricoes->setVisible(!restricoes.isEmpty());
}

tve_Venda TFormAt_PedFechto::comEspecies() const
{
    // Works on a copy, so asking for the notice does not write the marks into m_pedido; only
    // ProcessarRelat() does that.
    tve_Venda pedido = m_pedido;
    for (const FormaPrevista& forma : FormasDoPedido())
        pedido.*forma.marca = m_formas[forma.especie]->isChecked();
    return pedido;
}

void TFormAt_PedFechto::avisaQueFaltaCobrar()
{
    // isHidden() is used because isVisible() is false for every child until the dialog itself is
    // on screen, and this first runs in the constructor.
    lblFechto->setVisible(!boxFechto->isHidden() && m_pedido.tipo != TipoPedido::bonificacao
                          && !CobraAoFaturar(comEspecies()));
}

void TFormAt_PedFechto::edtDescAcresExit()
{
    const DescAcres digitado{edtDescAcres->Valor(), boxDescAcres->currentIndex() == 1};
    // The check gets a copy, so a refusal leaves m_pedido as it was. Only the supervisor's code is
    // taken from it afterwards.
    tve_Venda pedido = m_pedido;
    // Zero needs no approval, and neither does the discount already accepted. This keeps
    // ProcessarRelat() from asking again when it repeats this step.
    if (digitado.valor != 0 && digitado != m_aceito && !vnd_CheckDescTotal(pedido, digitado)) {
        Foca(edtDescAcres);
        throw Abortado();
    }
    m_aceito = digitado;
    m_pedido.codSup = pedido.codSup;
    // Starts from the subtotal each time, so leaving the field twice does not apply the discount
    // twice. The order stores the difference as an amount, also for a percentage: a total of
    // 180.00 on a subtotal of 200.00 gives -20.00.
    m_pedido.total = digitado.aplicadoA(m_pedido.subtotal);
    m_pedido.descAcres = m_pedido.total - m_pedido.subtotal;
    edtVTotal->setText(CurrToStr2(m_pedido.total));
    ofereceEspecies();
}

void TFormAt_PedFechto::ProcessarRelat()
{
    // The discount field may not have been left yet. If the discount is refused, the exception
    // ends the processing here.
    edtDescAcresExit();
    VerificaEdits({{edtParc, "Parcelas"}, {edtDtEntrega, "Data de Entrega"}});
    // The instalments count from it, and a wrong year would make them overdue at once.
    const QDate entrega = edtDtEntrega->Data();
    // Only a date changed in this dialog is questioned; one that the order already had passes
    // without asking.
    if (entrega != m_pedido.dtEntrega && entrega < m_pedido.data.date()
        && !PerguntaDefNao("A data de entrega é anterior à do pedido.\nDeseja continuar?")) {
        Foca(edtDtEntrega);
        throw Abortado();
    }
    m_pedido.nParcelas = edtParc->inteiro();
    m_pedido.entrada = edtEntrada->Valor();
    m_pedido.dtEntrega = entrega;
    m_pedido.frete = edtFrete->Valor();
    m_pedido.entrega = boxEntrega->isChecked();
    m_pedido = comEspecies();
    // From the button Enter would only ask the same again.
    if (EspeciesPrevistas(m_pedido).isEmpty())
        Foca(m_formas[Especie::dinheiro]);
    // Sees the order complete with all that was typed. If it throws, the dialog does not conclude,
    // and the next attempt takes the fields in again.
    ConfereFinalizacao(m_pedido);
    // Done after the check, which therefore still sees the order as external.
    if (boxConfirmaPedExterno->isChecked())
        m_pedido.posicao = PosicaoPedido::aberto;
    conclui();
}
