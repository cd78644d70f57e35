/*
 * Adds the invoice screens to the shop fixture and supplies what invoice tests start from: a sale,
 * the two parties read from the database, and a second store.
 */
#include "nfe/support/TesteComNotas.h"

#include "nfe/forms/RegistroDeTelas.h"

TesteComNotas::TesteComNotas(int produtos)
    : TesteComLoja(produtos)
{
    RegistraTelasDeNotasFiscais();
}

tNfeNota TesteComNotas::venda(int codigo)
{
    // The code given appears only in the attachments; the single item comes to 2 * 20 = 40.
    return {.natureza = "VENDA",
            .resp = 1,
            .itens = {{.codigo = 2, .cfop = 102, .quant = 2, .unitario = 20}},
            .anexos = {{codigo}}};
}

PartesDaNota TesteComNotas::partes(int pessoa)
{
    return {.filial = fisco_FilialDaNota(banco, pessoa), .pessoa = CarregaPessoaDaNota(banco, pessoa)};
}

void TesteComNotas::abreFilialNaBahia()
{
    banco.ExecutaSQL(R"(
        INSERT INTO filiais (codigo, nome, fantasia, cnpj, inscest, endereco, numero, bairro, cidade, cep, fone, enquadfisco)
        VALUES (2, 'MERCADO BOA COMPRA LTDA', 'BOA COMPRA BARRA', '11.222.333/0002-62', '12345663', 'RUA DO PORTO', 5,
                'BARRA', 2927408, '40.140-650', '7130002000', 1))");
}
