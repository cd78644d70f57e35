/*
 * Lets the cashier name a customer and mark which open instalments are to be received.
 * buscaCliente loads the bills into the till's own receipt controller, m_controle, and shows them
 * in the grid. A mark goes to the controller first, then the grid row is replaced from it and the
 * totals are read back, so the controller decides what is received. F7 starts the receipt from the
 * till's data, not from the screen.
 */
#include "pos/forms/caixa/FormRecebimento.h"

#include "core/Campos.h"
#include "core/NotasDoRecibo.h"
#include "core/Operador.h"
#include "core/forms/Estilo.h"
#include "fiscal_devices/recibos/ComprovantesCaixa.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"
#include "pos/caixa/Recebimento.h"
#include "pos/cliente/CreditoDoCliente.h"

namespace {

constexpr auto comoMarcar = "Enter marca ou desmarca o título e passa ao próximo. "
                            "Para receber só uma parte, tecle F7 e informe o valor pago.";

} // namespace

TFormRecebimento::TFormRecebimento(Pdv& pdv)
    : TFormPadraoECF("Recebimento de Títulos")
    , m_pdv(pdv)
{
    paf_DesativaMenuFiscal();
    btnF7->SetRotulo("Receber");
    DefinePapel(lblTotal, "total");
    // "Atraso" is held at 0 for a bill not yet due: one due in 5 days gives -5 and shows 0.
    // "Total" adds descAcres to the open amount, so 100.00 with 3.50 shows 103.50.
    gridTitulos->DefineColunas({
        {"Pagar", [](const tFinanc& titulo) { return QString(titulo.selecionado ? "Sim" : ""); }, 5},
        {"Documento", [](const tFinanc& titulo) { return titulo.docto + '/' + QString::number(titulo.parcela); }},
        {"Vencimento", &tFinanc::vencto, 10},
        {"Atraso", [](const tFinanc& titulo) { return std::max<qint64>(titulo.vencto.daysTo(Hoje()), 0); }, 6},
        {"Em aberto", &tFinanc::valorAb, 10},
        {"Encargos", &tFinanc::descAcres, 9},
        {"Total", [](const tFinanc& titulo) { return titulo.valorAb + titulo.descAcres; }, 10},
    });
    // A mark wins over lateness: a late bill turns from red to blue once marked. One due today is
    // not late yet.
    gridTitulos->corDaLinha = [](const tFinanc& titulo) {
        return titulo.selecionado ? Cores::azul : titulo.vencto < Hoje() ? Cores::vermelho : QColor();
    };
    monta({EmLinha({{"Cliente:", edtCliente, 16},
                    {"Nome:", edtNomeCliente},
                    {creditoDaLoja + ':', lblCredito, 12},
                    {"Débito total:", lblDebito, 12}}),
           gridTitulos,
           EmLinha({ItemDeTela::folga(),
                    {"Selecionado:", lblSelecionado, 12},
                    {"Multa e juros:", lblEncargos, 12},
                    {"A receber:", lblTotal, 10}})});
    SetTamanho(960, 640);
    lblCredito->hide();
    Status(comoMarcar);

    aoSair(edtCliente, [this] { buscaCliente(edtCliente->texto()); });
    aoEscolher(gridTitulos, [this] {
        seleciona(gridTitulos->indiceAtual(), !gridTitulos->atual()->selecionado);
        gridTitulos->Proximo();
        Status(comoMarcar);
    });
    // Digits are dropped so that F2 searches instead of looking up a code: "123" is passed on as
    // an empty text, "MAR" as typed.
    botao("btnF2", "Pesquisar", [this] {
        const QString digitado = edtCliente->texto();
        buscaCliente(SoTemDigitos(digitado) ? "" : digitado);
    });
    botao("btnF5", "Todos", [this] { selecionaTodos(); });
    botao("btnF6", "Extrato", [this] {
        if (m_controle.pessoa().codigo == 0)
            recusa(edtCliente, "Informe o cliente.");
        ImprimeExtratoCliente(m_pdv.caixa, m_controle.pessoa().codigo);
    });
}

