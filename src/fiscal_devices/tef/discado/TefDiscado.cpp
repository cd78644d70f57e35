#include "fiscal_devices/tef/discado/TefDiscado.h"

#include "core/Operador.h"
#include "fiscal_devices/tef/DiarioTef.h"
#include "fiscal_devices/tef/discado/ViasTef.h"
#include "platform/Arquivos.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"
#include "platform/Texto.h"
#include "till_state/RotinasCaixa.h"

#include <QScopeGuard>

namespace {

ArquivoTef camposDoCheque(const ChequeTef& cheque)
{
    ArquivoTef campos;
    if (cheque.numero < 1)
        return campos;
    campos.poe("006-000", cheque.cpfcgc.size() == 11 ? "F" : "J");
    campos.poe("007-000", cheque.cpfcgc);
    campos.poe("008-000", Hoje().toString("ddMMyyyy"));
    campos.poe("033-000", QString::number(cheque.banco));
    campos.poe("034-000", cheque.agencia);
    campos.poe("035-000", {});
    campos.poe("036-000", cheque.conta);
    campos.poe("037-000", cheque.digitoConta);
    campos.poe("038-000", QString::number(cheque.numero));
    campos.poe("039-000", "0");
    return campos;
}

QString dadosDaTransacao(const ArquivoTef& resposta)
{
    QString dados;
    if (!resposta.rede().isEmpty())
        dados += "\n    Rede:  " + resposta.rede();
    if (const QString nsu = resposta.campo("012-000").trimmed(); !nsu.isEmpty())
        dados += "\n    NSU:  " + nsu;
    if (const Currency valor = resposta.centavos("003-000"); valor != 0)
        dados += "\n    Valor:  " + CurrToStr2(valor);
    return dados;
}

/// How a dedicated manager reports a confirmation that it could not make.
bool falhaDeConfirmacao(const ArquivoTef& resposta)
{
    return resposta.comando() == "NCN" && resposta.rede().toUpper() == "DEDICADO";
}

/// A reply with neither approval nor receipt has only this to say.
void mostraMensagem(const ArquivoTef& resposta)
{
    MsgStatus({});
    if (!resposta.mensagem().isEmpty())
        MsgAtencao(resposta.mensagem());
    else if (!resposta.aprovada())
        MsgAtencao("Transação TEF não aprovada.");
}

} // namespace

TefDiscado::TefDiscado(Caixa& caixa)
    : ClienteTef(caixa)
{
    if (const auto config = ConfiguraTefDiscado())
        m_gerenciador.emplace(*config);
}

bool TefDiscado::transacionaCartao(Currency valor)
{
    const auto resposta = EfetuaTransacaoTef("CRT", valor);
    if (!resposta)
        return false;
    const Currency saque = resposta->centavos("708-000");
    const Currency desconto = resposta->centavos("709-000");
    if (saque < 0 || desconto < 0 || desconto > valor)
        throw Erro("A resposta do TEF traz valores inválidos.");
    registraCartao(valor + saque - desconto, std::nullopt, desconto);
    return true;
}

bool TefDiscado::transacionaCheque(Currency valor, const ChequeTef& cheque)
{
    return EfetuaTransacaoTef("CHQ", valor, camposDoCheque(cheque)).has_value();
}

bool TefDiscado::enviaDesfecho(bool confirmar)
{
    if (!m_gerenciador)
        return GerenciadorTef::copias(DonoDaResposta::Venda).isEmpty();
    if (!confirmar) {
        m_gerenciador->recolheResposta(m_gerenciador->resposta());
        return cancelaTodas(DonoDaResposta::Venda) && cancelaTodas(DonoDaResposta::Ninguem);
    }
    return std::ranges::all_of(GerenciadorTef::copias(DonoDaResposta::Venda),
                               [&](const QString& copia) { return ConfirmaTransacaoTef(copia); });
}

bool TefDiscado::imprimeVias(const QString& seDesistir)
{
    if (!pendente())
        return true;
    return std::ranges::all_of(GerenciadorTef::copias(DonoDaResposta::Venda), [&](const QString& copia) {
        return ProcessaRespostaTef(m_caixa, ArquivoTef::le(copia), m_gerenciador->config().TefCupomResumido,
                                   seDesistir);
    });
}

int TefDiscado::cupomPendente()
{
    const QStringList copias = GerenciadorTef::copias(DonoDaResposta::Venda);
    return copias.isEmpty() ? 0 : ArquivoTef::le(copias.last()).inteiro("002-000");
}

void TefDiscado::desfazAvulsas()
{
    if (!m_gerenciador)
        return;
    const ArquivoTef resposta = m_gerenciador->resposta();
    if (falhaDeConfirmacao(resposta)) {
        MsgAtencao("Falha ao confirmar uma transação " + resposta.comando() + ".\n" + resposta.mensagem());
        return m_gerenciador->apagaResposta();
    }
    if (!enviaDesfecho(false))
        MsgAtencao("Falha ao cancelar transação TEF pendente.");
    else if (!m_caixa.ecf.EcfDesligado)
        m_gerenciador->VerificaTefAtivo();
}

