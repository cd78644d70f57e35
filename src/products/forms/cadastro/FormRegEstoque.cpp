/*
 * Takes a product record through inclusion, editing, saving and deletion, by overriding the hooks
 * and commands of the base registry form. An inclusion starts from defaults, then takes either the
 * data waiting in a file or a barcode asked of the user. A save checks the controls, fills in the
 * columns that the base does not save, writes the child rows and then opens the dialogs that a new
 * product or price calls for. The steps speak to each other through members, so their order
 * counts: the price flag set while validating is used to prepare the record, and again after the
 * post.
 */
#include "products/forms/cadastro/FormRegEstoque.h"

#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/Sessao.h"
#include "core/fiscal/SituacaoTributaria.h"
#include "core/fiscal/TipoDeItem.h"
#include "core/forms/FormPedeTexto.h"
#include "platform/Formatos.h"
#include "products/forms/cadastro/FormRegEstoqueCodbar.h"
#include "products/forms/cadastro/FormsDeTributos.h"
#include "products/precos/PrecificacaoDoItem.h"
#include "stock/Estoque.h"
#include "stock/GradeCor.h"
#include "stock/PrecoDoCodBarras.h"
#include "stock/Precos.h"
#include "stock/ProdutosLidos.h"
#include "stock/TelasDeProdutos.h"

#include <QFileInfo>

TFormRegEstoque::TFormRegEstoque(const TelaCadastroProduto& pedido)
    : TFormReg("Cadastro de Produtos", Dados::tEstoque, pedido.codigo)
    , ArquivoCadastroInicial(pedido.ArquivoCadastroInicial)
    , m_pisCofPadrao(PisCofPadrao(BancoCentral()))
{
    setWindowTitle("Estoque");
    montaAbaGeral();
    montaAbaTributacao();
    montaAbaEstoque();
    montaAbaOutros();
    monta({EmLinha({EmColuna({montaCabecalho(), abas, montaSaldos()}), montaFerramentas()})});
    // F11 is the barcodes' key here.
    mRegLog->hide();
    // The base's log button is hidden but still does the work: this one clicks it, under Ctrl+F11,
    // and AtualizarFuncoes copies its enabled state.
    btnLog = criaBotao(
        "btnLog", "Histórico", [this] { mRegLog->click(); }, Qt::CTRL | Qt::Key_F11);
    btnLog->setFocusPolicy(Qt::NoFocus);
    // Inserted at the navigator's own index, so it lands just before it. The cast requires the
    // title panel to keep a box layout.
    static_cast<QBoxLayout*>(pnlTitulo->layout())->insertWidget(pnlTitulo->layout()->indexOf(pnlNavigator), btnLog);
    ocultaOQueNaoSeUsa();
    ligaEventos();
    SetTamanho(1016, 680);
}

void TFormRegEstoque::ProcBeforeIns()
{
    SetFiltro({});
    // A picture chosen for an earlier record and not saved must not reach the new product.
    m_fotoEscolhida.clear();
}

void TFormRegEstoque::ProcIns()
{
    for (TCombo* combo : {boxTipo, edtTribSai, edtOrigem, edtIAT})
        combo->setCurrentIndex(0);
    ComboBoxLocate(edtIPPT, "Terceiros");
    // Forgets what the previous product's NCM said. With both flags false, the first NCM of a
    // medicine or a book counts as a change and gets its proposal.
    m_medicamento = m_livro = false;
    edtUN->setText("UN");
    edtFatorc->SetValor(1);
    for (QCheckBox* caixa : {edtComissionado, edtDescItem, edtDescPlano})
        caixa->setChecked(true);
    aplicaDireitos();

    const auto inicial = ConsomeCadastroInicial(ArquivoCadastroInicial);
    if (inicial)
        preencheDoArquivo(*inicial);
    else
        getCodbar->setText(pedeCodBarras());
    // Without a file the user has just been asked, so even an empty answer settles the matter;
    // with a file, only an EAN that came in it does.
    m_codBarrasInformado = !inicial || !inicial->ean.isEmpty();
    edtCustoExit();
    // Taken last, so that the defaults and the incoming data do not pass for changes made by the
    // user.
    m_colunasIniciais = colunasSemEdit();
}

