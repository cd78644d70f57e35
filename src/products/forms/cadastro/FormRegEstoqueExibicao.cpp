/*
 * Keeps the derived parts of the product form in line with the current record and with what is
 * being typed. A change of record runs the whole chain from cliDtSetAfterScroll(), while the click
 * and exit handlers repeat just the part that depends on their field. The price side ends in
 * verificaLucroAtu(), which gathers cost, margin, price and taxes from the editors and shows the
 * resulting indicators. The stored item type and the promotion price are held in members, because
 * later steps need them after the record was read. The closing functions pair table columns with
 * editors for the lookups.
 */
#include "products/forms/cadastro/FormRegEstoque.h"

#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/Sessao.h"
#include "core/fiscal/SituacaoTributaria.h"
#include "core/fiscal/TipoDeItem.h"
#include "platform/Formatos.h"
#include "products/cadastro/PainelDoProduto.h"
#include "products/precos/PrecificacaoDoItem.h"
#include "stock/Estoque.h"
#include "stock/Precos.h"
#include "stock/Produtos.h"

// The order matters. The tax situation and the promotion are loaded before the closing
// edtCustoExit(), which calculates the indicators again. The earlier calculation inside
// edtTribSaiClick() still used the promotion price of the previous product.
void TFormRegEstoque::cliDtSetAfterScroll()
{
    getCodbar->clear();
    if (registro()) {
        exibeClassificacao(*registro());
    } else {
        // tipoDoItem() falls back on m_tipoGravado when the combo has no choice, so clearing the
        // combo alone would leave the previous product's type in force.
        m_tipoGravado.clear();
        boxTipo->setCurrentIndex(-1);
        imgFoto->CarregaArquivo({});
        for (QCheckBox* caixa : {boxSituacao, boxSituacaoCompra, boxLote})
            caixa->setChecked(false);
    }
    const QString curva = registro() ? (*registro())["curva_abc"].texto().trimmed() : QString();
    edtCurvaABC->setText("Classificação Curva ABC: " + curva);
    edtCurvaABC->setVisible(!curva.isEmpty());
    edtCestaBasica->setChecked(registro() && (*registro())["cesta_basica"].logico());
    aplicaRegraDoCusto();
    CheckEmbLink();
    edtTribSaiClick();
    exibeNatureza();
    exibeSaldoEPromocao();
    edtCustoExit();
}

/// What a copy takes from its source besides the plain fields.
void TFormRegEstoque::exibeClassificacao(const Linha& produto)
{
    imgFoto->CarregaImagem(produto["codigo"].inteiro());
    // These two boxes mean "not active": a status other than SituacaoProduto::ativo ticks them.
    boxSituacao->setChecked(produto["situacao"].texto().trimmed() != SituacaoProduto::ativo);
    boxSituacaoCompra->setChecked(produto["situacaocompra"].texto().trimmed() != SituacaoProduto::ativo);
    boxLote->setChecked(produto["lote"].logico());
    // Marks the label when the user recorded in usrultvnd is not the one logged in.
    const int autor = produto["usrultvnd"].inteiro();
    DefineEstado(lblUltVenda, "sinal", autor == CodUsuarioLogado() ? "" : "negativo");
    // Pads the type to two digits, "4" to "04", to match the two characters that tipoDoItem()
    // takes from the combo.
    m_tipoGravado = produto["tipo"].texto().trimmed().rightJustified(2, u'0');
    ComboBoxLocate(boxTipo, m_tipoGravado);
    // An unknown letter gives index -1, which leaves the combo without a choice. edtTribSaiClick()
    // then gets an empty letter from value() and hides the fields that depend on it.
    edtTribSai->setCurrentIndex(int(SituacaoTributaria::todas.indexOf(produto["icms_sai"].texto().trimmed())));
    edtGrupo->setText(TextoDoGrupo(BancoCentral(), produto["subgrupo"].inteiro()));
    // The query is asked about this product alone, so a result that is not empty means that it is
    // sold in whole units. Its minimum and maximum quantities then take no decimals instead of
    // three.
    const bool inteiro = !est_VendidosInteiros(BancoCentral(), {produto["codigo"].inteiro()}).isEmpty();
    for (TEditNum* quant : {edtQuantM, edtQuantMax})
        quant->SetDecimais(inteiro ? 0 : 3);
}

