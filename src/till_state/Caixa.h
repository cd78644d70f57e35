#pragma once

#include "offline/BaseOffLine.h"
#include "platform/Banco.h"
#include "till_state/ConfiguracaoCaixa.h"
#include "till_state/EstadoEcf.h"
#include "till_state/EstadoPagamento.h"
#include "till_state/EstadoVenda.h"
#include "till_state/TelaCaixa.h"

/// A drawer opening whose movement row is still to be written.
struct AberturaGaveta {
    QString motivo;
    int supervisor = 0;
    QDateTime momento;
};

/// What a supervisor is asked to release.
struct PedidoLiberacao {
    QString mensagem;
    QString impedimento;    ///< An entry of the rights record that bars a supervisor from it, such as "SUPDEBBLOQ=N".
    bool pedeValor = false; ///< The supervisor also types the item's price.
};

struct Liberacao {
    int supervisor = 0;
    Currency valor;
};

/// The till: its tables, its settings and the sale under way. The operator and the store are in core/Sessao.h, and the
/// routines that show this state in till_state/RotinasCaixa.h.
class Caixa {
public:
    /// Opens the program folder's off-line store and reads the settings. While it lives, off-line logins and releases
    /// find their users in that store.
    explicit Caixa(Banco& central);
    ~Caixa();
    Caixa(const Caixa&) = delete;
    Caixa& operator=(const Caixa&) = delete;

    TelaCaixa& tela() { return m_tela ? *m_tela : m_semTela; }
    /// The screen must be taken back, with a null pointer, before it is destroyed.
    void usaTela(TelaCaixa* tela) { m_tela = tela; }

    /// The number of the open cash period; 0 while the register is closed.
    int controle();

    /// The day that movement rows are written under now.
    QDate diaDoMovimento() const;

    /// Forgets the sale and its payment, and takes the configured instalment limits. Manual card entry stays as it is.
    void limpaVenda();

    Banco& banco; ///< Closed while off-line.
    BaseOffLine dmECF;
    ConfiguracaoCaixa config;
    EstadoVenda venda;
    EstadoPagamento pagamento;
    EstadoEcf ecf;

    bool ModoNFCe = false; ///< Every sale's fiscal document is an NFC-e.
    int serieNFCe = 0;
    QDate dataMovimento;         ///< The day chosen for movement rows; invalid while they follow today.
    QDateTime dataHoraMovimento; ///< The moment stamped on them.
    std::optional<AberturaGaveta> gavetaPendente;
    QString pacoteRecusado; ///< Tells the published package that this run already found damaged.
    Letreiro letreiro;      ///< What the title shows now.

    std::unique_ptr<VisorTeclado> visor; ///< Null without a keyboard display.
    /// Reads the fiscal printer's clock; an invalid moment or an `Erro` means that it did not answer.
    std::function<QDateTime()> relogioEcf;
    /// Puts a release to a supervisor: `TFormLiberacaoSupervisorECF::pede` in the program. Rules call the routines of
    /// till_state/LiberacaoSupervisor.h.
    std::function<std::optional<Liberacao>(const PedidoLiberacao&)> pedeLiberacao;

private:
    TelaCaixa m_semTela;
    TelaCaixa* m_tela = nullptr;
};
