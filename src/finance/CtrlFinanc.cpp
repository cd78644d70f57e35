/*
 * Holds a list of one person's instalments, spreads the money handed over across the selected ones
 * in list order, and reverses such payments. The list, its totals and the cheques stay in the
 * object between calls: selecting and apportioning recompute the totals, `PreparaQuitacao` checks
 * the amounts and collects the cheques, and `GravaQuitacao` locks the rows, divides the money and
 * records it in one transaction. Receivables and payables share this code through the table names
 * that `TabelasDe` gives for the type.
 */
#include "finance/CtrlFinanc.h"

#include "core/Configuracao.h"
#include "core/Consumidor.h"
#include "core/Dados.h"
#include "core/Operador.h"
#include "core/fiscal/Rateio.h"
#include "finance/boleto/Boletos.h"
#include "platform/Formatos.h"

namespace {

int portadorDosCheques()
{
    const int configurado = tConfig::PortadorDoCheque();
    return configurado != 0 ? configurado : 1;
}

} // namespace

tCtrlFinanc::tCtrlFinanc(Banco& banco, TipoFinanc tipo)
    : m_banco(banco)
    , m_tipo(tipo)
{
}

// The type, the user and the branch stay as they were set, while the settlement date goes back to
// today.
void tCtrlFinanc::Limpa()
{
    m_itens.clear();
    m_indice = -1;
    LimpaTotais();
    m_cheques.Limpa();
    m_pessoa.Limpa();
    m_dataQuitacao = Hoje();
}

void tCtrlFinanc::SetDataQuitacao(QDate data)
{
    if (data > Hoje())
        AbortaComMsg("Data de quitação não pode ser maior que data atual.");
    m_dataQuitacao = data;
}

void tCtrlFinanc::Extrato(int pessoa, const QString& filtroPos, QDate dataQuitacao)
{
    Limpa();
    m_pessoa.Seek(m_banco, pessoa);
    const QString posicao = filtroPos.trimmed();
    using namespace PosicaoFinanc;
    if (!QStringList{"", aberta, paga, cancelada}.contains(posicao))
        AbortaComMsg("Parâmetro inválido em \"filtroPos\" no método Extrato em tCtrlFinanc.");
    // Must follow `Limpa`, which resets the date to today, and precede the load and the totals,
    // which both depend on it.
    SetDataQuitacao(dataQuitacao);
    m_itens = CarregaParcelas(m_banco, m_tipo, m_pessoa, posicao, m_dataQuitacao);
    AtualizaTotais();
}

// The totals do not take the new instalment in until the next call that recomputes them.
int tCtrlFinanc::NovoItem(const tFinanc& parcela)
{
    m_itens << parcela;
    return m_itens.size() - 1;
}

void tCtrlFinanc::AtualizaTotais()
{
    totaliza(false);
}

void tCtrlFinanc::totaliza(bool soSelecionadas)
{
    LimpaTotais();
    for (const tFinanc& parcela : std::as_const(m_itens)) {
        // Paid and cancelled instalments never count, even when selected. One that falls due on
        // the settlement date itself is still counted as not yet due.
        if (!parcela.aberta() || (soSelecionadas && !parcela.selecionado))
            continue;
        (parcela.vencto >= m_dataQuitacao ? m_totais.aVencer : m_totais.vencido) += parcela.valorAb;
        m_totais.descAcres += parcela.descAcres;
    }
}

// An unknown code changes no mark, but the totals are narrowed to the selection all the same.
// Unselecting also leaves `m_indice` on the instalment found.
bool tCtrlFinanc::SelecionaItem(int codigo, bool selecionado)
{
    const auto achada = std::ranges::find(m_itens, codigo, &tFinanc::codigo);
    m_indice = achada == m_itens.end() ? -1 : achada - m_itens.begin();
    if (m_indice >= 0)
        achada->selecionado = selecionado;
    totaliza(true);
    return m_indice >= 0;
}

void tCtrlFinanc::RateiaDescAcres(Currency valor)
{
    // Instalments that are not selected or not open enter as 0 instead of being left out, so that
    // share number i belongs to `m_itens[i]`.
    QList<Currency> abertos;
    for (const tFinanc& parcela : std::as_const(m_itens))
        abertos << (parcela.selecionado && parcela.aberta() ? parcela.valorAb : 0);
    const QList<Currency> partes = RateiaPeloAcumulado(valor, abertos);
    for (qsizetype i = 0; i < m_itens.size(); ++i)
        m_itens[i].descAcres = partes[i];
    totaliza(true);
}

