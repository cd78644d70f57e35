/*
 * Splits the value of a purchase into the bills to be paid for it. m_parcelamento holds the
 * amounts and the installments, and the grid mirrors its list row by row, so btnIncluirClick and
 * btnF3Click change both. After each change Totalizar passes on the variation, refreshes the
 * totals and proposes what remains as the next value. Installments stay in memory until btnF7Click
 * has them written together, which also happens by itself once nothing remains.
 */
#include "purchasing/forms/FormCompraRecebtoPagar.h"

#include "core/Caminhos.h"
#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/forms/Dialogos.h"
#include "core/forms/FormConsulta.h"
#include "platform/Formatos.h"

TFormCompraRecebtoPagar::TFormCompraRecebtoPagar(int compra)
    : TFormPadrao("Lançamento Contas a Pagar")
    , m_parcelamento(BancoCentral(), compra)
{
    setWindowTitle("Lançamento de Contas a Pagar");
    monta({
        Quadro({},
               {EmLinha({{"Emissão:", edtEmissao, 11},
                         {"Dt.Entrada:", edtDtEntrada, 11},
                         ItemDeTela::folga(),
                         {"Valor Compra:", edtValorOp, 12},
                         {"Variação (+/-):", edtFator},
                         {"Total:", edtValorFinal, 12},
                         {"Lançado:", edtVlLancto, 12}})}),
        EmLinha({{"Fornecedor:", edtResp, 12}, {" ", getFornecNome}, {"Portador:", getPort, 12}, {" ", getPortNome}}),
        EmLinha({{"Conta Gerencial:", edtGrConta, 12},
                 {" ", edtNomeConta},
                 {"Centro de Custo:", edtCentroCusto, 12},
                 {" ", edtNomeCentroCusto}}),
        EmLinha({{"Documento:", edtDocto, 12}, {"Referência:", edtRefcia, 20}, {"Observação:", edtObs}}),
        EmLinha({{"Parcela:", edtParcela, 6},
                 {"Vencimento:", edtVencto},
                 {"Valor:", edtValor},
                 {"Desc./Acrés.:", edtDescAcres},
                 {"Total:", getTotal, 12},
                 {" ",
                  criaBotao(
                      "btnIncluir", "Incluir", [this] { btnIncluirClick(); }, Qt::Key_F5)},
                 ItemDeTela::folga()}),
        grid,
    });
    SetTamanho(960, 660);
    grid->DefineColunas({{"Documento", &ParcelaAPagar::docto, 11},
                         {"Parc.", &ParcelaAPagar::parcela, 5},
                         {"Vencimento", &ParcelaAPagar::vencto, 11},
                         {"Referência", &ParcelaAPagar::refcia},
                         {"Valor", &ParcelaAPagar::valor, 12},
                         {"Desc./Acr.", &ParcelaAPagar::descAcres, 11},
                         {"Total", &ParcelaAPagar::total, 12}});

    aoSair(edtFator, [this] { Totalizar(); });
    aoSair(edtResp, [this] { SQL_Browser(Dados::tPessoa, {{"codigo", edtResp}, {"nome", getFornecNome}}); });
    aoSair(getPort, [this] { SQL_Browser(Dados::tPort, {{"codigo", getPort}, {"nome", getPortNome}}); });
    aoSair(edtGrConta, [this] { edtGrContaExit(); });
    aoSair(edtCentroCusto, [this] { edtCentroCustoExit(); });
    for (TEditNum* edit : {edtValor, edtDescAcres})
        aoSair(edit, [this] { edtValorExit(); });
    botao("btnF3", "Apagar", [this] { btnF3Click(); });
    botaoPrincipal("btnF7", "Finalizar", [this] { btnF7Click(); });
    botaoFechar("btnEsc");
}

void TFormCompraRecebtoPagar::FormShow()
{
    edtEmissao->setText(FormataData(m_parcelamento.emissao));
    edtDtEntrada->setText(FormataData(m_parcelamento.dtEntrada));
    edtValorOp->setText(CurrToStr2(m_parcelamento.valorCompra));
    // Must be filled before Limp() below: Totalizar copies this field back into m_parcelamento and
    // would otherwise overwrite the variation just loaded.
    edtFator->SetValor(m_parcelamento.variacao);
    edtDocto->setText(m_parcelamento.docto());
    edtRefcia->setText(m_parcelamento.refcia);
    getPort->SetInteiro(ConfigInteira("COMPRAPORT"));
    PreencheBusca(Dados::tPort, {{"codigo", getPort}, {"nome", getPortNome}});
    edtResp->SetInteiro(m_parcelamento.fornecedor);
    // A supplier that is found cannot be changed; if the lookup finds none, the field stays open
    // so that one can be typed.
    edtResp->setReadOnly(PreencheBusca(Dados::tPessoa, {{"codigo", edtResp}, {"nome", getFornecNome}}).has_value());
    Limp();
    // Comes after Limp(), which puts the focus on the installment number.
    Foca(edtFator);
}

