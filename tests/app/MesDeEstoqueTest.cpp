/*
 * Plays a random month in a test shop, once with a single deposit and once with locations, and
 * compares the stock books with a model kept in memory. Each action calls the real code for a
 * sale, return, transfer, count or purchase and makes the same change in m_estoque, which later
 * actions draw from. Sales may wait for an export and invoices for typing, so the books lag behind
 * the shelves. Both are brought up to date before balances and each day's inventory are compared,
 * and a last count of everything must leave the balances agreeing again.
 */
#include "core/Configuracao.h"
#include "movements/Balanco.h"
#include "movements/Transferencia.h"
#include "movements/support/TesteComMovInterna.h"
#include "platform/Arquivos.h"
#include "platform/Relogio.h"
#include "pos/exportacao/Exportacao.h"
#include "pos/support/VendaGravada.h"
#include "purchasing/recebimento/Gravacao.h"
#include "sales/Cancelamento.h"
#include "sales/Devolucao.h"
#include "stock/Coletor.h"
#include "stock/Inventario.h"
#include "support/ProdutosDaLoja.h"
#include "till_state/support/TesteComCaixa.h"

#include <random>

using namespace ProdutosDaLoja;
using testing::IsEmpty;

namespace {

constexpr int dias = 30;
const QList<int> produtos{cafe, azeite, guarana, iogurte, camiseta};
constexpr int naCaixaDeGuarana = 12;
const QString caixaDeGuarana = "17899900000087";

/// A product in one size, colour and lot, as far as it has them.
struct Artigo {
    // Zero stands for goods without that detail.
    int produto = 0, grade = 0, cor = 0, lote = 0;

    // Compares in the order of the fields, product first, so a map keeps the sizes and lots of one
    // product side by side. itensDa depends on that.
    auto operator<=>(const Artigo&) const = default;
    // The product comes first because confereInventarios cuts it back out at the first slash.
    QString texto() const { return QString("%1/%2/%3/%4").arg(produto).arg(grade).arg(cor).arg(lote); }
};

const QList<Artigo> azeiteDetalhado{{azeite, 1, 1, 1}, {azeite, 2, 1, 2}};

/// An article in a place, written as its count has it.
using Onde = std::pair<Artigo, QString>;

/// The goods as they truly are, beside what the books are told of them.
struct Mercadoria {
    Currency naPrateleira;
    Currency aParte;  ///< Come in, and kept out of the counts until the invoice is typed.
    Currency sumiram; ///< Lost since the last count, which nobody knows yet.

    // What the books must show once all papers are in: 10 on the shelf, 2 set apart and 1 lost
    // make 13. Goods set apart count because their invoice is entered with the day they arrived.
    Currency nosLivros() const { return naPrateleira + aParte + sumiram; }
};

/// A month of a shop whose papers come late, with one deposit or with one in locations. Its coffee is plain, its soft
/// drink comes in boxes, its yoghurt has lots, its T-shirts have sizes, and its olive oil is given both on the way.
/// PDV_SEMENTE plays any other month.
class MesDeEstoque : public TesteComCaixa, public testing::WithParamInterface<bool> {
protected:
    using Estoque = std::map<Onde, Mercadoria>;

    /// Goods that came back from a customer, or went back to the supplier, by a document that may be undone.
    struct Volta {
        int documento = 0;
        Onde onde;
        Currency quant;
    };

    struct Venda {
        int numero = 0;
        std::map<Onde, Currency> itens; ///< What the customer still has.
        std::vector<Volta> devolucoes;
    };

    // Goods that have arrived, waiting for their invoice to be typed. The arrival date becomes the
    // entry date, however late that happens.
    struct Nota {
        int numero = 0;
        QDate chegada;
        bool aParte = false;
        QString lugar;
        std::map<Artigo, Currency> itens;
    };

