/*
 * Writes the closing groups of the invoice: totals, transport, instalments with payment, and
 * additional information. Totals and additional information read `txt.somas`, so the item lines
 * must have been written before them. Group Y also changes data: for an invoice of a single sale
 * it may first make that sale's instalments match the invoice and save them, then it states them,
 * asks for their boletos and works out the means of payment. Incoming or payment-free operations
 * stop at a zero payment and leave the sale alone.
 */
#include "core/Configuracao.h"
#include "core/Operador.h"
#include "core/fiscal/TextosNFe.h"
#include "core/fiscal/Transporte.h"
#include "finance/boleto/Boletos.h"
#include "nfe/envio/txt/Grupos.h"
#include "nfe/envio/txt/Textos.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"
#include "platform/Texto.h"
#include "sales/Devolucao.h"
#include "sales/FormasPrevistas.h"
#include "sales/pedido/Carteira.h"
#include "sales/pedido/Fechamento.h"
#include "sales/pedido/Pedidos.h"

namespace {

QString nome(const Celula& celula)
{
    return TextoNFeSemAcentos(celula.texto(), 60);
}

// The joins start from the invoice and are all outer ones, so there is a row to take even when no
// carrier is chosen; X03 then goes out with empty fields.
void escreveTransportador(NfeTxt& txt)
{
    const Linha pessoa = txt.banco.AbreSQL(
        R"(SELECT t.nome, t.inscestrg, t.cpfcgc, c.nome AS cidade, c.uf,
                  concat_ws(' ', trim(t.endereco), t.numero, trim(t.complem)) AS endereco
           FROM fc_nf n LEFT JOIN cliente t ON t.codigo = n.transport LEFT JOIN cidades c ON c.codigo = t.municipio
           WHERE n.codigo = $1)",
        {txt.codigo})[0];
    const QString documento = soNumero(pessoa["cpfcgc"].texto());
    // A driver's identity card is no registration.
    const SituacaoDoComprador situacao = fisco_SituacaoDoComprador(
        {.cpfCnpj = documento, .inscEst = pessoa["inscestrg"].texto(), .uf = pessoa["uf"].texto().trimmed()});
    txt.escreve({"X03", nome(pessoa["nome"]), situacao.inscEst, nome(pessoa["endereco"]), nome(pessoa["cidade"]),
                 nome(pessoa["uf"])});
    // A document of any other length gets no line of its own, and the carrier is still stated by
    // name.
    if (documento.size() == 14 || documento.size() == 11)
        txt.escreve({documento.size() == 14 ? "X04" : "X05", documento});

    // Capitals come first, because the expression removes small letters too: "abc-1d23" becomes
    // "ABC1D23". Being static, it is compiled once.
    static const QRegularExpression pontuacao("[^A-Z0-9]");
    const QString placa = txt.nota["transportplaca"].texto().toUpper().remove(pontuacao);
    // The authority takes no vehicle of goods that leave the state.
    if (!placa.isEmpty() && !txt.interestadual())
        txt.escreve({"X18", placa, nome(txt.nota["transportuf"]), TextoNFe(txt.nota["transportrntc"].texto(), 20)});
}

// Shared by the lock and the query of the instalments, so that both speak of the same rows.
// Whoever uses it must name the `receber` table `r`.
Sql parcelasDe(int venda)
{
    return {"r.processo = $1 AND titulo_de_venda(r) AND r.posicao <> 'CA'", {venda}};
}

/// A down payment, or cash, a cheque, a card or a credit taken at the order, at its closing or at the till.
bool temPagamentoAVista(Banco& banco, int venda)
{
    // The order, its closing and the till keep payments in separate tables, so each is asked.
    // EXISTS answers false, not null, when a sale has no row in one of them.
    return banco
        .escalar(R"(SELECT EXISTS (SELECT FROM at_pedido WHERE codigo = $1
                                   AND (entrada <> 0 OR '1' IN (pagtodn, pagtoch, pagtoct, pagtocr)))
                        OR EXISTS (SELECT FROM at_pedpg WHERE codigo = $1 AND especie <> 'CC')
                        OR EXISTS (SELECT FROM movpdv WHERE processo = $1 AND movto = 'VE' AND valor > 0
                                   AND especie NOT IN ('CC', 'BO')))",
                 {venda})
        .logico();
}

