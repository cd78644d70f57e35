# Finance: late instalments pay a fine and interest, and a settlement offers to go into the management ledger.
new_shop() {
    pdv-admin config RecMulta=2 RecJuros=0,33 GrBaixaAutomatizada=TRUE GrBaixaAutoPergunta=TRUE
}

hints() {
    echo "Retaguarda, Financeiro: see and settle what HELENA owes, or what the shop owes supplier 7."
}
