#include "nfe/support/TransmissorDeTeste.h"

#include "core/Configuracao.h"
#include "platform/Arquivos.h"

TransmissorDeTeste::TransmissorDeTeste()
{
    for (const QString& pasta : {envio(), retorno(), backup()})
        CriaPasta(pasta);
    GravaConfig(
        {{"NfeInstal", m_pasta.path()}, {"NfeEnvio", envio()}, {"NfeRetorno", retorno()}, {"NfeBackup", backup()}});
}
