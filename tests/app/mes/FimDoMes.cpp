/*
 * Closes the month as the office would: settles instalments due from customers and to suppliers,
 * then has the program write the Sintegra file and the two SPED files. Everything goes through the
 * screens, with the replies to dialogs registered before the key that opens them. What is settled
 * is also added to the notebook, for the later comparison with the statements.
 */
#include "app/mes/UmMes.h"
#include "core/forms/FormConsulta.h"
#include "finance/forms/extrato/FormFinancQuitacaoLtReg.h"
#include "finance/forms/gerencial/DialogosDaBaixa.h"
#include "finance/forms/gerencial/FormGr_MovtoArqReg.h"
#include "fiscal_files/forms/FormFisco_Sintegra.h"
#include "fiscal_files/forms/FormFisco_SpedFisco.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"

namespace {

// The reply must be waiting before the key is pressed, as the search opens in response to it.
void escolheNaLista(Qt::Key tecla, const QString& texto)
{
    tela::aoAbrir<TFormConsulta>([=](auto&) { tela::digita(texto + '\n'); });
    tela::tecla(tecla);
}

} // namespace

/// Settles the person's oldest instalments, which must come to that amount, into the day file.
void UmMes::quita(const QString& entrada, int pessoa, int parcelas, Currency valor)
{
    const bool receber = entrada == "mQuitacaoReceber";
    em<TFormFinancQuitacaoLtReg>(entrada, [&] {
        tela::digita(QString("%1\n%2\n\n").arg(pessoa).arg(FormataData(Hoje())));
        // Takes consecutive lines from where the list starts, so the caller's count and amount
        // must agree; the total on the screen checks that.
        for (int parcela = 0; parcela < parcelas; ++parcela) {
            tela::tecla(Qt::Key_F6);
            tela::tecla(Qt::Key_Down);
        }
        EXPECT_EQ(tela::texto("edtValorTot"), CurrToStr2(valor));
        if (receber)
            preenche({{"edtDinheiro", ComVirgula(valor)}});
        balconista.escolhera("1 movimento encontrado", OpcaoEscolhida{0});
        tela::aoAbrir<TFormFinancGrSelecionaConta>([&](auto&) {
            // A payable has brought its account from the receipt.
            for (int parcela = 0; receber && parcela < parcelas; ++parcela) {
                escolheNaLista(Qt::Key_F2, "VENDAS");
                escolheNaLista(Qt::Key_F3, "LOJA");
                tela::tecla(Qt::Key_Down);
            }
            tela::tecla(Qt::Key_F7);
        });
        tela::tecla(Qt::Key_F7);
    });
    (receber ? caderno.recebido : caderno.pago)[pessoa] += valor;
}

void UmMes::quitaAsContas()
{
    // The day file is opened first, because quita later expects to find exactly one to choose.
    em<TFormGr_MovtoArqReg>("mArquivosGerenciais", [] {
        tela::tecla(Qt::Key_F5);
        preenche({{"edtDiario", FormataData(Hoje())}});
        tela::preenche("boxCntFixo", " ");
        tela::preenche("edtCntFixo", "101010000\t");
        tela::tecla(Qt::Key_F7);
    });
    quita("mQuitacaoReceber", Pessoa::restaurante, 1, 229.77_rs);
    quita("mQuitacaoReceber", Pessoa::maria, 3, caderno.cobrado[Pessoa::maria]);
    // The first of the warehouse's two instalments, leaving 1000.00 open; the distributor's two of
    // 440.00 are paid in full.
    quita("mQuitacaoPagar", Pessoa::armazem, 1, 1272);
    quita("mQuitacaoPagar", Pessoa::distribuidora, 2, 880);
    viu({});
}

void UmMes::geraOsArquivosFiscais()
{
    // Both dates and the path are typed again for each file, and the options must be set before
    // the call, since F7 starts the writing.
    const auto gera = [this](const QString& nome) {
        preenche({{"edtDt1", "01032026"}, {"edtDt2", "31032026"}, {"edtCaminho", arquivo(nome)}});
        tela::tecla(Qt::Key_F7);
    };
    em<TFormFisco_Sintegra>("mSintegra", [&] {
        tela::preenche("box74", " ");
        gera("sintegra.txt");
    });
    em<TFormFisco_SpedFisco>("mSped", [&] {
        preenche({{"boxInventario", "05"}});
        gera("sped-icms-ipi.txt");
        tela::preenche("boxPis", " ");
        gera("sped-contribuicoes.txt");
    });
    // Sintegra gives one message, and each SPED file a notice about its layout before the one of
    // success.
    viu({"concluído com êxito", "leiaute de 2019", "concluído com êxito", "leiaute de 2019", "concluído com êxito"});
}
