/*
 * Runs the purchase receipt window: it starts or loads a receipt, lets its header, lines and
 * totals be edited, then checks and stores it. Data reaches the controls through mostra and comes
 * back through recebimento, which lays the controls' values over m_compra. Adding, editing or
 * deleting a line ends in ajustaTotais, which brings the totals up to date. Saving goes from
 * SalvarLancamento to conferido, then to GravaRecebimento and, when finalizing, to aposFinalizar.
 * A refused check leaves by exception, so the steps after it do not run.
 */
#include "purchasing/forms/recebimento/FormCompraRecebimento.h"

#include "core/Caminhos.h"
#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/Motivo.h"
#include "core/Telas.h"
#include "core/forms/FormConsulta.h"
#include "core/forms/FormPedeTexto.h"
#include "core/forms/Retrato.h"
#include "finance/forms/cliente/FormRegCliente.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"
#include "purchasing/forms/FormCompraPrecificacao.h"
#include "purchasing/forms/FormCompraRecebtoPagar.h"
#include "purchasing/forms/recebimento/FormCompraRecebimento_AlteraTributos.h"
#include "purchasing/forms/recebimento/FormCompraRecebtoEditarItens.h"
#include "purchasing/forms/recebimento/FormCompraRecebtoPedido.h"
#include "purchasing/recebimento/Conferencia.h"
#include "purchasing/recebimento/Entrada.h"
#include "purchasing/recebimento/Leitura.h"
#include "purchasing/recebimento/Pedido.h"
#include "stock/Produtos.h"

#include <QScopedValueRollback>

TFormCompraRecebimento::TFormCompraRecebimento(int compra)
    : TFormPadrao("Módulo de Compras - Lançamento de Itens")
    , m_aberta(compra)
{
    setWindowTitle("Recebimento de Compras");
    // Kept in a member, like pnlButton, because habilita later enables or disables the whole panel
    // through it.
    pnlTop = montaCabecalho();
    montaGrade();
    pnlButton = montaTotais();
    DefinePapel(lblCA, "alerta");
    lblCA->hide();
    monta({lblCA, pnlTop, gridItens, pnlButton, montaTotalizadores()});
    pnlTitulo->layout()->addWidget(lblPosicao);
    pnlCorpo->layout()->setSpacing(6);
    montaComandos();
    SetTamanho(1280, 860);
}

void TFormCompraRecebimento::FormShow()
{
    m_aberta > 0 ? carrega(m_aberta) : Novo();
}

bool TFormCompraRecebimento::FormCloseQuery()
{
    return !temOQuePerder() || PerguntaDefNao("Deseja abandonar o lançamento?");
}

// A stored purchase is compared with the snapshot that carrega took. A new one counts only by its
// lines, so a header typed without lines is left without a question.
bool TFormCompraRecebimento::temOQuePerder() const
{
    return m_aberta > 0 ? retrato() != m_aoAbrir : !gridItens->Vazia();
}

QStringList TFormCompraRecebimento::retrato() const
{
    QWidgetList controles = ControlesEmOrdem(pnlCorpo);
    // The key's control is replaced by chave(), because edtChaveNfeEnter may fill it with a mere
    // beginning. Read as plain text, that would make a visit to the field look like a change.
    controles.removeOne(edtChaveNfe);
    QStringList valores = Retrato(controles) << edtChaveNfe->chave();
    for (const ItemDeCompra& item : gridItens->linhas()) {
        valores << item.descComp << item.motivoDeson << item.cstVenda << QString::number(item.aliqVenda)
                << TextoDasPartes(item.partes);
    }
    return valores;
}

