#pragma once

#include "core/Telas.h"
#include "sales/FaltaDeEstoque.h"

// The screens that the sales rules open, and those that other areas may ask for.

/// The list of DAVs, from which they are entered, printed and cancelled.
struct TelaConsultaDav {
    using Resposta = void;
};

/// The vehicles or animals served.
using TelaCadastroItemSe = TelaDeCadastro<struct CadastroDeItensSe>;
using TelaCadastroItemSeTipo = TelaDeCadastro<struct CadastroDeTiposDeServico>;

/// It answers whether a supervisor let the document go on.
struct TelaItensSemEstoque {
    using Resposta = bool;
    ItensSemEstoque& itens;
    OpcoesDeLiberacao opcoes;
};

/// Who performs a service. It answers the line's new shares, or nothing when the operator gave up.
struct TelaFuncionariosDoItem {
    using Resposta = std::optional<QList<tve_ItensFunc>>;
    tve_Itens item;
};

/// It answers the plan chosen in place of the current one, or 0.
struct TelaEscolhePlano {
    using Resposta = int;
    int atual = 0;
    Sql permitidos; ///< A condition on `at_planove`; empty for any.
};

/// It answers what was typed or scanned.
struct TelaCartaoCliente {
    using Resposta = QString;
};

/// The print of an order.
struct TelaImprimePedido {
    using Resposta = void;
    int venda = 0;
    bool visualizar = true;
};

/// The print of a consignment note.
struct TelaImprimeConsignacao {
    using Resposta = void;
    int consignacao = 0;
};

/// The print of a DAV in a layout that the shop designed.
struct TelaImprimeLayoutDav {
    using Resposta = void;
    int layout = 0;
    int dav = 0;
    bool visualizar = true;
    int copias = 1;
};

/// The order entry, on a stored order, or on new ones with 0. It answers those that it sent on to their closing, by
/// sale code.
struct TelaLancamentoPedido {
    using Resposta = QList<int>;
    int venda = 0;
};

/// One NF-e for these till sales.
struct TelaNFeDeVendas {
    using Resposta = void;
    QList<int> vendas;
};