    MesDeEstoque()
    {
        GravaConfig({{"EST_ESTOQUEDEPOSITO", "TRUE"},
                     {"Dav_AtuEstDep", "TRUE"},
                     {"EST_LOTE", "TRUE"},
                     {"Est_LoteNegativo", "TRUE"},
                     {"Est_GradeCor", "TRUE"},
                     {"EstEmbalagemPorItem", "TRUE"}});
        if (m_comLocais) {
            GravaConfig("EST_QUANTLOC", "TRUE");
            banco.ExecutaSQL("INSERT INTO estloc VALUES (3, 'GALPAO', 1), (12, 'CAMARA FRIA', 1)");
        }
        abreCaixa();
        // Read only now that the locations exist. The first place is taken as the shop itself,
        // which naLoja relies on.
        m_lugares = LugaresDoEstoque(banco);
        for (const Linha& saldo :
             banco.AbreSQL("SELECT codprod, grade, cor, lote, qtl FROM estqt WHERE codprod = ANY($1)", {produtos})) {
            const Artigo artigo{saldo["codprod"].inteiro(), saldo["grade"].inteiro(), saldo["cor"].inteiro(),
                                saldo["lote"].inteiro()};
            // The opening balance goes to the shop and the other places start at zero. Each
            // article gets an entry in each place even so, because umArtigo draws from the keys of
            // this map.
            for (const QString& lugar : m_lugares)
                m_estoque[{artigo, lugar}].naPrateleira = naLoja(lugar) ? saldo["qtl"].valor() : 0;
        }
    }

    // From 0 to quantos - 1, so quantos must be above zero. Every choice draws from the same
    // generator, so one draw more or less changes the rest of the month.
    int sorteia(int quantos) { return int(m_acaso() % quantos); }
    bool naLoja(const QString& lugar) const { return lugar == m_lugares[0]; }
    // Half the draws go straight to the shop and the others are spread over all places, the shop
    // among them. With two places the shop gets three draws in four.
    QString umLugar() { return m_lugares[sorteia(2) ? 0 : sorteia(int(m_lugares.size()))]; }
    Artigo umArtigo() { return std::next(m_estoque.begin(), sorteia(int(m_estoque.size())))->first.first; }

    bool temGrades(const Artigo& artigo) const
    {
        return artigo.produto == camiseta || (artigo.produto == azeite && m_azeiteDetalhado);
    }
    // True for olive oil still held without a size after detalhaOAzeite. Until a count sorts it
    // out, it can't go back to the supplier.
    bool faltaDetalhar(const Artigo& artigo) const { return temGrades(artigo) && artigo.grade == 0; }

    /// An article where there is some of it, unless the shop is all but empty.
    Onde umaPilha()
    {
        Onde onde;
        int tentativas = 0;
        // Gives up after 20 draws and returns the last place even if it is empty, so callers must
        // check the quantity they get from umaParte.
        do
            onde = {umArtigo(), umLugar()};
        while (m_estoque[onde].naPrateleira <= 0 && ++tentativas < 20);
        return onde;
    }

    /// What can leave that place, if anything.
    Currency umaParte(const Onde& onde)
    {
        // At most 15 units and never more than the model has: a balance of 4 gives 1 to 4, one of
        // 40 gives 1 to 15, and an empty place gives 0.
        const int saldo = m_estoque[onde].naPrateleira.paraInteiro(0);
        return saldo > 0 ? 1 + sorteia(std::min(saldo, 15)) : 0;
    }

    void exportaSePuder()
    {
        // With no server the sales stay at the till. Coming back online exports nothing by itself;
        // they wait for the next sale or cancellation there, or for poeEmDia.
        if (!m_semServidor)
            ExportaMovimento(caixa, true);
    }

    /// Only a DAV's goods leave from the deposit, and from one in locations none do.
    void vende()
    {
        Venda venda;
        VendaGravada gravada;
        Currency total;
        for (int i = 0; i < 3; ++i) {
            const Onde onde{umArtigo(), m_comLocais ? m_lugares[0] : umLugar()};
            const Currency quant = umaParte(onde);
            // A place already in the sale is skipped before its shelf is touched, so a sale ends
            // up with none to three items.
            if (quant == 0 || venda.itens.contains(onde))
                continue;
            m_estoque[onde].naPrateleira -= quant;
            venda.itens[onde] = quant;
        }
        if (venda.itens.empty())
            return;
        // The items are written in map order, so item number n at the till is the nth entry of
        // venda.itens. The lambda below finds its article by that position.
        for (const auto& [onde, quant] : venda.itens) {
            gravada.itens.push_back({onde.first.produto, quant, 10_rs});
            total += quant * 10;
        }
        gravada.pagamentos = {{"DN", total}};
        venda.numero = GravaVendaOffLine(caixa, gravada);
        // The recorded sale carries only product, quantity and price. Size, colour, lot and the
        // deposit mark are filled in afterwards, and this must happen before the export reads the
        // rows.
        base.itens.alteraOnde(&ItemDbf::nvenda, venda.numero, [&](ItemDbf& item) {
            const auto& [artigo, lugar] = std::next(venda.itens.begin(), item.item - 1)->first;
            std::tie(item.grade, item.cor, item.lote) = std::tie(artigo.grade, artigo.cor, artigo.lote);
            item.davpre = !naLoja(lugar);
        });
        m_vendas.push_back(venda);
        exportaSePuder();
    }

