/*
 * Writes the closing part of a sale voucher, line by line, to the receipt that is already open.
 * ImprimeRodapeOrcamento sets the order: totals, payments with the change, customer with debt and
 * instalments, then seller. Payments come from the till while the sale is still there, otherwise
 * from its stored rows. Customer data is asked of the central server first and then of the
 * off-line store, so a lost connection shortens the text without stopping it.
 */
#include "fiscal_devices/recibos/RodapeOrcamento.h"

#include "core/Campos.h"
#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/NotasDoRecibo.h"
#include "devices/Comprovante.h"
#include "platform/Formatos.h"
#include "platform/Juncao.h"
#include "platform/Texto.h"

namespace {

/// A wider amount is written whole.
QString emColuna(Currency valor)
{
    return CurrToStr2(valor).rightJustified(9);
}

// The labels of the totals are 15 characters wide, as in "Total........: ", which with the 9 of
// emColuna ends their amounts in column 24.
void escreveValor(const QString& rotulo, Currency valor)
{
    EscreveLinhaComprovante(rotulo + emColuna(valor));
}

/// What the customer handed over while the sale is still on the till; afterwards, what its rows booked.
EstadoPagamento pagamentoDe(Caixa& caixa, int venda)
{
    if (venda == caixa.venda.numero && TotalEspeciesPagto(caixa.pagamento) != 0)
        return caixa.pagamento;
    EstadoPagamento pago;
    // Rows of the same especie add up in its field, 30 and 20 giving 50. A row whose especie has
    // no such field is left out.
    for (const MovpdvDbf& linha : caixa.dmECF.movpdv.onde(&MovpdvDbf::codigo, venda)) {
        if (const auto valor = ValorPagoEm.de(linha.especie))
            pago.*(*valor) += linha.valor;
    }
    return pago;
}

void ImprimeEspeciesVenda(Caixa& caixa, const VendaDbf& venda)
{
    if (!ConfigLigada("Ecf_ImpressaoEspecies"))
        return;
    const EstadoPagamento pago = pagamentoDe(caixa, venda.codigo);
    for (const QString& especie : Especie::dePagamento) {
        if (const Currency valor = ValorPago(pago, especie); valor > 0)
            escreveValor(TextoDaEspecie(especie).leftJustified(13, u'.') + ": ", valor);
    }
    const Currency soma = TotalEspeciesPagto(pago);
    // There is no change without a total, without an excess, or when store credit alone covers the
    // sale. A total of 80 paid with 100 in cash prints 20; against a store credit of 100 it prints
    // nothing.
    if (venda.valor == 0 || venda.valor >= soma || venda.valor <= pago.ValorCR)
        return;
    // The change as booked is the smaller one when part of a store credit was left unused.
    escreveValor("Troco........: ", pago.ValorCR > 0 ? std::min(venda.troco, soma - venda.valor) : soma - venda.valor);
}

QString clienteNaCentral(Banco& banco, const VendaDbf& venda)
{
    // The left joins keep the customer when the city or the dependant has no row. The dependant
    // must also belong to this customer.
    const auto cliente = banco.linha(R"(
        SELECT c.nome, c.endereco, c.bairro, m.nome AS cidade, d.nome AS dependente
        FROM cliente c
        LEFT JOIN cidades m ON m.codigo = c.municipio
        LEFT JOIN clidep d ON d.codigo = $1 AND d.resp = c.codigo
        WHERE c.codigo = $2)",
                                     {venda.clidep, venda.resp});
    if (!cliente)
        return {};
    const auto campo = [&](const char* nome) { return (*cliente)[nome].texto().trimmed(); };
    QStringList linhas{campo("nome")};
    if (!campo("endereco").isEmpty())
        linhas << campo("endereco");
    if (!(campo("bairro") + campo("cidade")).isEmpty())
        linhas << JuntaPreenchidos({campo("bairro"), campo("cidade")}, " - ");
    if (!campo("dependente").isEmpty())
        linhas << "--"
               << "Dependente: " + campo("dependente");
    return linhas.join('\n');
}

