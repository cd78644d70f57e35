#pragma once

#include "platform/Currency.h"

#include <QDateTime>

// The check codes of the central fiscal rows, by which the movement file tells a row changed outside the program.
// Stored rows depend on these texts. To write them, call the routines of Selos.h.

struct ItemAssinado {
    int produto = 0;
    QString un;
    int item = 0;
    Currency subtotal;
    Currency quant;
    Currency unitario;
};

struct DocumentoAssinado {
    int ecfcod = 0;
    int ccf = 0;
    int coo = 0;
    QDateTime fim;
    QString flagOp;
    int venda = 0;
    int cdc = 0;
    int gnf = 0;
};

struct TotalizadorAssinado {
    int codigo = 0; ///< Of its reduction.
    int indice = 0;
    int tipoOp = 0;
    Currency aliquota;
};

struct ReducaoAssinada {
    int ecfcod = 0;
    int crz = 0;
    int coo = 0;
    Currency vendaBruta;
    QDateTime emissao;
    QDate movimento;
    int cro = 0;
};

QString fisco_AssinaturaVendaItem(const ItemAssinado& item);
QString fisco_AssinaturaDocumentoEcf(const DocumentoAssinado& documento);
QString fisco_AssinaturaTotalizador(const TotalizadorAssinado& totalizador);
QString fisco_AssinaturaReducaoZ(const ReducaoAssinada& reducao);
/// What every check code of that reduction begins with.
QString fisco_InicioAssinaturaReducaoZ(int ecfcod, int crz);
QString fisco_AssinaturaEcf(int ncaixa, const QString& numeroDeSerie);
QString fisco_AssinaturaVenda(Currency total, bool cancelada);
