/*
 * Looks up a finished invoice by its key, finds its authorised XML and starts the configured DANFE
 * program on it as a detached process. Returning without a message means only that the program
 * started, not that anything was printed.
 */
#include "nfe/envio/Danfe.h"

#include "core/Configuracao.h"
#include "core/Operador.h"
#include "core/fiscal/SituacaoNFe.h"
#include "nfe/envio/Ambiente.h"
#include "platform/Arquivos.h"

void EmitirDANFE(Banco& banco, const QString& informada, const OpcoesDoDanfe& opcoes)
{
    const QString soAutorizada = "\nSó uma NF-e autorizada tem DANFE.";
    const QString chave = informada.trimmed();
    const auto nota = banco.linha(
        "SELECT f.codigo, f.emissao, f.nfe_sit, c.email FROM fc_nf f LEFT JOIN cliente c ON c.codigo = f.resp "
        "WHERE f.nfe_key = $1 AND f.posicao = 'F' ORDER BY f.codigo",
        {chave});
    if (!nota)
        return MsgAtencao("Não é possível emitir o DANFE."
                          + (chave.isEmpty() ? QString() : "\nNF-e da chave " + chave + " não encontrado.")
                          + soAutorizada);

    // Covers the failures from here on; an invoice that isn't found has already given a mere
    // warning, whatever the option says.
    const auto falha = opcoes.somenteAviso ? MsgAtencao : AbortaComMsg;
    const QString xml =
        ConfiguraUniNFe(banco, (*nota)["codigo"].inteiro()).xmlAutorizado(chave, (*nota)["emissao"].dataHora().date());
    if (!QFileInfo(xml).isFile())
        return falha("Falha na emissão do DANFE.\nArquivo eletrônico XML da NF-e não encontrado."
                     + ((*nota)["nfe_sit"].texto() == SituacaoNFe::autorizada ? QString() : soAutorizada));

    QStringList argumentos{"Arquivo=" + xml, QString("Visualizar=%1").arg(int(opcoes.visualizar)),
                           QString("Imprimir=%1").arg(int(opcoes.imprimir))};
    if (!opcoes.impressora.trimmed().isEmpty())
        argumentos << "Impressora=" + opcoes.impressora.trimmed();
    if (const QString email = (*nota)["email"].texto().trimmed(); email.contains(u'@'))
        argumentos << "Email=" + email;
    // An absolute path in the setting is kept, and a relative one is taken from the system folder.
    // An empty setting gives the folder itself, which `isFile` then turns down.
    const QString programa = QDir(PastaSistema()).absoluteFilePath(LerConfig("NfeUnidanfe").trimmed());
    if (!QFileInfo(programa).isFile() || !QProcess::startDetached(programa, argumentos, PastaSistema()))
        falha("Falha na emissão do DANFE.\nUtilitário UniDANFE não configurado ou inválido.");
}
