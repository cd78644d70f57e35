/*
 * Closes an order: what the operator enters as payment is checked against the order, its invoice
 * and its receivables, then written in one transaction. The constructor takes a snapshot of the
 * order, branch, receivables and returnable goods, and the amounts are worked out from it.
 * `devolve` and `escolheAcerto` change the return and how it is settled, which in turn changes
 * what is left to pay, so amounts have to be read again after them. `libera` only notes the
 * supervisor in memory, so it has to run before `ProcessaFechamento`, whose `grava` stores it.
 * Boletos are printed after the commit.
 */
#include "sales/pedido/Fechamento.h"

#include "core/Caminhos.h"
#include "core/Configuracao.h"
#include "core/Consumidor.h"
#include "core/Operador.h"
#include "core/ParteDaTransacao.h"
#include "core/Sessao.h"
#include "core/fiscal/GeracaoNfe.h"
#include "finance/Cheque.h"
#include "finance/boleto/Boletos.h"
#include "platform/Formatos.h"
#include "platform/NumeroDigitado.h"
#include "platform/TransacaoDesfeita.h"
#include "sales/Carga.h"
#include "sales/Descontos.h"
#include "sales/FormasPrevistas.h"
#include "sales/MercadoriaDeVolta.h"
#include "sales/Pedido.h"
#include "sales/ProducaoDaVenda.h"
#include "sales/Razao.h"
#include "sales/pedido/CobrancaDaNota.h"
#include "sales/pedido/Lancamento.h"
#include "stock/GradeCor.h"
#include "stock/Lancamento.h"
#include "stock/LinhasDeProduto.h"
#include "stock/Locais.h"
#include "stock/Lotes.h"
#include "stock/ProdutoAtual.h"

namespace {

/// The first of those that the order was entered with; empty for none.
QString especiePrevista(const tve_Venda& pedido)
{
    // The order of the tests is the precedence when several are marked: a boleto or on account
    // first, then cheque, card and cash. An order marked for cheque and cash gives cheque.
    if (pedido.pagtoBo || pedido.pagtoCc)
        return Especie::carteira;
    return pedido.pagtoCh ? Especie::cheque
        : pedido.pagtoCt  ? Especie::cartao
        : pedido.pagtoDn  ? Especie::dinheiro
                          : QString();
}

} // namespace

Currency PagamentoDoPedido::recebido() const
{
    return std::accumulate(valores.begin(), valores.end(), Currency());
}

ValoresPorEspecie PagamentoGravado(Banco& banco, int venda)
{
    ValoresPorEspecie valores;
    // Rows of one species add up, and the code is trimmed and upper-cased first so that
    // differently written rows fall under the same key.
    for (const Linha& linha : banco.AbreSQL("SELECT especie, valor FROM at_pedpg WHERE codigo = $1", {venda}))
        valores[linha["especie"].texto().trimmed().toUpper()] += linha["valor"].valor();
    return valores;
}

QStringList EspeciesDoPagamento(Banco& banco, int venda, const QStringList& previstas)
{
    const QStringList pagas = PagamentoGravado(banco, venda).keys();
    // Both lists must hold exactly that one species. Recorded on account with only a boleto
    // expected answers boleto, but on account plus cash answers what was recorded.
    const bool emBoleto = pagas == QStringList{Especie::carteira} && previstas == QStringList{Especie::boleto};
    return pagas.isEmpty() || emBoleto ? previstas : pagas;
}

void InserePagtoEspecies(Banco& banco, int venda, const ValoresPorEspecie& valores, Currency descAcres)
{
    // Goes through the fixed list, not the map, so an amount under any other species gets no row.
    // A species missing from the map reads as 0 and is skipped.
    for (const QString& especie : especiesDoPedido) {
        if (valores[especie] != 0)
            banco.enfileira(
                SqlInsere("at_pedpg", {{"codigo", venda}, {"especie", especie}, {"valor", valores[especie]}}));
    }
    banco.atualiza("at_pedido", {{"posicao", PosicaoPedido::fechado}, {"dtstatus", Agora()}}, {"codigo = $1", {venda}});
    // Adds to what is stored instead of replacing it: a value of 100 with a surcharge of 5, closed
    // at -10, becomes 90 with -5. Running it twice would therefore count the discount twice.
    if (descAcres != 0)
        banco.enfileira("UPDATE venda SET descacres = descacres + $2, valor = valor + $2 WHERE codigo = $1",
                        {venda, descAcres});
    AvancaVersao(banco, TipoDeDocumento::Pedido, {venda});
}

