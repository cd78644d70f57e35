/*
 * Checks, numbers and stores documents of davpre, with their lines in davpre_i and the employees'
 * parts in davpre_if, and later cancels them or hands them to another sale. A save runs in one
 * transaction: the checks come first, then the stored position is locked, numbers are drawn on a
 * copy of the sale, and lines and header are written. After that the deliveries in Entrega.cpp are
 * brought into step with the lines. The position letter decides what may still be done to a
 * document, so it is tested again at the moment of writing and not only when the document is
 * opened.
 */
#include "sales/dav/Dav.h"

#include "core/Configuracao.h"
#include "core/Consumidor.h"
#include "core/Dados.h"
#include "core/Operador.h"
#include "core/Sessao.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"
#include "sales/Carga.h"
#include "sales/FormasPrevistas.h"
#include "sales/Gravacao.h"
#include "sales/dav/Entrega.h"
#include "stock/Precos.h"

namespace {

/// What `previsto` holds until the DAV is released for delivery.
const QDateTime naoLiberado(QDate(1900, 1, 1), QTime(0, 1));

// Gives an optional that is empty when the condition fails, so that a column can be listed and
// still go without a value. The value is an argument, so it is evaluated even when the condition
// is false.
template <class T>
std::optional<T> se(bool condicao, const T& valor)
{
    return condicao ? std::optional(valor) : std::nullopt;
}

// Code 0 means that nothing was chosen, so it becomes an empty link instead of a reference to a
// record 0: 7 stays 7, while 0 and negative codes become empty.
std::optional<int> vinculo(int codigo)
{
    return se(codigo > 0, codigo);
}

// Tells the DAV family from pre-sales and the other returns. It decides whose credit rules hold,
// the operation's own or the shop's, and which setting makes the ticket number automatic.
bool ehDav(const tve_Venda& venda)
{
    return venda.operacao == OperacaoVenda::dav || venda.operacao == OperacaoVenda::devolucaoDav;
}

// Credit is looked at only for a sale on terms. A plan, when there is one, decides that alone; the
// sale's own condition counts only without a plan. The customer's record may be reloaded into
// `venda`, which is why it is not const.
void confereCliente(Banco& banco, tve_Venda& venda)
{
    const bool comPlano = venda.plano.codigo != 0;
    const bool aPrazo = venda.plano.aPrazo() || (!comPlano && venda.aPrazo());
    const bool recusaVencido = aPrazo && (ehDav(venda) ? venda.davOp.bloqVencido : tConfig::EcfBloqueioCliVencido());
    const bool recusaBloqueado = aPrazo && (ehDav(venda) ? venda.davOp.bloqBloqueado : tConfig::EcfBloqueioCliBloq());
    // Since he was chosen, somebody may have completed his record at another machine.
    if (recusaVencido || recusaBloqueado || !FaltaDoClienteDoDav(venda).isEmpty())
        vnd_CarregaCliente(banco, venda, venda.pessoa.codigo);
    // Both reasons are gathered before throwing, so the operator sees in one message all that
    // needs a supervisor.
    QString pendencias;
    if (recusaBloqueado && venda.pessoa.bloqueado)
        pendencias += "    - Verificação do Cadastro.\n";
    if (recusaVencido && venda.pessoa.vencido > 0)
        pendencias += "    - Posição Financeira.\n";
    if (!pendencias.isEmpty()) {
        throw Erro("Solicite Supervisão para análise cadastral do cliente.\n\n" + pendencias
                   + "\nOu use outra Operação, ou " + (comPlano ? "um plano à vista." : "a Condição à vista."));
    }
}

// Keeps a ticket number to one open pre-sale per branch. Documents of other kinds, and those with
// no ticket, pass without taking the lock.
void confereComanda(Banco& banco, const tve_Venda& venda)
{
    if (venda.operacao != OperacaoVenda::preVenda || venda.comanda <= 0)
        return;
    // Without the lock, two sellers could both find the ticket free.
    banco.ExecutaSQL("SELECT usp_TravaSequencia('DAVPRE')");
    // The document's own code is left out, or saving it again would collide with itself; a new one
    // still has code 0 and so excludes nothing. Only position 'A' holds a ticket, so the number is
    // free again once that pre-sale is issued, finished or cancelled.
    const auto outra = banco.linha("SELECT codoff, emissao FROM davpre WHERE operacao = 'PRE' AND posicao = 'A' "
                                   "AND comanda = $1 AND codigo <> $2 AND codfil = $3 AND codoff > 0",
                                   {venda.comanda, venda.codigo, CodFilialAtual()});
    if (outra) {
        throw Erro("Número da pré-venda em uso.\nVerificar registro nº " + (*outra)["codoff"].texto() + " emitido em "
                   + FormataDataHora((*outra)["emissao"].dataHora()) + ".");
    }
}

// The tests that need only the document come before the ticket test, which takes a lock and
// queries the database.
void confereDocumento(Banco& banco, const tve_Venda& venda)
{
    if (venda.itens.isEmpty())
        throw Erro("Não é possível finalizar a operação.\nRegistro de Item não encontrado.");
    // The validity day may be the day of issue itself: issued on the 10th, the 10th passes and the
    // 9th is refused. Operations that do not use a validity date skip the test.
    if (venda.davOp.dtValid && venda.dtValid < venda.data.date())
        throw Erro("Data de validade não pode ser menor que emissão.");
    using namespace OperacaoVenda;
    if (!QStringList{dav, preVenda, devolucao, devolucaoPreVenda, devolucaoDav}.contains(venda.operacao))
        AbortaComMsg("Descrição da operação inválida: '" + venda.operacao + "'.");
    confereComanda(banco, venda);
    if (const QString falta = FaltaDoClienteDoDav(venda); !falta.isEmpty())
        throw Erro(falta);
}

/// `finalizado` tells that it was opened as such, to be saved again.
void recusaEncerrado(const QString& posicao, bool finalizado)
{
    // A finished document passes only if the setting is on and the caller also says it was opened
    // as finished. One that was opened while open or issued, and finished since, is refused even
    // with the setting on.
    if (posicao == PosicaoDav::finalizado && !(tConfig::AtivaSeTempoTamanho() && finalizado))
        throw Erro("Operação em DAV/Pré-Venda já Finalizado.\nNão é possível continuar.");
    if (posicao == PosicaoDav::cancelado)
        throw Erro("Operação em DAV/Pré-Venda Cancelado.\nNão é possível continuar.");
    if (posicao == PosicaoDav::substituido || posicao == PosicaoDav::replicado)
        throw Erro("Operação em DAV/Pré-Venda Replicada.\nNão é possível continuar.");
}

/// Locks the stored document and answers its position, which a print may have changed since it was opened.
QString conferePosicaoGuardada(Banco& banco, const tve_Venda& venda)
{
    // The row stays locked until the transaction ends, so the position cannot change between this
    // test and the writing of the header.
    const QString posicao =
        banco.escalar("SELECT posicao FROM davpre WHERE codigo = $1 FOR NO KEY UPDATE", {venda.codigo}).texto();
    // One that a till finished while it was being edited would be reopened, to be sold a second time.
    recusaEncerrado(posicao, venda.posicao == PosicaoDav::finalizado);
    // The caller saves under this position and not the one it had loaded: a DAV opened as 'A' and
    // printed meanwhile is stored as 'E', instead of falling back to open.
    return posicao;
}

// Draws only the numbers still at 0, so saving again keeps the old ones. A new DAV takes `codigo`
// from the sequence DAVPRE and `codOff` from DAV; a pre-sale takes `codOff` from PREVND. Returns
// draw no `codOff` here.
void numera(Banco& banco, tve_Venda& venda)
{
    if (venda.codigo == 0)
        venda.codigo = PegaProximoNumero(banco, "DAVPRE");
    if (venda.codOff == 0 && (venda.operacao == OperacaoVenda::dav || venda.operacao == OperacaoVenda::preVenda))
        venda.codOff = PegaProximoNumero(banco, venda.operacao == OperacaoVenda::dav ? "DAV" : "PREVND");
    // This has to follow the drawing of `codOff`, as a new document would otherwise copy 0 into
    // its ticket.
    if (venda.operacao != OperacaoVenda::devolucao
        && ConfigLigada(ehDav(venda) ? "Dav_ComandaAuto" : "Prevnd_ComandaAuto"))
        venda.comanda = venda.codOff;
}

// The fraction and dates of an employee are stored only when his code is filled in, so leftovers
// of a removed employee do not reach the table.
void gravaFuncionarios(Banco& banco, int dav, int seq, const tve_ItensFunc& parte)
{
    const bool primeiro = parte.funario != 0;
    const bool segundo = parte.funario2 != 0;
    banco.enfileira(SqlInsere("davpre_if",
                              {{"codigo", dav},
                               {"seq", seq},
                               {"funario", vinculo(parte.funario)},
                               {"fracao", se(primeiro, parte.fracao)},
                               {"dtinifracao", se(primeiro, parte.dtIniFracao)},
                               {"dtfimfracao", se(primeiro, parte.dtFimFracao)},
                               {"funario2", vinculo(parte.funario2)},
                               {"fracao2", se(segundo, parte.fracao2)},
                               {"dtinifracao2", se(segundo, parte.dtIniFracao2)},
                               {"dtfimfracao2", se(segundo, parte.dtFimFracao2)}}));
}

// Writes one line in base units, whatever unit it was entered in. The package's code, factor and
// price go to columns of their own, filled only when the factor is not 1.
void gravaItem(Banco& banco, int dav, int seq, const tve_Itens& lancado)
{
    const tve_Itens item = lancado.emEmbalagens();
    const bool embalado = item.fator != 1;
    // The till rings a package up by the unit; what rounding its price leaves over goes with the discount.
    const Currency unitario = item.fator == 1 ? item.unitario : est_CustoUnitario(item.unitario / item.fator);
    // A cancelled line is stored too, with the position 'C'. The delivery queries count only the
    // lines without it, and so notice that the goods have left the DAV.
    banco.enfileira(SqlInsere("davpre_i",
                              {{"codigo", dav},
                               {"seq", seq},
                               {"codprod", item.codProd},
                               {"posicao", item.cancelado ? PosicaoDav::cancelado : PosicaoDav::finalizado},
                               {"quant", item.quantBase()},
                               {"unitario", unitario},
                               {"descacres", item.total - RoundToCurr(2, item.quantBase() * unitario)},
                               {"grade", item.grade},
                               {"cor", item.cor},
                               {"lote", item.lote},
                               {"embalagem", item.embalagem},
                               {"eanemb", se(embalado, item.eanEmb)},
                               {"fatorean", se(embalado, item.fator)},
                               {"precoean", se(embalado, item.unitario)},
                               {"precoantes", item.precoAntes},
                               {"codsup", item.codSup},
                               {"encomenda", item.encomenda ? "S" : "N"},
                               {"recolher", item.recolher ? "S" : "N"},
                               {"descricao_aux", item.descricaoAux}}));
    // The parts share the line's `seq`, which is what ties davpre_if to davpre_i; both must be
    // written with the same number.
    for (const tve_ItensFunc& parte : item.funcionarios)
        gravaFuncionarios(banco, dav, seq, parte);
}

// The lines are deleted and written anew on every save, numbered from 1 in the order of the list.
// A line's `seq` may therefore change between saves, and nothing outside these two tables should
// rely on it; deliveries match the lines by their goods.
void gravaItens(Banco& banco, const tve_Venda& venda)
{
    banco.enfileira("DELETE FROM davpre_i WHERE codigo = $1", {venda.codigo});
    banco.enfileira("DELETE FROM davpre_if WHERE codigo = $1", {venda.codigo});
    int seq = 0;
    for (const tve_Itens& item : venda.itens)
        gravaItem(banco, venda.codigo, ++seq, item);
}

// Builds the header's columns for both the first save and the later ones. It must be given the
// numbered copy, since the numbers and the position are taken from it.
Atribuicoes colunasDoDav(const tve_Venda& venda)
{
    const bool finalizado = venda.posicao == PosicaoDav::finalizado;
    // The fiscal columns are filled only for a finished document. `descacres` is signed: a total
    // of 95 on a subtotal of 100 gives -5, a discount, and a positive value is a surcharge.
    Atribuicoes colunas{{"codoff", venda.codOff},
                        {"comanda", venda.comanda},
                        {"emissao", venda.data},
                        {"planove", venda.plano.codigo},
                        {"resp", venda.pessoa.codigo},
                        {"vendor", venda.vendor.codigo},
                        {"posicao", venda.posicao},
                        {"operacao", venda.operacao},
                        {"davop", vinculo(venda.davOp.codigo)},
                        {"obs", venda.obs.trimmed()},
                        {"nparcelas", venda.nParcelas},
                        {"ecfcod", se(finalizado, venda.ecfCod)},
                        {"ecfcoo", se(finalizado, venda.ecfCoo)},
                        {"ecfccf", se(finalizado, venda.ecfCcf)},
                        {"descacres", venda.total - venda.subtotal},
                        {"total", venda.total},
                        {"produc", 0},
                        {"vinculado", venda.vinculado},
                        {"codsup", venda.codSup},
                        {"coduser", CodUsuarioLogado()},
                        {"codfil", CodFilialAtual()},
                        {"condicao", venda.condicao},
                        {"dtstatus", Agora()},
                        {"dtvalid", se(venda.davOp.dtValid, venda.dtValid)},
                        {"reptante", vinculo(venda.reptante.codigo)},
                        {"itemse", vinculo(venda.itemSe.codigo)},
                        {"previsto", venda.previsto.isValid() ? venda.previsto : naoLiberado},
                        {"userdelivery", 0},
                        {"dtpreventrega", se(venda.dtPrevEntrega > naoLiberado, venda.dtPrevEntrega)}};
    // The payment forms come from a shared table that pairs a column with a member of the sale,
    // read through a pointer to member. A form flagged `noDav` there is stored here without
    // another line of code.
    for (const FormaPrevista& forma : formasPrevistas) {
        if (forma.noDav)
            colunas.push_back({forma.coluna(), venda.*forma.marca});
    }
    return colunas;
}

// Retires the source of a replica within the same transaction, so source and replica cannot both
// stay valid if one of the steps fails.
void substituiOrigem(Banco& banco, const tve_Venda& venda, const VersaoDeDocumento& origem)
{
    // The condition is tested by the update itself. If the source was sold or replaced in the
    // meantime, no row matches and the whole save is refused, the replica's new rows included.
    if (venda.operacao == OperacaoVenda::dav
        && !banco.ExecutaSQL(Sql("UPDATE davpre d SET posicao = 'L' WHERE d.codigo = $1 AND", {venda.davReplicado})
                             + davReplicavel)) {
        throw Erro("Replicação permitida somente para DAV Emitido.");
    }
    origem.confere(banco);
    AvancaVersao(banco, TipoDeDocumento::Dav, {venda.davReplicado});
    // What a cancelled sale had delivered stays so.
    banco.ExecutaSQL("UPDATE entrega e SET posicao = 'C' FROM davpre d WHERE d.codigo = e.davpre AND d.codigo = $1 "
                     "AND (d.nvenda IS NULL OR e.posicao <> 'F')",
                     {venda.davReplicado});
}

} // namespace

