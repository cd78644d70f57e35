#include "nfe/envio/NotaEmEnvio.h"

NotaEmEnvio::NotaEmEnvio(Banco& banco, int nota)
    : m_banco(banco)
    , m_nota(nota)
{
    if (!banco.escalar("SELECT pg_try_advisory_lock(hashtext('fc_nf'), $1)", {nota}).logico())
        throw Erro("A Nota Fiscal está sendo enviada ou alterada em outra estação.\nAguarde e tente novamente.");
    m_conexao.emplace(banco);
}

NotaEmEnvio::~NotaEmEnvio()
{
    m_conexao.reset();
    try {
        if (m_banco.conectado())
            m_banco.ExecutaSQL("SELECT pg_advisory_unlock(hashtext('fc_nf'), $1)", {m_nota});
    } catch (const Erro&) {
        // A lost connection takes its locks with it.
    }
}

void ExigeNotaForaDeEnvio(Banco& banco, int nota)
{
    // Shared, so that two savings wait for each other's row instead of being taken for a sending.
    if (!banco.escalar("SELECT pg_try_advisory_xact_lock_shared(hashtext('fc_nf'), $1)", {nota}).logico())
        throw Erro("A Nota Fiscal está sendo enviada à SEFAZ e não pode ser alterada.");
}