// The connection is kept by reference and must outlive this object. A branch that is not found is
// replaced by a default one.
FechamentoPedido::FechamentoPedido(Banco& banco, int venda)
    : m_banco(banco)
    , m_pedido(vnd_CarregaVenda(banco, venda))
    , m_filial(CarregaFilial(banco, m_pedido.codFil).value_or(tMdlFilial()))
    , m_recebiveis(RecebiveisDoPedido(banco, venda))
{
    // The first item's `chavePri` stands for the whole order. Without it, or on a cancelled order,
    // the list of returnable goods stays empty, so `temDevolucao` is false and `devolve` finds
    // nothing.
    const bool moveuEstoque = !m_pedido.itens.isEmpty() && m_pedido.itens.first().chavePri != 0;
    if (moveuEstoque && m_pedido.cancelado.isEmpty() && m_pedido.posicao != PosicaoPedido::cancelado)
        m_devolucao = CarregaItensVendaDevolucao(banco, venda);
}

bool FechamentoPedido::editavel() const
{
    return m_pedido.posicao == PosicaoPedido::aberto || m_pedido.posicao == PosicaoPedido::faturado;
}

bool FechamentoPedido::temBoletos(const QString& posicao) const
{
    return m_pedido.posicao == posicao && std::ranges::any_of(m_recebiveis, &ReceberDoPedido::aberto);
}

bool FechamentoPedido::temBoletosQuitados() const
{
    return std::ranges::any_of(m_recebiveis, &ReceberDoPedido::teveBaixa);
}

QString FechamentoPedido::condicoesDoPlano() const
{
    // The down payment and the number of instalments are shown only for a plan on credit.
    const tve_Plano& plano = m_pedido.plano;
    const bool aPrazo = plano.aPrazo();
    QStringList partes{aPrazo ? "A Prazo" : "A Vista",
                       "Desc.Máx.:  " + (plano.descMaxP > 0 ? CurrToStr(plano.descMaxP) : "--") + "%"};
    if (aPrazo)
        partes << "Entrada:  " + CurrToStr(plano.entrada) + "%";
    if (aPrazo && m_pedido.nParcelas > 0)
        partes << "Nº Máx. Parcelas:  " + QString::number(m_pedido.nParcelas);
    return partes.join("  |  ");
}

ValoresPorEspecie FechamentoPedido::valoresIniciais() const
{
    ValoresPorEspecie valores = PagamentoGravado(m_banco, m_pedido.codigo);
    // A recorded species that the closing cannot handle ends the operation, as leaving it out
    // would show a payment that doesn't add up.
    for (const QString& especie : valores.keys()) {
        if (!especiesDoPedido.contains(especie))
            AbortaComMsg("Espécie não tratada: '" + especie + "'");
    }
    // Recorded rows win over everything else. A closed order without any stays empty, so that no
    // payment is made up for it from receivables or from the species it was entered with.
    if (!valores.isEmpty() || m_pedido.posicao == PosicaoPedido::fechado)
        return valores;
    for (const ReceberDoPedido& receber : m_recebiveis)
        valores[receber.especie()] += receber.valor;
    const QString prevista = especiePrevista(m_pedido);
    // Reached with no receivables: the whole total goes to the expected species. While the order
    // can still be closed, the operator must also be allowed to use that species, or the amount
    // would sit where it cannot be changed.
    if (valores.isEmpty() && !prevista.isEmpty() && (aceita(prevista) || !editavel()))
        valores[prevista] = m_pedido.total;
    return valores;
}

bool FechamentoPedido::semPagamento() const
{
    return bonificacao() && (editavel() || PagamentoGravado(m_banco, m_pedido.codigo).isEmpty());
}

