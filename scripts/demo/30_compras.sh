# Purchasing: an open order to receive.
hints() {
    hint "Compras, Recebimento de Compras" "F11, Pedido, Anexar Pedido copies order 500"
}
