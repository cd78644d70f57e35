#pragma once

#include "core/Telas.h"
#include "pos/Pdv.h"

// Sales prepared elsewhere and rung up here. All of it needs the central database.

enum class TipoDavPre { Dav, PreVenda };

struct DocumentoEmAberto {
    int codigo = 0;
    int numero = 0;  ///< The one that people see.
    int comanda = 0; ///< A pre-sale's ticket.
    QDateTime emissao;
    int cliente = 0;
    QString nomeCliente;
    QString operacao; ///< The name of a DAV's kind.
    Currency total;
};

inline constexpr int maximoDeDocumentosListados = 2000;

/// This store's documents that wait for payment, newest first, less those sold here and not yet exported. An older one
/// than those listed is found by its number.
std::vector<DocumentoEmAberto> DocumentosEmAberto(Caixa& caixa, TipoDavPre tipo, int numero = 0);

/// It answers the codes chosen; none when the cashier gave up.
struct TelaPreVendaSelect {
    using Resposta = QList<int>;
    TipoDavPre tipo;
    std::vector<DocumentoEmAberto> documentos;
    bool varios = false;
    std::function<std::vector<DocumentoEmAberto>(int numero)> busca; ///< Finds one that is not among them.
};

/// Lets the cashier choose a document and rings it up, unless the sale already has it.
void ImportaDavPreVenda(Pdv& pdv, TipoDavPre tipo);

/// Rings several pre-sales of one customer up as one sale.
void MesclaPreVendas(Pdv& pdv);

/// Rings a loaded document up as it stands, and records it as picked up. A failure is shown and answers false; one that
/// comes after the first line also gives the sale up.
[[nodiscard]] bool CarregaDavPreNaTela(Pdv& pdv, const tve_Venda& documento);

/// Lets the cashier choose a pre-sale and cancels it, by a supervisor where the shop wants one.
void SolicitaCancelamentoPreVenda(Pdv& pdv);

/// Cancels a pre-sale and reverses its production. With a fiscal printer it first passes through a coupon, which is
/// closed and cancelled. A failure leaves it open.
void CancelaPreVenda(Pdv& pdv, int codigo);

/// Cancels the pre-sales still open that were issued up to that day; false, with nothing done, off-line.
bool ExpiraPreVendas(Banco& banco, QDate ate);
