/*
 * Finds out whether somebody else changed a document between its opening here and its saving. A
 * holder reads the version in `docversao`, asks `confere` before writing and calls `avanca` in the
 * transaction that writes. A version is the number of the transaction that made the change, so
 * versions are compared for equality, not for order. A document with no row there has no change
 * noted, and its version is read as 0.
 */
#include "core/VersaoDeDocumento.h"

#include "core/Operador.h"
#include "core/Sessao.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"

namespace {

/// `docversao.tipo`.
QString nomeDe(TipoDeDocumento tipo)
{
    switch (tipo) {
    case TipoDeDocumento::Dav:
        return "DAV";
    case TipoDeDocumento::Pedido:
        return "PEDIDO";
    case TipoDeDocumento::Compra:
        return "COMPRA";
    case TipoDeDocumento::MovInterna:
        return "MOVINT";
    case TipoDeDocumento::NotaFiscal:
        return "NF";
    }
    // A new type of document needs its own case above, as reaching this point is undefined
    // behaviour.
    Q_UNREACHABLE();
}

// The LEFT JOIN keeps a change whose user is no longer registered; an inner join would hide it
// from `confere`.
std::optional<Linha> ultimaMudanca(Banco& banco, TipoDeDocumento tipo, int codigo)
{
    return banco.linha(
        "SELECT v.versao, v.dtstatus, u.nome FROM docversao v LEFT JOIN usuario u ON u.codigo = v.coduser "
        "WHERE v.tipo = $1 AND v.codigo = $2",
        {nomeDe(tipo), codigo});
}

} // namespace

VersaoDeDocumento::VersaoDeDocumento(Banco& banco, TipoDeDocumento tipo, int codigo)
    : m_tipo(tipo)
    , m_codigo(codigo)
{
    if (const auto mudanca = ultimaMudanca(banco, tipo, codigo))
        m_lida = (*mudanca)["versao"].inteiroLongo();
}

QMap<int, VersaoDeDocumento> VersaoDeDocumento::leVarias(Banco& banco, TipoDeDocumento tipo, const QList<int>& codigos)
{
    QMap<int, VersaoDeDocumento> versoes;
    // Each code is entered first, as the query returns no row for a document without noted
    // changes, and that one too must know its type and code.
    for (const int codigo : codigos) {
        versoes[codigo].m_tipo = tipo;
        versoes[codigo].m_codigo = codigo;
    }
    for (const Linha& linha : banco.AbreSQL(
             "SELECT codigo, versao FROM docversao WHERE tipo = $1 AND codigo = ANY ($2)", {nomeDe(tipo), codigos}))
        versoes[linha["codigo"].inteiro()].m_lida = linha["versao"].inteiroLongo();
    return versoes;
}

void VersaoDeDocumento::confere(Banco& banco) const
{
    if (m_codigo == 0)
        return;
    const auto mudanca = ultimaMudanca(banco, m_tipo, m_codigo);
    if (!mudanca)
        return;
    const qint64 versao = (*mudanca)["versao"].inteiroLongo();
    // The holder's own change is no conflict: with 100 read and 120 written here, a stored 100
    // (the change was undone) or 120 passes, and 130 ends the operation.
    if (versao == m_lida || versao == m_minha)
        return;
    AbortaComMsg("Este documento foi alterado por " + (*mudanca)["nome"].texto().trimmed() + " em "
                 + FormataDataHora((*mudanca)["dtstatus"].dataHora())
                 + ", depois de aberto aqui.\nNada foi gravado. Abra-o novamente para ver a alteração.");
}

void VersaoDeDocumento::avanca(Banco& banco)
{
    if (m_codigo == 0)
        return;
    const Linha agora = banco.AbreSQL("SELECT txid_current() AS minha, (SELECT versao FROM docversao "
                                      "WHERE tipo = $1 AND codigo = $2) AS gravada",
                                      {nomeDe(m_tipo), m_codigo})[0];
    // With 100 read, 120 written before and 130 running now, a stored 120 shows that the earlier
    // change was kept, so it becomes the version read. If 130 is then undone, `confere` still
    // accepts 120. Had 120 been undone, 100 would stay as the version read. A second call in the
    // same transaction alters neither number.
    const qint64 nova = agora["minha"].inteiroLongo();
    // Should this change be undone, the holder's last one stands again.
    if (m_minha != nova && agora["gravada"].inteiroLongo() == m_minha)
        m_lida = m_minha;
    m_minha = nova;
    AvancaVersao(banco, m_tipo, {m_codigo});
}

// The GROUP BY also drops repeated codes, because PostgreSQL refuses an ON CONFLICT update that
// touches the same row twice in one statement. An empty list writes nothing.
void AvancaVersao(Banco& banco, TipoDeDocumento tipo, const QList<int>& codigos)
{
    // The transaction's number tells each change apart, also from one that was undone. The codes are sorted, as two
    // people may change the same documents at once.
    banco.ExecutaSQL(R"(INSERT INTO docversao (tipo, codigo, versao, coduser, dtstatus)
                        SELECT $1, codigo, txid_current(), $3, $4 FROM unnest($2::integer[]) d (codigo)
                        GROUP BY codigo ORDER BY codigo
                        ON CONFLICT (tipo, codigo) DO UPDATE
                        SET versao = excluded.versao, coduser = excluded.coduser, dtstatus = excluded.dtstatus)",
                     {nomeDe(tipo), codigos, CodUsuarioLogado(), Agora()});
}
