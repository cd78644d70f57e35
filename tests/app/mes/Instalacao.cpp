/*
 * Builds the shop from an empty database and gives the other steps their tools: installing
 * stations, moving the clock, filling in forms and finding files. montaALoja must run first, since
 * it creates the schema, the movable clock, the transmitter and the folders of the stations. After
 * that vaiPara starts each working day, moving every clock while no program is running.
 */
#include "app/mes/UmMes.h"
#include "core/Configuracao.h"
#include "fiscal_devices/support/TesteComEcf.h"
#include "labels/support/TesteDeEtiquetas.h"
#include "platform/Arquivos.h"
#include "platform/Relogio.h"
#include "schema/Roteiros.h"

namespace {

/// The program takes its time from the server, which the tests share. This gives one database a clock of its own.
const char* const relogioDoServidor = R"(
    CREATE SCHEMA relogio;
    CREATE TABLE relogio.desvio AS SELECT 0::bigint AS segundos;
    CREATE FUNCTION relogio.clock_timestamp() RETURNS timestamptz LANGUAGE sql
        RETURN (SELECT pg_catalog.clock_timestamp() + segundos * interval '1 second' FROM relogio.desvio);
    SET search_path = public, relogio, pg_catalog;
    DO $$
    DECLARE
        coluna record;
    BEGIN
        EXECUTE format('ALTER DATABASE %I SET search_path FROM CURRENT', current_database());
        FOR coluna IN SELECT * FROM information_schema.columns WHERE column_default IN ('LOCALTIMESTAMP', 'CURRENT_DATE') LOOP
            EXECUTE format('ALTER TABLE %I ALTER %I SET DEFAULT relogio.clock_timestamp()', coluna.table_name, coluna.column_name);
        END LOOP;
    END
    $$)";

// The password goes through standard input and not among the arguments. The command runs as
// another process, so the configuration it may have written has to be loaded again here.
void adminComSenha(const QStringList& argumentos, const QString& senha)
{
    const Execucao execucao = Executa(ProgramaNosso("pdv-admin"), argumentos, senha.toUtf8() + '\n');
    ASSERT_EQ(execucao.codigo, 0) << execucao.erros.toStdString();
    tConfig::Carrega();
}

} // namespace

void UmMes::montaALoja()
{
    // Dropping the schema removes whatever the database had, so that init finds nothing there.
    banco.executaRoteiro("SET client_min_messages = warning; DROP SCHEMA public CASCADE; CREATE SCHEMA public");
    CriaPasta(arquivo(""));
    CriaPasta(pastaDo(escritorio));
    usaPasta(escritorio);
    const QString loja = "--name;MERCADO BOA COMPRA LTDA;--cnpj;11.222.333/0001-81;--ie;110042490114;--regime;"
        + QString::number(int(GetParam()))
        + ";"
          "--street;RUA DAS PALMEIRAS;--number;100;--district;CENTRO;--cep;01226-010;--city;3550308;"
          "--city-name;SAO PAULO;--trade-name;MERCADO BOA COMPRA;--phone;1130001000";
    adminComSenha(QStringList{"init", "--host", cabo.endereco().servidor, "--database", endereco.nome}
                      + loja.split(u';'),
                  senhaDaLoja);
    adminComSenha({"user", "create", "MARCOS CAIXA"}, senhaDaLoja);
    admin({"user", "rights", "1", "--deny", "nOutDesabCustoProd"});
    banco.reconecta();
    // Comes after init, because the script changes the defaults of columns that must exist by
    // then, and before the records are loaded, so that their default dates use the shop's clock.
    banco.executaRoteiro(relogioDoServidor);

    for (const char* registros : {"cadastros", "grupos", "gerencial"})
        banco.executaRoteiro(LeRoteiro(QString("loja/%1.sql").arg(registros)).texto);
    carregaDoManual("Preparar os arquivos do contador");
    CarregaLayoutsDeExemplo(banco);

    GravaConfig(ParametrosDaDemonstracao());
    ajusta({"loja", "planos", "deposito", "lotes", "gerencial"});
    m_transmissor.emplace().liga();
    sefaz.configuraCaixa(banco, escritorio);
    // The copy is taken before instalaEstacao runs init again for the office and appends a section
    // to its file.
    GravaArquivo(pastaCompartilhada() + "config.ini", LeArquivo(pastaDo(escritorio) + "config.ini"));

    instalaEstacao(escritorio);
    // Applies to the station just installed, whose folder instalaEstacao leaves in use. The order
    // of these calls therefore matters.
    admin({"config", "--file", "ecf_uso.ini", "FABRICANTE=NFCE"});
    instalaEstacao(caixaDeNFCe);
    sefaz.configuraCaixa(banco, caixaDeNFCe);
    admin({"config", "--file", "ecf_uso.ini", "FABRICANTE=NFCE"});
    instalaEstacao(caixaComEcf);
    admin({"ecf", "register", "--virtual", "--serial", serieDoEcfDeTeste, "--till", QString::number(caixaComEcf)});
}

