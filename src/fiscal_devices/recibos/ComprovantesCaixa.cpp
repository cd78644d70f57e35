/*
 * Prints the receipts of returns and cash movements and the customer's statement, and opens the
 * cash drawer. Helpers compose the lines from the off-line `movpdv` and item rows, or from the
 * central database for the statement. Composing and printing both run inside `ComAvisoDeFalha`, so
 * a failure in either ends as a message. The return and the statement go through
 * `ComprovanteOuRelatorio` and may come out on the fiscal printer, while the two movement receipts
 * are written straight to the receipt printer.
 */
#include "fiscal_devices/recibos/ComprovantesCaixa.h"

#include "core/Caminhos.h"
#include "core/Campos.h"
#include "core/Configuracao.h"
#include "core/Consumidor.h"
#include "core/NotasDoRecibo.h"
#include "core/Operador.h"
#include "core/PrecoUnitario.h"
#include "core/Sessao.h"
#include "fiscal_devices/ecf/Ecf.h"
#include "fiscal_devices/recibos/ComprovanteOuRelatorio.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"

namespace {

constexpr auto falhaNaEmissao = "Falha na emissão do comprovante.";
/// What giving up on the paper leaves. Done once more for its sake, the operation would count twice.
const QString continuaRegistrada = "a operação continua registrada: reimprima em " + Caminho::transacoes + " (F2).";

// A reason made of blanks counts as none.
QString motivoOu(const MovpdvDbf& movimento, const QString& padrao)
{
    return movimento.motivo.trimmed().isEmpty() ? padrao : movimento.motivo;
}

// A movement may have several rows under one `codigo`, one for each value. Those of the kind
// `naoFinalizada` are dropped, so the list can be empty even for a movement that exists.
std::vector<MovpdvDbf> valoresDe(BaseOffLine& dmECF, int movimento)
{
    std::vector<MovpdvDbf> linhas = dmECF.movpdv.onde(&MovpdvDbf::codigo, movimento);
    std::erase_if(linhas, [](const MovpdvDbf& linha) { return linha.especie == Especie::naoFinalizada; });
    return linhas;
}

/// The price of one, in fractions of a cent where whole cents would not come to what is given back.
QString unitarioDevolvido(const ItemDbf& item)
{
    // Whole cents are kept if they lead to the subtotal. Three units at 0.3333 with a subtotal of
    // 1.00 do not: 3 x 0.33 is 0.99, so the price is printed with four decimals. One unit at
    // 0.3333 with a subtotal of 0.33 does. `descto` is added, not subtracted, because a discount
    // is stored as a negative value.
    const Currency inteiro = RoundToCurr(2, item.venda);
    const bool confere = item.venda == inteiro || RoundToCurr(2, item.quant * inteiro) + item.descto == item.subtotal;
    return confere ? TextoDoUnitario(item.venda) : CurrToStr2(item.venda, 4);
}

QStringList linhasDaDevolucao(BaseOffLine& dmECF, int movimento, const DadosDevolucao& dados)
{
    QStringList linhas{dados.credito > 0 ? "NUM CRÉDITO: " + QString::number(dados.credito) : ""};
    linhas << LinhasDoCliente(dmECF, dados.cliente, dados.vendedor) << ""
           << "ITEM  CÓDIGO  DESCRIÇÃO"
           << "QTD. UN x PREÇO - DESCTO. = SUBTOTAL" << QString(colunasComprovante, '=');
    int numero = 0;
    Currency total;
    for (const ItemDbf& item : ItensValidos(dmECF.itens.onde(&ItemDbf::nvenda, movimento))) {
        // A discount of -2.00 is turned positive, as the minus is already in the text: 3 x 10.00 -
        // 2.00 = 28.00.
        const QString desconto = item.descto < 0 ? " - " + CurrToStr2(-item.descto) : "";
        linhas << LinhaDoItem(++numero, item, 29)
               << "    " + fCurrStr(3, item.quant) + ' ' + item.un + " x " + unitarioDevolvido(item) + desconto + " = "
                + CurrToStr2(item.subtotal);
        total += item.subtotal;
    }
    linhas << " \nTOTAL:  " + CurrToStr2(total) << "--"
           << "ACORDO REALIZADO: ";
    // The values of a return are printed with their sign turned: a row of -28.00 comes out as
    // 28.00. Store credit gets a note of its own below its value.
    for (const MovpdvDbf& linha : valoresDe(dmECF, movimento)) {
        linhas << "    " + linha.especie + ": " + CurrToStr2(-linha.valor);
        if (linha.especie == Especie::trocoCredito)
            linhas << "    " + NotaDoCreditoDaLoja(-linha.valor);
    }
    return linhas;
}

QStringList linhasDoExtrato(Banco& banco, int codigo)
{
    // An unknown customer ends the statement here, before anything is printed.
    const auto cliente = banco.linha("SELECT nome, limite FROM cliente WHERE codigo = $1", {codigo});
    if (!cliente)
        AbortaComMsg("Cliente não encontrado.");
    const QString tracos(colunasComprovante, '-');
    const QString data = ConfigLigada("EcfAlteraData") ? "EMISSÃO" : "VENCIMENTO";
    QStringList linhas{
        "       EXTRATO PARA SIMPLES VERIFICAÇÃO",
        tracos,
        ("Nome..: " + (*cliente)["nome"].texto()).left(colunasComprovante),
        "Limite: " + LimiteImpresso((*cliente)["limite"].valor()),
        tracos,
        "DOCUMENTO     " + data + "      VALOR      ABERTO",
        tracos,
    };
    Currency total;
    // The statement takes the instalments whose `posicao` is 'AB', earliest due date first. The
    // total adds `valorab` and not `valor`: an instalment of 100.00 with 40.00 still open adds
    // 40.00.
    const Resultado abertas = banco.AbreSQL(R"(
        SELECT docto, parcela, vencto, valor, valorab FROM receber
        WHERE resp = $1 AND posicao = 'AB' ORDER BY vencto, docto, parcela)",
                                            {codigo});
    for (const Linha& parcela : abertas) {
        // The widths 14, 11 and 12 are those of the heading above, so both must change together.
        // Instalment 2 of document 1234 gives "1234/02", filled with blanks up to 14; a longer
        // text is not cut and pushes the other columns to the right.
        linhas << (parcela["docto"].texto() + '/' + ComZeros(2, parcela["parcela"].inteiro())).leftJustified(14)
                + FormataData(parcela["vencto"].data()) + CurrToStr2(parcela["valor"].valor()).rightJustified(11)
                + CurrToStr2(parcela["valorab"].valor()).rightJustified(12);
        total += parcela["valorab"].valor();
    }
    linhas << tracos << lStr(colunasComprovante, "TOTAL: " + CurrToStr2(total).rightJustified(9))
           << NotaDosChequesACompensar(banco, codigo);
    // Store credit is shown on a line of its own and is not deducted from the total above.
    if (const Currency credito = CreditoDaLojaEmAberto(banco, codigo); credito > 0)
        linhas << "Crédito da loja: " + CurrToStr2(credito);
    return linhas << tracos << "    Os encargos moratórios serão calculados"
                  << "       no ato da quitação do(s) débito(s)." << tracos;
}

} // namespace

