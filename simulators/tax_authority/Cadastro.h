#pragma once

#include "platform/Certificado.h"

/// What the authority knows of itself and of the one shop registered with it. It is made in the folder on the first
/// run and read from there afterwards:
///
///     autoridade.pem          the root that a till must trust
///     loja.pfx, loja.senha    the shop's certificate and its password
///     csc                     the shop's security code, whose id is 1
struct Cadastro {
    static Cadastro abre(const QString& pasta, const QString& nomeDaLoja, const QString& cnpj);

    /// The holder's CNPJ, when this authority issued the certificate and it is in force; else empty.
    QString cnpjDe(const Certificado& certificado) const;

    Credencial raiz;
    Credencial servidor;
    QString csc;
};
