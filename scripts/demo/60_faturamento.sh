# Billing: orders are closed in batches.
new_shop() {
    pdv-admin config AtFechamentoEmLote=TRUE
}

hints() {
    hint "Vendas, Pedidos de Venda" "Ctrl+F, then F4 bills order 1, or confirms 2 and 3"
}