QList<tFinanc> tCtrlFinanc::selecionadas() const
{
    // The result is a copy: a change made through `itens()` reaches the payment only if it comes
    // before this call.
    QList<tFinanc> parcelas = m_itens;
    parcelas.removeIf([](const tFinanc& parcela) { return !parcela.selecionado || !parcela.aberta(); });
    return parcelas;
}

int tCtrlFinanc::Quitar(const Quitacao& quitacao)
{
    // The operator may take a while to enter the cheques, so this comes before `GravaQuitacao`
    // opens its transaction and locks the instalments.
    PreparaQuitacao(quitacao);
    return GravaQuitacao(quitacao);
}

void tCtrlFinanc::PreparaQuitacao(const Quitacao& quitacao)
{
    // After `Extrato` the totals cover every open instalment, so they are narrowed to the
    // selection before `verbaDe` reads them. `GravaQuitacao` does not do this again: it relies on
    // the totals left here, and the selection must not change in between.
    totaliza(true);
    verbaDe(quitacao);
    pedeCheques(quitacao.cheque);
}

int tCtrlFinanc::GravaQuitacao(const Quitacao& quitacao)
{
    Verba verba = verbaDe(quitacao);
    Transacao transacao(m_banco);
    // The shares below are computed from the listed amounts, which hold good only once the rows
    // are locked and found unchanged.
    travaSelecionadas();
    const int operacao = abreOperacao(quitacao);
    const bool noCaixa = quitacao.origem == OrigemDaQuitacao::caixa;
    const QList<tFinanc> parcelas = selecionadas();
    QList<Verba> pagos;
    QList<int> foraDoBoleto;
    // Cash is used up before transferred money. With 60 in cash and 70 transferred against debts
    // of 100 and 30, the first takes 60 and 40, the second 0 and 30.
    for (const tFinanc& parcela : parcelas) {
        // Each selected instalment must receive something. With 50 against debts of 100 and 30,
        // the first takes it all and the second makes the whole operation fail.
        if (verba.dinheiro <= 0 && verba.transferido <= 0)
            AbortaComMsg("Valor informado para pagamento é insuficiente para baixa do(s) registro(s) selecionado(s).\n"
                         "O valor paga na ordem da lista: desmarque (F6) os últimos.");
        const Currency devido = parcela.valorAb + parcela.descAcres;
        const Currency dinheiro = std::min(verba.dinheiro, devido);
        const Currency transferido = std::min(verba.transferido, devido - dinheiro);
        if (devido - dinheiro > residuo)
            foraDoBoleto << parcela.codigo;
        // The shares are kept in step with `parcelas` and written only after this loop, so the
        // refusal above comes before the first `baixa`.
        pagos << Verba{dinheiro, transferido};
        verba = {verba.dinheiro - dinheiro, verba.transferido - transferido};
    }
    // Only what is paid whole in cash may have been paid by its boleto. A till cancels them once nothing can undo the
    // payment any more.
    if (m_tipo == TipoFinanc::Receber && !noCaixa && !foraDoBoleto.isEmpty())
        BoletoReceberAlterado(m_banco, {"codigo = ANY ($1)", {foraDoBoleto}});
    // A payment at the till goes to the till's management account, any other to the instalment's
    // own, which the caller may have changed in the list.
    for (qsizetype i = 0; i < parcelas.size(); ++i)
        baixa(parcelas[i], operacao, pagos[i], noCaixa ? ContaGerencialDoCaixa() : parcelas[i].grConta);
    for (const tCheque& cheque : std::as_const(m_cheques.cheques))
        gravaCheque(cheque, operacao);
    transacao.confirma();
    return operacao;
}

// Works out how much of each kind of money counts towards the debt. Cheques and the rest go first
// and cash only fills what they leave, so that change comes out of the cash. For a total of 100,
// with 70 in cheques and 50 in cash, the cash counts as 30 and the other 20 is change. A cheque of
// 120 for the same total counts as 100, and cash as 0.
tCtrlFinanc::Verba tCtrlFinanc::verbaDe(const Quitacao& quitacao) const
{
    const Currency total = GetTotalQuitar();
    if (total <= 0) {
        // When the selection still has an open amount and the total is nevertheless not positive,
        // a discount has eaten it up, and the message says so.
        const bool descontouTudo = GetTotalSelecionado() > 0;
        AbortaComMsg(QString("Soma total de itens não informado ou os Documentos já foram Quitados.")
                     + (descontouTudo ? "\nO desconto deve deixar ao menos R$ 0,01 a pagar." : ""));
    }

    const Currency semDinheiro = quitacao.cheque + quitacao.outros;
    const Currency dinheiro = std::min(quitacao.dinheiro, std::max<Currency>(0, total - semDinheiro));
    const Currency transferido = std::min(total - dinheiro, semDinheiro);
    if (dinheiro + transferido <= 0)
        AbortaComMsg("Valor total que será quitado não informado.\nPreencha \"Dinheiro\" ou \"Cheque\".");
    return {dinheiro, transferido};
}

