#pragma once

#include <QDateTime>
#include <QStringList>

// Where the notes' files lie: first in this till's NFC-e/, then in the archive of the shared folder, "nfce_bak/".

QString PastaContingencia();
QString PastaXmlDestinatario();
/// Empty while there is no shared folder, or it is out of reach.
QString PastaBackup();

/// Makes NFC-e/ and puts in it the shipped address files and schemas that it lacks.
void PreparaPastaNFCe();

/// The file of a note kept in contingency, here or in the archive; empty when there is none.
QString ArquivoDeContingencia(const QString& chave);
/// Keeps a signed note whose fate is not known yet, to be sent later or joined with its protocol.
void GuardaNotaAssinada(const QString& chave, const QString& xml);
/// Puts back a pending note that was moved to the archive and is no longer there, from the copy that this till kept.
/// Answers whether there was one.
bool RecuperaNotaTransferida(const QString& chave);
/// Also the copy that a transfer left here.
void ApagaCopiasDeContingencia(const QString& chave);
/// Of all the notes kept under the number of this key, whose fate is settled. The authorised one stays until its
/// recipient file exists. This lists the whole archive.
void ApagaCopiasDoNumero(const QString& chaveAutorizada);
/// The same for two keys of that number, without any listing.
void ApagaCopiasPelaChave(const QString& enviada, const QString& autorizada);

/// A file such as "<key>-nfce.xml", here or in the archive's folder of that month ("2026-12"); empty when not found.
QString ArquivoDoDestinatario(const QString& nome, const QString& mes);
/// Whether an authorised note's file is here or in the archive.
bool TemXmlDoDestinatario(const QString& chave);
/// Whether this machine sent that note: it has the index left before each sending, or the file that takes its place.
bool NotaEnviadaDaqui(const QString& chave);
/// Leaves the authority's last reply in Resp.xml, for diagnosis.
void GuardaResposta(const QString& resposta);
/// "2026-12"
QString MesDaChave(const QString& chave);
/// That the fiscal files of the sale's month lack its note, and those of the note's have it; empty when both are of one
/// month. A note belongs to the month in its key, whenever it is authorised.
QString AvisoDeOutroMes(const QString& chave, const QDateTime& venda);

/// Moves the contingency notes to the archive, and then each recipient file to its month there, leaving a copy in
/// "transferidos/". The recipient files get half a second, unless all are asked for. One with no date, or that the
/// archive already has, stays where it is. The first that the archive would not take ends the transfer, and the answer
/// is then false.
bool TransfereXmlsDoCaixa(bool todos);

/// Gathers a cancelled note and its cancellation in the "cancelados/" of its month. What cannot be copied stays.
void ArquivaCancelamento(const QString& chave, const QString& mes);
