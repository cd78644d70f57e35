/*
 * Carries a DAV from opening to saving, as far as its header and totals go. The mode decides
 * whether a blank document is started or a stored one is loaded to be viewed, edited or
 * replicated. m_venda holds the document; the fields show it, and what is typed reaches it when a
 * field is left or, for a few, when the entry is closed. Closing looks up pending codes, completes
 * the header, checks the document and totals it before it is written. Refusals throw Abortado,
 * which ends the operation under way.
 */
#include "sales/forms/FormDavReg.h"

#include "core/Caminhos.h"
#include "core/Configuracao.h"
#include "core/Consumidor.h"
#include "core/Dados.h"
#include "core/Sessao.h"
#include "finance/forms/cliente/FormRegCliente.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"
#include "platform/Texto.h"
#include "sales/Buscas.h"
#include "sales/Carga.h"
#include "sales/TelasDeVendas.h"
#include "sales/TrocaDePlano.h"
#include "sales/dav/Dav.h"
#include "sales/dav/EmissaoDav.h"

namespace {

const QString titulo = "Processo Auxiliar (DAV)";

/// A link that may be left out, which code 0 says.
void exibeOpcional(TEditCodigo* campo, TVisor* visor, int codigo, const QString& nome)
{
    // The 0 stays visible in the field. The exit handlers of these links compare the text with it
    // to skip the lookup.
    campo->setText(QString::number(codigo));
    visor->setText(codigo == 0 ? " Não Informado." : nome);
}

} // namespace

// The code of the DAV is just kept in m_origem here; carrega() reads the document when FormShow()
// runs.
TFormDavReg::TFormDavReg(ModoDav modo, int dav)
    : TFormRegLancto(titulo, modo == ModoDav::Consulta || modo == ModoDav::Edicao)
    , m_modo(modo)
    , m_origem(dav)
{
    montaTela();
    defineColunas();
    ligaCabecalho();
    ligaItens();
    SetModePrint();
    SetTamanho(1010, 730);
}

void TFormDavReg::montaTela()
{
    DefinePapel(edtTotal, "destaque");
    DefinePapel(edtTotalPlano, "destaque");
    pnlCabecalho = Bloco({
        EmLinha({{"Operação:", edtOp},
                 {" ", edtOpNome},
                 {"Validade:", edtDtValid},
                 {"Número:", edtCodigo, 11},
                 {"Emissão:", edtEmissao, 18},
                 {"Posição:", edtPosicao, 10}}),
        EmLinha({{tConfig::NomeItemSe() + ":", edtItemSe},
                 {" ", edtItemSeNome},
                 {"Cliente:", edtResp},
                 {" ", edtNome},
                 {"CPF/CNPJ:", edtCpfCgc, 18},
                 {"UF:", edtUF, 3}}),
        EmLinha({{"Vendedor:", edtVendor},
                 {" ", edtVendorNome},
                 {"Representante:", edtReptante},
                 {" ", edtReptanteNome},
                 {"Observação:", edtObs},
                 {"Condição:", edtCondicao, 8},
                 {"Total:", edtTotal, 12}}),
    });
    pnlPlanove = Bloco({EmLinha({{"Plano de Venda:", edtPlanove},
                                 {" ", edtPlanoveNome},
                                 {"Modalidade:", edtModalidade, 9},
                                 {"Desconto:", edtDesc},
                                 {"Acréscimo:", edtAcres},
                                 {"Total:", edtTotalPlano, 14}})});
    pnlRegItem = Quadro({},
                        {
                            EmLinha({{"Código:", edtCodProd, 14},
                                     {"Descrição:", edtNomeProd},
                                     {"Un.:", edtUnProd, 3},
                                     {"Quantidade:", edtQuant, 8},
                                     {"Unitário:", edtUnitario, 8},
                                     {"Desconto:", edtDescItem, 7},
                                     {"Acréscimo:", edtAcresItem, 7},
                                     {"Subtotal:", edtSubtotal, 9}}),
                            EmLinha({lblEstoque, ItemDeTela::folga(), lblAtribuido,
                                     criaBotao("btnIncluir", "Incluir", [this] { btnIncluirClick(); })}),
                        });
    monta({pnlCabecalho, pnlPlanove, pnlRegItem, grid, lblStatusCanc, lblMotivo});
    DefinePapel(lblStatusCanc, "alerta");
    btnF3->SetRotulo("Cancelar Item");

    // Either setting brings in the plan panel, which has its own modality and total, so the plain
    // condition and total give way to it. completaCabecalho() later looks at this panel to decide
    // where the condition comes from.
    const bool comPlano = tConfig::AtTabPreco() || tConfig::EcfPlanoVeAtivo();
    pnlPlanove->setVisible(comPlano);
    AcessarVisible({edtCondicao, edtTotal}, !comPlano);
    AcessarVisible({edtItemSe, edtItemSeNome, btnFuncionarioItem}, tConfig::Servico());
    AcessarVisible({edtVendor, edtVendorNome}, tConfig::EcfVendor());
    AcessarVisible({edtReptante, edtReptanteNome}, tConfig::AtPedInfoRep());
    lblAtribuido->setVisible(ConfigLigada("Dav_IndicadorDescAcresItem"));
    edtUnitario->setReadOnly(!ConfigLigada("Prevnd_AltPreco"));
    // A user who is tied to a seller can't change it, and edtVendorExit() then does nothing.
    edtVendor->setReadOnly(VendedorUsuarioLogado() > 0);
    if (m_modo == ModoDav::Consulta) {
        AcessarVisible({pnlRegItem, btnF3, btnF7, btnFuncionarioItem}, false);
        AcessarEnabled({pnlCabecalho, pnlPlanove}, false);
    }
}

