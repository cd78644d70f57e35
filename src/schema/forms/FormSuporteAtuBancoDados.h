#pragma once

#include "core/forms/FormConfRelat2.h"
#include "platform/Banco.h"

/// The upgrade utility: shows where the database stands and, once the operator agrees, brings it up to date.
class TFormSuporteAtuBancoDados : public TFormConfRelat2 {
public:
    /// Given a way to refresh the tax tables from the support server, it offers that too.
    explicit TFormSuporteAtuBancoDados(Banco& banco, Acao atualizaTabelasOnLine = {});

protected:
    void FormShow() override;
    void ProcessarRelat() override;

private:
    Banco& m_banco;
    const Acao m_atualizaTabelasOnLine;

    TRotulo* const lblAviso = cria<TRotulo>("lblAviso");
    TVisor* const lblBanco = cria<TVisor>("lblBanco");
    TVisor* const lblVersaoBanco = cria<TVisor>("lblVersaoBanco");
    TVisor* const lblVersaoPrograma = cria<TVisor>("lblVersaoPrograma");
    QCheckBox* const cbTabelasOnLine =
        cria<QCheckBox>("cbTabelasOnLine", "Atualizar também as tabelas fiscais pela internet");
};

/// Start-up's look at the central database: whether the program may go on with it. An older one gets the upgrade
/// utility and a newer one a warning; after either the program must end.
[[nodiscard]] bool ConfereBancoNaPartida(Banco& banco, const TFormPadrao::Acao& atualizaTabelasOnLine = {});