Recebimento TFormCompraRecebimento::recebimento() const
{
    // Starts from m_compra so that the supplier, the code, the position and the proposed totals
    // survive; the controls and the grid then overwrite the rest.
    Recebimento compra = m_compra;
    compra.pedido = edtPedido->inteiro();
    // The first two characters are the model's code: "55 - NF-e" gives "55".
    compra.modelo = edtTipoNota->currentText().left(2);
    compra.numero = edtNumero->inteiro();
    compra.serie = edtSerie->texto();
    compra.emissao = edtEmissao->Data();
    compra.dtEntrada = edtDtEntrada->Data();
    // The list is in code order from 1, so the first entry, index 0, gives 1 and the third gives
    // 3.
    compra.crt = edtCRT->currentIndex() + 1;
    compra.chave = edtChaveNfe->chave();
    compra.pagto = CodigoDoCombo(boxFormaPagto);
    compra.estoque = CodigoDoCombo(boxEstoque);
    compra.obs = edtObs->texto();
    for (const Total& total : m_totais)
        compra.declarado.*total.campo = total.declarado->Valor();
    compra.icmsRet = edtIcmsRet->Valor();
    compra.freteC = edtFreteC->Valor();
    compra.outrosCustos = edtOutrosCustos->Valor();
    compra.rateioFrete = CodigoDoCombo(BoxRateioFreteC);
    compra.naoAtualizaCusto = BoxAtuCustoItens->isChecked();
    compra.naoAtualizaEstoque = boxAtuEstoque->isChecked();
    compra.itens = gridItens->linhas();
    return compra;
}

void TFormCompraRecebimento::mostra(const Recebimento& compra)
{
    m_compra = compra;
    // The grid alone owns the lines from here on. A second copy in m_compra would go stale at the
    // first edit, and recebimento takes them from the grid.
    m_compra.itens.clear();
    edtPedido->SetInteiro(compra.pedido);
    // Undoes the locks left by an earlier receipt or a copied order. A caller that needs a lock
    // must set it after mostra, as carrega does.
    edtPedido->setReadOnly(false);
    edtFornec->setReadOnly(false);
    mostraFornecedor();
    ComboBoxLocate(edtTipoNota, compra.modelo);
    edtNumero->SetInteiro(compra.numero);
    edtSerie->setText(compra.serie);
    edtEmissao->SetData(compra.emissao);
    edtDtEntrada->SetData(compra.dtEntrada);
    SetCodigoDoCombo(edtCRT, QString::number(compra.crt));
    edtChaveNfe->setText(compra.chave);
    SetCodigoDoCombo(boxFormaPagto, compra.pagto);
    SetCodigoDoCombo(boxEstoque, compra.estoque);
    edtObs->setText(compra.obs);
    mostraTotais(compra);
    edtIcmsRet->SetValor(compra.icmsRet);
    edtFreteC->SetValor(compra.freteC);
    edtOutrosCustos->SetValor(compra.outrosCustos);
    SetCodigoDoCombo(BoxRateioFreteC, compra.rateioFrete);
    BoxAtuCustoItens->setChecked(compra.naoAtualizaCusto);
    // A box that is already ticked stays visible even when the configuration would hide it, so
    // that its effect on the receipt can be seen.
    BoxAtuCustoItens->setVisible(compra.naoAtualizaCusto || tConfig::CompraOpAtuCusto());
    boxAtuEstoque->setChecked(compra.naoAtualizaEstoque);
    // This right is granted by being listed. A tick that is there shows to everybody.
    boxAtuEstoque->setVisible(compra.naoAtualizaEstoque || !UsuarioTemAcesso("nComprasBloqNaoAtuEst"));
    gridItens->DefineLinhas(compra.itens);
    lblPosicao->setText(compra.codigo ? "Posição: " + TextoDoCodigo("compra", "posicao", compra.posicao) : QString());
    lblPosicao->setVisible(compra.codigo != 0);
    edtTipoNotaClick();
    habilita();
    // Comes last because it reads the whole receipt back from the controls and the grid, which
    // must be filled by then.
    AtualizaCalculo();
}

void TFormCompraRecebimento::mostraFornecedor()
{
    const tPessoa& fornecedor = m_compra.fornecedor;
    edtFornec->SetInteiro(fornecedor.codigo);
    edtNome->setText(fornecedor.nome);
    edtCNPJ->setText(fornecedor.cpfCgc);
    getInscEst->setText(fornecedor.inscEstRg);
    edtEndereco->setText(fornecedor.endereco);
    edtCidade->setText(fornecedor.cidade);
    edtUfFornec->setText(fornecedor.uf);
}

