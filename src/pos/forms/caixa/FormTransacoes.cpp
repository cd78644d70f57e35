/*
 * Lists the till's transactions for the chosen period, to print one again or cancel its sale.
 * lista fills the grid when the form shows, when the period changes and after a cancellation is
 * tried, and ends in mostraAtual, which enables the buttons that fit the current row. The button
 * actions take their row through atual, which refuses an empty grid.
 */
#include "pos/forms/caixa/FormTransacoes.h"

#include "core/Operador.h"
#include "core/forms/Estilo.h"
#include "pos/pagamento/CancelamentoVenda.h"

TFormTransacoes::TFormTransacoes(Pdv& pdv)
    : TFormPadrao("Transações", "Vendas, devoluções, recebimentos e operações deste caixa.")
    , m_pdv(pdv)
{
    using T = TransacaoDoCaixa;
    dbGrid->DefineColunas({
        {"Número", [](const T& t) { return t.origem.codigo; }, 5},
        {"Data/Hora", [](const T& t) { return t.origem.dtstatus; }, 15},
        {"Movimento", &T::tipo, 12},
        {"Valor", &T::valor, 7},
        {"Espécies", &T::nomesDasEspecies, 12},
        {"Cliente / Motivo", [](const T& t) { return t.origem.motivo; }, 17},
        {"NFC-e", &T::situacaoDaNFCe, 12},
        {"Exportada", &T::exportada, 7},
    });
    // Grey is tested first, so a transaction not finalized stays grey even when it is a cancelled
    // sale.
    dbGrid->corDaLinha = [](const T& t) {
        return !t.finalizada ? Cores::cinza : t.origem.movto == MovtoCaixa::vendaCancelada ? Cores::vermelho : QColor();
    };
    // The row is read when the button is pressed, not when it is built.
    const auto reimprime = [this](Reimpressao qual) {
        return [this, qual] { ReimprimeTransacao(m_pdv.caixa, atual(), qual); };
    };
    monta({EmLinha({{"Período:", boxPeriodo, 32}, ItemDeTela::folga()}), dbGrid});
    botao("btnF2", "Comprovante", reimprime(Reimpressao::Comprovante));
    m_deVenda = {botao("btnF3", "Comprovante p/ Troca", reimprime(Reimpressao::Troca)),
                 botao("btnF4", "Entrega", reimprime(Reimpressao::Entrega)),
                 botao("btnF5", "Cozinha", reimprime(Reimpressao::Cozinha))};
    // "Cancelar Venda" must stay last, as mostraAtual reaches it through last().
    m_deNFCe = {
        botao("btnF6", "Imprimir DANFE", [this] { m_pdv.NFCeCaixa.ImprimeDanfce(atual().venda.nfce_chave); }),
        botao("btnF8", "Visualizar DANFE", [this] { m_pdv.NFCeCaixa.VisualizaDanfce(atual().venda.nfce_chave); }),
        botao("btnF9", "Cancelar Venda", [this] { cancelaNFCe(); })};
    botaoFechar();
    SetTamanho(1016, 660);
    // With controle() at 0 the comparison gives 1, the list of all; otherwise 0, since the
    // opening. It is set before the handlers are attached, so it does not load the list early.
    boxPeriodo->setCurrentIndex(pdv.caixa.controle() == 0);
    aoMudar(boxPeriodo, [this] { lista(); });
    aoMudar(dbGrid, [this] { mostraAtual(); });
}

void TFormTransacoes::FormShow()
{
    lista();
    Foca(dbGrid);
}

void TFormTransacoes::lista()
{
    dbGrid->DefineLinhas(TransacoesDoCaixa(m_pdv.caixa, boxPeriodo->currentIndex() == 0 ? m_pdv.caixa.controle() : 0));
    Status(QString("%1 Registro(s).").arg(dbGrid->quantidade()));
    mostraAtual();
}

void TFormTransacoes::mostraAtual()
{
    // Null when no row is current. venda is then false and keeps the expressions below from
    // reading through it.
    const TransacaoDoCaixa* transacao = dbGrid->atual();
    const bool venda = transacao && transacao->vendaValida();
    AcessarEnabled(m_deVenda, venda);
    // Sets the whole group by the key; the last button is then set again by its own rule, so this
    // order matters.
    AcessarEnabled(m_deNFCe, venda && !transacao->venda.nfce_chave.isEmpty());
    // A note that never got its key still has a number to void, and a sale without one has no other way out.
    m_deNFCe.last()->setEnabled(
        venda && (transacao->venda.nfce_num > 0 || (m_pdv.caixa.ModoNFCe && transacao->origem.ecfcod == 0)));
}

TransacaoDoCaixa TFormTransacoes::atual() const
{
    if (dbGrid->Vazia())
        AbortaComMsg("Registro não encontrado.");
    return *dbGrid->atual();
}

void TFormTransacoes::cancelaNFCe()
{
    const TransacaoDoCaixa transacao = atual();
    // Runs even when the cancellation throws, so the list shows what was really recorded. Protege
    // is there because an exception leaving a scope guard would end the program. The row is found
    // again by its number, as its position may change.
    const auto atualiza = qScopeGuard([&] {
        Protege([&] { lista(); });
        dbGrid->Localiza([&](const TransacaoDoCaixa& outra) { return outra.origem.codigo == transacao.origem.codigo; });
    });
    SolicitaCancelamentoNFCe(m_pdv, transacao.origem.codigo);
}
