/*
 * Lists the stock postings of one product between two dates, filtered by place, kind of movement,
 * size, colour and lot. `escolheProduto` loads the product and refreshes the fields that depend on
 * it. `btnPesquisarClick` then copies the fields into `m_filtro`, asks for the lot where lots are
 * in use, and runs the query. `tQryAfterOpen` builds the report's title from that filter, so a
 * later change in the dates doesn't alter the title of rows already listed. A link that names a
 * product goes through the same steps without waiting for the operator.
 */
#include "products/forms/consultas/FormEstHistorico.h"

#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/Relatorios.h"
#include "core/Sessao.h"
#include "core/forms/FormConsulta.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"
#include "platform/Texto.h"
#include "stock/Lancamento.h"
#include "stock/Lotes.h"

TFormEstHistorico::TFormEstHistorico(const TelaHistoricoEstoque& link)
    : TFormConsultaModulos("Registros de Movimentação por Item", "razaloja")
    , m_link(link)
{
    // The first element spells out its type so that the braces after it are read as the same kind
    // of pair. The second half is the code that the search later takes from the combo.
    for (const auto& [nome, movto] : {std::pair{"Geral", QString("")},
                                      {"Compra", MovtoEstoque::compra},
                                      {"Venda", MovtoEstoque::venda},
                                      {"Balanço", MovtoEstoque::balanco}})
        boxMovto->addItem(nome, movto);
    // Size and colour sit in a block of their own so that they can be hidden together, captions
    // included, where the configuration doesn't use them.
    QWidget* pnlGradeCor = Bloco({EmLinha({{"Grade (0 - Geral):", edtGrade, 13},
                                           {"", edtNomeGrade},
                                           {"Cor (0 - Geral):", edtCor, 13},
                                           {"", edtNomeCor}})});
    montaFiltros(
        {EmLinha({{"Código:", edtCodigo, 14}, {"Descrição:", edtNome}, {"Un.:", edtUn, 5}}), pnlGradeCor,
         EmLinha({{"Data Inicial/Final:", edtDt1}, {"", edtDt2}, {"Estoque:", boxTipo}, {"Movimento:", boxMovto}})});
    pnlGradeCor->setVisible(tConfig::EstGradeCor());
    DesativarUltDados();

    // Leaving the code loads the product again, which also resets the size and the colour to those
    // that come with it.
    aoSair(edtCodigo, [this] { escolheProduto({.texto = edtCodigo->texto(), .inativos = true}); });
    aoSair(edtGrade, [this] { buscaOuGeral(Dados::tTamanho, edtGrade, edtNomeGrade); });
    aoSair(edtCor, [this] { buscaOuGeral(Dados::tCor, edtCor, edtNomeCor); });
    botaoDaLinha("btnF2", "Filtros", [this](const Linha&) { voltaAosFiltros(); });
    TBotao* btnF6 = botaoDaLinha("btnF6", "Abrir Documento", [](const Linha& lancamento) {
        AbreDocumentoDoLancamento(BancoCentral(), lancamento);
    });
    // Choosing a row clicks the button, so both ways of opening the document go through the same
    // code.
    aoEscolher(dbGrid, [btnF6] { btnF6->click(); });
    if (MultiLojas())
        botao("btnCtrlL", "Filiais", TelaIndisponivel);
}

void TFormEstHistorico::FormShow()
{
    // A branch that isn't found leaves the name of a blank record. The name is loaded even for the
    // current branch, as the report's title uses it where there are several.
    m_loja = CarregaFilial(BancoCentral(), m_link.filial).value_or(tMdlFilial()).nome.trimmed();
    if (m_link.filial != CodFilialAtual()) {
        setWindowTitle("Registros de Movimentação por Item [" + m_loja + "]");
        SetTitulo("Registros de Movimentação por Item", m_loja);
    }
    edtDt1->SetData(QDate(2000, 1, 1));
    edtDt2->SetData(Hoje());
    if (m_link.produto > 0)
        ConsultarComBaseNoLink();
}

void TFormEstHistorico::ConsultarComBaseNoLink()
{
    // This must come first: it overwrites size and colour with the product's own, and the link's
    // values have to replace those. The two searches below then put names beside the codes.
    escolheProduto({.texto = QString::number(m_link.produto), .soCodigo = true, .inativos = true});
    edtGrade->setText(QString::number(m_link.grade));
    edtCor->setText(QString::number(m_link.cor));
    buscaOuGeral(Dados::tTamanho, edtGrade, edtNomeGrade);
    buscaOuGeral(Dados::tCor, edtCor, edtNomeCor);
    btnPesquisarClick();
}

void TFormEstHistorico::escolheProduto(const PedidoDeProduto& pedido)
{
    // When no product is found a blank record takes its place, so the fields are refreshed all the
    // same and none keeps data of the previous product.
    m_produto = est_PesquisaProduto(BancoCentral(), pedido).value_or(b_CheckCadEstoque());
    edtCodigo->SetInteiro(m_produto.codigo);
    edtNome->setText(m_produto.nome.trimmed());
    edtUn->setText(m_produto.un.trimmed());
    edtGrade->setText(QString::number(m_produto.grade));
    edtNomeGrade->setText(m_produto.grade > 0 ? m_produto.descGrade : "Geral");
    edtCor->setText(QString::number(m_produto.cor));
    edtNomeCor->setText(m_produto.cor > 0 ? m_produto.descCor : "Geral");
}

