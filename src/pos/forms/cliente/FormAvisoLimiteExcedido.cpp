/*
 * Builds the notice of a refused customer, with the reason that the caller gives, and keeps it
 * flashing by a one-second timer that the dialog itself holds.
 */
#include "pos/forms/cliente/FormAvisoLimiteExcedido.h"

#include "core/forms/Estilo.h"

#include <QApplication>

using namespace std::chrono_literals;

TFormAvisoLimiteExcedido::TFormAvisoLimiteExcedido(const QString& motivo)
    : TFormPadrao("Atenção")
{
    DefinePapel(lblAviso, "piscante");
    lblAviso->setAlignment(Qt::AlignCenter);
    lblAviso->setMinimumSize(440, 90);
    TRotulo* lblMotivo = cria<TRotulo>("lblMotivo", motivo);
    DefinePapel(lblMotivo, "destaque");
    lblMotivo->setAlignment(Qt::AlignCenter);
    TRotulo* lblSaida =
        cria<TRotulo>("lblSaida", "Para vender à vista sem o cliente, apague o código dele (F5 na venda).");
    lblSaida->setAlignment(Qt::AlignCenter);
    monta({lblAviso, lblMotivo, lblSaida});
    botaoFechar();
    aoSinal(&m_relogio, &QTimer::timeout, [this] {
        // m_aceso starts true, so the first tick only darkens the label; the beep comes with each
        // relighting, every two seconds.
        m_aceso = !m_aceso;
        DefineEstado(lblAviso, "aceso", m_aceso);
        if (m_aceso)
            QApplication::beep();
    });
    m_relogio.start(1s);
}
