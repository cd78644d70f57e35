/*
 * Runs the return of goods at the till, from finding the sale to refunding it. A number typed by
 * the cashier goes through buscaVenda, or a choice from a list through escolheVenda, to
 * carregaVenda, and mostra then puts the sale's items in m_devolucao, which the other methods read
 * and change. Quantities reach it through defineQuantidade, and btnF7Click gathers the warnings,
 * asks, and carries the return out. In return mode the items are the lines already rung up, so the
 * search and the quantities are left out and just the refund and the customer are asked for.
 */
#include "pos/forms/caixa/FormDevolucVnd.h"

#include "core/AcrescimoAutomatico.h"
#include "core/Caminhos.h"
#include "core/Configuracao.h"
#include "core/Operador.h"
#include "core/PrecoUnitario.h"
#include "core/Sessao.h"
#include "core/fiscal/GeracaoNfe.h"
#include "core/forms/Estilo.h"
#include "core/forms/FormConsulta.h"
#include "platform/Formatos.h"
#include "pos/cliente/CreditoDoCliente.h"
#include "sales/MercadoriaDeVolta.h"
#include "till_state/RotinasCaixa.h"

namespace {

/// For whoever has brought what this store may not have sold.
QString ondeDevolver()
{
    return tConfig::DevSemCupom() ? "Se foi de outra loja, devolva lá, ou aqui por F6."
                                  : "Se foi de outra loja, devolva lá.";
}

/// Either takes the goods into stock by itself, and pays nobody.
const QString comoVoltaComNfe = "Se o cliente emitiu a NF-e da devolução, lance-a em Compras. Se não, ela se faz em "
    + Caminho::movimentacaoInterna
    + ", DEVOLUCAO DE VENDA. A mercadoria volta com ela, e não aqui também.\n"
      "Abata o valor do que o cliente deve. O que ele já pagou, lance em "
    + Caminho::lancamentoAvulsoAPagar + ".\n";

/// Of the goods chosen; empty when no document has brought any of them back. Those of an NF-e never come back here.
QString avisoDeQuemTrouxe(Banco& banco, const Devolucao& devolucao, bool temNfe)
{
    QList<ProdutoNaGrade> produtos;
    // Lines left at zero are not being returned, so a document that brought those back is no
    // reason for a warning.
    for (const t_ItensDev& item : devolucao.itens) {
        if (item.quant > 0)
            produtos << ProdutoNaGrade{item.codProd, item.grade, item.cor};
    }
    // Goods rung up without a sale have nothing to be looked up by, and so give no warning.
    const auto trouxe = devolucao.venda > 0 ? DocumentoQueTrouxe(banco, devolucao.venda, produtos) : std::nullopt;
    if (!trouxe)
        return {};
    return trouxe->nome + " já trouxe esta mercadoria de volta."
        + (temNfe ? "" : " Antes de devolvê-la aqui, " + trouxe->antes + ".") + "\n";
}

} // namespace

