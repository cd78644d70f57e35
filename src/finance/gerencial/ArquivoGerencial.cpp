/*
 * Keeps the day files of the management ledger: finds the open ones, guards their dates and
 * accounts, and cancels them. A cancellation runs in one transaction that locks the file, undoes
 * its entries from the newest to the oldest, and only then marks the file as cancelled. How an
 * entry is undone depends on its origin: one with a settlement operation is reversed through
 * tCtrlFinanc, and one without is taken back directly in the instalment's tables.
 * TravaArquivoAberto must run inside the caller's transaction, as its lock ends with it.
 */
#include "finance/gerencial/ArquivoGerencial.h"

#include "core/EmTransacao.h"
#include "core/Operador.h"
#include "core/Sessao.h"
#include "finance/CtrlFinanc.h"

// An account number can occur more than once in gr_placon; min() keeps the subquery to the single
// row that it may return.
const TabelaDeDados Dados::tGr_Arq{.nome = "gr_arq",
                                   .titulo = "Arquivos Gerenciais",
                                   .colunas = {"codigo", "diario", "posicao", "cntfixo", "obs"},
                                   .extras = R"((SELECT u.nome FROM usuario u WHERE u.codigo = t.coduser) AS operador,
                 (SELECT min(p.nome) FROM gr_placon p WHERE p.conta = t.cntfixo) AS cntfixo_nome)"};

namespace {

/// Reversing the settlement cancels its cheques: one that was paid would then be owed a second time.
void exigeChequesSemPagamento(Banco& banco, int operacao)
{
    // The rows are locked before the check below, and in order of code, so that two transactions
    // locking the same ones do not end up waiting for each other.
    banco.ExecutaSQL(
        "SELECT 1 FROM receber WHERE processo = $1 AND NOT titulo_de_venda(receber) ORDER BY codigo FOR UPDATE",
        {operacao});
    // An operation that is already cancelled does not count, and one paid cheque is enough to
    // refuse.
    const Celula pago = banco.escalar(R"(SELECT r.docto FROM receber r
                                         JOIN recop o ON o.codigo = r.processo AND o.posicao <> 'C'
                                         JOIN recebido p ON p.codigo = r.codigo AND p.dtquitado IS NOT NULL
                                         WHERE r.processo = $1 AND NOT titulo_de_venda(r) ORDER BY r.codigo LIMIT 1)",
                                      {operacao});
    if (!pago.nulo())
        AbortaComMsg(
            QString("Não é possível cancelar o lote.\nO cheque %1, recebido na quitação nº %2, já tem pagamento.")
                .arg(pago.texto())
                .arg(operacao));
}

/// A payment that the ledger made by itself, with no settlement operation behind it.
void desfazPagamentoGerencial(Banco& banco, TipoFinanc tipo, int parcela, int arquivo)
{
    const TabelasFinanc tabelas = TabelasDe(tipo);
    // One statement deletes the file's payments and gives their sum back to the instalment: with
    // 40 open and 60 deleted, 100 is open again. The state returns to AB, except that CA stays.
    // Without the EXISTS, an instalment with nothing deleted would get a null balance, since the
    // sum of no rows is null.
    banco.ExecutaSQL(Sql(QString(R"(
        WITH desfeitos AS (DELETE FROM %2 WHERE codigo = $1 AND flagprocess = 'GE' AND processo = $2 RETURNING valor)
        UPDATE %1 SET valorab = valorab + (SELECT sum(valor) FROM desfeitos),
                      posicao = CASE posicao WHEN 'CA' THEN 'CA' ELSE 'AB' END
        WHERE codigo = $1 AND EXISTS (SELECT FROM desfeitos))")
                             .arg(tabelas.parcelas, tabelas.baixas),
                         {parcela, arquivo}));
}

