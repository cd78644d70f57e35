/*
 * Fills the product table by formatting the rows in memory and writing estcod.dbf whole, which
 * replaces the products that were there.
 */
#include "offline/support/MuitosProdutos.h"

#include "platform/Arquivos.h"
#include "platform/Texto.h"

QString CodigoDeBarrasDeTeste(int produto)
{
    // Product 1 gives 7890000007919. The LL makes the multiplication 64 bits wide, so large
    // product numbers don't overflow.
    return "789" + ComZeros(10, produto * 7919LL);
}

void CadastraProdutosOffLine(BaseOffLine& base, int quantos)
{
    const FormatoDbf formato("estcod", EstcodDbf::colunas());
    QByteArray registros;
    for (int codigo = 1; codigo <= quantos; ++codigo) {
        const EstcodDbf produto{.codigo = codigo,
                                .nome = QString("PRODUTO %1").arg(codigo * 7919 % quantos),
                                .un = "UN",
                                .venda = 9.90_rs,
                                .ean = CodigoDeBarrasDeTeste(codigo),
                                .cst = "T",
                                .icms = 18};
        registros += formato.escreve(formato.emBranco(), produto);
    }
    GravaArquivo(base.caminho() + "estcod.dbf", formato.arquivo(std::move(registros)));
}
