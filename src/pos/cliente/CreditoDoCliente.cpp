#include "pos/cliente/CreditoDoCliente.h"

#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/Telas.h"
#include "finance/Credito.h"
#include "platform/Formatos.h"
#include "pos/cliente/DbfPessoa.h"
#include "till_state/LiberacaoSupervisor.h"
#include "till_state/Modo.h"

namespace {

/// Whether a release given earlier in the sale, whatever for, also covers the customer's debts.
bool debitoLiberado(const Caixa& caixa)
{
    return PodeLiberarDebito(caixa.venda.liberacaoSupervisor);
}

/// Anyone not blocked is free, also where no letter says so.
QString posicaoGravada(const QString& letra)
{
    return letra == PosicaoCliente::bloqueado ? letra : PosicaoCliente::liberado;
}

tCreditoCliente posicaoCentral(Caixa& caixa, int cliente)
{
    const CreditoCliente central = ChecaCreditoCliente(caixa.banco, cliente);
    tCreditoCliente credito{.codigo = cliente, .limite = central.limite, .debitoAberto = central.aberto()};
    // No release covers what the shop refuses outright.
    const bool liberado = debitoLiberado(caixa);
    if (!liberado || tConfig::EcfBloqueioCliBloq())
        credito.posicao = posicaoGravada(central.posicao);
    if (!liberado || tConfig::EcfBloqueioCliVencido())
        credito.debitoVencido = central.vencido;
    if (!liberado)
        credito.chequesDevolvidos = central.chequesDevolvidos;
    return credito;
}

tCreditoCliente posicaoDe(Caixa& caixa, int cliente)
{
    try {
        if (EstaOnLine())
            return posicaoCentral(caixa, cliente);
    } catch (const ConexaoPerdida&) {
        PassaAoModoOffLine(caixa);
    }
    const tDbfPessoa pessoa(caixa.dmECF, cliente);
    // What the server said of his debts before the line dropped is still the best that is known.
    const tCreditoCliente& anterior = caixa.venda.credito;
    return {.codigo = cliente,
            .posicao = posicaoGravada(pessoa.posicao),
            .limite = pessoa.limite,
            .debitoAberto = anterior.codigo == cliente ? anterior.debitoAberto : std::nullopt};
}

/// What the till holds of it, for the questions that the whole shop asks of a customer's limit.
CreditoCliente limiteDe(const tCreditoCliente& credito)
{
    return {.aVencer = credito.debitoAberto.value_or(0), .limite = credito.limite};
}

/// As it was when the customer was chosen.
CreditoCliente limiteExibido(const EstadoVenda& venda)
{
    return {.aVencer = venda.creditoUtilizado.value_or(0), .limite = venda.limiteExibido};
}

/// Empty while nobody knows what the customer owes.
QString disponivelNoLimite(const tCreditoCliente& credito)
{
    return credito.debitoAberto ? "Disponível: R$ " + CurrToStr2(std::max<Currency>(limiteDe(credito).disponivel(), 0))
                                : QString();
}

QStringList liberacoesExigidas(const tCreditoCliente& credito, Currency valor)
{
    QStringList pedidos;
    if (credito.debitoVencido > 0)
        pedidos << "Solicite Supervisão: Débito vencido.";
    if (limiteDe(credito).excede(valor))
        pedidos << ("Limite excedido. Solicite Supervisão.\n" + disponivelNoLimite(credito)).trimmed();
    if (credito.posicao == PosicaoCliente::bloqueado)
        pedidos << "Solicite liberação de Supervisor.\nEstá bloqueado no cadastro.";
    if (credito.chequesDevolvidos > 0)
        pedidos << "Solicite Supervisão - Cadastro de Cheque";
    if (!EstaOnLine())
        pedidos << "Caixa Off-Line - Solicite Supervisão";
    return pedidos;
}

/// What no supervisor may release; empty when there is nothing. What the customer can mend at the counter comes last.
QString motivoDoBloqueio(const Caixa& caixa, Currency valor)
{
    const tCreditoCliente& credito = caixa.venda.credito;
    if (tConfig::EcfBloqueioCliBloq() && credito.posicao == PosicaoCliente::bloqueado)
        return "Está bloqueado no cadastro.";
    if (tConfig::EcfBloqueioCliVencido() && credito.debitoVencido > 0)
        return "Débito vencido: R$ " + CurrToStr2(credito.debitoVencido);
    const CreditoCliente limite = limiteDe(credito);
    const Currency tolerancia = caixa.config.PDVPACIMALIMITE;
    // With 0 a supervisor may release any amount.
    if (tolerancia <= 0 || !limite.excede(valor, tolerancia))
        return {};
    return credito.debitoAberto ? "Limite excedido. " + disponivelNoLimite(credito)
                                : "A compra passa do limite de R$ " + CurrToStr2(limite.limite) + '.';
}

} // namespace

bool ClienteCadastrado(int cliente)
{
    return cliente > 0 && cliente != consumidorSemCadastro;
}

Currency ValorDaCompra(const EstadoVenda& venda)
{
    return venda.subtotal - venda.descontoDav;
}

bool ChecaCreditoClientePDV(Caixa& caixa, int cliente, Currency valor)
{
    EstadoVenda& venda = caixa.venda;
    venda.credito = posicaoDe(caixa, cliente);
    const QStringList pedidos = liberacoesExigidas(venda.credito, valor);
    if (pedidos.isEmpty())
        return true;
    VerificaBloqueioCliente(caixa, valor);
    for (const QString& pedido : pedidos) {
        if (!LiberacaoSupervisor(caixa, pedido, impedimentoDeDebito))
            return false;
    }
    venda.liberacaoSupervisor = venda.supervisor;
    return true;
}

void VerificaBloqueioCliente(Caixa& caixa, Currency valor)
{
    if (const QString motivo = motivoDoBloqueio(caixa, valor); !motivo.isEmpty()) {
        AbreTela(TelaAvisoLimiteExcedido{motivo});
        throw Abortado();
    }
}

bool AtualizaCreditoVenda(Caixa& caixa, Currency valor)
{
    const EstadoVenda& venda = caixa.venda;
    if (!ClienteCadastrado(venda.cliente.codigo) || venda.modoDevolucao)
        return true;
    const Currency total = ValorDaCompra(venda) + valor;
    VerificaBloqueioCliente(caixa, total);
    if (limiteExibido(venda).excede(total) && !debitoLiberado(caixa)
        && !ChecaCreditoClientePDV(caixa, venda.cliente.codigo, total))
        return false;
    MostraLimiteDoCliente(caixa, total);
    return true;
}

void MostraLimiteDoCliente(Caixa& caixa, Currency valor)
{
    const CreditoCliente credito = limiteExibido(caixa.venda);
    QString texto = credito.limite > 0 ? "Limite:  " + CurrToStr2(credito.limite) : QString();
    if (!texto.isEmpty() && caixa.venda.creditoUtilizado)
        texto += " | Disponível:  " + CurrToStr2(credito.disponivel() - valor);
    caixa.tela().mostraLimiteCliente(texto);
}
