/*
 * Turns one sale into an unsigned NFC-e by filling named fields of a dataset. MontaNota makes a
 * Montador for the call, and monta checks the store's register, empties the batch and then writes
 * header, issuer, buyer, items, totals and payments. The order matters: the item step adds its
 * figures to the Tot members, the totals step derives the note's value from them, and the payment
 * step divides that value among the payment forms. A sale that can't make a note ends in an Erro
 * before the dataset is saved.
 */
#include "nfce/DadosDaNota.h"

#include "core/Documentos.h"
#include "core/Especie.h"
#include "core/fiscal/CodigosDaNota.h"
#include "core/fiscal/Estados.h"
#include "core/fiscal/SituacaoTributaria.h"
#include "nfce/TextosNFCe.h"
#include "nfce/document/Codigos.h"
#include "nfce/document/Listas.h"
#include "nfce/document/TDfeNFCeDataSets.h"
#include "platform/Percentual.h"
#include "platform/Relogio.h"
#include "platform/Texto.h"

namespace {

/// The layout wants at least two characters in a street or a district.
QString ouNaoInformado(const QString& texto)
{
    return texto.size() < 2 ? enderecoNaoInformado : texto;
}

QString numeroDaRua(int numero)
{
    // Zero, the default of DestinatarioDaNota, and negative numbers both count as no number.
    return numero > 0 ? QString::number(numero) : "S/N";
}

/// The digits of an optional field, when there are as many as the layout takes.
QString digitosSeValidos(const QString& texto, int minimo, int maximo)
{
    const QString digitos = soNumero(texto);
    // A length outside the range gives an empty string, not a shortened one: with 8 and 8 for a
    // CEP, "01310-100" gives "01310100" and "1310-100" gives nothing.
    return digitos.size() >= minimo && digitos.size() <= maximo ? digitos : QString();
}

// The exemption word is accepted in any letter case; otherwise 2 to 14 digits are needed. Anything
// else comes back empty, which exigeCadastroCompleto reports as a missing registration.
QString inscricaoDe(const tMdlFilial& loja)
{
    return loja.inscEst.trimmed().toUpper() == "ISENTO" ? "ISENTO" : digitosSeValidos(loja.inscEst, 2, 14);
}

/// Checked here because a note in contingency is in the customer's hands long before the authority can refuse it.
void exigeCadastroCompleto(const tMdlFilial& loja)
{
    // Each check is paired with the name the operator will read. The values are tested in the
    // cleaned form that CarregaEmitente writes, so text that shrinks when cleaned is caught here.
    // A city code left at 0 fails, being one digit long and not seven.
    const std::pair<bool, const char*> dados[]{
        {TextoDaNota(loja.nome).size() >= 2, "razão social"},
        {ValidaCNPJ(soNumero(loja.cnpj)), "CNPJ"},
        {!inscricaoDe(loja).isEmpty(), "inscrição estadual"},
        {soNumero(loja.cep).size() == 8, "CEP"},
        {TextoDaNota(loja.cidade.nome).size() >= 2 && QString::number(loja.cidade.ibge).size() == 7,
         "município e código IBGE"}};
    // All failures are gathered first, so that one message names everything to correct.
    QStringList faltam;
    for (const auto& [valido, nome] : dados) {
        if (!valido)
            faltam << nome;
    }
    if (!faltam.isEmpty())
        throw Erro("Para emitir a NFC-e, corrija no cadastro da loja: " + faltam.join(", ") + u'.');
}

/// What was paid under one tPag of the note.
struct Meio {
    Currency valor;
    // One entry per payment row, repeats included; CarregaPagamento drops the repeats.
    QStringList descricoes;
};

// Good for one note only: the totals grow as items are written and monta doesn't reset them. It
// keeps references to the datasets and the sale, so both must outlive it.
class Montador {
public:
    Montador(TDfeNFCeDataSets& dataSets, const DadosDaNota& dados)
        : m_nota(dataSets)
        , m_dados(dados)
    {
    }

