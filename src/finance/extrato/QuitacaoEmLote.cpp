/*
 * Settles several instalments of one person in a single operation, and reads such an operation
 * back for display. Carrega fills the list and keeps a copy of it as stored, against which bearer
 * changes are later compared by position. Selection and bearer changes stay in memory until
 * finaliza, which works on a copy of the control so that a refusal leaves the list as it was. All
 * questions are answered before the transaction opens; the settlement, the bearers and the
 * optional ledger entry are then written together.
 */
#include "finance/extrato/QuitacaoEmLote.h"

#include "core/Configuracao.h"
#include "core/EmTransacao.h"
#include "core/Operador.h"
#include "core/Sessao.h"
#include "finance/boleto/Boletos.h"
#include "finance/extrato/AcoesDoExtrato.h"
#include "platform/CampoDeCada.h"
#include "platform/Formatos.h"

#include <QScopeGuard>

namespace {

// Being noreturn, it lets callers use an optional answer right after the test that calls this.
[[noreturn]] void desiste()
{
    AbortaComMsg("Operação Cancelada!");
}

/// Three answers, since Esc must not pay what no screen undoes.
bool querBaixaGerencial()
{
    // The first setting turns the ledger entry off altogether. With it on, the second decides
    // whether to ask; without asking, the answer is yes.
    if (!ConfigLigada("GrBaixaAutomatizada"))
        return false;
    if (!ConfigLigada("GrBaixaAutoPergunta"))
        return true;
    const auto opcao = EscolheOpcao(
        {.titulo = "Deseja fazer baixa no Gerencial?", .opcoes = {"Sim", "Não, quitar sem baixa no Gerencial"}});
    if (!opcao)
        desiste();
    return opcao->indice == 0;
}

/// The instalments keep the accounts chosen, which are stored with the settlement.
void aplicaContas(const BaixaGerencial& baixa, tCtrlFinanc& controle)
{
    // Both lists are walked once, side by side, so the chosen accounts must come in the same order
    // as the control's items. Items without an account are passed over, but an account out of
    // order would hold the cursor and leave the following ones unapplied.
    auto contas = baixa.parcelas.cbegin();
    for (tFinanc& parcela : controle.itens()) {
        if (contas != baixa.parcelas.cend() && contas->codigo == parcela.codigo) {
            parcela.grConta = contas->conta.codigo;
            parcela.grCentroCusto = contas->centroDeCusto;
            ++contas;
        }
    }
}

void somaTransferidos(Banco& banco, int numero, OperacaoDeQuitacao& operacao)
{
    // Joins the receivables created by this operation, except sale titles, with its card payments.
    // For a card the value is that of this payment, not of the receivable it belongs to, and it
    // counts as open only while that receivable is 'AB'.
    for (const Linha& linha : banco.AbreSQL(R"(
            SELECT docto, vencto, posicao, valor, valorab FROM receber
            WHERE processo = $1 AND NOT titulo_de_venda(receber)
            UNION ALL
            SELECT concat('CT-', i.autorizacao, '/', r.parcela), r.vencto, r.posicao, i.valor,
                   CASE r.posicao WHEN 'AB' THEN i.valor ELSE 0 END
            FROM icartao i JOIN receber r ON r.codigo = i.codreceber WHERE i.codop_dopaf = $1
            ORDER BY 1, 2)",
                                            {numero})) {
        // The kind is read from the document's prefix: cheques add to one total, and everything
        // else, cards included, to the other.
        const DocumentoTransferido documento{.documento = linha["docto"].texto(),
                                             .vencto = linha["vencto"].data(),
                                             .posicao = linha["posicao"].texto(),
                                             .valor = linha["valor"].valor(),
                                             .aberto = linha["valorab"].valor()};
        (EspecieDoTitulo(documento.documento) == Especie::cheque ? operacao.cheque : operacao.outros) +=
            documento.valor;
        operacao.transferidos << documento;
    }
}

} // namespace

QuitacaoEmLote::QuitacaoEmLote(Banco& banco, TipoFinanc tipo)
    : m_banco(banco)
    , m_controle(banco, tipo)
{
    m_controle.SetCodUser(CodUsuarioLogado());
    m_controle.SetCodFil(CodFilialAtual());
}

