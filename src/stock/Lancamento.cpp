/*
 * Turns stock movements into calls of the server function `usp_AtuEstoque`. A batch first reads
 * the components of the kits that take them along, puts them right after their kit, builds one
 * statement for each resulting line, checks the sizes and sends the statements together. The keys
 * handed back belong to the caller's lines, not to the components added. The functions at the end
 * set the moment of the movement and take or wait for product locks on the same connection, so
 * they have to come before the posting that relies on them.
 */
#include "stock/Lancamento.h"

#include "core/Configuracao.h"
#include "core/Operador.h"
#include "platform/Formatos.h"
#include "stock/Contagens.h"
#include "stock/ProdutosComGrades.h"

namespace {

// The sign is looked for from the third character on, so "VE-" is a reversal and "VE" is not. The
// text must come trimmed: a blank after the sign would hide it.
bool ehEstorno(const QString& movto)
{
    return movto.mid(2) == "-" || movto == MovtoInterno::estorno || movto == MovtoInterno::desfeito;
}

bool exigeDetalhes(const LancamentoEstoque& linha)
{
    return !linha.jaOcorreu && !ehEstorno(linha.movto.trimmed());
}

void exigeGrades(Banco& banco, const QList<LancamentoEstoque>& linhas)
{
    QList<int> semGrade;
    for (const LancamentoEstoque& linha : linhas) {
        if (linha.grade == 0 && exigeDetalhes(linha))
            semGrade << linha.codigo;
    }
    // The products are gathered first so that one question serves the whole batch; the second pass
    // then names the first line at fault.
    const QSet<int> comGrades = est_ProdutosComGrades(banco, semGrade);
    for (const LancamentoEstoque& linha : linhas) {
        if (linha.grade == 0 && exigeDetalhes(linha) && comGrades.contains(linha.codigo)) {
            AbortaComMsg(
                QString("Grade não declarada no item cód. %1 do dia %2 do movimento '%3' de número %4.")
                    .arg(QString::number(linha.codigo), FormataData(Hoje()), linha.movto.trimmed(), linha.docto));
        }
    }
}

/// A reversal moves the components exactly when the movement that it undoes did.
bool moveComponentes(const LancamentoEstoque& linha)
{
    using namespace MovtoEstoque;
    // Compared with the first two letters, so "VE-" is left out just as "VE" is.
    static const QStringList semComponentes = {venda, compra, componente, balanco, transferencia};
    const QString movto = linha.movto.trimmed();
    if (linha.semComponentes || semComponentes.contains(movto.left(2)))
        return false;
    // A kit that leaves with -2 takes its components, and the reversal with +2 brings them back.
    // An entry of +2 moves none, and neither does its reversal of -2.
    return ehEstorno(movto) ? linha.quant > 0 : linha.quant < 0;
}

/// The rows of `itp` by kit, for the lines that take their components with them.
QHash<int, QList<Linha>> componentesDe(Banco& banco, const QList<LancamentoEstoque>& linhas)
{
    QList<int> produtos;
    for (const LancamentoEstoque& linha : linhas) {
        if (moveComponentes(linha))
            produtos << linha.codigo;
    }
    QHash<int, QList<Linha>> componentes;
    if (produtos.isEmpty())
        return componentes;
    // A kit on two lines still gives its rows once, and both lines share them. The LEFT JOIN keeps
    // a component that has no row in the store's table.
    for (const Linha& componente :
         banco.AbreSQL("SELECT i.codigo, i.codprod, i.quant, e.custo FROM itp i LEFT JOIN" + SqlTabelaEstoqueFilial()
                       + Sql("e ON e.codigo = i.codprod WHERE i.codigo = ANY($1) ORDER BY i.codprod", {produtos})))
        componentes[componente["codigo"].inteiro()] << componente;
    return componentes;
}

// The kit's sign carries over: -2 kits with 3 units in each post -6. Size, colour, lot and place
// are not copied, so the component is posted with their defaults, in the store.
LancamentoEstoque doComponente(const LancamentoEstoque& kit, const Linha& componente)
{
    return {.codigo = componente["codprod"].inteiro(),
            .movto =
                ehEstorno(kit.movto.trimmed()) ? MovtoDoEstorno(MovtoEstoque::componente) : MovtoEstoque::componente,
            .docto = kit.docto,
            .data = kit.data,
            .quant = kit.quant * componente["quant"].valor(),
            .unitario = componente["custo"].valor(),
            .info = kit.movto.trimmed(),
            .filial = kit.filial,
            .jaOcorreu = kit.jaOcorreu};
}

Sql instrucaoDe(const LancamentoEstoque& linha)
{
    const LugarDeContagem lugar = est_LugarDeContagem(linha.tipo, exigeDetalhes(linha));
    const bool comGrade = tConfig::EstGradeCor();
    return {"SELECT usp_AtuEstoque($1, $2, $3, $4, $5, $6, $7, $8, $9, $10, $11, $12, $13, $14, $15, $16)",
            {linha.codigo, linha.data, linha.movto.trimmed(), linha.docto, linha.quant, linha.unitario, linha.descAcres,
             lugar.tipo, linha.codUser, linha.filial, linha.info, lugar.local, linha.lote, comGrade ? linha.grade : 0,
             comGrade ? linha.cor : 0, tConfig::CompraCustoPorFilial()}};
}

} // namespace

