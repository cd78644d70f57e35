#include "pos/itens/Restauracao.h"

#include "core/Operador.h"
#include "fiscal_devices/ecf/Ecf.h"
#include "platform/Formatos.h"
#include "pos/Reinicio.h"
#include "pos/cliente/CreditoDoCliente.h"
#include "pos/itens/Cancelamentos.h"
#include "pos/itens/CupomDaVenda.h"
#include "pos/itens/DavsLancados.h"
#include "pos/itens/Liberacoes.h"
#include "pos/itens/RegistroDeItem.h"
#include "pos/pagamento/MovimentoCaixa.h"
#include "pos/pagamento/RegistroVenda.h"
#include "till_state/RotinasCaixa.h"

namespace {

/// The register of `ultreg` that names an interrupted sale whose restoring has to wait, such as for its printer.
constexpr auto registroDaAdiada = "INTERROMPIDA";

int vendaAdiada(BaseOffLine& base)
{
    const int venda = base.LeUltreg(registroDaAdiada);
    return venda != 0 && VendaNaoFinalizada(base, venda) ? venda : 0;
}

int vendaInterrompida(Pdv& pdv)
{
    BaseOffLine& base = pdv.caixa.dmECF;
    if (const int adiada = vendaAdiada(base))
        return adiada;
    return pdv.restauraUltVenda.SemVendaPendente() ? 0 : base.movpdv.ultima()->codigo;
}

/// Start-up may have exported the sale already, which its row does not tell until the next export confirms it.
void marcaInterrompida(Caixa& caixa, int venda, int supervisor, const QString& motivo)
{
    MarcaVendaAbandonada(caixa, venda, supervisor, motivo);
    // The server's copy is only a remark on a sale that it already has as cancelled.
    Protege(
        [&] { MarcaVendaInterrompidaServidor(caixa.banco, *caixa.dmECF.movpdv.localiza(&MovpdvDbf::codigo, venda)); });
}

void abandona(Pdv& pdv, int venda)
{
    const QString comoRestaurar = "\nPara restaurá-la, responda \"Sim\".";
    const int supervisor =
        ExigeSupervisor(pdv.caixa,
                        {.mensagem = "Liberação de Supervisor para Abandono de Restauração de Venda.",
                         .direito = "nSuperAbandonarVenda",
                         .semDireito = "Supervisor não autorizado a abandonar a venda." + comoRestaurar,
                         .recusada = "Não é possível abandonar a venda sem o Supervisor." + comoRestaurar});
    marcaInterrompida(pdv.caixa, venda, supervisor, ExigeMotivo());
    pdv.restauraUltVenda.LimpaPonto();
    pdv.caixa.dmECF.GravaUltreg(registroDaAdiada, 0);
    pdv.caixa.venda.supervisor = 0;
    Alo("Cancelamento confirmado!");
}

/// Without its DAVs the restored sale would leave them open, to be charged again; without its customer and terms, F7
/// would propose a cash sale to nobody.
void retomaCabecalho(Pdv& pdv, const VendaDbf& cabecalho)
{
    Caixa& caixa = pdv.caixa;
    EstadoVenda& venda = caixa.venda;
    const EstadoVenda antes = venda;
    DefineTabelaPrecoPDV(caixa, cabecalho.tabpreco);
    venda.vendedor = cabecalho.vendor;
    venda.representante = cabecalho.reptante;
    venda.itemSe = cabecalho.itemse;
    venda.cliente = ClienteGravado(caixa.dmECF, cabecalho);
    venda.dependente = cabecalho.clidep;
    if (ClienteCadastrado(cabecalho.resp))
        ExibeDadosCliente(caixa, true);
    tve_Venda& documento = pdv.registroVenda;
    documento.plano.codigo = cabecalho.planove;
    const CondicaoPagto condicao = CondicaoGravada(cabecalho.condicao);
    documento.condicao = condicao == CondicaoPagto::APrazo ? Modalidade::aPrazo
        : condicao == CondicaoPagto::AVista                ? Modalidade::aVista
                                                           : "";
    documento.nParcelas = cabecalho.nparcelas;
    RetomaDavs(pdv, cabecalho, antes);
}

bool insiste(const std::function<void()>& operacao)
{
    while (!Protege(operacao)) {
        if (!PerguntaSimNao("Deseja tentar novamente?"))
            return false;
    }
    return true;
}

/// A printer that is off may be switched on meanwhile; one that answers, and awaits its reduction, isn't asked again.
bool caixaPronto(Pdv& pdv)
{
    while (!Protege([&] { ExigeCaixaParaItem(pdv); })) {
        if (!VendaNoEcf(pdv.caixa) || Ecf(pdv.caixa).ecf_Ligado() || !PerguntaSimNao("Deseja tentar novamente?"))
            return false;
    }
    return true;
}

/// False when the printer refused the line and the cashier gave it up.
bool relanca(Pdv& pdv, const tLanctoItem& item)
{
    const int numero = pdv.caixa.venda.proximoItem;
    const auto lancado = [&] {
        const auto ultimo = pdv.caixa.dmECF.itens.ultima();
        return ultimo && ultimo->nvenda == pdv.caixa.venda.numero && ultimo->item == numero ? ultimo : std::nullopt;
    };
    const bool inteiro = insiste([&] {
        const auto linha = lancado();
        if (!linha)
            RelancaItem(pdv, item);
        else if (item.linha.cancelado())
            RegistraCancelamentoDeItem(pdv, *linha);
    });
    // Of a cancelled line the printer may have refused only the cancellation.
    if (!inteiro && lancado())
        MsgAtencao(QString("O item %1 estava cancelado.\nCancele-o novamente.").arg(numero));
    return inteiro;
}

/// Answers the lines that are missing.
std::vector<ItemDbf> relancaItens(Pdv& pdv, int venda, const std::vector<ItemDbf>& linhas)
{
    const auto funcionarios = pdv.caixa.dmECF.itens_fu.onde(&ItemFuncionarioDbf::codigo, venda);
    const auto parou = std::ranges::find_if(linhas, [&](const ItemDbf& linha) {
        tLanctoItem item{.linha = linha};
        std::ranges::copy_if(funcionarios, std::back_inserter(item.funcionarios),
                             [&](const ItemFuncionarioDbf& parte) { return parte.seq == std::abs(linha.item); });
        return !relanca(pdv, item);
    });
    std::vector<ItemDbf> faltam(parou, linhas.end());
    std::erase_if(faltam, &ItemDbf::cancelado);
    return faltam;
}

void avisaDosQueFaltam(const std::vector<ItemDbf>& itens)
{
    QStringList nomes;
    for (const ItemDbf& item : itens)
        nomes << QString("   %1 %2  %3").arg(CurrToStr(item.quant), item.un, item.nome);
    if (!nomes.isEmpty())
        MsgAtencao("Estes itens faltam na venda restaurada:\n" + nomes.join(u'\n'));
}

} // namespace