void TFormDavReg::ligaCabecalho()
{
    aoSair(edtOp, [this] { edtOpExit(); });
    aoSair(edtResp, [this] { edtRespExit(); });
    aoSair(edtVendor, [this] { edtVendorExit(); });
    aoSair(edtReptante, [this] { edtReptanteExit(); });
    aoSair(edtItemSe, [this] { edtItemSeExit(); });
    aoSair(edtPlanove, [this] { edtPlanoveExit(); });
    // Discount and surcharge exclude each other: with a discount of 5, typing a surcharge of 3
    // sets the discount to 0.
    for (const auto& [campo, oposto] : {std::pair(edtDesc, edtAcres), std::pair(edtAcres, edtDesc)}) {
        aoSair(campo, [this, campo, oposto] {
            if (campo->Valor() != 0)
                oposto->SetValor(0);
            // Comes after the other field is zeroed, because descAcresDigitado() looks at the
            // discount first and would miss a new surcharge.
            totaliza();
        });
        // Pointers are captured by value above, since the loop's variables are gone by the time a
        // field is left.
        alternaComP(campo);
    }
}

void TFormDavReg::FormShow()
{
    if (m_modo == ModoDav::Novo)
        novo();
    else
        carrega();
}

void TFormDavReg::ProcAfterNovo()
{
    // The form may have been opened in another mode. Version and owner are dropped along with it,
    // so that nothing of the earlier DAV goes into the next save.
    m_modo = ModoDav::Novo;
    m_versao = {};
    m_dono = {};
    m_venda = vnd_NovaVenda(BancoCentral());
    m_venda.operacao = OperacaoVenda::dav;
    exibeCabecalho();
    limpaDescAcres();
    limparGets();
    totaliza();
    // These defaults are put in the fields alone. If the operator doesn't pass through them,
    // confereCabecalho() finds that they differ from m_venda and loads them.
    edtResp->SetInteiro(consumidorSemCadastro);
    edtOp->SetInteiro(ConfigInteira("OpDefaultDav"));
    Foca(edtOp);
}

void TFormDavReg::carrega()
{
    // Read before the document: a change saved between the two reads then leaves an older version
    // here, not a newer one beside old data.
    m_versao = VersaoDeDocumento(BancoCentral(), TipoDeDocumento::Dav, m_origem);
    m_venda = vnd_CarregaDavPre(BancoCentral(), m_origem);
    // One whose sale was cancelled can't be sold by its number any more, whoever its replica is for.
    if (m_modo == ModoDav::Edicao || m_venda.posicao == PosicaoDav::emitido)
        m_dono = m_venda.pessoa;
    // The owner was taken above because ReplicaDoDav() puts another document in the place of the
    // stored one.
    if (m_modo == ModoDav::Replicacao)
        m_venda = ReplicaDoDav(BancoCentral(), m_venda);
    else if (m_modo == ModoDav::Edicao)
        RenovaValidade(BancoCentral(), m_venda);
    exibeCabecalho();
    limparGets();
    PreencheGrid();

    // The stored discount is recovered as a difference: a total of 90 on a subtotal of 100 gives
    // -10, shown as 10 in the discount field, in money and not as a percentage. Having it in
    // m_aceito lets totaliza() pass without checking it again.
    m_aceito = {m_venda.total - m_venda.subtotal};
    if (m_aceito.valor != 0) {
        TEditNum* campo = m_aceito.valor < 0 ? edtDesc : edtAcres;
        campo->SetPercentual(false);
        campo->SetValor(m_aceito.valor.abs());
    }
    totaliza();
    // Comes after totaliza(), so that opening a replica doesn't put its discount to the check. If
    // the original had a supervisor's release, the next totals will.
    if (m_modo == ModoDav::Replicacao)
        encerraLiberacao();
    if (m_modo == ModoDav::Consulta)
        grid->setFocus();
    else
        Foca(edtOp);
    // Taken once the fields and lines are filled, so that it holds the document as opened.
    if (m_modo != ModoDav::Replicacao)
        guardaRetrato();
}