QString MovtoDoEstorno(const QString& movto)
{
    return movto + u'-';
}

qint64 est_LancaEstoque(Banco& banco, const LancamentoEstoque& linha)
{
    return est_LancaEstoqueEmLote(banco, {linha}).first();
}

QList<qint64> est_LancaEstoqueEmLote(Banco& banco, const QList<LancamentoEstoque>& lancamentos)
{
    if (lancamentos.isEmpty())
        return {};
    const QHash<int, QList<Linha>> componentes = componentesDe(banco, lancamentos);
    QList<LancamentoEstoque> linhas;
    // Where the caller's lines stand among the expanded ones: a kit with two components followed
    // by a plain line gives 0 and 3.
    QList<qsizetype> pedidas;
    for (const LancamentoEstoque& linha : lancamentos) {
        pedidas << linhas.size();
        linhas << linha;
        if (moveComponentes(linha)) {
            for (const Linha& componente : componentes.value(linha.codigo))
                linhas << doComponente(linha, componente);
        }
    }
    std::vector<Sql> instrucoes;
    std::ranges::transform(linhas, std::back_inserter(instrucoes), instrucaoDe);
    // Checks the expanded list, so a component without its size also stops the batch before a
    // statement is sent.
    exigeGrades(banco, linhas);

    const std::vector<Resultado> resultados = banco.AbreVarias(instrucoes);
    QList<qint64> chaves;
    for (const qsizetype posicao : pedidas)
        chaves << resultados[posicao][0][0].inteiroLongo();
    return chaves;
}

void est_OcorreuEm(Banco& banco, const QDateTime& momento)
{
    // A moment that is invalid or not yet past is sent as an empty text, which also clears one set
    // earlier in the transaction.
    const bool passado = momento.isValid() && momento < Agora();
    banco.enfileira("SELECT set_config('pdv.ocorrido', $1, true), set_config('pdv.fora_das_contagens', '', true)",
                    {passado ? momento.toString("yyyy-MM-dd HH:mm:ss") : QString("")});
}

void est_TravaProdutos(Banco& banco, const QList<int>& produtos)
{
    banco.ExecutaSQL("SELECT usp_TravaProdutos($1)", {produtos});
}

void est_EsperaProdutos(Banco& banco, const QList<int>& produtos)
{
    if (produtos.isEmpty())
        return;
    // By itself the statement gives the locks up as it ends. A commit for it, lost with the connection, would be taken
    // for that of the save that follows.
    if (!banco.emTransacao())
        return est_TravaProdutos(banco, produtos);
    // Going back to the savepoint gives them up, and travels with the next statement.
    banco.enfileira("SAVEPOINT espera");
    // Queued here instead of calling `est_TravaProdutos`, to keep its place between the savepoint
    // and the rollback.
    banco.enfileira("SELECT usp_TravaProdutos($1)", {produtos});
    banco.enfileira("ROLLBACK TO espera");
    // The rollback leaves the savepoint itself standing, so without this they would pile up in a
    // transaction that waits more than once.
    banco.enfileira("RELEASE espera");
}
