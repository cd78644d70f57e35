/*
 * Answers questions about a note by reading its fields as text and turning them into numbers, sums
 * and yes or no. Single fields come from the current record of their part. The methods that go
 * through a part move its current record although they are const, and after a full pass the last
 * one stays current, so a caller in the middle of a loop over the same part must read its fields
 * first.
 */
#include "nfce/document/regras/NotaEmExame.h"

#include "nfce/document/Listas.h"
#include "platform/Erro.h"

namespace {

[[noreturn]] void recusaNumero(std::string_view campo, const QString& texto)
{
    throw Erro(QString("\"%1\" não é um número válido para o campo %2.")
                   .arg(texto, QLatin1StringView(campo.data(), campo.size())));
}

} // namespace

bool NotaEmExame::entre(std::string_view campo, std::string_view codigos) const
{
    return EstaEntre((*this)[campo], codigos);
}

bool NotaEmExame::temAlgum(std::string_view campos) const
{
    bool algum = false;
    ParaCadaNome(campos, [&](std::string_view campo) { algum |= !vazio(campo); });
    return algum;
}

bool NotaEmExame::temTodos(std::string_view campos) const
{
    bool todos = true;
    ParaCadaNome(campos, [&](std::string_view campo) { todos &= !vazio(campo); });
    return todos;
}

bool NotaEmExame::informado(std::string_view campo) const
{
    return !vazio(campo) && (*this)[campo].toUpper() != "NULL";
}

int NotaEmExame::inteiro(std::string_view campo) const
{
    bool lido = false;
    // An empty field is refused here, while numero takes it as 0.
    const int valor = (*this)[campo].toInt(&lido);
    if (!lido)
        recusaNumero(campo, (*this)[campo]);
    return valor;
}

Currency NotaEmExame::numero(std::string_view campo) const
{
    if (vazio(campo))
        return 0;
    const auto valor = Currency::deTexto((*this)[campo].trimmed().replace(',', '.'));
    if (!valor)
        recusaNumero(campo, (*this)[campo]);
    return *valor;
}

Fracao NotaEmExame::unitario(std::string_view campo) const
{
    // numero runs first because it throws for text that is not a number, which toLongLong below
    // would read as 0.
    const Currency comQuatroDecimais = numero(campo);
    const QStringList partes = (*this)[campo].trimmed().replace(',', '.').split('.');
    if (partes.value(1).size() <= 4 || comQuatroDecimais < 0)
        return Fracao(comQuatroDecimais);
    // "12.3456789" gives 12 + 3456789000 / 10000000000: the decimals are padded with zeros to ten
    // digits, and further ones are cut.
    return partes[0].toLongLong() + Fracao(partes[1].leftJustified(10, '0', true).toLongLong()) / 10'000'000'000;
}

Currency NotaEmExame::somaDe(std::string_view campos) const
{
    Currency soma;
    ParaCadaNome(campos, [&](std::string_view campo) { soma += numero(campo); });
    return soma;
}

Currency NotaEmExame::somaDosItens(std::string_view campo, const Condicao& quais) const
{
    Currency soma;
    // Without a condition, each item counts.
    m_dados.Parte("H").ParaCada([&] { soma += !quais || quais(*this) ? numero(campo) : 0; });
    return soma;
}

Currency NotaEmExame::somaDosPagamentos() const
{
    Currency soma;
    m_dados.Parte("YA").ParaCada([&] { soma += numero("vPag_YA03"); });
    return soma;
}

bool NotaEmExame::algumRegistro(std::string_view parte, const Condicao& condicao) const
{
    // Stops at the first match and leaves that record current.
    return m_dados.Parte(parte).Algum([&] { return condicao(*this); });
}

bool NotaEmExame::GrupoPreenchido(std::string_view parte) const
{
    TXmlDataSetNFCe& grupo = m_dados.Parte(parte);
    return grupo.Algum([&] { return grupo.TemDados(); });
}

bool NotaEmExame::cfopComeca(std::string_view digitos) const
{
    // A CFOP of "5102" is tested as "5".
    return EstaEntre((*this)["CFOP_I08"].left(1), digitos);
}
