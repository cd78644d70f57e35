/*
 * Builds the column descriptions for the grid of the product search. It describes the fields of
 * the search's first page, gives each a label, a visibility, a number format and a width, and then
 * moves the visible ones to the front. What shows depends on the user's saved columns, the
 * configuration and the price tables of the search's format. One list of names settles both
 * matters: being in it makes a column visible, and the position there is its place in the grid.
 */
#include "stock/ColunasDaPesquisa.h"

#include "core/Configuracao.h"
#include "core/Preferencias.h"

namespace {

// A price column takes the name of its price table, which is tried before the fixed labels. A
// field found in neither keeps the label it came with.
QString rotuloDe(const DescricaoCampo& campo, const FormatoDaLinha& formato)
{
    // clang-format off
    static const QHash<QString, QString> rotulos = {
        {"nome", "Descrição"}, {"ean", "Cód.Barras"}, {"fatorean", "Fator(EAN)"}, {"unean", "Un.(EAN)"},
        {"descgrade", "Grade"}, {"desccor", "Cor"}, {"grade", "Cód.Grade"}, {"cor", "Cód.Cor"}, {"qtl", "Qt.Loja"},
        {"qtd", "Qt.Depósito"}, {"qt", "Quantidade"}, {"vendapadrao", "Preço Padrão"},
        {"flagpromocao", "Em Promoção"}, {"promocdt1", "Início Promoção"}, {"promocdt2", "Fim Promoção"},
        {"promocdt1_1", "Início Promoção Vigente"}, {"promocdt2_1", "Fim Promoção Vigente"},
        {"dtultve", "Últ. Venda"}, {"dtultco", "Últ. Compra"}, {"dtultbalanco", "Últ. Balanço"},
        {"quantm", "Qt.Mínima"}, {"quantmax", "Qt.Máxima"}, {"balancaval", "Validade na etiqueta (dias)"},
        {"descmaxitem", "Desc. Máx."}, {"qntint", "Qt.Inteira"}, {"subgrupo", "Cód.Subgrupo"},
        {"nomesub", "Subgrupo"}, {"artigo", "Cód.Artigo"}, {"artigonome", "Artigo"}, {"linha", "Cód.Linha"},
        {"linhanome", "Linha"}, {"colecao", "Cód.Coleção"}, {"colecaonome", "Coleção"}, {"local", "Cód.Local"},
        {"localnome", "Local"}, {"similar", "Cód.Similar"}, {"similarnome", "Similar"}, {"fornec", "Cód.Fornecedor"},
        {"fornecnome", "Fornecedor"}, {"fabric", "Cód.Fabricante"}, {"fabricnome", "Fabricante"},
        {"indexador", "Cód.Indexador"}, {"indexadornome", "Indexador"}, {"indexadorvalor", "Valor do Indexador"},
        {"indexadorpesol", "Indexa pelo Peso"}, {"selink", "Cód.Serviço"}, {"selinknome", "Serviço"},
        {"obs", "Cód.Observação"}, {"obs_item", "Observação"},
        {"icms_sai", "ICMS"}, {"aliquota", "Cód.Alíquota"}, {"aliqicm", "Alíquota ICMS"},
        {"reducaobase", "Redução da Base"}, {"piscof", "Cód.PIS/COFINS"},
        {"piscofdesc", "PIS/COFINS"}, {"cst_piscofins", "CST PIS/COFINS"}, {"aliq_pis", "PIS"},
        {"aliq_cofins", "COFINS"}, {"planocontaent", "Cód.Conta Entrada"}, {"nomeplanocontaent", "Conta Entrada"},
        {"planocontasaida", "Cód.Conta Saída"}, {"nomeplanocontasaida", "Conta Saída"}, {"codanp", "Cód.ANP"},
    };
    // clang-format on
    for (const tTabela& tabela : formato.precosPorTabela) {
        if (campo.nome == tabela.coluna())
            return tabela.nome;
    }
    return rotulos.value(campo.nome, campo.rotulo);
}

// Adjusts only the fields named here; the others keep the decimals, text and width that they were
// described with.
void ajustaAspecto(DescricaoCampo& campo)
{
    static const QStringList quantidades = {"qt", "fatorean", "quantm", "quantmax", "multiplo", "fatorc"};
    static const QStringList marcas = {"lote", "balanca", "descitem", "descplano", "flagpromocao", "comissionado"};
    static const QHash<QString, int> larguras = {{"unean", 4}, {"lote", 4}, {"descgrade", 6}, {"desccor", 9}};
    if (quantidades.contains(campo.nome))
        campo.decimais = decimaisDeQuantidade;
    // The mark arrives as text, and only "1" counts as yes; an empty one shows as no.
    if (marcas.contains(campo.nome))
        campo.texto = [](const QString& marca) { return TextoExibido(marca == "1"); };
    campo.largura = larguras.value(campo.nome, campo.largura);
}

/// The product's own columns, as the user keeps them in the table's lookup, and then what only the search adds.
QStringList colunasVisiveis(Banco& banco, const FormatoDaLinha& formato)
{
    QStringList visiveis;
    for (const ColunaSalva& salva : LeColunasSalvas(banco, DonoDasColunas::Tabela, "estoque"))
        visiveis << salva.campo;
    // These defaults stand in only when the user has saved no columns. What follows is added in
    // either case, so a saved choice cannot hide it.
    if (visiveis.isEmpty()) {
        visiveis = {"codigo", "nome", "un", "venda"};
        if (tConfig::EstCodAux())
            visiveis << "codaux1";
    }
    // A name may enter the list twice, as when the user saved `qt` as well. That does no harm,
    // because `contains` and `indexOf` are satisfied with the first one.
    if (ConfigLigada("Est_exibeQuantConAux"))
        visiveis << (tConfig::EstEstoqueDeposito() ? QStringList{"qtl", "qtd"} : QStringList{"qt"});
    // Names may be listed that the search did not return: the list is only consulted for fields
    // that exist, so the extra ones match nothing.
    visiveis << QStringList{"descgrade", "desccor"};
    if (formato.comEan)
        visiveis << "ean";
    visiveis << QStringList{"fatorean", "unean"};
    if (tConfig::EstLote())
        visiveis << "lote";
    for (const tTabela& tabela : formato.precosPorTabela)
        visiveis << tabela.coluna();
    return visiveis;
}

} // namespace

