/*
 * Implements the dialogs that find a movement, a purchase order, a purchase, a shipment, a CSV
 * file or a branch's sales, and the list of lines without enough stock. In the asking dialogs,
 * leaving a code field fills in the fields beside it, and `ProcessarRelat` calls `conclui` only
 * once the answer passes its checks. The caller then reads the answer from the dialog's fields.
 * The list of lines works otherwise: it gathers in `apagados` the index of what the operator
 * deletes.
 */
#include "movements/forms/interna/DialogosMovInterna.h"

#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/forms/Dialogos.h"
#include "core/forms/FormConsulta.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"

namespace {

// The orders' table with one more column, which joins the branch's code and name: branch 3 named
// Centro gives "3.Centro". `Documento` keeps only a reference to its table, so this one is static
// and outlives the dialogs that use it.
const TabelaDeDados& pedidosComFilial()
{
    static const TabelaDeDados tabela = [] {
        // A copy is changed, so other users of `Dados::tPedido` don't get the extra column.
        TabelaDeDados pedidos = Dados::tPedido;
        // The subquery relies on the orders' table having the alias `t` in the final query.
        pedidos.extras += ", (SELECT f.codigo || '.' || f.nome FROM filiais f WHERE f.codigo = t.codfil) AS nomefil";
        return pedidos;
    }();
    return tabela;
}

} // namespace

TFormPesquisaMovInterna::TFormPesquisaMovInterna()
    : TFormPesquisaMovInterna(Documento{"Localizar Movimentação Interna", "Cód. Movimentação:", Dados::tMovintc,
                                        "nomeresp", "Pessoa:", "movintnome", "Movimento:"})
{
}

// Does the work for both public dialogs, which differ just in the table, columns and captions they
// hand over.
TFormPesquisaMovInterna::TFormPesquisaMovInterna(const Documento& documento)
    : TFormConfRelat2(documento.titulo, "Deixe o código em branco para escolher na lista.")
{
    setPergunta({});
    btnOK->SetRotulo("OK");
    monta({
        EmLinha({{documento.rotulo, edtCodMovInt, 19}, {documento.rotuloDaPessoa, edtPessoaNome, 40}}),
        EmLinha({{"Emissão:", edtMovIntEmissao, 19}, {documento.rotuloDoNome, edtMovIntNome, 40}}),
    });
    // `documento` is captured by value because the one received is a temporary of the delegating
    // constructor, gone when the operator leaves the field. The table inside it remains a
    // reference.
    aoSair(edtCodMovInt, [this, documento] {
        SQL_Browser(documento.tabela,
                    {{"codigo", edtCodMovInt},
                     {documento.pessoa, edtPessoaNome},
                     {"emissao", edtMovIntEmissao},
                     {documento.nome, edtMovIntNome}});
    });
}

void TFormPesquisaMovInterna::ProcessarRelat()
{
    // The code is what `escolhe` returns, so the dialog can't be concluded without one.
    VerificaEdits({edtCodMovInt});
    conclui();
}

TFormPesquisaPedidoCompra::TFormPesquisaPedidoCompra()
    : TFormPesquisaMovInterna(Documento{"Importação de Pedido de Compra", "Cód. Pedido de Compra:", pedidosComFilial(),
                                        "nomefornec", "Fornecedor:", "nomefil", "Filial:"})
{
}

