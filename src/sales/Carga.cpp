/*
 * Fills the parts of an in-memory sales document from the database, one lookup for one part. A
 * loader first resets its part, so code 0 or a failed lookup leaves an empty part and not the
 * previous one. The plan loader reaches further than its own part: it also writes the document's
 * condition, instalments and price-table limit. A caller that holds stored instalments must
 * therefore assign them after loading the plan.
 */
#include "sales/Carga.h"

#include "core/Configuracao.h"
#include "core/Consumidor.h"
#include "core/Especie.h"
#include "core/Operador.h"
#include "core/Sessao.h"
#include "finance/Credito.h"

namespace {

// Maps a payment kind to the flag of the plan that accepts it. The pointers are given by position,
// so their order alone ties each one to its kind.
const auto aceitaEm = PorEspecie<bool tve_Plano::*>::completo(&tve_Plano::dn, &tve_Plano::tk, &tve_Plano::cr,
                                                              &tve_Plano::ch, &tve_Plano::ct, &tve_Plano::cc);

// Blanks around a stored value would break comparisons such as the one with
// PosicaoCliente::bloqueado, which reads its column through this.
QString aparado(const Linha& linha, const char* coluna)
{
    return linha[coluna].texto().trimmed();
}

} // namespace

tve_Venda vnd_NovaVenda(Banco& banco)
{
    tve_Venda venda = vnd_NovaVenda();
    vnd_CarregaVendedor(banco, venda, VendedorUsuarioLogado());
    // Without price tables the document starts with no plan, and the operator is not asked for
    // one.
    if (!tConfig::AtTabPreco())
        return venda;
    // A configured code of 0 or less means no default table: the document comes back without a
    // plan and the operator is asked to choose.
    if (const int tabela = ConfigInteira("AtCodDefaultTabela"); tabela > 0)
        vnd_CarregaPlano(banco, venda, tabela);
    else
        MostraNotificacao("Selecione a tabela de preço para iniciar.");
    return venda;
}

void vnd_CarregaDavOp(Banco& banco, tve_Venda& venda, int codigo)
{
    venda.davOp = {};
    if (codigo == 0)
        return;
    // The left join keeps an operation whose layout is not registered under table 'D'. The
    // layout's code is then read from the joined row, not from codrelat, so a code that points
    // nowhere is not passed on as if it existed.
    const auto achada = banco.linha(R"(SELECT d.*, e.codigo AS layout FROM davop d
                                       LEFT JOIN etiq_cad e ON e.codigo = d.codrelat AND e.tabela = 'D'
                                       WHERE d.codigo = $1)",
                                    {codigo});
    if (!achada)
        AbortaComMsg(QString("Falha ao carregar Operação de DAV do Código %1.").arg(codigo));
    const Linha& op = *achada;
    // Lots need both the shop's setting and the operation's own flag. A stored stock treatment of
    // 0 or less is raised to 1 before the cast, so the enum gets no value below 1.
    venda.davOp = {.codigo = codigo,
                   .nome = aparado(op, "nome"),
                   .lote = tConfig::EstLote() && op["lote"].logico(),
                   .tratEstoque = TratEstoque(std::max(1, op["tratestoque"].inteiro())),
                   .bloqVencido = op["bloqvencido"].logico(),
                   .bloqBloqueado = op["bloqbloqueado"].logico(),
                   .dtValid = op["dtvalid"].logico(),
                   .diasValid = op["diasvalid"].inteiro(),
                   .codRelat = op["layout"].inteiro(),
                   .bloqEntrega = op["bloqentrega"].logico()};
}

void vnd_CarregaPlano(Banco& banco, tve_Venda& venda, int codigo)
{
    venda.plano = {};
    // Cleared together with the plan, before the test for code 0, so a document without a plan is
    // not held to the previous price table. The condition and the instalments keep their values in
    // that case.
    venda.limitesPdv.PlanoTabelaPreco = 0;
    if (codigo == 0)
        return;
    const auto achado = banco.linha("SELECT * FROM at_planove WHERE codigo = $1", {codigo});
    if (!achado)
        AbortaComMsg(QString("Plano de Venda do código %1 não encontrado.").arg(codigo));
    const Linha& plano = *achado;
    // At least one instalment is assumed, so a stored 0 becomes 1. The discount limits lose their
    // sign: -5 and 5 both give a limit of 5.
    venda.plano = {.codigo = codigo,
                   .nome = aparado(plano, "nome"),
                   .modalidade = aparado(plano, "modalidade"),
                   .diasPrazo = plano["diasprazo"].inteiro(),
                   .nParcelas = std::max(1, plano["nparcelas"].inteiro()),
                   .nParcSup = plano["nparcsup"].inteiro(),
                   .nDiasParc = plano["ndiasparc"].inteiro(),
                   .prefixoRec = aparado(plano, "prefixorec"),
                   .tabPreco = plano["tabpreco"].logico(),
                   .entrada = plano["entrada"].valor(),
                   .descAcresI = plano["descacresi"].valor().abs(),
                   .descMaxI = plano["descmaxi"].valor().abs(),
                   .descMaxP = plano["descmaxp"].valor().abs(),
                   .descMaxSup = plano["descmaxsup"].valor().abs()};
    // The column has the kind's name in lower case, so a new payment kind needs both such a column
    // in at_planove and its entry in aceitaEm.
    for (const QString& especie : Especie::dePagamento)
        venda.plano.**aceitaEm.de(especie) = plano[especie.toLower()].logico();
    // This replaces the condition that a stored document brought along. Documents loaded with plan
    // code 0 return earlier and keep theirs.
    venda.condicao = venda.plano.modalidade;
    venda.nParcelas = venda.plano.nParcelas;
    venda.limitesPdv.PlanoTabelaPreco = tConfig::AtTabPreco() ? codigo : 0;
}