void UmMes::carregaDoManual(const QString& secao)
{
    // The first piece is the text before any SQL block and is dropped; each of the others is cut
    // at its closing fence. With no block the list is empty, and the assertion keeps a renamed
    // section from passing unnoticed.
    const QStringList blocos = SecaoDoManual(secao).split("```sql").mid(1);
    ASSERT_FALSE(blocos.isEmpty()) << secao.toStdString();
    for (const QString& bloco : blocos)
        banco.executaRoteiro(bloco.section("```", 0, 0));
}

void UmMes::instalaEstacao(int estacao)
{
    GravaLinhas(
        pastaDo(estacao) + "prn_conf.ini",
        {"[PDV]", QString("NCAIXA=%1").arg(estacao), "MODOIMP=G", "ECF_SPOOL=recibos.txt", "Ecf_Modelo=NENHUM"});
    usaPasta(estacao);
    admin({"init", "--host", cabo.endereco().servidor, "--database", endereco.nome, "--store", "1"});
    const QString config = pastaDo(estacao) + "config.ini";
    // The section is appended to the file as it stands after init, so this must follow that call,
    // and the configuration is loaded again to take it in.
    GravaArquivo(config, LeArquivo(config) + "\n[OUTROS]\nPathOnLine=" + pastaCompartilhada().toUtf8() + '\n');
    tConfig::Carrega();
}

void UmMes::acertaOsRelogios(const QDateTime& momento)
{
    // The clocks get a shift in seconds, negative for a moment in the past, and not a fixed time,
    // so they go on running. Database, Sefaz, transmitter and this process must all receive it, or
    // their documents would disagree on the date.
    const QByteArray desvio = QByteArray::number(QDateTime::currentDateTime().secsTo(momento));
    Banco(endereco).ExecutaSQL("UPDATE relogio.desvio SET segundos = $1", {QString(desvio)});
    GravaArquivo(sefaz.arquivo("relogio"), desvio);
    GravaArquivo(m_transmissor->arquivo("relogio"), desvio);
    AjustaRelogio(momento);
}

void UmMes::vaiPara(int estacao, int dia, int hora)
{
    ASSERT_FALSE(HasFailure()) << "the month stops at its first bad day";
    // The running program is closed before the clocks jump, and the next one starts with the new
    // date already in force.
    programa.reset();
    acertaOsRelogios({marco(dia), {hora, 0}});
    ASSERT_NO_FATAL_FAILURE(liga(estacao));
    ASSERT_EQ(Hoje(), marco(dia));
}

void UmMes::preenche(const Campos& campos)
{
    for (const auto& [nome, texto] : campos) {
        if (const auto* combo = dynamic_cast<QComboBox*>(&tela::controle(nome))) {
            tela::preenche(nome, "");
            // Walks to the option with the arrow keys, as a person would: from index 0 to 3 is
            // three times Down. An option that does not exist gives -1, the walk goes up, and the
            // check after it fails.
            const int passos = combo->findText(texto, Qt::MatchStartsWith) - combo->currentIndex();
            for (int passo = 0; passo < std::abs(passos); ++passo)
                tela::tecla(passos > 0 ? Qt::Key_Down : Qt::Key_Up);
            EXPECT_TRUE(combo->currentText().startsWith(texto)) << nome;
        } else {
            tela::preenche(nome, texto);
        }
        // Enter leaves the field, so the order of the list is the order in which the form receives
        // them.
        tela::digita("\n");
    }
}

QStringList UmMes::arquivosDoTransmissor(const QString& padrao) const
{
    return ListaArquivos(m_transmissor->backup(), padrao, Subpastas::Sim);
}

void UmMes::guardaOsArquivos()
{
    // Copies are kept only when the variable names a folder. Subfolders are not reproduced, as
    // only the file's name is used.
    const QString passeio = qEnvironmentVariable("PDV_TOUR_DIR");
    if (passeio.isEmpty())
        return;
    for (const QString& origem :
         ListaArquivos(arquivo(""), "*") + arquivosDoTransmissor("*-nfe.txt") + arquivosDoTransmissor("*-proc*.xml"))
        GravaArquivo(passeio + "/files/" + QFileInfo(origem).fileName(), LeArquivo(origem));
}
