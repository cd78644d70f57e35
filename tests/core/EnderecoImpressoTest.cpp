/*
 * Checks that an address template drops each missing field together with its label and separator,
 * wherever in the template the gap falls.
 */
#include "core/EnderecoImpresso.h"
#include "support/Teste.h"

TEST(EnderecoImpresso, LeavesOutWhatIsMissingWithItsSeparator)
{
    const EnderecoImpresso inteiro{"RUA DO BOSQUE", "45", "FUNDOS", "CENTRO", "JOINVILLE", "SC", "89.201-000"};
    EnderecoImpresso semNumero = inteiro, soCidade{.cidade = "JOINVILLE", .uf = "SC"};
    // A number of 0 and a blank complement both count as missing, so the label Nº goes too and no
    // double separator is left between street and district.
    semNumero.numero = "0";
    semNumero.complem = " ";
    const QString pedido = "{rua} Nº {numero} {complem} - {bairro} - {cidade} - {uf} - CEP: {cep}";
    const std::tuple<EnderecoImpresso, QString, QString> casos[] = {
        {inteiro, pedido, "RUA DO BOSQUE Nº 45 FUNDOS - CENTRO - JOINVILLE - SC - CEP: 89.201-000"},
        {semNumero, pedido, "RUA DO BOSQUE - CENTRO - JOINVILLE - SC - CEP: 89.201-000"},
        {soCidade, pedido, "JOINVILLE - SC"},
        {soCidade, "CEP: {cep} - {cidade}/{uf}", "JOINVILLE/SC"},
        {{.cep = "89.201-000"}, pedido, "CEP: 89.201-000"},
        {{}, pedido, ""},
    };
    for (const auto& [endereco, modelo, esperado] : casos)
        EXPECT_EQ(endereco.texto(modelo), esperado);
}
