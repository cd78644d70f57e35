/*
 * Checks orders of external position against stock, customer credit, payment plan and minimum
 * values, and saves the clean ones as open. ConfirmaExternos drives the run: it deletes the old
 * report, passes the orders one by one to GeraPedido and finally shows the report or a message.
 * GeraPedido gives each order its own transaction, so those already confirmed stay so when a later
 * one fails. The report file doubles as shared state, since its existence means that a restriction
 * was found. The store of an external order can also be changed here, under the same reservation.
 */
#include "billing/PedidosExternos.h"

#include "billing/PedidosEmLote.h"
#include "core/ArquivoDeTexto.h"
#include "core/Configuracao.h"
#include "core/EmTransacao.h"
#include "core/Especie.h"
#include "core/Operador.h"
#include "core/Sessao.h"
#include "finance/Credito.h"
#include "platform/Arquivos.h"
#include "platform/Texto.h"
#include "sales/Carga.h"
#include "sales/FaltaDeEstoque.h"
#include "sales/Pedido.h"
#include "sales/pedido/ItensDoPedido.h"
#include "sales/pedido/Lancamento.h"

namespace {

// A condition already worked out, with the text to show if it holds.
struct Restricao {
    bool existe;
    const char* texto;
};

// Keeps the texts in the order given. The conditions are worked out while the list is built, so a
// restriction found early does not spare the queries of the later ones.
QStringList existentes(std::initializer_list<Restricao> restricoes)
{
    QStringList textos;
    for (const Restricao& restricao : restricoes) {
        if (restricao.existe)
            textos << restricao.texto;
    }
    return textos;
}

bool faltaEstoque(Banco& banco, tve_Venda& pedido)
{
    using enum LugarDoEstoque;
    // When both settings are on, `AtPedDep` wins and the warehouse alone is looked at.
    const LugarDoEstoque lugar = tConfig::AtPedDep() ? Deposito : tConfig::EstEstoqueDeposito() ? Ambos : Loja;
    // The stock is not even read unless the configuration forbids selling below zero.
    return tConfig::AtImpedirVndEstNeg() && !ve_CheckEstoqueDoDavPre(banco, pedido, lugar, false);
}

QStringList restricoesDoCliente(Banco& banco, const tve_Venda& pedido)
{
    const CreditoCliente credito = ChecaCreditoCliente(banco, pedido.pessoa.codigo);
    // An outside seller's customer without a limit may owe nothing.
    const bool semLimite = pedido.pessoa.limite <= 0 && credito.aberto() + pedido.total > 0;
    // Paying in cash lifts the credit limit, but not overdue debt or a block. With a limit of 0,
    // nothing open and an order of 50, `semLimite` holds, as 50 is above 0. Returned cheques count
    // against plans that accept cheque or `cc`.
    return existentes({
        {credito.vencido > 0, "Débito Vencido"},
        {!SomenteDinheiro(pedido) && (semLimite || credito.excede(pedido.total)), "Limite de Crédito do Cliente"},
        {credito.chequesDevolvidos > 0 && (pedido.plano.ch || pedido.plano.cc), "Cheque Devolvido"},
        {pedido.pessoa.bloqueado, "Cliente Bloqueado"},
    });
}

QStringList restricoesDoPlano(const tve_Venda& pedido)
{
    // An order without a plan has nothing to be compared with, and passes.
    if (pedido.plano.codigo <= 0)
        return {};
    // Boleto and `cc` are both allowed by the plan's single `cc` flag. The plan's number of
    // instalments is still accepted: with 3 in the plan, 3 pass and 4 do not.
    return existentes({
        {(pedido.pagtoBo || pedido.pagtoCc) && !pedido.plano.cc, "Forma de Pagamento inválida (Carteira ou Boleto)"},
        {pedido.pagtoCh && !pedido.plano.ch, "Forma de Pagamento inválida (Cheque)"},
        {pedido.nParcelas > pedido.plano.nParcelas, "Número de Parcelas acima do Permitido."},
    });
}

QStringList restricoesDeValor(Banco& banco, const tve_Venda& pedido)
{
    // The minimums are those of the order's own store. If it cannot be loaded, a default one
    // stands in and the check goes on.
    const tMdlFilial filial = CarregaFilial(banco, pedido.codFil).value_or(tMdlFilial());
    const auto abaixo = [&](const QString& especie, Currency minimo, int parcelas) {
        return ExigeValorMinimo(especie) && !ParcelaAtinge(minimo, pedido.total, parcelas);
    };
    const int parcelas = pedido.nParcelas;
    // Each form marked on the order is tested with the whole total, so an order with several forms
    // can get several texts. Credit is tested as one instalment: an order in 6 passes 6 for the
    // other forms and 1 here.
    return existentes({
        {pedido.pagtoBo && abaixo(Especie::boleto, filial.valorMinBO, parcelas),
         "Valor abaixo do mínimo configurado para pedidos em Boleto."},
        {pedido.pagtoCc && abaixo(Especie::carteira, filial.valorMinCC, parcelas),
         "Valor abaixo do mínimo configurado para pedidos em Carteira."},
        {pedido.pagtoCh && abaixo(Especie::cheque, filial.valorMinCH, parcelas),
         "Valor abaixo do mínimo configurado para pedidos em Cheque."},
        {pedido.pagtoCt && abaixo(Especie::cartao, filial.valorMinCT, parcelas),
         "Valor abaixo do mínimo configurado para pedidos em Cartão."},
        {pedido.pagtoCr && abaixo(Especie::credito, filial.valorMinCR, 1),
         "Valor abaixo do mínimo configurado para pedidos em Crédito."},
    });
}

void registra(const QString& linha)
{
    const QString titulo = "Pedidos Externos com restrição na Confirmação.";
    // The heading is written with the first restriction of a run. Creating the file any earlier
    // would make ConfirmaExternos report restrictions where there are none.
    if (!QFileInfo::exists(ArquivoDeRestricoes()))
        GravaLinhas(ArquivoDeRestricoes(), {titulo, QString(titulo.size(), u'='), QString()});
    AcrescentaArquivo(ArquivoDeRestricoes(), Para1252(QString(linha + "\r\n")));
}

/// False when a clean order could not be saved, which the operator is told.
bool GeraPedido(Banco& banco, int venda, bool soVerifica)
{
    // A mere check reads from a snapshot and reserves nothing, so it does not hold up whoever is
    // working on the orders.
    Transacao transacao(banco, soVerifica ? Transacao::Modo::Retrato : Transacao::Modo::Escrita);
    // Must come before the loading, or the order could change between the test of its position and
    // its saving.
    if (!soVerifica)
        ReservaPedido(banco, venda);
    tve_Venda pedido = vnd_CarregaVenda(banco, venda);
    // Someone may have confirmed the order since it was listed. It is then passed over, which does
    // not count as a failure.
    if (pedido.posicao != PosicaoPedido::externo)
        return true;
    // Position, user and total are set ahead of the checks, which thus judge the order as it would
    // be saved. When only checking, this changes no more than the copy in memory.
    pedido.posicao = PosicaoPedido::aberto;
    pedido.codUser = CodUsuarioLogado();
    vnd_TotalizaVenda(pedido);

    const QStringList restricoes = checaRestricao(banco, pedido);
    if (!restricoes.isEmpty())
        registra("Pedido n° " + ComZeros(6, pedido.codOff) + " - " + pedido.pessoa.nome + " - "
                 + restricoes.join(u'/'));
    // A restricted order also answers true: it is told in the report, and leaves here before
    // anything is saved.
    if (soVerifica || !restricoes.isEmpty())
        return true;
    const QString falha =
        "Falha ao gerar o Pedido n° " + QString::number(pedido.codOff) + " de " + pedido.pessoa.nome + ".";
    // The saving alone is guarded. An error while loading or checking goes up to the caller and
    // ends the run.
    try {
        vnd_GravaPedido(banco, pedido);
        transacao.confirma();
        return true;
    } catch (const ConexaoPerdida&) {
        // Without a connection the remaining orders could not be saved either, so this ends the
        // run instead of being told as the failure of one order.
        throw;
    } catch (const Erro& erro) {
        MsgAtencao(falha + "\n" + erro.mensagem());
    } catch (const Abortado&) {
        // Its reason was told already.
        MsgAtencao(falha);
    }
    return false;
}

} // namespace

