/*
 * Supplies the buyer of a note, either read from the client register or turned into a walk-in
 * consumer. The second function keeps name, phone and complement of the person it gets and
 * replaces the rest.
 */
#include "nfce/Destinatario.h"

#include "nfce/document/Codigos.h"
#include "platform/Texto.h"

DestinatarioDaNota DestinatarioCadastrado(Banco& banco, int codigo)
{
    // The left join still finds a person whose municipio matches no city.
    const auto linha =
        banco.linha("SELECT p.nome, p.cpfcgc, p.fone1, p.endereco, p.numero, p.complem, p.bairro, p.cep, "
                    "c.nome AS cidade, c.uf, c.ibge "
                    "FROM cliente p LEFT JOIN cidades c ON c.codigo = p.municipio WHERE p.codigo = $1",
                    {codigo});
    if (!linha)
        return {};
    const Linha& pessoa = *linha;
    return {.nome = pessoa["nome"].texto(),
            .cpfCnpj = pessoa["cpfcgc"].texto(),
            .fone = pessoa["fone1"].texto(),
            .endereco = pessoa["endereco"].texto(),
            .numero = pessoa["numero"].inteiro(),
            .complemento = pessoa["complem"].texto(),
            .bairro = pessoa["bairro"].texto(),
            .cep = pessoa["cep"].texto(),
            .cidade = {.nome = pessoa["cidade"].texto(), .uf = pessoa["uf"].texto(), .ibge = pessoa["ibge"].inteiro()}};
}

DestinatarioDaNota ComoConsumidorFinal(DestinatarioDaNota pessoa, const QString& digitado, const tMdlFilial& loja)
{
    pessoa.cpfCnpj = digitado;
    pessoa.endereco = enderecoNaoInformado;
    pessoa.numero = 1;
    pessoa.bairro = "Nao informado";
    pessoa.cep = loja.cep;
    // When loja is the note's issuer, its own city lets this address pass the same-state test in
    // CarregaDestinatario.
    pessoa.cidade = loja.cidade;
    return pessoa;
}
