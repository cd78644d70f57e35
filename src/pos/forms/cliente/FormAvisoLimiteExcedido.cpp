#include "pos/forms/cliente/FormAvisoLimiteExcedido.h"

#include "core/forms/Estilo.h"

#include <QApplication>

using namespace std::chrono_literals;

TFormAvisoLimiteExcedido::TFormAvisoLimiteExcedido()
    : TFormPadrao("Atenção")
{
    DefinePapel(lblAviso, "piscante");
    lblAviso->setAlignment(Qt::AlignCenter);
    lblAviso->setMinimumSize(440, 90);
    monta({lblAviso});
    botaoFechar();
    aoSinal(&m_relogio, &QTimer::timeout, [this] {
        m_aceso = !m_aceso;
        DefineEstado(lblAviso, "aceso", m_aceso);
        if (m_aceso)
            QApplication::beep();
    });
    m_relogio.start(1s);
}
