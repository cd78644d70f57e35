/*
 * Plays a random sequence of sales steps against the database and reconciles the books after each
 * one. A weighted draw in faz picks the step and umPedido an order in a fitting position; concilia
 * then looks for rows that contradict each other. The steps and the operator's answers draw from
 * one generator, so a seed settles them together, and one draw more or less shifts all that
 * follow. Cash paid back is kept in m_reembolsos, because the last check of concilia needs it.
 */
#include "billing/AcoesDoPedido.h"
#include "billing/NFeDoPedido.h"
#include "billing/support/TesteDeFaturamento.h"
#include "finance/CtrlFinanc.h"
#include "nfe/envio/Cancelamento.h"
#include "nfe/envio/Envio.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"
#include "sales/pedido/Fechamento.h"
#include "sales_list/AlteracaoDaVenda.h"

#include <random>

using testing::IsEmpty;

namespace {

const QList<int> clientes{1, 4, 5};

/// Says yes to all but what would leave an NF-e without its order, takes any option, and keeps a diary.
class Escriturario : public OperadorRoteirizado {
public:
    explicit Escriturario(std::mt19937& acaso)
        : m_acaso(acaso)
    {
    }

    // Any question that mentions the NF-e gets a no, whatever default it proposes.
    bool pergunta(const QString& texto, bool) override { return !texto.contains("NF-e"); }
    std::optional<OpcaoEscolhida> escolhe(const Escolha& escolha) override
    {
        // The choice must offer at least one option, since the remainder is taken by their number.
        return OpcaoEscolhida{int(m_acaso() % escolha.opcoes.size())};
    }
    int liberacaoSupervisor(const QString&) override { return LojaDemonstracao::supervisor; }
    std::optional<QString> motivo(int) override { return "Cliente desistiu da compra"; }

private:
    std::mt19937& m_acaso;
};

/// Orders are taken, billed, closed, returned, paid and cancelled as it comes. After each step goods, money and
/// invoices must agree. PDV_SEMENTE plays any other month.
class MesDePedidos : public TesteDeFaturamento, public testing::WithParamInterface<bool> {
protected:
    MesDePedidos()
    {
        // Runs before each of the two variants, and the parameter decides whether instalments
        // follow the NF-e. EcfEmitirCarne lets billing charge the orders on account too, so that
        // more than boletos is put to the test.
        entraComo(LojaDemonstracao::supervisor);
        GravaConfig({{"EcfEmitirCarne", "TRUE"}, {"NFLumarel", GetParam() ? "TRUE" : "FALSE"}});
        banco.executaRoteiro("UPDATE cliente SET limite = 0;"
                             "INSERT INTO esticmsinteruf (codigo, uf, aliqicms) VALUES (1, 'BA', 7), (2, 'BA', 7)");
        transmissor.liga();
    }

    // A number from 0 to quantos - 1; quantos must be greater than zero.
    int sorteia(qsizetype quantos) { return int(m_acaso() % quantos); }

    /// An order in one of those positions; 0 for none.
    int umPedido(const QString& posicoes)
    {
        // Each letter of posicoes stands for one position, so AV finds open and billed orders, and
        // an empty text finds none. The sorting keeps the draw repeatable, as the same number must
        // pick the same order.
        const Resultado pedidos =
            banco.AbreSQL("SELECT codigo FROM at_pedido WHERE position(posicao IN $1) > 0 ORDER BY 1", {posicoes});
        return pedidos.vazio() ? 0 : pedidos[sorteia(pedidos.tamanho())][0].inteiro();
    }

    void lanca(int)
    {
        QList<NovoItem> itens;
        // The limit is drawn anew at each turn. The first item is certain, the second comes two
        // times in three, and a fourth is impossible, so an order has one to three lines. Only
        // items 1 and 2 are sold, the ones whose stock concilia checks.
        for (int i = 0; i <= sorteia(3); ++i)
            itens << ItemDe(1 + sorteia(2), 1 + sorteia(9), 10, {sorteia(2) ? -1.37_rs : Currency()});
        gravaPedido(itens, [&](tve_Venda& pedido) {
            vnd_CarregaCliente(banco, pedido, clientes[sorteia(clientes.size())]);
            pedido.descAcres = sorteia(3) - 1;
            // One order in three stays in cash; the others are split evenly between boleto and on
            // account.
            if (sorteia(3) > 0)
                std::swap(pedido.pagtoDn, sorteia(2) ? pedido.pagtoBo : pedido.pagtoCc);
        });
    }

