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
    hint "Compras, Recebimento de Compras" "F11, Importar do XML: F2 reads nota_campinas.xml; F1"
    hint "" "fetches the same invoice by its key, $(grep -oP '<chNFe>\K\d+' "$invoice")"
}
