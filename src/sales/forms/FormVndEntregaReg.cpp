/*
 * Edits one delivery: who receives it, where it goes and how much of each item is sent. The form
 * works on its own copy, m_entrega. Quantities are changed there at once and atuGrid then redraws
 * the rows, while the address fields reach it only in procSubProcesso, so that must run before
 * processaF7 saves. Grid row i shows m_entrega.itens[i], and both lists must keep the same order.
 * A closed delivery can be viewed but not edited.
 */
#include "sales/forms/FormVndEntregaReg.h"

#include "core/Dados.h"
#include "core/forms/FormPedeTexto.h"
#include "platform/Formatos.h"

namespace {

// A position missing from the map is shown as its own code instead of as blank text.
QString textoDaPosicao(const QString& posicao)
{
    using namespace PosicaoEntrega;
    static const QMap<QString, QString> textos{{programada, "A entregar"},
                                               {entregue, "Entregue"},
                                               {semEntrega, "Nada a entregar"},
                                               {encomenda, "Encomenda"},
                                               {cancelada, "Cancelada"}};
    return textos.value(posicao, posicao);
}

} // namespace

// The parameter is moved from in the initializer list, so the body must read m_entrega and not
// entrega.
TFormVndEntregaReg::TFormVndEntregaReg(tEntrega entrega)
    : TFormRegLancto("Lançamento de Entrega", true)
    , m_entrega(std::move(entrega))
{
    QGroupBox* destino = Quadro({},
                                {
                                    EmLinha({{"Número:", edtCodigo, 11},
                                             {"Data:", edtData, 19},
                                             {"Posição:", edtPosicao, 16},
                                             ItemDeTela::folga()}),
                                    EmLinha({{"Pessoa:", edtResp},
                                             {"Nome:", edtNomeResp},
                                             {"Telefone:", edtFone, 16},
                                             {"Outro telefone:", edtFone2, 16}}),
                                    EmLinha({{"Endereço:", edtEndereco}, {"Bairro:", edtBairro, 30}}),
                                    EmLinha({{"Cidade:", edtCidade},
                                             {"Nome:", edtNomeCidade},
                                             {"UF:", edtNomeUF, 4},
                                             {"CEP:", edtCep},
                                             {"Observação:", edtObs}}),
                                });
    monta({destino, grid});
    defineColunas();
    btnF3->hide();
    // With a closed delivery the fields, the selection and F7 are disabled. Choosing a row in the
    // grid is a separate way to change a quantity, so its handler is left out further down.
    AcessarEnabled({destino, btnF6, btnF7}, !m_entrega.encerrada());
    aoSair(edtResp, [this] { edtRespExit(); });
    aoSair(edtCidade, [this] { SQL_Browser(Dados::tCidades, m_cidade); });
    if (!m_entrega.encerrada())
        aoEscolher(grid, [this] { SelecionarItemParaEntrega(); });
    SetTamanho(1010, 680);
}

void TFormVndEntregaReg::defineColunas()
{
    using L = const LinhaDaEntrega&;
    grid->DefineColunas({{"Código", [](L l) { return l.item.codProd; }, 6},
                         {"Descrição", [](L l) { return l.item.nome; }, 34},
                         {"Un.", [](L l) { return l.item.un; }, 3},
                         {"Qt. Fonte", [](L l) { return l.item.qtFonte; }, 6, decimaisDeQuantidade},
                         {"Qt. Entregar", [](L l) { return l.item.qtEntregar; }, 6, decimaisDeQuantidade},
                         {"Qt. Devolvida", [](L l) { return l.item.qtDevolvida; }, 6, decimaisDeQuantidade},
                         {"Qt.Loja", [](L l) { return l.estoque.loja; }, 6, decimaisDeQuantidade},
                         {"Qt.Depósito", [](L l) { return l.estoque.deposito; }, 6, decimaisDeQuantidade},
                         {"Fabricante", [](L l) { return l.estoque.fabricante; }, 20},
                         {"Encomenda", [](L l) { return l.item.encomenda; }, 4}});
}

// Creates one row per item before atuGrid, which can only replace rows that exist. The stock is
// looked up here once and carried along from then on. The snapshot is taken last, when the fields
// and rows are filled.
void TFormVndEntregaReg::FormShow()
{
    atuInterface();
    for (const tEntrega::tItem& item : std::as_const(m_entrega.itens))
        grid->AdicionaLinha({item, EstoqueParaEntrega(BancoCentral(), item)});
    atuGrid();
    grid->Primeiro();
    grid->setFocus();
    guardaRetrato();
}

