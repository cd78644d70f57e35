#pragma once

#include "nfce/DadosDaNota.h"
#include "offline/BaseOffLine.h"
#include "till_state/EstadoVenda.h"

/// A closed sale of the demonstration shop, as its NFC-e finds it. As it stands: two coffees taxed at 18% and a
/// substituted beer, 5.00 off, paid with 50.00 in cash.
struct VendaDeTeste {
    static ItemDbf cafe(Currency quant, Currency base);
    static ItemDbf cerveja(Currency base);

    /// Writes it to the till's tables, or as if exported; either way its code is also its NFC-e number, of series 1.
    void grava(BaseOffLine& base, int codigo) const;
    void grava(Banco& banco, int codigo) const;

    std::vector<ItemDbf> itens{cafe(2, 18), cerveja(27)};
    std::vector<PagamentoDaNota> pagamentos{{"DN", 45}};
    Currency troco = 5;
    int cliente = consumidorSemCadastro;
    QString cpfDigitado;
};
