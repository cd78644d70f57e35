/*
 * Takes card payments that are typed by hand, in two windows. The simple one asks for an amount
 * only; the full one lists each card with its administrator, authorization and instalments. Both
 * withdraw the cards typed earlier when they open, leave alone what TEF approved, and record the
 * new ones on F7. The administrator comes from the server or, in offline mode, from the till's own
 * tables.
 */
#include "pos/forms/pagamento/FormPagtoCT.h"

#include "core/Dados.h"
#include "core/forms/FormConsulta.h"
#include "offline/forms/ConsultaDbf.h"
#include "pos/cliente/ClienteDoCaixa.h"
#include "pos/pagamento/Especies.h"
#include "pos/pagamento/FormaDePagamento.h"
#include "till_state/CadastrosDoCaixa.h"

namespace {

// Asks the till's own copy first. A missing row becomes an empty AdmcDbf, so it leads to the
// server query just like an empty op. When neither source knows, the card counts as not debit.
bool deDebito(Caixa& caixa, int administradora)
{
    QString op;
    ComOuSemServidor(caixa, [&] {
        op = LinhaDoCadastro(caixa, caixa.dmECF.admc, administradora).value_or(AdmcDbf()).op;
        // A till that was upgraded keeps its old copy until the next package.
        if (op.isEmpty() && EstaOnLine())
            op = caixa.banco.escalar("SELECT op FROM admc WHERE codigo = $1", {administradora}).texto();
    });
    return op == "D";
}

} // namespace

TFormPagtoCTSimples::TFormPagtoCTSimples(Caixa& caixa)
    : TFormPagtoValor("CARTÃO", caixa)
{
}

void TFormPagtoCTSimples::FormShow()
{
    // Only the typed part is replaced: with 100 in cards, 60 of them approved by TEF, the notice
    // is about 40.
    avisaQueSubstitui(m_caixa.pagamento.ValorCT - AprovadoNoTef(m_caixa).cartao);
    RecebeCartoes(m_caixa, {});
    // Comes after the typed cards are withdrawn, so their amount is part of what is proposed.
    edtValor->SetValor(ValorRestante(m_caixa));
}

void TFormPagtoCTSimples::btnF7Click()
{
    ConfereTrocoDoCartao(m_caixa, edtValor->Valor(), ValorRestante(m_caixa));
    // Added and not assigned, because ValorCT may still hold the amount approved by TEF.
    m_caixa.pagamento.ValorCT += edtValor->Valor();
    conclui();
}

TFormPagtoCT::TFormPagtoCT(Pdv& pdv)
    : TFormPadraoECF("CARTÃO", "Tecle Enter na administradora em branco para ver a lista.")
    , m_pdv(pdv)
{
    grid->DefineColunas({{"Valor", &tParcelasCt::valor, 10},
                         {"Adm.", &tParcelasCt::administradora, 5},
                         {"Descrição", &tParcelasCt::nomeAdministradora},
                         {"Nº Autorização", &tParcelasCt::autorizacao, 16},
                         {"Parc.", &tParcelasCt::parcelas, 5}});
    monta({
        EmLinha({{"Valor:", edtValor}, {"Administradora:", edtAdmc}, {"Descrição:", edtAdmcNome}}),
        EmLinha({{"Nº Autorização:", edtAutorizacao},
                 {"Parc.:", edtParc, 4},
                 criaBotao("btnIncluir", "Incluir", [this] { inclui(); })}),
        grid,
    });
    aoSair(edtAdmc, [this] {
        // The instalments proposed are the sale's, and a debit card has none.
        if (buscaAdministradora() && edtParc->inteiro() > 1 && deDebito(m_caixa, edtAdmc->inteiro()))
            edtParc->SetInteiro(1);
    });
    SetTamanho(780, 500);
}