TFormDevolucVnd::TFormDevolucVnd(Pdv& pdv)
    : TFormPadraoECF("Devolução de Mercadoria")
    , m_pdv(pdv)
{
    paf_DesativaMenuFiscal();
    DefinePapel(lblTotal, "total");
    DefinePapel(lblPagamento, "valores");
    defineColunas();
    monta({EmLinha({{"Caixa (0 = pedido):", edtCaixa, 5},
                    {"Nº da venda:", edtVenda, 10},
                    {"ou Nº da NFC-e:", edtNota, 10},
                    {"Série:", edtSerie, 5},
                    {"ou COO do cupom:", edtCoo, 10},
                    ItemDeTela::folga()}),
           EmLinha({{"Data:", lblData, 19}, {"Comprador:", lblComprador}, {"Paga em:", lblPagamento}}), gridItens,
           EmLinha({{"Quantidade a devolver:", edtQuant, 14},
                    {"Devolver em:", edtReembolso},
                    ItemDeTela::folga(),
                    {"Total:", lblTotal, 10}}),
           EmLinha({{"Cliente:", edtCliente, 8}, {"Nome:", edtNomeCliente}})});
    SetTamanho(1000, 690);
    aoSair(edtCliente, [this] { defineCliente(edtCliente->texto()); });
    aoTeclar(edtCliente, Qt::Key_F2, [this] {
        if (const int cliente = EscolheCliente(m_caixa, edtCliente->nome())) {
            defineCliente(QString::number(cliente));
            // The next digit must not be added to the code.
            Foca(edtCliente);
        }
    });
    AcessarVisible({edtCaixa, edtVenda, edtNota, edtSerie, edtCoo, lblData, lblComprador, lblPagamento, edtQuant},
                   !m_itensLancados);
    // The lines rung up already have their quantities, so the handlers for searching and choosing
    // below are not connected. The columns dropped are 4 and 5, the quantities sold and already
    // returned, which come from a sale.
    if (m_itensLancados) {
        gridItens->SetColunasVisiveis({0, 1, 2, 3, 6, 7});
        return;
    }

    Status("Na lista, digite a quantidade do item ou tecle Enter para devolvê-lo inteiro.");
    // Most returns are assumed to be of this till's own sales, so its number and NFC-e series are
    // filled in beforehand.
    edtCaixa->SetInteiro(m_caixa.config.NCAIXA);
    edtSerie->SetInteiro(m_caixa.serieNFCe);
    aoSair(edtVenda, [this] { buscaVenda(edtVenda, LocalizaVendaDoCaixa, edtCaixa); });
    // The note's number is searched on leaving the series, the field after it, because the two
    // together identify the note. The series is passed as the origin, where the other searches
    // pass the register.
    aoSair(edtSerie, [this] { buscaVenda(edtNota, LocalizaVendaPelaNota, edtSerie); });
    aoSair(edtCoo, [this] { buscaVenda(edtCoo, LocalizaVendaPeloCupom, edtCaixa); });
    aoEscolher(gridItens, [this] { pedeQuantidade({}); });
    // The quantity field follows the selected line, and goods sold in whole units take no
    // decimals. With no line selected, a default item stands in.
    aoMudar(gridItens, [this] {
        const t_ItensDev item = gridItens->atual() ? *gridItens->atual() : t_ItensDev();
        edtQuant->SetDecimais(item.inteiro ? 0 : 3);
        edtQuant->SetValor(item.quant);
    });
    aoSair(edtQuant, [this] { defineQuantidade(gridItens->indiceAtual(), edtQuant->Valor()); });
    aoTeclar(edtQuant, Qt::Key_Return, [this] {
        defineQuantidade(gridItens->indiceAtual(), edtQuant->Valor());
        Foca(gridItens);
    });
    botao("btnF2", "Vendas", [this] { escolheVenda(); });
    botao("btnF5", "Todos", [this] {
        for (int i = 0; i < m_devolucao.itens.size(); ++i)
            defineQuantidade(i, m_devolucao.itens.at(i).disponivel());
    });
    botao("btnF6", "Sem Cupom", [this] {
        // Set before closing, so that whoever opened the screen can read semCupom() afterwards.
        m_semCupom = true;
        fecha();
    })->setVisible(tConfig::DevSemCupom());
}

void TFormDevolucVnd::defineColunas()
{
    using Item = t_ItensDev;
    const auto descricao = [](const Item& item) {
        return item.nomeLote.isEmpty() ? item.nome : item.nome + " - Lote " + item.nomeLote;
    };
    gridItens->DefineColunas({{"Código", &Item::codProd, 6},
                              {"Descrição", descricao},
                              {"Un.", &Item::un, 3},
                              {"Unitário", &Item::unitario, 7, decimaisDeUnitario},
                              {"Vendido", &Item::qtVendida, 6, decimaisDeQuantidade},
                              {"Devolvido", &Item::qtDevolvida, 6, decimaisDeQuantidade},
                              {"A devolver", &Item::quant, 6, decimaisDeQuantidade},
                              {"Total", &Item::total, 7}});
    // Lines with a quantity to return are blue, those with nothing left to return are grey, and
    // the rest keep the usual colour.
    gridItens->corDaLinha = [](const Item& item) {
        return item.quant > 0 ? Cores::azul : item.disponivel() > 0 ? QColor() : Cores::cinza;
    };
}

void TFormDevolucVnd::FormShow()
{
    mostra(m_itensLancados ? DevolucaoDosItensLancados(m_pdv) : Devolucao());
    Foca(m_itensLancados ? static_cast<QWidget*>(edtReembolso) : edtVenda);
}

bool TFormDevolucVnd::FormKeyDown(QKeyCombination tecla)
{
    // A digit typed on the list starts a quantity for the selected line. Other keys, other focus
    // and return mode go to the base class.
    if (m_itensLancados || !VerificaFoco({gridItens}) || tecla.key() < Qt::Key_0 || tecla.key() > Qt::Key_9)
        return TFormPadraoECF::FormKeyDown(tecla);
    // Qt gives the keys from Key_0 to Key_9 the character codes of the digits, so the key converts
    // straight to the text to insert.
    pedeQuantidade(QChar(tecla.key()));
    return true;
}

