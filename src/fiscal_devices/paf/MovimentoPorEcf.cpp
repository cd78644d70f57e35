/*
 * Writes the signed movement file of one fiscal printer for a period. GeraMovimentoPorEcf makes
 * sure the central database holds the period's Z reductions, exporting the till's movement if
 * needed, then has Movimento build the records R01 to R07 and signs the result. Movimento reads
 * the printer and its reductions once, on construction, and each record step appends to the same
 * list of lines. Stored signatures are recomputed along the way, and a row that no longer matches
 * its own is marked in its model field. At least one reduction must exist, because the first one
 * supplies header fields for the documents.
 */
#include "fiscal_devices/paf/MovimentoPorEcf.h"

#include "core/Operador.h"
#include "core/Sessao.h"
#include "core/fiscal/SituacaoTributaria.h"
#include "fiscal_devices/ecf/ArquivoAuxiliar.h"
#include "fiscal_devices/paf/AssinaturasFiscais.h"
#include "fiscal_devices/paf/Ead.h"
#include "fiscal_devices/paf/IdentidadePaf.h"
#include "fiscal_devices/paf/RegistroPaf.h"
#include "fiscal_devices/paf/Selos.h"
#include "offline/Pacote.h"
#include "platform/Arquivos.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"
#include "platform/Versao.h"

namespace {

/// The parameters of every query here: the printer, the first day and the day after the last.
Parametros limites(int ecfcod, const PeriodoPaf& periodo)
{
    // The end is exclusive: a period up to 31/12 gives 01/01 as `$3`, so rows with a time on the
    // last day are still included.
    return {ecfcod, periodo.inicio, periodo.fim.addDays(1)};
}

Resultado reducoesDe(Banco& banco, int ecfcod, const PeriodoPaf& periodo)
{
    // The order by CRZ matters beyond the layout: the first row is the one that R01 and the
    // document records take their header fields from.
    return banco.AbreSQL(R"(
        SELECT * FROM fc_regs JOIN fc_regsecf USING (codigo)
        WHERE serie = 'ECF' AND posicao = 'F' AND codecf = $1 AND ecfdtmovto >= $2 AND ecfdtmovto < $3
        ORDER BY ecfcrz, codigo)",
                         limites(ecfcod, periodo));
}

bool auxiliarAlterado()
{
    // Compares what the auxiliary file holds with the running program, the company and the
    // developer. The CNPJs are reduced to digits first, so a difference in punctuation alone does
    // not count as a change.
    return LeGravaIniUsoEcf("MD5") != PafMd5 || soNumero(LeGravaIniUsoEcf("CNPJESTAB")) != soNumero(DadosEmpresa().cnpj)
        || soNumero(LeGravaIniUsoEcf("CNPJDEV")) != soNumero(Paf::cnpj)
        || LeGravaIniUsoEcf("NOMECOM") != Paf::nomeComercial;
}

QString codigoDoTotalizador(const Linha& total)
{
    // A taxed total is named by its two-digit index, S or T, and the rate in hundredths: index 1,
    // type other than S and a rate of 18 give 01T1800. The remaining kinds have a single letter,
    // with F for whatever is not listed.
    switch (StrToInt2(total["tipoop"].texto())) {
    case 1:
        return ComZeros(2, total["indicealiq"].inteiro()) + (total["tipoaliq"].texto() == "S" ? 'S' : 'T')
            + ComZeros(4, total["aliq"].valor().paraInteiro(2));
    case 2:
        return "I";
    case 4:
        return "N";
    default:
        return "F";
    }
}

QString totalizadorDoItem(const Linha& item)
{
    // The item already carries its rate in the text, so a taxed one only needs the index in front:
    // T1800 with index 1 becomes 01T1800, the code that R03 gives the same total. A cancelled item
    // goes to Can-T, the name R03 uses for that total.
    const QString tributacao = item["aliquota"].texto().trimmed();
    if (tributacao.startsWith(SituacaoTributaria::tributada))
        return ComZeros(2, item["indice"].inteiro()) + tributacao;
    return tributacao == "CANC" ? "Can-T" : tributacao + '0';
}

bool documentoAlterado(const Linha& documento)
{
    // Needs the document's own columns under their own names. The queries therefore select `d.*`
    // and rename the signature of the sale or item, which would otherwise share the name
    // `assinatura`.
    return documento["assinatura"].texto() != AssinaturaDoDocumento(documento);
}