/// The voucher comes out even when the server does not answer.
template <std::invocable Consulta>
std::invoke_result_t<Consulta> seOnLine(const Consulta& consulta)
{
    // Only Erro is absorbed. After it, or off line, the caller gets an empty result and must take
    // it as no answer.
    try {
        if (EstaOnLine())
            return consulta();
    } catch (const Erro&) {
    }
    return {};
}

QString textoDoCliente(Caixa& caixa, const VendaDbf& venda)
{
    // A name held by the sale still on the till wins over both stores and is returned without the
    // label.
    if (venda.codigo == caixa.venda.numero && !caixa.venda.cliente.nome.isEmpty())
        return caixa.venda.cliente.nome;
    QString texto = seOnLine([&] { return clienteNaCentral(caixa.banco, venda); });
    if (texto.isEmpty())
        texto = caixa.dmECF.cliente.localiza(&ClienteDbf::codigo, venda.resp).value_or(ClienteDbf()).nome;
    return "Cliente: " + texto.trimmed();
}

void escreveParcelas(const std::vector<ReceberDbf>& parcelas)
{
    if (parcelas.empty())
        return;
    EscreveLinhaComprovante("\nDOCUMENTO     VENCIMENTO      VALOR");
    ImprimeLinhaSeparadora('-');
    for (const ReceberDbf& parcela : parcelas) {
        // A docto of 1234 with parcela 2 gives 1234/02.
        const QString documento = parcela.docto + '/' + ComZeros(2, parcela.parcela);
        escreveValor(documento + "  " + FormataData(parcela.vencto) + "  ", parcela.valor);
    }
}

void escreveCliente(Caixa& caixa, const VendaDbf& venda, const DebitoDoCliente& debito)
{
    // The server is asked only when a check was supplied and the setting does not hide the debt.
    // Without an answer neither the debt nor the cheque notes appear.
    if (debito && !ConfigLigada("Ecf_NaoMostrarDebTotCupom")) {
        if (const Currency devido = seOnLine([&] { return debito(venda.resp); }); devido > 0) {
            escreveValor("DEB/TOT......: ", devido);
            for (const QString& nota : seOnLine([&] { return NotaDosChequesACompensar(caixa.banco, venda.resp); }))
                EscreveLinhaComprovante(nota);
        }
    }
    EscreveLinhaComprovante('\n' + textoDoCliente(caixa, venda));
    if (ImpressoraAtual().dados.cabecalho)
        escreveParcelas(caixa.dmECF.receber.onde(&ReceberDbf::codigo, venda.codigo));
}

} // namespace

void ImprimeRodapeOrcamento(Caixa& caixa, const VendaDbf& venda, const DebitoDoCliente& debito)
{
    ImprimeLinhaSeparadora('-');
    if (venda.descacres != 0) {
        // descacres is already inside valor and is negative for a discount: 95 with -5 prints a
        // subtotal of 100.
        escreveValor("Subtotal.....: ", venda.valor - venda.descacres);
        escreveValor("Desc./Acrésc.: ", venda.descacres);
    }
    escreveValor("Total........: ", venda.valor);
    ImprimeEspeciesVenda(caixa, venda);
    if (venda.resp > 0 && venda.resp != consumidorSemCadastro)
        escreveCliente(caixa, venda, debito);
    // The cut at 45 counts the label but not the line break before it.
    if (const QString vendedor = TextoDoVendedor(caixa.dmECF, venda.vendor); !vendedor.isEmpty())
        EscreveLinhaComprovante('\n' + ("Vendedor: " + vendedor).left(45));
}

QString TextoDoVendedor(BaseOffLine& dmECF, int vendedor)
{
    const auto funcionario = vendedor > 0 ? dmECF.funario.localiza(&CodigoNomeDbf::codigo, vendedor) : std::nullopt;
    return funcionario ? QString::number(vendedor) + '.' + funcionario->nome : QString();
}
