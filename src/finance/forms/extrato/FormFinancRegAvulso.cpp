/*
 * Takes a document typed by hand, checks it and saves it with one or more instalments. In single
 * mode the due date and value come from the main fields. In mixed mode geraParcelas() fills the
 * grid from the series settings, the user may change rows through the small edit form, and
 * parcelasConferidas() holds the grid against the current settings before ProcessarRelat() saves.
 * The checks count on recusa() not returning: the code after such a call assumes that the value
 * was good.
 */
#include "finance/forms/extrato/FormFinancRegAvulso.h"

#include "core/Caminhos.h"
#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/Sessao.h"
#include "finance/extrato/AcoesDoExtrato.h"
#include "finance/forms/cliente/FormRegCliente.h"
#include "platform/Formatos.h"

namespace {

const QString emissaoAposVencimento = "Emissão não pode ser maior que vencimento.";
const QString creditoDeFornecedor = "Crédito de fornecedor entra como desconto, em " + Caminho::quitacaoAPagar
    + ".\n"
      "Ele se digita com o sinal de menos.";

} // namespace

// Only builds the screen and connects the handlers; the starting values are filled in by
// FormShow(). A pessoa other than zero locks the person field and makes the form close after one
// successful save.
TFormFinancRegAvulso::TFormFinancRegAvulso(TipoFinanc tipo, int pessoa)
    : TFormConfRelat2(tipo == TipoFinanc::Receber ? "Contas a Receber." : "Contas a Pagar.",
                      "Área para Lançamento Avulso.")
    , m_tipo(tipo)
    , m_pessoa(pessoa)
{
    setWindowTitle("Administração Financeira");
    montaTela();
    ligaBuscas();
    aoMudar(boxLancto, [this] { trocaModo(); });
    aoMudar(edtVenctoOp, [this] { explicaDias(); });
    aoEscolher(grid, [this] { editaParcela(); });
    // The text comes from a function because it depends on the mode: in mixed mode it is empty,
    // since the field then already holds the number of instalments.
    dica(edtParcela, [this] {
        return misto() ? QString() : QString("Para dividir o valor em parcelas, escolha \"Misto\" em \"Lançamento\".");
    });
}

void TFormFinancRegAvulso::montaTela()
{
    const bool receber = m_tipo == TipoFinanc::Receber;
    grid->DefineColunas({{"Parcela", &ParcelaAvulsa::numero, 6},
                         {"Vencimento", &ParcelaAvulsa::vencto, 11},
                         {"Valor", &ParcelaAvulsa::valor}});
    TBotao* btnMostraParcelaMisto = criaBotao(
        "btnMostraParcelaMisto", "Processar", [this] { geraParcelas(); }, Qt::Key_F5);
    // Must be assigned before trocaModo() runs, because that method dereferences the panel.
    pnlMisto = Quadro("Lançamento Misto",
                      {EmLinha({EmColuna({EmLinha({{"Vencimento:", edtVenctoOp, 30}, {"Dias:", edtVenctoParam, 12}}),
                                          EmLinha({{"Valor:", boxValorOp, 30}, {"R$:", edtValorParam, 12}}),
                                          EmLinha({btnMostraParcelaMisto})}),
                                grid})});
    monta({
        EmLinha({{"Lançamento:", boxLancto, 10},
                 {"Documento:", edtDocto},
                 {"Parcela:", edtParcela, 6},
                 {receber ? "Cliente:" : "Fornecedor:", edtResp},
                 {"Nome:", edtNomeResp}}),
        EmLinha({{"Referência:", edtRefcia},
                 {"Emissão:", edtEmissao},
                 {"Vencimento:", edtVencto},
                 {"Valor:", edtValor},
                 {"Taxa:", edtTaxa},
                 {"Dias Prot.:", edtProtesto, 8}}),
        EmLinha({{"Portador:", getPortador}, {"Nome:", edtNomePort, 22}, {"Observação:", edtObs}}),
        EmLinha({{"Filial:", edtCodfil}, {"Nome:", edtCodfilNome}, {"Vendedor:", edtVendor}, {"Nome:", edtNomeVendor}}),
        EmLinha({{"Conta Gerencial:", edtGrConta},
                 {"Nome:", edtNomeConta},
                 {"Centro de Custo:", edtCentroCusto, 12},
                 {"Nome:", edtNomeCentroCusto}}),
        pnlMisto,
    });
    edtProtesto->setToolTip("Número de dias a protesto após vencimento.");
    // This hidden label carries the account's internal code. The user sees and types the account
    // in edtGrConta, but ProcessarRelat() saves the code kept here.
    lblGrConta->hide();
    edtTaxa->setVisible(receber);
    edtProtesto->setVisible(!receber);
    AcessarVisible({edtCodfil, edtCodfilNome}, MultiLojas());
    // Hiding the seller also changes what is saved: ProcessarRelat() sends 0 for a hidden seller
    // field.
    AcessarVisible({edtVendor, edtNomeVendor}, receber && tConfig::UsaVendedor());
    edtResp->setEnabled(m_pessoa == 0);
    SetTamanho(900, 680);
}

