/*
 * Plays the part of the office that looks after people and goods: registering, buying, producing,
 * pricing, labelling, moving and returning. Each method types into the real forms, checks the
 * messages they gave and then writes the same facts in the notebook by hand, without asking the
 * program. Codes depend on the order of registration, and stock on the purchases, so people and
 * products come first and then the receipts, before production and transfers. Replies to dialogs
 * are registered ahead of the key that opens them, and nested ones inside the reply of the outer
 * dialog.
 */
#include "app/mes/UmMes.h"
#include "core/fiscal/TextosNFe.h"
#include "core/forms/FormIdentificacao.h"
#include "core/forms/FormPedeTexto.h"
#include "finance/forms/cliente/FormRegCliente.h"
#include "labels/forms/FormEtiq_Avulso.h"
#include "movements/forms/FormEstBalanco.h"
#include "movements/forms/FormEstTransferenciaReg.h"
#include "movements/forms/FormProducaoIndustrial.h"
#include "movements/forms/FormProducaoReg.h"
#include "movements/forms/interna/DialogosMovInterna.h"
#include "movements/forms/interna/FormEstMovInterna.h"
#include "nfe/forms/FormFisco_NfReg.h"
#include "platform/Arquivos.h"
#include "platform/Formatos.h"
#include "products/forms/cadastro/FormRegEstoque.h"
#include "products/forms/precos/FormEstPrecificacaoManual.h"
#include "purchasing/forms/FormCompraPrecificacao.h"
#include "purchasing/forms/FormCompraRecebtoPagar.h"
#include "purchasing/forms/recebimento/FormCompraRecebimento.h"
#include "purchasing/forms/recebimento/FormCompraRecebtoEditarItens.h"
#include "purchasing/forms/xml/FormCompraRecebimentoXML.h"
#include "purchasing/support/NotaDeFornecedor.h"
#include "stock/forms/FormFuncoesEstPesquisa.h"

#include <QFileDialog>

namespace {

// Prepares the answer to the next request for a barcode, so it must be called before the key that
// makes the program ask.
void darCodBarras(const QString& codBarras)
{
    tela::aoAbrir<TFormPedeTexto>([=](auto&) { tela::digita(codBarras + '\n'); });
}

/// Coffee by its barcode, and beer, under substitution, by the supplier's own code.
NotaDeFornecedor notaDoArmazem()
{
    // For beer, 1000.00 plus a 40% margin is a base of 1400.00; 18% of it is 252.00, less the
    // 180.00 of the supplier's own ICMS, which leaves 72.00. Goods and substituted tax come to
    // 1200 + 1000 + 72 = 2272.00, the total that the instalments must reach.
    return {.itens = {{.cProd = "CF-250",
                       .cEan = cafe.codBarras,
                       .quant = 200,
                       .unitario = "6.00",
                       .vProd = 1200,
                       .icms = "ICMS00 orig=0 CST=00 modBC=3 vBC=1200.00 pICMS=18.00 vICMS=216.00"},
                      {.cProd = "AB-100",
                       .cEan = "",
                       .xProd = "Cerveja artesanal 1L",
                       .cfop = "5401",
                       .quant = 50,
                       .unitario = "20.00",
                       .vProd = 1000,
                       .icms = "ICMS10 orig=0 CST=10 modBC=3 vBC=1000.00 pICMS=18.00 vICMS=180.00 modBCST=4 "
                               "pMVAST=40.00 vBCST=1400.00 pICMSST=18.00 vICMSST=72.00",
                       .ncm = cerveja.ncm,
                       .cest = cerveja.cest}},
            .numero = 4321};
}

} // namespace

void UmMes::cadastraPessoas()
{
    // The order matters, since it gives these three the codes 1 to 3 in Pessoa. The warehouse is
    // not typed here; its code 4 is first used with the receipt of its XML.
    const Campos pessoas[] = {
        {{"edtNome", "RESTAURANTE SABOR DA TERRA LTDA"},
         {"edtCpfCgc", "22333444000181"},
         {"edtInscEstRg", "ISENTO"},
         {"edtMunicipio", "3550308"},
         {"edtLimite", "5000"}},
        {{"edtNome", "MARIA DA CONCEIÇÃO"},
         {"edtCpfCgc", "12345670916"},
         {"edtMunicipio", "3550308"},
         {"edtLimite", "500"}},
        {{"edtNome", "DISTRIBUIDORA VALE VERDE LTDA"},
         {"boxTpCad", "Forn"},
         {"edtCpfCgc", "33444555000181"},
         {"edtInscEstRg", "0623079040081"},
         {"edtMunicipio", "3106200"}},
    };
    for (const Campos& pessoa : pessoas) {
        em<TFormRegCliente>("mClientes", [&] {
            tela::tecla(Qt::Key_F5);
            preenche(pessoa);
            preenche({{"edtEndereco", "RUA DO COMERCIO"},
                      {"edtNumero", "88"},
                      {"edtBairro", "CENTRO"},
                      {"edtCep", "01012010"}});
            tela::tecla(Qt::Key_F7);
        });
    }
    viu({});
}