class Movimento {
public:
    // Members are initialised in the order of their declaration, so an unregistered printer throws
    // before its reductions are read. The caller must have checked that the period has a
    // reduction: identificacao and inicio take the first one without testing.
    Movimento(Banco& banco, int ecfcod, const PeriodoPaf& periodo)
        : m_banco(banco)
        , m_ecfcod(ecfcod)
        , m_periodo(periodo)
        , m_ecf(linhaDoEcf(banco, ecfcod))
        , m_ecfAlterado(EcfAlteradoPaf(banco, ecfcod))
        , m_reducoes(reducoesDe(banco, ecfcod, periodo))
    {
    }

    // Steps run in record order, since each appends its lines to `m_linhas`. Call it once per
    // object; a second call would append all the records again.
    QStringList registros()
    {
        identificacao();
        reducoes();
        totalizadores();
        cupons();
        itens();
        outrosDocumentos();
        pagamentos();
        return m_linhas;
    }

private:
    // Static because it runs while the object is still being initialised. The error it throws
    // reaches GeraMovimentoPorEcf, which warns the operator and passes it on.
    static Linha linhaDoEcf(Banco& banco, int ecfcod)
    {
        MsgStatus("AGUARDE, ACESSANDO BASE DE DADOS (R01)...");
        const auto ecf = banco.linha("SELECT * FROM fc_ecf WHERE codigo = $1", {ecfcod});
        if (!ecf)
            throw Erro("ECF não cadastrado.");
        return *ecf;
    }

    static void processando(const QString& tipo) { MsgStatus("AGUARDE, PROCESSANDO " + tipo + " ..."); }

    // Each statement passed here has to use the parameters of limites in their order: `$1` the
    // printer, `$2` the first day, `$3` the day after the last.
    Resultado consulta(const QString& tipo, const char* sql)
    {
        MsgStatus("AGUARDE, ACESSANDO BASE DE DADOS (" + tipo + ")...");
        Resultado linhas = m_banco.AbreSQL(sql, limites(m_ecfcod, m_periodo));
        processando(tipo);
        return linhas;
    }

    /// What R02 to R07 begin with. Documents take the memory letter and the user of the period's first reduction.
    RegistroPaf inicio(const QString& tipo, bool alterado, const std::optional<Linha>& daReducao = {}) const
    {
        // The first reduction is read even when another one is given, because the argument of
        // value_or is evaluated regardless; an empty list would fail here in either case. An
        // altered printer marks the model in each record that starts here, whatever the state of
        // the row itself.
        const Linha reducao = daReducao.value_or(m_reducoes[0]);
        return RegistroPaf(tipo)
            .texto(20, m_ecf["serial"].texto())
            .texto(1, reducao["ecfmfadicional"].texto())
            .texto(20, m_ecf["modelo"].texto(), alterado || m_ecfAlterado)
            .numero(2, reducao["ecfnusuario"].inteiro());
    }

    void identificacao()
    {
        processando("R01");
        const Linha reducao = m_reducoes[0];
        // Two separate marks: the model shows a change in the printer's registration or the
        // auxiliary file, and the developer's name shows manual changes to the data of this
        // printer and period.
        m_linhas << RegistroPaf("R01")
                        .texto(20, m_ecf["serial"].texto())
                        .texto(1, reducao["ecfmfadicional"].texto())
                        .texto(7, m_ecf["tipo"].texto())
                        .texto(20, m_ecf["marca"].texto())
                        .texto(20, m_ecf["modelo"].texto(), m_ecfAlterado || auxiliarAlterado())
                        .texto(10, reducao["ecfversaosb"].texto())
                        .dataHora(reducao["ecfversaosbdt"].dataHora())
                        .numero(3, m_ecf["ncaixa"].inteiro())
                        .texto(14, soNumero(LeGravaIniUsoEcf("CNPJESTAB")))
                        .texto(14, soNumero(DadosEmpresa().inscEst))
                        .texto(14, soNumero(LeGravaIniUsoEcf("CNPJDEV")))
                        .digitos(14, Paf::inscEst)
                        .digitos(14, Paf::inscMunicipal)
                        .texto(40, Paf::razaoSocial, HaAlteracaoManualPaf(m_banco, m_ecfcod, m_periodo))
                        .texto(40, LeGravaIniUsoEcf("NOMECOM"))
                        .texto(10, VersaoPrograma())
                        .texto(32, PafMd5)
                        .data(m_periodo.inicio)
                        .data(m_periodo.fim)
                        .fixo("0113");
    }

