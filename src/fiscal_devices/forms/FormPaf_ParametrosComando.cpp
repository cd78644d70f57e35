/*
 * Gathers the limits of a reading of the printer's memory, by date or by number, into a
 * `PedidoDeLeitura`. The request is validated, confirmed by the user and then carried out, in that
 * order, so a bad range is refused before the question.
 */
#include "fiscal_devices/forms/FormPaf_ParametrosComando.h"

namespace {

/// In the order of `ComandoFiscal`.
const struct {
    QString nome;
    QString titulo;
} comandos[] = {{"LMFC", "LEITURA MEMÓRIA FISCAL (C)"},
                {"LMFS", "LEITURA MEMÓRIA FISCAL (S)"},
                {"Espelho MFD", "Espelho MFD"},
                {"Arq. MFD", "Arq. MFD"}};

} // namespace

// The command's value is the index into `comandos`, so a new command needs its row at the same
// position.
TFormPaf_ParametrosComando::TFormPaf_ParametrosComando(Caixa& caixa, ComandoFiscal comando)
    : TFormPaf_Periodo(caixa, "Menu Fiscal :: " + comandos[int(comando)].nome, comandos[int(comando)].titulo)
    , m_comando(comando)
{
    // Added as the third item, index 2, which `btnF7Click` casts to `MetodoDeLeitura`.
    if (comando == ComandoFiscal::LMFC)
        boxMetodo->addItem("Ato COTEPE/ICMS 17/04");
    monta({EmLinha({{"Opção", boxOpcao}, {"Método", boxMetodo}}), pnlDatas, pnlCodigos});
    if (!LeMemoriaFiscal(comando))
        boxMetodo->hide();
    aoMudar(boxOpcao, [this] { mostraLimites(); });
    // Called once by hand, because the combo has not changed yet and both panels would be showing.
    mostraLimites();
}

void TFormPaf_ParametrosComando::mostraLimites()
{
    (porNumero() ? pnlDatas : pnlCodigos)->hide();
    (porNumero() ? pnlCodigos : pnlDatas)->show();
}

void TFormPaf_ParametrosComando::btnF7Click()
{
    if (porNumero())
        VerificaEdits({{edtCodIni, "Redução Inicial"}, {edtCodFim, "Redução Final"}});
    // `periodo()` ends the operation when a date is missing, so it is called just for a reading by
    // date; one by number carries an empty period.
    const PedidoDeLeitura pedido{.comando = m_comando,
                                 .metodo = MetodoDeLeitura(boxMetodo->currentIndex()),
                                 .porNumero = porNumero(),
                                 .primeiro = edtCodIni->inteiro(),
                                 .ultimo = edtCodFim->inteiro(),
                                 .periodo = porNumero() ? PeriodoPaf() : periodo()};
    ValidaLeituraFiscal(pedido);
    if (!PerguntaSimNao("Confirma solicitação do Menu Fiscal ?"))
        return;
    ExecutaLeituraFiscal(caixa, pedido);
    conclui();
}

void AbreParametrosComando(Caixa& caixa, ComandoFiscal comando)
{
    TFormPaf_ParametrosComando(caixa, comando).exibe();
}