void UmMes::cadastraMercadorias()
{
    em<TFormRegEstoque>("mCadastroProdutos", [&] {
        // Starting a product asks for its barcode at once, so the first one is prepared before F5.
        darCodBarras(cafe.codBarras);
        tela::tecla(Qt::Key_F5);
        for (const Mercadoria& mercadoria : mercadorias) {
            preenche({{"edtNome", mercadoria.nome},
                      {"edtSubgrupo", "1"},
                      {"boxTipo", mercadoria.tipo},
                      {"edtVenda", "1"},
                      {"edtTribSai", mercadoria.tributacao},
                      {"edtCodNcm", mercadoria.ncm}});
            // In the Simples saving gives the others the class that their invoices need.
            if (!simples() || *mercadoria.natureza)
                preenche({{"edtPisCof", QString::number(mercadoria.pisCofins)}});
            // Goods without a rate, beer and eggs, leave the field alone instead of typing a zero.
            if (mercadoria.codAliquota > 0)
                preenche({{"edtAliquota", QString::number(mercadoria.codAliquota)}});
            if (*mercadoria.natureza)
                preenche({{"edtNatRecPisCof", mercadoria.natureza}});
            // The value agrees with the recipe typed in produzBolos: five of flour at 4.00 and two
            // of eggs at 8.00 are 36.00 for ten cakes.
            if (mercadoria.codigo == bolo.codigo) // No purchase will give it a cost.
                preenche({{"edtCusto", "3,60"}});
            if (*mercadoria.cest)
                preenche({{"edtCodCest", mercadoria.cest}});
            // Saving starts the next product.
            darCodBarras(mercadoria.codigo == bolo.codigo ? "" : mercadorias[mercadoria.codigo].codBarras);
            // The barcode prepared above is the next product's: codes start at 1 and indexes at 0,
            // so coffee's code 1 points to beer. The cake's code would be past the end of the
            // list, hence its empty answer.
            tela::tecla(Qt::Key_F7);
        }
        tela::tecla(Qt::Key_F6);
    });
    viu({});
}

/// F7 in the receipt, and its payables, due monthly from the end of March.
void UmMes::finalizaCompra(int fornecedor, const std::vector<Currency>& parcelas)
{
    // Nothing happens until F7, at the end; before it come the answers to the question, the
    // payables and the prices, in place for when it is pressed.
    balconista.responde("Lançar faturas", true);
    tela::aoAbrir<TFormCompraRecebtoPagar>([&](auto&) {
        preenche({{"edtGrConta", "201000000"}, {"edtCentroCusto", "1"}});
        // Due dates are counted from 30 March and not from the previous instalment: number 1 falls
        // on 30 March and number 2 on 30 April.
        for (int numero = 0; const Currency valor : parcelas) {
            preenche({{"edtParcela", QString::number(numero + 1)},
                      {"edtVencto", FormataData(marco(30).addMonths(numero))},
                      {"edtValor", ComVirgula(valor)}});
            tela::tecla(Qt::Key_F5);
            // Adds to what is owed to the supplier, so quitaAsContas and the statements can start
            // from here.
            caderno.devido[fornecedor] += valor;
            ++numero;
        }
    });
    confirmara<TFormCompraPrecificacao>();
    tela::tecla(Qt::Key_F7);
}

