#pragma once

#include "nfce/document/leiaute/Parte.h"

#include <memory>

/// The parts of a note, built from a layout dictionary. Names of parts and fields ignore case.
class TDfeXMLDataSetNFCe {
public:
    /// With no parts.
    TDfeXMLDataSetNFCe() = default;
    explicit TDfeXMLDataSetNFCe(const QString& dicionario);

    /// In dictionary order.
    const std::vector<std::unique_ptr<TXmlDataSetNFCe>>& ListDataSets() const { return m_partes; }

    /// Each throws for a name that the dictionary lacks.
    TXmlDataSetNFCe& Parte(std::string_view nome) const;
    TDfeNFCeXMLField& Campo(std::string_view nome) const;

    void AtivaMestreDetalhe(bool ligados);
    void LimpaDataSets();

private:
    void CriaDataSets(const QString& dicionario);
    void ligaAosMestres(const QString& dicionario);

    std::vector<std::unique_ptr<TXmlDataSetNFCe>> m_partes;
    PorNome<TXmlDataSetNFCe*> m_partesPorNome;
    PorNome<TDfeNFCeXMLField*> m_camposPorNome;
};
