#include "labels/forms/FormEtiq_Avulso.h"

#include "core/Dados.h"
#include "core/forms/Dialogos.h"
#include "core/forms/FormConsulta.h"
#include "core/forms/FormPedeTexto.h"
#include "labels/ImpressaoDeEtiquetas.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"
#include "stock/GradeCor.h"
#include "stock/Saldos.h"

namespace {

using enum ModoDeEtiquetas;

constexpr int maisEtiquetas = 999'999;
const QString recebidoNaoEncontrado = "Registro não encontrado.\nSó entram compras finalizadas.";

QString tituloDe(ModoDeEtiquetas modo)
{
    return QString("Etiquetas de ")
        + (modo == Clientes ? "Cliente" : (modo == Fornecedores ? "Fornecedores" : "Produtos"));
}

QString subtituloDe(ModoDeEtiquetas modo)
{
    static const QMap<ModoDeEtiquetas, QString> subtitulos{{Alterados, "Etiquetas de Itens Alterados"},
                                                           {PrecoAlterado, "Itens com Preço de Venda Alterado"},
                                                           {Recebidos, "Itens Recebidos por Período"},
                                                           {EmPromocao, "Itens em Promoção"},
                                                           {RecebidosPorNota, "Itens Recebidos por Nota"}};
    return subtitulos.value(modo);
}

QString subtituloDe(const TelaEtiquetasDeLinhas& linhas)
{
    switch (ModoDeEtiquetas(linhas.origem)) {
    case Vendidos:
        return "Itens Vendidos entre " + FormataData(linhas.inicio) + " e " + FormataData(linhas.fim);
    case TransferenciaEntreFiliais:
        return "Transferência entre Filiais nº " + ComZeros(4, linhas.numero);
    case TransferenciaDeEstoque:
        return "Transferência de Estoque nº " + ComZeros(4, linhas.numero);
    default:
        return "Emissão Avulsa";
    }
}

QString nomeDe(const b_CheckCadEstoque& produto)
{
    return produto.grade > 0 ? NomeComGradeCor(produto.nome, produto.descGrade, produto.descCor)
                             : produto.nome.trimmed();
}

/// The field's number; blank or 0 becomes 1.
int aoMenosUm(TAlignEdit* campo)
{
    campo->SetInteiro(std::max(1, campo->inteiro()));
    return campo->inteiro();
}

QDateTime momentoDe(const TEditDate* data, const TEditHora* hora)
{
    return hora->Hora().isValid() ? QDateTime(data->Data(), hora->Hora()) : QDateTime();
}

} // namespace

TFormEtiq_Avulso::TFormEtiq_Avulso(ModoDeEtiquetas modo, const ItensDeEtiqueta& itens)
    : TFormConfRelat2(tituloDe(modo), subtituloDe(modo))
    , m_modo(modo)
{
    grid->DefineColunas({{"Código", &ItemDeEtiqueta::codigo, 8},
                         {"Nome", &ItemDeEtiqueta::nome},
                         {"Quantidade", &ItemDeEtiqueta::quant, 11, decimaisDeQuantidade}});
    grid->DefineLinhas(itens);
    arranja();
    ligaEventos();
    SetTamanho(940, 620);
}

TFormEtiq_Avulso::TFormEtiq_Avulso(const TelaEtiquetasDeLinhas& linhas)
    : TFormEtiq_Avulso(ModoDeEtiquetas(linhas.origem), ItensDasLinhas(linhas))
{
    SetTitulo(tituloDe(m_modo), subtituloDe(linhas));
}

bool TFormEtiq_Avulso::deProdutos() const
{
    return m_modo != Clientes && m_modo != Fornecedores;
}

void TFormEtiq_Avulso::arranja()
{
    QWidget* pnlAvulso = Bloco({EmLinha(
        {{"Código:", edtCodigo, 14}, {"Nome:", edtNome}, {"Quantidade:", edtQuant, 8}, btnIncluir, btnPesquisar})});
    QWidget* pnlPeriodo = Bloco({EmLinha({{"Data Inicial:", edtDt1},
                                          {"Hora Inicial:", edtHora1},
                                          {"Data Final:", edtDt2},
                                          {"Hora Final:", edtHora2},
                                          {"Operador (0 - Geral):", edtUser, 14},
                                          {" ", edtUserNome, 18},
                                          btnPeriodo,
                                          ItemDeTela::folga()})});
    QWidget* pnlDocto = Bloco({EmLinha({{"Número:", edtDocto, 10}, btnIncluiDocto, ItemDeTela::folga()})});
    monta({
        EmLinha({{"Etiqueta:", boxEtiq, 34},
                 {"Começar na coluna:", edtColuna, 4},
                 {"e na linha:", edtLinha, 4},
                 ItemDeTela::folga()}),
        pnlAvulso,
        pnlPeriodo,
        pnlDocto,
        grid,
    });
    pnlAvulso->setVisible(m_modo <= Produtos);
    pnlPeriodo->setVisible(QList{Alterados, PrecoAlterado, Recebidos, EmPromocao}.contains(m_modo));
    pnlDocto->setVisible(m_modo == RecebidosPorNota);
    AcessarVisible({btnPesquisar, btnF1}, m_modo == Produtos);
    AcessarVisible({edtUser, edtUserNome}, m_modo == Alterados);
}

