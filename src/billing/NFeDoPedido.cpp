/*
 * Turns an order into an NF-e and opens the invoice screen on it. An order that already has an
 * invoice gets that one back; otherwise the buyer is checked, the note is built in memory, the
 * transport is added and the screen takes over, after which the link is read from the database.
 * Building the note spreads discount and freight over the lines, takes off what was returned, and
 * then taxes each line by the branch's fiscal rule or, without one, by how the product was last
 * invoiced. Lines, values, freights and tax rows are matched by position, so they must stay in the
 * same order.
 */
#include "billing/NFeDoPedido.h"

#include "billing/PedidosEmLote.h"
#include "core/Caminhos.h"
#include "core/Configuracao.h"
#include "core/Consumidor.h"
#include "core/Telas.h"
#include "core/fiscal/CodTributario.h"
#include "core/fiscal/CodigosDaNota.h"
#include "core/fiscal/Rateio.h"
#include "core/fiscal/SituacaoTributaria.h"
#include "nfe/nota/Aliquotas.h"
#include "nfe/nota/EnderecoDaNota.h"
#include "sales/Carga.h"
#include "sales/Devolucao.h"
#include "sales/FormasPrevistas.h"
#include "sales/pedido/Fechamento.h"
#include "sales/pedido/Lancamento.h"
#include "sales_list/NFeDeVendas.h"

