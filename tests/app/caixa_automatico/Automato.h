#pragma once

#include <QApplication>
#include <QWidget>

/// Someone who lives inside the real program, and acts whenever it waits for a key.
class Automato : public QObject {
protected:
    Automato();

    /// It is her turn, in the window of that name.
    virtual void atende(const QString& janela) = 0;

    bool eventFilter(QObject* alvo, QEvent* evento) override;

    static QWidget* janelaDaFrente();
    static QString textoDe(const QString& nome);
    static void tecla(QKeyCombination codigo, const QString& texto = {}, quint32 marca = 0);
    static void digita(const QString& texto);
    static void relata(const QString& linha);
    [[noreturn]] static void desliga(const char* motivo);

private:
    void timerEvent(QTimerEvent*) override;

    quint32 m_toques = 0;
    quint32 m_toquesRespondidos = 0;
};