void TFormEtiq_Avulso::ligaEventos()
{
    DefinePapel(edtCodigo, "item");
    aoSair(edtCodigo, [this] { edtCodigoExit(); });
    aoSair(edtUser, [this] { edtUserExit(); });
    aoTeclar(edtQuant, Qt::Key_Return, [this] { btnIncluirClick(); });
    aoTeclar(edtDocto, Qt::Key_Return, [this] { btnIncluiDoctoClick(); });
    // A code that was typed over no longer stands for the record beside it.
    aoSinal(edtCodigo, &QLineEdit::textEdited, [this] {
        m_produto = {};
        edtNome->clear();
    });
}

void TFormEtiq_Avulso::FormShow()
{
    for (TAlignEdit* campo : {edtColuna, edtLinha})
        campo->SetInteiro(1);
    edtQuant->SetValor(1);
    edtHora1->SetHora({0, 0});
    edtHora2->SetHora({23, 59});
    edtUser->setText("0");
    edtUserExit();
    for (const Linha& layout : LayoutsDoModo(BancoCentral(), m_modo))
        boxEtiq->addItem(layout["codigo"].texto() + "." + layout["nome"].texto().trimmed(), layout["codigo"].inteiro());
    boxEtiq->setCurrentIndex(boxEtiq->count() == 1 ? 0 : -1);
}

void TFormEtiq_Avulso::FormActivate()
{
    if (boxEtiq->currentIndex() >= 0 && !EstaOculto(edtCodigo))
        Foca(edtCodigo);
}

void TFormEtiq_Avulso::edtCodigoExit()
{
    if (edtCodigo->texto().isEmpty() && VerificaFoco({btnF1, boxEtiq, edtColuna, edtLinha, btnOK, btnPesquisar}))
        return;
    if (!deProdutos()) {
        SQL_Browser(Dados::tPessoa, {{"codigo", edtCodigo}, {"nome", edtNome}});
        return;
    }
    const QString digitado = edtCodigo->texto();
    m_produto = est_PesquisaProduto(BancoCentral(), {.texto = digitado}).value_or(b_CheckCadEstoque());
    if (digitado.contains(u'*'))
        edtQuant->SetValor(m_produto.quant);
    // The label is the piece's, whatever package was scanned.
    if (m_produto.fatorEan != 1)
        m_produto.nome = CarregaResumoDoProduto(BancoCentral(), m_produto.codigo).nome;
    edtCodigo->SetInteiro(m_produto.codigo);
    edtNome->setText(nomeDe(m_produto));
}

void TFormEtiq_Avulso::edtUserExit()
{
    if (edtUser->texto() == "0")
        edtUserNome->setText("Geral");
    else
        SQL_Browser(Dados::tUsers, {{"codigo", edtUser}, {"nome", edtUserNome}});
}

void TFormEtiq_Avulso::incluiProduto(b_CheckCadEstoque produto, int quant)
{
    ListasDeLancamento listas;
    if (!est_SolicitaGradeCorReferencia(BancoCentral(), listas, produto, 0, quant))
        AbortaComMsg("Operação não confirmada.");
    inclui({produto.codigo, nomeDe(produto), quant, produto.grade, produto.cor});
}

void TFormEtiq_Avulso::inclui(const ItemDeEtiqueta& item)
{
    grid->AdicionaLinha(item);
    m_porImprimir = true;
}

void TFormEtiq_Avulso::btnIncluirClick()
{
    if (!edtCodigo->texto().isEmpty() && edtNome->text().isEmpty())
        edtCodigoExit();
    const int quant = std::max(1, static_cast<int>(edtQuant->Valor().inteiro()));
    VerificaEdits({edtCodigo});
    if (deProdutos())
        incluiProduto(m_produto, quant);
    else
        inclui({edtCodigo->inteiro(), edtNome->text().trimmed(), quant});
    edtCodigo->SetInteiro(0);
    edtNome->clear();
    edtQuant->SetValor(1);
    Foca(edtCodigo);
}

