#pragma once

#include "devices/Porta.h"
#include "platform/Currency.h"

enum class LeitorBalanca { Desconhecido = -1, Serial = 1, PcScale = 2 };

/// The checkout scale, and how the labels of the shop's other scales are read.
struct ConfigBalanca {
    // From config.ini, each under the name of its key.
    QString CALCBALANCA;
    QString DigVerificBalanca;
    QString CodProdBalanca1;
    QString CodProdBalanca2;
    QString pesoFormatoBalanca1;
    QString pesoFormatoBalanca2;
    Currency margemPeso = 0.001_rs; ///< In kilograms.

    bool emUso = false; ///< The till has a scale. The rest matters only then.
    LeitorBalanca leitor = LeitorBalanca::Desconhecido;
    QString porta;
    LinhaSerial linha{.velocidade = 4800};
    int fatorPeso = 1;
    int divisor = 1000; ///< Of the digits that the scale sends.
};

/// Reads the settings, warning of those it replaces by a usual value. Nothing, after a warning, when they are unusable.
std::optional<ConfigBalanca> ConfiguraBalanca();

enum class SituacaoPeso { Estavel, Instavel, Negativo, Excedido, SemResposta };

struct LeituraBalanca {
    SituacaoPeso situacao = SituacaoPeso::SemResposta;
    Currency peso; ///< In kilograms; 0 unless it is stable.

    /// What to tell the cashier when there is no weight; empty when there is.
    QString problema() const;
};

/// Asks the scale once, waiting a second at most. Throws `Erro` when its port cannot be used.
LeituraBalanca LePeso(const ConfigBalanca& balanca);
