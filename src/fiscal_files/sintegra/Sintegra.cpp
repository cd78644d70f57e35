/*
 * Builds the Sintegra text file of the current store for a period. The request is checked first,
 * the former files are deleted, and one ArquivoSintegra then passes from writer to writer,
 * gathering the lines, the counts by record type and the list of parties. The writers run in the
 * order of a table, with record 90 last because it totals what the others left. The lines go to
 * disk only after the last writer has returned.
 */
#include "fiscal_files/sintegra/Sintegra.h"

#include "core/Configuracao.h"
#include "core/Operador.h"
#include "core/Sessao.h"
#include "fiscal_files/NomeDoArquivo.h"
#include "fiscal_files/RetratoFiscal.h"
#include "fiscal_files/sintegra/Arquivo.h"
#include "platform/Arquivos.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"
#include "platform/Texto.h"

#include <QFileInfo>

namespace {

// Digits beyond the width are cut from the right, so that the number fits its field. A text
// without digits gives 0.
qint64 telefone(const QString& texto, int largura)
{
    return soNumero(texto).left(largura).toLongLong();
}

/// The start of records 10 and 90.
RegistroSintegra doContribuinte(const QString& tipo)
{
    const tContribuinte empresa = ContribuinteNoFisco(PegaFilialAtual());
    return RegistroSintegra(tipo).fCpfCgc(empresa.cnpj).texto(14, soNumero(empresa.inscEst));
}

void r10(ArquivoSintegra& arquivo)
{
    const tContribuinte empresa = ContribuinteNoFisco(PegaFilialAtual());
    RegistroSintegra registro = doContribuinte("10");
    registro.texto(35, empresa.razaoSocial).texto(30, empresa.cidade).texto(2, empresa.uf.toUpper());
    registro.numero(10, telefone(empresa.fone, 10)).fData(arquivo.opcoes.inicio).fData(arquivo.opcoes.fim);
    // The third version of the layout, with all of the taxpayer's operations.
    arquivo.escreve(registro.texto(2, "33").numero(1, arquivo.opcoes.finalidade));
}

void r11(ArquivoSintegra& arquivo)
{
    const tContribuinte empresa = ContribuinteNoFisco(PegaFilialAtual());
    RegistroSintegra registro("11");
    registro.texto(34, empresa.endereco).numero(5, StrToInt2(empresa.numero)).texto(22, empresa.complem);
    registro.texto(15, empresa.bairro).texto(8, rStr(8, soNumero(empresa.cep), u'0'));
    arquivo.escreve(registro.texto(28, LerConfig("CONTABILNOME")).numero(12, telefone(LerConfig("ContabilFone"), 12)));
}

// Each total takes 10 positions, 2 of type and 8 of count, and a type without lines is left out.
// The blanks bring the record to 125 positions however many totals there are, and the last
// position holds the count of records 90.
void r90(ArquivoSintegra& arquivo)
{
    RegistroSintegra registro = doContribuinte("90");
    for (const int tipo : {50, 54, 60, 61, 70, 74, 75}) {
        if (const int linhas = arquivo.contadores.value(tipo))
            registro.numero(2, tipo).numero(8, linhas);
    }
    // Type 99 counts the whole file. This record is not among the lines yet, hence the 1: after 40
    // lines it says 41.
    registro.numero(2, 99).numero(8, arquivo.linhas.size() + 1);
    arquivo.escreve(registro.brancos(125 - registro.linha().size()).numero(1, 1));
}

void Processa(ArquivoSintegra& arquivo)
{
    const OpcoesSintegra& pedido = arquivo.opcoes;
    // The number only feeds the status message. Record 70 has no option of its own and follows
    // r50, and 75 comes after the records whose products it names.
    const std::tuple<int, bool, void (*)(ArquivoSintegra&)> registros[] = {
        {10, true, r10},       {11, true, r11},         {50, pedido.r50, r50}, {54, pedido.r54, r54},
        {60, pedido.r60, r60}, {65, pedido.r60R, r60R}, {61, pedido.r61, r61}, {70, pedido.r50, r70},
        {74, pedido.r74, r74}, {75, pedido.r75, r75},   {90, true, r90},
    };
    // Has to stay alive through the loop, so that all the writers read the same snapshot.
    const RetratoFiscal retrato(arquivo.banco);
    for (const auto& [numero, pedido, escritor] : registros) {
        if (!pedido)
            continue;
        MsgStatus(arquivo.andamento = QString("Aguarde, processando registro %1...").arg(numero), 0);
        escritor(arquivo);
    }
}

void confere(const OpcoesSintegra& opcoes, const QFileInfo& destino)
{
    if (!destino.absoluteDir().exists() || destino.isDir())
        AbortaComMsg("O diretório (caminho, pasta) informado no arquivo não existe ou é inválido.");
    ExigeArquivoDeTexto(opcoes.arquivo);
    if (opcoes.inicio > opcoes.fim)
        AbortaComMsg("Data inicial não pode ser maior que final.");
    if (opcoes.fim > Hoje())
        AbortaComMsg("O período informado não pode ser maior que data atual.");
}

} // namespace

void GeraSintegra(Banco& banco, const OpcoesSintegra& opcoes)
{
    const QFileInfo destino(opcoes.arquivo.trimmed());
    // Comes before the deletions, so a refused request leaves the former files in place.
    confere(opcoes, destino);
    const QString terceiros = destino.absolutePath() + "/Prosoft_Terceiros.txt";
    const StatusEmCurso status("Aguarde, apagando arquivo anterior...");
    deleteFile2(destino.absoluteFilePath());
    deleteFile2(terceiros);

    MsgStatus("Processando...");
    try {
        ArquivoSintegra arquivo(banco, opcoes);
        Processa(arquivo);
        if (!arquivo.terceiros.isEmpty())
            GravaLinhas(terceiros, arquivo.terceiros);
        // Written last, so a failure in an earlier step can have left only the list of parties,
        // which the catch removes.
        GravaLinhas(destino.absoluteFilePath(), arquivo.linhas);
    } catch (const std::exception&) {
        QFile::remove(terceiros);
        MsgAtencao("Ocorrência de falha durante o processo.");
        throw;
    }
}
