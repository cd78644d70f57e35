#pragma once

#include "platform/Banco.h"

/// One trip planned for an item.
struct tProgramacao {
    QDateTime dtProgramado;
    Currency qt;
    QString posicao; ///< A open, F delivered, C cancelled, I included.
    QDateTime dtEntrega;
    int codUser = 0;
    int romaneio = 0;
    Currency devoluc;
};

/// `posicao` of `entrega`, and of its shipments in `entrega_p`.
namespace PosicaoEntrega {
inline const QString semEntrega = "N", aProgramar = "B", programada = "A", entregue = "F", cancelada = "C";
inline const QString encomenda = "E"; ///< Only ordered goods.
} // namespace PosicaoEntrega

/// The delivery of a DAV: where its goods go, and how much of each.
struct tEntrega {
    struct tItem {
        int seq = 0;
        int codProd = 0;
        int grade = 0;
        int cor = 0;
        int lote = 0;
        int codEncomenda = 0;
        QString nome;
        QString un;
        Currency qtFonte; ///< Sold.
        Currency qtEntregar;
        int codUser = 0;        ///< Who last set `qtEntregar`.
        Currency qtDevolvida;   ///< Came back, or was taken off the sale.
        bool encomenda = false; ///< Sold without stock: it gets a delivery of its own.
        bool inteiro = false;   ///< Sold in whole quantities only.
        QList<tProgramacao> programacoes;

        Currency disponivel() const { return qtFonte - qtDevolvida; }
        /// The sum of its programmings in that position.
        Currency programado(const QString& posicao) const;
        /// Sets what is to be delivered, as the logged user.
        void entrega(Currency quant);
        /// What to offer the operator. Ordered goods, or an item with nothing left, end the operation with a warning.
        Currency quantProposta() const;
        /// Takes the quantity that the operator typed; false, after a warning, when it must be typed again.
        bool entregaDigitado(const QString& texto);
    };

    int codigo = 0; ///< 0 while new.
    QDateTime data;
    int resp = 0;
    QString fone;
    QString endereco; ///< With its number and complement.
    QString bairro;
    QString cep;
    int cidade = 0;
    QString obs;
    QString posicao = PosicaoEntrega::programada;
    int codUser = 0;
    int davPre = 0;
    QList<tItem> itens;

    bool encerrada() const { return posicao == PosicaoEntrega::entregue || posicao == PosicaoEntrega::cancelada; }
    /// Whether nothing is to be delivered, though some of it could be.
    bool esqueceuAsQuantidades() const;
    /// The position that its quantities give it now.
    QString posicaoPelasQuantidades() const;
    /// All that is left of each item, or nothing of any. Ordered goods stay as they are.
    void entregaTodos(bool tudo);
};

/// The DAV's latest delivery or, when it has none, a new one at its customer's address with nothing to deliver yet.
tEntrega EntregaDoDav(Banco& banco, int dav);

/// Stores it; the ordered goods of a new one go to a second delivery. It throws when the DAV got another delivery, or
/// was cancelled, meanwhile. It joins the caller's transaction.
void GravaEntrega(Banco& banco, const tEntrega& entrega);

/// "RUA DO BOSQUE Nº 45 - FUNDOS", from a row with `endereco`, `numero` and `complem`.
QString EnderecoDeEntrega(const Linha& pessoa);

struct EstoqueDoItem {
    Currency loja;
    Currency deposito;
    QString fabricante;
};

EstoqueDoItem EstoqueParaEntrega(Banco& banco, const tEntrega::tItem& item);

/// Works a stored delivery's position out again from its items and programmings. A cancelled one stays so.
void ve_AtuPosicaoEntrega(Banco& banco, int entrega);

/// Takes the lines that a DAV no longer has out of its deliveries not yet programmed. One left with none is cancelled.
void CancelaEntregaDosItensCancelados(Banco& banco, int dav);

/// Offers the lines that a DAV has gained to its delivery, if there is one not yet made.
void IncluiItensNovosNaEntrega(Banco& banco, int dav);

// A DAV's delivery follows its sale. Each of these joins the caller's transaction.

/// Takes out of the deliveries what the DAV's sale no longer has, with the trips that were waiting for it, and puts
/// back what it has again. What was delivered stays so.
void AcertaEntregasDoDav(Banco& banco, int dav);
/// The same for every DAV that the sale finished.
void AcertaEntregasDaVenda(Banco& banco, int venda);

/// Two rows of the ledger: the goods taken out of a sale, and those sold in their place.
struct SubstituicaoNaVenda {
    int venda = 0;
    qint64 retirado = 0;
    qint64 incluido = 0;
};

/// After a replacement: the new goods take the old ones' place in the delivery.
void SubstituiNaEntrega(Banco& banco, const SubstituicaoNaVenda& troca);

/// Cancels what is still to be delivered of a cancelled sale. Answers what the customer has already, as "6 UN ARROZ".
[[nodiscard]] QStringList CancelaEntregasDaVenda(Banco& banco, int venda);
/// What the customer has already of those DAVs that no sale holds any more.
[[nodiscard]] QStringList EntreguesSemVenda(Banco& banco, const QList<int>& davs);

/// Cancels a record of ordered goods.
void ve_AtuStatusEncomenda(Banco& banco, int encomenda, int usuario);
