#pragma once

#include "core/Filial.h"
#include "core/fiscal/TributosDoItem.h"

class TDfeNFCeDataSets;

/// The most lines that an NFC-e holds.
inline constexpr int maximoDeItensDaNFCe = 990;

/// The buyer. One without a name or without a valid CPF or CNPJ is left out of the note.
struct DestinatarioDaNota {
    QString nome;
    QString cpfCnpj;
    QString fone;
    QString endereco;
    int numero = 0;
    QString complemento;
    QString bairro;
    QString cep;
    tMdlCidade cidade; ///< Without its IBGE code, or in another state, the note carries no address.
};

/// A line of goods.
struct ItemDaNota {
    int produto = 0;
    QString nome;
    QString ean;
    QString un;
    QString ncm;
    QString cest;
    Currency quant;
    Currency unitario;
    Currency base; ///< What the buyer pays for the line, with its share of the sale's discount.
    IcmsDoProduto icms;
    TributosDaVenda tributos;
    Currency tributosAproximados;
};

/// A row of the sale's cash movement. A negative one is change that the cash row could not absorb.
struct PagamentoDaNota {
    QString especie;
    Currency valor;
};

/// A sale as its NFC-e needs it, wherever it was read from.
struct DadosDaNota {
    tMdlFilial emitente;
    int serie = 0;
    int numero = 0;
    QDateTime emissao;
    bool homologacao = true;
    bool contingencia = false;
    QString codigo; ///< The numeric code in the key that the note must get; empty for a new key.
    QString infCpl;
    DestinatarioDaNota destinatario;
    std::vector<ItemDaNota> itens;
    std::vector<PagamentoDaNota> pagamentos;
    Currency troco;
};

/// The unsigned note. A sale that cannot make a valid one throws with the reason.
QString MontaNota(TDfeNFCeDataSets& dataSets, const DadosDaNota& dados);
