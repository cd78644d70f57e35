/*
 * Remembers what each document brought to the sale, so that it can be taken away again when the
 * document's lines are cancelled. AssumeDav and then AnotaDav record it at import, RetomaDavs
 * rebuilds it from a saved header, and AcertaDavs corrects it when lines change. Replaying
 * pdv.davs over pdv.semDavs, the sale before its first document, gives the sale as the documents
 * alone would make it. Comparing that with the present sale shows what has been changed since.
 */
#include "pos/itens/DavsLancados.h"

#include "core/Configuracao.h"
#include "platform/Texto.h"
#include "pos/cliente/CondicoesDaVenda.h"
#include "pos/cliente/CreditoDoCliente.h"
#include "pos/exportacao/DavsDaVenda.h"
#include "till_state/RotinasCaixa.h"

namespace {

// Unregistered customers can share a code, so for them the tax number has to match as well.
bool mesmoCliente(const EstadoVenda& a, const EstadoVenda& b)
{
    return a.cliente.codigo == b.cliente.codigo
        && (ClienteCadastrado(a.cliente.codigo) || a.cliente.cpfcgc == b.cliente.cpfcgc);
}

/// The customer with what was checked and released for him, and the vehicle.
void copiaCliente(EstadoVenda& venda, const EstadoVenda& origem)
{
    venda.cliente = origem.cliente;
    venda.dependente = origem.dependente;
    venda.credito = origem.credito;
    venda.limiteExibido = origem.limiteExibido;
    venda.creditoUtilizado = origem.creditoUtilizado;
    venda.liberacaoSupervisor = origem.liberacaoSupervisor;
    venda.itemSe = origem.itemSe;
}

// A later document wins only where it says something: a zero code leaves what the sale has, but
// the price table is taken over regardless. The customer comes first because changing him resets
// the supervisor's release, which the document may set again further down.
void assumePartes(EstadoVenda& venda, const DavLancado& dav)
{
    const tve_Venda& documento = dav.documento;
    const bool identificado = ClienteCadastrado(documento.pessoa.codigo);
    // The origin is blank but for itemSe, so credit, limits and release checked for the former
    // customer are dropped.
    if (identificado && documento.pessoa.codigo != venda.cliente.codigo)
        copiaCliente(venda, {.itemSe = ItemSeDosDavs(venda)});
    if (identificado || venda.cliente.codigo == 0) {
        venda.cliente = {.codigo = documento.pessoa.codigo,
                         .nome = documento.pessoa.nome,
                         .cpfcgc = soNumero(documento.pessoa.cpfCgc)};
    }
    if (documento.itemSe.codigo != 0)
        venda.itemSe = documento.itemSe.codigo;
    if (documento.reptante.codigo != 0)
        venda.representante = documento.reptante.codigo;
    if (documento.vendor.codigo != 0) {
        venda.vendedor = documento.vendor.codigo;
        venda.nomeVendedor = documento.vendor.nome;
    }
    if (documento.codSup != 0)
        venda.liberacaoSupervisor = documento.codSup;
    venda.tabelaPreco = dav.tabela;
}

/// The sale as its DAVs alone would have it.
EstadoVenda comOsDavs(const Pdv& pdv)
{
    EstadoVenda venda = pdv.semDavs;
    for (const DavLancado& dav : pdv.davs) {
        assumePartes(venda, dav);
        AnotaDav(venda, dav.documento);
    }
    return venda;
}

/// The lots taken and the limits are the sale's own.
void trocaDocumento(Pdv& pdv, tve_Venda documento)
{
    documento.listas = pdv.registroVenda.listas;
    documento.limitesPdv = pdv.registroVenda.limitesPdv;
    pdv.registroVenda = std::move(documento);
}

void somaDescontos(EstadoVenda& venda)
{
    // Summed afresh from what each document brought: 5.00 and 2.50 give descontoDav 7.50 and
    // descAcres -7.50.
    venda.descontoDav = 0;
    for (const TrazidoPeloDav& trazido : std::as_const(venda.trazidos))
        venda.descontoDav += trazido.desconto;
    venda.descAcres = -venda.descontoDav;
}

void retiraDav(Pdv& pdv, int codigo)
{
    EstadoVenda& venda = pdv.caixa.venda;
    // Has to be computed while the document is still in pdv.davs; semEle, taken after the removal,
    // shows what falls away with it.
    const EstadoVenda comEle = comOsDavs(pdv);
    pdv.davs.removeIf([&](const DavLancado& dav) { return dav.documento.codigo == codigo; });
    const EstadoVenda semEle = comOsDavs(pdv);
    venda.davPre.removeOne(codigo);
    venda.trazidos.remove(codigo);

    // A payment that the cashier backed out of has settled the terms, perhaps the DAV's.
    const int dependente = venda.dependente;
    EsquecePrazo(pdv);
    venda.dependente = dependente;
    trocaDocumento(pdv, pdv.davs.isEmpty() ? vnd_NovaVenda() : pdv.davs.last().documento);

    // The customer goes only when the sale still has the one from the documents and the removal
    // changes who that is.
    if (mesmoCliente(venda, comEle) && !mesmoCliente(comEle, semEle))
        copiaCliente(venda, semEle);
    // If the document brought seller 7 to a sale with seller 3, 7 goes back to 3, but a 9 chosen
    // later is kept.
    const auto devolve = [&](auto EstadoVenda::*parte) {
        if (venda.*parte == comEle.*parte)
            venda.*parte = semEle.*parte;
    };
    devolve(&EstadoVenda::nomeVendedor);
    devolve(&EstadoVenda::vendedor);
    devolve(&EstadoVenda::representante);
    devolve(&EstadoVenda::itemSe);
    devolve(&EstadoVenda::liberacaoSupervisor);
    if (venda.tabelaPreco.codigo == comEle.tabelaPreco.codigo)
        venda.tabelaPreco = semEle.tabelaPreco;
}

/// An earlier version's lines do not name their DAV.
std::vector<ItemDbf> linhasDe(int dav, std::vector<ItemDbf> itens)
{
    // A line with number 0 counts for every document of the sale. Cancelled lines fall out, which
    // is how AcertaDavs notices them.
    std::erase_if(itens, [&](const ItemDbf& item) {
        return !item.davpre || item.cancelado() || (item.ndavpre != dav && item.ndavpre != 0);
    });
    return itens;
}

Currency somaDe(const std::vector<ItemDbf>& itens)
{
    Currency soma;
    for (const ItemDbf& item : itens)
        soma += item.subtotal;
    return soma;
}

} // namespace

