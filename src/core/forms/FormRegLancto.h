#pragma once

#include "core/GravacaoEmDuvida.h"
#include "core/forms/FormPadrao.h"
#include "core/forms/Grade.h"
#include "core/forms/Retrato.h"

/// What every entry form does, whatever its items are. Derive from `TFormRegLancto`.
class TFormLancamento : public TFormPadrao {
protected:
    TFormLancamento(const QString& titulo, bool existente);

    // The hooks of F7, in the order they run.

    /// Before the transaction: checks and questions.
    virtual void procSubProcesso() {}
    /// Saves the entry, inside the transaction.
    virtual void processaF7() {}
    /// Only after `SetModePrint`. From here on the entry is saved: a failure is shown and undoes nothing.
    virtual void ImprimirRelatorio() {}
    /// What the operator is told then.
    virtual QString avisoDeFinalizado() const { return "Processo de finalização concluído com êxito."; }
    virtual void procPosFinalizacao() {}

    /// At the start of each new entry, with the grid empty and the focus on the first field.
    virtual void ProcAfterNovo() {}
    /// Before the current row leaves the grid.
    virtual void procDelete() {}
    /// After it has left, for totals.
    virtual void procAposExcluir() {}

    /// Starts a new entry. It runs by itself after each one is finished, but not when the form opens.
    virtual void novo();
    virtual void btnF3Click();
    virtual void btnF7Click();
    bool FormCloseQuery() override;

    void SetModePrint(bool imprime = true) { m_imprime = imprime; }
    void SetSalvarComGridVazio(bool permite = true) { m_salvaVazio = permite; }
    /// For a form whose `processaF7` looks after its own transactions and messages.
    void SetNoTransaction(bool semTransacao = true) { m_semTransacao = semTransacao; }
    /// What the screen shows is stored: from here on, Esc asks only if it was changed.
    void guardaRetrato() { m_guardado = retrato(); }
    bool alterado() const { return retrato() != m_guardado; }
    /// All that can be changed here. Add what no control shows.
    virtual QStringList retrato() const { return Retrato(ControlesEmOrdem(pnlCorpo)); }
    /// Closes after finishing instead of starting a new entry.
    void SetFecharAoFinalizar(bool fecha = true) { m_fechaAoFinalizar = fecha; }

    TBotao* const btnF3 = botao("btnF3", "Apagar", [this] { btnF3Click(); });
    TBotao* const btnF7 = botaoPrincipal("btnF7", "Finalizar", [this] { btnF7Click(); });
    TBotao* const btnFechar = botaoFechar();

private:
    virtual GradeBase& itens() = 0;
    void salva();

    GravacaoEmDuvida m_emDuvida;
    std::optional<QStringList> m_guardado;
    const bool m_existente;
    bool m_imprime = false;
    bool m_salvaVazio = false;
    bool m_semTransacao = false;
    bool m_fechaAoFinalizar = false;
};

/// The base of the forms that enter a document with items. The form lays `grid` out among its own controls.
template <class Item>
class TFormRegLancto : public TFormLancamento {
public:
    /// On a document that already exists, the form closes after finishing. Call `guardaRetrato` once it is loaded.
    explicit TFormRegLancto(const QString& titulo, bool existente = false)
        : TFormLancamento(titulo, existente)
    {
    }

protected:
    tGrade<Item>* const grid = cria<tGrade<Item>>("grid");

private:
    GradeBase& itens() final { return *grid; }
};
