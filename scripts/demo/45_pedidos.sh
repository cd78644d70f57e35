hints() {
    hint "Vendas, Pedidos de Venda" "F5, then Ctrl+O takes quote 1, whose customer has credits"
}
