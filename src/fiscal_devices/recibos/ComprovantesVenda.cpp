/*
 * Prints the papers that go with a sale: quotation, exchange receipt, kitchen order, delivery note
 * and store credit balance. The balance comes from the payment in `caixa`; the others look the
 * sale up by number in the off-line store. Quotation and exchange receipt merge equal lines
 * through `itensAgrupados`, while the kitchen order keeps them apart. Kitchen order and delivery
 * note may go to the fiscal printer; the rest are written to the receipt printer.
 */
#include "fiscal_devices/recibos/ComprovantesVenda.h"

#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/Operador.h"
#include "core/PrecoUnitario.h"
#include "core/Sessao.h"
#include "core/fiscal/CStat.h"
#include "fiscal_devices/ecf/TextoEcf.h"
#include "fiscal_devices/recibos/ComprovanteOuRelatorio.h"
#include "fiscal_devices/recibos/RodapeOrcamento.h"
#include "platform/Formatos.h"
#include "platform/Juncao.h"
#include "platform/Texto.h"

namespace {

constexpr auto registroNaoEncontrado = "Registro não encontrado.";
constexpr auto tituloDosItens = "\nITEM  CODIGO  DESCRICAO\n";

// Both callers run this inside `ComAvisoDeFalha`, so a missing sale ends the receipt with a
// message and not the caller's operation.
VendaDbf exigeVenda(BaseOffLine& dmECF, int codigo)
{
    const auto venda = dmECF.venda.localiza(&VendaDbf::codigo, codigo);
    if (!venda)
        AbortaComMsg(QString("Registro de venda número %1 não encontrado.").arg(codigo));
    return *venda;
}

/// The sale's lines by name, with those of the same product, price and discount added together.
std::vector<ItemDbf> itensAgrupados(BaseOffLine& dmECF, int venda)
{
    // The key also sets the printed order: by name without accents, so that "Á" sorts with "A",
    // then by product, price and discount. Two lines of 2 units at 5.00 become one of 4 units with
    // a subtotal of 20.00, but the same product at 4.50 stays a line of its own.
    std::map<std::tuple<QString, int, Currency, Currency>, ItemDbf> grupos;
    for (const ItemDbf& item : ItensValidos(dmECF.itens.onde(&ItemDbf::nvenda, venda))) {
        const auto [grupo, novo] =
            grupos.try_emplace({RetiraAcentos(item.nome), item.codigo, item.venda, item.descto}, item);
        if (novo)
            continue;
        ItemDbf& soma = grupo->second;
        // Lines of one group may carry different bar codes. Taking the greatest prefers a filled
        // one to an empty one and makes the result independent of the order of the lines.
        soma.ean = std::max(soma.ean, item.ean);
        soma.quant += item.quant;
        // The key keeps the discount of a single line while the sum grows: two lines with -1.00
        // each share the key -1.00 and print a discount of 2.00.
        soma.descto += item.descto;
        soma.subtotal += item.subtotal;
    }
    std::vector<ItemDbf> itens;
    for (const auto& [chave, item] : grupos)
        itens.push_back(item);
    return itens;
}

// A negative `descto` is a discount, a positive one a surcharge, and zero prints nothing. Two
// units at 10.00 with -1.50 end in "x 10.00 - 1.50 = 18.50"; `abs` keeps the sign from appearing
// twice.
QString contaDoItem(const ItemDbf& item)
{
    const QString ajuste = item.descto == 0 ? "" : (item.descto > 0 ? " + " : " - ") + CurrToStr2(item.descto.abs());
    return " x " + TextoDoUnitario(item.venda) + ajuste + " = " + CurrToStr2(item.subtotal);
}

void escreveItens(BaseOffLine& dmECF, int venda, bool comPrecos)
{
    ImprimeLinhaSeparadora('-');
    int numero = 0;
    // The numbers count the merged lines as printed, so they can differ from the item numbers of
    // the sale. Without `comPrecos` the quantity stands alone, which keeps prices off the exchange
    // receipt.
    for (const ItemDbf& item : itensAgrupados(dmECF, venda)) {
        EscreveLinhaComprovante(LinhaDoItem(++numero, item));
        EscreveLinhaComprovante("  " + CurrToStr2(item.quant, 3) + (comPrecos ? contaDoItem(item) : ""));
    }
}

// Customer, seller and shop are looked up independently, and one that isn't found just leaves its
// line out.
void escrevePartesDaTroca(BaseOffLine& dmECF, const VendaDbf& venda)
{
    const auto escreve = [](const QString& rotulo, int codigo, const QString& nome) {
        EscreveLinhaComprovante(rotulo + QString::number(codigo) + ". " + nome);
    };
    ImprimeLinhaSeparadora('-');
    if (const auto cliente = dmECF.cliente.localiza(&ClienteDbf::codigo, venda.resp))
        escreve("Cliente.: ", cliente->codigo, cliente->nome);
    if (const auto vendedor = dmECF.funario.localiza(&CodigoNomeDbf::codigo, venda.vendor))
        escreve("Vend.: ", vendedor->codigo, vendedor->nome);
    if (const auto loja = dmECF.filiais.localiza(&FilialDbf::codigo, CodFilialAtual()))
        escreve("Loja: ", loja->codigo, loja->fantasia);
}

/// From the off-line store, or else from the server; nothing for an unknown customer.
std::optional<QString> nomeDoCliente(Caixa& caixa, int codigo)
{
    if (const auto cliente = caixa.dmECF.cliente.localiza(&ClienteDbf::codigo, codigo))
        return cliente->nome;
    // Off line, a customer missing from the local store counts as unknown. The delivery note then
    // aborts, while the credit balance falls back on the name it carries.
    if (!EstaOnLine())
        return std::nullopt;
    const Celula nome = caixa.banco.escalar("SELECT nome FROM cliente WHERE codigo = $1", {codigo});
    return nome.nulo() ? std::nullopt : std::optional(nome.texto());
}

/// By the customer's note whoever loads or serves tells his goods from the next one's: the till has numbers of its own.
QString notaDaVenda(const VendaDbf& venda)
{
    // A note counts as issued when it was authorised or went out in contingency. With another
    // status the text is empty, and the kitchen order leaves its line out.
    const bool emitida = CStatAutorizado(venda.nfce_cstat) || venda.nfce_cstat.trimmed() == cStatContingencia;
    return emitida ? QString("NFC-e %1, série %2").arg(venda.nfce_num).arg(venda.nfce_ser) : QString();
}

QStringList linhasDaCozinha(BaseOffLine& dmECF, int codigo)
{
    // A missing sale row gives an empty record instead of an abort, so the items can still reach
    // the kitchen.
    const VendaDbf venda = dmECF.venda.localiza(&VendaDbf::codigo, codigo).value_or(VendaDbf());
    QStringList linhas = LinhasDoCliente(dmECF, venda.resp, TextoDoVendedor(dmECF, venda.vendor));
    if (const QString nota = notaDaVenda(venda); !nota.isEmpty())
        linhas << nota;
    linhas << ""
           << "ITEM  CÓDIGO  DESCRIÇÃO" << QString(colunasComprovante, '=');
    int numero = 0;
    // Width 0 makes `LinhaDoItem` stop before the name, which is then appended whole: passed
    // through it, a long name would be cut at the paper's width. Equal items are not merged here.
    for (const ItemDbf& item : ItensValidos(dmECF.itens.onde(&ItemDbf::nvenda, codigo)))
        linhas << LinhaDoItem(++numero, item, 0) + item.nome << "    " + fCurrStr(3, item.quant) + ' ' + item.un;
    return linhas;
}

// Fills each line with as many whole words as fit and keeps the line breaks of the text. The
// strict comparison leaves room for the blank: on 40 columns, a line of 32 takes a word of 7 and
// becomes exactly 40, while a word of 8 starts a new line. A word wider than the paper is left
// whole.
QString entrePalavras(const QString& texto)
{
    QStringList linhas;
    for (const QString& paragrafo : texto.split('\n')) {
        linhas << QString();
        for (const QString& palavra : paragrafo.split(' ')) {
            // Fetched again for each word, because appending to the list changes which line is
            // last and may move the others in memory.
            QString& linha = linhas.last();
            if (linha.isEmpty())
                linha = palavra;
            else if (linha.size() + palavra.size() < colunasComprovante)
                linha += ' ' + palavra;
            else
                linhas << palavra;
        }
    }
    return linhas.join('\n');
}

/// A value that doesn't fit beside its label begins below it, and is broken between words: whoever reads half of a
/// house's number goes to another house.
QString comRotulo(const QString& rotulo, const QString& valor)
{
    // Only the first line of the value has to fit beside the label. On 40 columns "Endereço: "
    // takes 10, so a first line of 30 stays beside it and one of 31 moves below.
    const bool cabe = rotulo.size() + valor.section('\n', 0, 0).size() <= colunasComprovante;
    return (cabe ? rotulo : rotulo.trimmed() + '\n') + entrePalavras(valor);
}

QStringList linhasDaEntrega(const EntregaDbf& entrega, const MovpdvDbf& movimento, const VendaDbf& venda,
                            const QString& nome)
{
    const QString tracos(colunasComprovante, '-');
    // With a fiscal printer the note bears the number of its document, otherwise that of the
    // movement: till 3 and movement 1234 give "03/001234".
    const int documento = movimento.ecfcod > 0 ? movimento.coo : movimento.codigo;
    QStringList linhas{
        "Data/Hora: " + FormataDataHora(entrega.dtstatus),
        "Número: "
            + JuntaPreenchidos({ComZeros(2, movimento.ncaixa) + '/' + ComZeros(6, documento), notaDaVenda(venda)},
                               " - "),
        tracos,
        comRotulo("Nome: ", nome),
        comRotulo("Bairro: ", entrega.bairro),
        comRotulo("Endereço: ", entrega.endereco),
        comRotulo("Telefone(s): ", JuntaPreenchidos({entrega.tel1, entrega.tel2}, " - ")),
        comRotulo("Referência: ", entrega.referencia),
        comRotulo("Complemento: ", entrega.complemento),
        tracos,
        comRotulo("Carregamento: ", entrega.refcia),
    };
    // The other fields print their label even when empty; a blank remark is left out together with
    // its label.
    if (!entrega.obs.trimmed().isEmpty())
        linhas << " " << comRotulo("Observação: ", entrega.obs);
    return LinhasDeComprovante(linhas.join('\n'));
}

void ImprimeListaComprovante(const QString& titulo, const QStringList& linhas)
{
    AbreComprovante(titulo, Cabecalho::DaLoja);
    EscreveLinhaComprovante(linhas.join('\n'));
    ConcluiComprovante();
}

} // namespace

