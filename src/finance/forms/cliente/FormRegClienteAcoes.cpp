// What the customer registry opens from the record on the screen.

#include "finance/forms/cliente/FormRegCliente.h"

#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/forms/Dialogos.h"
#include "core/forms/FormPedeTexto.h"
#include "finance/Telas.h"
#include "finance/cliente/CadastroCliente.h"
#include "finance/cliente/SenhaCliente.h"
#include "finance/forms/cliente/FormAT_VendorAdicAFV.h"
#include "finance/forms/cliente/FormRegClienteEnderecos.h"
#include "finance/forms/cliente/FormRegClienteSenha.h"
#include "finance/forms/cliente/FormRegSelectVeiculo.h"

// Builds the two rows of action buttons and returns their layout for the caller to place. Each
// routine asks for the record's code when it is triggered, not here, so the buttons can be built
// before any record is on the screen.
QLayout* TFormRegCliente::montaAcoes()
{
    // Creates a button with its shortcut and tooltip. It takes no focus, so a click leaves the
    // cursor in the field being edited.
    const auto acao = [this](const QString& nome, const QString& rotulo, QKeyCombination tecla, const QString& dica,
                             Acao rotina) {
        TBotao* novo = criaBotao(nome, rotulo, std::move(rotina), tecla);
        novo->setToolTip(dica);
        novo->setFocusPolicy(Qt::NoFocus);
        return novo;
    };
    btnDependentes = acao("btnDependentes", "Por dependente", Qt::CTRL | Qt::Key_D,
                          "Busca de dependentes através do CPF.", [this] { buscaPorDependente(); });
    btnVeiculos = acao("btnVeiculos", "Veículos", Qt::CTRL | Qt::Key_T, "Vincular veículos com a Transportadora",
                       [this] { TFormRegSelectVeiculo(clienteSelecionado()).exibe(); });
    TBotao* btnVendAdicAFV = acao("btnVendAdicAFV", "Vendedores Adicionais AFV", Qt::CTRL | Qt::Key_N, {}, [this] {
        TFormAT_VendorAdicAFV(clienteSelecionado(), edtAt_Funario->inteiro()).exibe();
    });
    TBotao* btnItemSe = acao("btnItemSe", "Animais/Serviço", Qt::CTRL | Qt::Key_S,
                             tConfig::NomeItensSe() + " Vinculados.", [this] { mostraItensDeServico(); });
    // These two depend on the shop's configuration, read once as the buttons are built; a change
    // in it shows up only when the form is built again.
    btnVendAdicAFV->setHidden(!tConfig::AFVAtivo());
    btnItemSe->setHidden(tConfig::ServCtrl() == 0);

    return EmColuna({
        EmLinha({
            acao("btnExtrato", "Consultas", Qt::Key_F8, "Extrato (Financeiro)", [this] { menuDeConsultas(); }),
            acao("btnSenhaCli", "Senha", Qt::Key_F9, "Senha de liberação de compra", [this] { menuDeSenha(); }),
            acao("btnEnderecos", "Endereços", Qt::CTRL | Qt::Key_E, "Cadastramento de Endereços.",
                 [this] { TFormRegClienteEnderecos(clienteSelecionado()).exibe(); }),
            acao("btnObs", "Observações", Qt::CTRL | Qt::Key_O, {}, [this] { editaObservacoes(); }),
            btnDependentes,
            acao("btnUltAltera", "Alterado por", Qt::CTRL | Qt::Key_U, {},
                 [this] {
                     // Uses codigoAtual directly instead of clienteSelecionado: when there is no
                     // authorship to tell, nothing is shown and no message is given.
                     if (const QString autoria = UltimaAlteracaoDoCliente(BancoCentral(), codigoAtual());
                         !autoria.isEmpty())
                         Alo(autoria);
                 }),
        }),
        EmLinha({btnVeiculos, btnVendAdicAFV, btnItemSe}),
    });
}

int TFormRegCliente::clienteSelecionado(const QString& recusa) const
{
    // The test comes before the code is read, so no action goes on with the code of a record that
    // is not there.
    if (!registro())
        AbortaComMsg(recusa);
    return codigoAtual();
}

// Drops the filter that buscaPorDependente may have left, before the base class searches;
// otherwise F2 would keep finding only the customers with that dependant.
void TFormRegCliente::mF2Click()
{
    SetFiltro({});
    TFormReg::mF2Click();
}

void TFormRegCliente::buscaPorDependente()
{
    // A cancelled dialog and a text of blanks both end up as an empty string, and are refused
    // together below.
    const QString procurado = PedeTexto("Informe o Nome ou CPF/CNPJ do Dependente:").value_or("").trimmed();
    if (procurado.isEmpty())
        AbortaComMsg("Não é possível efetuar a pesquisa.\nSolicitação não confirmada ou dados não informado.");
    const Sql filtro = ClientesComDependente(procurado);
    // Reads the first match before touching the form's filter. A search that finds nobody aborts
    // here and leaves the earlier filter and the current record as they were.
    const auto primeiro = LeDoCadastro(BancoCentral(), Dados::tPessoa, PassoNoCadastro::Primeiro, 0, filtro);
    if (!primeiro)
        AbortaComMsg("Registro não encontrado.");
    // The filter stays on after this method ends, so moving through the records keeps to the
    // matches until F2 clears it.
    SetFiltro(filtro);
    localiza((*primeiro)["codigo"].inteiro());
    Status("Somente os clientes com o dependente \"" + procurado + "\". F2 volta a pesquisar em todos.");
}

