/*
 * Checks that saving a document is refused when somebody else changed it after it was opened. Each
 * VersaoDeDocumento stands for one person's open copy, even though all of them share one
 * connection here.
 */
#include "core/VersaoDeDocumento.h"
#include "support/TesteComLoja.h"

using DocumentoAbertoPorDois = TesteComLoja;

TEST_F(DocumentoAbertoPorDois, OnlyAnotherPersonsChangeIsRefused)
{
    constexpr int dav = 7;
    // Checks and advances within one transaction; leaving without confirma undoes the change in
    // the database.
    const auto salva = [&](VersaoDeDocumento& versao, bool confirma = true) {
        Transacao transacao(banco);
        versao.confere(banco);
        versao.avanca(banco);
        if (confirma)
            transacao.confirma();
    };
    VersaoDeDocumento maria(banco, TipoDeDocumento::Dav, dav);
    VersaoDeDocumento jose(banco, TipoDeDocumento::Dav, dav);
    salva(maria, false);
    EXPECT_NO_THROW(salva(jose)) << "an undone change stopped somebody";
    EXPECT_THROW(salva(maria), Abortado);
    EXPECT_THAT(operador.mensagens.back().toStdString(), testing::HasSubstr("Este documento foi alterado por "));
    EXPECT_NO_THROW(salva(jose, false)) << "one's own change is no reason to stop";
    EXPECT_NO_THROW(salva(jose)) << "nor is it after a later one was undone";

    VersaoDeDocumento outro(banco, TipoDeDocumento::Pedido, dav);
    EXPECT_NO_THROW(salva(outro)) << "an order of the same number is another document";
    // The list repeats a number, which must be accepted.
    AvancaVersao(banco, TipoDeDocumento::Pedido, {dav + 1, dav, dav});
    EXPECT_THROW(salva(outro), Abortado);
    // A default object belongs to no document, so there is nothing to refuse.
    EXPECT_NO_THROW(VersaoDeDocumento().confere(banco));
}
