/*
 * Compares the stamps in flagdb with this program and updates the database when it is behind.
 * VERSAO holds the schema number, VERPAF the program version and ESQUEMA a hash of the scripts.
 * The update runs all the scripts and writes the three stamps in one transaction, under a lock
 * that makes other computers wait. Since all scripts run each time, they must bear being run
 * again.
 */
#include "schema/Atualizacao.h"

#include "core/Dados.h"
#include "core/fiscal/CStat.h"
#include "platform/Formatos.h"
#include "platform/Versao.h"
#include "schema/Roteiros.h"

#include <QCryptographicHash>
#include <QVersionNumber>

namespace {

// The order is that of execution: tables before the routines, and data last. It also enters the
// hash, so reordering the scripts makes databases count as old.
QList<Roteiro> roteirosDaAtualizacao()
{
    return QList{LeRoteiro("preparar.sql")} << RoteirosDaPasta("tabelas") << LeRoteiro("conciliar.sql")
                                            << Roteiro{"rotinas/cstat", SqlDasClassesDeCStat()}
                                            << RoteirosDaPasta("rotinas") << RoteirosDaPasta("dados");
}

/// Tells a database made from other files than ours, even when nobody raised the version.
QString resumoDosRoteiros()
{
    QCryptographicHash resumo(QCryptographicHash::Sha256);
    for (const Roteiro& roteiro : roteirosDaAtualizacao())
        resumo.addData(roteiro.texto.toUtf8());
    return QString::fromLatin1(resumo.result().toHex());
}

/// Reads a flag without the routine for it, which an empty or damaged database lacks.
QString carimbo(Banco& banco, const QString& nome)
{
    // Asking a missing flagdb would raise an error, and within the update's transaction PostgreSQL
    // would then refuse all that follows. A missing table gives an empty stamp instead.
    if (!banco.linha("SELECT 1 FROM pg_tables WHERE schemaname = 'public' AND tablename = 'flagdb'"))
        return {};
    return banco.escalar("SELECT valor FROM flagdb WHERE nome = $1", {nome}).texto();
}

void executa(Banco& banco, const Roteiro& roteiro)
{
    try {
        banco.executaRoteiro(roteiro.texto);
    } catch (const ErroSQL& erro) {
        // The promise that nothing was changed holds because the caller runs this in a transaction
        // not yet confirmed.
        throw Erro("Falha ao atualizar a Base de Dados em " + roteiro.nome + ".\n" + erro.motivo()
                   + "\nNada foi alterado.");
    }
}

} // namespace

int VersaoDoBanco(Banco& banco)
{
    return StrToInt2(carimbo(banco, "VERSAO"));
}

// Newer is tested first, so one newer stamp is enough to rule out an update even if the other is
// older. Versions compare by number, so 1.10 is newer than 1.9. The hash is worked out only when
// neither version is behind.
EstadoDoBanco VerificaEsquema(Banco& banco)
{
    const int versao = VersaoDoBanco(banco);
    const auto versaoPaf = QVersionNumber::fromString(carimbo(banco, "VERPAF"));
    const auto programa = QVersionNumber::fromString(VersaoPrograma());
    if (versao > versaoEsquema || versaoPaf > programa)
        return EstadoDoBanco::MaisNovo;
    if (versao < versaoEsquema || versaoPaf < programa || carimbo(banco, "ESQUEMA") != resumoDosRoteiros())
        return EstadoDoBanco::Antigo;
    return EstadoDoBanco::Atual;
}

// True when the schema number matches but the program version or the script hash does not.
bool AtualizadoPorOutraCompilacao(Banco& banco)
{
    return VersaoDoBanco(banco) == versaoEsquema && VerificaEsquema(banco) == EstadoDoBanco::Antigo;
}

void RecusaBancoMaisNovo(Banco& banco, const QString& ateLa)
{
    if (VerificaEsquema(banco) == EstadoDoBanco::MaisNovo) {
        throw Erro(QString("A Base de Dados foi atualizada por uma versão mais nova do programa (%1).\n"
                           "Atualize o programa deste computador, que está na versão %2.")
                       .arg(carimbo(banco, "VERPAF"), VersaoPrograma())
                   + ateLa);
    }
}

void ExigeBancoAtual(Banco& banco)
{
    RecusaBancoMaisNovo(banco);
    if (VerificaEsquema(banco) == EstadoDoBanco::Antigo) {
        throw Erro("A Base de Dados é mais antiga que este programa.\n"
                   "Feche o programa e abra-o novamente para atualizá-la.");
    }
}

void AtualizaBancoDados(Banco& banco, const AoAvancar& aoAvancar)
{
    const auto avanca = [&](const QString& etapa, qsizetype percentual) {
        if (aoAvancar)
            aoAvancar(etapa, static_cast<int>(percentual));
    };

    avanca("Aguardando a vez deste computador", 0);
    Transacao transacao(banco);
    // On a long history one statement builds all new indexes: cut short, it would fail in the same way each time.
    banco.ExecutaSQL("SET LOCAL statement_timeout = 0");
    // The lock belongs to the transaction, so it must be taken inside it and is released when it
    // ends.
    banco.ExecutaSQL("SELECT pg_advisory_xact_lock(hashtext('pdv: atualizacao'))");
    // Checked only once the lock is held, as another computer with a newer program may have
    // updated the database during the wait.
    RecusaBancoMaisNovo(banco);

    const QList<Roteiro> roteiros = roteirosDaAtualizacao();
    for (qsizetype i = 0; i < roteiros.size(); ++i) {
        // Counts the scripts already finished: with 40 scripts, the eleventh starts at 25. The
        // value 100 is left for after the commit.
        avanca(roteiros[i].nome, 100 * i / roteiros.size());
        executa(banco, roteiros[i]);
    }

    // The stamps come after the scripts, which may have just created flagdb, and before the
    // commit, so a failure leaves the old stamps and the update is tried again.
    AcessaFlagDB(banco, "VERSAO", QString::number(versaoEsquema));
    AcessaFlagDB(banco, "VERPAF", VersaoPrograma());
    AcessaFlagDB(banco, "ESQUEMA", resumoDosRoteiros());
    transacao.confirma();
    avanca("Concluído", 100);
}
