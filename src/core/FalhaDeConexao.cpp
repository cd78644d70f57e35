#include "core/FalhaDeConexao.h"

QString AvisoDaFalha(const Erro& erro)
{
    const QString mensagem = erro.mensagem();
    const bool perdida = dynamic_cast<const ConexaoPerdida*>(&erro) && !mensagem.contains("FATAL:");
    return perdida ? mensagem.section(u'\n', 0, 0) : mensagem;
}
