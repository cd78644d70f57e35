#pragma once

/// What the demonstration shop sells to show one feature each, as docs/database.md lists them.
namespace ProdutosDaLoja {
inline constexpr int cafe = 1, azeite = 2, cerveja = 3, ovos = 4, livro = 5, queijo = 6, banana = 7, guarana = 8,
                     iogurte = 9, camiseta = 10, chocolate = 11, agua = 12, cesta = 13, pao = 14, farinha = 15,
                     servico = 16, panetone = 17, mel = 18, colonia = 19, azeitona = 20;
}
