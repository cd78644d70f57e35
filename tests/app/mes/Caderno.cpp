/*
 * Reckons sales totals, taxes and stock from baskets of goods, and picks out and sums the
 * documents that still stand.
 */
#include "app/mes/Caderno.h"

const DocumentoAnotado& Caderno::vende(DocumentoAnotado documento, const Cesta& cesta, Currency desconto)
{
    for (const auto& [mercadoria, quant] : cesta) {
        // Each line is rounded before it is added, so the total is a sum of rounded lines: 2 at
        // 10.00 less 5 percent give 19.00, and a rate of 18 then adds 3.42 to icms.
        const Currency valor = RoundToCurr(2, mercadoria.preco * quant * (100 - desconto) / 100);
        documento.total += valor;
        documento.icms += simples && documento.modelo != "2D" ? 0 : RoundToCurr(2, valor * mercadoria.aliquota / 100);
        documento.comPisCofins += mercadoria.pisCofins == 1 && !simples ? valor : 0;
    }
    // A cancelled document is still kept in saidas, but its goods stay in stock.
    if (!documento.cancelado)
        sai(cesta);
    return saidas.emplace_back(documento);
}

void Caderno::entra(const Cesta& cesta)
{
    for (const auto& [mercadoria, quant] : cesta)
        naLoja[mercadoria.codigo] += quant;
}

void Caderno::sai(const Cesta& cesta)
{
    for (const auto& [mercadoria, quant] : cesta)
        naLoja[mercadoria.codigo] -= quant;
}

QList<DocumentoAnotado> Caderno::emVigor(const QString& modelo) const
{
    // Filters a copy, by prefix, so "2" also takes "2D".
    QList<DocumentoAnotado> documentos = saidas;
    documentos.removeIf(
        [&](const DocumentoAnotado& documento) { return documento.cancelado || !documento.modelo.startsWith(modelo); });
    return documentos;
}

QString ComVirgula(Currency valor, int decimais)
{
    return valor.texto(decimais).replace(u'.', u',');
}

Currency Soma(const QList<DocumentoAnotado>& documentos, Currency DocumentoAnotado::*campo)
{
    Currency soma;
    for (const DocumentoAnotado& documento : documentos)
        soma += documento.*campo;
    return soma;
}