namespace {

constexpr int cfopDeBonificacao = 910;
constexpr int pisCofinsDoSimples = 2;

/// `sozinho` tells that its NF-e was asked for alone, and not by billing.
void exigeClienteFaturavel(const tve_Venda& pedido, bool sozinho)
{
    // Gathers what is lacking into one message, so that the operator can mend it all at once. With
    // the unregistered consumer the other tests are skipped, since there is no record to complete.
    const tMdlPessoa& cliente = pedido.pessoa;
    const QString noCaixa =
        sozinho ? " Se basta a NFC-e, cancele o pedido (F3) e venda a mercadoria no caixa.\n" : "\n";
    QString faltas;
    if (cliente.codigo == consumidorSemCadastro) {
        faltas = tConfig::AtAlterVendPed()
            ? "O pedido não tem cliente. Cadastre o comprador e informe-o na lista de pedidos, com F9."
            : "O pedido não tem cliente. Cancele-o na lista de pedidos (F3) e lance-o de novo, com o comprador "
              "cadastrado.";
        faltas += noCaixa;
    } else {
        if (cliente.cpfCgc.isEmpty())
            faltas += "CPF/CNPJ não informado." + noCaixa;
        if (cliente.uf.size() != 2)
            faltas += "UF não informado ou inválido.\n";
        // The address alone ends no run, but is told along with the rest.
        if (!faltas.isEmpty())
            faltas += TextoDasFaltas(CadastroDe(cliente.codigo, cliente.nome),
                                     FaltasNoEndereco(cliente.endereco, cliente.bairro));
    }
    if (!faltas.isEmpty())
        AbortaComMsg(QString("Falha ao gerar Nota Fiscal para venda n° %1.\n").arg(pedido.codOff) + faltas.trimmed());
}

QString informacoes(Banco& banco, const tve_Venda& pedido)
{
    // The order of this table is the order in the text: boleto and cash read "Dinheiro, Boleto".
    // The assertion stops the build when the number of species changes and the table does not.
    static const std::pair<QString, QString> nomes[] = {
        {Especie::dinheiro, "Dinheiro"}, {Especie::cheque, "Cheque"},     {Especie::cartao, "Cartão de crédito"},
        {Especie::boleto, "Boleto"},     {Especie::carteira, "Carteira"}, {Especie::credito, "Crédito"}};
    static_assert(std::size(nomes) == Especie::quantas, "An order may foresee a boleto, but no ticket.");
    const QStringList especies = EspeciesDoPagamento(banco, pedido.codigo, EspeciesPrevistas(pedido));
    QStringList formas;
    for (const auto& [especie, nome] : nomes) {
        if (especies.contains(especie))
            formas << nome;
    }
    return "Referente ao(s) pedido(s) n° " + QString::number(pedido.codOff)
        + ".  Vendedor: " + QString::number(pedido.vendor.codigo)
        + ".  Formas de Pagamento: " + (pedido.tipo == TipoPedido::bonificacao ? "Sem pagamento" : formas.join(", "))
        + ".  " + pedido.obsNf.trimmed();
}

/// Picks from `fc_nfi i` the rows of `k`'s product whose invoice went between the same states, to a buyer of the same
/// kind, and which do not contradict the product's letter. Other codes, such as 10, are a choice of the shop's.
Sql seguidas(const tMdlFilial& emitente, const QString& uf, bool contribuinte)
{
    // Simples Nacional codes are compared whole. In the other regime only the last two digits
    // count, so '060' is looked up as '60', whatever the origin in front.
    const bool simples = emitente.isSimplesNacional();
    const QStringList semMargem = fisco_CodigosCom(Icms::SemMargem, simples);
    // In the Simples Nacional no ICMS hangs on the code, and the one that the accountant chose stays.
    const QStringList isentos = simples ? QStringList() : fisco_CodigosCom(Icms::Isento, simples);
    const QStringList tributados = simples ? QStringList() : semMargem;
    // True when the old code goes against the product's letter. An 'F' product is contradicted
    // only inside the state, by a code without a margin. For the others a code of tax already
    // withheld contradicts, as does an exempt code for 'T' and a taxed one for 'I' or 'N'. AND
    // binds tighter than OR, so each letter is tied to its own list, and an empty list matches
    // nothing. It needs the aliases `i`, `k` and `d` of the query that it is put into.
    const Sql contradiz(QString(R"(CASE WHEN k.icms_sai = 'F' THEN d.interna AND %1 = ANY ($1)
                                        ELSE %1 = ANY ($2) OR k.icms_sai = 'T' AND %1 = ANY ($3)
                                             OR k.icms_sai IN ('I', 'N') AND %1 = ANY ($4) END)")
                            .arg(simples ? "i.cst" : "right(i.cst, 2)"),
                        {semMargem, fisco_CodigosCom(Icms::Retido, simples), isentos, tributados});
    // CFOPs ending in 910, which is what a bonus order gets here, are left out, so that a bonus
    // does not become the pattern for a sale. The buyer's state is the one written on the note,
    // and only where that is blank the one of the buyer's present city. The text ends in NOT, so
    // the CASE above must follow it directly.
    return Sql(R"(i.codprod = k.codigo AND i.cfop NOT IN (5910, 6910, 5929, 6929)
                  AND (SELECT n.posicao IN ('F', 'M') AND n.crt = $3 AND origem.uf = $1
                              AND coalesce(nullif(trim(n.uf), ''), destino.uf) = $2
                              AND CASE WHEN n.contribuinte IS NOT NULL THEN n.contribuinte = $4
                                       -- An older note does not say; these only a consumer gets.
                                       ELSE $4 = '0' OR i.cfop NOT IN (6107, 6108) AND (n.crt, i.cst) <> ('1', '102') END
                              AND EXISTS (SELECT FROM fc_nfref WHERE codnf = n.codigo AND tipo = 'V' OFFSET 0)
                       FROM fc_nf n
                       JOIN cliente c ON c.codigo = n.resp LEFT JOIN cidades destino ON destino.codigo = c.municipio
                       JOIN filiais f ON f.codigo = n.codfil JOIN cidades origem ON origem.codigo = f.cidade
                       WHERE n.codigo = i.codigo)
                  AND NOT)",
               {emitente.cidade.uf, uf, emitente.enquadFisco, contribuinte})
        + contradiz;
}