void TFormVndEntregaReg::atuInterface()
{
    edtCodigo->setText(m_entrega.codigo == 0 ? "INCLUSÃO" : QString::number(m_entrega.codigo));
    edtData->setText(FormataDataHora(m_entrega.data));
    edtResp->SetInteiro(m_entrega.resp);
    // The person can be chosen only while the delivery has none.
    edtResp->setEnabled(m_entrega.resp <= 0);
    // Brings only the name and the second phone from the person's record. The first phone and the
    // address come from the delivery, which keeps its own and may differ.
    PreencheBusca(Dados::tPessoa, {{"codigo", edtResp}, {"nome", edtNomeResp}, {"fone2", edtFone2}});
    edtFone->setText(m_entrega.fone);
    edtEndereco->setText(m_entrega.endereco);
    edtBairro->setText(m_entrega.bairro);
    edtCidade->SetInteiro(m_entrega.cidade);
    PreencheBusca(Dados::tCidades, m_cidade);
    edtCep->setText(m_entrega.cep);
    edtObs->setText(m_entrega.obs);
}

// Copies the items from m_entrega again and keeps each row's stock. The position is worked out
// from the quantities, so this must follow every change to them.
void TFormVndEntregaReg::atuGrid()
{
    for (int i = 0; i < grid->quantidade(); ++i)
        grid->SubstituiLinha(i, {m_entrega.itens[i], grid->linhas()[i].estoque});
    edtPosicao->setText(textoDaPosicao(m_entrega.posicaoPelasQuantidades()));
}

// Choosing a person overwrites the phones, the district, the city and the address with those of
// the record. If none is found, the address is cleared.
void TFormVndEntregaReg::edtRespExit()
{
    const auto pessoa = SQL_Browser(Dados::tPessoa,
                                    {{"codigo", edtResp},
                                     {"nome", edtNomeResp},
                                     {"fone1", edtFone},
                                     {"fone2", edtFone2},
                                     {"bairro", edtBairro},
                                     {"municipio", edtCidade}});
    edtEndereco->setText(pessoa ? EnderecoDeEntrega(*pessoa) : QString());
    // The search above brought only the city's code; its name and state come from this second
    // lookup.
    PreencheBusca(Dados::tCidades, m_cidade);
}

void TFormVndEntregaReg::btnF6Click()
{
    // These follow the order of the options below, so moving one there means moving it here too.
    enum { Todos, Nenhum, Atual };
    const auto escolha =
        EscolheOpcao({.titulo = "Seleção de Item para Entrega",
                      .opcoes = {"&1. Selecionar Todos", "&2. Desmarcar Todos", "&3. Selecionar Item"}});
    if (!escolha)
        return;
    if (escolha->indice == Atual)
        return SelecionarItemParaEntrega();
    // The third option has already returned, so this is true for selecting all and false for
    // clearing all.
    m_entrega.entregaTodos(escolha->indice == Todos);
    atuGrid();
}

void TFormVndEntregaReg::SelecionarItemParaEntrega()
{
    if (grid->Vazia())
        AbortaComMsg("Registro não selecionado.");
    tEntrega::tItem& item = m_entrega.itens[grid->indiceAtual()];
    const QString proposta = CurrToStr(item.quantProposta());
    // A quantity that entregaDigitado refuses is asked for again, with the same proposal as at
    // first. Cancelling the question ends the loop with nothing accepted.
    while (const auto resposta = PedeTexto("Informe a Quantidade a ser entregue:", proposta)) {
        if (item.entregaDigitado(*resposta))
            break;
    }
    atuGrid();
}

void TFormVndEntregaReg::procSubProcesso()
{
    VerificaEdits({edtResp, edtEndereco, edtBairro, edtCidade, edtCep});
    m_entrega.resp = edtResp->inteiro();
    m_entrega.fone = edtFone->texto();
    m_entrega.endereco = edtEndereco->texto();
    m_entrega.bairro = edtBairro->texto();
    m_entrega.cidade = edtCidade->inteiro();
    m_entrega.cep = edtCep->texto();
    m_entrega.obs = edtObs->texto();
    // Only a new delivery, whose code is still 0, is questioned. Declining throws Abortado, so the
    // method does not complete and the user can go back to the quantities.
    if (m_entrega.codigo == 0 && m_entrega.esqueceuAsQuantidades()
        && !PerguntaDefNao("Nenhum item está marcado para entrega (F6).\nDeseja finalizar assim mesmo?"))
        throw Abortado();
}

void TFormVndEntregaReg::processaF7()
{
    GravaEntrega(BancoCentral(), m_entrega);
}
