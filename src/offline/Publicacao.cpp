/*
 * Builds a store's package from the central database and publishes it. Each table's query becomes
 * a .dbf image in memory, the images are zipped, and the zip is written to the publication and
 * pick-up folders, each time followed by its `offlib.ini`. Nothing is written until every table
 * has been built, so a bad value or a failed query leaves the old package in place.
 */
#include "offline/Publicacao.h"

#include "core/Configuracao.h"
#include "core/PastaCompartilhada.h"
#include "offline/Pacote.h"
#include "offline/TabelasDoPacote.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"

#include <QFileInfo>
#include <QRandomGenerator>

namespace {

QByteArray geraTabela(const TabelaDoPacote& tabela, const Resultado& linhas)
{
    // Columns are matched by lower-case name, so a query may return them in any order but has to
    // return each one.
    std::vector<int> origens;
    for (const ColunaDbf& coluna : tabela.colunas)
        origens.push_back(int(linhas.colunas().indexOf(coluna.nome.toLower())));

    const FormatoDbf formato(tabela.nome, tabela.colunas);
    QByteArray registros;
    registros.reserve(formato.posicaoDe(linhas.tamanho()) + 1);
    for (const Linha& linha : linhas) {
        QByteArray registro = formato.emBranco();
        try {
            for (size_t i = 0; i < origens.size(); ++i)
                formato.escreve(registro, int(i), ValorCentral(linha[origens[i]], tabela.colunas[i]));
        } catch (const Erro& erro) {
            // The first column's value tells the user which record to correct.
            throw Erro(erro.mensagem() + "\nRegistro: " + linha[origens.front()].texto());
        }
        registros += registro;
    }
    return formato.arquivo(std::move(registros));
}

QMap<QString, QString> chavesDaVersao(Banco& banco)
{
    // The random part tells apart two packages of the same second.
    const QString versao = FormataDataHora(Agora()) + ' ' + QString::number(QRandomGenerator::global()->generate(), 16);
    QMap<QString, QString> chaves{{chaveDaVersao, versao}};
    int ordem = 0;
    // Printers 3 with serial "A1" and 5 with serial "B2" give ECF_A1=3, ECFN_1=A1, ECF_B2=5 and
    // ECFN_2=B2.
    for (const Linha& ecf : banco.AbreSQL("SELECT codigo, serial FROM fc_ecf WHERE serial <> '' ORDER BY codigo")) {
        const QString serial = ecf["serial"].texto().trimmed();
        chaves["ECF_" + serial] = ecf["codigo"].texto();
        chaves["ECFN_" + QString::number(++ordem)] = serial;
    }
    return chaves;
}

/// Creating it would put the package on this machine's own disk, where the share is meant to be mounted.
void exigePastaCompartilhada()
{
    if (const QString falta = FaltaDaPastaCompartilhada(); !falta.isEmpty())
        throw Erro(falta);
}

} // namespace

QString PublicaPacoteOffLine(Banco& banco, int filial)
{
    const EsperaPastaCompartilhada pedida;
    exigePastaCompartilhada();

    const bool emTransacaoAlheia = banco.emTransacao();
    Transacao mesmoInstante(banco);
    // This comes before the queries so that all the tables and printer codes show the same moment.
    // Inside a caller's transaction the level stays the caller's.
    if (!emTransacaoAlheia)
        banco.ExecutaSQL("SET TRANSACTION ISOLATION LEVEL REPEATABLE READ");
    ConteudoZip tabelas;
    for (const TabelaDoPacote& tabela : TabelasDoPacote())
        tabelas[tabela.nomeDoArquivo()] = geraTabela(tabela, banco.AbreSQL(tabela.consulta(filial)));
    const auto chaves = chavesDaVersao(banco);
    mesmoInstante.confirma();

    const QByteArray pacote = CompactaZip(tabelas);
    // Looked at again, because the share may have gone while the tables were being read.
    exigePastaCompartilhada();
    if (PegaPathOnLine().isEmpty())
        InstalaTabelas(tabelas, PastaOffLine());
    QStringList destinos{PastaDePublicacao(), PastaDoPacote()};
    // Both are the same folder when there is no separate publication one. The last is the pick-up
    // folder either way.
    destinos.removeDuplicates();
    for (const QString& pasta : destinos) {
        // The package goes before its stamp, so a till that sees the new stamp finds the new
        // tables.
        GravaArquivo(pasta + arquivoDoPacote, pacote, Leitores::SoODono);
        GravaOffLib(pasta, chaves);
    }
    return destinos.last();
}