    /// The central key of a till's sale; 0 until it is exported.
    int vendaCentral(const Venda& venda)
    {
        // An aggregate yields one row even when nothing matches, so a sale not yet exported reads
        // as null rather than as no row.
        return banco.escalar("SELECT max(processo) FROM movpdv WHERE codoff = $1 AND movto = 'VE'", {venda.numero})
            .inteiro();
    }

    /// At the till, or in the office once the till has forgotten the sale.
    void cancela()
    {
        if (m_vendas.empty())
            return;
        const auto escolhida = m_vendas.begin() + sorteia(int(m_vendas.size()));
        // Copied because the erase below destroys the original.
        const Venda venda = *escolhida;
        m_vendas.erase(escolhida);
        // Only what the customer still has comes back: of 5 bought and 2 returned, 3 go to the
        // shelf, as devolve has already put the other 2 there.
        for (const auto& [onde, quant] : venda.itens)
            m_estoque[onde].naPrateleira += quant;
        if (base.venda.onde(&VendaDbf::codigo, venda.numero).empty()) {
            CancelaVenda(banco, vendaCentral(venda), LojaDemonstracao::supervisor, "");
            return;
        }
        base.venda.alteraOnde(&VendaDbf::codigo, venda.numero, [](VendaDbf& linha) { linha.cancelado = Agora(); });
        // Sets the movement back to pending as "VE-", so that the export below, or a later one if
        // there is no server, finds it.
        base.movpdv.alteraOnde(&MovpdvDbf::codigo, venda.numero, [](MovpdvDbf& linha) {
            linha.chavepri = MovpdvDbf::pendente;
            linha.movto = "VE-";
        });
        exportaSePuder();
    }

    void devolve()
    {
        if (m_vendas.empty())
            return;
        // A reference, because the quantities left with the customer change below.
        Venda& venda = m_vendas[sorteia(int(m_vendas.size()))];
        const int central = vendaCentral(venda);
        const auto item = std::next(venda.itens.begin(), sorteia(int(venda.itens.size())));
        // A return is built from the central sale, so one that has not been exported can't have
        // any. An item returned in full stays in the map at zero and is passed over here.
        if (central == 0 || item->second == 0)
            return;
        const auto& [artigo, lugar] = item->first;
        const Currency quant = 1 + sorteia(item->second.paraInteiro(0));
        Devolucao devolucao = CarregaItensVendaDevolucao(banco, central);
        RegistraItemDevolucao(devolucao,
                              ItemDevolvido{.codProd = artigo.produto,
                                            .grade = artigo.grade,
                                            .cor = artigo.cor,
                                            .lote = artigo.lote,
                                            .local = naLoja(lugar) ? "L" : "D",
                                            .quant = quant});
        // The whole value is given back in cash. The code returned is kept so that
        // cancelaDevolucao can undo this very document.
        const int codigo = FinalizaDevolucao(banco, devolucao, {.dinheiro = TotalItensDevolucao(devolucao)});
        venda.devolucoes.push_back({codigo, item->first, quant});
        item->second -= quant;
        m_estoque[item->first].naPrateleira += quant;
    }

    /// The customer keeps the goods after all.
    void cancelaDevolucao()
    {
        for (Venda& venda : m_vendas) {
            if (venda.devolucoes.empty())
                continue;
            // The last return of the first sale that allows it is undone, one per call. The values
            // are copied since pop_back destroys them.
            const auto [codigo, onde, quant] = venda.devolucoes.back();
            // The customer takes the goods away again, so they must still be on the shelf; they
            // may have been sold or moved since the return.
            if (m_estoque[onde].naPrateleira < quant)
                continue;
            venda.devolucoes.pop_back();
            CancelaDevolucao(banco, codigo);
            venda.itens[onde] += quant;
            m_estoque[onde].naPrateleira -= quant;
            return;
        }
    }

