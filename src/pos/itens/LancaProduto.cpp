/*
 * Enters a typed or scanned item in the sale, and answers price checks and which price tables may
 * be chosen. LancaProduto interprets the text and checks the quantity and the register, then lanca
 * identifies the product, lets NovaLinha settle the line and registers it. NovaLinha works in a
 * fixed order, since each step reads what earlier ones left in the same line: quantity, price,
 * discount, value, lot, stock, employees. Refusals leave by exception before RegistraItem is
 * reached. If the connection is lost, the whole lookup starts again off-line.
 */
#include "pos/itens/LancaProduto.h"

#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/fiscal/Iat.h"
#include "platform/Formatos.h"
#include "pos/cliente/CreditoDoCliente.h"
#include "pos/itens/CupomDaVenda.h"
#include "pos/itens/Liberacoes.h"
#include "pos/itens/PrecoPorQuantidade.h"
#include "pos/itens/Quantidade.h"
#include "pos/itens/RegistroDeItem.h"
#include "pos/itens/Restauracao.h"
#include "pos/itens/SituacaoDoItem.h"
#include "sales/FaltaDeEstoque.h"
#include "sales/TelasDeVendas.h"
#include "stock/Lotes.h"
#include "stock/Precos.h"
#include "till_state/LiberacaoSupervisor.h"
#include "till_state/Modo.h"

namespace {

constexpr Currency maiorValorDeItem = 999'999.99_rs;

// The new line and those already in the sale both pass through here, so that the stock check
// compares them by the same fields.
tve_Itens mercadoriaDe(const ItemDbf& linha)
{
    return {.codProd = linha.codigo,
            .grade = linha.grade,
            .cor = linha.cor,
            .lote = linha.lote,
            .quant = linha.quant,
            .encomenda = linha.encomenda};
}

/// One typed line, on its way from the product found to the values settled. It writes nothing.
class NovaLinha {
public:
    NovaLinha(Pdv& pdv, const ItemIdentificado& item, const ItemDigitado& digitado)
        : m_pdv(pdv)
        , m_item(item)
        , m_digitado(digitado)
    {
    }

    tLanctoItem resolve(ListasDeLancamento& listas)
    {
        // The order matters: prices depend on the quantity, the mark on the price, and the value
        // check on the final subtotal. Lot and stock come after it, so nobody is asked about a
        // line that will be refused.
        descreve();
        m_linha.quant = QuantidadeDoItem(m_pdv, m_item, m_digitado);
        precifica();
        aplicaMarca();
        confereValor();
        escolheLote(listas);
        confereEstoque();
        escolheFuncionarios();
        return m_lancto;
    }

private:
    void descreve()
    {
        const GradeCorDoItem& gradeCor = m_item.gradeCor;
        m_linha.grade = gradeCor.grade;
        m_linha.cor = gradeCor.cor;
        // The size and colour become part of the printed name; the trim removes the blanks left
        // when there are none. The test below looks at the registered name instead, which these
        // cannot fill.
        m_linha.nome = QStringList{m_linha.nome, gradeCor.nomeGrade, gradeCor.nomeCor}.join(u' ').trimmed();
        if (m_cadastro.nome.isEmpty())
            AbortaComMsg("Item com descrição não informado.\nVerifique o cadastro.");
        if (m_cadastro.un.isEmpty())
            AbortaComMsg("Item com unidade não informada.\nVerifique o cadastro.");
    }

    // Has to run again after a change of quantity, price or descto, because the steps that follow
    // read the subtotal.
    void totaliza() { TotalizaItem(m_linha, m_cadastro.ibpt, VendaNoEcf(m_caixa) && m_cadastro.iat != Iat::arredonda); }

    /// Makes the line come to what a package or a label costs, which its unit price may miss by a cent or so.
    void fechaEm(Currency total)
    {
        totaliza();
        // The field is signed: positive adds to the line, negative takes off. A line that comes to
        // 9.99 for a label of 10.00 gets 0.01 here, and the caller's next totaliza brings it to
        // 10.00.
        m_linha.descto += total - m_linha.subtotal;
    }

    Currency precoDoSupervisor()
    {
        const auto preco =
            LiberacaoSupervisorComValor(m_caixa, "Mercadoria sem preço definido. Informe o valor do item.");
        if (!preco || *preco <= 0)
            AbortaComMsg(MercadoriaSemPreco("Se o preço é novo, o Supervisor o informa até a próxima carga do caixa."));
        return *preco;
    }

    /// The price of the product as it is sold this time, or the one agreed for this sale alone.
    struct Preco {
        Currency valor;
        bool combinado = false;
    };