void QuitacaoEmLote::Carrega(int pessoa, QDate data)
{
    // An invalid date means today. The date is kept because Recarrega and the search for an open
    // ledger movement use it again.
    m_data = data.isValid() ? data : Hoje();
    m_controle.Extrato(pessoa, PosicaoFinanc::aberta, m_data);
    m_portadores.clear();
    for (const Linha& linha : m_banco.AbreSQL("SELECT codigo, nome FROM portador"))
        m_portadores.insert(linha["codigo"].inteiro(), linha["nome"].texto());
    // This copy must keep the same order and size as the control's items, since trocaPortador and
    // gravaPortadores compare the two by index.
    m_gravadas = std::as_const(m_controle).itens();
}

void QuitacaoEmLote::Recarrega()
{
    // The cheques are set aside before loading and put back after it, so those already typed
    // survive the refresh.
    const tCtrlCheque cheques = m_controle.cheques();
    Carrega(m_controle.pessoa().codigo, m_data);
    m_controle.cheques() = cheques;
}

QString QuitacaoEmLote::nomeDoPortador(int portador) const
{
    // A code that is not in the table gives an empty name, as in "7.".
    return QString::number(portador) + "." + m_portadores.value(portador);
}

LinhaDeQuitacao QuitacaoEmLote::linha(int indice) const
{
    const tFinanc& parcela = m_controle.itens().at(indice);
    return {.codigo = parcela.codigo,
            .documento = parcela.docto + "/" + QString::number(parcela.parcela),
            .emissao = parcela.emissao.date(),
            .nome = parcela.pessoa.nome,
            .vencto = parcela.vencto,
            .ultimaQuitacao = parcela.ultimaQuitacao,
            .numeroNf = parcela.numeroNf,
            .valor = parcela.valor,
            .aberto = parcela.valorAb,
            .juros = parcela.descAcres,
            .portador = parcela.portador,
            .nomePortador = nomeDoPortador(parcela.portador),
            .obs = parcela.obs.simplified(),
            .selecionado = parcela.selecionado};
}

bool QuitacaoEmLote::temBoleto() const
{
    // A payable answers false without querying the database.
    return m_controle.tipo() == TipoFinanc::Receber
        && AlgumPossuiBoleto(m_banco, CampoDeCada(m_controle.selecionadas(), &tFinanc::codigo));
}

void QuitacaoEmLote::alternaSelecao(int indice)
{
    const tFinanc& parcela = m_controle.itens().at(indice);
    m_controle.SelecionaItem(parcela.codigo, !parcela.selecionado);
}

void QuitacaoEmLote::selecionaTodas()
{
    // The flags are set directly on the items, so the totals have to be recomputed once at the
    // end.
    for (tFinanc& parcela : m_controle.itens())
        parcela.selecionado = true;
    m_controle.AtualizaTotais();
}

void QuitacaoEmLote::trocaPortador(int indice, int portador, bool tambemAsSelecionadas)
{
    // The instalment at the index changes whether selected or not; the other selected ones follow
    // only when asked.
    for (int i = 0; i < quantidade(); ++i) {
        tFinanc& parcela = m_controle.itens()[i];
        if (i != indice && !(tambemAsSelecionadas && parcela.selecionado))
            continue;
        // The note is built from the stored text and bearer, not from those on screen. Changing
        // from 1 to 2 and then to 3 leaves a single note, from 1 to 3.
        parcela.obs =
            m_gravadas[i].obs + NotaDeTrocaDePortador(nomeDoPortador(m_gravadas[i].portador), nomeDoPortador(portador));
        parcela.portador = portador;
    }
}

