/*
 * Sells goods, brings them back under one document after another, and checks that the same units
 * return to stock once and that the expected number of questions is asked. Actions run in order
 * through faz(): a sale adds an entry to m_vendas, and later actions pick their sale from there by
 * index. Returns, internal movements, purchase receipts and cancellations then go through the
 * program's own functions against the test database. The rows of a table share that database, so
 * stock is compared with its level just before the row.
 */
#include "core/Configuracao.h"
#include "core/fiscal/GeracaoNfe.h"
#include "movements/support/TesteComMovInterna.h"
#include "purchasing/recebimento/Gravacao.h"
#include "sales/Cancelamento.h"
#include "sales/Devolucao.h"
#include "support/SoTeclaEnter.h"

namespace {

enum class Passo {
    NFCe, ///< A sale with that document.
    NFe,
    NoCaixa,   ///< *Devolução* at the till.
    NoPedido,  ///< F4 in an order's closing.
    PelaChave, ///< An internal movement that names the sale's note so.
    PeloNumero,
    NotaDoCliente, ///< The customer's own NF-e.
    Cancelamento,
};

struct Acao {
    Passo passo;
    Currency quant;
    int venda = 0; ///< Of the row's.
    int grade = 0; ///< Of the T-shirt; 0 for olive oil.
};

struct Caso {
    std::vector<Acao> acoes;
    Currency naPrateleira; ///< Of the 100 at the start, after what came back once.
    // Counted over the whole row, not per action; a row with two repeated returns expects 2.
    qsizetype perguntas;
};

/// Goods that are sold, and come back under one document or several, with Enter at each question.
class DocumentosDeVolta : public TesteComMovInterna {
protected:
    // The nota is 0 for an NFC-e, so PeloNumero makes sense after an NFe sale alone.
    struct Vendida {
        int codigo, nota;
        QString chave;
    };

    static QString chave(int numero)
    {
        // The fixed part has 26 digits and the number is padded to 18, which gives the 44 of an
        // access key. Distinct numbers therefore give distinct keys.
        return "35260311222333000181550010" + QString::number(numero).rightJustified(18, u'0');
    }

    // Adds up olive oil and T-shirt over all their sizes, so one figure serves rows of either
    // product.
    Currency estoque() { return banco.escalar("SELECT sum(qtl) FROM estqt WHERE codprod IN (2, 10)").valor(); }

    void vende(const Acao& acao)
    {
        // The first code is 101. It doubles as the number of the note, and recebe() draws from the
        // same counter.
        const int codigo = ++m_ultima;
        const ItemMovInterna item = itemDe(acao);
        banco.ExecutaSQL("INSERT INTO venda (codigo, codoff, resp, codfil) VALUES ($1, $1, 1, 1)", {codigo});
        // The sale is built from plain inserts, so the goods have to be taken out of stock here,
        // with a negative quantity.
        est_LancaEstoque(banco,
                         {.codigo = item.codigo,
                          .movto = MovtoEstoque::venda,
                          .docto = QString::number(codigo),
                          .quant = -item.quant,
                          .grade = item.grade,
                          .cor = item.cor});
        // An NFC-e is known by its key alone, while an NF-e gets a header, a link to the sale and
        // its items.
        if (acao.passo == Passo::NFCe) {
            banco.ExecutaSQL("INSERT INTO eventos_nfce (codvnd, chave) VALUES ($1, $2)", {codigo, chave(codigo)});
        } else {
            banco.ExecutaSQL(
                "INSERT INTO fc_nf (codigo, numero, posicao, nfe_sit, nfe_key) VALUES ($1, $1, 'F', 'A', $2)",
                {codigo, chave(codigo)});
            banco.ExecutaSQL("INSERT INTO fc_nfref VALUES ($1, $1, 'V')", {codigo});
            banco.ExecutaSQL("INSERT INTO fc_nfi (codigo, codprod, quant) VALUES ($1, $2, $3)",
                             {codigo, item.codigo, item.quant});
        }
        m_vendas << Vendida{codigo, acao.passo == Passo::NFe ? codigo : 0, chave(codigo)};
    }

