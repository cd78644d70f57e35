/*
 * Builds the lines of management reports and prints them through ImprimeGerencialEcf. The two sale
 * receipts follow one path: imprimeDaVenda loads the sale from the off-line base with carrega and
 * hands it to the text function it was given. The payment receipt instead combines instalments
 * from the central database with the payments that the off-line base holds for the same operation.
 * The text is complete before printing starts, so missing data leaves nothing half printed.
 */
#include "fiscal_devices/ecf/ComprovantesEcf.h"

#include "core/Campos.h"
#include "core/Configuracao.h"
#include "core/EnderecoImpresso.h"
#include "core/NotasDoRecibo.h"
#include "core/Operador.h"
#include "core/PrecoUnitario.h"
#include "core/Sessao.h"
#include "devices/Comprovante.h"
#include "fiscal_devices/ecf/TextoEcf.h"
#include "platform/Formatos.h"
#include "platform/Juncao.h"
#include "platform/Texto.h"

namespace {

// The limit includes the label: "Operador: " takes ten columns and leaves 35 for the name.
constexpr int colunasDoRodape = 45;

struct VendaImpressa {
    VendaDbf venda;
    std::vector<MovpdvDbf> movimento;
    std::vector<ItemDbf> itens;
    std::optional<ClienteDbf> cliente;
    std::optional<CodigoNomeDbf> vendedor;
    QString operador;
};

std::optional<VendaImpressa> carrega(BaseOffLine& base, int codigo)
{
    const auto venda = base.venda.localiza(&VendaDbf::codigo, codigo);
    const auto movimento = base.movpdv.onde(&MovpdvDbf::codigo, codigo);
    // At least one movement is required, since the printer, the coupon number and the operator are
    // taken from the first one; cabecalho relies on that too.
    if (!venda || movimento.empty())
        return std::nullopt;
    const MovpdvDbf& primeira = movimento.front();
    // A customer or seller whose code finds no row stays empty, just like one that the sale does
    // not have, and a missing operator becomes an empty name.
    return VendaImpressa{
        .venda = *venda,
        .movimento = movimento,
        .itens = base.itensDoDocumento(primeira.ecfcod, primeira.coo),
        .cliente = venda->resp != consumidorSemCadastro ? base.cliente.localiza(&ClienteDbf::codigo, venda->resp)
                                                        : std::nullopt,
        .vendedor = venda->vendor > 0 ? base.funario.localiza(&CodigoNomeDbf::codigo, venda->vendor) : std::nullopt,
        .operador = base.usuario.localiza(&UsuarioDbf::codigo, primeira.coduser).value_or(UsuarioDbf()).nome.trimmed()};
}

QString cabecalho(const QString& titulo, const VendaImpressa& dados, const QString& colunas)
{
    return titulo + ComZeros(6, dados.movimento.front().coo) + "\n\nITEM  CÓDIGO  DESCRIÇÃO\n" + colunas + '\n'
        + ReguaEcf(u'=') + '\n';
}

QString numeroDe(const ItemDbf& item)
{
    // A negative number prints without its sign: -7 gives "007".
    return ComZeros(3, std::abs(item.item));
}

// Carries no price, so that the exchange receipt can use it as it is; textosDaVenda appends price,
// discount and subtotal.
QString textoDe(const ItemDbf& item)
{
    return numeroDe(item) + ' ' + item.ean.trimmed() + ' ' + item.nome.trimmed().left(29) + "\n    "
        + CurrToStr(item.quant) + ' ' + item.un;
}

QString emDoze(Currency valor)
{
    return CurrToStr2(valor).rightJustified(12);
}

QStringList textosDaTroca(const VendaImpressa& dados)
{
    QStringList textos{cabecalho("           COMPROVANTE PARA TROCA Nº ", dados, "QTD. UN")};
    for (const ItemDbf& item : dados.itens) {
        // Left out here, while the sale receipt prints cancelled items and marks them.
        if (!item.cancelado())
            textos << textoDe(item);
    }
    QString rodape;
    if (dados.cliente)
        rodape += "\nCliente: " + dados.cliente->nome;
    if (dados.vendedor)
        rodape += "\nVendedor: " + dados.vendedor->nome;
    rodape += '\n' + ("Operador: " + dados.operador).left(colunasDoRodape);
    return textos << rodape + "\nLoja: " + QString::number(CodFilialAtual()) + ". "
        + PegaFilialAtual().fantasia.trimmed();
}

QString rodapeDaVenda(const VendaImpressa& dados, Currency subtotal)
{
    // The subtotal is summed from the items by the caller, but the adjustment and the total come
    // from the sale's row and are not recalculated here.
    QString texto = "Subtotal.....: " + emDoze(subtotal) + "\nDesc./Acrésc.: " + emDoze(dados.venda.descacres)
        + "\nTotal........: " + emDoze(dados.venda.valor) + "\n\n";
    for (const MovpdvDbf& linha : dados.movimento) {
        if (linha.especie != Especie::naoFinalizada)
            texto += (TextoDaEspecie(linha.especie) + ": ").leftJustified(15) + emDoze(linha.valor) + '\n';
    }
    if (const auto& cliente = dados.cliente) {
        const EnderecoImpresso endereco{cliente->endereco, QString::number(cliente->numero), cliente->complem};
        texto += "\nCliente: "
            + JuntaPreenchidos({cliente->nome, endereco.texto("{rua} {numero} {complem}"), cliente->bairro}, "\n")
            + '\n';
    }
    // One line only: the seller takes the operator's place, where the exchange receipt shows both.
    return texto
        + (dados.vendedor ? "Vendedor: " + dados.vendedor->nome : "Operador: " + dados.operador).left(colunasDoRodape);
}

QStringList textosDaVenda(const VendaImpressa& dados)
{
    QStringList textos{
        cabecalho("           COMPROVANTE VENDA Nº ", dados, "QTD. UN  x  PREÇO  -  DESC.  =  SUBTOTAL")};
    Currency subtotal;
    for (const ItemDbf& item : dados.itens) {
        // The sign of descto chooses the operator: above zero it prints as a surcharge, otherwise
        // after a minus. For 2 x 10,00 with a descto of -3,00 and a subtotal of 17,00, the line
        // ends in "- 3,00 = 17,00".
        textos << textoDe(item) + " x " + TextoDoUnitario(item.venda) + (item.descto > 0 ? " + " : " - ")
                + CurrToStr2(item.descto.abs()) + " = " + CurrToStr2(item.subtotal) + '\n';
        // A cancelled item keeps its printed amount but is not summed: with 17,00 sold and 5,00
        // cancelled, the footer receives 17,00.
        if (item.cancelado())
            textos.last() += "    ITEM " + numeroDe(item) + " Cancelado\n";
        else
            subtotal += item.subtotal;
    }
    return textos << rodapeDaVenda(dados, subtotal);
}

bool imprimeDaVenda(Caixa& caixa, int codigo, QStringList (*textosDe)(const VendaImpressa&))
{
    const auto dados = carrega(caixa.dmECF, codigo);
    if (!dados)
        MsgAtencao("Registro de Venda não encontrado.");
    // Without data the text function is not called, and the operator sees both warnings.
    const bool impresso = dados && ImprimeGerencialEcf(caixa, textosDe(*dados));
    if (!impresso)
        MsgAtencao("Falha na emissão do cupom.");
    return impresso;
}

QStringList linhasDasParcelas(const Resultado& parcelas)
{
    QStringList linhas{"DOCUMENTO    VENCIMENTO         VALOR    ", ReguaEcf()};
    Currency pago, ajuste;
    for (const Linha& parcela : parcelas) {
        // pago already includes the adjustment, so taking it off shows the amount before it: an
        // instalment of 100,00 with -5,00 has a pago of 95,00 and prints 100,00. The totals then
        // read 100,00, -5,00 and 95,00.
        linhas << parcela["docto"].texto() + '/' + parcela["parcela"].texto().leftJustified(2) + ' '
                + FormataData(parcela["vencto"].data()) + ' '
                + CurrToStr2(parcela["pago"].valor() - parcela["descacres"].valor()).rightJustified(13);
        pago += parcela["pago"].valor();
        ajuste += parcela["descacres"].valor();
    }
    const auto total = [](const QString& rotulo, Currency valor) {
        return rStr(27, rotulo) + CurrToStr2(valor).rightJustified(10);
    };
    return linhas << "-" << total("SUBTOTAL.....: ", pago - ajuste) << total("DESC./ACR....: ", ajuste)
                  << total("TOTAL QUITADO: ", pago);
}

QStringList linhasDoPagamento(Caixa& caixa, int codop, Currency debitoRestante)
{
    // The LEFT JOIN keeps instalments whose customer has no row. The first row also supplies the
    // date, name and customer code for the whole receipt.
    const Resultado parcelas = caixa.banco.AbreSQL(R"(
        SELECT r.docto, r.resp, r.parcela, r.vencto, i.descacres, i.descacres + i.valor + i.transferido AS pago, c.nome, i.dtquitado
        FROM recebido i JOIN receber r ON r.codigo = i.codigo LEFT JOIN cliente c ON c.codigo = r.resp
        WHERE i.codop = $1 ORDER BY r.vencto, r.docto, r.parcela)",
                                                   {codop});
    // The code below reads parcelas[0], so an empty result must stop here.
    if (parcelas.vazio())
        throw Erro("Registro não encontrado.");