    QString monta()
    {
        // Comes before the batch is cleared, so an incomplete register leaves the datasets as they
        // were.
        exigeCadastroCompleto(m_dados.emitente);
        // With the batch emptied, the last entry after Salvar is the note written by this call.
        m_nota.LoteNFCe.clear();
        m_nota.Incluir();
        CarregaIde();
        CarregaEmitente();
        CarregaDestinatario();
        CarregaItens();
        // Needs the sums left by CarregaItens, and sets the TotNF that CarregaPagamentos divides.
        CarregaTotais();
        CarregaPagamentos();
        m_nota.Salvar();
        return m_nota.LoteNFCe.last();
    }

private:
    // Every field written through this helper passes through TextoDaNota, so callers need to clean
    // a text beforehand only when they test its length.
    void texto(std::string_view campo, const QString& conteudo) { m_nota.Campo(campo) = TextoDaNota(conteudo); }
    void numero(std::string_view campo, int conteudo) { m_nota.Campo(campo) = QString::number(conteudo); }
    void valor(std::string_view campo, Currency quantia, int decimais = 2)
    {
        m_nota.Campo(campo) = FormataDecimalXml(decimais, quantia);
    }
    /// With all its decimals, so that the declared rate gives the declared tax.
    void aliquota(std::string_view campo, Currency taxa) { valor(campo, taxa, RoundToCurr(2, taxa) == taxa ? 2 : 4); }

    void CarregaIde();
    void CarregaEmitente();
    void CarregaDestinatario();
    void CarregaItens();
    void carregaProduto(const ItemDaNota& item, bool primeiro);
    void carregaValores(const ItemDaNota& item);
    void carregaIcms(const ItemDaNota& item);
    void carregaIcmsTributado(const ItemDaNota& item);
    void carregaPisCofins(const ItemDaNota& item);
    void CarregaTotais();
    void CarregaPagamentos();
    void CarregaPagamento(const QString& tPag, const Meio& meio);

