# A new supplier's invoice, as a file and on a simulated portal.
portal=$PDV_DIR/simuladores/portal
invoice=$ROOT/resources/exemplos/nota_campinas.xml

each_run() {
    mkdir -p "$portal/notas"
    cp "$invoice" .
    cp "$invoice" "$portal/notas/"
    simulate portal pdv-invoice-portal "$portal"
    await_file "$portal/endereco"
    pdv-admin config PortalNFeHost="$(cat "$portal/endereco")" PortalNFeConteudo=completo \
        PortalNFeArquivoCA="$portal/certificado.pem"
}

hints() {
    echo "In a new receipt, F11, Importar do XML reads $PDV_DIR/nota_campinas.xml (F2), or fetches it from"
    echo "a simulated portal (F1) by its key, $(grep -oP '<chNFe>\K\d+' "$invoice"). Link AB-100 to product 3 with F6."
}
