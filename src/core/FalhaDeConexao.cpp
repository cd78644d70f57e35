#include "core/FalhaDeConexao.h"

QString AvisoDaFalha(const Erro& erro)
{
    const QString mensagem = erro.mensagem();
    // One that is starting or stopping refuses too, and is as good as gone.
    const bool iniciando =
        mensagem.contains("the database system is ") || mensagem.contains("o sistema de banco de dados ");
    // Without a password the driver gives up by itself, since the server asks for one.
    const bool recusada = (mensagem.contains("FATAL:") && !iniciando) || mensagem.contains("fe_sendauth");
    const bool perdida = dynamic_cast<const ConexaoPerdida*>(&erro) && !recusada;
    return perdida ? mensagem.section(u'\n', 0, 0) : mensagem;
}
