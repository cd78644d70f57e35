/*
 * Turns movement lines into text files and back, and carries them over the support server's FTP.
 * An exported file comes from the posted lines in base units, and is copied under a name made for
 * the recipient before it is sent. Both imports read fields by position through `leItens` and end
 * in `importa`, which replaces the movement's lines. A partner's order is first downloaded to the
 * temporary folder, and passes through a screen that links its products.
 */
#include "movements/interna/IntercambioMovInterna.h"

#include "core/Configuracao.h"
#include "core/FtpSuporte.h"
#include "movements/interna/ImportacaoMovInterna.h"
#include "platform/Arquivos.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"
#include "stock/TelasDeCompras.h"

#include <QScopeGuard>

namespace {

/// The CNPJ by which the support server knows this company.
QString cnpjDaEmpresa()
{
    return soNumero(LerConfig("QuorCgcOrigem"));
}

// Joins our CNPJ, the movement's number filled to 12 places, the letter A and the CNPJ of the
// branch in `filOp`. The digits alone are used, so the punctuation of the registers does not reach
// the file name.
QString nomeDeEnvio(Banco& banco, const MovInterna& movimento)
{
    const auto cnpjDe = [&](int filial) { return soNumero(CarregaFilial(banco, filial).value_or(tMdlFilial()).cnpj); };
    return soNumero(DadosEmpresa().cnpj) + ComZeros(12, movimento.numero) + "A" + cnpjDe(movimento.filOp) + ".txt";
}

// The prefix follows the direction of our movement, and the digits are those of the person's
// document. Order 45 for an exit is looked for as `pedcompra`, those digits, then `_45.REQ`.
QString nomeDoPedido(Banco& banco, const MovInterna& movimento, const QString& pedido)
{
    const TipoMovInterna& tipo = movimento.tipo;
    const QString prefixo = tipo.entrada() ? "pedatacado" : tipo.saida() ? "pedcompra" : tipo.movto;
    const QString documento = banco.escalar("SELECT cpfcgc FROM cliente WHERE codigo = $1", {movimento.resp}).texto();
    return prefixo + soNumero(documento) + "_" + pedido + ".REQ";
}

QStringList recebePedido(const QString& nome)
{
    const StatusEmCurso status("Aguarde...");
    // Set before the connection is tried, so that each way out disconnects, the aborts below
    // included.
    const auto desconecta = qScopeGuard(DesconectaFTP);
    if (!ConectaFTP())
        AbortaComMsg("Sem comunicação.\nVerifique a conexão com a internet e tente novamente");
    if (!RecebeArquivosFTP({nome}, PastaFTPCliente(cnpjDaEmpresa())))
        AbortaComMsg("Houve um erro no recebimento.\nTente novamente.");
    return LeLinhas(PastaTemp() + nome);
}

/// Where a line has each thing, counting from 0; -1 for what it lacks.
struct Leiaute {
    QChar separador;
    int quant, unitario;
    int grade = -1, cor = -1;
};

/// The lines that are not blank; the first field is the product.
ItensMovInterna leItens(const QStringList& linhas, const Leiaute& leiaute)
{
    // `value` gives an empty text for a position of -1 or past the end, so short lines and layouts
    // without size or colour need no case of their own. Blank lines are skipped but still counted,
    // and an error on the third line of the file says 3 even if the second is blank.
    ItensMovInterna itens;
    for (qsizetype i = 0; i < linhas.size(); ++i) {
        if (linhas[i].trimmed().isEmpty())
            continue;
        const QStringList campos = linhas[i].trimmed().split(leiaute.separador);
        const QString onde = "na linha " + QString::number(i + 1);
        itens << ItemMovInterna{.codigo = StrToInt2(campos.value(0)),
                                .quant = LeQuantidadeImportada(campos.value(leiaute.quant), onde),
                                .unitario = LePrecoImportado(campos.value(leiaute.unitario), onde),
                                .grade = StrToInt2(campos.value(leiaute.grade)),
                                .cor = StrToInt2(campos.value(leiaute.cor))};
    }
    return itens;
}

// Preparation works on the separate list and comes first; the movement's lines change only in the
// second step.
void importa(Banco& banco, MovInterna& movimento, ItensMovInterna itens)
{
    PreparaItensDeArquivo(banco, movimento.tipo, itens);
    SubstituiItens(movimento, itens);
}

} // namespace

