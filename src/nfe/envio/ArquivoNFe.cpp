/*
 * Turns a stored invoice into the lines of the text layout and writes them to a file. One NfeTxt
 * passes through the group writers in turn and gathers their lines.
 */
#include "nfe/envio/ArquivoNFe.h"

#include "core/Operador.h"
#include "nfe/envio/txt/Grupos.h"
#include "platform/Arquivos.h"

QStringList LinhasDaNFe(Banco& banco, int nota, const OpcoesDoArquivoNFe& opcoes)
{
    // The order of this table is the order of the groups in the file.
    const struct {
        const char* andamento;
        void (*escreve)(NfeTxt&);
    } grupos[]{
        {"Gerando informações para Bloco B...", NfeTxtGrupoB}, {"Gerando informações para Bloco C...", NfeTxtGrupoC},
        {"Gerando informações para Bloco E...", NfeTxtGrupoE}, {"Gerando informações para Bloco G...", NfeTxtGrupoG},
        {"Gerando informações para Bloco I...", NfeTxtItens},  {"Gerando informações para Bloco W...", NfeTxtGrupoW},
        {"Gerando informações para Bloco X...", NfeTxtGrupoX}, {"Gerando informações para Bloco Y... ", NfeTxtGrupoY},
        {"Gerando informações para Bloco Z...", NfeTxtGrupoZ},
    };
    const StatusEmCurso status("Aguarde...");
    NfeTxt txt(banco, nota, opcoes);
    txt.escreve({"NOTA FISCAL", "1"});
    txt.escreve({"A", "4.00", "NFe"});
    for (const auto& grupo : grupos) {
        MsgStatus(grupo.andamento);
        grupo.escreve(txt);
    }
    return txt.linhas;
}

void GeraArquivoNFeTxt(Banco& banco, int nota, const QString& arquivo, const OpcoesDoArquivoNFe& opcoes)
{
    // Naming a file avoids ConfiguraUniNFe, so the transmitter's folders need not exist then.
    const QString destino =
        arquivo.trimmed().isEmpty() ? ConfiguraUniNFe(banco, nota).envio + "nf.txt" : arquivo.trimmed();
    // Deleted before the lines are built: if that ends the operation, no older invoice is left
    // there to be taken for this one.
    deleteFile2(destino);
    GravaLinhas(destino, LinhasDaNFe(banco, nota, opcoes));
}
