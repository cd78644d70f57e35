# Finance: late instalments pay a fine and interest, and a settlement offers to go into the management ledger.
new_shop() {
    pdv-admin config RecMulta=2 RecJuros=0,33 GrBaixaAutomatizada=TRUE GrBaixaAutoPergunta=TRUE
}

hints() {
    hint "Financeiro, Extrato a Receber" "customer 12 has late instalments"
    hint "Financeiro, Extrato a Pagar" "the shop owes supplier 7"
}
