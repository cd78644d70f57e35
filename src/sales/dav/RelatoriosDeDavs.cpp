#include "sales/dav/RelatoriosDeDavs.h"

#include "core/Campos.h"
#include "core/Operador.h"
#include "core/Relatorios.h"
#include "core/Sessao.h"
#include "finance/QuadroImpresso.h"
#include "platform/Formatos.h"
#include "sales/dav/RelatDav.h"

using enum TipoColuna;

namespace {

QString grupoDe(const Linha& dav)
{
    const QString condicao = dav["condicao"].texto();
    return dav["desc_operacao"].texto() + (condicao == "V" ? " - A VISTA" : condicao == "P" ? " - A PRAZO" : "");
}

Currency margem(Currency diferenca, Currency base)
{
    return base == 0 ? Currency() : Currency(diferenca / base * 100);
}

/// Each line's share of the DAV's discount; the last takes what rounding leaves.
QList<Currency> rateia(const QList<Linha>& itens)
{
    const Currency descAcres = itens.first()["descacres"].valor();
    const Currency subtotal = itens.first()["total"].valor() - descAcres;
    QList<Currency> partes;
    Currency resto = descAcres;
    for (const Linha& item : itens) {
        partes << (subtotal == 0 ? 0 : RoundToCurr(2, descAcres * item["subtotal"].valor() / subtotal));
        resto -= partes.last();
    }
    partes.last() += resto;
    return partes;
}

QString tituloDoComparativo(const Linha& dav)
{
    const QString vendedor =
        dav["vendornome"].nulo() ? QString() : dav["vendor"].texto() + "." + dav["vendornome"].texto();
    return "Relatório de Comparativo de Custos do DAV \nNumero: " + dav["codoff"].texto()
        + " - Emissão: " + FormataDataHora(dav["emissao"].dataHora()) + " - Vendedor: " + vendedor
        + " - Cliente: " + dav["resp"].texto() + "." + dav["nomecli"].texto();
}

} // namespace

void RelatDavConAnalitico(Banco& banco, const Sql& consulta, const QString& titulo)
{
    Listagem listagem{.colunas = {{.agrupa = true},
                                  {"Número", Inteiro},
                                  {"Emissão", DataHora},
                                  {"Posição"},
                                  {"Nome"},
                                  {"Desc./Acrés.", Decimal, 2, true},
                                  {"Total", Decimal, 2, true}}};
    listagem.contagem = [](qsizetype registros, const std::optional<QString>& grupo) {
        const QString contagem = QString::number(registros) + " Registro(s)";
        return grupo ? contagem + " em " + *grupo : "Total de " + contagem + ".";
    };
    for (const Linha& dav :
         banco.AbreSQL("SELECT * FROM (" + consulta + ") d ORDER BY desc_operacao, condicao, codigo")) {
        listagem.linhas << QList<ValorListagem>{grupoDe(dav),
                                                dav["codoff"].inteiroLongo(),
                                                dav["emissao"].dataHora(),
                                                TextoDoCodigo("davpre", "posicao", dav["posicao"].texto()),
                                                dav["nome"].texto(),
                                                dav["descacres"].valor(),
                                                dav["total"].valor()};
    }
    RelatorioDataSet(titulo, listagem);
}

bool PodeVerCustosDoDav()
{
    return SessaoAtual().usuario.direitos.lista("nOutDesabCustoProd") && UsuarioTemAcesso("nOutVisualizarCompCustoDav");
}

void RelatComparativoCusto(Banco& banco, int dav)
{
    QList<Linha> itens;
    for (const Linha& item : DadosDoDav(banco, dav)) {
        if (!item["cancelado"].logico())
            itens << item;
    }
    if (itens.isEmpty())
        AbortaComMsg("Registro não encontrado.");

    Listagem listagem{.colunas = {{"Código", Inteiro},
                                  {"Nome"},
                                  {"Un."},
                                  {"Quant.", Decimal, 3, true},
                                  {"V. Unitário", Decimal},
                                  {"Desc./Acr.", Decimal, 2, true},
                                  {"V. Total", Decimal, 2, true},
                                  {"Custo", Decimal, 2, true},
                                  {"Dif. Total", Decimal, 2, true},
                                  {"Mrg. Venda %", Decimal},
                                  {"Mrg. Custo %", Decimal}}};
    listagem.contagem = [](qsizetype registros, const auto&) {
        return QString("Total em %1 Registro(s)").arg(registros);
    };
    const QList<Currency> partes = rateia(itens);
    Currency vendido, custos;
    for (qsizetype i = 0; i < itens.size(); ++i) {
        const Linha& item = itens[i];
        const Currency valor = item["subtotal"].valor() + partes[i];
        const Currency custo = RoundToCurr(2, item["custo"].valor() * item["quant"].valor());
        listagem.linhas << QList<ValorListagem>{item["codprod"].inteiroLongo(),
                                                NomeDoItemDoDav(item),
                                                item["un"].texto(),
                                                item["quant"].valor(),
                                                item["unitario"].valor(),
                                                item["descacresitem"].valor() + partes[i],
                                                valor,
                                                custo,
                                                valor - custo,
                                                margem(valor - custo, valor),
                                                margem(valor - custo, custo)};
        vendido += valor;
        custos += custo;
    }

    TFormRelat relatorio({.titulo = tituloDoComparativo(itens.first())}, Papel::a4().paisagem());
    AdicionaListagem(relatorio, listagem);
    relatorio.paragrafo("Mrg. Venda: " + CurrToStr2(margem(vendido - custos, vendido))
                            + "%      Mrg. Custo: " + CurrToStr2(margem(vendido - custos, custos)) + "%",
                        estiloEmDestaque);
    VisualizarRelatorio(relatorio.conclui());
}
