/*
 * Formats fields and writes the SPED file line by line, counting lines by block and by record type
 * for the closing records. Every line passes through w, which buffers it; bloco wraps a block's
 * content, and p9999 must come last, as it reports the counts and commits the file. Without that
 * commit, QSaveFile discards what was written.
 */
#include "fiscal_files/sped/Escritor.h"

#include "core/Operador.h"
#include "platform/Arquivos.h"
#include "platform/Erro.h"
#include "platform/Texto.h"

#include <QFileInfo>

namespace {

constexpr int linhasPorGravacao = 1000;

} // namespace

// For example, "A|B#1" becomes "A B1". A line break inside a text would otherwise split the
// record.
QString fStr(QString texto)
{
    for (QChar& letra : texto.remove(u'#')) {
        if (letra == u'|' || letra.category() == QChar::Other_Control)
            letra = u' ';
    }
    return std::move(texto).trimmed();
}

CampoSped::CampoSped(Currency valor, int decimais)
    : m_texto(valor.texto(decimais).replace(u'.', u','))
{
}

CampoSped SeExiste(bool existe, CampoSped campo)
{
    campo.m_existe = existe;
    return campo;
}

CampoSped VazioSe(bool vazio, const CampoSped& campo)
{
    return vazio ? "" : campo;
}

CampoSped SePositivo(Currency valor, int decimais)
{
    return VazioSe(valor <= 0, {valor, decimais});
}

CampoSped SePositivo(int numero)
{
    return VazioSe(numero <= 0, numero);
}

// The first call finds the timer unset and answers true; later ones do so after 250 ms.
bool RitmoDoAndamento::chegouAVez()
{
    if (m_desdeAUltima.isValid() && !m_desdeAUltima.hasExpired(250))
        return false;
    m_desdeAUltima.start();
    return true;
}

EscritorSped::EscritorSped(const QString& arquivo)
    : m_arquivo(arquivo)
{
    // The old file goes before anything is written, so a run that fails later does not leave it
    // behind as if it were the new one.
    if (QFileInfo(arquivo).isFile())
        deleteFile2(arquivo);
    if (!m_arquivo.open(QIODevice::WriteOnly))
        AbortaComMsg(
            "Não foi possível gerar o arquivo que receberá as informações.\nPressione \"OK\" e tente novamente.");
}

void EscritorSped::w(const QString& registro, const std::vector<CampoSped>& campos)
{
    QString linha = u'|' + registro + u'|';
    for (const CampoSped& campo : campos) {
        // An absent field loses its separator as well, which shifts the ones after it; an empty
        // field still gets one.
        if (campo.m_existe)
            linha.append(campo.m_texto).append(u'|');
    }
    if (!QStringView(u"0ABCDEFGHIKM19").contains(linha[1]))
        AbortaComMsg("Registro de bloco desconhecido: \n" + linha);
    if (m_ritmo.chegouAVez())
        MsgStatus(QString("Processando registro %1 :: %2 linha(s) ...").arg(registro).arg(m_linhas));

    m_pendentes.append(linha).append(u"\r\n");
    ++m_porBloco[linha[1]];
    ++m_porRegistro[registro];
    if (++m_linhas % linhasPorGravacao == 0)
        limpaListaEmArquivo();
}

void EscritorSped::bloco(char letra, bool temDados, const std::function<void()>& conteudo)
{
    const QChar nome = QChar::fromLatin1(letra);
    w(nome + QString("001"), {temDados ? "0" : "1"});
    if (temDados)
        conteudo();
    // The closing record counts itself, hence the 1: a block without data has 001 and 990 and
    // reports 2.
    w(nome + QString("990"), {m_porBloco[nome] + 1});
}

void EscritorSped::p9999()
{
    w("9001", {"0"});
    // A copy, because each w below changes the map being counted. It already includes 9001.
    const QMap<QString, int> contagem = m_porRegistro;
    for (auto registro = contagem.begin(); registro != contagem.end(); ++registro)
        w("9900", {registro.key(), registro.value()});
    // One 9900 line per type counted so far, plus those for 9900, 9990 and 9999 themselves: 10
    // types give 13.
    w("9900", {"9900", contagem.size() + 3});
    w("9900", {"9990", 1});
    w("9900", {"9999", 1});
    // Adds this line and 9999, which also belongs to block 9.
    w("9990", {m_porBloco[u'9'] + 2});
    w("9999", {m_linhas + 1});
    limpaListaEmArquivo();
    if (!m_arquivo.commit())
        falhaDeGravacao();
}

void EscritorSped::limpaListaEmArquivo()
{
    if (m_arquivo.write(Para1252(std::exchange(m_pendentes, {}))) < 0)
        falhaDeGravacao();
}

void EscritorSped::falhaDeGravacao() const
{
    throw Erro(QString("Falha ao gravar o arquivo \"%1\": %2").arg(m_arquivo.fileName(), m_arquivo.errorString()));
}