    void fatura(int venda) { FaturaPedidos(banco, {venda}); }

    /// In cash, on account or with the customer's credit, perhaps with goods that come back.
    void fecha(int venda)
    {
        FechamentoPedido fechamento(banco, venda);
        // Half of the closings take back part of one item, from a single piece up to the whole
        // quantity sold. This has to come before the totals below, which depend on it.
        if (const t_ItensDev& item = fechamento.itens()[sorteia(fechamento.itens().size())]; sorteia(2) == 0) {
            fechamento.devolve({.codProd = item.codProd, .quant = 1 + sorteia(item.qtVendida.paraInteiro(0))});
            if (fechamento.faltaAcerto())
                fechamento.escolheAcerto();
        }
        PagamentoDoPedido pagamento;
        Currency falta = fechamento.totalAPagar();
        // What was already posted under a species is entered in the payment and taken off the rest
        // in the same step. With 950 to pay and 950 already in boletos, nothing is missing.
        for (const QString& especie : especiesDoPedido)
            falta -= pagamento.valores[especie] = fechamento.jaLancado(especie).value_or(0);
        const int cliente = fechamento.pedido().pessoa.codigo;
        for (const Linha& credito : banco.AbreSQL(
                 "SELECT codigo, valorab FROM credito WHERE posicao = 'AB' AND resp = $1 LIMIT 1", {cliente})) {
            const Currency uso = std::min(falta, credito["valorab"].valor());
            if (fechamento.acertaBoletos() || uso <= 0)
                continue;
            falta -= pagamento.valores[Especie::credito] = uso;
            pagamento.credito = {.cliente = cliente, .valor = uso};
            pagamento.credito.inclui(banco, credito["codigo"].inteiro());
        }
        // If the boletos have to be adjusted, the rest must go on account; otherwise it is an even
        // chance. The rest is added, not assigned, because the species may already hold a posted
        // amount.
        const bool aPrazo = fechamento.aceita(Especie::carteira) && (fechamento.acertaBoletos() || sorteia(2));
        pagamento.valores[aPrazo ? Especie::carteira : Especie::dinheiro] += falta;
        fechamento.confere(pagamento);
        if (aPrazo && falta > 0) {
            pagamento.carteira =
                CarteiraProposta(fechamento.pedido(), falta,
                                 fechamento.acertaBoletos() ? fechamento.recebiveis() : QList<ReceberDoPedido>());
        }
        // The refund is read before the closing is processed and recorded only after it, so a
        // closing that throws leaves m_reembolsos unchanged.
        const Currency reembolso = fechamento.reembolso(0);
        fechamento.ProcessaFechamento(pagamento);
        m_reembolsos[venda] += reembolso;
    }

    void devolve(int venda)
    {
        Devolucao devolucao = CarregaItensVendaDevolucao(banco, venda);
        // A reference is needed here, so that the returned quantity is registered in devolucao
        // itself and enters its total. Only the cash branch adds to m_reembolsos, since concilia
        // already takes the credit off the value returned.
        t_ItensDev& item = devolucao.itens[sorteia(devolucao.itens.size())];
        RegistraItemDevolucao(item, std::min<Currency>(item.disponivel(), 1 + sorteia(5)));
        const Currency total = TotalItensDevolucao(devolucao);
        if (sorteia(2)) {
            FinalizaDevolucao(banco, devolucao, {.credito = total});
        } else {
            FinalizaDevolucao(banco, devolucao, {.dinheiro = total});
            m_reembolsos[venda] += total;
        }
    }

