/*
 * Turns a customer's open instalments into the till's current operation. Loading fills the shared
 * list in `pdv` with nothing chosen, the two sums run over that whole list, and the start takes
 * only the chosen total and moves it into a cleared sale. The shortfall is then read from the sale
 * alone.
 */
#include "pos/caixa/Recebimento.h"

#include "core/Operador.h"
#include "platform/Texto.h"
#include "till_state/RotinasCaixa.h"

void CarregaTitulosDoCliente(Pdv& pdv, int cliente)
{
    tCtrlFinanc& controle = pdv.ControleRecebimento;
    controle.Extrato(cliente, PosicaoFinanc::aberta, Hoje());
    for (tFinanc& titulo : controle.itens())
        titulo.dtQuitado = Hoje();
    controle.LimpaTotais();
}

Currency DebitoTotal(const tCtrlFinanc& controle)
{
    Currency debito;
    for (const tFinanc& titulo : controle.itens())
        debito += titulo.valorAb + titulo.descAcres;
    return debito;
}

Currency ChequesNoDebito(const tCtrlFinanc& controle)
{
    Currency cheques;
    for (const tFinanc& titulo : controle.itens())
        cheques += titulo.chequeACompensar() ? titulo.valorAb + titulo.descAcres : Currency();
    return cheques;
}

Currency FaltaDoRecebimento(const EstadoVenda& venda)
{
    // Until it is worked out for payment, the total is all that was chosen.
    const Currency falta = venda.total != 0 ? venda.subtotal + venda.descAcres - venda.total : 0;
    return venda.modoRecebimento && falta > residuo ? falta : 0;
}

void IniciaRecebimento(Pdv& pdv)
{
    const tCtrlFinanc& controle = pdv.ControleRecebimento;
    if (controle.GetTotalSelecionado() <= 0)
        AbortaComMsg("Selecione os títulos a receber.");
    ConfereParcelasAnteriores(controle);

    Caixa& caixa = pdv.caixa;
    const tMdlPessoa& cliente = controle.pessoa();
    // Both checks run before the old operation is cleared, so a refusal leaves the till as it was.
    caixa.limpaVenda();
    EstadoVenda& venda = caixa.venda;
    venda.modoRecebimento = true;
    venda.condicao = CondicaoPagto::AVista;
    venda.cliente = {.codigo = cliente.codigo, .nome = cliente.nome, .cpfcgc = soNumero(cliente.cpfCgc)};
    venda.subtotal = controle.GetTotalSelecionado();
    // `encargos` keeps the fine and interest as they stood at the start, while `descAcres` may be
    // changed later: 200.00 chosen with 5.00 accrued gives 5.00 in both and a total of 205.00.
    venda.encargos = venda.descAcres = RoundToCurr(2, controle.GetTotalDescAcres());
    venda.total = venda.subtotal + venda.descAcres;
    AtualizaDataHoraMovimento(caixa);
    SomaSubtotalVenda(caixa, 0);
    MostraMensagemPDV(caixa, "RECEBIMENTO DE TÍTULOS", cliente.nome);
}
