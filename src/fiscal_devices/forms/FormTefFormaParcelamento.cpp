#include "fiscal_devices/forms/FormTefFormaParcelamento.h"

#include "core/Configuracao.h"

TFormTefFormaParcelamento::TFormTefFormaParcelamento()
    : TFormPadraoECF("Pagamento TEF")
{
    monta({{"Nº Parcelas", edtTefPagParcelas, 6}, {"Tipo de Parcelamento", rGroupTipoParcelamento}, lblJuros});
    DefinePapel(lblJuros, "dica");
    edtTefPagParcelas->setText("1");
    if (tConfig::EcfTefGeralTipoParcelamento() != 0)
        AcessarVisible({rGroupTipoParcelamento, lblJuros}, false);
    aoSair(edtTefPagParcelas, [this] { confereParcelas(); });
    aoMudar(rGroupTipoParcelamento, [this] {
        // A count that will be sent stays in sight.
        edtTefPagParcelas->setVisible(tConfig::TefHabDebParcelado() || edtTefPagParcelas->inteiro() != 1);
    });
}

ParcelamentoTef TFormTefFormaParcelamento::escolha() const
{
    return {.parcelas = edtTefPagParcelas->inteiro(),
            .tipo = TipoParcelamentoTef(rGroupTipoParcelamento->indice() + 1)};
}

void TFormTefFormaParcelamento::btnF7Click()
{
    confereParcelas();
    conclui();
}

void TFormTefFormaParcelamento::confereParcelas()
{
    VerificaEdits({{edtTefPagParcelas, "Parcelas"}});
    if (const QString motivo = RecusaParcelasTef(edtTefPagParcelas->inteiro()); !motivo.isEmpty())
        recusa(edtTefPagParcelas, motivo);
}
