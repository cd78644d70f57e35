/*
 * Gives each test a PostgreSQL database of its own, copied from a model because a copy is quicker
 * than building the schema again. The constructor clones the model, connects the shared central
 * connection to the copy and marks the program on-line; the destructor undoes this in reverse and
 * drops the copy.
 */
#include "support/TesteComBanco.h"

#include "platform/Formatos.h"

#include <QCoreApplication>

namespace {

Banco servidorPrivado()
{
    if (!qEnvironmentVariableIsSet("PDV_PG_PRIVADO"))
        throw Erro("Database tests need a private cluster: run them through ./test or scripts/with-postgres.");
    return Banco({.nome = "postgres"});
}

QString preparaModelo(const ModeloDeBanco& modelo)
{
    const QString nome = "modelo_" + modelo.nome;
    Banco servidor = servidorPrivado();
    // The lock belongs to this session and goes when servidor closes. Test processes that want the
    // same model queue here, and the later ones then find it in pg_database.
    servidor.ExecutaSQL("SELECT pg_advisory_lock(hashtext($1))", {nome});
    if (!servidor.linha("SELECT 1 FROM pg_database WHERE datname = $1", {nome})) {
        // Prepared under another name, so that a failure leaves no half-made model.
        const QString rascunho = nome + "_rascunho";
        servidor.executaRoteiro("DROP DATABASE IF EXISTS " + Identificador(rascunho) + " (FORCE)");
        servidor.executaRoteiro("CREATE DATABASE " + Identificador(rascunho));
        Banco banco({.nome = rascunho});
        modelo.prepara(banco);
        // PostgreSQL refuses to rename a database, or to copy it as a template, while a session is
        // connected to it.
        banco.fecha();
        servidor.executaRoteiro("ALTER DATABASE " + Identificador(rascunho) + " RENAME TO " + Identificador(nome));
    }
    return nome;
}

EnderecoBanco clona(const ModeloDeBanco& modelo)
{
    static int clones = 0;
    // The process number keeps parallel runs apart and the counter keeps the tests of one process
    // apart, as in teste_4321_1 and teste_4321_2.
    const QString nome = QString("teste_%1_%2").arg(QCoreApplication::applicationPid()).arg(++clones);
    const QString origem = modelo.prepara ? preparaModelo(modelo) : "template0";
    servidorPrivado().executaRoteiro("CREATE DATABASE " + Identificador(nome) + " TEMPLATE " + Identificador(origem));
    return {.servidor = qEnvironmentVariable("PGHOST"), .nome = nome};
}

} // namespace

TesteComBanco::TesteComBanco(const ModeloDeBanco& modelo)
    : endereco(clona(modelo))
{
    banco.conecta(endereco);
    DefineStatusConexao(Conexao::OnLine);
}

TesteComBanco::~TesteComBanco()
{
    DefineStatusConexao(Conexao::OffLine);
    // banco refers to the one central connection, so a hook left by this test would outlive the
    // objects it captured.
    banco.aoExecutar = nullptr;
    banco.fecha();
    // FORCE ends sessions that a test opened through endereco and that would otherwise block the
    // drop.
    servidorPrivado().executaRoteiro("DROP DATABASE " + Identificador(endereco.nome) + " (FORCE)");
}

QStringList TesteComBanco::linhas(const Sql& consulta)
{
    const Resultado resultado = banco.AbreSQL(consulta);
    QStringList textos;
    for (const Linha& linha : resultado) {
        QStringList valores;
        for (int coluna = 0; coluna < resultado.colunas().size(); ++coluna) {
            const Celula celula = linha[coluna];
            // A null decimal takes the path of plain text, so that it is not turned into a number.
            const bool decimal = resultado.tipo(coluna) == TipoColuna::Decimal && !celula.nulo();
            valores << (decimal ? CurrToStr(celula.valor()).replace(u',', u'.') : celula.texto());
        }
        textos << valores.join(u'|');
    }
    return textos;
}
