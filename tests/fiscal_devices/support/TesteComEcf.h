#pragma once

#include "fiscal_devices/ecf/Ecf.h"
#include "simulators/devices/ecf/EcfVirtual.h"
#include "till_state/support/TesteComCaixa.h"

inline const QString serieDoEcfDeTeste = "VT0120260000000001";

/// Gives any test's till a new virtual printer: registered (centrally too when on-line), started and in use.
EcfVirtual& LigaEcfVirtual(Caixa& caixa);

/// Whether openssl accepts the file's last line as the signature, by this installation's key, of all above it.
testing::AssertionResult EadConfere(const QString& arquivo);

/// A till's virtual printer, and coupons rung up on it without the till's own item entry.
class EcfDeTeste {
protected:
    explicit EcfDeTeste(Caixa& caixa);

    /// Everything printed so far.
    QString fita() const { return ecf.fita().texto(); }

    /// An item taxed at 18 %, unless it says otherwise.
    bool vendeNoEcf(tItemEcf item);
    /// Closes the coupon with what `caixa.pagamento` holds, or else in cash, and forgets the sale. Gives its COO.
    int fechaNoEcf(Currency descAcres = 0);

    EcfVirtual& ecf;

private:
    Caixa& m_caixa;
};

/// An on-line till of the demonstration shop with a virtual printer, whose code is 1.
class TesteComEcf : public TesteComCaixa, public EcfDeTeste {
protected:
    TesteComEcf()
        : EcfDeTeste(caixa)
    {
    }
};

/// The same off-line, with no database.
class TesteComEcfSemBanco : public TesteComCaixaSemBanco, public EcfDeTeste {
protected:
    TesteComEcfSemBanco()
        : EcfDeTeste(caixa)
    {
    }
};