void TFormDevolucVnd::btnF7Click()
{
    if (TotalItensDevolucao(m_devolucao) <= 0)
        AbortaComMsg(QString("Ocorrência de devolução nos itens da venda não encontrado.\n")
                     + (gridItens->Vazia() ? "Informe a venda." : "Informe na lista a quantidade a devolver."));
    // Index 1 is the second option of edtReembolso, store credit; the order of its items in the
    // header must stay in step with this.
    const bool emCredito = edtReembolso->indice() == 1;
    const QString naoPago = AvisoDoQueNaoFoiPago(m_caixa.banco, m_devolucao);
    QString pergunta;
    // Asked for a cash refund alone: with store credit the amount counts as zero and the sentence
    // is left out.
    if (const Currency noCartao = emCredito ? 0 : pagoEm(Especie::cartao); noCartao > 0)
        pergunta += "Paga em cartão/PIX: R$ " + CurrToStr2(noCartao)
            + ". O que for estornado nele, lance também em Suprimento.\n";
    pergunta += naoPago;
    // The customer would keep it as credit. What the shop adds to each sale comes back with the next one.
    if (const Currency acrescimo = AcrescimoDevolvido(m_devolucao);
        emCredito && acrescimo > 0 && AcrescimoAutomatico() == 0)
        pergunta += "Inclui R$ " + CurrToStr2(acrescimo)
            + " de acréscimo: numa troca, cobre-o de novo (8) na outra mercadoria.\n";
    const QString notaQueFica =
        m_devolucao.venda > 0 ? fisco_AvisoDeNfeQueFica(m_caixa.banco, {m_devolucao.venda}) : QString();
    if (!notaQueFica.isEmpty())
        pergunta += notaQueFica + '\n' + comoVoltaComNfe;
    const QString jaVoltou = avisoDeQuemTrouxe(m_caixa.banco, m_devolucao, !notaQueFica.isEmpty());
    pergunta += jaVoltou;
    // A number and series identify a note within one store, so a namesake elsewhere matters just
    // when the sale was found that way.
    const QStringList iguais = m_achadaPelaNota ? VendasDeNotaIgual(m_caixa.banco, m_devolucao.venda) : QStringList();
    if (!iguais.isEmpty())
        pergunta += "Há uma NFC-e com o mesmo número e série na loja " + iguais.join("\ne na loja ") + ".\n"
            + ondeDevolver() + '\n';
    pergunta += QString("Confirma a devolução de R$ %1 em %2?")
                    .arg(lblTotal->text(), emCredito ? "crédito da loja" : "dinheiro");
    // These are the cases where a hasty Enter could cost money, so the question then defaults to
    // No. For credit the test is CreditoSeriaGanho; for cash it is whether part of the sale is
    // still unpaid. The card and surcharge notices do not count as doubts by themselves.
    const bool duvidosa = !notaQueFica.isEmpty() || !jaVoltou.isEmpty() || !iguais.isEmpty()
        || (emCredito ? CreditoSeriaGanho(m_caixa.banco, m_devolucao) : !naoPago.isEmpty());
    if (!(duvidosa ? PerguntaDefNao(pergunta) : PerguntaSimNao(pergunta)))
        return;
    // It is refused, and whoever is then looked for belongs there.
    if (emCredito && !ClienteCadastrado(m_devolucao.cliente))
        Foca(edtCliente);
    EfetuaDevolucao(m_pdv, m_devolucao, emCredito ? Reembolso::Credito : Reembolso::Dinheiro);
    conclui();
}

// Compares the sale found with the one on screen twice. If sale 60 is found while 52 is shown, the
// first test clears the screen and the second loads 60. If none is found, the old sale is cleared,
// so that its items cannot be returned by mistake, and the field is refused. If 52 is found again,
// neither test passes and the quantities already chosen stay.
void TFormDevolucVnd::buscaVenda(TAlignEdit* campo, Busca localiza, TAlignEdit* origem)
{
    if (campo->inteiro() == 0)
        return;
    const int venda = localiza(m_caixa.banco, origem->inteiro(), campo->inteiro());
    if (venda != m_devolucao.venda)
        mostra({});
    if (venda == 0) {
        const bool pedido = campo == edtVenda && edtCaixa->inteiro() == 0;
        recusa(campo,
               QString("Venda não encontrada.\n")
                   + (pedido ? "Um pedido só é devolvido aqui depois de fechado (" + Caminho::pedidosDeVenda + ", F8)."
                             : "O caixa em que foi feita precisa exportá-la antes.")
                   + (MultiLojas() ? '\n' + ondeDevolver() : QString()));
    }
    if (venda != m_devolucao.venda) {
        carregaVenda(venda);
        // Must come after carregaVenda, since mostra resets this flag on the way.
        m_achadaPelaNota = campo == edtNota;
    }
}

