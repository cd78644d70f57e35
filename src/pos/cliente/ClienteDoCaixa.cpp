/*
 * Loads the customer of a sale and puts them into it. A customer comes from the central database
 * or, off-line, from the till's own tables, in one common form; the credit check then runs, and
 * only after it is the sale changed for good. The sale's subtotal decides the segment discount, so
 * that is judged again before a later payment. Work that may lose the server can be wrapped in a
 * step that is run again off-line.
 */
#include "pos/cliente/ClienteDoCaixa.h"

#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/Documentos.h"
#include "core/Operador.h"
#include "finance/cliente/Dependentes.h"
#include "platform/Texto.h"
#include "pos/cliente/CreditoDoCliente.h"
#include "pos/cliente/DbfPessoa.h"
#include "pos/exportacao/DavsDaVenda.h"
#include "sales/ClienteDaVenda.h"
#include "till_state/CadastrosDoCaixa.h"
#include "till_state/RotinasCaixa.h"

#include <QScopedValueRollback>

namespace {

// Because of the join, a person without a customer row counts as not found.
std::optional<ClienteDoCaixa> clienteCentral(Banco& banco, int codigo)
{
    const auto linha = banco.linha("SELECT p.*, c.senha, c.planove, c.at_funario "
                                   "FROM usp_SeekPessoa($1) p JOIN cliente c ON c.codigo = p.codigo",
                                   {codigo});
    if (!linha)
        return std::nullopt;
    ClienteDoCaixa cliente{PessoaDaLinha(*linha), (*linha)["planove"].inteiro(), (*linha)["at_funario"].inteiro()};
    cliente.senha = (*linha)["senha"].texto();
    return cliente;
}

std::optional<ClienteDoCaixa> clienteOffLine(BaseOffLine& dmECF, int codigo)
{
    const auto linha = dmECF.cliente.localiza(&ClienteDbf::codigo, codigo);
    if (!linha)
        return std::nullopt;
    ClienteDoCaixa cliente{tDbfPessoa(dmECF, codigo), linha->planove, linha->vendor};
    // A customer whose segment the till doesn't know gets an empty one.
    const CliSegtoDbf segmento = dmECF.clisegto.localiza(&CliSegtoDbf::codigo, linha->segto).value_or(CliSegtoDbf());
    cliente.segto = linha->segto;
    cliente.descVnd = segmento.descvnd;
    cliente.vMinDesc = segmento.vmindesc;
    return cliente;
}

// All or nothing at the minimum: with `vMinDesc` 100.00 and `descVnd` 5, a subtotal of 99.99 gets
// 0 and one of 100.00 gets 5.
Currency descontoDoSegmento(const ClienteDoCaixa& cliente, Currency subtotal)
{
    return subtotal >= cliente.vMinDesc ? cliente.descVnd : 0;
}

tConsumidorFinal consumidorDe(const ClienteDoCaixa& cliente, Currency subtotal)
{
    return {.codigo = cliente.codigo,
            .segmento = cliente.segto,
            .nome = cliente.nome,
            .cpfcgc = soNumero(cliente.cpfCgc),
            .endereco = cliente.endereco,
            .numero = cliente.numero > 0 ? QString::number(cliente.numero) : QString(),
            .complemento = cliente.complem,
            .bairro = cliente.bairro,
            .desconto = descontoDoSegmento(cliente, subtotal)};
}

void confereCredito(Caixa& caixa, int cliente)
{
    EstadoVenda& venda = caixa.venda;
    // A supervisor's release falls when the sale passes from one registered customer to another
    // buyer. Coming from the consumer without registration, it stays.
    if (ClienteCadastrado(venda.cliente.codigo) && venda.cliente.codigo != cliente)
        venda.liberacaoSupervisor = 0;
    const bool compra = ClienteCadastrado(cliente) && !venda.modoDevolucao;
    // A buyer without registration and a return need no credit, so what an earlier customer left
    // there is cleared.
    if (!compra)
        venda.credito = {};
    else if (!ChecaCreditoClientePDV(caixa, cliente, ValorDaCompra(venda)))
        AbortaComMsg("Não foi possível atender a solicitação.\n"
                     "Para vender à vista sem o cliente, apague o código dele.");
    venda.limiteExibido = venda.credito.limite;
    venda.creditoUtilizado = venda.credito.debitoAberto;
}

} // namespace

// `passo` may run twice, the first time only in part, so it must stand being started again. A
// connection lost in the second run, or any other exception, goes on to the caller.
void ComOuSemServidor(Caixa& caixa, const std::function<void()>& passo)
{
    try {
        passo();
    } catch (const ConexaoPerdida&) {
        // Going off-line comes first, since the second run chooses its source by that mode.
        PassaAoModoOffLine(caixa);
        passo();
    }
}

std::optional<ClienteDoCaixa> CarregaClienteDoCaixa(Caixa& caixa, int codigo)
{
    if (!ClienteCadastrado(codigo)) {
        // What the shop takes from strangers is said by the segment of that customer. A cash sale waits for no server.
        ClienteDoCaixa consumidor{{.codigo = consumidorSemCadastro, .nome = "VENDA A VISTA"}};
        consumidor.segto = tDbfPessoa(caixa.dmECF, consumidorSemCadastro).segto;
        return consumidor;
    }
    return EstaOnLine() ? clienteCentral(caixa.banco, codigo) : clienteOffLine(caixa.dmECF, codigo);
}

