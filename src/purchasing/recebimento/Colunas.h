#pragma once

#include "purchasing/recebimento/Recebimento.h"

/// The columns that hold a receipt's amounts, for reading and writing alike.
namespace ColunasDaCompra {

inline constexpr std::pair<const char*, Currency TotaisDaCompra::*> dosTotais[] = {
    {"baseicms", &TotaisDaCompra::baseIcms},
    {"valoricms", &TotaisDaCompra::valorIcms},
    {"basesubst", &TotaisDaCompra::baseSubst},
    {"valorsubst", &TotaisDaCompra::valorSubst},
    {"valor", &TotaisDaCompra::itens},
    {"freten", &TotaisDaCompra::frete},
    {"seguro", &TotaisDaCompra::seguro},
    {"outros", &TotaisDaCompra::outros},
    {"ipi", &TotaisDaCompra::ipi},
    {"desconto", &TotaisDaCompra::desconto},
    {"valorfcp", &TotaisDaCompra::fcp},
    {"pis", &TotaisDaCompra::pis},
    {"cofins", &TotaisDaCompra::cofins},
    {"vl_icmsdeson", &TotaisDaCompra::icmsDeson},
    {"valortot", &TotaisDaCompra::total},
};

inline constexpr std::pair<const char*, Currency ItemDeCompra::*> doItem[] = {
    {"quant", &ItemDeCompra::quant},
    {"unitario", &ItemDeCompra::unitario},
    {"desconto", &ItemDeCompra::desconto},
    {"fator", &ItemDeCompra::fator},
    {"outros", &ItemDeCompra::outros},
    {"frete", &ItemDeCompra::frete},
    {"seguro", &ItemDeCompra::seguro},
    {"reduc_icms", &ItemDeCompra::reducIcms},
    {"basecalc", &ItemDeCompra::baseIcms},
    {"icms", &ItemDeCompra::aliqIcms},
    {"percdiferimento", &ItemDeCompra::percDiferimento},
    {"valordiferimento", &ItemDeCompra::valorDiferimento},
    {"valor_icmsdeson", &ItemDeCompra::icmsDeson},
    {"reduc_icmsst", &ItemDeCompra::reducSt},
    {"basest", &ItemDeCompra::baseSt},
    {"aliqst", &ItemDeCompra::aliqSt},
    {"mvast", &ItemDeCompra::mvaSt},
    {"valorfcp", &ItemDeCompra::fcpSt},
    {"ipi", &ItemDeCompra::aliqIpi},
    {"vipi", &ItemDeCompra::vIpi},
    {"vpis", &ItemDeCompra::vPis},
    {"vcofins", &ItemDeCompra::vCofins},
};

inline constexpr std::pair<const char*, std::optional<Currency> ValoresDaNota::*> daNota[] = {
    {"vprod_nf", &ValoresDaNota::vProd},
    {"vdesc_nf", &ValoresDaNota::vDesc},
    {"vicms_nf", &ValoresDaNota::vIcms},
    {"vst_nf", &ValoresDaNota::vSt},
};

} // namespace ColunasDaCompra