void UmMes::recebeOXmlDoArmazem()
{
    const QString xml = notaDoArmazem().grava(pasta + "armazem.xml");
    em<TFormCompraRecebimento>("mRecebimentoCompras", [&] {
        // The file dialog opens from within the XML form, so its reply is registered there, just
        // before F2.
        tela::aoAbrir<TFormCompraRecebimentoXML>([&](auto&) {
            tela::aoAbrir<QFileDialog>([&](auto&) { tela::digita(xml + '\n'); });
            tela::tecla(Qt::Key_F2);
            // Moves to the second item, beer, which has no barcode in the XML and must be tied to
            // a product by searching for its name.
            tela::tecla(Qt::Key_Down);
            balconista.escolhera("Opções:", OpcaoEscolhida{1});
            tela::aoAbrir<TFormFuncoesEstPesquisa>([](auto&) { tela::digita("CERVEJA\n\n"); });
            tela::tecla(Qt::Key_F6);
            tela::tecla(Qt::Key_F7);
        });
        tela::tecla(Qt::Key_F11);
        tela::tecla(Qt::Key_Return);
        preenche({{"boxFormaPagto", "P"}, {"boxEstoque", "Dep"}});
        // The instalments add up to the invoice's 2272.00, which brings the message that the total
        // was reached.
        finalizaCompra(Pessoa::armazem, {1272, 1000});
    });
    viu({"Valor total atingido.", "Nenhum preço foi alterado."});
    // Replaces the deposit's balances instead of adding to them, so this has to be the first
    // movement there. The credit noted below is coffee's 216.00, 18% of 1200.00, and none in the
    // Simples Nacional.
    caderno.noDeposito = {{cafe.codigo, 200}, {cerveja.codigo, 50}};
    // Goods under substitution give no credit.
    caderno.entradas << DocumentoAnotado{
        .modelo = "55", .serie = 1, .numero = 4321, .dia = 2, .total = 2272, .icms = simples() ? 0 : 216};
}

void UmMes::digitaANotaDaDistribuidora()
{
    // State, year and month, the supplier's CNPJ, model, series, number and a code: 43 digits, to
    // which the check digit is added as the 44th.
    const QString chave = "31"
                          "2603"
                          "33444555000181"
                          "55"
                          "001"
                          "000000123"
                          "100000001";
    // Quantity comes before the product's code: "100*4" is a hundred of flour and "60*3" sixty of
    // eggs. Flour at 4.00 has a base of 400.00 and 12% of ICMS, 48.00; eggs are exempt, with CST
    // 040 and no base.
    const Campos itens[] = {
        {{"edtCodigo", "100*4"},
         {"edtUnitario", "4"},
         {"edtCFOPItem", "6102"},
         {"edtCST", "000"},
         {"edtBaseCalc", "400"},
         {"edtICMS", "12"}},
        {{"edtCodigo", "60*3"}, {"edtUnitario", "8"}, {"edtCFOPItem", "6102"}, {"edtCST", "040"}},
    };
    em<TFormCompraRecebimento>("mRecebimentoCompras", [&] {
        preenche({{"edtFornec", QString::number(Pessoa::distribuidora)},
                  {"edtTipoNota", "55"},
                  {"edtNumero", "123"},
                  {"edtSerie", "1"},
                  {"edtEmissao", "01032026"},
                  {"edtDtEntrada", "02032026"},
                  {"edtCRT", "3"},
                  {"boxFormaPagto", "P"},
                  {"boxEstoque", "Loja"},
                  {"edtChaveNfe", chave + CalculaDigitoChaveNFe(chave)}});
        // One reply is queued for each item, and a last one with Escape for the empty form that
        // follows them. F5 then starts the series, so all must be queued first.
        for (const Campos& item : itens) {
            tela::aoAbrir<TFormCompraRecebtoEditarItens>([&](auto&) {
                preenche(item);
                tela::tecla(Qt::Key_F7);
            });
        }
        tela::aoAbrir<TFormCompraRecebtoEditarItens>([](auto&) { tela::tecla(Qt::Key_Escape); });
        tela::tecla(Qt::Key_F5);
        // The totals must match the items: 400.00 of flour and 480.00 of eggs are 880.00, paid in
        // two instalments of 440.00.
        preenche({{"edtBaseIcms", "400"}, {"edtValorIcms", "48"}, {"edtValorItens", "880"}, {"edtTotalNota", "880"}});
        finalizaCompra(Pessoa::distribuidora, {440, 440});
    });
    viu({"Valor total atingido.", "Nenhum preço foi alterado."});
    // These goods go straight to the shop, unlike the warehouse's, as chosen in boxEstoque. The
    // invoice is dated the 1st and noted on the 2nd, the day it came in.
    caderno.entra({{farinha, 100}, {ovos, 60}});
    caderno.entradas << DocumentoAnotado{
        .modelo = "55", .serie = 1, .numero = 123, .dia = 2, .total = 880, .icms = simples() ? 0 : 48};
}