void TFormFinancRegAvulso::ligaBuscas()
{
    // The inner lambda captures by copy because it runs when the user leaves the field, long after
    // the parameters of liga are gone.
    const auto liga = [this](const TabelaDeDados& tabela, TEditCodigo* codigo, TVisor* nome) {
        aoSair(codigo, [=] { SQL_Browser(tabela, {{"codigo", codigo}, {"nome", nome}}); });
    };
    liga(Dados::tFunario, edtVendor, edtNomeVendor);
    liga(Dados::tPort, getPortador, edtNomePort);
    liga(Dados::tFiliais, edtCodfil, edtCodfilNome);
    // The row found does double duty: besides the name, it supplies the person's usual seller to
    // exibeVendedorDe().
    aoSair(edtResp, [this] {
        exibeVendedorDe(SQL_Browser(Dados::tPessoa, {{"codigo", edtResp}, {"nome", edtNomeResp}},
                                    {.cadastro = TFormRegCliente::CheckForm(CadastroDe(m_tipo))}));
    });
    aoSair(edtGrConta, [this] { edtGrContaExit(); });
    // A typed 0 is accepted as no cost centre: it only blanks the name and opens no search.
    aoSair(edtCentroCusto, [this] {
        if (edtCentroCusto->texto() == "0")
            edtNomeCentroCusto->clear();
        else
            SQL_Browser(Dados::tCentroDeCusto, {{"codigo", edtCentroCusto}, {"nome", edtNomeCentroCusto}});
    });
}

void TFormFinancRegAvulso::FormShow()
{
    m_analiticas = ContasAnaliticas(BancoCentral(), {});
    // The default code goes in before limpa(), which looks up the name belonging to whatever code
    // getPortador holds.
    getPortador->SetInteiro(tConfig::PortadorDaCarteira());
    limpa();
    trocaModo();
    // Comes last so that the defaults filled in above are part of the stored state.
    guardaRetrato();
}

// Runs both on opening and after each save that keeps the window open. The branch and the person
// get their codes first, and only then are the names looked up from those codes.
void TFormFinancRegAvulso::limpa()
{
    LimparCampos();
    lblGrConta->clear();
    grid->Limpa();
    for (TCombo* opcao : {edtVenctoOp, boxValorOp})
        opcao->setCurrentIndex(0);
    edtCodfil->SetInteiro(CodFilialAtual());
    edtResp->SetInteiro(m_pessoa);
    PreencheBusca(Dados::tPort, {{"codigo", getPortador}, {"nome", edtNomePort}});
    PreencheBusca(Dados::tFiliais, {{"codigo", edtCodfil}, {"nome", edtCodfilNome}});
    exibeVendedorDe(PreencheBusca(Dados::tPessoa, {{"codigo", edtResp}, {"nome", edtNomeResp}}));
}

void TFormFinancRegAvulso::trocaModo()
{
    AcessarEnabled({edtVencto, edtValor, edtTaxa}, !misto());
    pnlMisto->setEnabled(misto());
    RotuloDe(edtParcela)->setText(misto() ? "Parcelas:" : "Parcela:");
    // The rate is zeroed on every switch because ProcessarRelat() reads the field even when it is
    // disabled; a rate typed in single mode would otherwise be saved with a mixed series.
    edtTaxa->SetValor(0);
    // Going back to single mode discards the generated rows, so a return to mixed mode needs F5
    // again.
    if (!misto())
        grid->Limpa();
    explicaDias();
}

