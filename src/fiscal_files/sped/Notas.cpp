/*
 * Gathers a store's purchases, its own invoices and its NFC-e, and writes them as C100 records
 * with their C170, C175 and C190 children. pC100 has to run first: the reune functions read the
 * database and hand documents to MontaC100, which appends them to loja.RegC100, sums their lines
 * and registers participants, products and units in citados. sC100 then writes what was gathered,
 * in the same order. sped.Contribuicoes tells the two kinds of file apart, and decides which
 * documents are gathered, which fields are filled and which children are written.
 */
#include "core/Caminhos.h"
#include "core/Configuracao.h"
#include "core/Operador.h"
#include "core/fiscal/ClasseDoCStat.h"
#include "core/fiscal/CodTributario.h"
#include "core/fiscal/CodigosDaNota.h"
#include "core/fiscal/SituacaoNFe.h"
#include "fiscal_files/escrituracao/Carga.h"
#include "fiscal_files/sped/ApuracaoPisCof.h"
#include "platform/Percentual.h"
#include "platform/Texto.h"

namespace {

constexpr int nfcePorLote = 1000;

// A document in one of these states still gets a C100, but with its identification only: MontaC100
// drops its items, so it has no child lines, and its participant is neither registered nor
// written.
bool semEfeito(const tEscrit_Registro& doc)
{
    return doc.nfeSit == SituacaoNFe::cancelada || doc.nfeSit == SituacaoNFe::inutilizada
        || doc.nfeSit == SituacaoNFe::denegada;
}

bool ehNfce(const tEscrit_Registro& doc)
{
    return doc.especie == modeloNFCe;
}

/// The authority already has the items of our own NF-e, and the ICMS/IPI file does not repeat them.
bool temC170(const GeracaoSped& sped, const tEscrit_Registro& doc)
{
    // MontaC100 and sC100 both ask this, so the products and units registered in citados are the
    // ones the C170 lines name. A change to one use has to hold for the other.
    return !ehNfce(doc) && (sped.Contribuicoes || doc.especie != modeloNFe || doc.emitente != "P");
}

// A state without effect wins over the special regime, and the special regime is only given in the
// ICMS/IPI file.
QString situacaoDe(const GeracaoSped& sped, const tEscrit_Registro& doc)
{
    if (semEfeito(doc))
        return doc.nfeSit == SituacaoNFe::inutilizada ? SituacaoNoSped::inutilizado
            : doc.nfeSit == SituacaoNFe::cancelada    ? SituacaoNoSped::cancelado
                                                      : SituacaoNoSped::denegado;
    // The setting may list several CNPJs split by semicolons. In an access key the issuer's CNPJ
    // follows two digits of state and four of year and month, hence the 14 characters from
    // position 6. A document without a key never matches.
    const QStringList especiais = LerConfig("SpedCnpjRegimeEspecial").split(u';', Qt::SkipEmptyParts);
    const bool especial = std::ranges::any_of(
        especiais, [&](const QString& cnpj) { return !doc.chave.isEmpty() && soNumero(cnpj) == doc.chave.mid(6, 14); });
    return especial && !sped.Contribuicoes ? SituacaoNoSped::regimeEspecial : SituacaoNoSped::regular;
}

void somaEmC175(tC100& nota, const tEscrit_Itens& item)
{
    // The line is opened with zero sums, because linhaDe stores what it is given and the item is
    // added below; passing the item itself would count the first one twice. The key is CFOP, PIS
    // rate and PIS CST, so the other fields stay those of the first item that opened the line.
    tC175& linha = nota.RegC175.linhaDe({.soma = {.cfop = item.cfop,
                                                  .cstPis = item.cstPis,
                                                  .cstCofins = item.cstCofins,
                                                  .aliqPis = item.aliqPis,
                                                  .aliqCofins = item.aliqCofins,
                                                  .contaContabil = item.contaContabil}});
    tEscrit_Itens& soma = linha.soma;
    soma.vProduto += item.vProduto;
    soma.desconto += item.desconto;
    soma.vTotal = soma.vProduto - soma.desconto;
    // The tax is worked out again from the running base instead of adding up the items' own taxes:
    // bases of 100.00 and 200.00 at 1.65% give 4.95 on 300.00.
    soma.vPis = Percentual(soma.vBcPis += item.vBcPis, soma.aliqPis);
    soma.vCofins = Percentual(soma.vBcCofins += item.vBcCofins, soma.aliqCofins);
    linha.receitaPorNatureza.append({item.naturezaPis, item.vProduto});
}

void resumeNfce(tC100& nota)
{
    // The exchange leaves the document without items while the loop still runs over them, so
    // whatever needs the items must come before this call.
    for (const tEscrit_Itens& item : std::exchange(nota.doc.itens, {}))
        somaEmC175(nota, item);
    // The document's totals are replaced by the sums of its C175 lines, so that the C100 agrees
    // with its children.
    nota.doc.vPis = SomaDe(nota.RegC175, [](const tC175& linha) { return linha.soma.vPis; });
    nota.doc.vCofins = SomaDe(nota.RegC175, [](const tC175& linha) { return linha.soma.vCofins; });
}

/// What would stop the settlement of the taxes, where only the document is known. Each product is named once.
void conferePisCofins(GeracaoSped& sped, const tC100& saida)
{
    // This leaves out documents without effect as well as those of the special regime.
    if (saida.COD_SIT != SituacaoNoSped::regular)
        return;
    for (const tEscrit_Itens& item : saida.doc.itens) {
        const QString produto = QString("Produto %1.%2 ").arg(item.codprod).arg(item.nome);
        QString falta;
        // An item gets one message at most: without a PIS CST there is nothing to compare with the
        // regime, so that test is not reached.
        if (item.cstPis.isEmpty())
            falta = produto + "sem PIS/COFINS: informe-o em " + Caminho::cadastroDeProdutos + " (F4, Tributação).";
        else if (PisCofinsDeOutroRegime(sped, item))
            falta = produto + "com PIS/COFINS de outro regime: fale com o contador antes de mudar o cadastro.";
        if (!falta.isEmpty() && !sped.listaErros.contains(falta))
            sped.listaErros << falta;
    }
}

void MontaC100(GeracaoSped& sped, t0140& loja, tEscrit_Registro doc)
{
    // The old code is changed before anything else reads the model, so the situation, the C170
    // choice and the written record all see "01".
    if (doc.especie == "NF")
        doc.especie = "01";
    // The participant is registered under the same condition in which identificacao writes it; if
    // the two differ, the file names somebody that block 0 does not declare.
    if (semEfeito(doc))
        doc.itens.clear();
    else if (!ehNfce(doc))
        loja.citados->IncPessoa(doc.resp.codigo);

    // Has to be worked out before doc is moved into the new C100 on the next line.
    const QString situacao = situacaoDe(sped, doc);
    tC100& nota = loja.RegC100.emplace_back(tC100{.doc = std::move(doc), .COD_SIT = situacao});
    for (tEscrit_Itens& item : nota.doc.itens) {
        // Summed for the contributions file too, although it writes no C190, because escreveC100
        // takes the ICMS base and tax from these lines.
        AnaliticoDe(nota.RegC190, item).soma(item);
        if (temC170(sped, nota.doc)) {
            loja.citados->IncItem(item.codprod);
            // The item keeps the unit as IncUnidade answers it, so the C170 and the register of
            // units spell it alike.
            item.un = loja.citados->IncUnidade(item.un);
        }
    }
    if (!nota.doc.entrada())
        conferePisCofins(sped, nota);
    // Comes last because it empties the item list that the C190 sums and conferePisCofins read.
    if (ehNfce(nota.doc))
        resumeNfce(nota);
}

void reuneCompras(GeracaoSped& sped, t0140& loja)
{
    MsgStatus("registro C100 - Documentos de Terceiros...");
    // The period includes its start and excludes its end. A reference such as "55-1042" begins
    // with the model, so substr from the fourth character sorts by the number, as text.
    // Electricity bills are not in this list of models; pC500 gathers them.
    const Resultado compras = sped.banco.AbreSQL(R"(
        SELECT codigo, refcia FROM compra
        WHERE codfil = $1 AND dtentrada >= $2 AND dtentrada < $3 AND posicao = 'F'
          AND left(refcia, 2) IN ('01', '1B', '04', '55', 'NF')
        ORDER BY dtentrada, substr(refcia, 4), codigo)",
                                                 sped.lojaEPeriodo(loja.filial.codigo));
    for (int feitas = 0; const Linha& compra : compras) {
        sped.informa("Registro C100 (Terceiros) - " + compra["refcia"].texto(), ++feitas, compras.tamanho());
        MontaC100(sped, loja, Escrit_CarregaCompra(sped.banco, compra["codigo"].inteiro(), GerandoSped::Sim));
    }
}