/// Makes the instalments add up to the total: whole amounts, with the remainder in the first. A sale of which anything
/// was paid, or cancelled in the customer's statement, is left alone, or that part would be charged again; so are
/// instalments that pay services too, which no invoice states, or goods that came back and were already paid back.
void igualaParcelas(Banco& banco, int venda, Currency total)
{
    Transacao transacao(banco);
    // The rows are locked before they are read, so that a payment made meanwhile cannot fall
    // between the checks and the update. Locking them in the order of `codigo` keeps two such
    // operations from waiting for each other.
    banco.enfileira("SELECT FROM receber r WHERE" + parcelasDe(venda) + "ORDER BY codigo FOR UPDATE");
    const QList<ReceberDoPedido> parcelas = RecebiveisDoPedido(banco, venda);
    Currency soma;
    for (const ReceberDoPedido& parcela : parcelas) {
        // One instalment that was paid, even in part, or is not `emCarteira` leaves all of them as
        // they are, since the total can no longer be shared out freely.
        if (parcela.teveBaixa() || !parcela.emCarteira())
            return;
        soma += parcela.valor;
    }
    // The empty list must leave here, because the division below is by the number of instalments.
    // The comparisons in memory come first, so that a sale that already matches costs no further
    // queries.
    if (parcelas.isEmpty() || soma == total || temPagamentoAVista(banco, venda)
        || ParcelaCanceladaNoExtrato(banco, venda) || ReembolsoDado(banco, venda) > 0
        || ConteudoDosPedidos(banco, {venda})[venda].servicos)
        return;

    // 100.50 in three instalments gives a `parte` of 33 and a `resto` of 1.50, hence 34.50, 33 and
    // 33.
    const Currency parte = TruncToCurr(0, total / parcelas.size());
    Currency resto = total - parte * parcelas.size();
    QMap<int, Currency> alteradas;
    for (const ReceberDoPedido& parcela : parcelas) {
        // The exchange hands the remainder to the first instalment and leaves zero for the others.
        // It must stay ahead of the `continue`, or a first instalment that needs no change would
        // pass the remainder on to the next.
        const Currency valor = parte + std::exchange(resto, 0);
        if (valor == parcela.valor)
            continue;
        alteradas.insert(parcela.codigo, valor);
    }
    // At least one instalment is listed, because the new amounts add up to `total` and the old
    // ones did not.
    BoletoReceberAlterado(banco, {"codigo = ANY ($1)", {alteradas.keys()}},
                          "As parcelas foram igualadas à Nota Fiscal: entregue novos boletos ao cliente.");
    // Nothing has been paid on these, as checked above, so the open amount `valorab` is the whole
    // new amount.
    for (const auto& [codigo, valor] : alteradas.toStdMap())
        banco.atualiza("receber", {{"valor", valor}, {"valorab", valor}}, {"codigo = $1", {codigo}});
    transacao.confirma();
}

/// The authority rejects instalments that do not add up to the invoice, or that are already due.
bool cabemNaFatura(const Resultado& parcelas, Currency total)
{
    // Each amount is rounded to cents before it is added, as it will be in its own line. A single
    // instalment due before today rejects the whole list, and so does an empty list.
    Currency soma;
    for (const Linha& parcela : parcelas) {
        if (parcela["vencto"].data() < Hoje())
            return false;
        soma += RoundToCurr(2, parcela["valor"].valor());
    }
    return !parcelas.vazio() && soma == total;
}

// The order matters: the instalments are adjusted first and read afterwards, so the file and the
// boletos carry the new amounts.
void escreveFatura(NfeTxt& txt, int venda)
{
    const Linha& nota = txt.nota;
    if (tConfig::ParcelasSeguemNFe()) {
        const Currency mercadorias =
            nota["totitens"].valor() - nota["desconto"].valor() + nota["outros"].valor() - nota["vl_icmsdeson"].valor();
        // Goods of 1000.00 with a discount of 50.00, other costs of 20.00, no exempted ICMS, 30.00
        // of substitution tax and 5.00 of its FCP give 1005.00 to share out.
        igualaParcelas(txt.banco, venda, mercadorias + nota["vsubst"].valor() + nota["vl_fcpst"].valor());
    }
    // What a card has paid is owed by its company.
    const Resultado parcelas = txt.banco.AbreSQL(
        Sql("SELECT r.codigo, r.docto, r.vencto, r.valor, v.pagtobo "
            "FROM receber r LEFT JOIN at_pedido v ON v.codigo = r.processo WHERE")
        + parcelasDe(venda) + "AND especie_do_titulo(r) <> 'CT' ORDER BY r.vencto, r.parcela, r.codigo");
    const Currency total = nota["totnf"].valor();
    if (!nota["flag_ocultarfatura"].logico() && cabemNaFatura(parcelas, total)) {
        // States gross, discount and net: an invoice of 950.00 after a discount of 50.00 writes
        // 1000.00, 50.00 and 950.00. The first instalment exists here, because `cabemNaFatura`
        // refuses an empty list. Its `docto` gives the number, without the first three characters.
        txt.escreve({"Y02", TextoNFe(parcelas[0]["docto"].texto().mid(3), 6),
                     ValorNFe(2, total + nota["desconto"].valor()), CampoNFe(nota["desconto"]), ValorNFe(2, total)});
        // Numbers run from 001 in the order of the query, by due date, whatever number an
        // instalment has in its own row.
        int numero = 0;
        for (const Linha& parcela : parcelas)
            txt.escreve({"Y07", ComZeros(3, ++numero), DataNFe(parcela["vencto"].data()), CampoNFe(parcela["valor"])});
    }

    // Boletos are made even when the instalments were hidden or did not fit the invoice. Without a
    // collector from the caller, a local one takes its place until the function ends.
    tBoletos semImpressao(txt.banco);
    tBoletos& boletos = txt.opcoes.boletos ? *txt.opcoes.boletos : semImpressao;
    for (const Linha& parcela : parcelas) {
        if (parcela["pagtobo"].logico())
            boletos.GeraBoletoReceber(parcela["codigo"].inteiro());
    }
}

