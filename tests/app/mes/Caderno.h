#pragma once

#include "platform/Currency.h"

#include <QList>

#include <map>

/// A product as the office types it. The barcode is the label's, and the price the one given after the purchases.
struct Mercadoria {
    int codigo;
    const char* nome;
    const char* codBarras;
    const char* ncm;
    Currency preco;
    const char* tributacao = "Trib"; ///< The start of its name in the registry.
    int codAliquota = 0;
    Currency aliquota;
    int pisCofins = 1; ///< Class 1 is the only one that pays.
    const char* natureza = "";
    const char* cest = "";
    const char* tipo = "00";
};

// clang-format off
inline const Mercadoria
    cafe{1, "CAFE TORRADO 250G", "7891000000014", "09012100", 10.90_rs, "Trib", 1, 18},
    cerveja{2, "CERVEJA ARTESANAL 1L", "7891000000021", "22030000", 29.90_rs, "Subs", 0, 0, 4, "423", "0302100"},
    ovos{3, "OVOS BRANCOS DUZIA", "7891000000038", "04072100", 12.50_rs, "Isen", 0, 0, 6, "116"},
    farinha{4, "FARINHA DE TRIGO 1KG", "7891000000045", "11010010", 6.49_rs, "Trib", 3, 7},
    bolo{5, "BOLO DE CAFÉ", "7891000000052", "19059090", 24.90_rs, "Trib", 2, 12, 1, "", "", "04"};
// clang-format on
inline const std::vector<Mercadoria> mercadorias{cafe, cerveja, ovos, farinha, bolo};

/// The codes that people get as they are registered.
namespace Pessoa {
inline constexpr int restaurante = 1, maria = 2, distribuidora = 3, armazem = 4;
}

struct Porcao {
    Mercadoria mercadoria;
    int quant;
};
using Cesta = std::vector<Porcao>;

/// An invoice, a consumer's note or a coupon.
struct DocumentoAnotado {
    QString modelo;
    int serie = 0;
    int numero = 0;
    int dia = 0;
    Currency total;
    Currency icms;
    Currency comPisCofins; ///< The revenue that pays them.
    bool cancelado = false;
};

/// What the shop's owner writes down by hand as the month goes by. It knows only what was typed, and none of the
/// program's rules.
struct Caderno {
    /// In the Simples Nacional only a printer's coupon still shows ICMS.
    bool simples = false;

    /// Prices those goods, less a percentage, and takes them out of the store unless the document is cancelled.
    const DocumentoAnotado& vende(DocumentoAnotado documento, const Cesta& cesta, Currency desconto = 0);
    void entra(const Cesta& cesta);
    void sai(const Cesta& cesta);

    /// The exits of that model, or of any, that were not cancelled.
    QList<DocumentoAnotado> emVigor(const QString& modelo = {}) const;

    std::map<int, Currency> naLoja, noDeposito; ///< By product.
    std::map<int, Currency> cobrado, recebido;  ///< By customer.
    std::map<int, Currency> devido, pago;       ///< By supplier.
    QList<DocumentoAnotado> entradas, saidas;
};

/// An amount as it is typed, and as SPED writes it: a decimal comma, and no thousands point.
QString ComVirgula(Currency valor, int decimais = 2);

Currency Soma(const QList<DocumentoAnotado>& documentos, Currency DocumentoAnotado::*campo);