// Takes the order by value: the stock check receives it as changeable, and what it might alter
// must not reach the order that GeraPedido saves. The groups are all checked, so the operator
// learns of every restriction found at once.
QStringList checaRestricao(Banco& banco, tve_Venda pedido)
{
    const bool semGrade = !ItensSemGrade(banco, pedido).isEmpty();
    return existentes({{semGrade, "Item sem Grade/Cor"}, {faltaEstoque(banco, pedido), "Saldo em Estoque"}})
        + restricoesDoCliente(banco, pedido) + restricoesDoPlano(pedido) + restricoesDeValor(banco, pedido);
}

QString ArquivoDeRestricoes()
{
    // The name is the same for each run, which is why a run has to delete the file before it
    // starts.
    return PastaTemp() + "Restrição de Pedidos.txt";
}

void ConfirmaExternos(Banco& banco, const QList<int>& vendas, bool soVerifica)
{
    if (vendas.isEmpty())
        AbortaComMsg("Registro de Pedido de Venda Externo não encontrado.");
    const QString pergunta = soVerifica
        ? "Este procedimento apenas verifica as restrições contidas em Pedidos de Vendas Externas, sem confirmação dos mesmos.\nDeseja continuar?"
        : "Este procedimento confirma os Pedidos de Vendas Externos, caso não haja restrição.\n"
          "Obs.: O processo não poderá ser desfeito.\n\nDeseja continuar?";
    const qsizetype mudam = soVerifica ? 0 : vendas.size();
    if (!PerguntaSimNao(pergunta + "\n\nQt. Pedidos: " + QString::number(vendas.size()), mudam))
        return;

    // Done after the question, so that answering no keeps the previous report. Left in place, the
    // old file would receive the new lines and be shown even after a clean run.
    deleteFile2(ArquivoDeRestricoes());
    bool semFalhas = true;
    {
        const StatusEmCurso status("Aguarde...");
        for (qsizetype i = 0; i < vendas.size(); ++i) {
            // Multiplies before dividing, as whole numbers would otherwise give 0 until the end: 3
            // orders show 33, 66 and 100.
            const int percentual = int((i + 1) * 100 / vendas.size());
            MsgStatus(QString::number(percentual) + "% Concluído...", percentual);
            // `&=` still makes the call after an earlier failure, so the remaining orders get
            // their turn.
            semFalhas &= GeraPedido(banco, vendas[i], soVerifica);
        }
    }
    // The report takes the place of the success message. When a saving failed and nothing was
    // restricted, no closing message follows, since GeraPedido told the failure already.
    if (QFileInfo::exists(ArquivoDeRestricoes()))
        AbreArquivoDeTexto(ArquivoDeRestricoes());
    else if (soVerifica)
        Alo("Verificação concluída com sucesso.\nNão há registro de restrição nos Pedidos Externos listados.");
    else if (semFalhas)
        Alo("Processo concluído com éxito.");
}

