/*
 * Turns a selection of sales into a single NF-e and clears away the NFC-e that documented them
 * before. The work has two stages: preparaNota reads the sales, checks them, builds the items and
 * rehearses the saving, and only then has the NFC-e cancelled or voided; GeraNFeDeVendas then
 * opens the form with the finished note. One reading of the sales feeds the checks, the texts and
 * the undoing, so their NFC-e statuses are those from before anything was undone. The order
 * matters because what the authority has cancelled cannot be brought back, so whatever can refuse
 * the invoice must come first.
 */
#include "sales_list/NFeDeVendas.h"

#include "core/Caminhos.h"
#include "core/Configuracao.h"
#include "core/Consumidor.h"
#include "core/Documentos.h"
#include "core/Operador.h"
#include "core/ParteDaTransacao.h"
#include "core/Sessao.h"
#include "core/Telas.h"
#include "core/fiscal/CStat.h"
#include "core/fiscal/Rateio.h"
#include "core/fiscal/SituacaoTributaria.h"
#include "core/fiscal/TipoDeItem.h"
#include "core/fiscal/TributosDoItem.h"
#include "nfce/ConfiguracaoNFCe.h"
#include "nfe/nota/EnderecoDaNota.h"
#include "nfe/nota/Incorporacao.h"
#include "nfe/nota/NotaFiscal.h"
#include "sales/Devolucao.h"
#include "sales_list/CancelamentoNaRetaguarda.h"

namespace {

/// Those that stand, in the order given. The number is the one that the sales list shows.
Resultado leVendas(Banco& banco, const QList<int>& vendas)
{
    // Sorting by array_position keeps the operator's order, so the first row is the first selected
    // sale that stands; cancelled ones simply drop out. The lateral query picks one coupon, the
    // lowest positive number, so that a sale with several does not come back as several rows. The
    // left joins keep sales that have no customer, city or NFC-e.
    return banco.AbreSQL(R"(
        SELECT numero_da_venda(v, cupom.coo, $2) AS numero, v.codigo, v.resp, v.codfil, v.descacres, v.obs, v.nfce_num, v.nfce_ser, c.cpfcgc, c.endereco, c.bairro, cid.uf, ce.cstat,
               cupom.coo, cupom.serial
        FROM venda v
        LEFT JOIN cliente c ON c.codigo = v.resp
        LEFT JOIN cidades cid ON cid.codigo = c.municipio
        LEFT JOIN eventos_nfce ce ON ce.codvnd = v.codigo
        LEFT JOIN LATERAL (SELECT o.coo, ecf.serial FROM fc_ecfops o LEFT JOIN fc_ecf ecf ON ecf.codigo = o.ecfcod
                           WHERE o.codvnd = v.codigo AND o.coo > 0 ORDER BY o.coo LIMIT 1) cupom ON true
        WHERE v.codigo = ANY ($1::integer[]) AND v.cancelado IS NULL ORDER BY array_position($1, v.codigo))",
                         {vendas, tConfig::EcfInformarNumInterno()});
}

bool temCupom(const Linha& venda)
{
    return !venda["coo"].nulo();
}

/// The authority would refuse the NF-e for these once the NFC-e are gone.
void exigeCadastroCompleto(const Linha& cliente)
{
    // The UF comes from the customer's city, so a customer with no city counts as having no UF.
    // When that is all that is missing it gets a message of its own; otherwise it joins the list
    // with the rest.
    QStringList faltas;
    if (!ValidaCPFCNPJ(cliente["cpfcgc"].texto()))
        faltas << "um CPF ou CNPJ válido";
    faltas += FaltasNoEndereco(cliente["endereco"].texto(), cliente["bairro"].texto());
    if (cliente["uf"].texto().trimmed().isEmpty()) {
        if (faltas.isEmpty()) {
            AbortaComMsg("O cliente não tem o Estado (UF) informado no seu cadastro.\n"
                         "Verifique a ocorrência e tente novamente.");
        }
        faltas << "o Estado (UF)";
    }
    ExigeSemFaltas("O cadastro do cliente", faltas);
}

