#include "core/GravacaoEmDuvida.h"

#include "platform/Arquivos.h"
#include "platform/Banco.h"

#include <QScopedValueRollback>
#include <QSysInfo>
#include <QUuid>

void GravacaoEmDuvida::marca(Banco& banco, const QString& tipo)
{
    m_flag = QStringList{"GRAVACAO", tipo, QSysInfo::machineHostName(), PastaSistema()}.join(u' ');
    m_marca = QUuid::createUuid().toString();
    banco.enfileira("SELECT usp_wflagdb($1, $2)", {m_flag, m_marca});
}

bool GravacaoEmDuvida::foiGravada(Banco& banco)
{
    if (m_marca.isEmpty())
        return false;
    // Whoever asks tells the operator, so the connection has nothing left to tell, and its next commit forgets it.
    Transacao transacao = [&] {
        const QScopedValueRollback semAviso(banco.reabreAoTentar, false);
        banco.novaTentativa();
        return Transacao(banco);
    }();
    // A write, because a query would not wait.
    const QString gravada = banco
                                .escalar(R"(INSERT INTO flagdb AS f (nome) VALUES (upper(trim($1)))
                                             ON CONFLICT (nome) DO UPDATE SET valor = f.valor RETURNING valor)",
                                         {m_flag})
                                .texto();
    transacao.confirma();
    return gravada == std::exchange(m_marca, {});
}
