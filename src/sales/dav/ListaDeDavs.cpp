/*
 * Builds the query and the filters for a list of DAVs, and guards what is done to one of them.
 * ConsultaDeDavs joins dates, store, chosen filter, position and logged seller into one condition
 * over davpre r, the alias that the filters' conditions also use. The actions read the DAV afresh,
 * refuse by its position, ask the user or a supervisor, and only then write. The functions for
 * replication write nothing: they only find, authorize and confirm.
 */
#include "sales/dav/ListaDeDavs.h"

#include "core/Configuracao.h"
#include "core/Motivo.h"
#include "core/Operador.h"
#include "core/Sessao.h"
#include "platform/Formatos.h"
#include "sales/dav/Dav.h"

namespace {

struct DavListado {
    QString posicao;
    QString numero;
    QString nome; ///< "DAV nº 12 - MARIA - R$ 35,00"
};

// The customer is a left join, so a DAV whose customer has no record is still found; an unknown
// code ends the operation. The name shows the printed number, codoff, whereas dav is the key,
// codigo.
DavListado leDav(Banco& banco, int dav)
{
    const auto linha = banco.linha("SELECT d.posicao, d.codoff, nome_no_dav(d, c) AS nome, d.total "
                                   "FROM davpre d LEFT JOIN cliente c ON c.codigo = d.resp WHERE d.codigo = $1",
                                   {dav});
    if (!linha)
        AbortaComMsg("Registro não encontrado.");
    const QString numero = (*linha)["codoff"].texto();
    return {(*linha)["posicao"].texto(), numero,
            "DAV nº " + numero + " - " + (*linha)["nome"].texto().trimmed() + " - R$ "
                + CurrToStr2((*linha)["total"].valor())};
}

QString semDav(int numero)
{
    return QString("Registro de DAV nº %1 não encontrado.").arg(numero);
}

int exigeSupervisor(const QString& operacao)
{
    const int supervisor = SolicitaLiberacaoSupervisor(operacao);
    if (supervisor == 0)
        AbortaComMsg("Acesso de supervisão não liberado.");
    return supervisor;
}

} // namespace

FiltrosDeLista FiltrosDosDavs()
{
    using enum FiltroDeLista::Pede;
    FiltrosDeLista filtros{
        {"Nenhum"},
        {"Cliente", Codigo, "r.resp = $1", Dados::tPessoa, "cliente.codigo IN (SELECT resp FROM davpre)"},
        {"Faixa de Valores", Valores, "r.total BETWEEN $1 AND $2"},
        {"Número", Codigo, "r.codoff = $1"},
        {"Operador", Codigo, "r.coduser = $1", Dados::tUsers}};
    // A user bound to a seller gets no seller filter, since ConsultaDeDavs already holds the list
    // to that seller.
    if (tConfig::UsaVendedor() && VendedorUsuarioLogado() == 0)
        filtros.push_back({"Vendedor", Codigo, "r.vendor = $1", Dados::tFunario});
    if (tConfig::AtPedInfoRep())
        filtros.push_back({"Representante", Codigo, "r.reptante = $1", Dados::tPessoa,
                           "cliente.codigo IN (SELECT reptante FROM davpre)"});
    return filtros;
}

