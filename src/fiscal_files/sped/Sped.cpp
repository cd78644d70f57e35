/*
 * Produces a SPED text file in two passes over one shared GeracaoSped: reuneDocumentos collects
 * the documents store by store, then the blocks of the chosen kind of file are written in a fixed
 * order. GeraSped makes the checks first, preparaEProcessa readies the database and opens the
 * output, and processa does the two passes. Errors found while collecting stop the work before the
 * first block and travel back as a list, which GeraSped saves.
 */
#include "fiscal_files/sped/Sped.h"

#include "core/Configuracao.h"
#include "core/Operador.h"
#include "fiscal_files/Escrituracao.h"
#include "fiscal_files/NomeDoArquivo.h"
#include "fiscal_files/RetratoFiscal.h"
#include "fiscal_files/sped/ApuracaoPisCof.h"
#include "fiscal_files/sped/Conferencias.h"
#include "platform/Arquivos.h"
#include "platform/Relogio.h"

namespace {

constexpr int anoDoUltimoLeiaute = 2019;

void reuneDocumentos(GeracaoSped& sped)
{
    p0140(sped);
    // Taken by non-const reference, so what the readers set in a store stays in the list from
    // which sC000 picks stores by TemBlocoC.
    for (t0140& loja : sped.Lista0140) {
        pC100(sped, loja);
        pC350(sped, loja);
        pC400(sped, loja);
        if (!sped.opcoes.ModoPaf)
            pC500(sped, loja);
        pD100(sped, loja);
        pD500(sped, loja);
        if (sped.Contribuicoes)
            pF110_fEscrit(sped, loja);
    }
}

void sC000(GeracaoSped& sped)
{
    sped.blocoPorFilial('C', &t0140::TemBlocoC, [&](const t0140& loja) {
        sC100(sped, loja);
        sC350(sped, loja);
        sC400(sped, loja);
        sC500(sped, loja);
    });
}

void escreveIcms(GeracaoSped& sped)
{
    // These three run before the first block is written, so whatever they add to sped is already
    // there for sBloco0.
    pH001(sped);
    pK001(sped);
    p1600(sped);

    sBloco0(sped);
    if (sped.icmsDesde(13))
        sped.arquivo.bloco('B', false);
    sC000(sped);
    sD000(sped);
    sBlocoE(sped);
    // The start of the period decides: one that begins on 31 December 2010 gets no block G, even
    // if it ends in 2011.
    if (sped.DataIni.year() >= 2011)
        sped.arquivo.bloco('G', false);
    sH001(sped);
    sK001(sped);
    s1001(sped);
}

void escreveContribuicoes(GeracaoSped& sped, const ApuracaoPisCof& apuracao)
{
    sBloco0(sped);
    sped.arquivo.bloco('A', false);
    sC000(sped);
    sD000(sped);
    sF000(sped);
    if (sped.DataIni >= QDate(2013, 7, 1))
        sped.arquivo.bloco('I', false);
    sM100(sped, apuracao);
    s1100(sped, apuracao);
}

QStringList processa(Banco& banco, const OpcoesSped& opcoes, EscritorSped& arquivo)
{
    // Stays alive until the function returns, so both passes read the same snapshot.
    const RetratoFiscal retrato(banco);
    GeracaoSped sped(banco, opcoes, arquivo);
    reuneDocumentos(sped);
    if (!sped.listaErros.isEmpty())
        return sped.listaErros;

    // An ICMS/IPI file needs it too: its entries show which of them give no credit.
    const ApuracaoPisCof apuracao = pM100(sped);
    if (opcoes.Contribuicoes)
        escreveContribuicoes(sped, apuracao);
    else
        escreveIcms(sped);
    arquivo.p9999();
    if (opcoes.RelPisCof)
        sRelPisCof(opcoes.ArquivoRelPisCof, apuracao);
    return {};
}

QStringList preparaEProcessa(Banco& banco, const OpcoesSped& opcoes)
{
    const StatusEmCurso status("Verificando Escrituração Fiscal (Entrada/Saída)...");
    // This and the UPDATE below have to come before processa takes its snapshot, or the file would
    // be read from the data as it was.
    Escrit_ReescrituraPeriodo(banco, opcoes.inicio, opcoes.fim);

    MsgStatus("Removendo arquivo anterior...");
    // Otherwise a run without errors would leave the previous run's list behind.
    deleteFile2(ArquivoDeErrosDoSped());
    EscritorSped arquivo(opcoes.arquivo.trimmed());

    MsgStatus("Ajustando parâmetros...");
    banco.ExecutaSQL("UPDATE estoque SET tipo = '00' WHERE tipo = ''");

    MsgStatus("Processando...");
    return processa(banco, opcoes, arquivo);
}

} // namespace

void ConferePeriodoDoSped(QDate inicio, QDate fim)
{
    // A period that starts today or lasts a single day passes, and fim may lie in the future.
    if (inicio > Hoje())
        AbortaComMsg("Data inicial não pode ser maior que data atual.");
    if (inicio > fim)
        AbortaComMsg("Data inicial não pode ser maior que final.");
}

QStringList GeraSped(Banco& banco, const OpcoesSped& opcoes)
{
    ConferePeriodoDoSped(opcoes.inicio, opcoes.fim);
    ExigeArquivoDeTexto(opcoes.arquivo);
    VerificaSerieExclusa(banco, opcoes.inicio, opcoes.fim);
    if (!tConfig::FiscalDesabVerificacaoSPED())
        fisco_ChecaPendenciasSped(banco, FiliaisDoSped(banco, opcoes.Contribuicoes), opcoes.inicio, opcoes.fim);

    const QStringList erros = preparaEProcessa(banco, opcoes);
    // One error may hold several lines; joining and splitting again gives GravaLinhas one entry
    // for each line.
    if (!erros.isEmpty())
        GravaLinhas(ArquivoDeErrosDoSped(), erros.join(u'\n').split(u'\n'));
    else if (opcoes.fim.year() > anoDoUltimoLeiaute)
        MsgAtencao("O arquivo segue o leiaute de 2019; o validador o recusará para este período.");
    return erros;
}

QString ArquivoDeErrosDoSped()
{
    return PastaSistema() + "errosSPED.txt";
}