void TFormRegEstoque::exibeSaldoEPromocao()
{
    const int produto = codigoAtual();
    const SaldoDoProduto saldo = SaldoNoCadastro(BancoCentral(), produto);
    edtQtl->SetValor(saldo.qtl);
    edtQtd->SetValor(saldo.qtd);
    // The link needs a product with a code and at least one of the four ways of splitting stock:
    // lots, locations, colour grid or several stores.
    lblVerSaldoEstoque->setVisible(
        produto > 0 && (tConfig::EstLote() || tConfig::EstQuantLoc() || tConfig::EstGradeCor() || MultiLojas()));

    // m_promocao is read later by verificaLucroAtu(), so that has to run again after this.
    const PromocaoDoProduto promocao = PromocaoNoCadastro(BancoCentral(), produto);
    PromocaoAtiva = promocao.ativa;
    m_promocao = promocao.preco;
    edtPromocao->setText(promocao.texto);
    DefineEstado(edtPromocao, "sinal", PromocaoAtiva ? "negativo" : "");
}

// A cost of zero stays editable even for a user who may not alter costs, so that a first cost can
// be entered. A positive one is locked for that user.
void TFormRegEstoque::aplicaRegraDoCusto()
{
    edtCusto->SetDecimais(est_CasasDoCusto(edtCusto->Valor()));
    edtCusto->setReadOnly(edtCusto->Valor() > 0 && !PodeAlterarCusto());
}

// The operator's choice prevails over the stored type, so a change in the combo counts before it
// is saved.
QString TFormRegEstoque::tipoDoItem() const
{
    return boxTipo->currentIndex() < 0 ? m_tipoGravado : boxTipo->currentText().left(2);
}

void TFormRegEstoque::CheckEmbLink()
{
    edtEmbLink->setVisible(tConfig::DavEmbalagemProdAcab() && tipoDoItem() == TipoDeItem::produtoAcabado);
}

// The rate value belongs to the taxed situation and the CEST code to the substituted one, while
// the other three fields serve both. Under substitution edtAliquota changes its label as well. The
// indicators are calculated again because they depend on whether the item is taxed.
void TFormRegEstoque::edtTribSaiClick()
{
    const QString letra = SituacaoTributaria::todas.value(edtTribSai->currentIndex());
    edtValorAliq->setVisible(letra == SituacaoTributaria::tributada);
    edtCodCest->setVisible(letra == SituacaoTributaria::substituida);
    AcessarVisible({edtAliquota, edtAliq_FCP, edtReducaoBase},
                   letra == SituacaoTributaria::tributada || letra == SituacaoTributaria::substituida);
    RotuloDe(edtAliquota)->setText(letra == SituacaoTributaria::substituida ? "Cód. FCP Subst.:" : rotuloCodAliquota);
    verificaLucroAtu();
}

void TFormRegEstoque::edtVarCompraExit()
{
    if (!tConfig::EstIndexador())
        return;
    // The first character decides, so "1" and "Sim" both show the purchase variation, and a
    // lower-case "sim" does not.
    const QString porPeso = getIndexadorPesoL->text().trimmed().left(1);
    edtVarCompra->setVisible(porPeso == "1" || porPeso == "S");
    const ProdutoIndexado produto{.valorIndexador = edtIndexadorValor->Valor(),
                                  .varCompra = edtVarCompra->Valor(),
                                  .pesoL = edtPesoL->Valor(),
                                  .fatorCusto = edtFatorCusto->Valor(),
                                  .margem = edtLucro->Valor()};
    // edtFatorCusto is both an input and a result: its value goes into produto and is then
    // overwritten by fator().
    edtFatorCusto->SetValor(produto.fator());
    edtVarCompraValor->SetValor(RoundToCurr(2, produto.indicador()));
    edtMultiplicador->SetValor(produto.multiplicador());
}

// edtVarCompraExit() has to come first, as it calculates the value that may stand in for the cost.
// With the indexer on, a cost of zero takes that value, and a cost already entered is kept.
void TFormRegEstoque::edtCustoExit()
{
    edtVarCompraExit();
    if (tConfig::EstIndexador() && edtCusto->Valor() == 0)
        edtCusto->SetValor(edtVarCompraValor->Valor());
    verificaLucroAtu();
}