PagamentoDoPedido FechamentoPedido::pagamentoInicial() const
{
    // The discount cancels the whole value: a bonus of 50 starts at -50, which leaves 0 to receive
    // and no species to fill. One closed with a recorded discount shows that one instead.
    if (semPagamento())
        return {.descAcres = editavel() || m_pedido.descAcres == 0 ? -m_pedido.total : m_pedido.descAcres};
    PagamentoDoPedido pagamento{.valores = valoresIniciais()};
    // An open or billed order starts from the difference that brings it to its invoice. A closed
    // one shows what was received less its total, so 95 received on 100 gives -5, unless open
    // receivables remain, when it stays 0.
    if (editavel())
        pagamento.descAcres = DiferencaParaANota(m_banco, m_pedido);
    else if (!temBoletos(PosicaoPedido::fechado))
        pagamento.descAcres = pagamento.recebido() - m_pedido.total;
    return pagamento;
}

Currency FechamentoPedido::jaCobrado() const
{
    Currency total;
    // Each loaded receivable counts, including those that are no longer open.
    for (const ReceberDoPedido& receber : m_recebiveis)
        total += receber.valor;
    return total;
}

Currency FechamentoPedido::totalAPagar(Currency descAcres) const
{
    // With a total of 100, 30 coming back and nothing charged yet, 70 is left. If receivables
    // already charge the 100, a cash settlement leaves it at 100 and `reembolso` pays the 30 back.
    // A credit never lowers it.
    const Currency aPagar = m_pedido.total - TotalItensDevolucao(devolucao(descAcres));
    // What the receivables already charge cannot be lowered here, unless they are being adjusted.
    const bool cobrado = jaCobrado() != 0 && aPagar + descAcres < jaCobrado();
    // `-descAcres` is the floor, so that adding the discount afterwards never gives less than 0.
    const bool abatida = acertaBoletos() || (acerto == AcertoDaDevolucao::Dinheiro && !cobrado);
    // What is left to pay counts with the discount or surcharge, which the goods that come back take along.
    return abatida ? std::max<Currency>(-descAcres, aPagar) : m_pedido.total;
}

Currency FechamentoPedido::boletosAcertados(Currency descAcres) const
{
    // Only the cancelled part beyond the discount is taken off, or the same money would come off
    // twice. With 80 to pay, a discount of 5 and 20 cancelled, it is 80 - 5 - (20 - 5) = 60.
    const Currency desconto = std::max<Currency>(0, -descAcres);
    const Currency cancelado = CanceladoNoExtrato(m_banco, m_pedido.codigo);
    return std::max<Currency>(0, totalAPagar(descAcres) + descAcres - std::max<Currency>(0, cancelado - desconto));
}

Currency FechamentoPedido::reembolso(Currency descAcres) const
{
    if (acerto == AcertoDaDevolucao::Credito)
        return 0;
    // What the goods are worth, less what they already took off the amount to pay. With 30
    // returned, a total of 100 and 70 left to pay, that is 0; with 100 still to pay, it is 30.
    return TotalItensDevolucao(devolucao(descAcres)) - (m_pedido.total - totalAPagar(descAcres));
}

std::optional<Currency> FechamentoPedido::jaLancado(const QString& especie) const
{
    if (bonificacao() || (especie == Especie::carteira && acertaBoletos()))
        return std::nullopt;
    // Stays without a value until a receivable of the species is found, which callers tell apart
    // from a sum of 0.
    std::optional<Currency> soma;
    for (const ReceberDoPedido& receber : m_recebiveis) {
        if (receber.especie() == especie)
            soma = soma.value_or(0) + receber.valor;
    }
    return soma;
}

bool FechamentoPedido::atingeMinimoDaFilial(const QString& especie) const
{
    if (especie == Especie::dinheiro || especie == Especie::carteira || !ExigeValorMinimo(especie))
        return true;
    // Credit is measured by the whole amount, while cheque and card also take the number of
    // instalments into account. The amount is the one before any discount or surcharge of the
    // closing.
    if (especie == Especie::credito)
        return totalAPagar() >= m_filial.valorMinCR;
    return ParcelaAtinge(especie == Especie::cheque ? m_filial.valorMinCH : m_filial.valorMinCT, totalAPagar(),
                         m_pedido.nParcelas);
}

