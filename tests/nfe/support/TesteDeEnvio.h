/*
 * Gives sending tests a shop whose transmitter already runs, a shortcut to a processed invoice,
 * and readers that fetch its state afresh from the database.
 */
#pragma once

#include "nfe/envio/Envio.h"
#include "nfe/support/NotaParaEnvio.h"
#include "nfe/support/TransmissorDeTeste.h"
#include "support/TesteComLoja.h"

/// The demonstration shop with the transmitter running.
class TesteDeEnvio : public TesteComLoja {
protected:
    TesteDeEnvio() { transmissor.liga(); }

    int autorizada()
    {
        const int nota = GravaNotaParaEnvio(banco);
        // A failed expectation doesn't stop the test, so the code is returned even then, with the
        // operator's messages in the report.
        EXPECT_TRUE(ProcessaNFe(banco, nota)) << operador.mensagens.join(u'\n').toStdString();
        return nota;
    }

    QString coluna(int nota, const QString& nome)
    {
        return banco.AbreSQL("SELECT * FROM fc_nf WHERE codigo = $1", {nota})[0][nome].texto();
    }

    /// The invoice's situation, its position and its booking's: "A|F|F".
    QString estado(int nota)
    {
        // The left join keeps an invoice that has no booking, and several bookings give several
        // rows, parted by semicolons.
        return linhas(
                   {"SELECT n.nfe_sit, n.posicao, r.posicao FROM fc_nf n LEFT JOIN fc_regs r ON r.codvinculado = n.codigo "
                    "WHERE n.codigo = $1",
                    {nota}})
            .join(u';');
    }

    TransmissorDeTeste transmissor;
};
