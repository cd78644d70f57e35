/*
 * Takes an entry with items from blank screen to stored record. btnF7Click refuses an empty grid
 * or a lost connection, runs the checks, and has salva wrap processaF7 in a transaction, unless
 * the form asked for none. The report and the final hook then run under Protege, so the form still
 * goes on to a new entry or to its closing. m_emDuvida carries a save of unknown outcome from one
 * F7 to the next.
 */
#include "core/forms/FormRegLancto.h"

#include "core/Dados.h"
#include "platform/TransacaoDesfeita.h"

TFormLancamento::TFormLancamento(const QString& titulo, bool existente)
    : TFormPadrao(titulo)
    , m_existente(existente)
{
}

void TFormLancamento::novo()
{
    m_emDuvida.esquece();
    m_guardado.reset();
    if (auto* abas = findChild<QTabWidget*>())
        abas->setCurrentIndex(0);
    itens().Limpa();
    FocusPrin();
    ProcAfterNovo();
}

void TFormLancamento::btnF3Click()
{
    if (itens().Vazia())
        AbortaComMsg("Registro para exclusão não encontrado.");
    if (!PerguntaSimNao("Confirma exclusão?"))
        return;
    procDelete();
    itens().ExcluiLinha();
    procAposExcluir();
}

void TFormLancamento::btnF7Click()
{
    if (itens().Vazia() && !m_salvaVazio)
        AbortaComMsg("Não é possível finalizar.\nRegistro não encontrado.");
    if (!ReconectaBase())
        AbortaComMsg("Não é possível concluir a solicitação.\nFalha ao estabelecer a conexão com a Base de Dados.");
    // A repeated F7 whose earlier commit did reach the database skips checks and saving, and goes
    // on as after a normal save.
    if (m_emDuvida.foiGravada(BancoCentral())) {
        MsgAtencao("O lançamento já havia sido gravado, tal como estava quando a conexão caiu.");
    } else {
        procSubProcesso();
        salva();
    }

    // Were a failure to leave the entry on the screen now, the operator would finish it a second time.
    if (m_imprime) {
        Protege([this] {
            const StatusEmCurso status("Aguarde, gerando relatório...");
            ImprimirRelatorio();
        });
    }
    if (isVisible() && !m_semTransacao)
        Alo(avisoDeFinalizado());
    Protege([this] { procPosFinalizacao(); });
    // Behind the empty grid of an entry that could not begin, the one just saved would wait to be saved again.
    if (m_existente || m_fechaAoFinalizar || !Protege([this] { novo(); }))
        conclui();
}

void TFormLancamento::salva()
{
    const StatusEmCurso status("Aguarde...");
    if (m_semTransacao)
        return processaF7();
    try {
        Transacao transacao(BancoCentral());
        processaF7();
        // Marked before the commit and forgotten only after it returns: if confirma throws, the
        // mark stays for the next F7 to ask about.
        m_emDuvida.marca(BancoCentral(), nomeDaClasse());
        transacao.confirma();
        m_emDuvida.esquece();
    } catch (const Erro& erro) {
        RelataTransacaoDesfeita(erro);
    }
}

bool TFormLancamento::FormCloseQuery()
{
    // Without a snapshot, a document that already existed closes unasked, and a new one asks only
    // if it has items.
    const bool nadaAPerder = m_guardado ? !alterado() : m_existente || itens().Vazia();
    return nadaAPerder || ConfirmaAbandono();
}
