/*
 * Gives text entries their typing rules and turns their text into numbers, dates, times and
 * document numbers. A filter sees each change and may rewrite or refuse it, but lets unfinished
 * text through; the `valida` methods later refuse or complete it. An entry has one filter at a
 * time, so a derived constructor replaces the rule its base installed. Masked entries work out
 * their value from the text at each reading, while the number entry also keeps the value it was
 * given, with the text that shows it.
 */
#include "core/forms/Edits.h"

#include "core/Documentos.h"
#include "core/Exibicao.h"
#include "core/Operador.h"
#include "core/forms/Estilo.h"
#include "platform/Formatos.h"
#include "platform/NumeroDigitado.h"
#include "platform/Relogio.h"
#include "platform/Texto.h"

#include <QKeyEvent>
#include <QTimer>
#include <QValidator>

namespace {

const QString mascaraCpf = "999.999.999-99";
const QString mascaraCnpj = "99.999.999/9999-99";

/// Sees each change of an entry's text and cursor, and may rewrite them or refuse the change.
class Filtro : public QValidator {
public:
    using Regra = std::function<bool(QString& texto, int& cursor)>;

    static void instala(QLineEdit* edit, Regra regra)
    {
        // QLineEdit does not delete a validator that it stops using, so each `SetNumeric` would
        // otherwise leave one behind for as long as the entry lives.
        delete edit->validator();
        edit->setValidator(new Filtro(edit, std::move(regra)));
    }

    // `Intermediate` is not used: a half-typed date is as acceptable here as a full one, and
    // `Invalid` makes Qt take the change back.
    State validate(QString& texto, int& cursor) const override { return m_regra(texto, cursor) ? Acceptable : Invalid; }

private:
    Filtro(QObject* dono, Regra regra)
        : QValidator(dono)
        , m_regra(std::move(regra))
    {
    }

    Regra m_regra;
};

/// Makes the first click in an entry choose its whole figure or date, unless the mouse was dragged over digits. A
/// cursor placed among them would mix them with what is typed next: "5" in "0,00" is fifty.
class PrimeiroClique : public QObject {
public:
    explicit PrimeiroClique(TAlignEdit* edit)
        : QObject(edit)
        , m_edit(edit)
    {
        edit->installEventFilter(this);
    }