bool FechamentoPedido::aceita(const QString& especie) const
{
    // `jaLancado` is tested for having a value, not for its amount: a species with receivables is
    // closed to the operator even if they come to 0.
    if (!editavel() || bonificacao() || jaLancado(especie))
        return false;
    // On account never goes through the branch minimum. It is open while boletos are being
    // adjusted, and otherwise closed to a billed order with open receivables and to the
    // unregistered consumer.
    if (especie == Especie::carteira)
        return acertaBoletos()
            || !(temBoletos(PosicaoPedido::faturado) || m_pedido.pessoa.codigo == consumidorSemCadastro);
    return atingeMinimoDaFilial(especie);
}

QString FechamentoPedido::abaixoDoMinimo(const QString& especie, Currency valor)
{
    static const QMap<QString, QString> nomes{{Especie::cheque, "Cheque"},
                                              {Especie::carteira, "Carteira"},
                                              {Especie::credito, "Crédito"},
                                              {Especie::cartao, "Cartão"}};
    const QString sufixo = especie == Especie::carteira ? "BOCC" : especie;
    const Currency minimo = StrToCurr2(NumeroNoTexto(LerConfig("AtPedValorMin" + sufixo), 2));
    // An amount equal to the minimum passes, and so does 0 or less, as nothing is paid in that
    // species. With a minimum of 50, 49.99 gets the message and 50 does not.
    if (!nomes.contains(especie) || !ExigeValorMinimo(especie) || valor <= 0 || valor >= minimo)
        return {};
    return " Valor mínimo para pagamento em " + nomes[especie] + " é de R$ " + CurrToStr2(minimo) + ".";
}

void FechamentoPedido::confere(const PagamentoDoPedido& pagamento) const
{
    // The match must be exact: 100 to pay with a discount of 5 needs species that add up to 95.
    if (const Currency aReceber = totalAPagar(pagamento.descAcres) + pagamento.descAcres;
        aReceber != pagamento.recebido())
        AbortaComMsg("Os valores de pagamento não podem ser diferentes do total.\nForam informados R$ "
                     + CurrToStr2(pagamento.recebido()) + ", e são R$ " + CurrToStr2(aReceber) + " a receber.");
    // With goods that come back it can only be told once they are recorded.
    if (!temDevolucao())
        RecusaCobrancaAlemDaNota(m_banco, m_pedido.codigo, !m_recebiveis.isEmpty(), valorCom(pagamento.descAcres),
                                 acrescimoDigitado(pagamento.descAcres));
}

/// What the order was evened out to its invoice with is proposed.
Currency FechamentoPedido::acrescimoDigitado(Currency descAcres) const
{
    // Only what goes beyond the proposed difference counts as typed: 5 entered where 3 was
    // proposed gives 2. A discount gives 0.
    return descAcres > 0 ? descAcres - DiferencaParaANota(m_banco, m_pedido) : 0;
}

Currency FechamentoPedido::valorCom(Currency descAcres) const
{
    // The down payment is added back because `total` leaves it out, and the invoice is compared
    // with the whole value.
    return m_pedido.total + m_pedido.entrada + descAcres;
}

bool FechamentoPedido::desceAteANota(Currency descAcres) const
{
    // An order without differences gives an empty map, and products not in it read as 0 below.
    DiferencasDaNota foraDaNota = MercadoriaForaDaNota(m_banco, {m_pedido.codigo})[m_pedido.codigo];
    // What comes back without having been invoiced; the invoice still states the rest of what does.
    Currency devolvido;
    for (const t_ItensDev& item : itens()) {
        Currency& fora = foraDaNota[item.codProd];
        // Takes the uninvoiced units first and uses them up, so that a second line of the product
        // doesn't count them again. With 10 sold, 7 invoiced and 5 returned, 3 are uninvoiced, and
        // a line of 100 adds 100 * 3 / 10 = 30.
        const Currency semNota = std::max<Currency>(0, std::min(item.quant, fora));
        fora -= semNota;
        devolvido += RoundToCurr(2, item.valorDaLinha * semNota / item.qtVendida);
    }
    // Uninvoiced goods that stay with the customer mean that the invoice is not all there is to
    // charge, so the discount needs its release. Returning 2 of 3 uninvoiced units leaves 1 and
    // ends here.
    if (std::ranges::any_of(foraDaNota, [](Currency quant) { return quant > 0; }))
        return false;
    // The proposed difference was worked out without a return, so it is enough by itself only when
    // nothing uninvoiced comes back.
    return (devolvido == 0 && descAcres == DiferencaParaANota(m_banco, m_pedido))
        || CobraTodaANota(m_banco, m_pedido.codigo, valorCom(descAcres), devolvido);
}

