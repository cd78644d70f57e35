#include "sales/forms/pedido/FormAt_PedLancto.h"

#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/fiscal/Estados.h"
#include "core/forms/FormConsulta.h"

QWidget* TFormAt_PedLancto::montaFrete()
{
    TBotao* btnVeiculo = criaBotao(
        "btnVeiculo", "Veículo", [this] { btnVeiculoClick(); }, Qt::Key_F10);
    btnVeiculo->setToolTip("Selecionar veículo vinculado a Transportadora");
    pnlTransporte = Bloco({
        EmLinha({{"Transportadora:", edtTransport},
                 {" ", edtNomeTransport},
                 btnVeiculo,
                 {"Placa:", edtTransportPlaca, 10},
                 {"UF:", edtTransportUF, 3},
                 {"RNTC (?):", edtTransportRNTC, 14}}),
        EmLinha({{"Qt. Volume:", edtNFE_VOL, 9},
                 {"Espécies do Volume:", edtNFE_ESP},
                 {"Marcas:", edtNFE_MARCA},
                 {"Numeração:", edtNFE_NUMERACAO},
                 {"Peso Bruto (KG):", edtPesoB, 12},
                 {"Peso Líq. (KG):", edtPesoL, 12}}),
    });
    btnVeiculo->setVisible(ConfigLigada("At_VincularVeiculoTransp"));
    for (QWidget* controle : QWidgetList{edtTransportRNTC, RotuloDe(edtTransportRNTC)})
        controle->setToolTip("Registro Nacional de Transportador de Carga (ANTT)\nCampo Opcional.");

    aoMudar(edtTransport_MODE, [this] { edtTransport_MODEChange(); });
    aoSair(edtTransport, [this] { edtTransportExit(); });
    aoSair(edtTransportUF, [this] {
        if (!edtTransportUF->texto().isEmpty() && CodigoIbgeUF(edtTransportUF->texto()) == 0)
            throw Abortado();
    });
    return AdicionaAba(abas, "Frete", {EmLinha({{"Modalidade:", edtTransport_MODE, 42}}), pnlTransporte});
}

FreteDoPedido TFormAt_PedLancto::frete() const
{
    return {.modo = CodigoDoCombo(edtTransport_MODE),
            .transportador = edtTransport->inteiro(),
            .placa = edtTransportPlaca->texto(),
            .uf = edtTransportUF->texto(),
            .rntc = edtTransportRNTC->texto(),
            .volumes = edtNFE_VOL->Valor(),
            .especie = edtNFE_ESP->texto(),
            .marca = edtNFE_MARCA->texto(),
            .numeracao = edtNFE_NUMERACAO->texto(),
            .pesoB = edtPesoB->Valor(),
            .pesoL = edtPesoL->Valor()};
}

void TFormAt_PedLancto::exibeFrete(const FreteDoPedido& frete)
{
    const QSignalBlocker semReacao(edtTransport_MODE);
    SetCodigoDoCombo(edtTransport_MODE, frete.modo);
    edtTransport_MODE->setCurrentIndex(std::max(0, edtTransport_MODE->currentIndex()));
    pnlTransporte->setEnabled(edtTransport_MODE->currentIndex() > 0);
    edtTransport->SetInteiro(frete.transportador);
    PreencheBusca(Dados::tPessoa, {{"codigo", edtTransport}, {"nome", edtNomeTransport}});
    edtTransportPlaca->setText(frete.placa);
    edtTransportUF->setText(frete.uf);
    edtTransportRNTC->setText(frete.rntc);
    edtNFE_VOL->SetValor(frete.volumes);
    edtNFE_ESP->setText(frete.especie);
    edtNFE_MARCA->setText(frete.marca);
    edtNFE_NUMERACAO->setText(frete.numeracao);
    edtPesoB->SetValor(frete.pesoB);
    edtPesoL->SetValor(frete.pesoL);
}

void TFormAt_PedLancto::edtTransport_MODEChange()
{
    FreteDoPedido novo = frete();
    if (novo.modo == FreteDoPedido::semFrete)
        return exibeFrete({});
    novo.especie = "VOLUMES";
    if (novo.volumes == 0)
        novo.volumes = TotalDeVolumes(m_pedido.itens);
    if (grid->quantidade() >= 2 && novo.pesoB == 0 && novo.pesoL == 0) {
        const Pesos pesos = calculaPeso(BancoCentral(), m_pedido.itens);
        novo.pesoB = pesos.bruto;
        novo.pesoL = pesos.liquido;
    }
    exibeFrete(novo);
}

void TFormAt_PedLancto::edtTransportExit()
{
    const auto transportadora = SQL_Browser(Dados::tPessoa, {{"codigo", edtTransport}, {"nome", edtNomeTransport}},
                                            {.filtro = Transportadoras()});
    const std::pair<TAlignEdit*, const char*> doVeiculo[] = {
        {edtTransportPlaca, "trans_placa"}, {edtTransportUF, "trans_uf"}, {edtTransportRNTC, "trans_rntc"}};
    for (const auto& [campo, coluna] : doVeiculo) {
        if (transportadora && campo->texto().isEmpty())
            campo->setText((*transportadora)[coluna].texto());
    }
}

void TFormAt_PedLancto::btnVeiculoClick()
{
    if (edtTransport->inteiro() == 0)
        recusa(edtTransport, "Informe uma transportadora.");
    const auto veiculo = EscolheRegistro({.nome = "veiculotransporte",
                                          .titulo = "Veículos",
                                          .colunas = {"codigo", "modelo", "placaveiculo", "ufveiculo"}},
                                         {.filtro = VeiculosDe(edtTransport->inteiro())});
    if (!veiculo)
        return;
    edtTransportPlaca->setText((*veiculo)["placaveiculo"].texto());
    edtTransportUF->setText((*veiculo)["ufveiculo"].texto());
    edtTransportRNTC->setText((*veiculo)["rntrcveiculo"].texto());
}

void TFormAt_PedLancto::ajustaCarga(const QList<tve_Itens>& antes)
{
    if (!m_comFrete)
        return;
    const Pesos eram = calculaPeso(BancoCentral(), antes), sao = calculaPeso(BancoCentral(), m_pedido.itens);
    const std::pair<TEditNum*, Currency> diferencas[] = {
        {edtNFE_VOL, TotalDeVolumes(m_pedido.itens) - TotalDeVolumes(antes)},
        {edtPesoB, sao.bruto - eram.bruto},
        {edtPesoL, sao.liquido - eram.liquido}};
    for (const auto& [campo, diferenca] : diferencas)
        campo->SetValor(std::max<Currency>(0, campo->Valor() + diferenca));
}
