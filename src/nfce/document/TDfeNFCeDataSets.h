#pragma once

#include "nfce/document/Versoes.h"
#include "nfce/document/leiaute/TDfeXMLDataSetNFCe.h"

/// The dictionary shipped inside the program. It serves every schema version.
inline const QString DicionarioEmbutido = ":/nfce/Templates/vm60/Conversor/NFCeDataSets.xml";

enum TDataSetState { dsInactive, dsBrowse, dsInsert };

/// Where a note is entered, field by field, and turned into XML:
///
///     nota.SetVersaoEsquema(pl_009);
///     nota.SetXMLDicionario(DicionarioEmbutido);
///     nota.Incluir();
///     nota.Campo("nNF_B08") = "123";
///     nota.IncluirItem();         ...  nota.SalvarItem();
///     nota.IncluirParte("YA");    ...  nota.SalvarParte("YA");
///     nota.Salvar();              // nota.LoteNFCe.last()
///
/// Values are plain text with a decimal point; they are escaped on writing. Id_A03 and cDV_B23 are computed.
/// Every failure throws, and the next `Incluir` starts clean.
class TDfeNFCeDataSets {
public:
    /// The XML of each saved note. Only the caller empties it.
    QStringList LoteNFCe;

    /// With either set, `Salvar` ends by checking the note against the authority's rejection rules.
    bool ValidaRegrasNegocio = false;
    bool ValidaRegrasNegocioExtras = false;
    QString ExcecoesDeRegras; ///< See `TDfeControllerRulesNFCe`.
    QString DiretorioLogErro;

    /// Drops the dictionary and all data: set it first.
    void SetVersaoEsquema(TVersaoEsquema versao);
    TVersaoEsquema VersaoEsquema() const { return m_versao; }

    /// Builds the parts anew.
    void SetXMLDicionario(const QString& arquivo);
    const QString& XMLDicionario() const { return m_dicionario; }

    TDataSetState State() const { return m_estado; }
    TDataSetState StateItem() const { return m_estadoDoItem; }
    TDfeXMLDataSetNFCe& Leiaute() { return m_leiaute; }

    TDfeNFCeXMLField& Campo(std::string_view nome) const { return m_leiaute.Campo(nome); }

    void Incluir();
    void IncluirItem();
    void SalvarItem();

    /// One more record of a repeated part, such as a payment ("YA").
    void IncluirParte(std::string_view nome) { m_leiaute.Parte(nome).Append(); }
    void SalvarParte(std::string_view nome) { m_leiaute.Parte(nome).Post(); }

    void Salvar();
    void ValidaRegras();

private:
    void exigeDicionario() const;

    TVersaoEsquema m_versao = pl_006n;
    QString m_dicionario;
    TDfeXMLDataSetNFCe m_leiaute;
    std::vector<TXmlDataSetNFCe*> m_partesDaNota;
    std::vector<TXmlDataSetNFCe*> m_partesDoItem;
    TDataSetState m_estado = dsInactive;
    TDataSetState m_estadoDoItem = dsInactive;
};
