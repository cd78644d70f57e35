/*
 * Offers and prints the papers that go with a closed sale or a received payment, on the fiscal
 * printer or outside it. The functions take the current sale's number, customer and payment from
 * the till's state, and several read back rows of the off-line store, so they need the sale saved
 * there and that state not yet cleared. What is printed depends on the settings, on the amounts
 * paid and on the cashier's answers.
 */
#include "pos/pagamento/ComprovantesDoFechamento.h"

#include "core/Configuracao.h"
#include "core/Operador.h"
#include "core/Sessao.h"
#include "devices/Comprovante.h"
#include "finance/ComprovanteRecebimento.h"
#include "finance/Credito.h"
#include "fiscal_devices/ecf/ComprovantesEcf.h"
#include "fiscal_devices/ecf/RegistroDeDocumentos.h"
#include "fiscal_devices/ecf/TextoEcf.h"
#include "fiscal_devices/recibos/ComprovanteOuRelatorio.h"
#include "fiscal_devices/recibos/ComprovantesVenda.h"
#include "nfce/NFCe.h"
#include "platform/Texto.h"
#include "pos/pagamento/DocumentosDeCobranca.h"
#include "pos/pagamento/RodapeDoCupom.h"

namespace {

constexpr int trocaSempre = 2;
constexpr int trocaPerguntando = 3;

/// The first copy is what the shop has against a customer who denies the debt, and nothing prints it later.
bool querVia(int via)
{
    return PerguntaSimNao((via == 1 ? "Comprovante de débito, para o cliente assinar:\n" : "")
                          + QString("Confirma emissão da %1ª via do comprovante?").arg(via));
}

// A setting of 0 or less still gives one copy.
int viasDaDeclaracao()
{
    return std::max(ConfigInteira("PdvMsgCC_nVias"), 1);
}

// Prints one copy. The sale's number is padded to six digits, so 123 shows as 000123, and the
// key's line is left out when there is no key.
void imprimeDeclaracao(const Caixa& caixa, const QString& declaracao, const QString& chave = {})
{
    AbreComprovante("COMPROVANTE DE DÉBITO Nº " + ComZeros(6, caixa.venda.numero), Cabecalho::DaLoja);
    if (!chave.isEmpty())
        EscreveLinhaComprovante(chave);
    EscreveLinhaComprovante();
    EscreveLinhaComprovante(declaracao);
    ConcluiComprovante();
}

// Empty when the sale has no row in the off-line store, or the row holds no key.
QString chaveDaNota(Caixa& caixa)
{
    return caixa.dmECF.venda.localiza(&VendaDbf::codigo, caixa.venda.numero).value_or(VendaDbf()).nfce_chave;
}

// What was received in each kind of payment, net of the change given. Cash of 100.00 and card of
// 50.00, with 30.00 of change, give 70.00 in cash and 50.00 on the card.
QList<EspecieRecebida> especiesRecebidas(const EstadoPagamento& pago)
{
    QList<EspecieRecebida> recebidas;
    for (const QString& especie : Especie::todas(Especie::dinheiro, Especie::carteira, Especie::ticket,
                                                 Especie::credito, Especie::cheque, Especie::cartao))
        recebidas << EspecieRecebida{especie, ValorPago(pago, especie)};
    // Change is taken from the first entry, so cash has to stay first in the list above.
    recebidas.first().valor -= pago.TrocoEfetivado;
    // This has to follow the subtraction: cash that went back entirely as change comes to zero and
    // must not be listed.
    recebidas.removeIf([](const EspecieRecebida& recebida) { return recebida.valor <= 0; });
    return recebidas;
}

} // namespace

void ImprimeReciboDeQuitacao(Caixa& caixa)
{
    // With the first setting off, the receipt is printed without a question. With it on, nothing
    // is printed unless the second setting is on too and the cashier says yes.
    if (ConfigLigada("ECF_DESATIVARIMPRESSAOCUPOM")
        && !(ConfigLigada("ECF_PERGUNTARDESATIVARIMPRESSAO") && PerguntaSimNao("Deseja emitir o comprovante?")))
        return;
    MsgStatus("AGUARDE EMISSÃO DO COMPROVANTE...");
    ImprimeQuitacao(caixa, caixa.venda.numero, caixa.venda.codop);
}

// The amounts come from the saved movement's rows, one entry for each, and not from the payment in
// progress, so the result depends on the number passed and not on the current sale.
void ImprimeQuitacao(Caixa& caixa, int movimento, int operacao)
{
    QList<EspecieRecebida> especies;
    for (const MovpdvDbf& linha : caixa.dmECF.movpdv.onde(&MovpdvDbf::codigo, movimento))
        especies << EspecieRecebida{linha.especie, linha.valor};
    ImprimeComprovanteRecebimento(caixa.banco, operacao, especies);
}

void RegistraRecebimentoNoEcf(Caixa& caixa)
{
    TravaTeclado(true);
    for (const auto& [especie, valor] : especiesRecebidas(caixa.pagamento))
        RecebimentoNaoFiscalEspecie(caixa, especie, valor);
}

// The customer's open balance is looked up only after a yes.
void OfereceComprovanteDePagamentoEcf(Caixa& caixa)
{
    if (PerguntaSimNao("Confirma emissão do comprovante?"))
        ImprimeComprovantePagamentoEcf(caixa, caixa.venda.codop,
                                       ChecaCreditoCliente(caixa.banco, caixa.venda.cliente.codigo).aberto());
}

void OfereceDanfe(Caixa& caixa, tNFCe& emissor)
{
    if (PerguntaSimNao("Confirma emissão do DANFE?"))
        emissor.ImprimeDanfce(chaveDaNota(caixa));
}