void reuneNotasProprias(GeracaoSped& sped, t0140& loja)
{
    MsgStatus("registro C100 - Documentos emissão Própria...");
    // AND binds tighter than OR, so a model 01 invoice is taken when its posicao is 'F' whatever
    // its nfe_sit, and other models need one of the four states. Model 65 is left out here because
    // reuneNfce gathers it.
    const Resultado notas = sped.banco.AbreSQL(R"(
        SELECT codigo, numero FROM fc_nf
        WHERE codfil = $1 AND emissao >= $2 AND emissao < $3 AND modelo NOT IN ('00', '02', '65')
          AND (nfe_sit IN ('A', 'I', 'C', 'D') OR modelo = '01' AND posicao = 'F')
          AND codigo NOT IN (SELECT codigo FROM usp_NfeDeEnsaio($1))
        ORDER BY modelo, numero, codigo)",
                                               sped.lojaEPeriodo(loja.filial.codigo));
    for (int feitas = 0; const Linha& nota : notas) {
        sped.informa("Registro C100 (Própria) - " + nota["numero"].texto(), ++feitas, notas.tamanho());
        const tEscrit_Registro doc = Escrit_CarregaNfe(sped.banco, nota["codigo"].inteiro());
        // In a cumulative contributions file our own entry invoices get no C100: they go to F700
        // as deductions, and those without effect are skipped altogether.
        const bool soDeduz = sped.Contribuicoes && sped.cumulativa() && doc.entrada();
        if (!soDeduz)
            MontaC100(sped, loja, doc);
        else if (!semEfeito(doc))
            pF700_fEscrit(loja, doc);
    }
}

