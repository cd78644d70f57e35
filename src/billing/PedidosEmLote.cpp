#include "billing/PedidosEmLote.h"

#include "core/Campos.h"
#include "core/Configuracao.h"
#include "nfe/envio/NotaEmEnvio.h"
#include "platform/Texto.h"
#include "sales/pedido/Carteira.h"

bool PedidoDoLote::levaNFe() const
{
    return tipo != TipoPedido::outros && !(tipo == TipoPedido::bonificacao && tConfig::NaoGeraNFeBonificacao());
}

bool PedidoDoLote::nfeAutorizada() const
{
    return situacaoNota == SituacaoNFe::autorizada;
}

QList<PedidoDoLote> LePedidosDoLote(Banco& banco, const QList<int>& vendas)
{
    QList<PedidoDoLote> pedidos;
    for (const Linha& linha : banco.AbreSQL(R"(
        SELECT v.codigo, v.codoff, v.data, p.posicao, p.tipo, c.nome, l.nome AS plano, v.valor - p.entrada AS total,
               n.codigo AS nota, n.numero, n.nfe_sit, n.nfe_key
        FROM unnest($1::integer[]) WITH ORDINALITY k (codigo, ordem)
        JOIN venda v ON v.codigo = k.codigo
        JOIN at_pedido p ON p.codigo = v.codigo
        LEFT JOIN cliente c ON c.codigo = v.resp
        LEFT JOIN at_planove l ON l.codigo = p.planove
        LEFT JOIN LATERAL (SELECT n.codigo, n.numero, n.nfe_sit, n.nfe_key
                           FROM fc_nfref r JOIN fc_nf n ON n.codigo = r.codnf AND n.posicao = 'F'
                           WHERE r.codvnd = v.codigo AND r.tipo = 'V' ORDER BY n.numero + 0 DESC LIMIT 1) n ON true
        ORDER BY k.ordem)",
                                            {vendas})) {
        const auto texto = [&](const char* coluna) { return linha[coluna].texto().trimmed(); };
        pedidos << PedidoDoLote{.codigo = linha["codigo"].inteiro(),
                                .numero = linha["codoff"].inteiro(),
                                .emissao = linha["data"].dataHora(),
                                .posicao = texto("posicao"),
                                .tipo = texto("tipo"),
                                .cliente = texto("nome"),
                                .plano = texto("plano"),
                                .total = linha["total"].valor(),
                                .nota = linha["nota"].inteiro(),
                                .numeroNota = linha["numero"].inteiro(),
                                .situacaoNota = texto("nfe_sit"),
                                .chave = texto("nfe_key")};
    }
    return pedidos;
}

PedidoDoLote LePedidoDoLote(Banco& banco, int venda)
{
    const QList<PedidoDoLote> pedidos = LePedidosDoLote(banco, {venda});
    if (pedidos.isEmpty())
        throw Erro("Registro não encontrado.");
    return pedidos.first();
}

void ReservaPedido(Banco& banco, int venda)
{
    banco.enfileira("SELECT FROM venda WHERE codigo = $1 FOR NO KEY UPDATE", {venda});
    banco.enfileira("SELECT FROM at_pedido WHERE codigo = $1 FOR NO KEY UPDATE", {venda});
}

QStringList EspeciesPrevistas(const tve_Venda& pedido)
{
    const std::pair<const char*, bool> marcas[] = {{"DN", pedido.pagtoDn}, {"CH", pedido.pagtoCh},
                                                   {"CT", pedido.pagtoCt}, {"BO", pedido.pagtoBo},
                                                   {"CC", pedido.pagtoCc}, {"CR", pedido.pagtoCr}};
    QStringList especies;
    for (const auto& [especie, marcada] : marcas) {
        if (marcada)
            especies << especie;
    }
    return especies;
}

void GravaReceberSeFaltar(Banco& banco, const tve_Venda& pedido)
{
    if (pedido.total > 0 && RecebiveisDoPedido(banco, pedido.codigo).isEmpty())
        GravaReceberPedido(banco, pedido, GeraParcelasCarteira(pedido));
}

QString TextoDaNatureza(const QString& tipo)
{
    return tipo == TipoPedido::bonificacao ? "Bonificação" : tipo == TipoPedido::outros ? "Outros" : "Faturamento";
}

QString RelacaoDePedidos(const QString& titulo, const QList<PedidoDoLote>& pedidos, bool comPosicao)
{
    constexpr qsizetype cabemNaTela = 20;
    if (pedidos.isEmpty())
        return {};
    QStringList linhas{titulo, QString()};
    for (const PedidoDoLote& pedido : pedidos.first(std::min(cabemNaTela, pedidos.size()))) {
        linhas << "   Pedido nº " + ComZeros(6, pedido.numero)
                + (comPosicao ? " - " + TextoDoCodigo("at_pedido", "posicao", pedido.posicao) : QString());
    }
    QStringList demais;
    for (const PedidoDoLote& pedido : pedidos.mid(cabemNaTela))
        demais << QString::number(pedido.numero);
    if (!demais.isEmpty())
        linhas << "   E também: " + demais.join(", ");
    return linhas.join(u'\n');
}