void tCtrlFinanc::pedeCheques(Currency valor)
{
    // Cheques left from an earlier payment must go, or `GravaQuitacao` would record them with this
    // one.
    if (valor <= 0)
        return m_cheques.Limpa();
    if (m_tipo == TipoFinanc::Pagar)
        AbortaComMsg("Não é permitido quitação com Cheque em Contas a Pagar.");

    m_cheques.LancaCheques(valor);
    // Each cheque becomes a receivable, so together they must match the amount from which the
    // payment is computed, to the cent.
    if (const Currency lancado = m_cheques.GetTotal(); lancado != valor)
        AbortaComMsg("Total lançado em cheque não confere com o valor informado.\n\n    Valor Informado:  "
                     + CurrToStr2(valor) + "\n    Total Lançado:  " + CurrToStr2(lancado));
}

void tCtrlFinanc::travaSelecionadas()
{
    QList<tFinanc> parcelas = selecionadas();
    std::ranges::sort(parcelas, {}, &tFinanc::codigo);
    QList<int> codigos;
    for (const tFinanc& parcela : std::as_const(parcelas))
        codigos << parcela.codigo;
    // In code order, so that two tills never wait for each other.
    QMap<int, Currency> abertos;
    for (const Linha& linha :
         m_banco.AbreSQL(Sql("SELECT codigo, valorab FROM " + TabelasDe(m_tipo).parcelas
                                 + " WHERE codigo = ANY($1) AND posicao = 'AB' ORDER BY codigo FOR UPDATE",
                             {codigos})))
        abertos[linha["codigo"].inteiro()] = linha["valorab"].valor();
    // A code missing from the answer is no longer open; a different amount means that it was paid
    // in part or changed. If 100 was listed and 40 has been paid elsewhere, the row says 60 and
    // the payment is refused, since its shares would be based on the 100.
    for (const tFinanc& parcela : std::as_const(parcelas)) {
        if (!abertos.contains(parcela.codigo) || abertos[parcela.codigo] != parcela.valorAb)
            throw Erro(QString("O documento %1/%2 foi alterado ou quitado depois de listado.\nRefaça a consulta.")
                           .arg(parcela.docto)
                           .arg(parcela.parcela));
    }
}

int tCtrlFinanc::abreOperacao(const Quitacao& quitacao)
{
    const QString operacoes = TabelasDe(m_tipo).operacoes;
    // The number is needed first, as the payment rows, the card rows and the cheques all refer to
    // it.
    const int operacao = PegaProximoNumero(m_banco, operacoes);
    // The operation starts in position 'F'. `Estorna` turns it into 'C', which is how a second
    // reversal is recognised.
    m_banco.enfileira(SqlInsere(operacoes,
                                {{"codigo", operacao},
                                 {"data", m_dataQuitacao},
                                 {"localop", quitacao.origem},
                                 {"resp", m_pessoa.codigo},
                                 {"coduser", m_codUser},
                                 {"codfil", m_codFil},
                                 {"posicao", "F"},
                                 {"obs", quitacao.obs}}));
    return operacao;
}

