# Billing: orders are closed in batches.
new_shop() {
    settings lotes
}

hints() {
    hint "Vendas, Pedidos de Venda" "Ctrl+F, then F4 bills order 1, or confirms 2"
}