    /// The quantity as a collector's file gives it: boxes where they are full, and loose units.
    Currency coletada(int produto, Currency quant)
    {
        // Only the soft drink goes through a collector's file; other products pass unchanged.
        if (produto != guarana)
            return quant;
        // 30 units become 2 boxes and 6 loose ones. Importing and adding up the file must give 30
        // again, because the transfer uses that result while the model moves the quantity first
        // drawn.
        const int unidades = quant.paraInteiro(0), caixas = unidades / naCaixaDeGuarana;
        QString lidos;
        if (caixas > 0)
            lidos += QString("%1,%2\r\n").arg(caixaDeGuarana).arg(caixas);
        if (const int soltas = unidades % naCaixaDeGuarana)
            lidos += QString("%1,%2\r\n").arg(produto).arg(soltas);
        // The quantity must be above zero: neither line would be written otherwise, and first()
        // below needs a product to read.
        GravaArquivo(pasta + "coletor.txt", lidos.toLatin1());
        return SomaColetados(est_ImportaArquivoColetor(banco, pasta + "coletor.txt")).first().quant;
    }

    void transfere()
    {
        const Onde origem = umaPilha(), destino{origem.first, umLugar()};
        const Artigo& artigo = origem.first;
        const Currency quant = umaParte(origem);
        // Articles with sizes are left out, as the transferred item below carries a lot but no
        // size or colour.
        if (quant == 0 || origem == destino || temGrades(artigo))
            return;
        const ItemTransferido item{.origem = origem.second,
                                   .destino = destino.second,
                                   .codigo = artigo.produto,
                                   .quant = coletada(artigo.produto, quant),
                                   .lote = artigo.lote};
        Transacao transacao(banco);
        GravaTransferencia(banco, {.itens = {item}});
        // The model moves the goods only after the transaction is confirmed, so both sides change
        // together.
        transacao.confirma();
        m_estoque[origem].naPrateleira -= quant;
        m_estoque[destino].naPrateleira += quant;
    }

    void devolveAoFornecedor()
    {
        const Onde onde = umaPilha();
        const auto& [artigo, lugar] = onde;
        Currency quant = umaParte(onde);
        if (quant == 0 || faltaDetalhar(artigo))
            return;
        // With 12 or more drawn, exactly one box goes back: quantity 1 with factor 12, and the
        // model loses 12 units. Fewer go as loose units with factor 1.
        const bool caixas = artigo.produto == guarana && quant >= naCaixaDeGuarana;
        if (caixas)
            quant = naCaixaDeGuarana;
        MovInterna movimento{.tipo = CarregaTipoMovInterna(banco, 2), .resp = 7, .est = EstoqueDoLugar(lugar)};
        movimento.itens << ItemMovInterna{.codigo = artigo.produto,
                                          .ean = caixas ? caixaDeGuarana : QString(),
                                          .quant = caixas ? 1 : quant,
                                          .fator = caixas ? naCaixaDeGuarana : 1,
                                          .grade = artigo.grade,
                                          .cor = artigo.cor,
                                          .lote = artigo.lote,
                                          .local = m_comLocais ? NumeroDoLocal(lugar) : 0};
        // The quantity kept is in units, not boxes, so that a refusal can put it straight back on
        // the shelf.
        m_remessas.push_back({GravaMovInterna(banco, movimento), onde, quant});
        m_estoque[onde].naPrateleira -= quant;
    }

    void fornecedorRecusa()
    {
        if (m_remessas.empty())
            return;
        const auto [numero, onde, quant] = m_remessas.back();
        m_remessas.pop_back();
        // The document is loaded again because reversing needs the key of its item, and only its
        // number was kept.
        const MovInterna remessa = CarregaMovInterna(banco, numero).value();
        EstornaItemMovInterna(banco, remessa, remessa.itens.first().chave);
        m_estoque[onde].naPrateleira += quant;
    }

    void some()
    {
        // One unit moves from shelf to lost, so the total for the books stays the same: 10 and 0
        // become 9 and 1. The program is told nothing.
        Mercadoria& mercadoria = m_estoque[umaPilha()];
        if (mercadoria.naPrateleira > 0) {
            mercadoria.naPrateleira -= 1;
            mercadoria.sumiram += 1;
        }
    }