void TFormEtiq_Avulso::btnPesquisarClick()
{
    const std::vector<Linha> escolhidos = EscolheRegistros(Dados::tEstoque, ProdutosEtiquetaveis());
    if (escolhidos.empty() || !PerguntaSimNao(QString("Confirma inclusão de %1 item(ns)?").arg(escolhidos.size())))
        return;
    const StatusEmCurso status("Aguarde, inserindo registros...");
    QSet<int> listados;
    for (const ItemDeEtiqueta& item : grid->linhas())
        listados << item.codigo;
    for (const Linha& produto : escolhidos) {
        if (!listados.contains(produto["codigo"].inteiro()))
            incluiProduto({.codigo = produto["codigo"].inteiro(), .nome = produto["nome"].texto()}, 1);
    }
}

/// What was only looked up can be looked up again.
void TFormEtiq_Avulso::lista(const ItensDeEtiqueta& achados)
{
    grid->DefineLinhas(achados);
    m_porImprimir = false;
}

void TFormEtiq_Avulso::mostraAchados(const ItensDeEtiqueta& itens)
{
    lista(itens);
    if (itens.isEmpty()) {
        AbortaComMsg(m_modo == EmPromocao
                         ? "Nenhum produto está em promoção durante todo o período. Informe o horário da promoção."
                         : (m_modo == Recebidos ? recebidoNaoEncontrado : "Registro não encontrado."));
    }
    Foca(grid);
}

void TFormEtiq_Avulso::btnPeriodoClick()
{
    VerificaEdits({edtDt1, edtHora1, edtDt2, edtHora2, {edtUser, "Operador"}});
    const PeriodoDeEtiquetas periodo{momentoDe(edtDt1, edtHora1), momentoDe(edtDt2, edtHora2), edtUser->inteiro()};
    const ItensDeEtiqueta itens = ItensDoPeriodo(BancoCentral(), m_modo, periodo);
    if (m_modo == EmPromocao)
        m_momento = periodo.inicio;
    mostraAchados(itens);
}

void TFormEtiq_Avulso::btnIncluiDoctoClick()
{
    VerificaEdits({edtDocto});
    grid->Limpa();
    const Resultado compras = ComprasDoNumero(BancoCentral(), edtDocto->inteiro());
    if (compras.vazio())
        AbortaComMsg(recebidoNaoEncontrado);
    if (const auto compra = MostraConsulta(compras, "Compras", "compra"))
        mostraAchados(ItensDaCompra(BancoCentral(), (*compra)["codigo"].inteiro()));
}

void TFormEtiq_Avulso::btnF1Click()
{
    const QString arquivo = SelectArq("Arquivo do Coletor de Dados", {"txt"});
    if (arquivo.isEmpty())
        return;
    if (const QList<tEst_ItensColetor> lidos = est_ImportaArquivoColetor(BancoCentral(), arquivo); !lidos.isEmpty())
        lista(ItensDoColetor(lidos));
}

void TFormEtiq_Avulso::btnF2Click()
{
    if (grid->Vazia())
        return;
    ItemDeEtiqueta item = *grid->atual();
    const auto resposta = PedeTexto("Informe a Quantidade Desejada:");
    if (!resposta)
        return;
    bool numerica = false;
    const int quant = resposta->trimmed().toInt(&numerica);
    if (!numerica || quant > maisEtiquetas)
        AbortaComMsg("Valor informado inválido.");
    if (quant > 0) {
        item.quant = quant;
        grid->SubstituiLinha(grid->indiceAtual(), item);
        m_porImprimir = true;
    }
}

void TFormEtiq_Avulso::btnF3Click()
{
    if (!grid->Vazia() && PerguntaSimNao("Confirma exclusão do registro?")) {
        grid->ExcluiLinha();
        m_porImprimir = true;
    }
}

void TFormEtiq_Avulso::ProcessarRelat()
{
    if (grid->Vazia())
        AbortaComMsg(QString("Não há registro para emissão das etiquetas.")
                     + (std::ranges::all_of(QList{btnIncluir, btnPeriodo, btnIncluiDocto}, EstaOculto)
                            ? ""
                            : "\nTecle Enter em \"Incluir\" para listar."));
    if (boxEtiq->currentIndex() < 0) {
        recusa(boxEtiq,
               QString("Etiqueta não selecionada para emissão.")
                   + (boxEtiq->count() == 0 ? "\nNenhuma está cadastrada para esta emissão: peça-a ao suporte." : ""));
    }
    PedidoDeEtiquetas pedido{.layout = boxEtiq->currentData().toInt(),
                             .fonte = FonteDoModo(m_modo),
                             .coluna = aoMenosUm(edtColuna),
                             .linha = aoMenosUm(edtLinha),
                             .momento = m_momento};
    for (const ItemDeEtiqueta& item : grid->linhas())
        pedido.registros << item.registro();
    if (etiq_ImprimeEtiquetas(BancoCentral(), pedido))
        m_porImprimir = false;
}

bool TFormEtiq_Avulso::FormCloseQuery()
{
    return !m_porImprimir || grid->Vazia()
        || PerguntaDefNao("As etiquetas digitadas ou alteradas ainda não foram impressas.\nDeseja sair assim mesmo?");
}
