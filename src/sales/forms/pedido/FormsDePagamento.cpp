/*
 * Takes the payment of an order in portfolio instalments, cheques, customer credits or cards, and
 * lists an order's receivables in a form of its own. The payment forms share one cycle: the fields
 * make up an entry, m_pagamento takes it through inclui, and LimpaGets redraws the grid from
 * m_pagamento and reports what is still missing. The grid is only a view, so a change goes to
 * m_pagamento and is followed by LimpaGets. For cheques, credits and cards the form itself calls
 * btnF7Click once the value is covered.
 */
#include "sales/forms/pedido/FormsDePagamento.h"

#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/forms/Dialogos.h"
#include "core/forms/FormConsulta.h"
#include "finance/forms/CtrlChequeReg.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"
#include "sales/pedido/Lancamento.h"
#include "sales/pedido/Pedidos.h"

namespace {

// A value of 100.00 with 30.00 missing shows 70.00 entered; with an excess of 10.00, which comes
// as -10.00, it shows 110.00 entered and zero missing.
QString andamento(Currency valor, Currency restante)
{
    return "Total: " + CurrToStr2(valor) + "     Lançado: " + CurrToStr2(valor - restante)
        + "     Falta: " + CurrToStr2(std::max<Currency>(0, restante));
}

} // namespace

TFormAt_PedPagtoCC::TFormAt_PedPagtoCC(const tve_Venda& pedido, Currency valor, const QList<ReceberDoPedido>& acertados)
    : TFormAt_PedPagto("Lançamento em Carteira", CarteiraProposta(pedido, valor, acertados))
{
    if (!acertados.isEmpty())
        SetTitulo(windowTitle(), "Acerto de valores: os documentos mantêm o vencimento e o portador.");
    // An instalment carries only the number of its portador, so the names are gathered here for
    // the grid's column; a number without a known name shows just the number and a dot.
    for (const ReceberDoPedido& receber : acertados)
        m_portadores[receber.portador] = receber.nomePortador;
    using Parcela = const tParcelaCarteira&;
    grid->DefineColunas({{"Vencimento", &tParcelaCarteira::Vencto, 12},
                         {"Valor", &tParcelaCarteira::Valor, 12},
                         {"Portador", [this](Parcela p) {
                              return QString::number(p.Portador) + "." + m_portadores.value(p.Portador);
                          }}});
    TBotao* btnIncluir = criaBotao(
        "btnIncluir", "Incluir", [this] { btnIncluirClick(); }, Qt::Key_F5);
    monta({
        EmLinha(
            {{"Vencimento:", edtVencto}, {"Valor:", edtValor}, {"Portador:", edtPort}, {" ", edtNomePort}, btnIncluir}),
        grid,
        EmLinha({cbEmitirBoleto, {"Banco:", edtBanco}, {" ", edtBancoNome}}),
    });
    const DestinosDeBusca conta{{"codigo", edtBanco}, {"nome", edtBancoNome}};
    aoSair(edtBanco, [conta] { SQL_Browser(Dados::tChPagB, conta); });
    aoSair(edtPort, [this] { SQL_Browser(Dados::tPort, {{"codigo", edtPort}, {"nome", edtNomePort}}); });
    // Instalments can be changed only under a plan without days of term, or with the configuration
    // on. Otherwise the entry fields and their button close and F3 disappears, leaving the boleto
    // and its bank to be chosen.
    const bool trocaParcelas = pedido.plano.diasPrazo == 0 || ConfigLigada("Ecf_AlterarVencto");
    btnF3->setVisible(trocaParcelas);
    AcessarEnabled({edtVencto, edtValor, edtPort, btnIncluir}, trocaParcelas);
    // A nature that bars the boleto closes the box unless the order already had one. The box is
    // enabled or closed before it is ticked, since the tick depends on that state.
    cbEmitirBoleto->setEnabled(!NaturezaImpedeBoleto(pedido) || TeveBoleto(BancoCentral(), pedido.codigo));
    cbEmitirBoleto->setChecked(pedido.pagtoBo && cbEmitirBoleto->isEnabled());
    edtBanco->SetInteiro(cbEmitirBoleto->isChecked() ? pedido.pessoa.atBanco : 0);
    PreencheBusca(Dados::tChPagB, conta);
    SetTamanho(760, 520);
}

