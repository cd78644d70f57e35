# Invoices: the natures that a typed one starts with.
new_shop() {
    pdv-admin config "NfNaturezaEntrada=DEVOLUCAO DE VENDA" "NfNaturezaSaida=VENDA DE MERCADORIA"
}

hints() {
    hint "Vendas, Consulta de Vendas" "Ctrl+N makes an NF-e of a sale to customer 1, paid with F7"
}
