// The invoice form's controls, and what they show.

#include "core/Dados.h"
#include "core/Tabelas.h"
#include "core/forms/FormConsulta.h"
#include "finance/forms/cliente/FormRegCliente.h"
#include "nfe/forms/FormFisco_NfReg.h"
#include "platform/Formatos.h"

// edtOp receives the operations in the order of m_operacoes, so a position in the combo is also a
// position in the vector. ligaCampos runs after the controls are filled, because adding the first
// entry to an empty combo already changes its current index. The invoice itself is put on screen
// by mostraNota.
TFormFisco_NfReg::TFormFisco_NfReg(const TelaNotaFiscal& pedido)
    : TFormRegLancto("Nota Fiscal", pedido.codigo != 0)
    , m_pedido(pedido)
    , m_operacoes(CarregaOperacoesNFe(BancoCentral()))
{
    for (const tNfe_Operacoes& operacao : m_operacoes)
        edtOp->addItem(QString::number(operacao.codigo) + "." + operacao.descricao);
    montaCabecalho();
    montaAbas();
    montaBotoes();
    ligaCampos();
    SetTamanho(1016, 730);
}

void TFormFisco_NfReg::montaCabecalho()
{
    // The address sits in a block of its own so that SetarEnderecoEntrega can hide caption and
    // text together.
    pnlEnderecoEntrega = Bloco({EmLinha({new TRotulo("Endereço p/ Entrega:"), edtEnderecoEntrega})});
    pnlEnderecoEntrega->setObjectName("pnlEnderecoEntrega");
    // Lets the layout shrink the field, so a long address does not force the form wider.
    edtEnderecoEntrega->setMinimumWidth(1);
    edtOp->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);
    // Two ways of choosing the operation share this row, edtOperacao with edtNatureza or edtOp
    // alone; mostraNota hides the one not in use.
    monta({
        EmLinha({{"Operação:", edtOperacao, 11},
                 {"Operação:", edtOp},
                 {"Natureza:", edtNatureza},
                 {"Modelo:", edtModelo},
                 {"Série:", edtSerie, 4},
                 {"Número:", edtNumero, 10},
                 {"Situação:", edtNfe_Sit, 10}}),
        EmLinha({{"Pessoa:", edtResp},
                 {"Nome:", edtNome},
                 {"UF:", edtUfCli, 3},
                 {"Emissão:", edtEmissao},
                 {"Saída:", edtDtSaida},
                 {"Hora:", edtHoraSai},
                 {"Pagamento:", edtFPAGTO, 11}}),
        pnlEnderecoEntrega,
    });
    pnlCorpo->layout()->setSpacing(6);
}

void TFormFisco_NfReg::montaAbas()
{
    using T = TotaisDaNota;
    // Creates the display and pairs it with the member of TotaisDaNota it shows. atuTotal walks
    // through m_totais, so a new total needs only one more call here.
    const auto total = [this](const QString& rotulo, const QString& nome, Currency T::*valor) {
        auto* visor = cria<TVisor>(nome, Qt::AlignRight);
        visor->setMinimumWidth(LarguraDe(visor, 7));
        return ItemDeTela(rotulo, m_totais.emplace_back(visor, valor).first);
    };
    pnlImpostos = Bloco({
        EmLinha({total("Base ICMS:", "edtBaseICM", &T::baseIcms), total("Valor ICMS:", "edtValorICM", &T::icms),
                 total("Base Subst.:", "edtBaseSubst", &T::baseSt), total("Valor Subst.:", "edtValorSubst", &T::st),
                 total("Valor FCP:", "edtValorFCP", &T::fcp), total("Valor FCP S.T.:", "edtValorFCPST", &T::fcpSt),
                 total("Valor do FCP S.T. Ret.:", "edtValorFCPSTRet", &T::fcpStRet),
                 total("Valor ICMS Deson.:", "edtValorIcmsDeson", &T::icmsDeson)}),
        EmLinha({total("IPI:", "edtIPI", &T::ipi),
                 total("Total PIS:", "edtTotPis", &T::pis),
                 total("Total Cofins:", "edtTotCofins", &T::cofins),
                 total("Frete:", "edtFrete", &T::frete),
                 total("Seguro:", "edtSeguro", &T::seguro),
                 total("Outros:", "edtOutros", &T::outros),
                 total("Desconto:", "edtDesconto", &T::desconto),
                 total("Total Itens:", "edtTotalItens", &T::itens),
                 {"Total da Nota:", edtTotalNota, 15}}),
    });
    pnlImpostos->setObjectName("pnlImpostos");
    pnlImpostos->layout()->setSpacing(4);
    // The grand total stays out of m_totais because it comes from the nota() method and not from a
    // member.
    DefinePapel(edtTotalNota, "destaque");

    // The limit appears only in the caption; the counter beside it is filled by the handler set in
    // ligaCampos.
    const auto obs = [](const QString& titulo, int maximo, TEditMemo* memo, TRotulo* contador) {
        auto* rotulo = new TRotulo(QString("%1 (Máx. %2 Caracteres): ").arg(titulo).arg(maximo));
        DefinePapel(rotulo, "rotulo");
        DefinePapel(contador, "dica");
        QBoxLayout* coluna = EmColuna({EmLinha({rotulo, contador}), memo});
        coluna->setSpacing(3);
        return coluna;
    };

    auto* abas = cria<QTabWidget>("abas");
    AdicionaAba(abas, "Lançamento", {grid, edtFlag_OcultarFatura, pnlImpostos})->layout()->setSpacing(6);
    AdicionaAba(
        abas, "Outros",
        {pnlTransporte, obs("Informações Adicionais do Interesse do Fisco", maximoDeObsF, edtObsF, lblNCaracteresObsF),
         obs("Informações Complementares do Interesse do Contribuinte", maximoDeObsC, edtObsC, lblNCaracteresObsC)});
    monta({abas});
}

