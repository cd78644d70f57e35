#include "pos/caixa/RelatorioDeFechamento.h"

#include "devices/ImpressoraComprovante.h"
#include "fiscal_devices/recibos/ComprovanteOuRelatorio.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"
#include "pos/pagamento/MovimentoCaixa.h"

namespace {

QString emColunas(const QString& rotulo, const QStringList& valores)
{
    constexpr int larguraDoValor = 12;
    QString linha = rStr(colunasComprovante - larguraDoValor * int(valores.size()), rotulo);
    for (const QString& valor : valores)
        linha += valor.rightJustified(larguraDoValor);
    return linha;
}

QStringList linhasDe(const Caixa& caixa, const FechamentoDeCaixa& fechamento)
{
    const QString tracos(colunasComprovante, '-');
    QStringList linhas{
        QString("Caixa: %1 :: Controle: %2").arg(ComZeros(2, caixa.config.NCAIXA)).arg(fechamento.controle),
        "Processamento: " + FormataDataHora(caixa.dataHoraMovimento), tracos};
    for (const LinhaDoFechamento& linha : ResumoDoFechamento(fechamento.totais))
        linhas << emColunas(linha.rotulo, {linha.valor});
    linhas << tracos << emColunas("Espécie", {"Apurado", "Contado", "Diferença"});
    Currency apurado;
    for (const QString& especie : Especie::dePagamento) {
        const Currency daEspecie = *fechamento.totais.especies.de(especie);
        const Currency contado = *fechamento.contado.de(especie);
        linhas << emColunas(NomeEspecie(especie),
                            {CurrToStr2(daEspecie), CurrToStr2(contado), CurrToStr2(contado - daEspecie)});
        apurado += daEspecie;
    }
    const Currency diferenca = fechamento.diferenca();
    return linhas << tracos
                  << emColunas("TOTAL", {CurrToStr2(apurado), CurrToStr2(apurado + diferenca), CurrToStr2(diferenca)});
}

} // namespace

Currency FechamentoDeCaixa::diferenca() const
{
    Currency soma;
    for (const QString& especie : Especie::dePagamento)
        soma += *contado.de(especie) - *totais.especies.de(especie);
    return soma;
}

QList<LinhaDoFechamento> ResumoDoFechamento(const TotaisFechamento& totais)
{
    QList<LinhaDoFechamento> linhas{
        {"Abertura e outros", CurrToStr2(totais.outros)},  {"Vendas", CurrToStr2(totais.vendas)},
        {"Recebimentos", CurrToStr2(totais.recebimentos)}, {"Suprimentos", CurrToStr2(totais.suprimentos)},
        {"Sangrias", CurrToStr2(totais.sangrias)},         {"Devoluções", CurrToStr2(totais.devolucoes)},
    };
    if (!totais.comIndicadores)
        return linhas;
    const auto contadas = [](const QString& rotulo, int quantas) {
        return QString("%1 (%2)").arg(rotulo).arg(quantas);
    };
    linhas.append({
        {"Vendas válidas", QString::number(totais.vendasValidas)},
        {"Itens vendidos", fCurrStr(3, totais.quantItens)},
        {contadas("Canceladas", totais.vendasCanceladas), CurrToStr2(totais.valorCancelado)},
        {contadas("Não finalizadas", totais.vendasNaoFinalizadas), CurrToStr2(totais.valorNaoFinalizado)},
    });
    return linhas;
}

void ImprimeRelatorioDeFechamento(Caixa& caixa, const FechamentoDeCaixa& fechamento)
{
    ComAvisoDeFalha("Falha na emissão do comprovante.", [&] {
        const QString titulo = "FECHAMENTO - Nº " + ComZeros(6, caixa.venda.numero);
        const ComprovanteOuRelatorio relatorio{.titulo = titulo, .abertura = {titulo, ""}};
        if (relatorio.imprime(caixa, linhasDe(caixa, fechamento)) && caixa.ecf.EcfDesligado)
            CortaPapel();
    });
}
