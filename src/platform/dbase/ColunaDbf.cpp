/*
 * Translates between a member of a row and the bytes of its dBASE field, choosing each case by the
 * type of member pointer or value held. defineFormato runs in the constructor and settles type,
 * width and decimals. The modifiers then return changed copies, so they can be chained. The way to
 * the file is de and then codifica, and the way back is decodifica and then atribui. Bytes that
 * make no value are noticed in the le overloads, whose false becomes an empty optional.
 */
#include "platform/dbase/ColunaDbf.h"

#include "platform/Formatos.h"
#include "platform/Texto.h"

namespace {

// Joins several lambdas into one object with all their call operators, so that std::visit picks
// the one fitting the type held.
template <class... Casos>
struct PorTipo : Casos... {
    using Casos::operator()...;
};
template <class... Casos>
PorTipo(Casos...) -> PorTipo<Casos...>;

/// The number at a place of the text; -1 when it is not all digits.
int digitos(QByteArrayView bytes, int inicio, int quantos)
{
    int numero = 0;
    for (const char letra : bytes.sliced(inicio, quantos)) {
        if (letra < '0' || letra > '9')
            return -1;
        // "12" gives 1, then 1 * 10 + 2 = 12. The callers here ask for four digits at most, so an
        // int cannot overflow.
        numero = numero * 10 + (letra - '0');
    }
    return numero;
}

// Each reads a trimmed, non-empty field, and answers whether it held a value of that type.

bool le(QByteArrayView bytes, Currency& valor)
{
    const auto lido = Currency::deTexto(QString::fromLatin1(bytes));
    valor = lido.value_or(0);
    return lido.has_value();
}

bool le(QByteArrayView bytes, int& numero)
{
    bool certo = false;
    numero = bytes.toInt(&certo);
    if (certo)
        return true;
    // A whole number may be stored with decimals. "12.00" fails as an int but equals 12 as money
    // and is accepted, while "12.50" differs from its whole part and is refused. The comparison
    // also refuses a number too large for an int.
    Currency comDecimais;
    certo = le(bytes, comDecimais);
    numero = int(comDecimais.inteiro());
    return certo && comDecimais == numero;
}

bool le(QByteArrayView bytes, QDate& data)
{
    // With any other length data stays as it came, which from decodifica is the null date, and the
    // answer is false.
    if (bytes.size() == 8)
        data = QDate(digitos(bytes, 0, 4), digitos(bytes, 4, 2), digitos(bytes, 6, 2));
    return data.isValid();
}

bool le(QByteArrayView bytes, QDateTime& momento)
{
    if (bytes.size() != 10 && bytes.size() != 19)
        return false;
    // Day, month and year stand at 0, 3 and 6, and hour, minute and second at 11, 14 and 17. The
    // characters between them are not looked at. A date alone, 10 bytes long, means midnight.
    const QDate dia(digitos(bytes, 6, 4), digitos(bytes, 3, 2), digitos(bytes, 0, 2));
    const QTime hora =
        bytes.size() == 10 ? QTime(0, 0) : QTime(digitos(bytes, 11, 2), digitos(bytes, 14, 2), digitos(bytes, 17, 2));
    momento = QDateTime(dia, hora);
    return dia.isValid() && hora.isValid();
}

bool le(QByteArrayView bytes, QList<int>& numeros)
{
    for (const QByteArray& trecho : bytes.toByteArray().split(';')) {
        // The list begins with its separator, so ";1;2" splits into an empty piece, "1" and "2",
        // and the empty one is skipped. On failure numeros is left half filled, and decodifica
        // discards it.
        if (!trecho.isEmpty() && !le(trecho, numeros.emplace_back()))
            return false;
    }
    return true;
}

} // namespace