void TFormCompraRecebimento::mostraTotais(const Recebimento& compra)
{
    m_compra.proposto = compra.proposto;
    for (const Total& total : m_totais) {
        // Blocks the control's signals so that nothing reacts while only some of the totals are
        // replaced. Callers run AtualizaCalculo once afterwards.
        const QSignalBlocker semRecalculo(total.declarado);
        total.declarado->SetValor(compra.declarado.*total.campo);
    }
}

void TFormCompraRecebimento::habilita()
{
    const bool editavel = m_compra.editavel();
    const bool livre = m_compra.posicao != PosicaoCompra::travada;
    AcessarEnabled(m_botoesDeEdicao + QWidgetList{pnlTop, pnlButton}, editavel);
    for (QAction* entrada : std::as_const(m_acoesDeEdicao))
        entrada->setEnabled(editavel);
    // Applied after the panels: a receipt in the position travada keeps these four fixed even if
    // the panel that holds them is enabled.
    AcessarEnabled({edtFornec, edtCRT, edtEmissao, boxFormaPagto}, livre);
    boxEstoque->setEnabled(livre && tConfig::EstEstoqueDeposito());
}

void TFormCompraRecebimento::Novo()
{
    // The order, the last pick and the opening total belong to the previous entry and are not part
    // of what mostra replaces. With the opening total at 0, a total of zero or more cannot set off
    // the warning about a lower one in confirmaFinalizacao.
    PedidoCompra.Limpa();
    m_pedidoEscolhido = 0;
    m_totalAoAbrir = 0;
    mostra(NovoRecebimento());
    Foca(edtPedido);
}

void TFormCompraRecebimento::carrega(int codigo)
{
    Recebimento compra = CarregaRecebimento(BancoCentral(), codigo);
    compra.retomaTotais();
    mostra(compra);
    m_totalAoAbrir = compra.declarado.total;
    // Must follow mostra, which unlocks the field. The number is locked only if its order was
    // loaded; a failure is shown by Protege and does not stop the receipt from opening.
    if (compra.pedido > 0 && compra.editavel())
        Protege([&] { edtPedido->setReadOnly(PedidoCompra.Carrega(BancoCentral(), compra.pedido)); });
    if (const QString motivo = PegaMotivo(BancoCentral(), codigo, "COMPRA").trimmed(); !motivo.isEmpty()) {
        lblCA->setText("Registro Cancelado:  " + motivo);
        lblCA->show();
    }
    // Taken once everything is on the screen. Any earlier, and the loading itself would count as a
    // change and raise the question on closing.
    m_aoAbrir = retrato();
    FocusPrin();
}

void TFormCompraRecebimento::AtualizaCalculo()
{
    const Recebimento compra = recebimento();
    const TotaisDaCompra somas = compra.somas();
    // Compares each declared total with the lines' sum and marks the sum in bold blue when they
    // differ: lines adding up to 100.00 beside a declared 98.50 are marked, equal values are not.
    // Totals without a label are skipped.
    for (const auto& [campo, declarado, somado] : m_totais) {
        if (!somado)
            continue;
        somado->setText(CurrToStr2(somas.*campo));
        somado->setStyleSheet(somas.*campo == declarado->Valor() ? QString()
                                                                 : "font-weight: bold; color: " + Cores::azul.name());
    }
    edtNRegs->setText(QString::number(compra.itens.size()) + " Itens Lançados.");
    edtNRegs->setVisible(somas.itens > 1);
    // The column shows as soon as one line has codreManual set, and hides when none has, which
    // includes an empty grid.
    gridItens->setColumnHidden(gridItens->colunaChamada("Tributação"),
                               std::ranges::none_of(compra.itens, &ItemDeCompra::codreManual));
}

// Runs the adjustment on a fresh copy and brings back only the declared and proposed totals.
// Whatever else it changes in the copy is dropped, so an operation that alters lines must go
// through aplicaRateio instead.
void TFormCompraRecebimento::ajustaTotais(void (Recebimento::*ajuste)())
{
    Recebimento compra = recebimento();
    (compra.*ajuste)();
    mostraTotais(compra);
    AtualizaCalculo();
}

