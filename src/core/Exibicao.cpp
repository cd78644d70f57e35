/*
 * Gives list cells their type, text and order. ValorParaExibir turns a database cell into a typed
 * value, which VemAntes compares as it is, and TextoExibido makes the text by an overload for each
 * type.
 */
#include "core/Exibicao.h"

#include "core/PrecoUnitario.h"
#include "platform/Formatos.h"
#include "platform/relatorio/Listagem.h"

#include <QCollator>

namespace {

struct ParaTexto {
    int decimais;

    QString operator()(const QString& texto) const { return texto; }
    QString operator()(int numero) const { return QString::number(numero); }
    QString operator()(qint64 numero) const { return QString::number(numero); }
    QString operator()(QDate data) const { return FormataData(data); }
    // Without its own overload, a bool would convert to a number and be shown as 1 or 0.
    QString operator()(bool sim) const { return sim ? "Sim" : "Não"; }
    QString operator()(const QDateTime& momento) const
    {
        // A moment at exactly midnight is shown as a date alone.
        return momento.time() == QTime(0, 0) ? FormataData(momento.date()) : FormataDataHora(momento);
    }
    QString operator()(Currency valor) const
    {
        // The negative marker must be caught before the general case, which takes decimais as a
        // real count of places.
        if (decimais == decimaisDeQuantidade)
            return fCurrStr(3, valor);
        if (decimais == decimaisDeUnitario)
            return TextoDoUnitario(valor);
        return decimais == 0 ? fCurrStr(0, RoundToCurr(0, valor)) : CurrToStr2(valor, decimais);
    }
};

} // namespace

QString TextoExibido(const ValorExibido& valor, int decimais)
{
    return std::visit(ParaTexto{decimais}, valor);
}

bool EhNumero(const ValorExibido& valor)
{
    return std::holds_alternative<int>(valor) || std::holds_alternative<qint64>(valor)
        || std::holds_alternative<Currency>(valor);
}

bool VemAntes(const ValorExibido& a, const ValorExibido& b)
{
    static const QCollator dicionario(QLocale(QLocale::Portuguese, QLocale::Brazil));
    if (std::holds_alternative<QString>(a) && std::holds_alternative<QString>(b))
        return dicionario(std::get<QString>(a), std::get<QString>(b));
    // Values of different types are ordered by their place in the variant. A NULL, held as an
    // empty text, therefore comes before every number or date in its column.
    return a < b;
}

ValorExibido ValorParaExibir(const Celula& celula, TipoColuna tipo)
{
    // The lambda states its return type because std::visit needs the same one for each
    // alternative; the branch is chosen at compile time, since a monostate can't become a
    // ValorExibido.
    return std::visit(
        []<class T>(const T& valor) -> ValorExibido {
            if constexpr (std::same_as<T, std::monostate>)
                return QString();
            else
                return valor;
        },
        ValorDaCelula(celula, tipo));
}
