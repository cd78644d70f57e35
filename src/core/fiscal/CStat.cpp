/*
 * Sorts the authority's status codes into classes by fixed lists. The same lists feed the tests
 * here and the SQL function that `SqlDasClassesDeCStat` writes, so that the program and its
 * statements agree. A change to a list reaches the database only when that SQL is run again.
 */
#include "core/fiscal/CStat.h"

#include "core/fiscal/ClasseDoCStat.h"
#include "platform/Texto.h"

namespace {

const QStringList pendentes{cStatContingencia};
const QStringList autorizados{"100", "150"};
const QStringList cancelados{"101", "135", "136", "151", "155", "218"};
const QStringList inutilizados{"102", "206", "256", "563"};
const QStringList denegados{"110", "301", "302", "303"};
const QStringList indisponiveis{"108", "109", "656", "999"};

} // namespace

const QStringList& CStatsPendentes()
{
    return pendentes;
}

const QStringList& CStatsAutorizados()
{
    return autorizados;
}

const QStringList& CStatsCancelados()
{
    return cancelados;
}

const QStringList& CStatsInutilizados()
{
    return inutilizados;
}

const QStringList& CStatsDenegados()
{
    return denegados;
}

bool CStatPendente(const QString& cStat)
{
    return pendentes.contains(cStat.trimmed());
}

bool CStatAutorizado(const QString& cStat)
{
    return autorizados.contains(cStat.trimmed());
}

bool CStatCancelado(const QString& cStat)
{
    return cancelados.contains(cStat.trimmed());
}

bool CStatInutilizado(const QString& cStat)
{
    return inutilizados.contains(cStat.trimmed());
}

bool CStatDenegado(const QString& cStat)
{
    return denegados.contains(cStat.trimmed());
}

bool CStatDesfeito(const QString& cStat)
{
    return CStatCancelado(cStat) || CStatInutilizado(cStat);
}

bool CStatVaiAoLivro(const QString& cStat)
{
    return CStatAutorizado(cStat) || CStatCancelado(cStat);
}

// The code for a number taken by another note is in none of the lists, so it is compared by
// itself.
bool CStatSemEfeito(const QString& cStat)
{
    return CStatDesfeito(cStat) || CStatDenegado(cStat) || cStat.trimmed() == cStatNumeroDeOutraNota;
}

bool CStatIndisponivel(const QString& cStat)
{
    return indisponiveis.contains(cStat.trimmed());
}

QString SqlDasClassesDeCStat()
{
    QString casos;
    // Each class adds one branch, such as WHEN btrim(p_cstat) IN ('000') THEN 'P' for the pending
    // one. No code is in two lists, so the order of the branches does not matter.
    for (const auto& [letra, codigos] : {std::pair(ClasseDoCStat::autorizada, autorizados),
                                         {ClasseDoCStat::cancelada, cancelados},
                                         {ClasseDoCStat::inutilizada, inutilizados},
                                         {ClasseDoCStat::denegada, denegados},
                                         {ClasseDoCStat::pendente, pendentes}})
        casos += QString(" WHEN btrim(p_cstat) IN ('%1') THEN '%2'").arg(codigos.join("', '"), letra);
    // A null code matches no branch and falls to the ELSE, which gives an empty text. IMMUTABLE
    // holds because the result depends on the argument alone.
    return "CREATE OR REPLACE FUNCTION fisco_ClasseDoCStat(p_cstat text) RETURNS text LANGUAGE sql IMMUTABLE AS $$ "
           "SELECT CASE"
        + casos + " ELSE '' END $$;";
}

bool MotivoDeRejeicao(const QString& xMotivo)
{
    // Accents are removed first, so that "Rejeição" is found by its plain spelling, anywhere in
    // the reason.
    return RetiraAcentos(xMotivo).contains("rejeicao", Qt::CaseInsensitive);
}

QString RegistroDoCStat(const QString& cStat, const QString& xMotivo)
{
    // Voided and cancelled are decided before the reason is looked at: code 206 with a reason that
    // says "Rejeição" gives "I", not "V".
    if (CStatInutilizado(cStat))
        return ClasseDoCStat::inutilizada;
    if (CStatCancelado(cStat))
        return ClasseDoCStat::cancelada;
    // A denied code, such as 110, gives an empty text unless its reason speaks of a rejection.
    const bool emitida = CStatAutorizado(cStat) || CStatPendente(cStat) || MotivoDeRejeicao(xMotivo);
    return emitida ? ClasseDoCStat::autorizada : QString("");
}