Sql ConsultaDeDavs(const PesquisaDeDavs& pesquisa)
{
    if (pesquisa.inicio > pesquisa.fim)
        AbortaComMsg("Data inicial não pode ser maior que final.");
    // The upper limit is the day after fim, left out, because emissao carries a time: with both
    // dates on 10 March, a DAV issued that day at 23:59 counts and one at 00:00 on the 11th
    // doesn't.
    Sql condicao{"r.emissao >= $1 AND r.emissao < $2", {pesquisa.inicio, pesquisa.fim.addDays(1)}};
    condicao.e({"r.codfil = $1 AND r.operacao IN ('DAV', 'DD')", {CodFilialAtual()}}).e(pesquisa.filtro.condicao());
    if (!pesquisa.posicao.isEmpty())
        condicao.e({"r.posicao = $1", {pesquisa.posicao}});
    if (VendedorUsuarioLogado() > 0)
        condicao.e({"r.vendor = $1", {VendedorUsuarioLogado()}});

    // Rows of 'DD' take a fixed name, the others that of their davop. The service and
    // representative columns exist only with their settings on, so readers must take columns by
    // name, not by position.
    Sql colunas = R"(SELECT r.codigo, r.codoff, r.emissao,
                            CASE r.operacao WHEN 'DD' THEN 'Devolução' ELSE d.nome END AS desc_operacao,
                            r.posicao, r.condicao, r.resp || '.' || nome_no_dav(r, c) AS nome,)";
    if (tConfig::Servico())
        colunas += "se.codigo AS codse, se.modelo AS servico,";
    colunas += "r.descacres, r.total, vd.nfce_num, vd.nfce_ser,";
    if (tConfig::AtPedInfoRep())
        colunas += "r.reptante, rep.nome AS reptantenome,";
    return colunas + R"(r.ecfcoo, ecf.serial AS ecf, fu.codigo || '.' || fu.nome AS vendedorfinal
        FROM davpre r
        LEFT JOIN cliente c ON c.codigo = r.resp
        LEFT JOIN davop d ON d.codigo = r.davop
        LEFT JOIN fc_ecf ecf ON ecf.codigo = r.ecfcod
        LEFT JOIN cliente rep ON rep.codigo = r.reptante
        LEFT JOIN venda vd ON vd.codigo = r.nvenda
        LEFT JOIN at_pedido ve ON ve.codigo = r.nvenda
        LEFT JOIN at_funario fu ON fu.codigo = ve.funario
        LEFT JOIN itemse se ON se.codigo = r.itemse)"
        + condicao.comoWhere() + "ORDER BY r.codigo";
}

QString DavsApartados(const QString& posicao)
{
    if (posicao == PosicaoDav::cancelado)
        return "Cancelados";
    return posicao == PosicaoDav::substituido || posicao == PosicaoDav::replicado ? "Replicados" : "";
}

void MudaPosicaoDoDav(Banco& banco, int dav, const QString& posicao)
{
    const QStringList manuais{PosicaoDav::aberto, PosicaoDav::devolvido, PosicaoDav::pendente};
    const QString recusa = "Disponível somente para DAV em posição Aberto, Devolvido ou Pendente.";
    const DavListado listado = leDav(banco, dav);
    if (!manuais.contains(listado.posicao))
        AbortaComMsg(recusa);
    if (!PerguntaSimNao("Confirma atualização da posição para DAV nº " + listado.numero + "?"
                        + (posicao == PosicaoDav::aberto
                               ? ""
                               : "\nEnquanto não voltar a Aberto, o caixa não o encontra para cobrar.")))
        throw Abortado();
    Transacao transacao(banco);
    // The position is tested again within the update, as it may have changed while the question
    // was open. No row updated then means a refusal, before the version advances or anything is
    // confirmed.
    if (!banco.atualiza("davpre", {{"posicao", posicao}}, {"codigo = $1 AND posicao = ANY ($2)", {dav, manuais}}))
        AbortaComMsg(recusa);
    AvancaVersao(banco, TipoDeDocumento::Dav, {dav});
    transacao.confirma();
}