void TFormCompraRecebimento::edtFornecExit()
{
    // Read before trazFornecedor replaces it, so that the check below runs only for a supplier who
    // is new to this receipt. A code that is not found brings an empty tPessoa, which clears the
    // supplier's fields.
    const int anterior = m_compra.fornecedor.codigo;
    const auto achado = SQL_Browser(Dados::tPessoa, {{"codigo", edtFornec}},
                                    {.cadastro = TFormRegCliente::CheckForm(TipoCadastro::fornecedor)});
    trazFornecedor(achado ? tPessoa(BancoCentral(), (*achado)["codigo"].inteiro()) : tPessoa());
    // Before the rest of the header is typed; his record may be completed until F5, which asks again.
    if (achado && !m_emItem && m_compra.fornecedor.codigo != anterior)
        Protege([this] { ConfereFornecedorParaItens(m_compra.fornecedor); });
}

void TFormCompraRecebimento::trazFornecedor(const tPessoa& fornecedor)
{
    // A supervisor releases the one supplier that he was told of, for that order.
    if (fornecedor.codigo != m_compra.fornecedor.codigo)
        m_compra.supervisorFornec = 0;
    // The same supplier read again keeps the release but gets fresh data, which is what cF5Click
    // and conferido count on when they call edtFornecExit.
    m_compra.fornecedor = fornecedor;
    mostraFornecedor();
}

void TFormCompraRecebimento::edtPedidoExit()
{
    const int numero = edtPedido->inteiro();
    if (numero == 0)
        return PedidoCompra.Limpa();
    // An order already held is not loaded again, so a supplier chosen after it is not overwritten
    // when conferido repeats this step.
    if (numero == PedidoCompra.codigo)
        return;
    if (!PedidoCompra.Carrega(BancoCentral(), numero))
        recusa(edtPedido, QString("Pedido nº %1 não encontrado.").arg(numero));
    // A release was given for the previous order and does not carry over to this one. If the
    // receipt is travada, the order is linked but the supplier stays as he is.
    m_compra.supervisorFornec = 0;
    if (m_compra.posicao == PosicaoCompra::travada)
        return;
    trazFornecedor(PedidoCompra.fornecedor);
}

void TFormCompraRecebimento::edtTipoNotaClick()
{
    // Builds a receipt with nothing but the model, just to ask temChave whether that model has a
    // key.
    edtChaveNfe->setVisible(Recebimento{.modelo = edtTipoNota->currentText().left(2)}.temChave());
}

void TFormCompraRecebimento::edtChaveNfeEnter()
{
    // Offers a beginning only where there is no key yet and the field is visible. Until more is
    // typed, chave() still answers that there is none.
    if (edtChaveNfe->chave().isEmpty() && !EstaOculto(edtChaveNfe))
        edtChaveNfe->comeca(InicioDaChave(recebimento()));
}

void TFormCompraRecebimento::edtTotalNotaEnter()
{
    // A total already typed is left alone. Otherwise the sum of the declared parts is proposed,
    // noted in proposto as well, and selected so that typing replaces it.
    if (edtTotalNota->Valor() != 0)
        return;
    m_compra.proposto.total = recebimento().declarado.totalDasPartes();
    edtTotalNota->SetValor(m_compra.proposto.total);
    edtTotalNota->selectAll();
}

void TFormCompraRecebimento::btnFuncoesPedidoClick()
{
    if (edtPedido->isReadOnly())
        return;
    if (const auto pedido = EscolheRegistro(Dados::tPedido, {.filtro = PedidosPendentes()})) {
        edtPedido->SetInteiro((*pedido)["codigo"].inteiro());
        Foca(edtPedido);
        // Called directly because the focus is still in the field, and the order should be loaded
        // at once.
        edtPedidoExit();
    }
}

