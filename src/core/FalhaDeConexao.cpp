#include "core/FalhaDeConexao.h"

QString AvisoDeConexaoPerdida(const ConexaoPerdida& erro)
{
    const QString mensagem = erro.mensagem();
    return mensagem.contains("FATAL:") ? mensagem : mensagem.section(u'\n', 0, 0);
}