/// A cancelled or voided NFC-e is only named, so its items are not read.
tEscrit_Registro nfceSemEfeito(const Linha& nota)
{
    // The status in `registro` becomes nfeSit, which semEfeito tests later. Dates and values can
    // stay unset, since escreveC100 leaves those fields blank for such a document.
    return {.emitente = "P",
            .operacao = "S",
            .numero = nota["numero"].inteiro(),
            .especie = modeloNFCe,
            .serie = nota["serie"].texto(),
            .chave = nota["chave"].texto(),
            .nfeSit = nota["registro"].texto()};
}

void reuneNfce(GeracaoSped& sped, t0140& loja)
{
    MsgStatus("registro C100 - NFC-e...");
    // DataFim is a date without a time, so the last second of that day is given as the end of the
    // range.
    const Resultado notas =
        sped.banco.AbreSQL("SELECT * FROM usp_Sped_RegC100Nfce($1, $2, $3) ORDER BY serie, numero, codvnd",
                           {loja.filial.codigo, sped.DataIni, QDateTime(sped.DataFim, QTime(23, 59, 59))});
    const auto valida = [&](int i) { return notas[i]["registro"].texto() == ClasseDoCStat::autorizada; };
    // Only one batch of sales is loaded at a time: 2,500 rows are read as 0 to 999, 1000 to 1999
    // and 2000 to 2499.
    for (int inicio = 0; inicio < notas.tamanho(); inicio += nfcePorLote) {
        const int fim = std::min(inicio + nfcePorLote, notas.tamanho());
        sped.informa(QString("Registro C100 (NFC-e) - [Serie-%1] %2")
                         .arg(notas[inicio]["serie"].texto(), notas[inicio]["numero"].texto()),
                     inicio, notas.tamanho());
        QList<int> vendas;
        for (int i = inicio; i < fim; ++i) {
            if (valida(i))
                vendas << notas[i]["codvnd"].inteiro();
        }
        auto lote = Escrit_CarregaNfces(sped.banco, loja.filial, vendas, &sped.listaErros);
        // Goes over the rows again, and not over the loaded batch, so authorised and voided
        // numbers stay in the order of series and number. take removes the sale from the batch, so
        // each can be used once.
        for (int i = inicio; i < fim; ++i)
            MontaC100(sped, loja, valida(i) ? lote.take(notas[i]["codvnd"].inteiro()) : nfceSemEfeito(notas[i]));
    }
}

