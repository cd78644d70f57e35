#pragma once

#include "platform/Currency.h"

#include <QDate>
#include <QElapsedTimer>
#include <QMap>
#include <QSaveFile>

/// Trimmed, without "#", and with a blank for each "|" and control character.
QString fStr(QString texto);

/// One field of a record, as the file writes it.
class CampoSped {
public:
    CampoSped(const QString& texto)
        : m_texto(fStr(texto))
    {
    }
    CampoSped(const char* texto)
        : m_texto(QString::fromUtf8(texto))
    {
    }
    CampoSped(std::integral auto numero)
        : m_texto(QString::number(numero))
    {
    }
    CampoSped(Currency valor, int decimais = 2);
    CampoSped(QDate data)
        : m_texto(data.toString(u"ddMMyyyy"))
    {
    }

private:
    friend class EscritorSped;
    friend CampoSped SeExiste(bool existe, CampoSped campo);

    QString m_texto;
    bool m_existe = true;
};

/// A field that only some layouts have; the others get no separator for it.
CampoSped SeExiste(bool existe, CampoSped campo);
CampoSped VazioSe(bool vazio, const CampoSped& campo);
/// Empty unless above zero.
CampoSped SePositivo(Currency valor, int decimais);
CampoSped SePositivo(int numero);

/// Keeps a long job from telling its progress more than a few times a second.
class RitmoDoAndamento {
public:
    bool chegouAVez();

private:
    QElapsedTimer m_desdeAUltima;
};

/// Writes and counts a SPED file's lines. The file appears whole at `p9999`, or never.
class EscritorSped {
public:
    /// Removes the previous file. When the new one cannot be created it says so and ends the operation.
    explicit EscritorSped(const QString& arquivo);

    void w(const QString& registro, const std::vector<CampoSped>& campos);
    /// A block between its opening and closing records; `conteudo` runs only when it has data.
    void bloco(char letra, bool temDados, const std::function<void()>& conteudo = {});
    /// Block 9, which counts the others.
    void p9999();

private:
    void limpaListaEmArquivo();
    [[noreturn]] void falhaDeGravacao() const;

    QSaveFile m_arquivo;
    QString m_pendentes;
    int m_linhas = 0;
    QMap<QChar, int> m_porBloco;
    QMap<QString, int> m_porRegistro;
    RitmoDoAndamento m_ritmo;
};
