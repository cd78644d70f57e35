/*
 * Turns a row of the person lookup into the record that the finance code shares, and derives from
 * it what gets printed: the document's label and the address. Seek fetches the row and hands it to
 * PessoaDaLinha, which callers with a wider query can use directly.
 */
#include "finance/Pessoa.h"

#include "core/Operador.h"
#include "platform/Texto.h"

tMdlPessoa PessoaDaLinha(const Linha& linha)
{
    // Text is trimmed here once, so comparisons such as the one with "0" below don't depend on
    // padding. The three segment flags read inverted: "0" allows, and anything else, an empty
    // column included, forbids. The password hash isn't filled from this row.
    const auto texto = [&](const char* coluna) { return linha[coluna].texto().trimmed(); };
    return {
        .codigo = linha["codigo"].inteiro(),
        .nome = texto("nome"),
        .endereco = texto("endereco"),
        .numero = linha["numero"].inteiro(),
        .complem = texto("complem"),
        .bairro = texto("bairro"),
        .cidade = texto("cidade"),
        .ibge = linha["ibge"].inteiro(),
        .uf = texto("uf"),
        .cep = texto("cep"),
        .fone1 = texto("fone1"),
        .fone2 = texto("fone2"),
        .fax = texto("fax"),
        .email = texto("email").toLower(),
        .cpfCgc = texto("cpfcgc"),
        .inscEstRg = texto("inscestrg"),
        .nascimento = linha["nascimento"].data(),
        .sexo = texto("sexo"),
        .conjuge = texto("conjuge"),
        .pai = texto("pai"),
        .mae = texto("mae"),
        .emprego = texto("emprego"),
        .fonEmp = texto("fonemp"),
        .posicao = texto("posicao"),
        .limite = linha["limite"].valor(),
        .renda = linha["renda"].valor(),
        .cadastro = linha["cadastro"].dataHora(),
        .spc = linha["spc"].data(),
        .segto = linha["segto"].inteiro(),
        .segtoNome = texto("segtonome"),
        .permiteCC = texto("cc") == "0",
        .permiteCH = texto("ch") == "0",
        .permiteTK = texto("tk") == "0",
        .descVnd = linha["descvnd"].valor(),
        .vMinDesc = linha["vmindesc"].valor(),
        .carenciaDt = linha["carenciadt"].inteiro(),
        .fantasia = texto("fantasia"),
        .tpCad = texto("tpcad"),
        .site = texto("site").toLower(),
        .contato = texto("contato"),
        .codFil = linha["codfil"].inteiro(),
    };
}

void tPessoa::Seek(Banco& banco, int codigoPessoa)
{
    // Cleared before the query, so that a failed lookup doesn't leave the previous person in the
    // record.
    Limpa();
    const auto linha = banco.linha("SELECT * FROM usp_SeekPessoa($1)", {codigoPessoa});
    if (!linha)
        AbortaComMsg(QString("Registro de Pessoa Código %1 não encontrado.").arg(codigoPessoa));
    // The row yields the base struct, so just that part of the object is assigned.
    static_cast<tMdlPessoa&>(*this) = PessoaDaLinha(*linha);
}

bool EhCnpj(const QString& cpfCgc)
{
    // "12.345.678/0001-95" has 14 digits and counts. Any other length, even an empty number, makes
    // RotuloCpfCnpj answer "CPF".
    return soNumero(cpfCgc).size() == 14;
}

QString RotuloCpfCnpj(const QString& cpfCgc)
{
    return EhCnpj(cpfCgc) ? "CNPJ" : "CPF";
}

EnderecoImpresso EnderecoDe(const tMdlPessoa& pessoa)
{
    return {pessoa.endereco, QString::number(pessoa.numero), pessoa.complem, pessoa.bairro, pessoa.cidade, pessoa.uf,
            pessoa.cep};
}