void FechamentoPedido::liberaDesconto(Currency descAcres)
{
    if (descAcres >= 0 || bonificacao() || desceAteANota(descAcres))
        return;
    // A supervisor has released that much already.
    const Currency aLiberar = descAcres + CanceladoNoExtrato(m_banco, m_pedido.codigo);
    // A discount of 15 with 10 already cancelled leaves -5 to release; with 20 cancelled there is
    // nothing left to ask.
    if (aLiberar >= 0)
        return;
    // The check works on a copy, and only the supervisor is taken from it. A refusal throws before
    // the order changes.
    tve_Venda pedido = m_pedido;
    if (!vnd_CheckDescTotal(pedido, {m_pedido.descAcres + aLiberar}, m_pedido.descAcres))
        throw Abortado();
    m_pedido.codSup = pedido.codSup;
}

void FechamentoPedido::libera(const PagamentoDoPedido& pagamento)
{
    liberaDesconto(pagamento.descAcres);
    // Copied after the discount's release, so a supervisor noted there is kept if the credit check
    // sets no other.
    tve_Venda pedido = m_pedido;
    // The marks are set again from the amounts, so the copy tells how the order is really paid.
    // Species that the closing doesn't handle keep the mark they were entered with.
    for (const FormaPrevista& forma : formasPrevistas) {
        if (forma.especie != Especie::dinheiro && especiesDoPedido.contains(forma.especie))
            pedido.*forma.marca = pagamento.valores[forma.especie] > 0;
    }
    // Credit is released here only for an order entered as cash alone that is now paid otherwise.
    if (!SomenteDinheiro(m_pedido) || SomenteDinheiro(pedido))
        return;
    // Cash needs no credit: of 100 received with 40 in cash, 60 is put to the credit check.
    pedido.total = pagamento.recebido() - pagamento.valores[Especie::dinheiro];
    LiberaCredito(pedido, AnalisaCliente(m_banco, pedido.pessoa));
    m_pedido.codSup = pedido.codSup;
}

bool FechamentoPedido::pedeDetalhe(const PagamentoDoPedido& pagamento, const QString& especie) const
{
    // A species whose receivables already exist is not accepted by `aceita`, so its details are
    // not asked again.
    if (pagamento.valores[especie] == 0 || !aceita(especie))
        return false;
    // Skipped while boletos are being adjusted, as `boletosAcertados` already leaves out what was
    // cancelled.
    if (especie == Especie::carteira && !acertaBoletos() && DebitoCanceladoNoExtrato(m_banco, m_pedido.codigo)) {
        return PerguntaDefNao("O débito deste pedido foi cancelado por um supervisor no extrato do cliente.\n"
                              "Deseja cobrar novamente R$ "
                              + CurrToStr2(pagamento.valores[especie])
                              + "?\n\"Não\" fecha o pedido sem cobrar este valor.");
    }
    return especie != Especie::cheque || RegistraCadaCheque();
}

Currency FechamentoPedido::totalEmItens() const
{
    // An order without payment has its whole value as the discount, so turning the sign gives what
    // the goods are worth: -50 becomes 50.
    if (semPagamento())
        return -pagamentoInicial().descAcres;
    Currency total;
    for (const t_ItensDev& item : itens())
        total += item.valorVendido;
    return total;
}

Currency FechamentoPedido::devolvidoAntes() const
{
    Currency total;
    // The share is rounded line by line: 3 units sold for 90 with 1 returned earlier count 30.
    for (const t_ItensDev& item : itens())
        total += RoundToCurr(2, item.valorVendido * item.qtDevolvida / item.qtVendida);
    return total;
}

bool FechamentoPedido::temDevolucao() const
{
    // `quant` is what comes back in this closing; `qtDevolvida` holds what came back before.
    return std::ranges::any_of(itens(), [](const t_ItensDev& item) { return item.quant > 0; });
}

