/*
 * A section is turned into a map and back by way of a text shift that both directions must share.
 * Reading descrambles names and values together; both public writers open the file, end in the
 * same saving routine and differ only in whether the section is erased first. Names pass through
 * one normalising helper on every path, which is what makes lookups ignore case and outer spaces.
 */
#include "core/IniEmbaralhado.h"

#include "core/Embaralhador.h"
#include "platform/Texto.h"

namespace {

QString normalizada(const QString& chave)
{
    return chave.trimmed().toUpper();
}

} // namespace

IniEmbaralhado::IniEmbaralhado(QString arquivo, QString secao, int deslocamento, QStringList chavesClaras)
    : m_arquivo(std::move(arquivo))
    , m_secao(std::move(secao))
    , m_deslocamento(deslocamento)
    , m_chavesClaras(std::move(chavesClaras))
{
}

QString IniEmbaralhado::le(const QString& chave) const
{
    // Stored names are scrambled, so the section is descrambled first and the key is looked up in
    // the result.
    return todos().value(normalizada(chave));
}

IniEmbaralhado::Valores IniEmbaralhado::todos() const
{
    const Ini ini(m_arquivo);
    Valores valores;
    for (const QString& chave : ini.chaves(m_secao)) {
        // The name is tested as it is stored: a plain key must be recognised before anything is
        // descrambled.
        const bool clara = m_chavesClaras.contains(normalizada(chave));
        const auto lido = [&](const QString& texto) {
            return clara ? texto : DesembaralhaTexto(texto, m_deslocamento);
        };
        valores[normalizada(lido(chave))] = lido(ini.le(m_secao, chave));
    }
    return valores;
}

void IniEmbaralhado::grava(const Valores& valores) const
{
    Ini ini(m_arquivo);
    salva(ini, valores);
}

void IniEmbaralhado::substitui(const Valores& valores) const
{
    Ini ini(m_arquivo);
    ini.apagaSecao(m_secao);
    salva(ini, valores);
}

void IniEmbaralhado::salva(Ini& ini, const Valores& valores) const
{
    for (const auto& [chave, valor] : valores.asKeyValueRange()) {
        const bool clara = m_chavesClaras.contains(normalizada(chave));
        const auto guardado = [&](const QString& texto) {
            return clara ? texto : EmbaralhaTexto(texto, m_deslocamento);
        };
        // The key is normalised before it is scrambled, so that "Serie" and "SERIE" are scrambled
        // from the same text.
        ini.grava(m_secao, guardado(normalizada(chave)), guardado(valor));
    }
    ini.salva(Leitores::SoODono);
}

IniEmbaralhado NfceIni()
{
    return {PastaSistema() + "nfce.ini", "NFCE"};
}

// The remainder keeps the shift between 0 and 996: digits worth 1000 give 3. Another CNPJ usually
// gives another shift, and then the scrambled entries come out unreadable.
IniEmbaralhado EcfUsoIni(const QString& cnpj)
{
    // Existing files depend on this formula.
    const int deslocamento = static_cast<int>(soNumero(cnpj).toLongLong() % 997);
    return {PastaSistema() + "ecf_uso.ini", "ECF", deslocamento, {"CNPJESTAB", "CNPJDEV", "NOMECOM"}};
}
