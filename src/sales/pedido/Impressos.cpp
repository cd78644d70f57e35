/*
 * Builds the printed order, with its delivery stub, and the printed consignment note, then shows
 * them or sends the order to a printer. ImprimePedido loads the sale and hands it to the report
 * class, whose constructor lays out the page from top to bottom and ends with the stub. Payments
 * and instalments are read once and shared by both parts, so the stub agrees with the page. When
 * the shop uses its own layout, the entry points go to the layout screens instead and none of this
 * drawing runs.
 */
#include "sales/pedido/Impressos.h"

#include "core/Configuracao.h"
#include "core/Extenso.h"
#include "core/Operador.h"
#include "core/Relatorios.h"
#include "core/Sessao.h"
#include "finance/QuadroImpresso.h"
#include "platform/Formatos.h"
#include "platform/Juncao.h"
#include "platform/Texto.h"
#include "sales/Carga.h"
#include "sales/Devolucao.h"
#include "sales/FormasPrevistas.h"
#include "sales/pedido/Fechamento.h"
#include "sales/pedido/Pedidos.h"
#include "stock/TelasDeEtiquetas.h"

namespace {

constexpr double alturaDoCampo = 8.5;

// The store's data travels as extra lines of the title, so the report is asked for no store block
// of its own. Without a configured logo path the image is null.
CabecalhoRelat cabecalhoDaLoja(const QString& titulo)
{
    const tContribuinte loja = DadosEmpresa();
    const QString logo = LerConfig("AtLogoPedido");
    const QStringList linhas{
        titulo, loja.razaoSocial + " - CNPJ: " + loja.cnpj + " - Insc. Estadual: " + loja.inscEst,
        EnderecoDe(loja).texto("{rua}, Nº {numero} {complem} - {bairro} - {cidade} - {uf} - CEP: {cep}"),
        "Tel.: " + loja.fone + (loja.email.isEmpty() ? QString() : " - E-Mail: " + loja.email)};
    return {
        .titulo = linhas.join(u'\n'), .loja = LojaNoTitulo::Nenhuma, .logo = logo.isEmpty() ? QImage() : QImage(logo)};
}

/// The lines of one product, size, colour, lot and package as one, by name.
QList<tve_Itens> itensAgrupados(const tve_Venda& pedido)
{
    // The key decides both what merges and the printed order. The name without accents comes first
    // so that accented names sort among the others, and the full name follows so that two names
    // differing only in accents stay apart. `fator` separates packages of different sizes.
    std::map<std::tuple<QString, QString, int, int, QString, Currency>, tve_Itens> grupos;
    for (const tve_Itens& item : pedido.itens) {
        const QString nome = item.descricao();
        // A new group starts as a copy of its first line, so the fields not combined below, such
        // as the unit, remain those of that line.
        const auto [grupo, novo] =
            grupos.try_emplace({RetiraAcentos(nome), nome, item.codProd, item.lote, item.eanEmb, item.fator}, item);
        if (novo)
            continue;
        tve_Itens& soma = grupo->second;
        soma.quant += item.quant;
        soma.descAcres += item.descAcres;
        soma.total += item.total;
        // A merged line has room for one unit price and takes the highest. Without discounts, 2 at
        // 10 and 3 at 9 become 5 at 10, while the total stays the sum of both, 47.
        soma.unitario = std::max(soma.unitario, item.unitario);
        soma.info = std::max(soma.info, item.info);
    }
    QList<tve_Itens> itens;
    for (const auto& [chave, item] : grupos) {
        // Groups with nothing in them are dropped. devolvidosDe() relies on this to leave out
        // products that did not come back, and listaItens() to divide by the quantity.
        if (item.quant > 0)
            itens << item;
    }
    return itens;
}

/// What came back of the order, as "13 SC CIMENTO": its paper keeps the lines, and the truck takes only the rest.
QStringList devolvidosDe(Banco& banco, tve_Venda pedido)
{
    const QList<Currency> ficaram = QuantidadesNaoDevolvidas(banco, pedido.codigo, pedido.itens);
    // `pedido` is a copy, so its quantities can be overwritten with what came back: 20 sold and 7
    // kept leave 13. `ficaram` must follow the order of `pedido.itens`.
    for (qsizetype i = 0; i < ficaram.size(); ++i)
        pedido.itens[i].quant -= ficaram[i];
    QStringList devolvidos;
    for (const tve_Itens& item : itensAgrupados(pedido))
        devolvidos << fCurrStr(3, item.quant) + u' ' + item.un + u' ' + item.descricao();
    return devolvidos;
}

bool cancelado(const tve_Venda& pedido)
{
    return pedido.posicao == PosicaoPedido::cancelado;
}

// The constructor does the whole layout, so the caller needs just conclui() afterwards to get the
// printable result.
class TFormRelat_At_Pedido : public TFormRelat {
public:
    TFormRelat_At_Pedido(Banco& banco, const tve_Venda& pedido);

private:
    struct Parcela {
        int numero;
        Currency valor;
        QDate vencto;
    };

