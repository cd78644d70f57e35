/*
 * Lists a store's numbered locations as texts and finds one again by the number before its first
 * dot.
 */
#include "stock/Locais.h"

#include "core/Configuracao.h"
#include "core/Sessao.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"
#include "stock/TelasDeEstoque.h"

QStringList est_CarregaListaLocais(Banco& banco, int filial)
{
    QStringList locais;
    if (!tConfig::EstQuantLoc())
        return locais;
    // The code is padded to two digits: 3 becomes "03.NAME".
    for (const Linha& local : banco.AbreSQL("SELECT codigo, nome FROM estloc WHERE codfil = $1 ORDER BY codigo",
                                            {filial ? filial : CodFilialAtual()}))
        locais << ComZeros(2, local["codigo"].inteiro()) + "." + local["nome"].texto().trimmed();
    return locais;
}

QStringList est_CarregaLocaisEstoque(Banco& banco, int filial)
{
    return tConfig::EstQuantLoc() ? QStringList{"00.INTERNO"} + est_CarregaListaLocais(banco, filial) : QStringList();
}

QString est_PegaLocalEstoque(Banco& banco, const QString& codigo)
{
    // Takes a bare number, not a location's whole text. As numbers are compared, "3" and "03" find
    // the same location.
    if (!SoTemDigitos(codigo.trimmed()))
        return {};
    for (const QString& local : est_CarregaLocaisEstoque(banco)) {
        if (NumeroDoLocal(local) == NumeroDoLocal(codigo))
            return local;
    }
    return {};
}

int NumeroDoLocal(const QString& texto)
{
    return StrToInt2(texto.section(u'.', 0, 0));
}

QString est_SelecionaLocalEstoque(int produto)
{
    if (!tConfig::EstQuantLoc())
        return {};
    const QString local = AbreTela(TelaSaldoPorLocal{produto});
    // "03.CAMARA FRIA" gives "03.". Without a dot `indexOf` answers -1, and `left(0)` gives an
    // empty text.
    return local.left(local.indexOf(u'.') + 1);
}
