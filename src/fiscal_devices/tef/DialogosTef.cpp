/*
 * Checks the amount and the instalments of a card payment against their limits, and settles which
 * kind of instalment applies.
 */
#include "fiscal_devices/tef/DialogosTef.h"

#include "core/Configuracao.h"

QString RecusaValorTef(Currency valor, Currency maximo)
{
    if (valor <= 0)
        return "Informe o valor ou cancele a operação!";
    return valor > maximo ? "Valor superior ao permitido na transação." : "";
}

QString RecusaParcelasTef(int parcelas)
{
    if (parcelas < 1)
        return "Informe ao menos 1 parcela.";
    const int maximo = tConfig::TefMaxParcelas();
    return parcelas > maximo ? QString("Numero de parcela maior do que o configurado(%1)!").arg(maximo) : "";
}

int TipoParcelamentoTef(int escolhido)
{
    // A configured 0 leaves the choice to the cashier; other values override it.
    const int configurado = tConfig::EcfTefGeralTipoParcelamento();
    return configurado != 0 ? configurado : escolhido;
}