    /// A numbered location has no balance for each size and lot, so there the count says what each differs by.
    std::map<Artigo, Currency> jaContado(int produto, const QString& lugar)
    {
        std::map<Artigo, Currency> partes;
        // Empty for the shop and for a single deposit, where conta therefore gives full quantities
        // instead of differences.
        if (naLoja(lugar) || !m_comLocais)
            return partes;
        for (const Linha& parte : banco.AbreSQL("SELECT grade, cor, lote, sum(quant) FROM razaloja "
                                                "JOIN razalocdep USING (chavepri) WHERE codigo = $1 AND locdep = $2 "
                                                "GROUP BY grade, cor, lote",
                                                {produto, NumeroDoLocal(lugar)}))
            partes[{produto, parte[0].inteiro(), parte[1].inteiro(), parte[2].inteiro()}] = parte[3].valor();
        return partes;
    }

    void conta(int produto, const QString& lugar)
    {
        std::map<Artigo, Currency> partes;
        // Starting from minus the ledger turns the parts into differences: with 8 in the ledger
        // and 6 on the shelf, the part is -2. Where jaContado is empty, the same part is 6.
        for (const auto& [artigo, quant] : jaContado(produto, lugar))
            partes[artigo] -= quant;
        Contagem contagem{.produto = produto, .lugar = lugar};
        for (auto& [onde, mercadoria] : m_estoque) {
            if (onde.first.produto != produto || onde.second != lugar)
                continue;
            // Olive oil without a size is counted as the first of the detailed articles. That
            // entry sorts later in the map, so this same loop still reaches it and counts the
            // moved goods there, while the old article is counted as zero.
            if (faltaDetalhar(onde.first))
                m_estoque[{azeiteDetalhado[0], lugar}].naPrateleira += std::exchange(mercadoria.naPrateleira, 0);
            // Goods set apart are not seen by the count, so they stay out of the total and of the
            // parts.
            contagem.quant += mercadoria.naPrateleira;
            partes[onde.first] += mercadoria.naPrateleira;
            // The count brings the books down to the shelf, so nothing is missing unnoticed there
            // any more.
            mercadoria.sumiram = 0;
        }
        for (const auto& [artigo, quant] : partes)
            contagem.partes << ParteDaContagem{artigo.grade, artigo.cor, artigo.lote, quant};
        LancaBalanco(banco, contagem);
        // digitaUmaNota compares this time with the arrival of goods whose invoice comes later.
        m_contagens[{produto, lugar}] = Agora();
    }

    /// What was there is of no size and no lot until the next count, also when it was sold before and comes back.
    void detalhaOAzeite()
    {
        banco.ExecutaSQL("UPDATE estoque SET lote = '1' WHERE codigo = $1", {azeite});
        for (const Artigo& artigo : azeiteDetalhado) {
            banco.ExecutaSQL("INSERT INTO estqt (codprod, codfil, grade, cor) VALUES ($1, 1, $2, $3)",
                             {azeite, artigo.grade, artigo.cor});
            // The new articles start empty in each place. These entries also let umArtigo draw
            // them from now on.
            for (const QString& lugar : m_lugares)
                m_estoque[{artigo, lugar}] = {};
        }
        m_azeiteDetalhado = true;
    }

    void recebeMercadoria()
    {
        // One delivery in three is set apart.
        Nota nota{.numero = ++m_notas, .chegada = Hoje(), .aParte = sorteia(3) == 0, .lugar = umLugar()};
        for (int i = 0; i < 3; ++i) {
            const Artigo artigo = umArtigo();
            // Olive oil is bought only with a size, so none comes in before detalhaOAzeite.
            // Quantities are 12 or 24, which makes whole boxes of the soft drink; an article drawn
            // twice keeps its last quantity.
            if (artigo.produto != azeite || artigo.grade > 0)
                nota.itens[artigo] = naCaixaDeGuarana * (1 + sorteia(2));
        }
        if (nota.itens.empty())
            return;
        // The goods enter the model at once, though the books hear of them only when the invoice
        // is typed.
        for (const auto& [artigo, quant] : nota.itens) {
            Mercadoria& mercadoria = m_estoque[{artigo, nota.lugar}];
            (nota.aParte ? mercadoria.aParte : mercadoria.naPrateleira) += quant;
        }
        m_aDigitar.push_back(nota);
    }