TFormPesquisaCompra::TFormPesquisaCompra()
    : TFormConfRelat2("Busca de Nota de Compra")
{
    setWindowTitle("Localiza Compra");
    setPergunta({});
    // The code comes from the lookup alone; the operator types the invoice's number.
    edtCodCompraNF->setEnabled(false);
    monta({
        EmLinha({{"Número NF:", edtNumero, 12},
                 {"Código NF:", edtCodCompraNF},
                 {"Valor:", edtCompraVlr, 13},
                 {"Data Entrada:", edtCompraDtEntrada, 19}}),
        {"Fornecedor:", edtFornecNome},
    });
    aoSair(edtNumero, [this] {
        // The purchase found before is dropped first, so that a search without result can't leave
        // its code beside another number.
        edtCodCompraNF->clear();
        SQL_Browser(Dados::tCompra,
                    {{"codigo", edtCodCompraNF},
                     {"nomefornec", edtFornecNome},
                     {"valor", edtCompraVlr},
                     {"refcia", edtNumero},
                     {"dtentrada", edtCompraDtEntrada}},
                    {.filtro = ComprasComReferencia(edtNumero->texto())});
        // The lookup may have written the full reference into the field. The part after the last
        // dash is kept, so "1-4567" becomes "4567"; without a dash the whole text is used.
        edtNumero->setText(soNumero(edtNumero->text().section(u'-', -1)));
    });
}

void TFormPesquisaCompra::ProcessarRelat()
{
    // Tests the code and not the number typed: a number for which no purchase was chosen is
    // refused too. The message points to the number because the code field is disabled.
    if (edtCodCompraNF->inteiro() == 0)
        recusa(edtNumero, "Favor informar o campo \"Número NF\".");
    conclui();
}

TFormEstMovInterna_Import::TFormEstMovInterna_Import()
    : TFormConfRelat2("Importação de Movimentação Interna")
{
    setPergunta({});
    monta({EmLinha({{"Número:", edtCodigo}, {"Processamento:", edtDtStatus, 19}, {"Movimento:", edtMovto, 30}}),
           {"Observação:", edtObs}});
}

// Loads the shipment and shows its details before asking, so the operator confirms what is on the
// screen. Without the confirmation `conclui` isn't called.
void TFormEstMovInterna_Import::ProcessarRelat()
{
    VerificaEdits({edtCodigo});
    const RemessaEmTransito remessa = CarregaRemessa(BancoCentral(), numero());
    edtDtStatus->setText(FormataDataHora(remessa.dtStatus));
    edtMovto->setText(remessa.movto);
    edtObs->setText(remessa.obs);
    if (ConfirmaRemessa(remessa))
        conclui();
}

TFormEstMovInterna_ImportCSV::TFormEstMovInterna_ImportCSV()
    : TFormConfRelat2("Importar produtos do arquivo CSV",
                      "Uma linha de títulos e, nas demais, código;quantidade;valor unitário.")
{
    setWindowTitle("Importar produtos");
    const auto procura = [this] {
        QFileDialog dialogo(this, "Seleção de arquivo .CSV", {}, "Arquivo delimitado por vírgula (*.csv)");
        dialogo.setFileMode(QFileDialog::ExistingFile);
        dialogo.setDefaultSuffix("csv");
        // Giving up the choice of a file leaves the path that was there.
        if (const QString arquivo = EscolheArquivo(dialogo); !arquivo.isEmpty())
            edtArq->setText(arquivo);
    };
    monta({EmLinha(
        {{"Informe o caminho do arquivo:", edtArq, 50}, criaBotao("btnArq", "Procurar", procura, Qt::Key_F2)})});
}

void TFormEstMovInterna_ImportCSV::ProcessarRelat()
{
    // Only the presence of a path is checked; whether the file can be read isn't known yet at this
    // point.
    VerificaEdits({{edtArq, "Arquivo"}});
    conclui();
}

TFormEstMovInterna_ItensVendidosPorFilial::TFormEstMovInterna_ItensVendidosPorFilial()
    : TFormConfRelat2("Itens Vendidos por Filial")
{
    monta({EmLinha({{"Data Inicial/Final:", edtDt1}, {" ", edtDt2}}),
           EmLinha({{"Filial:", edtFilial}, {" ", edtFilialNome, 36}})});
    aoSair(edtFilial, [this] {
        // The current branch is left out of the list, as the sales wanted are another's.
        SQL_Browser(Dados::tFiliais, {{"codigo", edtFilial}, {"nome", edtFilialNome}},
                    {.filtro = {"codigo <> $1", {CodFilialAtual()}}});
    });
}