// Reads the editors and not the record, so unsaved changes show in the indicators at once. The
// promotion price is the exception, as it comes from m_promocao.
void TFormRegEstoque::verificaLucroAtu()
{
    const NumerosDoProduto produto{.custo = edtCusto->Valor(),
                                   .fatorC = edtFatorc->Valor(),
                                   .despesaOp = edtCustoFixo->Valor(),
                                   .margem = edtLucro->Valor(),
                                   .venda = edtVenda->Valor(),
                                   .promocao = m_promocao,
                                   .materiaPrima = tipoDoItem() == TipoDeItem::materiaPrima,
                                   .tributado = SituacaoTributaria::todas.value(edtTribSai->currentIndex())
                                       == SituacaoTributaria::tributada,
                                   .icms = edtValorAliq->Valor(),
                                   .fcp = edtAliq_FCP->Valor(),
                                   .pis = edtAliq_Pis->Valor(),
                                   .cofins = edtAliq_Cofins->Valor()};
    const IndicadoresDePreco indicadores = CalculaIndicadores(BancoCentral(), produto);
    GetVendaSugerida->setText(CurrToStr2(indicadores.sugerido));
    GetDespesas->setText(CurrToStr2(indicadores.despesas));
    GetLucro->setText(CurrToStr2(indicadores.atual.lucro));
    DefineEstado(GetLucro, "sinal", indicadores.atual.lucro < 0 ? "negativo" : "");
    GetPrecoPraticado->setText(CurrToStr2(indicadores.atual.preco));
    GetMrgVenda->setText(CurrToStr2(indicadores.atual.lucroSobrePreco) + u'%');
    GetMrgCusto->setText(CurrToStr2(indicadores.atual.markup) + u'%');

    // These two labels are for raw material and show the amounts multiplied by the factor: a cost
    // of 2.00 and a factor of 1.5 give 3.00. Their text is set even while they are hidden.
    AcessarVisible({lblCustoMPrima, lblVendaF}, produto.materiaPrima);
    lblCustoMPrima->setText("Aquisição R$ " + CurrToStr2(produto.custo * produto.fatorC));
    lblVendaF->setText("Venda R$" + CurrToStr2(produto.venda * produto.fatorC));
}

// The PIS/COFINS code must come first, because its lookup fills edtPisCofSaida, the value by which
// this list is filtered.
void TFormRegEstoque::edtNatRecPisCofExit()
{
    if (edtPisCof->inteiro() == 0)
        recusa(edtPisCof, "Selecione primeiramente o código de PISCOFINS do produto.");
    reg_Browser(Dados::tEstNatRecPisCof, destinosDaNatureza(), {.filtro = Sql("cst = $1", {edtPisCofSaida->text()})});
}

// Uses the same filter and destinations as the browser in edtNatRecPisCofExit(), so the
// description shown belongs to the outgoing CST now in the form.
void TFormRegEstoque::exibeNatureza()
{
    AcessarVisible({edtNatRecPisCof, edtNatRecPisCofDesc},
                   PedeNaturezaDaReceita(edtPisCof->inteiro(), edtPisCofSaida->text()));
    PreencheBusca(Dados::tEstNatRecPisCof, destinosDaNatureza(), Sql("cst = $1", {edtPisCofSaida->text()}));
}

// Besides the code, this lookup fills the rate and FCP editors that verificaLucroAtu() reads.
DestinosDeBusca TFormRegEstoque::destinosDaAliquota() const
{
    return {{"codigo", edtAliquota},
            {"valor", edtValorAliq},
            {"aliq_fcp", edtAliq_FCP},
            {"reducaobasecalculo", edtReducaoBase}};
}

// The "saida" column has a second use: it decides whether the revenue nature is asked for, and it
// filters that lookup.
DestinosDeBusca TFormRegEstoque::destinosDoPisCof() const
{
    return {{"codigo", edtPisCof},
            {"descricao", edtPisCofDesc},
            {"saida", edtPisCofSaida},
            {"aliqpis", edtAliq_Pis},
            {"aliqcofins", edtAliq_Cofins}};
}

DestinosDeBusca TFormRegEstoque::destinosDaNatureza() const
{
    return {{"codnatrec", edtNatRecPisCof}, {"descricao", edtNatRecPisCofDesc}};
}