int QuitacaoEmLote::finaliza(const PagamentoDoLote& pagamento, DialogosDaBaixa& dialogos)
{
    if (m_controle.selecionadas().isEmpty())
        AbortaComMsg("Registro não selecionado.");
    if (m_controle.tipo() == TipoFinanc::Receber)
        ConfereParcelasAnteriores(m_controle);
    // Computed from the list before the shares are applied, so that the surcharge or discount
    // enters the total only once.
    Quitacao quitacao = quitacaoDe(pagamento);

    // The shares replace each instalment's fine and interest, which the list must still have if this stops.
    tCtrlFinanc tentativa = m_controle;
    // Runs on every way out, exceptions included, so cheques collected in the attempt return to
    // the list and need not be typed again.
    const auto guardaCheques = qScopeGuard([&] { m_controle.cheques() = tentativa.cheques(); });
    // The trial just below uses a throwaway copy and counts the cheque part as cash. The attempt
    // itself is prepared only after the confirmation.
    tentativa.RateiaDescAcres(pagamento.descAcres);
    // What cannot be settled is refused before anything is asked.
    tCtrlFinanc(tentativa).PreparaQuitacao({.dinheiro = quitacao.dinheiro + quitacao.cheque});
    const bool noGerencial = querBaixaGerencial();
    confirma(quitacao, tentativa, noGerencial);
    tentativa.PreparaQuitacao(quitacao);
    std::optional<BaixaGerencial> baixa;
    if (noGerencial) {
        baixa = baixaAutomatizada(pagamento.descAcres, dialogos);
        // The accounts go to the list, which keeps them if a later step fails, and to the attempt,
        // which is what gets stored.
        aplicaContas(*baixa, m_controle);
        aplicaContas(*baixa, tentativa);
        quitacao.origem = OrigemDaQuitacao::baixaGerencial;
    }

    int operacao = 0;
    EmTransacao(m_banco, [&] {
        // The movement was chosen outside the transaction and may have been closed while dialogs
        // were open, so it is locked and tested again before anything is written.
        if (baixa && !TravaArquivoAberto(m_banco, baixa->movimento.codigo))
            AbortaComMsg(QString("O movimento %1 não está mais aberto.\nFinalize o processo novamente!")
                             .arg(baixa->movimento.codigo));
        // The settlement comes first because the ledger entry needs its number.
        operacao = tentativa.GravaQuitacao(quitacao);
        gravaPortadores();
        if (baixa)
            quitarGerencial(m_banco, *baixa, tentativa.tipo(), operacao, quitacao.dinheiro + quitacao.cheque);
    });
    return operacao;
}

MovimentoGerencial QuitacaoEmLote::escolheMovimento(DialogosDaBaixa& dialogos) const
{
    const QList<MovimentoGerencial> abertos = MovimentosAbertos(m_banco, m_data);
    // Even if the operator creates the movement on that screen, this attempt ends and has to be
    // started again.
    if (abertos.isEmpty()) {
        Alo("Não existe movimento aberto do dia!\nNa tela a seguir, inclua (F5) o do diário " + FormataData(m_data)
            + '.');
        dialogos.abreArquivosGerenciais();
        AbortaComMsg("Finalize o processo novamente!");
    }
    const ContaGerencial& fixa = abertos.first().contaInicial;
    // A choice is needed when there are several movements, or when the only one has no initial
    // account to offer.
    if (abertos.size() > 1 || fixa.conta.isEmpty()) {
        if (const auto escolhido = dialogos.selecionarMovimentoGerencial(abertos))
            return *escolhido;
        desiste();
    }
    const auto opcao = EscolheOpcao({.titulo = "1 movimento encontrado, confirma baixa nessa conta?",
                                     .opcoes = {fixa.conta + " " + fixa.nome, "Cancelar"}});
    // Esc and "Cancelar" have the same effect, so only the first option goes on.
    if (!opcao || opcao->indice != 0)
        desiste();
    ExigeContaComMovimento(abertos.first());
    return abertos.first();
}

BaixaGerencial QuitacaoEmLote::baixaAutomatizada(Currency descAcres, DialogosDaBaixa& dialogos)
{
    // The surcharge or discount is passed separately because these instalments come from the list,
    // which still has their own fine and interest rather than the shares.
    BaixaGerencial baixa =
        BaixaGerencial::prepara(m_banco, escolheMovimento(dialogos), m_controle.selecionadas(), descAcres);
    if (!dialogos.selecionarContaReceber(baixa))
        desiste();
    return baixa;
}

