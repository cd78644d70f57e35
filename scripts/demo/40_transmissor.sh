# NF-e: the simulated transmitter, with its own tax authority, and the stand-in for the DANFE program.
transmitter=simuladores/transmissor

new_shop() {
    pdv-admin config nfeAmbiente=2 NfeInstal=$transmitter NfeEnvio=$transmitter/envio NfeRetorno=$transmitter/retorno \
        NfeBackup=$transmitter/backup
}

each_run() {
    rm -f $transmitter/pronto
    simulate transmissor pdv-transmitter $transmitter
    await_file $transmitter/pronto
    pdv-admin config NfeUnidanfe="$(command -v pdv-danfe)"
}

hints() {
    hint "Fiscal, Notas Fiscais" "F5 types an NF-e, for product 1 with CFOP 5102, CST 000 and"
    hint "" "CST IPI 53; Ctrl+F lists it, and F7, Processar NF-e sends it"
}
