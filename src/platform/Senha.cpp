/*
 * Turns passwords into salted scrypt hashes and checks them. The stored text joins scheme, salt
 * and hash with "$", the last two in hexadecimal: 2 + 1 + 32 + 1 + 48 = 84 characters. Checking
 * derives the hash again from the stored salt.
 */
#include "platform/Senha.h"

#include "platform/Erro.h"

#include <QStringList>

#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/rand.h>

namespace {

/// Names the cost below, so that a dearer one can come without locking anybody out.
constexpr auto esquema = "s1";
constexpr int bytesDoSal = 16;
constexpr int bytesDoHash = 24;

unsigned char* bytesDe(QByteArray& bytes)
{
    return reinterpret_cast<unsigned char*>(bytes.data());
}

QByteArray deriva(const QString& senha, QByteArray sal)
{
    const QByteArray texto = senha.toUtf8();
    QByteArray hash(bytesDoHash, 0);
    // A cost of 16,384 with blocks of 8 takes about 16 MiB. Changing these numbers under the same
    // scheme name would make every stored hash fail.
    if (!EVP_PBE_scrypt(texto.constData(), texto.size(), bytesDe(sal), sal.size(), 1 << 14, 8, 1, 0, bytesDe(hash),
                        hash.size()))
        throw Erro("Não foi possível processar a senha.");
    return hash;
}

} // namespace

QString HashDeSenha(const QString& senha)
{
    // A new salt each time gives equal passwords different hashes.
    QByteArray sal(bytesDoSal, 0);
    if (RAND_bytes(bytesDe(sal), bytesDoSal) != 1)
        throw Erro("Não foi possível processar a senha.");
    return QStringList{esquema, sal.toHex(), deriva(senha, sal).toHex()}.join(u'$');
}

bool ConfereSenha(const QString& senha, const QString& hash)
{
    const QStringList partes = hash.trimmed().split(u'$');
    if (partes.size() != 3 || partes[0] != esquema)
        return false;
    const QByteArray guardado = QByteArray::fromHex(partes[2].toLatin1());
    const QByteArray digitado = deriva(senha, QByteArray::fromHex(partes[1].toLatin1()));
    // The size is tested first because the comparison, whose time does not depend on the contents,
    // reads 24 bytes from both sides.
    return guardado.size() == bytesDoHash
        && CRYPTO_memcmp(guardado.constData(), digitado.constData(), bytesDoHash) == 0;
}
