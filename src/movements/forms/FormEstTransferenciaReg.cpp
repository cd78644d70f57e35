/*
 * Enters or shows a transfer of stock. It works in one of two modes, fixed by m_porLocal: either
 * origin and destination are separate lists of places, or one box holds a direction between store
 * and deposit, and item() turns both into the same pair of places. Leaving the code loads
 * m_produto, btnIncluirClick turns it into grid lines, and processaF7 saves the grid. The
 * collector's file goes through the same Incluir step as typed items.
 */
#include "movements/forms/FormEstTransferenciaReg.h"

#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/forms/Dialogos.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"
#include "platform/Texto.h"
#include "stock/Coletor.h"
#include "stock/Locais.h"
#include "stock/Saldos.h"
#include "stock/forms/QuantidadeDoItem.h"

#include <QScopeGuard>

namespace {

const QString titulo = "Transferência de Estoque";

} // namespace

TFormEstTransferenciaReg::TFormEstTransferenciaReg(int numero)
    : TFormRegLancto(titulo, numero > 0)
    , m_numero(numero)
    , m_porLocal(tConfig::EstQuantLoc())
{
    montaTela();
    defineColunas();
    SetTamanho(1000, 700);
    SetModePrint();

    DefinePapel(edtCod, "item");
    aoSair(edtCod, [this] { edtCodExit(); });
    // Empties m_produto so that edtCodExit looks the new text up; it skips the search while a
    // product is loaded.
    aoSinal(edtCod, &QLineEdit::textEdited, [this] { m_produto = {}; });
    aoTeclar(edtCod, Qt::Key_Down, [this] { Foca(grid); });
    for (TCombo* box : {boxOrigem, boxDestino})
        aoSair(box, [this, box] { exigeLocal(box); });
}

void TFormEstTransferenciaReg::montaTela()
{
    pnlCabecalho = Bloco({
        EmLinha({{"Requerente:", edtRequerente}, {"Emissão:", edtEmissao, 11}, {"Posição:", edtPosicao, 11}}),
        {"Observações:", edtObs},
    });
    pnlItem = Quadro({},
                     {EmLinha({{"Código:", edtCod, 14},
                               {"Descrição:", edtNome},
                               {"Un.:", edtUN, 4},
                               {"Loja:", edtQtl, 9},
                               {"Depósito:", edtQtd, 9},
                               {"Mínimo:", edtQtMin, 9}}),
                      EmLinha({{m_porLocal ? "Origem:" : "Origem/Destino:", boxOrigem, 26},
                               {"Destino:", boxDestino, 26},
                               ItemDeTela::folga(),
                               {"Múltiplo:", edtMultiplo, 9},
                               {"Quantidade:", edtQuant, 11},
                               {" ", criaBotao("btnIncluir", "Incluir", [this] { btnIncluirClick(); })}})});
    monta({pnlCabecalho, pnlItem, grid});
    AcessarVisible({boxDestino, btnF2}, m_porLocal);
    btnArqColetor->setVisible(!m_porLocal);
}

void TFormEstTransferenciaReg::defineColunas()
{
    using Item = ItemTransferido;
    std::vector<tGrade<Item>::Coluna> colunas{{"Código", &Item::codigo, 7},
                                              {"Descrição", &Item::nome},
                                              {"Un.", &Item::un, 4},
                                              {"Quantidade", &Item::quant, 11, 3}};
    if (tConfig::EstLote())
        colunas.push_back({"Lote", &Item::nomeLote, 14});
    if (m_porLocal)
        colunas.insert(colunas.begin(), {{"Origem", &Item::origem, 20}, {"Destino", &Item::destino, 20}});
    else
        colunas.insert(colunas.begin(),
                       {"Origem/Destino", [](const Item& item) { return item.origem + "/" + item.destino; }, 16});
    grid->DefineColunas(colunas);
}

