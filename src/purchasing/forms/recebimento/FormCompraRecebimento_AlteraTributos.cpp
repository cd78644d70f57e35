/*
 * Edits the sale taxes of one product and offers a choice of column for the tax book. FormShow
 * loads the product into the fields and keeps what they then say in m_lidos; ProcessarRelat reads
 * them again and hands both readings to GravaTributosDeVenda. The chosen column is not saved here,
 * only returned by destino().
 */
#include "purchasing/forms/recebimento/FormCompraRecebimento_AlteraTributos.h"

#include "core/Dados.h"
#include "core/fiscal/SituacaoTributaria.h"
#include "core/forms/FormConsulta.h"
#include "stock/Estoque.h"

namespace {

// Position of "4. Sistema", counted from zero. destino() lists three values, so position 3 falls
// outside and gives an empty string.
constexpr int peloSistema = 3;

} // namespace

TFormCompraRecebimento_AlteraTributos::TFormCompraRecebimento_AlteraTributos(int produto)
    : TFormConfRelat2("Edição da Tributação")
    , m_produto(produto)
{
    monta({
        EmLinha({{"ICMS Saída:", boxICMS_SAI, 20},
                 {rotuloCodAliquota, edtAliq, 11},
                 {" ", edtAliqValor, 8},
                 ItemDeTela::folga()}),
        EmLinha({{"PIS/Cofins:", edtPisCof, 9}, {" ", edtPisCofNome}}),
        Quadro("Selecione o destino para escrituração", {boxEscrituracao}),
    });
    fisco_CarregaComboTributo(boxICMS_SAI);
    boxEscrituracao->SetIndice(peloSistema);
    aoMudar(boxICMS_SAI, [this] { boxICMS_SAIClick(); });
    aoSair(edtAliq, [this] { SQL_Browser(Dados::tAliquota, {{"codigo", edtAliq}, {"valor", edtAliqValor}}); });
    aoSair(edtPisCof, [this] { SQL_Browser(Dados::tPisCof, {{"codigo", edtPisCof}, {"descricao", edtPisCofNome}}); });
}

void TFormCompraRecebimento_AlteraTributos::FormShow()
{
    const tEstoque produto = CarregaEstoque(BancoCentral(), m_produto);
    SetTitulo(produto.nome, "Edição da Tributação");
    setWindowTitle("Recebimento de Compras - Definição de Tributos");
    // The combo must keep the order of SituacaoTributaria::todas. A letter not found there gives
    // -1, which leaves nothing selected.
    boxICMS_SAI->setCurrentIndex(int(SituacaoTributaria::todas.indexOf(produto.icmsSai)));
    boxICMS_SAIClick();
    const auto mostraCodigo = [](const TabelaDeDados& tabela, TAlignEdit* edit, int codigo, DestinoDeBusca descricao) {
        edit->SetInteiro(codigo);
        PreencheBusca(tabela, {{"codigo", edit}, descricao});
        // The code is written again after the lookup, so the field keeps the product's own code
        // whatever the lookup did to it.
        edit->setText(QString::number(codigo));
    };
    mostraCodigo(Dados::tAliquota, edtAliq, produto.aliquota, {"valor", edtAliqValor});
    mostraCodigo(Dados::tPisCof, edtPisCof, produto.pisCof.codigo, {"descricao", edtPisCofNome});
    // Taken last and through tributos(), so that both readings passed on when saving come from the
    // same fields in the same form.
    m_lidos = tributos();
}

void TFormCompraRecebimento_AlteraTributos::boxICMS_SAIClick()
{
    AcessarVisible({edtAliq, edtAliqValor}, tributos().aliquota.has_value());
}

TributosDeVenda TFormCompraRecebimento_AlteraTributos::tributos() const
{
    const QString letra = fisco_CheckCodTributo(boxICMS_SAI->currentText());
    // The rate is absent, not zero, for any letter but tributada; boxICMS_SAIClick relies on this
    // to show or hide the rate fields.
    return {.produto = m_produto,
            .icmsSai = letra,
            .aliquota = letra == SituacaoTributaria::tributada ? std::optional(edtAliq->inteiro()) : std::nullopt,
            .pisCof = edtPisCof->inteiro()};
}

QString TFormCompraRecebimento_AlteraTributos::destino() const
{
    return QStringList{DestinoFiscal::tributado, DestinoFiscal::isento, DestinoFiscal::outros}.value(
        boxEscrituracao->indice());
}

void TFormCompraRecebimento_AlteraTributos::ProcessarRelat()
{
    VerificaEdits({boxICMS_SAI, {edtAliq, "Alíquota ICMS"}, edtPisCof});
    GravaTributosDeVenda(BancoCentral(), m_lidos, tributos());
    conclui();
}
