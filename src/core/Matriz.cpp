/*
 * A registry name selects the setting that can release it; an unknown name throws, and otherwise a
 * missing head office, being the head office or that setting is enough.
 */
#include "core/Matriz.h"

#include "core/Configuracao.h"
#include "core/Sessao.h"
#include "platform/Texto.h"

bool checkCadDescart(const QString& cadastro)
{
    static const QMap<QString, QString> chaveQueLibera = {
        {"PESSOAS", "QuorNoPessoas"},
        {"ESTOQUE", "QuorNoEst"},
        {"VENDOR", "QuorNoVendores"},
        {"USUARIO", "QuorNoUsuarios"},
    };
    const QString chave = chaveQueLibera.value(cadastro.trimmed().toUpper());
    if (chave.isEmpty())
        throw Erro("Parâmetro inválido em \"checkCadDescart\".");

    // Both CNPJs are reduced to digits, so punctuation makes no difference.
    const QString matriz = soNumero(LerConfig("QuorCgcOrigem"));
    return matriz.isEmpty() || matriz == soNumero(DadosEmpresa().cnpj) || ConfigLigada(chave);
}