bool ImprimeComprovanteDevolucao(Caixa& caixa, int movimento, const DadosDevolucao& dados)
{
    // Kept apart from the answer of `ComAvisoDeFalha`, which tells whether the work ran to its
    // end: `imprime` can also answer false without throwing, when the receipt did not come out.
    bool impresso = false;
    ComAvisoDeFalha("Falha na emissão do comprovante da devolução.", [&] {
        // Called for its check alone. Without it, a movement that doesn't exist would print as a
        // return with no items and a total of zero.
        ExigeMovimento(caixa.dmECF, movimento,
                       "Registro de Devolução não encontrado.\nNão é possível emitir a devolução.");
        const QString titulo = "             COMPROVANTE DEVOLUÇÃO ";
        const ComprovanteOuRelatorio comprovante{
            .titulo = titulo, .abertura = {titulo, ""}, .seDesistir = continuaRegistrada};
        impresso = comprovante.imprime(caixa, linhasDaDevolucao(caixa.dmECF, movimento, dados));
    });
    return impresso;
}

void ImprimeComprovanteMovimento(Caixa& caixa, int movimento)
{
    ComAvisoDeFalha(falhaNaEmissao, [&] {
        // The first row speaks for the whole movement: till, control number, time and reason are
        // printed once from it, and `valoresDe` then goes through the rows for the amounts.
        const MovpdvDbf linha =
            ExigeMovimento(caixa.dmECF, movimento, "Transação número " + ComZeros(4, movimento) + " não encontrada.");
        AbreComprovante(TextoDoCodigo("movpdv", "movto", linha.movto).toUpper() + " - Nº " + ComZeros(6, movimento),
                        Cabecalho::DaLoja);
        EscreveLinhaComprovante("\nCaixa: " + ComZeros(2, linha.ncaixa)
                                + " :: Controle: " + QString::number(linha.controle));
        EscreveLinhaComprovante("Processamento: " + FormataDataHora(linha.dtstatus));
        EscreveLinhaComprovante("Motivo: " + motivoOu(linha, "Não Informado."));
        EscreveLinhaComprovante();
        for (const MovpdvDbf& valor : valoresDe(caixa.dmECF, movimento))
            EscreveLinhaComprovante(valor.especie + ": " + CurrToStr2(valor.valor));
        FechaComprovante();
        ImprimeComprovante();
    });
}