void TFormEstMovInterna_ItensVendidosPorFilial::ProcessarRelat()
{
    VerificaEdits({{edtDt1, "Data Inicial"}, {edtDt2, "Data Final"}, edtFilial});
    // Compared only after both dates are known to be filled in. Equal dates pass and ask for a
    // single day.
    if (edtDt1->Data() > edtDt2->Data())
        recusa(edtDt1, "Data inicial não pode ser maior que final.");
    conclui();
}

// The columns follow the configuration, so they are gathered in a vector, in the order in which
// they appear, before the grid gets them.
TFormEstMovInternaChecaItem::TFormEstMovInternaChecaItem(const TelaItensSemSaldo& tela)
    : TFormRegLancto("Itens com saldo insuficiente.", true)
{
    setWindowTitle("Atenção");
    monta({grid});
    SetTamanho(960, 440);
    // There is nothing to save here: the outcome is the list in `apagados`.
    btnF7->hide();
    botao(
        "btnApagarTudo", "Apagar tudo", [this] { btnApagarTudoClick(); }, Qt::Key_F4)
        ->setToolTip("Apagar todos os itens lançados");

    // The grid's rows are `ItemSemSaldo`, but most columns belong to the movement's line within
    // it. This turns a pointer to a member of that line into a function that reads it through
    // `falta.item`.
    const auto doItem = [](auto campo) {
        return [campo](const ItemSemSaldo& falta) { return std::invoke(campo, falta.item); };
    };
    std::vector<tGrade<ItemSemSaldo>::Coluna> colunas{{"Código", doItem(&ItemMovInterna::codigo), 6},
                                                      {"Descrição", doItem(&ItemMovInterna::nome)},
                                                      {"Un.", doItem(&ItemMovInterna::un), 3}};
    if (tConfig::EstGradeCor())
        colunas.insert(
            colunas.end(),
            {{"Grade", doItem(&ItemMovInterna::nomeGrade), 5}, {"Cor", doItem(&ItemMovInterna::nomeCor), 7}});
    if (tConfig::EstLote())
        colunas.push_back({"Lote", doItem(&ItemMovInterna::nomeLote), 8});
    // The names of the stock points are captured by copy, so the column doesn't depend on `tela`
    // after the constructor ends.
    if (tConfig::EstQuantLoc())
        colunas.push_back({"Ponto de Estoque",
                           [pontos = tela.pontos](const ItemSemSaldo& falta) { return pontos.value(falta.item.local); },
                           15});
    colunas.push_back({"Quantidade", doItem(&ItemMovInterna::quant), 8, decimaisDeQuantidade});
    // Shop and deposit are shown apart only where there is a deposit and stock isn't kept by
    // point.
    if (tConfig::EstEstoqueDeposito() && !tConfig::EstQuantLoc()) {
        colunas.insert(colunas.end(),
                       {{"Qt. Loja", &ItemSemSaldo::loja, 8, decimaisDeQuantidade},
                        {"Qt. Depósito", &ItemSemSaldo::deposito, 8, decimaisDeQuantidade}});
    }
    colunas.push_back({"Saldo", &ItemSemSaldo::saldo, 8, decimaisDeQuantidade});
    grid->DefineColunas(colunas);
    grid->DefineLinhas(tela.itens);
}

void TFormEstMovInternaChecaItem::btnApagarTudoClick()
{
    const int quantos = grid->quantidade();
    if (!PerguntaSimNao(
            QString("Confirmar exclusão de todos (%1 %2 sem saldo)?").arg(quantos).arg(quantos == 1 ? "item" : "itens"),
            quantos))
        return;
    // Must precede `Limpa`, which takes the lines away. What is recorded is each line's own
    // `indice`, not its position in this grid, and it joins those that `procDelete` recorded
    // earlier.
    for (const ItemSemSaldo& falta : grid->linhas())
        apagados << falta.indice;
    grid->Limpa();
}
