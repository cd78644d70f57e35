/*
 * Fetches the published tax tables by FTP into the temporary folder and swaps them for the rows in
 * the database. Each refresh reads and checks its whole download first and opens its transaction
 * only afterwards, so a refusal comes before any row is touched. Within the transaction the old
 * rows go under a lock and the new ones arrive in one INSERT per table, so readers see the old
 * table or the new one, not a mixture.
 */
#include "fiscal_files/TabelasOnLine.h"

#include "core/FtpSuporte.h"
#include "core/Operador.h"
#include "fiscal_files/RegrasFiscais.h"
#include "platform/Arquivos.h"
#include "platform/Texto.h"
#include "platform/Zip.h"

namespace {

struct tRegistroIbpt {
    QString descricao;
    Currency aliqnac;
    Currency aliqimp;
};

/// Gives the local copy's path.
QString baixa(const QString& nome)
{
    // Set before the connection is tried, so that the session is closed on a failed connection or
    // transfer too.
    const auto desconecta = qScopeGuard(DesconectaFTP);
    if (!ConectaFTP())
        AbortaComMsg("Não foi possível acessar conteúdo on-line.\n" + UltimaFalhaFTP());
    if (!RecebeArquivosFTP({nome}, "util"))
        AbortaComMsg("Falha ao receber conteúdo on-line.\n" + UltimaFalhaFTP());
    return PastaTemp() + nome;
}

// The message promises that nothing was changed, so call this only before the transaction opens.
[[noreturn]] void recusa(const QString& arquivo, const QString& motivo)
{
    throw Erro(QString("O arquivo %1 recebido é inválido: %2.\nNada foi alterado.").arg(arquivo, motivo));
}

/// Tills go on reading the old rows until the transaction ends; a second refresh waits.
void esvazia(Banco& banco, const QString& tabela)
{
    banco.ExecutaSQL(Sql("LOCK TABLE " + Identificador(tabela) + " IN EXCLUSIVE MODE"));
    // TRUNCATE would need a lock that stops readers as well. LOCK TABLE works only inside a
    // transaction, which the caller must have opened.
    banco.ExecutaSQL(Sql("DELETE FROM " + Identificador(tabela)));
}

// An empty field counts as 0. Text that is no number, a negative rate or one of 100 or more gives
// nothing: "4,20" is read as 4.20, "100" is refused.
std::optional<Currency> leAliquota(const QString& campo)
{
    const QString texto = campo.trimmed().replace(u',', u'.');
    const auto aliquota = texto.isEmpty() ? Currency() : Currency::deTexto(texto);
    return aliquota && *aliquota >= 0 && *aliquota < 100 ? aliquota : std::nullopt;
}

/// By NCM. Headings, blank lines and the longer codes of services are skipped.
QMap<QString, tRegistroIbpt> leIbpt(const QString& arquivo)
{
    const QString nome = QFileInfo(arquivo).fileName();
    QMap<QString, tRegistroIbpt> registros;
    for (const QString& linha : LeLinhas(arquivo)) {
        const QStringList campos = linha.split(u';');
        bool numerico = false;
        // Padding restores the leading zeros, so 1012100 becomes 01012100; a code of nine digits
        // stays too long and is skipped.
        const QString ncm = ComZeros(8, campos[0].trimmed().toUInt(&numerico));
        if (!numerico || ncm.size() > 8)
            continue;
        const auto nacional = leAliquota(campos.value(4));
        const auto importado = leAliquota(campos.value(5));
        // A missing column reads as empty, hence as a rate of 0, so the fields must be counted
        // too. The count also covers campos[3] below.
        if (campos.size() < 6 || !nacional || !importado)
            recusa(nome, "alíquotas ilegíveis no NCM " + ncm);
        registros[ncm] = {campos[3].trimmed().left(50), *nacional, *importado};
    }
    if (registros.isEmpty())
        recusa(nome, "nenhum NCM encontrado");
    return registros;
}

QStringList linhasDeRegras(const ConteudoZip& pacote, const QString& nome)
{
    // Leading blanks stay: they pad the first field.
    static const QRegularExpression fimDeLinha(R"([ \t]*(\r|\n|$))");
    const QStringList linhas = De1252(pacote.value(nome)).split(fimDeLinha, Qt::SkipEmptyParts);
    if (linhas.isEmpty())
        recusa(nome, "nenhuma regra encontrada");
    return linhas;
}

void substituiRegras(Banco& banco, const QString& tabela, const QStringList& linhas)
{
    esvazia(banco, tabela);
    banco.ExecutaSQL(Sql("INSERT INTO " + Identificador(tabela) + " (conteudo) SELECT unnest($1::text[])", {linhas}));
}

} // namespace

void AtualizaTabelaIbpt(Banco& banco)
{
    const QMap<QString, tRegistroIbpt> registros = leIbpt(baixa("IBPTax.csv"));
    // The map is walked in the order in which keys() lists the codes, which keeps the four arrays
    // in step.
    QStringList descricoes, nacionais, importados;
    for (const tRegistroIbpt& registro : registros) {
        descricoes << registro.descricao;
        nacionais << registro.aliqnac.texto(2);
        importados << registro.aliqimp.texto(2);
    }

    Transacao transacao(banco);
    esvazia(banco, "ibpt_ncm");
    banco.ExecutaSQL("INSERT INTO ibpt_ncm (ncm, descricao, aliqnac, aliqimp)"
                     " SELECT * FROM unnest($1::text[], $2::text[], $3::numeric[], $4::numeric[])",
                     {registros.keys(), descricoes, nacionais, importados});
    transacao.confirma();
}

void AtualizaRegrasFiscais(Banco& banco)
{
    const QString deTipos = tFisco_RegraTipo::ArquivoRegraTipo;
    const QString deCfops = tFisco_RegraCfop::ArquivoRegraCfop;
    const ConteudoZip pacote = LeZip(LeArquivo(baixa("Regras_w.zip")), {deTipos, deCfops});
    const QStringList tipos = linhasDeRegras(pacote, deTipos);
    const QStringList cfops = linhasDeRegras(pacote, deCfops);
    // A rule that does not load would stop every purchase from being booked.
    tFisco_RegraTipo().Carrega(tipos);
    tFisco_RegraCfop().Carrega(cfops);

    // One transaction for both tables: a type rule whose CFOP is 0 relies on the CFOP rules, so
    // the two sets must change together.
    Transacao transacao(banco);
    substituiRegras(banco, "fc_regraw1", tipos);
    substituiRegras(banco, "fc_regraw2", cfops);
    transacao.confirma();
}

void AtualizaTabelasOnLine(Banco& banco)
{
    const StatusEmCurso status("Atualizando as regras fiscais...");
    Protege([&] { AtualizaRegrasFiscais(banco); });
    MsgStatus("Atualizando a tabela de tributos aproximados...");
    Protege([&] { AtualizaTabelaIbpt(banco); });
}