int clienteDas(const Resultado& vendas)
{
    // This also protects the later readers of the first row: lojaDas takes vendas[0] without a
    // test, so it must run after this function.
    if (vendas.vazio())
        AbortaComMsg("Registro não encontrado.");
    // Every sale is checked for a customer before any are compared, so an unidentified buyer is
    // reported as such and not as a different customer.
    for (const Linha& venda : vendas) {
        if (venda["resp"].inteiro() == consumidorSemCadastro) {
            AbortaComMsg("A venda nº " + venda["numero"].texto() + " não tem cliente.\nCadastre o comprador e "
                         + (UsuarioTemAcesso("nOutTrocaVendorVnd")
                                ? "informe-o na venda, com F9."
                                : "peça a um supervisor que o informe na venda, com F9."));
        }
    }
    const Linha primeira = vendas[0];
    for (const Linha& venda : vendas) {
        if (venda["resp"].inteiro() != primeira["resp"].inteiro())
            AbortaComMsg("Selecione as vendas apenas de um cliente.\nA venda nº " + venda["numero"].texto()
                         + " é de outro.");
    }
    // All the sales have the same customer by now, so checking the first one's data covers them
    // all.
    exigeCadastroCompleto(primeira);
    return primeira["resp"].inteiro();
}

/// The store that sold, which issues the invoice unless its customer has another for that.
int lojaDas(const Resultado& vendas)
{
    const int loja = vendas[0]["codfil"].inteiro();
    for (const Linha& venda : vendas) {
        if (venda["codfil"].inteiro() != loja)
            AbortaComMsg("Selecione as vendas apenas de uma loja.\nA venda nº " + venda["numero"].texto()
                         + " é de outra.");
    }
    return loja;
}

/// The lines of each sale that stands, one for each product and price.
QMap<int, QList<Linha>> leLinhas(Banco& banco, const QList<int>& vendas, int filial)
{
    // Grouping by unit price keeps apart a product sold at two prices: 2 at 10.00 and 1 at 9.00
    // make two lines. HAVING drops the groups whose quantities cancel out, and adicionaItens
    // relies on that because it divides by the quantity. Product data come from the stock table of
    // the store that issues the invoice, which may not be the one that sold.
    QMap<int, QList<Linha>> linhas;
    for (
        const Linha& linha : banco.AbreSQL(
            "SELECT v.codigo AS venda, e.codigo, e.un, e.tipo, e.icms_sai, sum(r.quant) AS quant, sum(r.liquido) AS valor, sum("
            + DevolvidoDoMovimento("v.codigo", "r.chavepri")
            + ") AS devolvida, (SELECT sum(basenfce) FROM vendai WHERE nvenda = v.codigo AND codprod = e.codigo) AS basenfce "
              "FROM venda v CROSS JOIN linhas_da_venda(v.codigo) r JOIN"
            + SqlTabelaEstoqueDoEmitente(filial)
            + Sql("e ON e.codigo = r.codigo WHERE v.codigo = ANY ($1) AND v.cancelado IS NULL "
                  "GROUP BY v.codigo, e.codigo, e.busca, e.un, e.tipo, e.icms_sai, r.unitario HAVING sum(r.quant) <> 0 "
                  "ORDER BY e.busca, e.codigo, r.unitario",
                  {vendas})))
        linhas[linha["venda"].inteiro()] << linha;
    return linhas;
}

int cfopDe(const Linha& venda, const Linha& linha)
{
    // A sale with a coupon uses the same code for all its products, whatever their taxation.
    if (temCupom(venda))
        return cfopDeCupom;
    return CfopDaVendaDoProduto(linha);
}

