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

void ExigeSemFaltas(const QString& onde, const QStringList& faltas)
{
    if (!faltas.isEmpty())
        AbortaComMsg(onde + " não tem " + faltas.join(", nem ") + ".\nComplete-o e tente novamente.");
}
