/*
 * Composes the texts that end a sale: the coupon's footer, the NFC-e's additional text, the debt
 * statement to be signed and the totals on the till's list. The customer's debt is asked of the
 * central database, and a connection lost there puts the till off-line without stopping the sale.
 * The statement reads the instalments from the `receber` rows, so these must be written before it
 * is composed. The amounts paid come from the payment state in memory.
 */
#include "pos/pagamento/RodapeDoCupom.h"

#include "core/Campos.h"
#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/EnderecoImpresso.h"
#include "core/NotasDoRecibo.h"
#include "devices/Comprovante.h"
#include "finance/Credito.h"
#include "finance/Financ.h"
#include "finance/Pessoa.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"
#include "pos/pagamento/Especies.h"
#include "till_state/Modo.h"

namespace {

constexpr int colunasDoRodape = 46;
constexpr int colunasDaDeclaracao = 34;

QString linhaDeTributos(Caixa& caixa)
{
    const EstadoVenda& venda = caixa.venda;
    Currency tributos;
    for (const ItemDbf& item : caixa.dmECF.itens.onde(&ItemDbf::nvenda, venda.numero)) {
        // Each line is rounded to cents before it is added, so the total is a sum of whole cents.
        if (item.item > 0 && item.ibpt_aprox > 0)
            tributos += RoundToCurr(2, item.ibpt_aprox);
    }
    // Taxes follow the discount or surcharge in proportion: 20.00 on a subtotal of 100.00 with
    // -10.00 become 18.00, shown as 20% of the total of 90.00.
    if (venda.subtotal != 0)
        tributos += RoundToCurr(2, tributos * venda.descAcres / venda.subtotal);
    return "Vl Apr Tributos R$ " + CurrToStr2(tributos) + " (" + CurrToStr2(tributos * 100 / venda.total)
        + "%) Fonte: IBPT \n";
}

QString linhasDoCliente(const tConsumidorFinal& cliente)
{
    QString texto = ("CLIENTE: " + ComZeros(4, cliente.codigo) + " - " + cliente.nome.trimmed()).left(colunasDoRodape);
    // Only the digits are counted, so punctuation does not matter: 11 make a CPF, any other count
    // a CNPJ. The id is printed as it was given.
    if (!cliente.cpfcgc.trimmed().isEmpty())
        texto += (soNumero(cliente.cpfcgc).size() == 11 ? "\nCPF: " : "\nCNPJ: ") + cliente.cpfcgc;
    if (!cliente.endereco.trimmed().isEmpty()) {
        const EnderecoImpresso endereco{cliente.endereco, cliente.numero, cliente.complemento, cliente.bairro};
        texto += '\n' + endereco.texto("{rua} Nº {numero} {complem}-{bairro}").left(colunasDoRodape);
    }
    return texto + '\n';
}

QStringList debitoRestante(Caixa& caixa)
{
    if (ConfigLigada("ecf_NaoMostrarDebTotCupom") || !EstaOnLine())
        return {};
    // A line of information never holds the fiscal document back.
    try {
        const int cliente = caixa.venda.cliente.codigo;
        const Currency debito = ChecaCreditoCliente(caixa.banco, cliente).aberto();
        if (debito <= 0)
            return {};
        QStringList linhas{"VALOR DÉBITO RESTANTE: " + CurrToStr2(debito) + " (Sem Correção)"};
        return linhas << NotaDosChequesACompensar(caixa.banco, cliente);
    } catch (const ConexaoPerdida&) {
        // A lost connection also changes the till's mode; another SQL error only leaves the debt
        // out.
        PassaAoModoOffLine(caixa);
    } catch (const ErroSQL&) {
    }
    return {};
}

QString tabelaDeParcelas(const std::vector<ReceberDbf>& parcelas)
{
    const QString traco = "   " + QString(colunasDaDeclaracao, '-') + '\n';
    QString texto = '\n' + traco + "   Documento    Vencimento      Valor\n" + traco;
    // The row must fill the 34 columns of the rule: 13 for the document and 11 for the amount
    // leave 10 for the date.
    for (const ReceberDbf& parcela : parcelas)
        texto += "   " + rStr(13, parcela.docto + '/' + QString::number(parcela.parcela)) + FormataData(parcela.vencto)
            + CurrToStr2(parcela.valor).rightJustified(11) + '\n';
    return texto + traco + '\n';
}

void AdicionaTotalListaItens(Caixa& caixa, const QString& rotulo, Currency valor)
{
    // Amounts of zero or less are skipped, and ListaTotaisDaVenda relies on it to leave out
    // species that were not used.
    if (valor > 0)
        caixa.tela().acrescentaLinha(rotulo, valor);
}

} // namespace

