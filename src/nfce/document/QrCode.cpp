/*
 * Builds the link that a note's QR code carries. `GerarLinkQRCode` reads the fields out of the
 * note's XML and passes them to the builder of version 1, with named parameters, or of version 2,
 * with fields joined by "|". Both first compose the published text, then have `hashDe` append the
 * security code to it and hash the two. The hash covers that text character by character, so field
 * order, number format and omitted fields all count.
 */
#include "nfce/document/QrCode.h"

#include "nfce/document/Caminhos.h"
#include "nfce/document/Excecoes.h"
#include "nfce/document/IDfeUtilitarios.h"
#include "nfce/document/Parametros.h"
#include "nfce/document/TextosXml.h"
#include "platform/Formatos.h"
#include "platform/Ini.h"
#include "platform/Relogio.h"

namespace {

bool emHomologacao(const DadosQRCode& dados)
{
    return dados.tpAmb == "2";
}

QString enderecoDe(const DadosQRCode& dados, const ConfiguracaoQRCode& configuracao)
{
    return emHomologacao(dados) ? configuracao.urlHomologacao : configuracao.urlProducao;
}

/// The published text ends with the token's id; the hash takes the token right after it.
QString hashDe(const QString& publicado, const DadosQRCode& dados, const ConfiguracaoQRCode& configuracao)
{
    // Without a configured code, production stops here, while homologation goes on with the
    // default code.
    const bool semToken = configuracao.token.trimmed().isEmpty();
    if (semToken && !emHomologacao(dados))
        throw EDfeNFCeCheckParamsException("O código de segurança (CSC) da NFC-e não está configurado.");
    const QString token = semToken ? TokenPadraoHomologacao(dados.cnpjEmitente) : configuracao.token;
    const QString hash = IDfeUtilitarios::Sha1Hex(publicado + token);
    // SHA-1 gives 20 bytes, hence 40 hexadecimal digits.
    ConfereTamanhoQRCode("cHashQRCode", hash, 40);
    return hash;
}

} // namespace

QString GerarLinkQRCodeV1(const DadosQRCode& dados, const ConfiguracaoQRCode& configuracao)
{
    // A SHA-1 digest is 28 characters in Base64, and their hexadecimal form has 56. An empty
    // digest is let through unchecked.
    if (!dados.digVal.isEmpty())
        ConfereTamanhoQRCode("digestValue", dados.digVal, 56);
    ConfereTamanhoQRCode("chNFe", dados.chNFe, 44);
    ConfereTamanhoQRCode("nVersao", dados.nVersao, 3);
    ConfereTamanhoQRCode("tpAmb", dados.tpAmb, 1);

    // Without a consumer document the whole cDest parameter is left out, name included, and the
    // hash is taken over the shorter text.
    const QString publicado = "chNFe=" + dados.chNFe + "&nVersao=" + dados.nVersao + "&tpAmb=" + dados.tpAmb
        + (dados.cDest.isEmpty() ? QString() : "&cDest=" + dados.cDest) + "&dhEmi=" + dados.dhEmi
        + "&vNF=" + ValorDecimalComPonto(dados.vNF) + "&vICMS=" + ValorDecimalComPonto(dados.vICMS)
        + "&digVal=" + dados.digVal + "&cIdToken=" + (configuracao.idToken.isEmpty() ? "000001" : configuracao.idToken);
    const QString endereco = enderecoDe(dados, configuracao);
    // The address and the hash parameter itself stay outside the hashed text.
    return endereco + (endereco.contains('?') ? "" : "?") + publicado
        + "&cHashQRCode=" + hashDe(publicado, dados, configuracao);
}

