/*
 * Reads the text of a layout into a tree of nodes and computes it for a record. Leitor cuts the
 * text into symbols and builds the tree, one method for each level of precedence; Expressao keeps
 * the root and a list of the SUM and COUNT nodes. The tree and that list share those nodes, so a
 * total changed by acumula shows in the next call of texto. Values travel as a Valor, in which an
 * unknown name rises through the operators to the printed text.
 */
#include "labels/Expressao.h"

#include "core/Extenso.h"
#include "platform/Erro.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"

#include <QRegularExpression>

namespace {

/// What a name that is no field or function is worth, and with it whatever is computed from it.
struct Desconhecido {
    QString nome;
};

/// The first stands for an empty field.
using Valor = std::variant<std::monostate, QString, Fracao, QDateTime, bool, Desconhecido>;
using Valores = std::vector<Valor>;

template <class T>
bool eh(const Valor& valor)
{
    return std::holds_alternative<T>(valor);
}

QString comoTexto(const Valor& valor)
{
    struct {
        QString operator()(std::monostate) const { return {}; }
        QString operator()(const QString& texto) const { return texto; }
        QString operator()(const Fracao& numero) const { return CurrToStr(numero); }
        QString operator()(const QDateTime& momento) const
        {
            // A moment at exactly midnight is printed as a date alone, which is how valorDe
            // delivers date columns.
            return momento == momento.date().startOfDay() ? FormataData(momento.date()) : FormataDataHora(momento);
        }
        QString operator()(bool sim) const { return sim ? "Sim" : "Não"; }
        // TFormEtiq_Relat::escreve looks for the start of this word to hide such texts, so the two
        // must change together.
        QString operator()(const Desconhecido& nome) const { return "UNKNOWN: " + nome.nome; }
    } escrita;
    return std::visit(escrita, valor);
}

// An empty value or a blank text is 0, true is 1 and false 0. Other texts must parse as an amount,
// and those that don't throw.
Fracao comoNumero(const Valor& valor)
{
    if (eh<Fracao>(valor))
        return std::get<Fracao>(valor);
    if (eh<bool>(valor))
        return Fracao(int(std::get<bool>(valor)));
    const QString texto = comoTexto(valor).trimmed();
    if (const auto numero = texto.isEmpty() ? Currency() : TentaStrToCurr(texto))
        return Fracao(*numero);
    throw Erro(QString("\"%1\" não é um valor numérico válido.").arg(texto));
}

bool verdadeiro(const Valor& valor)
{
    return comoNumero(valor) != 0;
}

// A null becomes the empty Valor and not an empty text: soma and formata treat the two
// differently.
Valor valorDe(const Linha& registro, const QString& campo)
{
    const Celula celula = registro[campo];
    if (celula.nulo())
        return {};
    switch (registro.tipo(campo)) {
    case TipoColuna::Inteiro:
    case TipoColuna::Decimal:
        return Fracao(celula.valor());
    case TipoColuna::Data:
        return celula.data().startOfDay();
    case TipoColuna::DataHora:
        return celula.dataHora();
    case TipoColuna::Logico:
        return celula.logico();
    default:
        return celula.texto();
    }
}

std::strong_ordering compara(const Valor& a, const Valor& b)
{
    // The difference is in whole seconds and positive when a is the later one.
    if (eh<QDateTime>(a) && eh<QDateTime>(b))
        return std::get<QDateTime>(b).secsTo(std::get<QDateTime>(a)) <=> 0;
    const auto numerico = [](const Valor& valor) { return !eh<QString>(valor) && !eh<QDateTime>(valor); };
    // Numbers, logical values and empty fields meet as numbers, so an empty field equals 0. If
    // either side is a text, both are compared as texts, and '10' comes before 9.
    if (numerico(a) && numerico(b))
        return comoNumero(a).compara(comoNumero(b));
    return comoTexto(a).compare(comoTexto(b)) <=> 0;
}

Valor soma(const Valores& v)
{
    // One text or date is enough to turn the sum into a joining: '12' + 3 gives 123, while 12 + 3
    // gives 15. Two empty values stay empty, and a single one counts as 0.
    if (std::ranges::any_of(v, [](const Valor& valor) { return eh<QString>(valor) || eh<QDateTime>(valor); }))
        return comoTexto(v[0]) + comoTexto(v[1]);
    return std::ranges::all_of(v, eh<std::monostate>) ? Valor() : comoNumero(v[0]) + comoNumero(v[1]);
}

Valor copia(const Valores& v)
{
    const auto inteiro = [](const Valor& valor) { return Currency(comoNumero(valor)).inteiro(); };
    // Positions start at 1, so COPY('ABCDE', 2, 3) is BCD. A start below 1 is taken as 1. A
    // negative length is raised to 0, because mid would read -1 as the whole rest of the text.
    return comoTexto(v[0]).mid(std::max<qint64>(1, inteiro(v[1])) - 1, std::max<qint64>(0, inteiro(v[2])));
}

/// The mask's places after "." are the decimals, its zeros before it the least digits, and "," asks for thousands.
Valor formata(const Valores& v)
{
    if (eh<std::monostate>(v[1]))
        return {};
    // With the mask #,##0.00 the value 1234.5 has 2 decimals and at least 1 whole digit, giving
    // 1234 and 50, then 1.234 and at last 1.234,50. The mask 00000 turns 42 into 00042. More than
    // 4 decimal places in the mask count as 4.
    const QString mascara = comoTexto(v[0]);
    const QString fracao = mascara.section(u'.', 1);
    const int decimais = std::min(4, int(fracao.count(u'0') + fracao.count(u'#')));
    const Currency valor = RoundToCurr(decimais, comoNumero(v[1]));
    const QString digitos = valor.abs().texto(decimais);
    QString texto = digitos.section(u'.', 0, 0).rightJustified(mascara.section(u'.', 0, 0).count(u'0'), u'0');
    // Going from right to left keeps the positions still to be visited unchanged by the points
    // already inserted.
    for (qsizetype milhar = texto.size() - 3; milhar > 0 && mascara.contains(u','); milhar -= 3)
        texto.insert(milhar, u'.');
    if (decimais > 0)
        texto += u',' + digitos.section(u'.', 1);
    // The sign is added last, so it is neither padded nor grouped. It is taken from the rounded
    // value: -0.001 with two decimals prints 0,00 without a minus.
    return valor < 0 ? u'-' + texto : texto;
}

using Operacao = Valor (*)(const Valores&);

/// The operators and functions that need all their arguments.
Operacao operacaoChamada(const QString& nome)
{
    // The entries index their arguments without checking; Leitor guarantees the count. A name that
    // is not here gives a null pointer, which is what the nodes of SUM, COUNT, IF and EXTENSO
    // carry. AND and OR receive both sides already computed, so the left one can't spare the right
    // one an error.
    static const QHash<QString, Operacao> operacoes{
        {"+", soma},
        {"-", [](const Valores& v) -> Valor { return comoNumero(v[0]) - comoNumero(v[1]); }},
        {"*", [](const Valores& v) -> Valor { return comoNumero(v[0]) * comoNumero(v[1]); }},
        {"/", [](const Valores& v) -> Valor { return comoNumero(v[0]) / comoNumero(v[1]); }},
        {"=", [](const Valores& v) -> Valor { return compara(v[0], v[1]) == 0; }},
        {"<>", [](const Valores& v) -> Valor { return compara(v[0], v[1]) != 0; }},
        {"<", [](const Valores& v) -> Valor { return compara(v[0], v[1]) < 0; }},
        {"<=", [](const Valores& v) -> Valor { return compara(v[0], v[1]) <= 0; }},
        {">", [](const Valores& v) -> Valor { return compara(v[0], v[1]) > 0; }},
        {">=", [](const Valores& v) -> Valor { return compara(v[0], v[1]) >= 0; }},
        {"AND", [](const Valores& v) -> Valor { return verdadeiro(v[0]) && verdadeiro(v[1]); }},
        {"OR", [](const Valores& v) -> Valor { return verdadeiro(v[0]) || verdadeiro(v[1]); }},
        {"NOT", [](const Valores& v) -> Valor { return !verdadeiro(v[0]); }},
        {"COPY", copia},
        {"FORMATNUMERIC", formata},
    };
    return operacoes.value(nome);
}

} // namespace

