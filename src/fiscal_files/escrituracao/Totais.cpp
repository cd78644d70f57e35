#include "fiscal_files/escrituracao/Totais.h"

#include "core/fiscal/Cfop.h"
#include "core/fiscal/Rateio.h"
#include "platform/Formatos.h"
#include "platform/Percentual.h"

namespace {

/// An invoice for a sale that a fiscal coupon has already taken to the books.
bool jaRegistradoEmCupom(const tEscrit_Itens& item)
{
    return item.cfop == 5929 || item.cfop == 6929;
}

void zeraValores(tEscrit_Itens& item)
{
    item.vProduto = item.vTotal = item.unitario = item.desconto = 0;
    item.vBcIcms = item.aliqIcms = item.vIcms = item.vIcmsDif = item.vIcmsDeson = 0;
    item.mvaSt = item.vBcSt = item.vSt = item.vIpi = item.vFcp = 0;
}

void calculaPisCofins(const tEscrit_Registro& registro, tEscrit_Itens& item)
{
    if (Escrit_SemPisCofins(item.cfop, !registro.entrada(), registro.filial)) {
        const char *semContribuicao = "07", *semCredito = "70";
        item.cstPis = item.cstCofins = registro.entrada() ? semCredito : semContribuicao;
        item.aliqPis = item.aliqCofins = 0;
        item.naturezaPis = "999";
    }
    item.vBcPis = item.aliqPis > 0 ? item.basePisDaNota.value_or(item.vTotal) : 0;
    item.vPis = ValorDaContribuicao(item.vBcPis, item.aliqPis, item.pisPorUnidade());
    item.vBcCofins = item.aliqCofins > 0 ? item.basePisDaNota.value_or(item.vTotal) : 0;
    item.vCofins = ValorDaContribuicao(item.vBcCofins, item.aliqCofins, item.pisPorUnidade());
}

tEscrit_Totalizadores& linhaDe(QList<tEscrit_Totalizadores>& linhas, const tEscrit_Itens& item)
{
    for (tEscrit_Totalizadores& linha : linhas) {
        if (linha.codfisco == item.cfop && linha.aliq == item.aliqIcms)
            return linha;
    }
    linhas.append({.codfisco = item.cfop, .aliq = item.aliqIcms});
    return linhas.last();
}

void lanca(tEscrit_Totalizadores& linha, const tEscrit_Itens& item)
{
    // Relieved ICMS is in the prices and not in what the document charges.
    Currency resto = item.vTotal - item.vIpi - item.vIcmsDeson;
    if (item.codre == Codre::Isento) {
        linha.isento += std::exchange(resto, 0);
    } else if (item.codre != Codre::Outros) {
        linha.baseCalc += item.vBcIcms;
        // The document adds up its items' amounts, each rounded on its own.
        linha.tributado += item.vIcms;
        resto -= item.vBcIcms;
    }
    linha.outros += resto;
    linha.ipi += item.vIpi;
}

/// An older or a typed document may give its relief only as a whole. It is of what bears no ICMS.
void reparteDesoneracao(tEscrit_Registro& registro)
{
    Currency dosItens;
    QList<Currency> totais, semIcms;
    for (const tEscrit_Itens& item : std::as_const(registro.itens)) {
        dosItens += item.vIcmsDeson;
        totais << item.vTotal;
        semIcms << std::max(item.vTotal - item.vIpi - item.vBcIcms, Currency());
    }
    if (dosItens == registro.vIcmsDeson)
        return;
    const bool tudoTributado = semIcms.count(Currency()) == semIcms.size();
    const QList<Currency> partes = RateiaPeloAcumulado(registro.vIcmsDeson, tudoTributado ? totais : semIcms);
    for (qsizetype i = 0; i < partes.size(); ++i)
        registro.itens[i].vIcmsDeson = partes[i];
}

void acumula(tEscrit_Registro& registro, const tEscrit_Itens& item)
{
    registro.vMercadoria += item.vProduto;
    registro.vBcIcms += item.vBcIcms;
    registro.vIcms += std::max(item.vIcms, Currency());
    registro.vBcSt += item.vBcSt;
    registro.vSt += item.vSt + item.vFcp;
    registro.vIpi += item.vIpi;
    registro.vDesconto += item.desconto;
    registro.vOutros += item.outros;
    registro.vFrete += item.frete;
    registro.vSeguro += item.seguro;
    registro.vBcPis += item.vBcPis;
    registro.vPis += item.vPis;
    registro.vBcCofins += item.vBcCofins;
    registro.vCofins += item.vCofins;
}

void confere(const tEscrit_Registro& registro, QStringList* listaErros)
{
    Currency calculado;
    for (const tEscrit_Totalizadores& linha : registro.totalizadores)
        calculado += linha.baseCalc + linha.isento + linha.outros + linha.ipi;
    if (registro.vContabil == calculado)
        return;

    const QString falha = QString("Falha ao totalizar o lançamento do Registro Contábil.\n\n   Chave Primaria: %1\n"
                                  "   Tipo (SA/EN) : %2\n   Nº Documento:  %3\n   Emissão:  %4\n   Valor:  %5\n   --\n"
                                  "   Calculado:  %6\n   Declarado:  %7")
                              .arg(QString::number(registro.codigo), registro.operacao,
                                   QString::number(registro.numero), FormataData(registro.dtEmissao.date()),
                                   CurrToStr2(registro.vContabil), CurrToStr(calculado), CurrToStr(registro.vContabil));
    if (!listaErros)
        throw Erro(falha);
    *listaErros << falha + "\n======================\n";
}

} // namespace

bool Escrit_SemPisCofins(int cfop, bool saida, const tMdlFilial& filial)
{
    static const QList<int> semReceita{152, 409, 551, 556, 905, 906, 907, 910, 929, 949};
    return semReceita.contains(cfop % 1000) || (CfopDevolveMercadoria(cfop) && saida && filial.isSimplesExcesso());
}

Currency ValorDaContribuicao(Currency base, Currency aliquota, bool porUnidade)
{
    return porUnidade ? RoundToCurr(2, base * aliquota) : Percentual(base, aliquota);
}

void Escrit_TotalizaRegistro(tEscrit_Registro& registro, QStringList* listaErros)
{
    for (tEscrit_Itens& item : registro.itens) {
        item.vProduto = item.valorDosProdutos();
        item.vTotal = RoundToCurr(2,
                                  item.vProduto - item.desconto + item.seguro + item.frete + item.outros + item.vSt
                                      + item.vIpi + item.vFcp);
    }
    reparteDesoneracao(registro);
    for (tEscrit_Itens& item : registro.itens) {
        if (jaRegistradoEmCupom(item)) {
            registro.vContabil -= item.vTotal - item.vIcmsDeson;
            zeraValores(item);
        }
        calculaPisCofins(registro, item);
        lanca(linhaDe(registro.totalizadores, item), item);
        acumula(registro, item);
    }
    confere(registro, listaErros);
}