void ColunaDbf::defineFormato()
{
    const auto formato = [this](char tipoCampo, int larguraCampo, int casas = 0) {
        tipo = tipoCampo;
        // A width given to the constructor wins over the type's usual one. A money column without
        // a width becomes N, 16 wide with 4 decimals, while a text keeps its C and its given
        // width.
        largura = largura > 0 ? largura : larguraCampo;
        decimais = casas;
    };
    std::visit(PorTipo{
                   [&](int LinhaDbf::*) { formato('N', 11); },
                   [&](Currency LinhaDbf::*) { formato('N', 16, 4); },
                   [&](bool LinhaDbf::*) { formato('C', 1); },
                   [&](QDate LinhaDbf::*) { formato('D', 8); },
                   [&](QDateTime LinhaDbf::*) { formato('C', 19); },
                   [&](QList<int> LinhaDbf::*) { formato('C', 254); },
                   [&](QString LinhaDbf::*) { cortavel = true; },
               },
               membro);
}

ColunaDbf ColunaDbf::comoTexto() const
{
    // Width and decimals stay as they were, so codifica writes the same digits and only the
    // declared field type differs.
    ColunaDbf coluna = *this;
    coluna.tipo = 'C';
    return coluna;
}

ColunaDbf ColunaDbf::simNao() const
{
    ColunaDbf coluna = *this;
    coluna.marcas = "SN";
    return coluna;
}

ColunaDbf ColunaDbf::semCorte() const
{
    ColunaDbf coluna = *this;
    coluna.cortavel = false;
    return coluna;
}

ColunaDbf ColunaDbf::exibida(const QString& texto) const
{
    ColunaDbf coluna = *this;
    coluna.titulo = texto;
    return coluna;
}

ColunaDbf ColunaDbf::pesquisavel(const QString& texto) const
{
    ColunaDbf coluna = exibida(texto);
    coluna.indexada = true;
    return coluna;
}

ValorDbf ColunaDbf::de(const LinhaDbf& linha) const
{
    // The pointer was cast to the base type, so linha must really be of the row type the column
    // was declared with.
    return std::visit([&](auto campo) { return ValorDbf(linha.*campo); }, membro);
}

void ColunaDbf::atribui(LinhaDbf& linha, ValorDbf valor) const
{
    // The value must hold exactly the member's type. Nothing is converted, and std::get throws on
    // a mismatch.
    std::visit([&]<class T>(T LinhaDbf::*campo) { linha.*campo = std::get<T>(std::move(valor)); }, membro);
}

QByteArray ColunaDbf::codifica(const ValorDbf& valor) const
{
    return std::visit(PorTipo{
                          [](int numero) { return QByteArray::number(numero); },
                          [&](Currency quantia) { return quantia.texto(decimais).toLatin1(); },
                          [&](bool ligado) { return QByteArray(1, marcas[ligado ? 0 : 1]); },
                          [](QDate data) { return data.toString(u"yyyyMMdd").toLatin1(); },
                          [](const QDateTime& momento) {
                              // An invalid moment is written as an empty field, which decodifica
                              // reads back as an invalid one.
                              return momento.isValid() ? FormataDataHora(momento).toLatin1() : QByteArray();
                          },
                          [](const QList<int>& numeros) {
                              QByteArray lista;
                              for (const int numero : numeros)
                                  lista += ';' + QByteArray::number(numero);
                              return lista;
                          },
                          // These two bytes end a file or a text for other readers.
                          [](const QString& texto) { return Para1252(texto).replace('\x1A', ' ').replace('\0', ' '); },
                      },
                      valor);
}

std::optional<ValorDbf> ColunaDbf::decodifica(QByteArrayView bytes) const
{
    // Texts and flags cannot fail: a flag is true only if the field begins with the first mark,
    // and anything else, blank included, is false. For the other types an empty field gives the
    // type's default, such as 0 or a null date.
    return std::visit(PorTipo{
                          [&](QString LinhaDbf::*) { return std::optional<ValorDbf>(De1252(bytes)); },
                          [&](bool LinhaDbf::*) { return std::optional<ValorDbf>(bytes.startsWith(marcas[0])); },
                          [&]<class T>(T LinhaDbf::*) {
                              T valor{};
                              const bool lido = bytes.isEmpty() || le(bytes.trimmed(), valor);
                              return lido ? std::optional<ValorDbf>(std::move(valor)) : std::nullopt;
                          },
                      },
                      membro);
}
