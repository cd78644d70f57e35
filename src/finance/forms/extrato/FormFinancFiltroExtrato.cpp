/*
 * Collects a period and optionally one document to narrow a statement, and checks them before
 * closing. filtro() turns the fields into a value at any moment, and the form uses it itself to
 * decide what to show, so display and result follow the same rule.
 */
#include "finance/forms/extrato/FormFinancFiltroExtrato.h"

#include "core/forms/FormConsulta.h"
#include "finance/extrato/AcoesDoExtrato.h"

TFormFinancFiltroExtrato::TFormFinancFiltroExtrato(TipoFinanc tipo, int pessoa)
    : TFormConfRelat2("Filtro Extrato")
{
    monta({
        EmLinha({{"Opção Período:", boxPeriodo, 16},
                 {"De:", edtDt1},
                 {"Hora:", edtH1},
                 {"Até:", edtDt2},
                 {"Hora:", edtH2}}),
        EmLinha({{"Filtro:", cbFiltro, 16}, {"Documento:", edtDocto}, {"Encontrado:", edtNumeroDocto, 13}}),
    });
    aoMudar(boxPeriodo, [this] {
        // The dates are checked again because the rule set through aVir below depends on the
        // chosen period.
        edtDt1->valida();
        edtDt2->valida();
        ajustaCampos();
    });
    for (TEditDataDoPeriodo* data : {edtDt1, edtDt2})
        data->aVir = [this] { return filtro().periodo == FiltroDoExtrato::Periodo::Vencimento; };
    aoMudar(cbFiltro, [this] {
        // Forgets the document found earlier, so that it cannot return unseen when the option is
        // chosen again.
        edtNumeroDocto->clear();
        ajustaCampos();
    });
    for (TEditHora* hora : {edtH1, edtH2})
        aoSair(hora, [this] { completaHoras(); });
    // Type and person are copied into the handler, which runs after the constructor's parameters
    // are gone.
    aoSair(edtDocto, [=, this] {
        SQL_Browser(tipo == TipoFinanc::Receber ? Dados::tReceber : Dados::tPagar,
                    {{"docto", edtDocto}, {"docto", edtNumeroDocto}}, {.filtro = TitulosDaPessoa(pessoa)});
    });
    ajustaCampos();
}

void TFormFinancFiltroExtrato::ajustaCampos()
{
    AcessarVisible({edtDt1, edtH1, edtDt2, edtH2}, filtro().periodo != FiltroDoExtrato::Periodo::Nenhum);
    AcessarVisible({edtDocto, edtNumeroDocto}, filtro().docto.has_value());
}

void TFormFinancFiltroExtrato::completaHoras()
{
    // Blank hours widen the range to the whole day: 10 May to 10 May becomes 10 May 00:00 to 10
    // May 23:59. Hours already typed are kept.
    if (!edtH1->Hora().isValid())
        edtH1->SetHora({0, 0});
    if (!edtH2->Hora().isValid())
        edtH2->SetHora({23, 59});
}

FiltroDoExtrato TFormFinancFiltroExtrato::filtro() const
{
    return {.periodo = static_cast<FiltroDoExtrato::Periodo>(boxPeriodo->currentIndex()),
            .inicio = {edtDt1->Data(), edtH1->Hora()},
            .fim = {edtDt2->Data(), edtH2->Hora()},
            .docto = cbFiltro->currentIndex() == 1 ? std::optional(edtNumeroDocto->text()) : std::nullopt};
}

void TFormFinancFiltroExtrato::ProcessarRelat()
{
    VerificaEdits({{edtDt1, "Data inicial"}, {edtDt2, "Data final"}});
    // Repeated here because the operator may confirm without ever entering an hour field.
    completaHoras();
    const FiltroDoExtrato pedido = filtro();
    // Equal start and end pass. Without a period the dates are not compared.
    if (pedido.periodo != FiltroDoExtrato::Periodo::Nenhum && pedido.inicio > pedido.fim)
        recusa(edtDt1, "Data inicial não pode ser maior que final.");
    // The option was chosen but no document found; an absent docto, by contrast, means no such
    // filter.
    if (pedido.docto && pedido.docto->isEmpty())
        recusa(edtDocto, "Favor informar o campo \"Documento\".");
    conclui();
}