QString GerarLinkQRCodeV2(const DadosQRCode& dados, const ConfiguracaoQRCode& configuracao)
{
    QStringList campos{dados.chNFe, dados.nVersao, dados.tpAmb};
    if (dados.tpEmis == "9") {
        // In contingency the day of issue, the total and the digest are added. The day is the two
        // characters at position 8 of a date written as yyyy-MM-dd.
        campos << dados.dhEmi.mid(8, 2) << ValorDecimalComPonto(dados.vNF) << dados.digVal;
    } else if (dados.tpEmis != "1") {
        throw EDfeNFCeCheckParamsException(
            QString("O QRCode versão 2 não existe para o tipo de emissão \"%1\".").arg(dados.tpEmis));
    }
    // The number form drops leading zeros: "000001" is published as "1", unlike version 1, which
    // keeps the zeros.
    campos << (configuracao.idToken.isEmpty() ? "1" : QString::number(StrToInt2(configuracao.idToken)));

    const QString publicado = campos.join('|');
    QString endereco = enderecoDe(dados, configuracao);
    // An address that already ends in "?" gets only "p=", so there is never a second "?".
    endereco = endereco.contains('?') ? endereco.replace("?", "?p=") : endereco + "?p=";
    // The "|" before the hash is not hashed: for "key|2|1|1" the hash is of "key|2|1|1" followed
    // directly by the security code.
    return endereco + publicado + '|' + hashDe(publicado, dados, configuracao);
}

VersaoQRCode EscolheVersaoQRCode(TVersaoManual manual, const QString& paramsAvancados)
{
    QString modelo = ParametroAvancado(paramsAvancados, "ModeloQrCode");
    // The ini file is consulted only when the advanced parameters name no model.
    if (modelo.isEmpty())
        modelo = LerGravarIni(GetDiretorioAtual() + "qrcode.ini", "modeloqrcode", "modelo");
    return manual == vm60 && modelo != "100" ? VersaoQRCode::V2 : VersaoQRCode::V1;
}

QString GerarLinkQRCode(NoXml nota, VersaoQRCode versao, const ConfiguracaoQRCode& configuracao)
{
    const NoXml infNFe = nota.busca("infNFe");
    const NoXml ide = infNFe.filho("ide");
    const NoXml total = infNFe.filho("total");
    const bool primeira = versao == VersaoQRCode::V1;
    // The Id is the access key behind a three-letter prefix, "NFe", which `mid(3)` cuts off. The
    // signature stands beside infNFe, not inside it, so it is reached through the parent.
    const DadosQRCode dados{.chNFe = infNFe.atributo("Id").mid(3),
                            .nVersao = primeira ? "100" : "2",
                            .cDest = DocumentoDaPessoa(infNFe.filho("dest")),
                            .cnpjEmitente = infNFe.filho("emit").valor("CNPJ"),
                            .dhEmi = primeira ? TextoParaHex(ide.valor("dhEmi")) : ide.valor("dhEmi"),
                            .vNF = total.valor("vNF"),
                            .vICMS = total.valor("vICMS"),
                            .digVal = TextoParaHex(infNFe.pai().filho("Signature").valor("DigestValue")),
                            .tpAmb = ide.valor("tpAmb"),
                            .tpEmis = ide.valor("tpEmis")};
    return primeira ? GerarLinkQRCodeV1(dados, configuracao) : GerarLinkQRCodeV2(dados, configuracao);
}

QString DocumentoDaPessoa(NoXml pessoa)
{
    // The order is the priority: the first of the three that is not empty wins.
    for (const char* tag : {"CNPJ", "CPF", "idEstrangeiro"}) {
        if (const QString documento = pessoa.valor(tag); !documento.isEmpty())
            return documento;
    }
    return {};
}

QString TextoParaHex(const QString& texto)
{
    return texto.toUtf8().toHex();
}

QString TokenPadraoHomologacao(const QString& cnpjEmitente)
{
    // For a CNPJ starting with 12345678 the code is those eight digits, the current year and
    // "0001". The year comes from the clock, not from the note.
    return cnpjEmitente.left(8) + QString::number(Hoje().year()) + "0001";
}

void ConfereTamanhoQRCode(const QString& campo, const QString& texto, int tamanho)
{
    // The length must match exactly; the content is not looked at.
    if (texto.size() != tamanho) {
        throw EDfeNFCeCheckParamsException(
            QString("Campo %1 deve conter %2 caracteres para geração do QRCode.").arg(campo).arg(tamanho));
    }
}
