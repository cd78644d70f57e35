/*
 * Runs the internal movement screen around `m_mov`, the movement being entered or shown. A new
 * entry resets it and a saved one is loaded into it; `mostraCabecalho`, `aplicaTipo` and
 * `mostraReferencias` carry it to the fields, and `leCabecalho` brings them back before saving.
 * The type of movement decides which fields, panels and references are in use. `procSubProcesso`
 * checks and completes the movement, `processaF7` stores it, and printing and the invoice offer
 * then work from `m_gravado`.
 */
#include "movements/forms/interna/FormEstMovInterna.h"

#include "core/Campos.h"
#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/Motivo.h"
#include "core/forms/FormConsulta.h"
#include "finance/forms/cliente/FormRegCliente.h"
#include "movements/interna/ImpressaoMovInterna.h"
#include "movements/interna/InclusaoMovInterna.h"
#include "movements/interna/NotaMovInterna.h"
#include "movements/interna/PedidoMovInterna.h"
#include "movements/interna/SaldosMovInterna.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"
#include "sales/Buscas.h"

namespace {

/// The pages of the invoice references.
enum Pagina { Cadastradas, Avulsas, Modelo01 };

} // namespace

TFormEstMovInterna::TFormEstMovInterna(int numero)
    : TFormRegLancto("Movimentação Interna", numero != 0)
    , m_salvo(numero)
{
    SetModePrint();
    montaReferencias();
    montaTela();
    ligaCabecalho();
    ligaItens();
}

void TFormEstMovInterna::montaTela()
{
    // The optional fields have a panel of their own so that `aplicaTipo` can take away the entire
    // row when the type uses none of them.
    pnlOpcionais = Bloco({EmLinha({{"Vendedor:", edtVendor, 7},
                                   {" ", edtVendorNome},
                                   {"Representante:", edtReptante, 9},
                                   {" ", edtReptanteNome},
                                   {"Filial:", edtFilOp, 8},
                                   {" ", edtFilOpNome}})});
    pnlCabecalho = Bloco({
        EmLinha({{"Pessoa:", edtResp, 7},
                 {" ", edtRespNome},
                 {"Cód. Movimento:", edtMovto, 10},
                 {" ", edtMovtoNome},
                 {" ", edtTipo, 7},
                 {"Estoque:", boxEstoque}}),
        pnlOpcionais,
    });
    pnlItem = Bloco({
        EmLinha({{"Código:", edtCodigo, 15},
                 {"Descrição:", edtNome},
                 {"UN:", edtUn, 4},
                 {"Quantidade:", edtQuant, 10},
                 {"Unitário:", edtUnitario, 10},
                 {"Subtotal:", edtSubtotal, 11}}),
        EmLinha({lblSaldos,
                 ItemDeTela::folga(),
                 {"Ponto de Estoque:", boxEstLocal, 17},
                 {"Transf. Recursiva:", boxEstLocalDest, 17},
                 btnIncluir}),
    });
    pnlImportacoes = montaImportacoes();
    monta({lblCancelado,
           pnlCabecalho,
           PageCtrlNFeRef,
           pnlItem,
           grid,
           {"Itens Estornados", dbGrid},
           EmLinha({{"Número:", edtNumero, 7},
                    {"Emissão:", edtEmissao, 10},
                    {"Observação:", edtObs},
                    {"Total:", edtTotal, 14}}),
           pnlImportacoes});
    SetTamanho(1180, 800);
    // Two of these work unseen: `edtCNPJ` receives the person's document from the lookup, and
    // `edtNfVinculado` holds the code of the linked document whose number the operator sees.
    AcessarVisible({edtCNPJ, edtNfVinculado, lblCancelado, dbGrid}, false);
    DefinePapel(lblCancelado, "alerta");
    DefinePapel(lblSaldos, "dica");
    DefinePapel(edtTotal, "destaque");
    // Choosing between shop and deposit makes no sense where stock is kept by point, so the box
    // goes. Without a deposit it is shown but can't be changed.
    boxEstoque->setVisible(!tConfig::EstQuantLoc());
    boxEstoque->setEnabled(tConfig::EstEstoqueDeposito());
}

