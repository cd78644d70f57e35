#pragma once

#include "till_state/TelaCaixa.h"

/// A keyboard display whose two lines are a text file.
class VisorTecladoSimulado : public VisorTeclado {
public:
    explicit VisorTecladoSimulado(QString arquivo);

    void GoToXY(int linha, int coluna) override;
    /// What runs past the end of the line is lost.
    void DispStr(const QString& texto) override;

private:
    QString m_arquivo;
    QStringList m_linhas = QStringList(2, QString(colunas, u' '));
    int m_linha = 0;
    int m_coluna = 0;
};
