#pragma once

#include "platform/Banco.h"

class tBoletos;

struct OpcoesDoArquivoNFe {
    bool emissorGov = false;     ///< For the government's own issuing program instead of the transmitter.
    tBoletos* boletos = nullptr; ///< Receives the boletos of the invoiced order, for the caller to print.
};

/// A stored model 55 invoice in the text layout 4.00, one group a line. What the layout cannot express ends the
/// operation with a message. It asks nothing, so it may run inside the transaction that saves the invoice.
/// It registers the order's boletos and, with `NFLumarel`, evens its instalments out to the invoice.
QStringList LinhasDaNFe(Banco& banco, int nota, const OpcoesDoArquivoNFe& opcoes = {});

/// Writes those lines to the file, or to "nf.txt" in the send folder when none is named. A failure leaves no file.
void GeraArquivoNFeTxt(Banco& banco, int nota, const QString& arquivo, const OpcoesDoArquivoNFe& opcoes = {});
