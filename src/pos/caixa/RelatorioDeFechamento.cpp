/*
 * Builds, keeps and prints the report of a cash period's end. The text is laid out once, from the
 * totals and the count, and written to a file named after the closing's operation number; printing
 * reads that file back, so a reprint shows the same figures as the first print. The report has to
 * be kept before it is printed, while the till's sale still carries the closing's number.
 */
#include "pos/caixa/RelatorioDeFechamento.h"

#include "core/Campos.h"
#include "devices/ImpressoraComprovante.h"
#include "fiscal_devices/recibos/ComprovanteOuRelatorio.h"
#include "fiscal_devices/recibos/ComprovantesCaixa.h"
#include "platform/Arquivos.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"

#include <QFileInfo>

namespace {

// Each value takes 12 columns at the right and the label gets what is left of the line, so three
// values leave it the width less 36. A longer value is not cut and would push the line past the
// width.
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
        // The other long names don't fit.
        linhas << emColunas(especie == Especie::cartao ? NomeNoPagamento(especie) : TextoDaEspecie(especie),
                            {CurrToStr2(daEspecie), CurrToStr2(contado), CurrToStr2(contado - daEspecie)});
        apurado += daEspecie;
    }
    const Currency diferenca = fechamento.diferenca();
    // What was found plus the difference is the counted total, so it needs no sum of its own:
    // 500.00 found and a difference of -20.00 give 480.00 counted.
    linhas << tracos
           << emColunas("TOTAL", {CurrToStr2(apurado), CurrToStr2(apurado + diferenca), CurrToStr2(diferenca)});
    if (!fechamento.dinheiroContado)
        linhas << "Dinheiro não contado: registrado como apurado.";
    return linhas;
}

const QString pastaDosRelatorios = "log/";
const QString prefixoDoRelatorio = "fechamento";

QString arquivoDoRelatorio(int operacao)
{
    return PastaSistema() + pastaDosRelatorios + prefixoDoRelatorio + ComZeros(6, operacao) + ".txt";
}

} // namespace

// Counted less found, over the payment species together: 10.00 over in one and 30.00 short in
// another give -20.00, so a surplus can hide part of a shortage.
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

void GuardaRelatorioDeFechamento(Caixa& caixa, const FechamentoDeCaixa& fechamento)
{
    // Reports whose closing has left the till's movement table go first. The new one is written
    // after this loop, so it is not judged by it.
    for (const QString& antigo : ListaArquivos(PastaSistema() + pastaDosRelatorios, prefixoDoRelatorio + "*.txt")) {
        // `fechamento000123.txt` gives 123: the base name without the prefix.
        const int operacao = StrToInt2(QFileInfo(antigo).baseName().mid(prefixoDoRelatorio.size()));
        if (!caixa.dmECF.movpdv.existe(&MovpdvDbf::codigo, operacao))
            deleteFile2(antigo);
    }
    GravaLinhas(arquivoDoRelatorio(caixa.venda.numero), linhasDe(caixa, fechamento));
}

void ImprimeRelatorioDeFechamento(Caixa& caixa, int operacao)
{
    // A closing without a kept report still gets the general movement receipt.
    if (!QFileInfo::exists(arquivoDoRelatorio(operacao)))
        return ImprimeComprovanteMovimento(caixa, operacao);
    ComAvisoDeFalha("Falha na emissão do comprovante.", [&] {
        const QString titulo = "FECHAMENTO - Nº " + ComZeros(6, operacao);
        const ComprovanteOuRelatorio relatorio{.titulo = titulo, .abertura = {titulo, ""}};
        // The paper is cut here only after a successful print and with no ECF in use.
        if (relatorio.imprime(caixa, LeLinhas(arquivoDoRelatorio(operacao))) && caixa.ecf.EcfDesligado)
            CortaPapel();
    });
}
