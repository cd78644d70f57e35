/*
 * Turns column names and stored codes into what the operator reads. DescreveCampos filters the
 * columns of a result and has DescreveCampo look up title, width and decimals in one table, and in
 * regraDeTexto the function that puts codes into words; a list may then override the looks with
 * DefineAspectos. DescricaoCampo::valor applies the outcome to a row. The lookup tables are
 * static, built at first use and not changed afterwards, and their keys are in lower case, so
 * names are lowered before they are looked up.
 */
#include "core/Campos.h"

#include "core/Busca.h"
#include "core/Especie.h"

namespace {

/// By "table.column", or by the column alone where it means the same everywhere.
const QHash<QString, Aspecto>& aspectos()
{
    // DescreveCampo tries "table.column" first and the bare column next, so a qualified key is
    // needed just where a table departs from the common meaning: `dtultvnd` is "Data do Preço",
    // but in `cliente` it is "Última Compra". Keys must be in lower case or they are not found.
    // The numbers are the width in characters and, where given, the decimals; without the third
    // number the 2 of `Aspecto` holds.
    static const QHash<QString, Aspecto> porColuna = {
        {"codigo", {"Código", 7}},
        {"codprod", {"Produto", 7}},
        {"codfil", {"Filial", 4}},
        {"coduser", {"Usuário", 6}},
        {"useratu", {"Usuário", 6}},
        {"nome", {"Nome", 0}},
        {"descricao", {"Descrição", 0}},
        {"descresumo", {"Descrição Resumida", 22}},
        {"desccomp", {"Complemento", 24}},
        {"fantasia", {"Fantasia", 20}},
        {"nomeresp", {"Nome", 0}},
        {"nomefornec", {"Fornecedor", 0}},
        {"nomegrupo", {"Grupo", 16}},
        {"nomesubgrupo", {"Subgrupo", 16}},
        {"nomevendor", {"Vendedor", 16}},
        {"movintnome", {"Movimentação", 20}},
        {"transf", {"Transf. Recursivo", 5}},
        {"bloqsemest", {"Lançar Item s/ Estoque", 5}},
        {"etiqitens", {"Etiqueta Itens", 5}},
        {"lancrotativo", {"Rotativo", 5}},
        {"inativos", {"Itens Inativos", 5}},
        {"moventprereq", {"Exigir Doc. Origem", 5}},
        {"vinculosaida", {"Exigir Vinculo de Saída", 5}},
        {"ocultar_tributos", {"Ocultar tributos", 5}},
        {"userchk", {"Restrição de Usuário", 5}},
        {"nfelancto", {"NF no Lançamento", 5}},
        {"cfoptribe", {"CFOP Trib.(E)", 5}},
        {"cfoptribi", {"CFOP Trib.(I)", 5}},
        {"cfopste", {"CFOP St.(E)", 5}},
        {"cfopsti", {"CFOP ST.(I)", 5}},
        {"fil", {"Filial", 5}},
        {"nomefil", {"Filial", 20}},
        {"resp", {"Pessoa", 7}},
        {"fornec", {"Fornecedor", 7}},
        {"fabric", {"Fabricante", 7}},
        {"vendor", {"Vendedor", 7}},
        {"funario", {"Vendedor", 7}},
        {"planove", {"Plano", 5}},
        {"cpfcgc", {"CPF/CNPJ", 17}},
        {"cpf", {"CPF", 14}},
        {"cnpj", {"CNPJ", 17}},
        {"inscest", {"Inscrição Estadual", 15}},
        {"inscestrg", {"IE/RG", 15}},
        {"endereco", {"Endereço", 26}},
        {"numero", {"Número", 7}},
        {"complem", {"Complemento", 14}},
        {"compto", {"Complemento", 14}},
        {"bairro", {"Bairro", 16}},
        {"municipio", {"Município", 8}},
        {"cidade", {"Cidade", 16}},
        {"citnome", {"Cidade", 16}},
        {"estado", {"UF", 3}},
        {"uf", {"UF", 3}},
        {"ibge", {"IBGE", 8}},
        {"cep", {"CEP", 10}},
        {"fone", {"Telefone", 13}},
        {"fone1", {"Telefone", 13}},
        {"fone2", {"Telefone2", 13}},
        {"email", {"E-mail", 24}},
        {"tpcad", {"Relação", 11}},
        {"refcia", {"Referência", 14}},
        {"posicao", {"Posição", 10}},
        {"situacao", {"Situação", 8}},
        {"inativo", {"Inativo", 5}},
        {"inativar", {"Inativo", 5}},
        {"emissao", {"Emissão", 10}},
        {"vencto", {"Vencimento", 10}},
        {"dtentrada", {"Entrada", 10}},
        {"dtvalid", {"Validade", 10}},
        {"dtstatus", {"Atualização", 17}},
        {"docto", {"Documento", 11}},
        {"autorizacao", {"Autorização", 12}},
        {"nvenda", {"Venda", 8}},
        {"npedido", {"Pedido", 8}},
        {"serie", {"Série", 4}},
        {"operacao", {"Operação", 9}},
        {"movto", {"Movimento", 16}},
        {"especie", {"Espécie", 13}},
        {"condicao", {"Condição", 9}},
        {"obs", {"Observação", 26}},
        {"observ", {"Observação", 26}},
        {"un", {"UN", 4}},
        {"ean", {"Cód. Barras", 14}},
        {"codaux1", {"Cód.Aux.(1)", 12}},
        {"codaux2", {"Cód.Aux.(2)", 12}},
        {"codaux3", {"Cód.Aux.(3)", 12}},
        {"codncm", {"NCM", 9}},
        {"codcest", {"CEST", 8}},
        {"venda", {"Preço", 10}},
        {"unitario", {"Unitário", 10}},
        {"descacres", {"Desc./Acrés.", 10}},
        {"valorab", {"Em Aberto", 11}},
        {"valortot", {"Total", 11}},
        {"totnf", {"Total", 11}},
        {"valoraliq", {"Alíquota", 7}},
        {"aliq_fcp", {"FCP", 6}},
        {"reducaobasecalculo", {"Redução da Base", 8}},
        {"aliqpis", {"PIS", 6}},
        {"aliqcofins", {"COFINS", 6}},
        {"saida", {"Saída", 6}},
        {"cst", {"CST", 4}},
        {"codnatrec", {"Natureza", 8}},
        {"comissao", {"Comissão", 8}},
        {"descmaxp", {"Desc. Máx.", 8}},
        {"diasprazo", {"Prazo", 5}},
        {"nparcelas", {"Parcelas", 5}},
        {"ndias", {"Dias", 5}},
        {"nbanco", {"Banco", 5}},
        {"agencia", {"Agência", 7}},
        {"conta", {"Conta", 14}},
        {"quant", {"Quantidade", 10, decimaisDeQuantidade}},
        {"qtl", {"Qt. Loja", 10, decimaisDeQuantidade}},
        {"qtd", {"Qt. Depósito", 10, decimaisDeQuantidade}},
        {"fator", {"Fator", 7, decimaisDeQuantidade}},
        {"situacaocompra", {"Situação de Compra", 8}},
        {"colecao", {"Coleção", 7}},
        {"balanca", {"Balança", 5}},
        {"balancaval", {"Validade na etiqueta", 5}},
        {"quantm", {"Estoque Mínimo", 10, decimaisDeQuantidade}},
        {"quantmax", {"Estoque Máximo", 10, decimaisDeQuantidade}},
        {"multiplo", {"Múltiplo", 7, decimaisDeQuantidade}},
        {"fatorc", {"Fator de Compra", 7, decimaisDeQuantidade}},
        {"ultvenda", {"Preço Anterior", 10}},
        {"custoant", {"Custo Anterior", 10}},
        {"custofixo", {"Despesa Operacional", 10}},
        {"promocv", {"Preço Promocional", 10}},
        {"promocdt1", {"Início da Promoção", 10}},
        {"promocdt2", {"Fim da Promoção", 10}},
        {"icms_sai", {"Tributação", 5}},
        {"aliquota", {"Cód. Alíquota", 7}},
        {"ipi", {"IPI", 7}},
        {"piscof", {"PIS/COFINS", 7}},
        {"dtultve", {"Última Venda", 10}},
        {"dtultco", {"Última Compra", 10}},
        {"alterado", {"Alteração", 10}},
        {"ultaltera", {"Alteração", 10}},
        {"referencia", {"Referência", 20}},
        {"naocontribuinte", {"Não Contribuinte", 5}},
        {"conjuge", {"Cônjuge", 20}},
        {"mae", {"Mãe", 20}},
        {"segto", {"Segmento", 7}},
        {"spc", {"SPC", 5}},
        {"pesol", {"Peso Líquido", 9, 3}},
        {"pesob", {"Peso Bruto", 9, 3}},
        {"fonemp", {"Telefone do Emprego", 14}},
        {"morad", {"Mora Diária", 10}},
        {"diasvnd", {"Dias Prazo", 7}},
        {"at_funario", {"Vendedor do Cliente", 7}},
        {"at_rota", {"Rota", 7}},
        {"at_banco", {"Banco", 7}},
        {"ordembarque", {"Ordem de Embarque", 7}},
        {"codfilnf", {"Filial p/ NF", 7}},
        {"trans_placa", {"Placa", 14}},
        {"trans_uf", {"UF da Placa", 3}},
        {"trans_rntc", {"RNTC", 14}},
        {"cliente.dtultvnd", {"Última Compra", 10}},
        {"cliente.referencia", {"Outra Referência", 20}},
        {"selink", {"Serviço", 7}},
        {"emblink", {"Link Embalagem", 14}},
        {"flag_comparapeso", {"Compara Peso", 14}},
        {"tpconsumo", {"Consumo (dias)", 7}},
        {"prodweb", {"Loja Virtual", 14}},
        {"chkfunariovnd", {"Pede Funcionário", 14}},
        {"curva_abc", {"Curva ABC", 14}},
        {"cesta_basica", {"Cesta Básica", 14}},
        {"usrultvnd", {"Usuário do Preço", 7}},
        {"dtultvnd", {"Data do Preço", 10}},
        {"varcompra", {"Variação de Compra", 10}},
        {"fatorcusto", {"Fator de Custo", 10}},
        {"descitem", {"Desconto no Item", 14}},
        {"descplano", {"Desconto do Plano", 14}},
        {"promocsinc", {"Sincroniza Promoção", 14}},
        {"icmreduc", {"Redução ICMS", 10}},
        {"mrgsubst", {"Margem ST", 10}},
        {"estgen", {"Gênero", 7}},
        {"natrecpiscof", {"Natureza da Receita", 7}},
        {"codigotribut", {"Código Tributário", 14}},
        {"planocontaent", {"Conta Entrada", 7}},
        {"planocontasaida", {"Conta Saída", 7}},
        {"iat", {"Cálculo", 14}},
        {"ippt", {"Produção", 14}},
        {"codanp", {"Código ANP", 14}},
        {"descanp", {"Descrição ANP", 14}},
        {"vlpart", {"Valor de Partida", 10}},
        {"pglp", {"% GLP", 10}},
        {"pgnn", {"% GN Nacional", 10}},
        {"pgni", {"% GN Importado", 10}},
        {"dtultbalanco", {"Último Balanço", 10}},
        {"codfil_aux", {"Filial", 7}},
        {"cntfixo", {"Conta Fixa", 14}},
        {"coditemsetipo", {"Tipo", 7}},
        {"dtcadastro", {"Cadastro", 10}},
        {"dtentrega", {"Dt. Entrega", 10}},
        {"nfc-e", {"NFC-e", 7}},
    };
    return porColuna;
}

using Palavras = QHash<QString, QString>;

/// By "table.column", or by the column alone where it means the same everywhere.
const QHash<QString, Palavras>& palavras()
{
    // Shared by the flag columns below. A flag stored as anything but 1 or 0 is shown as it was
    // stored.
    static const Palavras simOuNao = {{"1", "Sim"}, {"0", "Não"}};
    static const Palavras titulo = {{"AB", "Aberto"}, {"PG", "Pago"}, {"CA", "Cancelado"}};
    // The same letter changes its meaning with the table: "A" in `posicao` is "Aberta" for
    // `movintc`, "Arquivada" for `compra` and "Aberto" by the bare key. A qualified entry replaces
    // the bare one whole, and the two are not merged, so it must list every letter that its table
    // is to show in words. Codes are written here in capitals, because the rule made from these
    // lists capitalizes what it looks up.
    static const QHash<QString, Palavras> porCampo = {
        {"posicao", {{"A", "Aberto"}, {"F", "Finalizado"}, {"C", "Cancelado"}}},
        {"situacao", {{"A", "Ativo"}, {"I", "Inativo"}}},
        {"tpcad",
         {{"C", "Cliente"},
          {"F", "Fornecedor"},
          {"B", "Fabricante"},
          {"P", "Representante"},
          {"T", "Transportador"},
          {"O", "Outros"}}},
        {"modalidade", {{"V", "À vista"}, {"P", "A prazo"}}},
        {"inativo", simOuNao},
        {"inativar", simOuNao},
        {"cliente.posicao", {{"L", "Liberado"}, {"B", "Bloqueado"}}},
        {"movint.movto", {{"E", "Entrada"}, {"S", "Saída"}}},
        {"movint.transf", simOuNao},
        {"movint.userchk", simOuNao},
        {"movint.vendor", simOuNao},
        {"movint.reptante", simOuNao},
        {"movint.fil", simOuNao},
        {"movint.bloqsemest", simOuNao},
        {"movint.multiplo", simOuNao},
        {"movint.etiqitens", simOuNao},
        {"movint.lancrotativo", simOuNao},
        {"movint.inativos", simOuNao},
        {"movint.moventprereq", simOuNao},
        {"movint.substitem", simOuNao},
        {"movint.importprecocadastro", simOuNao},
        {"movint.alterarvalor", simOuNao},
        {"movint.alterarcusto", simOuNao},
        {"movint.vinculosaida", simOuNao},
        {"movint.ocultar_tributos", simOuNao},
        {"movint.nfelancto", simOuNao},
        {"movint.flagaliqicms", simOuNao},
        {"movintc.posicao",
         {{"A", "Aberta"}, {"P", "Pendente"}, {"T", "Trânsito"}, {"F", "Finalizada"}, {"C", "Cancelada"}}},
        {"compra.posicao", {{"A", "Arquivada"}, {"I", "Iniciada"}, {"F", "Finalizada"}, {"C", "Cancelada"}}},
        {"pedido.posicao", {{"A", "Aberto"}, {"P", "Parcial"}, {"F", "Recebido"}, {"C", "Cancelado"}}},
        {"at_pedido.posicao",
         {{"A", "Aberto"}, {"X", "Externo"}, {"F", "Fechado"}, {"V", "Faturado"}, {"C", "Cancelado"}}},
        {"davpre.posicao",
         {{"A", "Aberto"},
          {"E", "Emitido"},
          {"F", "Fechado"},
          {"L", "Replicado"},
          {"R", "Replicado"},
          {"D", "Devolvido"},
          {"P", "Pendente"},
          {"C", "Cancelado"},
          {"V", "Liberado"}}},
        {"fc_nf.operacao", {{"EN", "Entrada"}, {"SA", "Saída"}}},
        {"fc_nf.nfe_sit",
         {{"A", "Autorizada"}, {"C", "Cancelada"}, {"I", "Inutilizada"}, {"D", "Denegada"}, {"R", "Rejeitada"}}},
        {"movpdv.movto",
         {{"AB", "Abertura"},
          {"FE", "Fechamento"},
          {"SU", "Suprimento"},
          {"SA", "Sangria"},
          {"VE", "Venda"},
          {"VE-", "Venda cancelada"},
          {"DV", "Devolução"},
          {"RE", "Recebimento"},
          {"GA", "Gaveta"}}},
        {"receber.posicao", titulo},
        {"pagar.posicao", titulo},
        {"credito.posicao", titulo},
    };
    return porCampo;
}

// Picks the function that puts a column's codes into words, or null when the column holds no
// codes, which callers must test for. Table and column must come in lower case. The ledger's
// movements and the payment species go first, since their words come from functions with rules of
// their own and not from a plain list.
std::function<QString(const QString&)> regraDeTexto(const QString& tabela, const QString& coluna)
{
    const QString campo = tabela + u'.' + coluna;
    if (campo == "razaloja.movto")
        return TextoDoMovto;
    if (campo == "movpdv.especie" || campo == "at_pedpg.especie")
        return TextoDaEspecie;
    // Only the table tells what a position's letter means.
    if (tabela.isEmpty() && coluna == "posicao")
        return nullptr;
    // The qualified list wins, then the one of the bare column. With `compra.posicao` "F" becomes
    // "Finalizada", while a table with no entry of its own falls back to the general `posicao` and
    // gives "Finalizado". When neither exists the list is empty, and the column is treated as
    // plain text.
    const Palavras textos = palavras().value(campo, palavras().value(coluna));
    if (textos.isEmpty())
        return nullptr;
    // The list is captured by value, so the function can outlive this call and be kept in a
    // `DescricaoCampo`. Blanks and case don't count in the lookup: " f " is found as "F". An
    // unknown code comes back untouched, with its blanks and its case.
    return [textos](const QString& codigo) { return textos.value(codigo.trimmed().toUpper(), codigo); };
}

// The width for a column that the table of looks doesn't know, by its type alone. For a date with
// time it holds even when the column is known.
int larguraUsual(TipoColuna tipo)
{
    switch (tipo) {
    case TipoColuna::Texto:
        return 14;
    case TipoColuna::DataHora:
        return 17;
    case TipoColuna::Decimal:
    case TipoColuna::Data:
        return 10;
    default:
        return 7;
    }
}

} // namespace

