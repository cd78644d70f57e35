/*
 * Builds an invoice from a saved internal movement and opens the invoice form on it. The person's
 * state and the type's tax codes are checked first, and a bad one ends the operation before
 * anything is built. The lines are then summed into items, and the ICMS class of an item is
 * settled in steps: the product's own, the type's rate for exempt goods, then what the purchase
 * had. CFOP and CST follow from the final class, and the purchase's rates go in last because they
 * depend on that CST.
 */
#include "movements/interna/NotaMovInterna.h"

#include "core/Caminhos.h"
#include "core/Telas.h"
#include "core/fiscal/Cfop.h"
#include "core/fiscal/CodTributario.h"
#include "core/fiscal/GeracaoNfe.h"
#include "core/fiscal/SituacaoTributaria.h"
#include "movements/interna/MovInterna.h"

namespace {

// Picks the pair of CFOPs by comparing the person's state with the issuer's: both in SP gives
// `noEstado`, SP against RJ gives `interestadual`. It also vets the type's codes, so that the item
// loop can use them unchecked.
ParDeCfop cfopsDaNota(Banco& banco, const MovInterna& movimento, const tMdlFilial& emitente)
{
    const TipoMovInterna& tipo = movimento.tipo;
    const QString uf =
        banco
            .escalar("SELECT trim(c.uf) FROM cliente p JOIN cidades c ON c.codigo = p.municipio WHERE p.codigo = $1",
                     {movimento.resp})
            .texto();
    // Empty when the person is missing or has no known town, since the join then finds no row.
    // Without a state the choice below would silently fall to the interstate pair.
    if (uf.isEmpty())
        AbortaComMsg("UF (Estado) da pessoa informada na movimentação é inválido.\nFavor verificar o cadastro.\n"
                     "Informe o Município em "
                     + Caminho::clientes + ", F4.");
    const ParDeCfop cfops = uf == emitente.cidade.uf ? tipo.noEstado : tipo.interestadual;
    // An ICMS class may go without a CST, but one that is filled in must have three characters:
    // `tributaComoNaCompra` splits it into the first and the other two.
    if (std::ranges::any_of(tipo.cstPorIcms, [](const QString& cst) { return !cst.isEmpty() && cst.size() != 3; }))
        AbortaComMsg(
            "CST/CSOSN para geração da Nota Fiscal está inválido.\nFavor atualizar o cadastro da Movimentação Interna.");
    if (cfops.tributado == 0 || cfops.substituido == 0)
        AbortaComMsg(
            "CFOP para geração de Nota Fiscal não informado.\nFavor atualizar o cadastro da Movimentação Interna.");
    return cfops;
}

// A type with no table, code 0, passes without a query.
void exigePisCof(Banco& banco, int tabela)
{
    if (tabela > 0 && !banco.linha("SELECT 1 FROM piscof WHERE codigo = $1", {tabela})) {
        AbortaComMsg("Código da Tabela PIS/COFINS no cadastro da Movimentação Interna é inválido.\n"
                     "Atualize o cadastro e tente novamente.");
    }
}

/// An item for each product and package, in that order, at the mean price of its lines.
QList<tNfeItens> somaPorEmbalagem(const ItensMovInterna& linhas)
{
    struct Soma {
        QString un;
        Currency fator;
        Currency quant;
        Fracao valor{0};
    };
    std::map<std::pair<int, QString>, Soma> somas;
    for (const ItemMovInterna& linha : linhas) {
        Soma& soma = somas[{linha.codigo, linha.ean}];
        // Unit and factor are those of the last line read for the package, while quantity and
        // value accumulate.
        soma.un = linha.un;
        soma.fator = linha.fator;
        soma.quant += linha.quant;
        // The value stays an unrounded fraction until the division. Lines of 2 at 10.00 and 3 at
        // 5.00 add up to 35, which over 5 gives 7.00.
        soma.valor = soma.valor + linha.quant * linha.unitario;
    }
    QList<tNfeItens> itens;
    for (const auto& [chave, soma] : somas) {
        // Lines that cancel out leave no item, which also keeps the division from having a zero
        // divisor. A sum of -5 worth -35 becomes 5 at 7.00, as both signs cancel in the price.
        if (soma.quant != 0) {
            itens << tNfeItens{.codigo = chave.first,
                               .quant = soma.quant.abs(),
                               .unitario = soma.valor / soma.quant,
                               .unEmb = soma.un,
                               .eanEmb = chave.second,
                               .fator = soma.fator};
        }
    }
    return itens;
}

// Reads the class from the issuer's stock table, so the caller passes the issuer's code and not
// the movement's store.
QHash<int, QString> icmsDosProdutos(Banco& banco, const QList<int>& produtos, int emitente)
{
    QHash<int, QString> icms;
    for (const Linha& linha : banco.AbreSQL("SELECT codigo, icms_sai FROM" + SqlTabelaEstoqueDoEmitente(emitente)
                                            + Sql("e WHERE codigo = ANY($1)", {produtos})))
        icms[linha["codigo"].inteiro()] = linha["icms_sai"].texto().trimmed();
    return icms;
}

struct IcmsDaCompra {
    Currency aliquota, reducao, diferimento;
    QString situacao; ///< Taxed or substituted; empty when neither the supplier's CFOP nor his CST was typed.
};

/// A gift or a coupon's invoice has a CFOP of its own, under which only the CST tells.
QString situacaoNaCompra(int cfop, const QString& cst, bool doSimples)
{
    if (cfop == 0 && cst.isEmpty())
        return {};
    // The supplier's CST is read under his own tax regime, not the issuer's.
    const LeituraDeCst leitura{.operacao = OperacaoFiscal::Entrada, .regime = doSimples ? 1 : 3};
    return CfopDeSubstituicao(cfop) || fisco_CstTributacao(cst, leitura) == SituacaoTributaria::substituida
        ? SituacaoTributaria::substituida
        : SituacaoTributaria::tributada;
}

/// Goods that go back to their supplier are taxed as they came: what the purchase had for each product.
QHash<int, IcmsDaCompra> icmsDaCompra(Banco& banco, const MovInterna& movimento)
{
    // Stays empty for types that do not return a purchase, and the caller then skips both purchase
    // steps. A product on several purchase lines gets the highest of each column taken separately:
    // 12 and 18 give 18.
    QHash<int, IcmsDaCompra> icms;
    if (!movimento.tipo.devolveCompra())
        return icms;
    for (const Linha& linha :
         banco.AbreSQL("SELECT i.codprod, max(i.icms) AS icms, max(i.reduc_icms) AS reducao, "
                       "max(i.percdiferimento) AS diferimento, max(i.cfop) AS cfop, max(i.cst) AS cst, c.crt "
                       "FROM icompra i JOIN compra c ON c.codigo = i.codigo WHERE i.codigo = $1 "
                       "GROUP BY i.codprod, c.crt",
                       {movimento.referencias.vinculado})) {
        icms[linha["codprod"].inteiro()] = {
            linha["icms"].valor(), linha["reducao"].valor(), linha["diferimento"].valor(),
            situacaoNaCompra(linha["cfop"].inteiro(), linha["cst"].texto().trimmed(), linha["crt"].texto() == "1")};
    }
    return icms;
}

/// Goods classed anew since are still returned as they were bought.
QString icmsNaCompra(const QString& icms, const IcmsDaCompra& compra)
{
    // Classes other than taxed and substituted, such as exempt, are kept whatever the purchase
    // says.
    const bool decide = icms == SituacaoTributaria::tributada || icms == SituacaoTributaria::substituida;
    return decide && !compra.situacao.isEmpty() ? compra.situacao : icms;
}

// Gives the item the purchase's rate, reduction and deferral, and outside the Simples regime also
// swaps its CST for the one that fits them.
void tributaComoNaCompra(tNfeItens& item, const IcmsDaCompra& compra, bool simples)
{
    // Keyed by the CST's last two digits. With a reduction "00" becomes "20" and "10" becomes
    // "70"; without one they go back to "00" and "10".
    static const QMap<QString, QString> inteira{{"00", "00"}, {"20", "00"}, {"10", "10"}, {"70", "10"}},
        reduzida{{"00", "20"}, {"20", "20"}, {"10", "70"}, {"70", "70"}},
        diferida{{"00", "51"}, {"20", "51"}, {"10", "10"}, {"70", "10"}};
    const QString situacao = item.cst.mid(1);
    const bool taxada = simples ? fisco_CodTributario(item.cst, true).tem(Icms::Outros) : inteira.contains(situacao);
    // A rate already set from the type wins over the purchase's. A CST that carries no such tax,
    // or an empty one, is left alone too.
    if (item.aliqIcms != 0 || !taxada)
        return;
    // Deferral is tested before reduction, so a purchase with both turns "000" into "051". The
    // first character is kept as it was.
    const auto& codigos = compra.diferimento > 0 ? diferida : compra.reducao > 0 ? reduzida : inteira;
    if (!simples)
        item.cst = item.cst.left(1) + codigos[situacao];
    item.aliqIcms = compra.aliquota;
    item.reducBC = compra.reducao;
    item.percDiferimento = compra.diferimento;
    item.icmsDado = true;
}

} // namespace