std::vector<CampoSped> identificacao(const tC100& nota)
{
    const tEscrit_Registro& doc = nota.doc;
    // These eight fields are written for every document. A voided number has its key left blank.
    return {doc.entrada() ? "0" : "1",
            doc.emitente == "P" ? "0" : "1",
            VazioSe(semEfeito(doc) || ehNfce(doc), doc.resp.cpfcgc),
            doc.especie,
            nota.COD_SIT,
            SerieNoSped(doc.especie, doc.serie),
            doc.numero,
            VazioSe(nota.COD_SIT == SituacaoNoSped::inutilizado, doc.chave)};
}

void escreveC100(GeracaoSped& sped, const tC100& nota)
{
    // The eight fields of identificacao and the twenty inserted below make 28. Adding a field
    // means changing this constant too, or documents without effect come out with a different
    // length.
    constexpr int camposDoC100 = 28;
    const tEscrit_Registro& doc = nota.doc;
    // Fields that do not apply to an NFC-e are blank, while in other documents they show zero.
    const CampoSped zero = Currency(), semSt = VazioSe(ehNfce(doc), zero);
    const bool semPisCofins = ehNfce(doc) && !sped.Contribuicoes;
    std::vector<CampoSped> campos = identificacao(nota);
    // ICMS-ST has no value in its own fields, so it is added to the other charges. When the
    // document has no freight mode, "1" is written if it has a freight value and "9" if not.
    if (semEfeito(doc))
        campos.resize(camposDoC100, "");
    else
        campos.insert(campos.end(),
                      {doc.dtEmissao.date(),
                       doc.dtEntrada.date(),
                       doc.vContabil,
                       sped.DataIni >= QDate(2012, 7, 1) ? "2" : "9",
                       doc.vDesconto,
                       zero,
                       doc.vMercadoria,
                       !doc.modoFrete.isEmpty() ? doc.modoFrete
                           : doc.vFrete > 0     ? "1"
                                                : "9",
                       doc.vFrete,
                       doc.vSeguro,
                       doc.vOutros + doc.vSt,
                       SomaDe(nota.RegC190, &tAnalitico::VL_BC_ICMS),
                       SomaDe(nota.RegC190, &tAnalitico::VL_ICMS),
                       semSt,
                       semSt,
                       VazioSe(ehNfce(doc), doc.vIpi),
                       VazioSe(semPisCofins, doc.vPis),
                       VazioSe(semPisCofins, doc.vCofins),
                       semSt,
                       semSt});
    sped.w("C100", campos);
}