void adicionaItens(tNfeNota& nota, const Linha& venda, const QList<Linha>& linhas)
{
    // The values and their shares of the sale's discount or surcharge are matched to the lines by
    // index. Every line must therefore enter here, even one that the loop below leaves out.
    QList<Currency> valores;
    for (const Linha& linha : linhas)
        valores << linha["valor"].valor();
    const QList<Currency> partes = RateiaPelasLinhas(venda["descacres"].valor(), valores);
    for (qsizetype indice = 0; indice < linhas.size(); ++indice) {
        const Linha& linha = linhas[indice];
        const Currency base = linha["basenfce"].valor();
        // A service is no more in this invoice than it was in the NFC-e, and keeps its share of the discount.
        if (ServicoForaDaNota(linha["tipo"].texto(), linha["un"].texto(), base))
            continue;
        const Currency vendida = linha["quant"].valor();
        // The invoice for a coupon repeats it, with what came back since.
        const Currency quant = temCupom(venda) ? vendida : vendida - linha["devolvida"].valor();
        // What came back entirely has nothing left to invoice.
        if (quant <= 0)
            continue;
        const Currency unitario = valores[indice] / vendida;
        // The net value follows the quantity that remains. With 4 sold for 40.00, a share of -2.00
        // and 1 returned, quant is 3, the price 10.00 and the net (40.00 - 2.00) * 3 / 4 = 28.50.
        // The difference is 28.50 - 30.00 = -1.50, which goes out as descto.
        const Currency liquido = RoundToCurr(2, (valores[indice] + partes[indice]) * quant / vendida);
        // Over a large quantity, a price of four decimals can miss the line's value by cents.
        const Currency diferenca = liquido - RoundToCurr(2, quant * unitario);
        // The sign of the difference decides where it goes, so at least one of descto and outros
        // is zero, and descto is never positive.
        fisco_AdicionaItemNfe(nota,
                              {.codigo = linha["codigo"].inteiro(),
                               .cfop = cfopDe(venda, linha),
                               .quant = quant,
                               .unitario = unitario,
                               .descto = std::min(diferenca, Currency()),
                               .outros = std::max(diferenca, Currency()),
                               .baseNfce = base});
    }
}

QString textoDeUma(const Linha& venda)
{
    const QString numero = venda["numero"].texto();
    const QString referencia = temCupom(venda)
        ? "Referente ao Cupom Fiscal nº " + numero + " da ECF " + venda["serial"].texto().trimmed() + "."
        : "Referente ao Pedido nº " + numero + ".";
    // The sale's own remarks go along only when it is invoiced alone; textoDeVarias leaves them
    // out. Trimming removes the space left by empty remarks.
    return (referencia + " " + venda["obs"].texto()).trimmed();
}

QString textoDeVarias(const Resultado& vendas)
{
    // Coupons 10 and 12 with order 7 give "Referente aos Cupons Fiscais nº 10 , 12. Referente aos
    // Pedidos nº 7".
    QStringList cupons, pedidos, textos;
    for (const Linha& venda : vendas)
        (temCupom(venda) ? cupons : pedidos) << venda["numero"].texto();
    if (!cupons.isEmpty())
        textos << "Referente aos Cupons Fiscais nº " + cupons.join(" , ");
    if (!pedidos.isEmpty())
        textos << "Referente aos Pedidos nº " + pedidos.join(" , ");
    return textos.join(". ");
}

void exigeSim(const QString& pergunta)
{
    // A refusal travels as an exception, so it passes through the handler in preparaNota, which
    // names the sales already left without a document.
    if (!PerguntaSimNao(pergunta))
        throw Abortado();
}

bool comNFCeAutorizada(const Linha& venda)
{
    return CStatAutorizado(venda["cstat"].texto().trimmed());
}

/// Whether an NFC-e must go before an NF-e documents the sale, which must not be left with both.
bool comNFCeADesfazer(const Linha& venda)
{
    // A number without a status still counts: a note numbered 15 that has no reply may have to be
    // voided. Only an empty status together with number zero means that there was no NFC-e.
    const QString cStat = venda["cstat"].texto().trimmed();
    if (CStatSemEfeito(cStat) || (cStat.isEmpty() && venda["nfce_num"].inteiro() == 0))
        return false;
    // What is issued in such a series is kept and never voided, so it must not keep the sale from its invoice.
    return comNFCeAutorizada(venda) || !SerieForaDaNFCe(venda["nfce_ser"].inteiro());
}

