#pragma once

#include "core/EnderecoImpresso.h"

/// `cliente.tpcad`: what a person is to the shop.
namespace TipoCadastro {
inline const QString cliente = "C", fornecedor = "F", fabricante = "B", representante = "P", transportadora = "T";
inline const QString outros = "O";
} // namespace TipoCadastro

/// A customer, supplier, maker or card administrator, wherever it was read from.
struct tMdlPessoa {
    int codigo = 0;
    QString nome;
    QString endereco;
    int numero = 0;
    QString complem;
    QString bairro;
    QString cidade;
    int ibge = 0;
    QString uf;
    QString cep;
    QString fone1;
    QString fone2;
    QString fax;
    QString email;
    QString cpfCgc;
    QString inscEstRg; ///< A company's state registration, or a person's identity card.
    QDate nascimento;
    QString sexo;
    QString conjuge;
    QString pai;
    QString mae;
    QString emprego;
    QString fonEmp;
    QString posicao; ///< L may buy on credit, B is blocked.
    Currency limite;
    Currency renda;
    QDateTime cadastro;
    QString senha; ///< The purchase password's hash; only the till reads it.
    QDate spc;

    int segto = 0;
    QString segtoNome;
    /// What the segment allows: on account, cheque, ticket. All false without a segment.
    bool permiteCC = false;
    bool permiteCH = false;
    bool permiteTK = false;
    Currency descVnd;   ///< The segment's discount, as a percentage.
    Currency vMinDesc;  ///< The smallest sale that earns it.
    int carenciaDt = 0; ///< The segment's days of grace.

    QString fantasia;
    QString tpCad;
    QString site;
    QString contato;
    int codFil = 0;

    void Limpa() { *this = {}; }
};

/// The person in a row of `usp_SeekPessoa`, to which a caller may have added columns of its own.
tMdlPessoa PessoaDaLinha(const Linha& linha);

/// A person of the central database.
struct tPessoa : tMdlPessoa {
    tPessoa() = default;
    tPessoa(Banco& banco, int codigo) { Seek(banco, codigo); }

    /// An unknown code leaves the record cleared, warns and ends the operation.
    void Seek(Banco& banco, int codigoPessoa);
};

/// Whether the number has a CNPJ's 14 digits, however it is punctuated.
bool EhCnpj(const QString& cpfCgc);

/// "CNPJ" or "CPF", to print before the number.
QString RotuloCpfCnpj(const QString& cpfCgc);

EnderecoImpresso EnderecoDe(const tMdlPessoa& pessoa);