void escreveC170(GeracaoSped& sped, const tEscrit_Itens& item)
{
    const CampoSped zero = Currency();
    // For periods that end before 2012 the PIS/COFINS fields are all blank, but they keep their
    // places.
    const auto pisCof = [&](const CampoSped& campo) { return VazioSe(sped.DataFim.year() < 2012, campo); };
    // vBcPis and aliqPis have two meanings: a value and a percentage, or a quantity and an amount
    // per unit. Exactly one pair of fields is filled; a quantity of 12 at 0.50 goes out as 12.000
    // and 0.5000 in the unit pair. COFINS follows the same PIS test.
    const auto porAliquota = [&](const CampoSped& campo) { return VazioSe(item.pisPorUnidade(), pisCof(campo)); };
    const auto porUnidade = [&](const CampoSped& campo) { return VazioSe(!item.pisPorUnidade(), pisCof(campo)); };
    // The quantity is multiplied by the item's factor: 2 with a factor of 12 is written as
    // 24.00000.
    sped.w("C170",
           {item.item,
            item.codprod,
            "",
            {item.quant * item.fator, 5},
            item.un,
            item.vProduto,
            item.desconto,
            "0",
            item.cst,
            item.cfop,
            "",
            BaseDoIcms(item),
            item.aliqIcms,
            IcmsDe(item),
            zero,
            zero,
            zero,
            "",
            "",
            "",
            zero,
            zero,
            item.vIpi,
            pisCof(item.cstPis),
            porAliquota(item.vBcPis),
            porAliquota({item.aliqPis, 4}),
            porUnidade({item.vBcPis, 3}),
            porUnidade({item.aliqPis, 4}),
            pisCof(item.vPis),
            pisCof(item.cstCofins),
            porAliquota(item.vBcCofins),
            porAliquota({item.aliqCofins, 4}),
            porUnidade({item.vBcCofins, 3}),
            porUnidade({item.aliqCofins, 4}),
            pisCof(item.vCofins),
            SePositivo(item.contaContabil),
            SeExiste(!sped.Contribuicoes && sped.DataFim.year() >= 2019, zero)});
}

void escreveC175(GeracaoSped& sped, const tEscrit_Itens& soma)
{
    // The four blank fields inside the record are the quantity and the rate per unit, since these
    // sums are kept by percentage only.
    sped.w("C175",
           {soma.cfop,
            soma.vProduto,
            soma.desconto,
            soma.cstPis,
            soma.vBcPis,
            {soma.aliqPis, 4},
            "",
            "",
            soma.vPis,
            soma.cstCofins,
            soma.vBcCofins,
            {soma.aliqCofins, 4},
            "",
            "",
            soma.vCofins,
            SePositivo(soma.contaContabil),
            ""});
}

void escreveC190(GeracaoSped& sped, const tAnalitico& linha)
{
    const Currency zero;
    // mid(1) drops the digit of origin, so "020" is looked up as "20". The value outside the base
    // is shown as a reduction only for a CST with a reduced base, and never below zero.
    const bool baseReduzida = fisco_Cst(linha.CST_ICMS.mid(1)).tem(Icms::Reduzido);
    sped.w("C190",
           {linha.CST_ICMS, linha.CFOP, linha.ALIQ_ICMS, linha.VL_OPR, linha.VL_BC_ICMS, linha.VL_ICMS, zero, zero,
            baseReduzida ? std::max(linha.semBase, zero) : zero, linha.VL_IPI, ""});
}

} // namespace

void pC100(GeracaoSped& sped, t0140& loja)
{
    // The order of these calls is the order of the C100 records in the file. Purchases are skipped
    // in a cumulative contributions file.
    if (!sped.Contribuicoes || !sped.cumulativa())
        reuneCompras(sped, loja);
    reuneNotasProprias(sped, loja);
    reuneNfce(sped, loja);
}

void sC100(GeracaoSped& sped, const t0140& loja)
{
    // Each C100 is followed at once by its own children, since a child record belongs to the last
    // parent written before it.
    for (const tC100& nota : loja.RegC100) {
        escreveC100(sped, nota);
        if (temC170(sped, nota.doc)) {
            for (const tEscrit_Itens& item : nota.doc.itens)
                escreveC170(sped, item);
        }
        // Only resumeNfce fills RegC175, so in the contributions file an NFC-e has C175 lines and
        // the other documents have C170 lines.
        if (sped.Contribuicoes) {
            for (const tC175& linha : nota.RegC175)
                escreveC175(sped, linha.soma);
        } else {
            for (const tAnalitico& linha : nota.RegC190)
                escreveC190(sped, linha);
        }
    }
}
