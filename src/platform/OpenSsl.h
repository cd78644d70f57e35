#pragma once

// What the platform's own OpenSSL callers share.

#include "platform/Erro.h"

#include <QByteArray>

#include <openssl/bio.h>
#include <openssl/err.h>

#include <memory>

using Bio = std::unique_ptr<BIO, decltype(&BIO_free)>;

/// Throws the message unless the call succeeded.
inline void ExigeSsl(bool sucesso, const char* mensagem)
{
    if (sucesso)
        return;
    // What is left in the queue would be blamed on the next TLS connection.
    ERR_clear_error();
    throw Erro(mensagem);
}

/// Reads the bytes, which must outlive it.
inline Bio BioDe(const QByteArray& bytes)
{
    return {BIO_new_mem_buf(bytes.constData(), int(bytes.size())), BIO_free};
}

/// All that a routine such as PEM_write_bio_X509 writes.
QByteArray EscritoPor(const auto& escreve)
{
    const Bio saida(BIO_new(BIO_s_mem()), BIO_free);
    ExigeSsl(escreve(saida.get()) > 0, "Não foi possível exportar a chave ou o certificado.");
    char* dados = nullptr;
    const long tamanho = BIO_get_mem_data(saida.get(), &dados);
    return {dados, tamanho};
}
