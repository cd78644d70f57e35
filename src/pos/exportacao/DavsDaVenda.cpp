/*
 * Keeps the DAVs behind a sale in step with it in the central table davpre, from the check before
 * payment to finishing, export and cancellation. A VendaDoDav identifies the till's sale, and
 * finalizadoPor turns it into the SQL condition by which the statements here tell their own DAVs
 * from those of another sale. Finishing sets posicao to 'F' and saves the earlier value in
 * posicaoant, which reopening puts back. The list of DAVs comes from the sale in memory while it
 * is open, and from its stored record afterwards.
 */
#include "pos/exportacao/DavsDaVenda.h"

#include "core/Caminhos.h"
#include "core/Dados.h"
#include "core/Operador.h"
#include "core/Sessao.h"
#include "platform/Formatos.h"
#include "sales/dav/Dav.h"
#include "sales/dav/Entrega.h"
#include "till_state/Modo.h"

namespace {

// The coupon fields stay 0 here, so an open sale recognises its DAVs by branch, till and sale
// number.
VendaDoDav vendaAberta(const Caixa& caixa)
{
    return {.codfil = CodFilialAtual(), .ncaixa = caixa.config.NCAIXA, .numero = caixa.venda.numero};
}

/// A DAV that an earlier version finished names only its coupon.
Sql finalizadoPor(const VendaDoDav& venda)
{
    // AND binds tighter than OR, so the coupon counts only where vndcodoff is null; the outer
    // parentheses let callers put more conditions around it. Each fragment numbers its parameters
    // from $1, and the callers rely on + to keep them apart when joining.
    return {"((vndcodfil, vndncaixa, vndcodoff) = ($1, $2, $3) OR vndcodoff IS NULL AND (ecfcod, ecfcoo) = ($4, $5))",
            {venda.codfil, venda.ncaixa, venda.numero, venda.ecfcod, venda.coo}};
}

Sql livrePara(const VendaDoDav& venda)
{
    // Accepting a DAV that the same sale already finished lets the statement run again without
    // losing it.
    return Sql("(posicao <> 'F' OR") + finalizadoPor(venda) + ")";
}

// Keeps the order of davPre and skips zeros: codes 0, 12, 0, 7 give 12 and 7, of which ultimoDe
// takes 7.
QList<int> trazidosEm(const EstadoVenda& venda, int TrazidoPeloDav::*codigo)
{
    QList<int> codigos;
    for (const int dav : venda.davPre) {
        if (const int trazido = venda.trazidos.value(dav).*codigo; trazido != 0)
            codigos << trazido;
    }
    return codigos;
}

int ultimoDe(const QList<int>& codigos)
{
    return codigos.isEmpty() ? 0 : codigos.last();
}

/// Why the sale can't go on with it, and the way out; empty when it can.
QString impedimentoDo(const Linha& dav, int resumo)
{
    const QString semEle = ".\nCancele os seus itens para continuar.";
    const QString posicao = dav["posicao"].texto();
    // One finished by this same sale passes at once, without the comparison of resumo below.
    if (posicao == PosicaoDav::finalizado)
        return dav["nosso"].logico() ? QString() : "já foi finalizado em outra venda" + semEle;
    if (posicao == PosicaoDav::cancelado || posicao == PosicaoDav::substituido || posicao == PosicaoDav::replicado)
        return "foi cancelado ou substituído" + semEle;
    // A resumo of 0 means that none was noted at pick-up, so there is nothing to compare.
    return resumo != 0 && resumo != dav["resumo"].inteiro()
        ? "foi alterado depois de lançado aqui.\nCancele os seus itens (F3) e importe-o de novo pelo menu Venda."
        : QString();
}

} // namespace

QList<int> DavsComItem(const QList<int>& davs, const std::vector<ItemDbf>& itens)
{
    // An earlier version's lines do not name their DAV.
    if (std::ranges::none_of(itens, [](const ItemDbf& item) { return item.ndavpre > 0; }))
        return davs;
    // Cancelled lines do not count, so a DAV whose lines were all cancelled drops out. The order
    // of davs is kept.
    QList<int> comItem;
    std::ranges::copy_if(davs, std::back_inserter(comItem), [&](int dav) {
        return std::ranges::any_of(itens,
                                   [&](const ItemDbf& item) { return item.ndavpre == dav && !item.cancelado(); });
    });
    return comItem;
}

