# The till itself, of a market that keeps some goods by lot: NFC-e with the simulated tax authority, cards by file exchange, receipts to a file.
authority=$PDV_DIR/simuladores/sefaz

new_shop() {
    mkdir -p "$authority" tef/{req,resp}
    pdv-admin config --file nfce.ini Ambiente=Homologacao Serie=1 COO=1
    pdv-admin config --file ecf_uso.ini FABRICANTE=NFCE
    settings mercado farmacia
    cat >prn_conf.ini <<'INI'
[PDV]
NCAIXA=1
MODOIMP=G
ECF_SPOOL=recibos.txt
Ecf_Modelo=NENHUM
TEF=TRUE
TefDirReq=tef/req
TefDirResp=tef/resp
Simuladores=TEF
INI
}

each_run() {
    simulate cartoes pdv-card-manager tef/req tef/resp simuladores/cartoes
    simulate sefaz pdv-tax-authority "$authority"
    await_file "$authority/endereco"
    local address
    address=$(cat "$authority/endereco")
    pdv-admin config NFCeSimulador="$address" NFCeArquivoCA="$authority/autoridade.pem" \
        InternetServidores="${address#https://}"
    # The simulator makes the shop's certificate at its first start.
    if $new; then
        cat "$authority/loja.senha" "$authority/csc" | pdv-admin certificate "$authority/loja.pfx" --csc-id 1
    fi
}

hints() {
    cat <<TEXT
Log in as 1 (supervisor) or 2 (cashier), password $password. README.md leads from a purchase to a SPED file.
Receipts (recibos.txt) and the files named below are in $PDV_DIR.
The tax authority, the cards and every other peer are simulated.

To sell, open the register (F10, Abertura), enter these, and pay with F7 or F8:
  7899900000011     coffee
  3*7899900000035   three beers
  17899900000087    a box of twelve soft drinks
  0,355*6           355 g of cheese
Giving a discount, cancelling a sale or closing the register asks for "Código" and "Liberação": enter 1 and the password again.

In the back office (Alt+R):
TEXT
}
