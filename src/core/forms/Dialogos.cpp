/*
 * Asks small questions in modal dialogs and returns the answer as a plain value, with an empty one
 * for giving up. The note is read from its editor once the dialog has ended, while the form object
 * still exists. File dialogs of all kinds pass through one function, which sets their options
 * before showing them and settles the final name afterwards.
 */
#include "core/forms/Dialogos.h"

#include "core/forms/Retrato.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"

#include <QFileDialog>

namespace {

// Serves as both the memo's limit and the total shown by the counter, so the two cannot differ.
constexpr int tamanhoDaObs = 8000;

class TFormObsAuxiliar : public TFormPadrao {
public:
    TFormObsAuxiliar(const QString& obs, const OpcoesObs& opcoes)
        : TFormPadrao("Observação")
    {
        monta({edtObs});
        if (opcoes.editavel)
            botaoPrincipal(
                "btnOK", "OK", [this] { conclui(); }, Qt::Key_F7);
        botaoFechar("btnCancelar", opcoes.editavel ? "Cancelar" : "Fechar");
        SetTamanho(680, 460);

        edtObs->setPlainText(obs);
        // Read back from the memo, which may have cut the note or changed its line ends. Comparing
        // with `obs` itself could report a change that nobody made.
        m_recebida = edtObs->toPlainText();
        edtObs->moveCursor(QTextCursor::End);
        edtObs->setReadOnly(!opcoes.editavel);
        if (opcoes.contador) {
            aoMudar(edtObs, [this] { conta(); });
            // The text was set before the counter was hooked up, so the first count is made here.
            conta();
        }
    }

    TEditMemo* edtObs = cria<TEditMemo>("edtObs", {.maximo = tamanhoDaObs});

private:
    bool FormCloseQuery() override
    {
        return edtObs->toPlainText() == m_recebida || ConfirmaAbandono("a observação digitada");
    }
    void conta() { Status(QString("%1 de %2 caracteres.").arg(edtObs->toPlainText().size()).arg(tamanhoDaObs)); }

    QString m_recebida;
};

} // namespace

bool ConfirmaVencimento(QDate vencimento)
{
    return vencimento >= Hoje()
        || PerguntaDefNao("O vencimento " + FormataData(vencimento) + " já passou.\nDeseja mantê-lo?");
}

TFormAcertaParcelas::TFormAcertaParcelas(QDate vencimento, Currency valor)
    : TFormPadrao("Atenção", "Informe o vencimento e o valor da parcela.")
{
    edtData->SetData(vencimento);
    edtValor->SetValor(valor);
    monta({EmLinha({{"Data:", edtData}, {"Valor:", edtValor}})});
    botaoPrincipal("btnF7", "Confirmar", [this, vencimento] {
        VerificaEdits({edtData, edtValor});
        // A date left as it came is not asked about, even when it is past: an overdue instalment
        // can have its amount changed without the question.
        if (edtData->Data() != vencimento && !ConfirmaVencimento(edtData->Data()))
            return Foca(edtData);
        conclui();
    });
    botaoFechar("btnCancelar", "Cancelar");
}

std::optional<QString> EditaObsAuxiliar(const QString& obs, const OpcoesObs& opcoes)
{
    TFormObsAuxiliar form(obs, opcoes);
    // A note emptied and confirmed comes back as an empty text, distinct from nothing, so a caller
    // can tell erasing from giving up.
    return form.exibe() ? std::optional(form.edtObs->toPlainText()) : std::nullopt;
}

QString InformaObsAuxiliar(const QString& obs, const OpcoesObs& opcoes)
{
    return EditaObsAuxiliar(obs, opcoes).value_or(obs);
}

QString SelectArq(const QString& titulo, const QStringList& extensoes, const QString& pasta)
{
    QStringList mascaras;
    // "csv" gives "*.csv *.CSV", which finds both spellings where file names mind case.
    for (const QString& extensao : extensoes)
        mascaras << "*." + extensao.toLower() << "*." + extensao.toUpper();
    const QString todos = "Todos os arquivos (*)";
    QFileDialog dialogo(QApplication::activeWindow(), titulo, pasta,
                        mascaras.isEmpty() ? todos : "Arquivos (" + mascaras.join(u' ') + ");;" + todos);
    dialogo.setFileMode(QFileDialog::ExistingFile);
    return EscolheArquivo(dialogo);
}

QString EscolheArquivo(QFileDialog& dialogo)
{
    dialogo.setViewMode(QFileDialog::List);
    // Nobody is to rename or delete a till's files here. A desktop's own dialog does that whatever it is told, and what
    // it was told before it is replaced is lost.
    dialogo.setOption(QFileDialog::DontUseNativeDialog);
    dialogo.setOption(QFileDialog::ReadOnly);
    if (dialogo.exec() != QDialog::Accepted)
        return {};
    const QString escolhido = dialogo.selectedFiles().first();
    // Stays empty when opening, so a file picked for reading keeps its name untouched.
    const QString extensao = dialogo.acceptMode() == QFileDialog::AcceptSave ? dialogo.defaultSuffix() : QString();
    if (extensao.isEmpty() || escolhido.endsWith('.' + extensao, Qt::CaseInsensitive))
        return escolhido;
    // With the suffix "csv", "LISTA.CSV" was already accepted above, while "lista.txt" becomes
    // "lista.txt.csv".
    const QString completo = escolhido + '.' + extensao;
    // The dialog could ask only about the name it knew, so the lengthened one is checked here. A
    // refusal answers empty, as cancelling does.
    const bool livre = !QFileInfo::exists(completo)
        || PerguntaDefNao("O arquivo " + QFileInfo(completo).fileName() + " já existe.\nDeseja substituí-lo?");
    return livre ? completo : QString();
}