Devolucao FechamentoPedido::devolucao(Currency descAcres) const
{
    // The discount is spread over a copy, so the entries stay as loaded and can be worked out
    // again for another discount. A bonus ignores the argument and takes its whole value off, down
    // payment included.
    Devolucao devolvidos = m_devolucao;
    RateiaDescAcres(devolvidos, m_pedido.descAcres + (bonificacao() ? -m_pedido.total - m_pedido.entrada : descAcres));
    return devolvidos;
}

int FechamentoPedido::devolve(const ItemADevolver& item)
{
    // Positions in `itens()` of the lines that may match, narrowed step by step by product,
    // location, package, size and colour. The entries themselves are written only at the end, so
    // giving up at a question leaves the return as it was.
    QList<int> indices;
    for (int i = 0; i < itens().size(); ++i) {
        if (itens()[i].codProd == item.codProd
            && (!PedeLocalDeBaixa() || NumeroDoLocal(itens()[i].local) == NumeroDoLocal(item.local)))
            indices << i;
    }
    // A typed code stands for any package, unless the order also has the product without one.
    const auto outraEmbalagem = [&](int i) { return itens()[i].ean != item.ean; };
    if (!item.ean.isEmpty() || !std::ranges::all_of(indices, outraEmbalagem))
        indices.removeIf(outraEmbalagem);
    ListasDeLancamento listas;
    b_CheckCadEstoque produto;
    if (!indices.isEmpty()) {
        produto = ProdutoDaLinha(LinhaDoProduto(m_banco, {item.codProd}).value());
        produto.grade = item.grade;
        produto.cor = item.cor;
        // Captures `produto` by reference, so it compares with the size and colour as they stand
        // after the question below.
        const auto outraGrade = [&](int i) {
            return std::pair(itens()[i].grade, itens()[i].cor) != std::pair(produto.grade, produto.cor);
        };
        if (itens()[indices.first()].grade > 0
            && !est_SolicitaGradeCorReferencia(m_banco, listas, produto, 0, item.quant))
            AbortaComMsg("Operação não confirmada.");
        indices.removeIf(outraGrade);
    }
    // Also catches a size and colour that the order doesn't have. The code below takes the first
    // candidate and needs at least one.
    if (indices.isEmpty())
        AbortaComMsg("Item não consta no pedido.");
    const ProdutoNaGrade devolvido{item.codProd, produto.grade, produto.cor};
    // Asked only when goods are being added; entering 0 to take them out needs no warning.
    const auto trouxe = item.quant > 0 ? DocumentoQueTrouxe(m_banco, m_pedido.codigo, {devolvido}) : std::nullopt;
    if (trouxe
        && !PerguntaDefNao(trouxe->nome + " já trouxe esta mercadoria de volta. Para baixar o débito aqui, "
                           + trouxe->antes + " (" + trouxe->onde + "). Devolver assim mesmo?"))
        throw Abortado();
    // The next goods are of a lot that hasn't all of its own entered yet, and 0 takes out what was entered.
    QList<int> lotes, completos;
    // With lot 7 fully entered and lot 8 only in part, new goods are offered lot 8 alone. Entering
    // 0 offers the lots that have something entered. Lines without a lot, or with nothing left to
    // return, offer none.
    for (const int i : indices) {
        const t_ItensDev& linha = itens()[i];
        const bool proximo = item.quant == 0 ? linha.quant > 0 : linha.quant < linha.disponivel();
        if (linha.lote != 0 && linha.disponivel() > 0)
            (proximo ? lotes : completos) << linha.lote;
    }
    // With no lot in the wanted state, the others are offered, so that the question still has
    // something to choose from.
    if (lotes.isEmpty())
        lotes = completos;
    // Goods that were sold before the shop kept lots go back without one.
    if (!PedeLocalDeBaixa() && !lotes.isEmpty()
        && !est_SolicitaLote(m_banco, listas, produto,
                             {.flagQt = m_pedido.estoque, .quant = item.quant, .vendidos = lotes}))
        AbortaComMsg("Operação não confirmada.");

    // Only the matching lines are handed over, in the order of `indices`, so that the quantity
    // cannot land on another package or location.
    Devolucao candidatos;
    for (const int i : indices)
        candidatos.itens << itens()[i];
    const int lote = listas.LoteAtual.lote;
    const int primeiro = RegistraItemDevolucao(candidatos,
                                               {.codProd = item.codProd,
                                                .grade = candidatos.itens.first().grade,
                                                .cor = candidatos.itens.first().cor,
                                                .lote = lote != 0 ? std::optional(lote) : std::nullopt,
                                                .quant = item.quant});
    // Relies on the candidates keeping their number and order, as each goes back to the position
    // it was copied from.
    for (int i = 0; i < indices.size(); ++i)
        m_devolucao.itens[indices[i]] = candidatos.itens[i];
    // Turns the position among the candidates into one in `itens()`: with `indices` {2, 5},
    // candidate 1 is entry 5.
    return indices[primeiro];
}

