/*
 * Builds a fixed-size start-up window and replaces the text of its label at each step. The
 * constructor does not show it; the first step does.
 */
#include "app/forms/FormSplash.h"

#include "core/Operador.h"
#include "core/forms/Arranjo.h"
#include "platform/Versao.h"

using namespace std::chrono_literals;

TFormSplash::TFormSplash()
{
    setObjectName("TFormSplash");
    setWindowFlags(Qt::SplashScreen | Qt::WindowDoesNotAcceptFocus);
    setFixedSize(480, 260);

    lblEtapa->setWordWrap(true);
    auto* marca = new TRotulo("PDV");
    marca->setObjectName("lblMarca");
    setLayout(EmColuna(
        {marca, new TRotulo("Frente de caixa  ·  Versão " + VersaoPrograma()), ItemDeTela::folga(), lblEtapa}));
    layout()->setContentsMargins(40, 44, 40, 28);
}

void TFormSplash::etapa(const QString& texto)
{
    lblEtapa->setText(texto);
    show();
    // The short wait lets the window be painted before the caller goes on with work that would
    // hold it back.
    Aguarda(1ms);
}