bool TFormCompraRecebtoPagar::FormCloseQuery()
{
    return PerguntaDefNao("As faturas desta compra ainda não foram gravadas. Depois, só em "
                          + Caminho::lancamentoAvulsoAPagar + ".\nDeseja sair sem gravá-las?");
}

void TFormCompraRecebtoPagar::Totalizar()
{
    m_parcelamento.variacao = edtFator->Valor();
    // The variation is part of the total against which installments are counted, so it is locked
    // from the first one on and opens again when the amount launched is back to 0.
    edtFator->setEnabled(m_parcelamento.lancado() == 0);
    edtValorFinal->setText(CurrToStr2(m_parcelamento.valorFinal()));
    edtVlLancto->setText(CurrToStr2(m_parcelamento.lancado()));
    edtValor->SetValor(m_parcelamento.restante());
    // Setting the value from code does not leave the field, so the installment's total is
    // refreshed here explicitly.
    edtValorExit();
}

// Blanks only the number and the due date and lets Totalizar propose the value. Document and
// reference stay for the next installment.
void TFormCompraRecebtoPagar::Limp()
{
    edtParcela->clear();
    edtVencto->clear();
    Foca(edtParcela);
    Totalizar();
}

void TFormCompraRecebtoPagar::edtValorExit()
{
    // A discount is typed as a negative amount: 100.00 and -5.00 show 95.00.
    getTotal->setText(CurrToStr2(edtValor->Valor() + edtDescAcres->Valor()));
}

void TFormCompraRecebtoPagar::edtGrContaExit()
{
    // Reset first, so that an emptied field, a typed zero or a search without result leaves 0 and
    // not the account chosen before. Only a row returned by the search sets it again.
    m_grConta = 0;
    if (edtGrConta->texto().isEmpty())
        edtNomeConta->clear();
    else if (edtGrConta->nomeDigitado().isEmpty() && edtGrConta->digitos().toInt() == 0)
        edtNomeConta->setText("Saldo para aplicação inicial.");
    else if (const auto conta = SQL_Browser(Dados::tPlanoDeContas, {{"conta", edtGrConta}, {"nome", edtNomeConta}},
                                            edtGrConta->busca()))
        m_grConta = (*conta)["codigo"].inteiro();
}

void TFormCompraRecebtoPagar::edtCentroCustoExit()
{
    // The cost centre is optional: with neither code nor name typed, no search opens and 0 goes to
    // grava().
    if (edtCentroCusto->inteiro() == 0 && edtCentroCusto->nome().isEmpty())
        edtNomeCentroCusto->clear();
    else
        SQL_Browser(Dados::tCentroDeCusto, {{"codigo", edtCentroCusto}, {"nome", edtNomeCentroCusto}});
}

void TFormCompraRecebtoPagar::btnIncluirClick()
{
    // F5 fires with the focus still in a field, so that field is validated before the values are
    // collected.
    validaCampoEmEdicao();
    VerificaEdits({edtDocto, edtResp, getPort, edtParcela, edtVencto, edtValor});
    // In January the year is easily typed as the last one. A bill typed late may well have been due already.
    if (edtVencto->Data() < m_parcelamento.emissao && !ConfirmaVencimento(edtVencto->Data()))
        return Foca(edtVencto);
    const ParcelaAPagar parcela{.docto = edtDocto->texto(),
                                .parcela = edtParcela->inteiro(),
                                .vencto = edtVencto->Data(),
                                .refcia = edtRefcia->texto(),
                                .valor = edtValor->Valor(),
                                .descAcres = edtDescAcres->Valor(),
                                .fornecedor = edtResp->inteiro()};
    // Goes before the grid: if inclui() throws, no row is added and list and grid still match.
    m_parcelamento.inclui(parcela);
    grid->AdicionaLinha(parcela);
    Limp();
    // While something remains, the next number is proposed, 2 after 1, and selected so that typing
    // replaces it. At exactly zero the bills are finalized at once, without the button.
    if (m_parcelamento.restante() != 0) {
        edtParcela->SetInteiro(parcela.parcela + 1);
        edtParcela->selectAll();
        return;
    }
    Alo("Valor total atingido.");
    btnF7Click();
}

void TFormCompraRecebtoPagar::btnF3Click()
{
    if (grid->Vazia() || !PerguntaSimNao("Confirma exclusão do registro?"))
        return;
    // The grid's index serves for the list too, as both have the same order. It is read before
    // ExcluiLinha(), which changes the current row.
    m_parcelamento.parcelas.removeAt(grid->indiceAtual());
    grid->ExcluiLinha();
    Totalizar();
}

void TFormCompraRecebtoPagar::btnF7Click()
{
    // Checked again because both fields can still change after the last installment was included.
    // An exception from grava() skips conclui(), so the window stays open with its rows.
    VerificaEdits({edtResp, getPort});
    m_parcelamento.grava(BancoCentral(),
                         {.portador = getPort->inteiro(),
                          .grConta = m_grConta,
                          .centroCusto = edtCentroCusto->inteiro(),
                          .obs = edtObs->texto()});
    conclui();
}
