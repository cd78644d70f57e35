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
    echo "Retaguarda > Fiscal > Notas Fiscais: F5 types an invoice; once it is listed, F7 > Processar NF-e has it authorised."
    echo "Its XML goes to $PDV_DIR/$transmitter/backup, and the DANFE call to danfe.log."
}