void TFormPagtoCT::FormShow()
{
    // Cards approved by TEF stand at the start of the list and are skipped. This has to be read
    // before RecebeCartoes empties the typed ones.
    grid->DefineLinhas(m_caixa.pagamento.ParcelasCt.mid(AprovadoNoTef(m_caixa).cartoes.size()));
    RecebeCartoes(m_caixa, {});
    preparaLinha();
    // Must follow preparaLinha, which sets the instalments to 1. The number planned for the sale
    // is proposed only while no card is in the grid.
    if (grid->Vazia())
        edtParc->SetInteiro(ParcelasDoPrimeiroCartao(m_pdv));
}

bool TFormPagtoCT::FormCloseQuery()
{
    return grid->Vazia() || AbandonaDigitados();
}

void TFormPagtoCT::btnF7Click()
{
    if (SomaValores(grid->linhas()) == 0)
        AbortaComMsg("Valor não declarado.\nTecle Enter em \"Incluir\" para lançar o cartão digitado.");
    // preparaLinha empties the authorization after each card, so text here belongs to one not yet
    // added.
    if (!edtAutorizacao->texto().isEmpty())
        AbortaComMsg("Tecle Enter em \"Incluir\" para lançar o cartão digitado, ou apague a sua autorização.");
    RecebeCartoes(m_caixa, informados());
    conclui();
}

// Fills code and name and tells whether an administrator was found. Online the search window does
// both; offline they are set by hand below.
bool TFormPagtoCT::buscaAdministradora()
{
    if (!UsaBaseOffLine())
        return SQL_Browser(Dados::tAdmc, {{"codigo", edtAdmc}, {"nome", edtAdmcNome}},
                           {.filtro = FiltroDeAdministradoras()})
            .has_value();
    const std::vector<AdmcDbf> daLoja = AdministradorasOffLine(m_caixa);
    const auto digitada = std::ranges::find(daLoja, edtAdmc->inteiro(), &AdmcDbf::codigo);
    // A typed code that belongs to this store is taken straight away; otherwise the list opens,
    // limited to the same administrators.
    const auto achada = digitada != daLoja.end() ? *digitada : ConsultaDbfEntre(m_caixa.dmECF.admc, daLoja);
    // Leaving the list without a choice resets the code to 0 and clears the name, so no old name
    // stays beside a wrong code.
    edtAdmc->SetInteiro(achada ? achada->codigo : 0);
    edtAdmcNome->setText(achada ? achada->nome : QString());
    return achada.has_value();
}

void TFormPagtoCT::inclui()
{
    VerificaEdits({edtValor, {edtAdmc, "Adm."}, {edtAutorizacao, "Autorização"}, {edtParc, "Parcela"}});
    // Repeated here so that code and name belong together when the card is built, whatever was
    // typed since the field was left.
    if (!buscaAdministradora())
        return;
    // At least one instalment is recorded, even if the field holds 0.
    const tParcelasCt cartao{.administradora = edtAdmc->inteiro(),
                             .parcelas = std::max(edtParc->inteiro(), 1),
                             .nomeAdministradora = edtAdmcNome->text(),
                             .autorizacao = edtAutorizacao->texto(),
                             .valor = edtValor->Valor()};
    // Receives only the cards already in the grid, so the new one is judged against the others
    // before it joins them.
    ConfereCartao(m_caixa, cartao, informados());
    grid->AdicionaLinha(cartao);
    preparaLinha();
    if (FaltaApos(m_caixa, grid->linhas()) == 0
        && PerguntaSimNao("Valor total da venda atingido.\nConfirma finalização?"))
        btnF7Click();
}

// Readies the fields for the next card. With 100 to pay and a card of 60 in the grid, 40 is
// proposed. Clearing comes first, or it would wipe the amount and the single instalment set after
// it.
void TFormPagtoCT::preparaLinha()
{
    LimparCampos();
    edtValor->SetValor(FaltaApos(m_caixa, grid->linhas()));
    edtParc->SetInteiro(1);
    Foca(edtValor);
}
