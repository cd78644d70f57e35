# Finance: a settlement offers to go into the management ledger.
new_shop() {
    settings gerencial
    psql -X -q -v ON_ERROR_STOP=1 -f "$ROOT/manual/loja/gerencial.sql"
    pdv-admin config GrBaixaAutoPergunta=TRUE
}

hints() {
    hint "Financeiro, Extrato a Receber" "customer 101 has a late instalment"
    hint "Financeiro, Extrato a Pagar" "the shop owes supplier 7"
}
