/*
 * Moves goods between two places of the current store, such as the store itself and the deposit.
 * Each line is checked as it is entered and, for a product with lots, split into one line for each
 * lot. Saving gives the lines one or more numbered transfers and posts two movements for each, one
 * out of the origin and one into the destination. The items are kept only as those pairs, which
 * one shared query joins again for loading and for printing. Saving opens no transaction of its
 * own, and it repeats, with the products locked, the balance checks that the settings demand.
 */
#include "movements/Transferencia.h"

#include "core/CadastrosCitados.h"
#include "core/Campos.h"
#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/Operador.h"
#include "core/Relatorios.h"
#include "movements/Balanco.h"
#include "movements/ProdutoSemGrades.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"
#include "stock/Lancamento.h"
#include "stock/Lotes.h"

namespace {

/// `transest.posicao`.
namespace PosicaoTransferencia {
const QString aberta = "A", finalizada = "F";
}

/// What a quantity above the origin's balance does (`EstTransProcSld`); any other value lets it pass.
enum class SemSaldo { Recusa = 1, Pergunta = 3 };

const QString semSaldo = "Quantidade solicitada ultrapassa o saldo disponível.";
const QString seContinua = "\nDeseja continuar?";

void confereSaldo(Banco& banco, const ItemTransferido& item, const std::vector<ItemTransferido>& lancados)
{
    // Lines already on the list are not posted yet, so the balance does not show them. They count
    // whatever their lot or destination: with a balance of 10 and 7 on the list, 4 more make 11
    // and fall short.
    Currency solicitada = item.quant;
    for (const ItemTransferido& outro : lancados) {
        if (outro.codigo == item.codigo && outro.origem == item.origem)
            solicitada += outro.quant;
    }
    const Currency saldo = SaldoNoLugar(banco, item.codigo, item.origem);
    if (saldo >= solicitada)
        return;
    const QString falta = semSaldo + "\nPedido ao todo: " + CurrToStr(solicitada) + ". Saldo em \"" + item.origem
        + "\": " + CurrToStr(saldo) + ".";
    // The setting matters only once the balance falls short. "Não", which is the default answer,
    // throws, so the line does not reach the list.
    if (const auto regra = SemSaldo(ConfigInteira("EstTransProcSld")); regra == SemSaldo::Recusa)
        AbortaComMsg(falta);
    else if (regra == SemSaldo::Pergunta && !PerguntaDefNao(falta + seContinua))
        throw Abortado();
}

void recusaRepetido(const ItemTransferido& item, const std::vector<ItemTransferido>& lancados)
{
    // The lot is part of the key, so the same product may go the same way once for each lot. The
    // tuple holds references to the item, which outlives the comparison.
    const auto chave = [](const ItemTransferido& i) { return std::tie(i.codigo, i.origem, i.destino, i.lote); };
    if (std::ranges::any_of(lancados, [&](const ItemTransferido& outro) { return chave(outro) == chave(item); }))
        AbortaComMsg("Operação com o item informado já lançado.\n"
                     "Para mudar a quantidade, apague-o da lista (F3) e inclua-o com o total.");
}

/// What leaves a place goes out of its lots.
std::vector<ItemTransferido> repartePorLote(Banco& banco, const ItemTransferido& item, const b_CheckCadEstoque& produto,
                                            const std::vector<ItemTransferido>& lancados)
{
    // Only one line is asked about here, so any number serves, provided that the lots are read
    // back under the same one.
    constexpr int seq = 1;
    const QString estoque = EstoqueDoLugar(item.origem);
    ListasDeLancamento listas;
    // Lots that the list has already taken are put in first, so that they are known when the new
    // ones are chosen. The comparison is by stock and not by place, because the locations of the
    // deposit share the same lots.
    for (const ItemTransferido& outro : lancados) {
        if (outro.codigo == item.codigo && EstoqueDoLugar(outro.origem) == estoque)
            est_AcumulaLoteItem(listas, {outro.codigo, outro.lote, outro.quant});
    }
    // Negative because the goods leave.
    if (!est_SolicitaLote(banco, listas, produto, {.flagQt = estoque, .seq = seq, .quant = -item.quant}))
        AbortaComMsg("Operação não confirmada.");
    std::vector<ItemTransferido> linhas;
    // A line of 10 taken from lots of 6 and 4 becomes two lines, alike except for the quantity and
    // the lot.
    for (const b_LoteItem& lote : listas.ListaItensLancSeq.value(seq).lotes) {
        ItemTransferido& linha = linhas.emplace_back(item);
        linha.quant = lote.quant;
        linha.lote = lote.lote;
        linha.nomeLote = lote.nome;
        // Only now is the lot known, and without it the line could not be compared with the list.
        recusaRepetido(linha, lancados);
    }
    return linhas;
}

/// Another workstation may have taken the goods since the lines were checked.
void exigeSaldos(Banco& banco, const std::vector<ItemTransferido>& itens)
{
    // Added up by product and place, because lines that fit one by one may not fit together: two
    // of 6 from a place that holds 10.
    std::map<std::pair<int, QString>, Currency> pedidos;
    for (const ItemTransferido& item : itens)
        pedidos[{item.codigo, item.origem}] += item.quant;
    for (const auto& [saida, quant] : pedidos) {
        if (SaldoNoLugar(banco, saida.first, saida.second) < quant)
            AbortaComMsg(semSaldo + "\nProduto " + QString::number(saida.first) + ".");
    }
}

void exigeLotes(Banco& banco, const std::vector<ItemTransferido>& itens)
{
    // Added up by store or deposit, as the lots are kept, so lines from different locations of the
    // deposit count together. A lot of 0 means none and is not checked.
    std::map<std::tuple<int, int, QString>, Currency> pedidos;
    for (const ItemTransferido& item : itens) {
        if (item.lote > 0)
            pedidos[{item.codigo, item.lote, EstoqueDoLugar(item.origem)}] += item.quant;
    }
    for (const auto& [saida, quant] : pedidos) {
        const auto& [produto, lote, estoque] = saida;
        // The flag chooses the column: `qtl` for the store, `qtd` for the deposit. The lot may
        // have more than one row, hence the sum.
        const Currency saldo = banco
                                   .escalar("SELECT sum(CASE WHEN $4 THEN qtl ELSE qtd END) FROM estqt "
                                            "WHERE codprod = $1 AND lote = $2 AND codfil = $3",
                                            {produto, lote, CodFilialAtual(), estoque == Estoque::loja})
                                   .valor();
        if (saldo < quant)
            AbortaComMsg("Quantidade lançada maior que a disponível.\nProduto " + QString::number(produto) + ".");
    }
}

/// The first open transfer of the current store that moved the product; 0 when there is none.
int transferenciaAberta(Banco& banco, int produto)
{
    // `processo` is text, so the transfer's number is cast to compare them. With no match min()
    // gives null, which is read as 0.
    return banco
        .escalar(R"(SELECT min(t.codigo) FROM razaloja r JOIN transest t ON t.codigo::text = r.processo
                    WHERE r.movto = 'TR' AND r.codigo = $1 AND t.posicao = $2 AND t.codfil = $3)",
                 {produto, PosicaoTransferencia::aberta, CodFilialAtual()})
        .inteiro();
}