void TFormFisco_NfReg::montaBotoes()
{
    // Wraps each command so that the field being edited is checked first. A shortcut key leaves
    // the focus where it is, so the field would not get its exit event, and the command could work
    // with a value not yet accepted. If the check throws, the command does not run.
    const auto acao = [this](const QString& nome, const QString& rotulo, QKeyCombination tecla, const QString& dica,
                             Acao faz) {
        TBotao* novoBotao = botao(
            nome, rotulo,
            [this, faz = std::move(faz)] {
                validaCampoEmEdicao();
                faz();
            },
            tecla);
        novoBotao->setToolTip(dica);
        return novoBotao;
    };
    // Left out of m_botoesDeEdicao, so an item can still be opened when the invoice is no longer
    // editable.
    acao("btnF4", "Editar", Qt::Key_F4, "F4 - Editar lançamento de Item.", [this] { btnF4Click(); });
    // mostraNota shows or hides this list as a whole, according to editavel().
    m_botoesDeEdicao = {
        btnF3,
        btnF7,
        acao("btnF5", "Incluir", Qt::Key_F5, "F5 - Incluir novo Item.",
             [this] {
                 // Opens one new item after another until cadItem returns false; the work is in
                 // the condition, so the body is empty.
                 while (cadItem(false)) {
                 }
             }),
        acao("btnF6", "Cupons", Qt::Key_F6, "F6 - Referenciar Cupons Fiscais.", [this] { btnF6Click(); }),
        acao("ToolButton4", "Desconto", Qt::Key_F8, "Aplica desconto nos itens.", [this] { ToolButton4Click(); }),
        acao("lblClickVariacaoItem", "Variação de Preço", Qt::Key_F9,
             "Informar percentual de variação no preço dos itens.", [this] { lblClickVariacaoItemClick(); }),
        acao("btnEnderecoEntrega", "Endereço de Entrega", Qt::Key_F10, "Anexar endereço para entrega/retirada.",
             [this] { btnEnderecoEntregaClick(); })};
}

void TFormFisco_NfReg::ligaCampos()
{
    // Position 0 is an incoming invoice, the same convention used by mostraNota and leNota.
    aoMudar(edtOperacao, [this] { edtNatureza->setText(NaturezaPadrao(edtOperacao->currentIndex() == 0)); });
    aoMudar(edtOp, [this] { edtOpClick(); });
    aoMudar(edtModelo, [this] { edtModeloClick(); });
    aoSair(edtModelo, [this] { edtModeloExit(); });
    aoSair(edtResp, [this] { edtRespExit(); });
    // Date and time share one handler, as together they make up the single moment of departure
    // stored by leNota.
    aoSair(edtDtSaida, [this] { acertaHoraDaSaida(); });
    aoSair(edtHoraSai, [this] { acertaHoraDaSaida(); });
    // Choosing a row in the grid does the same as F4.
    aoEscolher(grid, [this] { btnF4Click(); });
    aoMudar(pnlTransporte->edtTransport_MODE, [this] { mostraTransporte(); });
    aoSair(pnlTransporte->edtTransport,
           [this] { pnlTransporte->buscaTransportadora(TFormRegCliente::CheckForm(TipoCadastro::transportadora)); });
    aoSair(pnlTransporte->edtTransportPlaca,
           [placa = pnlTransporte->edtTransportPlaca] { placa->setText(PlacaConferida(placa->text())); });
    for (const auto& obs : {std::pair(edtObsF, lblNCaracteresObsF), std::pair(edtObsC, lblNCaracteresObsC)}) {
        // The notes are one line in the NF-e.
        aoTeclar(obs.first, Qt::Key_Return, [this] { mudaDeCampo(); });
        // The pair is captured by copy, since the loop variable is gone by the time the text
        // changes.
        aoMudar(obs.first, [obs] {
            // Counts the text as typed, while leNota trims it: three letters followed by two
            // spaces show 5 but are stored as 3.
            const qsizetype tamanho = obs.first->toPlainText().size();
            obs.second->setText(tamanho == 0 ? QString() : QString::number(tamanho) + " Caracteres.");
        });
    }
}

