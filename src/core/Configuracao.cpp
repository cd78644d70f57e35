/*
 * Holds the parameters of config.ini in memory and gives them out by key. The first reading loads
 * the file into `emVigor`; whatever writes the file then calls tConfig::Carrega, which only
 * empties that copy, so the next reading loads it anew. The shared folder's file can replace the
 * local one whole.
 */
#include "core/Configuracao.h"

#include "core/PastaCompartilhada.h"
#include "platform/Formatos.h"
#include "platform/NumeroDigitado.h"

#include <QDir>
#include <QFileInfo>

namespace {

constexpr auto nomeDoArquivo = "config.ini";

// Empty means "not loaded", which is not the same as a file without parameters.
std::optional<QMap<QString, QString>> emVigor;

QString normalizada(const QString& chave)
{
    return chave.trimmed().toUpper();
}

// The reference points into `emVigor` and dies with the next tConfig::Carrega, so it must not be
// kept.
QMap<QString, QString>& parametros()
{
    if (!emVigor)
        emVigor = ConfigIni(PastaSistema()).todos();
    return *emVigor;
}

} // namespace

IniEmbaralhado ConfigIni(const QString& pasta)
{
    return {pasta + nomeDoArquivo, "CONFIG"};
}

QString LerConfig(const QString& chave)
{
    return parametros().value(normalizada(chave));
}

bool ConfigLigada(const QString& chave)
{
    return LerConfig(chave) == u"TRUE";
}

std::optional<bool> InterruptorDigitado(const QString& texto)
{
    constexpr auto opcoes = QRegularExpression::CaseInsensitiveOption | QRegularExpression::UseUnicodePropertiesOption;
    static const QRegularExpression observacao(R"(;|\s+\W)"), ligado(R"(^\W*(TRUE|VERDADEIRO|SIM|S)\W*$)", opcoes),
        desligado(R"(^\W*(FALSE|FALSO|N[AÃ]O|N)\W*$)", opcoes);
    // Cuts off a remark before comparing: "Sim ; padrão" leaves "Sim". With the remark's letters
    // still there, neither pattern would match, and the answer would be lost as `nullopt`.
    const QString resposta = texto.trimmed().section(observacao, 0, 0);
    if (ligado.match(resposta).hasMatch())
        return true;
    return desligado.match(resposta).hasMatch() ? std::optional(false) : std::nullopt;
}

int ConfigInteira(const QString& chave)
{
    return InteiroNoTexto(LerConfig(chave));
}

Currency ConfigValor(const QString& chave)
{
    constexpr int decimaisDeUmPercentual = 4;
    return StrToCurr2(NumeroNoTexto(LerConfig(chave), decimaisDeUmPercentual));
}

void GravaConfig(const QMap<QString, QString>& novos)
{
    // Write first, then discard: a reading in between would otherwise bring the old values back to
    // memory.
    ConfigIni(PastaSistema()).grava(novos);
    tConfig::Carrega();
}

void GravaConfig(const QString& chave, const QString& valor)
{
    GravaConfig({{chave, valor}});
}

QString ArquivoDeConfiguracao()
{
    return PastaSistema() + nomeDoArquivo;
}

EnderecoBanco EnderecoDoBancoCentral()
{
    return {.servidor = LerConfig("BancoServidor"),
            .porta = LerConfig("BancoPorta"),
            .nome = LerConfig("BancoNome"),
            .usuario = LerConfig("BancoUsuario")};
}

void ConfiguraInstalacao(const EnderecoBanco& banco, int filial)
{
    GravaConfig({{"BancoServidor", banco.servidor},
                 {"BancoPorta", banco.porta},
                 {"BancoNome", banco.nome},
                 {"BancoUsuario", banco.usuario},
                 {"IdEstabelecimento", QString::number(filial)}});
}

QString PegaPathOnLine()
{
    // The first that isn't blank wins, the environment's PATHSERVIDOR before the file. `cleanPath`
    // drops a final slash, so exactly one is added to a folder's name.
    for (const QString& pasta :
         {qEnvironmentVariable("PATHSERVIDOR"), LerGravarIni(ArquivoDeConfiguracao(), "OUTROS", "PathOnLine"),
          qEnvironmentVariable("PATHONLINE")}) {
        if (!pasta.trimmed().isEmpty())
            return QDir::cleanPath(pasta.trimmed()) + u'/';
    }
    return {};
}

void AtualizaConfigDaPastaOnLine()
{
    const QString pasta = PastaCompartilhadaPresente();
    if (pasta.isEmpty())
        return;
    const QMap<QString, QString> compartilhados = ConfigIni(pasta).todos();
    // Checked before anything is replaced, so a file without a positive branch number never
    // overwrites the local one.
    if (InteiroNoTexto(compartilhados.value("IDESTABELECIMENTO")) <= 0)
        throw Erro(QString("O arquivo \"%1\" está danificado e foi ignorado.").arg(pasta + nomeDoArquivo));
    if (compartilhados == parametros())
        return;
    ConfigIni(PastaSistema()).substitui(compartilhados);
    tConfig::Carrega();
}

void tConfig::Carrega()
{
    emVigor.reset();
}

QString tConfig::PastaImagens()
{
    return PastaSistema() + "img/";
}

void tConfig::SetDevSemCupom(bool ligado)
{
    // Changes memory alone and lasts until the next tConfig::Carrega. The key is written in
    // capitals because it doesn't pass through `normalizada`.
    parametros()["DEVSEMCUPOM"] = ligado ? "TRUE" : "FALSE";
}

QString tConfig::NomeItemSe()
{
    // ServCtrl() is the position: 1 gives "Veículo", and one outside the list gives "Item".
    return QStringList{"Item", "Veículo", "Animal"}.value(ServCtrl(), "Item");
}

QString tConfig::NomeItensSe()
{
    return QStringList{"Itens", "Veículos", "Animais"}.value(ServCtrl(), "Itens");
}

bool tConfig::Industria()
{
    return NumeroNoTexto(LerConfig("IND_ATIV"), 0) == "0";
}

QString tConfig::NfeSerie()
{
    const QString escrita = LerConfig("NfeSerie"), serie = NumeroNoTexto(escrita, 0);
    // The number found in the text, else the text itself, else "1".
    return !serie.isEmpty() ? serie : !escrita.isEmpty() ? escrita : "1";
}

QList<int> tConfig::SeriesForaNFCe()
{
    QList<int> series;
    for (const QString& serie : LerConfig("SeriesForaNFCe").split(u';', Qt::SkipEmptyParts))
        series << StrToInt2(serie);
    return series;
}
