/*
 * Dialogs that put a promotional price and its period on a product, either for the product itself
 * or for one of its price tables. The shared base fills the date and hour fields, remembers the
 * moments it showed, and turns the fields back into a Promocao. Warnings and reminders read the
 * fields as they stand, while saving goes through promocaoDe, which demands a complete period. The
 * item dialog compares the fields with a snapshot taken when it opens. The table dialog edits one
 * grid row at a time in a panel, and reloads the grid after each write.
 */
#include "products/forms/precos/FormsDePromocao.h"

#include "core/Dados.h"
#include "core/Sessao.h"
#include "core/forms/Leitura.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"
#include "products/precos/PrecificacaoDoItem.h"

namespace {

class TEditHoraDaPromocao : public TEditHora {
public:
    void valida() override
    {
        // An empty hour passes here, because promocaoDe requires it afterwards through
        // VerificaEdits, which is given the field's label.
        if (!text().isEmpty() && !Hora().isValid())
            AbortaComMsg("Hora informada está inválida: '" + text() + "'.\nVerifique e tente novamente.");
        TEditHora::valida();
    }
};

} // namespace

// The hour fields are created here and not in the header because their class is local to this
// source.
TFormComPeriodo::TFormComPeriodo(const QString& titulo)
    : TFormConfPreco(titulo)
    , edtH1(cria<TEditHoraDaPromocao>("edtH1"))
    , edtH2(cria<TEditHoraDaPromocao>("edtH2"))
{
}

QLayout* TFormComPeriodo::camposDoPeriodo()
{
    return EmLinha({{"Data/Hora Inicial:", edtDt1}, {" ", edtH1}, {"Data/Hora Final:", edtDt2}, {" ", edtH2}});
}

void TFormComPeriodo::mostraPeriodo(const Promocao& promocao)
{
    for (const auto& [momento, mostrado, data, hora] :
         {std::tuple{promocao.inicio, &m_inicio, edtDt1, edtH1}, {promocao.fim, &m_fim, edtDt2, edtH2}}) {
        // The remembered moment changes only together with its fields, so digitada compares what
        // is typed with what those fields last showed.
        if (momento.isValid()) {
            *mostrado = momento;
            data->SetData(momento.date());
            hora->SetHora(momento.time());
        }
    }
}

Promocao TFormComPeriodo::promocaoDe(Currency preco)
{
    // The fields' own checks run before the required check, so a mistyped hour stops with its own
    // message.
    for (TAlignEdit* campo : std::initializer_list<TAlignEdit*>{edtDt1, edtH1, edtDt2, edtH2})
        campo->valida();
    VerificaEdits({{edtDt1, "Data Inicial"}, {edtH1, "Hora Inicial"}, {edtDt2, "Data Final"}, {edtH2, "Hora Final"}});
    return digitada(preco);
}

Promocao TFormComPeriodo::digitada(Currency preco) const
{
    // The fields show no seconds: a time left as it was shown keeps its own.
    const auto comSegundos = [](const QDateTime& digitado, const QDateTime& mostrado) {
        // Shown 08:30:45, the field reads back as 08:30:00, 45 seconds earlier, so the original
        // moment is kept. Typing 08:31 gives -15 and typing 08:29 gives 105, and both are taken as
        // typed. Where nothing was shown, secsTo returns 0 for the invalid moment and the typed
        // one stands.
        const qint64 segundos = digitado.secsTo(mostrado);
        return segundos > 0 && segundos < 60 ? mostrado : digitado;
    };
    return {preco, comSegundos({edtDt1->Data(), edtH1->Hora()}, m_inicio),
            comSegundos({edtDt2->Data(), edtH2->Hora()}, m_fim)};
}

TFormRegEstoquePromocItem::TFormRegEstoquePromocItem(int produto)
    : TFormComPeriodo("Promoção")
    , m_produto(produto)
{
    monta({EmLinha({{"Valor:", edtValor}, camposDoPeriodo()}), boxSinc});
    btnOK->SetRotulo("Salvar");
}

void TFormRegEstoquePromocItem::FormShow()
{
    m_lida = CarregaPromocaoDoItem(BancoCentral(), m_produto);
    SetTitulo(QString::number(m_produto) + "." + m_lida.nome,
              QString("Promoção. O valor zero a encerra.") + (MultiLojas() ? " Vale em todas as lojas." : "")
                  + (m_lida.embalagens ? " As embalagens acompanham." : ""));
    boxSinc->setChecked(m_lida.sincroniza);
    edtValor->SetValor(m_lida.promocao.preco);
    mostraPeriodo(m_lida.promocao);
    // Read back from the fields and not copied from m_lida, so that dates the fields held without
    // a stored promotion also count as shown. Opening the dialog and changing nothing then raises
    // no alert.
    m_mostrada = digitada(m_lida.promocao.preco);
    Foca(edtValor);
}

