/*
 * Finds out whether the till stopped in the middle of a sale, by a marker file and the last row of
 * its movements. Both must agree, and a marker without an unfinished sale is deleted. Separately,
 * the supervisor and reason of an interrupted sale are copied to the server.
 */
#include "pos/RestauraUltVenda.h"

#include "core/Dados.h"
#include "core/Sessao.h"
#include "platform/Arquivos.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"
#include "till_state/Modo.h"

#include <QFileInfo>

tRestauraUltVenda::tRestauraUltVenda(BaseOffLine& dmECF)
    : m_dmECF(dmECF)
    , m_arquivo(PastaSistema() + "UltVenda.ini")
{
}

void tRestauraUltVenda::GravaPonto()
{
    // The pending check looks only at whether the file exists, not at the time in it.
    GravaLinhas(m_arquivo, {FormataDataHora(Agora())});
}

void tRestauraUltVenda::LimpaPonto()
{
    deleteFile2(m_arquivo);
}

bool tRestauraUltVenda::SemVendaPendente()
{
    if (!QFileInfo::exists(m_arquivo))
        return true;
    const auto ultima = m_dmECF.movpdv.ultima();
    // Only the last movement counts: any later row means that the till has moved on.
    if (ultima && ultima->movto == MovtoCaixa::venda && ultima->especie == Especie::naoFinalizada)
        return false;
    LimpaPonto();
    return true;
}

void MarcaVendaInterrompidaServidor(Banco& banco, const MovpdvDbf& marca)
{
    if (!EstaOnLine())
        return;
    // Returns and settlements number their rows from other sequences, so the process alone does not tell a sale's.
    const Sql daVenda("m.ncaixa = $1 AND m.especie = 'NN' AND m.codfil = $2 AND m.controle = $3 "
                      "AND m.movto IN ('VE', 'VE-')",
                      {marca.ncaixa, CodFilialAtual(), marca.controle});
    const int venda = banco
                          .escalar(Sql("SELECT max(v.codigo) FROM venda v JOIN movpdv m ON m.processo = v.codigo "
                                       "WHERE v.codoff = $1 AND",
                                       {marca.codigo})
                                   + daVenda)
                          .inteiro();
    // Nothing at the server matches, so there is nothing to mark.
    if (venda == 0)
        return;
    const SemEsperarTravas semEsperar(banco);
    // The movement rows and the sale are marked together or not at all.
    Transacao transacao(banco);
    banco.ExecutaSQL(Sql("UPDATE movpdv m SET codsup = $1, motivo = $2 WHERE m.processo = $3 AND",
                         {marca.codsup, marca.motivo, venda})
                     + daVenda);
    banco.ExecutaSQL("UPDATE venda SET codsup = $1 WHERE codigo = $2", {marca.codsup, venda});
    transacao.confirma();
}
