#pragma once

#include "core/forms/FormPadrao.h"
#include "platform/relatorio/Impresso.h"

#include <QScrollArea>

/// Shows a document a page at a time, to be read, printed or saved.
class TFormVisualizaRelatorio : public TFormPadrao {
public:
    explicit TFormVisualizaRelatorio(Impresso impresso);

private:
    class Folha;

    void rolaCom(QScrollBar* barra, Qt::Key recua, Qt::Key avanca);
    void mostraPagina(int pagina);
    void amplia(int passos);
    void salva(const QString& formato, const QString& extensao, const std::function<QByteArray()>& conteudo);

    const Impresso m_impresso;
    int m_pagina = 0;
    int m_zoom = 100;
    Folha* const m_folha;
    QScrollArea* const mesa = cria<QScrollArea>("mesa");
};