void DefineClienteDaVenda(Caixa& caixa, const Comprador& comprador)
{
    auto cliente = CarregaClienteDoCaixa(caixa, comprador.cliente);
    if (!cliente)
        AbortaComMsg("Cliente não encontrado.");
    const bool cadastrado = ClienteCadastrado(cliente->codigo);
    // The typed document is optional, but a wrong one refuses the operation. A registered customer
    // keeps the one on record, whatever was typed.
    if (!cadastrado) {
        cliente->cpfCgc = soNumero(comprador.cpfcgc);
        if (!cliente->cpfCgc.isEmpty() && !ValidaCPFCNPJ(cliente->cpfCgc))
            AbortaComMsg("CPF/CNPJ inválido.");
    }

    EstadoVenda& venda = caixa.venda;
    // The credit check writes to the sale before it can refuse, so the whole sale is restored
    // unless `commit` is reached.
    QScopedValueRollback anterior(venda);
    confereCredito(caixa, cliente->codigo);
    venda.cliente = consumidorDe(*cliente, venda.subtotal);
    venda.dependente = comprador.dependente;
    venda.itemSe = comprador.itemSe;
    venda.motivo = QString::number(cliente->codigo) + '.' + cliente->nome;
    anterior.commit();
    MostraClienteDaVenda(caixa);
}

void MostraClienteDaVenda(Caixa& caixa)
{
    caixa.tela().exibeCliente(ClienteCadastrado(caixa.venda.cliente.codigo));
    MostraLimiteDoCliente(caixa, ValorDaCompra(caixa.venda));
}

void AtualizaClienteDaVenda(Caixa& caixa)
{
    ComOuSemServidor(caixa, [&] {
        EstadoVenda& venda = caixa.venda;
        const auto cliente = CarregaClienteDoCaixa(caixa, venda.cliente.codigo);
        // A customer no longer found loses the discount but keeps the document. One without
        // registration keeps the document typed for the sale.
        venda.cliente.desconto = cliente ? descontoDoSegmento(*cliente, venda.subtotal) : 0;
        if (cliente && ClienteCadastrado(cliente->codigo))
            venda.cliente.cpfcgc = soNumero(cliente->cpfCgc);
    });
}

QList<CodigoENome> DependentesDoCliente(Caixa& caixa, int cliente)
{
    QList<CodigoENome> dependentes;
    if (EstaOnLine() && ClienteCadastrado(cliente)) {
        for (const Dependente& dependente : CarregaDependentesCliente(caixa.banco, cliente, true))
            dependentes << CodigoENome{dependente.codigo, dependente.nome};
    }
    return dependentes;
}

QList<CodigoENome> ItensSeDoCliente(Caixa& caixa, int cliente)
{
    QList<CodigoENome> itens;
    // One that a DAV was about is offered to whoever pays for it, such as an insurer.
    const QList<int> dosDavs = ItensSeDosDavs(caixa.venda);
    // -1 stands for no owner, so a sale without a registered customer finds items by its DAVs
    // alone.
    const int dono = ClienteCadastrado(cliente) ? cliente : -1;
    if (tConfig::ServCtrl() == 0 || (dono < 0 && dosDavs.isEmpty()))
        return itens;
    const auto inclui = [&](int codigo, const QString& modelo, const QString& placa) {
        itens << CodigoENome{codigo, (modelo + ' ' + placa).trimmed()};
    };
    if (EstaOnLine()) {
        // One query covers both reasons, so an item that is the customer's and also a DAV's comes
        // once.
        for (const Linha& item : caixa.banco.AbreSQL(
                 "SELECT codigo, modelo, placa FROM itemse WHERE pessoa = $1 OR codigo = ANY ($2) ORDER BY codigo",
                 {dono, dosDavs}))
            inclui(item["codigo"].inteiro(), item["modelo"].texto(), item["placa"].texto());
    } else {
        for (const ItemSeDbf& item : caixa.dmECF.itemse.onde(&ItemSeDbf::pessoa, dono))
            inclui(item.codigo, item.modelo, item.placa);
        // The till's copy is read in two passes, so what the first has listed is skipped here. An
        // unknown item 45 is still offered, as "Nº 45".
        for (const int codigo : dosDavs) {
            // The till's copy may be older than the vehicle.
            const auto item = caixa.dmECF.itemse.localiza(&ItemSeDbf::codigo, codigo)
                                  .value_or(ItemSeDbf{.codigo = codigo, .modelo = "Nº " + QString::number(codigo)});
            if (std::ranges::count(itens, codigo, &CodigoENome::codigo) == 0)
                inclui(codigo, item.modelo, item.placa);
        }
    }
    return itens;
}

std::optional<QString> NomeDoVendedor(Caixa& caixa, int vendedor)
{
    const auto linha = LinhaDoCadastro(caixa, caixa.dmECF.funario, vendedor);
    return linha ? std::optional(linha->nome) : std::nullopt;
}

Currency PegaAliqInterUFCliente(Caixa& caixa, int cliente)
{
    if (!UsaBaseOffLine())
        return PegaAliqInterUF(caixa.banco, cliente);
    // A blank state gives 0 without a lookup; one missing from the till's table gives an empty
    // row's rate.
    const QString uf = tDbfPessoa(caixa.dmECF, cliente).uf;
    return uf.isEmpty() ? 0 : caixa.dmECF.aliq.localiza(&AliqDbf::estado, uf).value_or(AliqDbf()).interuf;
}
