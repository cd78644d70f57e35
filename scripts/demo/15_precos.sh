# Pricing: a new price is charged at once, and the supervisor may change costs.
new_shop() {
    pdv-admin config EcfUsoOffLine=FALSE ECFPRECODIFERENCIADO=TRUE Est_ComissaoPorDesc=TRUE \
        EST_ESTOQUEALTERARCUSTOCADASTRO=TRUE
    # This right is granted by being listed.
    pdv-admin user rights 1 --deny nOutDesabCustoProd
}

hints() {
    hint "Produtos, Precificação Avulsa" "find CERVEJA, mark all with F8, and add 10%"
}