void FechamentoPedido::escolheAcerto()
{
    const auto opcao = EscolheOpcao({.titulo = "Informe a operação de pagamento da devolução",
                                     .opcoes = {"&1.Gerar crédito do valor devolvido.", "&2.Acertar valor nos boletos"},
                                     .padrao = m_opcaoDoAcerto});
    using enum AcertoDaDevolucao;
    // Leaving without a choice falls back to cash, which `faltaAcerto` still reads as not chosen
    // for a billed order with open receivables.
    acerto = !opcao ? Dinheiro : opcao->indice == 0 ? Credito : Boletos;
    // Receivables that had a payment cannot be lowered, so the return becomes a credit, which is
    // then also what the next question proposes.
    if (acerto == Boletos && temBoletosQuitados()) {
        Alo("Operação indisponível. Existe documentos que já foram quitados.");
        acerto = Credito;
    }
    if (opcao)
        m_opcaoDoAcerto = acerto == Boletos ? 1 : 0;
}

bool FechamentoPedido::faltaAcerto() const
{
    // Cash is also the initial value, so here it means that no choice was made.
    return acerto == AcertoDaDevolucao::Dinheiro && temDevolucao() && !bonificacao()
        && temBoletos(PosicaoPedido::faturado);
}

QString FechamentoPedido::avisoDosBoletos() const
{
    const Sql falta = "SELECT" + SqlFaltaBoleto() + Sql("FROM at_pedido p WHERE p.codigo = $1", {m_pedido.codigo});
    return m_banco.escalar(falta).logico() ? "O pedido ficou sem boleto. Para gerá-lo use Ctrl+B na lista de pedidos."
                                           : QString();
}

QString FechamentoPedido::avisoDaNfe() const
{
    const QString aviso = temDevolucao() ? fisco_AvisoDeNfeQueFica(m_banco, {m_pedido.codigo}) : QString();
    if (aviso.isEmpty())
        return {};
    const int nota = fisco_NfVinculada(m_banco, {m_pedido.codigo});
    const auto voltaram = MercadoriasDeVolta(m_banco, {nota});
    // Instructions for the return's NF-e are added only if some of the goods came back without
    // one; otherwise the plain warning is enough.
    if (std::ranges::none_of(voltaram, [](const auto& item) { return item.semNota > 0; }))
        return aviso;
    const Linha linha = *m_banco.linha("SELECT numero, contribuinte FROM fc_nf WHERE codigo = $1", {nota});
    return aviso
        + (linha["contribuinte"].logico()
               ? "\nSe o cliente emitiu a NF-e da devolução, lance-a em Compras. Se não, ela se faz"
               : "\nA NF-e da devolução se faz")
        + " em " + Caminho::movimentacaoInterna + ", DEVOLUCAO DE VENDA, com NF.Vinculado " + linha["numero"].texto()
        + ".";
}

bool FechamentoPedido::ProcessaFechamento(const PagamentoDoPedido& pagamento)
{
    VerificaAcesso(direitoDeFecharPedidos);
    tBoletos boletos(m_banco);
    Complementos gravados;
    try {
        // The transaction is finished when this returns, so a printing failure below changes the
        // answer but not the closing.
        gravados = grava(pagamento, boletos);
    } catch (const Erro& erro) {
        RelataTransacaoDesfeita(erro);
    }
    // Prints from the same `boletos` object that `grava` registered them in, and only if
    // registering succeeded.
    if (gravados.boletos && pagamento.carteira.emitirBoleto)
        gravados.boletos = Protege([&] { boletos.ImprimeBoletos(false); });
    return gravados.boletos && gravados.producao;
}