// Queues the transfer's header and answers its number. It begins open only with the setting on and
// a deposit in use; otherwise it is finished from the start. The movements are posted in both
// cases.
int nCad(Banco& banco, const Transferencia& transferencia)
{
    const bool aberta = ConfigLigada("Est_TransfEstAb") && tConfig::EstEstoqueDeposito();
    const int numero = PegaProximoNumero(banco, "TRANSEST");
    banco.enfileira(SqlInsere("transest",
                              {{"codigo", numero},
                               {"emissao", Hoje()},
                               {"posicao", aberta ? PosicaoTransferencia::aberta : PosicaoTransferencia::finalizada},
                               {"coduser", CodUsuarioLogado()},
                               {"codfil", CodFilialAtual()},
                               {"requerente", transferencia.requerente},
                               {"obs", transferencia.obs}}));
    return numero;
}

/// The way out of the origin, "A", and into the destination, "B". The sequence before that letter pairs them.
QList<LancamentoEstoque> movimentosDo(const ItemTransferido& item, int numero, int seq)
{
    // The third item, with a quantity of 5, gives -5 with "000003A" and 5 with "000003B". The
    // query that pairs them again counts on the six digits and on the final letter.
    const auto movimento = [&](Currency quant, const QString& lugar, QChar lado) {
        return LancamentoEstoque{.codigo = item.codigo,
                                 .movto = MovtoEstoque::transferencia,
                                 .docto = QString::number(numero),
                                 .quant = quant,
                                 .lote = item.lote,
                                 .tipo = lugar,
                                 .info = ComZeros(6, seq) + lado};
    };
    return {movimento(-item.quant, item.origem, u'A'), movimento(item.quant, item.destino, u'B')};
}