/// Whether the NF-e could be saved as it stands. What refuses it is shown; nothing stays written.
bool ensaiaNota(Banco& banco, NotaFiscal nota, const ItensDaNota& itens)
{
    // The note is a copy, so setting the model here does not reach the caller's. The outer
    // transaction is never confirmed, and the version that GravaNota hands back is thrown away
    // with it.
    nota.modelo = modeloNFe;
    const Transacao desfeita(banco);
    return TentaNaTransacao(banco, [&] {
        if (const auto recusado = verificaInfoGrid(itens, nota.partes, nota.transporte.comFrete()))
            AbortaComMsg(recusado->motivo);
        VersaoDeDocumento nova;
        GravaNota(banco, nota, itens, nova);
    });
}

/// Of those to be cancelled, or of those to be voided.
QString notasADesfazer(const Resultado& vendas, bool autorizadas)
{
    QStringList numeros;
    for (const Linha& venda : vendas) {
        // These are the same two tests that desfazNFCes applies, so the question names the very
        // notes that its answer covers.
        if (comNFCeADesfazer(venda) && comNFCeAutorizada(venda) == autorizadas)
            numeros << venda["nfce_num"].texto();
    }
    return "\nNFC-e nº " + numeros.join(", ");
}

void desfazNFCes(Banco& banco, const Resultado& vendas)
{
    std::optional<tManutencaoNFCe> nfce;
    bool cancelou = false;
    for (const Linha& venda : vendas) {
        if (!comNFCeADesfazer(venda))
            continue;
        const bool autorizada = comNFCeAutorizada(venda);
        // The exchange makes the cancelling question, and the supervisor's approval after it,
        // happen once, at the first authorised note. The voiding question comes up only while nfce
        // is still empty, that is, when the first note to undo is not an authorised one.
        if (autorizada && !std::exchange(cancelou, true)) {
            exigeSim(
                "Um NFC-e associado está autorizado para esta venda.\nDeseja cancelar esta NFC-e e gerar uma NF-e? "
                + notasADesfazer(vendas, true));
            ExigeSupervisorDoCancelamento(banco);
        } else if (!autorizada && !nfce) {
            exigeSim(
                "Um NFC-e não processado está vinculado com esta venda.\n Deseja inutilizar esta NFC-e e gerar uma NF-e? "
                + notasADesfazer(vendas, false));
        }
        // Created only after the first yes, and kept for the remaining notes; its presence also
        // tells the test above that a note was already dealt with.
        if (!nfce)
            nfce.emplace(banco);
        const int codigo = venda["codigo"].inteiro();
        // A note that still stands ends the loop there, since its sale would end up with two
        // documents. Notes handled earlier in the loop stay undone.
        if (!(autorizada ? nfce->CancelarNFCe(codigo) : nfce->InutilizarNFCe(codigo))) {
            AbortaComMsg("A NFC-e nº " + venda["nfce_num"].texto() + " não foi "
                         + (autorizada ? "cancelada" : "inutilizada")
                         + ", e por isso a NF-e não pode ser gerada.\nProcesse a NFC-e nesta lista e tente novamente."
                         + (autorizada ? "\nPassado o prazo de cancelamento, a venda fica só com a NFC-e." : ""));
        }
    }
}

} // namespace

int CfopDaVendaDoProduto(const Linha& produto)
{
    // Tax substitution is tested first, so a finished product under it gets 405 and not 101.
    if (produto["icms_sai"].texto() == SituacaoTributaria::substituida)
        return 405;
    return produto["tipo"].texto() == TipoDeItem::produtoAcabado ? 101 : 102;
}

void AvisaVendasSemDocumento(Banco& banco, const QList<int>& vendas)
{
    QStringList numeros;
    // The sales are read afresh because their NFC-e may have changed since the caller read them.
    // The search for a linked invoice comes last in the condition, so it runs only for sales that
    // passed the other two tests.
    for (const Linha& venda : leVendas(banco, vendas)) {
        if (!temCupom(venda) && CStatSemEfeito(venda["cstat"].texto().trimmed())
            && fisco_NfVinculada(banco, {venda["codigo"].inteiro()}) == 0)
            numeros << venda["numero"].texto();
    }
    if (!numeros.isEmpty())
        MsgAtencao("Sem documento fiscal: " + QString(numeros.size() == 1 ? "venda" : "vendas") + " nº "
                   + numeros.join(", ") + ".\nEm " + Caminho::consultaDeVendas + ", Ctrl+N gera a NF-e.");
}

