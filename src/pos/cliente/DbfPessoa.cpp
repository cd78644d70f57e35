/*
 * Copies one customer's row from the till's off-line store into the fields of the person record,
 * so that a caller such as the credit check can read limit and position without the server.
 */
#include "pos/cliente/DbfPessoa.h"

tDbfPessoa::tDbfPessoa(BaseOffLine& dmECF, int codigoPessoa)
{
    const auto linha = dmECF.cliente.localiza(&ClienteDbf::codigo, codigoPessoa);
    if (!linha)
        return;
    codigo = linha->codigo;
    nome = linha->nome;
    cpfCgc = linha->cpfcgc;
    inscEstRg = linha->inscestrg;
    posicao = linha->posicao;
    limite = linha->limite;
    endereco = linha->endereco;
    numero = linha->numero;
    complem = linha->complem;
    bairro = linha->bairro;
    cidade = linha->cidade;
    uf = linha->estado;
    cep = linha->cep;
    fone1 = linha->fone1;
    senha = linha->senha;
    segto = linha->segto;
}