void ImprimeOrcamentoVenda(Caixa& caixa, int venda, const DebitoDoCliente& debito)
{
    // Required outside `ComAvisoDeFalha`, so a missing movement ends the caller's operation too,
    // instead of becoming a warning here.
    const MovpdvDbf movimento = ExigeMovimento(caixa.dmECF, venda, registroNaoEncontrado);
    ComAvisoDeFalha("Falha na emissão do comprovante de venda.", [&] {
        AbreComprovante("ORÇAMENTO DE VENDA No " + ComZeros(2, movimento.ncaixa) + '-' + ComZeros(6, venda),
                        Cabecalho::DaLoja);
        ImprimeLinhaSeparadora('-');
        EscreveLinhaCentralizada("NÃO É DOCUMENTO FISCAL - NÃO É VÁLIDO");
        EscreveLinhaCentralizada("COMO RECIBO - NÃO COMPROVA PAGAMENTO");
        ImprimeLinhaSeparadora('-');
        EscreveLinhaComprovante(tituloDosItens + QString("QUANT. x UNITARIO = SUBTOTAL"));
        escreveItens(caixa.dmECF, venda, true);
        ImprimeRodapeOrcamento(caixa, exigeVenda(caixa.dmECF, venda), debito);
        ConcluiComprovante();
        // The balance belongs to the sale in progress, so reprinting an earlier one must not bring
        // it out. Printing it also clears it, and a second copy of the same quotation comes
        // without it.
        if (venda == caixa.venda.numero && caixa.pagamento.saldoCredito.valor > 0)
            ImprimeComprovanteSaldoCredito(caixa);
    });
}