bool DavEmitidoAlteravel()
{
    return ConfigLigada("Dav_AlterarEmitido");
}

// Meant for before the editing begins: it passes `true`, so a finished document is let through
// where the setting allows it. It takes no lock, and vnd_GravaDav repeats the test on the locked
// row.
void ExigeDavAlteravel(Banco& banco, int dav)
{
    recusaEncerrado(banco.escalar("SELECT posicao FROM davpre WHERE codigo = $1", {dav}).texto(), true);
}

// Only the plain DAV operation needs the document number; pre-sales and returns get an empty
// answer. The customer `consumidorSemCadastro` is exempt, and a field of nothing but spaces counts
// as missing.
QString FaltaDoClienteDoDav(const tve_Venda& venda)
{
    if (venda.operacao != OperacaoVenda::dav || venda.pessoa.codigo == consumidorSemCadastro
        || !venda.pessoa.cpfCgc.trimmed().isEmpty())
        return {};
    return QString("Não é possível finalizar um DAV sem registro de CPF/CNPJ.\nFavor atualizar o cadastro.\n"
                   "Ou use o cliente %1, com o nome em Observação.")
        .arg(consumidorSemCadastro);
}

// The customer goes first because confereCliente may reload his record, and confereDocumento then
// judges the CPF or CNPJ by the fresh data. The other way round, a record completed at another
// machine would still be refused.
void ConfereDav(Banco& banco, tve_Venda& venda)
{
    confereCliente(banco, venda);
    confereDocumento(banco, venda);
}