namespace {

tNfeNota preparaNota(Banco& banco, const QList<int>& codigos)
{
    const StatusEmCurso status("Aguarde, analisando dados das vendas...");
    // The versions are taken before the sales are read. A change made in between then leaves the
    // note with the older version, never with one newer than its data.
    tNfeNota nota{.natureza = "VENDA",
                  .versoes = VersaoDeDocumento::leVarias(banco, TipoDeDocumento::Pedido, codigos).values()};
    const Resultado vendas = leVendas(banco, codigos);
    QStringList nomes;
    for (const Linha& venda : vendas) {
        nota.anexos << tCodAnexo{venda["codigo"].inteiro()};
        nomes << "Venda: " + venda["numero"].texto() + "\nPara enviá-la ou imprimi-la, use " + Caminho::notasFiscais
                + '.';
    }
    fisco_ChecaNfVinculada(banco, nota.anexos, nomes);
    // Customer and store must both be known before the lines are read, since together they decide
    // which store issues the note and so whose stock table applies.
    nota.resp = clienteDas(vendas);
    nota.filial = lojaDas(vendas);
    const auto linhas = leLinhas(banco, codigos, fisco_FilialDaNota(banco, nota.resp, nota.filial).codigo);
    // A sale with no lines gets an empty list and adds nothing; only when no sale adds an item is
    // the invoice refused.
    for (const Linha& venda : vendas)
        adicionaItens(nota, venda, linhas.value(venda["codigo"].inteiro()));
    if (nota.itens.isEmpty())
        AbortaComMsg("Não há mercadorias a faturar: o que foi vendido era serviço ou já foi devolvido.");
    nota.obsC = vendas.tamanho() == 1 ? textoDeUma(vendas[0]) : textoDeVarias(vendas);

    // The form would refuse too many rows, or a product without its PIS/COFINS, only when it is too late.
    const NotaFiscal gerada = NotaDaGeracao(banco, nota);
    const ItensDaNota itens = IncorporaItens(banco, nota.itens, gerada.partes);
    // Sales with no NFC-e to lose skip the two warnings and the rehearsal below, and go straight
    // to the form.
    const bool perdeNFCe = std::ranges::any_of(vendas, comNFCeADesfazer);
    if (perdeNFCe && LerConfig("NfeInstal").trimmed().isEmpty()
        && !PerguntaDefNao("A loja não tem transmissor de NF-e: a venda ficaria sem documento fiscal.\n"
                           "Cancelar a NFC-e assim mesmo?"))
        throw Abortado();
    try {
        // Some refusals can be put right only in the form.
        if (perdeNFCe && !ensaiaNota(banco, gerada, itens) && !PerguntaDefNao("Cancelar a NFC-e assim mesmo?"))
            throw Abortado();
        // The rehearsal's transaction ended inside ensaiaNota, as it must, because tManutencaoNFCe
        // has to be called outside any transaction.
        desfazNFCes(banco, vendas);
    } catch (...) {
        // One that stands stops the invoice, when others may be gone already.
        Protege([&] { AvisaVendasSemDocumento(banco, codigos); });
        // The original refusal goes on to the caller, so GeraNFeDeVendas does not open the form.
        throw;
    }
    return nota;
}

} // namespace

void GeraNFeDeVendas(Banco& banco, const QList<int>& codigos)
{
    const tNfeNota nota = preparaNota(banco, codigos);
    // Zero is taken to mean that the form closed without an invoice. The NFC-e are gone by then,
    // so the operator must learn which sales have no document.
    if (AbreTela(TelaNotaFiscal{.geracao = nota}) == 0)
        AvisaVendasSemDocumento(banco, codigos);
}
