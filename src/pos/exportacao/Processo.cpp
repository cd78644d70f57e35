/*
 * Gathers from the off-line store the rows that share one code and answers whether they form a
 * sale and whether it was cancelled. The movement rows decide the kind, so they are read and
 * checked for emptiness before anything asks for origem(). Only a sale goes on to load its items,
 * employees, delivery and credits.
 */
#include "pos/exportacao/Processo.h"

#include "platform/Erro.h"

namespace {

void CarregaVendaOffLine(BaseOffLine& base, tProcesso& processo)
{
    const int codigo = processo.origem().codigo;
    // A sale without a header row gets a blank one, since vendaCancelada and the export read venda
    // without testing it.
    if (!processo.venda)
        processo.venda = VendaDbf{.codigo = codigo};
    // A zero total is rebuilt from the movements: rows of 30.00 and 20.00 give 50.00.
    if (processo.venda->valor == 0) {
        for (const MovpdvDbf& movimento : processo.movimentos)
            processo.venda->valor += movimento.valor;
    }

    processo.itens = base.itens.onde(&ItemDbf::nvenda, codigo);
    // A till of an earlier version may have left a line without it.
    for (ItemDbf& item : processo.itens) {
        // The adjustment is added with its own sign: 3 units at 10.00 with descto -1.50 give
        // 28.50.
        if (item.subtotal <= 0)
            item.subtotal = RoundToCurr(2, item.venda * item.quant + item.descto);
    }
    processo.funcionarios = base.itens_fu.onde(&ItemFuncionarioDbf::codigo, codigo);
    processo.entrega = base.entrega.localiza(&EntregaDbf::nvenda, codigo);
    processo.creditos = base.credito.onde(&CreditoDbf::nvenda, codigo);
}

} // namespace

bool tProcesso::naoFinalizado() const
{
    return std::ranges::any_of(movimentos,
                               [](const MovpdvDbf& movimento) { return movimento.especie == Especie::naoFinalizada; });
}

bool tProcesso::vendaCancelada() const
{
    // ehVenda must be tested first, as venda may be empty for other kinds of process.
    return ehVenda() && (origem().movto == MovtoCaixa::vendaCancelada || venda->cancelado.isValid() || naoFinalizado());
}

tProcesso CarregaProcessoOffLine(BaseOffLine& base, int codigo)
{
    tProcesso processo{.movimentos = base.movpdv.onde(&MovpdvDbf::codigo, codigo),
                       .venda = base.venda.localiza(&VendaDbf::codigo, codigo),
                       .parcelas = base.receber.onde(&ReceberDbf::codigo, codigo),
                       .cartoes = base.rec_ct.onde(&RecCtDbf::codigo, codigo)};
    if (processo.movimentos.empty())
        throw Erro(QString("Registro no movimento local nº %1 não encontrado.").arg(codigo));
    if (processo.ehVenda())
        CarregaVendaOffLine(base, processo);
    return processo;
}
