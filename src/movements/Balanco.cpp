#include "movements/Balanco.h"

#include "core/Configuracao.h"
#include "core/Operador.h"
#include "platform/Formatos.h"
#include "stock/Arquivamento.h"
#include "stock/Lancamento.h"
#include "stock/Locais.h"
#include "stock/Saldos.h"

QStringList LugaresDoEstoque(Banco& banco)
{
    if (tConfig::EstQuantLoc())
        return est_CarregaLocaisEstoque(banco);
    return tConfig::EstEstoqueDeposito() ? QStringList{"Loja", "Depósito"} : QStringList{"Loja"};
}

Currency SaldoNoLugar(Banco& banco, int produto, const QString& lugar)
{
    return est_PegaSaldoEstoque(banco, produto, tConfig::EstQuantLoc() ? lugar : lugar.left(1));
}

ProdutoLocalizado ProdutoParaBalanco(Banco& banco, const QString& texto)
{
    constexpr int menorCodBarras = 7;
    const int codigo = StrToInt2(texto);
    std::optional<ProdutoLocalizado> produto;
    if (texto.size() >= menorCodBarras || codigo == 0)
        produto = est_PegaProduto(banco, {.codBarras = texto, .avisa = true});
    if (!produto)
        produto = est_PegaProduto(banco, {.codigo = codigo, .avisa = true});
    if (!produto)
        throw Abortado();
    return *produto;
}

void LancaBalanco(Banco& banco, const Contagem& contagem)
{
    Transacao transacao(banco);
    est_TravaProdutos(banco, {contagem.produto});
    const Currency diferenca = contagem.quant - SaldoNoLugar(banco, contagem.produto, contagem.lugar);
    est_LancaEstoque(
        banco,
        {.codigo = contagem.produto, .movto = MovtoEstoque::balanco, .quant = diferenca, .tipo = contagem.lugar});
    est_GravaDataBalanco(banco, contagem.produto);
    transacao.confirma();
}
