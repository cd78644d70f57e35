/*
 * Keeps the links between a carrier and its vehicles, and between a customer and the additional
 * sellers. A vehicle holds its carrier in its own row, so it has one at a time; a seller link is a
 * row of its own, so a customer may have many. Vehicles are saved as the difference between the
 * list that was read and the list the operator left, worked out by `MudancaDeVinculos::entre`, so
 * links that others changed meanwhile are left as they are.
 */
#include "finance/cliente/Vinculos.h"

MudancaDeVinculos MudancaDeVinculos::entre(const QList<int>& antes, const QList<int>& depois)
{
    // Each list starts as a full copy and then loses what the other side has. With {1, 2, 3}
    // before and {2, 3, 5} after, `incluidos` ends as {5} and `retirados` as {1}; 2 and 3 are in
    // neither.
    MudancaDeVinculos mudanca{.incluidos = depois, .retirados = antes};
    mudanca.incluidos.removeIf([&](int codigo) { return antes.contains(codigo); });
    mudanca.retirados.removeIf([&](int codigo) { return depois.contains(codigo); });
    return mudanca;
}

QList<Veiculo> VeiculosDaTransportadora(Banco& banco, int transportadora)
{
    QList<Veiculo> veiculos;
    for (const Linha& linha : banco.AbreSQL(
             "SELECT * FROM veiculotransporte WHERE codtransportadora = $1 ORDER BY codigo", {transportadora})) {
        veiculos << Veiculo{
            .codigo = linha["codigo"].inteiro(),
            .modelo = linha["modelo"].texto(),
            .placa = linha["placaveiculo"].texto(),
            .rntrc = linha["rntrcveiculo"].texto(),
            .nome = linha["nomenaopropveiculo"].texto(),
            .cpfCnpj = linha["cpfcnpjnaopropveiculo"].texto(),
        };
    }
    return veiculos;
}

void VinculaVeiculos(Banco& banco, int transportadora, const MudancaDeVinculos& mudanca)
{
    // The CASE has no ELSE, so a removed vehicle is left with a NULL carrier. It is removed only
    // if it still belongs to this carrier: one that somebody moved elsewhere meanwhile stays
    // there. An included vehicle is taken whatever carrier it had. A code in both lists counts as
    // included.
    banco.ExecutaSQL(R"(UPDATE veiculotransporte SET codtransportadora = CASE WHEN codigo = ANY($2) THEN $1 END
                        WHERE (codtransportadora = $1::integer AND codigo = ANY($3)) OR codigo = ANY($2))",
                     {transportadora, mudanca.incluidos, mudanca.retirados});
}

Sql VendedoresExceto(int principal)
{
    // This is only a condition, so the query that receives it has to read `at_funario` under that
    // very name.
    return {"at_funario.codigo <> $1", {principal}};
}

QList<VendedorAdicional> VendedoresAdicionais(Banco& banco, int cliente)
{
    QList<VendedorAdicional> vendedores;
    // The LEFT JOIN keeps a link whose seller is no longer in `at_funario`, so that it is still
    // listed and can be removed.
    for (const Linha& linha : banco.AbreSQL(R"(SELECT a.codvendor, f.nome FROM at_funario_vendoradicafv a
                                               LEFT JOIN at_funario f ON f.codigo = a.codvendor
                                               WHERE a.codcliente = $1 ORDER BY a.codvendor)",
                                            {cliente}))
        vendedores << VendedorAdicional{linha["codvendor"].inteiro(), linha["nome"].texto()};
    return vendedores;
}

void IncluiVendedoresAdicionais(Banco& banco, int cliente, const QList<int>& vendedores)
{
    // `unnest` makes one row per seller: customer 7 with {3, 4} gives (7, 3) and (7, 4), and an
    // empty list inserts nothing. A pair that is already there is skipped without failing the
    // others.
    banco.ExecutaSQL("INSERT INTO at_funario_vendoradicafv (codcliente, codvendor) SELECT $1, unnest($2::integer[]) "
                     "ON CONFLICT DO NOTHING",
                     {cliente, vendedores});
}

void ExcluiVendedorAdicional(Banco& banco, int cliente, int vendedor)
{
    // A link that is already gone deletes no row and is not reported.
    banco.ExecutaSQL("DELETE FROM at_funario_vendoradicafv WHERE codcliente = $1 AND codvendor = $2",
                     {cliente, vendedor});
}
