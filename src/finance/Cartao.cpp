#include "finance/Cartao.h"

#include "core/CondicaoPagto.h"
#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/Operador.h"
#include "core/Sessao.h"
#include "finance/Financ.h"
#include "platform/Relogio.h"
#include "platform/Texto.h"

namespace {

QString condicaoPara(const QString& condicao, int parcelas)
{
    if (CondicaoGravada(condicao) == CondicaoPagto::Indefinida)
        return condicao;
    if (condicao.front().isLetter())
        return parcelas > 1 ? Modalidade::aPrazo : Modalidade::aVista;
    return QString::number(int(parcelas > 1 ? CondicaoPagto::APrazo : CondicaoPagto::AVista));
}

QDate emissaoDoLote(const QString& lote)
{
    if (const QDate data = QDate::fromString("20" + lote.left(6), "yyyyMMdd"); data.isValid())
        return data;
    MsgAtencao("Data de emissão do lote " + lote
               + " não foi reconhecida.\nSerá utilizado a data atual para preenchimento da emissão.");
    return Hoje();
}

int acumulaNoLote(Banco& banco, const ParcelaCartao& parcela, QDate emissao)
{
    const QString docto = "CT-" + parcela.lote;
    const QString refcia = "ADM" + ComZeros(5, parcela.admc);
    const int resp = banco.escalar("SELECT resp FROM admc WHERE codigo = $1", {parcela.admc}).inteiro();

    // Without the lock, two tills that both find no receivable would each open one.
    banco.enfileira("SELECT usp_TravaSequencia('RECEBER')");
    const auto acumulado =
        banco.linha(R"(UPDATE receber SET valor = valor + $1, valorab = valorab + $1, vencto = $2
                         WHERE posicao = 'AB' AND codigo = (
                             SELECT max(codigo) FROM receber
                             WHERE docto = $3 AND posicao = 'AB' AND parcela = $4 AND resp = $5 AND codfil = $6
                               AND refcia = $7)
                         RETURNING codigo)",
                    {parcela.valor, parcela.vencto, docto, parcela.parcela, resp, CodFilialAtual(), refcia});
    if (acumulado)
        return (*acumulado)["codigo"].inteiro();

    const int codigo = PegaProximoNumero(banco, "RECEBER");
    banco.enfileira(SqlInsere("receber",
                              {{"codigo", codigo},
                               {"docto", docto},
                               {"resp", resp},
                               {"parcela", parcela.parcela},
                               {"vencto", parcela.vencto},
                               {"emissao", emissao},
                               {"valor", parcela.valor},
                               {"valorab", parcela.valor},
                               {"portador", PortadorDoCartao()},
                               {"useratu", CodUsuarioLogado()},
                               {"codfil", CodFilialAtual()},
                               {"refcia", refcia},
                               {"grconta", ContaGerencialDoCaixa()}}));
    return codigo;
}

} // namespace

int PortadorDoCartao()
{
    return ConfigInteira("PORTCT");
}

void LancaVendaCartao(Banco& banco, const VendaCartao& venda)
{
    const Celula nDias = banco.escalar("SELECT ndias FROM admc WHERE codigo = $1", {venda.admc});
    if (nDias.nulo())
        AbortaComMsg(
            QString("Não foi encontrado o Administrador do Cartão correspondente ao código %1.").arg(venda.admc));

    const int parcelas = std::max(1, venda.parcelas);
    const QString lote = venda.lote == 0 ? venda.data.toString("yyMMdd") : QString::number(venda.lote);
    const QDate emissao = emissaoDoLote(lote);
    const Currency prestacao = RoundToCurr(2, venda.total / parcelas);
    const bool recebimento = venda.condicao == "R";

    Transacao transacao(banco);
    for (int i = 1; i <= parcelas; ++i) {
        const Currency valor = i < parcelas ? prestacao : Currency(venda.total - prestacao * (parcelas - 1));
        const QDate vencto = venda.data.addDays(i * nDias.inteiro());
        const int receber = acumulaNoLote(banco, {lote, venda.admc, i, vencto, valor}, emissao);
        banco.enfileira(SqlInsere("icartao",
                                  {{"seq", PegaProximoNumero(banco, "SEQCT")},
                                   {"codreceber", receber},
                                   {"nvenda", recebimento ? 0 : venda.numero},
                                   {"codop_dopaf", recebimento ? venda.numero : 0},
                                   {"condicao", condicaoPara(venda.condicao, parcelas)},
                                   {"lote", lote},
                                   {"autorizacao", venda.autorizacao},
                                   {"admc", venda.admc},
                                   {"valor", valor},
                                   {"coduser", venda.codUser},
                                   {"vendor", venda.vendor}}));
    }
    transacao.confirma();
}

int LancaReceberCartao(Banco& banco, const ParcelaCartao& parcela)
{
    const QDate emissao = emissaoDoLote(parcela.lote);
    Transacao transacao(banco);
    const int codigo = acumulaNoLote(banco, parcela, emissao);
    transacao.confirma();
    return codigo;
}
