/*
 * Adds the terms of payment and the seller to the customer dialog, and on F7 passes everything to
 * DefineCondicoesDaVenda in one call. The terms come from a plan or, where plans are switched off,
 * from the choice between cash and credit; aPrazo() reads whichever applies, and mostraPrazo makes
 * the dependent fields follow it. m_trazido remembers what the customer shown brought along, so
 * that a change of customer replaces those values and leaves the cashier's own choices alone.
 */
#include "pos/forms/cliente/FormPlanoVenda.h"

#include "core/Configuracao.h"
#include "core/forms/FormConsulta.h"
#include "offline/forms/ConsultaDbf.h"
#include "platform/Formatos.h"
#include "pos/cliente/CreditoDoCliente.h"
#include "till_state/Modo.h"

#include <QApplication>

TFormPlanoVenda::TFormPlanoVenda(Pdv& pdv, const CondicoesDaVenda& proposta)
    : TFormClienteVenda(pdv.caixa, proposta.comprador)
    , m_pdv(pdv)
{
    SetTitulo("Plano de Venda", "Subtotal: R$ " + CurrToStr2(m_caixa.venda.subtotal));
    monta({EmLinha({{"Plano:", edtPlano},
                    {"Condição:", edtCondicao},
                    {"Parcelas:", edtParcelas, 6},
                    {"Senha do cliente:", edtSenha, 14}}),
           edtBoleto,
           EmLinha({{"Vendedor:", edtVendedor, 8}, {"Nome:", edtNomeVendedor}, {"Nº interno:", edtNumInterno, 9}})});

    const bool comPlanos = tConfig::EcfPlanoVeAtivo();
    if (comPlanos)
        m_planos = PlanosDisponiveis(m_caixa);
    for (const PlanoveDbf& oferecido : m_planos)
        edtPlano->addItem(QString::number(oferecido.codigo) + ". " + oferecido.nome, oferecido.codigo);
    edtPlano->setCurrentIndex(edtPlano->findData(proposta.plano));
    edtPlano->setVisible(comPlanos);
    edtCondicao->setVisible(!comPlanos);
    edtCondicao->SetIndice(proposta.condicao == CondicaoPagto::APrazo);
    // This writes the plan's own number of instalments, so it has to run before the proposed
    // number goes in.
    planoMudou();
    if (proposta.parcelas > 0)
        edtParcelas->SetInteiro(proposta.parcelas);
    edtBoleto->setChecked(proposta.boleto);
    AcessarVisible({edtVendedor, edtNomeVendedor}, tConfig::UsaVendedor());
    mostraVendedor(proposta.vendedor);
    edtNumInterno->setVisible(tConfig::EcfInformarNumInterno());
    edtNumInterno->SetInteiro(proposta.numeroInterno);

    // Connected only after the fields are filled, so that filling them does not run these
    // handlers.
    aoMudar(edtPlano, [this] { planoMudou(); });
    aoMudar(edtCondicao, [this] { mostraPrazo(); });
    aoSair(edtVendedor, [this] { buscaVendedor(); });
    aoEntrar(edtDependente, [this] { m_viuDependentes = true; });
}

void TFormPlanoVenda::FormShow()
{
    TFormClienteVenda::FormShow();
    // The base class must have run first, as it loads the customer that cliente() returns.
    m_trazido = TrazidoPor(m_pdv, cliente());
    if (edtVendedor->inteiro() == 0)
        mostraVendedor(m_trazido.vendedor);
    mostraPrazo();
}

void TFormPlanoVenda::btnF7Click()
{
    // On credit with dependants and none chosen, the first F7 sets the flag and stops at the list;
    // the second finds it set and goes on. The order of the tests matters: a cash sale leaves the
    // flag untouched.
    if (aPrazo() && faltaDependente() && !std::exchange(m_viuDependentes, true)) {
        m_prazoConfirmado = true;
        return Foca(edtDependente);
    }
    VerificaEdits({edtSenha, {edtVendedor, "Vendedor"}, edtNumInterno});
    const QString senha = edtSenha->text();
    // Emptied before the call, so that the password does not stay in the field if the conditions
    // are refused.
    edtSenha->clear();
    DefineCondicoesDaVenda(m_pdv,
                           {.comprador = comprador(),
                            .plano = edtPlano->currentData().toInt(),
                            .condicao = aPrazo() ? CondicaoPagto::APrazo : CondicaoPagto::AVista,
                            .vendedor = edtVendedor->inteiro(),
                            .parcelas = edtParcelas->inteiro(),
                            .boleto = edtBoleto->isChecked(),
                            .numeroInterno = edtNumInterno->inteiro(),
                            .senha = senha});
    conclui();
}

