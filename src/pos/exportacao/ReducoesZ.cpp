/*
 * Reads the Z reduction files and books each as one fiscal record with its counters, its taxed
 * rates and its untaxed totals. Every file has its own transaction, and a printer and day already
 * booked are skipped, so running the export again is harmless to earlier records. When the loop
 * ends without an exception, the day of the last file is stored locally, and HaReducaoPorExportar
 * compares against that day.
 */
#include "pos/exportacao/ReducoesZ.h"

#include "core/Dados.h"
#include "core/Operador.h"
#include "core/ServidorOcupado.h"
#include "core/Sessao.h"
#include "fiscal_devices/ecf/ReducaoZ.h"
#include "fiscal_devices/paf/Selos.h"
#include "platform/Formatos.h"
#include "platform/Ini.h"
#include "till_state/EstadoVenda.h"

namespace {

/// The day of the last reduction that was exported.
constexpr auto registroDaReducao = "REDUCAO";
constexpr int cfopVenda = 5102;
constexpr int cfopVendaSubstituida = 5405;

int diaDaUltimaReducao()
{
    // The day is kept as a Julian day number so that it fits the integer register; 0 stands for no
    // file at all. Only the last name in the list is opened.
    const QStringList arquivos = ArquivosDeReducaoZ();
    return arquivos.isEmpty() ? 0 : int(LeData(LeChaveReducaoZ(arquivos.last(), "DTMOVTO")).toJulianDay());
}

/// A reduction's file. A value that cannot be read throws, rather than entering the books as zero.
class ArquivoDeReducao {
public:
    explicit ArquivoDeReducao(const QString& arquivo)
        : m_ini(arquivo)
    {
    }

    QString texto(const QString& chave) const { return m_ini.le("REDUCZ", chave); }
    int inteiro(const QString& chave) const { return StrToIntEstrito(texto(chave)); }

    Currency valor(const QString& chave) const
    {
        // An empty field counts as zero; only text that is present and cannot be converted is
        // refused.
        const auto lido = texto(chave).isEmpty() ? Currency() : TentaStrToCurr(texto(chave));
        if (!lido)
            throw ilegivel(chave);
        return *lido;
    }

    /// Invalid when it cannot be read.
    QDateTime talvezMomento(const QString& chave) const
    {
        // The text is cut at its first space into date and time. A valid date with no readable
        // time becomes midnight, as QDateTime does, so a field holding only a date is still
        // accepted.
        return {LeData(texto(chave).section(u' ', 0, 0)), QTime::fromString(texto(chave).section(u' ', 1))};
    }

    QDateTime momento(const QString& chave) const
    {
        if (!talvezMomento(chave).isValid())
            throw ilegivel(chave);
        return talvezMomento(chave);
    }

private:
    static Erro ilegivel(const QString& chave) { return Erro("O campo " + chave + " da Redução Z é inválido."); }

    Ini m_ini;
};

int ecfDe(Banco& banco, const ArquivoDeReducao& reducao)
{
    const QString serial = reducao.texto("NSERIAL");
    const QString caixa = reducao.texto("NCAIXA");
    // The printer is identified by serial and till number together; either one alone does not
    // match.
    const int ecf =
        banco.escalar("SELECT codigo FROM fc_ecf WHERE serial = $1 AND ncaixa = $2", {serial, StrToInt2(caixa)})
            .inteiro();
    if (ecf == 0)
        AbortaComMsg(
            QString("Impressora Fiscal não cadastrada na base de dados.\n      Serial:  '%1'\n      Nº Caixa:  %2")
                .arg(serial, caixa));
    return ecf;
}

bool jaEscriturada(Banco& banco, int ecf, QDate movimento)
{
    // The test goes by printer and movement day, not by the number of the reduction.
    return banco
        .linha(R"(SELECT 1 FROM fc_regs r JOIN fc_regsecf z USING (codigo)
                          WHERE r.serie = 'ECF' AND r.posicao = 'F' AND z.codecf = $1 AND z.ecfdtmovto = $2)",
               {ecf, movimento})
        .has_value();
}

void gravaContadores(Banco& banco, int codigo, int ecf, const ArquivoDeReducao& reducao)
{
    const int coo = reducao.inteiro("NREDUC");
    // Finds where the previous reduction ended, to give the range of documents between the two. If
    // the previous one was 120 and this is 185, cont1 is 121 and cont2 is 184. The strict
    // comparison matters, because this reduction's own fc_regs row is already inserted.
    const int cooAnterior = banco
                                .escalar(R"(SELECT max(r.numero) FROM fc_regs r JOIN fc_regsecf z USING (codigo)
                                             WHERE z.codecf = $1 AND r.numero < $2)",
                                         {ecf, coo})
                                .inteiro();
    // An unreadable version date is tolerated, unlike the movement date. An invalid QDate has year
    // 0, so it falls under the same test as dates before 2000 and is stored as null.
    const QDateTime versao = reducao.talvezMomento("VERSAOSBDT");
    Atribuicoes valores = {
        {"codigo", codigo},
        {"codecf", ecf},
        {"ecfversaosb", reducao.texto("VERSAOSB")},
        {"ecfversaosbdt", versao.date().year() < 2000 ? QDateTime() : versao},
        {"ecfmfadicional", reducao.texto("MFADICIONAL")},
        {"ecfcrz", reducao.inteiro("CRZ")},
        {"ecfcro", reducao.inteiro("CRO")},
        {"ecfdtmovto", reducao.momento("DTMOVTO").date()},
        {"ecfparamdesciss", reducao.texto("PARAMDESCISS")},
        {"ecfnusuario", reducao.inteiro("NUSUARIO")},
        {"cont1", cooAnterior + 1},
        {"cont2", coo - 1},
        {"vndbruta", reducao.valor("VNDBRUTO")},
    };
    // Each name is both the key in the file and the column in the table, so the two must stay
    // spelled alike.
    for (const char* total : {"GT", "CANC_ICM", "CANC_ISS", "DESC_ICM", "DESC_ISS", "ACRES_ICM", "ACRES_ISS"})
        valores.push_back({total, reducao.valor(total)});
    banco.insere("fc_regsecf", valores);
}

