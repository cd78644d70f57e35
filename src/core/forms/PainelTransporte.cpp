/*
 * Builds the freight panel and carries a `Transporte` in and out of its fields. `Valor` reads
 * every field into one value and `SetValor` writes one back. `buscaTransportadora` uses both
 * around the lookup, so the vehicle is completed on the value and not on the controls.
 */
#include "core/forms/PainelTransporte.h"

#include "core/Dados.h"
#include "core/Operador.h"
#include "core/forms/Arranjo.h"
#include "core/forms/FormConsulta.h"

// `m_maiusculas` has to stay declared ahead of the controls: the default initialisers of the
// plate, species and brand call `texto`, which reads it.
TPainelTransporte::TPainelTransporte(const Opcoes& opcoes)
    : m_maiusculas(opcoes.maiusculas)
    , edtTransport_MODE(campo("edtTransport_MODE", new TCombo(opcoes.modos)))
{
    auto* lblTransportRNTC = campo("lblTransportRNTC", new TBotao("?", Qt::Key_unknown));
    // Without focus, the help button is skipped by Tab and a click on it leaves the cursor in the
    // field being typed.
    lblTransportRNTC->setFocusPolicy(Qt::NoFocus);
    connect(lblTransportRNTC, &QPushButton::clicked, this,
            [] { Protege([] { Alo("Registro Nacional de Transportador de Carga (ANTT)\nCampo Opcional."); }); });
    btnVeiculo->setToolTip("Selecionar veículo vinculado a Transportadora");
    btnVeiculo->hide();

    dados = Bloco({
        EmLinha({{"Transportadora:", edtTransport},
                 {" ", edtNomeTransport},
                 btnVeiculo,
                 {"Placa:", edtTransportPlaca, 10},
                 {"UF:", edtTransportUF, 3},
                 {"RNTC (?):", edtTransportRNTC, 14},
                 lblTransportRNTC}),
        EmLinha({{"Qt. Volume:", edtNFE_VOL, 9},
                 {"Espécies do Volume:", edtNFE_ESP},
                 {"Marcas:", edtNFE_MARCA},
                 {"Numeração:", edtNFE_NUMERACAO},
                 {"Peso Bruto (KG):", edtPesoB, 12},
                 {"Peso Líq. (KG):", edtPesoL, 12}}),
    });
    setLayout(EmColuna({EmLinha({{"Modalidade do Frete:", edtTransport_MODE}}), dados}));
}

Transporte TPainelTransporte::Valor() const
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

void TPainelTransporte::SetValor(const Transporte& transporte)
{
    // Lasts to the end of the method, so it covers both changes of index below. A form that reacts
    // to the mode has to refresh itself after calling this.
    const QSignalBlocker semReacao(edtTransport_MODE);
    SetCodigoDoCombo(edtTransport_MODE, transporte.modo);
    // A combo left with no selection has index -1, which becomes 0, the entry that `comFrete`
    // takes as no freight.
    edtTransport_MODE->setCurrentIndex(std::max(edtTransport_MODE->currentIndex(), 0));
    edtTransport->SetInteiro(transporte.transportador);
    PreencheBusca(Dados::tPessoa, {{"codigo", edtTransport}, {"nome", edtNomeTransport}});
    edtTransportPlaca->setText(transporte.placa);
    edtTransportUF->setText(transporte.uf);
    edtTransportRNTC->setText(transporte.rntc);
    edtNFE_VOL->SetValor(transporte.volumes);
    edtNFE_ESP->setText(transporte.especie);
    edtNFE_MARCA->setText(transporte.marca);
    edtNFE_NUMERACAO->setText(transporte.numeracao);
    edtPesoB->SetValor(transporte.pesoB);
    edtPesoL->SetValor(transporte.pesoL);
}

void TPainelTransporte::buscaTransportadora(const std::function<int()>& cadastro)
{
    SQL_Browser(Dados::tPessoa, {{"codigo", edtTransport}, {"nome", edtNomeTransport}},
                {.filtro = Transportadoras(), .cadastro = cadastro});
    // Read only after the lookup, so the value has the carrier just chosen along with whatever
    // plate, state and RNTC were already typed. Writing it back goes through `SetValor`, so the
    // mode gives no signal here either.
    Transporte transporte = Valor();
    CompletaVeiculo(BancoCentral(), transporte);
    SetValor(transporte);
}
