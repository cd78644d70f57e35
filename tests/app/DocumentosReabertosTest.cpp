/*
 * Reopens five kinds of stored document and checks when Escape asks before it leaves. The
 * documents are stored first, then a screen is built on each number, and one loop drives the five
 * through a table of form and field name. Walking through the fields must not count as a change,
 * while text typed into one must.
 */
#include "core/Telas.h"
#include "movements/forms/interna/FormEstMovInterna.h"
#include "nfe/forms/FormFisco_NfReg.h"
#include "nfe/forms/RegistroDeTelas.h"
#include "purchasing/forms/recebimento/FormCompraRecebimento.h"
#include "sales/dav/Dav.h"
#include "sales/forms/FormDavReg.h"
#include "sales/forms/pedido/FormAt_PedLancto.h"
#include "sales/support/TesteDePedidos.h"
#include "support/Tela.h"

using DocumentosReabertos = TesteDePedidos;

TEST_F(DocumentosReabertos, EscAsksOnlyAboutOneThatWasChanged)
{
    RegistraTelasDeNotasFiscais();
    GravaConfig("AtAlterPed", "TRUE");
    const int pedido = gravaPedido({ItemDe(2, 5, 20)});
    tve_Venda dav = documento("DAV", {ItemDe(1, 4, 10)});
    vnd_GravaDav(banco, dav);
    banco.ExecutaSQL("INSERT INTO movint (codigo, nome, movto, preco, status) VALUES (900, 'PERDA', 'S', 'V', 'P')");
    const int movimento = GravaMovInterna(
        banco, {.tipo = CarregaTipoMovInterna(banco, 900), .resp = 1, .itens = {{.codigo = 1, .quant = 5}}});
    // With exibir off the note is made without its screen and just its number comes back.
    const int nota = AbreTela(TelaNotaFiscal{
        .geracao = {.natureza = "VENDA", .resp = 4, .itens = {{.codigo = 2, .cfop = 102, .quant = 5, .unitario = 20}}},
        .exibir = false});
    const int compraArquivada = 500;
    banco.ExecutaSQL("UPDATE compra SET refcia = '55-000004711' WHERE codigo = 500"); // Its key is still to be typed.

    TFormDavReg telaDoDav(ModoDav::Edicao, dav.codigo);
    TFormAt_PedLancto telaDoPedido(pedido);
    TFormEstMovInterna telaDoMovimento(movimento);
    TFormFisco_NfReg telaDaNota({.codigo = nota});
    TFormCompraRecebimento telaDaCompra(compraArquivada);
    const std::pair<TFormPadrao*, const char*> documentos[] = {{&telaDoDav, "edtObs"},
                                                               {&telaDoPedido, "edtMemo1"},
                                                               {&telaDoMovimento, "edtObs"},
                                                               {&telaDaNota, "edtObsC"},
                                                               {&telaDaCompra, "edtObs"}};
    for (const auto& [form, campo] : documentos) {
        SCOPED_TRACE(form->nomeDaClasse().toStdString());
        tela::mostra(*form);
        // The Tabs move the focus in and out of the fields, so that one which rewrites its value
        // on being left would make the document look changed.
        for (int vez = 0; vez < 50; ++vez)
            tela::tecla(Qt::Key_Tab);
        tela::tecla(Qt::Key_Escape);
        EXPECT_FALSE(form->isVisible());

        // The same form object is shown a second time, so it has to start out as unchanged again.
        tela::mostra(*form);
        tela::preenche(campo, "CONFERIR");
        operador.responde("abandonar o lançamento?", false);
        tela::tecla(Qt::Key_Escape);
        EXPECT_TRUE(form->isVisible());
        // Closes the screen without Escape and its question, so that the next one starts with
        // nothing open over it.
        form->done(QDialog::Rejected);
    }
}