void TFormEstMovInterna::ligaCabecalho()
{
    aoSair(edtResp, [this] {
        SQL_Browser(Dados::tPessoa, {{"codigo", edtResp}, {"nome", edtRespNome}, {"cpfcgc", edtCNPJ}},
                    {.cadastro = TFormRegCliente::CheckForm()});
    });
    aoSair(edtMovto, [this] { edtMovtoExit(); });
    aoSair(edtVendor, [this] { SQL_Browser(Dados::tFunario, {{"codigo", edtVendor}, {"nome", edtVendorNome}}); });
    aoSair(edtReptante, [this] {
        SQL_Browser(Dados::tPessoa, {{"codigo", edtReptante}, {"nome", edtReptanteNome}}, {.filtro = Representantes()});
    });
    aoSair(edtFilOp, [this] {
        // The filter is built each time the field is left, so it uses the branch of the movement
        // then in `m_mov`, which opening a saved one replaces.
        SQL_Browser(Dados::tFiliais, {{"codigo", edtFilOp}, {"nome", edtFilOpNome}},
                    {.filtro = {"codigo <> $1", {m_mov.filial}}});
    });
}

void TFormEstMovInterna::FormShow()
{
    if (m_salvo != 0)
        abreSalvo();
    else
        novo();
}

void TFormEstMovInterna::FormActivate()
{
    // The invoice form may have been left, with the goods already gone.
    if (m_salvo != 0)
        OfereceNotaMovInterna(BancoCentral(), m_salvo);
}

void TFormEstMovInterna::ProcAfterNovo()
{
    // The movement is emptied before anything is shown, since the calls below fill the screen from
    // it.
    m_mov = {};
    m_exigeOrigem = false;
    LimparCampos();
    carregaPontos();
    mostraCabecalho();
    aplicaTipo();
    mostraItens();
    Foca(edtResp);
}

void TFormEstMovInterna::abreSalvo()
{
    const auto salvo = CarregaMovInterna(BancoCentral(), m_salvo);
    if (!salvo)
        AbortaComMsg("Movimentação Interna nº " + QString::number(m_salvo) + " não encontrada.");
    m_mov = *salvo;
    // Sorted before the lines are first shown, so the grid and `m_mov.itens` start out in the same
    // order.
    OrdenaPorNome(m_mov.itens);
    const bool estorna = PodeEstornarItens(BancoCentral(), m_mov);
    // The hint explains why F3 is missing. It is left empty when the user may reverse items, and
    // for a cancelled movement, where permission isn't the reason.
    SetTitulo("Movimentação Interna nº " + QString::number(m_salvo) + " - "
                  + TextoDoCodigo("movintc", "posicao", m_mov.posicao),
              estorna || m_mov.posicao == PosicaoMovInterna::cancelada
                  ? ""
                  : "Seu usuário não tem a permissão de estornar itens (F3) deste tipo de movimento.");
    carregaPontos();
    mostraCabecalho();
    aplicaTipo();
    // Has to follow `aplicaTipo`, which clears the fields of the linked document through
    // `SetPnlVincNfProp`.
    mostraReferencias();
    mostraItens();
    mostraEstornados();

    // These restrictions come after `aplicaTipo`, which enables the code field and the editing of
    // items according to the type alone.
    const bool editavel = m_mov.editavel();
    AcessarEnabled({pnlCabecalho, pnlItem, edtObs}, editavel);
    AcessarVisible({pnlItem, pnlImportacoes, btnF7}, editavel);
    btnF2->setVisible(editavel && tConfig::EstQuantLoc());
    btnF3->SetRotulo("Estorno");
    btnF3->setVisible(estorna);
    if (m_mov.posicao == PosicaoMovInterna::cancelada) {
        lblCancelado->setText("Registro Cancelado!  " + PegaMotivo(BancoCentral(), m_salvo, "MOVINTC"));
        lblCancelado->show();
    }
    Foca(grid);
    guardaRetrato();
}

// Takes the type chosen, adapts the screen to it and, for a type that requires an origin, insists
// on the import of one. Ends in `Abortado` if no type is left.
void TFormEstMovInterna::edtMovtoExit()
{
    SQL_Browser(Dados::tMovint, {{"codigo", edtMovto}}, {.filtro = TiposMovInternaDoUsuario()});
    m_mov.tipo = CarregaTipoMovInterna(BancoCentral(), edtMovto->inteiro());
    aplicaTipo();
    m_exigeOrigem = m_mov.tipo.movEntPreReq;
    // The import is offered again for as long as the flag is set, so something that runs inside
    // the loop has to clear it. `ProcAfterNovo` is one place that does.
    while (m_exigeOrigem)
        Protege([this] { btnImportaMovClick(); });
    // Tested after the loop in order to judge the type that is left once the import is over.
    if (m_mov.tipo.codigo == 0)
        throw Abortado();
}