void gravaAliquotas(Banco& banco, int codigo, const ArquivoDeReducao& reducao)
{
    // The list has no count: it ends at the type "N". A blank type means the end mark was missed,
    // and throwing there also keeps the loop from running on forever.
    for (int n = 1;; ++n) {
        const QString indice = QString::number(n);
        const QString tipo = reducao.texto("TTRIBUTO" + indice);
        if (tipo == "N")
            return;
        if (tipo.isEmpty())
            throw Erro("A lista de alíquotas da Redução Z está incompleta.");
        const Currency aliquota = reducao.valor("TRIBUTO" + indice);
        const Currency base = reducao.valor("VTRIBUTO" + indice);
        // Skipped entries still advance n, so indicealiq keeps the position in the file: rates 18,
        // 0 and 7 are stored under 1 and 3. Both values are read before this test, so an
        // unreadable one stops the booking even when its rate would be skipped.
        if (aliquota <= 0)
            continue;
        // The tax is worked out here from base and rate: 200.00 at 18 gives 36.00.
        banco.insere("fc_regsi",
                     {{"codigo", codigo},
                      {"codfisco", cfopVenda},
                      {"basecalc", base},
                      {"aliq", aliquota},
                      {"indicealiq", n},
                      {"tipoop", "1"},
                      {"tipoaliq", tipo},
                      {"tributado", base * aliquota / 100}});
    }
}

void gravaNaoTributados(Banco& banco, int codigo, const ArquivoDeReducao& reducao)
{
    struct Totalizador {
        QString prefixo;
        int cfop;
        const char* tipoOp;
        const char* coluna;
    };
    const Totalizador totalizadores[] = {
        {"II", cfopVenda, "2", "isento"},
        {"FF", cfopVendaSubstituida, "5", "outros"},
        {"NN", cfopVenda, "4", "outros"},
    };
    // Each total is the sum of two fields, such as II1_ICM and II2_ICM, and goes to the column
    // named by its row of the table. A zero total leaves no record.
    for (const auto& [prefixo, cfop, tipoOp, coluna] : totalizadores) {
        const Currency total = reducao.valor(prefixo + "1_ICM") + reducao.valor(prefixo + "2_ICM");
        if (total > 0)
            banco.insere(
                "fc_regsi",
                {{"codigo", codigo}, {"codfisco", cfop}, {"tipoop", tipoOp}, {"tipoaliq", "I"}, {coluna, total}});
    }
}

void escritura(Banco& banco, int ecf, const ArquivoDeReducao& reducao)
{
    // Drawing the key first makes any other writer of the same reduction wait; it is given back when unused.
    Transacao transacao(banco);
    const int codigo = PegaProximoNumero(banco, "FC_REGS");
    if (jaEscriturada(banco, ecf, reducao.momento("DTMOVTO").date()))
        return;
    banco.insere("fc_regs",
                 {{"codigo", codigo},
                  {"especie", "2D"},
                  {"serie", "ECF"},
                  {"numero", reducao.inteiro("NREDUC")},
                  {"dtemissao", reducao.momento("DTEMISSAO")},
                  {"resp", consumidorSemCadastro},
                  {"vcontabil", reducao.valor("VCONTABIL")},
                  {"useratu", CodUsuarioLogado()},
                  {"posicao", "F"},
                  {"codfil", CodFilialAtual()}});
    gravaContadores(banco, codigo, ecf, reducao);
    gravaAliquotas(banco, codigo, reducao);
    gravaNaoTributados(banco, codigo, reducao);
    // Sealing comes after the header, counters and rates are in place, and before the commit that
    // makes them visible together.
    SelaReducaoZ(banco, codigo);
    transacao.confirma();
}

} // namespace

void ExportaReducoesZ(Banco& banco, BaseOffLine& base)
{
    for (const QString& arquivo : ArquivosDeReducaoZ()) {
        const ArquivoDeReducao reducao(arquivo);
        // Looked up outside the try, so an unregistered printer is reported with its own message,
        // without the file prefix.
        const int ecf = ecfDe(banco, reducao);
        try {
            // A lost connection or a busy server is passed on unchanged, so that the caller can
            // still tell it from a fault in the file. Other errors are reported with the name of
            // the file.
            escritura(banco, ecf, reducao);
        } catch (const ConexaoPerdida&) {
            throw;
        } catch (const Erro& erro) {
            if (ServidorOcupado(erro))
                throw;
            AbortaComMsg("Falha ao exportar dados da Redução Z para o servidor.\nFonte:  '" + arquivo + "'.\n"
                         + erro.mensagem());
        }
    }
    // An exception in the loop skips this, so the reductions still count as waiting for export.
    if (HaReducaoPorExportar(base))
        base.GravaUltreg(registroDaReducao, diaDaUltimaReducao());
}

bool HaReducaoPorExportar(BaseOffLine& base)
{
    // The test is for difference, not for a later day, so any change of the last file's day counts
    // as pending.
    return diaDaUltimaReducao() != base.LeUltreg(registroDaReducao);
}
