#pragma once

#include "fiscal_devices/support/TesteComEcf.h"

/// A day of two coupons, a report and the Z reduction, with the central rows that its export would write.
/// The first coupon has a cancelled item and 5.00 off 55.00; the second has 1.5 units with a surcharge.
class DiaFiscal : public TesteComEcf {
protected:
    DiaFiscal();

    void vendeEReduz();
    QString arquivoDoDia() const;

private:
    void exporta();
    void exportaReducao(const QString& arquivo);
};

/// The lines of a file that begin with that record type.
QStringList Registros(const QString& arquivo, const QString& tipo);
