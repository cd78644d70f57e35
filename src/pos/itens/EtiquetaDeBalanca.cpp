/*
 * Splits the digits of a scale's barcode into product and measure, at positions taken from the
 * shop's configuration.
 */
#include "pos/itens/EtiquetaDeBalanca.h"

#include "core/Documentos.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"
#include "stock/CodigoNaEtiqueta.h"

namespace {

int numeroEm(const QString& codigo, const TrechoDaEtiqueta& trecho)
{
    // Positions count from 1 and mid() from 0, so a stretch that starts at 7 is read from index 6.
    return StrToInt2(codigo.mid(trecho.primeira - 1, trecho.digitos()));
}

} // namespace

std::optional<EtiquetaDeBalanca> LeEtiquetaDeBalanca(const ConfigBalanca& balanca, const QString& codigo)
{
    if (balanca.CALCBALANCA != "0" && balanca.CALCBALANCA != "1")
        return std::nullopt;
    const QString prefixo = SoTemDigitos(balanca.DigVerificBalanca) ? balanca.DigVerificBalanca : "2";
    // Working out the last digit again from those before it rejects a misread label.
    if (codigo.size() != digitosDaEtiqueta || !SoTemDigitos(codigo) || !codigo.startsWith(prefixo)
        || CompletaDigitoEan(codigo.chopped(1)) != codigo)
        return std::nullopt;
    return EtiquetaDeBalanca{
        .produto =
            numeroEm(codigo, TrechoConfigurado(balanca.CodProdBalanca1, balanca.CodProdBalanca2, trechoUsualDoCodigo)),
        .medida =
            numeroEm(codigo, TrechoConfigurado(balanca.pesoFormatoBalanca1, balanca.pesoFormatoBalanca2, {7, 12})),
        .emDinheiro = balanca.CALCBALANCA == "0"};
}
