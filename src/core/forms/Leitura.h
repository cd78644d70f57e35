#pragma once

#include <QKeyEvent>
#include <QPointer>
#include <QWidget>

#include <deque>
#include <functional>
#include <memory>

/// Keys in the order they came.
using Teclas = std::deque<std::unique_ptr<QKeyEvent>>;

bool EhDigito(const QKeyEvent& tecla);
bool EhEnter(const QKeyEvent& tecla);

/// Whether the key comes sooner after the other than a hand could type it.
bool VemDoLeitor(const QKeyEvent& anterior, const QKeyEvent& tecla);
/// Whether that Enter ends a scanned code, and not something typed.
bool EncerraLeitura(const std::vector<const QKeyEvent*>& teclas, const QKeyEvent& enter);

/// Whether a scanned code may be meant for the control: it asks for neither an amount nor a choice.
bool AceitaLeitura(const QWidget* controle);
/// Says that of a control which takes codes although it looks like another.
void DefineAceitaLeitura(QWidget* controle);
/// `marca`, of the control's own window, says that something was typed there: a scan that is taken back typed nothing.
void DefineMarcaDeDigitado(QWidget* controle, bool& marca);

/// A code being scanned. Until its Enter comes it is no different from what is typed, and each digit acts at once; so
/// this remembers how the windows were that the digits went to.
class Leitura {
public:
    /// Takes note of a digit before the window gets it. One that a hand may have typed starts anew.
    void acompanha(const QKeyEvent& digito, QWidget& janela);
    bool termina(const QKeyEvent& enter) const { return EncerraLeitura(digitos(), enter); }

    enum class Fim {
        Aceita,       ///< The code is where it belongs; nothing was undone.
        Desfeita,     ///< The window in front is again as it was.
        JanelaFechada ///< So is one behind it, and what the digits had opened is closed.
    };
    Fim desfaz();

    std::vector<const QKeyEvent*> digitos() const;
    Teclas leva() { return std::move(m_digitos); }

private:
    struct Janela {
        QPointer<QWidget> janela;
        QPointer<QWidget> foco;
        std::vector<std::function<void()>> campos; ///< Each puts a control back as it was.
    };

    static Janela comoEsta(QWidget& janela);
    static void restaura(const Janela& antes);

    Teclas m_digitos;
    std::vector<Janela> m_janelas;
};