QStringList TFormDavReg::retrato() const
{
    // Extends the list of the base class with the auxiliary description and the employees' shares
    // of each line, so a change in just one of these also gives a different list.
    QStringList valores = TFormRegLancto::retrato();
    for (const tve_Itens& item : m_venda.itens) {
        valores << item.descricaoAux;
        for (const tve_ItensFunc& parte : item.funcionarios)
            valores << parte.nFun << parte.fracao << parte.nFun2 << parte.fracao2;
    }
    return valores;
}

void TFormDavReg::exibeCabecalho()
{
    // Code 0 means not saved yet, and the number stays blank. Otherwise 123 appears as 0000000123.
    edtCodigo->setText(m_venda.codigo == 0 ? QString() : ComZeros(10, m_venda.codOff));
    edtEmissao->setText(FormataDataHora(m_venda.data));
    edtPosicao->setText(m_modo == ModoDav::Replicacao ? "Replicação"
                                                      : TextoDoCodigo("davpre", "posicao", m_venda.posicao));
    edtOp->SetInteiro(m_venda.davOp.codigo);
    edtOpNome->setText(m_venda.davOp.nome);
    edtDtValid->SetData(m_venda.dtValid);
    // Has to follow the stored date: it fills in a default where the field is still empty.
    exibeValidade();
    edtResp->SetInteiro(m_venda.pessoa.codigo);
    edtNome->setText(m_venda.pessoa.nome);
    edtCpfCgc->setText(m_venda.pessoa.cpfCgc);
    edtUF->setText(m_venda.pessoa.uf);
    edtVendor->SetInteiro(m_venda.vendor.codigo);
    edtVendorNome->setText(m_venda.vendor.nome);
    exibeItemSe();
    exibeOpcional(edtReptante, edtReptanteNome, m_venda.reptante.codigo, m_venda.reptante.nome);
    edtObs->setText(m_venda.obs);
    SetCodigoDoCombo(edtCondicao, m_venda.aPrazo() ? Modalidade::aPrazo : Modalidade::aVista);
    exibePlano();

    AcessarVisible({lblStatusCanc, lblMotivo}, m_venda.posicao == PosicaoDav::cancelado);
    lblStatusCanc->setText("DAV Cancelado por " + QString::number(m_venda.codSup) + "." + m_venda.nomeSup + " em "
                           + FormataDataHora(m_venda.dtStatus) + ".");
    lblMotivo->setText("Motivo: " + m_venda.motivo);
    lblMotivo->setWordWrap(true);
}

void TFormDavReg::exibeItemSe()
{
    exibeOpcional(edtItemSe, edtItemSeNome, m_venda.itemSe.codigo, m_venda.itemSe.modelo);
}

void TFormDavReg::exibeValidade()
{
    // A date already in the field survives a change of operation. An empty one gets today plus the
    // operation's days: with 7 days, on the 10th, the 17th. An operation without validity clears
    // it, so the next one that has it starts from the default.
    edtDtValid->setVisible(m_venda.davOp.dtValid);
    if (!m_venda.davOp.dtValid)
        edtDtValid->clear();
    else if (edtDtValid->texto().isEmpty())
        edtDtValid->SetData(Hoje().addDays(m_venda.davOp.diasValid));
}