    /// An order closed without a payment, as free goods are, has only its position to say so.
    bool fechado() const { return m_pedido.posicao == PosicaoPedido::fechado || !m_pago.isEmpty(); }
    /// Free goods foresee no instalments. An order that became a bonus after its closing still has those it was given.
    bool bonificacao() const { return m_pedido.tipo == TipoPedido::bonificacao; }
    // Printed as the order's total: 200 in `total` and 50 down give 250. Freight is not part of it
    // and is printed apart.
    Currency valor() const { return m_pedido.total + m_pedido.entrada; }
    QList<Parcela> parcelas(Banco& banco) const;
    QString meiosDePagamento() const;
    /// What whoever delivers must not collect again; empty for nothing.
    QString jaPago() const;
    QString parcelamento() const;
    void identifica(Banda& banda) const;
    void listaParcelas(Banda& banda, qsizetype maximo, int porLinha) const;
    void listaItens();
    void canhoto();

    // Held by reference, so the order must outlive the report object.
    const tve_Venda& m_pedido;
    const std::optional<Linha> m_cliente;
    const ValoresPorEspecie m_pago;
    // Must stay declared after `m_pedido` and `m_pago`: members are initialised in the order of
    // declaration, and parcelas() reads both.
    const QList<Parcela> m_parcelas;
};

// The LEFT JOIN keeps customers without a route. If the customer has no record, `m_cliente` is
// empty and identifica() prints its fields blank.
TFormRelat_At_Pedido::TFormRelat_At_Pedido(Banco& banco, const tve_Venda& pedido)
    : TFormRelat(cabecalhoDaLoja(cancelado(pedido) ? "PEDIDO DE VENDA CANCELADO" : "PEDIDO DE VENDA"))
    , m_pedido(pedido)
    , m_cliente(banco.linha(
          "SELECT c.fantasia, r.nome AS rota FROM cliente c LEFT JOIN at_rota r ON r.codigo = c.at_rota WHERE c.codigo = $1",
          {pedido.pessoa.codigo}))
    , m_pago(PagamentoGravado(banco, pedido.codigo))
    , m_parcelas(parcelas(banco))
{
    Banda dados;
    identifica(dados);
    AdicionaCampos(dados, alturaDoCampo, {{largura(), "Meios de Pagamento", meiosDePagamento()}});
    if (const QString pago = jaPago(); !pago.isEmpty())
        dados.texto(0, dados.altura() + 1, largura(), pago, {.negrito = true});
    // One row of seven is all that the head of the page gives to instalments; the stub lists them
    // in full.
    listaParcelas(dados, 7, 7);
    dados.espaco(3);
    adiciona(dados);
    listaItens();
    if (!pedido.obs.trimmed().isEmpty())
        paragrafo("Observações: " + pedido.obs.trimmed());
    if (const QStringList devolvidos = devolvidosDe(banco, pedido); !devolvidos.isEmpty())
        paragrafo("Devolvido: " + devolvidos.join(", "), {.negrito = true});
    // A cancelled order gets no stub, as there is no delivery to sign for.
    if (!cancelado(pedido))
        canhoto();
}

QList<TFormRelat_At_Pedido::Parcela> TFormRelat_At_Pedido::parcelas(Banco& banco) const
{
    QList<Parcela> lista;
    // A billed order's count from the billing, when its delivery was due before.
    const QList<ReceberDoPedido> recebiveis = RecebiveisDoPedido(banco, m_pedido.codigo);
    for (const ReceberDoPedido& receber : recebiveis) {
        // What was paid by cheque or card is no debt of whoever signs.
        if (receber.emCarteira())
            lista << Parcela{receber.parcela, receber.valorAb, receber.vencto};
    }
    // The test is on the receivables, not on `lista`. An order paid wholly by card has receivables
    // but no debt to sign, and must not be given forecast instalments. The forecast is for an open
    // order on a term plan.
    if (recebiveis.isEmpty() && m_pedido.plano.aPrazo() && !fechado() && !bonificacao()) {
        for (const tParcelaCarteira& parcela : DivideEmParcelas(ParcelamentoDoPedido(m_pedido)))
            lista << Parcela{int(lista.size()) + 1, parcela.Valor, parcela.Vencto};
    }
    return lista;
}

QString TFormRelat_At_Pedido::meiosDePagamento() const
{
    // The bonus text gives way to the ordinary list once there are instalments or payments to
    // show.
    if (bonificacao() && m_parcelas.isEmpty() && m_pago.isEmpty())
        return m_pedido.entrada == 0 ? "Bonificação: não será cobrado." : "Bonificação: só a entrada é cobrada.";
    QString linha = fechado() ? " | " : "";
    for (const FormaPrevista& forma : FormasDoPedido()) {
        // An open order shows all the forms with a box, ticked by the flag that `forma.marca`
        // points to. A closed one shows just those with an amount recorded.
        if (!fechado())
            linha += (m_pedido.*forma.marca ? "(x)" : "( )") + forma.nome + "      ";
        else if (m_pago[forma.especie] > 0)
            linha += " " + forma.nome + " - " + CurrToStr2(m_pago[forma.especie]) + " |";
    }
    return linha.trimmed();
}

QString TFormRelat_At_Pedido::jaPago() const
{
    // Carteira and boleto are still to be collected, so they are taken out of the sum. With 50
    // down, 100 by card and 200 in carteira, 50 + 300 - 200 gives 150 already paid.
    const Currency aReceber = m_pago[Especie::carteira] + m_pago[Especie::boleto];
    const Currency pago = m_pedido.entrada + std::accumulate(m_pago.begin(), m_pago.end(), Currency()) - aReceber;
    if (pago <= 0 || cancelado(m_pedido))
        return {};
    // Goods that came back at the closing are still in the total, so the amount alone doesn't say so.
    const bool quitado = fechado() && aReceber == 0 && m_pedido.frete == 0;
    // Freight, or an amount in carteira or boleto, keeps the second phrase out, since there is
    // still money to collect.
    return "Já pago: R$ " + CurrToStr2(pago) + (quitado ? ", nada a receber" : "");
}

QString TFormRelat_At_Pedido::parcelamento() const
{
    Currency parcelado;
    for (const Parcela& parcela : m_parcelas)
        parcelado += parcela.valor;
    // On a closed order the amount recorded in carteira, or else in boleto, replaces the sum of
    // the instalments. With neither, the sum stands, and a result of zero prints nothing.
    if (const Currency emCarteira = m_pago[Especie::carteira] > 0 ? m_pago[Especie::carteira] : m_pago[Especie::boleto];
        fechado() && emCarteira > 0)
        parcelado = emCarteira;
    if (parcelado <= 0)
        return {};
    const QString extenso = ValorPorExtenso(parcelado);
    return "Parcelamento de: " + extenso + (extenso.endsWith(u'.') ? "" : ".");
}

// Drawn twice, at the head of the page and on the stub. In each row the fixed widths are
// subtracted from the page width and one field takes the rest: 25 + 25 + 25 + 40 make the 115 of
// the first row. Whoever changes a width must change that sum too.
void TFormRelat_At_Pedido::identifica(Banda& banda) const
{
    const tve_Pessoa& cliente = m_pedido.pessoa;
    // Code 0 stands for none and prints blank instead of "0.".
    const auto comCodigo = [](int codigo, const QString& nome) {
        return codigo == 0 ? QString() : QString::number(codigo) + "." + nome;
    };
    const auto doCliente = [&](const char* coluna) { return m_cliente ? (*m_cliente)[coluna].texto() : QString(); };
    const QString endereco =
        EnderecoDe(cliente).texto("{rua} Nº {numero} {complem} - {bairro} - {cidade} - {uf} - CEP: {cep}");
    // A bonus shows its number of instalments only if there are instalments to list, so that free
    // goods don't seem to be sold on term.
    const bool temParcelas = m_pedido.nParcelas > 0 && (!bonificacao() || !m_parcelas.isEmpty());
    AdicionaCampos(banda, alturaDoCampo,
                   {{25, "Número", ComZeros(8, m_pedido.codOff), {.negrito = true}},
                    {25, "Emissão", FormataData(m_pedido.data.date())},
                    {25, "Entrega", FormataData(ParcelamentoDoPedido(m_pedido).base)},
                    {largura() - 115, "Cliente", comCodigo(cliente.codigo, cliente.nome), {.negrito = true}},
                    {40, "CPF/CNPJ", cliente.cpfCgc}});
    // Whoever delivers needs all of it, however long.
    const EstiloTexto estilo;
    // The address is wrapped at 2 less than the width of its field to count its lines, and the row
    // grows by those past the first: three lines add two line heights.
    const double aMais = (estilo.quebra(endereco, largura() - 42).size() - 1) * estilo.alturaLinha();
    AdicionaCampos(banda, alturaDoCampo + aMais, {{largura() - 40, "Endereço", endereco}, {40, "Fone", cliente.fone1}});
    AdicionaCampos(banda, alturaDoCampo,
                   {{40, "Fantasia", doCliente("fantasia")},
                    {25, "Rota", doCliente("rota")},
                    {45, "Vendedor", comCodigo(m_pedido.vendor.codigo, m_pedido.vendor.nome)},
                    {largura() - 145, "Plano de Venda", comCodigo(m_pedido.plano.codigo, m_pedido.plano.nome)},
                    {14, "Parcelas", temParcelas ? QString::number(m_pedido.nParcelas) : "--", estiloADireita},
                    {21, "Entrada", CurrToStr2(m_pedido.entrada), estiloADireita}});
}

// A cell has number and amount above the due date, level with the two lines of the label in the
// left margin. `maximo` limits how many are drawn and `porLinha` how many stand side by side.
void TFormRelat_At_Pedido::listaParcelas(Banda& banda, qsizetype maximo, int porLinha) const
{
    const EstiloTexto estilo{.pontos = 7.5};
    const double margem = 17, passo = (largura() - margem) / porLinha;
    double y = 0;
    for (qsizetype i = 0; i < std::min(maximo, m_parcelas.size()); ++i) {
        // `y` is taken before the label is drawn and then serves the whole row, so its cells stay
        // level. With 10 per row, the thirteenth instalment has index 12 and lands in the second
        // row, third column.
        if (i % porLinha == 0) {
            y = banda.altura() + 1;
            banda.texto(0, y, margem, "Parcela\nVencimento", {.pontos = 7.5, .negrito = true});
        }
        const Parcela& parcela = m_parcelas[i];
        const double x = margem + passo * (i % porLinha), linha = estilo.alturaLinha();
        // With `maximo` 7 and 10 instalments, the seventh date ends in " ..." to show that more
        // follow.
        const bool cortada = i == maximo - 1 && maximo < m_parcelas.size();
        banda.rotulo({x, y, passo - 1, linha}, QString("%1) %2").arg(parcela.numero).arg(CurrToStr2(parcela.valor)),
                     estilo);
        banda.rotulo({x, y + linha, passo - 1, linha}, FormataData(parcela.vencto) + (cortada ? " ..." : ""), estilo);
    }
}

void TFormRelat_At_Pedido::listaItens()
{
    using enum TipoColuna;
    const bool semDesconto = tConfig::PedidoComPrecoLiquido(), semVolume = ConfigLigada("AtVolInativoPed");
    // Applied to the headings and to the values of each row, so both lose the same columns. The
    // positions are those of the full list, so 6 must go before 3: removing 3 first would shift
    // "Subtotal" to 6 and drop it instead of the discount.
    const auto soAsImpressas = [&](auto colunas) {
        if (semDesconto)
            colunas.removeAt(6);
        if (semVolume)
            colunas.removeAt(3);
        return colunas;
    };
    Listagem listagem{.colunas = soAsImpressas(QList<ColunaListagem>{{"Código", Inteiro},
                                                                     {"Descrição"},
                                                                     {"Un."},
                                                                     {"Volume", Inteiro},
                                                                     {"Quantidade", Decimal, 3},
                                                                     {"Unitário", Decimal},
                                                                     {"Desc./Acrés.", Decimal},
                                                                     {"Subtotal", Decimal}}),
                      .contaRegistros = false};
    Currency total, volumes;
    for (const tve_Itens& item : itensAgrupados(m_pedido)) {
        const QString validade =
            item.loteValid.isEmpty() ? QString() : " - " + QString(item.loteValid).replace(u'/', u'.');
        const QString nome =
            item.descricao() + (item.loteDesc.isEmpty() ? "" : " [ " + item.loteDesc + validade + " ]");
        // With the discount column hidden, the price shown is the net one: 4 units that total 36
        // print 9, even if listed at 10. The quantity is above zero here because itensAgrupados()
        // drops the other groups.
        listagem.linhas << soAsImpressas(QList<ValorListagem>{
            qint64(item.codProd), nome, item.un, item.info, item.quant,
            semDesconto ? Currency(item.total / item.quant) : item.unitario, item.descAcres, item.total});
        total += item.total;
        // `info` is text, so it is turned into a number before it is added.
        volumes += StrToCurr2(item.info);
    }
    AdicionaListagem(*this, listagem);

    Banda totais(2);
    if (!semVolume)
        totais.texto(0, 2, largura() / 2, "Total de Volume(s):  " + CurrToStr(volumes));
    const QString frete = m_pedido.frete == 0 ? QString() : "\nFrete, não incluído:  " + CurrToStr2(m_pedido.frete);
    // The value returned places the highlighted total below this block, which has two lines, or
    // three when there is freight.
    const double y = totais.texto(largura() / 2, 2, largura() / 2,
                                  "Total de Itens:  " + CurrToStr2(total)
                                      + "\nDesc./Acrésc.:  " + CurrToStr2(m_pedido.descAcres) + frete,
                                  estiloADireita);
    totais.texto(0, y + 0.5, largura(), "Total: " + CurrToStr2(valor()), estiloEmDestaque);
    adiciona(totais);
}

void TFormRelat_At_Pedido::canhoto()
{
    const tContribuinte loja = DadosEmpresa();
    QStringList emissor;
    // Each label is added along with its value, so a store without one of them leaves no empty
    // label on the stub.
    if (!loja.fantasia.isEmpty())
        emissor << "Emissor: " + loja.fantasia;
    if (!loja.cnpj.isEmpty())
        emissor << "CNPJ: " + loja.cnpj;

    Banda banda;
    banda.linha({0, 7, largura(), 7}, {.tracejado = true});
    banda.rotulo({0, 9, 60, 7}, "RECIBO DE ENTREGA", {.pontos = 12, .negrito = true});
    banda.rotulo({60, 9, largura() - 60, 7}, emissor.join("     "), estiloADireita);
    identifica(banda);
    banda.texto(0, banda.altura() + 1.5, largura(), "Meios de Pagamento:  " + meiosDePagamento());
    if (const QString pago = jaPago(); !pago.isEmpty())
        banda.texto(0, banda.altura() + 0.5, largura(), pago, {.negrito = true});
    banda.texto(0, banda.altura() + 0.5, largura(), parcelamento());
    // The limit is the size of the list itself, so nothing is cut and whoever signs sees all the
    // instalments, ten to a row.
    listaParcelas(banda, m_parcelas.size(), 10);
    banda.espaco(2);
    // Date and signature are left empty to be filled in by hand, hence a row taller than the
    // others.
    AdicionaCampos(banda, 13,
                   {{35, "Data", {}},
                    {largura() - 75, "Assinatura do Cliente", {}},
                    {40, m_pedido.frete == 0 ? "Total" : "Total, sem o frete de " + CurrToStr2(m_pedido.frete),
                     CurrToStr2(valor()), estiloEmDestaque}});
    adiciona(banda);
}

// Reads its data by column name, so `nota` and `itens` need the columns that ImprimeConsignacao
// selects. Renaming one there means renaming it here.
Impresso RelatConsignacao(const Linha& nota, const Resultado& itens)
{
    TFormRelat relatorio(cabecalhoDaLoja("PEDIDO DE CONSIGNAÇÃO"));
    const auto campo = [&](const char* coluna) { return nota[coluna].texto().trimmed(); };
    Banda dados;
    AdicionaCampos(dados, alturaDoCampo,
                   {{25, "Número", ComZeros(6, nota["codigo"].inteiro()), {.negrito = true}},
                    {38, "Emissão", FormataData(nota["data"].data())},
                    {relatorio.largura() - 103, "Cliente", campo("nome"), {.negrito = true}},
                    {40, "CPF/CNPJ", campo("cpfcgc")}});
    AdicionaCampos(dados, alturaDoCampo,
                   {{relatorio.largura(), "Endereço", EnderecoDe(nota).texto("{rua}, {numero} {complem} - {bairro}")}});
    dados.espaco(3);
    relatorio.adiciona(dados);

    using enum TipoColuna;
    Listagem listagem{.colunas = {{"Código", Inteiro},
                                  {"Descrição"},
                                  {"Un."},
                                  {"Quantidade", Decimal, 3},
                                  {"Unitário", Decimal},
                                  {"Subtotal", Decimal}},
                      .contaRegistros = false};
    Currency total;
    for (const Linha& item : itens) {
        // Rounded line by line before it is added, so that the total matches the subtotals on the
        // paper.
        const Currency subtotal = RoundToCurr(2, item["quant"].valor() * item["unitario"].valor());
        listagem.linhas << QList<ValorListagem>{
            item["codigo"].inteiroLongo(), item["nome"].texto(),     item["un"].texto(),
            item["quant"].valor(),         item["unitario"].valor(), subtotal};
        total += subtotal;
    }
    AdicionaListagem(relatorio, listagem);
    relatorio.espaco(2);
    relatorio.paragrafo("Total:  " + CurrToStr2(total), estiloEmDestaque);
    return relatorio.conclui();
}

void imprimeNoLayoutDaLoja(const QString& documento, TelaImprimeLayout impressao)
{
    // A layout of 0 means that none was chosen, and then nothing is printed.
    impressao.layout = AbreTela(TelaEscolheLayout{impressao.fonte, documento});
    if (impressao.layout != 0)
        AbreTela(impressao);
}

} // namespace

