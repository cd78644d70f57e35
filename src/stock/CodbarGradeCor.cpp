/*
 * Builds and decodes barcodes that carry a product, its grade and its color. Configuration gives
 * the position and width of the three numbers, and both directions use the same field table. The
 * feature must be switched on; otherwise the results are empty.
 */
#include "stock/CodbarGradeCor.h"

#include "core/Configuracao.h"
#include "core/Documentos.h"
#include "core/Operador.h"
#include "platform/Formatos.h"
#include "platform/NumeroDigitado.h"
#include "platform/Texto.h"

namespace {

// The member pointer ties a field to the number it carries, so one loop can read or fill the
// three.
struct Campo {
    int posicao; ///< From 1.
    int tamanho;
    int tEst_CodbarGradeCor::*numero;
};

std::array<Campo, 3> camposConfigurados()
{
    return {{{ConfigInteira("Grd_Item1"), ConfigInteira("Grd_Item2"), &tEst_CodbarGradeCor::codigo},
             {ConfigInteira("Grd_Grade1"), ConfigInteira("Grd_Grade2"), &tEst_CodbarGradeCor::grade},
             {ConfigInteira("Grd_Cor1"), ConfigInteira("Grd_Cor2"), &tEst_CodbarGradeCor::cor}}};
}

QString prefixo()
{
    return NumeroNoTexto(LerConfig("Grd_CodInicial"), 0);
}

} // namespace

QString est_MontaCodBarGradeCor(const tEst_CodbarGradeCor& item)
{
    if (!tConfig::EstGradeCor())
        return {};
    auto campos = camposConfigurados();
    // When building, positions set just the order of the fields, not their offsets. Equal
    // positions keep the order of the table.
    std::ranges::stable_sort(campos, {}, &Campo::posicao);
    QString digitos = prefixo();
    for (const Campo& campo : campos) {
        if (campo.tamanho <= 0)
            continue;
        const QString parte = ComZeros(campo.tamanho, item.*campo.numero);
        // A number wider than its field gives no barcode, since it would shift the digits after
        // it: 1234 does not fit in 3.
        if (parte.size() > campo.tamanho)
            return {};
        digitos += parte;
    }
    return digitos.isEmpty() ? digitos : CompletaDigitoEan(digitos);
}

tEst_CodbarGradeCor est_DecodificaCodBarGradeCor(const QString& texto)
{
    tEst_CodbarGradeCor item;
    const QString digitos = texto.trimmed();
    if (!tConfig::EstGradeCor() || digitos.size() <= 12 || !SoTemDigitos(digitos) || !digitos.startsWith(prefixo()))
        return item;
    // Positions count from 1 over the whole text, prefix included: position 3 with width 5 reads
    // the third to the seventh digit.
    for (const Campo& campo : camposConfigurados())
        item.*campo.numero = StrToInt2(digitos.mid(std::max(0, campo.posicao - 1), std::max(0, campo.tamanho)));
    return item;
}

// Warns when the feature is on but the product's field has no position or width; grade and color
// are not checked.
void est_ConfereCodBarGradeCor()
{
    const Campo produto = camposConfigurados().front();
    if (tConfig::EstGradeCor() && (produto.posicao == 0 || produto.tamanho == 0))
        MsgAtencao(
            "Código de barras de Grade/Cor sem a posição ou o tamanho do código do item (Grd_Item1, Grd_Item2).");
}