Sql FiliaisDePedido()
{
    return "filiais.codigo > 0";
}

void AlteraFilialPedExterno(Banco& banco, int venda, int filial)
{
    if (!PerguntaSimNao("Confirma alteração?"))
        return;
    // Declared outside the transaction so that the outcome can be told once it has ended.
    bool alterou = false;
    EmTransacao(banco, [&] {
        const StatusEmCurso status("Aguarde...");
        // The same reservation as in GeraPedido, so a confirmation and a change of store wait for
        // each other.
        ReservaPedido(banco, venda);
        // The position is tested in the update itself: an order confirmed in the meantime is no
        // longer 'X', no row changes, and the operator is told why.
        alterou = banco.ExecutaSQL("UPDATE venda v SET codfil = $2 FROM at_pedido p "
                                   "WHERE v.codigo = $1 AND p.codigo = v.codigo AND p.posicao = 'X'",
                                   {venda, filial});
        // Advanced in the same transaction, so that the new store and the new version become
        // visible together.
        AvancaVersao(banco, TipoDeDocumento::Pedido, {venda});
    });
    if (alterou)
        Alo("Alteração realizada com sucesso.");
    else
        MsgAtencao("Não foi possível efetuar a solicitação.\nA alteração está disponível somente para Pedido Externo.");
}