QString MontaRodapeDoCupom(Caixa& caixa)
{
    EstadoVenda& venda = caixa.venda;
    const bool identificado = venda.cliente.codigo > 0 && venda.cliente.codigo != consumidorSemCadastro;
    const QStringList debito = identificado ? debitoRestante(caixa) : QStringList();
    const QString operador = "Operador: " + OperadorDoComprovante();

    // Assigned, not appended, so composing the footer again starts afresh. The tax line appears
    // only with the fiscal printer in use.
    venda.rodapeCupom = caixa.ecf.EcfDesligado ? QString() : linhaDeTributos(caixa);
    if (identificado)
        venda.rodapeCupom += linhasDoCliente(venda.cliente);
    for (const QString& linha : debito)
        venda.rodapeCupom += linha + '\n';
    // The seller's name may take the operator's place here, but the text returned names the
    // operator either way.
    venda.rodapeCupom +=
        (tConfig::EcfVendor() && venda.vendedor > 0 ? "Vendedor: " + venda.nomeVendedor : operador).left(45);
    // The empty last element leaves a trailing " | " after the operator.
    return (debito + QStringList{operador, {}}).join(" | ");
}

QString DeclaracaoDeDebito(Caixa& caixa)
{
    const QString mensagem = LerConfig("PDVMSGCC");
    if (caixa.pagamento.ValorCC <= 0 || mensagem.isEmpty())
        return {};
    QString texto = "   VALOR DO DÉBITO:  R$ " + CurrToStr2(caixa.pagamento.ValorCC) + '\n';
    auto parcelas = caixa.dmECF.receber.onde(&ReceberDbf::codigo, caixa.venda.numero);
    // What is left are the on-account instalments, which the customer's signature is for.
    std::erase_if(parcelas, [](const ReceberDbf& p) { return EspecieDoTitulo(p.docto) == Especie::cheque; });
    if (!parcelas.empty())
        texto += tabelaDeParcelas(parcelas);
    // The shop's text is cut by length, not at words: 80 characters make lines of 34, 34 and 12.
    for (qsizetype inicio = 0; inicio < mensagem.size(); inicio += colunasDaDeclaracao)
        texto += "   " + mensagem.mid(inicio, colunasDaDeclaracao) + '\n';
    const tConsumidorFinal& cliente = caixa.venda.cliente;
    return texto + "\n\n         ----------------------------\n                  Assinatura\n\n" + cliente.nome + '\n'
        + cliente.cpfcgc;
}

void ListaTotaisDaVenda(Caixa& caixa)
{
    const EstadoVenda& venda = caixa.venda;
    const EstadoPagamento& pago = caixa.pagamento;
    caixa.tela().acrescentaLinha({}, 0);
    caixa.tela().acrescentaLinha("--", 0);
    // Both differences are offered and at most one is positive: 100.00 sold for 90.00 lists a
    // discount of 10.00, and the surcharge of -10.00 is dropped.
    AdicionaTotalListaItens(caixa, "Desconto", venda.subtotal - venda.total);
    AdicionaTotalListaItens(caixa, "Acréscimo", venda.total - venda.subtotal);
    AdicionaTotalListaItens(caixa, "Total R$", venda.total);
    for (const QString& especie : Especie::dePagamento)
        AdicionaTotalListaItens(caixa, NomeNoCaixa(especie), ValorPago(pago, especie));
    AdicionaTotalListaItens(caixa, "Troco R$", pago.TrocoEfetivado);
}