// `venda` keeps the incoming code throughout and so tells a new document from a stored one;
// `numerada` is the copy that gets numbers and position and is written.
void vnd_GravaDav(Banco& banco, tve_Venda& venda, const VersaoDeDocumento& aberto)
{
    Transacao transacao(banco);
    ConfereDav(banco, venda);
    // The numbers of a save that fails are given back, so the caller's document takes them only at the end.
    tve_Venda numerada = venda;
    if (venda.codigo != 0) {
        numerada.posicao = conferePosicaoGuardada(banco, venda);
        // The version is compared before it is advanced, since the advance would itself look like
        // a change made by somebody else. The row is already locked by conferePosicaoGuardada.
        aberto.confere(banco);
        AvancaVersao(banco, TipoDeDocumento::Dav, {venda.codigo});
    } else {
        // The seller is tested only on the first save, so a stored document whose seller became
        // inactive later can still be changed.
        vnd_ChecaVendedorInativo(banco, venda.vendor.codigo);
    }
    ExigeCadastrosDaVenda(banco, venda);
    numera(banco, numerada);
    const StatusEmCurso status("Aguarde, salvando os itens...");
    gravaItens(banco, numerada);
    MsgStatus("Aguarde, finalizando...");
    GravaPeloCodigo(banco, "davpre", numerada.codigo, colunasDoDav(numerada));
    // The test is on `venda`, since numera has already given `numerada` a code. A new document has
    // no deliveries to adjust.
    if (venda.codigo != 0) {
        // In this order: a delivery left without goods would be cancelled for good.
        IncluiItensNovosNaEntrega(banco, venda.codigo);
        CancelaEntregaDosItensCancelados(banco, venda.codigo);
    }
    if (numerada.davReplicado > 0)
        substituiOrigem(banco, numerada, aberto);
    transacao.confirma();
    // Only after the commit does the caller get the numbers and the position that was really
    // stored.
    venda = numerada;
}

