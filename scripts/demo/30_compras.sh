# Purchasing: payables go to the bank's bearer, and a finished receipt leads on to its prices.
new_shop() {
    pdv-admin config COMPRAPORT=4 Compra_PrecificLancto=TRUE
}

hints() {
    hint "Compras, Recebimento de Compras" "F11, Pedido, Anexar Pedido copies order 500"
}
