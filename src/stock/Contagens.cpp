#include "stock/Contagens.h"

#include "core/Configuracao.h"
#include "core/Operador.h"
#include "platform/Relogio.h"
#include "stock/Locais.h"

namespace {

LugarDeContagem lugarComLocais(const QString& tipo, bool exigeLocal)
{
    if (tipo == Estoque::deposito && exigeLocal)
        AbortaComMsg("Informação do local de estoque depósito não informado.");
    if (tipo == Estoque::loja || tipo == Estoque::deposito)
        return {tipo};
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
    const QString letra = tipo.startsWith(u'0') ? Estoque::loja : tipo.left(1);
    if (letra != Estoque::loja && letra != Estoque::deposito)
        AbortaComMsg("Tipo para lançamento em estoque inválido: '" + letra + "'.");
    return {letra};
}

QList<int> est_ContadosDesde(Banco& banco, const QList<ProdutoNoLugar>& produtos, const QDateTime& momento, int filial)
{
    QList<int> codigos, locais;
    QStringList tipos;
    for (const ProdutoNoLugar& produto : produtos) {
        const LugarDeContagem lugar = est_LugarDeContagem(produto.tipo, false);
        codigos << produto.codigo;
        tipos << lugar.tipo;
        locais << lugar.local;
    }
    QList<int> contados;
    for (const Linha& produto : banco.AbreSQL(
             "SELECT DISTINCT codigo FROM unnest($1::integer[], $2::text[], $3::integer[]) p (codigo, tipo, local) "
             "WHERE usp_PrimeiraContagem(codigo, $4, tipo, local, $5, $6) IS NOT NULL ORDER BY 1",
             {codigos, tipos, locais, filial, momento, Agora()}))
        contados << produto[0].inteiro();
    return contados;
}

void est_ForaDasContagens(Banco& banco)
{
    banco.enfileira("SELECT set_config('pdv.fora_das_contagens', '1', true)");
}