void TFormCompraRecebimento::btnContasPagarClick()
{
    const Resultado contas = ContasAPagarDaCompra(BancoCentral(), m_compra.codigo);
    if (contas.vazio())
        AbortaComMsg("Registro não encontrado.");
    MostraConsultaPequena(contas, "Contas a Pagar", "pagar");
}

void TFormCompraRecebimento::gridItensEnter()
{
    if (m_emItem || !gridItens->Vazia() || !m_compra.editavel())
        return;
    // The key or click that brought the focus is let finish first.
    QTimer::singleShot(0, this, [this] {
        // The conditions are tested again, since the window may have closed, the focus moved or a
        // line arrived before the timer ran. Protege keeps an exception from escaping into the
        // event loop.
        if (!m_emItem && isVisible() && focusWidget() == gridItens && gridItens->Vazia())
            Protege([this] { cF5Click(); });
    });
}

void TFormCompraRecebimento::alteraFator()
{
    // An empty position is a receipt not yet stored; that and an archived one may have the factor
    // changed.
    if (!m_compra.posicao.isEmpty() && m_compra.posicao != PosicaoCompra::arquivada)
        AbortaComMsg("Alteração do fator disponível somente para registros em Aberto.");
    ItemDeCompra item = *gridItens->atual();
    if (const auto digitado = PedeTexto("Informe o fator desejado:", CurrToStr(item.fator))) {
        item.fator = FatorDigitado(*digitado);
        gridItens->SubstituiLinha(gridItens->indiceAtual(), ItemRevisado(*gridItens->atual(), item));
    }
}

bool TFormCompraRecebimento::RegistroItem(bool novo)
{
    // While this is set, edtFornecExit skips its supplier check and gridItensEnter opens no second
    // item dialog. The rollback restores the flag on each way out, exceptions included.
    const QScopedValueRollback emItem(m_emItem, true);
    validaCampoEmEdicao();
    VerificaEdits({{edtFornec, "Fornecedor"}});
    Foca(gridItens);
    if (!novo && gridItens->Vazia())
        AbortaComMsg("Registro não encontrado.");

    // Taken before the dialog opens, so that the result replaces the line that was edited. For a
    // new item the same index goes to ItemProposto.
    const int atual = gridItens->indiceAtual();
    const Recebimento compra = recebimento();
    TFormCompraRecebtoEditarItens dialogo(compra, novo ? ItemProposto(compra, atual) : *gridItens->atual(), novo);
    // False on cancelling is what ends the loop in cF5Click.
    if (!dialogo.exibe())
        return false;
    if (novo)
        gridItens->AdicionaLinha(dialogo.resultado());
    else
        gridItens->SubstituiLinha(atual, dialogo.resultado());
    ajustaTotais(&Recebimento::acompanhaItens);
    return true;
}

void TFormCompraRecebimento::cF2Click()
{
    const int produto = est_LocalizaPorCodBarras(BancoCentral(), {});
    if (produto != 0 && gridItens->Localiza([&](const ItemDeCompra& item) { return item.codprod == produto; }))
        Foca(gridItens);
}

void TFormCompraRecebimento::cF3Click()
{
    // The empty test comes first because the question reads the current line's name.
    if (gridItens->Vazia() || !PerguntaSimNao("Confirma exclusão do item \"" + gridItens->atual()->nome + "\" ?"))
        return;
    gridItens->ExcluiLinha();
    ajustaTotais(&Recebimento::acompanhaItens);
}

void TFormCompraRecebimento::cF5Click()
{
    {
        // Keeps the supplier check from running while the field is validated, as it is made once
        // further down. The block ends the flag before edtFornecExit is called.
        const QScopedValueRollback emItem(m_emItem, true);
        validaCampoEmEdicao();
    }
    VerificaEdits({{edtFornec, "Fornecedor"}});
    // His record may have been completed since he was chosen.
    edtFornecExit();
    ConfereFornecedorParaItens(m_compra.fornecedor);
    // Each accepted item opens the dialog for the next one, until it is cancelled.
    while (RegistroItem(true)) {
    }
}

void TFormCompraRecebimento::EditarItem1Click()
{
    EditaProdutoDaCompra(gridItens->Vazia() ? 0 : gridItens->atual()->codprod);
}

