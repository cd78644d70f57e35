/*
 * Saves a production order, which consumes raw materials and puts products in the store, and reads
 * it back or prints it by its number. The order's lines are kept as stock movements: on loading,
 * the sign of the quantity separates what was produced from what was consumed. Saving checks the
 * records, locks the products, takes the number, writes the header and then posts, inside the
 * caller's transaction. Printing loads the stored order and hands it, with the person's row, to
 * the report class.
 */
#include "movements/OrdemDeProducao.h"

#include "core/CadastrosCitados.h"
#include "core/Campos.h"
#include "core/Dados.h"
#include "core/EnderecoImpresso.h"
#include "core/Operador.h"
#include "core/Relatorios.h"
#include "finance/QuadroImpresso.h"
#include "platform/Formatos.h"
#include "platform/Juncao.h"
#include "platform/Texto.h"
#include "stock/Lancamento.h"

namespace {

CabecalhoRelat cabecalhoDaOrdem(int numero)
{
    const tContribuinte loja = DadosEmpresa();
    // The store's own data go into the title, one line each, and so the report is told to put no
    // store there itself.
    const QStringList linhas{
        "ORDEM DE PRODUÇÃO Nº " + ComZeros(6, numero),
        loja.razaoSocial,
        EnderecoDe(loja).texto("{rua} {numero} {complem} - {bairro}"),
        EnderecoDe(loja).texto("CEP: {cep} - {cidade}/{uf}"),
        "TEL.: " + loja.fone + "     E-MAIL: " + loja.email,
        "CNPJ: " + loja.cnpj + "     INSC.EST.: " + loja.inscEst,
    };
    return {.titulo = linhas.join(u'\n'), .loja = LojaNoTitulo::Nenhuma};
}

class TFormProducaoRelatPadrao : public TFormRelat {
public:
    TFormProducaoRelatPadrao(int numero, const OrdemDeProducao& ordem, const std::optional<Linha>& pessoa)
        : TFormRelat(cabecalhoDaOrdem(numero))
    {
        identifica(ordem, pessoa);
        listaProdutos(ordem.itens);
        espaco(2);
        paragrafo(SeHouver("Observações: ", ordem.obs));
    }

private:
    void identifica(const OrdemDeProducao& ordem, const std::optional<Linha>& pessoa)
    {
        constexpr double altura = 8.5;
        // Without a record for the person, each of these fields is left blank and the order still
        // prints.
        const auto campo = [&](const char* coluna) { return pessoa ? (*pessoa)[coluna].texto().trimmed() : QString(); };
        const EnderecoImpresso endereco = pessoa ? EnderecoDe(*pessoa) : EnderecoImpresso();
        // The slash comes only with a number after it, so a single telephone has no loose
        // separator.
        const QString fones = campo("fone1") + SeHouver(" / ", campo("fone2")) + SeHouver(" / ", campo("fax"));
        Banda dados;
        // The fixed fields take 38 + 27 + 40 = 105 and the person's name gets the rest of the
        // line. Changing one of those widths means changing the 105 too.
        AdicionaCampos(dados, altura,
                       {{38, "Emissão", FormataDataHora(ordem.data)},
                        {27, "Posição", ordem.posicao.toUpper()},
                        {largura() - 105, "Pessoa", campo("nome"), {.negrito = true}},
                        {40, "CPF/CNPJ", campo("cpfcgc")}});
        // The same holds here: the 70 taken from the width is that of the second field.
        AdicionaCampos(dados, altura,
                       {{largura() - 70, "Endereço", endereco.texto("{rua} Nº {numero} - {complem} - {bairro}")},
                        {70, "CEP e Cidade", endereco.texto("{cep} - {cidade}/{uf}")}});
        AdicionaCampos(dados, altura, {{largura() - 70, "Telefones", fones}, {70, "E-mail", campo("email").toLower()}});
        dados.espaco(3);
        adiciona(dados);
    }

    void listaProdutos(const ListaAProduzir& itens)
    {
        using enum TipoColuna;
        Listagem listagem{.colunas = {{"Código", Inteiro}, {"Descrição"}, {"Un."}, {"Quantidade", Decimal, 3}},
                          .contaRegistros = false};
        // The cells follow the order of the columns above.
        for (const tEst_AProduzir& item : itens)
            listagem.linhas << QList<ValorListagem>{qint64(item.codigo), item.descProd, item.unProd, item.quant};
        AdicionaListagem(*this, listagem);
    }
};

} // namespace

