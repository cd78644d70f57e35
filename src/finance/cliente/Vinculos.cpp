#include "finance/cliente/Vinculos.h"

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

void VinculaVeiculos(Banco& banco, int transportadora, const QList<int>& veiculos)
{
    banco.ExecutaSQL(R"(UPDATE veiculotransporte SET codtransportadora = CASE WHEN codigo = ANY($2) THEN $1 END
                        WHERE codtransportadora = $1::integer OR codigo = ANY($2))",
                     {transportadora, veiculos});
}

Sql VendedoresExceto(int principal)
{
    return {"at_funario.codigo <> $1", {principal}};
}

QList<VendedorAdicional> VendedoresAdicionais(Banco& banco, int cliente)
{
    QList<VendedorAdicional> vendedores;
    for (const Linha& linha : banco.AbreSQL(R"(SELECT a.codvendor, f.nome FROM at_funario_vendoradicafv a
                                               LEFT JOIN at_funario f ON f.codigo = a.codvendor
                                               WHERE a.codcliente = $1 ORDER BY a.codvendor)",
                                            {cliente}))
        vendedores << VendedorAdicional{linha["codvendor"].inteiro(), linha["nome"].texto()};
    return vendedores;
}

void GravaVendedoresAdicionais(Banco& banco, int cliente, const QList<int>& vendedores)
{
    Transacao transacao(banco);
    banco.ExecutaSQL("DELETE FROM at_funario_vendoradicafv WHERE codcliente = $1", {cliente});
    for (const int vendedor : vendedores)
        banco.insere("at_funario_vendoradicafv", {{"codcliente", cliente}, {"codvendor", vendedor}});
    transacao.confirma();
}

void ExcluiVendedorAdicional(Banco& banco, int cliente, int vendedor)
{
    banco.ExecutaSQL("DELETE FROM at_funario_vendoradicafv WHERE codcliente = $1 AND codvendor = $2",
                     {cliente, vendedor});
}