// Adapts the screen to `m_mov.tipo`, both when a type is chosen and when a movement is started or
// opened. It also clears the linked document and the product being entered.
void TFormEstMovInterna::aplicaTipo()
{
    const TipoMovInterna& tipo = m_mov.tipo;
    edtMovto->SetInteiro(tipo.codigo);
    edtMovtoNome->setText(tipo.nome);
    edtTipo->setText(TextoDoCodigo("movint", "movto", tipo.movto));
    AcessarVisible({edtVendor, edtVendorNome}, tipo.vendor);
    AcessarVisible({edtReptante, edtReptanteNome}, tipo.reptante);
    AcessarVisible({edtFilOp, edtFilOpNome}, tipo.fil);
    pnlOpcionais->setVisible(tipo.vendor || tipo.reptante || tipo.fil);
    RotuloDe(edtFilOp)->setText(tipo.entrada() ? "Filial Origem:" : tipo.saida() ? "Filial Destino:" : "Filial:");
    // A new movement shows the references only if its type calls for them. A saved one with a
    // linked document shows them even if its type doesn't.
    SetPnlVincNfProp(tipo.referenciaNota() || (m_salvo != 0 && m_mov.referencias.vinculado != 0));

    edtUnitario->setEnabled(!tipo.travaValor);
    AcessarVisible({edtQuant, edtUnitario, edtSubtotal}, !tipo.lancRotativo);
    boxEstLocalDest->setVisible(tConfig::EstQuantLoc() && tipo.transfere());
    // A type bound to an earlier exit doesn't take products typed by hand, so the code field is
    // disabled together with the imports in `m_importacoesLivres`.
    AcessarEnabled(m_importacoesLivres + QWidgetList{edtCodigo}, !tipo.vinculoSaida);
    AtivarEdicaoDeItens(true);
    mostraProduto({});
    defineColunas();
}

// Writes the codes first and then looks up the names by them; in the opposite order the lookups
// would go by the codes of the movement shown before.
void TFormEstMovInterna::mostraCabecalho()
{
    edtNumero->setText(m_mov.numero == 0 ? QString() : QString::number(m_mov.numero));
    edtEmissao->setText(FormataData(m_mov.emissao.date()));
    edtResp->SetInteiro(m_mov.resp);
    edtVendor->SetInteiro(m_mov.vendor);
    edtReptante->SetInteiro(m_mov.reptante);
    edtFilOp->SetInteiro(m_mov.filOp);
    PreencheBusca(Dados::tPessoa, {{"codigo", edtResp}, {"nome", edtRespNome}, {"cpfcgc", edtCNPJ}});
    PreencheBusca(Dados::tFunario, {{"codigo", edtVendor}, {"nome", edtVendorNome}});
    PreencheBusca(Dados::tPessoa, {{"codigo", edtReptante}, {"nome", edtReptanteNome}});
    // The filter leaves out the movement's own branch. A code that isn't found under it is cleared
    // rather than left without a name.
    if (!PreencheBusca(Dados::tFiliais, {{"codigo", edtFilOp}, {"nome", edtFilOpNome}},
                       {"codigo <> $1", {m_mov.filial}}))
        edtFilOp->clear();
    boxEstoque->setCurrentIndex(m_mov.est == Estoque::deposito ? 1 : 0);
    edtObs->setText(m_mov.obs);
}

void TFormEstMovInterna::leCabecalho()
{
    // A hidden field counts as 0. A seller typed under one type and then hidden by another is
    // therefore not saved with the movement.
    const auto codigo = [](const TEditCodigo* campo) { return EstaOculto(campo) ? 0 : campo->inteiro(); };
    m_mov.resp = codigo(edtResp);
    m_mov.vendor = codigo(edtVendor);
    m_mov.reptante = codigo(edtReptante);
    m_mov.filOp = codigo(edtFilOp);
    m_mov.mudaEstoque(CodigoDoCombo(boxEstoque));
    m_mov.obs = edtObs->texto();
    m_mov.referencias = referencias();
}

