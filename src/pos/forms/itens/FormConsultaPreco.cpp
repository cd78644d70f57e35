/*
 * Answers one price query after another from a scanner or the keyboard, leaving the code field
 * empty for the next. EscolheTabelaDePreco is separate: it offers the price tables available and
 * puts the chosen one in force in the sale, or takes the current one out.
 */
#include "pos/forms/itens/FormConsultaPreco.h"

#include "platform/Formatos.h"
#include "pos/itens/LancaProduto.h"
#include "till_state/RotinasCaixa.h"

TFormConsultaPreco::TFormConsultaPreco(Pdv& pdv)
    : TFormPadrao("Consulta de Preço", "Passe o produto no leitor, ou digite o código ou parte do nome.")
    , m_pdv(pdv)
{
    DefinePapel(this, "caixa");
    DefinePapel(lblNome, "destaque");
    DefinePapel(lblPreco, "total");
    DefinePapel(lblDetalhe, "sucesso");
    lblDetalhe->setWordWrap(true);
    monta({{"Código:", edtCodigo}, {"Produto:", lblNome}, {"Preço:", lblPreco}, lblDetalhe});
    botaoFechar();
    aoTeclar(edtCodigo, Qt::Key_Return, [this] { consulta(); });
    SetTamanho(960, 560);
}

void TFormConsultaPreco::consulta()
{
    const QString digitado = edtCodigo->texto();
    // Emptied before the lookup, so that the next scan does not join this code and a product not
    // found does not leave the previous price on show.
    edtCodigo->clear();
    for (QLabel* rotulo : std::initializer_list<QLabel*>{lblNome, lblPreco, lblDetalhe})
        rotulo->clear();
    const auto produto = ConsultaPreco(m_pdv, digitado);
    if (!produto)
        return;
    lblNome->setText(QString("%1 - %2").arg(produto->codigo).arg(produto->nome));
    lblPreco->setText("R$ " + CurrToStr2(produto->preco) + " / " + produto->un);
    QStringList detalhes;
    if (produto->promocao)
        detalhes << "Em promoção";
    for (const FaixaDePreco& faixa : produto->faixas)
        detalhes << QString("A partir de %1: R$ %2").arg(fCurrStr(3, faixa.quant), CurrToStr2(faixa.valor));
    lblDetalhe->setText(detalhes.join("   ·   "));
}

void EscolheTabelaDePreco(Pdv& pdv)
{
    const std::vector<PlanoveDbf> tabelas = TabelasDePrecoDisponiveis(pdv.caixa);
    // A till with a table of its own has that one among them.
    const bool retira = pdv.caixa.venda.tabelaPreco.codigo != 0 && pdv.caixa.config.TabPrecoPadrao == 0;
    if (tabelas.empty() && !retira)
        AbortaComMsg("Não há tabela de preço disponível.");
    Escolha escolha{.titulo = "Tabela de Preço"};
    for (const PlanoveDbf& tabela : tabelas) {
        // The size before the entry is added is the index that it is about to get.
        if (tabela.codigo == pdv.caixa.venda.tabelaPreco.codigo)
            escolha.padrao = int(escolha.opcoes.size());
        escolha.opcoes << QString("%1.%2").arg(tabela.codigo).arg(tabela.nome);
    }
    // This entry comes last, at the index just past the tables, and is told apart by that: with 3
    // tables, 0 to 2 choose a table and 3 removes it. Giving up the choice changes nothing.
    if (retira)
        escolha.opcoes << "0.PREÇO NORMAL";
    const auto opcao = EscolheOpcao(escolha);
    if (opcao && opcao->indice < int(tabelas.size()))
        DefineTabelaPrecoPDV(pdv.caixa, tabelas[opcao->indice].codigo);
    else if (opcao)
        RetiraTabelaPrecoPDV(pdv.caixa);
}
