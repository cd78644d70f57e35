#include "core/FalhaDeConexao.h"

QString AvisoDaFalha(const Erro& erro)
{
    const QString mensagem = erro.mensagem();
    // One that is starting or stopping refuses too, and is as good as gone.
    const bool iniciando =
        mensagem.contains("the database system is ") || mensagem.contains("o sistema de banco de dados ");
    // Without a password, or with a server that can't prove to be itself, the driver gives up by itself.
    const bool recusada = (mensagem.contains("FATAL:") && !iniciando) || mensagem.contains("fe_sendauth")
        || mensagem.contains("channel binding");
    const bool perdida = dynamic_cast<const ConexaoPerdida*>(&erro) && !recusada;
    return perdida ? mensagem.section(u'\n', 0, 0) : mensagem;
}
