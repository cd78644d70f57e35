#include "billing/Faturamento.h"

#include "billing/AcoesDoPedido.h"
#include "billing/NFeDoPedido.h"
#include "core/Configuracao.h"
#include "core/Consumidor.h"
#include "core/EmTransacao.h"
#include "core/Operador.h"
#include "core/ParteDaTransacao.h"
#include "core/Sessao.h"
#include "finance/boleto/Boletos.h"
#include "nfe/envio/ArquivoNFe.h"
#include "nfe/envio/Danfe.h"
#include "nfe/envio/Envio.h"
#include "nfe/envio/NotaEmEnvio.h"
#include "platform/Arquivos.h"
#include "sales/Carga.h"
#include "sales/FormasPrevistas.h"
#include "sales/ProducaoDaVenda.h"
#include "sales/pedido/Fechamento.h"
#include "sales/pedido/Impressos.h"
#include "sales_list/RelatoriosDaLista.h"
#include "stock/Lancamento.h"

namespace {

constexpr std::chrono::seconds pausaEntreVias{1};

/// Names those that do not fit their invoice.
QStringList relacoesAlemDaNota(const QList<PedidoDoLote>& pedidos)
{
    QList<PedidoDoLote> comMaisMercadorias, comMenos, maisCaros;
    for (const PedidoDoLote& pedido : pedidos) {
        if (pedido.retidoPelaNota())
            (pedido.alemDaNota ? comMaisMercadorias : pedido.aquemDaNota ? comMenos : maisCaros) << pedido;
    }
    return {RelacaoDePedidos(
                "Pedidos com mais mercadorias que a sua NF-e, que ficaram como estavam:", comMaisMercadorias, true),
            RelacaoDePedidos(
                "Pedidos com menos mercadorias que a sua NF-e, ainda não autorizada, que ficaram como estavam:",
                comMenos, true),
            RelacaoDePedidos("Pedidos que cobram mais do que a sua NF-e declara, que ficaram como estavam:", maisCaros,
                             true)};
}

/// Names those whose debt was agreed anew in the statement.
QString relacaoSemDebito(QList<PedidoDoLote> pedidos)
{
    pedidos.removeIf([](const PedidoDoLote& pedido) { return !pedido.debitoCancelado; });
    return RelacaoDePedidos("Pedidos não cobrados de novo, porque um supervisor cancelou o seu débito no extrato:",
                            pedidos);
}

bool cobraAoFaturar(const tve_Venda& pedido)
{
    return pedido.tipo != TipoPedido::bonificacao && pedido.pessoa.codigo != consumidorSemCadastro
        && (pedido.pagtoCc ? tConfig::EcfEmitirCarne() : pedido.pagtoBo);
}

/// Whether all that the customer pays for the order will be evened out to its invoice.
bool cobrancaSegueANota(Banco& banco, int venda)
{
    if (!tConfig::ParcelasSeguemNFe())
        return false;
    const tve_Venda pedido = vnd_CarregaVenda(banco, venda);
    const auto aPrazo = [](const QString& especie) {
        return especie == Especie::boleto || especie == Especie::carteira;
    };
    if (pedido.entrada != 0 || !std::ranges::all_of(EspeciesPrevistas(pedido), aPrazo)
        || ConteudoDosPedidos(banco, {venda})[venda].servicos)
        return false;
    const QList<ReceberDoPedido> recebiveis = RecebiveisDoPedido(banco, venda);
    if (recebiveis.isEmpty())
        return cobraAoFaturar(pedido) && !DebitoCanceladoNoExtrato(banco, venda);
    return std::ranges::all_of(recebiveis, [&](const ReceberDoPedido& receber) {
        return receber.emCarteira() && !receber.teveBaixa() && !ReceberPossuiBoleto(banco, receber.codigo);
    });
}

void confereReducao(Banco& banco, QList<PedidoDoLote> pedidos, Currency reducao)
{
    if (reducao < 0 || reducao >= 100)
        AbortaComMsg("A Redução deve ser de 0 a menos de 100%.");
    if (reducao == 0)
        return;
    pedidos.removeIf([&](const PedidoDoLote& pedido) {
        return !pedido.faturavel() || !pedido.levaNFe() || pedido.nota != 0 || pedido.tipo == TipoPedido::bonificacao
            || cobrancaSegueANota(banco, pedido.codigo);
    });
    if (!pedidos.isEmpty()) {
        AbortaComMsg(RelacaoDePedidos(
                         "Com a Redução, a Nota Fiscal destes Pedidos sairia por menos que o valor cobrado:", pedidos)
                     + "\n\nZere a Redução e informe um desconto no próprio Pedido.");
    }
}

/// False when the transmitter gave no answer.
bool enviaNFe(Banco& banco, int nota)
{
    const NotaEmEnvio reserva(banco, nota);
    // Another workstation may have had its answer meanwhile.
    if (!banco.escalar("SELECT nfe_sit FROM fc_nf WHERE codigo = $1", {nota}).texto().trimmed().isEmpty())
        return true;
    const QString arquivo = PastaTemp() + "nf_rom.txt";
    GeraArquivoNFeTxt(banco, nota, arquivo);
    bool respondeu = true;
    EnviaNFeUniNFe(banco, nota, arquivo, {.semResposta = [&] { respondeu = false; }});
    return respondeu;
}

/// False when the transmitter gave no answer.
bool emiteNFe(Banco& banco, const PedidoDoLote& pedido, Currency reducao)
{
    if (!pedido.levaNFe() || pedido.nfeAutorizada())
        return true;
    // Again, for an order changed since the run began.
    confereReducao(banco, {pedido}, reducao);
    bool respondeu = true;
    if (const int nota = GerarNfe(banco, pedido.codigo, false, reducao))
        Protege([&] { respondeu = enviaNFe(banco, nota); });
    return respondeu;
}

/// Each order that still needs its NF-e would wait for the transmitter again.
bool seguemSemTransmissor(Banco& banco, const QList<int>& restantes)
{
    const auto esperariam = std::ranges::count_if(LePedidosDoLote(banco, restantes), [](const PedidoDoLote& pedido) {
        return pedido.faturavel() && pedido.levaNFe() && !pedido.nfeAutorizada() && !pedido.retidoPelaNota();
    });
    if (esperariam == 0)
        return true;
    MsgStatus({});
    return PerguntaDefNao(QString("O transmissor de NF-e não respondeu.\nPedidos que ainda dependem dele: %1.\n\n"
                                  "Deseja continuar o faturamento?")
                              .arg(esperariam));
}

/// "Concluído.", unless one of the texts says what was left undone.
void informaDesfecho(QStringList pendencias, const QString& proximoPasso = {})
{
    pendencias.removeAll(QString());
    if (pendencias.isEmpty())
        Alo("Concluído." + proximoPasso);
    else
        MsgAtencao((pendencias << proximoPasso.trimmed()).join("\n\n").trimmed());
}

void informaDesfechoDoFaturamento(const QList<PedidoDoLote>& pedidos)
{
    QList<PedidoDoLote> naoFaturados, semNFe;
    for (const PedidoDoLote& pedido : pedidos) {
        if (pedido.retidoPelaNota())
            continue;
        if (pedido.posicao != PosicaoPedido::faturado)
            naoFaturados << pedido;
        else if (pedido.levaNFe() && !pedido.nfeAutorizada())
            semNFe << pedido;
    }
    const bool faltaBoleto = std::ranges::any_of(pedidos, [](const PedidoDoLote& pedido) {
        return pedido.faltaBoleto && pedido.posicao == PosicaoPedido::faturado;
    });
    informaDesfecho(relacoesAlemDaNota(pedidos)
                        << RelacaoDePedidos("Pedidos que não foram faturados:", naoFaturados, true)
                        << RelacaoDePedidos("Pedidos faturados que ficaram sem NF-e autorizada:", semNFe)
                        << relacaoSemDebito(pedidos),
                    faltaBoleto ? "\nOs boletos ainda não foram gerados. Para gerá-los e imprimi-los use Ctrl+P." : "");
}

void imprimeNotaOuPedido(Banco& banco, const PedidoDoLote& pedido, const ViasDoFaturamento& vias,
                         const DestinoImpressao& destino)
{
    if (pedido.nfeAutorizada()) {
        for (int via = 0; via < std::max(1, vias.notaFiscal); ++via)
            EmitirDANFE(banco, pedido.chave, {.visualizar = false, .imprimir = true, .impressora = destino.impressora});
    } else {
        for (int via = 0; via < vias.outros; ++via)
            ImprimePedido(banco, pedido.codigo, false, destino);
    }
}

void imprimeBoletos(Banco& banco, const tve_Venda& pedido, const DestinoImpressao& destino)
{
    tBoletos boletos(banco);
    // Reserved, or two workstations could each register a boleto for one receivable.
    EmTransacao(banco, [&] {
        ReservaPedido(banco, pedido.codigo);
        boletos.GeraBoletosProcesso(pedido.pessoa.atBanco, pedido.codigo);
    });
    boletos.ImprimeBoletos(false, destino);
}

void imprimeCobranca(Banco& banco, const tve_Venda& pedido, const ViasDoFaturamento& vias,
                     const DestinoImpressao& destino)
{
    if (pedido.tipo == TipoPedido::bonificacao)
        return;
    if (pedido.pagtoBo) {
        for (int via = 0; via < std::max(1, vias.boleto); ++via) {
            Aguarda(pausaEntreVias);
            imprimeBoletos(banco, pedido, destino);
        }
    } else if (pedido.pagtoCc && tConfig::EcfEmitirCarne()) {
        for (int via = 0; via < vias.carne; ++via) {
            Aguarda(pausaEntreVias);
            ImprimeCarneDaVenda(banco, pedido.codigo, false, destino);
        }
    }
}

/// The species of the one payment row that closes the order; empty when a person must close it.
QString especieDoFechamento(Banco& banco, const tve_Venda& pedido)
{
    const QStringList especies = EspeciesPrevistas(pedido);
    if (pedido.tipo == TipoPedido::bonificacao || especies.size() != 1)
        return {};
    if (pedido.pagtoDn)
        return Especie::dinheiro;
    const bool alguemDeve =
        pedido.pessoa.codigo != consumidorSemCadastro || !RecebiveisDoPedido(banco, pedido.codigo).isEmpty();
    return (pedido.pagtoBo || pedido.pagtoCc) && alguemDeve ? Especie::carteira : QString();
}

/// False for an order that changed since it was listed, or is no longer billed, and for one that the operator did not
/// close.
bool fechaPedido(Banco& banco, const PedidoDoLote& listado)
{
    const int venda = listado.codigo;
    const bool produz = ConfigLigada("Ecf_ProdAuto");
    if (produz)
        est_EsperaProdutos(banco, ProdutosDaVenda(vnd_CarregaVenda(banco, venda)));
    tve_Venda pedido;
    EmTransacao(banco, [&] {
        ReservaPedido(banco, venda);
        if (!Protege([&] { listado.versao.confere(banco); }))
            return;
        pedido = vnd_CarregaVenda(banco, venda);
        const QString especie = especieDoFechamento(banco, pedido);
        if (pedido.posicao != PosicaoPedido::faturado || especie.isEmpty())
            return;
        const Currency diferenca = DiferencaParaANota(banco, pedido);
        InserePagtoEspecies(banco, venda, {{especie, pedido.total + diferenca}}, diferenca);
        if (especie == Especie::carteira)
            GravaReceberSeFaltar(banco, pedido);
        if (produz) {
            est_TravaProdutos(banco, ProdutosDaVenda(pedido));
            // As in the closing form, a failure is shown and does not stop it.
            TentaNaTransacao(banco, [&] { ProduzOQueFalta(banco, pedido); });
        }
    });
    if (pedido.posicao != PosicaoPedido::faturado)
        return false;
    if (!especieDoFechamento(banco, pedido).isEmpty())
        return true;
    MsgStatus({});
    const NaFilialDoPedido naFilial(banco, pedido.codFil);
    fecharPed(venda, true);
    return LePedidoDoLote(banco, venda).posicao == PosicaoPedido::fechado;
}

} // namespace