void TFormFinancRegAvulso::explicaDias()
{
    // The same number field means days to add or a day of the month, depending on edtVenctoOp. The
    // second label appears only while mixed mode is on, and any other state blanks the status
    // hint.
    const bool doMes = misto() && diaFixo();
    RotuloDe(edtVenctoParam)->setText(doMes ? "Dia do mês:" : "Dias:");
    Status(doMes ? "A primeira parcela vence no mês seguinte ao da emissão." : " ");
}

void TFormFinancRegAvulso::exibeVendedorDe(const std::optional<Linha>& pessoa)
{
    // No person found, or a person with seller 0, leaves the seller already on the screen
    // untouched.
    if (!pessoa || (*pessoa)["at_funario"].inteiro() == 0)
        return;
    edtVendor->SetInteiro((*pessoa)["at_funario"].inteiro());
    PreencheBusca(Dados::tFunario, {{"codigo", edtVendor}, {"nome", edtNomeVendor}});
}

void TFormFinancRegAvulso::edtGrContaExit()
{
    // Cleared first, so that the code of a previously chosen account cannot survive a cancelled
    // search or the initial balance account, which returns without any lookup.
    lblGrConta->clear();
    if (edtGrConta->texto() == contaDeSaldoInicial)
        return edtNomeConta->setText(" Saldo para aplicação inicial.");
    const DestinosDeBusca destinos{{"conta", edtGrConta}, {"nome", edtNomeConta}, {"codigo", lblGrConta}};
    // There is nothing more to do when the search gave no account or when the account is in
    // m_analiticas. Only an account that was found but is not in that list falls through to the
    // refusal below.
    if (!SQL_Browser(Dados::tPlanoDeContas, destinos, edtGrConta->busca(ContasAtivas()))
        || m_analiticas.contains(edtGrConta->texto()))
        return;
    // The account, its name and the hidden code are all emptied before the message, so a refused
    // account leaves nothing behind to be saved.
    for (const DestinoDeBusca& destino : destinos)
        LimpaControle(destino.controle);
    AbortaComMsg(avisoDeContaSintetica);
}

// Read afresh from the fields on each call, for generating and for checking alike, so the check
// uses the settings as they stand at saving time. Index 0 of boxValorOp means divide: going by the
// labels, 3 instalments and 300 give 100 each, while the other choice gives 300 each. Reordering
// the combo's items would swap the two.
SerieDeParcelas TFormFinancRegAvulso::serie() const
{
    return {.parcelas = edtParcela->inteiro(),
            .emissao = edtEmissao->Data(),
            .diaFixo = diaFixo(),
            .dias = static_cast<int>(edtVenctoParam->Valor().inteiro()),
            .dividir = boxValorOp->currentIndex() == 0,
            .valor = edtValorParam->Valor()};
}

void TFormFinancRegAvulso::geraParcelas()
{
    // F5 can be pressed with the cursor still in a field, so that field is validated before its
    // value is used.
    validaCampoEmEdicao();
    VerificaEdits({{edtParcela, "Parcelas"},
                   edtEmissao,
                   {edtVenctoParam, "Operação c/ Vencimento"},
                   {edtValorParam, "Operação c/ Valor"}});
    // Replaces all the rows, including those the user had changed by hand.
    grid->DefineLinhas(serie().gera());
    Foca(grid);
}

void TFormFinancRegAvulso::editaParcela()
{
    // The edit form works on its own copy, and the grid changes only if that form was confirmed.
    // The sum is not checked here, so that a difference can be moved between rows: with 300
    // declared in three parts, raising one from 100 to 110 is possible now, and the others must
    // make up for it before saving.
    TFormFinancRegAvulsoEdit form(*grid->atual(), edtEmissao->Data(), m_comSinal);
    if (form.exibe())
        grid->SubstituiLinha(grid->indiceAtual(), form.parcela());
}

