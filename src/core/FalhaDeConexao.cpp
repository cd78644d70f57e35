#include "core/FalhaDeConexao.h"

QString AvisoDaFalha(const Erro& erro)
{
    const QString mensagem = erro.mensagem();
    // One that is starting or stopping refuses too, and is as good as gone.
    const bool recusada = mensagem.contains("FATAL:") && !mensagem.contains("the database system is ");
    const bool perdida = dynamic_cast<const ConexaoPerdida*>(&erro) && !recusada;
    return perdida ? mensagem.section(u'\n', 0, 0) : mensagem;
}
