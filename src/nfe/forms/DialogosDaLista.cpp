/*
 * Two dialogs that act on one existing invoice, known by the code each receives when built. One
 * stores a new date and time of departure; the other shows the invoice, lets the user edit its
 * correction text and sends it. Both do their work in `ProcessarRelat` and call `conclui` only
 * once it has succeeded.
 */
#include "nfe/forms/DialogosDaLista.h"

#include "core/Dados.h"
#include "core/forms/Estilo.h"
#include "nfe/envio/CartaDeCorrecao.h"
#include "nfe/envio/ListaDeNotas.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"

TFormFisco_NfDtSaida::TFormFisco_NfDtSaida(int nota)
    : TFormConfRelat2("Atualização da Data e Hora de Saída", "Informe Data de Saída e Hora para processamento da NF-e:")
    , m_nota(nota)
{
    setWindowTitle("NF-e :: Data de Saída");
    monta({EmLinha({{"Data:", edtDt}, {"Hora:", edtHora}, ItemDeTela::folga()})});
    // Only the time is filled in with the present one here.
    edtHora->SetHora(Agora().time());
}

void TFormFisco_NfDtSaida::ProcessarRelat()
{
    VerificaEdits({edtDt, edtHora});
    // Catches what is filled in but is no real date or time, before the two are joined and stored.
    if (!edtDt->Data().isValid() || !edtHora->Hora().isValid())
        recusa(edtDt, "Campo data ou hora possui valor inválido.");
    AtualizaDataDeSaida(BancoCentral(), m_nota, QDateTime(edtDt->Data(), edtHora->Hora()));
    conclui();
}

TFormFisco_NfCCe::TFormFisco_NfCCe(int nota)
    : TFormConfRelat2("CC-e - Carta de Correção Eletrônica")
    , m_nota(nota)
{
    setWindowTitle("Nota Fiscal Eletrônica");
    lblCondicoes->setText(condicoesDeUsoDaCCe);
    lblCondicoes->setWordWrap(true);
    DefinePapel(lblCondicoes, "dica");
    monta({
        EmLinha({{"Número:", edtNumero, 9},
                 {"Emissão:", edtEmissao, 10},
                 {"Pessoa:", edtPessoa},
                 {"Valor:", edtValor, 12}}),
        {"Chave NF-e:", edtChaveNfe},
        {"Correção:", edtXCorrecao},
        Quadro("Condições de Uso", {lblCondicoes}),
    });
    // The letter is one paragraph.
    aoTeclar(edtXCorrecao, Qt::Key_Return, [this] { btnOK->setFocus(); });
    // Prints the last valid letter without sending anything; the text being edited plays no part.
    const auto btnEmiteUltCCEClick = [this] {
        const StatusEmCurso status("Aguarde...");
        ImprimeUltimaCCe(BancoCentral(), m_nota);
    };
    botao("btnEmiteUltCCE", "Emitir Últ. CCE Válida", btnEmiteUltCCEClick, Qt::Key_F6);
    SetTamanho(800, 580);
}

// The invoice is read when the form is shown, not when it is built.
void TFormFisco_NfCCe::FormShow()
{
    const Linha nota = NotaParaCCe(BancoCentral(), m_nota);
    edtNumero->setText(nota["numero"].texto());
    edtEmissao->setText(FormataData(nota["emissao"].dataHora().date()));
    edtPessoa->setText(nota["nome"].texto());
    edtValor->setText(CurrToStr2(nota["totnf"].valor()));
    edtChaveNfe->setText(nota["nfe_key"].texto().trimmed());
    // Starts from the stored correction, with the cursor at its end so that the user adds to it.
    edtXCorrecao->setPlainText(nota["xcorrecao"].texto().trimmed());
    edtXCorrecao->moveCursor(QTextCursor::End);
    edtXCorrecao->setFocus();
    // Comes last, once the fields hold their loaded values.
    guardaRetrato();
}

void TFormFisco_NfCCe::ProcessarRelat()
{
    // On a false answer the dialog stays open and keeps the typed text.
    if (!EnviaCCe(BancoCentral(), m_nota, edtXCorrecao->toPlainText()))
        return;
    Alo("Concluído com sucesso.");
    conclui();
}