QString GerarArquivoMovInterna(const MovInterna& movimento)
{
    // The old file goes before anything can refuse, so that a cancelled or empty movement does not
    // leave an earlier export to be taken for its own.
    const QString arquivo = PastaTemp() + "movint.txt";
    deleteFile2(arquivo);
    if (movimento.posicao == PosicaoMovInterna::cancelada)
        AbortaComMsg("Não é possível gerar arquivo de exportação para movimento cancelado.");
    QStringList linhas;
    for (const ItemMovInterna& item : UnidadesLancadas(movimento)) {
        // The order of the fields is a contract with `CarregaArquivoMovInterna`, which reads size,
        // colour, price and quantity at positions 1 to 4. Quantities go without sign; the
        // direction is not in the file.
        linhas << QString("%1|%2|%3|%4|%5")
                      .arg(item.codigo)
                      .arg(item.grade)
                      .arg(item.cor)
                      .arg(CurrToStr(item.unitario), CurrToStr(item.quant.abs()));
    }
    if (linhas.isEmpty())
        return {};
    GravaLinhas(arquivo, linhas);
    return arquivo;
}

bool EnviaArquivoMovInterna(Banco& banco, int numero)
{
    // The movement is read from the database, so what is sent is its saved state.
    const auto movimento = CarregaMovInterna(banco, numero);
    if (!movimento)
        AbortaComMsg("Movimentação Interna nº " + QString::number(numero) + " não encontrada.");
    if (!movimento->tipo.saida())
        AbortaComMsg("Disponível somente para movimentação de Saída.");
    if (movimento->posicao == PosicaoMovInterna::cancelada)
        AbortaComMsg("Indisponível para movimentação Cancelada.");
    const QString gerado = GerarArquivoMovInterna(*movimento);
    if (gerado.isEmpty())
        AbortaComMsg("A movimentação não tem itens lançados no estoque.");
    // The copy gets the name that the recipient goes by, and the generic file is then removed.
    const QString arquivo = PastaTemp() + nomeDeEnvio(banco, *movimento);
    GravaArquivo(arquivo, LeArquivo(gerado));
    deleteFile2(gerado);
    if (cnpjDaEmpresa().isEmpty())
        AbortaComMsg(
            "O CNPJ da filial de origem não está informado no Config do Sistema.\nEntrar em contato com Suporte Técnico.");

    const StatusEmCurso status("Aguarde, enviando arquivo...");
    const auto desconecta = qScopeGuard(DesconectaFTP);
    if (EnviaArquivosFTP({arquivo}, PastaFTPCliente(cnpjDaEmpresa()) + "/movint"))
        return true;
    // A failed transfer is told and answered with false, while the refusals above end the
    // operation.
    MsgAtencao("Não foi possível enviar o arquivo.\n" + UltimaFalhaFTP());
    return false;
}

void CarregaArquivoMovInterna(Banco& banco, MovInterna& movimento, const QString& arquivo)
{
    importa(banco, movimento,
            leItens(LeLinhas(arquivo), {.separador = u'|', .quant = 4, .unitario = 3, .grade = 1, .cor = 2}));
}

// The settings' CNPJ makes the folder, and the person and type make the file name.
// `ImportaPedidoDoParceiro` does not repeat these checks, so they must come before it.
void ConferePedidoDoParceiro(const MovInterna& movimento)
{
    if (cnpjDaEmpresa().isEmpty())
        AbortaComMsg("Não foi encontrada configuração do CNPJ de integração do FTP.\nPor favor contacte o suporte.");
    if (movimento.resp == 0)
        AbortaComMsg("Código do cliente não informado.");
    if (movimento.tipo.codigo == 0)
        AbortaComMsg("Por favor informe o movimento interno.");
}

void ImportaPedidoDoParceiro(Banco& banco, MovInterna& movimento, const QString& pedido)
{
    if (soNumero(pedido).isEmpty())
        AbortaComMsg("Número do pedido não informado!");
    const auto associadas = AbreTela(TelaAssociaProdutos{
        .parceiro = movimento.resp, .linhas = recebePedido(nomeDoPedido(banco, movimento, pedido))});
    // Closing the screen without an answer leaves the lines and the note as they were.
    if (!associadas)
        return;
    // The linked lines come back separated by semicolons, with the product first, and have no size
    // or colour. The note is replaced only after the import went through.
    importa(banco, movimento, leItens(*associadas, {.separador = u';', .quant = 2, .unitario = 3}));
    movimento.obs = "Doc. de Origem: " + pedido + ".";
}
