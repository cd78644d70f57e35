# Pricing: boxes and price tables, and what sellers earn on a discount.
new_shop() {
    settings embalagens tabelas
    pdv-admin config Est_ComissaoPorDesc=TRUE
}

hints() {
    hint "Produtos, Precificação Avulsa" 'Enter, CERVEJA, Enter; mark all with F8, choose "Percentual sobre o Valor",'
    hint "" 'and add 10 in "Sobre a Venda"'
}