QString TFormRegEstoquePromocItem::alertaDoPreco() const
{
    const Promocao nova = digitada(edtValor->Valor());
    if (nova.preco <= 0 || nova == m_mostrada)
        return {};
    // When only the period changed, the price is not questioned again, but what the new promotion
    // brings to an end still is. Blank answers are removed so that the join leaves no empty lines.
    QStringList alertas{nova.preco == m_lida.promocao.preco ? QString() : AlertaDaPromocao(nova.preco, m_lida.bases),
                        AlertaDoQueTermina(nova, m_lida)};
    alertas.removeAll({});
    return alertas.join(u'\n');
}

// Speaks up only when the price was changed and the days were left as shown, the case where the
// operator may have overlooked the period.
QString TFormRegEstoquePromocItem::lembreteDoPreco() const
{
    const Promocao nova = digitada(edtValor->Valor());
    if (nova.preco == m_mostrada.preco || !nova.mesmosDias(m_mostrada))
        return {};
    // A period that was proposed, and not typed, was meant for another product or another day, and whoever changes one
    // that begins later may mean the one that runs.
    if (m_mostrada.preco <= 0 || m_mostrada.inicio > Agora())
        return DiasDaPromocao(m_mostrada);
    if (nova.preco <= 0)
        return {};
    // The reminder is for a running promotion that ends today or tomorrow. If today is the 10th,
    // an end on the 11th brings it and an end on the 12th does not.
    const bool acabaLogo = m_lida.promocao.emCurso() && nova.fim.date() <= Hoje().addDays(1);
    return acabaLogo
        ? "Este preço só vale até " + FormataDataHora(nova.fim) + ": para a próxima promoção, informe as datas dela."
        : QString();
}

void TFormRegEstoquePromocItem::ProcessarRelat()
{
    // The period is required even when the value is zero, unlike in the table dialog. promocaoDe
    // runs before the call, so an incomplete period stops the save before anything is written.
    GravaPromocaoDoItem(BancoCentral(), m_produto, m_lida,
                        {.promocao = promocaoDe(edtValor->Valor()), .sincroniza = boxSinc->isChecked()});
    conclui();
}

TFormRegEstoqueTabpreco::TFormRegEstoqueTabpreco(int produto)
    : TFormComPeriodo("Tabelamento de Preço")
    , m_produto(produto)
{
    setWindowTitle("Tabela de Preço");
    // A shortcut key does not take the focus away from the field being typed in, so that field is
    // validated explicitly before the row is saved.
    TBotao* btnSalva = criaBotao(
        "btnSalvaPrecoItem", "Salvar",
        [this] {
            validaCampoEmEdicao();
            ProcessarRelat();
        },
        Qt::Key_F7);
    DefinePapel(btnSalva, "principal");
    pnlPrecoTab = Quadro({},
                         {EmLinha({{"Pr.Venda:", edtPrecoTab}, {"Promoção:", edtPromocv}, camposDoPeriodo()}),
                          EmLinha({ItemDeTela::folga(), btnSalva,
                                   criaBotao(
                                       "btnCancelaPrecoItem", "Cancelar", [this] { fecha(); }, Qt::Key_Escape)})});
    pnlPrecoTab->setObjectName("pnlPrecoTab");
    monta({EmLinha({{"Produto:", edtNome}, {"Venda:", edtVenda, 14}}), grid, {"Obs.:", edtObs}, pnlPrecoTab});
    SetTamanho(820, 620);
    // Rows are saved one by one from the panel, so the dialog needs no OK, and its remaining
    // button only closes.
    btnOK->hide();
    btnCancelar->SetRotulo("Fechar");

    using P = PrecoNaTabela;
    grid->DefineColunas({{"Código", &P::tabela, 7},
                         {"Descrição", &P::nome},
                         {"Fator", [](const P& p) { return CurrToStr2(p.fator) + "%"; }, 9},
                         {"Tabelamento", &P::tabelado, 12},
                         {"Seu Preço", &P::proprio, 11},
                         {"Promoção", [](const P& p) { return p.promocao.preco; }, 11}});
    aoMudar(grid, [this] { mostraObs(); });
    aoEscolher(grid, [this] { btnF4Click(); });
    // QLineEdit emits textEdited for the user's typing and not for text set by code, so filling in
    // the proposed price does not mark it as typed.
    aoSinal(edtPrecoTab, &QLineEdit::textEdited, [this] { m_precoDigitado = true; });
    DefineMarcaDeDigitado(edtPrecoTab, m_precoDigitado);
}

void TFormRegEstoqueTabpreco::FormShow()
{
    ExibeTabPreco();
    GetPreco(false);
}

// While the panel is open, a request to close only puts the panel away and keeps the dialog. The
// next request closes it.
bool TFormRegEstoqueTabpreco::FormCloseQuery()
{
    if (pnlPrecoTab->isHidden())
        return true;
    GetPreco(false);
    return false;
}

