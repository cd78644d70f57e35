/*
 * Reads instalments of receivables and payables into one common struct and works out what a late
 * receivable has accrued. The two kinds live in different tables, so a query per kind returns its
 * columns under shared names and a single mapper turns a row into a tFinanc. Loading by code or by
 * person adds a WHERE clause to that query. The settlement day passed by the caller travels with
 * the row, because fine and interest are computed for that day while the row is mapped. The rest
 * are small lookups on document prefixes, table names and settings.
 */
#include "finance/Financ.h"

#include "core/Configuracao.h"
#include "core/Operador.h"
#include "platform/Formatos.h"

namespace {

// The text stops after the joins, so that a caller can append its own WHERE. What a payable has no
// source for comes as NULL or 0, since parcelaDe reads the same column names for both kinds. The
// left joins keep instalments that have no cheque.
Sql consultaDe(TipoFinanc tipo)
{
    if (tipo == TipoFinanc::Pagar)
        return R"(SELECT r.*, ch.nbanco AS banco, ch.agencia, ch.conta, NULL AS cpfcgcch, NULL AS devoluc,
                         NULL AS ultimaquitacao, 0 AS numeronf
                  FROM pagar r
                  LEFT JOIN chpag b ON b.codpagar = r.codigo
                  LEFT JOIN chpagb ch ON ch.codigo = b.banco)";
    return R"(SELECT r.*, ch.banco, ch.agencia, ch.conta, ch.cpfcgc AS cpfcgcch, ch.devoluc,
                     (SELECT max(dtquitado) FROM recebido WHERE codigo = r.codigo) AS ultimaquitacao,
                     (SELECT numero FROM usp_NfVinculada(r.processo)
                      WHERE r.processo > 0 AND titulo_de_venda(r)) AS numeronf
              FROM receber r
              LEFT JOIN chrec ch ON ch.codreceber = r.codigo)";
}

tFinanc parcelaDe(const Linha& linha, TipoFinanc tipo, const tMdlPessoa& pessoa, QDate quitacao)
{
    const auto texto = [&](const char* coluna) { return linha[coluna].texto().trimmed(); };
    tFinanc parcela{
        .tipo = tipo,
        .codigo = linha["codigo"].inteiro(),
        .docto = texto("docto"),
        .pessoa = pessoa,
        .parcela = linha["parcela"].inteiro(),
        .posicao = texto("posicao"),
        .emissao = linha["emissao"].dataHora(),
        .vencto = linha["vencto"].data(),
        .ultimaQuitacao = linha["ultimaquitacao"].data(),
        .valor = linha["valor"].valor(),
        .valorAb = linha["valorab"].valor(),
        .dtStatus = linha["dtstatus"].dataHora(),
        .portador = linha["portador"].inteiro(),
        .processo = linha["processo"].inteiro(),
        .userAtu = linha["useratu"].inteiro(),
        .taxa = linha["taxa"].valor(),
        .refcia = texto("refcia"),
        .codFil = linha["codfil"].inteiro(),
        .numeroNf = linha["numeronf"].inteiro(),
        .obs = texto("obs"),
        .grConta = linha["grconta"].inteiro(),
        .grCentroCusto = linha["grcentrocusto"].inteiro(),
        .chBanco = texto("banco"),
        .chAgencia = texto("agencia"),
        .chConta = texto("conta"),
        .chCpfCgc = texto("cpfcgcch"),
        .chDevolvido = texto("devoluc") == "S",
        .dataBaseJuros = quitacao,
        .dtQuitado = quitacao,
    };
    // A payable keeps the settlement day as its base date and accrues nothing here.
    if (tipo == TipoFinanc::Receber) {
        // An invalid QDate sorts before a valid one, so a receivable that was never settled counts
        // from its due date. Due on the 10th and last settled on the 20th, it counts from the
        // 20th. This has to precede acrescimoEm, which reads the field.
        parcela.dataBaseJuros = std::max(parcela.vencto, parcela.ultimaQuitacao);
        parcela.descAcres = parcela.acrescimoEm(quitacao, Encargos::configurados());
    }
    return parcela;
}

} // namespace

// Whatever doesn't begin with the cheque or card prefix counts as on account, so "BO-123" and an
// empty document do too.
QString EspecieDoTitulo(const QString& docto)
{
    const QString especie = docto.left(2);
    return especie == Especie::cheque || especie == Especie::cartao ? especie : Especie::carteira;
}

TabelasFinanc TabelasDe(TipoFinanc tipo)
{
    if (tipo == TipoFinanc::Receber)
        return {"receber", "recop", "recebido"};
    return {"pagar", "pagop", "pago"};
}

Encargos Encargos::configurados()
{
    return {.multa = tConfig::RecMulta(), .juros = tConfig::RecJuros(), .carencia = tConfig::RecCarencia()};
}

// The grace days only decide whether anything is charged; once they are over, interest covers them
// as well. With 200.00 open, a 2% fine, 0.1% a day and 3 days of grace, day 3 costs nothing and
// day 4 costs 200 * (0.4 + 2) / 100 = 4.80.
Currency tFinanc::acrescimoEm(QDate quitacao, const Encargos& encargos) const
{
    const qint64 dias = dataBaseJuros.daysTo(quitacao);
    if (!aberta() || deCartao() || dias <= encargos.carencia)
        return 0;
    const Currency multa = ultimaQuitacao.isValid() ? 0 : encargos.multa;
    return RoundToCurr(2, valorAb * (encargos.juros * dias + multa) / 100);
}

tFinanc tFinanc::Carrega(Banco& banco, TipoFinanc tipo, int codigo, QDate quitacao)
{
    const auto linha = banco.linha(consultaDe(tipo) + Sql("WHERE r.codigo = $1", {codigo}));
    if (!linha)
        AbortaComMsg(QString("Documento de código %1 não encontrado.").arg(codigo));
    // A document without a person gets an empty record, because looking up code 0 would end the
    // operation.
    const int resp = (*linha)["resp"].inteiro();
    return parcelaDe(*linha, tipo, resp > 0 ? tPessoa(banco, resp) : tPessoa(), quitacao);
}

QList<tFinanc> CarregaParcelas(Banco& banco, TipoFinanc tipo, const tMdlPessoa& pessoa, const QString& posicao,
                               QDate quitacao)
{
    Sql consulta = consultaDe(tipo) + Sql("WHERE r.resp = $1", {pessoa.codigo});
    // Each piece of the query numbers its own parameters, hence $1 again.
    if (!posicao.isEmpty())
        consulta += Sql("AND r.posicao = $1", {posicao});
    QList<tFinanc> parcelas;
    // The code comes last to give instalments that tie on the rest a fixed order.
    for (const Linha& linha : banco.AbreSQL(consulta + "ORDER BY r.vencto, r.emissao, r.docto, r.codigo"))
        parcelas << parcelaDe(linha, tipo, pessoa, quitacao);
    return parcelas;
}

std::optional<Currency> FinancAchaDocto(Banco& banco, const DoctoFinanc& procurado)
{
    const char* tabela = procurado.tipo == TipoFinanc::Receber ? "R" : "P";
    const Parametros chave{tabela, procurado.docto, procurado.parcela, procurado.resp, procurado.posicao};
    const Currency soma = banco.escalar("SELECT usp_FinancAchaDocto($1, $2, $3, $4, $5)", chave).valor();
    // A sum of zero is answered as no match.
    return soma > 0 ? std::optional(soma) : std::nullopt;
}

int ContaGerencialDoCaixa()
{
    return tConfig::GrCodigoContaEcf();
}