DescricoesDeCampos ColunasDaPesquisa(Banco& banco, const PesquisaDeProdutos& pesquisa)
{
    DescricoesDeCampos campos = DescreveCampos(pesquisa.pagina(0), "estoque");
    std::erase_if(campos, [](const DescricaoCampo& campo) { return campo.nome == "ordem"; });

    const QStringList visiveis = colunasVisiveis(banco, pesquisa.formato());
    for (DescricaoCampo& campo : campos) {
        campo.rotulo = rotuloDe(campo, pesquisa.formato());
        // The mark of the sorted column is appended to the finished label, so it has to come after
        // the assignment above, which would wipe it out.
        if (campo.nome == pesquisa.ordem().coluna)
            campo.rotulo += pesquisa.ordem().decrescente ? " »" : " «";
        campo.visivel = visiveis.contains(campo.nome);
        ajustaAspecto(campo);
    }
    // With this many columns the grid scrolls anyway, and what they leave would not tell one name from the next.
    const bool larga = std::ranges::count(campos, true, &DescricaoCampo::visivel) > 7;
    // Eight visible columns are enough for this; with seven the name keeps its own width.
    if (const auto nome = std::ranges::find(campos, QString("nome"), &DescricaoCampo::nome);
        larga && nome != campos.end())
        nome->largura = 36;
    // The key is the place in the list of visible names. With `codigo`, `nome`, `un` and `venda`
    // first, `un` gets 2. All hidden columns share one key, the list's size, which puts them last,
    // and the stable sort keeps them in the order in which they were described.
    std::ranges::stable_sort(campos, {}, [&](const DescricaoCampo& campo) {
        return campo.visivel ? visiveis.indexOf(campo.nome) : visiveis.size();
    });
    return campos;
}
