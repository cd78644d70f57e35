#pragma once

#include "nfce/document/danfce/TDfeDataSet.h"

/// The tables behind a DANFCE: `Dados` has one row a note, and all the others are its details.
struct TabelasDanfce {
    TabelasDanfce();
    TabelasDanfce(const TabelasDanfce&) = delete;

    TDfeDataSet Dados;
    TDfeDataSet vol;
    TDfeDataSet DadosNFeReferenciada;
    TDfeDataSet DadosNF1AReferenciada;
    TDfeDataSet DadosNFProdutorRuralReferenciada;
    TDfeDataSet DadosCupomFiscalReferenciado;
    TDfeDataSet DadosCTeReferenciado;
    TDfeDataSet DadosItens;
    TDfeDataSet DadosPagamentos;
    TDfeDataSet DadosCobranca;
    TDfeDataSet InfAdicObsFisco;
};
