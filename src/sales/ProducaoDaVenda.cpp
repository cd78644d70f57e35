#include "sales/ProducaoDaVenda.h"

#include "core/Configuracao.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"
#include "sales/pedido/Pedidos.h"

namespace {

int producaoDaVenda(Banco& banco, int venda)
{
    return banco.escalar("SELECT produc FROM venda WHERE codigo = $1", {venda}).inteiro();
}

void produz(Banco& banco, int venda, const ItemAProduzir& item)
{
    if (!ConfigLigada("Ecf_ProdAuto") || !est_TemComposicao(banco, item.codigo))
        return;
    const auto origem = banco.linha("SELECT resp, data, codfil FROM venda WHERE codigo = $1", {venda});
    const NaFilialDoPedido naFilial(banco, (*origem)["codfil"].inteiro());
    tEst_AProduzir aProduzir = est_CalculaMateriaPrima(banco, item);
    aProduzir.jaOcorreu = true;
    int producao = producaoDaVenda(banco, venda);
    if (producao == 0)
        producao = IniciaProducaoDaVenda(
            banco, {.codigo = venda, .cliente = (*origem)["resp"].inteiro(), .emissao = (*origem)["data"].dataHora()},
            Agora());
    est_LancaProducao(banco, {aProduzir}, producao);
}

} // namespace

int IniciaProducaoDaVenda(Banco& banco, const VendaQueProduz& venda, const QDateTime& data)
{
    const int producao = est_ProximoCodProducao(banco);
    est_GravaProducao(banco,
                      {.codigo = producao,
                       .resp = venda.cliente,
                       .obs = QString("Venda nº %1 em %2.").arg(venda.codigo).arg(FormataDataHora(venda.emissao)),
                       .data = data});
    banco.enfileira("UPDATE venda SET produc = $1 WHERE codigo = $2", {producao, venda.codigo});
    return producao;
}

QList<int> ProdutosDaProducaoDaVenda(Banco& banco, int venda)
{
    const int producao = producaoDaVenda(banco, venda);
    return producao > 0 ? est_ProdutosDaProducao(banco, producao) : QList<int>();
}

void EstornaProducaoDaVenda(Banco& banco, int venda)
{
    if (const int producao = producaoDaVenda(banco, venda); producao > 0)
        est_EstornaProducao(banco, producao);
}

void SubstituiNaProducao(Banco& banco, int venda, qint64 retirado, const ItemAProduzir& incluido)
{
    const int producao = producaoDaVenda(banco, venda);
    const auto linha =
        banco.linha("SELECT codigo, quant, tipo, grade, cor FROM razaloja WHERE chavepri = $1", {retirado});
    if (producao > 0 && linha) {
        est_RetiraDaProducao(banco, producao,
                             {.codigo = (*linha)["codigo"].inteiro(),
                              .quant = -(*linha)["quant"].valor(),
                              .grade = (*linha)["grade"].inteiro(),
                              .cor = (*linha)["cor"].inteiro()},
                             (*linha)["tipo"].texto());
    }
    produz(banco, venda, incluido);
}
