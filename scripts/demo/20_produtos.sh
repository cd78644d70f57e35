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
    echo "In the product registry, Ctrl+F asks a simulated provider for the taxes of coffee (1), beer (3) or chocolate (11)."
}
