#pragma once

#include "core/forms/Leitura.h"

#include <chrono>

class QDialog;

/// The window that keys go to: the open list or menu, else the topmost dialog, else the active window.
QWidget* JanelaDaVez();

/// Keeps what is typed or scanned while the program is busy, and hands it, in order, to the control that has the focus
/// when the program is free again. Clicks made meanwhile are dropped: what they aimed at may be gone. A code scanned
/// where an amount or a choice is asked changes nothing there.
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

    /// Passes keys that a closing dialog received on to the window that comes next, ahead of any others.
    void devolve(Teclas teclas);

    /// Runs a message box. Keys typed before it appeared wait for its end: a scanner's Enter must not answer it.
    void semTeclasAntigas(const std::function<void()>& caixa);
    /// Takes a key that an open message box has no use for. A scanner's code, with its Enter, waits for the box's end
    /// as older keys do; an Enter after anything that a hand could type is left to answer.
    bool retemLeitura(const QKeyEvent& tecla);

    /// For a dialog about to run: until the desktop gives it the keyboard, a code being scanned still goes to the
    /// window behind it, and is brought over.
    void abre(QDialog& dialogo);
    /// From `fecha` to `fechou`, a dialog is gone but whoever ran it has yet to go on: no key may come in between.
    void fecha(const QDialog& dialogo);
    void fechou(const QDialog& dialogo);
    /// Whether the digit just pressed is one of a code being scanned. Only for what cannot be taken back once begun:
    /// the answer takes as long as a scanner takes to send its next key.
    bool lendo();
    /// Whether the last key ended a code whose first digit had opened a window, which has been closed.
    bool fechouJanelaAberta() const { return m_fechouJanela; }

protected:
    bool eventFilter(QObject* alvo, QEvent* evento) override;

private:
    friend class EntradaDeItem;

    bool ocupado() const { return esperando() || m_travado; }
    bool fechando() const;
    bool atrasDaQueAbre(const QObject* janela) const;
    void guardaDeTras(const QKeyEvent& tecla);
    void retoma();
    void entregaProxima();
    size_t leituraGuardada() const;
    bool recusaLeitura(const QKeyEvent& tecla);
    void encaminha(Teclas leitura, bool noCaixa);

    Teclas m_guardadas;
    Teclas m_leitura;       ///< Typed at the open message box, and not yet known to be a scan.
    Teclas m_proximosItens; ///< Scanned at a choice of the item being entered.
    Leitura m_emCurso;
    QPointer<QDialog> m_abrindo;
    struct Aberto {
        const QDialog* dialogo;
        int nivel; ///< Of its event loop. A system dialog that it opens while closing is deeper, and gets its keys.
        bool fechando = false;
    };
    std::vector<Aberto> m_abertos; ///< The dialogs that run, the innermost last.
    /// The depth of event loops at which the wait runs. A dialog that a timer opens meanwhile is deeper, and gets its
    /// keys.
    int m_nivelDaEspera = -1;
    int m_caixas = 0;
    int m_itens = 0;
    bool m_travado = false;
    bool m_fechouJanela = false;
};

/// While it lives an item is being entered: a code scanned at a choice that it asks for is the next item, and follows.
class EntradaDeItem {
public:
    EntradaDeItem();
    ~EntradaDeItem();
    EntradaDeItem(const EntradaDeItem&) = delete;
    EntradaDeItem& operator=(const EntradaDeItem&) = delete;
};
