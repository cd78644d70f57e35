/*
 * Counts the round trips to the server for showing the next product in the registry and for
 * changing a price. abre(1) comes before the first count, and the second covers the whole edit,
 * from F4 through the new price to salva.
 */
#include "products/support/TesteDoCadastro.h"
#include "support/IdasEVoltas.h"

namespace {

using ServidorDistante = TesteDoCadastro;

TEST_F(ServidorDistante, Registry)
{
    CaboDeRede cabo(endereco);
    abre(1);
    FiguraDeIdasEVoltas("product_shown", ContaIdasEVoltas(banco, cabo, [] { tela::tecla(Qt::Key_PageDown); }),
                        {.todas = 8});
    FiguraDeIdasEVoltas("price_changed",
                        ContaIdasEVoltas(banco, cabo,
                                         [this] {
                                             tela::tecla(Qt::Key_F4);
                                             tela::preenche("edtVenda", "12,50");
                                             salva();
                                         }),
                        {.todas = 32, .comTravas = 9});
}

} // namespace