void vnd_CarregaCliente(Banco& banco, tve_Venda& venda, int codigo)
{
    venda.pessoa = {};
    if (codigo == 0)
        return;
    // The open credit is summed in the same query. The left join to filiais keeps a customer whose
    // invoicing branch does not exist, while the inner join to cliente is what makes an
    // unregistered person count as not found.
    const auto achado = banco.linha(R"(
        SELECT p.*, c.at_funario, c.planove, c.at_banco, f.codigo AS codfilnf,
               (SELECT sum(valorab) FROM credito WHERE resp = c.codigo AND posicao = 'AB') AS credito
        FROM usp_SeekPessoa($1) p
        JOIN cliente c ON c.codigo = p.codigo
        LEFT JOIN filiais f ON f.codigo = c.codfilnf)",
                                    {codigo});
    if (!achado)
        AbortaComMsg(QString("Cliente cód. %1 não encontrado.").arg(codigo));
    const Linha& cliente = *achado;
    // The invoicing branch matters only in wholesale mode with several stores; otherwise it is 0
    // whatever the registration says.
    venda.pessoa = {.atFunario = cliente["at_funario"].inteiro(),
                    .planove = cliente["planove"].inteiro(),
                    .atBanco = cliente["at_banco"].inteiro(),
                    .codFilNf = tConfig::ModoAtacado() && MultiLojas() ? cliente["codfilnf"].inteiro() : 0,
                    .creditoAberto = cliente["credito"].valor(),
                    .vencido = ChecaCreditoCliente(banco, codigo).vencido,
                    .bloqueado = aparado(cliente, "posicao") == PosicaoCliente::bloqueado};
    // Fills the base part, which the assignment above left at its defaults. It has to come second,
    // since that assignment replaces the whole object, base included.
    static_cast<tMdlPessoa&>(venda.pessoa) = PessoaDaLinha(cliente);
    // One registered for nobody is of whoever typed it there, not of the buyer.
    if (codigo == consumidorSemCadastro)
        venda.pessoa.cpfCgc.clear();
}

void vnd_CarregaVendedor(Banco& banco, tve_Venda& venda, int codigo)
{
    venda.vendor = {};
    if (codigo == 0)
        return;
    // An inactive seller is loaded too, with the flag set; it is vnd_ChecaVendedorInativo that
    // refuses one. An unknown code warns and leaves the seller empty, and the loading goes on.
    if (const auto vendedor = banco.linha("SELECT nome, inativo FROM at_funario WHERE codigo = $1", {codigo}))
        venda.vendor = {codigo, aparado(*vendedor, "nome"), (*vendedor)["inativo"].logico()};
    else
        MsgAtencao(QString("Vendedor cód. %1 não encontrado.").arg(codigo));
}

void vnd_CarregaReptante(Banco& banco, tve_Venda& venda, int codigo)
{
    venda.reptante = {};
    if (codigo == 0)
        return;
    // The name comes from the customers' table. An unknown code leaves the part empty without a
    // word, unlike the seller.
    if (const auto pessoa = banco.linha("SELECT nome FROM cliente WHERE codigo = $1", {codigo}))
        venda.reptante = {codigo, aparado(*pessoa, "nome")};
}

void vnd_CarregaItemSe(Banco& banco, tve_Venda& venda, int codigo)
{
    venda.itemSe = {};
    // Code 0 skips the query and then takes the same way out as a code that was not found: an
    // empty part and no warning.
    const auto achado = codigo == 0 ? std::nullopt : banco.linha("SELECT * FROM itemse WHERE codigo = $1", {codigo});
    if (!achado)
        return;
    const Linha& item = *achado;
    venda.itemSe = {.codigo = codigo,
                    .modelo = aparado(item, "modelo"),
                    .fabricante = aparado(item, "fabricante"),
                    .cor = aparado(item, "cor"),
                    .placa = aparado(item, "placa"),
                    .chassi = aparado(item, "chassi"),
                    .ano = item["ano"].inteiro(),
                    .nascimento = item["nascimento"].data(),
                    .pessoa = item["pessoa"].inteiro(),
                    .obs = aparado(item, "obs").left(3000),
                    .codItemSeTipo = item["coditemsetipo"].inteiro()};
}

void vnd_ChecaVendedorInativo(Banco& banco, int vendedor)
{
    // Asks the database again instead of trusting the flag in the document, which may have been
    // loaded before the seller was made inactive. A code without a row passes, because the query
    // looks for inactive sellers alone.
    if (const auto inativo =
            banco.linha("SELECT nome FROM at_funario WHERE codigo = $1 AND inativo = '1'", {vendedor})) {
        throw Erro("Vendedor Inativo!\nNão é possível finalizar a solicitação.\n\n   Código: "
                   + QString::number(vendedor) + "\n   Nome: " + aparado(*inativo, "nome"));
    }
}
