// The customer registry's tab of dependants and references, which are kept in its grids until the record is saved.

#include "finance/forms/cliente/FormRegCliente.h"

#include "core/Dados.h"
#include "core/Sessao.h"
#include "platform/Relogio.h"

// Sets up the grids' columns and colours, then the tab itself. Blocked dependants show in red, and
// references waiting to be erased in grey.
void TFormRegCliente::montaOutros()
{
    gridDependentes->DefineColunas({{"Código", &Dependente::codigo, 7},
                                    {"Cadastro", &Dependente::cadastro, 17},
                                    {"Nome", &Dependente::nome},
                                    {"CPF/CNPJ", &Dependente::cpf, 17},
                                    {"Liberado", &Dependente::liberado, 8},
                                    {"Op.", &Dependente::codOp, 4}});
    gridDependentes->corDaLinha = [](const Dependente& linha) { return linha.liberado ? QColor() : Cores::vermelho; };

    // Turns the stored code into the option's full text by matching its start: "B" gives
    // "Bancária". A code that matches no option leaves the column blank.
    const auto tipo = [this](const Referencia& linha) {
        return boxRefTipo->itemText(boxRefTipo->findText(linha.tipo, Qt::MatchStartsWith));
    };
    const auto nome = [](const Referencia& linha) {
        return linha.excluida ? linha.nome + " (será apagada)" : linha.nome;
    };
    gridReferencias->DefineColunas({{"Código", &Referencia::codigo, 7},
                                    {"Tipo", tipo, 12},
                                    {"Referência", nome},
                                    {"Telefone", &Referencia::fone, 17}});
    gridReferencias->corDaLinha = [](const Referencia& linha) { return linha.excluida ? Cores::cinza : QColor(); };

    // Takes a pointer to a method without arguments, and also records the button in
    // m_botoesDeOutros.
    const auto acao = [this](const QString& nomeDoBotao, const QString& rotulo, auto rotina, QKeyCombination tecla) {
        TBotao* novo = criaBotao(
            nomeDoBotao, rotulo, [this, rotina] { (this->*rotina)(); }, tecla);
        m_botoesDeOutros << novo;
        return novo;
    };
    using F = TFormRegCliente;
    abaOutros =
        AdicionaAba(abas, "Outros",
                    {
                        EmLinha({{"Dependente:", edtDepNome},
                                 {"CPF/CNPJ:", edtDepCpf},
                                 acao("btnDepInc", "Incluir", &F::incluiDependente, Qt::CTRL | Qt::Key_I),
                                 acao("btnDepLib", "Liberar/Bloquear", &F::alternaDependente, Qt::CTRL | Qt::Key_L)}),
                        gridDependentes,
                        EmLinha({{"Tipo:", boxRefTipo},
                                 {"Referência:", edtRefNome},
                                 {"Telefone:", edtRefFone, 16},
                                 acao("btnRefInc", "Incluir", &F::incluiReferencia, Qt::CTRL | Qt::Key_R),
                                 acao("btnRefDel", "Apagar", &F::apagaReferencia, Qt::CTRL | Qt::Key_G)}),
                        gridReferencias,
                    });
    // The lists are read only when this tab is opened, which spares two queries for records whose
    // tab is never visited.
    aoMudar(abas, [this] {
        if (abas->currentWidget() == abaOutros)
            carregaOutros();
    });
}

void TFormRegCliente::passaAoProximoCampo()
{
    // With the name empty the cursor just moves on, so the user can pass through these fields
    // without being asked for a row.
    if (VerificaFoco({edtDepCpf}) && !ControleVazio(edtDepNome))
        incluiDependente();
    else if (VerificaFoco({edtRefFone}) && !ControleVazio(edtRefNome))
        incluiReferencia();
    else
        TFormReg::passaAoProximoCampo();
}

void TFormRegCliente::carregaOutros()
{
    // Coming back to the tab must not read the lists again, as that would throw away rows not
    // saved yet.
    if (m_outrosCarregados || !registro())
        return;
    const StatusEmCurso status("Aguarde, listando os dependentes...");
    gridDependentes->DefineLinhas(CarregaDependentesCliente(BancoCentral(), codigoAtual(), false));
    MsgStatus("Aguarde, listando as referências...");
    gridReferencias->DefineLinhas(CarregaReferenciasCliente(BancoCentral(), codigoAtual()));
    // Set last: if one of the readings fails, the next visit tries again.
    m_outrosCarregados = true;
}