void ImprimeComprovanteTroca(Caixa& caixa, int venda)
{
    const MovpdvDbf movimento = ExigeMovimento(caixa.dmECF, venda, registroNaoEncontrado);
    ComAvisoDeFalha("Falha na emissão do comprovante de troca.", [&] {
        AbreComprovante("COMPROVANTE PARA TROCA Cx: " + ComZeros(2, movimento.ncaixa) + " No.: " + ComZeros(6, venda),
                        Cabecalho::DaLoja);
        EscreveLinhaCentralizada(LerConfig("PdvMsgTroca"));
        EscreveLinhaComprovante(tituloDosItens + QString("QUANT."));
        escreveItens(caixa.dmECF, venda, false);
        escrevePartesDaTroca(caixa.dmECF, exigeVenda(caixa.dmECF, venda));
        ConcluiComprovante(NomeUsuarioLogado());
    });
}

void ImprimeComprovanteCozinha(Caixa& caixa, int venda)
{
    ComAvisoDeFalha("Falha na emissão do comprovante da Cozinha.", [&] {
        // The setting made here lasts beyond this order. It is undone after `ComAvisoDeFalha` has
        // returned and not inside it, so that a failed order doesn't leave later receipts with the
        // kitchen's setting.
        ConfiguraImpressoraComprovante(true);
        ExigeMovimento(caixa.dmECF, venda, "Registro de cozinha não encontrado.\nNão é possível emitir a devolução.");
        const QString titulo = QString("             COMPROVANTE DE COZINHA [%1]").arg(venda);
        const ComprovanteOuRelatorio pedido{.titulo = titulo, .cabecalho = Cabecalho::Nenhum, .abertura = {titulo}};
        pedido.imprime(caixa, linhasDaCozinha(caixa.dmECF, venda));
    });
    ConfiguraImpressoraComprovante();
}

