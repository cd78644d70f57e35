/*
 * Shows the order's freight in its panel and keeps its volumes and weights in step with the
 * order's lines. The mode decides the rest: without freight the panel is emptied and its data
 * closed, with freight the blanks are filled from the lines. Later changes of the lines arrive
 * through ajustaCarga, which shifts the figures in the panel instead of recomputing them.
 */
#include "sales/forms/pedido/FormAt_PedLancto.h"

#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/fiscal/Estados.h"
#include "core/forms/FormConsulta.h"

QWidget* TFormAt_PedLancto::montaFrete()
{
    const TPainelTransporte& painel = *pnlTransporte;
    painel.btnVeiculo->setVisible(ConfigLigada("At_VincularVeiculoTransp"));
    aoSinal(painel.btnVeiculo, &QPushButton::clicked, [this] { btnVeiculoClick(); });
    aoMudar(painel.edtTransport_MODE, [this] { edtTransport_MODEChange(); });
    aoSair(painel.edtTransport, [this] { pnlTransporte->buscaTransportadora(); });
    aoSair(painel.edtTransportUF, [uf = painel.edtTransportUF] {
        if (!uf->texto().isEmpty() && CodigoIbgeUF(uf->texto()) == 0)
            throw Abortado();
    });
    return AdicionaAba(abas, "Frete", {pnlTransporte});
}

void TFormAt_PedLancto::exibeFrete(const Transporte& frete)
{
    // The value goes in first, because comFrete() is then asked of the panel itself.
    pnlTransporte->SetValor(frete);
    pnlTransporte->dados->setEnabled(pnlTransporte->comFrete());
}

void TFormAt_PedLancto::edtTransport_MODEChange()
{
    Transporte novo = pnlTransporte->Valor();
    if (!novo.comFrete())
        return exibeFrete({});
    novo.especie = "VOLUMES";
    if (novo.volumes == 0)
        novo.volumes = TotalDeVolumes(m_pedido.itens);
    // Weights are suggested only while both are zero, so a typed one is not overwritten, and only
    // from two lines in the grid on.
    if (grid->quantidade() >= 2 && novo.pesoB == 0 && novo.pesoL == 0) {
        const Pesos pesos = calculaPeso(BancoCentral(), m_pedido.itens);
        novo.pesoB = pesos.bruto;
        novo.pesoL = pesos.liquido;
    }
    exibeFrete(novo);
}

void TFormAt_PedLancto::btnVeiculoClick()
{
    const TPainelTransporte& painel = *pnlTransporte;
    if (painel.edtTransport->inteiro() == 0)
        recusa(painel.edtTransport, "Informe uma transportadora.");
    const auto veiculo = EscolheRegistro({.nome = "veiculotransporte",
                                          .titulo = "Veículos",
                                          .colunas = {"codigo", "modelo", "placaveiculo", "ufveiculo"}},
                                         {.filtro = VeiculosDe(painel.edtTransport->inteiro())});
    if (!veiculo)
        return;
    painel.edtTransportPlaca->setText((*veiculo)["placaveiculo"].texto());
    painel.edtTransportUF->setText((*veiculo)["ufveiculo"].texto());
    painel.edtTransportRNTC->setText((*veiculo)["rntrcveiculo"].texto());
}

// Adds the difference between the two states of the lines, so that what the operator typed
// survives: 12 volumes typed over a computed 10 become 15 when a line with 3 comes in. A reduction
// larger than the figure stops at 0.
void TFormAt_PedLancto::ajustaCarga(const QList<tve_Itens>& antes)
{
    if (!m_comFrete)
        return;
    const Pesos eram = calculaPeso(BancoCentral(), antes), sao = calculaPeso(BancoCentral(), m_pedido.itens);
    const std::pair<TEditNum*, Currency> diferencas[] = {
        {pnlTransporte->edtNFE_VOL, TotalDeVolumes(m_pedido.itens) - TotalDeVolumes(antes)},
        {pnlTransporte->edtPesoB, sao.bruto - eram.bruto},
        {pnlTransporte->edtPesoL, sao.liquido - eram.liquido}};
    for (const auto& [campo, diferenca] : diferencas)
        campo->SetValor(std::max<Currency>(0, campo->Valor() + diferenca));
}