    Preco preco()
    {
        const ProdutoDoCaixa& produto = m_item.produto;
        const Currency normal = produto.preco > 0 ? produto.preco : precoDoSupervisor();
        const auto daSituacao = SelecionaSituacaoItem(m_caixa, m_cadastro.codigo, normal);
        // A price given by the supervisor or by the item's situation counts as agreed, which later
        // keeps the quantity prices from replacing it.
        return {daSituacao.value_or(normal), daSituacao.has_value() || produto.preco <= 0};
    }

    void precificaPorQuantidade()
    {
        const QList<FaixaDePreco> faixas = FaixasDoCaixa(m_caixa, m_cadastro.codigo);
        if (faixas.isEmpty())
            return;
        const auto anteriores = ItensPorQuantidade(m_caixa, m_cadastro.codigo);
        // The range is chosen by all that the sale has of the product: 4 in earlier lines and 2
        // now are priced as 6. The earlier lines may change price too, so their new values travel
        // in reprecificados and are not written here.
        const Currency quant = QuantidadeDe(anteriores) + m_linha.quant;
        // The price before the quantity discount is kept first, as the next line overwrites it and
        // takes it as its starting point.
        m_linha.precoantes = m_linha.venda;
        m_linha.venda = PrecoNaQuantidade(faixas, quant, m_linha.precoantes);
        m_lancto.reprecificados = AplicaPrecoPorQuantidade(m_caixa, anteriores, faixas,
                                                           {quant, MudancaDeQuantidade::Aumento}, m_cadastro.ibpt);
    }

    void precifica()
    {
        const ProdutoDoCaixa& produto = m_item.produto;
        if (m_item.etiqueta && m_item.etiqueta->emDinheiro) {
            m_linha.venda = produto.preco;
            // The label's measure is in cents, so 1234 becomes 12.34, and the line must cost
            // exactly that whatever quantity times price gives.
            fechaEm(Currency::deInteiro(m_item.etiqueta->medida, 2));
        } else {
            const auto [valor, combinado] = preco();
            // For a package, valor is the price of the whole and the line holds the price of one
            // unit. The total is worked out from the package price: 24 units from boxes of 12 at
            // 10.00 come to 10.00 * 24 / 12 = 20.00, free of the unit price's rounding.
            m_linha.venda = produto.fator == 1 ? valor : est_CustoUnitario(valor / produto.fator);
            if (produto.fator != 1)
                fechaEm(RoundToCurr(2, valor * m_linha.quant / produto.fator));
            else if (!combinado && !produto.promocao)
                precificaPorQuantidade();
        }
        totaliza();
    }

    void confereDesconto(Currency desconto)
    {
        const TabelaPrecoPDV& tabela = m_caixa.venda.tabelaPreco;
        // A scratch sale that carries only the price table's limits into the check and brings back
        // in codSup the supervisor who released the discount, if one did.
        tve_Venda limites{.plano = {.codigo = tabela.codigo, .descMaxI = tabela.descMaxItem.abs()}};
        const Currency doSubgrupo = tConfig::EstDescMaxItemSubgrupo() ? m_cadastro.descmaxit : 0;
        // The hint about the whole sale's limit is given only where that limit would rule: no
        // return, no price table, no subgroup limit, and a limit configured.
        const bool cabeNaVenda =
            !m_caixa.venda.modoDevolucao && tabela.codigo == 0 && doSubgrupo == 0 && tConfig::PdvDescMaxVnd() != 0;
        ConfereDescontoDoItem(
            limites, m_linha.subtotal, m_linha.subtotal - desconto, doSubgrupo,
            itemNaoLancado
                + (cabeNaVenda ? "\nLance-o sem \"D\": na tecla 7, no pagamento, o limite é o da venda toda." : ""));
        // A supervisor who already released the excess is recorded and not asked for again;
        // otherwise the shop may demand a release for any discount.
        if (limites.codSup != 0)
            m_caixa.venda.supervisor = m_caixa.venda.liberacaoSupervisor = limites.codSup;
        else if (tConfig::EcfSupOp())
            ExigeLiberacaoDoItem(m_caixa, "SOLICITAÇÃO PARA APLICAÇÃO DE DESCONTO NO ITEM.");
    }

    /// It would be paid out to somebody who never paid it.
    void recusaAcrescimoNaDevolucao(bool acrescimo) const
    {
        if (acrescimo && m_caixa.venda.modoDevolucao)
            AbortaComMsg("Uma devolução não aceita acréscimo.\n" + itemNaoLancado);
    }

