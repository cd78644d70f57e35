# Labels: the sample layouts, one of which is a label printer's template that writes to a file.
new_shop() {
    cp "$ROOT/resources/layouts/termica.txt" .
}

hints() {
    echo "Retaguarda, Produtos, Etiquetas prints shelf labels: try 1, 11 and 12. TERMICA writes $PDV_DIR/etiquetas.prn."
}
