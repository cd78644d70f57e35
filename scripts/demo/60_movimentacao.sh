# Internal movements: the slaughter yield, and files to import.
new_shop() {
    pdv-admin config EstRendimentoBovino=TRUE ControleDepFechado=TRUE
    mkdir -p exemplos
    printf '%s\r\n' 'codigo;quantidade;valor' '21;10;17,40' '24;6;4,90' '27;2;5,30' >exemplos/movimentacao.csv
    printf '%s\r\n' '21,4' '7899900000011,2' '24,0' >exemplos/coletor.txt
}

hints() {
    hint "Estoque, Movimentação Interna" "types 1 to 11; F5 and F6 import the files of exemplos/"
}
