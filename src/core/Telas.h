#pragma once

#include "core/Operador.h"

#include <QDate>
#include <QString>

#include <any>
#include <map>
#include <typeindex>

// The registry through which one area opens another's screens. A screen is known by its request: a struct with the
// arguments to open it and, as `Resposta`, what it gives back. `app/` registers what opens each one.

/// Answers as for a screen that this program does not have, and ends the operation.
[[noreturn]] void TelaIndisponivel();

/// The openers by type of request. Use it through the routines below.
std::map<std::type_index, std::any>& TelasRegistradas();

template <class Pedido>
using AbridorDeTela = std::function<typename Pedido::Resposta(const Pedido&)>;

template <class Pedido>
void RegistraTela(AbridorDeTela<Pedido> abridor)
{
    TelasRegistradas()[typeid(Pedido)] = std::move(abridor);
}

template <class Pedido>
bool TelaRegistrada()
{
    return TelasRegistradas().contains(typeid(Pedido));
}

template <class Pedido>
typename Pedido::Resposta AbreTela(const Pedido& pedido)
{
    if (!TelaRegistrada<Pedido>())
        TelaIndisponivel();
    return std::any_cast<AbridorDeTela<Pedido>>(TelasRegistradas()[typeid(Pedido)])(pedido);
}

/// A registry form: code 0 browses, -1 inserts, any other edits that record.
/// It answers the key saved last, or 0.
template <class Registro>
struct TelaDeCadastro {
    using Resposta = int;
    int codigo = 0;
};

using TelaCadastroCliente = TelaDeCadastro<struct CadastroDeClientes>;

/// As a `TelaDeCadastro`.
struct TelaCadastroProduto {
    using Resposta = int;
    int codigo = 0;
    /// An INI file that fills a new product in, and is then deleted: section REG, keys NOME, UN, CODNCM, CODCEST,
    /// ESTGEN, EAN and CUSTO.
    QString ArquivoCadastroInicial;
};

/// The list of sales; of one customer when the code is not 0.
struct TelaConsultaVendas {
    using Resposta = void;
    int cliente = 0;
};

/// A stored sale's detail, or the order entry when it is an order.
struct TelaVendaOuPedido {
    using Resposta = void;
    int venda = 0;
};

/// The legend of the CST and CSOSN codes.
struct TelaLegendaCst {
    using Resposta = void;
};

/// The fiscal menu's sales of a period, written to that file with nothing asked of the operator.
template <class Leiaute>
struct TelaVendasDoPeriodo {
    using Resposta = void;
    QDate inicio;
    QDate fim;
    QString arquivo;
    QString serieDoEcf;
};

/// With records 50, 51 and 54, and without 74.
using TelaSintegraDoPaf = TelaVendasDoPeriodo<struct LeiauteSintegra>;
/// The ICMS/IPI book, with the second inventory option and its flag at 0.
using TelaSpedDoPaf = TelaVendasDoPeriodo<struct LeiauteSped>;

/// An entry of the back-office menu that needs no arguments.
template <class Entrada>
struct TelaDoMenu {
    using Resposta = void;
};

using TelaSintegra = TelaDoMenu<struct MenuSintegra>;
using TelaSped = TelaDoMenu<struct MenuSped>;
using TelaConsultaNotasFiscais = TelaDoMenu<struct MenuNotasFiscais>;