    /// A closed order's invoice states what its customer kept, but for a cent a line.
    void emiteNota(int venda)
    {
        // An order that already has an invoice is passed over, because concilia allows no more
        // than one authorised invoice for each.
        if (fisco_NfVinculada(banco, {venda}) != 0)
            return;
        const int nota = GerarNfe(banco, venda, false, 0);
        if (nota == 0)
            return;
        ProcessaNFe(banco, nota);
        const Currency ficou = banco
                                   .escalar("SELECT valor - (SELECT coalesce(sum(valor), 0) FROM devoluc "
                                            "WHERE nvenda = $1 AND posicao = 'F') FROM venda WHERE codigo = $1",
                                            {venda})
                                   .valor();
        const Currency declarado = banco.escalar("SELECT totnf FROM fc_nf WHERE codigo = $1", {nota}).valor();
        // Three cents suffice because lanca writes at most three lines.
        EXPECT_LE((declarado - ficou).abs(), 0.03_rs) << "the invoice of order " << venda;
    }

    void recebe(int)
    {
        tCtrlFinanc controle(banco);
        controle.Extrato(clientes[sorteia(clientes.size())], PosicaoFinanc::aberta, Hoje());
        if (controle.itens().isEmpty())
            return;
        controle.SelecionaItem(controle.itens()[sorteia(controle.itens().size())].codigo, true);
        // Pays the chosen debt in full or by half, rounded to cents, so that partly paid debts
        // also occur.
        controle.Quitar({.origem = OrigemDaQuitacao::porPessoa,
                         .dinheiro = RoundToCurr(2, controle.GetTotalQuitar() / (1 + sorteia(2)))});
    }

    void cancela(int venda) { CancelaPedido(banco, venda); }

    void cancelaNota(int venda)
    {
        for (const Linha& nota :
             banco.AbreSQL("SELECT nfe_key, nfe_protid FROM usp_NfVinculada($1) WHERE nfe_sit = 'A'", {venda}))
            CancelaNFe(banco, nota[0].texto(), nota[1].texto(), [](auto) { return "Pedido digitado errado"; });
    }

    void trocaCliente(int venda)
    {
        LiberaTrocaDeClienteOuVendedor(banco, venda);
        AlteraClienteEVendedor(banco, venda, {.cliente = clientes[sorteia(clientes.size())]});
    }

    void faz()
    {
        struct Passo {
            int peso;
            const char* posicoes; ///< Of the orders that it is for.
            void (MesDePedidos::*faz)(int venda);
        };
        // The weights must add up to 100, the range of the draw, because the loop below has no
        // other end. A draw of 37 becomes 17 after lanca and 2 after fatura, then falls below zero
        // at fecha, which is the step taken.
        static const Passo passos[] = {{20, "", &MesDePedidos::lanca},         {15, "AV", &MesDePedidos::fatura},
                                       {20, "AV", &MesDePedidos::fecha},       {10, "F", &MesDePedidos::devolve},
                                       {12, "F", &MesDePedidos::emiteNota},    {8, "", &MesDePedidos::recebe},
                                       {5, "AVF", &MesDePedidos::cancela},     {4, "VF", &MesDePedidos::cancelaNota},
                                       {6, "AVF", &MesDePedidos::trocaCliente}};
        int sorte = sorteia(100);
        const Passo* passo = passos;
        while ((sorte -= passo->peso) >= 0)
            ++passo;
        const int venda = umPedido(passo->posicoes);
        // Steps with an empty posicoes need no order and run with 0. The others are skipped when
        // no order is in a fitting position, as happens at the start.
        if (venda != 0 || *passo->posicoes == '\0')
            Protege([&] { (this->*passo->faz)(venda); });
    }