void TFormEstTransferenciaReg::FormShow()
{
    const QStringList locais = est_CarregaLocaisEstoque(BancoCentral());
    // The order and the slash matter: propoeDirecao selects the direction by its index, where 1
    // takes goods from the deposit, and item() splits the text at the slash.
    boxOrigem->addItems(m_porLocal ? locais : QStringList{"Loja/Depósito", "Depósito/Loja"});
    boxDestino->addItems(locais);
    novo();
    if (m_numero > 0)
        exibeGravada();
}

void TFormEstTransferenciaReg::ProcAfterNovo()
{
    LimparCampos();
    edtEmissao->setText(FormataData(Hoje()));
    edtPosicao->setText("Aberto");
    // Remembers where the box stands now, so that a later difference shows that the operator
    // changed it.
    m_direcaoProposta = boxOrigem->currentIndex();
    limparGets();
}

void TFormEstTransferenciaReg::exibeGravada()
{
    const Transferencia transferencia = CarregaTransferencia(BancoCentral(), m_numero);
    SetTitulo(titulo, "Nº " + ComZeros(6, m_numero));
    edtRequerente->setText(transferencia.requerente);
    edtObs->setText(transferencia.obs);
    edtEmissao->setText(FormataData(transferencia.emissao));
    edtPosicao->setText(transferencia.posicao);
    grid->DefineLinhas(transferencia.itens);
    pnlCabecalho->setEnabled(false);
    AcessarVisible({pnlItem, btnF2, btnF3, btnF7, btnArqColetor}, false);
    Foca(grid);
}

void TFormEstTransferenciaReg::limparGets()
{
    // The places are chosen again for the next item, whereas a direction stays as it is between
    // items.
    if (m_porLocal) {
        boxOrigem->setCurrentIndex(-1);
        boxDestino->setCurrentIndex(-1);
    }
    edtQuant->SetValor(0);
    exibeProduto({});
}

void TFormEstTransferenciaReg::exibeProduto(const b_CheckCadEstoque& produto)
{
    m_produto = produto;
    edtCod->SetInteiro(produto.codigo);
    edtNome->setText(produto.nome);
    edtUN->setText(produto.un);
    edtQuant->SetDecimais(DecimaisNoEstoque(produto));
    edtQtl->setText(CurrToStr2(produto.qtl, 3));
    edtQtd->setText(CurrToStr2(produto.qtd, 3));
    edtQtMin->setText(CurrToStr2(produto.quantM, 3));
    edtMultiplo->setText(CurrToStr2(produto.multiplo, 3));
    edtMultiplo->setVisible(produto.multiplo > 0);
}

void TFormEstTransferenciaReg::edtCodExit()
{
    // Looking it up again by its code would lose the package that came with its barcode.
    if (m_produto.codigo != 0)
        return;
    // The typed text is kept because exibeProduto replaces it with the product's code, and the "*"
    // below would no longer be found.
    const QString digitado = edtCod->texto();
    exibeProduto(est_PesquisaProduto(BancoCentral(), {.texto = digitado}).value_or(b_CheckCadEstoque{.quant = 0}));
    if (digitado.contains(u'*'))
        edtQuant->SetValor(m_produto.quant);
    propoeDirecao();
}

void TFormEstTransferenciaReg::propoeDirecao()
{
    // A box that no longer stands at the last proposal was changed by hand, and lines already
    // entered have settled the direction; in both cases it is left alone.
    if (m_porLocal || m_produto.codigo == 0 || !grid->Vazia() || boxOrigem->currentIndex() != m_direcaoProposta)
        return;
    // With 5 in the deposit the index is 1, "Depósito/Loja"; with 0 or less it is 0,
    // "Loja/Depósito".
    m_direcaoProposta = m_produto.qtd > 0 ? 1 : 0;
    boxOrigem->setCurrentIndex(m_direcaoProposta);
}

void TFormEstTransferenciaReg::btnF2Click()
{
    validaCampoEmEdicao();
    VerificaEdits({edtCod});
    // The box is noted before the selection opens, which may take the focus. When neither box has
    // it, the places are shown but nothing is set.
    TCombo* box = VerificaFoco({boxOrigem}) ? boxOrigem : VerificaFoco({boxDestino}) ? boxDestino : nullptr;
    if (const QString local = est_SelecionaLocalEstoque(m_produto.codigo); box && !local.isEmpty())
        ComboBoxLocate(box, local);
}