void TFormRegEstoqueTabpreco::ExibeTabPreco()
{
    // The table's code is noted before the reload, since the selected row is replaced with the
    // others. It lets the same table be selected again; 0 stands for an empty grid.
    const int tabela = grid->Vazia() ? 0 : grid->atual()->tabela;
    const PrecosPorTabela precos = CarregaPrecosPorTabela(BancoCentral(), m_produto);
    edtNome->setText(precos.nome);
    edtVenda->setText("R$ " + CurrToStr2(precos.base));
    m_bases = precos.bases;
    grid->DefineLinhas(precos.tabelas);
    grid->Localiza([&](const PrecoNaTabela& linha) { return linha.tabela == tabela; });
    mostraObs();
}

void TFormRegEstoqueTabpreco::mostraObs()
{
    const Promocao promocao = grid->atual() ? grid->atual()->promocao : Promocao();
    edtObs->setText(promocao.emCurso() ? "Promoção: " + CurrToStr2(promocao.preco) + " entre "
                            + FormataDataHora(promocao.inicio) + " e " + FormataDataHora(promocao.fim)
                                       : QString());
}

// Switches between browsing and editing. The grid is disabled during the edit because
// ProcessarRelat saves into whichever row is current, so the selection must not move meanwhile.
void TFormRegEstoqueTabpreco::GetPreco(bool editar)
{
    pnlPrecoTab->setVisible(editar);
    AcessarEnabled({btnF4, btnF6, btnCancelar, grid}, !editar);
    Foca(editar ? static_cast<QWidget*>(edtPrecoTab) : grid);
}

void TFormRegEstoqueTabpreco::btnF4Click()
{
    if (grid->Vazia())
        return;
    const PrecoNaTabela& linha = *grid->atual();
    mostraPeriodo(linha.promocao);
    edtPromocv->SetValor(linha.promocao.preco);
    edtPrecoTab->SetValor(linha.preco());
    // Cleared for each row opened, or a price typed for the previous table would make this one's
    // proposed price be stored.
    m_precoDigitado = false;
    GetPreco(true);
}

// With no price typed and no promotion either before or now, there is nothing to save and the
// panel just closes. Otherwise the row is confirmed, written and read again.
void TFormRegEstoqueTabpreco::ProcessarRelat()
{
    const PrecoNaTabela& lida = *grid->atual();
    PrecoNaTabela linha = lida;
    // A promotional price of zero gives an empty promotion, and the period fields are then neither
    // checked nor used.
    linha.promocao = edtPromocv->Valor() > 0 ? promocaoDe(edtPromocv->Valor()) : Promocao();
    // The proposed price, when only looked at, stays the table's: stored, it would no longer follow the product's.
    if (m_precoDigitado)
        linha.proprio = edtPrecoTab->Valor();
    else if (linha.promocao.preco <= 0 && lida.promocao.preco <= 0)
        return GetPreco(false);
    // A refusal throws from here, before the write and before the panel is closed, so the typed
    // values stay on screen.
    confirmaPrecos(lida, linha);
    const StatusEmCurso status("Aguarde...");
    GravaPrecoNaTabela(BancoCentral(), m_produto, lida, linha);
    GetPreco(false);
    // Comes last because lida refers to a row of the grid, and this call replaces the rows.
    ExibeTabPreco();
}

/// Asks only about those that aren't as they were read.
void TFormRegEstoqueTabpreco::confirmaPrecos(const PrecoNaTabela& lidos, const PrecoNaTabela& precos) const
{
    QStringList alertas;
    if (precos.preco() != lidos.preco())
        alertas << VendaAbaixoDoCusto(precos.preco(), m_bases.custo);
    if (precos.promocao.preco != lidos.promocao.preco) {
        // The promotion is judged against this table's price, not the product's. With the product
        // at 10.00 and the table at 8.00, a promotion of 9.00 is compared with 8.00.
        BasesDaPromocao naTabela = m_bases;
        naTabela.venda = precos.preco();
        alertas << AlertaDaPromocao(precos.promocao.preco, naTabela);
    }
    alertas.removeAll({});
    if (!alertas.isEmpty() && !PerguntaDefNao(alertas.join(u'\n') + "\nDados OK?"))
        throw Abortado();
}

void TFormRegEstoqueTabpreco::btnF6Click()
{
    if (grid->Vazia())
        return;
    const PrecoNaTabela& atual = *grid->atual();
    // The question shows the price in force and the one that will replace it, since a price set by
    // hand for this table is given up.
    if (!PerguntaSimNao("Esta operação tornará o preço desta tabela em modo automático, de acordo com a "
                        "configuração estabelecida.\nDeseja continuar?\n\n"
                        + atual.nome + ": de R$ " + CurrToStr2(atual.preco()) + " para R$ "
                        + CurrToStr2(atual.tabelado)))
        return;
    const StatusEmCurso status("Aguarde...");
    TornaPrecoAutomatico(BancoCentral(), m_produto, atual.tabela);
    ExibeTabPreco();
}