// Lowers one instalment by its share and records the payment so that it can be undone. In the
// record, `valor` is the cash less the surcharge, so that `valor` plus `transferido` is the
// principal paid. Paying 40 in cash on 100 with a surcharge of 5 leaves 65 open and records 35 and
// 5; 65 plus 35 gives back the 100. If the full 105 is transferred, `valor` is -5 and
// `transferido` 105.
void tCtrlFinanc::baixa(const tFinanc& parcela, int operacao, const Verba& pago, int grConta)
{
    const TabelasFinanc tabelas = TabelasDe(m_tipo);
    const bool receber = m_tipo == TipoFinanc::Receber;
    const Currency saldo = RoundToCurr(2, parcela.valorAb + parcela.descAcres - pago.dinheiro - pago.transferido);
    // Paying 99.99 in cash on a debt of 100 leaves 0.01, which closes the instalment: `descacres`
    // is recorded as -0.01 and `valor` as 100.
    const bool quitada = saldo <= residuo;
    const QString posicao = quitada ? PosicaoFinanc::paga : PosicaoFinanc::aberta;
    // What is forgiven is a discount: reversing the payment then reopens the whole instalment.
    const Currency descAcres = parcela.descAcres - (quitada ? std::max<Currency>(0, saldo) : 0);

    // A management account of 0 keeps the one already in the row. Only receivables have their
    // `valordesc` cleared.
    m_banco.enfileira(Sql(QString(R"(UPDATE %1 SET dtstatus = localtimestamp, posicao = $2, valorab = $3, %2
                                                    grconta = coalesce(nullif($4, 0), grconta)
                                      WHERE codigo = $1)")
                              .arg(tabelas.parcelas, receber ? "valordesc = 0," : ""),
                          {parcela.codigo, posicao, quitada ? 0 : saldo, grConta}));
    m_banco.enfileira(SqlInsere(tabelas.baixas,
                                {{"codigo", parcela.codigo},
                                 {"descacres", descAcres},
                                 {"valor", pago.dinheiro - descAcres},
                                 {"transferido", pago.transferido},
                                 {"useratu", m_codUser},
                                 {"codop", operacao},
                                 {"codfil", m_codFil},
                                 {"dtquitado", parcela.dtQuitado}}));
    // Links the card rows to this operation; `Estorna` sets the link back to 0.
    if (receber && parcela.deCartao())
        m_banco.enfileira("UPDATE icartao SET codop_rec = $1 WHERE codreceber = $2", {operacao, parcela.codigo});
    // A bill paid in part is still open, so the next month's is created only when this one closes.
    if (!receber && quitada)
        relancaPagamento(parcela, operacao);
}

// Creates next month's bill for the full original value, provided the bearer has `relancpag` set;
// otherwise the join yields no row. A bill due on 28 February would move to 28 March, but if the
// one before it was due on 31 January, that date plus two months gives 31 March, and the later
// date wins. When the due date is not the last of its month, `nodiaanterior` is null and
// `greatest` ignores it. A bill already due between the two dates prevents a duplicate.
void tCtrlFinanc::relancaPagamento(const tFinanc& parcela, int operacao)
{
    // One due on a month's last day may be meant for a later day, which the bill before it tells.
    // An earlier payment that was reversed since has left the next one.
    m_banco.enfileira(R"(WITH paga AS (
                             SELECT p.*, p.vencto + interval '1 month' AS nodia,
                                    (SELECT max(a.vencto) + interval '2 months' FROM pagar a
                                     WHERE a.docto = p.docto AND a.resp = p.resp AND a.posicao <> 'CA'
                                       AND extract(day FROM p.vencto + 1) = 1
                                       AND date_trunc('month', a.vencto + interval '1 month')
                                           = date_trunc('month', p.vencto)) AS nodiaanterior
                             FROM pagar p WHERE codigo = $1)
                         INSERT INTO pagar (codigo, docto, resp, emissao, vencto, valor, valorab, portador, useratu,
                                            refcia, codfil, obs)
                         SELECT usp_PegaNumero('PAGAR'), p.docto, p.resp, $3, greatest(nodia, nodiaanterior), p.valor,
                                p.valor, b.codigo, $4, p.refcia, p.codfil, $5
                         FROM paga p JOIN portador b ON b.codigo = $2 AND b.relancpag = '1'
                         WHERE NOT EXISTS (SELECT FROM pagar o
                                           WHERE o.docto = p.docto AND o.resp = p.resp AND o.posicao <> 'CA'
                                             AND o.vencto BETWEEN nodia AND greatest(nodia, nodiaanterior)))",
                      {parcela.codigo, parcela.portador, Hoje(), m_codUser,
                       QString("Gerado automaticamente via portador na quitação nº %1.").arg(operacao)});
}