void TFormEstMovInterna::montaReferencias()
{
    // The tabs must be added in the order of `Pagina`, whose values 0, 1 and 2 serve as their
    // indexes in `mostraReferencias`.
    AdicionaAba(PageCtrlNFeRef, "Notas Cadastradas",
                {EmLinha({{"NF.Vinculado:", edtNumVinculado},
                          {"Emissão:", edtDataNf, 18},
                          {"Nome:", edtNomeNf},
                          {"Valor:", edtValorNf, 13}})});
    AdicionaAba(PageCtrlNFeRef, "Notas Avulsas", {{"Chaves de acesso, separadas por \";\":", edtNFeRefAvulsas}});
    AdicionaAba(PageCtrlNFeRef, "Notas modelo 01",
                {EmLinha({{"Estado:", edtUF, 5},
                          {"Ano de Emissão:", edtAnoE, 10},
                          {"Mês de Emissão:", edtMesE, 10},
                          {"CNPJ:", edtCPFCGC, 16},
                          {"Número de Série:", edtNSerie, 11},
                          {"Número de Referência:", edtRef, 14}})});
    PageCtrlNFeRef->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Fixed);

    aoMudar(edtResp, [this] {
        // What is returned to one supplier was not bought from another.
        if (m_mov.tipo.devolveCompra() && edtNfVinculado->inteiro() != 0)
            mostraVinculado(0);
    });
    // Typing over the number drops the document found for the old one, which is what makes
    // `buscaVinculado` search again.
    aoMudar(edtNumVinculado, [this] { edtNfVinculado->clear(); });
    aoSair(edtNumVinculado, [this] { buscaVinculado(); });
    // Builds the check made on leaving a field; an empty one passes, since these references are
    // optional until `confereReferencias`. The inner lambda copies `campo` and `regra`, which are
    // gone once `confere` returns.
    const auto confere = [this](TAlignEdit* campo, void (*regra)(const QString&)) {
        aoSair(campo, [=] {
            if (!campo->texto().isEmpty())
                regra(campo->texto());
        });
    };
    confere(edtAnoE, ConfereAnoDaNota);
    confere(edtMesE, ConfereMesDaNota);
    confere(edtCPFCGC, ConfereCnpjDaNota);
    // The person's number is suggested only when another field of the modelo 01 note is filled in.
    // Otherwise, merely passing through this field would start such a note and make the rest of it
    // compulsory.
    aoEntrar(edtCPFCGC, [this] {
        if (edtCPFCGC->texto().isEmpty() && !referencias().modelo01.vazia())
            edtCPFCGC->setText(soNumero(edtCNPJ->text()));
    });
}

void TFormEstMovInterna::buscaVinculado()
{
    // The number shown may be another document's too: what was found or chosen stays until it is typed over.
    if (edtNfVinculado->inteiro() != 0)
        return;
    const int pessoa = edtResp->inteiro();
    const QList<int> achados = DocumentosDoNumero(BancoCentral(), m_mov.tipo, pessoa, edtNumVinculado->inteiro());
    // A single match is taken without asking. With several, say codes 15 and 48, the list offers
    // just those; with none, it offers the documents of the person.
    if (achados.size() == 1)
        return mostraVinculado(achados.first());
    const auto escolhido =
        EscolheRegistro(m_mov.tipo.devolveCompra() ? Dados::tCompra : Dados::tNf,
                        {.filtro = achados.isEmpty() ? DocumentosDaPessoa(BancoCentral(), m_mov.tipo, pessoa)
                                                     : Sql("codigo = ANY($1)", {achados})});
    // Giving up the list gives 0, which leaves no document linked.
    mostraVinculado(escolhido ? (*escolhido)["codigo"].inteiro() : 0);
}

// Shows the document with that code, or none for 0. A return of goods bought looks among the
// purchases, where the number shown is the code itself; other types look among the invoices, which
// have a number apart from their code.
void TFormEstMovInterna::mostraVinculado(int codigo)
{
    const bool compra = m_mov.tipo.devolveCompra();
    edtNfVinculado->SetInteiro(codigo);
    PreencheBusca(compra ? Dados::tCompra : Dados::tNf,
                  {{"codigo", edtNfVinculado},
                   {compra ? "codigo" : "numero", edtNumVinculado},
                   {"emissao", edtDataNf},
                   {compra ? "nomefornec" : "nomeresp", edtNomeNf},
                   {compra ? "valortot" : "totnf", edtValorNf}});
    // Set a second time because the lookup writes to `edtNumVinculado`, and a change there clears
    // this field.
    edtNfVinculado->SetInteiro(codigo);
}

void TFormEstMovInterna::SetPnlVincNfProp(bool visivel)
{
    PageCtrlNFeRef->setVisible(visivel);
    // Under another type the same code could name another kind of document.
    for (QWidget* campo : QWidgetList{edtNumVinculado, edtNfVinculado, edtDataNf, edtNomeNf, edtValorNf})
        LimpaControle(campo);
}

