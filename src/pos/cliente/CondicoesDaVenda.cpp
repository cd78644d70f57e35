/*
 * Settles the terms of a sale: plan, seller, internal number, customer, instalments and, apart
 * from these, the discount. What is proposed is worked out from the sale, the document in
 * `registroVenda` and the customer's habits; what is chosen is applied as one step that either
 * holds whole or leaves the sale as it was. In a shop with sale plans, the plan decides the
 * condition, the species allowed and the discount limits. Those limits live in `registroVenda`,
 * outside the sale, and have to be kept in step with its plan.
 */
#include "pos/cliente/CondicoesDaVenda.h"

#include "core/Configuracao.h"
#include "core/Operador.h"
#include "core/Sessao.h"
#include "finance/cliente/SenhaCliente.h"
#include "fiscal_devices/recibos/ComprovanteOuRelatorio.h"
#include "pos/PlanoDaVenda.h"
#include "pos/cliente/CompradorDaNota.h"
#include "pos/cliente/CreditoDoCliente.h"
#include "pos/pagamento/FormaDePagamento.h"
#include "sales/Descontos.h"
#include "till_state/CadastrosDoCaixa.h"
#include "till_state/LiberacaoSupervisor.h"
#include "till_state/RotinasCaixa.h"

#include <QScopeGuard>
#include <QScopedValueRollback>

