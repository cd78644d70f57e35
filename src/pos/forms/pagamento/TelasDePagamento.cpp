#include "pos/forms/pagamento/TelasDePagamento.h"

#include "core/Configuracao.h"
#include "core/forms/FormPedeTexto.h"
#include "pos/forms/pagamento/FormFormaPagto.h"
#include "pos/forms/pagamento/FormPagtoCC.h"
#include "pos/forms/pagamento/FormPagtoCH.h"
#include "pos/forms/pagamento/FormPagtoCR.h"
#include "pos/forms/pagamento/FormPagtoCT.h"
#include "pos/forms/pagamento/FormsDoFechamento.h"
#include "pos/pagamento/FechamentoVenda.h"
#include "pos/pagamento/Telas.h"

namespace {

/// A card that was charged, or a cheque, is not forgotten by a key pressed by mistake.
template <class Form>
void exibeSemEsquecer(Caixa& caixa)
{
    const EstadoPagamento antes = caixa.pagamento;
    if (!Form(caixa).exibe())
        caixa.pagamento = antes;
}

void abreEspecie(const TelaPagamentoEmEspecie& pedido)
{
    static const auto telas = PorEspecie<void (*)(Pdv&)>::completo(
        [](Pdv& pdv) { TFormPagtoDN(pdv.caixa).exibe(); }, [](Pdv& pdv) { TFormPagtoTK(pdv.caixa).exibe(); },
        [](Pdv& pdv) { TFormPagtoCR(pdv.caixa).exibe(); },
        [](Pdv& pdv) {
            if (ChequeComDados(pdv.caixa))
                TFormPagtoCH(pdv).exibe();
            else
                exibeSemEsquecer<TFormPagtoCHSimples>(pdv.caixa);
        },
        [](Pdv& pdv) {
            if (ConfigLigada("Ecf_InformarAdm"))
                TFormPagtoCT(pdv).exibe();
            else
                exibeSemEsquecer<TFormPagtoCTSimples>(pdv.caixa);
        },
        [](Pdv& pdv) { TFormPagtoCC(pdv.caixa).exibe(); });
    (*telas.de(pedido.especie))(pedido.pdv);
}

class TFormMotivoDaNFCe : public TFormPedeTexto {
public:
    explicit TFormMotivoDaNFCe(const QString& venda)
        : TFormPedeTexto("Motivo do cancelamento:")
    {
        SetTitulo("Cancelamento da venda", venda);
    }
};

} // namespace

void MostraFormaPagto(Pdv& pdv)
{
    if (TFormFormaPagto(pdv).exibe())
        FinalizaVendaPDV(pdv);
}

void RegistraTelasDePagamento()
{
    RegistraTela<TelaPagamentoEmEspecie>(abreEspecie);
    RegistraTela<TelaObservacaoDaVenda>([](const auto& pedido) { TFormObsVnd(pedido.caixa).exibe(); });
    RegistraTela<TelaEntregaDaVenda>([](const auto& pedido) {
        TFormEntregaPorEcf form(pedido.caixa);
        return form.exibe() ? std::optional(form.entrega()) : std::nullopt;
    });
    RegistraTela<TelaMotivoDaNFCe>([](const auto& pedido) {
        TFormMotivoDaNFCe form(pedido.venda);
        return form.exibe() ? std::optional(form.texto()) : std::nullopt;
    });
    RegistraTela<TelaVendaEncerrada>(
        [](const auto& pedido) { TFormEcf_PressioneOK(pedido.caixa, pedido.troco).exibe(); });
}