// A node of the tree; tipo decides which of the other members are in use. Computing a node changes
// nothing in it: totals advance only in Expressao::acumula.
struct Expressao::No {
    enum class Tipo { Constante, Campo, Operacao, Se, Extenso, Soma, Contagem };

    Tipo tipo;
    Valor valor; ///< A constant, or the total so far.
    QString campo;
    Operacao operacao = nullptr;
    std::vector<std::shared_ptr<No>> argumentos;

    Valor avalia(const Linha& registro) const;
    Valor opera(const Linha& registro) const;
};

Valor Expressao::No::avalia(const Linha& registro) const
{
    switch (tipo) {
    case Tipo::Campo:
        // Asking for the column first lets a wrong name end up in the text.
        return registro.tem(campo) ? valorDe(registro, campo) : Desconhecido{campo};
    case Tipo::Operacao:
        return opera(registro);
    case Tipo::Se: {
        const Valor condicao = argumentos[0]->avalia(registro);
        // Just the chosen branch is computed, so IF(qtd = 0, 0, total / qtd) never divides by
        // zero, and an unknown name in the other branch goes unnoticed.
        return eh<Desconhecido>(condicao) ? condicao : argumentos[verdadeiro(condicao) ? 1 : 2]->avalia(registro);
    }
    case Tipo::Extenso: {
        const Valor quantia = argumentos[0]->avalia(registro);
        // Words can't be made from an unknown name, so here it stops the print with an error
        // instead of rising to the text.
        if (eh<Desconhecido>(quantia))
            throw Erro(QString("Campo \"%1\" não encontrado.").arg(std::get<Desconhecido>(quantia).nome));
        return ValorPorExtenso(comoNumero(quantia)).trimmed();
    }
    // Constants, SUM and COUNT all answer with the value stored in the node.
    default:
        return valor;
    }
}

