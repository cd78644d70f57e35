#pragma once

#include "platform/Currency.h"

struct ProdutoAssinado {
    int codigo = 0;
    QString nome;
    QString icmsSai;
    Currency venda;
    Currency aliquota; ///< The ICMS rate, a percentage.
};

/// The check code kept in `estoque.assinatura`, by which the fiscal files tell a product changed behind our back.
QString est_GeraAssinatura(const ProdutoAssinado& produto);