    bool eventFilter(QObject*, QEvent* evento) override
    {
        if (evento->type() == QEvent::FocusIn)
            m_primeiro = true;
        // Asked at each event and not in the constructor, which runs inside that of `TAlignEdit`,
        // when the cast could not yet find a `TEditMascara`.
        const bool valor = m_edit->alignment().testFlag(Qt::AlignRight) || dynamic_cast<TEditMascara*>(m_edit);
        // The focus comes before the press that causes it, so this press finds `m_primeiro` set;
        // the exchange clears it, and later clicks place the cursor normally. After Tab, the first
        // click still counts.
        if (evento->type() == QEvent::MouseButtonPress)
            m_escolhe = std::exchange(m_primeiro, false) && valor && !m_edit->isModified();
        // Until the button goes up, the entry moves its cursor with the mouse.
        if (evento->type() == QEvent::MouseButtonRelease && std::exchange(m_escolhe, false)
            && !m_edit->hasSelectedText())
            QTimer::singleShot(0, m_edit, &QLineEdit::selectAll);
        return false;
    }

private:
    TAlignEdit* m_edit;
    bool m_primeiro = false;
    bool m_escolhe = false;
};

Currency valorDigitado(QString texto, int decimais)
{
    static const QRegularExpression enfeites("[^0-9.,-]");
    texto.remove(enfeites);
    // Looked for once the ornaments are gone, so that "R$ -5,00" is seen as negative. The sign is
    // put back at the end.
    const bool negativo = texto.startsWith(u'-');
    const QStringList partes = ComVirgula(texto.remove(u'-'), decimais).split(u',');
    // The added zeros keep a digit on each side of the comma: ",5" is read as "0,50" and a blank
    // as zero. Decimals beyond the limit are cut, not rounded.
    const Currency valor = StrToCurr2(u'0' + partes[0] + u',' + partes.value(1).left(decimais) + u'0');
    return negativo ? -valor : valor;
}

bool ehLacuna(QChar daMascara)
{
    // A 9 takes a digit; an a takes a letter or a digit, as `mascarado` does not test it. Other
    // signs are punctuation.
    return daMascara == u'9' || daMascara == u'a';
}

QString semPontuacao(QString texto)
{
    static const QRegularExpression pontuacao("[^0-9A-Za-z]");
    return texto.remove(pontuacao).toUpper();
}

bool ehControle(QChar caractere)
{
    return caractere.category() == QChar::Other_Control || caractere == QChar::LineSeparator
        || caractere == QChar::ParagraphSeparator;
}

bool temLetra(const QString& texto)
{
    return std::ranges::any_of(texto, [](QChar caractere) { return caractere.isLetter(); });
}

/// The year of a month named without one, for a date that lies at most so many months ahead.
int anoDoMes(int mes, int mesesAdiante)
{
    const QDate hoje = Hoje();
    const int adiante = mes - hoje.month();
    // In November, with 6 months ahead allowed, February is at -9 and falls in next year. In
    // February, with 0 allowed, November is at 9 and falls in last year.
    return adiante > mesesAdiante ? hoje.year() - 1 : adiante <= mesesAdiante - 12 ? hoje.year() + 1 : hoje.year();
}

/// Nothing when the characters do not fit the mask.
std::optional<QString> mascarado(const QString& caracteres, const QString& mascara)
{
    QString texto;
    for (const QChar caractere : caracteres) {
        // Punctuation is added only when another character follows: "12" stays as it is and "123"
        // becomes "12/3". A trailing bar would come back each time it was erased.
        while (texto.size() < mascara.size() && !ehLacuna(mascara[texto.size()]))
            texto += mascara[texto.size()];
        if (texto.size() == mascara.size() || (mascara[texto.size()] == u'9' && !caractere.isDigit()))
            return std::nullopt;
        texto += caractere;
    }
    return texto;
}

} // namespace

TAlignEdit::TAlignEdit(const Opcoes& opcoes)
    : m_maiusculas(opcoes.maiusculas)
    , m_codigo(opcoes.codigo && opcoes.numerico)
{
    if (opcoes.maximo > 0)
        setMaxLength(opcoes.maximo);
    if (opcoes.senha)
        setEchoMode(Password);
    SetNumeric(opcoes.numerico);
    // The entry is its parent and deletes it.
    new PrimeiroClique(this);
    // Having its text rewritten, with capitals or punctuation, makes the entry forget that the operator changed it.
    connect(this, &QLineEdit::textEdited, this, [this] { setModified(true); });
    // A long name that is only shown is read from its beginning.
    connect(this, &QLineEdit::textChanged, this, [this] {
        if (!hasFocus() && !isModified() && alignment().testFlag(Qt::AlignLeft))
            setCursorPosition(0);
    });
}

void TAlignEdit::SetNumeric(bool numerico)
{
    setAlignment(numerico ? Qt::AlignRight : Qt::AlignLeft);
    Filtro::instala(this, [this, numerico, encerrado = QString()](QString& texto, int&) mutable {
        // What is copied from a PDF may have a line break, which no screen shows but papers and files have.
        std::ranges::replace_if(texto, ehControle, u' ');
        if (m_maiusculas)
            texto = texto.toUpper();
        if (!numerico || texto.isEmpty())
            return true;
        // No code has a blank, but a name may begin with a number: "3 irmãos".
        if (m_aceitaNome && (temLetra(texto) || texto.contains(u' ')))
            return true;
        // A comma ends the number: the cents typed after it are no part of it.
        if (texto.endsWith(u',')) {
            encerrado = texto.chopped(1);
            return false;
        }
        // After "12," the comma is refused but "12" is remembered, so typing 3 gives "123", which
        // is "12" and one more character, and is refused too. Another change, such as erasing the
        // 2, reopens the number.
        if (!encerrado.isEmpty() && texto.chopped(1) == encerrado)
            return false;
        encerrado.clear();
        // Once names are accepted, the widget's own limit is that of a name, so the digits need
        // theirs tested here.
        return SoTemDigitos(texto) && (!m_aceitaNome || texto.size() <= m_digitos);
    });
}

