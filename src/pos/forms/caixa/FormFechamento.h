#pragma once

#include "core/forms/Edits.h"
#include "core/forms/FormPadraoECF.h"
#include "pos/caixa/RelatorioDeFechamento.h"

/// Shows what the cash period moved, takes the count of each species and closes the register.
class TFormFechamento : public TFormPadraoECF {
public:
    explicit TFormFechamento(Caixa& caixa);

private:
    void FormShow() override { Foca(m_contados.first()); }
    void btnF7Click() override;
    QLayout* quadroDoResumo();
    QLayout* quadroDaContagem();
    void leContagem();
    /// Whether the cash to be recorded is only the till's own sum.
    bool dinheiroComoApurado() const { return !m_dinheiroContado && m_fechamento.contado.DN != 0; }
    /// What F7 asks, telling so, and by how much the count differs.
    QString pergunta() const;

    Caixa& m_caixa;
    FechamentoDeCaixa m_fechamento;
    QList<TEditNum*> m_contados; ///< In the order of `Especie::dePagamento`.
    bool m_dinheiroContado = false;
    TVisor* lblDiferenca = cria<TVisor>("lblDiferenca", Qt::AlignRight);
};