    void faz(const Acao& acao)
    {
        using enum Passo;
        // Sales leave before m_vendas is indexed, because at the first action of a row that list
        // is still empty.
        if (acao.passo == NFCe || acao.passo == NFe)
            return vende(acao);
        const Vendida& venda = m_vendas[acao.venda];
        switch (acao.passo) {
        case NoCaixa:
        case NoPedido:
            return devolve(acao, venda.codigo);
        case PelaChave:
            // The key is given with a space after its fourth digit and a trailing separator, so
            // the sale has to be found in spite of them.
            return movimenta(acao, {.chaves = venda.chave.first(4) + " " + venda.chave.mid(4) + "; "});
        case PeloNumero:
            return movimenta(acao, {.vinculado = venda.nota});
        case NotaDoCliente:
            return recebe(acao, venda.chave);
        default:
            // Confirmation comes first: an Abortado thrown by it keeps CancelaVenda from running.
            ConfirmaCancelamentoApesarDaNfe(banco, venda.codigo);
            CancelaVenda(banco, venda.codigo, 0, {});
        }
    }

    // Makes index 0 the first sale of the next row; m_ultima runs on, so codes and keys are not
    // reused.
    void comecaOutra() { m_vendas.clear(); }

private:
    static ItemMovInterna itemDe(const Acao& acao)
    {
        // Without a size the item is product 2; with one it is product 10 in colour 1, the
        // comparison being converted to a number.
        return {.codigo = acao.grade > 0 ? 10 : 2, .quant = acao.quant, .grade = acao.grade, .cor = acao.grade > 0};
    }

    /// As both screens do.
    void devolve(const Acao& acao, int venda)
    {
        const ItemMovInterna item = itemDe(acao);
        const bool notaFica = acao.passo == Passo::NoCaixa && !fisco_AvisoDeNfeQueFica(banco, {venda}).isEmpty();
        // Both reasons lead to a single question, so a return that meets the two still counts
        // once. A "no" leaves before anything is registered.
        if ((notaFica || DocumentoQueTrouxe(banco, venda, {item.naGrade()})) && !PerguntaDefNao("Devolver?"))
            return;
        Devolucao devolucao = CarregaItensVendaDevolucao(banco, venda);
        RegistraItemDevolucao(devolucao,
                              {.codProd = item.codigo, .grade = item.grade, .cor = item.cor, .quant = item.quant});
        FinalizaDevolucao(banco, devolucao, {.dinheiro = TotalItensDevolucao(devolucao)});
    }

    void movimenta(const Acao& acao, const ReferenciasMovInterna& referencias)
    {
        MovInterna movimento = novo({{"movto", "E"}}, {itemDe(acao)});
        movimento.referencias = referencias;
        // Worked out after the references are set and before saving, because the answer depends on
        // the sale they name and travels inside the movement.
        movimento.jaVoltou = JaVoltouComAVenda(banco, movimento);
        GravaMovInterna(banco, movimento);
    }

    void recebe(const Acao& acao, const QString& referida)
    {
        const ItemMovInterna item = itemDe(acao);
        ItemDeCompra linha{.codprod = item.codigo, .quant = item.quant, .unitario = 10, .cfop = "5202", .cst = "000"};
        // A sized product has its quantity split by size and colour; here the one size takes it
        // all.
        if (item.grade > 0)
            linha.partes.gradesCor = {{.grade = item.grade, .cor = item.cor, .quant = item.quant}};
        Recebimento nota{.fornecedor = tPessoa(banco, 1),
                         .modelo = "55",
                         .numero = ++m_ultima,
                         .emissao = Hoje(),
                         .dtEntrada = Hoje(),
                         .notasReferidas = referida,
                         .itens = {linha}};
        nota.declaraSomas();
        GravaRecebimento(banco, nota, ModoDeSalvar::Finalizar);
    }

