#pragma once

#include "platform/Currency.h"

#include <QDate>
#include <QLineEdit>

struct OpcoesTexto {
    int maximo = 0;          ///< In characters; 0 for no limit.
    bool numerico = false;   ///< Digits only, on the right.
    bool maiusculas = false; ///< Letters become capitals as they are typed.
    bool senha = false;
    bool codigo = false; ///< With `numerico`: a record's code, or a name to find it by where the form looks it up.
};

/// A text entry, and the base of the others. Its text is selected on arrival, so that typing replaces it.
class TAlignEdit : public QLineEdit {
public:
    using Opcoes = OpcoesTexto;
    explicit TAlignEdit(const Opcoes& opcoes = {});

    void SetNumeric(bool numerico);
    /// The most characters that may be typed; digits in a code.
    int Maximo() const { return m_aceitaNome ? m_digitos : maxLength(); }
    void SetMaximo(int maximo);
    /// Says that leaving the entry looks its code up. Only a code takes names then.
    void AceitaNome();
    bool aceitaNome() const { return m_aceitaNome; }
    /// The name that stands there, not looked up yet; read as a code, it would count as none.
    QString nome() const;
    /// Keeps the entry as wide as that many characters instead of taking the room there is.
    void SetLargura(int caracteres);

    QString texto() const { return text().trimmed(); }
    int inteiro() const; ///< 0 when blank.
    /// Zero, which means "none" in a code, shows as blank.
    void SetInteiro(int numero);

    /// Completes what was typed, or refuses it with a warning and a silent abort. Forms call it as the focus leaves.
    virtual void valida() {}

    QSize sizeHint() const override;

protected:
    void focusInEvent(QFocusEvent* evento) override;

private:
    int m_largura = 0;
    int m_digitos = 0;
    bool m_maiusculas;
    bool m_codigo;
    bool m_aceitaNome = false;
};

/// A record's code: up to nine digits.
class TEditCodigo : public TAlignEdit {
public:
    TEditCodigo();
};

struct OpcoesNum {
    int decimais = 2;
    bool percentual = false;
    bool negativo = false; ///< Whether a minus sign may be typed.
    bool moeda = false;    ///< Shows "R$".
    Currency maximo = 999'999'999.9999_rs;
};

/// An amount, a quantity or a percentage. A comma starts the decimals, and ends a whole number. A point does the same,
/// unless it can only separate thousands, as in "1.500,00" or "1.500".
class TEditNum : public TAlignEdit {
public:
    using Opcoes = OpcoesNum;
    explicit TEditNum(const Opcoes& opcoes = {});

    /// A value that was set keeps all its decimals, shown or not, until the operator types over it.
    Currency Valor() const;
    void SetValor(Currency valor);

    int Decimais() const { return m_opcoes.decimais; }
    void SetDecimais(int decimais);
    bool Percentual() const { return m_opcoes.percentual; }
    /// Also puts the value back to zero.
    void SetPercentual(bool percentual);

    void valida() override { SetValor(Valor()); }

protected:
    void keyPressEvent(QKeyEvent* tecla) override;

private:
    bool aceita(const QString& texto) const;

    Opcoes m_opcoes;
    Currency m_valor;
    QString m_exibido;
};

/// An entry that puts in the punctuation of a mask as one types: "9" stands for a digit, "a" for a letter or digit.
/// While nothing is typed its text is empty.
class TEditMascara : public TAlignEdit {
public:
    explicit TEditMascara(const QString& mascara);

    QString digitos() const;

protected:
    /// Several masks, from the shortest: the first that holds what was typed is used.
    explicit TEditMascara(const QStringList& mascaras);
    void keyPressEvent(QKeyEvent* tecla) override;

private:
    QStringList m_mascaras;
};

/// A date. The current month completes one that lacks it: "5", "0512", "051226".
class TEditDate : public TEditMascara {
public:
    /// Which year is meant by a date typed without one. In January, December is the last one.
    enum Periodo {
        Passado,   ///< This month or one before it: what a list of sales is asked for.
        Proximo,   ///< The nearest.
        Vencimento ///< Up to nine months ahead, or just behind.
    };
    explicit TEditDate(Periodo periodo = Proximo);

    /// Invalid when blank or impossible.
    QDate Data() const;
    void SetData(QDate data);
    void valida() override;

private:
    Periodo m_periodo;
};

/// A time of day, "23:59" or "23:59:59". Zeros complete it on the right: "09:5" is 09:50.
class TEditHora : public TEditMascara {
public:
    enum Precisao { Minutos, Segundos };
    explicit TEditHora(Precisao precisao = Minutos);

    /// Invalid when blank or impossible.
    QTime Hora() const;
    void SetHora(QTime hora);
    void valida() override;

private:
    QString m_formato;
};

/// A CPF or a CNPJ, told apart by length. It may be left blank, but not with wrong check digits.
class TEditCPFCGC : public TEditMascara {
public:
    TEditCPFCGC();
    void valida() override;

protected:
    TEditCPFCGC(const QStringList& mascaras, QString recusa);

private:
    QString m_recusa;
    qsizetype m_menorTamanho;
};

class TEditCPF : public TEditCPFCGC {
public:
    TEditCPF();
};

/// A CNPJ.
class TEditCGC : public TEditCPFCGC {
public:
    TEditCGC();
};

/// A document number, "VE-000123". Zeros complete the number.
class TEditNota : public TEditMascara {
public:
    TEditNota();
    void valida() override;
};