Valor Expressao::No::opera(const Linha& registro) const
{
    Valores valores;
    for (const auto& argumento : argumentos) {
        valores.push_back(argumento->avalia(registro));
        // The first unknown argument becomes the result, so the functions in operacaoChamada never
        // receive one.
        if (eh<Desconhecido>(valores.back()))
            return valores.back();
    }
    return operacao(valores);
}

namespace {

/// Reads an expression by recursive descent, from the operator that binds least.
class Leitor {
public:
    using No = Expressao::No;
    using Arvore = std::shared_ptr<No>;

    explicit Leitor(const QString& texto)
        : m_texto(texto)
    {
        // The order of the alternatives matters: <> and <= must be tried before the single
        // character, or they would be split in two. The final \S also catches stray characters and
        // an unclosed quote, so that termo refuses them instead of their being skipped.
        static const QRegularExpression simbolo(R"('(?:[^']|'')*'|\d+(?:\.\d+)?|[\p{L}_][\p{L}\d_]*|<>|<=|>=|\S)");
        for (const QRegularExpressionMatch& achado : simbolo.globalMatch(texto))
            m_simbolos << achado.captured();
    }

    Arvore tudo()
    {
        // A blank text is valid and prints nothing. Symbols left over after a complete expression,
        // as in 1 2, make it invalid.
        const Arvore raiz = m_simbolos.isEmpty() ? constante({}) : ou();
        if (!m_simbolos.isEmpty())
            recusa();
        return raiz;
    }

    // Filled by chamada during the reading, so they are complete only after tudo returns.
    std::vector<Arvore> totais;
    Arvore ultimoExtenso;

private:
    static Arvore novo(No no) { return std::make_shared<No>(std::move(no)); }
    static Arvore constante(Valor valor) { return novo({.tipo = No::Tipo::Constante, .valor = std::move(valor)}); }
    static Arvore operacao(const QString& nome, std::vector<Arvore> argumentos)
    {
        return novo(
            {.tipo = No::Tipo::Operacao, .operacao = operacaoChamada(nome), .argumentos = std::move(argumentos)});
    }

    [[noreturn]] void recusa() const { throw Erro("Expressão inválida no layout:\n" + m_texto); }

    /// Takes the next symbol, in capitals, when it is one of these.
    std::optional<QString> aceita(const QStringList& esperados)
    {
        // Operators and function names work in any case. A quoted text keeps its quotes as a
        // symbol, so 'or' is not mistaken for the operator.
        if (m_simbolos.isEmpty() || !esperados.contains(m_simbolos.first(), Qt::CaseInsensitive))
            return std::nullopt;
        return m_simbolos.takeFirst().toUpper();
    }

    void exige(const QString& esperado)
    {
        if (!aceita({esperado}))
            recusa();
    }

    // Operators of one level group from the left: 10 - 3 - 2 becomes (10 - 3) - 2, which is 5. The
    // operand is read by the next tighter level.
    Arvore cadeia(const QStringList& operadores, Arvore (Leitor::*operando)())
    {
        Arvore arvore = (this->*operando)();
        while (const auto operador = aceita(operadores))
            arvore = operacao(*operador, {arvore, (this->*operando)()});
        return arvore;
    }

    Arvore ou() { return cadeia({"OR"}, &Leitor::e); }
    Arvore e() { return cadeia({"AND"}, &Leitor::negacao); }
    // NOT binds less than a comparison, so NOT a = b denies the whole a = b.
    Arvore negacao() { return aceita({"NOT"}) ? operacao("NOT", {negacao()}) : comparacao(); }
    Arvore comparacao() { return cadeia({"=", "<>", "<", "<=", ">", ">="}, &Leitor::adicao); }
    Arvore adicao() { return cadeia({"+", "-"}, &Leitor::produto); }
    Arvore produto() { return cadeia({"*", "/"}, &Leitor::sinal); }
    // A minus sign is a subtraction from an empty value, which counts as 0.
    Arvore sinal() { return aceita({"-"}) ? operacao("-", {constante({}), sinal()}) : termo(); }