/// For each line: its product, how that was last invoiced in the same way, and its fiscal rule. The rates are not among
/// it: the invoice finds those itself.
Resultado leTributacao(Banco& banco, const tve_Venda& pedido, const QList<tve_Itens>& linhas,
                       const tMdlFilial& emitente)
{
    const QString& uf = pedido.pessoa.uf;
    const bool contribuinte = CarregaPessoaDaNota(banco, pedido.pessoa.codigo).situacao.contribuinte();
    QList<int> produtos;
    for (const tve_Itens& linha : linhas)
        produtos << linha.codProd;
    // Must give one row for each line, in the order of the lines, because the caller reads row i
    // for line i. The ordinality keeps that order and keeps a product sold on two lines as two
    // rows, and the LEFT JOINs keep a line for which nothing is found. Whatever is joined ON true
    // may therefore give one row at most. `interna` is true when issuer and buyer are in the same
    // state and picks the CFOP columns; in a sale to another state, the margin for that state
    // comes before the rule's unless it is 0.
    return banco.AbreSQL(Sql(R"(
        SELECT k.tipo, k.icms_sai, u.cfop AS ultcfop, u.cst AS ultcst, u.mvast AS ultmvast, u.reducbc AS ultreducbc,
               u.percdiferimento AS ultdiferimento,
               r.codigo AS regra, r.cst, r.csosn, r.cstipi, r.percdiferimento, a.reducaobasecalculo,
               CASE WHEN d.interna THEN r.cfoptribe ELSE r.cfoptribi END AS cfoptrib,
               CASE WHEN d.interna THEN r.cfopste ELSE r.cfopsti END AS cfopst,
               CASE WHEN d.interna THEN r.mvast ELSE coalesce(nullif(x.mvast, 0), r.mvast) END AS mvast
        FROM (SELECT p.codigo, p.ordem, e.tipo, e.icms_sai FROM unnest($1::integer[]) WITH ORDINALITY p (codigo, ordem)
              LEFT JOIN)",
                             {produtos})
                         + SqlTabelaEstoqueDoEmitente(emitente.codigo)
                         + Sql("e ON e.codigo = p.codigo) k CROSS JOIN (SELECT $1::text = $2::text AS interna) d "
                               "LEFT JOIN",
                               {emitente.cidade.uf, uf})
                         // With a rule the earlier invoices do not count, and they may be many.
                         + RegraFiscalDaLoja(emitente.codigo)
                         + "r ON true LEFT JOIN LATERAL (SELECT i.* FROM fc_nfi i WHERE r.codigo IS NULL AND"
                         + seguidas(emitente, uf, contribuinte) + "ORDER BY i.codigo DESC LIMIT 1) u ON true LEFT JOIN"
                         + IcmsDaLojaParaUF(emitente.codigo, uf)
                         + "x ON true LEFT JOIN aliquota a ON a.codigo = r.aliqicms ORDER BY k.ordem");
}

int cfopDaVenda(const Linha& tributacao)
{
    // The rule comes first, and the product's letter picks between its two CFOPs. Without a rule
    // the CFOP last used serves, and a product with no earlier invoice to follow gets one from its
    // own data.
    if (!tributacao["regra"].nulo())
        return tributacao[tributacao["icms_sai"].texto() == SituacaoTributaria::substituida ? "cfopst" : "cfoptrib"]
            .inteiro();
    if (const int ultimo = tributacao["ultcfop"].inteiro())
        return ultimo;
    return CfopDaVendaDoProduto(tributacao);
}

/// Under a CST of a reduced base or of deferral, with the origin before it.
void reduzBase(tNfeItens& item, Currency reducao, Currency diferimento)
{
    // The origin digit is dropped for the lookup, so '020' is looked up as '20'. Reads `item.cst`,
    // which the caller must have set before. Deferral takes both percentages, a reduced base only
    // the first, and under other codes neither is touched.
    const CodTributario& tributo = fisco_Cst(item.cst.right(2));
    if (tributo.tem(Icms::Reduzido) || tributo.tem(Icms::Diferido))
        item.reducBC = reducao;
    if (tributo.tem(Icms::Diferido))
        item.percDiferimento = diferimento;
}

