/*
 * Puts an off-line till in the middle of a card sale and offers the steps around it: closing,
 * undoing, restarting and recovering. Restarting replaces the client but keeps tables and files,
 * which recovery depends on.
 */
#include "fiscal_devices/support/TesteComTef.h"

#include "app/dispositivos/CriaDispositivos.h"

TesteComTef::TesteComTef(Operadora operadora)
    : cartoes(caixa, operadora)
{
    base.admc.inclui({.codigo = 4, .nome = "VISA"});
    base.sys_tefadmc.inclui({.codigo = 4, .idbandtef = RedeDeCartoes::bandeira});
    // Must come before novaVenda, because it clears the sale.
    reinicia();
    novaVenda(7);
}

void TesteComTef::novaVenda(int numero)
{
    caixa.limpaVenda();
    caixa.venda.numero = numero;
    caixa.venda.subtotal = caixa.venda.total = 100;
}

void TesteComTef::gravaVenda(const QString& movto)
{
    base.movpdv.inclui({.codigo = caixa.venda.numero, .movto = movto, .especie = "CT", .valor = pago.ValorCT});
}

bool TesteComTef::conclui(bool documentoEmitido)
{
    // A failed document skips the receipts and goes straight to undoing.
    const bool vale = documentoEmitido && tef->imprimeComprovantes();
    vale ? tef->confirma() : tef->desfaz();
    return vale;
}

void TesteComTef::reinicia()
{
    caixa.limpaVenda();
    tef = CriaClienteTef(caixa, dialogos);
}

QList<int> TesteComTef::recupera()
{
    QList<int> canceladas;
    tef->recuperaPendencia([&](int venda) { canceladas << venda; });
    return canceladas;
}