void TFormAt_PedPagtoCC::LimpaGets()
{
    edtPort->SetInteiro(tConfig::PortadorDaCarteira());
    PreencheBusca(Dados::tPort, {{"codigo", edtPort}, {"nome", edtNomePort}});
    // Stored before the grid is filled, so that rows with this portador find its name.
    m_portadores[edtPort->inteiro()] = edtNomePort->text();
    grid->DefineLinhas(m_pagamento.parcelas);
    edtValor->SetValor(m_pagamento.restante());
    edtVencto->setText({});
    // When retirados() has instalments, the due date of the first is proposed again; otherwise the
    // date stays blank.
    if (const ParcelasCarteira retirados = m_pagamento.retirados(); !retirados.isEmpty())
        edtVencto->SetData(retirados.first().Vencto);
    Status(andamento(m_pagamento.condicoes.valor, m_pagamento.restante()));
    // A closed date field cannot take the focus, so the grid gets it.
    edtVencto->isEnabled() ? Foca(edtVencto) : grid->setFocus();
}

void TFormAt_PedPagtoCC::btnIncluirClick()
{
    // F5 may fire with the focus still in a field, so that field is validated before the values
    // are read.
    validaCampoEmEdicao();
    VerificaEdits({edtVencto, edtValor, edtPort});
    // A date that the order already had is not news.
    if (m_pagamento.documentos.isEmpty() && !ConfirmaVencimento(edtVencto->Data()))
        return Foca(edtVencto);
    m_pagamento.inclui({edtVencto->Data(), edtValor->Valor(), edtPort->inteiro()});
    m_portadores[edtPort->inteiro()] = edtNomePort->text();
    LimpaGets();
}

// The choices go into m_pagamento before it is checked. A missing bank only moves the focus here;
// confere runs in either case.
void TFormAt_PedPagtoCC::procSubProcesso()
{
    m_pagamento.emitirBoleto = cbEmitirBoleto->isChecked();
    m_pagamento.banco = edtBanco->inteiro();
    if (m_pagamento.faltaBanco(BancoCentral()))
        Foca(edtBanco);
    m_pagamento.confere(BancoCentral());
}

TFormAt_PedPagtoCH::TFormAt_PedPagtoCH(const tve_Venda& pedido, Currency valor)
    : TFormAt_PedPagto("Lançamento em Cheque", {.valor = valor})
    , m_doPedido(pedido.data.date())
{
    SetSalvarComGridVazio();
    // The columns up to CPF/CNPJ read the cheque itself; the last two read what ChequeDoPedido
    // adds to it.
    grid->DefineColunas({{"Banco", &tCheque::banco, 5},
                         {"Agência", &tCheque::agencia, 7},
                         {"Conta", &tCheque::conta, 10},
                         {"Número", &tCheque::numero, 7},
                         {"Vencimento", &tCheque::vencto, 10},
                         {"Valor", &tCheque::valor, 10},
                         {"CPF/CNPJ", &tCheque::cpfCgc, 15},
                         {"Portador", &ChequeDoPedido::portador, 7},
                         {"Descrição", &ChequeDoPedido::nomePortador, 12}});
    monta({
        EmLinha({{"Banco:", edtBanco, 5},
                 {"Agência:", edtAgencia, 7},
                 {"Conta:", edtConta, 13},
                 {"Díg.:", edtContaDig, 3},
                 {"Número:", edtNumero, 8},
                 {"Vencimento:", edtVencto},
                 {"Valor:", edtValor}}),
        EmLinha({{"CPF/CNPJ:", edtCpfCgc},
                 {"Portador:", edtPort},
                 {" ", edtNomePort},
                 criaBotao(
                     "btnIncluir", "Incluir", [this] { btnIncluirClick(); }, Qt::Key_F5)}),
        grid,
    });
    DefinePapel(edtNumero, "item");
    botao("btnF2", "Scanear CMC7", [this] { leCMC7(); });
    aoSair(edtPort, [this] { SQL_Browser(Dados::tPort, {{"codigo", edtPort}, {"nome", edtNomePort}}); });
    SetTamanho(1000, 520);
}

// Bank, agency, account and CPF/CNPJ stay, so further cheques of the same account need only
// number, date and value. The value proposed is what is missing, or 0 once the cheques exceed the
// total.
void TFormAt_PedPagtoCH::LimpaGets()
{
    grid->DefineLinhas(m_pagamento.cheques);
    edtNumero->setText({});
    edtVencto->setText({});
    edtValor->SetValor(std::max<Currency>(0, m_pagamento.restante()));
    edtPort->SetInteiro(tConfig::PortadorDoCheque());
    PreencheBusca(Dados::tPort, {{"codigo", edtPort}, {"nome", edtNomePort}});
    Status(andamento(m_pagamento.valor, m_pagamento.restante()));
    Foca(edtBanco);
}

void TFormAt_PedPagtoCH::leCMC7()
{
    const auto lido = InformaCMC7();
    if (!lido)
        return;
    edtBanco->setText(lido->banco);
    edtAgencia->setText(lido->agencia);
    edtConta->setText(lido->conta);
    edtContaDig->setText(lido->digito);
    edtNumero->setText(lido->numero);
    // The CMC7 band does not bear the due date, so typing goes on there.
    Foca(edtVencto);
}

