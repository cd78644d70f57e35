#pragma once

#include "core/Filial.h"

class TDfeNFCeDataSets;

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

/// A line of goods. Rates are percentages.
struct ItemDaNota {
    int produto = 0;
    QString nome;
    QString ean;
    QString un;
    QString ncm;
    QString cest;
    QString origem;
    Currency quant;
    Currency unitario;
    Currency base; ///< What the buyer pays for the line, with its share of the sale's discount.
    QString cst;   ///< T taxed, I exempt, N not taxed, F substituted.
    Currency aliqIcms;
    Currency aliqFcp;
    Currency reducaoBase;
    QString cstPisCofins;
    Currency aliqPis;
    Currency aliqCofins;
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
    QString infCpl;
    DestinatarioDaNota destinatario;
    std::vector<ItemDaNota> itens;
    std::vector<PagamentoDaNota> pagamentos;
    Currency troco;
};

/// Services are no part of an NFC-e: those of item type 09, and those of unit SE, which the till gives no base.
bool ServicoForaDaNota(const QString& tipo, const QString& un, Currency base);

/// The unsigned note. A sale that cannot make a valid one throws with the reason.
QString MontaNota(TDfeNFCeDataSets& dataSets, const DadosDaNota& dados);