/// Ten cakes take five of flour and two of eggs.
void UmMes::produzBolos()
{
    em<TFormRegEstoque>("mCadastroProdutos", [&] {
        tela::tecla(Qt::Key_PageUp); // The last is the accountant's product 999999.
        EXPECT_EQ(tela::texto("edtNome"), QString(bolo.nome));
        // The recipe is typed as code and quantity: product 4 five times, product 3 twice, for a
        // yield of ten.
        tela::aoAbrir<TFormProducaoIndustrial>([](auto&) {
            tela::digita("4\n5\n\n3\n2\n\n");
            preenche({{"edtRendimento", "10"}});
            tela::tecla(Qt::Key_F7);
            tela::tecla(Qt::Key_Escape);
        });
        tela::tecla(Qt::CTRL | Qt::Key_O);
    });
    // Twenty cakes are two recipes, so the notebook loses ten of flour and four of eggs. The
    // recipe has to be saved before this order can use it.
    em<TFormProducaoReg>("mOrdemProducao", [] {
        tela::digita(QString("%1\n").arg(Pessoa::restaurante));
        tela::preenche("edtCodprod", "5\n20\n\n");
        tela::tecla(Qt::Key_F7);
    });
    viu({"composição não encontrado", "concluído com êxito", "concluído com êxito"});
    caderno.entra({{bolo, 20}});
    caderno.sai({{farinha, 10}, {ovos, 4}});
}

void UmMes::precifica(const QString& nome, const Campos& precos)
{
    em<TFormEstPrecificacaoManual>("mPrecificacaoAvulsa", [&] {
        preenche({{"edtNome", nome}});
        tela::tecla(Qt::Key_F6);
        preenche(precos);
        tela::tecla(Qt::Key_F7);
    });
    // Takes the messages and leaves the list empty, so that the next check does not see them.
    // Others may come along with the one of success.
    EXPECT_THAT(std::exchange(balconista.mensagens, {}), testing::Contains(Contem("com sucesso")));
}

void UmMes::daPrecos()
{
    // Four letters are enough to find one product, as the five names begin differently.
    for (const Mercadoria& mercadoria : mercadorias)
        precifica(QString(mercadoria.nome).left(4), {{"edtVenda", ComVirgula(mercadoria.preco)}});
}

/// One sheet, read back as a shopper's eyes and a scanner would.
void UmMes::imprimeEtiquetas()
{
    balconista.escolhera("Etiquetas", OpcaoEscolhida{0});
    em<TFormEtiq_Avulso>("mEtiquetas", [&] {
        preenche({{"boxEtiq", "1"}});
        // One label of each product, in the order of mercadorias, which is also the order in which
        // they are read back.
        for (const Mercadoria& mercadoria : mercadorias)
            tela::preenche("edtCodigo", QString("%1\n1\n").arg(mercadoria.codigo));
        tela::tecla(Qt::Key_F7);
        balconista.responde("ainda não foram impressas", true);
    });
    viu({});
    const QByteArray pdf = impressos.ultimo().pdf();
    GravaArquivo(arquivo("etiquetas-de-gondola.pdf"), pdf);

    const QImage folha = impressos.imagem(0, 300);
    // Millimetres to dots at the 300 per inch of the image: a label 27 mm high is 319 dots.
    const auto pontos = [](double milimetros) { return qRound(milimetros * 300 / 25.4); };
    for (const auto& preco : QRegularExpression(R"(R\$ *([\d,]+))").globalMatch(TextoDoPdf(pdf))) {
        // The labels already read tell the row, so the list must start empty. The first strip
        // begins 13.5 mm from the top and the second at 40.5 mm, in the left half of the sheet.
        // This pairs each price with the barcode beside it as long as the PDF's text follows the
        // labels down the page.
        const QImage etiqueta = folha.copy(0, pontos(13.5 + 27 * m_etiquetas.size()), folha.width() / 2, pontos(27));
        m_etiquetas << Etiqueta{LeCodigosDeBarras(etiqueta).join(u' '), preco.captured(1)};
    }
    ASSERT_EQ(m_etiquetas.size(), std::ssize(mercadorias));
}

