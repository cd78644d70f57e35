#include "app/support/Conciliacao.h"

#include "simulators/card_manager/RedeDeCartoes.h"
#include "support/Teste.h"

#include <QRegularExpression>

using testing::IsEmpty;
using testing::UnorderedElementsAreArray;

namespace {

QStringList coluna(Banco& banco, const Sql& consulta)
{
    QStringList textos;
    for (const Linha& linha : banco.AbreSQL(consulta))
        textos << linha[0].texto();
    return textos;
}

bool vale(BaseOffLine& base, int venda)
{
    const auto linhas = base.movpdv.onde(&MovpdvDbf::codigo, venda);
    return !linhas.empty() && std::ranges::all_of(linhas, [](const MovpdvDbf& linha) {
        return linha.movto == "VE" && linha.especie != "NN";
    });
}

void conciliaDinheiro(BaseOffLine& base)
{
    std::map<int, Currency> contado;
    std::map<int, Currency> movimentado;
    for (const MovpdvDbf& linha : base.movpdv.todas()) {
        const bool deVendaDesfeita = linha.movto.startsWith("VE") && !vale(base, linha.codigo);
        if ((linha.especie == "DN" || linha.especie == "TR") && !deVendaDesfeita)
            (linha.movto == "FE" ? contado : movimentado)[linha.controle] += linha.valor;
    }
    for (const auto& [controle, valor] : contado)
        EXPECT_EQ(valor, movimentado[controle]) << "the cash counted in period " << controle;
}

void conciliaVendas(Banco& banco, BaseOffLine& base, int caixa)
{
    QStringList vendas;
    for (const VendaDbf& venda : base.venda.todas()) {
        if (vale(base, venda.codigo))
            vendas << QString("%1: %2").arg(venda.codigo).arg(venda.valor.texto());
    }
    EXPECT_THAT(coluna(banco,
                       {R"(SELECT m.codoff || ': ' || v.valor FROM venda v
                                  JOIN movpdv m ON m.processo = v.codigo AND m.movto = 'VE' AND m.ncaixa = $1
                                  WHERE v.cancelado IS NULL GROUP BY v.codigo, m.codoff HAVING sum(m.valor) = v.valor)",
                        {caixa}}),
                UnorderedElementsAreArray(vendas))
        << "the standing sales";
    EXPECT_EQ(banco.escalar("SELECT count(*) FROM movpdv WHERE ncaixa = $1", {caixa}).inteiro(),
              int(base.movpdv.todas().size()));
}

void conciliaCartoes(Banco& banco, BaseOffLine& base, int caixa, const RedeDeCartoes& rede)
{
    Currency pago;
    Currency comAdministradora;
    for (const MovpdvDbf& linha : base.movpdv.todas()) {
        if (linha.especie != "CT" || !(linha.movto == "RE" || vale(base, linha.codigo)))
            continue;
        pago += linha.valor;
        for (const RecCtDbf& cartao : base.rec_ct.onde(&RecCtDbf::codigo, linha.codigo))
            comAdministradora += cartao.valor;
    }
    EXPECT_EQ(rede.total(SituacaoCartao::Confirmada), pago) << "what the cards were charged";
    EXPECT_EQ(rede.total(SituacaoCartao::Aprovada), 0) << "approvals left pending";
    EXPECT_EQ(banco
                  .escalar(R"(SELECT sum(valor) FROM icartao c WHERE posicao = 'F' AND EXISTS (
                                   SELECT 1 FROM movpdv m WHERE m.ncaixa = $1 AND (m.movto, m.processo) IN (('VE', c.nvenda), ('RE', c.codop_dopaf))))",
                           {caixa})
                  .valor(),
              comAdministradora)
        << "the card receivables";
}

void conciliaNotas(Banco& banco, const SefazDeTeste& sefaz)
{
    static const QRegularExpression total("<vNF>([0-9.]+)</vNF>");
    QStringList validas;
    for (const NotaNaSefaz& nota : sefaz.notas()) {
        if (!nota.cancelada)
            validas << QString("%1/%2: %3").arg(nota.serie).arg(nota.numero).arg(total.match(nota.xml).captured(1));
    }
    EXPECT_THAT(
        coluna(
            banco,
            "SELECT nfce_ser || '/' || nfce_num || ': ' || round(valor, 2) FROM venda WHERE cancelado IS NULL AND nfce_num > 0"),
        UnorderedElementsAreArray(validas))
        << "the sales with a note";
    EXPECT_THAT(
        coluna(
            banco,
            "SELECT serie::int || '/' || numero || ': ' || round(vcontabil, 2) FROM fc_regs WHERE especie = '65' AND posicao = 'F'"),
        UnorderedElementsAreArray(validas))
        << "the exit book";
    EXPECT_THAT(
        coluna(banco, "SELECT nfce_num FROM venda WHERE nfce_num > 0 GROUP BY nfce_ser, nfce_num HAVING count(*) > 1"),
        IsEmpty())
        << "numbers used for two sales";
}

void conciliaCupons(Banco& banco)
{
    EXPECT_EQ(
        banco
            .escalar(
                "SELECT sum(valor) FROM venda WHERE cancelado IS NULL AND codigo IN (SELECT codvnd FROM fc_ecfops)")
            .valor(),
        banco.escalar("SELECT sum(vcontabil) FROM fc_regs WHERE especie = '2D' AND posicao = 'F'").valor())
        << "the printer's own totals, as booked";
}

void conciliaEstoque(Banco& banco)
{
    EXPECT_THAT(coluna(banco, R"(
        SELECT codprod FROM (SELECT codprod, lote, grade, cor, qtl + qtd AS quant FROM estqt WHERE codprod > 0
                             UNION ALL
                             SELECT r.codigo, r.lote, r.grade, r.cor, -r.quant FROM razaloja r JOIN estoque e USING (codigo)
                             WHERE e.tipo NOT IN ('07', '08', '09')) saldos
        GROUP BY codprod, lote, grade, cor HAVING sum(quant) <> 0)"),
                IsEmpty())
        << "balances that differ from their ledger";
}

} // namespace

void ConciliaLoja(Banco& banco, const QStringList& pastas, const SefazDeTeste& sefaz)
{
    for (const QString& pasta : pastas) {
        SCOPED_TRACE(pasta.toStdString());
        BaseOffLine base(pasta + "off/");
        const int caixa = base.movpdv.ultima().value_or(MovpdvDbf()).ncaixa;
        EXPECT_THAT(base.processosPendentes(), IsEmpty());
        conciliaDinheiro(base);
        conciliaVendas(banco, base, caixa);
        conciliaCartoes(banco, base, caixa, RedeDeCartoes(pasta + "simuladores/cartoes/"));
    }
    conciliaNotas(banco, sefaz);
    conciliaCupons(banco);
    conciliaEstoque(banco);
}
