# Purchasing: payables go to the bank's bearer, and a finished receipt leads on to its prices.
new_shop() {
    pdv-admin config COMPRAPORT=4 Compra_PrecificLancto=TRUE
}

hints() {
    echo "Retaguarda, Compras, Recebimento de Compras: type order 500, or copy it with F11, Pedido, Anexar Pedido."
}
