/*
 * Edits the delivery data of one sale. The constructor loads the record and ties each text field
 * to a string in it, FormShow fills in the rest and locks the form when the delivery is no longer
 * open, and ProcessarRelat copies the fields back and stores the record. The delivery person is
 * kept apart from the other texts because it is optional and is looked up by code.
 */
#include "sales_list/forms/FormVndEntregaEcf.h"

#include "core/Dados.h"
#include "core/fiscal/Transporte.h"
#include "core/forms/FormConsulta.h"
#include "offline/TabelasMovimento.h"
#include "platform/Formatos.h"

// m_entrega is loaded in the initialiser list because the layout below already takes references to
// its strings. The EntregaDbf widths limit what can be typed in each field.
TFormVndEntregaEcf::TFormVndEntregaEcf(int venda)
    : TFormConfRelat2("Dados para Entrega")
    , m_entrega(CarregaEntregaDaVenda(BancoCentral(), venda))
{
    using Entrega = EntregaDbf;
    setWindowTitle("Utilitário");
    monta({
        EmLinha({{"Venda:", edtCOO, 8},
                 {"Emissão:", edtData, 18},
                 {"Cliente:", edtNome, 36},
                 {"Posição:", edtPosicao, 10}}),
        EmLinha(
            {{"Endereço:", criaTexto("edtEndereco", Entrega::larguraEndereco, m_entrega.endereco)},
             {"Complemento:", criaTexto("edtComplemento", Entrega::larguraComplemento, m_entrega.complemento), 36}}),
        EmLinha({{"Bairro:", criaTexto("edtBairro", Entrega::larguraBairro, m_entrega.bairro), 28},
                 {"Referência:", criaTexto("edtReferencia", Entrega::larguraReferencia, m_entrega.referencia)}}),
        EmLinha({{"Telefone 1:", criaTexto("edtTel1", Entrega::larguraTelefone, m_entrega.tel1), 18},
                 {"Telefone 2:", criaTexto("edtTel2", Entrega::larguraTelefone, m_entrega.tel2), 18},
                 {"Carregamento:", criaTexto("edtRefcia", Entrega::larguraCarregamento, m_entrega.carregamento)}}),
        EmLinha({{"Entregador (0 - Nenhum):", edtResp_Ent, 18}, {"Nome:", edtNomeEnt}}),
        {"Observação:", edtObs},
    });
    aoSair(edtResp_Ent, [this] { edtResp_EntExit(true); });
}

// Keeps the address of dado, not a copy, so it must be a string that lives as long as the form, as
// the members of m_entrega do.
TAlignEdit* TFormVndEntregaEcf::criaTexto(const QString& nome, int maximo, QString& dado)
{
    auto* edit = cria<TAlignEdit>(nome, {.maximo = maximo});
    edit->setText(dado);
    m_textos.emplace_back(edit, &dado);
    return edit;
}

void TFormVndEntregaEcf::FormShow()
{
    edtCOO->setText(QString::number(m_entrega.numero));
    edtData->setText(FormataDataHora(m_entrega.emissao));
    edtNome->setText(m_entrega.nome);
    edtPosicao->setText(m_entrega.textoDaPosicao());
    edtObs->setPlainText(m_entrega.obs);
    // No delivery person gives an empty field, while a stored 0 shows as "0" with the name "
    // Nenhum".
    edtResp_Ent->setText(m_entrega.entregador ? QString::number(*m_entrega.entregador) : QString());
    // Passing false fills in the name without opening the search list while the form is being
    // shown.
    edtResp_EntExit(false);
    btnOK->setVisible(m_entrega.aberta());
    btnCancelar->SetRotulo(m_entrega.aberta() ? "Cancelar" : "Fechar");
    pnlCorpo->setEnabled(m_entrega.aberta());
    if (!m_entrega.registrada)
        Alo("Não há registro de entrega vinculado a esta venda.");
}

// The code "0" is answered without a search. On leaving the field the search list may open; when
// the form is first shown, only the name is filled in. Both searches are limited to
// Transportadoras().
void TFormVndEntregaEcf::edtResp_EntExit(bool abreLista)
{
    const DestinosDeBusca destinos{{"codigo", edtResp_Ent}, {"nome", edtNomeEnt}};
    if (edtResp_Ent->texto() == "0")
        edtNomeEnt->setText(" Nenhum");
    else if (abreLista)
        SQL_Browser(Dados::tPessoa, destinos, {.filtro = Transportadoras()});
    else
        PreencheBusca(Dados::tPessoa, destinos, Transportadoras());
}

void TFormVndEntregaEcf::ProcessarRelat()
{
    for (const auto& [edit, dado] : m_textos)
        *dado = edit->texto();
    m_entrega.obs = edtObs->toPlainText();
    // An empty field is stored as no value, and "0" as the number zero, so the two remain distinct
    // when read again.
    m_entrega.entregador = edtResp_Ent->texto().isEmpty() ? std::nullopt : std::optional(edtResp_Ent->inteiro());
    GravaEntregaDaVenda(BancoCentral(), m_entrega);
    conclui();
}
