/*
 * Keeps a product's unit prices by quantity while they are edited, and saves them. The rows as
 * read stay beside the edited ones, and the difference between the two decides what is deleted,
 * inserted and checked. Additions and removals change only memory and a pending log until grava
 * writes everything in one transaction. Since others may have saved meanwhile, grava repeats the
 * checks against the stored rows under the product's lock.
 */
#include "products/precos/PrecosPorQuantidade.h"

#include "core/EmTransacao.h"
#include "core/Operador.h"
#include "core/Sessao.h"
#include "platform/Formatos.h"
#include "stock/Lancamento.h"
#include "stock/Precos.h"

namespace {

// Judges the price as rounded to cents, so 0.004 is refused, but returns it unrounded.
Currency positivo(Currency valor)
{
    if (RoundToCurr(2, valor) <= 0)
        AbortaComMsg("Preço unitário tem que ser maior que 0.");
    return valor;
}

QList<FaixaDePreco> carrega(Banco& banco, int produto)
{
    QList<FaixaDePreco> faixas;
    for (const Linha& linha : banco.AbreSQL(
             "SELECT quant, valor, percdesc FROM est_precoporquant WHERE codprod = $1 ORDER BY quant", {produto}))
        faixas << FaixaDePreco{linha["quant"].valor(), linha["valor"].valor(), linha["percdesc"].valor()};
    return faixas;
}

} // namespace

PrecosPorQuantidade::PrecosPorQuantidade(Banco& banco, int produto, Currency venda)
    : m_banco(banco)
    , m_produto(produto)
    , m_venda(venda)
{
    m_faixas = m_lidas = carrega(banco, produto);
}

// From 10.00 down to 8.50 is 15%. A price equal to the sale price is accepted as 0%, and a sale
// price of zero skips the division.
Currency PrecosPorQuantidade::descontoDe(Currency valor) const
{
    if (valor > m_venda)
        AbortaComMsg(" Preço unitário tem que ser menor que o preço de venda.");
    return m_venda == 0 ? Currency() : Currency((m_venda - valor) * 100 / m_venda);
}

// The reverse of descontoDe, not rounded here: 15% off 10.00 gives 8.50. A discount of 100% leaves
// nothing and is refused.
Currency PrecosPorQuantidade::valorCom(Currency percDesc) const
{
    return positivo(m_venda - m_venda * percDesc / 100);
}

// Looks only at rows added since the last load or save, so older prices below the cost are not
// brought up again. Returns the first one found, or zero.
Currency PrecosPorQuantidade::novoAbaixoDe(Currency custo) const
{
    const auto faixa = std::ranges::find_if(
        m_faixas, [&](const FaixaDePreco& nova) { return nova.valor < custo && !m_lidas.contains(nova); });
    return faixa == m_faixas.end() ? Currency() : faixa->valor;
}

void PrecosPorQuantidade::inclui(FaixaDePreco faixa)
{
    // Rounded before the duplicate check, so the price compared is the one that will be stored.
    faixa.valor = RoundToCurr(2, positivo(faixa.valor));
    if (faixa.quant <= 1)
        AbortaComMsg("Quantidade tem que ser maior que 1");
    confere(m_faixas, faixa);
    m_faixas << faixa;
    anota("INCLUSÃO", faixa);
}

void PrecosPorQuantidade::confere(const QList<FaixaDePreco>& outras, const FaixaDePreco& faixa)
{
    // The new row is not in the list yet, so a list already at the limit refuses it.
    if (outras.size() >= maximoDeFaixas)
        AbortaComMsg("Limite de cadastro excedido! Apague um dos lançamentos para continuar.");
    if (std::ranges::count(outras, faixa.quant, &FaixaDePreco::quant) > 0)
        AbortaComMsg("Quantidade já lançada.");
    // The listed prices are rounded as well, since a stored one may carry more decimals: 8.504
    // clashes with a new 8.50.
    if (std::ranges::count(outras, faixa.valor, [](const auto& outra) { return RoundToCurr(2, outra.valor); }) > 0)
        AbortaComMsg("Preço Unitário já lançado.");
}

void PrecosPorQuantidade::exclui(int indice)
{
    anota("EXCLUSÃO", m_faixas.takeAt(indice));
}

// The log entry's previous value carries the row's quantity and its new value carries the price,
// for additions and removals alike.
void PrecosPorQuantidade::anota(const QString& operacao, const FaixaDePreco& faixa)
{
    m_log << MudancaDeCadastro{.pk = m_produto,
                               .tabela = tabelaDoLog,
                               .campo = operacao,
                               .valorAnterior = "'" + CurrToStr2(faixa.quant) + "'",
                               .valorNovo = "'" + CurrToStr2(faixa.valor) + "'"};
}

/// A price typed beside another sale price would be charged at another discount.
void PrecosPorQuantidade::exigeMesmaVenda() const
{
    const Currency venda =
        m_banco.escalar("SELECT venda FROM" + SqlTabelaEstoqueFilial() + Sql("e WHERE codigo = $1", {m_produto}))
            .valor();
    // A changed sale price matters only if there are new rows. A save that just removes rows goes
    // through.
    if (venda != m_venda && !std::ranges::all_of(m_faixas, [&](const auto& faixa) { return m_lidas.contains(faixa); }))
        AbortaComMsg("O preço de venda do produto mudou de " + CurrToStr2(m_venda) + " para " + CurrToStr2(venda)
                     + ".\nFeche esta tela e lance os preços de novo.");
}

void PrecosPorQuantidade::grava()
{
    EmTransacao(m_banco, [&] {
        est_TravaProdutos(m_banco, {m_produto});
        exigeMesmaVenda();
        // Deletions come before the stored rows are read again, so a quantity removed and entered
        // anew at another price does not clash with its old row.
        for (const FaixaDePreco& lida : std::as_const(m_lidas)) {
            if (!m_faixas.contains(lida))
                m_banco.ExecutaSQL("DELETE FROM est_precoporquant WHERE codprod = $1 AND quant = $2",
                                   {m_produto, lida.quant});
        }
        // Somebody else may have added some since the list was read.
        QList<FaixaDePreco> atuais = carrega(m_banco, m_produto);
        for (const FaixaDePreco& faixa : std::as_const(m_faixas)) {
            if (m_lidas.contains(faixa))
                continue;
            confere(atuais, faixa);
            // Added to the list so that the next new row is checked against this one too.
            atuais << faixa;
            m_banco.insere(
                "est_precoporquant",
                {{"codprod", m_produto}, {"quant", faixa.quant}, {"valor", faixa.valor}, {"percdesc", faixa.percDesc}});
        }
        // The lists can match while the log has entries: a row added and then removed leaves two.
        // The price change is then not marked, but the log is still written.
        if (m_faixas != m_lidas)
            est_MarcaMudancaDePreco(m_banco, m_produto);
        est_GravaLogsCad(m_banco, m_log);
    });
    // Done only after the transaction, so a save that fails keeps the pending changes and their
    // log for another try.
    m_lidas = m_faixas;
    m_log.clear();
}
