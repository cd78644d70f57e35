/*
 * Works out which payment species an order may use, what down payment to propose and whether its
 * terms can be accepted. EspeciesDoPedido gathers refusals on a species one after another, so
 * several reasons can show together. EntradaSugerida and ConfereFinalizacao share one minimum down
 * payment, so the amount proposed for a new order also passes that check. Nothing here changes the
 * order.
 */
#include "sales/pedido/Finalizacao.h"

#include "core/Configuracao.h"
#include "core/Consumidor.h"
#include "core/Operador.h"
#include "platform/Formatos.h"
#include "sales/FormasPrevistas.h"
#include "sales/pedido/Pedidos.h"

namespace {

// The plan's `entrada` is a percentage: 20 on a total of 250 gives 50. A plan without term asks
// for nothing.
Currency entradaMinima(const tve_Venda& pedido)
{
    return pedido.plano.aPrazo() ? RoundToCurr(2, pedido.total * pedido.plano.entrada / 100) : Currency();
}

} // namespace

EspeciesOferecidas EspeciesDoPedido(Banco& banco, const tve_Venda& pedido)
{
    const tMdlFilial filial = CarregaFilial(banco, pedido.codFil).value_or(tMdlFilial());
    const auto segmento =
        banco.linha("SELECT bo, ct, ch, cc FROM clisegto WHERE codigo = $1 AND codigo > 0", {pedido.pessoa.segto});
    const auto oferece = [&](bool peloPlano, const QString& codigo, Currency minimo) {
        EspecieOferecida especie;
        if (!peloPlano)
            especie.recusa("PLANO DE VENDA");
        // A "0" in the segment's column wipes the plan's refusal, and any other value adds one.
        // The minimum value is checked afterwards so that its refusal survives the wipe.
        if (segmento && (*segmento)[codigo.toLower()].texto() == "0")
            especie = {};
        else if (segmento)
            especie.recusa("Bloqueio no SEGMENTO");
        if (ExigeValorMinimo(codigo) && !ParcelaAtinge(minimo, pedido.total, pedido.nParcelas))
            especie.recusa("Valor Min. PARCELA");
        return especie;
    };
    const tve_Plano& plano = pedido.plano;
    // Carteira and boleto hang on the same flag of the plan. Credit skips plan and segment, and
    // compares the whole total, not one instalment, with its minimum.
    EspeciesOferecidas especies{
        .cheque = oferece(plano.ch, Especie::cheque, filial.valorMinCH),
        .carteira = oferece(plano.cc, Especie::carteira, filial.valorMinCC),
        .boleto = oferece(plano.cc, Especie::boleto, filial.valorMinBO),
        .cartao = oferece(plano.ct, Especie::cartao, filial.valorMinCT),
        .credito = {.permitida = !ExigeValorMinimo(Especie::credito) || pedido.total >= filial.valorMinCR}};
    if (NaturezaImpedeBoleto(pedido))
        especies.boleto.recusa("Tipo do pedido OUTROS");
    if (pedido.pessoa.codigo == consumidorSemCadastro) {
        especies.carteira.recusa("Cliente sem CADASTRO");
        especies.boleto.recusa("Cliente sem CADASTRO");
    }
    return especies;
}

Currency EntradaSugerida(const tve_Venda& pedido)
{
    if (pedido.codigo != 0 && pedido.entrada != 0)
        return pedido.entrada;
    return std::max(pedido.entrada, entradaMinima(pedido));
}

void ConfereFinalizacao(const tve_Venda& pedido)
{
    if (pedido.pagtoCc && pedido.pagtoBo)
        AbortaComMsg("Formas de Pagamento Boleto e Carteira não podem estar juntos.");
    if (pedido.total <= 0)
        AbortaComMsg("Valor total não pode ser igual a zero.");
    if (const Currency minimo = entradaMinima(pedido); pedido.entrada < minimo)
        AbortaComMsg("Valor mínimo de entrada, para o plano, é de R$ " + CurrToStr2(minimo) + ".");
    if (pedido.entrada > pedido.total)
        AbortaComMsg("O valor da entrada não pode ser maior que o total do pedido.");
    // A plan with zero instalments still admits one.
    if (pedido.nParcelas > std::max(1, pedido.plano.nParcelas))
        AbortaComMsg(QString("Número de parcelas não deve exceder a %1.").arg(pedido.plano.nParcelas));
    if (EspeciesPrevistas(pedido).isEmpty())
        AbortaComMsg("Não é possível finalizar sem selecionar uma forma de pagamento!");
}
