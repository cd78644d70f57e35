/*
 * Runs each typed search against one name it must find and one it must not, asking both the
 * in-memory matcher and the SQL condition built from the same parsed words, so that the two cannot
 * drift apart unnoticed.
 */
#include "core/Busca.h"
#include "support/TesteComLoja.h"

using Busca = TesteComEsquema;

TEST_F(Busca, WhatStandsBetweenThePartsOfAWordMakesNoDifferenceHereOrOnTheServer)
{
    // Near misses pin the limits of the loose matching: "racao 5kg" accepts "5 KG" and "05KG",
    // since spaces and leading zeros don't count, but refuses "15 KG" and "2,5 KG", where the 5 is
    // only part of a number.
    const struct {
        const char* digitado;
        QString acha;
        QString naoAcha;
    } casos[] = {
        {"fanta 2l", "FANTA LARANJA 2 L", "FANTA LARANJA 350ML"},
        {"coca-cola", "COCA COLA LATA", "COCADA"},
        {"anti-caspa", "XAMPU ANTICASPA", "XAMPU ANTI"},
        {"m&m", "CHOCOLATE M & M", "FITA 18MM"},
        {"racao 5kg", "RACAO CAES 5 KG", "RACAO CAES 15 KG"},
        {"racao 5kg", "RACAO CAES 05KG", "RACAO CAES 2,5 KG"},
        {"123", "PE000123", "PE4123"},
        {"esmalte 900", "ESMALTE 0,900ML", "ESMALTE 10,900ML"},
        {"esmalte 3600", "ESMALTE 3,600L", "ESMALTE 13,600L"},
        {"racao 500", "RACAO 500G", "RACAO 2.500G"},
        {"tg4587", "RESISTENCIA TG-4587", "TG-458 7W"},
        {"cabo 2.5", "CABO 2,5MM", "CABO 25MM"},
        {"papel a4", "PAPEL COUCHÊ A-4", "PAPEL TOALHA 4 ROLOS"},
        {"água c/ gas", "AGUA C/GÁS", "AGUA S/GAS"},
        {"cano 2\"", "CANO PVC 2\"", "CANO PVC 2,5MM"},
        {".", "SABAO PED.", "SABAO"},
        {"alcool%70", "ÁLCOOL 70%", "ALCOOL 46%"},
        {"tubo ½", "TUBO 1/2\"", "TUBO 3/4\""},
        {"tubo 1/2", "TUBO ½\"", "TUBO 12MM"},
        {"tubo 1 1/2", "TUBO 1.1/2\"", "TUBO 1.3/4\""},
        {"tubo 1 1/2", "TUBO 1½\"", "TUBO 1\""},
        {"Ø20", "BROCA Ø 20MM", "BROCA 20MM"},
        {"joelho 90º", "JOELHO 90° 25MM", "JOELHO 45º"},
        {"1º [\\(*", "N.1º [\\(*", "N.1 [\\(*"},
    };
    for (const auto& [digitado, acha, naoAcha] : casos) {
        const PalavrasProcuradas palavras(digitado);
        // No table is needed: the name is bound as a parameter, so its quotes and backslashes stay
        // literal, and the row selects no columns because only its surviving the WHERE matters.
        const auto noServidor = [&](const QString& nome) {
            return banco
                .linha("SELECT FROM (SELECT sem_acento(" + Sql("$1::text", {nome}) + ") AS busca) x"
                       + palavras.naColuna("busca").comoWhere())
                .has_value();
        };
        EXPECT_TRUE(palavras.estaoEm(acha) && noServidor(acha)) << digitado;
        // With "or", a wrong match on either side alone fails the case.
        EXPECT_FALSE(palavras.estaoEm(naoAcha) || noServidor(naoAcha)) << digitado;
    }
}
