/*
 * Compares the movements that the till holds as exported with those on the server and, if the
 * cashier agrees, puts the missing ones back in the queue. Local rows are grouped into processes
 * by code, FaltamNoServidor picks out the missing ones, and marcaPorExportar resets their rows,
 * the ENVIADO register and the fiscal operations in one write group.
 */
#include "pos/exportacao/Reenvio.h"

#include "core/Dados.h"
#include "core/Operador.h"
#include "pos/exportacao/MovimentoCentral.h"
#include "till_state/Modo.h"

namespace {

/// Their rows, and the sales' headers, in the order of their numbers.
std::vector<tProcesso> exportados(BaseOffLine& base)
{
    // The map keeps the codes ascending; marcaPorExportar later takes front() as the lowest.
    std::map<int, tProcesso> porCodigo;
    for (const MovpdvDbf& linha : base.movpdv.emQue(&MovpdvDbf::chavepri, [](int chave) { return chave > 0; }))
        porCodigo[linha.codigo].movimentos.push_back(linha);
    std::vector<tProcesso> processos;
    for (auto& [codigo, processo] : porCodigo) {
        // A missing header becomes a blank one. Items, instalments and the other lists stay empty
        // here.
        if (processo.ehVenda())
            processo.venda = base.venda.localiza(&VendaDbf::codigo, codigo).value_or(VendaDbf());
        processos.push_back(std::move(processo));
    }
    return processos;
}

QDateTime inicioDe(const std::vector<tProcesso>& processos)
{
    // Needs at least one process, as the minimum of an empty range is undefined.
    return std::ranges::min(
        processos | std::views::transform([](const tProcesso& processo) { return processo.origem().dtstatus; }));
}

/// All at once, so that no interruption leaves a sale behind.
void marcaPorExportar(BaseOffLine& base, const std::vector<tProcesso>& processos)
{
    GrupoDeGravacao grupo(base);
    for (const tProcesso& processo : processos) {
        base.movpdv.alteraOnde(&MovpdvDbf::codigo, processo.origem().codigo,
                               [](MovpdvDbf& linha) { linha.chavepri = MovpdvDbf::pendente; });
    }
    // The register is only ever lowered: with 540 as the first missing code, 550 becomes 539,
    // while 500 stays as it is.
    base.GravaUltreg("ENVIADO", std::min(base.LeUltreg("ENVIADO"), processos.front().origem().codigo - 1));
    // Whole days: one that is there already is only written again.
    const QDateTime desde = inicioDe(processos).date().startOfDay();
    for (EcfOpDbf& documento : base.ecfop.onde(&EcfOpDbf::transf, "1")) {
        // A document without a valid date cannot be placed before the period, so it is sent again
        // too.
        if (documento.data.isValid() && documento.data < desde)
            continue;
        documento.transf.clear();
        base.ecfop.grava(documento);
    }
    grupo.confirma();
}

} // namespace

void OfereceReenvio(Caixa& caixa)
{
    if (!EstaOnLine())
        return;
    if (!ConectaServidor(caixa))
        throw Abortado();
    // An empty result must return before the question, because both inicioDe and marcaPorExportar
    // read the first process.
    const std::vector<tProcesso> perdidos = FaltamNoServidor(caixa.banco, exportados(caixa.dmECF));
    if (perdidos.empty())
        return;
    const QString quantos =
        perdidos.size() == 1 ? QString("1 movimento") : QString("%1 movimentos").arg(perdidos.size());
    if (PerguntaDefNao("O servidor não tem mais " + quantos + " que este caixa já exportou, desde "
                       + inicioDe(perdidos).toString("dd/MM 'às' hh:mm")
                       + ". Se ele voltou de uma cópia de segurança, responda \"Sim\" para enviá-los novamente."))
        marcaPorExportar(caixa.dmECF, perdidos);
}
