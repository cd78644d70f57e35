/*
 * Two dialogs that gather input for an invoice and write nothing to the database themselves. The
 * first fills a grid with fiscal coupons, found by period or by number, and hands back their sales
 * through `vendas`. The second takes a discount or a surcharge and hands it back as one signed
 * amount. In both, the caller reads the result after the dialog has been accepted.
 */
#include "nfe/forms/DialogosDaNota.h"

#include "core/Campos.h"
#include "core/Dados.h"
#include "core/forms/FormConsulta.h"
#include "platform/Formatos.h"

TFormFisco_nfRegReferenciada::TFormFisco_nfRegReferenciada(int pessoa)
    : TFormConfRelat2("Nota Fiscal Referenciada.",
                      R"(Selecione as vendas emitidas por Cupom Fiscal e Pressione "Processar" para gerar a NF-e.)")
    , m_pessoa(pessoa)
{
    setWindowTitle("Lançamento");
    using C = CupomReferenciado;
    grid->DefineColunas(
        {{"ECF", &C::ecf}, {"Emissão", &C::emissao, 11}, {"COO", &C::coo, 8}, {"Valor", &C::valor, 12}});
    TBotao* btnPesq = criaBotao(
        "btnPesq", "Pesquisar",
        [this] {
            // F2 can fire while the cursor is still in a field, so what was typed there is settled
            // before the search reads it.
            validaCampoEmEdicao();
            boxOp1->isChecked() ? pesquisaPeriodo() : pesquisaCoo();
            totalizar();
        },
        Qt::Key_F2);
    monta({boxOp1, boxOp2, EmLinha({{"Data Inicial/Final:", edtDt1}, {"", edtDt2}, {"COO:", edtCOO, 8}, btnPesq}), grid,
           lblTot});
    DefinePapel(lblTot, "destaque");
    botao("btnF3", "Apagar", [this] { btnF3Click(); });
    botao(
        "btnLimpartudo", "Limpar Tudo", [this] { btnLimpartudoClick(); }, Qt::Key_F4);
    // Connected before the first check below, so that this check already sets which fields are
    // enabled. Watching one button is enough, since the two exclude each other.
    aoMudar(boxOp1, [this] { boxOp1Click(); });
    boxOp1->setChecked(true);
    SetTamanho(720, 560);
}

// The codes of the sales, not the coupon numbers, in the order of the grid.
QList<int> TFormFisco_nfRegReferenciada::vendas() const
{
    QList<int> codigos;
    for (const CupomReferenciado& cupom : grid->linhas())
        codigos << cupom.venda;
    return codigos;
}

void TFormFisco_nfRegReferenciada::boxOp1Click()
{
    // Works on the parent widgets, so whatever surrounds a field is disabled along with it.
    AcessarEnabled({edtDt1->parentWidget(), edtDt2->parentWidget()}, boxOp1->isChecked());
    edtCOO->parentWidget()->setEnabled(!boxOp1->isChecked());
}

void TFormFisco_nfRegReferenciada::pesquisaPeriodo()
{
    Foca(edtDt1);
    VerificaEdits({{edtDt1, "Data Inicial"}, {edtDt2, "Data Final"}});
    // Equal dates pass and search a single day.
    if (edtDt1->Data() > edtDt2->Data())
        AbortaComMsg("Data inicial maior que final.");
    QList<CupomReferenciado> cupons;
    for (const Linha& cupom : CuponsDoPeriodo(BancoCentral(), m_pessoa, edtDt1->Data(), edtDt2->Data()))
        cupons << CupomDaLinha(cupom);
    // Replaces the whole grid, including coupons added by number; an empty period leaves it empty.
    // The search by number adds to it instead.
    grid->DefineLinhas(cupons);
    if (cupons.isEmpty())
        Alo("Nenhum cupom de impressora fiscal no período. Vendas com NFC-e não entram aqui.");
}

void TFormFisco_nfRegReferenciada::pesquisaCoo()
{
    if (edtCOO->texto().isEmpty())
        recusa(edtCOO, "É necessário informar pelo menos um numero de Cupom.");
    const Resultado achados = CuponsDoCoo(BancoCentral(), m_pessoa, edtCOO->inteiro());
    if (achados.vazio())
        recusa(edtCOO, "Cupom Fiscal não encontrado.");
    // Several coupons can share a number, and then the user picks one. A single match is taken
    // without asking.
    const auto escolhido =
        achados.tamanho() > 1 ? MostraConsulta(achados, "Cupons Fiscais", "venda") : achados.primeira();
    Foca(edtCOO);
    // Leaving the choice without picking is no error and keeps the grid as it was.
    if (!escolhido)
        return;
    // Repeats are told by the sale, so two coupons with the same number but different sales can
    // both enter.
    if (const CupomReferenciado cupom = CupomDaLinha(*escolhido); vendas().contains(cupom.venda))
        Alo("Cupom Fiscal já lançado.");
    else
        grid->AdicionaLinha(cupom);
}

void TFormFisco_nfRegReferenciada::btnF3Click()
{
    // An empty grid asks nothing, and a refusal leaves the row in place.
    if (!grid->Vazia() && PerguntaSimNao("Confirma exclusão do cupom ? "))
        grid->ExcluiLinha();
    totalizar();
}

void TFormFisco_nfRegReferenciada::btnLimpartudoClick()
{
    if (!grid->Vazia() && PerguntaSimNao("Deseja apagar todos os registros?"))
        grid->Limpa();
    totalizar();
}

void TFormFisco_nfRegReferenciada::totalizar()
{
    Currency total;
    for (const CupomReferenciado& cupom : grid->linhas())
        total += cupom.valor;
    // Three coupons that add up to 150 show that sum and then the 3; a total of zero clears the
    // label.
    lblTot->setText(total == 0 ? QString()
                               : "Total de " + CurrToStr2(total) + " em " + QString::number(grid->quantidade()));
}

void TFormFisco_nfRegReferenciada::ProcessarRelat()
{
    // Accepting therefore means that `vendas` has at least one code.
    if (grid->Vazia())
        AbortaComMsg("Registro não selecionado.");
    conclui();
}

// The amounts are only collected here; spreading them over the items is left to the caller.
TFormFiscoNFRateioDescAcres::TFormFiscoNFRateioDescAcres()
    : TFormPadrao("Rateio de Desconto/Acréscimo", "Informe o valor a ser rateado nos itens da nota.")
{
    auto* aviso = cria<TRotulo>("lblAviso", "Importante: Os valores refletirão somente nos itens já lançados na nota.");
    DefinePapel(aviso, "dica");
    monta({EmLinha({{"Desconto", edtDesc}, {"Acréscimo", edtAcres}}), aviso});
    botaoPrincipal(
        "Button1", "OK",
        [this] {
            // Both filled would be netted by `valor`: 10 of discount and 15 of surcharge would
            // pass as a surcharge of 5. Both empty are accepted and give zero.
            if (edtDesc->Valor() > 0 && edtAcres->Valor() > 0)
                AbortaComMsg("Favor informar somente um valor para o rateio.");
            conclui();
        },
        Qt::Key_F7);
    botaoFechar("Button2", "Cancelar");
}