void TFormCompraRecebimento::alteraTributos()
{
    if (gridItens->Vazia() || gridItens->atual()->codprod == 0)
        AbortaComMsg("Registro não encontrado.");
    TFormCompraRecebimento_AlteraTributos dialogo(gridItens->atual()->codprod);
    if (!dialogo.exibe())
        return;
    // The lines are changed in a copy and put back together, which is why the current row has to
    // be restored. The declared totals are left as they are; only the sums are worked out again.
    std::vector<ItemDeCompra> itens = gridItens->linhas();
    const int atual = gridItens->indiceAtual();
    AplicaTributos(itens, atual, dialogo.destino());
    gridItens->DefineLinhas(itens);
    gridItens->vaiPara(atual);
    AtualizaCalculo();
}

void TFormCompraRecebimento::Consulta1Click()
{
    TFormCompraRecebtoPedido dialogo;
    m_pedidoEscolhido = dialogo.exibe() ? dialogo.pedido() : 0;
    if (m_pedidoEscolhido > 0)
        mProcessaPedClick();
}

void TFormCompraRecebimento::mProcessaPedClick()
{
    edtFornec->setReadOnly(false);
    // A number picked in Consulta1Click is used as it is; with 0 the user is asked, and an empty
    // answer gives up quietly. The lines are copied without putting the order's number in
    // edtPedido.
    int numero = m_pedidoEscolhido;
    if (numero == 0) {
        const QString digitado = PedeTexto("Número do Pedido:").value_or(QString()).trimmed();
        if (digitado.isEmpty())
            return;
        numero = StrToInt2(digitado);
        if (numero <= 0)
            AbortaComMsg("Número de Pedido não informado ou inválido.");
    }
    if (!gridItens->Vazia()
        && !PerguntaDefNao(
            QString("Deseja recompor o lançamento com base no Pedido?\nOs itens do pedido nº %1 se somam "
                    "aos que já estão aqui.")
                .arg(numero)))
        return;

    const SaldoDoPedido saldo = ItensAReceber(BancoCentral(), numero);
    if (saldo.itens.empty() && gridItens->Vazia())
        AbortaComMsg("Item não encontrado.");
    // The supplier comes from the order and is locked, unless the receipt is travada, whose
    // supplier must not change.
    if (saldo.fornecedor != 0 && m_compra.posicao != PosicaoCompra::travada) {
        trazFornecedor(tPessoa(BancoCentral(), saldo.fornecedor));
        edtFornec->setReadOnly(true);
    }
    if (!saldo.itens.empty())
        gridItens->AdicionaLinhas(saldo.itens);
    gridItens->Primeiro();
    ajustaTotais(&Recebimento::declaraSomas);
    Foca(edtTipoNota);
}

void TFormCompraRecebimento::ImportardoXMLNFe1Click()
{
    const auto importada = AbreTela(TelaImportaXmlCompra{});
    if (!importada)
        return;
    Recebimento compra = *importada;
    compra.pedido = edtPedido->inteiro();
    const CompraCadastrada anterior = CompraDoDocumento(BancoCentral(), compra);
    const bool arquivada = anterior.posicao == PosicaoCompra::arquivada;
    // True when the archived receipt that holds this invoice is the very one on the screen. With
    // receipt 12 open and 12 found, the question about losing what was typed is skipped, since the
    // one about replacing the archived receipt covers it.
    const bool naTela = arquivada && anterior.codigo == m_compra.codigo;
    if (!naTela && temOQuePerder()
        && !PerguntaDefNao(QString("Itens já lançados nesta tela: %1.\nOs do XML ficam no lugar deles, e o que foi "
                                   "digitado aqui se perde.\nDeseja continuar?")
                               .arg(gridItens->quantidade())))
        return;
    if (arquivada) {
        QString pergunta = QString("Esta nota já está no lançamento arquivado nº %1.\nDeseja substituir os itens e "
                                   "valores dele pelos do XML?")
                               .arg(anterior.codigo);
        if (!naTela)
            pergunta += "\n\nPara continuá-lo, abra-o em " + ListaDaArquivada(anterior) + '.';
        if (!PerguntaDefNao(pergunta))
            return;
        // Builds on the screen's version when that is the archived one, so that unsaved edits are
        // taken into account; otherwise on the stored one.
        compra = NoLugarDe(naTela ? recebimento() : CarregaRecebimento(BancoCentral(), anterior.codigo), compra);
    }
    Novo();
    edtPedido->SetInteiro(compra.pedido);
    // A failure to load the order is shown without losing the import, and the receipt then takes
    // the number of the order actually held. mostra has to come after this, so that the file's
    // supplier replaces the one the order brought.
    Protege([this] { edtPedidoExit(); });
    compra.pedido = PedidoCompra.codigo;
    mostra(compra);
    if (!gridItens->Vazia())
        Foca(gridItens);
}

