#include "app/forms/Retaguarda.h"

#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/Telas.h"
#include "pos/forms/FormPrin.h"
#include "sales/TelasDeVendas.h"
#include "stock/ProdutoAtual.h"

namespace {

template <class Tela>
void oferece(TFormPrin& formPrin, const QString& nome, const QString& legenda)
{
    if (TelaRegistrada<Tela>())
        formPrin.acrescentaRetaguarda(nome, legenda, [] { AbreTela(Tela{}); });
}

} // namespace

void MontaRetaguarda(TFormPrin& formPrin)
{
    oferece<TelaCadastroCliente>(formPrin, "mClientes", "&Clientes");
    oferece<TelaCadastroProduto>(formPrin, "mCadastroProdutos", "Cadastro de &Produtos");
    formPrin.acrescentaRetaguarda("mProdutos", "Consulta de &Estoque",
                                  [] { est_PesquisaProduto(BancoCentral(), {.mostraSelecionar = false}); });
    oferece<TelaConsultaVendas>(formPrin, "mConsultaVendas", "Consulta de &Vendas");
    oferece<TelaConsultaDav>(formPrin, "mConsultaDav", "&DAV");
    if (tConfig::ServCtrl() != 0) {
        oferece<TelaCadastroItemSe>(formPrin, "mItensSe", tConfig::NomeItensSe());
        oferece<TelaCadastroItemSeTipo>(formPrin, "mTiposItemSe", "&Tipos de " + tConfig::NomeItensSe());
    }
}