// The row is read by `nome`, so it must come from a query that returned this column. With a rule
// for codes the result is its text; otherwise the column's type decides how the value is shown.
// `decimais` plays no part here and is left to whoever uses the description.
ValorExibido DescricaoCampo::valor(const Linha& linha) const
{
    if (texto)
        return texto(linha[nome].texto());
    return ValorParaExibir(linha[nome], linha.tipo(nome));
}

// Begins with what the type alone tells, then lets the table of looks replace it, and last
// attaches the rule for codes. An unknown column therefore still gets a title and a width, and may
// have words for its codes.
DescricaoCampo DescreveCampo(const QString& tabela, const QString& coluna, TipoColuna tipo)
{
    DescricaoCampo campo{.nome = coluna.toLower(), .largura = larguraUsual(tipo)};
    // The qualified name goes first; tried second, the special entries of `cliente` would never be
    // reached, as their bare names are in the table too.
    auto aspecto = aspectos().constFind(tabela.toLower() + u'.' + campo.nome);
    if (aspecto == aspectos().cend())
        aspecto = aspectos().constFind(campo.nome);
    if (aspecto != aspectos().cend()) {
        campo.rotulo = aspecto->rotulo;
        // The table's widths for dates are made for a date alone. `emissao` gets its 10 characters
        // when the query returns a date, but keeps the 17 of larguraUsual when it returns date and
        // time, which would not fit in 10.
        campo.largura = tipo == TipoColuna::DataHora ? campo.largura : aspecto->largura;
        campo.decimais = aspecto->decimais;
    } else {
        // A title made from the name itself: `nfe_sit` becomes "Nfe sit".
        campo.rotulo = campo.nome.left(1).toUpper() + campo.nome.mid(1).replace(u'_', u' ');
    }
    campo.texto = regraDeTexto(tabela.toLower(), campo.nome);
    return campo;
}

