/*
 * Builds the tabs, the header and the balance line, hides what the shop's settings leave out, and
 * connects the controls to lookups and calculations. The constructor builds the tabs first, places
 * them between the header and the balances, then hides single controls and connects the events
 * last. Visibility is settled in two places: whole blocks through soCom while a tab is built, and
 * single controls in ocultaOQueNaoSeUsa afterwards. Most controls are members that already exist;
 * buttons and simple code lookups are created here.
 */
#include "products/forms/cadastro/FormRegEstoque.h"

#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/Sessao.h"
#include "core/fiscal/TipoDeItem.h"
#include "products/cadastro/PainelDoProduto.h"
#include "stock/FiltroDeProdutos.h"
#include "stock/Produtos.h"
#include "stock/Saldos.h"

namespace {

/// The items, which show only when the shop uses them.
QWidget* soCom(bool emUso, ItensDeTela itens)
{
    QWidget* bloco = Bloco({EmLinha(itens)});
    // Built and then hidden, not left out, so the controls inside exist under any setting and the
    // code that uses them needs no test.
    if (!emUso)
        bloco->hide();
    return bloco;
}

TBotao* comoAtalho(TBotao* botao)
{
    // Gives the same button back, so that it can be styled in the middle of a layout expression.
    DefinePapel(botao, "atalho");
    return botao;
}

} // namespace

QLayout* TFormRegEstoque::montaCabecalho()
{
    // The barcode has its place here in any mode, but AtualizarFuncoes shows it only during an
    // inclusion.
    return EmLinha({{"Código:", edtCodigo, 7}, {"Descrição:", edtNome}, {"Cód. Barras:", getCodbar, 16}});
}

/// A code that looks itself up, with the name beside it.
QLayout* TFormRegEstoque::comNome(const QString& rotulo, TAlignEdit* codigo, const TabelaDeDados& tabela,
                                  const Sql& filtro)
{
    // Named after the code control, so edtFornec gets edtFornecNome. No member points to it: the
    // lookup fills it and the layout places it.
    auto* nome = cria<TVisor>(codigo->objectName() + "Nome");
    ligaBusca(tabela, {{"codigo", codigo}, {"nome", nome}}, {.filtro = filtro});
    return EmLinha({{rotulo, codigo}, {"", nome}});
}

void TFormRegEstoque::montaAbaGeral()
{
    TBotao* btnFoto = criaBotao(
        "btnFoto", "Foto", [this] { imgFotoClick(); }, Qt::ALT | Qt::Key_F);
    DefinePapel(btnFoto, "foto");
    // Without keyboard focus, the button does not take the cursor from the field being filled in.
    btnFoto->setFocusPolicy(Qt::NoFocus);
    (new QVBoxLayout(btnFoto))->addWidget(imgFoto);
    btnFoto->layout()->setContentsMargins(2, 2, 2, 2);
    // The image lies over the button and would take the clicks; letting the mouse through makes
    // them reach btnFoto.
    imgFoto->setAttribute(Qt::WA_TransparentForMouseEvents);

    const auto ajuda = [] {
        Alo("Resultado do Valor do Indexador com a Magem de Lucro. Multiplicando o resultado final pela Variação de "
            "Compra forma-se o preço de Venda.");
    };
    pnlIndexador = soCom(tConfig::EstIndexador(),
                         {{"Indexador:", edtIndexador},
                          {"", edtIndexadorNome},
                          {"Valor:", edtIndexadorValor, 7},
                          {"Var. Compra:", edtVarCompra, 8},
                          {"Fator Custo:", edtFatorCusto, 8},
                          {"Indicador:", edtVarCompraValor, 8},
                          {"Multiplicador:", edtMultiplicador, 8},
                          criaBotao("btnMultiplicador", "?", ajuda)});
    AdicionaAba(
        abas, "Geral",
        {EmLinha(
             {EmColuna(
                  {EmLinha(
                       {{"Subgrupo:", edtSubgrupo}, {"", edtNomeSub}, {"Un.:", edtUN, 4}, {"Tipo do Item:", boxTipo}}),
                   EmLinha({{"Descrição Resumida:", edtDescResumo}, {"Descrição Complementar:", edtDescComp}})}),
              btnFoto}),
         montaPrecos(), pnlIndexador});
}

