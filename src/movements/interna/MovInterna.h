#pragma once

#include "core/Sessao.h"
#include "core/VersaoDeDocumento.h"
#include "movements/interna/TipoMovInterna.h"
#include "platform/Relogio.h"
#include "sales/MercadoriaDeVolta.h"
#include "stock/Lancamento.h"

// An internal movement: a loss, own use, a return to a supplier, a shipment to another store.

struct ItemMovInterna {
    int codigo = 0;
    QString ean; ///< The package's barcode; empty for loose units.
    QString nome, un;
    Currency quant;      ///< In packages, when it is one.
    Currency unitario;   ///< Of one of those.
    Currency precoAntes; ///< As a sale line's; it is not stored.
    Currency fator = 1;  ///< Base units in one of those.
    int grade = 0, cor = 0, lote = 0;
    QString nomeGrade, nomeCor, nomeLote;
    QDate validade;
    int local = 0;   ///< The stock point; 0 is the store itself.
    int destino = 0; ///< A transfer's other stock point.
    int codUser = CodUsuarioLogado();
    QString nomeUser = NomeUsuarioLogado();
    QDateTime data = Agora();
    qint64 chave = 0;       ///< Its ledger row; 0 when it is not posted.
    bool importado = false; ///< An import brought it, and can bring it again.

    Currency unidades() const { return quant * fator; }
    Currency precoDaUnidade() const { return unitario / fator; }
    Currency subtotal() const { return RoundToCurr(2, quant * unitario); }
    ProdutoNaGrade naGrade() const { return {codigo, grade, cor}; }
    /// " [M/AZUL]", to follow its name or quantity; empty for a product without sizes.
    QString tamanho() const;
    /// The same goods counted in base units, still to be given the product's name and unit.
    ItemMovInterna emUnidades() const;
};

using ItensMovInterna = QList<ItemMovInterna>;

/// A paper invoice, of model 01.
struct NotaModelo01 {
    QString uf, ano, mes, cnpj, serie;
    int numero = 0;

    bool operator==(const NotaModelo01&) const = default;
    bool vazia() const { return *this == NotaModelo01(); }
};

/// The documents that a return refers to.
struct ReferenciasMovInterna {
    int vinculado = 0; ///< One of our invoices or, for a type that `devolveCompra`, a purchase.
    QString chaves;    ///< Access keys, separated by ";".
    NotaModelo01 modelo01;
};

/// The documents that such a number may stand for, in a movement to that person: our invoices of that number or, for a
/// type that `devolveCompra`, his, and when he has none the purchase with that code.
QList<int> DocumentosDoNumero(Banco& banco, const TipoMovInterna& tipo, int pessoa, int numero);

/// Those that the list offers, as a condition on their table: what that person bought or, for a type that
/// `devolveCompra`, supplied; all documents when there is nothing of the kind.
Sql DocumentosDaPessoa(Banco& banco, const TipoMovInterna& tipo, int pessoa);

struct MovInterna {
    int numero = 0;  ///< 0 until it is saved.
    QString posicao; ///< Empty until then.
    TipoMovInterna tipo;
    int filial = CodFilialAtual();
    QDateTime emissao = Agora();
    int codUser = CodUsuarioLogado();
    int resp = 0, vendor = 0, reptante = 0;
    int filOp = 0;               ///< The other store.
    QString est = Estoque::loja; ///< "L" store or "D" deposit; empty with stock points.
    QString obs;
    ReferenciasMovInterna referencias;
    bool ocultarTributos = false;
    int origem = 0; ///< The shipment that it receives or, in a shipment, the movement that received it.
    int pedido = 0; ///< The purchase order that it receives.
    /// Since when its goods may have been here: the counts made since have seen them. Null where they had not.
    QDateTime ocorrido;
    /// What is in stock already, having come back with the order or the sale.
    QuantNaGrade jaVoltou;
    ItensMovInterna itens;
    bool importado = false; ///< It has lines whose stock was not checked as they came in.
    using Versao = std::shared_ptr<VersaoDeDocumento>;
    Versao versao = std::make_shared<VersaoDeDocumento>();         ///< As its lines were read.
    Versao versaoDaOrigem = std::make_shared<VersaoDeDocumento>(); ///< As those of the shipment were.

    /// Lines entered for the other place have their stock checked again, as imported ones do.
    void mudaEstoque(const QString& lugar);
    bool editavel() const;
    /// How many lines would be lost with the grid.
    int digitados() const { return static_cast<int>(std::ranges::count(itens, false, &ItemMovInterna::importado)); }
    /// A shipment that another store has received.
    bool remessaRecebida() const;
    Currency total() const;
    Currency quantidade() const;
};

/// A saved movement. Its lines are its ledger rows, in their order, or else those that were saved unposted.
std::optional<MovInterna> CarregaMovInterna(Banco& banco, int numero);

/// Its lines that are in the ledger, in base units.
ItensMovInterna UnidadesLancadas(const MovInterna& movimento);

/// Gives the lines the names of their product, unit, size, colour and lot, and answers the codes that no product has.
QSet<int> NomeiaItens(Banco& banco, ItensMovInterna& itens);

/// By the names of product, size and colour.
void OrdenaPorNome(ItensMovInterna& itens);

QList<int> ProdutosDe(const ItensMovInterna& itens);

/// A store's stock points, as "03.NAME", by number.
QMap<int, QString> PontosDeEstoque(Banco& banco, int filial);

// Each of these ends the operation unless the value is sound.
void ConferePontosDaTransferencia(const TipoMovInterna& tipo, int local, int destino, const QString& produto);
void ConfereAnoDaNota(const QString& ano);
void ConfereMesDaNota(const QString& mes);
void ConfereCnpjDaNota(const QString& cnpj);
void ConfereNotaModelo01(Banco& banco, const NotaModelo01& nota);
