/*
 * Settles PIS and COFINS for a period from the documents already gathered for each store. One
 * Apurador per store walks the documents, but all add to the same ApuracaoPisCof, where a line
 * becomes a credit, taxed revenue or untaxed revenue, and also enters a summary by CFOP, CST and
 * rates. The walk changes the documents too: entries and energy bills that earn no credit lose
 * their CST and amounts. Credits are set against the contribution only at the end, since that
 * needs the totals of all the stores and the credits carried from the month before.
 */
#include "fiscal_files/sped/ApuracaoPisCof.h"

#include "core/Operador.h"
#include "fiscal_files/escrituracao/Totais.h"
#include "platform/Formatos.h"

namespace {

// Goes to neither the taxed nor the untaxed revenue. Notes and Z reductions let it through and
// show it in the summary alone.
const QString cstOutrasSaidas = "49";

bool tributada(const QString& cst)
{
    return cst == "01" || cst == "02" || cst == "03";
}

// The comparison is of text, so the size has to be tested as well: "045" also falls between "04"
// and "09".
bool semContribuicao(const QString& cst)
{
    return cst.size() == 2 && cst >= "04" && cst <= "09";
}

bool daCredito(const QString& cst)
{
    const int codigo = StrToInt2(cst);
    return (codigo >= 50 && codigo <= 56) || (codigo >= 60 && codigo <= 66);
}

/// Answers whether the line gives credit.
bool pM100_fCredito(ContribuicaoApurada& tributo, const QString& natureza, const tLinhaPisCof& linha)
{
    // The credit code depends on the CST alone. A base of 1000.00 under CST 50 at 1.65 goes to
    // code 101 and is worth 16.50.
    static const QMap<QString, QString> codigos{{"50", "101"}, {"51", "201"}, {"52", "301"},
                                                {"60", "107"}, {"61", "207"}, {"62", "307"}};
    // An empty nature means that the operation gives no credit, whatever its CST. It is tested
    // before the table, so such a line never ends the run.
    if (!daCredito(linha.CST) || natureza.isEmpty())
        return false;
    // CST 53 to 56 and 63 to 66 pass daCredito but have no code in the table, and end the run
    // here.
    if (!codigos.contains(linha.CST))
        AbortaComMsg("Parâmetro(s) desconhecido(s) para a composição do Bloco M100.\nCST: '" + linha.CST + "'");
    // The rate is part of the key, so one CST at two rates makes two credits. Inside each, the
    // base is split by nature and CST.
    tM100& credito = tributo.ListaM100.linhaDe({.COD_CRED = codigos[linha.CST], .ALIQ = linha.ALIQ});
    credito.RegM105.linhaDe({.NAT_BC_CRED = natureza, .CST = linha.CST}).VL_BC += linha.VL_BC;
    return true;
}

tLinhaPisCof pisDe(const tEscrit_Itens& item)
{
    return {.CST = item.cstPis,
            .ALIQ = item.aliqPis,
            .VL_ITEM = item.vProduto,
            .VL_BC = item.vBcPis,
            .porUnidade = item.pisPorUnidade()};
}

tLinhaPisCof cofinsDe(const tEscrit_Itens& item)
{
    return {.CST = item.cstCofins,
            .ALIQ = item.aliqCofins,
            .VL_ITEM = item.vProduto,
            .VL_BC = item.vBcCofins,
            .porUnidade = item.pisPorUnidade()};
}

/// One whose rate is not the regime's has no COD_CONT.
bool semCodigoDeReceita(const ContribuicaoApurada& tributo, const tLinhaPisCof& linha, bool cumulativa)
{
    // CST 01 must carry the basic rate of the regime, and CST 03 a rate above zero; CST 02 may
    // have any. PIS at 0.65 under CST 01 is thus right in the cumulative regime and refused in the
    // other, where 1.65 is expected.
    const Currency basica = cumulativa ? tributo.aliquotaCumulativa : tributo.aliquotaNaoCumulativa;
    return (linha.CST == "01" && linha.ALIQ != basica) || (linha.CST == "03" && linha.ALIQ <= 0);
}

/// Takes each line of the gathered documents to the credits, the taxed revenue or the untaxed one.
class Apurador {
public:
    Apurador(const GeracaoSped& sped, ApuracaoPisCof& apuracao)
        : m_sped(sped)
        , m_apuracao(apuracao)
    {
    }

    void percorre(t0140& loja);

private:
    void nota(tC100& nota);
    void entrada(tEscrit_Itens& item);
    void nfce(const tC100& nota);
    void notaDeConsumidor(const tC350& nota);
    void contaDeLuz(tC500& conta);
    void reducao(const tC405& reducao);
    void outraOperacao(const tF100& operacao);