/// A query with a row for each item: `seq`, `codigo`, `quant`, `lote` and its name, `origem` and `destino`. A
/// location's number has at least that many digits.
Sql sqlItens(int numero, int digitosDoLocal)
{
    // The two movements of a pair share the product and the first six characters of `info`, so the
    // grouping makes them one row. Their quantities differ only in sign, hence abs(), and the
    // final letter tells which place is the origin. Where stock is kept by location, its number is
    // filled with zeros: with two digits, 7 becomes "07." before the name, while 123 stays whole,
    // since repeat() gives nothing for a negative count. The number goes in twice because
    // `transest.codigo` is an integer and `processo` is text.
    return {R"(
        SELECT left(r.info, 6) AS seq, r.codigo, max(abs(r.quant)) AS quant, max(r.lote) AS lote,
               (SELECT trim(nome) FROM estlote WHERE codigo = max(r.lote)) AS nomelote,
               max(lugar) FILTER (WHERE r.info LIKE '%A') AS origem,
               max(lugar) FILTER (WHERE r.info LIKE '%B') AS destino
        FROM razaloja r
        LEFT JOIN razalocdep d USING (chavepri)
        LEFT JOIN estloc l ON l.codigo = d.locdep AND l.codfil = (SELECT codfil FROM transest WHERE codigo = $1),
        LATERAL (SELECT CASE WHEN $3 AND r.tipo = 'L' THEN repeat('0', $4) || '.INTERNO'
                             WHEN $3 AND d.locdep > 0
                             THEN concat(repeat('0', $4 - length(d.locdep::text)), d.locdep, '.', trim(l.nome))
                             WHEN r.tipo = 'L' THEN 'Loja'
                             ELSE 'Depósito' END) nome (lugar)
        WHERE r.movto = 'TR' AND r.processo = $2
        GROUP BY 1, 2)",
            {numero, QString::number(numero), tConfig::EstQuantLoc(), digitosDoLocal}};
}

Transferencia cabecalhoDe(Banco& banco, int numero)
{
    const auto linha =
        banco.linha("SELECT emissao, posicao, requerente, obs FROM transest WHERE codigo = $1", {numero});
    // Both loading and printing start here, so an unknown number ends the operation before its
    // items are looked for.
    if (!linha)
        AbortaComMsg("Registro não encontrado.");
    return {.requerente = (*linha)["requerente"].texto().trimmed(),
            .obs = (*linha)["obs"].texto().trimmed(),
            .emissao = (*linha)["emissao"].data(),
            .posicao = TextoDoCodigo("transest", "posicao", (*linha)["posicao"].texto())};
}

Resultado itensParaImprimir(Banco& banco, int numero)
{
    // The columns must stay in the order of listagemDe, which reads them by position. Joining the
    // lot's name with || makes that whole piece null when there is no lot, and concat() skips
    // nulls, so "[Lote: ...]" appears only with one. A product with several barcodes shows the
    // greatest of those that do not begin with F, and stays on one row.
    return banco.AbreSQL(
        R"(
        SELECT t.origem, t.destino, concat(t.codigo, '.', e.nome, ' [Lote: ' || t.nomelote || ']') AS nomeitem, e.un, t.quant, e.venda,
               (SELECT max(ean) FROM estcod c WHERE c.codigo = t.codigo AND ean NOT LIKE 'F%') AS ean, e.codaux1,
               f.nome AS fornecedor
        FROM ()"
        + sqlItens(numero, 1) + ") t LEFT JOIN" + SqlTabelaEstoqueFilial()
        + "e ON e.codigo = t.codigo LEFT JOIN cliente f ON f.codigo = e.fornec ORDER BY e.busca, t.seq");
}

Listagem listagemDe(const Resultado& itens)
{
    using enum TipoColuna;
    // Nine columns for the nine that the query selects, in the same order. A column added in one
    // place has to be added in the other.
    Listagem listagem{.colunas = {{"Origem"},
                                  {"Destino"},
                                  {"Descrição"},
                                  {"Un."},
                                  {"Quant.", Decimal, 3},
                                  {"Venda", Decimal},
                                  {"Cód.Barras"},
                                  {DescreveCampo("estoque", "codaux1").rotulo},
                                  {"Fornecedor/Fabricante"}}};
    for (const Linha& item : itens) {
        QList<ValorListagem>& celulas = listagem.linhas.emplace_back();
        // The column's type decides how the value is read, so it must suit what the query gives at
        // that position.
        for (int coluna = 0; coluna < listagem.colunas.size(); ++coluna)
            celulas << ValorDaCelula(item[coluna], listagem.colunas[coluna].tipo);
    }
    return listagem;
}

class TFormEstTransferenciaRelat1 : public TFormRelat {
public:
    TFormEstTransferenciaRelat1(int numero, const Transferencia& cabecalho, const Listagem& itens)
        : TFormRelat({.titulo = "Transferência de Estoque nº " + ComZeros(6, numero)
                          + " :: Emissão: " + FormataData(cabecalho.emissao) + " :: Posição: " + cabecalho.posicao},
                     Papel::a4().paisagem())
    {
        // The header's texts come before the items.
        paragrafo("Requerente:  " + cabecalho.requerente);
        paragrafo("Obs.: " + cabecalho.obs);
        espaco(2);
        AdicionaListagem(*this, itens);
    }
};

} // namespace