void TFormDavReg::exibePlano()
{
    const tve_Plano& plano = m_venda.plano;
    // The title names the plan when price tables are in use and one is chosen; plan 3 appears as
    // 03 and its name.
    const bool tabela = tConfig::AtTabPreco() && plano.codigo > 0;
    edtPlanove->SetInteiro(plano.codigo);
    edtPlanoveNome->setText(plano.nome);
    edtModalidade->setText(plano.codigo == 0 ? "" : plano.aPrazo() ? "Prazo" : "Vista");
    SetTitulo(titulo, tabela ? "Lançamento :: " + ComZeros(2, plano.codigo) + "." + plano.nome : QString());
    // Besides showing the plan this sets the discount limits of the document, so a change of plan
    // has to pass through here before the totals are checked. Without a table the limits are those
    // for code 0.
    m_venda.limitesPdv = DefineLimitesDescontoPlano(BancoCentral(), tabela ? plano.codigo : 0);
}

void TFormDavReg::edtOpExit()
{
    SQL_Browser(Dados::tDavOp, {{"codigo", edtOp}, {"nome", edtOpNome}});
    vnd_CarregaDavOp(BancoCentral(), m_venda, edtOp->inteiro());
    // The operation just loaded decides whether there is a validity and for how many days.
    exibeValidade();
}

void TFormDavReg::edtRespExit()
{
    SQL_Browser(Dados::tPessoa, {{"codigo", edtResp}, {"nome", edtNome}}, {.cadastro = TFormRegCliente::CheckForm()});
    // Kept before the load below replaces it; both the question and the end of the release depend
    // on whether the customer really changed.
    const int anterior = m_venda.pessoa.codigo;
    const bool recusado = edtResp->inteiro() != anterior && recusaOutroCliente();
    if (recusado) {
        // Goes back to the owner of the stored DAV, not to the customer loaded last.
        edtResp->SetInteiro(m_dono.codigo);
        edtNome->setText(m_dono.nome);
    }
    // Runs after a refusal too, so that document and fields agree before the exception leaves.
    vnd_CarregaCliente(BancoCentral(), m_venda, edtResp->inteiro());
    if (m_venda.pessoa.codigo != anterior)
        encerraLiberacao();
    edtCpfCgc->setText(m_venda.pessoa.cpfCgc);
    edtUF->setText(m_venda.pessoa.uf);
    if (recusado) {
        // An F7 was meant for the other one.
        Foca(edtResp);
        throw Abortado();
    }
    // The warning comes when a customer is newly chosen, not each time the field is left, and it
    // doesn't stop the entry.
    const bool escolhido = m_venda.pessoa.codigo != 0 && m_venda.pessoa.codigo != anterior;
    if (const QString falta = FaltaDoClienteDoDav(m_venda); escolhido && !falta.isEmpty())
        MsgAtencao(falta);
}

bool TFormDavReg::recusaOutroCliente()
{
    const auto cadastrado = [](int pessoa) { return pessoa > 0 && pessoa != consumidorSemCadastro; };
    const int novo = edtResp->inteiro();
    // True means refused. The question comes up when both customers are registered and differ:
    // from 15 to 22 it is asked, from 15 to the unregistered consumer it is not. A new DAV has no
    // owner and gets no question.
    return novo != m_dono.codigo && cadastrado(novo) && cadastrado(m_dono.codigo)
        && !PerguntaDefNao(
               QString(
                   "Este DAV é de %1. Para outro cliente, feche-o e inclua outro na lista (F5). Passar este para %2?")
                   .arg(m_dono.nome.trimmed(), edtNome->text().trimmed()));
}

/// What a supervisor released also covers the customer's debts at the till, so it is asked again for another's.
void TFormDavReg::encerraLiberacao()
{
    // The accepted discount is forgotten only if there was a release to end; one that stood
    // without a supervisor goes on standing.
    if (std::exchange(m_venda.codSup, 0) != 0)
        m_aceito = {};
}

void TFormDavReg::edtVendorExit()
{
    if (edtVendor->isReadOnly())
        return;
    // The restriction to active sellers applies to a document without a code; a stored one is
    // searched without it.
    SQL_Browser(Dados::tFunario, {{"codigo", edtVendor}, {"nome", edtVendorNome}},
                {.filtro = m_venda.codigo == 0 ? VendedoresAtivos() : Sql()});
    vnd_CarregaVendedor(BancoCentral(), m_venda, edtVendor->inteiro());
}

