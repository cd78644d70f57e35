# The deposit has a balance of its own.
new_shop() {
    settings deposito
}

hints() {
    hint "Produtos, Histórico do Item" "F6 opens the documents of products 24, 27 and 141"
}
