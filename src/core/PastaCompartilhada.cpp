/*
 * Whether the shared folder can be used is decided by looking at its `config.ini`, and a bad look
 * is remembered with its time and reason. During that rest further questions are answered without
 * touching the folder, so a dead server costs one wait and not many. The rest, the count of
 * waiting scopes and the last store number read are shared by the functions here, and a waiting
 * scope clears the rest when it starts.
 */
#include "core/PastaCompartilhada.h"

#include "core/Configuracao.h"
#include "platform/NumeroDigitado.h"
#include "platform/Relogio.h"

#include <QElapsedTimer>
#include <QFileInfo>

namespace {

constexpr int segundosDeDescanso = 5 * 60;
constexpr int demoraToleradaMs = 1000;

struct Descanso {
    QString pasta;
    QDateTime desde;
    QString motivo;
};

std::optional<Descanso> descanso;
int esperas = 0;

// The rest belongs to one path, so configuring another folder ends it at once. The distance in
// time is taken without its sign: a clock set back an hour gives 3600 seconds, which is past the
// 300, where a negative number would prolong the rest.
bool descansando(const QString& pasta)
{
    // The clock may be put right meanwhile, by any amount.
    return descanso && descanso->pasta == pasta && std::abs(descanso->desde.secsTo(Agora())) < segundosDeDescanso;
}

void deixa(const QString& pasta, const QString& motivo)
{
    descanso = {pasta, Agora(), motivo};
}

/// The file is read again only when it has changed: the folder is looked for several times between two sales.
int lojaDe(const QFileInfo& config)
{
    static QString lida;
    static int loja = 0;
    // Path, time of change and size together stand for the content; a difference in one of them
    // causes a new reading.
    const QString versao =
        config.filePath() + config.lastModified().toString(Qt::ISODateWithMs) + ' ' + QString::number(config.size());
    if (versao != lida) {
        try {
            loja = InteiroNoTexto(ConfigIni(config.path() + u'/').le("IdEstabelecimento"));
        } catch (const Erro&) {
            loja = 0;
        }
        // Set after a failed reading too, so an unreadable file counts as store 0 and is not tried
        // again until it changes.
        lida = versao;
    }
    return loja;
}

QString impedimentoDe(const QString& pasta)
{
    const QFileInfo config(pasta + "config.ini");
    if (!config.exists())
        return QString("A pasta compartilhada \"%1\" não foi encontrada.").arg(pasta);
    const int deles = lojaDe(config), nossa = tConfig::IdEstabelecimento();
    // Only two known and different numbers are a conflict; a store number of 0 on either side lets
    // the folder pass.
    if (deles > 0 && nossa > 0 && deles != nossa) {
        return QString("A pasta compartilhada \"%1\" é da loja %2, e este computador é da loja %3.\n"
                       "Corrija PathOnLine em config.ini.")
            .arg(pasta)
            .arg(deles)
            .arg(nossa);
    }
    return {};
}

} // namespace

QString PastaCompartilhadaPresente()
{
    const QString pasta = PegaPathOnLine();
    if (pasta.isEmpty() || descansando(pasta))
        return {};
    QElapsedTimer demora;
    demora.start();
    QString motivo = impedimentoDe(pasta);
    // A folder that was found but took over 1000 ms is refused too, unless a scope is waiting for
    // it on purpose.
    if (motivo.isEmpty() && !EsperaPastaCompartilhada::emCurso() && demora.hasExpired(demoraToleradaMs))
        motivo = QString("A pasta compartilhada \"%1\" demora a responder.").arg(pasta);
    if (motivo.isEmpty())
        return pasta;
    deixa(pasta, motivo);
    return {};
}

QString FaltaDaPastaCompartilhada()
{
    // The look comes first because it is what records the reason; during a rest the reason already
    // recorded is given.
    const bool falta = !PegaPathOnLine().isEmpty() && PastaCompartilhadaPresente().isEmpty();
    return falta && descanso ? descanso->motivo : QString();
}

int LojaDaPastaCompartilhada()
{
    const QString pasta = PegaPathOnLine();
    const QFileInfo config(pasta + "config.ini");
    return !pasta.isEmpty() && config.exists() ? lojaDe(config) : 0;
}

void DeixaPastaCompartilhada()
{
    const QString pasta = PegaPathOnLine();
    deixa(pasta, QString("A pasta compartilhada \"%1\" não aceita gravações.").arg(pasta));
}

EsperaPastaCompartilhada::EsperaPastaCompartilhada()
{
    // A counter rather than a flag, so that an inner scope ending does not end the outer one's
    // patience.
    ++esperas;
    descanso.reset();
}

EsperaPastaCompartilhada::~EsperaPastaCompartilhada()
{
    --esperas;
}

bool EsperaPastaCompartilhada::emCurso()
{
    return esperas > 0;
}