// The order matters: the unit and the barcode are in place before propoeBalanca reads them, and
// the NCM and the taxation before propoePeloNcm, which may replace the taxation.
void TFormRegEstoque::preencheDoArquivo(const CadastroInicial& inicial)
{
    edtNome->setText(inicial.nome);
    edtCodNcm->setText(inicial.codNcm);
    edtCodCest->setText(inicial.codCest);
    // A code missing from the list gives -1 and leaves the first item, which ProcIns selected.
    if (const auto tributo = SituacaoTributaria::todas.indexOf(inicial.icmsSai); tributo >= 0)
        edtTribSai->setCurrentIndex(int(tributo));
    ComboBoxLocate(edtOrigem, QString::number(inicial.origem));
    if (!inicial.un.isEmpty())
        edtUN->setText(inicial.un);
    edtEstgen->setText(inicial.estGen.isEmpty() ? "0" : inicial.estGen);
    PreencheBusca(Dados::tEstGen, {{"codigo", edtEstgen}, {"nome", edtEstgenNome}});
    getCodbar->setText(inicial.ean);
    propoeBalanca();
    propoePeloNcm();
    // The number of decimals comes from this very cost and is set before the value goes in.
    edtCusto->SetDecimais(est_CasasDoCusto(inicial.custo));
    edtCusto->SetValor(inicial.custo);
    edtFatorc->SetValor(FatorDaEmbalagem(inicial.fatorC));
    // Only a warning: unlike pedeCodBarras, which asks again, this leaves the barcode in its
    // field, and ValidaProduto receives it when the product is saved.
    avisaSeEmUso(inicial.ean);
    FocusPrin();
}

/// Goods sold by the kilo are weighed, unless they have a barcode, which is a packet's and which a scale item loses.
void TFormRegEstoque::propoeBalanca()
{
    // "KG" without a barcode ticks the box; "KG" with one, or "UN", unticks it. That would also
    // undo a tick made by hand, so callers choose when to ask.
    if (modo() == ModoDoCadastro::Inclusao && !tConfig::EstNoBalanca())
        edtBalanca->setChecked(edtUN->texto() == "KG" && getCodbar->texto().isEmpty());
}

/// Medicines have lots, which each receipt then asks for, and books are exempt. Nothing changes while the NCM goes on
/// saying the same, so what the user chose stays.
void TFormRegEstoque::propoePeloNcm()
{
    if (modo() != ModoDoCadastro::Inclusao)
        return;
    const QString ncm = edtCodNcm->texto(), posicao = ncm.left(4);
    // Stores the new answer and tells whether it differs from the last. Where lots are in use,
    // going from an NCM under 2203 to one under 3004 gives true for medicines; going on to 3003
    // gives false, so a lot box unticked meanwhile stays unticked.
    const auto mudou = [](bool& antes, bool agora) { return std::exchange(antes, agora) != agora; };
    const bool medicamento = tConfig::EstLote() && QStringList{"3002", "3003", "3004"}.contains(posicao);
    const bool livro = PegaFilialAtual().isSimplesNacional() && posicao == "4901";
    if (mudou(m_medicamento, medicamento))
        boxLote->setChecked(medicamento);
    const auto tributacao = [](const QString& letra) { return int(SituacaoTributaria::todas.indexOf(letra)); };
    const int isento = tributacao(SituacaoTributaria::isenta), tributado = tributacao(SituacaoTributaria::tributada);
    // Only the opposite value is replaced: becoming a book turns taxed into exempt, ceasing to be
    // one turns exempt into taxed, and a third choice stands. mudou comes first in the test so
    // that the flag is updated whatever the combo holds.
    if (mudou(m_livro, livro) && edtTribSai->currentIndex() == (livro ? tributado : isento))
        edtTribSai->setCurrentIndex(livro ? isento : tributado);
}

// Repeats until the code has no owner. Cancelling becomes an empty text and goes through the same
// test as a typed code.
QString TFormRegEstoque::pedeCodBarras()
{
    while (true) {
        const QString codigo =
            PedeTexto("Informe o Código de Barras a ser cadastrado:").value_or("").trimmed().toUpper();
        if (!avisaSeEmUso(codigo))
            return codigo;
    }
}

