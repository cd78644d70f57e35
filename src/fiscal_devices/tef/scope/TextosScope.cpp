/*
 * Turns what the card library holds into plain text, one function for each page. Three of the
 * pages ask the library themselves. When the call that brings their data returns a code other than
 * zero, the page becomes an error text with that code, so the caller has something to show either
 * way. The receipt page needs no library call, as it is built from a receipt already in hand.
 */
#include "fiscal_devices/tef/scope/TextosScope.h"

namespace {

/// The one network that also sells top-ups in ranges.
constexpr int redeComFaixas = 90;

// A kind other than 'V' or 'F' reads as both, so an unexpected letter still gives a usable label.
QString nomeDoTipo(QChar tipo)
{
    if (tipo == 'V')
        return "variavel";
    return tipo == 'F' ? "fixo" : "fixo ou variavel";
}

} // namespace

QString TextoDoChequeScope(BibliotecaScope& scope)
{
    scope::Cheque cheque;
    if (const int erro = scope.ScopeGetCheque(cheque))
        return QString("Erro ScopeGetCheque: %1").arg(erro);
    return QStringList{
        "Banco = " + cheque.banco,
        "Agencia = " + cheque.agencia,
        "Numero do cheque = " + cheque.numero,
        "Valor = " + cheque.valor,
        "Bom para = " + cheque.bomPara,
        "Codigo da autorizadora = " + cheque.autorizadora,
        "Municipio = " + cheque.municipio,
    }
        .join('\n');
}

QString TextoDosValoresDeRecarga(BibliotecaScope& scope)
{
    // The network is asked first because it decides which table is requested below: 3 for network
    // 90, 2 for the others. With an invalid handle the field is not read, and the network counts
    // as one without ranges.
    const int handle = scope.ScopeObtemHandle(9);
    const bool comFaixas =
        scope::handleValido(handle) && scope.ScopeObtemCampoExt(handle, scope::Campo::Rede).toInt() == redeComFaixas;
    scope::ValoresRecarga recarga;
    if (const int erro = scope.ScopeRecuperaValoresRecCel(comFaixas ? 3 : 2, recarga))
        return QString("Erro ScopeRecuperaValoresRecCel: %1").arg(erro);
    QStringList linhas{
        "Informacoes dos valores disponiveis:\n\nTipo de valor " + nomeDoTipo(recarga.tipo),
        "Valor minimo de recarga: " + recarga.limites.minimo,
        "Valor maximo de recarga: " + recarga.limites.maximo,
        "Quantidade total: " + QString::number(recarga.valores.size()),
    };
    for (const auto& fixo : recarga.valores)
        linhas << "  Valor: " + fixo.valor + " Bonus: " + fixo.bonus + " Custo: " + fixo.custo;
    linhas << ""
           << "Mensagem promocional: " + recarga.promocao;
    // Ranges are listed only when they were requested above, under the same condition.
    if (comFaixas) {
        for (const auto& faixa : recarga.faixas)
            linhas << "  Valor Minimo = : " + faixa.minimo + " Valor Maximo: " + faixa.maximo;
    }
    return linhas.join('\n');
}

QString TextoDasOperadorasDeRecarga(BibliotecaScope& scope)
{
    QList<scope::OperadoraRecarga> operadoras;
    if (const int erro = scope.ScopeRecuperaOperadorasRecCel(2, operadoras))
        return QString("Erro ScopeRecuperaOperadorasRecCel: %1").arg(erro);
    QString texto = QString("Existem %1 operadoras.\n").arg(operadoras.size());
    for (const auto& operadora : operadoras)
        texto += QString("\nCodigo da operadora = [%1] -> Nome = [%2]").arg(operadora.codigo).arg(operadora.nome);
    return texto;
}

QString TextoDoCupomScope(const scope::Cupom& cupom)
{
    // The header shares an entry with its title, while the two receipts have entries of their own.
    // The final join puts one line break between entries in either case.
    QStringList linhas{">>CABECALHO<<\n" + cupom.cabecalho, ">>CUPOM DO CLIENTE<<", cupom.cliente, ">>CUPOM DA LOJA<<",
                       cupom.loja};
    // The title goes in together with the reduced receipt, so an empty one leaves no title
    // standing alone.
    if (!cupom.reduzido.isEmpty())
        linhas << ">>CUPOM REDUZIDO<<" << cupom.reduzido;
    return linhas.join('\n');
}
