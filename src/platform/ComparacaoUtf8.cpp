#include <QString>

// In Qt 6.4 to 6.8, `texto == "Não foi possível gravar."` can be false for equal texts: its comparison with UTF-8 goes
// wrong when a long text has an accent. Every such operator ends in this routine, and the linker takes ours before
// Qt's.
int QString::compare_helper(const QChar* texto, qsizetype tamanho, const char* utf8, qsizetype bytes,
                            Qt::CaseSensitivity caixa)
{
    const QStringView nosso(texto, tamanho);
    const QByteArrayView outro(utf8, bytes < 0 ? static_cast<qsizetype>(qstrlen(utf8)) : bytes);
    if (std::ranges::all_of(outro, [](char byte) { return (byte & 0x80) == 0; }))
        return nosso.compare(QLatin1StringView(outro), caixa);
    return nosso.compare(QString::fromUtf8(outro), caixa);
}