// An empty declaration means that there is nothing to sign, and no copy is offered. Each copy has
// its own question, and refusing one still leaves the next to be offered.
void OfereceDeclaracaoDeDebito(Caixa& caixa, bool comNota)
{
    const QString chave = comNota ? chaveDaNota(caixa) : QString();
    const QString declaracao = DeclaracaoDeDebito(caixa);
    for (int via = 1; !declaracao.isEmpty() && via <= viasDaDeclaracao(); ++via) {
        if (querVia(via))
            imprimeDeclaracao(caixa, declaracao, chave);
    }
}

void ImprimeSaldoDeCredito(Caixa& caixa)
{
    if (caixa.pagamento.saldoCredito.valor > 0)
        ImprimeComprovanteSaldoCredito(caixa);
}

// The question covers the sale's receipt only: the debt declaration, when there is one, follows
// whatever the answer, in all its copies and without asking.
void OfereceComprovanteDeVenda(Caixa& caixa)
{
    if (PerguntaSimNao("Confirma emissão do comprovante?"))
        ImprimeOrcamentoVenda(caixa, caixa.venda.numero,
                              [&](int cliente) { return ChecaCreditoCliente(caixa.banco, cliente).aberto(); });
    const QString declaracao = DeclaracaoDeDebito(caixa);
    for (int via = 1; !declaracao.isEmpty() && via <= viasDaDeclaracao(); ++via)
        imprimeDeclaracao(caixa, declaracao);
}

void OfereceDeclaracaoNoEcf(Caixa& caixa)
{
    const QString declaracao = DeclaracaoDeDebito(caixa);
    // Here a refusal ends the loop: whoever declines the first copy is not asked about the second.
    for (int via = 1; !declaracao.isEmpty() && via <= viasDaDeclaracao() && querVia(via); ++via) {
        TravaTeclado(true);
        MsgStatus("AGUARDE EMISSÃO DO COMPROVANTE DE DÉBITO...");
        const bool impressa = ImprimeTextoEcf(caixa, QString("   %1ª VIA COMPROVANTE DÉBITO \n").arg(via) + declaracao);
        // This second call, with no text, is made even when the first one failed, and either
        // failure brings the warning below.
        const bool fechada = ImprimeTextoEcf(caixa, TextoNuloEcf, TextoNuloEcf);
        // The keyboard is released before the warning and before the next copy's question, which
        // needs an answer.
        TravaTeclado(false);
        if (!impressa || !fechada)
            MsgAtencao("Não foi possível emitir o comprovante de débito vinculado ao cupom fiscal.");
    }
}

// Without a delivery row for the sale, the cashier is not even asked.
void OfereceComprovanteDeEntrega(Caixa& caixa)
{
    if (caixa.dmECF.entrega.existe(&EntregaDbf::nvenda, caixa.venda.numero)
        && PerguntaSimNao("Confirma emissão do Serviço de Entrega?"))
        ImprimeComprovanteEntrega(caixa, caixa.venda.numero);
}

void OfereceComprovanteDeTroca(Caixa& caixa)
{
    const int modo = tConfig::EcfComprovanteTroca();
    // Mode 2 prints without asking, mode 3 prints after a yes, and any other value prints nothing.
    if (modo != trocaSempre && !(modo == trocaPerguntando && PerguntaSimNao("Imprimir comprovante para Troca?")))
        return;
    if (caixa.ecf.EcfDesligado)
        ImprimeComprovanteTroca(caixa, caixa.venda.numero);
    else
        ImprimeComprovanteTrocaEcf(caixa, caixa.venda.numero);
}

void OfereceComprovanteDeCozinha(Caixa& caixa)
{
    if (!ConfigLigada("BarRestCompCozinha"))
        return;
    // A table that pays has eaten what its orders brought. What the till added is still to be made.
    const bool servida = std::ranges::all_of(ItensValidos(caixa.dmECF.itens.onde(&ItemDbf::nvenda, caixa.venda.numero)),
                                             &ItemDbf::davpre);
    const QString pergunta = "Confirma emissão do comprovante de cozinha?";
    // One valid item without davpre is enough for the ordinary question. With no valid items at
    // all, all_of is true and the question defaults to no.
    if (servida ? PerguntaDefNao(pergunta) : PerguntaSimNao(pergunta))
        ImprimeComprovanteCozinha(caixa, caixa.venda.numero);
}

void OfereceDocumentosDeCobranca(Caixa& caixa)
{
    // Nothing is offered unless part of the sale was paid as CC.
    if (caixa.pagamento.ValorCC <= 0)
        return;
    const int venda = caixa.venda.numero;
    const bool visualizar = CodUsuarioLogado() == 1;
    // The plan's dialog has asked, but a sale taken up again after a stop knows neither the plan nor the answer.
    const bool porResponder = !tConfig::EcfPlanoVeAtivo() || caixa.venda.plano.codigo < 0;
    if (tConfig::EcfEmitirCarne() && PerguntaSimNao("Confirma emissão do Carnê?"))
        ImprimeCarneVendaPDV(caixa, venda, visualizar);
    if (tConfig::EcfEmitirDuplicata() && PerguntaSimNao("Confirma emissão da Duplicata?"))
        ImprimeDuplicataVendaPDV(caixa, venda, visualizar);
    // A boleto already asked for is printed without another question. Otherwise, with the plan's
    // dialog active and a plan code of 0 or more, an unset emitirBoleto counts as a no. With a
    // code of -1 the question is put here, if PdvGerarBoleto is on.
    if (caixa.venda.emitirBoleto
        || (tConfig::PdvGerarBoleto() && porResponder && PerguntaSimNao("Deseja emitir o Boleto?")))
        ImprimeBoletosVendaPDV(caixa, venda);
}
