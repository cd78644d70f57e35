#include "fiscal_files/escrituracao/Carga.h"
#include "fiscal_files/escrituracao/CargaComum.h"
#include "fiscal_files/escrituracao/Totais.h"

namespace {

QString codigoTributario(const QString& tributo, const tMdlFilial& filial)
{
    static const QMap<QString, QString> csosn{{"I", "300"}, {"N", "400"}, {"F", "500"}};
    static const QMap<QString, QString> cst{{"I", "040"}, {"N", "041"}, {"F", "060"}};
    return filial.isSimplesNacional() ? csosn.value(tributo, "102") : cst.value(tributo, "000");
}

Currency soma(const Resultado& linhas, const QString& coluna)
{
    Currency total;
    for (const Linha& linha : linhas)
        total += linha[coluna].valor();
    return total;
}

tEscrit_Itens leItem(const Linha& linha, const tMdlFilial& filial, bool basesConferem)
{
    const Currency subtotal = linha["subtotal"].valor();
    const Currency base = linha["basenfce"].valor();
    tEscrit_Itens item = Escrit_ItemDoProduto(linha);
    item.cfop = item.tributo == "F" ? 5405 : 5102;
    item.cst = codigoTributario(item.tributo, filial);

    item.unitario = item.quant == 0 ? 0 : RoundToCurr(2, subtotal / item.quant);
    const Currency valor = base == 0 && !basesConferem ? subtotal : base;
    const Currency diferenca = valor - RoundToCurr(2, item.quant * item.unitario);
    (diferenca > 0 ? item.outros : item.desconto) = diferenca.abs();

    if (item.aliqIcmsCad > 0) {
        item.pRedBc = linha["reducaobasecalculo"].valor();
        item.vBcIcms = item.pRedBc > 0 ? Currency(base * (100 - item.pRedBc) / 100) : base;
        item.aliqIcms = item.aliqIcmsCad;
        item.vIcms = ValorDoImposto(item.vBcIcms, item.aliqIcms);
    }
    return item;
}

void Escrit_CarregaNfceItens(Banco& banco, tEscrit_Registro& registro, Currency descAcres)
{
    const Resultado linhas = banco.AbreSQL("SELECT * FROM usp_Escrit_NfceItens($1) ORDER BY seq", {registro.codigo});
    registro.vContabil = soma(linhas, "basenfce");
    // A base of 0 is a fault, unless the bases add up: then the sale's discount took all of a cheap item.
    const bool basesConferem = registro.vContabil == soma(linhas, "subtotal") + descAcres;
    for (const Linha& linha : linhas)
        registro.itens << leItem(linha, registro.filial, basesConferem);
}

} // namespace

std::optional<tEscrit_Registro> Escrit_CarregaNfce(Banco& banco, int venda, QStringList* listaErros)
{
    const auto linha = banco.linha("SELECT * FROM usp_Escrit_Nfce($1)", {venda});
    if (!linha)
        return std::nullopt;
    const Linha& nota = *linha;
    tEscrit_Registro registro{.codigo = venda,
                              .emitente = "P",
                              .operacao = "S",
                              .numero = nota["nfce_num"].inteiro(),
                              .especie = "65",
                              .serie = nota["nfce_ser"].texto(),
                              .dtEmissao = nota["datahora"].dataHora(),
                              .dtEntrada = nota["datahora"].dataHora(),
                              .chave = TextoAparado(nota, "nfce_chv"),
                              .nfeSit = nota["nfe_sit"].texto()};
    registro.posicao = registro.nfeSit == "V" ? "F" : "C";
    Escrit_CarregaPartes(banco, registro, nota);
    registro.crt = registro.filial.enquadFisco;
    Escrit_CarregaNfceItens(banco, registro, nota["descacres"].valor());
    Escrit_ConcluiCarga(banco, registro, listaErros);
    return registro;
}
