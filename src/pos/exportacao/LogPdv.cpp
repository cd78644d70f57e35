/*
 * The delete and the insert share one transaction, so other sessions do not see the till without
 * its row. The marker of a failed job is sent after the commit, so a slow transfer holds no row
 * locks.
 */
#include "pos/exportacao/LogPdv.h"

#include "core/FtpSuporte.h"
#include "core/Sessao.h"
#include "platform/Arquivos.h"
#include "platform/Relogio.h"

namespace {

void avisaOSuporte(const LogPdv& log)
{
    if (!FtpConfigurado())
        return;
    const QString nome = QString("%1_%2_serie%3.err").arg(log.tipo, PegaFilialAtual().fantasia).arg(log.serie);
    // A slash in the name would be taken for a folder; only the name is changed, not the path
    // before it.
    const QString marcador = PastaTemp() + QString(nome).replace(u'/', u'-');
    GravaLinhas(marcador, {"s"});
    EnviaArquivosFTP({marcador}, "syserros");
    DesconectaFTP();
}

} // namespace

void RegistraLogPdv(Banco& banco, const LogPdv& log)
{
    // With serie 0, caixa 5 and numeros 4 and 5, this removes the rows of till 5 and those of
    // serie 0 whose ncaixa is 0, 4 or 5.
    Transacao transacao(banco);
    // A series is one till's. Those without any have their numbers alone, and an older row has not even that.
    banco.enfileira(R"(DELETE FROM sys_pdvlog
                       WHERE codfil = $1
                         AND (ncaixa = $3 AND $3 <> 0 OR serie = $2 AND ($2 <> 0 OR ncaixa = 0 OR ncaixa = ANY($4))))",
                    {CodFilialAtual(), log.serie, log.caixa, log.numeros});
    banco.enfileira(SqlInsere("sys_pdvlog",
                              {{"codfil", CodFilialAtual()},
                               {"serie", log.serie},
                               {"ncaixa", log.caixa},
                               {"descricao", log.tipo},
                               {"tipo", log.ok},
                               {"datahora", Hoje()},
                               {"pendente", log.pendente},
                               {"coduser", CodUsuarioLogado()}}));
    transacao.confirma();
    if (!log.ok)
        avisaOSuporte(log);
}