// Entries for a discount, interest or a fine carry neither an instalment nor an operation, so the
// query passes them over. The main entries that remain have a plain direction: credit means
// receivable and debit means payable.
void desfazLancamentos(Banco& banco, int arquivo)
{
    tCtrlFinanc controle(banco);
    controle.SetCodUser(CodUsuarioLogado());
    // Newest first: the payment of a cheque is undone before the settlement that took the cheque.
    for (const Linha& lancamento : banco.AbreSQL(R"(SELECT codfinanc, movto, codquitacao FROM gr_arqi
                                                    WHERE codigo = $1 AND posicao = 'F'
                                                      AND (codfinanc > 0 OR codquitacao > 0)
                                                    ORDER BY seq DESC, id DESC)",
                                                 {arquivo})) {
        const QString movto = lancamento["movto"].texto();
        const int operacao = lancamento["codquitacao"].inteiro();
        if (operacao <= 0) {
            desfazPagamentoGerencial(banco, movto == MovtoGerencial::debito ? TipoFinanc::Pagar : TipoFinanc::Receber,
                                     lancamento["codfinanc"].inteiro(), arquivo);
        } else if (movto == MovtoGerencial::credito) {
            // Checked here and not ahead of the loop: payments made later in this same file have
            // been undone by now, so they do not block the reversal.
            exigeChequesSemPagamento(banco, operacao);
            controle.Estorna(operacao, TipoFinanc::Receber);
        } else {
            controle.Estorna(operacao, TipoFinanc::Pagar);
        }
    }
}

} // namespace

QList<MovimentoGerencial> MovimentosAbertos(Banco& banco, QDate dia)
{
    QList<MovimentoGerencial> movimentos;
    // DISTINCT ON gives one row per file even when several accounts share the number, taking the
    // lowest inativar and then the lowest code. The left join keeps the files without a fixed
    // account. The file's code is named arquivo because codigo is the account's here.
    for (const Linha& linha : banco.AbreSQL(R"(
            SELECT DISTINCT ON (c.codigo) c.codigo AS arquivo, c.diario, c.obs, c.cntfixo AS conta,
                   p.codigo, p.nome, p.movto
            FROM gr_arq c LEFT JOIN gr_placon p ON p.conta = c.cntfixo AND c.cntfixo <> ''
            WHERE c.diario = $1 AND c.codfil = $2 AND c.posicao = $3
            ORDER BY c.codigo, p.inativar, p.codigo)",
                                            {dia, CodFilialAtual(), PosicaoArquivo::aberto})) {
        // simplified() brings notes of several lines onto one, to fit a grid row.
        movimentos << MovimentoGerencial{.codigo = linha["arquivo"].inteiro(),
                                         .diario = linha["diario"].data(),
                                         .obs = linha["obs"].texto().simplified(),
                                         .contaInicial = ContaGerencial::de(linha)};
    }
    return movimentos;
}

void ExigeContaComMovimento(const MovimentoGerencial& movimento)
{
    if (movimento.contaInicial.movto.isEmpty())
        AbortaComMsg("O plano de contas deve conter um movimento cadastrado!");
}

// Only a strictly later day blocks: with a file closed on the 10th, the 9th is refused and the
// 10th still passes.
void ExigeDiarioAposOsFechados(Banco& banco, QDate diario)
{
    if (banco.linha("SELECT 1 FROM gr_arq WHERE posicao = $1 AND codfil = $2 AND diario > $3 LIMIT 1",
                    {PosicaoArquivo::fechado, CodFilialAtual(), diario}))
        AbortaComMsg("Não é possível iniciar um novo arquivo com a data informada por haver registros de período "
                     "posterior já encerrado.");
}

// The state is part of the locking query, so a file that is closed or cancelled gives no row and
// the answer is false.
bool TravaArquivoAberto(Banco& banco, int arquivo)
{
    return banco
        .linha("SELECT 1 FROM gr_arq WHERE codigo = $1 AND posicao = $2 FOR UPDATE", {arquivo, PosicaoArquivo::aberto})
        .has_value();
}

void RecusaCancelamentoDoLote()
{
    AbortaComMsg("O cancelamento é permitido somente a lotes em \"Aberto\".");
}

void CancelaLoteGerencial(Banco& banco, int arquivo)
{
    EmTransacao(banco, [&] {
        // The form has tested the state too, but on a record read earlier; only the test under the
        // lock counts.
        if (!TravaArquivoAberto(banco, arquivo))
            RecusaCancelamentoDoLote();
        desfazLancamentos(banco, arquivo);
        // Comes last, when every entry has been undone. An abort before this point leaves the file
        // open.
        banco.ExecutaSQL("UPDATE gr_arq SET posicao = $2, coduser = $3, dtstatus = localtimestamp WHERE codigo = $1",
                         {arquivo, PosicaoArquivo::cancelado, CodUsuarioLogado()});
    });
}