void tributaComoDaUltimaVez(tNfeItens& item, const Linha& tributacao, bool simples)
{
    // Code and margin come from the same earlier invoice, so the margin needs no test against the
    // code, unlike one that comes from a rule.
    item.cst = tributacao["ultcst"].texto().trimmed();
    item.mvaSt = tributacao["ultmvast"].valor();
    if (!simples)
        reduzBase(item, tributacao["ultreducbc"].valor(), tributacao["ultdiferimento"].valor());
}

void tributaNoRegimeNormal(tNfeItens& item, const Linha& regra)
{
    item.cst = regra["cst"].texto().trimmed();
    reduzBase(item, regra["reducaobasecalculo"].valor(), regra["percdiferimento"].valor());
    // A rule may carry a margin for any code, but it goes to the item only where the code takes
    // one.
    if (!fisco_Cst(item.cst.right(2)).tem(Icms::SemMargem))
        item.mvaSt = regra["mvast"].valor();
}

void tributaNoSimples(tNfeItens& item, const Linha& regra)
{
    item.cst = regra["csosn"].texto().trimmed();
    item.codPisCof = pisCofinsDoSimples;
    // Looked up whole and in the table of the Simples Nacional, not by the last two digits as a
    // CST is.
    if (!fisco_CodTributario(item.cst, true).tem(Icms::SemMargem))
        item.mvaSt = regra["mvast"].valor();
}

void tributa(tNfeItens& item, const Linha& tributacao, bool simples)
{
    item.cfop = cfopDaVenda(tributacao);
    item.cstIpi = tributacao["cstipi"].texto().trimmed();
    // A null rule means that the join found none, and only then does the query fill the columns of
    // the last invoice.
    if (tributacao["regra"].nulo())
        tributaComoDaUltimaVez(item, tributacao, simples);
    else if (simples)
        tributaNoSimples(item, tributacao);
    else
        tributaNoRegimeNormal(item, tributacao);
}

/// `valor` is what the line comes to with its share of the order's discount or surcharge.
tNfeItens itemComValores(const tve_Itens& linha, Currency valor, Currency reducao)
{
    // Without a reduction the price passes through unrounded, with its four decimals; with one it
    // comes out at two: 20.00 less 10 percent is 18.00.
    const auto reduzido = [&](Currency preco) {
        return reducao == 0 ? preco : RoundToCurr(2, preco * (100 - reducao) / 100);
    };
    const bool precoLiquido = tConfig::PedidoComPrecoLiquido();
    // With net prices the discount is already inside the unit price, so the quantity must not be
    // zero here; the caller has dropped the lines with nothing left.
    tNfeItens item{.codigo = linha.codProd,
                   .quant = linha.quant,
                   .unitario = reduzido(precoLiquido ? RoundToCurr(4, valor / linha.quant) : linha.unitario),
                   .fator = linha.fator};
    // A net price leaves a difference only where its four decimals do not multiply back to what is charged.
    if (!precoLiquido || reducao == 0) {
        // Makes the item add up to what is charged. For 3 units at 10.00 charged at 27.00, the
        // 3.00 missing goes to `descto`; with a 10 percent reduction it is 24.30 against 27.00, so
        // 2.70. For 3000 units charged at 1.00 in all, the net price is 0.0003, which multiplies
        // back to 0.90, and the 0.10 goes to `outros`.
        const Currency diferenca = reduzido(valor) - RoundToCurr(2, item.unitario * item.quant);
        (diferenca < 0 ? item.descto : item.outros) = diferenca.abs();
    }
    if (tConfig::EstEmbalagemPorItem()) {
        item.unEmb = linha.un;
        item.eanEmb = linha.eanEmb;
    }
    return item;
}

