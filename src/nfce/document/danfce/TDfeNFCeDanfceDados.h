#pragma once

#include "nfce/document/Versoes.h"
#include "nfce/document/danfce/TabelasDanfce.h"
#include "platform/Xml.h"

/// Turns notes into the texts that their DANFCE prints.
class TDfeNFCeDanfceDados : public TabelasDanfce {
public:
    explicit TDfeNFCeDanfceDados(TVersaoManual versao)
        : m_versao(versao)
    {
    }

    QString Xml; ///< A signed NFe, an nfeProc, or several of them.
    QString FraseContingencia = "DANFCE em Contingência - impresso em decorrência de problemas técnicos";
    QString FraseHomologacao = "SEM VALOR FISCAL";
    QString ProtocoloEPEC;
    QString DataHoraEPEC;
    QString LineDelimiter;
    bool ValidarRegrasNegocio = true; ///< False previews a note that is not authorised, and marks it so.
    int InfCplMaxCol = 68;
    int InfCplMaxRow = 7;
    bool ImprimirVolume = false;
    bool ExibirDetalhamento = false;
    bool ImprimirTarjaCancelada = false;
    QString DiretorioLogErro;

    /// Fills the tables from `Xml`. Of the DANFCE parameters only `ParamsAvancados` is read. A note issued on-line
    /// must carry its authorisation.
    void CarregarNotas(const QString& parametros);

    /// The NFe element behind each row of `Dados`, good until the next load.
    const std::vector<NoXml>& notas() const { return m_notas; }

private:
    using Linha = TDfeDataSet::Linha;

    void ValidarImpressao(NoXml infNFe) const;
    void carregaNota(NoXml infNFe, const QString& avancados);
    void CarregarIde(Linha& nota, NoXml infNFe) const;
    void carregaProtocolo(Linha& nota, NoXml infNFe) const;
    QString carregaVolumes(Linha& nota, NoXml transp);
    void carregaInformacoesAdicionais(Linha& nota, NoXml infAdic, const QString& volumes) const;
    void CarregarItem(const Linha& daNota, NoXml det);
    void carregaReferencia(const Linha& daNota, NoXml referencia);
    void carregaPagamentos(const Linha& daNota, NoXml infNFe, const QString& avancados);
    void carregaDuplicatasEObservacoes(const Linha& daNota, NoXml infNFe);
    QString comQuebras(QString texto) const;

    TVersaoManual m_versao;
    std::optional<DocumentoXml> m_documento;
    std::vector<NoXml> m_notas;
};
