#pragma once

#include <QStringList>

// The authority's status codes (cStat). Blanks around a code are ignored, and an empty code is in no class.

/// Our own code for a note kept in contingency and not yet sent.
inline const QString cStatContingencia = "000";
/// The authority has no note with that key.
inline const QString cStatNaoConsta = "217";
/// The authority has this very note already.
inline const QString cStatNotaDuplicada = "204";
/// The number is taken, by a note that is not this sale's.
inline const QString cStatNumeroDeOutraNota = "539";

const QStringList& CStatsPendentes();
const QStringList& CStatsAutorizados();
const QStringList& CStatsCancelados();
const QStringList& CStatsInutilizados(); ///< Voided now, or already.
const QStringList& CStatsDenegados();

bool CStatPendente(const QString& cStat);
bool CStatAutorizado(const QString& cStat);
bool CStatCancelado(const QString& cStat);
bool CStatInutilizado(const QString& cStat);
bool CStatDenegado(const QString& cStat);

/// Cancelled, or its number voided.
bool CStatDesfeito(const QString& cStat);

/// Whether the note is in the book of exits, which also keeps a cancelled one.
bool CStatVaiAoLivro(const QString& cStat);

/// Whether the sale leaves nothing at the authority to cancel or void: its note is cancelled, voided or denied, or its
/// number is some other note's.
bool CStatSemEfeito(const QString& cStat);

/// The same lists for statements: `fisco_ClasseDoCStat(cstat)` gives "V" for an authorised note, "C" cancelled, "I"
/// voided, "D" denied, "P" pending, and else an empty text.
QString SqlDasClassesDeCStat();

/// The authority is out of service or turned the request away unread: this says nothing about the note.
bool CStatIndisponivel(const QString& cStat);

/// Whether a reason (xMotivo) says "Rejeição", with any accent or case.
bool MotivoDeRejeicao(const QString& xMotivo);

/// The `registro` of `eventos_nfce`: "C" cancelled, "I" voided, "V" authorised, pending or rejected; else empty.
QString RegistroDoCStat(const QString& cStat, const QString& xMotivo = {});
