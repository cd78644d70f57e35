/*
 * Receipt notes are built from sums over a customer's open titles and credits; the cheque note
 * appears only for an amount above zero.
 */
#include "core/NotasDoRecibo.h"

#include "platform/Formatos.h"

QStringList NotaDosChequesACompensar(Banco& banco, int cliente)
{
    // The left join and IS DISTINCT FROM keep a cheque that has no row in `chrec` or no value in
    // `devoluc`; a plain comparison would leave both out of the sum.
    const Currency cheques = banco
                                 .escalar(R"(SELECT sum(r.valorab) FROM receber r
                                             LEFT JOIN chrec ch ON ch.codreceber = r.codigo
                                             WHERE r.resp = $1 AND r.posicao = 'AB' AND especie_do_titulo(r) = 'CH'
                                               AND ch.devoluc IS DISTINCT FROM 'S')",
                                          {cliente})
                                 .valor();
    return cheques > 0 ? QStringList{"Inclui cheques a compensar: " + CurrToStr2(cheques)} : QStringList();
}

Currency CreditoDaLojaEmAberto(Banco& banco, int cliente)
{
    return banco.escalar("SELECT sum(valorab) FROM credito WHERE resp = $1 AND posicao = 'AB'", {cliente}).valor();
}

QString NotaDoCreditoDaLoja(Currency valor)
{
    return "Crédito da loja, para compras: " + CurrToStr2(valor);
}