namespace {

bool oferecido(const std::vector<PlanoveDbf>& planos, int codigo)
{
    return std::ranges::count(planos, codigo, &PlanoveDbf::codigo) > 0;
}

int planoProposto(Pdv& pdv)
{
    Caixa& caixa = pdv.caixa;
    const EstadoVenda& venda = caixa.venda;
    const std::vector<PlanoveDbf> planos = PlanosDisponiveis(caixa);
    const int habitual = CarregaClienteDoCaixa(caixa, venda.cliente.codigo).value_or(ClienteDoCaixa()).planoHabitual;
    // The first of these that is still offered wins: the terms already held, the price table's
    // plan, the customer's usual one. A plan no longer offered falls through to the next.
    for (const int codigo : {PrazoAtual(pdv).plano, venda.tabelaPreco.codigo, habitual}) {
        if (oferecido(planos, codigo))
            return codigo;
    }
    return PlanoPadrao(caixa, planos);
}

void esquecePlano(Pdv& pdv)
{
    EstadoVenda& venda = pdv.caixa.venda;
    venda.condicao = CondicaoPagto::Indefinida;
    venda.plano = {};
    venda.nParcelas = 0;
    venda.emitirBoleto = false;
    venda.especiesPermitidas.clear();
    venda.especiesBloqueadas = {};
    pdv.registroVenda.limitesPdv = LimitesDescontoDaLoja();
}

void definePlano(Caixa& caixa, const CondicoesDaVenda& condicoes)
{
    EstadoVenda& venda = caixa.venda;
    // The condition asked for holds only in a shop without sale plans; with them, the plan's own
    // replaces it below.
    venda.condicao = condicoes.condicao;
    if (!tConfig::EcfPlanoVeAtivo())
        return;
    if (condicoes.plano == 0)
        AbortaComMsg("Informe o Plano de Venda.");
    CarregaPlanoVenda(caixa, condicoes.plano);
    const tPlanoveEcf& plano = venda.plano;
    venda.condicao = plano.aPrazo() ? CondicaoPagto::APrazo : CondicaoPagto::AVista;
    venda.maxParcelas = plano.nParcelas;
    venda.maxParcelasSupervisor = plano.nParcSup;
    venda.diasEntreParcelas = plano.nDiasParc;
    // Starts from the whole list of payment species and strikes out those that the plan blocks.
    venda.especiesPermitidas = Especie::dePagamento;
    venda.especiesPermitidas.removeIf([&](const QString& especie) { return *plano.bloqueadas.de(especie); });
}

void defineVendedor(Caixa& caixa, int vendedor)
{
    if (!tConfig::UsaVendedor())
        return;
    if (vendedor == 0)
        AbortaComMsg("Informe o vendedor.");
    const auto nome = NomeDoVendedor(caixa, vendedor);
    if (!nome)
        AbortaComMsg("Vendedor não encontrado ou inativo.");
    caixa.venda.vendedor = vendedor;
    caixa.venda.nomeVendedor = *nome;
}

void defineNumeroInterno(Caixa& caixa, int numero)
{
    if (!tConfig::EcfInformarNumInterno())
        return;
    if (numero == 0)
        AbortaComMsg("Informe o número interno da venda.");
    if (ExisteVendaNumeroInterno(caixa, numero))
        AbortaComMsg(QString("Já existe uma venda com o número interno %1.").arg(numero));
    caixa.venda.numeroInterno = numero;
}

void confereSenhaDeCompra(Caixa& caixa, const CondicoesDaVenda& condicoes)
{
    const auto cliente = CarregaClienteDoCaixa(caixa, condicoes.comprador.cliente);
    // A customer without a password passes, and so does an unknown code, which
    // `DefineClienteDaVenda` refuses afterwards.
    if (cliente && !cliente->senha.isEmpty() && !ConfereSenhaCliente(condicoes.senha, cliente->senha))
        AbortaComMsg("Senha do cliente não confere.");
}

void define(Pdv& pdv, const CondicoesDaVenda& condicoes)
{
    Caixa& caixa = pdv.caixa;
    EstadoVenda& venda = caixa.venda;
    // After the rollback, should a later step refuse the sale: the screen must not name a customer that it doesn't
    // have.
    const auto mostra = qScopeGuard([&] { MostraClienteDaVenda(caixa); });
    QScopedValueRollback anterior(venda);
    // The plan goes first, as it can change the condition on which the password, the instalments
    // and the boleto depend.
    definePlano(caixa, condicoes);
    defineVendedor(caixa, condicoes.vendedor);
    defineNumeroInterno(caixa, condicoes.numeroInterno);
    const bool aPrazo = venda.condicao == CondicaoPagto::APrazo;
    if (aPrazo)
        confereSenhaDeCompra(caixa, condicoes);
    // The credit comes before the instalments, whose release would hide the customer's debts from the check.
    DefineClienteDaVenda(caixa, condicoes.comprador);
    ExigeCompradorDaNota(caixa, DescAcresInicial(venda));
    // Three instalments on credit are checked against the plan; three asked for in cash become 1
    // without a check.
    venda.nParcelas = aPrazo && condicoes.parcelas > 1 ? VerificaParcelasPlano(caixa, condicoes.parcelas) : 1;
    venda.emitirBoleto = aPrazo && condicoes.boleto;
    DefineEspeciesBloqueadas(caixa);
    anterior.commit();

    // The limits are outside what the rollback restores, so they change only once nothing can
    // refuse any more.
    if (tConfig::EcfPlanoVeAtivo()) {
        pdv.registroVenda.limitesPdv.LimiteDescVndPdv = venda.plano.descMax;
        pdv.registroVenda.limitesPdv.LimiteDescItemPdv = venda.plano.descMaxItem;
    }
}

/// The sale as the discount limits see it. A receipt is one line of its whole amount, less the fine and interest that
/// any discount or surcharge typed would forgive.
tve_Venda documentoDaVenda(Pdv& pdv)
{
    const EstadoVenda& venda = pdv.caixa.venda;
    tve_Venda documento;
    documento.limitesPdv = pdv.registroVenda.limitesPdv;
    if (venda.plano.codigo > 0)
        documento.plano = {
            .codigo = venda.plano.codigo, .descMaxP = venda.plano.descMax, .descMaxSup = venda.plano.descMaxSup};
    // A subtotal of 200.00 with 5.00 of interest goes in priced at 200.00 and totalling 195.00. A
    // surcharge of 2.00 then makes 197.00, which is below the price by the 3.00 forgiven.
    if (venda.modoRecebimento)
        documento.itens << tve_Itens{
            .quant = 1, .unitarioTab = venda.subtotal, .total = venda.subtotal - venda.encargos};
    for (const ItemDbf& item : ItensValidos(pdv.caixa.dmECF.itens.onde(&ItemDbf::nvenda, venda.numero)))
        documento.itens << tve_Itens{.quant = item.quant, .unitarioTab = item.venda, .total = item.subtotal};
    return documento;
}

} // namespace

