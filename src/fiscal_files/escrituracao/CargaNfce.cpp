/*
 * Builds the book record of a sale's NFC-e, either for one sale with its full customer or for many
 * sales of one store in three statements. Both ways share leCabecalho and Escrit_CarregaNfceItens,
 * so a sale gets the same items and values by either. Items are read in two passes, because how a
 * base of 0 is understood depends on the sums of the whole sale. Services are left out of the
 * record and of those sums.
 */
#include "core/fiscal/ClasseDoCStat.h"
#include "core/fiscal/CodigosDaNota.h"
#include "core/fiscal/SituacaoTributaria.h"
#include "fiscal_files/escrituracao/Carga.h"
#include "fiscal_files/escrituracao/CargaComum.h"
#include "fiscal_files/escrituracao/TributosGravados.h"

namespace {

tEscrit_Itens leItem(const Linha& linha, const TributosDaVenda& tributos, bool basesConferem)
{
    const Currency subtotal = linha["subtotal"].valor();
    const Currency base = linha["basenfce"].valor();
    tEscrit_Itens item = Escrit_ItemDoProduto(linha);
    item.cfop = tributos.cfop;
    item.cst = tributos.codigo;
    // The PIS and COFINS codes and rates of the sale replace those that Escrit_ItemDoProduto took
    // from the product.
    item.cstPis = item.cstCofins = tributos.pisCofins.cst;
    item.aliqPis = tributos.pisCofins.aliqPis;
    item.aliqCofins = tributos.pisCofins.aliqCofins;

    item.unitario = linha["unitario"].valor();
    // A missing price is derived from the subtotal: 10.00 for 3 units gives 3.33. The cent that
    // this loses comes back as outros below. A quantity of 0 is left alone, as it cannot divide.
    if (item.unitario == 0 && item.quant != 0)
        item.unitario = RoundToCurr(2, subtotal / item.quant);
    const Currency valor = base == 0 && !basesConferem ? subtotal : base;
    // Whatever separates the item's value from quantity times price becomes a charge or a
    // discount. Two units at 5.00 with a base of 9.00 give a discount of 1.00.
    const Currency diferenca = valor - RoundToCurr(2, item.quant * item.unitario);
    (diferenca > 0 ? item.outros : item.desconto) = diferenca.abs();

    const IcmsDoProduto cadastro = LeIcmsDaVenda(linha);
    const bool simples = CodigoDoSimples(tributos, cadastro);
    if (fisco_IsentoDeIcms(item.cst, simples))
        item.codre = Codre::Isento;
    const IcmsDoItem icms = fisco_IcmsDoItem(cadastro, base, simples);
    // Only a taxed product of a sale outside Simples gets a base and a rate. The FCP is added into
    // vIcms, while aliqIcms stays the registered rate without it.
    if (item.aliqIcmsCad > 0 && !simples) {
        item.pRedBc = cadastro.reducao;
        item.vBcIcms = icms.base;
        item.aliqIcms = item.aliqIcmsCad;
        item.vIcms = icms.icms + icms.fcp;
    }
    return item;
}

void Escrit_CarregaNfceItens(tEscrit_Registro& registro, const QList<Linha>& linhas, Currency descAcres)
{
    // The store issues the NFC-e itself, so the regime is its own. The store must therefore be in
    // the record before this is called.
    registro.crt = registro.filial.enquadFisco;
    QList<std::pair<Linha, TributosDaVenda>> mercadorias;
    Currency subtotal;
    for (const Linha& linha : linhas) {
        const TributosDaVenda tributos = LeTributosDaVenda(linha, registro.filial.isSimplesNacional());
        if (tributos.servico())
            continue;
        mercadorias.append({linha, tributos});
        registro.vContabil += linha["basenfce"].valor();
        subtotal += linha["subtotal"].valor();
    }
    // A base of 0 is a fault, unless the bases add up: then the sale's discount took all of a cheap item.
    const bool basesConferem = registro.vContabil == subtotal + descAcres;
    for (const auto& [linha, tributos] : mercadorias)
        registro.itens << leItem(linha, tributos, basesConferem);
}

tEscrit_Registro leCabecalho(int venda, const Linha& nota)
{
    const QDateTime emissao = nota["datahora"].dataHora();
    const QString situacao = nota["nfe_sit"].texto();
    // Any situation other than authorized is booked as "C". The total is left out here because it
    // is summed from the items, and the customer has just a code until Escrit_CarregaPartes
    // replaces him.
    return {.codigo = venda,
            .emitente = "P",
            .operacao = "S",
            .numero = nota["nfce_num"].inteiro(),
            .especie = modeloNFCe,
            .serie = nota["nfce_ser"].texto(),
            .dtEmissao = emissao,
            .dtEntrada = emissao,
            .chave = TextoAparado(nota, "nfce_chv"),
            .nfeSit = situacao,
            .posicao = situacao == ClasseDoCStat::autorizada ? "F" : "C",
            .resp = {.codigo = nota["resp"].inteiro()}};
}

} // namespace

std::optional<tEscrit_Registro> Escrit_CarregaNfce(Banco& banco, int venda, QStringList* listaErros)
{
    const DocumentoLido lido =
        Escrit_LeDocumento(banco,
                           {.cabecalho = {"SELECT * FROM usp_Escrit_Nfce($1)", {venda}},
                            .partes = {"SELECT codfil, resp FROM venda WHERE codigo = $1", {venda}},
                            .itens = {"SELECT * FROM usp_Escrit_NfceItens($1) ORDER BY seq", {venda}}});
    if (!lido.cabecalho)
        return std::nullopt;
    const Linha& nota = *lido.cabecalho;
    tEscrit_Registro registro = leCabecalho(venda, nota);
    Escrit_CarregaPartes(registro, lido);
    Escrit_CarregaNfceItens(registro, {lido.itens.begin(), lido.itens.end()}, nota["descacres"].valor());
    Escrit_ConcluiCarga(registro, lido.contas, listaErros);
    return registro;
}

QHash<int, tEscrit_Registro> Escrit_CarregaNfces(Banco& banco, const tMdlFilial& filial, const QList<int>& vendas,
                                                 QStringList* listaErros)
{
    // List each sale once, since a repeated number would bring its items twice. The sales must all
    // belong to the given store, which is not checked here. The sale's number comes first in each
    // row and is read below as column 0.
    const std::vector<Resultado> lido = banco.AbreVarias({
        {"SELECT * FROM unnest($1::integer[]) venda, usp_Escrit_Nfce(venda) ORDER BY venda", {vendas}},
        {"SELECT * FROM unnest($1::integer[]) venda, usp_Escrit_NfceItens(venda) ORDER BY venda, seq", {vendas}},
        SqlContasDosGrupos({"$1", {filial.codigo}}),
    });
    QHash<int, QList<Linha>> itens;
    for (const Linha& item : lido[1])
        itens[item[0].inteiro()] << item;

    QHash<int, tEscrit_Registro> registros;
    const ContasDosGrupos contas = LeContasDosGrupos(lido[2]);
    // A sale without an NFC-e event has no header row and so is absent from the result.
    for (const Linha& nota : lido[0]) {
        const int venda = nota[0].inteiro();
        tEscrit_Registro& registro = registros[venda] = leCabecalho(venda, nota);
        registro.filial = filial;
        Escrit_CarregaNfceItens(registro, itens.value(venda), nota["descacres"].valor());
        Escrit_ConcluiCarga(registro, contas, listaErros);
    }
    return registros;
}