    void reducoes()
    {
        processando("R02");
        for (const Linha& z : m_reducoes) {
            // The reduction is passed on so that the memory letter and the user come from itself,
            // not from the first of the period; a printer whose user changed midway shows both.
            m_linhas << inicio("R02", z["assinatura"].texto() != AssinaturaDaReducao(z), z)
                            .numero(6, z["ecfcrz"].inteiro())
                            .numero(6, z["numero"].inteiro())
                            .numero(6, z["ecfcro"].inteiro())
                            .data(z["ecfdtmovto"].data())
                            .dataHora(z["dtemissao"].dataHora())
                            .valor(14, z["vndbruta"].valor())
                            .fixo("N");
        }
    }

    void totalizadores()
    {
        const Resultado totais = consulta("R03", R"(
            SELECT t.*, t.basecalc + t.isento + t.outros AS valor FROM fc_regsi t JOIN fc_regsecf z USING (codigo)
            WHERE z.codecf = $1 AND z.ecfdtmovto >= $2 AND z.ecfdtmovto < $3 ORDER BY t.tipoop, t.indicealiq)");
        // One query serves the whole period and is split by reduction here, keeping the sorted
        // order within each. It does not filter by series or position as reducoesDe does, but only
        // the groups of the reductions in `m_reducoes` are written. A reduction without totals
        // gets an empty group and still writes its own six lines.
        std::map<int, std::vector<Linha>> porReducao;
        for (const Linha& total : totais)
            porReducao[total["codigo"].inteiro()].push_back(total);
        for (const Linha& z : m_reducoes)
            totalizadoresDe(z, porReducao[z["codigo"].inteiro()]);
    }

    void totalizadoresDe(const Linha& z, const std::vector<Linha>& totais)
    {
        const int crz = z["ecfcrz"].inteiro();
        // Only the beginning of the signature is checked, the part derived from the printer and
        // the CRZ, while R02 compares the whole of it. A mismatch marks every R03 line of this
        // reduction.
        const bool reducaoAlterada = !z["assinatura"].texto().startsWith(fisco_InicioAssinaturaReducaoZ(m_ecfcod, crz));
        const auto escreve = [&](const QString& codigo, Currency valor, bool alterado) {
            m_linhas << inicio("R03", reducaoAlterada || alterado, z).numero(6, crz).texto(7, codigo).valor(13, valor);
        };
        // Each total has its own signature, so one altered row marks its own line and leaves the
        // others as they are.
        for (const Linha& total : totais)
            escreve(codigoDoTotalizador(total), total["valor"].valor(),
                    total["assinatura"].texto() != AssinaturaDoTotalizador(total));
        // Discounts, surcharges and cancellations are columns of the reduction itself, not rows of
        // the totals. The six are written even at zero, and have no signature of their own, so
        // only the reduction or the printer can mark them.
        const std::pair<const char*, const char*> proprios[] = {{"DT", "desc_icm"},    {"DS", "desc_iss"},
                                                                {"AT", "acres_icm"},   {"AS", "acres_iss"},
                                                                {"Can-T", "canc_icm"}, {"Can-S", "canc_iss"}};
        for (const auto& [codigo, coluna] : proprios)
            escreve(codigo, z[coluna].valor(), false);
    }

    void cupons()
    {
        // The join to the customer is a left one so that a sale without a registered customer
        // still gets its record. The signature of the sale is renamed to keep it apart from that
        // of the document.
        for (const Linha& v : consulta("R04", R"(
                SELECT d.*, v.data, v.valor, v.descacres, v.cancelado, v.assinatura AS davenda, c.nome, c.cpfcgc
                FROM venda v JOIN fc_ecfops d ON d.codvnd = v.codigo LEFT JOIN cliente c ON c.codigo = v.resp
                WHERE d.ecfcod = $1 AND v.data >= $2 AND v.data < $3 ORDER BY d.coo)")) {
            const bool cancelada = !v["cancelado"].nulo();
            // A cancelled sale is written with zero amounts and an S, instead of the values still
            // stored in it.
            const Currency total = cancelada ? Currency() : v["valor"].valor();
            const Currency ajuste = cancelada ? Currency() : v["descacres"].valor();
            // The adjustment is negative for a discount, so subtracting it gives back the gross
            // amount: a total of 95.00 with an adjustment of -5.00 is written as 100.00, a
            // discount of 5.00, a surcharge of 0.00 and 95.00. The mark appears if either the
            // document or the sale fails its signature.
            m_linhas << inicio("R04", documentoAlterado(v) || v["davenda"].texto() != AssinaturaDaVenda(v))
                            .numero(6, v["ccf"].inteiro())
                            .numero(6, v["coo"].inteiro())
                            .data(v["data"].dataHora().date())
                            .valor(14, total - ajuste)
                            .descontoEAcrescimo(13, ajuste, "V")
                            .valor(14, total)
                            .simNao(cancelada)
                            .numero(13, 0)
                            .fixo("D")
                            .texto(40, v["nome"].texto())
                            .digitos(14, v["cpfcgc"].texto());
        }
    }