// A down payment returns no kinds at all, which the caller states as cash. Otherwise the columns
// marked in the order are only the expected kinds, and EspeciesDoPagamento decides from them.
QStringList especiesNoPedido(Banco& banco, const Linha& pedido)
{
    if (pedido["entrada"].valor() != 0)
        return {};
    QStringList previstas;
    for (const FormaPrevista& forma : FormasDoPedido()) {
        if (pedido[forma.coluna()].logico())
            previstas << forma.especie;
    }
    return EspeciesDoPagamento(banco, pedido["codigo"].inteiro(), previstas);
}

/// As its till recorded them, which knows a boleto only as on account.
QStringList especiesNoCaixa(Banco& banco, int venda)
{
    QStringList especies;
    // DISTINCT works on the result of the CASE, so a sale wholly on account that has a standing
    // boleto yields the single kind 'BO', not 'CC' beside it.
    for (const Linha& linha : banco.AbreSQL(R"(
        SELECT DISTINCT CASE WHEN especie = 'CC' AND EXISTS (SELECT FROM receber r JOIN recbo b ON b.codrec = r.codigo
                                                             WHERE r.processo = $1 AND titulo_de_venda(r)
                                                               AND r.posicao <> 'CA' AND b.posicao <> 'C')
                             THEN 'BO' ELSE especie END AS especie
        FROM movpdv WHERE processo = $1 AND movto = 'VE' AND valor > 0)",
                                            {venda}))
        especies << linha["especie"].texto().trimmed();
    return especies;
}

/// How a sale is paid, when it is wholly by cheque, on account or by boleto. Anything else is stated as cash.
QString meioDePagamento(Banco& banco, int venda)
{
    static const QMap<QString, QString> meios{
        {Especie::cheque, "02"}, {Especie::carteira, "05"}, {Especie::boleto, "15"}};
    // An order whose `posicao` is null is passed over, and the kinds then come from the till.
    const auto pedido = banco.linha("SELECT * FROM at_pedido WHERE codigo = $1 AND posicao IS NOT NULL", {venda});
    const QStringList especies = pedido ? especiesNoPedido(banco, *pedido) : especiesNoCaixa(banco, venda);
    // Several kinds, or none, look up an empty key that the map lacks and so fall to "01". A
    // cheque alone gives "02"; a cheque with a part on account gives "01".
    return meios.value(especies.size() == 1 ? especies.first() : QString(), "01");
}

QString textoDoCredito(Currency credito, Currency aliquota)
{
    return " DOCUMENTO EMITIDO POR ME OU EPP OPTANTE PELO SIMPLES NACIONAL; NÃO GERA DIREITO A CRÉDITO FISCAL DE IPI. "
           "\"PERMITE O APROVEITAMENTO DO CRÉDITO DE ICMS NO VALOR DE R$ "
        + CurrToStr2(credito, 2, true) + "; CORRESPONDENTE À ALÍQUOTA DE " + CurrToStr2(aliquota)
        + "%,NOS TERMOS DO ART. 23 DA LEI COMPLEMENTAR Nº 123, DE 2006\""
          ".(Lei Complementar nº 123, de 2006, art. 23, §§ 1º, 2º e 6º; art. 26, inciso I e § 4º).";
}

} // namespace