    /// One line of the invoice for each product, shared among its sizes and lots.
    std::vector<ItemDeCompra> itensDa(const Nota& nota)
    {
        std::vector<ItemDeCompra> itens;
        for (const auto& [artigo, quant] : nota.itens) {
            // Comparing with the last line is enough because the map keeps each product's articles
            // together.
            if (itens.empty() || itens.back().codprod != artigo.produto) {
                const bool caixas = artigo.produto == guarana;
                itens.push_back({.codprod = artigo.produto,
                                 .unitario = 5,
                                 .fator = caixas ? naCaixaDeGuarana : 1,
                                 .eanEmb = caixas ? caixaDeGuarana : QString(),
                                 .cfop = "6102",
                                 .cst = "102",
                                 .local = nota.lugar});
            }
            ItemDeCompra& item = itens.back();
            // The line counts in boxes where there are any, 24 units being 2 boxes, while lots and
            // sizes below are in units. Two lots of 12 and 24 yoghurts make one line of 36.
            item.quant += quant / item.fator;
            if (artigo.lote > 0)
                item.partes.lotes << b_LoteItem{.lote = artigo.lote, .quant = quant};
            if (artigo.grade > 0)
                item.partes.gradesCor << b_GradesCorItem{.grade = artigo.grade, .cor = artigo.cor, .quant = quant};
        }
        return itens;
    }

    void digitaUmaNota()
    {
        if (m_aDigitar.empty())
            return;
        // Invoices are typed in the order the goods arrived.
        const Nota nota = m_aDigitar.front();
        m_aDigitar.pop_front();
        Recebimento compra{.fornecedor = tPessoa(banco, 7),
                           .numero = nota.numero,
                           .serie = "1",
                           .emissao = nota.chegada,
                           .dtEntrada = nota.chegada,
                           .estoque = EstoqueDoLugar(nota.lugar),
                           .itens = itensDa(nota)};
        compra.declaraSomas();
        bool contada = false;
        for (const auto& [artigo, quant] : nota.itens) {
            // Looks for a count of any of these products in that place since the start of the
            // arrival day. A pair that was never counted gives an invalid time, which Qt sorts
            // before any valid one.
            contada = contada || m_contagens[{artigo.produto, nota.lugar}] >= nota.chegada.startOfDay();
            if (nota.aParte) {
                Mercadoria& mercadoria = m_estoque[{artigo, nota.lugar}];
                // Typing the invoice releases the goods to the shelf. Their total for the books
                // does not change, as nosLivros already included them.
                mercadoria.aParte -= quant;
                mercadoria.naPrateleira += quant;
            }
        }
        // The answer has to be ready before the purchase is saved. Goods on the shelf were met by
        // the count, so adding them again would double them; goods set apart were not, and must
        // still be added.
        if (contada)
            operador.responde("já estavam nessas contagens?", !nota.aParte);
        GravaRecebimento(banco, compra, ModoDeSalvar::Finalizar);
    }

    void fazAlgo()
    {
        // The limits are cumulative: 48 to 59 is a transfer, so 12 in 100. Invoices are typed in
        // only 6 of 100 actions, which lets them pile up and fall behind the counts.
        const int oQue = sorteia(100);
        if (oQue < 34)
            vende();
        else if (oQue < 40)
            cancela();
        else if (oQue < 46)
            devolve();
        else if (oQue < 48)
            cancelaDevolucao();
        else if (oQue < 60)
            transfere();
        else if (oQue < 65)
            devolveAoFornecedor();
        else if (oQue < 67)
            fornecedorRecusa();
        else if (oQue < 71)
            some();
        else if (oQue < 87)
            conta(umArtigo().produto, umLugar());
        else if (oQue < 93)
            digitaUmaNota();
        else
            m_semServidor = !m_semServidor;
    }

    /// Goods come in before the shop opens, so each count of that day has met them.
    void trabalhaUmDia(QDate dia)
    {
        AjustaRelogio({dia, QTime(7, 0)});
        if (sorteia(2))
            recebeMercadoria();
        // The first action is at 8:00 and the last before 19:00, 30 to 149 minutes apart, which
        // makes 5 to 22 actions a day.
        for (int minutos = 60; minutos < 12 * 60; minutos += 30 + sorteia(120)) {
            AjustaRelogio({dia, QTime(7, 0).addSecs(60 * minutos)});
            fazAlgo();
        }
        // A copy of the whole model at closing time, for confereInventarios to compare once the
        // late papers are in.
        m_porDia[dia] = m_estoque;
    }