TrazidoPeloCliente TrazidoPor(const Pdv& pdv, const ClienteDoCaixa& cliente)
{
    const EstadoVenda& venda = pdv.caixa.venda;
    const bool comDav = !venda.davPre.isEmpty();
    // A seller that came with a DAV, or who is the user logged in, has another reason to be in the
    // sale and doesn't count as brought by the customer. The same goes for terms that came with a
    // DAV.
    const bool outroVendedor = (comDav && venda.vendedor > 0) || cliente.vendedorHabitual == VendedorUsuarioLogado();
    return {.vendedor = outroVendedor ? 0 : cliente.vendedorHabitual,
            .plano = comDav && PrazoAtual(pdv).plano > 0 ? 0 : cliente.planoHabitual};
}

void EsqueceTrazidoPor(Pdv& pdv, int anterior)
{
    Caixa& caixa = pdv.caixa;
    EstadoVenda& venda = caixa.venda;
    // The sale must already have its new customer here: while it still has the previous one,
    // nothing is forgotten.
    if (!ClienteCadastrado(anterior) || anterior == venda.cliente.codigo)
        return;
    TrazidoPeloCliente trazido;
    ComOuSemServidor(
        caixa, [&] { trazido = TrazidoPor(pdv, CarregaClienteDoCaixa(caixa, anterior).value_or(ClienteDoCaixa())); });
    // Only what still equals the previous customer's habit is cleared; a different seller or plan
    // stays.
    if (trazido.vendedor > 0 && trazido.vendedor == venda.vendedor) {
        venda.vendedor = 0;
        venda.nomeVendedor.clear();
    }
    if (trazido.plano > 0 && trazido.plano == PrazoAtual(pdv).plano) {
        // This clears the sale alone. `PrazoAtual` would still find the old plan in the document,
        // so that is emptied too.
        esquecePlano(pdv);
        // An interrupted sale has its terms there.
        pdv.registroVenda.plano = {};
        pdv.registroVenda.condicao.clear();
    }
}

std::vector<PlanoveDbf> PlanosDisponiveis(Caixa& caixa)
{
    std::vector<PlanoveDbf> planos = LinhasDoCadastro(caixa, caixa.dmECF.planove);
    std::erase_if(planos, [&](const PlanoveDbf& plano) {
        // When price tables are tied to plans, a plan that carries a table is offered only if it
        // is the sale's; plans without one stay.
        return plano.tabpreco && tConfig::AtTabPreco() && plano.codigo != caixa.venda.tabelaPreco.codigo;
    });
    return planos;
}

PrazoDaVenda PrazoAtual(const Pdv& pdv)
{
    const EstadoVenda& venda = pdv.caixa.venda;
    const tve_Venda& documento = pdv.registroVenda;
    const bool definido = venda.condicao != CondicaoPagto::Indefinida;
    // The sale's own terms win and the document fills the gaps: with no instalments in the sale
    // and 3 in a document that has a condition, the answer is 3.
    return {.plano = venda.plano.codigo > 0 ? venda.plano.codigo : documento.plano.codigo,
            .condicao = definido || !documento.aPrazo() ? venda.condicao : CondicaoPagto::APrazo,
            .parcelas = venda.nParcelas > 0 || documento.condicao.isEmpty() ? venda.nParcelas : documento.nParcelas};
}

void EsquecePrazo(Pdv& pdv)
{
    esquecePlano(pdv);
    pdv.caixa.venda.dependente = 0;
}

int PlanoPadrao(const Caixa& caixa, const std::vector<PlanoveDbf>& planos)
{
    // The price table's plan, else the first cash plan; 0 when neither is offered, which
    // `definePlano` refuses in a shop with plans.
    if (const int tabela = caixa.venda.tabelaPreco.codigo; oferecido(planos, tabela))
        return tabela;
    const auto aVista = std::ranges::find(planos, Modalidade::aVista, &PlanoveDbf::modalidade);
    return aVista != planos.end() ? aVista->codigo : 0;
}

void AssumeVendedorLogado(Caixa& caixa)
{
    const int vendedor = VendedorUsuarioLogado();
    // A seller already in the sale is kept. A user who is not an active seller is passed over
    // without a warning.
    if (!tConfig::UsaVendedor() || caixa.venda.vendedor > 0 || vendedor <= 0)
        return;
    ComOuSemServidor(caixa, [&] {
        if (const auto nome = NomeDoVendedor(caixa, vendedor)) {
            caixa.venda.vendedor = vendedor;
            caixa.venda.nomeVendedor = *nome;
        }
    });
}

