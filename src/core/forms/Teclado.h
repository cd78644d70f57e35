#pragma once

#include <QKeyEvent>
#include <QObject>

#include <chrono>
#include <deque>
#include <functional>
#include <memory>

/// The window that keys go to: the open list or menu, else the topmost dialog, else the active window.
QWidget* JanelaDaVez();

/// Keeps what is typed or scanned while the program is busy, and hands it, in order, to the control that has the focus
/// when the program is free again. Clicks made meanwhile are dropped: what they aimed at may be gone.
class Teclado : public QObject {
public:
    Teclado();
    ~Teclado() override;

    /// The graphical operator's; null under any other.
    static Teclado* atual();

    /// Keeps the screen alive for that long, holding the input. With no time, only takes in what is waiting.
    void espera(std::chrono::milliseconds tempo = {});
    /// Whether some operation is waiting. A timer that fires meanwhile should not start another.
    bool esperando() const;

    void trava(bool travar);

    /// Passes a key that a closing dialog received on to the window that comes next, ahead of any others.
    void devolve(Qt::Key tecla, const QString& texto);

    /// Runs a message box. Keys typed before it appeared wait for its end: a scanner's Enter must not answer it.
    void semTeclasAntigas(const std::function<void()>& caixa);
    /// Takes a key that an open message box has no use for. A scanner's code, with its Enter, waits for the box's end
    /// as older keys do; an Enter after anything that a hand could type is left to answer.
    bool retemLeitura(const QKeyEvent& tecla);

protected:
    bool eventFilter(QObject* alvo, QEvent* evento) override;

private:
    using Teclas = std::deque<std::unique_ptr<QKeyEvent>>;

    bool encerraLeitura(const QKeyEvent& enter) const;
    bool ocupado() const { return esperando() || m_travado; }
    void retoma();
    void entregaProxima();

    Teclas m_guardadas;
    Teclas m_leitura; ///< Typed at the open message box, and not yet known to be a scan.
    /// The depth of event loops at which the wait runs. A dialog that a timer opens meanwhile is deeper, and gets its
    /// keys.
    int m_nivelDaEspera = -1;
    int m_caixas = 0;
    bool m_travado = false;
};
