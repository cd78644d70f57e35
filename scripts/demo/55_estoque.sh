# The deposit has a balance of its own.
new_shop() {
    pdv-admin config EST_ESTOQUEDEPOSITO=TRUE
}

hints() {
    echo "In the history of products 24, 27 and 141, F6 opens a transfer, a consignment and a production order."
}