    /// Everything typed and exported.
    void poeEmDia()
    {
        // The server must be back first, or exportaSePuder would do nothing and sales would be
        // missing from the balances.
        m_semServidor = false;
        exportaSePuder();
        while (!m_aDigitar.empty())
            digitaUmaNota();
    }

    void confereSaldos()
    {
        // Sizes and lots are added up, since the balance is asked for by product and place. It
        // only holds after poeEmDia, while untyped invoices and unexported sales would still make
        // a difference.
        std::map<std::pair<int, QString>, Currency> esperado, saldos;
        for (const auto& [onde, mercadoria] : m_estoque)
            esperado[{onde.first.produto, onde.second}] += mercadoria.nosLivros();
        for (const auto& [chave, saldo] : esperado)
            saldos[chave] = SaldoNoLugar(banco, chave.first, chave.second);
        EXPECT_EQ(saldos, esperado);
        // The balances must also agree with the ledger itself: the query lists those that don't.
        EXPECT_THAT(linhas(SqlSaldosForaDoRazao()), IsEmpty());
    }

    /// A loss is only known from the count that finds it.
    void confereInventarios()
    {
        for (const auto& [dia, estoque] : m_porDia) {
            std::map<QString, Currency> esperado, inventario;
            // Places are reduced to shop or deposit, so all locations of the deposit add up under
            // one key, as the inventory gives a single deposit quantity.
            for (const auto& [onde, mercadoria] : estoque)
                esperado[onde.first.texto() + EstoqueDoLugar(onde.second)] += mercadoria.nosLivros();
            // Asked for at the end of the month but for a past day, so sales and invoices entered
            // late must have found their way to the right date.
            for (const tEst_Inventario& linha :
                 est_GeraInventario(banco, {.data = dia, .porGradeCor = true, .incluiNaoPositivos = true})) {
                const QString artigo = Artigo{linha.codigo, linha.grade, linha.cor, linha.lote}.texto();
                inventario[artigo + "L"] = linha.qtl;
                inventario[artigo + "D"] = linha.qtd;
            }
            // Zeros are dropped on both sides, because an article listed with nothing and one not
            // listed mean the same. Products the month doesn't play with are dropped too.
            std::erase_if(inventario, [&](const auto& linha) {
                return linha.second == 0 || !produtos.contains(linha.first.section(u'/', 0, 0).toInt());
            });
            std::erase_if(esperado, [](const auto& linha) { return linha.second == 0; });
            EXPECT_EQ(inventario, esperado) << dia.toString("dd/MM").toStdString();
        }
    }

    Estoque m_estoque;

private:
    const bool m_comLocais = GetParam();
    QStringList m_lugares;
    // Without PDV_SEMENTE the seed is 1, so ordinary runs do not vary by chance.
    std::mt19937 m_acaso{
        uint(qEnvironmentVariableIsSet("PDV_SEMENTE") ? qEnvironmentVariableIntValue("PDV_SEMENTE") : 1)};
    bool m_semServidor = false, m_azeiteDetalhado = false;
    int m_notas = 0;
    std::vector<Venda> m_vendas;
    std::vector<Volta> m_remessas;
    std::deque<Nota> m_aDigitar;
    std::map<std::pair<int, QString>, QDateTime> m_contagens;
    std::map<QDate, Estoque> m_porDia;
};

TEST_P(MesDeEstoque, LedgerBalanceAndShelfAgreeHoweverLateThePapersCome)
{
    // Starting tomorrow puts the whole month after the opening balances that the constructor read.
    const QDate inicio = Hoje().addDays(1);
    for (int dia = 0; dia < dias; ++dia) {
        // With 30 days this falls on the eleventh: ten days pass without olive oil sizes and
        // twenty with them.
        if (dia == dias / 3)
            detalhaOAzeite();
        trabalhaUmDia(inicio.addDays(dia));
    }
    poeEmDia();
    confereSaldos();
    confereInventarios();

    // A count of everything turns the remaining losses into entries in the books, so from here the
    // balances must equal the shelves alone.
    for (const int produto : produtos) {
        for (const QString& lugar : LugaresDoEstoque(banco))
            conta(produto, lugar);
    }
    confereSaldos();
}

INSTANTIATE_TEST_SUITE_P(Deposito, MesDeEstoque, testing::Bool(),
                         [](const auto& caso) { return std::string(caso.param ? "EmLocais" : "Unico"); });

} // namespace