    /// False for a CST that is neither a taxed revenue's nor an untaxed one's.
    bool receita(const tEscrit_Itens& item);
    void receitaDeNota(const tEscrit_Itens& item, const tEscrit_Registro& doc);
    void pM200(ContribuicaoApurada& tributo, const tLinhaPisCof& linha);
    void pM400(const tEscrit_Itens& item, const QString& natureza, Currency valor);
    void pRelPisCof(const tEscrit_Itens& item);

    const GeracaoSped& m_sped;
    ApuracaoPisCof& m_apuracao;
};

void Apurador::percorre(t0140& loja)
{
    for (tC100& documento : loja.RegC100)
        nota(documento);
    for (const tC350& documento : loja.RegC350)
        notaDeConsumidor(documento);
    for (tC500& conta : loja.RegC500)
        contaDeLuz(conta);
    for (const tC400& ecf : loja.RegC400) {
        for (const tC405& dia : ecf.RegC405)
            reducao(dia);
    }
    for (const tF100& operacao : loja.RegF100)
        outraOperacao(operacao);
    // Freight gives no credit here. It enters only the summary, with the document's value as both
    // gross and net.
    for (const tDocumentoD& frete : loja.RegD100)
        pRelPisCof({.cfop = frete.CFOP, .cstPis = cstSemCredito, .vProduto = frete.VL_DOC, .vTotal = frete.VL_DOC});
    m_apuracao.pis.deducoes += SomaDe(loja.RegF700, &tF700::VL_DED_PIS);
    m_apuracao.cofins.deducoes += SomaDe(loja.RegF700, &tF700::VL_DED_COFINS);
}

void Apurador::nota(tC100& nota)
{
    if (nota.COD_SIT != SituacaoNoSped::regular)
        return;
    // The C175 sums and the items below both count as revenue, so a sale held in both would be
    // counted twice.
    nfce(nota);
    for (tEscrit_Itens& item : nota.doc.itens) {
        if (nota.doc.entrada())
            entrada(item);
        else
            receitaDeNota(item, nota.doc);
        // Comes after entrada, so that the summary shows the CST and the base that the entry was
        // left with.
        pRelPisCof(item);
    }
    // entrada may have cleared the tax of some items, so the document's totals are added up again
    // to agree with them.
    if (nota.doc.entrada()) {
        nota.doc.vPis = SomaDe(nota.doc.itens, &tEscrit_Itens::vPis);
        nota.doc.vCofins = SomaDe(nota.doc.itens, &tEscrit_Itens::vCofins);
    }
}

// Each tax is judged by its own CST, so an item can keep the credit of one and lose that of the
// other. The item is changed in place, and whoever reads the document later sees the result.
void Apurador::entrada(tEscrit_Itens& item)
{
    const QString natureza = Escrit_NaturezaDoCredito(item.cfop);
    if (!pM100_fCredito(m_apuracao.pis, natureza, pisDe(item))) {
        item.cstPis = cstSemCredito;
        item.vBcPis = item.aliqPis = item.vPis = 0;
    }
    if (!pM100_fCredito(m_apuracao.cofins, natureza, cofinsDe(item))) {
        item.cstCofins = cstSemCredito;
        item.vBcCofins = item.aliqCofins = item.vCofins = 0;
    }
}

void Apurador::nfce(const tC100& nota)
{
    for (const tC175& linha : nota.RegC175) {
        // One sum may cover several natures of revenue, so each part goes to its own nature
        // instead of the whole going to the one that receita would take from the item.
        if (semContribuicao(linha.soma.cstPis)) {
            for (const auto& [natureza, valor] : linha.receitaPorNatureza)
                pM400(linha.soma, natureza, valor);
        } else {
            receitaDeNota(linha.soma, nota.doc);
        }
        pRelPisCof(linha.soma);
    }
}

void Apurador::notaDeConsumidor(const tC350& nota)
{
    for (const tEscrit_Itens& item : nota.doc.itens) {
        // CST 49 has no exception here, unlike in receitaDeNota, and ends the run.
        if (!receita(item))
            AbortaComMsg(QString("CST não tratado para os Blocos M200 e M400 (C300).\nCST: '%1'.\nDocumento: %2\n"
                                 "Produto: %3.%4")
                             .arg(item.cstPis)
                             .arg(nota.doc.numero)
                             .arg(item.codprod)
                             .arg(item.nome.trimmed()));
        pRelPisCof(item);
    }
}

void Apurador::contaDeLuz(tC500& conta)
{
    const auto credita = [&](ContribuicaoApurada& tributo, const tLinhaPisCof& linha) {
        // The regime is tested first, so that in the cumulative one pM100_fCredito is not called
        // and nothing is added to the credits.
        return !m_sped.cumulativa() && pM100_fCredito(tributo, tC500::NAT_BC_CRED, linha);
    };
    for (const auto& [tributo, linhas, total] : {std::tuple(&m_apuracao.pis, &conta.RegC501.pis, &conta.doc.vPis),
                                                 {&m_apuracao.cofins, &conta.RegC501.cofins, &conta.doc.vCofins}}) {
        // Lines that lose their credit may become alike, so they are grouped again. In the
        // cumulative regime, lines of 300.00 under CST 50 and 200.00 under CST 51 on the same
        // account end as one line of 500.00 without base or rate.
        Agrupados<tLinhaPisCof> declaradas;
        for (tLinhaPisCof linha : *linhas) {
            if (!credita(*tributo, linha))
                linha = {.CST = cstSemCredito, .COD_CTA = linha.COD_CTA, .VL_ITEM = linha.VL_ITEM};
            tLinhaPisCof& declarada =
                declaradas.linhaDe({.CST = linha.CST, .ALIQ = linha.ALIQ, .COD_CTA = linha.COD_CTA});
            declarada.VL_ITEM += linha.VL_ITEM;
            declarada.VL_BC += linha.VL_BC;
        }
        *total = SomaDe(declaradas, &tLinhaPisCof::valor);
        *linhas = std::move(declaradas);
    }
    // Works on a copy, for the summary only; the bill's own items stay as they were. The test
    // repeats the rule of the lines above, so that both show the same CST.
    for (tEscrit_Itens item : conta.doc.itens) {
        if (m_sped.cumulativa() || !daCredito(item.cstPis))
            item = {.cstPis = cstSemCredito, .vTotal = item.vTotal};
        item.cfop = tC500::CFOP;
        item.vProduto = item.vTotal;
        pRelPisCof(item);
    }
}

void Apurador::reducao(const tC405& reducao)
{
    for (const tC460& cupom : reducao.RegC460) {
        for (const tEscrit_Itens& item : cupom.RegC470) {
            // A taxed CST with a zero rate goes to the untaxed revenue. Sent to receita, CST 01 or
            // 03 without a rate would end the run in pM200.
            if (tributada(item.cstPis) && item.aliqPis > 0)
                receita(item);
            else if (item.cstPis != cstOutrasSaidas)
                pM400(item, item.naturezaPis, item.vProduto);
            pRelPisCof(item);
        }
    }
}

void Apurador::outraOperacao(const tF100& operacao)
{
    const tEscrit_Itens& item = operacao.item;
    // What is not revenue is tried as a credit, with the nature given in the operation before the
    // one of its CFOP. The answers are not used: an operation that is neither appears in the
    // summary alone and does not stop the run.
    if (!receita(item)) {
        const QString natureza =
            operacao.NAT_BC_CRED.isEmpty() ? Escrit_NaturezaDoCredito(item.cfop) : operacao.NAT_BC_CRED;
        pM100_fCredito(m_apuracao.pis, natureza, pisDe(item));
        pM100_fCredito(m_apuracao.cofins, natureza, cofinsDe(item));
    }
    pRelPisCof(item);
}

bool Apurador::receita(const tEscrit_Itens& item)
{
    // The CST of PIS chooses the way for both taxes, while the COFINS line keeps its own CST and
    // rate for its revenue code.
    if (tributada(item.cstPis)) {
        pM200(m_apuracao.pis, pisDe(item));
        pM200(m_apuracao.cofins, cofinsDe(item));
    } else if (semContribuicao(item.cstPis)) {
        pM400(item, item.naturezaPis, item.vProduto);
    } else {
        return false;
    }
    return true;
}

void Apurador::receitaDeNota(const tEscrit_Itens& item, const tEscrit_Registro& doc)
{
    if (!receita(item) && item.cstPis != cstOutrasSaidas)
        AbortaComMsg(QString("CST não tratado para os Blocos M200 e M400 (C100).\n   CST: '%1'.\n   Documento: %2\n"
                             "   Emissão: %3\n   Valor: %4")
                         .arg(item.cstPis, QString::number(doc.numero), FormataData(doc.dtEntrada.date()),
                              CurrToStr2(doc.vContabil)));
}

void Apurador::pM200(ContribuicaoApurada& tributo, const tLinhaPisCof& linha)
{
    if (semCodigoDeReceita(tributo, linha, m_sped.cumulativa()))
        AbortaComMsg(QString("Não foi possível identificar COD_CONT do Bloco M200.\n   CST: '%1'\n   Alíquota: %2\n"
                             "   COD_INC_TRIB: %3")
                         .arg(linha.CST, CurrToStr2(linha.ALIQ), QString::number(int(m_sped.CodIncTrib))));
    // CST 01 to 03 are codes 01 to 03, or 51 to 53 in the cumulative regime.
    const QString codigo = m_sped.cumulativa() ? u'5' + linha.CST.right(1) : linha.CST;
    // The rate and the unit flag are in the key, so a base in quantity is never added to a base in
    // money.
    tM210& receita = tributo.RegM210.linhaDe({.COD_CONT = codigo, .ALIQ = linha.ALIQ, .porUnidade = linha.porUnidade});
    receita.VL_REC_BRT += linha.VL_ITEM;
    receita.VL_BC_CONT += linha.VL_BC;
}

void Apurador::pM400(const tEscrit_Itens& item, const QString& natureza, Currency valor)
{
    // The account is in neither key: items of different accounts share the line of their CST, and
    // then that of their nature.
    tM400& receita = m_apuracao.ListaM400.linhaDe({.CST = item.cstPis, .COD_CTA = item.contaContabil});
    receita.RegM410.linhaDe({.NAT_REC = natureza, .COD_CTA = item.contaContabil}).VL_REC += valor;
}

void Apurador::pRelPisCof(const tEscrit_Itens& item)
{
    tEscrit_ApuracaoPisCof& linha = m_apuracao.ListaApuracaoPisCof.linhaDe({.Cfop = item.cfop,
                                                                            .Cst = item.cstPis,
                                                                            .AliqPis = item.aliqPis,
                                                                            .AliqCofins = item.aliqCofins,
                                                                            .porUnidade = item.pisPorUnidade()});
    linha.VlLiquido += item.vTotal;
    linha.VlBruto += item.vProduto;
    linha.VlBase += item.vBcPis;
}

/// Uses the period's credits, then the carried ones, as far as the non-cumulative contribution goes.
void desconta(ContribuicaoApurada& tributo, bool cumulativa)
{
    // Below zero, this is the credit left over. The cumulative contribution counts as zero, so in
    // that regime the whole credit is left over.
    Currency devido = (cumulativa ? 0 : tributo.contribuicao()) - tributo.creditos();
    // The surplus is charged to the first credits of the list. With a contribution of 100.00 and
    // credits of 80.00 and 60.00, 40.00 is left over: the first credit keeps a balance of 40.00
    // and the second is used in full.
    for (tM100& credito : tributo.ListaM100) {
        if (devido >= 0)
            break;
        credito.parcial = true;
        credito.SLD_CRED = std::min(credito.credito(), -devido);
        devido += credito.SLD_CRED;
    }
    // Only a contribution still uncovered draws on the carried credits, in the order of their
    // codes. If 60.00 is due and 50.00 and 30.00 are available, they give 50.00 and 10.00; after a
    // surplus nothing is due and each gives zero.
    for (t1100& anterior : tributo.Lista1100) {
        anterior.VL_CRED_DESC_EFD = std::min(anterior.SD_CRED_DISP_EFD, devido);
        devido -= anterior.VL_CRED_DESC_EFD;
    }
}

void p1100(GeracaoSped& sped, ApuracaoPisCof& apuracao)
{
    // The day before the start supplies both year and month, so a period that starts in January
    // finds the balances of December of the year before.
    const QDate vespera = sped.DataIni.addDays(-1);
    for (const Linha& linha :
         sped.banco.AbreSQL("SELECT * FROM fc_credant_i WHERE codfil = $1 AND ano = $2 AND mes = $3 ORDER BY cod",
                            {sped.filialDosSaldos, vespera.year(), vespera.month()})) {
        for (const auto& [tributo, coluna] : {std::pair(&apuracao.pis, "pis"), {&apuracao.cofins, "cofins"}})
            tributo->Lista1100.append({.PER_APU_CRED = vespera.toString("MMyyyy"),
                                       .COD_CRED = linha["cod"].texto(),
                                       .SD_CRED_DISP_EFD = RoundToCurr(2, linha[coluna].valor())});
    }
}

} // namespace

bool PisCofinsDeOutroRegime(const GeracaoSped& sped, const tEscrit_Itens& item)
{
    // Only the basic rates are needed, and a new ApuracaoPisCof already has them, so an item can
    // be tested before anything is settled.
    const ApuracaoPisCof vazia;
    return semCodigoDeReceita(vazia.pis, pisDe(item), sped.cumulativa())
        || semCodigoDeReceita(vazia.cofins, cofinsDe(item), sped.cumulativa());
}

ApuracaoPisCof pM100(GeracaoSped& sped)
{
    ApuracaoPisCof apuracao;
    for (t0140& loja : sped.Lista0140)
        Apurador(sped, apuracao).percorre(loja);
    p1100(sped, apuracao);
    desconta(apuracao.pis, sped.cumulativa());
    desconta(apuracao.cofins, sped.cumulativa());
    return apuracao;
}