bool TFormRegEstoque::avisaSeEmUso(const QString& codBarras)
{
    const auto dono = est_ProdutoLido(BancoCentral(), {.codBarras = codBarras});
    if (dono)
        Alo("Código de Barras já cadastrado no item " + QString::number(dono->codigo) + u'.' + dono->nome + u'.');
    return dono.has_value();
}

void TFormRegEstoque::ProcAfterEdit()
{
    m_fotoEscolhida.clear();
    // The starting point for alterado. Without it, these columns would be compared with those of a
    // record handled earlier.
    m_colunasIniciais = colunasSemEdit();
    aplicaDireitos();
    // Where costs are kept by branch, prices are not edited here. This comes after aplicaDireitos,
    // which could otherwise enable the margin again.
    if (tConfig::CompraCustoPorFilial())
        AcessarEnabled({edtVenda, edtCusto, edtCustoFixo, edtLucro}, false);
}

void TFormRegEstoque::aplicaDireitos()
{
    edtLucro->setEnabled(PodeAlterarMargem());
    edtLocal->setEnabled(UsuarioTemAcesso("nEstAlterarLocal"));
}

void TFormRegEstoque::ProcAoIniciarF7()
{
    if (!tConfig::EstCodAux() || !ConfigLigada("EstCodAuxAlertRepeat"))
        return;
    TFormRegEstoque_CriticaCodAuxRepetido critica(codigoAtual(),
                                                  {edtCodAux1->texto(), edtCodAux2->texto(), edtCodAux3->texto()});
    if (critica.EmUso())
        critica.exibe();
}

// When there is an alert about the cost, it takes the place of the base's question, but only if
// the price differs from the stored one, or from 0 in a new product. With a cost of 12.00 and a
// stored price of 10.00, leaving 10.00 brings the usual question, while typing 9.00 brings the
// alert.
bool TFormRegEstoque::confirmaF7()
{
    const Currency venda = edtVenda->Valor();
    const QString alerta = VendaAbaixoDoCusto(venda, edtCusto->Valor());
    if (alerta.isEmpty() || venda == (registro() ? (*registro())["venda"].valor() : 0))
        return TFormReg::confirmaF7();
    return PerguntaDefNao(alerta + "\nConfirma operação realizada neste registro?");
}

void TFormRegEstoque::ProcSetValueFields()
{
    try {
        ValidaProduto(BancoCentral(),
                      {.codigo = registro() ? codigoAtual() : 0,
                       .un = edtUN->texto(),
                       .multiplo = edtMultiplo->Valor(),
                       .quantM = edtQuantM->Valor(),
                       .quantMax = edtQuantMax->Valor(),
                       .balanca = edtBalanca->isChecked(),
                       .lote = boxLote->isChecked(),
                       .codAnp = edtCodANP->texto(),
                       .descAnp = edtDescANP->texto(),
                       .pGlp = edtpGLP->Valor(),
                       .pGnn = edtPGNn->Valor(),
                       .pGni = edtPGNi->Valor(),
                       .vlPart = edtVlPart->Valor(),
                       .codBarras = getCodbar->texto()});
    } catch (const CampoRecusado& erro) {
        // The exception names the refused column, and this map finds the control to point at. A
        // column not listed here falls back to the product's name.
        const QMap<QString, QWidget*> controles{{"multiplo", edtMultiplo}, {"quantm", edtQuantM}, {"un", edtUN},
                                                {"descanp", edtDescANP},   {"pglp", edtpGLP},     {"vlpart", edtVlPart},
                                                {"lote", boxLote},         {"ean", getCodbar}};
        recusa(controles.value(erro.coluna, edtNome), erro.mensagem());
    }
    VerificaEdits({edtNome});
    if (tConfig::EstIndexador() && edtIndexador->inteiro() == 0)
        recusa(edtIndexador, "Favor informar o campo \"Cód.Indexador\".");
    // Needs the price from before the save, so it is worked out while registro() still holds it. A
    // new product is compared with 0: one priced 5.00 counts as changed, one left at 0 does not.
    m_precoMudou = edtVenda->Valor() != (registro() ? (*registro())["venda"].valor() : 0);
}

