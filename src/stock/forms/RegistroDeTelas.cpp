/*
 * Connects each screen request of the stock rules to the form that serves it. A registered
 * function builds its form from the request, shows it modally and turns the outcome into the
 * answer, so the rules need not know the forms. Forms that yield a value go through `respostaDe`;
 * the others answer only whether they were confirmed, or nothing at all.
 */
#include "stock/forms/RegistroDeTelas.h"

#include "core/Dados.h"
#include "stock/forms/FormArquivoDeTexto.h"
#include "stock/forms/FormEstInformaGradeCor.h"
#include "stock/forms/FormEstInformaLote.h"
#include "stock/forms/FormFuncoesEstPesquisa.h"
#include "stock/forms/FormRegEstoqueSaldoDep.h"
#include "stock/forms/FormRegEstoque_EmbalagemSelect.h"
#include "stock/forms/FormRegEstoque_SaldoGradeCor.h"

namespace {

// Asks for a bar code; F7 and Enter in the field both end it through `conclui`, and the text is
// read afterwards with `codBarras`.
class TFormLocalizaCodBarras : public TFormPadrao {
public:
    TFormLocalizaCodBarras()
        : TFormPadrao("Localizar")
    {
        monta({{"Informe o Cód.Barras:", edtCodBarras, 36}});
        botaoPrincipal("btnF7", "Confirmar", [this] { conclui(); });
        botaoFechar("btnCancelar", "Cancelar");
        aoTeclar(edtCodBarras, Qt::Key_Return, [this] { conclui(); });
    }

    QString codBarras() const { return edtCodBarras->texto(); }

private:
    TAlignEdit* edtCodBarras = cria<TAlignEdit>("edtCodBarras");
};

/// Shows the form, and answers what it holds if it was confirmed.
template <class Form>
auto respostaDe(Form&& form, auto resposta)
{
    // The form is read only after `exibe` returns true. The optional holds its own copy of the
    // value, so the answer outlives the temporary form that the callers pass.
    return form.exibe() ? std::optional(std::invoke(resposta, form)) : std::nullopt;
}

} // namespace

void RegistraTelasDeEstoque()
{
    RegistraTela<TelaPesquisaProduto>([](const auto& tela) {
        return respostaDe(TFormFuncoesEstPesquisa(tela), &TFormFuncoesEstPesquisa::linhaAtual);
    });
    RegistraTela<TelaCodigoDeBarras>(
        [](const auto&) { return respostaDe(TFormLocalizaCodBarras(), &TFormLocalizaCodBarras::codBarras); });
    RegistraTela<TelaEscolheEmbalagem>([](const auto& tela) {
        return respostaDe(TFormRegEstoque_EmbalagemSelect(tela.embalagens), &TFormEscolheCartao::escolhido);
    });
    RegistraTela<TelaArquivoDeTexto>([](const auto& tela) { TFormArquivoDeTexto(tela).exibe(); });
    RegistraTela<TelaInformaLote>([](const auto& tela) { return TFormEstInformaLote(tela.lotes).exibe(); });
    RegistraTela<TelaGradeCorReferencia>(
        [](const auto& tela) { return TFormEstInformaGradeCor_Refcia(tela.referencia).exibe(); });
    RegistraTela<TelaGradeCorComposto>([](const auto& tela) {
        // The form takes the product's summary rather than its code, so it is read from the
        // central database first.
        const ResumoDoProduto produto = CarregaResumoDoProduto(BancoCentral(), tela.produto);
        return respostaDe(TFormEstInformaGradeCorComposto(produto, tela.quant),
                          &TFormEstInformaGradeCorComposto::grades);
    });
    RegistraTela<TelaSaldoGradeCor>([](const auto& tela) { TFormRegEstoque_SaldoGradeCor(tela).exibe(); });
    RegistraTela<TelaSaldoPorLocal>([](const auto& tela) {
        // Cancelling gives an empty text here, not an empty optional.
        return respostaDe(TFormRegEstoqueSaldoDep(tela.produto), &TFormRegEstoqueSaldoDep::local).value_or("");
    });
}
