#pragma once

#include "nfce/document/danfce/RelatorioDanfce.h"
#include "nfce/document/danfce/TDfeNFCeDanfceDados.h"

/// The 80 mm template shipped inside the program.
inline const QString ModeloDanfceEmbutido = ":/nfce/Templates/vm60/Danfce/retrato.rtm";

/// Prints or shows the DANFCE of a note. Every failure reaches the caller as an `EDfeException`.
class TDfeNFCeDanfce {
public:
    explicit TDfeNFCeDanfce(TVersaoManual versao = vm60) { SetVersao(versao); }

    QString XML;    ///< An nfeProc, a note signed in contingency, or several.
    QString Params; ///< "name=value" a line; docs/nfce-document.md lists them. `ModeloDanfce` is required.
    QString DiretorioLogErro;

    TVersaoManual Versao() const { return m_versao; }

    /// Also brings the settings of `Dados` back to their defaults.
    void SetVersao(TVersaoManual versao);
    TDfeNFCeDanfceDados& Dados() { return *m_dados; }

    /// On the printer of `Impressora`, or into the file of `SalvarComo`.
    void Imprimir();
    void Visualizar();

private:
    void executa(void (*saida)(const TPrintSettings&));
    void AplicarParametros();
    void aplicaAosDados();
    QString escolheModelo() const;
    void PrepararRelatorio();
    QString GerarUrlQrCode(NoXml nota) const;

    QString parametro(const QString& nome) const;
    void leSeHouver(const QString& nome, int& numero) const;
    void leSeHouver(const QString& nome, bool& ligado) const;

    TVersaoManual m_versao = vm60;
    std::optional<TDfeNFCeDanfceDados> m_dados;
    TPrintSettings m_impressao;
};
