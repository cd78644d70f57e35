#pragma once

#include "fiscal_devices/cheque/ImpressoraCheque.h"

/// A cheque printer whose paper is a text file, one cheque a line. It knows the layouts of the large banks only.
class ImpressoraChequeSimulada : public ImpressoraCheque {
public:
    explicit ImpressoraChequeSimulada(QString arquivo)
        : m_arquivo(std::move(arquivo))
    {
    }

    int IniciaPorta(const QString& porta) override;
    int TravaDocumento(bool travar) override;
    int ImprimeCheque(const TextoDoCheque& cheque) override;
    int FechaPorta() override { return std::exchange(m_aberta, false); }

    bool ligada = true;

private:
    QString m_arquivo;
    bool m_aberta = false;
    bool m_travado = false;
};
