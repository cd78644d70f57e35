#pragma once

#include "platform/Banco.h"

struct tMdlCidade {
    int codigo = 0;
    QString nome;
    QString uf;
    int ibge = 0;
};

/// One of the company's stores.
struct tMdlFilial {
    int codigo = 0;
    QString nome; ///< The company name.
    QString fantasia;
    QString cnpj; ///< As stored, with its punctuation.
    QString inscEst;
    QString inscMunicipal;
    QString endereco;
    int numero = 0;
    QString complem;
    QString bairro;
    tMdlCidade cidade;
    QString cep;
    QString fone;
    QString email;
    int enquadFisco = 3; ///< 1 Simples Nacional, 2 Simples over the sub-limit, 3 normal.
    QString certNFCe;
    QString certTipo;
    QString tokenNFCe;
    QString idTokenNFCe;
    int bancoBol = 0; ///< The collection account of its boletos.

    /// The least that each species may pay.
    Currency valorMinBO, valorMinCC, valorMinCH, valorMinCT, valorMinCR;

    bool isSimplesNacional() const { return enquadFisco == 1; }
    bool isSimplesExcesso() const { return enquadFisco == 2; }
    bool isRegimeNormal() const { return enquadFisco == 3; }
};

/// What a note states as its issuer's regime: whoever has none is under the normal one.
inline int CrtDaNota(int enquadFisco)
{
    return enquadFisco == 1 || enquadFisco == 2 ? enquadFisco : 3;
}

std::optional<tMdlFilial> CarregaFilial(Banco& banco, int codigo);
std::optional<tMdlCidade> CarregaCidade(Banco& banco, int codigo);

/// The taxpayer as headers and fiscal files print it.
struct tContribuinte {
    int filial = 0;
    QString razaoSocial;
    QString fantasia;
    QString cnpj; ///< "99.999.999/9999-99"
    QString inscEst;
    QString inscMunicipal;
    QString endereco;
    QString numero;
    QString complem;
    QString bairro;
    QString cidade;
    QString uf;
    int ibge = 0;
    QString cep;
    QString fone;
    QString email;
};

/// As receipts and reports name it: by its record, but the machine's own store by the configuration keys it has.
tContribuinte ContribuinteDe(const tMdlFilial& filial);
/// As the tax files name it: by its record, and by a configuration key only where that is empty.
tContribuinte ContribuinteNoFisco(const tMdlFilial& filial);