// Works on documents not yet sold, so their deliveries are cancelled whatever position they are
// in. The supervisor who released it is recorded on both sides.
void vnd_CancelaDav(Banco& banco, int dav, int supervisor)
{
    Transacao transacao(banco);
    // Position and code are tested in the update itself, so a sale made a moment before cannot be
    // overwritten; when no row matches, nothing is cancelled.
    if (!banco.atualiza("davpre", {{"posicao", PosicaoDav::cancelado}, {"codsup", supervisor}, {"dtstatus", Agora()}},
                        {"codigo = $1 AND posicao IN ('A', 'E')", {dav}})) {
        throw Erro("Cancelamento disponível apenas para DAV com posição Aberto ou Emitido.");
    }
    AvancaVersao(banco, TipoDeDocumento::Dav, {dav});
    banco.atualiza("entrega", {{"posicao", PosicaoEntrega::cancelada}, {"dtstatus", Agora()}, {"coduser", supervisor}},
                   {"davpre = $1", {dav}});
    transacao.confirma();
}

void vnd_PassaDavsAOutraVenda(Banco& banco, int cancelada)
{
    // Looks for another sale, not cancelled, that has a line naming the same DAV, and takes the
    // lowest code: with sale 50 cancelled and DAV 7 also in sales 61 and 64, it goes to 61. Only
    // DAVs finished by the cancelled sale, or not finished and without a sale, are moved.
    // `posicaoant` keeps the position from before the finish, so a DAV already 'F' keeps the old
    // value instead of recording 'F'.
    const Resultado passados = banco.AbreSQL(R"(
        UPDATE davpre d
        SET posicao = 'F', posicaoant = CASE d.posicao WHEN 'F' THEN d.posicaoant ELSE d.posicao END, nvenda = o.venda,
            vndcodfil = o.codfil, vndncaixa = o.ncaixa, vndcodoff = o.codoff, ecfcod = o.ecfcod, ecfcoo = o.coo,
            ecfccf = o.ccf
        FROM (SELECT DISTINCT ON (p.codigo) p.codigo, v.codigo AS venda, m.codfil, m.ncaixa, m.codoff, c.ecfcod,
                     coalesce(c.coo, m.codoff) AS coo, c.ccf
              FROM davpre p
              JOIN venda v ON v.data > p.emissao - interval '1 day' -- a till's clock may be slow
                          AND v.davvendido = '1' AND v.cancelado IS NULL AND v.codigo <> $1
              JOIN movpdv m ON m.processo = v.codigo AND m.movto = 'VE'
              LEFT JOIN fc_ecfops c ON c.codvnd = v.codigo
              WHERE p.codigo IN (SELECT x.davpre FROM razaloja r JOIN razaloja_dav x ON x.razaloja = r.chavepri
                                 WHERE r.processo = $1::text)
                AND EXISTS (SELECT FROM razaloja r JOIN razaloja_dav x ON x.razaloja = r.chavepri
                            WHERE r.processo = v.codigo::text AND linha_de_venda(r) AND x.davpre = p.codigo)
              ORDER BY p.codigo, v.codigo) o
        WHERE d.codigo = o.codigo AND (d.posicao = 'F' AND d.nvenda = $1
                                       OR d.posicao IN ('A', 'E', 'V') AND coalesce(d.nvenda, 0) = 0)
        RETURNING d.codigo, d.nvenda)",
                                             {cancelada});
    // The DAVs have all changed hands by now. For each, the deliveries are divided anew, and the
    // receiving sale loses its `davvendido` mark once every DAV its lines name belongs to it. IS
    // DISTINCT FROM also counts a DAV without a sale as not belonging to it.
    for (const Linha& dav : passados) {
        AcertaEntregasDoDav(banco, dav["codigo"].inteiro());
        banco.ExecutaSQL(R"(UPDATE venda SET davvendido = '0'
                            WHERE codigo = $1 AND NOT EXISTS (
                                SELECT FROM razaloja r JOIN razaloja_dav x ON x.razaloja = r.chavepri
                                JOIN davpre d ON d.codigo = x.davpre
                                WHERE r.processo = $1::text AND d.nvenda IS DISTINCT FROM $1))",
                         {dav["nvenda"].inteiro()});
    }
}

// The position is part of the condition, so printing again changes neither the position nor the
// recorded user of a DAV that is past open. The version is not advanced here; a save in progress
// takes the new position from the stored row instead.
void AtuPosicaoEmitido(Banco& banco, int dav)
{
    banco.atualiza("davpre", {{"posicao", PosicaoDav::emitido}, {"coduser", CodUsuarioLogado()}},
                   {"codigo = $1 AND posicao = 'A'", {dav}});
}