// One statement creates the receivable and passes its new code on to `chrec`. The operation's
// number in `processo`, together with 'F' in `fprocesso`, is what `Estorna` looks for to cancel
// the cheque.
void tCtrlFinanc::gravaCheque(const tCheque& cheque, int operacao)
{
    m_banco.enfileira(R"(WITH novo AS (
                             INSERT INTO receber (codigo, docto, resp, emissao, vencto, valor, valorab, portador,
                                                  processo, fprocesso, useratu, refcia, obs, codfil)
                             VALUES (usp_PegaNumero('RECEBER'), $1, $2, $3, $4, $5, $5, $6, $7, 'F', $8, $9, $10, $11)
                             RETURNING codigo)
                         INSERT INTO chrec (codreceber, banco, agencia, conta, cpfcgc)
                         SELECT codigo, $12, $13, $14, $15 FROM novo)",
                      {cheque.docto(), m_pessoa.codigo, cheque.emissao, cheque.vencto, cheque.valor,
                       portadorDosCheques(), operacao, m_codUser, cheque.refcia, cheque.obs, m_codFil, cheque.banco,
                       cheque.agencia, cheque.conta, cheque.cpfCgc});
}

// The steps build on each other. Later payments are corrected first, while the balances are still
// untouched; then the principal goes back to the instalments, and only then are the payment rows
// cleared. Suppose 1 was paid on 100 with a surcharge of 20: 119 stayed open and `valor` was -19.
// If a second payment of 119 closed it, reversing the first turns that second one into 100 of
// principal and 19 of interest, and the instalment stays paid.
bool tCtrlFinanc::Estorna(int operacao, TipoFinanc tipo)
{
    Limpa();
    m_tipo = tipo;
    const TabelasFinanc tabelas = TabelasDe(tipo);
    const auto executa = [&](QString instrucao, Parametros parametros) {
        instrucao.replace("{parcelas}", tabelas.parcelas)
            .replace("{operacoes}", tabelas.operacoes)
            .replace("{baixas}", tabelas.baixas);
        return m_banco.AbreSQL(Sql(instrucao, std::move(parametros)));
    };

    Transacao transacao(m_banco);
    // The test and the change are one statement, so an operation already reversed, or one without
    // payment rows, returns nothing and no further step runs.
    const Resultado estornada = executa(R"(UPDATE {operacoes} SET posicao = 'C', dtstatus = localtimestamp, coduser = $2
                                           WHERE codigo = $1 AND posicao <> 'C'
                                             AND EXISTS (SELECT FROM {baixas} WHERE codop = $1)
                                           RETURNING resp)",
                                        {operacao, m_codUser});
    if (estornada.vazio())
        return false;
    if (const int resp = estornada[0]["resp"].inteiro(); resp > 0)
        m_pessoa.Seek(m_banco, resp);

    // A debt that grew by this payment may have been paid since: that growth was interest, and no principal.
    executa(R"(UPDATE {baixas} b SET valor = b.valor + f.falta, descacres = b.descacres - f.falta
               FROM (SELECT r.codigo, r.valorab + i.valor + i.transferido AS falta,
                            (SELECT max(codop) FROM {baixas} WHERE codigo = r.codigo AND codop <> $1
                                                               AND dtquitado IS NOT NULL) AS codop
                     FROM {parcelas} r JOIN {baixas} i ON i.codigo = r.codigo WHERE i.codop = $1) f
               WHERE b.codigo = f.codigo AND b.codop = f.codop AND f.falta < 0)",
            {operacao});
    // Only the principal comes back, even when `valor` is negative: the surcharge accrues again by itself.
    // The instalment of a sale cancelled meanwhile is owed no more.
    executa(R"(UPDATE {parcelas} r SET valorab = greatest(r.valorab + i.valor + i.transferido, 0),
                                       posicao = CASE WHEN r.posicao = 'CA' THEN 'CA'
                                                      WHEN r.valorab + i.valor + i.transferido > 0 THEN 'AB' ELSE 'PG' END
               FROM {baixas} i WHERE i.codop = $1 AND r.codigo = i.codigo)",
            {operacao});
    // The two statements above read these amounts, so they are cleared only now. `transferido`
    // keeps everything that was handed over: 35 plus 5 becomes 40. A null `dtquitado` marks the
    // row as undone for the queries that look for valid payments.
    executa(R"(UPDATE {baixas} SET transferido = transferido + valor + descacres, valor = 0, descacres = 0,
                                   dtquitado = NULL, codfil = 0
               WHERE codop = $1)",
            {operacao});
    // The batch correction in this branch adds up only payments that have a `dtquitado`, so it
    // must come after the clearing above. A batch of 100 and 50 whose sale of 50 was cancelled
    // comes back as 100 open if no other payment stands.
    if (tipo == TipoFinanc::Receber) {
        // The sale may have been given to another customer since, who owes what is open again. The unidentified
        // consumer can owe nothing.
        const Sql deOutroCliente(R"(posicao = 'AB' AND titulo_de_venda(receber)
                                    AND codigo IN (SELECT codigo FROM recebido WHERE codop = $1)
                                    AND EXISTS (SELECT FROM venda v WHERE v.codigo = receber.processo
                                                                      AND v.resp NOT IN (receber.resp, $2)))",
                                 {operacao, consumidorSemCadastro});
        // Must run before the update below: once `resp` is the sale's customer, the condition no
        // longer matches these rows.
        BoletoReceberAlterado(m_banco, deOutroCliente);
        m_banco.ExecutaSQL("UPDATE receber SET resp = (SELECT v.resp FROM venda v WHERE v.codigo = processo) WHERE"
                           + deOutroCliente);
        executa("UPDATE icartao SET codop_rec = 0 WHERE codreceber IN (SELECT codigo FROM recebido WHERE codop = $1)",
                {operacao});
        // A batch is owed without the sales that were cancelled since its card administrator paid.
        executa(R"(UPDATE receber r
                   SET valor = c.valor, valorab = greatest(c.valor - c.pago, 0),
                       posicao = CASE WHEN r.posicao = 'CA' OR c.valor = 0 THEN 'CA'
                                      WHEN c.valor > c.pago THEN 'AB' ELSE 'PG' END
                   FROM (SELECT codreceber, coalesce(sum(valor) FILTER (WHERE posicao <> 'C'), 0) AS valor,
                                (SELECT coalesce(sum(b.valor + b.transferido), 0) FROM recebido b
                                 WHERE b.codigo = i.codreceber AND b.dtquitado IS NOT NULL) AS pago
                         FROM icartao i WHERE codreceber IN (SELECT codigo FROM recebido WHERE codop = $1)
                         GROUP BY codreceber HAVING bool_or(posicao = 'C')) c
                   WHERE r.codigo = c.codreceber)",
                {operacao});
    }
    // Cancels the cheques that `gravaCheque` created. The 'F' is needed because `processo` may
    // also hold a sale's number, which could be the same as the operation's.
    executa(R"(UPDATE {parcelas} SET posicao = 'CA', useratu = $2, dtstatus = localtimestamp
               WHERE processo = $1 AND fprocesso = 'F')",
            {operacao, m_codUser});
    transacao.confirma();
    return true;
}

