/*
 * Creates empty documents, converts lines from base units to packages and adds up totals. Nothing
 * here reads or writes the database.
 */
#include "sales/Venda.h"

#include "core/Configuracao.h"
#include "core/Sessao.h"
#include "platform/Relogio.h"
#include "sales/Descontos.h"
#include "stock/ProdutoAtual.h"

QString tve_Itens::descricao() const
{
    if (grade == 0 && cor == 0)
        return nome;
    return nome + " [" + NomeDeGradeOuCor(nomeGrade) + "/" + NomeDeGradeOuCor(nomeCor) + "]";
}

tve_Venda vnd_NovaVenda()
{
    tve_Venda venda;
    venda.data = Agora();
    venda.codFil = CodFilialAtual();
    venda.estoque = tConfig::EstQuantLoc() ? "00" : Estoque::loja;
    venda.limitesPdv = LimitesDescontoDaLoja();
    return venda;
}

tve_Itens tve_Itens::emEmbalagens() const
{
    tve_Itens item = *this;
    // `fatorEmb` must not be 0, as this division comes before the checks.
    item.quant = quant / fatorEmb;
    // A quantity that was changed since may no longer be of whole packages.
    if (fator != 1 || fatorEmb == 1 || item.quant * fatorEmb != quant)
        return *this;
    item.fator = fatorEmb;
    item.unitario = item.unitarioTab = precoEmb;
    // The line's total is kept: 24 units with a total of 58.00, in packages of 12 at 30.00, become
    // 2 packages with a discount of -2.00.
    item.descAcres = total - item.bruto();
    return item;
}

Currency vnd_TotalizaVenda(tve_Venda& venda)
{
    venda.valorBruto = venda.subtotal = venda.qtdTotal = venda.percDescItens = 0;
    for (const tve_Itens& item : std::as_const(venda.itens)) {
        if (item.cancelado)
            continue;
        venda.subtotal += item.total;
        venda.valorBruto += item.bruto();
        venda.qtdTotal += item.quant;
    }
    // Lines of 200.00 sold for 180.00 give -10. With either sum at zero the percentage stays 0,
    // which also avoids dividing by zero.
    if (venda.valorBruto != 0 && venda.subtotal != 0)
        venda.percDescItens = (venda.subtotal - venda.valorBruto) / venda.valorBruto * 100;
    return venda.total = venda.subtotal + venda.descAcres;
}

bool vnd_AplicaRestricoes(const tve_Venda& venda)
{
    return venda.posicao != PosicaoPedido::externo;
}