QList<Currency> valoresDasLinhas(const tve_Venda& pedido, const QList<tve_Itens>& linhas)
{
    QList<Currency> valores;
    for (const tve_Itens& linha : linhas)
        valores << linha.total;
    // Closing a bonus order discounts it whole; the goods are still invoiced at what they are worth.
    if (pedido.tipo == TipoPedido::bonificacao && pedido.total == 0)
        return valores;
    // The amount shared out carries its sign: a negative one lowers the lines and a positive one
    // raises them.
    const QList<Currency> partes = RateiaPelasLinhas(pedido.descAcres, valores);
    for (qsizetype i = 0; i < valores.size(); ++i)
        valores[i] += partes[i];
    return valores;
}

Transporte transporteDoRomaneio(Banco& banco, const tve_Venda& pedido)
{
    // An order may be in several romaneios; the last by code that is not in position 'C' counts.
    const auto romaneio = banco.linha(R"(
        SELECT r.* FROM at_rneioi i JOIN at_rneio r ON r.codigo = i.codigo AND r.posicao <> 'C'
        WHERE i.pedido = $1 AND i.tipo = 'P' ORDER BY r.codigo DESC LIMIT 1)",
                                      {pedido.codigo});
    const auto texto = [&](const char* coluna) { return (*romaneio)[coluna].texto().trimmed(); };
    // The test for a missing row must come first, as `texto` reads the row without checking that
    // it is there.
    if (!romaneio || texto("transmodo").isEmpty() || texto("transmodo") == Transporte::semFrete)
        return {};
    // A romaneio with freight but no carrier stops the invoice, instead of letting it go out
    // without one.
    if ((*romaneio)["transport"].inteiro() == 0) {
        AbortaComMsg(QString("O Pedido de Venda n° %1 está ligado ao Romaneio n° %2.\n"
                             "Os dados da transportadora para FRETE não estão informados.\n"
                             "Verifique o registro e tente novamente.")
                         .arg(pedido.codOff)
                         .arg(texto("codigo")));
    }
    return {.modo = texto("transmodo"),
            .transportador = (*romaneio)["transport"].inteiro(),
            .placa = texto("transplaca"),
            .uf = texto("transuf"),
            .rntc = texto("transrntc")};
}

Transporte transporteDe(Banco& banco, const tve_Venda& pedido)
{
    // Read before the option is looked at, so a romaneio that lacks its carrier stops the invoice
    // even where the order has freight data of its own.
    const Transporte doRomaneio = transporteDoRomaneio(banco, pedido);
    if (!PedidoComFrete())
        return doRomaneio;
    const Transporte frete = carregaTransportadorPedido(banco, pedido.codigo);
    // The order's own data replaces the romaneio's altogether: without freight the result is
    // blank, not the romaneio's.
    return frete.comFrete() ? frete : Transporte();
}

} // namespace