std::vector<ItemTransferido> LinhasDaTransferencia(Banco& banco, const ItemTransferido& item,
                                                   const b_CheckCadEstoque& produto,
                                                   const std::vector<ItemTransferido>& lancados)
{
    // The checks come before the lots are asked for, so the operator does not choose lots for a
    // line that would be refused anyway.
    if (item.origem == item.destino)
        AbortaComMsg("As opções de origem/destino não podem ser iguais.");
    ExigeProdutoSemGrades(banco, item.codigo);
    est_ValidaQuantMultipla({.multiplo = produto.multiplo, .quant = item.quant, .avisa = true});
    confereSaldo(banco, item, lancados);
    // With no open transfer the number is 0 and nothing is asked. "Não" ends the operation.
    if (const int aberta = transferenciaAberta(banco, item.codigo); aberta
        && !PerguntaSimNao("Existe uma Transferência em Aberta (nº " + ComZeros(6, aberta) + ") do item informado."
                           + seContinua))
        throw Abortado();
    // Here repeated lines are looked for lot by lot, once the lots are chosen; a product without
    // lots is checked below.
    if (produto.lote)
        return repartePorLote(banco, item, produto, lancados);
    recusaRepetido(item, lancados);
    return {item};
}

QList<int> GravaTransferencia(Banco& banco, const Transferencia& transferencia)
{
    struct Documento {
        int numero = 0;
        int itens = 0;
    };
    // Separate transfers for each origin need both the setting and stock kept by location.
    const bool porOrigem = ConfigLigada("Est_TransfAgrupSldOrigem") && tConfig::EstQuantLoc();
    QHash<QString, Documento> documentos;
    QList<int> numeros, produtos;
    QList<LancamentoEstoque> movimentos;
    for (const ItemTransferido& item : transferencia.itens) {
        // Without grouping the lines share the empty key, and so a single transfer. A new entry
        // has number 0, which makes its header be written at its first item; with no items no
        // number is taken. Origins A, B, A give two transfers, the first with items 1 and 2 and
        // the second with item 1.
        Documento& documento = documentos[porOrigem ? item.origem : QString()];
        if (documento.numero == 0)
            numeros << (documento.numero = nCad(banco, transferencia));
        produtos << item.codigo;
        // The sequence restarts in each transfer, which is enough because the pairs are looked for
        // within one number.
        movimentos << movimentosDo(item, documento.numero, ++documento.itens);
    }
    ExigeCadastros(banco, {{Dados::tEstoque, produtos}});
    // Locked before the balances are read, so that they still hold when the movements are posted.
    est_TravaProdutos(banco, produtos);
    // Only the refusal is repeated: where the rule is to ask, the operator already answered when
    // he entered the line.
    if (SemSaldo(ConfigInteira("EstTransProcSld")) == SemSaldo::Recusa)
        exigeSaldos(banco, transferencia.itens);
    // Lots are checked here only where they may not go negative.
    if (!tConfig::EstLoteNegativo())
        exigeLotes(banco, transferencia.itens);
    est_LancaEstoqueEmLote(banco, movimentos);
    return numeros;
}

Transferencia CarregaTransferencia(Banco& banco, int numero)
{
    Transferencia transferencia = cabecalhoDe(banco, numero);
    // The sequence is text, but its six digits sort as numbers do. The left join keeps an item
    // whose product no longer has a record.
    for (const Linha& item : banco.AbreSQL("SELECT t.*, e.nome, e.un FROM (" + sqlItens(numero, 2)
                                           + ") t LEFT JOIN estoque e ON e.codigo = t.codigo ORDER BY t.seq")) {
        transferencia.itens.push_back({.origem = item["origem"].texto(),
                                       .destino = item["destino"].texto(),
                                       .codigo = item["codigo"].inteiro(),
                                       .nome = item["nome"].texto().trimmed(),
                                       .un = item["un"].texto().trimmed(),
                                       .quant = item["quant"].valor(),
                                       .lote = item["lote"].inteiro(),
                                       .nomeLote = item["nomelote"].texto()});
    }
    return transferencia;
}

void RelatSimples(Banco& banco, int numero)
{
    const StatusEmCurso status("Acessando os itens ...");
    // The header and the items are read apart, as the report puts the first in its title and
    // opening lines and the second in the table.
    const Transferencia cabecalho = cabecalhoDe(banco, numero);
    const Resultado itens = itensParaImprimir(banco, numero);
    MsgStatus("Aguarde, finalizando...");
    const Listagem listagem = listagemDe(itens);
    MsgStatus("Aguarde, gerando relatório...");
    VisualizarRelatorio(TFormEstTransferenciaRelat1(numero, cabecalho, listagem).conclui());
}
