#pragma once

#include "platform/relatorio/Impresso.h"

#include <QDialog>

class QBoxLayout;
class QLabel;
class QScrollArea;

/// Shows a document a page at a time, to be read, printed or saved as a PDF.
class FormVisualizaRelatorio : public QDialog {
public:
    explicit FormVisualizaRelatorio(Impresso impresso, QWidget* pai = nullptr);

private:
    class Folha;

    QPushButton* criaBotao(QBoxLayout* barra, const QString& nome, const QString& texto,
                           const QList<QKeySequence>& teclas, std::function<void()> acao);
    QBoxLayout* criaBarra();
    void mostraPagina(int pagina);
    void amplia(int passos);
    void salvaPdf();

    const Impresso m_impresso;
    int m_pagina = 0;
    int m_zoom = 100;
    Folha* m_folha;
    QScrollArea* m_rolagem;
    QLabel* lblPagina;
    QLabel* lblZoom;
};
