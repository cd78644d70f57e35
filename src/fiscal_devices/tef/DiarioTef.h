#pragma once

#include <optional>

enum class DecisaoTef { Aberta, Confirmar, Desfazer };

/// The sale whose card transactions the provider may be holding, and what is to become of them. It is on disk, in the
/// program folder's `tef_pendente.ini`, from before the first transaction until the provider has been told.
struct DiarioTef {
    int venda = 0;
    DecisaoTef decisao = DecisaoTef::Aberta;

    static std::optional<DiarioTef> le();
    static void apaga();
    /// Whether what the provider holds belongs to a sale that stands.
    static bool mandaConfirmar();
    void grava() const;
};
