/*
 * Shows a flashing notice that the export of sales failed, with the detail received, and registers
 * it to answer a TelaMsgErroExportacao request.
 */
#include "pos/forms/exportacao/FormMsgErroExportacao.h"

#include "core/Telas.h"
#include "pos/exportacao/Exportacao.h"

#include <QTimer>

using namespace std::chrono_literals;

TFormMsgErroExportacao::TFormMsgErroExportacao(const QString& detalhe)
    : TFormPadrao("Exportação", "As vendas continuam guardadas neste caixa. Contacte o suporte.")
{
    lblDetalhe->setText(detalhe);
    lblDetalhe->setWordWrap(true);
    lblDetalhe->setMinimumWidth(520);
    monta({lblMsg, lblDetalhe});
    botaoFechar();

    // As a child of the dialog, the timer is deleted with it and cannot tick on labels that are
    // gone.
    auto* pisca = new QTimer(this);
    aoSinal(pisca, &QTimer::timeout, [this] {
        m_aceso = !m_aceso;
        DefineEstado(lblMsg, "aceso", m_aceso);
    });
    DefinePapel(lblMsg, "piscante");
    pisca->start(600ms);
}

void RegistraTelasDaExportacao()
{
    RegistraTela<TelaMsgErroExportacao>([](const auto& pedido) { TFormMsgErroExportacao(pedido.detalhe).exibe(); });
}