void TAlignEdit::SetMaximo(int maximo)
{
    if (m_aceitaNome)
        m_digitos = maximo;
    else
        setMaxLength(maximo);
}

void TAlignEdit::AceitaNome()
{
    constexpr int caracteresDeUmNome = 60;
    // A second call would save the length of a name as the limit of digits.
    if (!m_codigo || m_aceitaNome)
        return;
    // Saved before it is overwritten: a `TEditCodigo` still takes 9 digits at most, but a name of
    // up to 60 characters.
    m_digitos = maxLength();
    setMaxLength(caracteresDeUmNome);
    m_aceitaNome = true;
}

QString TAlignEdit::nome() const
{
    return m_aceitaNome && !SoTemDigitos(texto()) ? texto() : QString();
}

void TAlignEdit::SetLargura(int caracteres)
{
    m_largura = caracteres;
    setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
    updateGeometry();
}

int TAlignEdit::inteiro() const
{
    return StrToInt2(text());
}

void TAlignEdit::SetInteiro(int numero)
{
    setText(numero == 0 ? QString() : QString::number(numero));
}

QSize TAlignEdit::sizeHint() const
{
    const QSize natural = QLineEdit::sizeHint();
    return m_largura > 0 ? QSize(LarguraDe(this, m_largura), natural.height()) : natural;
}

void TAlignEdit::focusInEvent(QFocusEvent* evento)
{
    QLineEdit::focusInEvent(evento);
    // Coming back from another window must not put half-typed text at risk.
    if (!isModified())
        selectAll();
}

TEditCodigo::TEditCodigo()
    : TAlignEdit({.maximo = 9, .numerico = true, .codigo = true})
{
    SetLargura(8);
}

TEditNum::TEditNum(const Opcoes& opcoes)
    : m_opcoes(opcoes)
{
    setAlignment(Qt::AlignRight);
    SetLargura(opcoes.percentual ? 8 : 12);
    // The text shown by `SetValor` passes untested, since it may hold what cannot be typed, such
    // as a negative amount where `negativo` is off.
    Filtro::instala(this, [this](QString& texto, int&) { return texto == m_exibido || aceita(texto); });
    SetValor(0);
}

Currency TEditNum::Valor() const
{
    // Until the operator types, the stored value answers, with any decimals that the text leaves
    // out.
    return text() == m_exibido && !isModified() ? m_valor : valorDigitado(text(), m_opcoes.decimais);
}

void TEditNum::SetValor(Currency valor)
{
    const QString numero = TextoExibido(valor, m_opcoes.decimais);
    // Both fields are set before the text, as the filter and `Valor` compare the text with
    // `m_exibido`.
    m_valor = valor;
    m_exibido = m_opcoes.percentual ? numero + " %" : m_opcoes.moeda ? "R$ " + numero : numero;
    setText(m_exibido);
    // New text drops the selection; it is restored so that the next digit replaces the figure and
    // does not join it.
    if (window()->focusWidget() == this)
        selectAll();
}

void TEditNum::SetDecimais(int decimais)
{
    // Read before the change, because a typed figure is interpreted with the decimals in force.
    const Currency valor = Valor();
    m_opcoes.decimais = decimais;
    SetValor(valor);
}

void TEditNum::SetPercentual(bool percentual)
{
    m_opcoes.percentual = percentual;
    // The figure is not carried over: an amount would turn into a rate.
    SetValor(0);
}

void TEditNum::keyPressEvent(QKeyEvent* tecla)
{
    // The points that the entry itself shows would change their meaning as digits come and go around them.
    const bool apaga = tecla->key() == Qt::Key_Backspace || tecla->key() == Qt::Key_Delete;
    const bool digita = !tecla->text().isEmpty() && QString("0123456789-,.").contains(tecla->text());
    if ((apaga || digita) && !isReadOnly() && text() == m_exibido && text().contains(u'.')
        && selectedText() != text()) {
        // Turns a position in the shown text into one without points: in "1.234,56", position 5
        // has one point before it and becomes 4 in "1234,56", still after the 4.
        const auto semPontos = [numero = text()](qsizetype ate) { return ate - numero.left(ate).count(u'.'); };
        const qsizetype inicio = semPontos(hasSelectedText() ? selectionStart() : cursorPosition());
        const qsizetype fim = semPontos(hasSelectedText() ? selectionEnd() : cursorPosition());
        setText(text().remove(u'.'));
        // With nothing selected the length is 0, and this just places the cursor.
        setSelection(inicio, fim - inicio);
    }
    TAlignEdit::keyPressEvent(tecla);
}