// Keeps the order of the query. The type is taken by position and not by name, so a repeated name
// can't bring in the type of another column.
DescricoesDeCampos DescreveCampos(const Resultado& resultado, const QString& tabela)
{
    DescricoesDeCampos campos;
    const QStringList colunas = resultado.colunas();
    for (int indice = 0; indice < colunas.size(); ++indice) {
        // Drops the columns with secrets, the one that exists just for searches, and repeated
        // names. `indexOf` gives the first position of a name: for codigo, nome, codigo the third
        // has index 2 but is first found at 0, so it is left out. That matters in joins, because
        // DescricaoCampo::valor reads by name and could not tell the two apart.
        if (!CampoSecreto(colunas[indice]) && colunas[indice] != campoDeBusca
            && colunas.indexOf(colunas[indice]) == indice)
            campos.push_back(DescreveCampo(tabela, colunas[indice], resultado.tipo(indice)));
    }
    return campos;
}

// Matches by `campo.nome`, which DescreveCampo left in lower case, so the keys of `aspectos` and
// the names in `ocultos` must be bare column names in lower case. A column without an entry keeps
// its look, and the rule for codes is kept in any case. Here the parameter hides the function of
// the same name.
void DefineAspectos(DescricoesDeCampos& campos, const QHash<QString, Aspecto>& aspectos, const QStringList& ocultos)
{
    for (DescricaoCampo& campo : campos) {
        if (const auto aspecto = aspectos.constFind(campo.nome); aspecto != aspectos.cend()) {
            campo.rotulo = aspecto->rotulo;
            // Unlike in DescreveCampo, the width given holds for a date with time too, so such a
            // list must allow for the hour.
            campo.largura = aspecto->largura;
            campo.decimais = aspecto->decimais;
        }
        // Set for every column, not just the hidden ones: a second call with another list shows
        // again what the first had hidden.
        campo.visivel = !ocultos.contains(campo.nome);
    }
}

