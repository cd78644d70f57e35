# Labels: the sample layouts, one of which is a label printer's template that writes to a file.
new_shop() {
    cp "$ROOT/resources/layouts/termica.txt" .
}

hints() {
    hint "Produtos, Etiquetas" "try products 1, 11 and 12; TERMICA writes etiquetas.prn, and says nothing"
}