// Returns the instalments to save, or refuses the entry. The general fields are checked by
// ProcessarRelat(); this method covers what differs between the two modes.
QList<ParcelaAvulsa> TFormFinancRegAvulso::parcelasConferidas()
{
    // Tests the value field of the active mode, ahead of the other checks, so that a negative
    // amount gets the explanation about supplier credit.
    if (TEditNum* valor = misto() ? edtValorParam : edtValor; valor->Valor() < 0)
        recusa(valor, creditoDeFornecedor);
    if (misto()) {
        const QList<ParcelaAvulsa> parcelas(grid->linhas().begin(), grid->linhas().end());
        // The issue may have been changed since they were generated.
        if (std::ranges::any_of(parcelas, [this](const ParcelaAvulsa& p) { return edtEmissao->Data() > p.vencto; }))
            recusa(edtEmissao, emissaoAposVencimento);
        // An empty grid is caught here as well, and the message then adds the hint to press F5.
        if (!serie().confere(parcelas))
            recusa(edtVenctoOp,
                   QString("O somatório do valor das parcelas não confere com o valor declarado.")
                       + (parcelas.isEmpty() ? "\nGere as parcelas com F5." : ""));
        return parcelas;
    }
    VerificaEdits({edtVencto, edtValor});
    // Equal dates pass: issued on the 10th and due on the 10th is accepted, due on the 9th is
    // refused.
    if (edtEmissao->Data() > edtVencto->Data())
        recusa(edtVencto, emissaoAposVencimento);
    // In single mode edtParcela is the instalment's own number, not a count: a 3 saves one
    // instalment numbered 3, whereas in mixed mode it asks for three instalments.
    return {{edtParcela->inteiro(), edtVencto->Data(), edtValor->Valor()}};
}

void TFormFinancRegAvulso::ProcessarRelat()
{
    // Moving the focus makes the field being edited run its exit handler, so that lookups such as
    // the account's code are done before the values are read.
    Foca(edtDocto);
    VerificaEdits({edtDocto, {edtParcela, "Parcela"}, {edtResp, "Código"}, edtEmissao, edtVendor, edtCodfil});
    ConfereDocumentoAvulso(edtDocto->texto());
    // A copy of everything typed, taken before limpa() empties the fields; the document number is
    // still needed from it afterwards. The instalments are checked as the last member is filled,
    // so a refusal there happens before anything is written.
    const LancamentoAvulso lancamento{.tipo = m_tipo,
                                      .docto = edtDocto->texto(),
                                      .resp = edtResp->inteiro(),
                                      .emissao = edtEmissao->Data(),
                                      .taxa = edtTaxa->Valor(),
                                      .protesto = edtProtesto->inteiro(),
                                      .vendor = EstaOculto(edtVendor) ? 0 : edtVendor->inteiro(),
                                      .portador = getPortador->inteiro(),
                                      .codFil = edtCodfil->inteiro(),
                                      .grConta = StrToInt2(lblGrConta->text()),
                                      .grCentroCusto = edtCentroCusto->inteiro(),
                                      .refcia = edtRefcia->texto(),
                                      .obs = edtObs->texto(),
                                      .parcelas = parcelasConferidas()};
    // A false result is reported as a duplicate document, and the fields stay as typed so that the
    // number can be corrected.
    if (!GravaLancamentoAvulso(BancoCentral(), lancamento))
        return Alo("Documento já cadastrado.");
    if (m_pessoa > 0)
        return conclui();

    limpa();
    Status("Documento " + lancamento.docto + " lançado.");
    // Keeps the first three characters as the start of the next number: after "ABC1234" the field
    // shows "ABC". A shorter number is kept whole.
    edtDocto->setText(lancamento.docto.left(3));
    guardaRetrato();
    if (misto())
        Foca(boxLancto);
    else
        edtDocto->end(false);
}

// Copies what it needs from the row and never touches the grid. The caller passes its own number
// options, so the value field here accepts a minus under the same condition as on the main form.
TFormFinancRegAvulsoEdit::TFormFinancRegAvulsoEdit(const ParcelaAvulsa& parcela, QDate emissao, const OpcoesNum& valor)
    : TFormConfRelat2("Alteração de Registro Financeiro")
    , m_numero(parcela.numero)
    , m_emissao(emissao)
    , edtValor(cria<TEditNum>("edtValor", valor))
{
    setWindowTitle("Lançamento");
    monta({EmLinha({{"Vencimento:", edtVencto}, {"Valor:", edtValor}})});
    edtVencto->SetData(parcela.vencto);
    edtValor->SetValor(parcela.valor);
}

// Applies to one row the same limits as the main form, and reaches conclui() only when all of them
// hold. The caller reads parcela() only after a confirmed close.
void TFormFinancRegAvulsoEdit::ProcessarRelat()
{
    if (edtValor->Valor() < 0)
        recusa(edtValor, creditoDeFornecedor);
    VerificaEdits({edtVencto, edtValor});
    if (m_emissao > edtVencto->Data())
        recusa(edtVencto, emissaoAposVencimento);
    conclui();
}