QWidget* TFormRegEstoque::montaPrecos()
{
    // Works only while browsing with a product selected, 0 standing for none; during an edit the
    // click does nothing.
    TBotao* titulo = comoAtalho(criaBotao("lblTitleComposicaoCustosPrecos", "Composição de Custos/Preços", [this] {
        if (!editando() && produtoSelecionado())
            btnCtrlQClick();
    }));
    titulo->setFocusPolicy(Qt::NoFocus);
    lblUltVenda = comoAtalho(criaBotao(
        "lblUltVenda", "Venda Ant.:", [this] { Alo(TextoDaUltimaMudancaDePreco(BancoCentral(), codigoAtual())); },
        Qt::ALT | Qt::Key_V));
    lblUltVenda->setFocusPolicy(Qt::NoFocus);
    QGroupBox* quadro =
        Quadro("",
               {EmLinha({titulo, ItemDeTela::folga(), lblCustoMPrima, lblVendaF, lblUltVenda, edtUltVenda}),
                EmLinha({{"Custo:", edtCusto, 10},
                         {"Fator de Compra:", edtFatorc, 10},
                         {"Desp. Operac.:", edtCustoFixo, 10},
                         {"Margem:", edtLucro, 10},
                         {"Venda:", edtVenda, 10},
                         {"Comissão:", edtComissao, 10}}),
                EmLinha({{"Venda Sugerida:", GetVendaSugerida, 10},
                         {"Preço Praticado:", GetPrecoPraticado, 10},
                         {"Despesas:", GetDespesas, 10},
                         {"Lucro:", GetLucro, 10},
                         {"Lucro s/ Venda:", GetMrgVenda, 10},
                         {"Lucro s/ Custo:", GetMrgCusto, 10}})});
    quadro->layout()->setSpacing(6);
    return quadro;
}

void TFormRegEstoque::montaAbaTributacao()
{
    // Loaded before ligaEventos connects the change of this combo, so filling it does not set off
    // edtTribSaiClick.
    fisco_CarregaComboTributo(edtTribSai);
    AdicionaAba(abas, "Tributação",
                {EmLinha({{"Tributação:", edtTribSai},
                          {"CEST:", edtCodCest},
                          {rotuloCodAliquota, edtAliquota, 14},
                          {"Alíq. ICMS:", edtValorAliq, 8},
                          {"FCP (%):", edtAliq_FCP, 8},
                          {"Red. Base (%):", edtReducaoBase, 10}}),
                 EmLinha({{"NCM:", edtCodNcm}, {"Origem:", edtOrigem}, {"Link Embalagem:", edtEmbLink}}),
                 EmLinha({{"Gênero:", edtEstgen}, {"", edtEstgenNome}, {"Produção:", edtIPPT}, {"Cálculo:", edtIAT}}),
                 EmLinha({{"PIS/COFINS:", edtPisCof},
                          {"", edtPisCofDesc},
                          {"CST:", edtPisCofSaida, 4},
                          {"PIS (%):", edtAliq_Pis, 8},
                          {"COFINS (%):", edtAliq_Cofins, 8}}),
                 EmLinha({{"Nat. Receita:", edtNatRecPisCof}, {"", edtNatRecPisCofDesc}, edtCestaBasica})});
}