bool TefDiscado::ExecutaOperacaoTef(const QString& comando)
{
    const StatusEmCurso status("ACESSANDO O TEF...");
    if (!m_gerenciador || !livreParaOutraOperacao() || !m_gerenciador->VerificaTefAtivo())
        return false;
    const auto resposta = consulta(comando, {});
    if (!resposta)
        return true;
    if (!resposta->temComprovante()) {
        m_gerenciador->apagaResposta();
        mostraMensagem(*resposta);
        return true;
    }
    const QString copia = m_gerenciador->CopiaRespostaTef(DonoDaResposta::Ninguem);
    const bool impresso = ProcessaRespostaTef(m_caixa, *resposta, m_gerenciador->config().TefCupomResumido,
                                              "a operação do cartão será desfeita.");
    MsgStatus(impresso ? "FINALIZANDO TRANSAÇÃO TEF..." : "CANCELANDO TRANSAÇÃO TEF...");
    if (!impresso) {
        CancelaTransacaoTef(copia);
        return true;
    }
    // The customer has the receipt, which may be of money given back: a manager that is silent now must not lose it.
    // The decision comes first, or a stop in between would pass the reply off as that of an interrupted sale.
    Protege([] { DiarioTef{.decisao = DecisaoTef::Confirmar}.grava(); });
    GerenciadorTef::passaParaVenda(copia);
    decide(true);
    return true;
}

/// The reply, kept for the sale, when it is an approval.
std::optional<ArquivoTef> TefDiscado::EfetuaTransacaoTef(const QString& comando, Currency valor,
                                                         const ArquivoTef& cheque)
{
    if (!m_gerenciador) {
        MsgAtencao("Forma de pagamento indisponível.");
        return std::nullopt;
    }
    const StatusEmCurso status("ACESSANDO O TEF...");
    if (!m_gerenciador->VerificaTefAtivo())
        return std::nullopt;
    ArquivoTef campos;
    campos.poe("002-000", QString::number(m_caixa.ModoNFCe ? 0 : m_caixa.ecf.CooDocumentoAtual));
    campos.poe("003-000", ComZeros(3, valor.paraInteiro(2)));
    campos.poe("004-000", "0");
    campos.linhas << cheque.linhas;
    const auto resposta = consulta(comando, campos);
    if (!resposta)
        return std::nullopt;
    if (resposta->aprovada())
        m_gerenciador->CopiaRespostaTef(DonoDaResposta::Venda);
    else
        m_gerenciador->apagaResposta();
    if (!resposta->aprovada() || !resposta->temComprovante())
        mostraMensagem(*resposta);
    return resposta->aprovada() ? resposta : std::nullopt;
}

std::optional<ArquivoTef> TefDiscado::consulta(const QString& comando, const ArquivoTef& campos)
{
    m_gerenciador->recolheResposta(m_gerenciador->resposta());
    // Whatever is kept now, with nothing approved for this sale, must not be confirmed along with it.
    const bool livre = (pendente() || cancelaTodas(DonoDaResposta::Venda)) && cancelaTodas(DonoDaResposta::Ninguem);
    const int id = livre ? m_gerenciador->EnviaRequisicaoTef(comando, campos) : 0;
    if (id == 0)
        return std::nullopt;
    // The status would lie over the manager's own window.
    MsgStatus({});
    MostraMensagemPDV(m_caixa, "AGUARDANDO INSTRUÇÃO PARA", "PROCEDIMENTO DO GERENCIADOR TEF...");
    const auto resposta = m_gerenciador->aguardaResposta(id);
    MostraMensagemPDV(m_caixa, {});
    TrazTelaPDVFrente(m_caixa);
    return resposta;
}

bool TefDiscado::ConfirmaTransacaoTef(const QString& copia)
{
    MostraMensagemPDV(m_caixa, "CONFIRMANDO TEF...");
    const auto limpa = qScopeGuard([&] { MostraMensagemPDV(m_caixa, {}); });
    const ArquivoTef resposta = ArquivoTef::le(copia);
    if (!resposta.completo() || (resposta.temComprovante() && !EnviaConfirmacaoTef("CNF", resposta)))
        return false;
    deleteFile2(copia);
    return true;
}

bool TefDiscado::CancelaTransacaoTef(const QString& copia)
{
    MostraMensagemPDV(m_caixa, "CANCELANDO TEF...");
    const auto limpa = qScopeGuard([&] { MostraMensagemPDV(m_caixa, {}); });
    const ArquivoTef resposta = ArquivoTef::le(copia);
    if (!EnviaConfirmacaoTef("NCN", resposta))
        return false;
    deleteFile2(copia);
    MsgStatus({});
    MsgAtencao("Cancelada a Transação TEF.\n" + (m_gerenciador->config().TEFDISCADO ? dadosDaTransacao(resposta) : ""));
    if (resposta.comando() == "ADM")
        MsgAtencao("A operação feita em \"TEF - Funções\" não vale: refaça-a.");
    return true;
}

bool TefDiscado::EnviaConfirmacaoTef(const QString& comando, const ArquivoTef& resposta)
{
    if (resposta.campo("009-000").trimmed() == "FF")
        return true;
    if (!m_gerenciador->VerificaTefAtivo())
        return false;
    MostraMensagemPDV(m_caixa, resposta.rede().toUpper() + ": " + (comando == "CNF" ? "CONFIRMAÇÃO" : "CANCELAMENTO"));
    ArquivoTef campos;
    for (const char* numero : {"010-000", "012-000", "027-000"})
        campos.poe(numero, resposta.campo(numero));
    return m_gerenciador->EnviaRequisicaoTef(comando, campos) > 0;
}

bool TefDiscado::cancelaTodas(DonoDaResposta dono)
{
    return std::ranges::all_of(GerenciadorTef::copias(dono),
                               [&](const QString& copia) { return CancelaTransacaoTef(copia); });
}
