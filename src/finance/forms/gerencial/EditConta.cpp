#include "finance/forms/gerencial/EditConta.h"

#include <QValidator>

namespace {

constexpr int caracteresDeUmNome = 60;

bool ehNome(const QString& texto)
{
    return std::ranges::any_of(texto, [](QChar caractere) { return caractere.isLetter() || caractere == u' '; });
}

/// Lets a name pass, and leaves a number to the mask.
class NomeOuMascara : public QValidator {
public:
    NomeOuMascara(QObject* dono, const QValidator* mascara)
        : QValidator(dono)
        , m_mascara(mascara)
    {
    }

    State validate(QString& texto, int& cursor) const override
    {
        if (!ehNome(texto))
            return m_mascara->validate(texto, cursor);
        // The mask has put points into the number that a name such as "13º salário" begins with.
        static const QRegularExpression numero("^[0-9.]+");
        const QString inicio = numero.match(texto).captured();
        cursor -= static_cast<int>(inicio.left(cursor).count(u'.'));
        texto = QString(inicio).remove(u'.') + texto.mid(inicio.size());
        return Acceptable;
    }

private:
    const QValidator* m_mascara;
};

} // namespace

TEditConta::TEditConta()
    : TEditMascara(mascaraDeConta)
{
    setMaxLength(caracteresDeUmNome);
    setValidator(new NomeOuMascara(this, validator()));
}

void TEditConta::valida()
{
    // A blank alone, as after a pasted number, makes no name.
    if (std::ranges::none_of(text(), [](QChar caractere) { return caractere.isLetter(); }))
        setText(digitos());
}

QString TEditConta::nomeDigitado() const
{
    return ehNome(texto()) ? texto() : QString();
}
