#pragma once

#include <QByteArray>

// Raw digests; `toHex()` and `toBase64()` give the forms that fiscal files use.

QByteArray Md5(QByteArrayView dados);
QByteArray Sha1(QByteArrayView dados);
QByteArray Sha256(QByteArrayView dados);
