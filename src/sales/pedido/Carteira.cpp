#include "sales/pedido/Carteira.h"

#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/Operador.h"
#include "core/Sessao.h"
#include "finance/Financ.h"
#include "finance/boleto/Boletos.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"
#include "platform/Texto.h"

namespace {

QList<ReceberDoPedido> leRecebiveis(Banco& banco, int venda, const Sql& trava)
{
    QList<ReceberDoPedido> recebiveis;
    for (const Linha& linha : banco.AbreSQL(Sql(R"(SELECT * FROM receber
                                                   WHERE processo = $1 AND titulo_de_venda(receber) AND posicao <> 'CA'
                                                   ORDER BY parcela, codigo)",
                                                {venda})
                                            + trava)) {
        recebiveis << ReceberDoPedido{.codigo = linha["codigo"].inteiro(),
                                      .docto = linha["docto"].texto(),
                                      .parcela = linha["parcela"].inteiro(),
                                      .vencto = linha["vencto"].data(),
                                      .valor = linha["valor"].valor(),
                                      .valorAb = linha["valorab"].valor(),
                                      .aberto = linha["posicao"].texto() == PosicaoFinanc::aberta,
                                      .codFil = linha["codfil"].inteiro()};
    }
    return recebiveis;
}

/// Those on account, locked. Throws when something of the order was already paid.
QList<ReceberDoPedido> travaEmCarteira(Banco& banco, int venda)
{
    QList<ReceberDoPedido> abertos = leRecebiveis(banco, venda, "FOR UPDATE");
    if (std::ranges::any_of(abertos, &ReceberDoPedido::teveBaixa))
        throw Erro("Operação indisponível. Existe documentos que já foram quitados.");
    abertos.removeIf([](const ReceberDoPedido& receber) { return !receber.emCarteira(); });
    return abertos;
}

} // namespace

ParcelasCarteira DivideEmParcelas(const Parcelamento& parcelamento)
{
    const int quantas = std::max(1, parcelamento.parcelas);
    const Currency prestacao = RoundToCurr(2, parcelamento.valor / quantas);
    ParcelasCarteira parcelas;
    for (int i = 0; i < quantas; ++i) {
        parcelas << tParcelaCarteira{parcelamento.base.addDays(parcelamento.diasPrazo + i * parcelamento.nDiasParc),
                                     prestacao, tConfig::PortadorDaCarteira()};
    }
    parcelas.last().Valor = parcelamento.valor - prestacao * (quantas - 1);
    return parcelas;
}

ParcelasCarteira GeraParcelasCarteira(const tve_Venda& pedido)
{
    if (pedido.nParcelas <= 0)
        AbortaComMsg("Número de parcelas para aplicação em Carteira não informado.");
    const bool comPlano = pedido.plano.codigo > 0;
    return DivideEmParcelas({.valor = pedido.total,
                             .parcelas = pedido.nParcelas,
                             .base = Hoje(),
                             .diasPrazo = comPlano ? pedido.plano.diasPrazo : tConfig::PdvNDias(),
                             .nDiasParc = comPlano ? pedido.plano.nDiasParc : 30});
}

Parcelamento ParcelamentoDoPedido(const tve_Venda& pedido)
{
    return {.valor = pedido.total,
            .parcelas = std::max(1, pedido.nParcelas),
            .base = pedido.dtEntrega.isValid() ? pedido.dtEntrega : pedido.data.date(),
            .diasPrazo = pedido.plano.diasPrazo,
            .nDiasParc = pedido.plano.nDiasParc};
}

QString ReferenciaDoPedido(int numero)
{
    return "PE" + ComZeros(6, numero);
}

QList<ReceberDoPedido> RecebiveisDoPedido(Banco& banco, int venda)
{
    return leRecebiveis(banco, venda, {});
}

void GravaReceberPedido(Banco& banco, const tve_Venda& pedido, const ParcelasCarteira& parcelas)
{
    const QString prefixo = pedido.plano.prefixoRec.size() == 2 ? pedido.plano.prefixoRec : "PE";
    int numero = 0;
    for (const tParcelaCarteira& parcela : parcelas) {
        banco.enfileira(SqlInsere("receber",
                                  {{"codigo", PegaProximoNumero(banco, "RECEBER")},
                                   {"docto", QString(prefixo + "-" + ComZeros(6, pedido.codOff))},
                                   {"resp", pedido.pessoa.codigo},
                                   {"parcela", ++numero},
                                   {"emissao", Hoje()},
                                   {"vencto", parcela.Vencto},
                                   {"valor", parcela.Valor},
                                   {"valorab", parcela.Valor},
                                   {"portador", parcela.Portador},
                                   {"processo", pedido.codigo},
                                   {"useratu", CodUsuarioLogado()},
                                   {"refcia", ReferenciaDoPedido(pedido.codOff)},
                                   {"codfil", pedido.codFil},
                                   {"vendor", pedido.vendor.codigo},
                                   {"grconta", ContaGerencialDoCaixa()}}));
    }
}

void AjustaReceberDevolucao(Banco& banco, int venda, const ParcelasCarteira& parcelas, bool emitirBoleto)
{
    const QList<ReceberDoPedido> abertos = travaEmCarteira(banco, venda);
    if (parcelas.size() > abertos.size())
        throw Erro(QString("O acerto não pode ter mais parcelas que as %1 em aberto no pedido.").arg(abertos.size()));

    QList<int> alterados;
    for (int i = 0; i < abertos.size(); ++i) {
        if (emitirBoleto || i >= parcelas.size() || parcelas[i].Valor != abertos[i].valor)
            alterados << abertos[i].codigo;
    }
    BoletoReceberAlterado(banco, {"codigo = ANY ($1)", {alterados}});

    for (int i = 0; i < abertos.size(); ++i) {
        const ReceberDoPedido& receber = abertos[i];
        const bool sobra = i >= parcelas.size();
        const Currency valor = sobra ? receber.valor : parcelas[i].Valor;
        const QString nota = QString("Valor de %1 para %2. Motivo: devolução no pedido %3")
                                 .arg(CurrToStr2(receber.valor), CurrToStr2(sobra ? 0 : valor), QString::number(venda));
        banco.enfileira(R"(UPDATE receber SET obs = concat(obs, $2::text), valor = $3, valorab = $3, posicao = $4,
                                              dtstatus = $5, useratu = $6
                           WHERE codigo = $1)",
                        {receber.codigo, nota, valor, sobra ? PosicaoFinanc::cancelada : PosicaoFinanc::aberta, Agora(),
                         CodUsuarioLogado()});
    }
}

void CancelaReceberPedido(Banco& banco, int venda, const QString& motivo)
{
    const QList<ReceberDoPedido> abertos = travaEmCarteira(banco, venda);
    QList<int> codigos;
    for (const ReceberDoPedido& receber : abertos)
        codigos << receber.codigo;
    BoletoReceberAlterado(banco, {"codigo = ANY ($1)", {codigos}});
    for (const ReceberDoPedido& receber : abertos) {
        banco.enfileira(R"(UPDATE receber SET obs = concat(obs, $2::text), posicao = 'CA', dtstatus = $3, useratu = $4
                           WHERE codigo = $1)",
                        {receber.codigo, QString("Cancelado. Motivo: " + motivo), Agora(), CodUsuarioLogado()});
    }
}
