/*
 * Turns a row of the off-line `filiais` table into the program's store record, so that a store's
 * data can be had without the server.
 */
#include "offline/FilialOffLine.h"

std::optional<tMdlFilial> CarregaFilialOffLine(BaseOffLine& dmECF, int codigo)
{
    const auto linha = dmECF.filiais.localiza(&FilialDbf::codigo, codigo);
    if (!linha)
        return std::nullopt;
    // The table keeps a single town code, `ibge`, so it fills both `codigo` and `ibge` of the
    // city.
    return tMdlFilial{
        .codigo = codigo,
        .nome = linha->nome,
        .fantasia = linha->fantasia,
        .cnpj = linha->cnpj,
        .inscEst = linha->inscest,
        .inscMunicipal = linha->inscm,
        .endereco = linha->endereco,
        .numero = linha->numero,
        .complem = linha->complem,
        .bairro = linha->bairro,
        .cidade = {.codigo = linha->ibge, .nome = linha->municipio, .uf = linha->uf, .ibge = linha->ibge},
        .cep = linha->cep,
        .fone = linha->fone,
        .enquadFisco = linha->enquadfisco,
        .certNFCe = linha->cert_nfce,
        .certTipo = linha->cert_tipo,
        .tokenNFCe = linha->token_nfce,
        .idTokenNFCe = linha->idtoken,
    };
}