bool CampoSecreto(const QString& coluna)
{
    // Whole names are compared, in any case. A new column that holds a password or a key must be
    // added here, since DescreveCampos lets through what isn't listed.
    static const QStringList secretos = {"senha", "senhacot", "cod1", "token_nfce"};
    return secretos.contains(coluna, Qt::CaseInsensitive);
}

QString TextoDoCodigo(const QString& tabela, const QString& coluna, const QString& codigo)
{
    // regraDeTexto compares with names in lower case, hence the lowering here. It gives null for a
    // column without codes, and also for `posicao` with an empty table; the code is then returned
    // as it came.
    const auto regra = regraDeTexto(tabela.toLower(), coluna.toLower());
    return regra ? regra(codigo) : codigo;
}

// Reads a movement in two parts: two letters for the kind and perhaps a third sign. Nothing is
// trimmed or capitalized, so the code must come as the ledger stores it.
QString TextoDoMovto(const QString& movto)
{
    static const Palavras textos = {{"BL", "Balanço"},
                                    {"ZE", "Bl.Zerar"},
                                    {"CO", "Compra"},
                                    {"DF", "Dev. Compra"},
                                    {"CS", "Consignação"},
                                    {"DD", "Depósito/Depósito"},
                                    {"TD", "Depósito/Loja"},
                                    {"DV", "Dev. Venda"},
                                    {"TL", "Loja/Depósito"},
                                    {"MF", "Manifesto"},
                                    {"MD", "Manifesto Dev."},
                                    {"MI", "Mov. Interna"},
                                    {"XX", "Estorno"},
                                    {"PS", "Ord.Produção"},
                                    {"RO", "Romaneio"},
                                    {"TR", "Transf. Estoque"},
                                    {"TF", "Transf. Filial"},
                                    {"VE", "Venda"},
                                    {"MP", "Vnd.Depósito"},
                                    {"IT", "In.Téc.Produção"},
                                    {"EN", "Encomenda"},
                                    {"CE", "Cancel. de Encomenda"},
                                    {"RA", "Rend. Abate Bovino"},
                                    {"PA", "Processo Abate Bovino"}};
    // The two exceptions must be tested before the general rule, which looks at two letters: it
    // would make "VED" a plain "Venda" and "EN-" a "Cnc. Encomenda".
    if (movto == "VED")
        return "Dev.Venda";
    if (movto == "EN-")
        return "Baixa de Encomenda";
    // "CO-" is cut to "CO", found as "Compra", and its final "-" makes it "Cnc. Compra". A third
    // character other than "-" is dropped, and an unknown kind shows its two letters. An empty
    // code stays empty.
    const QString texto = textos.value(movto.left(2), movto.left(2));
    return movto.size() == 3 && movto.endsWith(u'-') ? "Cnc. " + texto : texto;
}