    void concilia()
    {
        // Each query selects the rows that break its rule, so an empty answer means agreement, and
        // the text beside it names the failure. The first counts from a stock of 100 of each item:
        // 7 sold and 2 returned must leave 95.
        const std::pair<const char*, const char*> falhas[] = {
            {"goods sold and not back, beside the balance", R"(
                SELECT codprod FROM estqt q WHERE codprod IN (1, 2) AND 100 - qtl <>
                    (SELECT coalesce(sum(l.quant), 0) FROM venda v CROSS JOIN linhas_da_venda(v.codigo) l
                     WHERE v.cancelado IS NULL AND l.codigo = q.codprod)
                  - (SELECT coalesce(sum(r.quant), 0) FROM devoluc d JOIN razaloja r ON r.processo = d.codigo::text
                     WHERE d.posicao = 'F' AND r.movto = 'DV' AND r.codigo = q.codprod))"},
            {"an open debt of a cancelled order, or of another customer", R"(
                SELECT v.codigo, r.codigo FROM venda v JOIN receber r ON r.processo = v.codigo AND titulo_de_venda(r)
                WHERE r.posicao = 'AB' AND (v.cancelado IS NOT NULL OR v.resp <> r.resp))"},
            {"an invoice of a cancelled order, of another customer or beside a second one", R"(
                SELECT v.codigo FROM fc_nf n JOIN fc_nfref f ON f.codnf = n.codigo JOIN venda v ON v.codigo = f.codvnd
                WHERE n.nfe_sit = 'A' GROUP BY v.codigo
                HAVING count(*) > 1 OR v.cancelado IS NOT NULL OR v.resp <> max(n.resp))"},
            {"a credit that its uses do not explain", R"(
                SELECT codigo FROM credito c WHERE posicao <> 'CA' AND valor - valorab <>
                    (SELECT coalesce(sum(valor), 0) FROM creditopg WHERE codigo = c.codigo AND posicao = 'F'))"},
            {"a closed order of which something was paid at once, charged otherwise than agreed", R"(
                SELECT p.codigo FROM at_pedido p JOIN at_pedpg g ON g.codigo = p.codigo AND g.especie = 'CC'
                WHERE p.posicao = 'F' AND (EXISTS (SELECT FROM at_pedpg WHERE codigo = p.codigo AND especie <> 'CC')
                                           OR EXISTS (SELECT FROM devoluc WHERE nvenda = p.codigo AND posicao = 'F'
                                                      AND emissao > p.dtstatus))
                  AND g.valor <> (SELECT sum(valor) FROM receber r
                                 WHERE processo = p.codigo AND titulo_de_venda(r) AND posicao <> 'CA'))"}};
        for (const auto& [falha, consulta] : falhas)
            EXPECT_THAT(linhas(Sql(consulta)), IsEmpty()) << falha;

        for (const Linha& pedido : banco.AbreSQL(R"(
                 SELECT p.codigo, v.valor - (SELECT coalesce(sum(valor), 0) FROM at_pedpg WHERE codigo = p.codigo) AS abatido,
                        (SELECT coalesce(sum(valor - credito), 0) FROM devoluc WHERE nvenda = p.codigo AND posicao = 'F') AS devolvido
                 FROM at_pedido p JOIN venda v USING (codigo) WHERE p.posicao = 'F')")) {
            // What came back without becoming credit was either never paid or was refunded in
            // cash. For an order of 100 with 80 paid and 20 returned at closing, 20 = 20 + 0; if
            // 100 was paid and 30 refunded later, 30 = 0 + 30. An order without refunds counts as
            // zero.
            EXPECT_EQ(pedido["devolvido"].valor(), pedido["abatido"].valor() + m_reembolsos[pedido["codigo"].inteiro()])
                << "returned, and neither taken off nor paid back, of order " << pedido["codigo"].inteiro();
        }
    }

private:
    // Has to be declared before m_escriturario, which keeps a reference to it, and that one before
    // m_emUso. A PDV_SEMENTE that is not a number counts as 0.
    std::mt19937 m_acaso{
        uint(qEnvironmentVariableIsSet("PDV_SEMENTE") ? qEnvironmentVariableIntValue("PDV_SEMENTE") : 3)};
    Escriturario m_escriturario{m_acaso};
    UsaOperador m_emUso{m_escriturario};
    std::map<int, Currency> m_reembolsos; ///< In cash, by order.
};

TEST_P(MesDePedidos, GoodsMoneyAndInvoicesAgreeWhateverIsDoneNext)
{
    const QDateTime inicio = Agora().addDays(-20);
    // Stops at the first disagreement, so the step just played is the one that caused it. Ninety
    // steps of five hours cover less than 19 days, which keeps the clock behind the present after
    // a start 20 days back.
    for (int passo = 0; passo < 90 && !HasFailure(); ++passo) {
        AjustaRelogio(inicio.addSecs(passo * 5 * 3600));
        faz();
        concilia();
    }
}

INSTANTIATE_TEST_SUITE_P(Parcelas, MesDePedidos, testing::Bool(),
                         [](const auto& caso) { return caso.param ? "SeguemANFe" : "Combinadas"; });

} // namespace