    TDfeNFCeDataSets& m_nota;
    const DadosDaNota& m_dados;
    // Sums of the figures written on the items, except TotNF, which CarregaTotais works out from
    // three of the others.
    Currency TotBC, TotICMS, TotProd, TotDesc, TotOutro, TotNF, TotTrib, TotPIS, TotCOFINS, TotFCP;
};

void Montador::CarregaIde()
{
    // Also catches a DadosDaNota whose number was never filled in, since the default is 0.
    if (m_dados.numero < 1)
        throw Erro("A venda não tem número de NFC-e.");
    texto("versao_A02", "4.00");
    numero("cUF_B02", CodigoIbgeUF(m_dados.emitente.cidade.uf));
    // The code is part of the access key, so a note rebuilt under an existing key must repeat it;
    // a freshly generated one would give another key.
    texto("cNF_B03", m_dados.codigo.isEmpty() ? GeraCodigoNumerico(Agora().time()) : m_dados.codigo);
    texto("natOp_B04", "VENDA MERC.ADQ.REC.TERC");
    texto("mod_B06", modeloNFCe);
    numero("serie_B07", m_dados.serie);
    numero("nNF_B08", m_dados.numero);
    texto("dhEmi_B09", DataHoraXml(m_dados.emissao));
    texto("tpNF_B11", "1");
    // Declares a sale within the state, which is why CarregaDestinatario leaves out an address in
    // another one.
    texto("idDest_B11a", "1");
    numero("cMunFG_B12", m_dados.emitente.cidade.ibge);
    texto("tpImp_B21", "4");
    texto("tpEmis_B22", m_dados.contingencia ? "9" : "1");
    texto("tpAmb_B24", m_dados.homologacao ? "2" : "1");
    texto("finNFe_B25", "1");
    texto("indFinal_B25a", "1");
    texto("indPres_B25b", "1");
    texto("procEmi_B26", "0");
    texto("verProc_B27", "9.6.2");
    texto("infCpl_Z03", m_dados.infCpl);
    if (m_dados.contingencia) {
        // The authority refuses a contingency that began after the note.
        texto("dhCont_B28", DataHoraXml(m_dados.emissao));
        texto("xJust_B29", "Sem conexao com Internet.");
    }
}

void Montador::CarregaEmitente()
{
    const tMdlFilial& loja = m_dados.emitente;
    texto("CNPJ_C02", soNumero(loja.cnpj));
    texto("xNome_C03", loja.nome);
    texto("xFant_C04", loja.fantasia);
    // The length is tested after cleaning, so a street made up of characters that TextoDaNota
    // removes also gets the replacement text.
    texto("xLgr_C06", ouNaoInformado(TextoDaNota(loja.endereco)));
    texto("nro_C07", numeroDaRua(loja.numero));
    texto("xBairro_C09", ouNaoInformado(TextoDaNota(loja.bairro)));
    numero("cMun_C10", loja.cidade.ibge);
    texto("xMun_C11", loja.cidade.nome);
    texto("UF_C12", loja.cidade.uf);
    texto("CEP_C13", soNumero(loja.cep));
    texto("cPais_C14", "1058");
    texto("xPais_C15", "BRASIL");
    // The phone isn't among the required data, so one of unusable length is written empty instead
    // of stopping the sale.
    texto("fone_C16", digitosSeValidos(loja.fone, 6, 14));
    numero("CRT_C21", CrtDaNota(loja.enquadFisco));
    texto("IE_C17", inscricaoDe(loja));
}

void Montador::CarregaDestinatario()
{
    const DestinatarioDaNota& pessoa = m_dados.destinatario;
    const QString documento = soNumero(pessoa.cpfCnpj);
    // Decided before the first field is written, so that a rejected buyer leaves no half-filled
    // group in the note.
    if (pessoa.nome.trimmed().isEmpty() || !ValidaCPFCNPJ(documento))
        return;
    // The document has already passed validation, so one that doesn't have 14 digits is a CPF.
    texto(documento.size() == 14 ? "CNPJ_E02" : "CPF_E03", documento);
    // The phone is joined to the name, as in "Maria 1133334444", because fone_E16 is only reached
    // when the address is written too. In homologação the fixed phrase replaces both.
    texto("xNome_E04",
          m_dados.homologacao
              ? "NF-E EMITIDA EM AMBIENTE DE HOMOLOGACAO - SEM VALOR FISCAL"
              : ouNaoInformado(RemoveCaracteresInvalidos(pessoa.nome)) + u' ' + RemoveCaracteresInvalidos(pessoa.fone));
    texto("indIEDest_E16a", "9");
    // The authority refuses a sale within the state to an address in another.
    if (pessoa.cidade.ibge == 0 || pessoa.cidade.uf.trimmed() != m_dados.emitente.cidade.uf.trimmed())
        return;
    texto("xLgr_E06", ouNaoInformado(RemoveCaracteresInvalidos(pessoa.endereco)));
    texto("nro_E07", numeroDaRua(pessoa.numero));
    texto("xCpl_E08", RemoveCaracteresInvalidos(pessoa.complemento));
    texto("xBairro_E09", ouNaoInformado(RemoveCaracteresInvalidos(pessoa.bairro)));
    numero("cMun_E10", pessoa.cidade.ibge);
    texto("xMun_E11", RemoveCaracteresInvalidos(pessoa.cidade.nome));
    texto("UF_E12", pessoa.cidade.uf);
    texto("CEP_E13", digitosSeValidos(pessoa.cep, 8, 8));
    texto("cPais_E14", "1058");
    texto("xPais_E15", "BRASIL");
    texto("fone_E16", digitosSeValidos(pessoa.fone, 6, 14));
}

void Montador::CarregaItens()
{
    if (m_dados.itens.empty())
        throw Erro("Não existem itens de produtos válidos para emissão do NFC-e.");
    // Tested before the first item is included, as is the empty list above.
    if (m_dados.itens.size() > maximoDeItensDaNFCe)
        throw Erro(QString("Uma NFC-e não pode ter mais de %1 itens.").arg(maximoDeItensDaNFCe));
    int escritos = 0;
    // Works on a copy, since the next two lines change the item while the sale itself is
    // read-only.
    for (ItemDaNota item : m_dados.itens) {
        // carregaProduto and carregaIcms compare this letter exactly, so padding from the source
        // would make a known letter look unknown.
        item.icms.letra = item.icms.letra.trimmed();
        // Rounded once, before discount, surcharge and taxes are taken from it, so that they all
        // start from the same cents.
        item.base = RoundToCurr(2, item.base);
        m_nota.IncluirItem();
        numero("nItem_H02", ++escritos);
        carregaProduto(item, escritos == 1);
        carregaValores(item);
        carregaIcms(item);
        // For a Simples Nacional store these groups are left out and TotPIS and TotCOFINS stay at
        // zero.
        if (!m_dados.emitente.isSimplesNacional())
            carregaPisCofins(item);
        m_nota.SalvarItem();
    }
}

void Montador::carregaProduto(const ItemDaNota& item, bool primeiro)
{
    // Shorter codes are accepted because a leading zero is often lost when a code is kept as a
    // number; it is put back below, where "1012100" becomes "01012100". No digits, or more than
    // eight, stops the note.
    const QString ncm = digitosSeValidos(item.ncm, 1, 8);
    if (ncm.isEmpty())
        throw Erro(QString("O produto %1 - %2 não tem um NCM válido.").arg(item.produto).arg(item.nome));
    // The commercial and the taxable fields share this value, just as they share unit, quantity
    // and price.
    const QString gtin = ValidaEan(item.ean.trimmed()) ? item.ean : "SEM GTIN";
    const QString unidade = RemoveCaracteresInvalidos(item.un);
    const QString cest = soNumero(item.cest);

    numero("cProd_I02", item.produto);
    texto("cEAN_I03", gtin);
    texto("cEANTrib_I12", gtin);
    // In homologação only the first item's name gives way to the fixed phrase; the others keep
    // their own.
    texto("xProd_I04",
          m_dados.homologacao && primeiro ? "NOTA FISCAL EMITIDA EM AMBIENTE DE HOMOLOGAÇÃO - SEM VALOR FISCAL"
                                          : ouNaoInformado(NomeDoProdutoNaNota(item.nome)));
    texto("NCM_I05", ncm.rightJustified(8, u'0'));
    // Written only for goods under tax substitution that have a code, filled up to seven digits:
    // "300100" becomes "0300100".
    if (item.icms.letra == SituacaoTributaria::substituida && !cest.isEmpty())
        texto("CEST_I05c", cest.rightJustified(7, u'0'));
    numero("CFOP_I08", item.tributos.cfop);
    for (const char* campo : {"uCom_I09", "uTrib_I13"})
        texto(campo, unidade.isEmpty() ? "UN" : unidade);
}

void Montador::carregaValores(const ItemDaNota& item)
{
    // Rounded per item before it is summed, so that TotProd equals the sum of the vProd_I11
    // fields.
    const Currency produto = RoundToCurr(2, item.quant * item.unitario);
    const Currency tributos = RoundToCurr(2, item.tributosAproximados);
    valor("qCom_I10", item.quant, 4);
    valor("vUnCom_I10a", item.unitario, 4);
    valor("qTrib_I14", item.quant, 4);
    valor("vUnTrib_I14a", item.unitario, 4);
    valor("vProd_I11", produto);
    TotProd += produto;
    // The gap between list value and price paid becomes a surcharge or a discount. For 3 units at
    // 3.33 the product is 9.99: a base of 9.00 writes a discount of 0.99, a base of 10.50 a
    // surcharge of 0.51, and a base of 9.99 neither.
    if (item.base > produto) {
        valor("vOutro_I17a", item.base - produto);
        TotOutro += item.base - produto;
    } else if (item.base < produto) {
        valor("vDesc_I17", produto - item.base);
        TotDesc += produto - item.base;
    }
    texto("indTot_I17b", "1");
    valor("vTotTrib_M02", tributos);
    TotTrib += tributos;
}

void Montador::carregaIcms(const ItemDaNota& item)
{
    // An unknown letter stops the note, because the letter decides below whether tax amounts are
    // written.
    if (!SituacaoTributaria::todas.contains(item.icms.letra))
        throw Erro(QString("Não foi possível identificar tributo de item em NFC-e: '%1'.").arg(item.icms.letra));

    // Here tributos.codigo is the whole CSOSN and the origin comes from the product. For other
    // stores the same field holds origin and CST together, so "060" is split into "0" and "60".
    if (m_dados.emitente.isSimplesNacional()) {
        texto("orig_N11", fisco_Origem(item.icms.origem));
        texto("CSOSN_N12a", item.tributos.codigo);
        return;
    }
    texto("orig_N11", item.tributos.codigo.left(1));
    texto("CST_N12", item.tributos.codigo.mid(1));
    // The other letters carry only origin and code, and add nothing to TotBC, TotICMS or TotFCP.
    if (item.icms.letra == SituacaoTributaria::tributada)
        carregaIcmsTributado(item);
}

void Montador::carregaIcmsTributado(const ItemDaNota& item)
{
    const bool reduzida = item.icms.reducao > 0;
    const auto [base, icms, fcp] = fisco_IcmsDoItem(item.icms, item.base, false);
    texto("modBC_N13", "3");
    if (reduzida)
        aliquota("pRedBC_N14", item.icms.reducao);
    valor("vBC_N15", base);
    aliquota("pICMS_N16", item.icms.aliquota);
    valor("vICMS_N17", icms);
    // Adds the very figures given to the item's fields, so that the totals group agrees with the
    // items.
    TotBC += base;
    TotICMS += icms;

    // Without an FCP rate the group is left out entirely and TotFCP doesn't change.
    if (item.icms.aliqFcp <= 0)
        return;
    if (reduzida)
        valor("vBCFCP_N17a", base);
    aliquota("pFCP_N17b", item.icms.aliqFcp);
    valor("vFCP_N17c", fcp);
    TotFCP += fcp;
}

void Montador::carregaPisCofins(const ItemDaNota& item)
{
    const auto& [cst, aliqPis, aliqCofins] = item.tributos.pisCofins;
    // Brings the code to the two digits used in the comparisons below: "1" becomes "01".
    const QString situacao = soNumero(cst).rightJustified(2, u'0');
    texto("CST_Q06", situacao);
    texto("CST_S06", situacao);
    // Such codes are declared in both groups without base, rate or amount.
    if (!SituacaoPisCofinsTemValor(situacao))
        return;
    // Both taxes start from what the buyer pays, after the line's discount or surcharge.
    const Currency pis = Percentual(item.base, aliqPis);
    const Currency cofins = Percentual(item.base, aliqCofins);
    // This code takes a quantity and an amount per unit instead of a base and a percentage, so the
    // tax is divided back over the units: 3.30 on 2 units gives 1.6500.
    if (situacao == "03") {
        valor("qBCProd_Q10", item.quant, 4);
        valor("vAliqProd_Q11", pis / item.quant, 4);
        valor("qBCProd_S09", item.quant, 4);
        valor("vAliqProd_S10", cofins / item.quant, 4);
    } else {
        valor("vBC_Q07", item.base);
        aliquota("pPIS_Q08", aliqPis);
        valor("vBC_S07", item.base);
        aliquota("pCOFINS_S08", aliqCofins);
    }
    valor("vPIS_Q09", pis);
    valor("vCOFINS_S11", cofins);
    TotPIS += pis;
    TotCOFINS += cofins;
}

void Montador::CarregaTotais()
{
    // On each item product, discount and surcharge come back to the rounded base, so this is the
    // sum of those bases: 9.99 - 0.99 + 0.00 gives 9.00.
    TotNF = TotProd - TotDesc + TotOutro;
    if (TotNF <= 0)
        throw Erro("Falha em tNFCeDbf.CarregaDataSet.\nValor de nota R$ 0,00.");
    // Totals for which the items write no value; they still go into the note, as zero.
    ParaCadaNome("vICMSDeson_W04a vBCST_W05 vST_W06 vFCPST_W06a vFCPSTRet_W06b vFrete_W08 vSeg_W09 vII_W11 vIPI_W12 "
                 "vIPIDevol_W12a",
                 [&](std::string_view campo) { valor(campo, 0); });
    valor("vBC_W03", TotBC);
    valor("vICMS_W04", TotICMS);
    valor("vFCP_W04h", TotFCP);
    valor("vProd_W07", TotProd);
    valor("vDesc_W10", TotDesc);
    valor("vPIS_W13", TotPIS);
    valor("vCOFINS_W14", TotCOFINS);
    valor("vOutro_W15", TotOutro);
    valor("vNF_W16", TotNF);
    // Informative only: the approximate taxes are already inside the prices and don't enter TotNF.
    valor("vTotTrib_W16a", TotTrib);
    texto("modFrete_X02", "9");
}

/// The payments must add up to the note plus the change. The rows already hold the change that stands in a negative
/// row; the rest of it was taken out of the cash row. What paid for services is cut off.
void Montador::CarregaPagamentos()
{
    // The tPag of each, and for "99" what it was.
    static const auto formas = PorEspecie<std::pair<QString, QString>>::completo(
        std::pair("01", ""), std::pair("99", "Ticket"), std::pair("05", ""), std::pair("02", ""),
        std::pair("99", "Cartao"), std::pair("99", "Crediario"));
    const Currency troco = RoundToCurr(2, m_dados.troco);
    // Adds up the negative rows as a positive amount: rows of 100.00 and -13.00 give 13.00.
    Currency trocoNasLinhas;
    for (const PagamentoDaNota& pagamento : m_dados.pagamentos)
        trocoNasLinhas -= std::min(RoundToCurr(2, pagamento.valor), Currency());
    // Held to the declared change, so that the cash entry below can't start negative.
    trocoNasLinhas = std::min(trocoNasLinhas, troco);

    // Puts back the change that was taken out of the cash row. For a note of 87.00 paid with
    // 100.00 in cash, the row holds 87.00 and the change is 13.00: cash starts at 13.00 and ends
    // at 100.00.
    std::map<QString, Meio> meios{{"01", {troco - trocoNasLinhas}}};
    // What the rows have yet to cover. Change in a negative row is added because the positive rows
    // still hold it in full: a note of 87.00 with rows of 100.00 and -13.00 starts at 100.00.
    Currency falta = TotNF + trocoNasLinhas;
    Meio* ultimo = nullptr;
    for (const PagamentoDaNota& pagamento : m_dados.pagamentos) {
        // Rows are used up in their given order. When 20.00 of a 100.00 row paid for services and
        // the note is 80.00, only 80.00 is taken; negative rows and those after full cover are
        // skipped.
        const Currency parte = std::min(RoundToCurr(2, pagamento.valor), falta);
        if (parte <= 0)
            continue;
        const auto [tPag, descricao] = formas.de(pagamento.especie.trimmed()).value_or(std::pair("99", "Outros"));
        // A std::map doesn't move its elements on insertion, so this pointer still holds after
        // later rows add other forms.
        ultimo = &meios[tPag];
        ultimo->valor += parte;
        if (!descricao.isEmpty())
            ultimo->descricoes << descricao;
        falta -= parte;
    }
    // Sharing the sale's discount among the items may leave up to a cent on each.
    if (!ultimo || falta > 0.01_rs * int(m_dados.itens.size()))
        throw Erro("Os pagamentos da venda não cobrem o valor da NFC-e.");
    // The small remainder goes to the last form used, so that the sum is exact: with 3 items up to
    // 0.03 is absorbed here.
    ultimo->valor += falta;

    for (const auto& [tPag, meio] : meios)
        CarregaPagamento(tPag, meio);
    valor("vTroco_YA09", troco);
}

void Montador::CarregaPagamento(const QString& tPag, const Meio& meio)
{
    // Drops the cash entry that was created in advance when no cash was involved.
    if (meio.valor <= 0)
        return;
    QStringList descricoes = meio.descricoes;
    // Several forms can share one tPag: two tickets and a card under "99" are described as
    // "Ticket, Cartao".
    descricoes.removeDuplicates();
    m_nota.IncluirParte("YA");
    texto("tPag_YA02", tPag);
    texto("xPag_YA02a", descricoes.join(", "));
    valor("vPag_YA03", meio.valor);
    m_nota.SalvarParte("YA");
}

} // namespace

QString MontaNota(TDfeNFCeDataSets& dataSets, const DadosDaNota& dados)
{
    return Montador(dataSets, dados).monta();
}
