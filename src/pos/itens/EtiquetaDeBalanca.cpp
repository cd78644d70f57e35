#include "pos/itens/EtiquetaDeBalanca.h"

#include "core/Documentos.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"

namespace {

constexpr int digitosDaEtiqueta = 13;

/// The number between two positions, counted from 1.
int trecho(const QString& codigo, int primeira, int ultima)
{
    return StrToInt2(codigo.mid(primeira - 1, ultima - primeira + 1));
}

int posicao(const QString& configurada, int usual)
{
    const int lida = StrToInt2(configurada.trimmed());
    return lida >= 1 && lida < digitosDaEtiqueta ? lida : usual;
}

} // namespace

std::optional<EtiquetaDeBalanca> LeEtiquetaDeBalanca(const ConfigBalanca& balanca, const QString& codigo)
{
    if (balanca.CALCBALANCA != "0" && balanca.CALCBALANCA != "1")
        return std::nullopt;
    const QString prefixo = SoTemDigitos(balanca.DigVerificBalanca) ? balanca.DigVerificBalanca : "2";
    if (codigo.size() != digitosDaEtiqueta || !SoTemDigitos(codigo) || !codigo.startsWith(prefixo)
        || CompletaDigitoEan(codigo.chopped(1)) != codigo)
        return std::nullopt;
    return EtiquetaDeBalanca{
        .produto = trecho(codigo, posicao(balanca.CodProdBalanca1, 2), posicao(balanca.CodProdBalanca2, 5)),
        .medida = trecho(codigo, posicao(balanca.pesoFormatoBalanca1, 7), posicao(balanca.pesoFormatoBalanca2, 12)),
        .emDinheiro = balanca.CALCBALANCA == "0"};
}
