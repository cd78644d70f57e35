/*
 * Composes two management reports and prints them on the fiscal printer: the identification of the
 * program with its files, and its configuration parameters. Each report is a list of text blocks,
 * put together by small functions and handed to ImprimeGerencialEcf in printing order. Most of the
 * wording is fixed; the hashes, the file list, the printer's serial number and the answers that
 * depend on the state are worked out when the report is asked for.
 */
#include "fiscal_devices/paf/RelatoriosPaf.h"

#include "core/Configuracao.h"
#include "core/Operador.h"
#include "core/Sessao.h"
#include "fiscal_devices/ecf/TextoEcf.h"
#include "fiscal_devices/paf/Ead.h"
#include "fiscal_devices/paf/IdentidadePaf.h"
#include "fiscal_devices/paf/RequisitoIX.h"
#include "platform/Arquivos.h"

#include <QCoreApplication>
#include <QFileInfo>

namespace {

const QString aguarde = "AGUARDE O TÉRMINO DA EMISSÃO...";

QString emLinhas(const QStringList& linhas)
{
    // Breaks go only between the lines, with none after the last. An empty string in the list
    // gives a blank line, which is how the callers space their sections.
    return linhas.join(u'\n');
}

QString secao(const QString& titulo)
{
    // Ends with a rule and no line break, so it can be placed as one element among the lines of a
    // larger block.
    return emLinhas({ReguaEcf(), CentralizaTexto(titulo), ReguaEcf()});
}

QString doDesenvolvedor()
{
    return emLinhas({"", "", secao("IDENTIFICAÇÃO DO PAF-ECF"), "Nº do Laudo:  " + Paf::laudo,
                     secao("Identificação da Empresa Desenvolvedora"), "CNPJ    : " + Paf::cnpj,
                     "R.Social: " + Paf::razaoSocial, "Endereço: " + Paf::endereco,
                     "          " + Paf::bairro + " - " + Paf::cidade + " - " + Paf::uf, "CEP     : " + Paf::cep,
                     "Telefone: " + Paf::telefone, "E-Mail  : " + Paf::email, "Contato : " + Paf::contato, ReguaEcf()});
}

QString doPrograma()
{
    // The name and the hash are taken from the executable that is running, so the report shows the
    // program in use and not a value noted at build time.
    const QString executavel = QCoreApplication::applicationFilePath();
    return emLinhas({CentralizaTexto("Identificação do PAF-ECF"), ReguaEcf(), "Nome Comerc: " + Paf::nomeComercial,
                     "Versão     : " + Paf::versao, "Pr.Arq.Exec: " + QFileInfo(executavel).fileName(),
                     "MD5        : " + MD5Arquivo(executavel), secao("Relação de arquivos do Requisito IX")});
}

// Returns the list of files in several blocks, followed by one that identifies the list itself.
// Without the list file nothing is returned, not even the printer's number, though the heading
// written by doPrograma is still printed.
QStringList dosArquivos(const Caixa& caixa)
{
    // Limits the length of each text block; it does not limit how many files are listed.
    constexpr int arquivosPorTexto = 6;
    if (!QFileInfo::exists(ArquivoRequisitoIX()))
        return {};
    QStringList textos;
    int arquivos = 0;
    for (const QString& linha : LeLinhas(ArquivoRequisitoIX())) {
        // Only the N3 records describe a file; the other records of the list are passed over.
        if (!linha.startsWith("N3"))
            continue;
        // A new block opens at the first file and after each sixth: 8 files make two blocks, of 6
        // and 2. The counter advances only on N3 records, so the first of them opens the block
        // that the next statement appends to.
        if (arquivos++ % arquivosPorTexto == 0)
            textos << QString();
        // After the two characters of the type come 50 for the name and then the rest of the
        // record, each printed on its own line. The name is put in upper case, the rest is kept as
        // it is.
        textos.last() += linha.mid(2, 50).trimmed().toUpper() + '\n' + linha.mid(52).trimmed() + '\n';
    }
    // The hash here is that of the list file, computed from the same file that was just read, so
    // that the printed list can be compared with it.
    return textos << emLinhas({"", secao("Arquivo texto que contém a Lista de Arquivos"), "RequisitoIX.TXT",
                               "MD-5: " + MD5Arquivo(ArquivoRequisitoIX()),
                               "Versão da ER PAF-ECF: " + LerConfig("VersaoERPaf"), secao("Relação do ECF Autorizado"),
                               "ECF: " + caixa.ecf.NumeroSerieEcf});
}

constexpr const char* aberturaDosParametros = "\n-------------------------------------------------------\n"
                                              "               PARAMETROS DE CONFIGURACAO              \n"
                                              "-------------------------------------------------------\n"
                                              "            IDENTIFICACAO E CARACTERISTICAS\n"
                                              "             DO PROGRAMA APLICATIVO FISCAL\n \n"
                                              "TODAS AS PARAMETRIZACOES RELACIONADAS NESTE RELATORIO\n"
                                              "SAO DE CONFIGURACAO INACESSIVEL AO USUARIO DO PAF-ECF\n"
                                              "NÃO É DOCUMENTO FISCAL\n \n"
                                              "A ATIVACAO OU NAO DESTES PARAMETROS E DETERMINADA PELA\n"
                                              "UNIDADE FEDERADA E SOMENTE PODE SER FEITA PELA INTERV-\n"
                                              "ENCAO DA EMPRESA DESENVOLVEDORA DO PAF ECF\n";

QString caracteristicas()
{
    return emLinhas({"", ReguaEcf(), "Nome Comercial.....................: " + Paf::nomeComercial,
                     "Versao.............................: " + Paf::versao,
                     "Linguagem de Programação...........: C++20", "Gerenciador de Banco de Dados.......: PostgreSQL",
                     secao("FUNCIONALIDADES"), "Tipo de Funcionamento..............: Parametrizavel",
                     "Tipo de Desenvolvimento............: Comercializavel",
                     "Integracao do PAF-ECF..............: Retaguarda"});
}

QString naoConcomitancia()
{
    // These answers are fixed text and are not read from any setting. A change in how the program
    // handles pre-sales or DAV has to be carried over here by hand.
    return emLinhas(
        {"", secao("PARAMETROS PARA NAO CONCOMITANCIA"), "Pre-Venda - {Parametrizavel}......................:SIM",
         "DAV Por ECF - {Parametrizavel}....................:NAO",
         "DAV Imp.Nao Fiscal - {Parametrizavel}.............:NAO",
         "DAV-OS - {Parametrizavel}.........................:NAO", secao("A CRITERIO DA UNIDADE FEDERADA"), ""});
}

QString requisitosDoEstado()
{
    // The state is read once and kept in the function. The comparison is exact, so the company's
    // state must be stored as two capital letters for a SIM to appear.
    const auto em = [uf = DadosEmpresa().uf](const char* estado) { return uf == estado ? "SIM" : "NÃO"; };
    // Four programmes depend on the state and are filled in by position, so the order of the
    // arguments has to follow that of the markers. A company in MG gets SIM in the first and NÃO
    // in the other three; one in a state not listed gets NÃO in all four. The remaining answers
    // are fixed.
    return QString(R"(
REQUISITO IV Item 2
REALIZAR REGISTRO DE PRE VENDA....................:SIM

REQUISITO IV Item 3
EMITIR DAV IMPRESSO EM EQUIPAMENTO NAO FISCAL ....:NAO

REQUISITO IV Item 4
EMITIR DAV IMPRESSO NO ECF
COMO RELATORIO GERENCIAL..........................:NAO

REQUISITO VIII-A Item 2
MINAS LEGAL.........................................:%1

REQUISITO VIII-A Item 2A
CUPOM MANIA.......................................:%2

REQUISITO VIII-A Item 2B
NOTA LEGAL..........................................:%3

REQUISITO VIII-A Item 2C
PARAÍBA LEGAL.....................................:%4

REQUISITO XVIII Item 1 Alinea a
CONSULTA DE PRECOS - TOTALIZACAO DOS
VALORES DA LISTA DE ITENS.........................:NAO)")
        .arg(em("MG"), em("RJ"), em("DF"), em("PB"));
}

// Continues the list of requirements with answers that do not depend on the company, so it needs
// no markers. The line break at its start separates it from the block before.
constexpr const char* demaisRequisitos = R"(
REQUISITO XVIII Item 1 Alinea b
CONSULTA DE PRECOS - TRANSFORMACAO DAS INFORMACOES
DIGITADAS EM REGISTROS DE PRE VENDA...............:NAO

REQUISITO XVIII Item 1 Alinea c
CONSULTA DE PRECOS - TRANSFORMACAO DAS INFORMACOES
DIGITADAS EM REGISTROS DE DAV.....................:NAO

REQUISITO XXII Item 7 Alinea b
NAO COINCIDENCIA DO GT - RECOMPOSICAO
DO GT NO ARQUIVO AUXILIAR CRIPTOGRAFADO
NO CASO DE INCREMENTO NO CRO......................:NAO

REQUISITO XXXVI - A Item 1
POSTO DE COMBUSTIVEL - IMPEDE REGISTRO DE VENDA OU
EMISSAO DE CUPOM FISCAL QUANDO DETECTAR
ESTOQUE ZERO OU NEGATIVO..........................:NAO

REQUISITO XXXIX - Item 1
BAR, RESTAURANTE E SIMILAR - IMPRESSORA NAO FISCAL
INSTALADA NOS AMBIENTES DE PRODUCAO...............:NAO)";

} // namespace

bool ImprimeIdentificacaoPaf(Caixa& caixa)
{
    const StatusEmCurso status(aguarde);
    // The order matters: doPrograma ends with the heading of the file list, so the blocks of
    // dosArquivos must come right after it.
    return ImprimeGerencialEcf(caixa, QStringList{doDesenvolvedor(), doPrograma()} + dosArquivos(caixa), "Id. PAF-ECF");
}

bool ImprimeParametrosConfiguracao(Caixa& caixa)
{
    const StatusEmCurso status(aguarde);
    // The status message stays up while the blocks are built and printed, and the result is that
    // of the printing.
    return ImprimeGerencialEcf(
        caixa, {aberturaDosParametros, caracteristicas(), naoConcomitancia(), requisitosDoEstado(), demaisRequisitos},
        "PARAM CONFIG");
}
