#pragma once

#include "support/OperadorRoteirizado.h"

#include <QDialog>
#include <QRandomGenerator>

/// A clerk who presses the keys of whatever screen is open in random order, types the sensible and the absurd, and
/// answers questions at random. A message that shows the program's insides fails the test.
class EscriturarioErratico : public OperadorRoteirizado {
public:
    explicit EscriturarioErratico(int semente);

    /// Does so many things in the dialog, fewer in those that it leads to, and closes it.
    void trabalha(QDialog& dialogo, int acoes);
    int sorteia(int quantos) { return m_sorte.bounded(quantos); }

    QSet<QString> telasVistas;

private:
    void age(QDialog& dialogo);
    void digita(QWidget* campo);
    void fecha(const QPointer<QDialog>& dialogo);
    void anota(const QString& acao);
    void le(const QString& mensagem);

    void atencao(const QString& texto) override { le(texto); }
    void informa(const QString& texto) override { le(texto); }
    void erro(const QString& texto) override { le(texto); }
    bool pergunta(const QString& texto, bool padrao) override;
    std::optional<OpcaoEscolhida> escolhe(const Escolha& escolha) override;
    int liberacaoSupervisor(const QString& mensagem) override;
    std::optional<QString> motivo(int maximo) override;

    QRandomGenerator m_sorte;
    QStringList m_diario; ///< The last things done, to tell how a failure came about.
    int m_profundidade = 0;
};
