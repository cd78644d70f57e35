#pragma once

#include "core/forms/FormPadrao.h"
#include "core/forms/GradeConsulta.h"
#include "sales_list/DetalheDaVenda.h"

#include <QMenu>

/// One stored sale, to be read and reprinted. Its only change is the replacement of an item.
class TFormVndVenda : public TFormPadrao {
public:
    explicit TFormVndVenda(int venda);

private:
    QWidget* visor(const QString& nome, const QString& texto, Qt::Alignment alinhamento = Qt::AlignLeft);
    void montaCabecalho();
    QBoxLayout* painelDoDocumento();
    void montaItens();
    void ofereceColuna(const QString& campo, int coluna, bool visivel);
    void montaAbas();
    void adicionaAba(const QString& nome, const QString& titulo, const Resultado& linhas, const QString& tabela);
    void montaTotais();
    void montaBotoes();

    const DetalheDaVenda m_venda;
    tGrade<ItemVendido>* gridItens = cria<tGrade<ItemVendido>>("gridItens");
    QTabWidget* abas = cria<QTabWidget>("abas");
    QMenu* popCampos = new QMenu(this);
};

/// Opens an order in the order entry, and any other sale in its detail.
void AbreVendaOuPedido(int venda);
