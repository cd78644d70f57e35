#pragma once

#include "platform/Banco.h"

/// The documents that several people may have open at once.
enum class TipoDeDocumento { Dav, Pedido, Compra, MovInterna, NotaFiscal };

/// How a document's content stood when somebody opened it, so that saving never undoes what another person changed
/// meanwhile. Prints, billing, till sales and the transmitter's replies change no content.
class VersaoDeDocumento {
public:
    /// A document that does not exist yet, which nobody else can have changed.
    VersaoDeDocumento() = default;
    /// Read it before the document itself.
    VersaoDeDocumento(Banco& banco, TipoDeDocumento tipo, int codigo);
    /// Of each of several documents, by its code.
    static QMap<int, VersaoDeDocumento> leVarias(Banco& banco, TipoDeDocumento tipo, const QList<int>& codigos);

    /// Ends the operation, saying who and when, if another person changed the document after it was read. Ask inside
    /// the transaction that will write, with the document's row locked.
    void confere(Banco& banco) const;
    /// Notes a change by whoever holds this version, who may go on working on the document.
    void avanca(Banco& banco);

private:
    TipoDeDocumento m_tipo = TipoDeDocumento::Dav;
    int m_codigo = 0;
    qint64 m_lida = 0;
    qint64 m_minha = 0; ///< The last change that this holder made, or tried to.
};

/// Notes a change of content made elsewhere than in the document's own form, inside the transaction that makes it.
void AvancaVersao(Banco& banco, TipoDeDocumento tipo, const QList<int>& codigos);
