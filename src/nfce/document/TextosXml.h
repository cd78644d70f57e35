#pragma once

#include "platform/Xml.h"

// One value out of an XML text. What is absent, or in a text that is no XML, reads as empty.
// To read many values, parse once with `LeXmlAvulso` and query the tree.

inline const QString NamespaceNFe = "http://www.portalfiscal.inf.br/nfe";

/// For an XPath such as ".//nfe:infProt".
inline const PrefixosXml PrefixoNFe{{"nfe", NamespaceNFe}};

/// Parses also what is not one document, such as several notes in a row, by putting it under a "root" element.
std::optional<DocumentoXml> LeXmlAvulso(const QString& xml);

/// The text of a file or reply: UTF-8 or, when it is not, Windows-1252.
QString DecodificaTexto(const QByteArray& bytes);

/// The template with each "%s" replaced, in order. A "%s" inside a value is left alone.
QString PreencheModelo(const QString& modelo, const QStringList& valores);

/// Plain text search: what stands between "<tag>" and "</tag>", still escaped.
QString GetValorTag(const QString& tag, const QString& xml, const QString& tagPai = {});

/// The first element of that name, less the NF-e namespace and with its references decoded. Each line delimiter, when
/// one is given, becomes a carriage return.
QString GetXmlDoGrupo(const QString& nome, const QString& xml, const QString& delimitadorDeLinha = {});

QString GetXmlRaiz(const QString& xml);
QString GetInfEvento(const QString& xml, int indice);
int ContaInfEvento(const QString& xml);

enum class EspacoDeNomes { NFe, Nenhum };
enum class FormaDaNota { InfNFe, NfeProc };

QString GetElementoDoLote(int indice, const QString& xml, const QString& nome,
                          EspacoDeNomes espaco = EspacoDeNomes::NFe);
QString GetNotaDoLote(int indice, const QString& xml, FormaDaNota forma, EspacoDeNomes espaco = EspacoDeNomes::NFe);
int ContaNotasDoLote(const QString& xml, EspacoDeNomes espaco = EspacoDeNomes::NFe);

enum class FormaDaChave { Digitos, IdInteiro };

QString GetChaveDoXml(const QString& xml, FormaDaChave forma = FormaDaChave::Digitos);

/// The access key by plain text search.
QString GetChaveDoId(const QString& xml);

/// The first Id attribute; throws when there is none.
QString GetIdNota(const QString& xml);

bool XmlAssinado(const QString& xml);

/// Whether the protocol is about this very note: it quotes the digest of the note's signature.
bool DigestConfere(const QString& notaAssinada, const QString& protocolo);

/// "1.234,50" gives "1234.50"; a text without a comma is kept.
QString ValorDecimalComPonto(QString valor);