// Unlike ajustaTotais, it puts back both the lines and the totals that rateia changed. The current
// row is restored because the grid is filled again.
void TFormCompraRecebimento::aplicaRateio(void (*rateia)(Recebimento&))
{
    Recebimento compra = recebimento();
    rateia(compra);
    const int atual = gridItens->indiceAtual();
    gridItens->DefineLinhas(compra.itens);
    gridItens->vaiPara(atual);
    mostraTotais(compra);
    AtualizaCalculo();
}

bool TFormCompraRecebimento::confirmaFinalizacao() const
{
    const Recebimento compra = recebimento();
    const QString alerta = FatoresDuvidosos(BancoCentral(), compra);
    // The name and the total go in through one arg call, so that a percent sign with a digit in
    // the name is not taken for a place to fill.
    QStringList partes{QString("Confirma finalização do lançamento?\nNota nº %1 de %2: R$ %3")
                           .arg(compra.numero)
                           .arg(compra.fornecedor.nome.trimmed(), CurrToStr2(compra.declarado.total))};
    if (!alerta.isEmpty())
        partes.prepend(alerta);
    // An invoice typed from its paper starts so, whenever it is due.
    if (compra.pagto == PagtoCompra::vista && !TemContasAPagar(compra))
        partes.prepend("À vista: nada fica em Contas a Pagar.");
    // The total follows its lines, and would hide a quantity that was changed by mistake.
    const bool diminuiu = compra.declarado.total < m_totalAoAbrir;
    // Each warning is put before the earlier ones, so this one is read first. It also turns the
    // default answer to No, as doubtful factors do: opened at 1,000.00 and now at 900.00, the
    // purchase is not finalized by a hasty Enter. The note on payment at sight leaves the default
    // alone.
    if (diminuiu)
        partes.prepend("O total era R$ " + CurrToStr2(m_totalAoAbrir) + " quando o lançamento foi aberto.");
    const QString pergunta = partes.join("\n\n");
    return alerta.isEmpty() && !diminuiu ? PerguntaSimNao(pergunta) : PerguntaDefNao(pergunta);
}

Recebimento TFormCompraRecebimento::conferido(ModoDeSalvar modo)
{
    const ApontaItem aponta = [this](int indice) {
        gridItens->vaiPara(indice);
        Foca(gridItens);
    };
    validaCampoEmEdicao();
    // A charge may have been typed since the total was filled in.
    ajustaTotais(&Recebimento::acompanhaItens);
    VerificaEdits({edtNumero, edtFornec, edtEmissao, edtSerie, edtDtEntrada});
    // The supplier and the order are read again after the required fields are checked, so that the
    // checks below work on current data.
    edtFornecExit();
    edtPedidoExit();
    try {
        ConfereRecebimento(recebimento(), aponta);
    } catch (const CampoRecusado& erro) {
        // Turns the refused column into its control: "emissao" goes to the issue date, anything
        // else to the entry date.
        recusa(erro.coluna == "emissao" ? edtEmissao : edtDtEntrada, erro.mensagem());
    }

    const bool finaliza = modo == ModoDeSalvar::Finalizar;
    if (finaliza) {
        LiberaFornecedorDiferente(m_compra, PedidoCompra);
        // Totals of zero are accepted only when all the lines are free of charge.
        if (!std::ranges::all_of(gridItens->linhas(), &ItemDeCompra::gratuito))
            VerificaEdits({edtValorItens, edtTotalNota});
    }
    // Declining throws, so SalvarLancamento stops before anything is written.
    if (!(finaliza ? confirmaFinalizacao()
                   : PerguntaSimNao("Deseja arquivar o lançamento?\nEle fica em " + Caminho::comprasEmAberto + '.')))
        throw Abortado();

    // Read afresh because LiberaFornecedorDiferente was handed m_compra, from which recebimento
    // starts. Duplicates are looked for when archiving too; the checks after that are for
    // finalizing only.
    Recebimento compra = recebimento();
    ConfereDuplicidade(BancoCentral(), compra);
    if (finaliza) {
        ConfereParaFinalizar(BancoCentral(), compra, aponta);
        InformaPontosDeEstoque(BancoCentral(), compra);
        ConfirmaRestricoesDoPedido(PedidoCompra, AnalisaPedido(compra, PedidoCompra));
    }
    return compra;
}