bool FaturaPedido(Banco& banco, int venda)
{
    bool faturavel = false;
    EmTransacao(banco, [&] {
        ReservaPedido(banco, venda);
        const tve_Venda pedido = vnd_CarregaVenda(banco, venda);
        faturavel = pedido.posicao == PosicaoPedido::aberto || pedido.posicao == PosicaoPedido::faturado;
        if (!faturavel)
            return;
        if (cobraAoFaturar(pedido))
            GravaReceberSeFaltar(banco, pedido);
        banco.atualiza("at_pedido", {{"posicao", PosicaoPedido::faturado}, {"dtstatus", Agora()}},
                       {"codigo = $1", {venda}});
    });
    return faturavel;
}

void FaturaPedidos(Banco& banco, const QList<int>& vendas, Currency reducao, const AndamentoDoLote& andamento)
{
    confereReducao(banco, LePedidosDoLote(banco, vendas), reducao);
    const auto rele = [&](int indice) {
        const PedidoDoLote pedido = LePedidoDoLote(banco, vendas[indice]);
        if (andamento)
            andamento(indice, pedido);
        return pedido;
    };
    bool perguntou = false;
    Protege([&] {
        for (int i = 0; i < vendas.size(); ++i) {
            const StatusEmCurso status("Aguarde...");
            const bool faturado = !LePedidoDoLote(banco, vendas[i]).retidoPelaNota() && FaturaPedido(banco, vendas[i]);
            if (const PedidoDoLote pedido = rele(i); faturado) {
                const bool respondeu = emiteNFe(banco, pedido, reducao);
                rele(i);
                if (!respondeu && !std::exchange(perguntou, true) && !seguemSemTransmissor(banco, vendas.mid(i + 1)))
                    break;
            }
        }
    });
    if (!banco.conectado())
        throw Abortado();
    informaDesfechoDoFaturamento(LePedidosDoLote(banco, vendas));
}