void GeraNotaMovInterna(Banco& banco, int numero)
{
    // The same key serves to look for an invoice already linked to the movement and to tie the new
    // one to it.
    const tCodAnexo anexo{numero, TipoDeAnexo::movimentoInterno};
    fisco_ChecaNfVinculada(banco, {anexo});
    const auto movimento = CarregaMovInterna(banco, numero);
    // A movement that loaded without a type is refused as if it did not exist, since every tax
    // below comes from the type.
    if (!movimento || movimento->tipo.codigo == 0) {
        AbortaComMsg("Registro de Movimentação Interna nº " + QString::number(numero)
                     + " para geração de Nota Fiscal não encontrada.");
    }
    const TipoMovInterna& tipo = movimento->tipo;
    const tMdlFilial emitente = fisco_FilialDaNota(banco, movimento->resp, movimento->filial);
    const ParDeCfop cfops = cfopsDaNota(banco, *movimento, emitente);
    exigePisCof(banco, tipo.pisCof);

    tNfeNota nota{.operacao = tipo.movto,
                  .natureza = tipo.nome.left(40),
                  .resp = movimento->resp,
                  .obsC = "Referente a Mov.Interna nº " + QString::number(numero) + ".",
                  .filial = movimento->filial,
                  .anexos = {anexo},
                  .versoes = {*movimento->versao},
                  .ocultarTributos = movimento->ocultarTributos};
    const QHash<int, QString> icmsSai = icmsDosProdutos(banco, ProdutosDe(movimento->itens), emitente.codigo);
    const QHash<int, IcmsDaCompra> daCompra = icmsDaCompra(banco, *movimento);
    // Taken by value, because the loop completes the item before adding it.
    for (tNfeItens item : somaPorEmbalagem(movimento->itens)) {
        QString icms = icmsSai.value(item.codigo);
        // Has to come before the purchase is consulted: an exempt product made taxed here is open
        // to the purchase's class, which would otherwise be ignored.
        if (icms == SituacaoTributaria::isenta && tipo.aliqIcms) {
            icms = SituacaoTributaria::tributada;
            item.aliqIcms = *tipo.aliqIcms;
        }
        const auto compra = daCompra.find(item.codigo);
        if (compra != daCompra.end())
            icms = icmsNaCompra(icms, *compra);
        // Both codes follow the final class, so CFOP and CST cannot disagree over substitution. A
        // class for which the type has no CST leaves it empty.
        item.cfop = icms == SituacaoTributaria::substituida ? cfops.substituido : cfops.tributado;
        item.codPisCof = tipo.pisCof;
        item.cst = tipo.cstPorIcms.value(icms);
        if (compra != daCompra.end())
            tributaComoNaCompra(item, *compra, emitente.isSimplesNacional());
        fisco_AdicionaItemNfe(nota, item);
    }
    AbreTela(TelaNotaFiscal{.geracao = nota});
}

void OfereceNotaMovInterna(Banco& banco, int numero)
{
    // The ledger test makes sure that there are posted lines, as a finished movement may have
    // none. The number is passed as text to match `processo`.
    const bool pedeNota =
        banco
            .linha("SELECT 1 FROM movintc c JOIN movint m ON m.codigo = c.movint "
                   "WHERE c.codigo = $1 AND c.posicao = $2 AND m.nfelancto = '1' "
                   "  AND EXISTS (SELECT FROM razaloja WHERE processo = $3 AND movto = $4)",
                   {numero, PosicaoMovInterna::finalizada, QString::number(numero), MovtoInterno::lancado})
            .has_value();
    // The question comes last, so the user is asked only when an invoice could be generated.
    if (pedeNota && fisco_NfVinculada(banco, {numero, TipoDeAnexo::movimentoInterno}) == 0
        && PerguntaSimNao("Deseja gerar Nota Fiscal para o lançamento efetuado?\nEla também pode ser gerada depois, em "
                          + Caminho::abrirMovimentacaoInterna + "."))
        GeraNotaMovInterna(banco, numero);
}
