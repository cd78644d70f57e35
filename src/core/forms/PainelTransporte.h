#pragma once

#include "core/fiscal/Transporte.h"
#include "core/forms/Controles.h"
#include "core/forms/Edits.h"

#include <functional>

struct OpcoesDoTransporte {
    QStringList modos;       ///< Those of `Transporte::modo`, from "Sem Frete" on.
    bool maiusculas = false; ///< Of the plate, the species and the brand.
};

/// How the goods travel, as an order and an invoice ask for it. The form decides what becomes of `dados` without
/// freight.
class TPainelTransporte : public QWidget {
public:
    using Opcoes = OpcoesDoTransporte;
    explicit TPainelTransporte(const Opcoes& opcoes);

    Transporte Valor() const;
    /// Without the signals of the mode.
    void SetValor(const Transporte& transporte);
    bool comFrete() const { return edtTransport_MODE->currentIndex() > 0; }

    /// Looks up the carrier typed, whose vehicle fills what is blank. See `OpcoesDeBusca::cadastro`.
    void buscaTransportadora(const std::function<int()>& cadastro = {});

private:
    template <class T>
    T* campo(const char* nome, T* controle)
    {
        controle->setObjectName(nome);
        return controle;
    }
    TAlignEdit* texto(const char* nome, int maximo)
    {
        return campo(nome, new TAlignEdit({.maximo = maximo, .maiusculas = m_maiusculas}));
    }

    const bool m_maiusculas;

public:
    TCombo* const edtTransport_MODE;
    TEditCodigo* const edtTransport = campo("edtTransport", new TEditCodigo);
    TVisor* const edtNomeTransport = campo("edtNomeTransport", new TVisor);
    TBotao* const btnVeiculo =
        campo("btnVeiculo", new TBotao("Veículo", Qt::Key_F10)); ///< Hidden until a form uses it.
    TAlignEdit* const edtTransportPlaca = texto("edtTransportPlaca", 10);
    TAlignEdit* const edtTransportUF = campo("edtTransportUF", new TAlignEdit({.maximo = 2, .maiusculas = true}));
    TAlignEdit* const edtTransportRNTC = campo("edtTransportRNTC", new TAlignEdit({.maximo = 20}));
    TEditNum* const edtNFE_VOL = campo("edtNFE_VOL", new TEditNum({.decimais = 0}));
    TAlignEdit* const edtNFE_ESP = texto("edtNFE_ESP", 60);
    TAlignEdit* const edtNFE_MARCA = texto("edtNFE_MARCA", 60);
    TAlignEdit* const edtNFE_NUMERACAO = campo("edtNFE_NUMERACAO", new TAlignEdit({.maximo = 60}));
    TEditNum* const edtPesoB = campo("edtPesoB", new TEditNum({.decimais = 3}));
    TEditNum* const edtPesoL = campo("edtPesoL", new TEditNum({.decimais = 3}));
    QWidget* dados = nullptr; ///< All but the mode.
};
