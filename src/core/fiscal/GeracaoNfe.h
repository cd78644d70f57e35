#pragma once

#include "core/Filial.h"
#include "core/VersaoDeDocumento.h"
#include "core/fiscal/Transporte.h"

// How another screen asks for an invoice: it checks its transactions with `fisco_ChecaNfVinculada`, fills a
// `tNfeNota`, and opens `TelaNotaFiscal` with it.

/// `fc_nfref.tipo`.
namespace TipoDeAnexo {
inline const QString venda = "V", movimentoInterno = "M";
}

/// A sale, order or stock movement that an invoice documents.
struct tCodAnexo {
    int codigo = 0;
    QString tipo = TipoDeAnexo::venda;

    bool operator==(const tCodAnexo&) const = default;
};

/// One item to be invoiced. What is left empty comes from the product's registry, or is worked out.
struct tNfeItens {
    int codigo = 0;
    int cfop = 0;      ///< Whole, or its last three digits.
    int codPisCof = 0; ///< 0 for the product's own table.
    Currency quant;
    Currency unitario;
    Currency descto;
    Currency frete;
    Currency outros;

    QString cst; ///< The origin and the CST, or the CSOSN.
    QString cstIpi;
    Currency aliqIcms;
    Currency reducBC;
    bool icmsDado = false; ///< That rate and that reduction hold also where they are 0.
    Currency mvaSt;
    Currency pSt; ///< The substitution's rate; of one withheld earlier, with the FCP's.
    Currency icmsStDest;
    Currency percDiferimento;
    Currency valorDiferimento;
    Currency valorIcmsDeson;
    QString motivoDeson;
    Currency baseFcp, aliqFcp, valorFcp;
    Currency baseFcpSt, aliqFcpSt, valorFcpSt;
    Currency baseFcpStRet, aliqFcpStRet, valorFcpStRet;

    /// The unit and barcode of the packaging sold, used when packaging per item is on.
    QString unEmb, eanEmb;
    Currency fator = 1; ///< How many of the product's units each one of `quant` holds.
    Currency baseNfce;  ///< What the sale's NFC-e was to state of it, which tells goods of unit SE from a service.

    bool operator==(const tNfeItens&) const = default;
};

/// An invoice asked for by another screen. It serves one entry of the form, dated today; one without items is ignored.
struct tNfeNota {
    QString operacao = "S"; ///< "S" for an exit, "E" for an entry.
    QString natureza;
    int resp = 0;
    QString obsC;   ///< Added to the notes of the taxpayer's interest.
    QString obsF;   ///< Added to those of the tax authority's.
    int filial = 0; ///< 0 for the current one. See `fisco_FilialDaNota`.
    QString modelo; ///< Such as "55"; empty for the one used last.
    QList<tNfeItens> itens;
    QList<tCodAnexo> anexos;
    QList<VersaoDeDocumento> versoes; ///< Of those transactions, read before them.
    Transporte transporte;
    bool vlrAproxIbpt = false; ///< States the approximate taxes in the notes.
    bool ocultarTributos = false;
};

/// Appends the item, with its discount as a positive amount, and answers it for the caller to complete.
tNfeItens& fisco_AdicionaItemNfe(tNfeNota& nota, tNfeItens item);

/// The branch that invoices a person: their own invoicing branch, else the given one, else the current one.
tMdlFilial fisco_FilialDaNota(Banco& banco, int pessoa, int filial = 0);

/// The product table for a FROM or JOIN, as the branch that issues an invoice sees it.
Sql SqlTabelaEstoqueDoEmitente(int filial);

/// The finished invoice that documents the transaction, the highest numbered of several; 0 for none.
int fisco_NfVinculada(Banco& banco, const tCodAnexo& transacao);

/// What to tell whoever is about to undo a transaction: its NF-e is authorised, or may still be, and will stand. Empty
/// when there is none.
QString fisco_AvisoDeNfeQueFica(Banco& banco, const tCodAnexo& transacao);

/// Ends the operation, naming the invoice, when any of the transactions is documented already. Of several, `nomes` has
/// what each is called.
void fisco_ChecaNfVinculada(Banco& banco, const QList<tCodAnexo>& transacoes, const QStringList& nomes = {});

/// The invoice form: on a stored invoice, on what `geracao` asks for, or else empty.
/// It answers the code of that invoice when it was saved (of the last one, for an empty form), or 0.
struct TelaNotaFiscal {
    using Resposta = int;
    int codigo = 0;
    tNfeNota geracao;
    /// False finishes `geracao` unseen: a refusal is shown and answers 0, and nothing is sent.
    bool exibir = true;
    bool somenteNFe = false; ///< Only model 55 may be entered.
    int codEcf = 0;          ///< The fiscal printer recorded in a new invoice.
};
