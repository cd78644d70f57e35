# Billing: orders are closed in batches.
new_shop() {
    pdv-admin config AtFechamentoEmLote=TRUE
}

hints() {
    echo "Retaguarda > Vendas > Pedidos de Venda, Ctrl+F, then F4: bill order 1 and close it in a batch; confirm 2 and 3, which are external."
}
