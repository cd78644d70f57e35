/*
 * Prints what a customer needs to pay a sale by instalments. `carregaVenda` is the common gate of
 * the three functions that take a sale's code: it gathers the rows from the off-line store, and
 * they return silently when it finds no instalments on account. The payment book and the duplicata
 * are built from those rows, while the boletos are made from the central process that the sale
 * becomes once exported.
 */
#include "pos/pagamento/DocumentosDeCobranca.h"

#include "core/Caminhos.h"
#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/Operador.h"
#include "finance/Carne.h"
#include "finance/Duplicata.h"
#include "finance/Financ.h"
#include "finance/boleto/Boletos.h"
#include "pos/Reinicio.h"
#include "pos/cliente/DbfPessoa.h"
#include "pos/exportacao/MovimentoCentral.h"
#include "till_state/Modo.h"

namespace {

// Exists only complete: `parcelas` has at least one instalment, none of them a cheque.
struct VendaEmCarteira {
    VendaDbf venda;
    MovpdvDbf carteira;
    std::vector<ReceberDbf> parcelas;
};

std::optional<VendaEmCarteira> carregaVenda(BaseOffLine& dmECF, int codigo)
{
    const auto venda = dmECF.venda.localiza(&VendaDbf::codigo, codigo);
    const std::vector<MovpdvDbf> linhas = dmECF.movpdv.onde(&MovpdvDbf::codigo, codigo);
    const auto carteira = std::ranges::find(linhas, Especie::carteira, &MovpdvDbf::especie);
    std::vector<ReceberDbf> parcelas = dmECF.receber.onde(&ReceberDbf::codigo, codigo);
    // Cheques are kept as receivables too, but the customer has already handed them over, so they
    // are no instalments to collect.
    std::erase_if(parcelas,
                  [](const ReceberDbf& parcela) { return EspecieDoTitulo(parcela.docto) == Especie::cheque; });
    // Also guards the dereferences below. A sale paid wholly at the till ends here.
    if (!venda || carteira == linhas.end() || parcelas.empty())
        return std::nullopt;
    return VendaEmCarteira{*venda, *carteira, parcelas};
}

// The off-line store is asked first, so the server matters only for a customer missing there. When
// that fails too, the cashier is told and no book is printed.
std::optional<tMdlPessoa> sacadoDoCarne(Caixa& caixa, int cliente)
{
    if (caixa.dmECF.cliente.existe(&ClienteDbf::codigo, cliente))
        return tDbfPessoa(caixa.dmECF, cliente);
    try {
        return tPessoa(caixa.banco, cliente);
    } catch (const Erro&) {
        MsgAtencao("Não foi possível acessar a base de dados para geração da duplicata.\n"
                   "Por favor, tente novamente mais tarde.");
        return std::nullopt;
    }
}

} // namespace

void ImprimeCarneVendaPDV(Caixa& caixa, int codigo, bool visualizar)
{
    const auto dados = carregaVenda(caixa.dmECF, codigo);
    // Empty when either the sale or its customer is missing, so the one test below also makes
    // `dados` valid for the rest.
    const auto sacado = dados ? sacadoDoCarne(caixa, dados->venda.resp) : std::nullopt;
    if (!sacado)
        return;
    const auto vendedor = caixa.dmECF.funario.localiza(&CodigoNomeDbf::codigo, dados->venda.vendor);
    QList<ParcelaCarne> folhas;
    for (const ReceberDbf& parcela : dados->parcelas) {
        // The issue date is that of the movement on account, not today's, so a book printed again
        // later keeps it. An unknown seller just leaves the name blank.
        folhas << ParcelaCarne{.docto = parcela.docto,
                               .parcela = parcela.parcela,
                               .emissao = dados->carteira.dtstatus.date(),
                               .vencto = parcela.vencto,
                               .valor = parcela.valor,
                               .sacado = *sacado,
                               .vendorNome = vendedor ? vendedor->nome : QString()};
    }
    ImprimeCarne(folhas, visualizar);
}

// A sale of 300 with 200 on account gets one down payment line of 100, then a line for each
// instalment. With nothing paid at the till that first line is left out.
void ImprimeDuplicataVendaPDV(Caixa& caixa, int codigo, bool visualizar)
{
    const auto dados = carregaVenda(caixa.dmECF, codigo);
    if (!dados)
        return;
    const QDate emissao = dados->carteira.dtstatus.date();
    tDuplicata duplicata{.numero = codigo, .valor = dados->venda.valor, .emissao = emissao, .vencto = emissao};
    // One line for all that was paid at the till, cheques included and change taken off.
    if (const Currency entrada = dados->venda.valor - dados->carteira.valor; entrada > 0)
        duplicata.AdicionaEntrada(entrada);
    for (const ReceberDbf& parcela : dados->parcelas)
        duplicata.AdicionaParcela(false, parcela.vencto, parcela.valor);
    // The central record is preferred while the connection stands; otherwise the store's copy of
    // the customer serves.
    if (EstaOnLine() && caixa.banco.conectado())
        duplicata.SetSacado(tPessoa(caixa.banco, dados->venda.resp));
    else
        duplicata.SetSacado(tDbfPessoa(caixa.dmECF, dados->venda.resp));
    duplicata.Emite(visualizar);
}

void ImprimeBoletosVendaPDV(Caixa& caixa, int codigo)
{
    // The rows are not used here: this only keeps a sale without instalments from being exported
    // and asked about.
    if (!carregaVenda(caixa.dmECF, codigo))
        return;
    QString impedimento;
    do {
        // Repeated on each attempt, since the boletos need the central process number.
        // `VendaExportada` gives zero while there is none.
        ExportaSemInterromper(caixa, FilaNoCaixa::Sim, codigo);
        const int processo = VendaExportada(caixa, codigo);
        if (processo != 0 && SeServidorLivre(caixa.banco, [&] { ImprimeBoletosProcesso(caixa.banco, processo); }))
            return;
        // A process number with no boletos printed means that the server was busy. Off line the
        // loop ends without a question, as another attempt could not succeed.
        impedimento = processo != 0 ? "O servidor está ocupado." : "A venda ainda não foi exportada para o servidor.";
    } while (EstaOnLine() && PerguntaSimNao(impedimento + "\nDeseja tentar emitir os boletos novamente?"));
    MsgAtencao(impedimento
               + "\nOs boletos não foram emitidos: o cliente deve as parcelas sem eles, e as paga no caixa ou em "
               + Caminho::quitacaoAReceber + '.');
}

void ImprimeBoletosProcesso(Banco& banco, int processo)
{
    tBoletos boletos(banco);
    boletos.GeraBoletosProcesso(0, processo);
    boletos.ImprimeBoletos(ConfigLigada("PdvVisualizarBoleto"));
}