void TFormCompraRecebimento::SalvarLancamento(ModoDeSalvar modo)
{
    // Comes before conferido, whose checks already query the database.
    if (!ReconectaBase())
        AbortaComMsg("Não é possível concluir a solicitação.\nFalha ao estabelecer a conexão com a Base de Dados.");
    const Recebimento compra = conferido(modo);
    const int codigo = GravaRecebimento(BancoCentral(), compra, modo);
    if (modo == ModoDeSalvar::Finalizar)
        aposFinalizar(compra, codigo);
    // A form opened on a stored purchase closes, while one opened empty clears itself for the next
    // invoice.
    m_aberta > 0 ? conclui() : Novo();
}

void TFormCompraRecebimento::aposFinalizar(const Recebimento& compra, int codigo)
{
    // The purchase is saved: a failure of one of these is shown, and stops neither the others nor the next receipt.
    Protege([&] { AvisaDosInativos(BancoCentral(), compra); });
    Protege([&] { ArquivaXmlCompra(compra); });
    Protege([&] {
        if (!TemContasAPagar(compra))
            return;
        QString pergunta = "Lançar faturas de Contas a Pagar?";
        // Freight rules this out: a purchase at sight with freight of 50.00 is asked about without
        // the hint on paid invoices.
        const bool aVista = compra.pagto == PagtoCompra::vista && compra.freteC == 0;
        if (aVista) {
            pergunta.prepend("Se a nota já está paga, com o frete, responda Não.\n\n");
        } else if (compra.pagto == PagtoCompra::prazo && compra.freteC > 0) {
            pergunta.prepend("O frete de R$ " + CurrToStr2(compra.freteC) + " não entra nas faturas: lance-o em "
                             + Caminho::lancamentoAvulsoAPagar + ".\n\n");
        }
        // A typed invoice starts at sight, whenever it is due. A file says so.
        const bool paga = aVista && !compra.xml.conteudo.isEmpty();
        // The default is No only for a purchase at sight, without freight, that came from a file.
        // Refusing only tells where the payables can be entered later.
        if (paga ? PerguntaDefNao(pergunta) : PerguntaSimNao(pergunta))
            TFormCompraRecebtoPagar(codigo).exibe();
        else
            Alo("As faturas desta compra não foram lançadas.\nPara lançá-las depois, use "
                + Caminho::lancamentoAvulsoAPagar + ".");
    });
    if (ConfigLigada("Compra_PrecificLancto")) {
        Protege([&] {
            // A new receipt goes straight to pricing; one opened from storage only gets a notice
            // of the prices to look at again. Both use the code returned by saving, as compra was
            // read before it.
            if (m_aberta == 0)
                TFormCompraPrecificacao(codigo).exibe();
            else
                AvisaDosPrecosARever(BancoCentral(), codigo);
        });
    }
    Protege([&] { ImprimeAbatesDaCompra(BancoCentral(), codigo); });
    Protege([&] { EnviaXmlCompra(compra); });
}
