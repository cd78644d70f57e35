#pragma once

#include "core/forms/FormConfRelat2.h"
#include "core/forms/FormPadraoECF.h"
#include "core/forms/Teclado.h"
#include "till_state/Caixa.h"

#include <QTimer>

/// The sale's observation. Given up, it leaves the observation as it was.
class TFormObsVnd : public TFormPadraoECF {
public:
    explicit TFormObsVnd(Caixa& caixa);

private:
    void btnF7Click() override;

    Caixa& m_caixa;
    TEditMemo* edtMemo = cria<TEditMemo>("edtMemo", {.linhas = 5, .maximo = VendaDbf::tamanhoObs});
};

/// Where, and to whom, the sale is to be delivered.
class TFormEntregaPorEcf : public TFormConfRelat2 {
public:
    explicit TFormEntregaPorEcf(Caixa& caixa);

    EntregaDbf entrega() const;

private:
    struct Destinatario {
        ClienteDbf dados;
        QString fone2;
    };

    void ProcessarRelat() override;
    bool FormCloseQuery() override;
    /// Whether there is more in the form than what the customer's registry gave.
    bool foiDigitada() const;
    QStringList destino() const;
    void buscaCliente();
    std::optional<Destinatario> clienteDigitado();

    Caixa& m_caixa;
    TAlignEdit* edtResp = cria<TAlignEdit>("edtResp", {.maximo = 6, .numerico = true, .codigo = true});
    TVisor* edtNomeResp = cria<TVisor>("edtNomeResp");
    TAlignEdit* edtEndereco = cria<TAlignEdit>("edtEndereco", {.maximo = EntregaDbf::larguraEndereco});
    TAlignEdit* edtComplemento = cria<TAlignEdit>("edtComplemento", {.maximo = EntregaDbf::larguraComplemento});
    TAlignEdit* edtBairro = cria<TAlignEdit>("edtBairro", {.maximo = EntregaDbf::larguraBairro});
    TAlignEdit* edtReferencia = cria<TAlignEdit>("edtReferencia", {.maximo = EntregaDbf::larguraReferencia});
    TAlignEdit* edtTel1 = cria<TAlignEdit>("edtTel1", {.maximo = EntregaDbf::larguraTelefone});
    TAlignEdit* edtTel2 = cria<TAlignEdit>("edtTel2", {.maximo = EntregaDbf::larguraTelefone});
    TAlignEdit* edtRefcia = cria<TAlignEdit>("edtRefcia", {.maximo = EntregaDbf::larguraCarregamento});
    TEditMemo* edtObs = cria<TEditMemo>("edtObs", {.linhas = 3, .maximo = VendaDbf::tamanhoObs});
    QStringList m_doCadastro = destino();
    int m_cliente = 0; ///< Whose address was filled in.
};

/// Says that the sale or receipt is closed, with its change or what is still owed, and goes away by itself.
class TFormEcf_PressioneOK : public TFormPadrao {
public:
    TFormEcf_PressioneOK(const Caixa& caixa, Currency troco);

private:
    bool eventFilter(QObject* alvo, QEvent* evento) override;
    void conta();
    bool guarda(const QKeyEvent& tecla);
    void entrega();

    int m_segundos = 15;
    QTimer m_relogio;
    QTimer m_pausa; ///< Since the last key of the next customer's first item.
    Teclas m_proximoItem;
    QLabel* lblTransacaoEncerrada = cria<TRotulo>("lblTransacaoEncerrada");
    QLabel* lblFalta = cria<TRotulo>("lblFalta"); ///< For whoever paid a part, and may mean to pay the rest.
    QLabel* lblTroco = cria<TRotulo>("lblTroco");
    TBotao* btnOK = botaoPrincipal("btnOK", "OK", [this] { conclui(); });
};
