/*
 * Checks an address for an invoice and words what it lacks. FaltasNoEndereco lists the gaps,
 * TextoDasFaltas makes a sentence of them, and ExigeSemFaltas aborts with it unless the list is
 * empty.
 */
#include "nfe/nota/EnderecoDaNota.h"

#include "core/Operador.h"

QStringList FaltasNoEndereco(const QString& endereco, const QString& bairro)
{
    constexpr int menorTexto = 2;
    QStringList faltas;
    if (endereco.trimmed().size() < menorTexto)
        faltas << "o endereço";
    if (bairro.trimmed().size() < menorTexto)
        faltas << "o bairro";
    return faltas;
}

QString CadastroDe(int codigo, const QString& nome)
{
    return QString("O cadastro de %1.%2").arg(QString::number(codigo), nome.trimmed());
}

QString TextoDasFaltas(const QString& onde, const QStringList& faltas)
{
    // Both gaps together read "não tem o endereço, nem o bairro."
    return faltas.isEmpty() ? QString() : onde + " não tem " + faltas.join(", nem ") + ".";
}

void ExigeSemFaltas(const QString& onde, const QStringList& faltas)
{
    if (!faltas.isEmpty())
        AbortaComMsg(TextoDasFaltas(onde, faltas) + "\nComplete-o e tente novamente.");
}