void OfereceRestauracao(Pdv& pdv)
{
    // A refused abandonment comes back to the question, so that a cashier alone can still restore the sale.
    while (const int venda = vendaInterrompida(pdv)) {
        if (PerguntaSimNao("Última transação de venda consta como não encerrado.\nDeseja restaurar o lançamento?")) {
            // Its last movement alone tells of it, which whatever the till does next would hide.
            Protege([&] { pdv.caixa.dmECF.GravaUltreg(registroDaAdiada, venda); });
            if (caixaPronto(pdv))
                Restaura(pdv, venda);
            return;
        }
        Protege([&] { abandona(pdv, venda); });
    }
}

void OfereceRestauracaoAdiada(Pdv& pdv)
{
    BaseOffLine& base = pdv.caixa.dmECF;
    if (OperacaoEmAndamento(pdv.caixa) || vendaAdiada(base) == 0)
        return;
    OfereceRestauracao(pdv);
    if (OperacaoEmAndamento(pdv.caixa))
        AbortaComMsg("A venda interrompida foi restaurada.\nConfira os itens e lance o que faltar.");
    if (vendaAdiada(base) != 0)
        throw Abortado();
}

void Restaura(Pdv& pdv, int venda)
{
    Caixa& caixa = pdv.caixa;
    const StatusEmCurso status("AGUARDE...");
    // Read before the mark replaces the supervisor whom it names.
    const auto cabecalho = caixa.dmECF.venda.localiza(&VendaDbf::codigo, venda);
    marcaInterrompida(caixa, venda, caixa.venda.supervisor, "Venda Interrompida!");
    if (cabecalho)
        retomaCabecalho(pdv, *cabecalho);
    const std::vector<ItemDbf> linhas = caixa.dmECF.itens.onde(&ItemDbf::nvenda, venda);
    std::vector<ItemDbf> faltam;
    bool gravada = false;
    {
        // One group, so that a second power cut finds the whole sale under one number or the other.
        GrupoDeGravacao grupo(caixa.dmECF);
        Protege([&] {
            faltam = relancaItens(pdv, venda, linhas);
            if (!faltam.empty() && caixa.venda.numero != 0) {
                AcertaDavs(pdv, linhas, caixa.dmECF.itens.onde(&ItemDbf::nvenda, caixa.venda.numero));
                GravaCabecalhoProvisorio(pdv);
                SomaSubtotalVenda(caixa, 0);
                MostraPartesDaVenda(caixa);
            }
        });
        gravada = Protege([&] {
            if (caixa.venda.numero != 0)
                caixa.dmECF.GravaUltreg(registroDaAdiada, 0);
            grupo.confirma();
        });
    }
    if (gravada && caixa.venda.numero != 0)
        return avisaDosQueFaltam(faltam);
    // With no line on disk, the header's DAVs and discount must not pass to the next customer.
    Protege([&] { CancelaCupomDaVenda(pdv); });
    ReiniciaPDV(pdv);
}