void TFormRegCliente::descartaOutros()
{
    gridDependentes->Limpa();
    gridReferencias->Limpa();
    m_outrosCarregados = false;
    m_pendente = false;
}

void TFormRegCliente::incluiDependente()
{
    // The shortcut works with the cursor still in a field, so the value typed is validated before
    // it is compared.
    validaCampoEmEdicao();
    VerificaEdits({{edtDepNome, "Nome"}, edtDepCpf});
    const QString cpf = edtDepCpf->texto();
    // The same CPF/CNPJ may appear only once in the customer's list, blocked and unsaved rows
    // included.
    if (gridDependentes->Localiza([&](const Dependente& linha) { return linha.cpf == cpf; }))
        recusa(edtDepCpf, "Dependente já cadastrado.");
    if (!PerguntaSimNao("Dados OK?"))
        return;
    // The date and the user are those of the inclusion, not of the later save.
    gridDependentes->AdicionaLinha(
        {.cadastro = Agora(), .nome = edtDepNome->texto(), .cpf = cpf, .codOp = CodUsuarioLogado()});
    edtDepNome->clear();
    edtDepCpf->clear();
    Foca(edtDepNome);
    SetarPendencia();
}

void TFormRegCliente::alternaDependente()
{
    if (gridDependentes->Vazia())
        return;
    if (PerguntaSimNao("Confirma alternancia de liberação de compra do dependente?")) {
        Dependente dependente = *gridDependentes->atual();
        dependente.liberado = !dependente.liberado;
        // Flipped, not set to true, so that toggling twice cancels out: a released dependant goes
        // to blocked and marked, then back to released and unmarked.
        dependente.alternado = !dependente.alternado;
        gridDependentes->SubstituiLinha(gridDependentes->indiceAtual(), dependente);
    }
    SetarPendencia();
}

void TFormRegCliente::incluiReferencia()
{
    VerificaEdits({edtRefNome});
    if (!PerguntaSimNao("Confirma inclusão de referência?"))
        return;
    gridReferencias->AdicionaLinha(
        {.tipo = CodigoDoCombo(boxRefTipo), .nome = edtRefNome->texto(), .fone = edtRefFone->texto()});
    edtRefNome->clear();
    edtRefFone->clear();
    Foca(boxRefTipo);
    SetarPendencia();
}

// Erases a reference in two ways. One with code 0 was never saved and leaves the grid at once; a
// saved one stays, marked as `excluida`, because the save must still receive it to know what to
// erase.
void TFormRegCliente::apagaReferencia()
{
    if (gridReferencias->Vazia())
        return;
    Referencia referencia = *gridReferencias->atual();
    if (!PerguntaSimNao("Confirma exclusão da referência \"" + referencia.nome + "\" ?"))
        return;
    referencia.excluida = true;
    if (referencia.codigo == 0)
        gridReferencias->ExcluiLinha();
    else
        gridReferencias->SubstituiLinha(gridReferencias->indiceAtual(), referencia);
    SetarPendencia();
}

// Each change to the grids ends here, since nothing in them reaches the database before the record
// is saved.
void TFormRegCliente::SetarPendencia()
{
    m_pendente = true;
    Status("Salve o registro para confirmar os dados.");
}

// Hands over both lists whole, with their `alternado` and `excluida` marks, under the current
// record's code; a new record must therefore have its code by now.
void TFormRegCliente::ProcGravaFilhos()
{
    const auto& dependentes = gridDependentes->linhas();
    const auto& referencias = gridReferencias->linhas();
    try {
        GravaDependentesCliente(BancoCentral(), codigoAtual(), {dependentes.begin(), dependentes.end()});
        GravaReferenciasCliente(BancoCentral(), codigoAtual(), {referencias.begin(), referencias.end()});
    } catch (const ErroSQL& erro) {
        // Only database errors are reworded, to tell the user which part of the save failed;
        // others pass through unchanged.
        throw Erro("Não foi possível salvar os dependentes/referências registrados.\n" + erro.explicacao());
    }
}