void AssumeDav(Pdv& pdv, const tve_Venda& documento)
{
    Caixa& caixa = pdv.caixa;
    // The first document of a sale drops any leftovers and keeps the sale as it stands, to return
    // to when documents are removed.
    if (caixa.venda.davPre.isEmpty()) {
        pdv.davs.clear();
        pdv.semDavs = caixa.venda;
    }
    trocaDocumento(pdv, documento);
    if (tConfig::AtTabPreco())
        DefineTabelaPrecoPDV(caixa, documento.plano.codigo);
    pdv.davs << DavLancado{documento, caixa.venda.tabelaPreco};
    assumePartes(caixa.venda, pdv.davs.last());
}

void AnotaDav(EstadoVenda& venda, const tve_Venda& documento)
{
    venda.davPre << documento.codigo;
    venda.trazidos[documento.codigo] = {.resumo = documento.resumo,
                                        .desconto = documento.subtotal - documento.total,
                                        .itemSe = documento.itemSe.codigo,
                                        .supervisor = documento.codSup};
    somaDescontos(venda);
}

void RetomaDavs(Pdv& pdv, const VendaDbf& cabecalho, const EstadoVenda& antes)
{
    EstadoVenda& venda = pdv.caixa.venda;
    pdv.semDavs = antes;
    pdv.davs.clear();
    venda.davPre = cabecalho.davpres;
    for (qsizetype i = 0; i < cabecalho.davpres.size(); ++i) {
        const int codigo = cabecalho.davpres[i];
        // The header's lists run parallel to davpres, and value(i) gives a default entry where one
        // is shorter. Discounts are stored in cents: 1250 becomes 12.50.
        venda.trazidos[codigo] = {.resumo = cabecalho.resumosdav.value(i),
                                  .desconto = Currency::deInteiro(cabecalho.desctosdav.value(i), 2),
                                  .itemSe = cabecalho.itemsesdav.value(i),
                                  .supervisor = cabecalho.codsup};
        // Nobody remembers which of them brought the customer and the rest, so all did.
        tve_Venda documento = pdv.registroVenda;
        // With all entries alike, the customer stays until the last of them is removed.
        documento.codigo = codigo;
        documento.pessoa = {
            {.codigo = venda.cliente.codigo, .nome = venda.cliente.nome, .cpfCgc = venda.cliente.cpfcgc}};
        documento.vendor = {.codigo = venda.vendedor, .nome = venda.nomeVendedor};
        documento.reptante.codigo = venda.representante;
        documento.itemSe.codigo = venda.itemSe;
        pdv.davs << DavLancado{documento, venda.tabelaPreco};
    }
    // An earlier version kept one discount for all.
    if (!cabecalho.davpres.isEmpty() && cabecalho.desctosdav.isEmpty())
        venda.trazidos[cabecalho.davpres.first()].desconto = -cabecalho.descacres;
    somaDescontos(venda);
}

void AcertaDavs(Pdv& pdv, const std::vector<ItemDbf>& antes, const std::vector<ItemDbf>& depois)
{
    EstadoVenda& venda = pdv.caixa.venda;
    if (venda.davPre.isEmpty())
        return;
    // Goes over a copy, because retiraDav removes codes from venda.davPre.
    for (const int dav : QList(venda.davPre)) {
        const std::vector<ItemDbf> tinha = linhasDe(dav, antes);
        const std::vector<ItemDbf> mantem = linhasDe(dav, depois);
        if (mantem.size() == tinha.size())
            continue;
        // A document that keeps some lines keeps that share of its discount: 5.00 on lines of
        // 100.00 becomes 3.00 when 60.00 remain. The test for a positive sum prevents a division
        // by zero.
        if (mantem.empty())
            retiraDav(pdv, dav);
        else if (Currency& desconto = venda.trazidos[dav].desconto; somaDe(tinha) > 0)
            desconto = RoundToCurr(2, desconto * somaDe(mantem) / somaDe(tinha));
    }
    somaDescontos(venda);
}

void MostraPartesDaVenda(Caixa& caixa)
{
    MostraClienteDaVenda(caixa);
    if (const int tabela = caixa.venda.tabelaPreco.codigo; tabela > 0)
        DefineTabelaPrecoPDV(caixa, tabela);
    else
        caixa.tela().mostraTabelaPreco({});
}
