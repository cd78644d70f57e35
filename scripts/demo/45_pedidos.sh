hints() {
    echo "In a new order, Ctrl+O takes quote 1 (2 has expired). Its customer, 4, has two credits of 60,00 to close it with."
}