QString TextoDaEspecie(const QString& especie)
{
    // The names go by position, so their order must be the one in which `PorEspecie` takes the
    // species; swapping two would give each the other's name without any error.
    static const auto dePagamento =
        PorEspecie<QString>::completo("Dinheiro", "Ticket", "Crédito", "Cheque", "Cartão", "Carteira");
    // Codes that a sale's records carry beside the means of payment, such as change and closing.
    static const Palavras outras = {{Especie::troco, "Troco"},
                                    {Especie::trocoCredito, "Troco Crédito"},
                                    {Especie::compreSaque, "Compre&Saque"},
                                    {Especie::fechamento, "Fechamento"},
                                    {Especie::naoFinalizada, "Não Finalizado"}};
    // Capitals serve the lookup alone; a code found in neither list is returned as it was given.
    // The means of payment are asked first.
    const QString codigo = especie.toUpper();
    return dePagamento.de(codigo).value_or(outras.value(codigo, especie));
}

QString NomeNoCaixa(const QString& especie)
{
    // Only store credit departs from the common names. The comparison is exact, so the code must
    // be written as in `Especie`.
    return especie == Especie::credito ? creditoDaLoja : TextoDaEspecie(especie);
}

QString NomeNoPagamento(const QString& especie)
{
    // The last link of a chain: two names of its own, then NomeNoCaixa for store credit, then
    // TextoDaEspecie for the rest. A name changed in one of those shows here too, unless it is one
    // of these two.
    return especie == Especie::ticket ? "Ticket papel"
        : especie == Especie::cartao  ? "Cartão/PIX"
                                      : NomeNoCaixa(especie);
}