    void itens()
    {
        // The index of the rate comes from the Z reduction of the same printer and day. If several
        // match, the latest issued wins, and within it a total that is not of type S comes first,
        // because false sorts before true. The rate is compared as text, so 18 becomes T1800.
        // Product data is joined from the left, which keeps items whose product is no longer
        // registered.
        for (const Linha& i : consulta("R05", R"(
                SELECT d.*, i.seq, i.codprod, i.quant, i.unidade, i.unitario, i.descacres, i.subtotal, i.aliquota,
                       i.assinatura AS doitem, e.nome, e.ippt,
                       (SELECT t.indicealiq FROM fc_regsecf z JOIN fc_regs r USING (codigo) JOIN fc_regsi t USING (codigo)
                        WHERE z.codecf = d.ecfcod AND z.ecfdtmovto = v.data::date AND r.posicao = 'F' AND t.tipoop = '1'
                          AND i.aliquota = 'T' || to_char(t.aliq * 100, 'FM0000')
                        ORDER BY r.dtemissao DESC, t.tipoaliq = 'S' LIMIT 1) AS indice
                FROM venda v JOIN fc_ecfops d ON d.codvnd = v.codigo JOIN vendai i ON i.nvenda = v.codigo
                LEFT JOIN estoque e ON e.codigo = i.codprod
                WHERE d.ecfcod = $1 AND v.data >= $2 AND v.data < $3 ORDER BY d.coo, i.seq)")) {
            // Either signature marks the line, so an altered document marks all its items. The
            // price fields go through preco, which needs the quantity, the unrounded price and the
            // adjustment together to make the line add up in cents.
            m_linhas << inicio("R05", documentoAlterado(i) || i["doitem"].texto() != AssinaturaDoItem(i))
                            .numero(6, i["coo"].inteiro())
                            .numero(6, i["ccf"].inteiro())
                            .numero(3, i["seq"].inteiro())
                            .texto(14, i["codprod"].texto())
                            .texto(100, i["nome"].texto())
                            .quantidade(7, i["quant"].valor())
                            .texto(3, i["unidade"].texto())
                            .preco(i["quant"].valor(), i["unitario"].valor(), i["descacres"].valor())
                            .valor(14, i["subtotal"].valor())
                            .texto(7, totalizadorDoItem(i))
                            .simNao(i["aliquota"].texto() == "CANC")
                            .numero(7, 0)
                            .numero(13, 0)
                            .numero(13, 0)
                            .fixo("T")
                            .texto(1, i["ippt"].texto())
                            .fixo("32");
        }
    }

    void outrosDocumentos()
    {
        for (const Linha& d : consulta("R06", R"(
                SELECT * FROM fc_ecfops
                WHERE ecfcod = $1 AND dthorafinal >= $2 AND dthorafinal < $3 AND upper(trim(flagop)) IN ('RG', 'CC', 'CN')
                ORDER BY coo)")) {
            const QString tipo = d["flagop"].texto().trimmed().toUpper();
            // Writes a counter only in the field of the document's own kind and zero in the other
            // two. The type is trimmed and put in upper case just as the query does, or a row the
            // query accepted could match none of them.
            const auto contador = [&](const char* coluna, const QString& doTipo) {
                return tipo == doTipo ? d[coluna].inteiro() : 0;
            };
            m_linhas << inicio("R06", documentoAlterado(d))
                            .numero(6, d["coo"].inteiro())
                            .numero(6, contador("gnf", MovtoEcf::naoFiscal))
                            .numero(6, contador("grg", MovtoEcf::gerencial))
                            .numero(4, contador("cdc", MovtoEcf::vinculado))
                            .texto(2, tipo)
                            .dataHora(d["dthorafinal"].dataHora());
        }
    }

