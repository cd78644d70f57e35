#pragma once

#include "core/Impressao.h"
#include "core/Sessao.h"
#include "finance/Pessoa.h"

/// One coupon of a payment book.
struct ParcelaCarne {
    QString docto;
    int parcela = 1;
    QDate emissao;
    QDate vencto;
    Currency valor;
    tMdlPessoa sacado;
    QString vendorNome;
    QString cedente = DadosEmpresa().razaoSocial;
};

/// A coupon and its stub for each instalment, in the layout that `CARNECREDIARIO` chooses; nothing for an empty list.
void ImprimeCarne(const QList<ParcelaCarne>& parcelas, bool visualizar, const DestinoImpressao& destino = {});
