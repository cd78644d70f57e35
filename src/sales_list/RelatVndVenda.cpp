/*
 * Lays out a printed listing of sales and their products from query rows that hold one item each.
 * A single pass turns every row into a line grouped under its sale's heading, and closes each sale
 * at its last row, where the sale's own discount, the count and the grand totals are handled. This
 * works only if the rows of a sale come together.
 */
#include "sales_list/RelatVndVenda.h"

#include "core/Configuracao.h"
#include "core/PrecoUnitario.h"
#include "core/Sessao.h"
#include "finance/QuadroImpresso.h"
#include "platform/Formatos.h"
#include "sales_list/ListaDeVendas.h"

namespace {

/// Nothing when the sales are every store's.
QString linhasDaLoja()
{
    // A system with a single store always gets these lines; one with several gets them only when
    // the sales are filtered by store.
    if (MultiLojas() && !FiltrarPorFilial())
        return {};
    const tContribuinte loja = DadosEmpresa();
    return "\n" + loja.cidade + " - " + loja.uf + " - CEP: " + loja.cep + "\nCNPJ: " + loja.cnpj
        + (loja.inscEst.trimmed().isEmpty() ? QString() : " - Insc.Estadual: " + loja.inscEst)
        + " - Tel.: " + loja.fone;
}

QString cabecalhoDe(const Linha& venda)
{
    // This text is also the value that groups the lines, so it must come out the same for all the
    // items of a sale. It uses only sale data for that reason.
    QStringList partes{"Número: " + venda["codoff"].texto(), "Emissão: " + FormataDataHora(venda["data"].dataHora())};
    if (tConfig::UsaVendedor())
        partes << "Vendedor: " + venda["vendedor"].texto();
    if (UsaPlanoDeVenda())
        partes << "Plano: " + venda["nomeplanove"].texto();
    partes << "Cliente: " + venda["cliente"].texto();
    if (!venda["cancelado"].nulo())
        partes << venda["situacao"].texto();
    return partes.join("    ");
}

} // namespace

TFormRelatVndVenda::TFormRelatVndVenda(const QString& titulo, const Resultado& itens)
    : TFormRelat({.titulo = titulo + linhasDaLoja()})
{
    using enum TipoColuna;
    // Each line added below must give its eight values in this order: the first groups by sale and
    // the last sets the cancelled ones apart.
    Listagem listagem{.colunas = {{.agrupa = true},
                                  {"Código", Inteiro},
                                  {"Descrição"},
                                  {"Quantidade", Decimal, 3},
                                  {"Unitário", Decimal},
                                  {"Desc./Acrés.", Decimal, 2, true},
                                  {"Subtotal", Decimal, 2, true},
                                  {.separa = true}}};
    std::map<QString, int> vendas;
    Currency descAcres, total;
    for (int i = 0; i < itens.tamanho(); ++i) {
        const Linha item = itens[i];
        const QString venda = cabecalhoDe(item);
        const QString aparte = item["cancelado"].nulo() ? "" : "Cancelados";
        listagem.linhas << QList<ValorListagem>{venda,
                                                item["codprod"].inteiroLongo(),
                                                item["nome"].texto(),
                                                item["quant"].valor(),
                                                TextoDoUnitario(item["unitario"].valor()),
                                                item["descacresitem"].valor(),
                                                item["totitem"].valor(),
                                                aparte};
        // Looking one row ahead finds the last item of a sale. With three rows of sale 7 and then
        // one of sale 8, the first two skip what follows, and the third closes sale 7.
        if (i + 1 < itens.tamanho() && itens[i + 1]["codigo"].inteiro() == item["codigo"].inteiro())
            continue;
        // The amount goes in the subtotal column too, so that the column adds up to what the sale
        // came to.
        if (const Currency daVenda = item["descacresvenda"].valor(); daVenda != 0)
            listagem.linhas << QList<ValorListagem>{venda,   {},    QString("Desc./Acrés. da venda"), {}, {}, daVenda,
                                                    daVenda, aparte};
        ++vendas[aparte];
        // Cancelled sales are listed and counted, but stay out of the closing totals.
        if (!aparte.isEmpty())
            continue;
        descAcres += item["descacres"].valor();
        total += item["valortot"].valor();
    }
    // The map is captured by copy because the function may be called after this local one is gone.
    // Looking up with at() needs the key to exist, and it does: every sale, cancelled or not, was
    // counted under its aparte.
    listagem.contagem = [vendas](qsizetype, const std::optional<QString>& venda, const QString& aparte) {
        return venda
            ? QString("Total da venda")
            : (aparte.isEmpty() ? QString() : aparte + ": ") + QString::number(vendas.at(aparte)) + " Registro(s)";
    };
    AdicionaListagem(*this, listagem);
    espaco(2);
    // The items' total is worked back from the sales: a total of 95.00 with descAcres of -5.00
    // gives 100.00.
    paragrafo("Total de Itens: " + CurrToStr2(total - descAcres) + "      Desc./Acrés.: " + CurrToStr2(descAcres)
                  + "      Total: " + CurrToStr2(total),
              estiloEmDestaque);
}
