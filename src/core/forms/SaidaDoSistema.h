#pragma once

#include "core/Impressao.h"

/// The program's outlet: the preview window and the system's printers.
class SaidaDoSistema : public SaidaDeImpressos {
public:
    void visualiza(const Impresso& impresso) override;
    void imprime(const Impresso& impresso, const DestinoImpressao& destino) override;
    void enviaBytes(const QByteArray& bytes, const QString& impressora) override;
    QStringList impressoras() override;
};
