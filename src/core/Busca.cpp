#include "core/Busca.h"

#include "platform/Texto.h"

namespace {

// PostgreSQL reads these expressions too, so they have only what both take alike.
const QString umSinal = "[^0-9A-Z]";

/// As SQL's `sem_acento` leaves it.
QString semAcento(const QString& texto)
{
    static const QHash<QChar, QString> comoNoServidor{{u'¼', "1/4"}, {u'½', "1/2"}, {u'¾', "3/4"}, {u'Ø', "O"},
                                                      {u'×', "*"},   {u'–', "-"},   {u'—', "-"},   {u'‘', "'"},
                                                      {u'’', "'"},   {u'“', "\""},  {u'”', "\""}};
    QString simples;
    for (const QChar letra : texto.normalized(QString::NormalizationForm_D).toUpper()) {
        if (letra.unicode() < 0x80)
            simples += letra;
        else if (!letra.isMark())
            simples += comoNoServidor.value(letra, letra);
    }
    return simples;
}

/// A degree is typed as an ordinal, and the other way round: "90º" is in JOELHO 90°.
QString literal(const QString& sinais)
{
    const QString ordinalOuGrau = "º°";
    QString padrao;
    for (const QChar sinal : sinais) {
        padrao += sinal.unicode() < 0x80    ? QString(u'\\') + sinal
            : ordinalOuGrau.contains(sinal) ? u'[' + ordinalOuGrau + u']'
                                            : QString(sinal);
    }
    return padrao;
}

/// Whether the two parts of a word are also written with nothing between them: 5 KG as 5KG, and ANTI-CASPA as
/// ANTICASPA.
bool podemSeUnir(const QString& antes, const QString& sinais, const QString& depois)
{
    const bool letras = !SoTemDigitos(antes) && !SoTemDigitos(depois);
    return letras ? sinais == "-" || sinais == "'" : SoTemDigitos(antes) != SoTemDigitos(depois);
}

/// The parts are letters or digits: "2,5MM" has 2, 5 and MM.
QString padraoDe(const QString& texto)
{
    static const QRegularExpression sinaisEParte("([^0-9A-Z]*)([0-9]+|[A-Z]+)");
    QString padrao, anterior;
    qsizetype fim = 0;
    for (const QRegularExpressionMatch& achado : sinaisEParte.globalMatch(texto)) {
        const QString sinais = achado.captured(1), parte = achado.captured(2);
        const QChar quantos = podemSeUnir(anterior, sinais, parte) ? u'*' : u'+';
        padrao += (anterior.isEmpty() ? literal(sinais) : umSinal + quantos) + parte;
        anterior = parte;
        fim = achado.capturedEnd();
    }
    return padrao + literal(texto.mid(fim));
}

/// What may stand before a number that begins a word: "5KG" is in 5 KG, and neither in 15 KG nor in 2,5 KG. "123" is in
/// PE000123.
QString inicioDoNumero(const QString& palavra, const QString& anterior)
{
    // "1 1/2" is also in 1.1/2 and in 1½.
    const QString inteiro = SoTemDigitos(anterior) && palavra.contains(u'/') ? u'|' + anterior + "[.,]?" : "";
    return "(^|[^0-9.,]|[^0-9][.,]" + inteiro + ")0*";
}

/// "900" is in 0,900 ML, and "3600" in 3,600 L.
QString comSinalNoMilhar(QString padrao)
{
    static const QRegularExpression ultimosTres("^([0-9]*)([0-9]{3})(?![0-9])");
    return padrao.replace(ultimosTres, "\\1[.,]?\\2");
}

/// The letters and digits of a pattern, as LIKE takes them.
QString soPartes(QString padrao)
{
    static const QRegularExpression entrePartes("\\[[^]]*\\][*+?]|[^0-9A-Z]");
    return u'%' + padrao.replace(entrePartes, "%") + u'%';
}

} // namespace

PalavrasProcuradas::PalavrasProcuradas(const QString& digitado)
{
    static const QRegularExpression letrasENumero("^[A-Z]+[^0-9A-Z]*[0-9]");
    QString anterior;
    for (const QString& palavra : semAcento(digitado).replace(u'%', u' ').split(u' ', Qt::SkipEmptyParts)) {
        QString inicio, padrao = padraoDe(palavra);
        if (SoTemDigitos(palavra.left(1))) {
            inicio = inicioDoNumero(palavra, anterior);
            padrao = comSinalNoMilhar(padrao);
        } else if (palavra.contains(letrasENumero)) {
            // "A4" is in PAPEL A-4, and not in PAPEL TOALHA 4 ROLOS.
            inicio = "(^|[^A-Z])";
        }
        m_palavras.push_back({QRegularExpression(inicio + padrao), soPartes(padrao)});
        anterior = palavra;
    }
}

PalavrasProcuradas PalavrasProcuradas::ouNumero(const QString& digitado)
{
    constexpr int digitosDeUmCodigo = 3;
    PalavrasProcuradas procuradas(digitado);
    const QString numero = soNumero(digitado);
    if (numero.size() > digitosDeUmCodigo
        && std::ranges::none_of(digitado, [](QChar letra) { return letra.isLetter(); })) {
        const QString padrao = numero.split(QString(), Qt::SkipEmptyParts).join(umSinal + u'*');
        procuradas.m_palavras = {{QRegularExpression(padrao), soPartes(padrao)}};
    }
    return procuradas;
}

Sql PalavrasProcuradas::naColuna(const QString& coluna) const
{
    static const QRegularExpression soLetras("^[A-Z]+$");
    Sql condicao;
    for (const auto& [expressao, partes] : m_palavras) {
        // Most names lack the parts, and the server tells so several times as fast as by the expression.
        condicao.e(Sql(coluna + " LIKE $1", {partes}));
        if (!expressao.pattern().contains(soLetras))
            condicao.e(Sql(coluna + " ~ $1", {expressao.pattern()}));
    }
    return condicao;
}

bool PalavrasProcuradas::estaoEm(const QString& texto) const
{
    const QString simples = semAcento(texto);
    return std::ranges::all_of(m_palavras, [&](const Palavra& palavra) { return simples.contains(palavra.expressao); });
}

Sql NomeComecandoCom(const QString& coluna, const QString& digitado)
{
    const QString texto = semAcento(digitado);
    QStringList padroes;
    for (const QString& trecho : texto.split(u'%'))
        padroes << padraoDe(trecho.simplified());
    // Told that only the beginning counts, the server takes the right one of the column's indexes.
    if (padroes == QStringList(texto))
        return Sql(coluna + " ^@ $1", {texto});
    return Sql(coluna + " ~ $1", {u'^' + padroes.join(".*")});
}
