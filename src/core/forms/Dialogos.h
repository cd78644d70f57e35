#pragma once

#include "core/forms/FormPadrao.h"

class QFileDialog;

// Small dialogs that several areas share.

/// Whether a due date just typed is meant: one before today is asked about.
[[nodiscard]] bool ConfirmaVencimento(QDate vencimento);

/// Changes the due date and the amount of an instalment.
class TFormAcertaParcelas : public TFormPadrao {
public:
    TFormAcertaParcelas(QDate vencimento, Currency valor);

    QDate vencimento() const { return edtData->Data(); }
    Currency valor() const { return edtValor->Valor(); }

private:
    TEditDate* edtData = cria<TEditDate>("edtData", TEditDate::Vencimento);
    TEditNum* edtValor = cria<TEditNum>("edtValor");
};

struct OpcoesObs {
    bool editavel = true; ///< Otherwise it is only read, and there is no OK button.
    bool contador = true; ///< Shows how many characters are used.
};

/// Edits a note of up to 8000 characters; nothing when given up.
std::optional<QString> EditaObsAuxiliar(const QString& obs, const OpcoesObs& opcoes = {});
/// The same; given up, it answers the note as it came.
QString InformaObsAuxiliar(const QString& obs, const OpcoesObs& opcoes = {});

/// The file that the operator picks among those with one of the extensions, such as "csv"; empty when none.
QString SelectArq(const QString& titulo, const QStringList& extensoes = {}, const QString& pasta = {});
/// Shows any other file dialog, and gives the file or folder chosen; empty when none. A file to be saved always gets
/// the dialog's default suffix. The names come alone, as the other columns would be in the machine's language.
QString EscolheArquivo(QFileDialog& dialogo);
