#pragma once

#include "platform/Currency.h"

#include <QHash>
#include <QStringList>

#include <deque>

/// Reads an EFD ICMS/IPI or EFD-Contribuições file by the published layouts, and fails the test for whatever is wrong
/// with it: its shape, its counts, its registers and its sums.
class LeitorSped {
public:
    /// The fiscal menu's file ends with a signature line, and its E110 also covers documents that it does not list.
    enum class Origem { Formulario, MenuFiscal };

    explicit LeitorSped(const QString& arquivo, Origem origem = Origem::Formulario);

    /// What is wrong with that content, without failing the test.
    static QStringList defeitos(const QByteArray& conteudo);

    /// Those fields of each record of a type as written, joined by "|". LeiauteSped.cpp has their names.
    QStringList campos(const QString& tipo, const QString& nomes) const;
    /// The sum of a field over the records of a type.
    Currency soma(const QString& tipo, const QString& campo) const;

    struct Registro {
        QString tipo;
        int linha = 0;
        QHash<QString, QString> campos;
        const Registro* pai = nullptr;
        QList<const Registro*> filhos;

        QString operator[](const QString& campo) const { return campos.value(campo); }
        Currency valor(const QString& campo) const;
        QList<const Registro*> filhosDe(const QString& tipo) const;
    };
    using Registros = QList<const Registro*>;

private:
    LeitorSped() = default;

    void julga(const QByteArray& conteudo, Origem origem);
    void le(const QString& linha);
    void exige(bool condicao, const Registro& registro, const QString& defeito);
    void iguais(const Registro& registro, const QString& campo, Currency esperado);
    Registros todos(const QString& tipo) const { return m_porTipo.value(tipo); }

    void confereBlocos();
    void confereContagens();
    void confereChaves();
    void confereCadastros();
    void confereNotas();
    void confereReducoes();
    void confereIcms(Origem origem);
    void confereBases(const QString& tributo);
    void confereContribuicao(const QString& tributo);

    bool m_contribuicoes = false;
    int m_versao = 0;
    QString m_mes; ///< The period's first, as "201903".
    std::deque<Registro> m_registros;
    QHash<QString, Registros> m_porTipo;
    QList<Registro*> m_abertos; ///< The last record and its ancestors.
    QStringList m_defeitos;
};
