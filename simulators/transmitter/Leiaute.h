#pragma once

#include <QHash>
#include <QStringList>

/// Values by the name of their element.
using Campos = QHash<QString, QString>;

/// The elements that a pattern names, in its order. "name?" and "[name name]" are left out when all that they hold is
/// empty or zero; any other that is empty throws `Erro`.
QString Elementos(const QString& padrao, const Campos& campos);

/// The pattern of a tag's fields.
QString PadraoDe(const QString& tag);

/// The element around that content, or nothing when there is none.
QString Grupo(const QString& tag, const QString& conteudo);

/// The lines of a note's text file, taken in order. An unknown tag, a wrong count of fields and a line out of its place
/// throw `Erro`.
class LinhasDaNota {
public:
    explicit LinhasDaNota(const QStringList& linhas);

    /// The next line's tag; empty at the end.
    QString proxima() const { return m_atual < m_linhas.size() ? m_linhas[m_atual].tag : QString(); }
    bool vem(const QStringList& tags) const { return tags.contains(proxima()); }

    /// Takes the next line, which must have one of the tags.
    Campos campos(const QStringList& tags);
    /// The same, as the elements of its fields in their own order.
    QString xml(const QStringList& tags);
    /// Nothing when the next line has none of the tags.
    QString xmlSeHouver(const QStringList& tags) { return vem(tags) ? xml(tags) : QString(); }
    void exigeFim() const;

private:
    struct Linha {
        QString tag;
        Campos campos;
    };

    [[noreturn]] void foraDeOrdem(const QString& esperado) const;

    QList<Linha> m_linhas;
    qsizetype m_atual = 0;
};
