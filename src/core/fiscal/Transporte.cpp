/*
 * Moves transport data between the columns of an order or invoice and a `Transporte`, and fills
 * the vehicle's blank fields from the carrier's record in `cliente`. Reading and writing both put
 * the prefix before the column names, so a document needs the same one each way.
 */
#include "core/fiscal/Transporte.h"

Transporte TransporteGravado(const Linha& documento, const QString& prefixo)
{
    const auto coluna = [&](const char* nome) { return documento[prefixo + nome]; };
    const auto texto = [&](const char* nome) { return coluna(nome).texto().trimmed(); };
    const QString modo = texto("transport_mode");
    // A blank mode is read as no freight, so `comFrete` is false for it.
    return {.modo = modo.isEmpty() ? Transporte::semFrete : modo,
            .transportador = coluna("transport").inteiro(),
            .placa = texto("transportplaca"),
            .uf = texto("transportuf"),
            .rntc = texto("transportrntc"),
            .volumes = coluna("nfe_vol").valor(),
            .especie = texto("nfe_esp"),
            .marca = texto("nfe_marca"),
            .numeracao = texto("nfe_numeracao"),
            .pesoB = coluna("pesob").valor(),
            .pesoL = coluna("pesol").valor()};
}

Atribuicoes ColunasDoTransporte(const Transporte& transporte, const QString& prefixo)
{
    return {{prefixo + "transport_mode", transporte.modo},  {prefixo + "transport", transporte.transportador},
            {prefixo + "transportplaca", transporte.placa}, {prefixo + "transportuf", transporte.uf},
            {prefixo + "transportrntc", transporte.rntc},   {prefixo + "nfe_esp", transporte.especie},
            {prefixo + "nfe_marca", transporte.marca},      {prefixo + "nfe_numeracao", transporte.numeracao},
            {prefixo + "pesob", transporte.pesoB},          {prefixo + "pesol", transporte.pesoL}};
}

Sql Transportadoras()
{
    return "cliente.tpcad = 'T'";
}

void CompletaVeiculo(Banco& banco, Transporte& transporte)
{
    // Without such a carrier there is no row, and the fields stay as they are.
    const auto cadastro = banco.linha("SELECT trans_placa, trans_uf, trans_rntc FROM cliente WHERE codigo = $1",
                                      {transporte.transportador});
    int coluna = 0;
    // The fields stand in the order of the columns in the SELECT, and the index moves on even past
    // a field already filled, so that each reads its own column.
    for (QString* campo : {&transporte.placa, &transporte.uf, &transporte.rntc}) {
        if (cadastro && campo->trimmed().isEmpty())
            *campo = (*cadastro)[coluna].texto().trimmed();
        ++coluna;
    }
}