void TFormEstTransferenciaReg::exigeLocal(TCombo* box)
{
    if (box->currentIndex() >= 0)
        return;
    // btnF2Click finds the box to fill by its focus, so this has to come first.
    Foca(box);
    btnF2Click();
    throw Abortado();
}

ItemTransferido TFormEstTransferenciaReg::item() const
{
    // In direction mode "Loja/Depósito" is split below into "Loja" as origin and "Depósito" as
    // destination.
    const QString origem = boxOrigem->currentText();
    // A barcode may stand for several units: 3 packages with a fatorEan of 12 become a quantity of
    // 36. The name is then read again by the product's code instead of taken from what was
    // scanned.
    const bool embalado = m_produto.fatorEan != 1;
    return {.origem = m_porLocal ? origem : origem.section(u'/', 0, 0),
            .destino = m_porLocal ? boxDestino->currentText() : origem.section(u'/', 1),
            .codigo = m_produto.codigo,
            .nome = embalado ? CarregaResumoDoProduto(BancoCentral(), m_produto.codigo).nome : m_produto.nome,
            .un = m_produto.un,
            .quant = edtQuant->Valor() * m_produto.fatorEan};
}

void TFormEstTransferenciaReg::btnIncluirClick()
{
    validaCampoEmEdicao();
    if (m_produto.codigo <= 0)
        recusa(edtCod, "Item não informado ou inválido.");
    VerificaEdits({edtCod, edtQuant});
    if (boxOrigem->currentIndex() < 0)
        recusa(boxOrigem, "Favor selecionar a Origem.");
    if (m_porLocal && boxDestino->currentIndex() < 0)
        recusa(boxDestino, "Favor selecionar o Destino.");
    // The focus is moved first because LinhasDaTransferencia may end the operation, and the
    // operator is then already at the code.
    Foca(edtCod);
    // The new lines are complete before the first one is added, so a refusal leaves the grid as it
    // was.
    for (const ItemTransferido& linha : LinhasDaTransferencia(BancoCentral(), item(), m_produto, grid->linhas()))
        grid->AdicionaLinha(linha);
    limparGets();
}

void TFormEstTransferenciaReg::btnArqColetorClick()
{
    const QString arquivo = SelectArq("Arquivo do Coletor de Dados", {"txt"});
    if (arquivo.isEmpty())
        return;
    const auto lidos = SomaColetados(est_ImportaArquivoColetor(BancoCentral(), arquivo));
    // Read again, a file that was given up would stop at the first of its own lines.
    auto desiste = qScopeGuard([this, anteriores = grid->linhas()] { grid->DefineLinhas(anteriores); });
    // A collected item is put in the fields and included like a typed one, so it meets the same
    // checks. Answering false means that no product came back for it.
    IncluiColetados(lidos, [this](const tEst_ItensColetor& lido) {
        const auto produto = ProdutoColetado(BancoCentral(), lido, {});
        if (!produto)
            return false;
        exibeProduto(*produto);
        edtQuant->SetValor(lido.quant);
        btnIncluirClick();
        return true;
    });
    // Reached when the whole file has been gone through; if an exception leaves earlier, the guard
    // puts the previous lines back.
    desiste.dismiss();
    // The last one may have been refused.
    limparGets();
}

void TFormEstTransferenciaReg::processaF7()
{
    // The numbers are kept for ImprimirRelatorio, since one entry can be saved as several
    // transfers.
    m_gravadas = GravaTransferencia(
        BancoCentral(), {.requerente = edtRequerente->texto(), .obs = edtObs->texto(), .itens = grid->linhas()});
}

void TFormEstTransferenciaReg::ImprimirRelatorio()
{
    for (const int numero : m_gravadas)
        RelatSimples(BancoCentral(), numero);
}