void TFormRegEstoque::montaAbaEstoque()
{
    // No member points to the edits made this way. The base form saves them by their object names,
    // so renaming one would cut it off from its column.
    const auto codigo = [this](const QString& nome) { return cria<TEditDigitos>(nome, 6); };
    const auto codAux = [](TAlignEdit* edit) {
        // Dropping the first three letters of the object name gives the column: edtCodAux1 becomes
        // CodAux1, whose description in estoque supplies the label.
        return ItemDeTela(DescreveCampo("estoque", edit->objectName().mid(3)).rotulo + u':', edit);
    };
    // Supplier and maker are looked up in the same table, so one filter serves both.
    const Sql fornecedores = FiltroDeFabricantes();
    // The block around supplier and maker is hidden when both settings are off, so that no empty
    // row is left. With one of them on it shows, and the inner blocks decide which of the two
    // appears.
    AdicionaAba(abas, "Estoque",
                {EmLinha({{"Mínimo:", edtQuantM, 9},
                          {"Máximo:", edtQuantMax, 9},
                          {"Peso Líquido:", edtPesoL, 9},
                          {"Peso Bruto:", edtPesoB, 9},
                          soCom(est_MultiploAtivo(),
                                {{"Múltiplo:", edtMultiplo, 8},
                                 criaBotao("btnMultiplo", "?", [] { Alo("Deixe igual a zero para desconsiderar."); })}),
                          {"Consumo (dias):", edtTpConsumo}}),
                 soCom(tConfig::EstInfoFornecItem() || tConfig::EstInfoFabricItem(),
                       {soCom(tConfig::EstInfoFornecItem(),
                              {comNome("Fornecedor:", codigo("edtFornec"), Dados::tPessoa, fornecedores)}),
                        soCom(tConfig::EstInfoFabricItem(),
                              {comNome("Fabricante:", codigo("edtFabric"), Dados::tPessoa, fornecedores)})}),
                 EmLinha({comNome("Similares:", codigo("edtSimilar"), Dados::tSimilar),
                          soCom(tConfig::EstInfoLoc(), {comNome("Local:", edtLocal, Dados::tLocais)})}),
                 soCom(tConfig::EstCodAux(), {codAux(edtCodAux1), codAux(edtCodAux2), codAux(edtCodAux3)}),
                 soCom(!tConfig::EstNoBalanca(),
                       {edtBalanca, {"Validade na etiqueta (dias):", edtBalancaVal}, edtFlag_ComparaPeso}),
                 EmLinha({boxLote, boxSituacao, boxSituacaoCompra})});
}

void TFormRegEstoque::montaAbaOutros()
{
    const auto codigo = [this](const QString& nome, int digitos) { return cria<TEditDigitos>(nome, digitos); };
    // Both ledger accounts differ just in label and object name; the nine digits and the table are
    // fixed here.
    const auto conta = [&](const QString& rotulo, const QString& nome) {
        return comNome(rotulo, codigo(nome, 9), Dados::tPlanoContaContabil);
    };
    // The service is looked up in the product table itself, narrowed to the service kind; without
    // that filter, goods could be linked as a service.
    AdicionaAba(
        abas, "Outros",
        {EmLinha({edtDescItem, edtDescPlano, edtComissionado, edtprodweb}),
         soCom(tConfig::EstArtigo(),
               {comNome("Artigo:", codigo("edtArtigo", 4), Dados::tArtigo),
                comNome("Linha:", codigo("edtLinha", 4), Dados::tLinha),
                comNome("Coleção:", codigo("edtColecao", 4), Dados::tColecao)}),
         soCom(ConfigLigada("SELINK"),
               {comNome("Serviço:", codigo("edtSeLink", 6), Dados::tEstoque, Sql("tipo = $1", {TipoDeItem::servico}))}),
         EmLinha({conta("Conta Entrada:", "edtPlanoContaEnt"), conta("Conta Saída:", "edtPlanoContaSaida")}),
         EmLinha({{"Código ANP:", edtCodANP}, {"Descrição ANP:", edtDescANP}}),
         EmLinha({{"GLP:", edtpGLP, 11},
                  {"GLGNn:", edtPGNn, 11},
                  {"GLGNi:", edtPGNi, 11},
                  {"Valor de Partida:", edtVlPart, 11}})});
}

