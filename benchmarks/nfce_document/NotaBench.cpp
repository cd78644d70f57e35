/*
 * Times building and signing a twenty-item note against a bare RSA signature, so that the limit of
 * ten times adapts to the machine's speed.
 */
#include "nfce/document/support/TesteDeNota.h"
#include "support/Medicao.h"

TEST_F(TesteDeNota, FillingWritingSigningAndTheQrCodeOfTwentyItems)
{
    const auto emite = [&] {
        // Empties the batch, so each round handles one note instead of a growing list.
        nota.LoteNFCe.clear();
        abreNota();
        for (int i = 0; i < 20; ++i) {
            // On a base of 10.00, 1.65% is 0.165, written as 0.17.
            item(icmsIntegral
                 + ";vTotTrib_M02=1.00;CST_Q06=01;vBC_Q07=10.00;pPIS_Q08=1.65;vPIS_Q09=0.17;CST_S06=01;vBC_S07=10.00;"
                   "pCOFINS_S08=7.60;vCOFINS_S11=0.76");
        }
        registro("YA", "tPag_YA02=01;vPag_YA03=200.00");
        assina(salva());
    };
    // An untimed first round absorbs one-off costs.
    emite();

    // In turns, so that a busy machine weighs on both alike.
    const ChaveRsa chave = ChaveRsa::gera(2048);
    Tempos daNota;
    Tempos daAssinatura;
    for (int vez = 0; vez < 300; ++vez) {
        daNota.mede(emite);
        daAssinatura.mede([&] { chave.assina("nota", ResumoRsa::Sha1); });
    }
    Figura("nfce_20_items", daNota.mediana(), "ms");
    Figura("rsa_2048_signature", daAssinatura.mediana(), "ms");
    FiguraAte("nfce_20_items_over_rsa", daNota.mediana() / daAssinatura.mediana(), "x", 10);
}