void TFormRecebimento::FormShow()
{
    // The controller outlives this form. A customer still in it would compare equal in
    // buscaCliente, which would then skip the loading and leave this new grid empty.
    m_controle.Limpa();
    mostraTotais();
    Foca(edtCliente);
    if (const int cliente = m_pdv.caixa.venda.cliente.codigo; ClienteCadastrado(cliente))
        edtCliente->SetInteiro(cliente);
}

void TFormRecebimento::btnF7Click()
{
    // If this throws, conclui is not reached and the form stays open with its marks.
    IniciaRecebimento(m_pdv);
    conclui();
}

void TFormRecebimento::buscaCliente(const QString& digitado)
{
    // Puts back the customer whose bills are on screen before the search begins, so a search that
    // fails or is given up leaves the field and the grid in agreement.
    edtCliente->SetInteiro(m_controle.pessoa().codigo);
    const int cliente =
        SoTemDigitos(digitado) ? ClienteDigitado(m_pdv.caixa, digitado).codigo : EscolheCliente(m_pdv.caixa, digitado);
    if (cliente == 0)
        throw Abortado();
    // Naming the same customer again loads nothing, which keeps the marks already made.
    if (cliente != m_controle.pessoa().codigo) {
        // First, as a server that goes away here must not leave the bills of one and the credit of another.
        const Currency credito = CreditoDaLojaEmAberto(m_pdv.caixa.banco, cliente);
        // Fills m_controle, from which the name, the rows and the totals below are read, so it has
        // to come before them.
        CarregaTitulosDoCliente(m_pdv, cliente);
        edtCliente->SetInteiro(cliente);
        edtNomeCliente->setText(m_controle.pessoa().nome);
        gridTitulos->DefineLinhas(m_controle.itens());
        lblCredito->setText(CurrToStr2(credito));
        lblCredito->setVisible(credito > 0);
        Status(comoMarcar);
        mostraTotais();
    }
    // Stands outside the block above so that a customer without bills is refused again when named
    // a second time.
    if (gridTitulos->Vazia())
        recusa(edtCliente, "O cliente " + m_controle.pessoa().nome + " não possui títulos em aberto.");
    Foca(gridTitulos);
}

void TFormRecebimento::seleciona(int indice, bool selecionado)
{
    // The controller finds the bill by its code, but the row is replaced by position. Rows and
    // itens() must therefore keep the same order.
    m_controle.SelecionaItem(m_controle.itens().at(indice).codigo, selecionado);
    gridTitulos->SubstituiLinha(indice, m_controle.itens().at(indice));
    mostraTotais();
}

void TFormRecebimento::selecionaTodos()
{
    // Unmarks only when something is marked and whatever is not is a cheque still to clear. With
    // two plain bills and one such cheque, the first press marks the two and the second unmarks
    // them. With nothing but unmarked cheques it does not count as unmarking, and the note about
    // them appears.
    const auto marcado = [](const tFinanc& titulo) { return titulo.selecionado; };
    // A copy, so the choices below rest on the marks as they were before seleciona began to
    // replace rows.
    const std::vector<tFinanc> titulos = gridTitulos->linhas();
    const bool desmarca = std::ranges::any_of(titulos, marcado)
        && std::ranges::all_of(titulos,
                               [&](const auto& titulo) { return marcado(titulo) || titulo.chequeACompensar(); });
    bool deixouCheque = false;
    for (int i = 0; i < int(titulos.size()); ++i) {
        // Unmarking takes in the cheques marked by hand too. When marking, such a cheque keeps its
        // mark and calls for no note.
        if (desmarca || !titulos[i].chequeACompensar())
            seleciona(i, !desmarca);
        else
            deixouCheque |= !marcado(titulos[i]);
    }
    Status(deixouCheque ? "Sem os cheques que a loja já tem: um que voltou do banco se marca com Enter." : comoMarcar);
}

void TFormRecebimento::mostraTotais()
{
    lblDebito->setText(CurrToStr2(DebitoTotal(m_controle)));
    lblSelecionado->setText(CurrToStr2(m_controle.GetTotalSelecionado()));
    lblEncargos->setText(CurrToStr2(m_controle.GetTotalDescAcres()));
    lblTotal->setText(CurrToStr2(m_controle.GetTotalQuitar()));
}
