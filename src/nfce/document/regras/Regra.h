#pragma once

#include "nfce/document/regras/NotaEmExame.h"

#include <optional>

/// The manuals that have a rule.
struct Vigencia {
    TVersaoManual desde = vm50;
    TVersaoManual ate = vm60;
};

inline constexpr Vigencia sempre;

constexpr Vigencia entre(TVersaoManual primeiro, TVersaoManual ultimo)
{
    return {primeiro, ultimo};
}

constexpr Vigencia desde(TVersaoManual primeiro)
{
    return entre(primeiro, vm60);
}

constexpr Vigencia ate(TVersaoManual ultimo)
{
    return entre(vm50, ultimo);
}

/// How a rule read in the manuals up to a given one.
struct RedacaoAntiga {
    TVersaoManual ate;
    const char* Mensagem = nullptr;
    const char* Name = nullptr;
};

/// One of the authority's reasons to refuse a note.
struct TDfeNFCeRule {
    const char* Name;
    int Codigo;
    const char* FieldName; ///< Where the message tells the user to look.
    Vigencia vigencia;
    const char* Mensagem;
    Condicao rejeita;
    std::optional<RedacaoAntiga> antiga;
};

using Regras = std::vector<TDfeNFCeRule>;

/// The rules of a manual, in the order they run.
Regras CarregaRegras(TVersaoManual manual);

// The catalogue, in that order.
Regras RegrasDeIdentificacao();
Regras RegrasDasPessoas();
Regras RegrasDosItens();
Regras RegrasDosTotais();
Regras RegrasDeTransporteECobranca();
Regras RegrasComplementares();

// What the rows are made of.

/// Any other model passes.
Condicao naNFCe(Condicao condicao);
Condicao emAlgumItem(Condicao condicao);
Condicao emAlgumItemDaNFCe(Condicao condicao);
Condicao emAlgumPagamento(Condicao condicao);

Condicao vale(std::string_view campo, std::string_view codigos);
Condicao naoVale(std::string_view campo, std::string_view codigos);
Condicao temAlgum(std::string_view campos);
Condicao temGrupo(std::string_view parte);

/// A total more than 0.50 away from the sum of that field over the items, or over those that count.
Condicao difereDosItens(std::string_view total, std::string_view campo, Condicao quais = {});

bool EntregaADomicilio(Nota n);
bool TemTransportador(Nota n);

/// What vNF should be, given the other totals.
Currency TotalEsperado(Nota n);