// Called from mostraNota and not from the constructor, because the title of the CST column depends
// on the parties of the invoice being shown.
void TFormFisco_NfReg::defineColunas()
{
    using I = ItemFaturado;
    // The number comes from the row's position in memory: the third element is 2 places after the
    // start, which gives 3. The item passed in must therefore be the grid's own element, as a copy
    // would give a meaningless distance.
    const auto numero = [this](const I& item) { return static_cast<int>(&item - grid->linhas().data()) + 1; };
    // An item without a CFOP shows a blank cell instead of 0.
    const auto cfop = [](const I& item) { return item.cfop == 0 ? QString() : QString::number(item.cfop); };
    // Each entry gives a title, a member, method or function to read, and a width. The fourth
    // number on quantity and unit price sets 3 and 4 decimals, the same as in the item form.
    grid->DefineColunas({{"N° Item", numero, 6},
                         {"Código", &I::codigo, 6},
                         {"Descrição", &I::descricao, 26},
                         {"Un.", &I::unEmb, 3},
                         {"Quantidade", &I::quant, 9, 3},
                         {"Unitário", &I::unitario, 9, 4},
                         {"Desconto", &I::descto, 8},
                         {"Subtotal", &I::subtotal, 9},
                         {"CFOP", cfop, 5},
                         {m_nota.partes.nomeDoCst(), &I::cst, 6},
                         {"NCM", &I::ncm, 9},
                         {"CEST", &I::cest, 8},
                         {"Base ICMS", &I::baseIcms, 10},
                         {"Alíq. ICMS", &I::aliqIcms, 9},
                         {"Valor ICMS", &I::valorIcms, 10},
                         {"MVA S.T.", &I::mvaSt, 8},
                         {"Base S.T.", &I::baseSt, 10},
                         {"Valor S.T.", &I::valorSt, 10},
                         {"Valor IPI", &I::valorIpi, 9},
                         {"Seguro", &I::seguro, 9},
                         {"Frete", &I::frete, 9},
                         {"Outros", &I::outros, 9},
                         {"PIS", &I::valorPis, 9},
                         {"Cofins", &I::valorCofins, 9},
                         {"Base FCP", &I::baseFcp, 10},
                         {"Aliq. FCP", &I::aliqFcp, 9},
                         {"Vl. FCP", &I::valorFcp, 9},
                         {"Base FCP S.T.", &I::baseFcpSt, 12},
                         {"Aliq. FCP S.T.", &I::aliqFcpSt, 12},
                         {"Vl. FCP S.T.", &I::valorFcpSt, 11},
                         {"Base FCP S.T. Ret.", &I::baseFcpStRet, 16},
                         {"Aliq. FCP S.T. Ret.", &I::aliqFcpStRet, 16},
                         {"Vl. FCP S.T. Ret.", &I::valorFcpStRet, 15},
                         {"Aliq. ST + Aliq. FCP", &I::pSt, 17},
                         {"Perc. Diferimento", &I::percDiferimento, 15},
                         {"Valor Diferimento", &I::valorDiferimento, 15},
                         {"Valor Deson.", &I::valorIcmsDeson, 11}});
}

