/*
 * Takes payments through InformaEspecie and closes the operation once they cover its total.
 * Closing runs in a fixed order: complete and save the payment, then hand over to Encerramento for
 * all that follows the save. The quick cash sale uses the same two steps, first with the cash
 * species and then with none.
 */
#include "pos/pagamento/FechamentoVenda.h"

#include "core/Operador.h"
#include "fiscal_devices/recibos/ComprovantesCaixa.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"
#include "pos/cliente/CondicoesDaVenda.h"
#include "pos/pagamento/Efetivacao.h"
#include "pos/pagamento/Encerramento.h"
#include "pos/pagamento/Especies.h"
#include "pos/pagamento/FormaDePagamento.h"
#include "pos/pagamento/GravacaoDoFechamento.h"
#include "till_state/RotinasCaixa.h"

#include <QScopeGuard>

namespace {

void fechaVenda(Pdv& pdv)
{
    Caixa& caixa = pdv.caixa;
    // Set up before the mark, so the mark is taken off however the closing ends.
    const auto libera = qScopeGuard([&] { MarcaFinalizacaoVenda(caixa, false); });
    MarcaFinalizacaoVenda(caixa, true);
    // Comes before the save because the chosen administrator is part of the payment, and because
    // giving up the choice still aborts with nothing saved.
    CompletaAdministradoras(caixa);
    CalculaTroco(caixa);
    AcionaGaveta(caixa);
    const QString aviso = GravaFechamento(pdv);
    Encerramento(pdv).executa(aviso);
}

} // namespace

void FinalizaVendaPDV(Pdv& pdv, const QString& especie)
{
    if (const QString codigo = especie.trimmed().toUpper(); !codigo.isEmpty())
        InformaEspecie(pdv, codigo);
    else if (pdv.caixa.venda.total > 0 && PagamentoCompleto(pdv.caixa))
        fechaVenda(pdv);
}

void VendaRapidaEmDinheiro(Pdv& pdv)
{
    Caixa& caixa = pdv.caixa;
    EstadoVenda& venda = caixa.venda;
    EsquecePrazo(pdv);
    venda.condicao = CondicaoPagto::AVista;
    IniciaPagamento(pdv);
    // The customer hears the total with the shop's surcharge before handing anything over.
    SomaSubtotalVenda(caixa, 0);
    // If what is already on the sale covers the total, no cash is asked for.
    if (!PagamentoCompleto(caixa))
        FinalizaVendaPDV(pdv, Especie::dinheiro);
    // The cash may have brought a discount, so the totals are redone before testing again.
    SomaSubtotalVenda(caixa, 0);
    if (!PagamentoCompleto(caixa)) {
        const Currency falta = FaltaEmDinheiro(caixa);
        venda.condicao = CondicaoPagto::Indefinida;
        if (caixa.pagamento.ValorDN > 0)
            MsgAtencao("Faltam R$ " + CurrToStr2(falta)
                       + " para fechar a venda em dinheiro.\n"
                         "Informe de novo tudo o que recebeu: com F8, se for só em dinheiro, ou com F7.");
        return;
    }
    AssumeVendedorLogado(caixa);
    const tConsumidorFinal comprador = venda.cliente;
    // Only the digits of the CPF or CNPJ carry over from the customer chosen before.
    venda.cliente = {.codigo = consumidorSemCadastro, .nome = "VENDA A VISTA", .cpfcgc = soNumero(comprador.cpfcgc)};
    venda.motivo = QString::number(venda.cliente.codigo) + '.' + venda.cliente.nome;
    const auto devolve = qScopeGuard([&] {
        // A closing that failed leaves the sale open, and it is still that customer's.
        if (OperacaoEmAndamento(caixa))
            venda.cliente = comprador;
    });
    FinalizaVendaPDV(pdv);
}
