#pragma once

#include "core/fiscal/SituacaoDoComprador.h"
#include "nfe/envio/Ambiente.h"
#include "nfe/envio/ArquivoNFe.h"

struct BaseEValor {
    Currency base;
    Currency valor;
};

/// What the item lines add up to.
struct SomasDosItens {
    // Of the fields as they were written, which is what the authority adds up.
    Currency vBC, vICMS, vBCST, vFCP, vFCPSTRet;
    Currency pis, cofins, tributos;
    Currency fcpUFDest, icmsUFDest, icmsUFRemet;
    // For the additional information.
    BaseEValor fcp, fcpSt, fcpStRet;
    Currency creditoSimples;
    bool temCst020 = false;
};

/// One invoice being written: what its groups share, and the lines so far.
struct NfeTxt {
    /// Ends the operation when the invoice cannot be an NF-e.
    NfeTxt(Banco& banco, int codigo, const OpcoesDoArquivoNFe& opcoes);

    /// The tag and its fields, each followed by "|".
    void escreve(const QStringList& campos) { linhas << campos.join(u'|') + u'|'; }
    /// For the few groups that have no "|" after the last field.
    void escreveAberta(const QStringList& campos) { linhas << campos.join(u'|'); }

    Banco& banco;
    const int codigo;
    const OpcoesDoArquivoNFe opcoes;
    const Linha nota;    ///< Its row of `fc_nf`.
    const Linha cliente; ///< The recipient's row, with `cidade`, `uf` and `ibge`.
    const EmitenteNFe emitente;
    const QString documento; ///< The digits of the recipient's CPF or CNPJ.
    const QString ufDestinatario;
    const SituacaoDoComprador comprador;
    const bool entrada;
    const int crt; ///< The issuer's tax regime.
    const bool simples;
    const Currency aliquotaDeCredito; ///< The ICMS credit that a store in the Simples Nacional passes on.

    bool interestadual() const { return emitente.dados.uf != ufDestinatario; }

    bool devolucao = false;
    bool semPagamento = false;
    SomasDosItens somas;
    QStringList linhas;
};

// In the order of the file; each may use what those before it found.
void NfeTxtGrupoB(NfeTxt& txt); ///< Identification.
void NfeTxtReferencias(NfeTxt& txt);
void NfeTxtGrupoC(NfeTxt& txt); ///< Issuer.
void NfeTxtGrupoE(NfeTxt& txt); ///< Recipient.
void NfeTxtGrupoG(NfeTxt& txt); ///< Delivery place.
void NfeTxtItens(NfeTxt& txt);
void NfeTxtIcms(NfeTxt& txt, const Linha& item, bool partilha);
void NfeTxtGrupoW(NfeTxt& txt); ///< Totals.
void NfeTxtGrupoX(NfeTxt& txt); ///< Transport.
void NfeTxtGrupoY(NfeTxt& txt); ///< Instalments and payment.
void NfeTxtGrupoZ(NfeTxt& txt); ///< Additional information.

/// One of the three poverty-fund (FCP) taxes, as the additional information states it.
struct FcpDescrito {
    BaseEValor total;
    std::optional<Currency> aliquota;
};
QString TextoDoFcp(const FcpDescrito& proprio, const FcpDescrito& st, const FcpDescrito& retido);
