/*
 * Finds which products were counted after a given moment and asks whether those counts already
 * included goods that are posted late. The `tipo` of a posting is first reduced to a place, the
 * ledger then gives each product's last count there, and the result feeds the question to the
 * operator. When the counts did not include the goods, a setting tells the database so for the
 * rest of the transaction.
 */
#include "stock/Contagens.h"

#include "core/Configuracao.h"
#include "core/Operador.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"
#include "stock/Locais.h"
#include "stock/NomesDeProdutos.h"

namespace {

LugarDeContagem lugarComLocais(const QString& tipo, bool exigeLocal)
{
    if (tipo == Estoque::deposito && exigeLocal)
        AbortaComMsg("Informação do local de estoque depósito não informado.");
    if (tipo == Estoque::loja || tipo == Estoque::deposito)
        return {tipo};
    // Anything but the two letters is read as a location's number. Number 0 is the store and the
    // others belong to the deposit, so `exigeLocal` can only fail on a bare deposit letter.
    const int local = NumeroDoLocal(tipo);
    return {local == 0 ? Estoque::loja : Estoque::deposito, local};
}

} // namespace

LugarDeContagem est_LugarDeContagem(const QString& texto, bool exigeLocal)
{
    const QString tipo = texto.trimmed();
    if (tipo.isEmpty())
        AbortaComMsg("Tipo para lançamento em estoque não informado.");
    if (tConfig::EstQuantLoc())
        return lugarComLocais(tipo, exigeLocal);
    // Without locations only the first character matters: "D3" means the deposit, and a text that
    // starts with 0 means the store.
    const QString letra = tipo.startsWith(u'0') ? Estoque::loja : tipo.left(1);
    if (letra != Estoque::loja && letra != Estoque::deposito)
        AbortaComMsg("Tipo para lançamento em estoque inválido: '" + letra + "'.");
    return {letra};
}

UltimasContagens est_ContadosDesde(Banco& banco, const QList<ProdutoNoLugar>& produtos, const QDateTime& momento,
                                   int filial)
{
    QList<int> codigos, locais;
    QStringList tipos;
    // The three lists must grow together, because the query pairs them by position.
    for (const ProdutoNoLugar& produto : produtos) {
        const LugarDeContagem lugar = est_LugarDeContagem(produto.tipo, false);
        codigos << produto.codigo;
        tipos << lugar.tipo;
        locais << lugar.local;
    }
    UltimasContagens contados;
    // A product listed for two places, or counted several times, gives one entry with its latest
    // count. A count at exactly `momento` is left out.
    for (const Linha& produto : banco.AbreSQL(R"(
             SELECT p.codigo, max(r.data)
             FROM unnest($1::integer[], $2::text[], $3::integer[]) p (codigo, tipo, local)
             JOIN razaloja r ON r.codigo = p.codigo AND r.codfil = $4 AND r.movto = 'BL' AND r.data > $5 AND r.data <= $6
             WHERE usp_PrimeiraContagem(p.codigo, $4, p.tipo, p.local, r.data - interval '1 second', r.data) IS NOT NULL
             GROUP BY p.codigo)",
                                              {codigos, tipos, locais, filial, momento, Agora()}))
        contados[produto[0].inteiro()] = produto[1].dataHora();
    return contados;
}

QString est_NomesComContagem(Banco& banco, const UltimasContagens& contados)
{
    QHash<int, QString> contagens;
    for (const auto& [produto, ultima] : contados.asKeyValueRange())
        contagens[produto] = "contado em " + FormataData(ultima.date()) + " às " + ultima.toString("HH:mm");
    return est_NomesDeProdutos(banco, contados.keys(), contagens);
}

bool est_ContagensJaViram(Banco& banco, const UltimasContagens& contados, const MovimentoJaContado& movimento)
{
    if (contados.isEmpty())
        return true;
    QString pergunta = "Houve balanço destes produtos desde " + movimento.nome + ", em " + FormataData(movimento.dia)
        + ":" + est_NomesComContagem(banco, contados) + "\n\n" + movimento.pergunta;
    // One answer covers all the products, so with two or more the operator is told what to do when
    // it fits only some.
    if (contados.size() > 1)
        pergunta += "\n" + movimento.seAlgumas + ", responda Não e conte essas de novo.";
    const bool incerto = movimento.chegadaIncerta
        || std::ranges::any_of(contados, [&](const QDateTime& contagem) { return contagem.date() == movimento.dia; });
    return incerto ? PerguntaDefNao(pergunta) : PerguntaSimNao(pergunta);
}

void est_ForaDasContagens(Banco& banco)
{
    // The last argument, true, makes the setting end with the transaction, so this must be queued
    // in the same one as the postings and ahead of them.
    banco.enfileira("SELECT set_config('pdv.fora_das_contagens', '1', true)");
}