tNfeNota NotaDoPedido(Banco& banco, const tve_Venda& pedido, Currency reducao)
{
    const bool bonificacao = pedido.tipo == TipoPedido::bonificacao;
    // The issuing branch may differ from the order's, and rules, regime and state are taken from
    // the issuer.
    const tMdlFilial emitente = fisco_FilialDaNota(banco, pedido.pessoa.codigo, pedido.codFil);
    tNfeNota nota{.natureza = bonificacao ? "BONIFICACAO" : "VENDA",
                  .resp = pedido.pessoa.codigo,
                  .obsC = informacoes(banco, pedido),
                  .filial = emitente.codigo,
                  .modelo = modeloNFe,
                  .anexos = {{pedido.codigo}},
                  .vlrAproxIbpt = true};

    if (pedido.gravado)
        nota.versoes << pedido.gravado->versao;

    QList<tve_Itens> linhas = pedido.itens;
    // Cancelled lines go before anything is shared out, so that they take no part of the discount
    // or freight.
    linhas.removeIf([](const tve_Itens& linha) { return linha.cancelado; });
    // Discount and freight are shared over all that was sold, before returns are taken off.
    // Returned goods thus take their own share away with them, and the lines that stay are not
    // charged for it.
    QList<Currency> valores = valoresDasLinhas(pedido, linhas);
    QList<Currency> fretes = RateiaPelasLinhas(pedido.frete, valores);
    const QList<Currency> ficaram = QuantidadesNaoDevolvidas(banco, pedido.codigo, linhas);
    valores = ValoresNaoDevolvidos(linhas, ficaram, valores);
    // Goes backwards so that removing a line does not move those still to be visited. `ficaram` is
    // not shortened, yet its index i stays right for the same reason.
    for (qsizetype i = linhas.size() - 1; i >= 0; --i) {
        if (ficaram[i] == 0) {
            linhas.removeAt(i);
            valores.removeAt(i);
            fretes.removeAt(i);
        } else if (ficaram[i] != linhas[i].quant) {
            // Uses the quantity sold, so it must come before that is overwritten: a freight of
            // 10.00 on 4 units with 1 returned becomes 7.50.
            fretes[i] = RoundToCurr(2, fretes[i] * ficaram[i] / linhas[i].quant);
            linhas[i].quant = ficaram[i];
        }
    }
    // A bonus has no tax rows, so `tributacao` must not be indexed for it below.
    const Resultado tributacao = bonificacao ? Resultado() : leTributacao(banco, pedido, linhas, emitente);
    for (int i = 0; i < linhas.size(); ++i) {
        // `item` refers to the entry inside the note, so the freight and taxes set below land in
        // the note itself.
        tNfeItens& item = fisco_AdicionaItemNfe(nota, itemComValores(linhas[i], valores[i], reducao));
        item.frete = fretes[i];
        if (bonificacao)
            item.cfop = cfopDeBonificacao;
        else
            tributa(item, tributacao[i], emitente.isSimplesNacional());
    }
    return nota;
}

int GerarNfe(Banco& banco, int venda, bool exibir, Currency reducao)
{
    // Makes a repeated call harmless to an order already invoiced: it gives back the same note and
    // builds no second one.
    if (const int vinculada = fisco_NfVinculada(banco, {venda})) {
        if (exibir)
            Alo("Pedido de Venda já vinculado a Nota Fiscal.\nPara enviá-la ou imprimi-la, use " + Caminho::notasFiscais
                + ".");
        return vinculada;
    }
    const tve_Venda pedido = vnd_CarregaVenda(banco, venda);
    // Stays outside the Protege below, so that a buyer who cannot be invoiced aborts the caller
    // too. The refusals inside it end there, and the function goes on to its result.
    exigeClienteFaturavel(pedido, exibir);
    TelaNotaFiscal tela{.geracao = NotaDoPedido(banco, pedido, reducao), .exibir = exibir};
    Protege([&] {
        if (pedido.posicao == PosicaoPedido::cancelado)
            AbortaComMsg("Não é possível vincular pedido cancelado!");
        if (tela.geracao.itens.isEmpty())
            AbortaComMsg(QString("O Pedido de Venda n° %1 não tem itens para a Nota Fiscal.").arg(pedido.codOff));
        ExigeSemFaltas(CadastroDe(pedido.pessoa.codigo, pedido.pessoa.nome),
                       FaltasNoEndereco(pedido.pessoa.endereco, pedido.pessoa.bairro));
        // The screen opens on `tela.geracao` as it stands, so the transport has to be in place by
        // then.
        tela.geracao.transporte = transporteDe(banco, pedido);
        AbreTela(tela);
    });
    // Asked of the database because the screen may have been refused or left without an invoice;
    // it is then zero, as for an order with none.
    return fisco_NfVinculada(banco, {venda});
}