Sql ProdutosComComposicao()
{
    // The condition names the table, so it fits only a query where `estoque` goes by its own name.
    return "estoque.codigo IN (SELECT codigo FROM prodcad)";
}

int GravaOrdemDeProducao(Banco& banco, const OrdemDeProducao& ordem)
{
    // Raw materials are listed with the products, because the balances of both change and both
    // have to be checked and locked. The same code may come in more than once, as when two
    // products take the same material.
    QList<int> produtos;
    for (const tEst_AProduzir& item : ordem.itens) {
        produtos << item.codigo;
        // The composition may have been changed since the item was entered.
        for (const tEst_MateriaPrima& materia : item.materias)
            produtos << materia.codMat;
    }
    ExigeCadastros(banco, {{Dados::tPessoa, {ordem.resp}}, {Dados::tEstoque, produtos}});
    est_TravaProdutos(banco, produtos);
    // The header and the movements share this number, by which the order is loaded later.
    const int numero = est_ProximoCodProducao(banco);
    est_GravaProducao(banco, {.codigo = numero, .resp = ordem.resp, .obs = ordem.obs, .data = Agora()});
    est_LancaProducao(banco, ordem.itens, numero);
    return numero;
}

OrdemDeProducao CarregaOrdemDeProducao(Banco& banco, int numero)
{
    // Products and raw materials are both movements of type 'PS' under the order's number. They
    // come by the product's search name, and in ledger order where that is equal.
    const auto respostas = banco.AbreVarias({
        {"SELECT data, posicao, resp, obs FROM producao WHERE codigo = $1", {numero}},
        {R"(SELECT r.codigo, e.nome, e.un, r.quant, r.info FROM razaloja r LEFT JOIN estoque e ON e.codigo = r.codigo
            WHERE r.movto = 'PS' AND r.processo = $1 ORDER BY e.busca, r.chavepri)",
         {numero}},
    });
    if (respostas[0].vazio())
        AbortaComMsg("Registro não encontrado.");
    const Linha cabecalho = respostas[0][0];
    OrdemDeProducao ordem{.resp = cabecalho["resp"].inteiro(),
                          .obs = cabecalho["obs"].texto().trimmed(),
                          .data = cabecalho["data"].dataHora(),
                          .posicao = TextoDoCodigo("producao", "posicao", cabecalho["posicao"].texto())};
    // Materials by the code of the product that consumed them. They are gathered apart because, in
    // order of name, a material may come before its product.
    QHash<int, QList<tEst_MateriaPrima>> consumidasPor;
    for (const Linha& movimento : respostas[1]) {
        const int codigo = movimento["codigo"].inteiro();
        const QString nome = movimento["nome"].texto().trimmed(), un = movimento["un"].texto().trimmed();
        // A movement of 10 for product 7 is an item. One of -4 for product 3 with "7" in `info` is
        // a material of item 7, with quantity 4. A quantity of 0 is neither.
        if (const Currency quant = movimento["quant"].valor(); quant > 0)
            ordem.itens << tEst_AProduzir{codigo, nome, un, quant};
        else if (quant < 0)
            consumidasPor[StrToInt2(movimento["info"].texto().trimmed())]
                << tEst_MateriaPrima{codigo, nome, un, -quant};
    }
    // A product for which no consumption was found gets an empty list.
    for (tEst_AProduzir& item : ordem.itens)
        item.materias = consumidasPor.value(item.codigo);
    return ordem;
}

void ImprimeOrdemDeProducao(Banco& banco, int numero)
{
    const StatusEmCurso status("Aguarde, gerando relatório...");
    const OrdemDeProducao ordem = CarregaOrdemDeProducao(banco, numero);
    // The city is joined on the left, so a person without one still has a row. Where the person
    // has no record there is no row, which the report accepts.
    const auto pessoa = banco.linha(
        R"(SELECT c.nome, c.cpfcgc, c.endereco, c.numero, c.complem, c.bairro, c.cep, c.fone1,
                  c.fone2, c.fax, c.email, m.nome AS cidade, m.uf
           FROM cliente c LEFT JOIN cidades m ON m.codigo = c.municipio WHERE c.codigo = $1)",
        {ordem.resp});
    VisualizarRelatorio(TFormProducaoRelatPadrao(numero, ordem, pessoa).conclui());
}
