/*
 * Registration form for the day files of the management ledger, with rules that depend on the
 * file's state and on two settings. GrContaFixa makes a fixed starting account compulsory, and
 * GrBaixaAutomatizada narrows the accounts that can be one. The check box, the account field and
 * the file's state are kept in step by ajustaContaFixa, which runs on scrolling, on editing and on
 * a click of the box. Cancelling goes past the form's own saving, straight to
 * CancelaLoteGerencial.
 */
#include "finance/forms/gerencial/FormGr_MovtoArqReg.h"

#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/Sessao.h"
#include "platform/Relogio.h"

TFormGr_MovtoArqReg::TFormGr_MovtoArqReg()
    : TFormReg("Arquivos Gerenciais", Dados::tGr_Arq)
    , m_exigeContaFixa(ConfigLigada("GrContaFixa"))
{
    monta({
        EmLinha({{"Número:", edtCodigo}, {"Diário:", edtDiario}, {"Observação:", edtObs}}),
        Quadro("",
               {boxCntFixo, lblInfoCntFixo,
                EmLinha({{"Código da Conta:", edtCntFixo}, {"Descrição Conta Fixa:", edtCntFixo_Nome}})}),
        EmLinha({{"Posição:", edtPosicao, 12}, {"Operador:", edtOperador}, {"Processamento:", edtDtStatus, 19}}),
    });
    bF3->SetRotulo("Estornar");
    // Either the box offers the choice or the label states the obligation. The hidden box still
    // holds the state that the other methods read.
    boxCntFixo->setVisible(!m_exigeContaFixa);
    lblInfoCntFixo->setVisible(m_exigeContaFixa);
    aoMudar(boxCntFixo, [this] { ajustaContaFixa(); });
    aoSair(edtCntFixo, [this] { edtCntFixoExit(); });
}

// No record counts as open, so that a file being created can be filled in. Whoever needs an
// existing file must test registro() as well.
bool TFormGr_MovtoArqReg::aberto() const
{
    return !registro() || (*registro())["posicao"].texto() == PosicaoArquivo::aberto;
}

void TFormGr_MovtoArqReg::cliDtSetAfterScroll()
{
    if (registro())
        edtPosicao->setText(TextoDoCodigo(Dados::tGr_Arq.nome, "posicao", (*registro())["posicao"].texto()));
    boxCntFixo->setChecked(m_exigeContaFixa || !edtCntFixo->texto().isEmpty());
    // Called outright because setChecked signals only a change: moving between two files that both
    // have an account would otherwise leave the field's state untouched.
    ajustaContaFixa();
}

void TFormGr_MovtoArqReg::ajustaContaFixa()
{
    edtCntFixo->setEnabled(boxCntFixo->isChecked() && editando() && aberto());
    // Unticking the box wipes the account, so the file is saved without one.
    if (!boxCntFixo->isChecked()) {
        edtCntFixo->clear();
        edtCntFixo_Nome->clear();
    }
}

void TFormGr_MovtoArqReg::ProcIns()
{
    ficha().define("posicao", PosicaoArquivo::aberto);
    ficha().define("codfil", CodFilialAtual());
    edtPosicao->setText(TextoDoCodigo(Dados::tGr_Arq.nome, "posicao", PosicaoArquivo::aberto));
}

void TFormGr_MovtoArqReg::ProcAfterEdit()
{
    // Depends on editando(), hence the new call once editing has begun. For a file that is not
    // open it already disables the account field.
    ajustaContaFixa();
    if (!aberto()) {
        AcessarEnabled({edtDiario, boxCntFixo}, false);
        Foca(edtObs);
    }
}

void TFormGr_MovtoArqReg::edtCntFixoExit()
{
    const auto conta = reg_Browser(Dados::tPlanoDeContas, {{"conta", edtCntFixo}, {"nome", edtCntFixo_Nome}},
                                   edtCntFixo->busca(ContasIniciais()));
    // Without settlements nothing is posted to the file.
    if (!conta || !ConfigLigada("GrBaixaAutomatizada"))
        return;
    const MovimentoGerencial movimento{.contaInicial = ContaGerencial::de(*conta)};
    const bool analitica = AceitaLancamento(ContasAnaliticas(BancoCentral()), movimento.contaInicial.conta);
    // Settlements need an account that both accepts entries and has a movement.
    if (analitica && !movimento.contaInicial.movto.isEmpty())
        return;
    // The fields are emptied first because both refusals below abort. An analytic account gets
    // here only without a movement, so ExigeContaComMovimento ends the operation, and the last
    // message is left for the accounts that are not analytic.
    edtCntFixo->clear();
    edtCntFixo_Nome->clear();
    if (analitica)
        ExigeContaComMovimento(movimento);
    AbortaComMsg("O lançamento só pode ser realizado por Conta Analítica.");
}

void TFormGr_MovtoArqReg::ProcSetValueFields()
{
    VerificaEdits({edtDiario});
    // Of a file that is no longer open only the notes can be changed.
    if (!aberto())
        return;
    ExigeDiarioAposOsFechados(BancoCentral(), edtDiario->Data());
    // A number shorter than the mask is incomplete, and an empty one is refused in the same way.
    if (boxCntFixo->isChecked() && edtCntFixo->texto().size() < mascaraDeConta.size())
        recusa(edtCntFixo, "Favor selecionar a conta fixa para movimentação.");
}

void TFormGr_MovtoArqReg::ProcBeforePost()
{
    ficha().define("coduser", CodUsuarioLogado());
    ficha().define("dtstatus", Agora());
}

void TFormGr_MovtoArqReg::mF3Click()
{
    // The test of registro() is needed because aberto() is true without a record.
    if (!registro() || !aberto())
        RecusaCancelamentoDoLote();
    if (!PerguntaDefNao("Confirma cancelamento?\nTodas as quitações do dia lançadas neste arquivo serão estornadas."))
        return;
    CancelaLoteGerencial(BancoCentral(), codigoAtual());
    // The cancellation was written straight to the database, so the form has to read the file
    // again.
    btnRefreshClick();
}
