#pragma once

#include <QString>

/// A salted scrypt hash to store in place of a password: at most 100 characters, all letters, digits and "$".
QString HashDeSenha(const QString& senha);

/// Whether the password is the one hashed. A damaged or empty hash matches nothing.
bool ConfereSenha(const QString& senha, const QString& hash);
