#include "pos/pagamento/FechamentoVenda.h"

#include "core/Operador.h"
#include "fiscal_devices/recibos/ComprovantesCaixa.h"
#include "pos/cliente/CompradorDaNota.h"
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
    const auto libera = qScopeGuard([&] { MarcaFinalizacaoVenda(caixa, false); });
    MarcaFinalizacaoVenda(caixa, true);
    CompletaAdministradoras(caixa);
    CalculaTroco(caixa);
    AcionaGaveta(caixa);
    GravaFechamento(pdv);
    Encerramento(pdv).executa();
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
    if (!PagamentoCompleto(caixa))
        FinalizaVendaPDV(pdv, Especie::dinheiro);
    SomaSubtotalVenda(caixa, 0);
    if (!PagamentoCompleto(caixa)) {
        venda.condicao = CondicaoPagto::Indefinida;
        return;
    }
    const tConsumidorFinal comprador =
        std::exchange(venda.cliente, {.codigo = consumidorSemCadastro, .nome = "VENDA A VISTA"});
    if (comprador.codigo == consumidorSemCadastro || FaltaCompradorDaNota(caixa, venda.descAcres))
        venda.cliente.cpfcgc = comprador.cpfcgc;
    venda.motivo = QString::number(venda.cliente.codigo) + '.' + venda.cliente.nome;
    FinalizaVendaPDV(pdv);
}