void TFormPlanoVenda::clienteMudou()
{
    // If the cursor is already in the dependants, no new entry into the field will mark them as
    // seen.
    m_viuDependentes = VerificaFoco({edtDependente});
    m_prazoConfirmado = false;
    const TrazidoPeloCliente anterior = std::exchange(m_trazido, TrazidoPor(m_pdv, cliente()));
    const int padrao = PlanoPadrao(m_caixa, m_planos);
    const int escolhido = edtPlano->currentData().toInt();
    // Only a plan that came from the previous customer or from the default gives way. If that
    // customer brought plan 3, the default is 1 and the cashier picked 5, then 5 stays.
    if (escolhido == anterior.plano || escolhido == padrao) {
        const int trazido = edtPlano->findData(m_trazido.plano);
        edtPlano->setCurrentIndex(trazido >= 0 ? trazido : edtPlano->findData(padrao));
    }
    if (const int vendedor = edtVendedor->inteiro(); vendedor == 0 || vendedor == anterior.vendedor)
        mostraVendedor(m_trazido.vendedor);
    edtSenha->clear();
    mostraPrazo();
}

QWidget* TFormPlanoVenda::campoInicial()
{
    if (!ClienteCadastrado(cliente().codigo))
        return TFormClienteVenda::campoInicial();
    return aPrazo() && faltaDependente() ? edtDependente : campoDoPrazo();
}

bool TFormPlanoVenda::FormKeyDown(QKeyCombination tecla)
{
    if (!VerificaFoco({edtDependente}) || tecla.key() < Qt::Key_0 || tecla.key() > Qt::Key_9)
        return TFormClienteVenda::FormKeyDown(tecla);
    // A key of the payment form, which was expected to be open by now.
    if (m_prazoConfirmado)
        return true;
    // Digits choose the terms, wherever the dialog started: "1" is still a sale at sight.
    Foca(campoDoPrazo());
    // Qt's codes for the digit keys equal the character codes, so Key_1 also gives the text "1".
    QKeyEvent digito(QEvent::KeyPress, tecla.key(), tecla.keyboardModifiers(), QChar(tecla.key()));
    QApplication::sendEvent(campoDoPrazo(), &digito);
    return true;
}

QWidget* TFormPlanoVenda::campoDoPrazo()
{
    return tConfig::EcfPlanoVeAtivo() ? static_cast<QWidget*>(edtPlano) : edtCondicao;
}

/// Once the terms have been confirmed, nobody chosen means the customer.
bool TFormPlanoVenda::faltaDependente() const
{
    // The first entry is the customer himself, so a count above 1 means that there are dependants.
    return m_caixa.venda.condicao == CondicaoPagto::Indefinida && edtDependente->count() > 1
        && edtDependente->currentData().toInt() == 0;
}

const PlanoveDbf* TFormPlanoVenda::plano() const
{
    // The combo was filled in the order of m_planos, so its index serves for both. It is -1 when
    // plans are off or none is chosen.
    return edtPlano->currentIndex() < 0 ? nullptr : &m_planos.at(edtPlano->currentIndex());
}

bool TFormPlanoVenda::aPrazo() const
{
    return plano() ? plano()->aPrazo() : edtCondicao->indice() == 1;
}

void TFormPlanoVenda::planoMudou()
{
    // A plan with 0 instalments still counts as 1.
    edtParcelas->SetInteiro(plano() ? std::max(plano()->nparcelas, 1) : 1);
    mostraPrazo();
}

void TFormPlanoVenda::mostraPrazo()
{
    AcessarEnabled({edtParcelas, edtBoleto}, aPrazo());
    edtSenha->setVisible(aPrazo() && !cliente().senha.isEmpty());
    // Without plans, the closing itself offers the boleto.
    edtBoleto->setVisible(tConfig::EcfPlanoVeAtivo() && tConfig::PdvGerarBoleto());
}

void TFormPlanoVenda::mostraVendedor(int vendedor)
{
    // A seller who is not found, or any seller when they are not in use, leaves the code at 0 and
    // the name empty.
    const auto nome = vendedor > 0 && tConfig::UsaVendedor() ? NomeDoVendedor(m_caixa, vendedor) : std::nullopt;
    edtVendedor->SetInteiro(nome ? vendedor : 0);
    edtNomeVendedor->setText(nome.value_or(QString()));
}

void TFormPlanoVenda::buscaVendedor()
{
    if (UsaBaseOffLine())
        PesquisaDbf(m_caixa.dmECF.funario, edtVendedor->texto(), {{"CODIGO", edtVendedor}, {"NOME", edtNomeVendedor}});
    else
        SQL_Browser(Dados::tFunario, {{"codigo", edtVendedor}, {"nome", edtNomeVendedor}},
                    {.filtro = "inativo <> '1'"});
}
