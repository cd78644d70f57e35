#pragma once

#include <QStringList>

#include <span>

/// What screens, purchases and books ask of an ICMS tax code, besides its letter.
enum class Icms {
    Integral, ///< Taxed in full: the base is all that the line costs.
    Reduzido, ///< Taxed on a reduced base.
    Diferido, ///< Some of the tax, or all, is left to a later operation.
    Isento,   ///< Exempt or outside of ICMS.
    Retido,   ///< The substitution was withheld earlier, and is not charged again.
    ComSt,    ///< The buyer is always charged with substitution.
    Outros,   ///< Whatever has no code of its own, with or without substitution.

    SoSt,           ///< The rate serves the substitution alone, and there is no base of the operation's own.
    SoCredito,      ///< The amount is only a credit for the buyer, and no ICMS of the store's own.
    SoContribuinte, ///< Not for a buyer who pays no ICMS.

    ComAliquota,  ///< An invoice proposes the product's rate.
    ComFcp,       ///< There may be FCP on the operation's own base.
    SemMargem,    ///< No margin is proposed, and a product under substitution is not billed so again.
    ForaDoCfop1,  ///< An invoice refuses it beside a CFOP such as 5102.
    ForaDoCfop4,  ///< The same, beside one of substitution such as 5405.
    CompraSemIcms ///< A purchase may have no ICMS.
};

/// What a tax code means. The table is the place for a new one, which then needs both layouts: the NFC-e's in
/// `ConversorImpostos.cpp` and the NF-e's in `nfe/envio/txt/Icms.cpp`.
struct CodTributario {
    QString codigo; ///< The CST without its digit of origin, or the CSOSN; empty for an unknown code.
    const char* descricao = "";
    QString letra; ///< The `SituacaoTributaria` of an item in a document.
    /// That of a product for which the classification provider gives the code; empty where it never does.
    QString letraDoProduto;
    QList<Icms> marcas;
    QStringList motivosDeson;   ///< The reasons for a relief that it may name, each beginning with its number.
    const char* nota = nullptr; ///< What the legend explains.

    bool conhecido() const { return !codigo.isEmpty(); }
    bool tem(Icms marca) const { return marcas.contains(marca); }
    bool cobraSt() const { return tem(Icms::ComSt) || tem(Icms::Outros); }
    /// The relief is what the reduction of the base saves.
    bool desoneraPelaReducao() const;
};

/// All of them, as the legend lists them: a store in the Simples Nacional has the CSOSNs.
std::span<const CodTributario> fisco_CodigosTributarios(bool simples);

/// A CST without its digit of origin.
const CodTributario& fisco_Cst(QStringView cst);

/// A whole code: the CSOSN, or the origin and the CST.
const CodTributario& fisco_CodTributario(const QString& codigo, bool simples);

QStringList fisco_CodigosCom(Icms marca, bool simples);
