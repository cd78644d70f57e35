/*
 * Fills a read-only window with the certificate data obtained once from the issuer, when the
 * window is built. The environment and the component version come from static functions of tNFCe
 * instead, so they do not depend on that certificate.
 */
#include "nfce/forms/FormNFCe_DadosCertificado.h"

#include "platform/Formatos.h"

TFormNFCe_DadosCertificado::TFormNFCe_DadosCertificado(tNFCe& emissor)
    : TFormPadrao("Dados Certificado NFC-e", SefazSimulada() ? "SEFAZ simulada em " + EnderecoSefazSimulada() : "")
{
    const tDadosCertificado dados = emissor.GetDadosCertificado();
    // Creates a named display and fills it at once, ready for the layout below.
    const auto visor = [&](const QString& nome, const QString& texto) {
        auto* controle = cria<TVisor>(nome);
        controle->setText(texto);
        return controle;
    };
    monta({
        {"Razão Social:", visor("edtRazaoSocial", dados.RazaoSocial)},
        {"Certificado:", visor("edtCertificado", dados.Certificado)},
        EmLinha({{"Tipo:", visor("edtTipo", dados.Tipo), 8},
                 {"Vencimento:", visor("edtVencimento", FormataDataHora(dados.Vencimento))},
                 {"Ambiente:", visor("edtAmbiente", tNFCe::EmHomologacao() ? "Homologação" : "Produção")},
                 {"Componente:", visor("edtComponente", tNFCe::VersaoComponente())}}),
    });
    botaoFechar();
}