// The amounts come from two sources: `soma` writes what the item lines accumulated, and `daNota`
// writes what the invoice's row already holds. The layout fixes their order, so a new one must go
// in its exact place, and the two constant zeros must stay.
void NfeTxtGrupoW(NfeTxt& txt)
{
    const SomasDosItens& itens = txt.somas;
    const auto daNota = [&](const char* coluna) { return CampoNFe(txt.nota[coluna]); };
    const auto soma = [](Currency valor) { return ValorNFe(2, valor); };
    txt.escreve({"W"});
    txt.escreve(QStringList{"W02", soma(itens.vBC), soma(itens.vICMS), daNota("vl_icmsdeson"), soma(itens.vFCP)}
                << soma(itens.fcpUFDest) << soma(itens.icmsUFDest) << soma(itens.icmsUFRemet) << soma(itens.vBCST)
                << daNota("vsubst") << daNota("vl_fcpst") << soma(itens.vFCPSTRet) << daNota("totitens")
                << daNota("frete") << daNota("seguro") << daNota("desconto") << "0.00" << daNota("ipi") << "0"
                << soma(itens.pis) << soma(itens.cofins) << daNota("outros") << daNota("totnf")
                << soma(txt.nota["flag_ocultar_tributos"].logico() ? 0 : itens.tributos));
}

void NfeTxtGrupoX(NfeTxt& txt)
{
    const Linha& nota = txt.nota;
    const QString modalidade = TextoNFe(nota["transport_mode"].texto(), 1);
    const QStringList pesos{ValorNFe(3, nota["pesol"].valor()), ValorNFe(3, nota["pesob"].valor())};
    QStringList volumes{"X26", nota["nfe_vol"].texto()};
    // Without freight there is no carrier to state. The volume line then appears only if there is
    // a weight, with kind, brand and numbering left blank to keep the weights in place.
    if (modalidade == Transporte::semFrete || modalidade.isEmpty()) {
        txt.escreve({"X", "9"});
        if (nota["pesol"].valor() > 0 || nota["pesob"].valor() > 0)
            txt.escreve(volumes << ""
                                << ""
                                << "" << pesos);
        return;
    }
    txt.escreve({"X", modalidade});
    // The carrier's and the vehicle's lines must stand between the mode of transport and the
    // volumes.
    escreveTransportador(txt);
    txt.escreve(volumes << nome(nota["nfe_esp"]) << nome(nota["nfe_marca"]) << nome(nota["nfe_numeracao"]) << pesos);
}

void NfeTxtGrupoY(NfeTxt& txt)
{
    txt.escreve({"Y"});
    // `semPagamento` was set by the identification group. "90" is the layout's code for no
    // payment, and its amount must be zero.
    if (txt.semPagamento || txt.entrada) {
        txt.escreve({"YA", "90", "0.00"});
        return;
    }
    const Resultado vendas =
        txt.banco.AbreSQL("SELECT codvnd FROM fc_nfref WHERE codnf = $1 AND tipo = 'V'", {txt.codigo});
    QString meio = "01";
    // Only an invoice of exactly one sale states instalments and that sale's means of payment. One
    // of several sales, or of none, is stated as cash for its whole total.
    if (vendas.tamanho() == 1) {
        escreveFatura(txt, vendas[0]["codvnd"].inteiro());
        meio = meioDePagamento(txt.banco, vendas[0]["codvnd"].inteiro());
    }
    txt.escreve({"YA", meio, CampoNFe(txt.nota["totnf"])});
}

void NfeTxtGrupoZ(NfeTxt& txt)
{
    const SomasDosItens& itens = txt.somas;
    QString complemento = txt.nota["obsc"].texto().trimmed() + TextoDoFcp({itens.fcp}, {itens.fcpSt}, {itens.fcpStRet});
    if (itens.temCst020 && txt.emitente.dados.uf == "ES")
        complemento += "\"REDUÇÃO BASE DE CÁLCULO, CONFORME ART 534 Z-Z-A DO RICMS-DEC.1090-R DE 25-10-2002\"";
    // The text needs both a credit and a rate, as it quotes the two of them.
    if (itens.creditoSimples > 0 && txt.aliquotaDeCredito > 0)
        complemento += textoDoCredito(itens.creditoSimples, txt.aliquotaDeCredito);
    // The limit falls on the joined text, so long remarks by the user leave less room for the
    // legal notes that follow them.
    txt.escreve({"Z", TextoNFeSemAcentos(txt.nota["obsf"].texto(), 2000), TextoNFeSemAcentos(complemento, 5000)});
}
