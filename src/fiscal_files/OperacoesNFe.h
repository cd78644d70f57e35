#pragma once

#include "platform/Banco.h"

/// The CFOPs that an operation takes under one tax code.
struct tNfe_OpTributos {
    QString cst;
    QString csosn;
    int cfop1;
    int cfop2;
};

/// Something an invoice can stand for, such as a sale or a return.
struct tNfe_Operacoes {
    int codigo;
    QString descricao;
    int cfop1;
    int cfop2;
    QList<tNfe_OpTributos> tributos;
};

using NfeOperacoes = QList<tNfe_Operacoes>;

/// In code order; none unless the switch `NfeCadOp` is on.
NfeOperacoes CarregaOperacoesNFe(Banco& banco);
