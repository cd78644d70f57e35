# The product registry, with a simulated tax-classification provider.
provider=$PDV_DIR/simuladores/tributacao

new_shop() {
    pdv-admin config TipoIntegracaoFiscal=1 figfiscalcodcliente=1 Est_SitVnd=TRUE EstCodAux=TRUE
}

each_run() {
    simulate tributacao pdv-tax-classification "$provider"
    await_file "$provider/endereco"
    pdv-admin config figfiscalUrlWebservice="$(cat "$provider/endereco")"
    pdv-admin config --secret figfiscaltoken <"$provider/token"
}

hints() {
    hint "Produtos, Cadastro de Produtos" "Home shows product 1; Ctrl+F asks for its taxes"
}