/// The columns whose controls the base form does not save by their names.
QMap<QString, QString> TFormRegEstoque::colunasSemEdit() const
{
    // Where lots are switched off the box is hidden: a stored product stays as it is, and a copy is not kept by lot.
    const bool porLote = boxLote->isChecked() && (tConfig::EstLote() || modo() != ModoDoCadastro::Inclusao);
    QMap<QString, QString> colunas{
        {"tipo", tipoDoItem()},
        {"cesta_basica", edtCestaBasica->isChecked() ? "1" : "0"},
        {"situacao", boxSituacao->isChecked() ? SituacaoProduto::inativo : SituacaoProduto::ativo},
        {"situacaocompra", boxSituacaoCompra->isChecked() ? SituacaoProduto::inativo : SituacaoProduto::ativo},
        {"lote", porLote ? "1" : "0"}};
    // With nothing selected the column stays out of the map, so ProcBeforePost does not write an
    // empty taxation over the stored one.
    if (edtTribSai->currentIndex() >= 0)
        colunas["icms_sai"] = fisco_CheckCodTributo(edtTribSai->currentText());
    return colunas;
}

void TFormRegEstoque::ProcBeforePost()
{
    // These values go in first, so that PreparaFichaDoProduto works on a record that already has
    // them.
    for (const auto& [coluna, valor] : colunasSemEdit().toStdMap())
        ficha().define(coluna, valor);
    PreparaFichaDoProduto(BancoCentral(), ficha(), m_precoMudou);
    // Needs the flag both on and altered in this save, so a product that was already weighed does
    // not bring the label check back.
    m_passouAPesar = ficha()["balanca"].logico() && ficha().alteradas().contains("balanca");
}

void TFormRegEstoque::ProcGravaFilhos()
{
    m_comCodBarras = !getCodbar->texto().isEmpty();
    GravaFilhosDoProduto(BancoCentral(), ficha(), getCodbar->texto());
}

void TFormRegEstoque::ProcAfterPost(ModoDoCadastro gravado)
{
    m_gravado = gravado;
    NcmCopiado.clear();
    // Emptied at once, so that neither the early return nor an exception below leaves this picture
    // for another record.
    const QString foto = std::exchange(m_fotoEscolhida, {});
    if (gravado == ModoDoCadastro::Consulta)
        return;

    const int produto = codigoAtual();
    const bool novo = gravado == ModoDoCadastro::Inclusao;
    if (novo && GradeCorDaReferencia::podeAtribuir())
        exibirConfGradeCor(produto);
    if (novo && tConfig::ModoAtacado())
        TFormRegEst_CfopAtacado(produto).exibe();
    // A new product goes on even when its price is 0, a case in which m_precoMudou is false.
    if (novo || m_precoMudou)
        acompanhaNovoPreco();
    // Said before these windows, it would be forgotten after them.
    const bool incompleto = AvisaSeFaltaNcm(BancoCentral(), produto);
    if (m_passouAPesar)
        AvisaSeNaoCabeNaEtiqueta(produto);
    // Without a chosen picture the path is empty and does not exist, so nothing happens; the same
    // goes for a file removed since it was picked. The picture waits for the post because it is
    // stored under the product's code.
    if (QFileInfo::exists(foto)) {
        GravaFotoDoProduto(produto, foto);
        imgFoto->CarregaImagem(produto);
    }
    // The next inclusion doesn't begin: what this product lacks would be typed there.
    if (novo && incompleto)
        throw Abortado();
}

/// A sack's barcode, scanned for goods sold by the kilo, would sell one kilo.
void TFormRegEstoque::avisaDaMedida()
{
    const QString un = edtUN->texto();
    // Read and cleared before the unit is looked at, so a product in UN saved with a barcode
    // leaves no warning behind for a later price change.
    if (!std::exchange(m_comCodBarras, false) || !QStringList{"KG", "M", "MT", "M2"}.contains(un))
        return;
    MsgAtencao("Cada leitura do código de barras vende 1 " + un
               + ".\nSe ele é de um saco, de uma caixa ou de um rolo, tecle Ctrl+E na próxima tela e informe em "
                 "\"Fator\" quanto vem nele.");
}

