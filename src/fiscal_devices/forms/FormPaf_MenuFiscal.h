#pragma once

#include "core/forms/FormPadrao.h"
#include "till_state/Caixa.h"

/// The fiscal menu that the tax authority requires of every till: readings, reports and signed files.
class TFormPaf_MenuFiscal : public TFormPadrao {
public:
    /// Before anyone has logged in, nothing that needs the printer is offered.
    enum class Origem { Caixa, Login };

    explicit TFormPaf_MenuFiscal(Caixa& caixa, Origem origem = Origem::Caixa);

private:
    enum Precisa { Nada = 0, Impressora = 1, Servidor = 2 };

    void FormShow() override;
    void FormActivate() override;

    /// Adds a button. Its action answers whether the menu is to close.
    TBotao* opcao(const QString& nome, const QString& rotulo, int precisa, std::function<bool()> acao);
    void criaOpcoes();

    Caixa& m_caixa;
    const Origem m_origem;
    QWidgetList m_daImpressora;
    QBoxLayout* const m_opcoes = EmColuna({});
    TRotulo* const lblFabricante = cria<TRotulo>("lblFabricante");
    TRotulo* const lblSerial = cria<TRotulo>("lblSerial");
};

/// The F1 key of the till and of its dialogs. It is refused during a sale.
void AbreMenuFiscal(Caixa& caixa);