CondicoesDaVenda CondicoesPropostas(Pdv& pdv)
{
    const EstadoVenda& venda = pdv.caixa.venda;
    const bool cadastrado = ClienteCadastrado(venda.cliente.codigo);
    const PrazoDaVenda prazo = PrazoAtual(pdv);
    return {.comprador = {.cliente = cadastrado ? venda.cliente.codigo : consumidorSemCadastro,
                          .cpfcgc = cadastrado ? QString() : venda.cliente.cpfcgc,
                          .dependente = venda.dependente,
                          .itemSe = venda.itemSe},
            .plano = tConfig::EcfPlanoVeAtivo() ? planoProposto(pdv) : 0,
            .condicao = prazo.condicao == CondicaoPagto::APrazo ? CondicaoPagto::APrazo : CondicaoPagto::AVista,
            .vendedor = venda.vendedor > 0 ? venda.vendedor : VendedorUsuarioLogado(),
            .parcelas = prazo.parcelas,
            .boleto = venda.emitirBoleto,
            .numeroInterno = venda.numeroInterno};
}

void DefineCondicoesDaVenda(Pdv& pdv, const CondicoesDaVenda& condicoes)
{
    // This can run twice because a broken first run has put the sale back, and the limits are
    // touched only after the commit.
    ComOuSemServidor(pdv.caixa, [&] { define(pdv, condicoes); });
}

void DefineDescAcresDaVenda(Pdv& pdv, Currency descAcres)
{
    Caixa& caixa = pdv.caixa;
    EstadoVenda& venda = caixa.venda;
    const EstadoPagamento& pago = caixa.pagamento;
    const Currency daRede = pago.aprovadoTef ? pago.aprovadoTef->desconto : 0;
    // The discount approved through TEF comes off on top of the one given: 100.00 with -10.00
    // given and 5.00 approved makes 85.00, and `descAcres` ends as -15.00.
    const Currency total = venda.subtotal + descAcres - daRede;
    if (total <= 0)
        AbortaComMsg("Desconto/Acréscimo atribuído ultrapassa o limite.");
    const Currency semTroco = TotalEspeciesPagto(pago) - pago.ValorDN - pago.ValorCR - pago.ValorCH;
    // Only a lowering is refused: with 80.00 already paid by card, going from 100.00 to 70.00
    // fails, while raising a total that is still too low is let through.
    if (total < venda.total && total < semTroco)
        AbortaComMsg("O total ficaria abaixo do que já foi pago em cartão, ticket ou carteira.");
    ExigeCompradorDaNota(caixa, descAcres);
    if (descAcres < venda.encargos) {
        // A surcharge below the fine and interest forgives the rest of them.
        if (descAcres >= 0)
            ExigeDescontoPermitido(pdv);
        // The check works on a document built just for it, so the supervisor who released the
        // discount has to be copied back to the sale.
        tve_Venda documento = documentoDaVenda(pdv);
        if (!vnd_CheckDescTotal(documento, {descAcres}, venda.modoRecebimento ? "a multa e os juros" : ""))
            throw Abortado();
        if (documento.codSup > 0)
            venda.supervisor = documento.codSup;
    }
    // Remembered with the subtotal, customer and plan it was given for, and without the TEF part.
    if (!venda.modoRecebimento)
        venda.descAcresDado = {descAcres, venda.subtotal, venda.cliente.codigo, venda.plano.codigo};
    venda.descAcres = descAcres - daRede;
    venda.total = total;
    SomaSubtotalVenda(caixa, 0);
}

Currency DescontoDisponivel(Pdv& pdv)
{
    QList<LinhaDaGrade> linhas;
    for (const tve_Itens& item : documentoDaVenda(pdv).itens)
        linhas << LinhaDaGrade{.quant = item.quant, .unitario = item.unitarioTab, .subtotal = item.total};
    // Items already discounted beyond the plan's limit leave 0, not a negative amount.
    return std::max<Currency>(TotalizaDescontoPlanoGrade(linhas, pdv.registroVenda.limitesPdv.LimiteDescVndPdv), 0);
}

bool SupervisorDaMaisDesconto(const EstadoVenda& venda)
{
    return venda.plano.codigo > 0 && venda.plano.descMaxSup > venda.plano.descMax;
}