void TFormDavReg::edtReptanteExit()
{
    // Compares the text, not the number: 0 means none and skips the lookup, while an empty field
    // still goes through it.
    if (edtReptante->texto() != "0")
        SQL_Browser(Dados::tPessoa, {{"codigo", edtReptante}}, {.filtro = Representantes()});
    vnd_CarregaReptante(BancoCentral(), m_venda, edtReptante->inteiro());
    exibeOpcional(edtReptante, edtReptanteNome, m_venda.reptante.codigo, m_venda.reptante.nome);
}

void TFormDavReg::edtItemSeExit()
{
    OpcoesDeBusca opcoes;
    if (PermiteCadastroItemSe())
        opcoes.cadastro = [] { return AbreTela(TelaCadastroItemSe{-1}); };
    if (edtItemSe->texto() != "0")
        SQL_Browser(TabelaDeItensSe(), {{"codigo", edtItemSe}}, opcoes);

    // A full copy, because a refusal further down has to restore the item with everything loaded
    // for it.
    const tve_ItemSe anterior = m_venda.itemSe;
    vnd_CarregaItemSe(BancoCentral(), m_venda, edtItemSe->inteiro());
    exibeItemSe();
    // Goes on just for a different item that has a customer of its own.
    if (m_venda.itemSe.codigo == anterior.codigo || m_venda.itemSe.pessoa <= 0)
        return;
    edtResp->SetInteiro(m_venda.itemSe.pessoa);
    try {
        // The item's customer takes the same path as a typed one, with the same question, and a
        // refusal arrives here as an exception.
        edtRespExit();
    } catch (...) {
        // It is of the customer who was refused.
        m_venda.itemSe = anterior;
        exibeItemSe();
        throw;
    }
}

void TFormDavReg::edtPlanoveExit()
{
    SQL_Browser(Dados::tPlanove, {{"codigo", edtPlanove}});
    // Has to be read before the load replaces the plan: it tells the step from no plan to a first
    // one apart from a later change.
    const bool tabelaPedida = m_venda.plano.codigo == 0 && tConfig::AtTabPreco();
    vnd_CarregaPlano(BancoCentral(), m_venda, edtPlanove->inteiro());
    if (tabelaPedida && m_venda.plano.codigo > 0)
        MostraNotificacao({});
    exibePlano();
    limparGets();
}

void TFormDavReg::confereCabecalho()
{
    // A field that was left in the usual way already agrees with m_venda, so its lookup and
    // questions aren't repeated.
    const auto pendente = [](TEditCodigo* campo, int carregado) { return campo->inteiro() != carregado; };
    if (pendente(edtOp, m_venda.davOp.codigo))
        edtOpExit();
    if (pendente(edtResp, m_venda.pessoa.codigo))
        edtRespExit();
    VerificaEdits({edtResp, edtVendor, edtPlanove});
}

void TFormDavReg::btnTrocaTabelaClick()
{
    vnd_AlteraPlano(BancoCentral(), m_venda, false);
    // Needs its name: an unnamed temporary would be destroyed at the end of this line instead of
    // the end of the method.
    const StatusEmCurso status("Aguarde...");
    // Forgets the accepted discount, so totaliza() judges what is in the fields by the limits that
    // exibePlano() sets for the new plan.
    limpaDescAcres();
    exibePlano();
    limparGets();
    PreencheGrid();
    totaliza();
}

DescAcres TFormDavReg::descAcresDigitado() const
{
    // A discount is negative and a surcharge positive: 10 percent off becomes -10 with the
    // percentage flag set.
    if (edtDesc->Valor() != 0)
        return {-edtDesc->Valor(), edtDesc->Percentual()};
    return {edtAcres->Valor(), edtAcres->Percentual()};
}

void TFormDavReg::limpaDescAcres()
{
    edtDesc->SetPercentual(true);
    edtAcres->SetPercentual(true);
    m_aceito = {};
}

void TFormDavReg::totaliza()
{
    // Brings the subtotal up to date first, as the check and the final total both rest on it.
    vnd_TotalizaVenda(m_venda);
    const DescAcres digitado = descAcresDigitado();
    const bool conferido = digitado.valor == 0 || digitado == m_aceito;
    // Shown before the check as well, because this enables the discount fields, and a refusal puts
    // the focus on one of them.
    exibeTotais();
    if (!conferido && !vnd_CheckDescTotal(m_venda, digitado)) {
        Foca(digitado.valor < 0 ? edtDesc : edtAcres);
        throw Abortado();
    }
    // Reached when there is nothing to check or the check passed, so a refused value isn't
    // recorded as accepted. The same value then passes on the next call, and a different one is
    // checked.
    m_aceito = digitado;
    // With 10 percent off, a subtotal of 99.99 gives 89.991 and is kept as 89.99.
    m_venda.total = RoundToCurr(2, digitado.aplicadoA(m_venda.subtotal));
    exibeTotais();
}