bool TEditNum::aceita(const QString& texto) const
{
    static const QRegularExpression forma(R"(^(?:R?\$? ?)(-?)([0-9.]{0,18})(?:,([0-9]*))? ?%?$)");
    const auto partes = forma.match(texto);
    const QString numero = partes.captured(2);
    const bool comPonto = numero.contains(u'.') && !texto.contains(u',');
    const QString aposOPonto = comPonto ? numero.section(u'.', -1) : QString();
    // Characters before the last point: 5 - 3 - 1 = 1 for "1.234". Without a point the number is
    // not used, as `encerrado` is then false.
    const qsizetype inteiros = numero.size() - aposOPonto.size() - 1;
    // After zeros alone, a point is as good as a comma.
    const bool encerrado = comPonto && numero.left(inteiros).count(u'0') == inteiros;
    // "0.50" has only zeros before its point, so 50 counts as cents, and "0.505" is refused with
    // two decimals. In "1.234" the digits may be thousands, and there are no cents.
    const QString centavos = encerrado ? aposOPonto : partes.captured(3);
    // Three digits after a point may yet turn out to be thousands. Of a whole number, the comma is the end.
    const qsizetype aposPonto = encerrado ? 0 : aposOPonto.size();
    // With two decimals "1.2345" fails, having four digits after its point. With none, "12,00"
    // passes and "12,50" does not. The maximum holds for either sign.
    return partes.hasMatch() && (m_opcoes.negativo || partes.capturedLength(1) == 0)
        && aposPonto <= std::max(3, m_opcoes.decimais)
        && (m_opcoes.decimais > 0 ? centavos.size() <= m_opcoes.decimais : centavos.count(u'0') == centavos.size())
        && valorDigitado(texto, m_opcoes.decimais).abs() <= m_opcoes.maximo;
}

TEditMascara::TEditMascara(const QString& mascara)
    : TEditMascara(QStringList{mascara})
{
}

TEditMascara::TEditMascara(const QStringList& mascaras)
    : m_mascaras(mascaras)
{
    // The last mask must be the longest: it sets the width here and tells `keyPressEvent` where
    // separators belong.
    SetLargura(static_cast<int>(mascaras.last().size()));
    if (mascaras.size() == 1)
        setPlaceholderText(QString(mascaras.first()).replace(u'9', u'_').replace(u'a', u'_'));
    Filtro::instala(this, [this](QString& texto, int& cursor) {
        const QString caracteres = semPontuacao(texto);
        // The first mask that fits wins, so the shorter comes first: 11 digits take the CPF form,
        // and a twelfth turns them into the beginning of a CNPJ.
        for (const QString& mascara : std::as_const(m_mascaras)) {
            if (const auto pontuado = mascarado(caracteres, mascara)) {
                // Masks what lies left of the cursor, so the cursor stays after the same
                // character: 3 in "123" becomes 4 in "12/3". It needs the text as typed, so it
                // comes before the rewriting. The start of characters that fit also fits, so there
                // is a result to read.
                cursor = static_cast<int>(mascarado(semPontuacao(texto.left(cursor)), mascara)->size());
                texto = *pontuado;
                return true;
            }
        }
        return false;
    });
}

QString TEditMascara::digitos() const
{
    return soNumero(text());
}

void TEditMascara::keyPressEvent(QKeyEvent* tecla)
{
    // A separator after a lone digit closes its pair: "5/3/" is "05/03/".
    const bool separador = tecla->text() == "/" || tecla->text() == ":";
    const QString mascara = m_mascaras.last();
    const QString ultimoGrupo = text().section(tecla->text(), -1);
    // The mask must have this separator right after the completed pair. In "05/03/2" the year
    // follows, and the key is handled as usual.
    if (separador && !isReadOnly() && !hasSelectedText() && ultimoGrupo.size() == 1
        && mascara.mid(text().size() + 1, 1) == tecla->text()) {
        // Only the zero is added: "5" becomes "05", and the mask brings the bar with the next
        // digit.
        end(false);
        backspace();
        insert(u'0' + ultimoGrupo);
    } else {
        TAlignEdit::keyPressEvent(tecla);
    }
}

