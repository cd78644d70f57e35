#pragma once

#include "nfce/document/Versoes.h"
#include "platform/Xml.h"

// The link in a note's QR code. It ends in a hash that proves the issuer knows its security code (CSC), which itself
// never stands in the link.

/// What the shop configured.
struct ConfiguracaoQRCode {
    QString urlProducao;
    QString urlHomologacao;
    QString idToken;
    QString token; ///< The security code. Required in production.
};

/// What the note says.
struct DadosQRCode {
    QString chNFe;
    QString nVersao; ///< "100" for version 1, "2" for version 2.
    QString cDest;   ///< The consumer's document, if any.
    QString cnpjEmitente;
    QString dhEmi; ///< Version 1: `TextoParaHex` of the note's text. Version 2: the text itself.
    QString vNF;
    QString vICMS;
    QString digVal; ///< `TextoParaHex` of the signature's DigestValue.
    QString tpAmb;
    QString tpEmis; ///< Version 2 takes "1" and "9" only.
};

QString GerarLinkQRCodeV1(const DadosQRCode& dados, const ConfiguracaoQRCode& configuracao);
QString GerarLinkQRCodeV2(const DadosQRCode& dados, const ConfiguracaoQRCode& configuracao);

enum class VersaoQRCode { V1, V2 };

/// Version 2 under `vm60`, unless `ModeloQrCode` of the advanced parameters, or else qrcode.ini, says "100".
VersaoQRCode EscolheVersaoQRCode(TVersaoManual manual, const QString& paramsAvancados);

/// The link of a signed note, given as its NFe element or one around it.
QString GerarLinkQRCode(NoXml nota, VersaoQRCode versao, const ConfiguracaoQRCode& configuracao);

/// The CNPJ in an element such as dest, else its CPF, else its foreign id.
QString DocumentoDaPessoa(NoXml pessoa);

QString TextoParaHex(const QString& texto);

/// The security code that homologation assumes when none is configured.
QString TokenPadraoHomologacao(const QString& cnpjEmitente);

void ConfereTamanhoQRCode(const QString& campo, const QString& texto, int tamanho);
