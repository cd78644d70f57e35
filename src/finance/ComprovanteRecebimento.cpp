/*
 * Prints the receipt of one settlement. The instalments are read from the database by operation
 * number, while the kinds of payment come from the caller. `compoe` opens the slip, writes it line
 * by line and closes it, so the order of the calls is the order on paper; only then is it printed.
 */
#include "finance/ComprovanteRecebimento.h"

#include "core/Campos.h"
#include "core/Configuracao.h"
#include "core/Especie.h"
#include "core/FalhaDeConexao.h"
#include "core/NotasDoRecibo.h"
#include "core/Operador.h"
#include "devices/Comprovante.h"
#include "finance/Credito.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"

namespace {

// The label's column and the 10 places of the value keep the amounts aligned on the right.
void escreveValor(const QString& rotulo, Currency valor, int larguraDoRotulo = 27)
{
    EscreveLinhaComprovante(rStr(larguraDoRotulo, rotulo) + CurrToStr2(valor).rightJustified(10));
}

void escreveParcelas(const Resultado& baixas)
{
    EscreveLinhaComprovante("DOCUMENTO    VENCIMENTO         VALOR    ");
    ImprimeLinhaSeparadora(u'=');
    Currency subtotal, descAcres;
    for (const Linha& baixa : baixas) {
        EscreveLinhaComprovante(baixa["docto"].texto() + "/" + baixa["parcela"].texto().leftJustified(2) + " "
                                + FormataData(baixa["vencto"].data()) + " "
                                + CurrToStr2(baixa["principal"].valor()).rightJustified(13));
        subtotal += baixa["principal"].valor();
        descAcres += baixa["descacres"].valor();
    }
    ImprimeLinhaSeparadora(u'-');
    escreveValor("SUBTOTAL.....: ", subtotal);
    escreveValor("DESC./ACR....: ", descAcres);
    // The adjustment is added with its sign, so a discount has to be negative: 100.00 with -5.00
    // gives 95.00.
    escreveValor("TOTAL QUITADO: ", subtotal + descAcres);
}

void compoe(Banco& banco, int operacao, const QList<EspecieRecebida>& especies)
{
    // The left join keeps an instalment on the receipt even when its customer has no record.
    const Resultado baixas = banco.AbreSQL(R"(SELECT r.docto, r.resp, r.parcela, r.vencto, i.descacres,
                                                     i.valor + i.transferido AS principal, c.nome, c.cpfcgc
                                              FROM recebido i
                                              JOIN receber r ON r.codigo = i.codigo
                                              LEFT JOIN cliente c ON c.codigo = r.resp
                                              WHERE i.codop = $1 ORDER BY r.vencto, r.docto, r.parcela)",
                                           {operacao});
    // The customer is read from the first row, the earliest due; with no rows, an empty cell
    // stands in for it.
    const auto doCliente = [&](const char* coluna) { return baixas.vazio() ? Celula() : baixas[0][coluna]; };

    AbreComprovante("RECEBIMENTO No " + ComZeros(4, operacao), Cabecalho::DaLoja);
    EscreveLinhaComprovante();
    EscreveLinhaComprovante("Cliente: " + doCliente("nome").texto());
    EscreveLinhaComprovante("CPF/CNPJ: " + doCliente("cpfcgc").texto());
    EscreveLinhaComprovante();
    escreveParcelas(baixas);
    for (const auto& [especie, valor] : especies) {
        escreveValor(TextoDaEspecie(especie) + ": ", valor);
        // The sign is turned for the note: an entry of -20.00 is passed on as 20.00.
        if (especie == Especie::trocoCredito)
            EscreveLinhaComprovante(NotaDoCreditoDaLoja(-valor));
    }
    const int cliente = doCliente("resp").inteiro();
    // The debt and the note on cheques appear only when something is still owed.
    if (const Currency debito = ChecaCreditoCliente(banco, cliente).aberto(); debito > 0) {
        escreveValor("DÉBITO RESTANTE: ", debito, 21);
        for (const QString& nota : NotaDosChequesACompensar(banco, cliente))
            EscreveLinhaComprovante(nota);
    }
    FechaComprovante();
}

} // namespace

void ImprimeComprovanteRecebimento(Banco& banco, int operacao, const QList<EspecieRecebida>& especies)
{
    try {
        compoe(banco, operacao, especies);
        // A setting of 0 still gives one copy. The paper is cut only when printing answers true.
        if (ImprimeComprovante(std::max(1, ConfigInteira("Ecf_NViasRecebimento"))))
            CortaPapel();
    } catch (const Erro& erro) {
        // An `Erro` from the queries or from the printer ends here as a warning, so the caller
        // carries on as after a printed receipt.
        MsgAtencao("Falha na emissão do comprovante de recebimento.\n" + AvisoDaFalha(erro));
    }
}
