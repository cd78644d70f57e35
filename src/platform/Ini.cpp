/*
 * Holds an INI file as a list of lines, each keeping its text beside the section, key and value
 * parsed from it. Lookups use the parsed parts, while saving writes the texts back in order, which
 * is how lines that were not understood survive. Changes replace, insert or remove whole lines in
 * memory, and each call of the two free functions loads the file anew.
 */
#include "platform/Ini.h"

#include "platform/Texto.h"

#include <QFileInfo>

namespace {

bool mesmoNome(QStringView a, QStringView b)
{
    return a.trimmed().compare(b.trimmed(), Qt::CaseInsensitive) == 0;
}

/// This machine's editors save UTF-8, which an accented Windows-1252 line as good as never spells.
QString comoFoiDigitada(const QString& linha)
{
    // Goes back to the bytes behind the decoded text. A line of plain ASCII passes the UTF-8 test
    // too and comes out unchanged.
    const QByteArray bytes = Para1252(linha);
    return bytes.isValidUtf8() ? QString::fromUtf8(bytes) : linha;
}

} // namespace

Ini::Ini(QString arquivo)
    : m_arquivo(std::move(arquivo))
{
    if (!QFileInfo::exists(m_arquivo))
        return;
    QStringList textos = LeLinhas(m_arquivo);
    // Notepad may put a UTF-8 mark before the first heading.
    if (!textos.isEmpty() && textos.first().startsWith(u"ï»¿"))
        textos.first().remove(0, 3);
    // Each line inherits the section of the one before it, so what stands above the first heading
    // belongs to the section with the empty name.
    for (const QString& texto : textos)
        m_linhas << interpreta(comoFoiDigitada(texto), m_linhas.isEmpty() ? QString() : m_linhas.last().secao);
}

Ini::LinhaIni Ini::interpreta(const QString& texto, const QString& secao)
{
    const QString limpo = texto.trimmed();
    // In "[Caixa] x" the closing bracket is at 6, so five characters are taken from position 1,
    // and the rest is ignored.
    if (limpo.startsWith(u'[') && limpo.contains(u']'))
        return {.texto = texto, .secao = limpo.mid(1, limpo.indexOf(u']') - 1).trimmed()};
    const qsizetype igual = limpo.indexOf(u'=');
    // An equals sign at position 0 would give an empty key, so that line is kept as mere text.
    if (igual <= 0 || limpo.startsWith(u';'))
        return {.texto = texto, .secao = secao};
    // Only the first equals sign divides: "a=b=c" has the key "a" and the value "b=c".
    return {
        .texto = texto, .secao = secao, .chave = limpo.left(igual).trimmed(), .valor = limpo.mid(igual + 1).trimmed()};
}

// When a key is repeated within a section, the first one counts, for reading and for writing.
std::optional<qsizetype> Ini::posicao(const QString& secao, const QString& chave) const
{
    for (qsizetype i = 0; i < m_linhas.size(); ++i) {
        const LinhaIni& linha = m_linhas[i];
        if (!linha.chave.isEmpty() && mesmoNome(linha.chave, chave) && mesmoNome(linha.secao, secao))
            return i;
    }
    return std::nullopt;
}

// Gives the position after the section's last line that is not blank, so a new key goes above the
// blank lines before the next heading. A section that does not exist yet gets its heading at the
// end of the list.
qsizetype Ini::fimDaSecao(const QString& secao)
{
    for (qsizetype fim = m_linhas.size(); fim > 0; --fim) {
        const LinhaIni& linha = m_linhas[fim - 1];
        if (mesmoNome(linha.secao, secao) && !linha.texto.trimmed().isEmpty())
            return fim;
    }
    m_linhas << interpreta(u'[' + secao + u']', {});
    return m_linhas.size();
}

QString Ini::le(const QString& secao, const QString& chave, const QString& padrao) const
{
    const auto achada = posicao(secao, chave);
    return achada ? m_linhas[*achada].valor : padrao;
}

bool Ini::tem(const QString& secao, const QString& chave) const
{
    return posicao(secao, chave).has_value();
}

QStringList Ini::chaves(const QString& secao) const
{
    QStringList nomes;
    for (const LinhaIni& linha : m_linhas) {
        if (!linha.chave.isEmpty() && mesmoNome(linha.secao, secao))
            nomes << linha.chave;
    }
    return nomes;
}

void Ini::grava(const QString& secao, const QString& chave, const QString& valor)
{
    const auto achada = posicao(secao, chave);
    // A key that is already there keeps its own spelling.
    const QString texto = (achada ? m_linhas[*achada].chave : chave) + u'=' + valor;
    // Parsing the new text again stores the value as a later reading of the file would give it,
    // trimmed.
    const LinhaIni linha = interpreta(QString(texto).replace(u'\r', u' ').replace(u'\n', u' '), secao);
    if (achada)
        m_linhas[*achada] = linha;
    else
        m_linhas.insert(fimDaSecao(secao), linha);
}

void Ini::apagaSecao(const QString& secao)
{
    // A heading carries its own section's name, so it goes together with its keys, comments and
    // blank lines.
    m_linhas.removeIf([&](const LinhaIni& linha) { return mesmoNome(linha.secao, secao); });
}

void Ini::salva(Leitores leitores) const
{
    QStringList textos;
    for (const LinhaIni& linha : m_linhas)
        textos << linha.texto;
    GravaLinhas(m_arquivo, textos, leitores);
}

QString LerGravarIni(const QString& arquivo, const QString& secao, const QString& chave)
{
    return Ini(arquivo).le(secao, chave);
}

void LerGravarIni(const QString& arquivo, const QString& secao, const QString& chave, const QString& valor)
{
    Ini ini(arquivo);
    // The capitals show only in a new key or heading, as `grava` leaves existing ones as they are
    // spelled.
    ini.grava(secao.trimmed().toUpper(), chave.trimmed().toUpper(), valor);
    ini.salva();
}