void TFormRegCliente::menuDeConsultas()
{
    // The values follow the order of `opcoes`. "Pedidos de Venda" is offered only in wholesale
    // mode and must stay last, so that leaving it out doesn't shift the others; the final `else`
    // is reached only when it was offered.
    enum { Extrato, Cupons, Pedidos };
    QStringList opcoes{"Extrato", "Cupons"};
    if (tConfig::ModoAtacado())
        opcoes << "Pedidos de Venda";
    const auto opcao = EscolheOpcao({.titulo = "Consultas", .opcoes = opcoes});
    if (!opcao)
        return;
    // Suppliers and manufacturers open on the bills to pay, everyone else on those to receive. The
    // choice follows the relationship on the screen, through tpCad.
    if (opcao->indice == Extrato)
        AbreExtratoFinanceiro(FornecedorOuFabricante(tpCad()) ? TipoFinanc::Pagar : TipoFinanc::Receber,
                              clienteSelecionado());
    else if (opcao->indice == Cupons)
        AbreTela(TelaConsultaVendas{clienteSelecionado()});
    else
        AbreTela(TelaConsultaPedidos{clienteSelecionado()});
}

void TFormRegCliente::menuDeSenha()
{
    enum { Alterar, Desbloquear, Historico };
    // Taken before the menu opens, so without a record the user is refused at once and not after
    // choosing.
    const int cliente = clienteSelecionado();
    const auto opcao = EscolheOpcao({.titulo = "Senha de Liberação de Compra",
                                     .opcoes = {"Implementar/Alterar", "Desbloquear", "Histórico de Operações"}});
    if (!opcao)
        return;
    if (opcao->indice == Alterar)
        trocaSenha(cliente);
    else if (opcao->indice == Desbloquear)
        DesbloqueiaSenhaCliente(BancoCentral(), cliente);
    else
        mostraHistoricoDeSenhas(cliente);
}

void TFormRegCliente::trocaSenha(int cliente)
{
    // The stored password does two jobs: the dialog receives it, and its being empty or not
    // decides whether the operation is recorded as a first password or as a change. Nothing is
    // written if the dialog is cancelled.
    const QString guardada = SenhaGuardadaDoCliente(BancoCentral(), cliente);
    TFormRegClienteSenha form(guardada);
    if (form.exibe())
        GravaSenhaLibCompra(BancoCentral(), cliente, CodificaSenhaCliente(form.novaSenha()),
                            guardada.isEmpty() ? OperacaoSenha::Implementacao : OperacaoSenha::Alteracao);
}

void TFormRegCliente::mostraHistoricoDeSenhas(int cliente)
{
    const Resultado historico = BancoCentral().AbreSQL(HistoricoDeSenhas(cliente));
    if (historico.vazio())
        AbortaComMsg("Registro não encontrado.");
    MostraConsultaPequena(historico, "Implementação de Senhas :: " + edtNome->texto());
}

void TFormRegCliente::mostraItensDeServico()
{
    const int cliente = clienteSelecionado("Registro não selecionado ou inválido.");
    MostraConsulta(BancoCentral().AbreSQL(ItensDeServicoDoCliente(cliente)), "Registro de " + tConfig::NomeItensSe());
}

// Edits the notes without overwriting what another station saved meanwhile. `antes` is the text
// this edit started from; the save receives it along with the new text and, on a conflict, returns
// what the other station stored.
void TFormRegCliente::editaObservacoes()
{
    const int cliente = clienteSelecionado();
    QString antes = ObservacoesDoCliente(BancoCentral(), cliente);
    QString texto = antes;
    // Cancelling the editor ends the loop with nothing more written, and so does saving a text
    // equal to the one stored.
    while (const auto depois = EditaObsAuxiliar(texto)) {
        if (*depois == antes)
            return;
        const auto deOutro = GravaObservacoesDoCliente(BancoCentral(), cliente, antes, *depois);
        if (!deOutro)
            return;
        MsgAtencao("As observações foram alteradas em outra estação, e as suas não foram salvas.\n"
                   "As duas serão mostradas, uma após a outra: deixe o texto como deve ficar, e salve.");
        // The other station's text becomes the new base, and the editor reopens with both. If the
        // notes were "A", the user wrote "B" and another station saved "C", the next round starts
        // from "C" and shows "C" followed by "B"; keeping only "C" then ends without a write.
        antes = *deOutro;
        texto = antes + "\n" + *depois;
    }
}