/// Only those chosen here are written: others may have changed meanwhile.
void QuitacaoEmLote::gravaPortadores()
{
    const QList<tFinanc>& parcelas = std::as_const(m_controle).itens();
    for (int i = 0; i < parcelas.size(); ++i) {
        const tFinanc& parcela = parcelas[i];
        // A bearer changed on an instalment that is not selected stays on screen only; this
        // settlement does not store it.
        if (!parcela.selecionado || parcela.portador == m_gravadas[i].portador)
            continue;
        GravaPortador(m_banco, m_controle.tipo(), parcela.codigo, parcela.portador,
                      NotaDeTrocaDePortador(nomeDoPortador(m_gravadas[i].portador), nomeDoPortador(parcela.portador)));
    }
}

Quitacao QuitacaoEmLote::quitacaoDe(const PagamentoDoLote& pagamento) const
{
    // A discount is negative: 200.00 selected with -10.00 gives 190.00. A payable is always
    // settled for this total, whatever cash or cheque amounts were given.
    const Currency total = m_controle.GetTotalSelecionado() + pagamento.descAcres;
    if (m_controle.tipo() == TipoFinanc::Pagar)
        return {.origem = OrigemDaQuitacao::porPessoa, .obs = pagamento.obs, .dinheiro = total};

    // A receivable may be paid in part but not in excess. Of a total of 190.00, paying 150.00 is
    // accepted and confirma asks about the 40.00 left, while 191.00 is refused.
    if (const Currency informado = pagamento.dinheiro + pagamento.cheque; informado > total)
        AbortaComMsg("Valor informado é maior que o valor total.\n\n  Total:          R$ " + CurrToStr2(total)
                     + "\n  Informado: R$ " + CurrToStr2(informado));
    return {.origem = OrigemDaQuitacao::porPessoa,
            .obs = pagamento.obs,
            .dinheiro = pagamento.dinheiro,
            .cheque = pagamento.cheque};
}

void QuitacaoEmLote::confirma(const Quitacao& quitacao, const tCtrlFinanc& tentativa, bool noGerencial) const
{
    const Currency total = tentativa.GetTotalQuitar();
    const Currency acrescimo = tentativa.GetTotalDescAcres();
    const Currency aberto = total - quitacao.dinheiro - quitacao.cheque;
    const QList<tFinanc> parcelas = m_controle.selecionadas();
    const qsizetype quantas = parcelas.size();
    QString pergunta;
    // A remainder up to residuo raises no question of its own. The surcharge hint appears only
    // when dropping it would cover the rest: with 210.00 due, of which 10.00 is surcharge, paying
    // 200.00 shows it and paying 195.00 does not.
    if (aberto > residuo) {
        pergunta = "Ficarão em aberto R$ " + CurrToStr2(aberto) + "."
            + (std::ranges::all_of(parcelas, &tFinanc::deCartao)
                   ? "\nSe é a taxa do cartão, tecle Não e digite-a em \"Desc. (-) / Acrésc.\", com o sinal de menos."
                   : aberto <= acrescimo ? "\nPara dispensá-los, tecle Não e diminua o acréscimo."
                                         : "");
    }
    // The ledger's dialogs list what is paid.
    else if (m_controle.tipo() == TipoFinanc::Pagar && !noGerencial && (quantas > 1 || acrescimo > 0)) {
        pergunta = (quantas > 1 ? QString("Serão quitados %1 documentos, no total de R$ ").arg(quantas)
                                : QString("Serão pagos R$ "))
            + CurrToStr2(total)
            + (acrescimo > 0
                   ? ", com R$ " + CurrToStr2(acrescimo) + " de acréscimo.\nUm desconto se digita com o sinal de menos."
                   : QString("."));
    }
    // An empty question means nothing to confirm, as with a receivable paid in full or a single
    // payable without surcharge.
    if (!pergunta.isEmpty() && !PerguntaDefNao(pergunta + "\nDeseja continuar?"))
        throw Abortado();
}