void TFormDavReg::exibeTotais()
{
    const auto confirmados = std::ranges::count_if(
        std::as_const(m_venda.itens), [](const tve_Itens& item) { return item.quant > 0 && !item.cancelado; });
    Status(QString(" %1 Registros confirmados. ").arg(confirmados));
    lblAtribuido->setText("Desc./Acrés. Atribuído: " + CurrToStr2(m_venda.percDescItens) + "%");
    edtTotal->setText(CurrToStr2(m_venda.total));
    edtTotalPlano->setText(CurrToStr2(m_venda.total));
    AcessarEnabled({edtDesc, edtAcres}, m_venda.subtotal != 0);
    // The plan can be typed while there are no lines. After the first one it changes through the
    // button below, which alters the document along with it.
    edtPlanove->setEnabled(grid->Vazia());
    // isHidden() tells whether the panel itself was hidden, even while the form isn't on screen
    // yet; isVisible() would say no for both.
    btnTrocaTabela->setVisible(!grid->Vazia() && !pnlPlanove->isHidden() && m_modo != ModoDav::Consulta);
}

void TFormDavReg::procSubProcesso()
{
    // The order matters: the codes are loaded first, then the late fields are taken, and
    // ConfereDav() and the totals work on the completed document. The release of the items comes
    // last and is skipped where the operation ignores stock.
    VerificaEdits({edtOp});
    confereCabecalho();
    completaCabecalho();
    ConfereDav(BancoCentral(), m_venda);
    totaliza();
    if (m_venda.davOp.tratEstoque != TratEstoque::Ignora && !vnd_ChecaLiberacaoItensFinal(BancoCentral(), m_venda))
        AbortaComMsg("Supervisão para movimentação dos itens não confirmada.");
}

void TFormDavReg::completaCabecalho()
{
    // With the plan panel in use the combo is hidden and its value is not taken.
    if (pnlPlanove->isHidden())
        m_venda.condicao = CodigoDoCombo(edtCondicao);
    // A save whose commit failed has given its numbers back.
    if (m_modo != ModoDav::Edicao) {
        m_venda.codigo = m_venda.codOff = 0;
        // Must precede the reading of the validity below, which it may move.
        emiteAgora();
    }
    m_venda.dtValid = edtDtValid->Data();
    m_venda.obs = edtObs->texto();
}

void TFormDavReg::processaF7()
{
    // The version is the one carrega() read on opening, or an empty one after ProcAfterNovo().
    vnd_GravaDav(BancoCentral(), m_venda, m_versao);
}

/// The entry may have been open since yesterday.
void TFormDavReg::emiteAgora()
{
    // Sets the issue to the present moment and keeps the day it had before, which the default
    // validity was counted from.
    const QDate aberta = std::exchange(m_venda.data, Agora()).date();
    const int dias = m_venda.davOp.diasValid;
    // Opened on the 10th with 7 days, the default is the 17th; saved on the 11th it becomes the
    // 18th. A date of the 20th typed by the operator isn't the default and stays.
    if (edtDtValid->Data() == aberta.addDays(dias))
        edtDtValid->SetData(m_venda.data.date().addDays(dias));
}

void TFormDavReg::ImprimirRelatorio()
{
    EmiteDavGravado(BancoCentral(), m_venda);
}

QString TFormDavReg::avisoDeFinalizado() const
{
    // A DAV on credit gets a second line, which says that the till does the charging and where.
    return TFormRegLancto::avisoDeFinalizado()
        + (m_venda.aPrazo() ? "\nQuem cobra é o caixa, em " + Caminho::importarDav + '.' : QString());
}

void TFormDavReg::procPosFinalizacao()
{
    // Kept apart from m_venda, which ProcAfterNovo() replaces; the list uses it to find the row
    // after the form closes.
    m_ultimoGravado = m_venda.codigo;
    // The number is announced for a new DAV or a replica, not after an edit.
    if (m_modo != ModoDav::Edicao && ConfigLigada("Dav_ComandaAuto"))
        Alo(QString("Número DAV decorrente:  %1.").arg(m_venda.comanda));
}
