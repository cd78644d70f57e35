/*
 * Turns the text of options and arguments into checked values. Bad input ends in an `ErroDeUso`
 * with a message that names the option, so no caller tests for it.
 */
#include "admin/Comando.h"

QString Argumentos::exigido(const QString& opcao) const
{
    if (texto(opcao).isEmpty())
        throw ErroDeUso("--" + opcao + " é obrigatório.");
    return texto(opcao);
}

int Argumentos::inteiro(const QString& opcao, int minimo, int maximo) const
{
    return InteiroEntre(exigido(opcao), minimo, maximo, "--" + opcao);
}

std::optional<bool> Argumentos::simOuNao(const QString& opcao) const
{
    if (!tem(opcao))
        return std::nullopt;
    if (texto(opcao) != "yes" && texto(opcao) != "no")
        throw ErroDeUso("--" + opcao + " aceita yes ou no.");
    return texto(opcao) == "yes";
}

int InteiroEntre(const QString& texto, int minimo, int maximo, const QString& oQue)
{
    bool numero = false;
    // toInt() answers 0 for "abc" and for a number too big for an int, so only the flag tells
    // those from a real "0".
    const int valor = texto.toInt(&numero);
    if (!numero || valor < minimo || valor > maximo)
        throw ErroDeUso(QString("%1 tem de ser um número de %2 a %3.").arg(oQue).arg(minimo).arg(maximo));
    return valor;
}

std::pair<QString, QString> ChaveEValor(const QString& atribuicao)
{
    // The cut is at the first "=" and only the key is trimmed: "CT = a=b" gives "CT" and " a=b".
    const QString chave = atribuicao.section(u'=', 0, 0).trimmed();
    if (!atribuicao.contains(u'=') || !QRegularExpression(R"(^\w+$)").match(chave).hasMatch())
        throw ErroDeUso("Esperava CHAVE=VALOR, com só letras, dígitos e \"_\" na chave: " + chave);
    return {chave, atribuicao.section(u'=', 1)};
}