TEditDate::TEditDate(Periodo periodo)
    : TEditMascara(QString("99/99/9999"))
    , m_periodo(periodo)
{
}

QDate TEditDate::Data() const
{
    // An empty text still gives one part, so `partes[0]` exists; its day 0 makes the date invalid.
    const QStringList partes = text().split(u'/');
    const int mes = partes.size() > 1 ? partes[1].toInt() : Hoje().month();
    const int mesesAdiante = m_periodo == Passado ? 0 : m_periodo == Vencimento ? 9 : 6;
    int ano = partes.size() > 2 ? partes[2].toInt() : anoDoMes(mes, mesesAdiante);
    // Two digits reach at most 20 years ahead: if this year were 2030, 50 would be 2050 and 51
    // would be 1951.
    if (partes.value(2).size() == 2)
        ano += 2000 + ano > Hoje().year() + 20 ? 1900 : 2000;
    // A year of one or three digits, as in "05/03/202", lands below 1800 and gives no date.
    return ano < 1800 ? QDate() : QDate(ano, mes, partes[0].toInt());
}

void TEditDate::SetData(QDate data)
{
    setText(FormataData(data));
}

void TEditDate::valida()
{
    if (!text().isEmpty() && !Data().isValid())
        AbortaComMsg("A data informada é inválida.");
    // Writes back the month and year that were filled in, so the operator sees which date "05/03"
    // was taken for.
    SetData(Data());
}

TEditHora::TEditHora(Precisao precisao)
    : TEditMascara(QString(precisao == Minutos ? "99:99" : "99:99:99"))
    , m_formato(precisao == Minutos ? "HH:mm" : "HH:mm:ss")
{
}

QTime TEditHora::Hora() const
{
    const QStringList partes = text().split(u':');
    // Zeros go on the right: "12:3" is 12:30, and a missing part is 00. The hour is read as typed,
    // so "1" is one o'clock.
    const auto parte = [&](int indice) { return partes.value(indice).leftJustified(2, u'0').toInt(); };
    return text().isEmpty() ? QTime() : QTime(partes[0].toInt(), parte(1), parte(2));
}

void TEditHora::SetHora(QTime hora)
{
    setText(hora.toString(m_formato));
}

void TEditHora::valida()
{
    if (!text().isEmpty() && !Hora().isValid())
        AbortaComMsg("A hora informada é inválida.");
    SetHora(Hora());
}

TEditCPFCGC::TEditCPFCGC()
    : TEditCPFCGC({mascaraCpf, mascaraCnpj}, "CPF/CNPJ inválido.")
{
}

TEditCPFCGC::TEditCPFCGC(const QStringList& mascaras, QString recusa)
    : TEditMascara(mascaras)
    , m_recusa(std::move(recusa))
    , m_menorTamanho(mascaras.first().size())
{
}

void TEditCPFCGC::valida()
{
    // The length matters even when the digits are right: in the CNPJ entry, the 11 digits of a CPF
    // fill 14 of the 18 places and are refused.
    if (!text().isEmpty() && (text().size() < m_menorTamanho || !ValidaCPFCNPJ(digitos())))
        AbortaComMsg(m_recusa);
}

TEditCPF::TEditCPF()
    : TEditCPFCGC({mascaraCpf}, "CPF inválido.")
{
}

TEditCGC::TEditCGC()
    : TEditCPFCGC({mascaraCnpj}, "CNPJ inválido.")
{
}

TEditNota::TEditNota()
    : TEditMascara(QString("aa-999999"))
{
    SetLargura(10);
}

void TEditNota::valida()
{
    // Of "AB-12" only "12" is widened to six places with zeros. With no more than the first two
    // characters there is no number, and the text stays.
    if (text().size() > 3)
        setText(text().left(3) + lStr(6, text().mid(3), u'0'));
}
