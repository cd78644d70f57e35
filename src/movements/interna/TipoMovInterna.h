#pragma once

#include "platform/Banco.h"

/// `movintc.posicao`, and `movint.status`: the position that finishing gives.
namespace PosicaoMovInterna {
inline const QString aberta = "A";     ///< Saved, not posted.
inline const QString pendente = "P";   ///< Posted, and still editable.
inline const QString emTransito = "T"; ///< Posted, for another store to import.
inline const QString finalizada = "F", cancelada = "C";
} // namespace PosicaoMovInterna

/// The CFOPs of an invoice for a taxed item and for one under tax substitution.
struct ParDeCfop {
    int tributado = 0;
    int substituido = 0;
};

/// A kind of internal movement: a row of `movint`.
struct TipoMovInterna {
    enum class Preco { Zero, Venda, Custo };

    int codigo = 0; ///< 0 while none is chosen.
    QString nome;
    QString movto;  ///< "E" entry, "S" exit.
    QString status; ///< A `PosicaoMovInterna`.
    Preco preco = Preco::Zero;

    bool vendor = false, reptante = false, fil = false; ///< Which of these the header asks for.
    std::optional<bool> transf; ///< What leaves one place enters another; nothing when the column holds neither.
    bool bloqSemEst = false;    ///< An exit may not take more than the balance.
    bool multiplo = false;
    bool lancRotativo = false; ///< A product is included as soon as it is read.
    bool inativos = false;
    bool substItem = false;    ///< A product entered again replaces its line.
    bool movEntPreReq = false; ///< It starts with an import.
    bool vinculoSaida = false; ///< Its items come only from another store's exit.
    bool importPrecoCadastro = false;
    bool travaValor = false;
    bool alterarCusto = false;

    bool ordemPorCodigo = false;
    int relat = 0; ///< The custom layout that prints it.
    bool etiqItens = false;

    bool nfeLancto = false; ///< An invoice is offered.
    bool ocultarTributos = false;
    ParDeCfop noEstado, interestadual;
    int pisCof = 0;
    QMap<QString, QString> cstPorIcms; ///< By the product's `icms_sai`.
    std::optional<Currency> aliqIcms;  ///< Exempt products are taxed at this rate.

    bool entrada() const { return movto == "E"; }
    bool saida() const { return movto == "S"; }
    int sinal() const { return entrada() ? 1 : -1; }
    bool transfere() const;
    /// Whether packages are offered, priced and kept with the ledger rows.
    bool comEmbalagens() const;
    /// Whether its goods only leave the books, being lost or used up, and go to nobody.
    bool soBaixa() const;
    /// Whether expired lots are what it takes first: to the bin, or back to who supplied them.
    bool levaVencidos() const { return soBaixa() || devolveCompra(); }
    /// A return or the like, whose invoice must refer to another.
    bool referenciaNota() const;
    /// What it refers to is a purchase, not one of our invoices.
    bool devolveCompra() const;
};

/// With code 0 when there is no such type.
TipoMovInterna CarregaTipoMovInterna(Banco& banco, int codigo);

/// The types that the logged user is offered, as a condition on `movint`.
Sql TiposMovInternaDoUsuario();

/// Whether the user may insert ("INS") or cancel ("CAN") movements of the type. Only a grant that says no refuses.
bool est_MovintCheckUserRestrict(Banco& banco, int tipo, int usuario, const QString& flag);