void ImprimeComprovanteEntrega(Caixa& caixa, int venda, std::optional<EntregaDbf> corrigida)
{
    Protege([&] {
        // A corrected delivery handed in by the caller takes the place of the stored one.
        const auto entrega = corrigida ? corrigida : caixa.dmECF.entrega.localiza(&EntregaDbf::nvenda, venda);
        const auto movimento = caixa.dmECF.movpdv.localiza(&MovpdvDbf::codigo, venda);
        // Without a delivery there is no name either, so the test of `nome` below also covers
        // `entrega`, which is dereferenced after it.
        const auto nome = entrega ? nomeDoCliente(caixa, entrega->resp) : std::nullopt;
        const auto registro = caixa.dmECF.venda.localiza(&VendaDbf::codigo, venda);
        if (!nome || !movimento || !registro)
            AbortaComMsg("Registro do Serviço de Entrega para emissão não encontrado.");
        const QString titulo = "*** SERVIÇO DE ENTREGA ***";
        const QStringList linhas = linhasDaEntrega(*entrega, *movimento, *registro, *nome);
        if (caixa.ecf.EcfDesligado)
            ImprimeListaComprovante(titulo, linhas);
        else
            ExigeImpresso(ImprimeListaGerencialEcf(caixa, " \n" + titulo, linhas));
    });
}

void ImprimeComprovanteSaldoCredito(Caixa& caixa)
{
    // Taken out of the payment before printing, so the balance is offered once: after a failure
    // here it is gone from `caixa`, and a further call would find an empty credit.
    const CreditoVenda saldo = std::exchange(caixa.pagamento.saldoCredito, {});
    Protege([&] {
        const QString nome = nomeDoCliente(caixa, saldo.cliente).value_or(saldo.nomeCliente);
        AbreComprovante("COMPROVANTE DE SALDO DE CRÉDITO", Cabecalho::DaLoja);
        EscreveLinhaComprovante('\n' + QString::number(saldo.cliente) + '.' + nome);
        ImprimeLinhaSeparadora('-');
        EscreveLinhaComprovante("Núm. CREDITO        VALOR RESTANTE(R$)");
        ImprimeLinhaSeparadora('-');
        EscreveLinhaComprovante(QString::number(saldo.numero) + QString(19, ' ') + CurrToStr2(saldo.valor));
        ConcluiComprovante(NomeUsuarioLogado());
    });
}
