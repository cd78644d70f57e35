/*
 * Gathers the cheques of a payment in a grid and holds the operator there until they match the
 * expected amount. The grid is the single store: the constructor fills it with the cheques
 * received, and the total and the final list are rebuilt from its rows whenever they are asked
 * for. Showing the form, adding a row and deleting one lead to LimpaGets, which brings status and
 * suggested value up to date. processaF7 makes the last comparison before the entry can end.
 */
#include "finance/forms/CtrlChequeReg.h"

#include "core/Dados.h"
#include "core/forms/FormPedeTexto.h"
#include "platform/Formatos.h"

Tf_CtrlChequeReg::Tf_CtrlChequeReg(const QList<tCheque>& cheques, Currency valor)
    : TFormRegLancto("Lançamento de Cheque")
    , m_valor(valor)
{
    // An amount of 0 means that no total is expected: the title shows none, and the comparisons in
    // btnIncClick and processaF7 are skipped.
    if (valor > 0)
        SetTitulo(windowTitle(), "Total a lançar: " + CurrToStr2(valor));
    SetNoTransaction();
    SetSalvarComGridVazio();
    SetFecharAoFinalizar();
    grid->DefineColunas({{"Banco", &tCheque::banco, 5},
                         {"Agência", &tCheque::agencia, 6},
                         {"Conta", &tCheque::conta, 8},
                         {"Número", &tCheque::numero, 6},
                         {"Emissão", &tCheque::emissao, 9},
                         {"Vencimento", &tCheque::vencto, 9},
                         {"Valor", &tCheque::valor, 8},
                         {"CPF/CNPJ", &tCheque::cpfCgc, 15},
                         {"Referência", &tCheque::refcia, 8},
                         {"Observação", &tCheque::obs, 9}});
    grid->DefineLinhas(cheques);
    monta({
        EmLinha({{"Banco:", edtBanco, 5},
                 {"Agência:", edtAgencia, 7},
                 {"Conta:", edtConta, 13},
                 {"Díg.:", edtContaDig, 3},
                 {"Número:", edtNumero, 8},
                 {"Emissão:", edtEmissao},
                 {"Vencimento:", edtVencto},
                 {"Valor:", edtValor}}),
        EmLinha({{"CPF/CNPJ:", edtCpfCgc},
                 {"Referência:", edtRefcia, 20},
                 {"Observação:", edtObs},
                 criaBotao(
                     "btnInc", "Incluir", [this] { btnIncClick(); }, Qt::Key_F5)}),
        grid,
    });
    DefinePapel(edtNumero, "item");
    SetTamanho(1010, 540);
}

void Tf_CtrlChequeReg::LimpaGets()
{
    Status(vlInfo() > 0 ? " Valor lançamento(s): " + CurrToStr2(vlInfo()) + "." : "");
    LimparCampos();
    // Suggests what is still missing: with 500 expected and 300 in the grid, 200. The floor of 0
    // covers a grid that exceeds the amount and an entry with no expected total.
    edtValor->SetValor(std::max<Currency>(0, m_valor - vlInfo()));
    edtEmissao->SetData(Hoje());
    Foca(edtBanco);
}

void Tf_CtrlChequeReg::btnIncClick()
{
    // F5 fires without the cursor leaving the field, so the one being typed in has to be validated
    // here.
    validaCampoEmEdicao();
    Foca(edtBanco);
    VerificaEdits({edtBanco,
                   edtAgencia,
                   edtConta,
                   {edtContaDig, "Díg. Conta"},
                   edtNumero,
                   edtEmissao,
                   edtVencto,
                   edtValor,
                   edtCpfCgc});
    // Account and digit are joined in one text: "12345" and "6" become "12345-6".
    const tCheque cheque{
        .banco = edtBanco->inteiro(),
        .agencia = edtAgencia->texto(),
        .conta = edtConta->texto() + "-" + edtContaDig->texto(),
        .numero = edtNumero->inteiro(),
        .emissao = edtEmissao->Data(),
        .vencto = edtVencto->Data(),
        .valor = edtValor->Valor(),
        .cpfCgc = edtCpfCgc->texto(),
        .refcia = edtRefcia->texto(),
        .obs = edtObs->texto(),
    };
    // Must come before AdicionaLinha: lancados() reads the grid, so a row added first would have
    // the cheque compared with itself.
    lancados().confereNovo(BancoCentral(), cheque);
    grid->AdicionaLinha(cheque);
    LimpaGets();
    // Offered once the total is exact. After a "no" the form stays open with its fields already
    // cleared, and rows can still be added or deleted.
    if (m_valor > 0 && vlInfo() == m_valor
        && PerguntaSimNao("Valor do(s) cheque(s) confere com o total do movimento.\nDeseja finalizar o lançamento?"))
        btnF7Click();
}

void Tf_CtrlChequeReg::processaF7()
{
    // A total above the amount stops the operator just as one below does: for 500, neither 490 nor
    // 510 passes.
    if (m_valor > 0 && vlInfo() != m_valor)
        AbortaComMsg(
            "Não é possível finalizar o lançamento.\nValor do(s) cheque(s) informado(s) não confere com o valor do movimento.");
}

std::optional<tFinanc_CMC7> InformaCMC7()
{
    // Nothing is returned when the prompt gives no text; whatever text it does give is handed to
    // LeCMC7 as it is.
    const auto linha = PedeTexto("Informe o CMC7 abaixo:");
    return linha ? std::optional(LeCMC7(*linha)) : std::nullopt;
}