QString NomeOrigemQuitacao(const QString& origem)
{
    static const QHash<QString, QString> nomes{
        {"B", "Borderô"},
        {"C", "Baixa Auto. Cheque"},
        {OrigemDaQuitacao::caixa, "Baixa por PAF-ECF"},
        {"F", "Contas Gerenciais"},
        {"G", "Baixa Automática"},
        {"M", "Quitação Manual"},
        {OrigemDaQuitacao::porPessoa, "Quitação por Pessoa"},
        {"R", "Arq.Remessa Bancário"},
        {"T", "Baixa Auto. Cartão"},
        {"O", "Conciliador"},
        {OrigemDaQuitacao::baixaGerencial, "Baixa Gerencial Automatizada"},
    };
    return nomes.value(origem, origem);
}

void ConfereParcelasAnteriores(const tCtrlFinanc& controle)
{
    if (!ConfigLigada("BloqRecComParcAntAberta"))
        return;
    const QList<tFinanc>& parcelas = controle.itens();
    for (const tFinanc& parcela : parcelas) {
        // Instalments due on the same day do not count as earlier, nor do cheques still to clear.
        // With April and May open, selecting May alone needs a supervisor, while selecting both
        // does not.
        const auto anterior = std::ranges::find_if(parcelas, [&](const tFinanc& outra) {
            return outra.aberta() && !outra.selecionado && !outra.chequeACompensar() && outra.vencto < parcela.vencto;
        });
        if (!parcela.selecionado || anterior == parcelas.end())
            continue;
        MsgAtencao(
            "Existe uma parcela em aberto com vencimento anterior a " + FormataData(parcela.vencto) + ".\n"
            + QString("%1/%2, de %3").arg(anterior->docto).arg(anterior->parcela).arg(FormataData(anterior->vencto)));
        // The question comes up again for each selected instalment that has an older one open, and
        // a single refusal ends the operation.
        if (SolicitaLiberacaoSupervisor("Liberar recebimento de documento com vencimento anterior em aberto?") <= 0)
            AbortaComMsg("Supervisão para recebimento de documento não confirmado.");
    }
}
