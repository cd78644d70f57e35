/*
 * Collects cheques in a grid and records them together as payment when confirmed. Opening the
 * window moves the cheques typed earlier out of the payment state and into the grid, so meanwhile
 * the sale counts them as unpaid; btnF7Click puts them back through RecebeCheques. Each cheque
 * added sets the amount and due date proposed for the next, until the total is reached.
 */
#include "pos/forms/pagamento/FormPagtoCH.h"

#include "core/Documentos.h"

TFormPagtoCH::TFormPagtoCH(Pdv& pdv)
    : TFormPadraoECF("CHEQUE")
    , m_pdv(pdv)
{
    grid->DefineColunas({{"Banco", &ChequeVenda::banco, 5},
                         {"Agência", &ChequeVenda::agencia, 7},
                         {"Conta", &ChequeVenda::conta, 14},
                         {"Número", &ChequeVenda::numero, 7},
                         {"Valor", &ChequeVenda::valor, 9},
                         {"Vencimento", &ChequeVenda::vencimento, 10},
                         {"CPF/CNPJ", [](const ChequeVenda& cheque) { return FormataCPFCNPJ(cheque.cpfcgc); }}});
    TBotao* btnIncluir = criaBotao("btnIncluir", "Incluir", [this] { inclui(); });
    monta({
        EmLinha({{"Banco:", edtBanco, 5},
                 {"Agência:", edtAgencia, 7},
                 {"Conta:", edtConta, 14},
                 {"Dígito:", edtContaDig, 4},
                 {"Número:", edtNumero, 9}}),
        EmLinha({{"Valor:", edtValor},
                 {"Vencimento:", edtVencto},
                 {"CPF/CNPJ:", edtCpfCgc},
                 ItemDeTela::folga(),
                 btnIncluir}),
        grid,
    });
    botao("btnF3", "Apagar", [this] { apaga(); });
    SetTamanho(960, 520);
}

void TFormPagtoCH::FormShow()
{
    // The rows must be read before the next line empties the list. Cheques approved by TEF come
    // first in it and are not editable here: with 2 approved out of 5, mid(2) shows the last 3.
    grid->DefineLinhas(m_caixa.pagamento.ChequesVenda.mid(AprovadoNoTef(m_caixa).cheques.size()));
    RecebeCheques(m_caixa, {});
    // With a first date of 10 May, an interval of 30 days and 2 cheques already in the grid, the
    // third is proposed for 60 days later. With a single instalment the first date is kept.
    edtVencto->SetData(m_prazos.primeiro.addDays(m_prazos.parcelas > 1 ? grid->quantidade() * m_prazos.intervalo : 0));
    if (edtVencto->Data() != Hoje())
        SetTitulo("CHEQUE", "Cheque à vista: digite a data de hoje em \"Vencimento\".");
    propoeValor();
}

bool TFormPagtoCH::FormCloseQuery()
{
    return grid->Vazia() || AbandonaDigitados();
}

void TFormPagtoCH::btnF7Click()
{
    // A number still in the field means a cheque typed but not added, which would otherwise be
    // left out unnoticed.
    if (!edtNumero->texto().isEmpty())
        AbortaComMsg("Tecle Enter em \"Incluir\" para lançar o cheque digitado, ou apague o seu número.");
    RecebeCheques(m_caixa, informados());
    conclui();
}

void TFormPagtoCH::inclui()
{
    VerificaEdits({edtBanco, edtAgencia, edtConta, edtContaDig, edtNumero, edtValor, edtVencto, edtCpfCgc});
    const ChequeVenda cheque{.banco = edtBanco->inteiro(),
                             .agencia = edtAgencia->texto(),
                             .conta = edtConta->texto() + '-' + edtContaDig->texto(),
                             .numero = edtNumero->inteiro(),
                             .valor = edtValor->Valor(),
                             .vencimento = edtVencto->Data(),
                             .cpfcgc = edtCpfCgc->digitos()};
    // Called before the row is added, so a cheque that is refused here never reaches the grid.
    AceitaCheque(m_pdv, cheque);
    grid->AdicionaLinha(cheque);
    propoeValor();
    if (m_prazos.parcelas > 1)
        edtVencto->SetData(cheque.vencimento.addDays(m_prazos.intervalo));
    // Also needed for btnF7Click below, which stops while a number is typed. Bank, agency and
    // account stay for the next cheque.
    edtNumero->clear();
    Foca(edtNumero);
    // The question is skipped when TEF approved the cheque.
    if (FaltaApos(m_caixa, grid->linhas()) == 0
        && (ChequeAprovadoPorTef(m_pdv) || PerguntaSimNao("Valor total atingido.\nDeseja finalizar?")))
        btnF7Click();
}

void TFormPagtoCH::apaga()
{
    if (grid->Vazia())
        AbortaComMsg("Registro de cheque para exclusão não encontrado.");
    if (!PerguntaSimNao("Confirma exclusão do cheque selecionado?"))
        return;
    grid->ExcluiLinha();
    // The amount of the deleted cheque is due again, so the proposal is worked out anew.
    propoeValor();
}

void TFormPagtoCH::propoeValor()
{
    edtValor->SetValor(ValorDoProximoCheque(m_caixa, informados()));
}
