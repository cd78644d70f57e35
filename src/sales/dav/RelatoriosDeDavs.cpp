/*
 * Turns DAV queries into two previews. RelatDavConAnalitico wraps the list's query to sort it by
 * group, and hands each row to a Listagem that groups, sums and sets apart cancelled and
 * replicated DAVs. RelatComparativoCusto reuses the rows of the DAV's print, from DadosDoDav,
 * leaves out cancelled lines and passes on the rest with the DAV's stored adjustment and total.
 */
#include "sales/dav/RelatoriosDeDavs.h"

#include "core/Campos.h"
#include "core/CondicaoPagto.h"
#include "core/Operador.h"
#include "core/Relatorios.h"
#include "core/Sessao.h"
#include "platform/Formatos.h"
#include "sales/ComparativoDeCusto.h"
#include "sales/dav/ListaDeDavs.h"
#include "sales/dav/RelatDav.h"

using enum TipoColuna;

namespace {

// A condition that is neither of the two leaves the operation's name alone.
QString grupoDe(const Linha& dav)
{
    const QString condicao = dav["condicao"].texto();
    return dav["desc_operacao"].texto()
        + (condicao == Modalidade::aVista       ? " - A VISTA"
               : condicao == Modalidade::aPrazo ? " - A PRAZO"
                                                : "");
}

QString tituloDoComparativo(const Linha& dav)
{
    const QString vendedor =
        dav["vendornome"].nulo() ? QString() : dav["vendor"].texto() + "." + dav["vendornome"].texto();
    return "Relatório de Comparativo de Custos do DAV \nNúmero: " + dav["codoff"].texto()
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
                                  {"Total", Decimal, 2, true},
                                  {.separa = true}}};
    // The grand total comes without a grupo. A group's count reads "Cancelados: 2 Registro(s) em
    // Devolução - A VISTA", that of the whole "Total de 40 Registro(s)."
    listagem.contagem = [](qsizetype registros, const std::optional<QString>& grupo, const QString& apartados) {
        const QString contagem =
            (apartados.isEmpty() ? QString() : apartados + ": ") + QString::number(registros) + " Registro(s)";
        return grupo ? contagem + " em " + *grupo : "Total de " + contagem + ".";
    };
    // This order replaces the inner one and keeps each group's rows together. Sorting by
    // sem_acento alone could interleave two names that differ only by accents, so the plain name
    // comes second.
    for (const Linha& dav :
         banco.AbreSQL("SELECT * FROM (" + consulta
                       + ") d ORDER BY sem_acento(desc_operacao), desc_operacao, condicao, codigo")) {
        listagem.linhas << QList<ValorListagem>{grupoDe(dav),
                                                dav["codoff"].inteiroLongo(),
                                                dav["emissao"].dataHora(),
                                                TextoDoCodigo("davpre", "posicao", dav["posicao"].texto()),
                                                dav["nome"].texto(),
                                                dav["descacres"].valor(),
                                                dav["total"].valor(),
                                                DavsApartados(dav["posicao"].texto())};
    }
    RelatorioDataSet(titulo, listagem, LojaNoTitulo::Atual);
}

bool PodeVerCustosDoDav()
{
    // Both must answer true; either one alone refuses.
    return SessaoAtual().usuario.direitos.lista("nOutDesabCustoProd") && UsuarioTemAcesso("nOutVisualizarCompCustoDav");
}

void RelatComparativoCusto(Banco& banco, int dav)
{
    const Resultado dados = DadosDoDav(banco, dav);
    ComparativoDeCusto comparativo;
    for (const Linha& item : dados) {
        if (!item["cancelado"].logico())
            comparativo.itens << ItemComparadoDe(item, NomeDoItemDoDav(item));
    }
    // This covers a DAV without rows as well as one with all its lines cancelled, and must come
    // before dados[0] is read.
    if (comparativo.itens.isEmpty())
        AbortaComMsg("Registro não encontrado.");
    comparativo.titulo = tituloDoComparativo(dados[0]);
    comparativo.descAcres = dados[0]["descacres"].valor();
    comparativo.total = dados[0]["total"].valor();
    VisualizaComparativoDeCusto(comparativo);
}