void ImprimePedido(Banco& banco, int venda, bool visualizar, const DestinoImpressao& destino)
{
    // Leaves before the sale is loaded, so the check below that it is an order does not apply to
    // the shop's own layouts.
    if (tConfig::AtImpressaoConfiguradaPedido()) {
        return imprimeNoLayoutDaLoja("do Pedido",
                                     {.fonte = FonteDoLayout::venda,
                                      .codigo = venda,
                                      .visualizar = visualizar,
                                      .copias = destino.copias,
                                      .impressora = destino.impressora});
    }
    const StatusEmCurso status("Aguarde, gerando relatório...");
    const tve_Venda pedido = vnd_CarregaVenda(banco, venda);
    if (pedido.operacao != OperacaoVenda::pedido)
        AbortaComMsg("Registro não encontrado.");
    // Lives until the function returns, so the report is both built and shown within it.
    const NaFilialDoPedido naFilial(banco, pedido.codFil);
    // The temporary report refers to `pedido`, which outlives it; what conclui() returns is kept
    // for showing.
    const Impresso impresso = TFormRelat_At_Pedido(banco, pedido).conclui();
    VisualizaOuImprime(impresso, visualizar, destino);
}

void ImprimeConsignacao(Banco& banco, int consignacao)
{
    if (ConfigLigada("AtImpressaoConfiguradaConsig"))
        return imprimeNoLayoutDaLoja("da Consignação", {.fonte = FonteDoLayout::consignacao, .codigo = consignacao});
    const StatusEmCurso status("Aguarde, gerando relatório...");
    // The answers come in the order of the statements, the note in 0 and its items in 1. The
    // ledger's quantity is negated for the paper, so a stored -5 prints 5. `processo` is compared
    // with the number as text, and ledger lines without a unit price are left out.
    const auto respostas = banco.AbreVarias({
        {R"(SELECT v.codigo, v.data, c.nome, c.cpfcgc, c.endereco, c.numero, c.complem, c.bairro
            FROM at_consig v JOIN cliente c ON c.codigo = v.resp WHERE v.codigo = $1)",
         {consignacao}},
        {R"(SELECT r.codigo, e.nome, e.un, abs(r.unitario) AS unitario, -r.quant AS quant
            FROM razaloja r JOIN estoque e ON e.codigo = r.codigo
            WHERE r.movto = 'CS' AND r.processo = $1 AND r.unitario IS NOT NULL ORDER BY e.busca, r.chavepri)",
         {QString::number(consignacao)}},
    });
    // Must come before the first row is taken, since an unknown number gives an empty answer.
    if (respostas[0].vazio())
        AbortaComMsg("Registro não encontrado.");
    VisualizarRelatorio(RelatConsignacao(respostas[0][0], respostas[1]));
}