    int m_ultima = 100;
    QList<Vendida> m_vendas;
};

TEST_F(DocumentosDeVolta, WhatCameBackIsInStockOnceWhicheverDocumentNamesTheNoteOfItsSale)
{
    using enum Passo;
    // In the first row 100 - 20 + 4 = 84, as the second 4 are the same goods. Where a note of 6
    // follows a return of 4, the 2 in excess do come in: 80 + 4 + 2 = 86.
    const Caso casos[] = {
        {{{NFCe, 20}, {NoCaixa, 4}, {PelaChave, 4}}, 84, 1},
        {{{NFCe, 20}, {NoCaixa, 4}, {PelaChave, 4}, {PelaChave, 3}}, 87, 1},
        {{{NFCe, 20}, {NoCaixa, 4}, {PelaChave, 4}, {NoCaixa, 3}, {PelaChave, 3}}, 87, 2},
        {{{NFCe, 20}, {PelaChave, 4}, {NoCaixa, 4}}, 84, 1},
        {{{NFCe, 20}, {PelaChave, 20}, {Cancelamento}}, 100, 1},
        {{{NFCe, 20}, {Cancelamento}, {PelaChave, 20}}, 100, 1},
        {{{NFCe, 20}, {NFCe, 20}, {NoCaixa, 4}, {PelaChave, 3, 1}}, 67, 0},
        {{{NFCe, 20}, {NFCe, 20}, {NoCaixa, 4}, {NoCaixa, 2, 1}, {PelaChave, 2, 1}, {PelaChave, 4}}, 66, 2},
        {{{NFe, 20}, {NotaDoCliente, 4}}, 84, 0},
        {{{NFe, 20}, {NoPedido, 4}, {NotaDoCliente, 4}}, 84, 1},
        {{{NFe, 20}, {NoPedido, 4}, {NotaDoCliente, 4}, {NotaDoCliente, 3}}, 87, 1},
        {{{NFe, 20}, {NoPedido, 4}, {NotaDoCliente, 4}, {PeloNumero, 3}}, 87, 1},
        {{{NFe, 20}, {NoPedido, 4}, {PeloNumero, 4}, {NotaDoCliente, 3}}, 87, 1},
        {{{NFe, 20}, {NoPedido, 4}, {NotaDoCliente, 6}}, 86, 1},
        {{{NFe, 20}, {NotaDoCliente, 4}, {NoPedido, 4}}, 84, 1},
        {{{NFe, 20}, {NoPedido, 4}, {PelaChave, 4}, {PeloNumero, 3}}, 87, 1},
        {{{NFe, 20}, {PelaChave, 4}, {NoPedido, 4}}, 84, 1},
        {{{NFe, 3, 0, 1}, {NoPedido, 2, 0, 1}, {NotaDoCliente, 2, 0, 1}, {NotaDoCliente, 1, 0, 1}}, 100, 1},
    };
    GravaConfig({{"Est_GradeCor", "TRUE"}});
    for (size_t i = 0; i < std::size(casos); ++i) {
        SCOPED_TRACE(i);
        // Made anew for each row, so its list of questions starts empty.
        SoTeclaEnter enter;
        const UsaOperador usa(enter);
        const Currency antes = estoque();
        comecaOutra();
        for (const Acao& acao : casos[i].acoes) {
            try {
                faz(acao);
            } catch (const Abortado&) {
                // An abort is accepted from a cancellation alone, and the row then goes on with
                // its remaining actions.
                EXPECT_EQ(acao.passo, Cancelamento);
            }
        }
        // Earlier rows have already moved the stock, so the change within this row is applied to a
        // nominal 100.
        EXPECT_EQ(100 + estoque() - antes, casos[i].naPrateleira);
        EXPECT_EQ(enter.perguntas.size(), casos[i].perguntas) << enter.perguntas.join(u'\n').toStdString();
    }
}

TEST_F(DocumentosDeVolta, ACustomersOwnNoteIsNamedByItsNumberToWhoeverTakesItsGoodsBackToo)
{
    faz({Passo::NFe, 20});
    faz({Passo::NotaDoCliente, 4});
    // The sale took number 101 and the customer's note 102 from the shared counter. Product 1 was
    // on neither, so asking for it finds no document.
    const auto trouxe = DocumentoQueTrouxe(banco, 101, {{2}});
    ASSERT_TRUE(trouxe);
    EXPECT_EQ(trouxe->nome + " | " + trouxe->antes,
              "A NF-e nº 102 do cliente, lançada em Compras, | retire-a do estoque");
    EXPECT_FALSE(DocumentoQueTrouxe(banco, 101, {{1}}));
}

} // namespace