// Copies m_nota to the screen, with leNota as its counterpart. Several setters fire the handlers
// of ligaCampos, so fields that a handler rewrites are set after the field that triggers it.
void TFormFisco_NfReg::mostraNota()
{
    const bool gravada = m_nota.codigo != 0;
    edtOp->setVisible(m_comOperacoes);
    AcessarVisible({edtOperacao, edtNatureza}, !m_comOperacoes);
    edtOperacao->setCurrentIndex(m_nota.partes.entrada ? 0 : 1);
    // Must follow edtOperacao: a change there fills in the default nature, which would replace the
    // one saved with the invoice.
    edtNatureza->setText(m_nota.natureza);
    ComboBoxLocate(edtModelo, m_nota.modelo);
    edtModelo->setEnabled(!gravada);
    // Called directly because a combo that already stands on this model reports no change.
    edtModeloClick();
    edtNumero->setReadOnly(gravada);
    // A new invoice has no number of its own yet, so the field is left alone instead of being
    // overwritten.
    if (gravada)
        edtNumero->SetInteiro(m_nota.numero);
    edtSerie->setText(m_nota.serie);
    edtNfe_Sit->setText(TextoDoCodigo("fc_nf", "nfe_sit", m_nota.situacao));
    // The situation is of interest only once the invoice can no longer be edited.
    edtNfe_Sit->setVisible(!editavel());

    edtResp->SetInteiro(m_nota.partes.pessoa.codigo);
    edtNome->setText(m_nota.partes.pessoa.nome);
    edtUfCli->setText(m_nota.partes.pessoa.uf);
    edtEmissao->SetData(m_nota.emissao);
    edtDtSaida->SetData(m_nota.saida.date());
    edtHoraSai->SetHora(m_nota.saida.time());
    SetCodigoDoCombo(edtFPAGTO, m_nota.fPagto);
    // Also writes m_nota.codEndereco, which drops to 0 when the code yields no address text.
    SetarEnderecoEntrega(m_nota.codEndereco);
    edtFlag_OcultarFatura->setChecked(m_nota.ocultarFatura);
    pnlTransporte->SetValor(m_nota.transporte);
    // Called directly for the same reason as edtModeloClick: an unchanged freight mode reports
    // nothing.
    mostraTransporte();
    edtObsF->setPlainText(m_nota.obsF);
    edtObsC->setPlainText(m_nota.obsC);

    defineColunas();
    AcessarEnabled({pnlImpostos, edtFlag_OcultarFatura}, editavel());
    AcessarVisible(m_botoesDeEdicao, editavel());
}

void TFormFisco_NfReg::mostraTransporte()
{
    pnlTransporte->dados->setVisible(pnlTransporte->comFrete());
}

// The person and the delivery address are not read here. The address code is kept in m_nota by
// SetarEnderecoEntrega, and the items stay in the grid.
void TFormFisco_NfReg::leNota()
{
    m_nota.partes.entrada = edtOperacao->currentIndex() == 0;
    m_nota.natureza = edtNatureza->texto();
    m_nota.modelo = modelo();
    m_nota.serie = edtSerie->texto();
    m_nota.numero = edtNumero->inteiro();
    m_nota.emissao = edtEmissao->Data();
    // Without a valid date the whole departure is left null, and an hour typed alone is dropped.
    m_nota.saida = edtDtSaida->Data().isValid() ? QDateTime(edtDtSaida->Data(), edtHoraSai->Hora()) : QDateTime();
    m_nota.fPagto = CodigoDoCombo(edtFPAGTO);
    m_nota.ocultarFatura = edtFlag_OcultarFatura->isChecked();
    m_nota.transporte = pnlTransporte->Valor();
    m_nota.obsF = edtObsF->toPlainText().trimmed();
    m_nota.obsC = edtObsC->toPlainText().trimmed();
}

// Has to run whenever the rows of the grid change, since the locks, the totals and the weights
// below all derive from them.
void TFormFisco_NfReg::atuTotal()
{
    // The operation can be changed only while there are no items, as they were entered under its
    // rules.
    edtOp->setEnabled(grid->Vazia());
    // With items present the person is locked only if already identified; with code 0 the field
    // stays open so that one can still be given.
    edtResp->setReadOnly(!grid->Vazia() && m_nota.partes.pessoa.codigo != 0);
    const TotaisDaNota totais = TotalizaItens(grid->linhas(), m_nota.partes.simples());
    for (const auto& [visor, valor] : m_totais)
        visor->setText(CurrToStr2(totais.*valor));
    edtTotalNota->setText(CurrToStr2(totais.nota()));

    // Works on a copy of what is on screen and writes back just the two weights, so the other
    // transport fields keep what the user is typing.
    Transporte transporte = pnlTransporte->Valor();
    AtualizaPesos(transporte, totais);
    pnlTransporte->edtPesoB->SetValor(transporte.pesoB);
    pnlTransporte->edtPesoL->SetValor(transporte.pesoL);
}

// A code of 0 or less skips the database. A code whose address comes back empty is treated the
// same way: asking for 15 and getting no text stores 0 and hides the panel, so the invoice does
// not point to an address that cannot be shown.
void TFormFisco_NfReg::SetarEnderecoEntrega(int codigo)
{
    const QString endereco = codigo > 0 ? TextoDoEnderecoDeEntrega(BancoCentral(), codigo) : QString();
    m_nota.codEndereco = endereco.isEmpty() ? 0 : codigo;
    edtEnderecoEntrega->setText(endereco);
    pnlEnderecoEntrega->setVisible(!endereco.isEmpty());
}
