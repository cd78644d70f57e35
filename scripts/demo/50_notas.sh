# Invoices: the natures that a typed one starts with.
new_shop() {
    pdv-admin config "NfNaturezaEntrada=DEVOLUCAO DE VENDA" "NfNaturezaSaida=VENDA DE MERCADORIA"
}

hints() {
    echo "Sell to customer 1 (F5), then press Ctrl+N on that sale in the sales list to turn it into an NF-e."
}