/// Credits, receivables, products and the number of a new credit are locked in the order that the tills lock them.
FechamentoPedido::Complementos FechamentoPedido::grava(const PagamentoDoPedido& pagamento, tBoletos& boletos)
{
    const bool produz = ConfigLigada("Ecf_ProdAuto");
    if (produz || temDevolucao())
        est_EsperaProdutos(m_banco, ProdutosDaVenda(m_pedido));
    Transacao transacao(m_banco);
    // The order is locked before the checks, so that they and the writes that follow deal with the
    // same state of it.
    TravaPedido(m_banco, m_pedido);
    confere(pagamento);
    pagamento.credito.grava(m_banco, m_pedido.codigo);
    gravaCarteira(pagamento.carteira);
    pagamento.cheque.grava(m_banco, m_pedido);
    pagamento.cartao.grava(m_banco, m_pedido.codigo);
    InserePagtoEspecies(m_banco, m_pedido.codigo, pagamento.valores, pagamento.descAcres);
    // The supervisor noted by `libera` reaches the database here.
    m_banco.enfileira("UPDATE venda SET codsup = $2 WHERE codigo = $1", {m_pedido.codigo, m_pedido.codSup});
    if (produz)
        est_TravaProdutos(m_banco, ProdutosDaVenda(m_pedido));
    gravaDevolucao(pagamento.descAcres);
    // `confere` leaves this check out when goods come back. No value is passed, as the stored one
    // already has the discount or surcharge. It comes before the commit, so a refusal leaves
    // nothing written.
    if (temDevolucao())
        RecusaCobrancaAlemDaNota(m_banco, m_pedido.codigo, !m_recebiveis.isEmpty(), {},
                                 acrescimoDigitado(pagamento.descAcres));
    pagamento.cheque.gravaTroco(m_banco, m_pedido);
    // Part of the closing, as nobody would notice that they are missing; yet a failure of theirs does not stop it.
    const Complementos gravados{
        .boletos = !pagamento.carteira.emitirBoleto
            || TentaNaTransacao(m_banco, [&] { registraBoletos(boletos, pagamento.carteira.banco); }),
        .producao = !produz || TentaNaTransacao(m_banco, [&] { ProduzOQueFalta(m_banco, m_pedido); })};
    transacao.confirma();
    return gravados;
}

void FechamentoPedido::gravaCarteira(const PagamentoEmCarteira& carteira)
{
    // Billing an order again writes receivables and changes neither its position nor its value.
    if (!std::ranges::equal(RecebiveisDoPedido(m_banco, m_pedido.codigo), m_recebiveis, {}, &ReceberDoPedido::codigo,
                            &ReceberDoPedido::codigo))
        throw Erro(
            "Os documentos a receber do pedido foram alterados em outra estação.\nAbra-o novamente para continuar.");
    // An adjustment works on the receivables that exist; otherwise those of the new instalments
    // are recorded.
    if (acertaBoletos())
        AjustaReceberDevolucao(m_banco, m_pedido.codigo, carteira.parcelas, carteira.emitirBoleto);
    else
        GravaReceberPedido(m_banco, m_pedido, carteira.parcelas);
}

void FechamentoPedido::gravaDevolucao(Currency descAcres)
{
    if (!temDevolucao())
        return;
    // Worked out with the closing's own discount, so the goods are worth the same as when the
    // amount to pay was checked.
    const Devolucao devolvidos = devolucao(descAcres);
    // Only a credit is recorded as such; a return that lowers the boletos goes under cash as well.
    AcordoDeDevolucao acordo;
    (acerto == AcertoDaDevolucao::Credito ? acordo.credito : acordo.dinheiro) = TotalItensDevolucao(devolvidos);
    // Has to stay alive until the return is finished, as it holds for the scope.
    const NaFilialDoPedido naFilial(m_banco, m_pedido.codFil);
    FinalizaDevolucao(m_banco, devolvidos, acordo);
}

void FechamentoPedido::registraBoletos(tBoletos& boletos, int conta)
{
    // Read again, as `gravaCarteira` has changed the receivables since the constructor loaded
    // them. Those settled or of another species get no boleto.
    for (const ReceberDoPedido& receber : RecebiveisDoPedido(m_banco, m_pedido.codigo)) {
        if (receber.aberto && receber.emCarteira())
            boletos.GeraBoleto(conta, receber.codigo, false);
    }
}