void UmMes::transferePerdeEConta()
{
    // Less coffee is typed than the tills have sold, so the store ends the month owing some to the deposit.
    em<TFormEstTransferenciaReg>("mTransferencia", [&] {
        tela::digita("JOANA\nReposição\n");
        // Of 200 coffees and 50 beers in the deposit, 40 and 45 go to the shop, leaving 160 and 5
        // there.
        for (const auto& [mercadoria, quant] : Cesta{{cafe, 40}, {cerveja, 45}}) {
            preenche({{"edtCod", mercadoria.codBarras}, {"boxOrigem", "Dep"}, {"edtQuant", QString::number(quant)}});
            tela::digita("\n");
            caderno.entra({{mercadoria, quant}});
            caderno.noDeposito[mercadoria.codigo] -= quant;
        }
        tela::tecla(Qt::Key_F7);
    });

    // After the person comes the kind of movement: 1 here, where three of eggs leave the shop, 5
    // for the loan and 2 for the return to a supplier.
    em<TFormEstMovInterna>("mMovInterna", [] {
        tela::digita(QString("%1\n1\n").arg(Pessoa::maria));
        tela::preenche("edtCodigo", "3\n3\n\n\n");
        tela::tecla(Qt::Key_F7);
    });
    caderno.sai({{ovos, 3}});

    // One bottle is missing from the shelf.
    caderno.sai({{cerveja, 1}});
    // The notebook has already lost the bottle, so the count typed is one less than the program's
    // balance, and the form must show that difference before it is saved.
    em<TFormEstBalanco>("mBalanco", [&] {
        tela::preenche("edtCodigo",
                       QString("%1\n%2\n").arg(cerveja.codBarras, caderno.naLoja[cerveja.codigo].texto(0)));
        EXPECT_EQ(tela::texto("edtDif"), "-1,000");
        tela::tecla(Qt::Key_F7);
    });
    viu({"concluído com êxito", "concluído com êxito"});
}

void UmMes::entraOSupervisor()
{
    // The login reply is registered before the menu entry that asks for it.
    tela::aoAbrir<TFormLogin>([](auto&) { tela::digita("1\n" + senhaDaLoja + "\n"); });
    menu("mTrocaOperador");
}

void UmMes::emprestaEPegaDeVolta(int cliente, const QString& produto)
{
    // Reads the newest movement in the shop's ledger, so it must be called before anything else
    // moves stock.
    const auto ultimaQuantidade = [this] {
        return linhas("SELECT quant FROM razaloja ORDER BY chavepri DESC LIMIT 1").value(0);
    };
    em<TFormEstMovInterna>("mMovInterna", [&] {
        tela::digita(QString("%1\n5\n").arg(cliente));
        tela::preenche("edtCodigo", produto + "\n1\n\n\n");
        tela::tecla(Qt::Key_F7);
    });
    EXPECT_EQ(ultimaQuantidade(), "-1");
    // The code is looked up when the dialog opens, by which time the loan just saved is the
    // highest one.
    tela::aoAbrir<TFormPesquisaMovInterna>(
        [this](auto&) { tela::digita(linhas("SELECT max(codigo) FROM movintc").value(0) + "\n\n"); });
    tela::aoAbrir<TFormEstMovInterna>([](auto&) {
        tela::tecla(Qt::Key_F3);
        tela::tecla(Qt::Key_Escape);
    });
    menu("mAbrirMovInterna");
    // What left as -1 came back as 1, so the balance is unchanged and the notebook has nothing to
    // record.
    EXPECT_EQ(ultimaQuantidade(), "1");
    balconista.mensagens.clear();
}

// Returns goods against a receipt and has the invoice issued and sent. It leaves the messages and
// the notebook to the caller, who knows the tax and the total.
void UmMes::devolve(int fornecedor, int compra, const Porcao& porcao)
{
    em<TFormEstMovInterna>("mMovInterna", [&] {
        tela::digita(QString("%1\n2\n").arg(fornecedor));
        preenche({{"edtNumVinculado", QString::number(compra)}});
        tela::preenche("edtCodigo", QString("%1\n%2\n\n\n").arg(porcao.mercadoria.codigo).arg(porcao.quant));
        balconista.responde("Deseja gerar Nota Fiscal", true);
        balconista.responde("Deseja processar a NF-e", true);
        // The invoice form may close by itself once saved, so Escape is sent only if it is still
        // open; otherwise the key would reach another form.
        tela::aoAbrir<TFormFisco_NfReg>([](auto& form) {
            tela::tecla(Qt::Key_F7);
            if (form.isVisible())
                tela::tecla(Qt::Key_Escape);
        });
        tela::tecla(Qt::Key_F7);
    });
}

/// Ten of flour go back as they came: at 4.00, with 12% of ICMS, which a shop in the Simples Nacional states too.
void UmMes::devolveADistribuidora()
{
    devolve(Pessoa::distribuidora, 2, {farinha, 10});
    viu({"concluído com êxito", "concluído com êxito", "autorizada"});
    caderno.sai({{farinha, 10}});
    // Written straight into the exits and not through vende, which would apply the shop's selling
    // price: ten at the purchase price of 4.00 are 40.00, and 12% of that is 4.80.
    caderno.saidas << DocumentoAnotado{
        .modelo = "55", .serie = 1, .numero = 3, .dia = 17, .total = 40, .icms = 4.80_rs};
}