    void aplicaMarca()
    {
        if (m_digitado.marca.isNull())
            return;
        const bool acrescimo = m_digitado.marca == u'A';
        const bool aceitaDesconto = m_item.produto.aceitaDesconto();
        recusaAcrescimoNaDevolucao(acrescimo);
        // A refused discount does not refuse the item: after the warning it goes on at the price
        // already settled.
        if (!acrescimo && !aceitaDesconto) {
            return MsgAtencao(m_item.produto.promocao ? "O item está em promoção e não aceita outro desconto.\n"
                                                        "Será aplicado o preço da promoção."
                                                      : "O desconto no item selecionado está desativado.\n"
                                                        "Será aplicado o preço comum, contido no cadastro.");
        }
        // The screen answers with a signed amount for the line: below zero a discount, above zero
        // a surcharge. Closing it abandons the item.
        const auto valor = AbreTela(TelaDescontoItem{.produto = m_linha.nome,
                                                     .valores = {.quant = m_linha.quant,
                                                                 .unitario = m_linha.venda,
                                                                 .precoCad = m_linha.venda,
                                                                 .aceitaDesconto = aceitaDesconto},
                                                     .acrescimo = acrescimo});
        if (!valor)
            throw Abortado();
        // A higher unit price is a surcharge too, whichever was asked for.
        recusaAcrescimoNaDevolucao(*valor > 0);
        if (*valor < 0)
            confereDesconto(-*valor);
        else if (*valor >= m_linha.subtotal)
            AbortaComMsg("Acréscimo informado atinge ou ultrapassa o dobro do valor unitário.\n" + itemNaoLancado);
        m_linha.descto += *valor;
        totaliza();
    }

    void confereValor() const
    {
        // Also catches a small quantity of a cheap product whose total rounds to 0.00.
        if (m_linha.subtotal <= 0 || m_linha.subtotal > maiorValorDeItem)
            AbortaComMsg("Valor do item inválido: " + CurrToStr2(m_linha.subtotal)
                         + ".\nVerifique a quantidade e o preço.");
    }

    /// Balances and lots are kept only centrally: off-line the item is sold without them.
    bool consultaEstoque() const { return EstaOnLine() && !m_item.produto.servico() && !m_caixa.venda.modoDevolucao; }

    void escolheLote(ListasDeLancamento& listas)
    {
        if (!tConfig::EstLote() || !m_cadastro.lote || !consultaEstoque())
            return;
        const b_CheckCadEstoque produto{.codigo = m_cadastro.codigo,
                                        .grade = m_linha.grade,
                                        .cor = m_linha.cor,
                                        .nome = m_linha.nome,
                                        .un = m_linha.un,
                                        .lote = true};
        // The quantity goes in negative because the goods leave the stock. The lot chosen comes
        // back in listas, which is the caller's copy.
        if (!est_SolicitaLote(m_caixa.banco, listas, produto, {.quant = -m_linha.quant, .vende = true}))
            throw Abortado();
        m_linha.lote = listas.LoteAtual.lote;
    }

    void confereEstoque()
    {
        if (!m_caixa.config.Ecf_SupOpEstInsuficiente || !consultaEstoque())
            return;
        tve_Venda venda;
        for (const ItemDbf& lancado : ItensDoProduto(m_caixa, m_cadastro.codigo)) {
            // Only lines that leave from the shop's own stock count against its balance.
            if (LugarDaSaida(lancado) == Estoque::loja)
                venda.itens << mercadoriaDe(lancado);
        }
        const tve_Itens nova = mercadoriaDe(m_linha);
        const Currency saldo = SaldoNaLoja(m_caixa.banco, nova);
        // With a balance of 5 and 3 already in the sale, 3 more make 6 and need a release.
        // FeitoNaVenda exempts the product from this.
        if (saldo < QuantJaLancada(venda, nova) + nova.quant && !FeitoNaVenda(m_caixa, m_cadastro.codigo))
            ExigeLiberacaoDoItem(m_caixa, "Estoque insuficiente. Saldo do item: " + fCurrStr(3, saldo) + ".");
    }

    void escolheFuncionarios()
    {
        if (!tConfig::Servico() || !m_item.produto.servico())
            return;
        if (EstaOnLine()) {
            const tve_Itens servico{.codProd = m_linha.codigo,
                                    .nome = m_linha.nome,
                                    .un = m_linha.un,
                                    .tipoProd = m_linha.tipo,
                                    .quant = m_linha.quant,
                                    .exigeFuncionario = m_cadastro.chkfunario};
            // Giving up the screen counts as choosing nobody, which is refused below only when the
            // service demands an employee. Off-line a single one can be named.
            m_lancto.funcionarios =
                FuncionariosDoItem(AbreTela(TelaFuncionariosDoItem{servico}).value_or(QList<tve_ItensFunc>()));
        } else if (const auto funcionario = AbreTela(TelaFuncionarioOffLine{m_caixa})) {
            m_lancto.funcionarios = {{.funario = *funcionario}};
        }
        if (m_cadastro.chkfunario && m_lancto.funcionarios.empty())
            AbortaComMsg("Este serviço exige o vínculo de um funcionário.");
    }