void ImprimeFaturamento(Banco& banco, const QList<int>& vendas, const ViasDoFaturamento& vias)
{
    QList<PedidoDoLote> pedidos = LePedidosDoLote(banco, vendas);
    pedidos.removeIf([](const PedidoDoLote& pedido) { return pedido.posicao == PosicaoPedido::cancelado; });
    QList<PedidoDoLote> semNFe;
    std::ranges::copy_if(pedidos, std::back_inserter(semNFe), [](const PedidoDoLote& pedido) {
        return pedido.tipo != TipoPedido::bonificacao && pedido.levaNFe() && !pedido.nfeAutorizada();
    });
    if (!semNFe.isEmpty())
        AbortaComMsg(RelacaoDePedidos("Há registro de Pedido Faturado sem Nota Fiscal vinculada.", semNFe));

    enum { geral, soPedidos, soCobranca };
    const auto opcao = EscolheOpcao(
        {.titulo = "Opções para Impressão",
         .opcoes = {"&1.Geral", "&2.Pedidos (NF)", tConfig::EcfEmitirCarne() ? "&3.Boletos/Carnês" : "&3.Boletos"},
         .padrao = geral});
    if (!opcao)
        AbortaComMsg("Opção inválida ou não informada.");
    const DestinoImpressao destino = EscolheImpressora();
    for (const PedidoDoLote& pedido : pedidos) {
        const StatusEmCurso status("Aguarde...");
        if (opcao->indice != soCobranca)
            imprimeNotaOuPedido(banco, pedido, vias, destino);
        if (opcao->indice != soPedidos)
            imprimeCobranca(banco, vnd_CarregaVenda(banco, pedido.codigo), vias, destino);
    }
    Alo("Concluído.");
}

void FechaPedidosEmLote(Banco& banco, const QList<PedidoDoLote>& pedidos)
{
    VerificaAcesso(direitoDeFecharPedidos);
    QList<int> retidos, pulados, fechados;
    for (const PedidoDoLote& pedido : pedidos) {
        const StatusEmCurso status("Aguarde...");
        const bool retido = LePedidoDoLote(banco, pedido.codigo).retidoPelaNota();
        (retido ? retidos : fechaPedido(banco, pedido) ? fechados : pulados) << pedido.codigo;
    }
    const QList<PedidoDoLote> prontos = LePedidosDoLote(banco, fechados);
    QList<PedidoDoLote> semBoleto = prontos;
    semBoleto.removeIf([](const PedidoDoLote& pedido) { return !pedido.faltaBoleto; });
    informaDesfecho(
        relacoesAlemDaNota(LePedidosDoLote(banco, retidos))
        << RelacaoDePedidos("Pedidos que não foram fechados neste lote:", LePedidosDoLote(banco, pulados), true)
        << relacaoSemDebito(prontos)
        << RelacaoDePedidos("Pedidos fechados sem boleto. Para gerá-lo use Ctrl+B em cada um:", semBoleto));
}