void TFormAt_PedPagtoCH::btnIncluirClick()
{
    validaCampoEmEdicao();
    VerificaEdits({edtBanco,
                   edtAgencia,
                   edtConta,
                   {edtContaDig, "Díg.Conta"},
                   edtNumero,
                   edtVencto,
                   edtValor,
                   edtCpfCgc,
                   edtPort});
    // In December, a date in January typed without its year is of the January that passed.
    if (edtVencto->Data() < m_doPedido && !ConfirmaVencimento(edtVencto->Data()))
        return Foca(edtVencto);
    // The account and its digit are kept as one text: 12345 and 6 become "12345-6".
    const tCheque cheque{.banco = edtBanco->inteiro(),
                         .agencia = edtAgencia->texto(),
                         .conta = edtConta->texto() + "-" + edtContaDig->texto(),
                         .numero = edtNumero->inteiro(),
                         .vencto = edtVencto->Data(),
                         .valor = edtValor->Valor(),
                         .cpfCgc = edtCpfCgc->texto()};
    m_pagamento.inclui(BancoCentral(), {cheque, edtPort->inteiro(), edtNomePort->text()});
    LimpaGets();
    // Cheques may add up to more than the value, so zero or less finishes at once, without a
    // question.
    if (m_pagamento.restante() <= 0)
        btnF7Click();
}

void TFormAt_PedPagtoCH::btnF3Click()
{
    if (grid->Vazia() || !PerguntaSimNao("Confirma exclusão do cheque?"))
        return;
    m_pagamento.cheques.removeAt(grid->indiceAtual());
    LimpaGets();
}

// The focus moves first, so that it is already at the bank if conclui throws.
void TFormAt_PedPagtoCH::procSubProcesso()
{
    Foca(edtBanco);
    m_pagamento.conclui();
}

TFormAt_PedPagtoCR::TFormAt_PedPagtoCR(int cliente, Currency valor)
    : TFormAt_PedPagto("Pagamento em Crédito", {.cliente = cliente, .valor = valor})
{
    grid->DefineColunas({{"Código", &CreditoDoPedido::codigo, 8},
                         {"Emissão", &CreditoDoPedido::emissao, 10},
                         {"Processo", &CreditoDoPedido::processo, 12},
                         {"Valor", &CreditoDoPedido::aberto, 11},
                         {"Cliente", &CreditoDoPedido::cliente}});
    monta({
        EmLinha({{"Código:", edtCodCredito},
                 {"Emissão:", edtData, 18},
                 {"Posição:", edtPosicao},
                 {"Valor:", edtValor, 11},
                 {"Aberto:", edtValorAB, 11}}),
        EmLinha({{"Cliente:", edtCliente},
                 criaBotao(
                     "btnInserir", "Inserir", [this] { btnInserirClick(); }, Qt::Key_F5)}),
        grid,
    });
    // disponiveis() is asked when the field is left, not once while the form is built, so the
    // filter follows the state of m_pagamento at that moment.
    aoSair(edtCodCredito, [this] {
        SQL_Browser(Dados::tCredito,
                    {{"codigo", edtCodCredito},
                     {"data", edtData},
                     {"posicao", edtPosicao},
                     {"valor", edtValor},
                     {"valorab", edtValorAB},
                     {"nomeresp", edtCliente}},
                    {.filtro = m_pagamento.disponiveis()});
    });
    DefinePapel(edtCodCredito, "item");
    // Choosing a row concludes the payment; it does not bring the credit back to the fields.
    aoEscolher(grid, [this] { btnF7Click(); });
    SetTamanho(780, 500);
}

void TFormAt_PedPagtoCR::LimpaGets()
{
    grid->DefineLinhas(m_pagamento.creditos);
    LimparCampos();
    Status(andamento(m_pagamento.valor, m_pagamento.restante()));
    Foca(edtCodCredito);
}

// Only the code goes to inclui; the other fields just show the credit to the operator. With zero
// or less missing, as when a credit of 120.00 meets a value of 100.00, the form asks whether to
// finish, and a no keeps it open.
void TFormAt_PedPagtoCR::btnInserirClick()
{
    validaCampoEmEdicao();
    VerificaEdits({edtCodCredito});
    m_pagamento.inclui(BancoCentral(), edtCodCredito->inteiro());
    LimpaGets();
    if (m_pagamento.restante() <= 0
        && PerguntaSimNao("Valor do(s) crédito(s) informado(s) confere com valor total.\nConfirma finalização?"))
        btnF7Click();
}