void TFormDevolucVnd::escolheVenda()
{
    const Resultado vendas = VendasParaDevolucao(m_caixa.banco);
    // A list shorter than the limit holds every sale there is to show; one that reaches it may
    // have left out older ones, and the title then tells how to find them.
    const bool todas = vendas.tamanho() < maximoDeVendasListadas;
    const auto linha =
        MostraConsulta(vendas, todas ? "Vendas" : "Últimas vendas. Para uma anterior, tecle Esc e digite o número.");
    // Leaving the list keeps the present return. Choosing a sale asks for confirmation when
    // quantities were already chosen, as loading it discards them.
    if (!linha
        || (TotalItensDevolucao(m_devolucao) > 0
            && !PerguntaDefNao("A devolução de R$ " + lblTotal->text()
                               + " ainda não foi feita.\nDeseja trocá-la pela desta venda?")))
        return;
    carregaVenda((*linha)["codigo"].inteiro());
}

void TFormDevolucVnd::carregaVenda(int venda)
{
    // Comes first because mostra clears the date and the buyer, which are filled in below. All the
    // search fields are then set from the sale found, whichever of them was used.
    mostra(CarregaItensVendaDevolucao(m_caixa.banco, venda));
    const IdentidadeDaVenda identidade = IdentificaVenda(m_caixa.banco, venda);
    edtCaixa->SetInteiro(identidade.ncaixa);
    edtVenda->SetInteiro(identidade.numero);
    edtNota->SetInteiro(identidade.nota);
    // A sale without a note gets the till's own series back, ready for the next search by note.
    edtSerie->SetInteiro(identidade.nota > 0 ? identidade.serie : m_caixa.serieNFCe);
    edtCoo->SetInteiro(identidade.coo);
    lblData->setText(FormataDataHora(identidade.data));
    lblComprador->setText(identidade.cliente);
    Foca(gridItens);
}

void TFormDevolucVnd::mostra(Devolucao devolucao)
{
    // Stored before anything else: defineCliente, pagoEm and mostraTotal all read m_devolucao.
    m_devolucao = std::move(devolucao);
    m_achadaPelaNota = false;
    gridItens->DefineLinhas(m_devolucao.itens);
    for (TVisor* visor : {lblData, lblComprador})
        visor->clear();
    lblPagamento->setText(m_devolucao.venda > 0 ? PagamentoDaVenda(m_caixa.banco, m_devolucao.venda) : QString());
    defineCliente(QString::number(m_devolucao.cliente));
    // Cash for what store credit paid would turn the one into the other. Without the sale, a debt may be for other
    // goods.
    edtReembolso->SetIndice(
        ClienteCadastrado(m_devolucao.cliente) && m_devolucao.venda > 0
        && (!AvisoDoQueNaoFoiPago(m_caixa.banco, m_devolucao).isEmpty() || pagoEm(Especie::credito) > 0));
    mostraTotal();
}

void TFormDevolucVnd::defineCliente(const QString& digitado)
{
    // The field first goes back to the customer in force, and takes the new code only once the
    // lookup has returned one. The code also goes into m_devolucao, which is what the refund uses.
    edtCliente->SetInteiro(m_devolucao.cliente);
    const ClienteDoCaixa cliente = ClienteDigitado(m_caixa, digitado);
    m_devolucao.cliente = cliente.codigo;
    edtCliente->SetInteiro(cliente.codigo);
    edtNomeCliente->setText(cliente.nome);
}

// With no starting text it switches the line between all and nothing: with 3 available, 0 becomes
// 3, while 1 or 3 becomes 0. With a digit it moves to the quantity field, where the digit replaces
// the selected value and typing goes on; the quantity is recorded on Enter or on leaving the
// field.
void TFormDevolucVnd::pedeQuantidade(const QString& inicio)
{
    const t_ItensDev* item = gridItens->atual();
    if (!item)
        return;
    if (inicio.isEmpty())
        return defineQuantidade(gridItens->indiceAtual(), item->quant > 0 ? 0 : item->disponivel());
    Foca(edtQuant);
    edtQuant->selectAll();
    edtQuant->insert(inicio);
}

void TFormDevolucVnd::defineQuantidade(int indice, Currency quant)
{
    // A negative index means that no line is selected.
    if (indice < 0)
        return;
    t_ItensDev& item = m_devolucao.itens[indice];
    edtQuant->selectAll(); // If it is refused, the next digits replace it.
    // Checked before the item is touched. An unchanged quantity skips this, so passing through the
    // field does not repeat the check.
    if (quant != item.quant)
        ConfereMultiploDevolvido({item}, quant);
    RegistraItemDevolucao(item, quant);
    // The item is changed inside m_devolucao, and the grid's line is then replaced to match.
    gridItens->SubstituiLinha(indice, item);
    // Read from the selected line and not from the index, because the button for all items goes
    // through lines other than the selected one.
    edtQuant->SetValor(gridItens->atual()->quant);
    mostraTotal();
}