QList<int> DavsDaVendaAberta(Caixa& caixa)
{
    const EstadoVenda& venda = caixa.venda;
    return venda.davPre.isEmpty() ? QList<int>()
                                  : DavsComItem(venda.davPre, caixa.dmECF.itens.onde(&ItemDbf::nvenda, venda.numero));
}

QList<int> DavsDaVenda(const VendaDbf& venda)
{
    // The single davpre goes last: 9 with the list 4, 7 gives 4, 7, 9. A davpre of 0 stands for
    // none.
    return venda.davpre > 0 ? venda.davpres + QList{venda.davpre} : venda.davpres;
}

QList<int> ItensSeDosDavs(const EstadoVenda& venda)
{
    return trazidosEm(venda, &TrazidoPeloDav::itemSe);
}

int ItemSeDosDavs(const EstadoVenda& venda)
{
    return ultimoDe(ItensSeDosDavs(venda));
}

int SupervisorDosDavs(const EstadoVenda& venda)
{
    return ultimoDe(trazidosEm(venda, &TrazidoPeloDav::supervisor));
}

void ConfereDavsDaVenda(Caixa& caixa)
{
    const QList<int> davs = DavsDaVendaAberta(caixa);
    if (davs.isEmpty() || !EstaOnLine())
        return;
    // Declared outside the try so that the rows outlive it and are judged after the connection
    // handling.
    std::optional<Resultado> situacao;
    try {
        situacao = caixa.banco.AbreSQL(Sql("SELECT codigo, codoff, posicao, usp_ResumoDoDav(codigo) AS resumo,")
                                       + finalizadoPor(vendaAberta(caixa))
                                       + Sql("AS nosso FROM davpre WHERE codigo = ANY ($1) ORDER BY codigo", {davs}));
    } catch (const ConexaoPerdida&) {
        return PassaAoModoOffLine(caixa);
    }
    // The first DAV with an impediment ends the loop, and the query's order makes that the one
    // with the lowest codigo.
    for (const Linha& dav : *situacao) {
        const int resumo = caixa.venda.trazidos.value(dav["codigo"].inteiro()).resumo;
        if (const QString impedimento = impedimentoDo(dav, resumo); !impedimento.isEmpty())
            AbortaComMsg(QString("O documento nº %1 ").arg(dav["codoff"].inteiro()) + impedimento);
    }
}

VendaDoDav VendaDoMovimento(const MovpdvDbf& movimento)
{
    return {.codfil = movimento.codfil,
            .ncaixa = movimento.ncaixa,
            .numero = movimento.codigo,
            .ecfcod = movimento.ecfcod,
            .coo = movimento.coo};
}

// The rows are locked in order of codigo, so that two tills finishing overlapping sets wait for
// each other instead of deadlocking. A DAV held by another sale is left out of the result, which
// can thus be shorter than davs.
QList<DavFinalizado> FinalizaDavs(Banco& banco, const QList<int>& davs, const VendaDoDav& venda, int ccf)
{
    // What it waits for here is seen by the next statement, which travels with it.
    banco.enfileira("SELECT FROM davpre WHERE codigo = ANY ($1) ORDER BY codigo FOR NO KEY UPDATE", {davs});
    QList<DavFinalizado> finalizados;
    // The CASE reads the row as it was before the update. A second run finds 'F' and keeps
    // posicaoant, which would otherwise become 'F' too and leave ReabreDavs nothing to restore.
    for (const Linha& dav : banco.AbreSQL(
             Sql(R"(UPDATE davpre SET posicao = 'F', vndcodfil = $1, vndncaixa = $2, vndcodoff = $3, ecfcod = $4,
                                              ecfcoo = $5, ecfccf = $6,
                                              posicaoant = CASE posicao WHEN 'F' THEN posicaoant ELSE posicao END
                            WHERE codigo = ANY ($7) AND)",
                 {venda.codfil, venda.ncaixa, venda.numero, venda.ecfcod, venda.coo, ccf, davs})
             + livrePara(venda) + "RETURNING codigo, codoff, posicaoant, total, usp_ResumoDoDav(codigo) AS resumo")) {
        // The position is read from posicaoant because posicao is already 'F' by now.
        finalizados << DavFinalizado{.codigo = dav["codigo"].inteiro(),
                                     .numero = dav["codoff"].inteiro(),
                                     .posicao = dav["posicaoant"].texto(),
                                     .total = dav["total"].valor(),
                                     .resumo = dav["resumo"].inteiro()};
    }
    return finalizados;
}