void SolicitaCancelamentoDoDav(Banco& banco, int dav)
{
    const DavListado listado = leDav(banco, dav);
    if (!QStringList{PosicaoDav::aberto, PosicaoDav::emitido}.contains(listado.posicao))
        AbortaComMsg("Cancelamento disponível apenas para DAV com posição Aberto ou Emitido.");
    // The right to cancel is checked on the supervisor who released it, not on the logged user.
    // The reason is asked before the transaction opens, so that no dialog holds it open.
    const int supervisor = exigeSupervisor("Cancelamento de DAV.|" + listado.nome);
    if (!UsuarioTemAcesso("nSuperCancelarVenda", supervisor))
        AbortaComMsg("Supervisor não autorizado a cancelar DAV");
    const Motivo motivo = SolicitaMotivo(dav, "DAVPRE");
    {
        const StatusEmCurso status("Aguarde...");
        Transacao transacao(banco);
        // The reason and the cancellation share one transaction, so neither is stored without the
        // other.
        GravaMotivo(banco, motivo);
        vnd_CancelaDav(banco, dav, supervisor);
        transacao.confirma();
    }
    Alo(" Cancelamento concluído ");
}

bool SomenteReplica(Banco& banco, int dav)
{
    // The select list is empty because only the row's existence counts. davReplicavel is spliced
    // in as a condition, so davpre keeps the alias d here, as in ConfirmaReplicacao.
    return banco.linha(Sql("SELECT FROM davpre d WHERE d.codigo = $1 AND d.posicao <> 'E' AND", {dav}) + davReplicavel)
        .has_value();
}

int DavDoNumero(Banco& banco, int numero)
{
    // Where a number repeats, the highest codigo wins. Without a match max still gives one row,
    // holding null, which is read as 0 and refused below. Rows of 'DD' aren't looked up.
    const int dav =
        banco
            .escalar("SELECT max(codigo) FROM davpre WHERE codoff = $1 AND operacao = 'DAV' AND codfil = $2",
                     {numero, CodFilialAtual()})
            .inteiro();
    if (dav == 0)
        AbortaComMsg(semDav(numero));
    return dav;
}

void AutorizaReplicacao()
{
    // exigeSupervisor runs first, as the argument, so the right to replicate is checked on the
    // supervisor who gave the release. With the setting off nobody is asked.
    if (ConfigLigada("Dav_SupervisaoReplicar"))
        VerificaAcesso("nDavPermiteReplicar", exigeSupervisor("Replicar DAV."));
}

void ConfirmaReplicacao(Banco& banco, int dav)
{
    // The entrega column tells whether the DAV has a delivery in a position other than 'C' or 'F';
    // the question then warns that it will be cancelled.
    const auto origem =
        banco.linha(Sql("SELECT d.codoff, d.emissao, nome_no_dav(d, c) AS nome, d.total, d.posicao,") + davReplicavel
                    + Sql(R"(AS replicavel,
                                             EXISTS (SELECT FROM entrega
                                                     WHERE davpre = d.codigo AND posicao NOT IN ('C', 'F')) AS entrega
                                             FROM davpre d JOIN cliente c ON c.codigo = d.resp WHERE d.codigo = $1)",
                          {dav}));
    if (!origem)
        AbortaComMsg(semDav(dav));
    const QString posicao = (*origem)["posicao"].texto();
    if (!(*origem)["replicavel"].logico()) {
        // The plus binds tighter than the conditional, so the hint to print joins only the second
        // message.
        AbortaComMsg(posicao == PosicaoDav::substituido ? "DAV já replicado."
                                                        : QString("Replicação permitida somente para DAV Emitido.")
                             + (posicao == PosicaoDav::aberto ? "\nImprima-o antes (F8)." : ""));
    }
    if (!PerguntaSimNao("Confirma replicação do DAV ?\n\n    Número:  " + (*origem)["codoff"].texto()
                        + "\n    Emissão:  " + FormataDataHora((*origem)["emissao"].dataHora())
                        + "\n    Valor:  " + CurrToStr2((*origem)["total"].valor())
                        + "\n    Nome:  " + (*origem)["nome"].texto() + "\n\nO novo DAV substitui este, que é encerrado"
                        + ((*origem)["entrega"].logico() ? " com a sua entrega cancelada." : "."))) {
        throw Abortado();
    }
}