// A plan or an order with zero instalments counts as one, so a card can still be entered.
// trocaDePlano is settled once, here, by whether the order can still be altered.
TFormAt_PedPagtoCT::TFormAt_PedPagtoCT(const tve_Venda& pedido, Currency valor)
    : TFormAt_PedPagto("Pedido - Lançamento de Cartões",
                       {.valor = valor,
                        .maximoDeParcelas = std::max(1, pedido.plano.nParcelas),
                        .trocaDePlano = PedidoAlteravel(BancoCentral(), pedido)})
    , m_parcelas(std::max(1, pedido.nParcelas))
{
    SetSalvarComGridVazio();
    btnF7->SetRotulo("Processar");
    grid->DefineColunas({{"Valor", &VendaCartao::total, 11},
                         {"Adm.", &VendaCartao::admc, 5},
                         {"Descrição", &CartaoDoPedido::nomeAdmc},
                         {"Nº Autorização", &VendaCartao::autorizacao, 14},
                         {"Parc.", &VendaCartao::parcelas, 5},
                         {"Data", &VendaCartao::data, 10}});
    monta({
        EmLinha({{"Valor:", edtValor},
                 {"Administradora:", edtAdmc},
                 {" ", edtAdmcNome},
                 {"Nº da Autorização:", edtAutorizacao, 14},
                 {"Parcelas:", edtParc, 6},
                 {"Data:", edtData},
                 criaBotao(
                     "btnIncluir", "Incluir", [this] { btnIncluirClick(); }, Qt::Key_F5)}),
        grid,
    });
    // A card is passed as the goods are paid for, which may be at the delivery.
    if (pedido.data.date() == Hoje())
        edtData->SetData(Hoje());
    DefinePapel(edtAutorizacao, "item");
    aoSair(edtValor, [this] { m_pagamento.confereValor(edtValor->Valor()); });
    aoSair(edtAdmc, [this] {
        SQL_Browser(Dados::tAdmc, {{"codigo", edtAdmc}, {"nome", edtAdmcNome}}, {.filtro = AdministradorasDaLoja()});
    });
    SetTamanho(980, 460);
}

// LimparCampos empties the date as well, so it is kept aside and put back: cards of the same day
// need it typed once. Instalments return to the number of the order.
void TFormAt_PedPagtoCT::LimpaGets()
{
    const QDate data = edtData->Data();
    grid->DefineLinhas(m_pagamento.cartoes);
    LimparCampos();
    edtData->SetData(data);
    edtParc->SetInteiro(m_parcelas);
    edtValor->SetValor(m_pagamento.restante());
    Status(andamento(m_pagamento.valor, m_pagamento.restante()));
    Foca(edtValor);
}

void TFormAt_PedPagtoCT::btnIncluirClick()
{
    validaCampoEmEdicao();
    VerificaEdits({edtValor, {edtAdmc, "Adm."}, {edtAutorizacao, "Autorização"}, {edtParc, "Parcela"}, edtData});
    const VendaCartao cartao{.autorizacao = edtAutorizacao->texto(),
                             .data = edtData->Data(),
                             .admc = edtAdmc->inteiro(),
                             .total = edtValor->Valor(),
                             .parcelas = std::max(1, edtParc->inteiro())};
    m_pagamento.inclui({cartao, edtAdmcNome->text()});
    LimpaGets();
    // Only an exact zero leads to the question: of 100.00, cards of 60.00 and 40.00 reach it,
    // while 60.00 alone leaves 40.00 proposed for the next card.
    if (m_pagamento.restante() == 0 && PerguntaSimNao("Valor total da venda atingido.\nConfirma finalização?"))
        btnF7Click();
}

void TFormAt_PedPagtoCT::procSubProcesso()
{
    // A no throws before confere is reached, so the cards entered are not checked yet.
    if (!PerguntaSimNao("Dados OK?"))
        throw Abortado();
    m_pagamento.confere();
}

// Shows the receivables that the caller hands over and takes no entry. Document and instalment are
// joined in one column, such as 1234/2.
TFormAt_ReceberPedido::TFormAt_ReceberPedido(int numero, const QList<ReceberDoPedido>& recebiveis)
    : TFormPadrao(QString("Documentos receber do pedido %1").arg(numero))
{
    setWindowTitle("Documentos Receber do Pedido");
    using Receber = const ReceberDoPedido&;
    auto* grid = cria<tGrade<ReceberDoPedido>>("grid");
    grid->DefineColunas({{"Documento", [](Receber r) { return r.docto + "/" + QString::number(r.parcela); }},
                         {"Vencimento", &ReceberDoPedido::vencto, 11},
                         {"Valor", &ReceberDoPedido::valor, 11},
                         {"Valor Aberto", &ReceberDoPedido::valorAb, 11},
                         {"Posição", [](Receber r) { return QString(r.aberto ? "Aberto" : "Quitado"); }, 9}});
    grid->DefineLinhas(recebiveis);
    monta({grid});
    botaoFechar("btnCancelar");
    SetTamanho(720, 400);
}
