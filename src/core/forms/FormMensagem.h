#pragma once

#include "core/forms/FormPadrao.h"

/// A question's kind says which answer is preselected.
enum class TipoMensagem { Informacao, Atencao, Erro, PerguntaSim, PerguntaNao };

/// The message box. A question is confirmed by "Sim".
class TFormMensagem : public TFormPadrao {
public:
    TFormMensagem(TipoMensagem tipo, const QString& texto);

private:
    QWidget* mensagem(const QString& texto);
    bool eventFilter(QObject* alvo, QEvent* evento) override;
};

/// The dialog behind `EscolheOpcao`.
class TFormEscolheOpcao : public TFormPadrao {
public:
    explicit TFormEscolheOpcao(const Escolha& escolha);

    OpcaoEscolhida escolhida() const { return {rgOpcoes->indice(), edtTexto->text()}; }

private:
    TGrupoOpcoes* rgOpcoes;
    TAlignEdit* edtTexto = cria<TAlignEdit>("edtTexto");
};