    void pagamentos()
    {
        // The names come from the state of the printer; a species that has no name there is
        // written with its code.
        const PorEspecie<QString> nomes = EstadoEcf().NomesEspeciesEcf;
        // Receipts and returns are numbered apart, so their `processo` may equal a sale's.
        for (const Linha& p : consulta("R07", R"(
                SELECT d.*, m.movto, m.especie, m.valor, m.coduser
                FROM movpdv m JOIN fc_ecfops d ON d.codvnd = m.processo
                WHERE d.ecfcod = $1 AND m.data >= $2 AND m.data < $3 AND m.movto IN ('VE', 'VE-') AND m.especie <> 'NN' AND m.valor > 0
                ORDER BY d.coo, m.chavepri)")) {
            // Decides which counter identifies the payment: a sale writes its CCF and a zero GNF,
            // the other kind accepted by the query a zero CCF and its GNF.
            const bool venda = p["movto"].texto() == MovtoCaixa::venda;
            const QString especie = p["especie"].texto();
            // Besides a failed document signature, a payment without a user is marked as altered.
            m_linhas << inicio("R07", documentoAlterado(p) || p["coduser"].inteiro() == 0)
                            .numero(6, p["coo"].inteiro())
                            .numero(6, venda ? p["ccf"].inteiro() : 0)
                            .numero(6, venda ? 0 : p["gnf"].inteiro())
                            .texto(15, nomes.de(especie).value_or(especie))
                            .valor(13, p["valor"].valor())
                            .fixo("N0000000000000");
        }
    }

    Banco& m_banco;
    const int m_ecfcod;
    const PeriodoPaf m_periodo;
    const Linha m_ecf;
    const bool m_ecfAlterado;
    const Resultado m_reducoes;
    QStringList m_linhas;
};

} // namespace

// Returns false before touching the file when no reduction is found, even after the export. The
// order check comes first, as a reversed period would select nothing and look like one without
// movement.
bool GeraMovimentoPorEcf(Caixa& caixa, int ecfcod, const QString& arquivo, const PeriodoPaf& periodo)
{
    ExigePeriodoEmOrdem(periodo);
    const StatusEmCurso status("AGUARDE, GERANDO MOVIMENTO PAF-ECF...");
    // A function and not a stored result, because the export in between can bring in the missing
    // reduction and the second call has to see it.
    const auto semReducao = [&] { return reducoesDe(caixa.banco, ecfcod, periodo).vazio(); };
    // An export cut short may have taken the reduction and left its sales behind.
    if (caixa.ecf.exportaMovimento && (semReducao() || !caixa.dmECF.processosPendentes().isEmpty()))
        caixa.ecf.exportaMovimento();
    if (semReducao())
        return false;

    // The old file goes first, so a failure cannot leave an earlier one to be taken for the new.
    // The records are all built before GravaLinhas is entered, so an error while reading the
    // database writes nothing. The error is thrown again after the warning to stop the caller as
    // well.
    try {
        deleteFile2(arquivo);
        GravaLinhas(arquivo, Movimento(caixa.banco, ecfcod, periodo).registros());
    } catch (const Erro&) {
        MsgAtencao("Falha na geração da solicitação.");
        throw;
    }
    if (!AplicaRegistroEAD(arquivo)) {
        // Left in place, it would pass for the day's finished file.
        deleteFile2(arquivo);
        AbortaComMsg("Falha na geração do registro EAD no documento.\nNão é possível concluir a solicitação.");
    }
    return true;
}

QString NomeDoMovimento(const Caixa& caixa, const QString& numeroDeSerie, const PeriodoPaf& periodo)
{
    const auto dia = [](QDate data) { return data.toString("ddMMyyyy"); };
    // The last 14 characters of the serial number are used, with slashes replaced because they
    // would be read as folders. One day gives one date; 01/12/2026 to 31/12/2026 gives
    // 0112202631122026.
    return ComZeros(6, StrToInt2(caixa.ecf.CodigoModeloFiscalEcf)) + numeroDeSerie.right(14).replace(u'/', u'_')
        + dia(periodo.inicio) + (periodo.fim != periodo.inicio ? dia(periodo.fim) : QString());
}

QStringList SeriesDeEcf()
{
    QStringList series;
    // Reads ECFN_1, ECFN_2 and so on, the next number following from the size of the list. The
    // first empty entry ends it, so a gap in the numbering hides the printers after it.
    for (QString serie; !(serie = LerGravarOffLib("ECFN_" + QString::number(series.size() + 1))).isEmpty();)
        series << serie;
    return series;
}