QLayout* TFormRegEstoque::montaSaldos()
{
    lblVerSaldoEstoque = criaBotao(
        "lblVerSaldoEstoque", "Ver Saldo", [this] { est_ExibeSaldos(codigoAtual()); }, Qt::Key_F9);
    TBotao* btnAvulso = criaBotao(
        "btnAvulso", "Balanço", [this] { btnAvulsoClick(); }, Qt::CTRL | Qt::Key_B);
    // Either setting alone is enough to hide it: it shows only where stock is kept neither by lot
    // nor by size and colour.
    btnAvulso->setVisible(!tConfig::EstLote() && !tConfig::EstGradeCor());
    // Listed among the tools so that AtualizarFuncoes blocks it while a record is being edited.
    m_ferramentas << btnAvulso;
    QBoxLayout* atalhos = EmColuna({comoAtalho(lblVerSaldoEstoque), comoAtalho(btnAvulso)});
    QBoxLayout* avisos = EmColuna({edtGrupo, edtCurvaABC, edtPromocao});
    for (TRotulo* aviso : {edtGrupo, edtCurvaABC, edtPromocao}) {
        DefinePapel(aviso, "rotulo");
        // With the width ignored, a long group or promotion text is cut instead of widening the
        // form. The stretch of 1 given to this column below hands it the space left over in the
        // row.
        aviso->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);
    }
    DefineEstado(edtCurvaABC, "sinal", "positivo");
    for (QBoxLayout* coluna : {atalhos, avisos}) {
        coluna->setSpacing(0);
        coluna->setAlignment(Qt::AlignBottom);
    }
    QBoxLayout* linha = EmLinha({{"Qt. Loja:", edtQtl, 10}, {"Qt. Depósito:", edtQtd, 10}, atalhos});
    linha->addLayout(avisos, 1);
    return linha;
}

void TFormRegEstoque::ocultaOQueNaoSeUsa()
{
    // The settings are read once, as the form is built, so a change in them shows in the next form
    // opened. Hiding does not clear a control, which is why colunasSemEdit tests the lot setting
    // again.
    const std::pair<QWidget*, bool> controles[] = {
        {edtDescResumo, ConfigLigada("ESTDESCRESUMIDO")},
        {edtTpConsumo, tConfig::EstCtrlConsumoItem()},
        {boxLote, tConfig::EstLote()},
        {edtComissionado, tConfig::UsaVendedor()},
        {edtComissao, tConfig::EstComissaoItem()},
        {edtDescPlano, tConfig::ModoAtacado() || tConfig::EcfPlanoVeAtivo()},
        {edtDescItem, tConfig::PdvDescMaxItem() > 0},
        {getIndexadorPesoL, false},
    };
    for (const auto& [controle, emUso] : controles)
        controle->setVisible(emUso);
}