Currency DescAcresDoLote(Currency selecionado, Currency digitado, bool percentual)
{
    // The sign typed is kept: -5 percent of 200.00 gives -10.00. Only the percentage is rounded
    // here.
    return percentual ? RoundToCurr(2, selecionado * digitado / 100) : digitado;
}

Sql PessoasComTitulos(TipoFinanc tipo)
{
    // The condition refers to cliente.codigo, so the query that receives it must have cliente
    // under that name. Titles in any position count, settled ones included.
    return Sql("EXISTS (SELECT FROM " + TabelasDe(tipo).parcelas + " r WHERE r.resp = cliente.codigo)");
}

OperacaoDeQuitacao CarregaOperacaoDeQuitacao(Banco& banco, TipoFinanc tipo, int numero)
{
    // The three table names come from the kind and are placed in the text, while the operation
    // number goes as a parameter. Payables get NULL for the slip number, so both kinds return the
    // same columns.
    const TabelasFinanc tabelas = TabelasDe(tipo);
    const bool receber = tipo == TipoFinanc::Receber;
    const char* boleto = "(SELECT max(nossonum) FROM recbo WHERE codrec = x.codigo AND posicao = 'F')";
    const Resultado baixas =
        banco.AbreSQL(Sql(QString(R"(
        SELECT x.codigo, x.resp, concat(x.docto, '/', x.parcela) AS documento, x.emissao, x.vencto, x.valor, c.nome,
               i.descacres, i.valor + i.descacres AS quitado, i.transferido, i.dtquitado, %4 AS nossonum,
               q.localop, q.data, q.obs
        FROM %3 i JOIN %1 x ON x.codigo = i.codigo JOIN %2 q ON q.codigo = i.codop
        LEFT JOIN cliente c ON c.codigo = x.resp
        WHERE i.codop = $1 ORDER BY x.vencto, x.emissao, x.docto, x.codigo)")
                              .arg(tabelas.parcelas, tabelas.operacoes, tabelas.baixas, receber ? boleto : "NULL"),
                          {numero}));
    if (baixas.vazio())
        AbortaComMsg("Registro não encontrado.");

    // These fields are taken from the first row; the operation's own data repeats on each row of
    // the join.
    OperacaoDeQuitacao operacao{.resp = baixas[0]["resp"].inteiro(),
                                .data = baixas[0]["data"].data(),
                                .origem = baixas[0]["localop"].texto(),
                                .obs = baixas[0]["obs"].texto()};
    // Sums what the settled rows say was transferred, to be compared with the documents found.
    // With 100.00 transferred, 60.00 in cheques and 30.00 in others, the missing 10.00 is added to
    // the others. The floor of zero keeps documents that exceed the sum from reducing them.
    Currency transferido;
    for (const Linha& linha : baixas) {
        operacao.parcelas << LinhaDeQuitacao{.codigo = linha["codigo"].inteiro(),
                                             .documento = linha["documento"].texto(),
                                             .emissao = linha["emissao"].data(),
                                             .nome = linha["nome"].texto(),
                                             .vencto = linha["vencto"].data(),
                                             .dtQuitado = linha["dtquitado"].data(),
                                             .nossoNum = linha["nossonum"].texto(),
                                             .valor = linha["valor"].valor(),
                                             .quitado = linha["quitado"].valor(),
                                             .transferido = linha["transferido"].valor()};
        operacao.valor += linha["valor"].valor();
        operacao.descAcres += linha["descacres"].valor();
        operacao.dinheiro += linha["quitado"].valor();
        // A payment that was undone keeps here what it was, in whatever means.
        if (!linha["dtquitado"].nulo())
            transferido += linha["transferido"].valor();
        // Zero marks an operation that covers more than one person.
        if (linha["resp"].inteiro() != operacao.resp)
            operacao.resp = 0;
    }
    // Must run before the adjustment below, which subtracts the cheque and other totals filled in
    // here.
    if (receber)
        somaTransferidos(banco, numero, operacao);
    // A card may have left no document of its own.
    operacao.outros += std::max<Currency>(0, transferido - operacao.cheque - operacao.outros);
    return operacao;
}