    QStringList linhas{ReguaEcf(), "COMPROVANTE DE PAGAMENTO Nº " + ComZeros(8, codop),
                       "DATA QUITAÇÃO:  " + FormataData(parcelas[0]["dtquitado"].data()), parcelas[0]["nome"].texto(),
                       ReguaEcf()};
    linhas << linhasDasParcelas(parcelas);
    for (const MovpdvDbf& linha : caixa.dmECF.movpdv.onde(&MovpdvDbf::codop, codop)) {
        // Returns are numbered apart, and may have the same code.
        if (linha.movto == MovtoCaixa::devolucao)
            continue;
        linhas << rStr(12, TextoDaEspecie(linha.especie)) + emDoze(linha.valor);
        // The sign is turned for the note: a movement of -12,00 gives a note of 12,00.
        if (linha.especie == Especie::trocoCredito)
            linhas << NotaDoCreditoDaLoja(-linha.valor);
    }
    linhas << ReguaEcf() << "DÉBITO RESTANTE:  " + emDoze(debitoRestante) + " (Não corrigido)";
    // Those of the other consumers without registration are no debt of this one.
    if (debitoRestante > 0)
        linhas << NotaDosChequesACompensar(caixa.banco, parcelas[0]["resp"].inteiro());
    return linhas << "OPERADOR.......:  " + OperadorDoComprovante();
}

} // namespace

bool ImprimeComprovanteTrocaEcf(Caixa& caixa, int venda)
{
    return imprimeDaVenda(caixa, venda, textosDaTroca);
}

bool ImprimeComprovanteVendaEcf(Caixa& caixa, int venda)
{
    return imprimeDaVenda(caixa, venda, textosDaVenda);
}

void ImprimeComprovantePagamentoEcf(Caixa& caixa, int codop, Currency debitoRestante)
{
    // Built once, so the copies carry the same text.
    const QStringList linhas = linhasDoPagamento(caixa, codop, debitoRestante);
    // A setting of 0 or below still gives one copy.
    const int vias = std::max(1, ConfigInteira("Ecf_NViasRecebimento"));
    for (int via = 1; via <= vias; ++via) {
        // With 3 copies set, the first comes without a question and the other two are asked for
        // one by one. A refusal drops the remaining copies, and so does a failed print.
        if (via > 1 && !PerguntaSimNao(QString("Confirma emissão da %1ª via?").arg(via)))
            return;
        if (!ImprimeGerencialEcf(caixa, linhas))
            return MsgAtencao("Falha na emissão do cupom.");
    }
}
