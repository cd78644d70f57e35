/*
 * Joins price, rate, code, ICMS and name, then scrambles the text; another order or number format
 * would no longer match stored signatures.
 */
#include "core/AssinaturaDeProduto.h"

#include "core/Embaralhador.h"
#include "platform/Formatos.h"

QString est_GeraAssinatura(const ProdutoAssinado& produto)
{
    const QString texto = CurrToStr(produto.venda) + CurrToStr(produto.aliquota) + QString::number(produto.codigo)
        + produto.icmsSai.trimmed() + produto.nome.trimmed();
    return EmbaralhaTexto(texto).replace(u'|', u'_').trimmed();
}
