/*
 * Small till dialogs for cash amounts, the drawer, the movement date and the lock. Opening,
 * "Suprimento" and "Sangria" share one form and differ in their texts and in the operation handed
 * to its constructor. On F7 the operation runs before conclui, so one that throws leaves the
 * dialog open with what was typed.
 */
#include "pos/forms/caixa/FormsDeCaixa.h"

#include "core/Operador.h"
#include "core/Sessao.h"
#include "core/forms/Estilo.h"

TFormValorDeCaixa::TFormValorDeCaixa(Caixa& caixa, Operacao operacao, const QString& titulo, const QString& subtitulo)
    : TFormPadraoECF(titulo, subtitulo)
    , m_caixa(caixa)
    , m_operacao(operacao)
{
    DefinePapel(edtValor, "total");
    monta({EmLinha({{"Valor (R$):", edtValor, 10}, {"Motivo:", edtMotivo, 28}})});
}

void TFormValorDeCaixa::btnF7Click()
{
    m_operacao(m_caixa, {edtValor->Valor(), edtMotivo->texto()});
    conclui();
}

TFormAbertura::TFormAbertura(Caixa& caixa)
    : TFormValorDeCaixa(caixa, AbreCaixa, "Abertura de Caixa", "Informe o fundo de troco que está na gaveta.")
{
    // This form is shown while the register is still closed.
    dispensaCaixaAberto();
}

TFormSuprimento::TFormSuprimento(Caixa& caixa)
    : TFormValorDeCaixa(caixa, EfetuaSuprimento, "Suprimento", "Dinheiro que entra na gaveta.")
{
}

TFormSangria::TFormSangria(Caixa& caixa)
    : TFormValorDeCaixa(caixa, EfetuaSangria, "Sangria", "Dinheiro que sai da gaveta.")
{
}

TFormAbrirGaveta::TFormAbrirGaveta(Caixa& caixa)
    : TFormPadraoECF("Abrir Gaveta")
    , m_caixa(caixa)
{
    paf_DesativaMenuFiscal();
    monta({{"Motivo:", edtMotivo, 36}});
    // Enter clicks the F7 button, so both keys take the same path.
    aoTeclar(edtMotivo, Qt::Key_Return, [this] { btnF7->click(); });
}

void TFormAbrirGaveta::btnF7Click()
{
    AbreGaveta(m_caixa, edtMotivo->texto());
    conclui();
}

TFormDataMovto::TFormDataMovto(Caixa& caixa)
    : TFormPadraoECF("Data do Movimento", "As próximas operações serão registradas neste dia.")
    , m_caixa(caixa)
{
    dispensaCaixaAberto();
    paf_DesativaMenuFiscal();
    edtData->SetData(caixa.diaDoMovimento());
    monta({{"Data:", edtData}});
}

void TFormDataMovto::btnF7Click()
{
    // Comes first, so the date is read only after the field was checked.
    VerificaEdits({edtData});
    DefineDataMovimento(m_caixa, edtData->Data());
    conclui();
}

TFormBloqueio::TFormBloqueio()
    : TFormIdentificacao("Caixa Bloqueado", "Operador: " + NomeUsuarioLogado(), "Desbloquear")
{
    lblMsg->setText("Somente este operador ou um supervisor pode desbloquear o caixa.");
    findChild<QWidget*>("btnCancelar")->hide();
}

void TFormBloqueio::confere(int codigo, const QString& senha)
{
    // The record in memory still lets the operator in when the server went away meanwhile.
    const Usuario& operador = SessaoAtual().usuario;
    // The operator's own code is checked against the record in memory alone; any other code has to
    // pass ConfereSupervisor.
    if (!(codigo == operador.codigo ? operador.direitos.confereSenha(senha) : ConfereSupervisor(codigo, senha)))
        AbortaComMsg("Senha ou Operador inválido.");
}