QString AvisoDosDavs(const EstadoVenda& venda, const QList<DavFinalizado>& davs)
{
    QStringList avisos;
    for (const DavFinalizado& dav : davs) {
        const int lancado = venda.trazidos.value(dav.codigo).resumo;
        const QString documento = QString("O documento nº %1 foi ").arg(dav.numero);
        // Replacement is tested first, so a replaced DAV gets only that notice even if its resumo
        // changed as well.
        if (dav.posicao == PosicaoDav::substituido || dav.posicao == PosicaoDav::replicado)
            avisos << documento + "substituído durante o pagamento. O novo ainda tem o que já foi pago.";
        else if (lancado != 0 && lancado != dav.resumo)
            avisos << documento + "alterado durante o pagamento, e soma agora R$ " + CurrToStr2(dav.total)
                    + ". Venda à parte só o que foi acrescentado. O que saiu dele volta em " + Caminho::devolucao + '.';
    }
    return avisos.join(u'\n');
}

void VinculaDavsAVenda(Banco& banco, const VendaDbf& venda, const MovpdvDbf& movimento, int chave)
{
    const QList<int> davs = DavsDaVenda(venda);
    if (davs.isEmpty())
        return;
    const VendaDoDav nossa = VendaDoMovimento(movimento);
    // Beyond what livrePara allows, a DAV linked to a sale since cancelled may be taken over.
    // Where no coupon matches, max gives null and coalesce keeps the ecfccf already there.
    banco.enfileira(Sql(R"(UPDATE davpre SET nvenda = $1, posicao = 'F', vndcodfil = $3, vndncaixa = $4, vndcodoff = $5,
                                  ecfcod = $6, ecfcoo = $7,
                                  ecfccf = coalesce((SELECT max(ccf) FROM fc_ecfops WHERE ecfcod = $6 AND coo = $7), ecfccf),
                                  posicaoant = CASE posicao WHEN 'F' THEN posicaoant ELSE posicao END
                           WHERE codigo = ANY ($2)
                             AND (EXISTS (SELECT FROM venda WHERE codigo = nvenda AND cancelado IS NOT NULL) OR)",
                        {chave, davs, nossa.codfil, nossa.ncaixa, nossa.numero, nossa.ecfcod, nossa.coo})
                    + livrePara(nossa) + ")");
    // Has to follow the update above: a DAV that it linked now has nvenda equal to the key, so any
    // other value means that it was refused. IS DISTINCT FROM also counts a null nvenda as
    // different, where <> would not.
    banco.enfileira(R"(UPDATE venda SET davvendido = '1'
                       WHERE codigo = $1
                         AND EXISTS (SELECT 1 FROM davpre WHERE codigo = ANY ($2) AND nvenda IS DISTINCT FROM $1))",
                    {chave, davs});
    AcertaEntregasDaVenda(banco, chave);
}

void ReabreDavs(Banco& banco, const VendaDbf& venda, const MovpdvDbf& movimento)
{
    const QList<int> davs = DavsDaVenda(venda);
    if (davs.isEmpty())
        return;
    // One transaction holds the reopening and the delivery changes, so that they are confirmed
    // together.
    Transacao transacao(banco);
    // Only DAVs still finished by this sale are reopened, and RETURNING limits the delivery work
    // to them. Clearing the sale and coupon columns removes every trace by which finalizadoPor
    // would match them again.
    for (const Linha& dav :
         banco.AbreSQL(Sql(R"(UPDATE davpre SET posicao = posicaoant, nvenda = NULL, vndcodfil = NULL, vndncaixa = NULL,
                                      vndcodoff = NULL, ecfcod = NULL, ecfcoo = NULL, ecfccf = NULL
                    WHERE codigo = ANY ($1) AND posicao = 'F' AND)",
                           {davs})
                       + finalizadoPor(VendaDoMovimento(movimento)) + "RETURNING codigo"))
        AcertaEntregasDoDav(banco, dav["codigo"].inteiro());
    transacao.confirma();
}