    Pdv& m_pdv;
    const ItemIdentificado& m_item;
    const ItemDigitado& m_digitado;
    // This and the references below are initialised from members declared above them, so the order
    // of declaration must be kept. m_linha points into this object's own m_lancto, so a copy would
    // write to the original's line.
    Caixa& m_caixa = m_pdv.caixa;
    const EstcodDbf& m_cadastro = m_item.produto.cadastro;
    tLanctoItem m_lancto{.linha = LinhaDoItem(m_item.produto)};
    ItemDbf& m_linha = m_lancto.linha;
};

bool lanca(Pdv& pdv, const ItemDigitado& digitado)
{
    auto item = IdentificaItemPDV(pdv, digitado.texto, "F2");
    if (!item || !CompletaGradeCor(pdv.caixa, *item))
        return false;
    // The lot lists are changed on a copy and stored only after the item is registered, so a
    // refusal halfway leaves the sale's lists untouched.
    ListasDeLancamento listas = pdv.registroVenda.listas;
    const tLanctoItem lancto = NovaLinha(pdv, *item, digitado).resolve(listas);
    // The credit is checked with the final subtotal, once nothing else can refuse the line.
    if (!AtualizaCreditoVenda(pdv.caixa, lancto.linha.subtotal))
        AbortaComMsg("Não foi possível atender a solicitação.\n" + itemNaoLancado
                     + "\nPara vender à vista sem o cliente, tecle F5 e apague o código dele.");
    RegistraItem(pdv, lancto);
    pdv.registroVenda.listas = listas;
    return true;
}

/// Runs a lookup again on the off-line store when the server goes away under it.
auto mesmoSemServidor(Caixa& caixa, const auto& operacao)
{
    try {
        return operacao();
    } catch (const ConexaoPerdida&) {
        PassaAoModoOffLine(caixa);
        // The operation runs again from its beginning, so the product is identified anew and the
        // cashier may be asked the same things again. A failure in this second run is not caught
        // here.
        return operacao();
    }
}

} // namespace

bool LancaProduto(Pdv& pdv, const QString& digitado)
{
    const ItemDigitado item = est_InterpretaDigitado(digitado);
    // These checks stand outside the retry, so they run once and before any product is looked up.
    ConfereQuantidade(item.quant);
    ExigeCaixaParaItem(pdv);
    OfereceRestauracaoAdiada(pdv);
    return mesmoSemServidor(pdv.caixa, [&] { return lanca(pdv, item); });
}

std::optional<PrecoConsultado> ConsultaPreco(Pdv& pdv, const QString& digitado)
{
    return mesmoSemServidor(pdv.caixa, [&]() -> std::optional<PrecoConsultado> {
        const auto item = IdentificaItemPDV(pdv, digitado, "Enter");
        if (!item)
            return std::nullopt;
        const ProdutoDoCaixa& produto = item->produto;
        // The same condition as when selling: packages and promotions have no quantity prices to
        // show.
        const bool porQuantidade = produto.fator == 1 && !produto.promocao;
        return PrecoConsultado{.codigo = produto.cadastro.codigo,
                               .nome = produto.nome(),
                               .un = produto.fator == 1 ? produto.cadastro.un : produto.cadastro.unean,
                               .preco = produto.preco,
                               .promocao = produto.promocao,
                               .faixas = porQuantidade
                                   ? FaixasAplicadas(FaixasDoCaixa(pdv.caixa, produto.cadastro.codigo), produto.preco)
                                   : QList<FaixaDePreco>()};
    });
}

std::vector<PlanoveDbf> TabelasDePrecoDisponiveis(Caixa& caixa)
{
    BaseOffLine& base = caixa.dmECF;
    std::vector<PlanoveDbf> tabelas = base.planove.onde(&PlanoveDbf::tabpreco, true);
    const auto cliente = base.cliente.localiza(&ClienteDbf::codigo, caixa.venda.cliente.codigo);
    const auto doSegmento =
        cliente ? base.clisegtotab.onde(&CliSegtoTabDbf::clisegto, cliente->segto) : std::vector<CliSegtoTabDbf>();
    std::erase_if(tabelas, [&](const PlanoveDbf& tabela) {
        // No tables for the segment, or a customer not found, means no restriction, and the full
        // list stays.
        return !doSegmento.empty() && std::ranges::count(doSegmento, tabela.codigo, &CliSegtoTabDbf::tabela) == 0;
    });
    return tabelas;
}
