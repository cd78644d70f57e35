#pragma once

#include "nfce/document/IDfeServidor.h"
#include "nfce/document/QrCode.h"
#include "nfce/document/TDfeNFCeDataSets.h"
#include "support/Teste.h"

/// Makes notes of a São Paulo bakery in production. Fields are given as "name=value;name=value".
class TesteDeNota : public Teste {
protected:
    TesteDeNota();

    void usaEsquema(TVersaoEsquema versao);
    void preenche(const QString& campos);
    void registro(std::string_view parte, const QString& campos);

    /// Everything but items and payments, with totals for a sale of 20.00 at 18%.
    void abreNota(const QString& campos = {});

    /// 2 x 5.00, with the given taxes or else at 18%.
    void item(const QString& campos = icmsIntegral);
    QString salva();

    /// Two items, paid half by card and half in cash with 5.00 of change.
    QString notaCompleta(const QString& campos = {});

    /// The NFe element, with its signature and QR code.
    QString assina(const QString& infNFe);

    /// The authority's infProt about a signed note.
    static QString protocoloDe(const QString& assinada, int cStat = 100);
    static QString nfeProcDe(const QString& assinada, int cStat = 100);

    /// What xmllint has against the text under an official schema, and xmlsec1 against its signature.
    QString queixasDoXmllint(const QString& xml, const QString& esquema);
    QString queixasDoXmlsec(const QString& xml);

    inline static const QString icmsIntegral = "CST_N12=00;modBC_N13=3;vBC_N15=10.00;pICMS_N16=18.00;vICMS_N17=1.80";
    inline static const QString modelos = ":/nfce/Templates/vm60/";

    TDfeNFCeDataSets nota;
    IDfeServidor servidor;
    ConfiguracaoQRCode qrCode{.urlProducao = "https://www.nfce.fazenda.sp.gov.br/qrcode",
                              .urlHomologacao = "https://www.homologacao.nfce.fazenda.sp.gov.br/qrcode",
                              .idToken = "000001",
                              .token = "CSC-DE-TESTE"};

private:
    int m_itens = 0;
};

#define PRECISA_DOS_ESQUEMAS()                                                                                         \
    if (qEnvironmentVariableIsEmpty("NFE_ESQUEMAS"))                                                                   \
    GTEST_SKIP() << "Set NFE_ESQUEMAS to the folder of the tax authority's schemas."