    Arvore termo()
    {
        if (aceita({"("})) {
            const Arvore dentro = ou();
            exige(")");
            return dentro;
        }
        if (m_simbolos.isEmpty())
            recusa();
        const QString simbolo = m_simbolos.takeFirst();
        // Removes the outer quotes and makes each doubled quote single, so 'd''agua' gives d'agua.
        // The size check leaves out a lone quote, which is refused below.
        if (simbolo.size() > 1 && simbolo[0] == u'\'')
            return constante(simbolo.mid(1).chopped(1).replace("''", "'"));
        // Digits that Currency can't read fall through to the next check, which refuses them.
        if (const auto numero = simbolo[0].isDigit() ? Currency::deTexto(simbolo) : std::nullopt)
            return constante(Fracao(*numero));
        if (!simbolo[0].isLetter() && simbolo[0] != u'_')
            recusa();
        if (aceita({"("}))
            return chamada(simbolo.toUpper(), argumentos());
        // COUNT may be written without parentheses; any other name without them is a field, looked
        // up when the record is known.
        return simbolo.toUpper() == "COUNT" ? chamada("COUNT", {}) : novo({.tipo = No::Tipo::Campo, .campo = simbolo});
    }

    // Expects the opening parenthesis to be taken already, and takes the closing one itself.
    std::vector<Arvore> argumentos()
    {
        std::vector<Arvore> lidos;
        if (aceita({")"}))
            return lidos;
        do {
            lidos.push_back(ou());
        } while (aceita({","}));
        exige(")");
        return lidos;
    }

    Arvore chamada(const QString& nome, const std::vector<Arvore>& lidos)
    {
        struct Funcao {
            No::Tipo tipo;
            size_t argumentos;
        };
        using enum No::Tipo;
        static const QHash<QString, Funcao> funcoes{{"IF", {Se, 3}},           {"COPY", {Operacao, 3}},
                                                    {"EXTENSO", {Extenso, 1}}, {"FORMATNUMERIC", {Operacao, 2}},
                                                    {"SUM", {Soma, 1}},        {"COUNT", {Contagem, 0}}};
        // An unknown function doesn't make the layout invalid: its name is printed instead, and
        // its arguments are ignored. A wrong number of arguments to a known one does.
        if (!funcoes.contains(nome))
            return constante(Desconhecido{nome});
        const Funcao funcao = funcoes[nome];
        if (lidos.size() != funcao.argumentos)
            recusa();
        // Totals start from the 0 given here, so they print 0 before the first record is counted.
        const Arvore no =
            novo({.tipo = funcao.tipo, .valor = Fracao(0), .operacao = operacaoChamada(nome), .argumentos = lidos});
        if (funcao.tipo == Soma || funcao.tipo == Contagem)
            totais.push_back(no);
        if (funcao.tipo == Extenso)
            ultimoExtenso = no;
        return no;
    }

    const QString m_texto;
    QStringList m_simbolos;
};

} // namespace

Expressao::Expressao(const QString& texto)
{
    Leitor leitor(texto);
    // The lists in leitor are filled by this call, so it must come before they are copied.
    m_raiz = leitor.tudo();
    m_totais = leitor.totais;
    // An amount in words is printed alone, whatever stands around it.
    if (leitor.ultimoExtenso)
        m_raiz = leitor.ultimoExtenso;
}

// Each copy of an Expressao points to the same nodes, so counting through one copy advances the
// others too.
void Expressao::acumula(const Linha& registro)
{
    for (const auto& total : m_totais) {
        // Once a total has met an unknown name it keeps it, so the name is printed instead of a
        // partial sum.
        if (eh<Desconhecido>(total->valor))
            continue;
        const Valor parcela = total->tipo == No::Tipo::Soma ? total->argumentos[0]->avalia(registro) : Fracao(1);
        total->valor =
            eh<Desconhecido>(parcela) ? parcela : Fracao(Currency(comoNumero(total->valor) + comoNumero(parcela)));
    }
}

QString Expressao::texto(const Linha& registro) const
{
    return comoTexto(m_raiz->avalia(registro));
}

QString TextoDoCampo(const Linha& registro, const QString& campo)
{
    return comoTexto(valorDe(registro, campo));
}

// A null field gives 0.
Currency ValorDoCampo(const Linha& registro, const QString& campo)
{
    return comoNumero(valorDe(registro, campo));
}