void TFormRegEstoque::acompanhaNovoPreco()
{
    if (tConfig::AtTabPreco())
        btnTabprecoClick();
    if (tConfig::EstEmbalagemPorItem()) {
        // The packagings' differences follow the new price before their window opens. With costs
        // by branch the price field is locked in an edit, so nothing is passed on from it.
        if (!tConfig::CompraCustoPorFilial())
            est_AtualizaDifVendaEmbalagens(BancoCentral(), codigoAtual(), edtVenda->Valor());
        avisaDaMedida();
        btnF11Click();
    }
}

void TFormRegEstoque::mF7Click()
{
    NcmCopiado.clear();
    // Reset before the base runs. Finding Edicao afterwards then proves that this very call
    // reached ProcAfterPost with an edit, and not an earlier one.
    m_gravado = ModoDoCadastro::Consulta;
    TFormReg::mF7Click();
    if (m_gravado == ModoDoCadastro::Edicao) {
        // The dialogs that followed the new price may have changed the product again.
        if (m_precoMudou && (tConfig::AtTabPreco() || tConfig::EstEmbalagemPorItem())) {
            // What the save wrote in the status bar is put back, in case the refresh writes over
            // it.
            const QString salvo = BarraStatus->text();
            btnRefreshClick();
            Status(salvo);
        }
        ofereceSimilares();
    }
}

// Offered after a saved edit whether or not the price changed. The conditions stop at the first
// that fails, so no price is passed on without both the yes and the user's confirmation.
void TFormRegEstoque::ofereceSimilares()
{
    const int similares = est_ContaSimilares(BancoCentral(), codigoAtual());
    if (similares > 0
        && PerguntaSimNao(
            "O item selecionado possui " + QString::number(similares)
                + " produtos similares. \n Gostaria de alterar seus preços também?!\nTodos passarão a custar R$ "
                + CurrToStr2(edtVenda->Valor()) + ".",
            similares + 1)
        && ConfirmaOperacaoUsuario())
        RepassaPrecoAosSimilares(BancoCentral(), codigoAtual(), edtVenda->Valor());
}

void TFormRegEstoque::ProcAfterDelete(int codigo)
{
    ExcluiFilhosDoProduto(BancoCentral(), codigo);
}

/// Enter in the name passes over a barcode that is settled: selected there, it would give way to the next thing typed.
void TFormRegEstoque::passaAoProximoCampo()
{
    if (modo() == ModoDoCadastro::Inclusao && m_codBarrasInformado && focusWidget() == edtNome)
        Foca(edtSubgrupo);
    else
        TFormReg::passaAoProximoCampo();
}

void TFormRegEstoque::AtualizarFuncoes()
{
    // Has to come first: the lines below adjust what the base has set, and the log button copies
    // the state of the base's own.
    TFormReg::AtualizarFuncoes();
    const bool incluindo = modo() == ModoDoCadastro::Inclusao;
    AcessarEnabled(m_ferramentas, !editando());
    btnF11->setEnabled(!incluindo);
    btnLog->setEnabled(mRegLog->isEnabled());
    getCodbar->setVisible(incluindo);
    // Covers changes of mode and of record; a click on the scale box itself is handled in
    // ligaEventos.
    edtFlag_ComparaPeso->setEnabled(editando() && edtBalanca->isChecked());
}

void TFormRegEstoque::mF2Click()
{
    // Cleared so that the product picked cannot be one that a filter in force leaves out.
    SetFiltro({});
    // Services share this table with goods, so they are kept out of the search.
    if (const auto produto = EscolheRegistro(Dados::tEstoque, {.filtro = Sql("tipo <> $1", {TipoDeItem::servico})}))
        localiza((*produto)["codigo"].inteiro());
}

bool TFormRegEstoque::alterado() const
{
    // The base does not know of these columns or of the picture. Without the first two tests, an
    // edit that only inactivates the product or picks a photo would pass for unchanged.
    return colunasSemEdit() != m_colunasIniciais || !m_fotoEscolhida.isEmpty() || TFormReg::alterado();
}