void TFormEstHistorico::buscaOuGeral(const TabelaDeDados& tabela, TAlignEdit* codigo, TVisor* nome)
{
    // The order of the tests matters: a 0 settles the matter before the browser could open. A
    // search that ends without a choice falls back to 0 as well, so code and name agree.
    if (codigo->texto() == "0" || !SQL_Browser(tabela, {{"codigo", codigo}, {"nome", nome}})) {
        codigo->setText("0");
        nome->setText("Geral");
    }
}

/// Shows the lot beside the product's name, and answers it; 0 for all.
int TFormEstHistorico::escolheLote(const QString& tipo)
{
    ListasDeLancamento listas;
    QString texto = m_produto.nome.trimmed();
    // The link's lot holds only while its product is the one on screen. Once the operator picks
    // another, the lot has to be asked for.
    if (m_link.lote > 0 && m_link.produto == m_produto.codigo)
        listas.LoteAtual = est_PegaDadosLote(BancoCentral(), m_link.lote).value_or(b_LoteItem());
    else if (!est_SolicitaLote(BancoCentral(), listas, m_produto, {.flagQt = tipo}))
        texto += " - Lote não Informado";

    const b_LoteItem& lote = listas.LoteAtual;
    if (lote.lote > 0)
        texto +=
            " - Lote: " + lote.nome + (lote.dtValid.isValid() ? " - Vencimento em " + FormataData(lote.dtValid) : "");
    // The text is rebuilt from the product's name at each search, so a second search replaces the
    // lot shown instead of adding another.
    edtNome->setText(texto);
    // For a product not controlled by lot the answer is 0, whatever the lists hold.
    return m_produto.lote ? lote.lote : 0;
}

void TFormEstHistorico::btnPesquisarClick()
{
    VerificaEdits({edtCodigo, {edtDt1, "Data Inicial"}, {edtDt2, "Data Final"}});
    // From here on the query and the title read this copy and not the fields. The branch comes
    // from the link, as the screen has no field for it.
    m_filtro = {.produto = m_produto.codigo,
                .filial = m_link.filial,
                .inicio = edtDt1->Data(),
                .fim = edtDt2->Data(),
                .tipo = CodigoDoCombo(boxTipo),
                .movto = CodigoDoCombo(boxMovto),
                .grade = edtGrade->inteiro(),
                .cor = edtCor->inteiro()};
    // Equal dates pass and list a single day. The check comes before the lot, so that nobody is
    // asked for one in a search that will be refused.
    if (m_filtro.inicio > m_filtro.fim)
        recusa(edtDt1, "Data inicial não pode ser maior que final.");
    if (tConfig::EstLote())
        m_filtro.lote = escolheLote(m_filtro.tipo);
    ConsultaSQL([this] {
        const LancamentosDoProduto historico = HistoricoDoProduto(BancoCentral(), m_filtro);
        // Kept for `tQryAfterOpen`, which needs it once the rows are in. It is replaced by every
        // query, so an earlier cut doesn't carry over to a complete list.
        m_desde = historico.desde;
        return historico.linhas;
    });
}

void TFormEstHistorico::tQryAfterOpen()
{
    // A valid date means that older postings were left out. The status says so, and the title then
    // starts from that moment and not from the date asked for, so the report doesn't claim a
    // period it lacks.
    const bool cortado = m_desde.isValid();
    if (cortado)
        Status(QString("Só os %1 lançamentos mais recentes, desde %2.")
                   .arg(dbGrid->quantidade())
                   .arg(FormataDataHora(m_desde)));
    tituloRelatorio = "Histórico da Movimentação de Item entre "
        + (cortado ? FormataDataHora(m_desde) : FormataData(m_filtro.inicio)) + " e " + FormataData(m_filtro.fim)
        + (MultiLojas() ? " por " + m_loja : QString()) + u'\n' + ComZeros(4, m_filtro.produto) + u' '
        + edtNome->text();
    // Either one is enough to add both names. With a size given and colour 0, the title ends in
    // "/Geral]".
    if (m_filtro.grade > 0 || m_filtro.cor > 0)
        tituloRelatorio += " [" + edtNomeGrade->text() + u'/' + edtNomeCor->text() + u']';
}

void TFormEstHistorico::btnPrintClick()
{
    // It has to be a named variable: the object lives until the method returns, and so covers the
    // making of the report.
    const StatusEmCurso status("Aguarde, gerando relatório...");
    // The title already names the branch where there are several, so the report isn't asked to add
    // it.
    RelatorioDataSet(tituloRelatorio, listagemImpressa(), LojaNoTitulo::Nenhuma);
}

void TFormEstHistorico::descreveCampos(DescricoesDeCampos& campos)
{
    static const QMap<QString, int> larguras{{"movto", 12},   {"processo", 12}, {"quant", 8},
                                             {"saldo", 7},    {"grade", 5},     {"cor", 7},
                                             {"unitario", 7}, {"valortot", 8},  {"usuario", 15}};
    for (DescricaoCampo& campo : campos) {
        // Fields are hidden and not removed, so the rows still carry them. The branch's code shows
        // only where there is more than one.
        campo.visivel =
            !QStringList{"chavepri", "lote", "info"}.contains(campo.nome) && (campo.nome != "codfil" || MultiLojas());
        // A field missing from the table keeps the width it came with.
        campo.largura = larguras.value(campo.nome, campo.largura);
        if (campo.nome == "usuario")
            campo.rotulo = "Usuário";
        if (campo.nome == "saldo")
            campo.decimais = decimaisDeQuantidade;
    }
}