void TFormEstMovInterna::mostraReferencias()
{
    const auto& [vinculado, chaves, nota] = m_mov.referencias;
    mostraVinculado(vinculado);
    edtNFeRefAvulsas->setText(chaves);
    edtUF->setText(nota.uf);
    edtAnoE->setText(nota.ano);
    edtMesE->setText(nota.mes);
    edtCPFCGC->setText(nota.cnpj);
    edtNSerie->setText(nota.serie);
    edtRef->SetInteiro(nota.numero);

    PageCtrlNFeRef->setEnabled(m_mov.editavel());
    // With no reference stored, the tabs all stay available and the current one isn't changed.
    if (vinculado == 0 && chaves.isEmpty() && nota.vazia())
        return;
    // The linked document comes first, then the access keys, then the modelo 01 note. With
    // `vinculado` 0 and keys present, the result is `Avulsas`, and the loop below disables the
    // other two tabs.
    const Pagina emUso = vinculado != 0 ? Cadastradas : chaves.isEmpty() ? Modelo01 : Avulsas;
    PageCtrlNFeRef->setCurrentIndex(emUso);
    for (const Pagina pagina : {Cadastradas, Avulsas, Modelo01})
        PageCtrlNFeRef->setTabEnabled(pagina, pagina == emUso);
}

ReferenciasMovInterna TFormEstMovInterna::referencias() const
{
    // Under a type without references, what was typed earlier is ignored. `isHidden` tells that
    // the pages were hidden themselves, whereas `isVisible` would also depend on the window being
    // shown.
    if (PageCtrlNFeRef->isHidden())
        return {};
    return {.vinculado = edtNfVinculado->inteiro(),
            .chaves = edtNFeRefAvulsas->texto(),
            .modelo01 = {edtUF->texto(), edtAnoE->texto(), edtMesE->texto(), edtCPFCGC->texto(), edtNSerie->texto(),
                         edtRef->inteiro()}};
}

// One kind of reference is enough. Access keys are accepted as they are; with neither keys nor a
// modelo 01 note, the linked document's number is required; a note that was begun must be complete
// before it is checked.
void TFormEstMovInterna::confereReferencias()
{
    const ReferenciasMovInterna informadas = referencias();
    if (!informadas.chaves.isEmpty())
        return;
    if (informadas.modelo01.vazia())
        return VerificaEdits({edtNumVinculado});
    VerificaEdits({edtUF, edtAnoE, edtMesE, {edtCPFCGC, "CPF"}, edtNSerie, edtRef});
    ConfereNotaModelo01(BancoCentral(), informadas.modelo01);
}

// Prepares `m_mov` for saving. The header is read right after the required fields are checked
// because the steps that follow work on `m_mov` and not on the screen. A step that fails throws,
// and the later ones don't run.
void TFormEstMovInterna::procSubProcesso()
{
    // The list is the same for every type, so it includes fields that `aplicaTipo` may have
    // hidden.
    VerificaEdits(
        {edtResp, {edtMovto, "Movimento"}, edtReptante, {edtVendor, "Vendedor/Funcionário"}, {edtFilOp, "Filial"}});
    leCabecalho();
    try {
        if (CompletaLotes(BancoCentral(), m_mov))
            mostraItens();
    } catch (const Abortado&) {
        // Some lines may have got their lots before the operator gave up, so the grid is refreshed
        // before the exception goes on.
        mostraItens();
        throw;
    }
    if (!validaItemImportacao(BancoCentral(), m_mov)) {
        // The refusal refreshes the screen as a deletion does, then stops the saving so that the
        // operator sees the lines as they are now.
        procAposExcluir();
        throw Abortado();
    }
    confereReferencias();
    ConfereTipoMovInterna(BancoCentral(), m_mov.tipo);
    AnalisaPedido(BancoCentral(), m_mov);
    // Both answers are kept in the movement because `GravaMovInterna` receives nothing else
    // besides the database.
    m_mov.ocorrido = RemessaJaContada(BancoCentral(), m_mov);
    m_mov.jaVoltou = JaVoltouComAVenda(BancoCentral(), m_mov);
}

void TFormEstMovInterna::processaF7()
{
    // Kept apart from `m_salvo`, which stays 0 on a form opened for new movements and so goes on
    // telling the two uses apart.
    m_gravado = GravaMovInterna(BancoCentral(), m_mov);
}

void TFormEstMovInterna::ImprimirRelatorio()
{
    est_ImprimeMovInterna(BancoCentral(), m_gravado);
    MsgStatus({});
    // The type is read from `m_mov`, so this must run before `ProcAfterNovo` empties it for the
    // next entry.
    if (m_mov.tipo.etiqItens)
        EtiquetaItensMovInterna(BancoCentral(), m_gravado);
}

void TFormEstMovInterna::procPosFinalizacao()
{
    // The same offer as in `FormActivate`, here for the movement just stored instead of the one
    // that was opened.
    OfereceNotaMovInterna(BancoCentral(), m_gravado);
}
