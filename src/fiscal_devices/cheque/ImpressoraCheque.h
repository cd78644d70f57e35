#pragma once

#include "till_state/EstadoPagamento.h"

struct TextoDoCheque {
    QString banco; ///< Three digits.
    QString valor; ///< "1.234,56"
    QString favorecido;
    QString cidade;
    QString data; ///< "31122026"
    QString mensagem;
};

/// The cheque printer's driver. Each call answers 1 for success, 0 for no communication, -2 for a bad argument and -3
/// for a bank whose layout it does not have.
class ImpressoraCheque {
public:
    virtual ~ImpressoraCheque() = default;

    virtual int IniciaPorta(const QString& porta) = 0;
    virtual int TravaDocumento(bool travar) = 0;
    virtual int ImprimeCheque(const TextoDoCheque& cheque) = 0;
    virtual int FechaPorta() = 0;
};

/// Whether `PRINTCHEQUE` names a printer, so that the till fills in the customer's cheques.
bool TemImpressoraCheque();

/// Fills in one cheque. False, after a warning, for a model that we have no driver for (a null one); a call that the
/// printer refuses ends the operation with its message.
bool ImprimirCheque(ImpressoraCheque* impressora, const ChequeVenda& cheque);
