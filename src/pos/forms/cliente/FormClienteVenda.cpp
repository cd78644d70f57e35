/*
 * Lets the cashier say who is buying, and writes it to the sale only on F7. A typed code, a choice
 * from the list and a scanned card all go through trocaCliente, which replaces m_cliente and has
 * mostraCliente redraw the fields from it. The customer is loaded in FormShow, not in the
 * constructor, so cliente() and comprador() have nothing to tell before that. A derived dialog
 * joins in through clienteMudou and campoInicial.
 */
#include "pos/forms/cliente/FormClienteVenda.h"

#include "core/Configuracao.h"
#include "core/Documentos.h"
#include "finance/cliente/CadastroCliente.h"
#include "pos/cliente/CreditoDoCliente.h"
#include "pos/exportacao/DavsDaVenda.h"
#include "sales/ClienteDaVenda.h"

namespace {

void oferece(TCombo* combo, const QString& nenhum, const QList<CodigoENome>& opcoes, int escolhido)
{
    combo->clear();
    combo->addItem(nenhum, 0);
    for (const CodigoENome& opcao : opcoes)
        combo->addItem(opcao.nome, opcao.codigo);
    // findData gives -1 for a code that is not among the options, and max turns that into 0, the
    // entry for none.
    combo->setCurrentIndex(std::max(combo->findData(escolhido), 0));
    // A hidden combo still stands at its entry of code 0, so comprador() reads 0 from it.
    combo->setVisible(!opcoes.isEmpty());
}

} // namespace

TFormClienteVenda::TFormClienteVenda(Caixa& caixa, Comprador comprador, const QString& titulo)
    : TFormPadraoECF(titulo)
    , m_caixa(caixa)
    , m_inicial(std::move(comprador))
{
    paf_DesativaMenuFiscal();
    btnF7->SetRotulo("Confirmar");
    edtNomeCliente->setMinimumWidth(300);
    monta({EmLinha({{"Cliente:", edtCliente, 8}, {"Nome:", edtNomeCliente}, {"CPF/CNPJ na nota:", edtCpfCgc}}),
           EmLinha({{"Dependente:", edtDependente, 26}, {tConfig::NomeItemSe() + ':', edtItemSe, 26}})});
    aoSair(edtCliente, [this] { trocaCliente(edtCliente->texto()); });
    const auto escolhe = [this](int codigo) {
        if (codigo == 0)
            return;
        trocaCliente(QString::number(codigo));
        // Left behind the code, the cursor would add the next digit to it.
        Foca(campoInicial());
    };
    botao("btnF2", "Pesquisar", [this, escolhe] { escolhe(EscolheCliente(m_caixa, edtCliente->nome())); });
    botao("btnF3", "Cartão do cliente", [escolhe] { escolhe(PerguntaCartaoCliente()); });
}

void TFormClienteVenda::FormShow()
{
    const auto inicial = CarregaClienteDoCaixa(m_caixa, m_inicial.cliente);
    m_cliente = inicial ? *inicial : *CarregaClienteDoCaixa(m_caixa, consumidorSemCadastro);
    mostraCliente(m_inicial);
    Foca(campoInicial());
}

void TFormClienteVenda::btnF7Click()
{
    DefineClienteDaVenda(m_caixa, comprador());
    conclui();
}

Comprador TFormClienteVenda::comprador() const
{
    return {.cliente = m_cliente.codigo,
            .cpfcgc = edtCpfCgc->texto(),
            .dependente = edtDependente->currentData().toInt(),
            .itemSe = edtItemSe->currentData().toInt()};
}

void TFormClienteVenda::trocaCliente(const QString& digitado)
{
    // Refused, the entry goes back to the customer that the dialog has, so that F7 confirms what is shown.
    edtCliente->SetInteiro(m_cliente.codigo);
    const ClienteDoCaixa novo = ClienteDigitado(m_caixa, digitado);
    // The same customer again must stop here, since mostraCliente would undo the dependant, the
    // item and the CPF already entered.
    if (novo.codigo == m_cliente.codigo)
        return;
    m_cliente = novo;
    // The CPF and the dependant are not carried over, as they belonged to the previous customer.
    mostraCliente({.itemSe = ItemSeDosDavs(m_caixa.venda)});
    clienteMudou();
}

void TFormClienteVenda::mostraCliente(const Comprador& comprador)
{
    const bool cadastrado = ClienteCadastrado(m_cliente.codigo);
    const bool semCpf = cadastrado && !CpfCgcIdentifica(m_cliente.cpfCgc);
    edtCliente->SetInteiro(m_cliente.codigo);
    edtNomeCliente->setText(m_cliente.nome);
    // A registered customer shows the CPF of the registration, and the field is locked; only an
    // unregistered one shows what the sale or the cashier gave.
    edtCpfCgc->setText(semCpf ? "" : FormataCPFCNPJ(cadastrado ? m_cliente.cpfCgc : comprador.cpfcgc));
    edtCpfCgc->setEnabled(!cadastrado);
    edtCpfCgc->setPlaceholderText(semCpf ? "Sem CPF no cadastro" : "");
    Status(semCpf ? "Para pôr o CPF na nota, à vista, apague o código do cliente e digite o CPF."
               : edtCpfCgc->texto().isEmpty()
               ? "CPF na nota, sem cadastro: tecle Enter em \"Cliente\" e digite-o no campo seguinte."
               : "");
    oferece(edtDependente, "O próprio cliente", DependentesDoCliente(m_caixa, m_cliente.codigo), comprador.dependente);
    oferece(edtItemSe, "Nenhum", ItensSeDoCliente(m_caixa, m_cliente.codigo), comprador.itemSe);
}
