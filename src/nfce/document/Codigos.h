#pragma once

#include "platform/Currency.h"

// State, municipality and product codes, and their check digits.

/// A note's street or district that nobody gave.
inline const QString enderecoNaoInformado = "NAO INFORMADO";

/// The IBGE code of a state's capital letters, "AN" being the national environment; empty when unknown.
QString CodigoUF(const QString& sigla);
bool CodigoUFValido(int codigo);

int DigitoMunicipio(const QString& seisDigitos);
bool CodigoMunicipioValido(const QString& codigo);

bool SomenteZeros(const QString& texto);

/// An empty code is valid: the product has none.
bool GTINValido(const QString& codigo);

/// Whether an item with that PIS/COFINS situation declares an amount.
bool SituacaoPisCofinsTemValor(const QString& situacao);

bool ValorNaTolerancia(Currency tolerancia, const Exato auto& referencia, Currency valor)
{
    const Fracao diferenca = Fracao(referencia) - valor;
    return diferenca >= -tolerancia && diferenca <= tolerancia;
}