void TFormRegEstoque::ligaEventos()
{
    ligaBusca(Dados::tSubgrupo, {{"codigo", edtSubgrupo}, {"nome", edtNomeSub}});
    // The group is not typed: it follows from the subgroup, so its text is worked out again
    // whenever that field is left.
    aoSair(edtSubgrupo, [this] { edtGrupo->setText(TextoDoGrupo(BancoCentral(), edtSubgrupo->inteiro())); });
    aoSair(edtUN, [this] {
        // Minimum and maximum are quantities in the product's unit, so both take the number of
        // decimals that the unit allows.
        for (TEditNum* quant : {edtQuantM, edtQuantMax})
            quant->SetDecimais(est_CasasDecimaisUnidade(edtUN->text()));
    });
    // Only what is typed proposes it: the user may untick the box, and a copy has its source's.
    aoSinal(edtUN, &QLineEdit::textEdited, [this] { propoeBalanca(); });
    // Asked only for "KG": with any other unit propoeBalanca would untick a box that the user had
    // ticked by hand, just because a barcode was typed.
    aoSinal(getCodbar, &QLineEdit::textEdited, [this] {
        if (edtUN->texto() == "KG")
            propoeBalanca();
    });
    // Judged on leaving and not at each key: deleting 3004 back to 300 to correct it would already
    // count as no longer a medicine and untick the lot box.
    aoSair(edtCodNcm, [this] { propoePeloNcm(); });
    ligaBusca(Dados::tEstGen, {{"codigo", edtEstgen}, {"nome", edtEstgenNome}});
    ligaBusca(Dados::tAliquota, destinosDaAliquota());
    ligaBusca(Dados::tPisCof, destinosDoPisCof());
    ligaBusca(Dados::tIndexador,
              {{"codigo", edtIndexador},
               {"nome", edtIndexadorNome},
               {"valor", edtIndexadorValor},
               {"pesol", getIndexadorPesoL}});

    for (QWidget* campo : QWidgetList{edtCusto, edtVenda, edtComissao, edtCustoFixo, edtLucro, edtFatorc})
        aoSair(campo, [this] { edtCustoExit(); });
    // A read-only field can still be entered, unlike a disabled one, so this is where the user
    // learns why typing has no effect.
    aoEntrar(edtCusto, [this] {
        if (editando() && edtCusto->isReadOnly())
            Status("O custo vem das compras, e seu usuário não tem permissão de corrigi-lo aqui.");
    });
    // The net weight is on another tab, but leaving it calls the same calculation as the indexer's
    // own fields.
    for (QWidget* campo : QWidgetList{edtIndexador, edtPesoL, edtVarCompra, edtFatorCusto})
        aoSair(campo, [this] { edtVarCompraExit(); });
    for (QWidget* campo : QWidgetList{edtAliquota, edtPisCof})
        aoSair(campo, [this] { verificaLucroAtu(); });
    aoSair(edtPisCof, [this] { exibeNatureza(); });
    aoSair(edtNatRecPisCof, [this] { edtNatRecPisCofExit(); });
    dica(edtCodANP, "No botijão vendido por unidade, deixe em branco: só vai na NF-e com CFOP de combustível.");
    aoSair(edtCodANP, [this] {
        // An empty code passes, and so does one of nine digits; 1 to 8 digits are refused. More
        // cannot be typed, since the control stops at nine.
        if (const qsizetype digitos = edtCodANP->texto().size(); digitos > 0 && digitos < 9)
            recusa(edtCodANP, "Código ANP deve conter 9 digitos.");
    });

    aoEntrar(edtPisCof, [this] {
        // Waits for the user to reach the field, so a product whose PIS/COFINS was not visited
        // keeps its 0, and a code already there is not replaced.
        if (edtPisCof->inteiro() == 0 && m_pisCofPadrao > 0) {
            edtPisCof->SetInteiro(m_pisCofPadrao);
            // Qt clears an edit's modified mark when its text is set by code. Setting it again
            // makes the default count as something typed.
            edtPisCof->setModified(true);
        }
    });
    aoEntrar(edtCodNcm, [this] {
        // Goes only into an empty field, so it does not replace an NCM already there. When the
        // field is left, propoePeloNcm judges it like a typed one.
        if (!NcmCopiado.isEmpty() && edtCodNcm->texto().isEmpty())
            edtCodNcm->setText(NcmCopiado);
    });
    aoMudar(boxTipo, [this] {
        CheckEmbLink();
        verificaLucroAtu();
    });
    aoMudar(edtTribSai, [this] { edtTribSaiClick(); });
    // This signal comes from the user's click and not from setChecked, so loading a record does
    // not run it. Unticking the scale also clears the comparison, which would otherwise stay
    // ticked in a disabled box.
    aoSinal(edtBalanca, &QCheckBox::clicked, [this] {
        edtFlag_ComparaPeso->setEnabled(edtBalanca->isChecked());
        if (!edtBalanca->isChecked())
            edtFlag_ComparaPeso->setChecked(false);
    });
}