// Despite its name it reads the same off-line rows as `ImprimeComprovanteMovimento`.
void ImprimeComprovanteMovimentoSQL(Caixa& caixa, int movimento)
{
    ComAvisoDeFalha(falhaNaEmissao, [&] {
        const QString numero = ComZeros(4, movimento);
        const MovpdvDbf linha =
            ExigeMovimento(caixa.dmECF, movimento, "Transação de número " + numero + " não encontrado.");
        AbreComprovante(TextoDoCodigo("movpdv", "movto", linha.movto).toUpper() + " No " + numero, Cabecalho::DaLoja);
        EscreveLinhaComprovante(QString("CAIXA: %1 | CONTROLE: %2").arg(linha.ncaixa).arg(linha.controle));
        EscreveLinhaComprovante("PROCESSAMENTO: " + FormataDataHora(linha.dtstatus));
        EscreveLinhaComprovante("MOTIVO: " + motivoOu(linha, "NÃO INFORMADO"));
        EscreveLinhaComprovante();
        for (const MovpdvDbf& valor : valoresDe(caixa.dmECF, movimento))
            EscreveLinhaComprovante(TextoDaEspecie(valor.especie) + " = " + CurrToStr2(valor.valor));
        // `continuaRegistrada` tells an operator who gives up on the paper that the movement
        // stands, so that he reprints it instead of entering it again.
        ConcluiComprovante(NomeUsuarioLogado(), continuaRegistrada);
    });
}

void ImprimeExtratoCliente(Caixa& caixa, int cliente)
{
    ComAvisoDeFalha(falhaNaEmissao, [&] {
        // `abertura` stays empty because the statement's lines bring their own heading.
        const ComprovanteOuRelatorio extrato{.titulo = "COMPROVANTE", .assinatura = "Operador: "};
        extrato.imprime(caixa, linhasDoExtrato(caixa.banco, cliente));
    });
}

void AcionaGaveta(Caixa& caixa)
{
    // A known serial number is enough, even while the fiscal printer is not available. The receipt
    // printer opens the drawer when neither holds.
    if (caixa.ecf.EcfDisponivel || !caixa.ecf.NumeroSerieEcf.isEmpty())
        Ecf(caixa).ecf_AbrirGaveta();
    else
        AbreGavetaDaImpressora();
}
