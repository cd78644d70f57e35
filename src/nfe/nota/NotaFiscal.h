#pragma once

#include "core/VersaoDeDocumento.h"
#include "core/fiscal/CodigosDaNota.h"
#include "nfe/nota/ItemFaturado.h"

inline constexpr int maximoDeObsF = 2000;
inline constexpr int maximoDeObsC = 5000;

/// An invoice as it is entered, without its rows.
struct NotaFiscal {
    int codigo = 0; ///< 0 until it is saved.
    PartesDaNota partes;
    QString modelo;
    QString serie;
    int numero = 0; ///< A new NF-e gets its own as it is saved.
    QString natureza;
    QDate emissao;
    QDateTime saida;
    QString fPagto = "1"; ///< "1" cash, "2" instalments.
    Transporte transporte;
    QString obsF, obsC;
    int codEndereco = 0; ///< Where it is delivered; 0 for the person's own address.
    int codEcf = 0;
    bool ocultarFatura = false;
    bool ocultarTributos = false;
    bool vlrAproxIbpt = false;
    QString situacao;                 ///< The authority's answer; empty until there is one.
    QList<tCodAnexo> anexos;          ///< The transactions that saving will link to it.
    QList<VersaoDeDocumento> versoes; ///< Of those, as the rows were made from them.
};

/// The configured nature of an entry or of an exit.
QString NaturezaPadrao(bool entrada);
/// The configured notes for the tax authority, by the branch's regime.
QString ObsFiscoPadrao(const tMdlFilial& filial);

/// An exit of the current branch, of the model used last.
NotaFiscal NovaNota(Banco& banco);
/// The header that another screen asks for.
NotaFiscal NotaDaGeracao(Banco& banco, const tNfeNota& geracao);
NotaFiscal CarregaNota(Banco& banco, int codigo);
/// The rows as they were saved.
ItensDaNota CarregaItensDaNota(Banco& banco, int codigo);

/// The plate, trimmed and in capitals. Anything but letters and digits ends the operation.
QString PlacaConferida(const QString& placa);
/// The weights of the goods replace those typed, unless the shop's orders state their own.
void AtualizaPesos(Transporte& transporte, const TotaisDaNota& totais);

/// The person's addresses in use, the given one first.
Resultado EnderecosDeEntrega(Banco& banco, int pessoa, int primeiro);
/// One line; empty when there is no such address.
QString TextoDoEnderecoDeEntrega(Banco& banco, int endereco);

// Each of these ends the operation with a warning.

/// Names all that the person's record lacks. Only an NF-e states the address.
void VerificaPessoaDaNota(const PessoaDaNota& pessoa, bool comEndereco);
void VerificaDatasDaNota(const NotaFiscal& nota);
/// No other invoice in force may have a paper invoice's model and number.
void VerificaNumeroDaNota(Banco& banco, const NotaFiscal& nota);

/// Numbers, saves and books the invoice, whole or not at all, and answers its code. An NF-e is saved only when its
/// file can be written, and a stored one only while the authority cannot have seen it and nobody else has changed it
/// since its version was read. Nor is a new one saved for a sale that was cancelled or changed meanwhile.
int GravaNota(Banco& banco, NotaFiscal nota, const ItensDaNota& itens, VersaoDeDocumento& versao);
