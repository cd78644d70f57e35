/*
 * Loads internal movements and gives the calculations and checks that their lines need.
 * `CarregaMovInterna` reads the header, the ledger and the draft rows together, and takes the
 * lines from the ledger whenever it has any. Ledger rows hold signed base units, and are turned
 * back into packages, with the destination of a transfer recovered from its counterpart row. A
 * line's `chave` tells a posted line from a draft one. The rest finds linked documents, fills in
 * names, sorts lines and validates references.
 */
#include "movements/interna/MovInterna.h"

#include "core/Configuracao.h"
#include "core/Exibicao.h"
#include "core/Operador.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"
#include "stock/Locais.h"
#include "stock/PrecoDoCodBarras.h"
#include "stock/ProdutoAtual.h"

namespace {

// Expects an `i` with `codprod`, `grade`, `cor` and `lote`. The outer joins keep a line whose
// product, size, colour or lot is not registered; its names come out null. The text has no blanks
// at its ends, so it relies on `Sql` to separate the pieces it joins.
const char* const juncoesDosNomes =
    "LEFT JOIN estoque e ON e.codigo = i.codprod LEFT JOIN grade g ON g.codigo = i.grade "
    "LEFT JOIN cor c ON c.codigo = i.cor LEFT JOIN estlote l ON l.codigo = i.lote";

// Shared by loading and by `NomeiaItens`, so both queries must use these column names.
void leNomes(const Linha& linha, ItemMovInterna& item)
{
    item.nome = linha["nome"].texto().trimmed();
    item.un = linha["un"].texto().trimmed();
    item.nomeGrade = linha["nomegrade"].texto().trimmed();
    item.nomeCor = linha["nomecor"].texto().trimmed();
    item.nomeLote = linha["nomelote"].texto().trimmed();
    item.validade = linha["dtvalid"].data();
}

/// The rows of a query with the columns of `movint_tmp`, and the names of what they point to.
Sql comNomes(const Sql& linhas)
{
    // A package adds its own note to the product's name, and its unit comes before the product's.
    // The order by `id` matters beyond display: `itensDoRazao` pairs each counterpart with a row
    // that came earlier.
    return "SELECT i.*, concat_ws(' ', e.nome, (SELECT max(obs) FROM estcod WHERE ean = i.eanemb)) AS nome, "
           "  coalesce(nullif(i.unemb, ''), e.un) AS un, g.nome AS nomegrade, c.nome AS nomecor, l.nome AS nomelote, "
           "  l.dtvalid, u.nome AS nomeuser FROM ("
        + linhas + ") i" + juncoesDosNomes + "LEFT JOIN usuario u ON u.codigo = i.coduser ORDER BY i.id";
}

// Leaves `chave` unset, which is right for draft rows; `itensDoRazao` fills it for those of the
// ledger.
ItemMovInterna itemDe(const Linha& linha)
{
    ItemMovInterna item{.codigo = linha["codprod"].inteiro(),
                        .ean = linha["eanemb"].texto().trimmed(),
                        .quant = linha["quant"].valor(),
                        .unitario = linha["unitario"].valor(),
                        .fator = FatorDaEmbalagem(linha["fatorve"].valor()),
                        .grade = linha["grade"].inteiro(),
                        .cor = linha["cor"].inteiro(),
                        .lote = linha["lote"].inteiro(),
                        .local = linha["locdep"].inteiro(),
                        .destino = linha["locdep2"].inteiro(),
                        .codUser = linha["coduser"].inteiro(),
                        .nomeUser = linha["nomeuser"].texto().trimmed(),
                        .data = linha["data"].dataHora()};
    leNomes(linha, item);
    return item;
}

/// The ledger holds a base unit's price to four decimals. Of the box prices that give it, the one in whole cents is
/// what was typed.
Currency precoDaEmbalagem(Currency daUnidade, Currency fator)
{
    // A box of 12 typed at 10.00 is stored as 0.8333 a unit. Times 12 that is 9.9996, rounded
    // 10.00, and 10.00 / 12 gives 0.8333 again, so 10.00 is the answer. From 0.8334 the product is
    // 10.0008; 10.00 would give 0.8333, so the unrounded price stays.
    const Currency preco = daUnidade * fator;
    const Currency emCentavos = RoundToCurr(2, preco);
    return Currency(emCentavos / fator) == daUnidade ? emCentavos : preco;
}

ItensMovInterna itensDoRazao(const Resultado& razao, int sinal)
{
    ItensMovInterna itens;
    // Position in `itens` of each product's latest line that still waits for its counterpart.
    // Positions are kept rather than pointers, since the list moves as it grows.
    QHash<int, qsizetype> ultimaDoProduto;
    for (const Linha& linha : razao) {
        ItemMovInterna item = itemDe(linha);
        if (linha["info"].texto() == MovtoInterno::contrapartida) {
            if (ultimaDoProduto.contains(item.codigo)) {
                // `take` removes the entry, so one line receives one counterpart at most. The
                // counterpart only lends its place as the destination, and makes no line; if both
                // places are equal, the destination is zero.
                ItemMovInterna& lancado = itens[ultimaDoProduto.take(item.codigo)];
                lancado.destino = item.local == lancado.local ? 0 : item.local;
            }
            continue;
        }
        item.chave = linha["id"].inteiroLongo();
        // Multiplying by the direction's sign undoes the sign of the ledger, and the division
        // brings back packages. With a sign of -1 and a factor of 12, -24 becomes 2.
        item.quant = item.quant * sinal / item.fator;
        item.unitario = precoDaEmbalagem(item.unitario, item.fator);
        ultimaDoProduto[item.codigo] = itens.size();
        itens << item;
    }
    return itens;
}

ReferenciasMovInterna referenciasDe(const Linha& cabecalho)
{
    const auto texto = [&](const char* coluna) { return cabecalho[coluna].texto().trimmed(); };
    // A month kept as 5 reads 05, the two digits that `ConfereMesDaNota` demands. An empty value
    // stays empty and does not become 00.
    const auto doisDigitos = [&](const char* coluna) {
        return texto(coluna).isEmpty() ? QString() : lStr(2, texto(coluna), u'0');
    };
    return {.vinculado = cabecalho["nfvinculado"].inteiro(),
            .chaves = texto("nferefavulsas"),
            .modelo01 = {.uf = texto("ufrefnf"),
                         .ano = doisDigitos("emissaoanonf"),
                         .mes = doisDigitos("emissaomesnf"),
                         .cnpj = texto("cpfcgcnf"),
                         .serie = texto("serienf"),
                         .numero = cabecalho["numerorefnf"].inteiro()}};
}

} // namespace

QList<int> DocumentosDoNumero(Banco& banco, const TipoMovInterna& tipo, int pessoa, int numero)
{
    if (numero == 0)
        return {};
    const auto codigos = [&](const Sql& documentos) {
        QList<int> achados;
        for (const Linha& documento : banco.AbreSQL(documentos + "AND posicao <> 'C' ORDER BY codigo"))
            achados << documento[0].inteiro();
        return achados;
    };
    // Invoices are looked up by number alone; the person matters only for purchases.
    if (!tipo.devolveCompra())
        return codigos({"SELECT codigo FROM fc_nf WHERE numero = $1", {numero}});
    // `refcia` is matched as two characters, a dash, any zeros and then the whole number: for 123,
    // `NF-000123` fits and `NF-1123` does not. If the supplier has no such document, the number is
    // tried as our own code of the purchase.
    const QList<int> dele = codigos({"SELECT codigo FROM compra WHERE fornec = $1 AND refcia ~ ('^..-0*' || $2 || '$')",
                                     {pessoa, QString::number(numero)}});
    return dele.isEmpty() ? codigos({"SELECT codigo FROM compra WHERE codigo = $1", {numero}}) : dele;
}

// Answers a condition to be put in a query, not the documents themselves.
Sql DocumentosDaPessoa(Banco& banco, const TipoMovInterna& tipo, int pessoa)
{
    const Sql todos("posicao <> 'C'");
    const bool compra = tipo.devolveCompra();
    Sql dela = todos + Sql(compra ? "AND fornec = $1" : "AND resp = $1", {pessoa});
    // An entry's own invoice is what an earlier return made.
    if (!compra && tipo.entrada())
        dela += "AND operacao <> 'EN'";
    // A person without a single matching document gets the condition for all that are not
    // cancelled, so that the list does not open empty.
    return banco.linha(Sql(compra ? "SELECT 1 FROM compra WHERE" : "SELECT 1 FROM fc_nf WHERE") + dela + "LIMIT 1")
        ? dela
        : todos;
}

// Gives a copy and leaves the line itself alone. The package's code goes, because it would bring
// back a factor that no longer applies, but `nome` and `un` stay those of the package. Whoever
// shows the result must set them, as `linhasDe` does and `CompletaLotes` does through
// `NomeiaItens`.
ItemMovInterna ItemMovInterna::emUnidades() const
{
    ItemMovInterna solto = *this;
    solto.quant = unidades();
    solto.unitario = precoDaUnidade();
    solto.fator = 1;
    solto.ean.clear();
    return solto;
}

QString ItemMovInterna::tamanho() const
{
    return grade > 0 && tConfig::EstGradeCor()
        ? " [" + NomeDeGradeOuCor(nomeGrade) + "/" + NomeDeGradeOuCor(nomeCor) + "]"
        : QString();
}

// Without stock by place, the movement's stock decides where its goods lie, and lots chosen for
// the old one may not have them in the new. Marking the movement as imported makes `CompletaLotes`
// check its lines again.
void MovInterna::mudaEstoque(const QString& lugar)
{
    if (lugar != est && !itens.isEmpty() && !tConfig::EstQuantLoc())
        importado = true;
    est = lugar;
}

// A number of zero is a movement not saved yet, which may be edited whatever its position says.
bool MovInterna::editavel() const
{
    return numero == 0 || posicao == PosicaoMovInterna::aberta || posicao == PosicaoMovInterna::pendente;
}

// Needs all three: a type that puts goods in transit, a finished movement, and another one that it
// came from.
bool MovInterna::remessaRecebida() const
{
    return tipo.status == PosicaoMovInterna::emTransito && posicao == PosicaoMovInterna::finalizada && origem != 0;
}

Currency MovInterna::total() const
{
    Currency soma;
    for (const ItemMovInterna& item : itens)
        soma += item.subtotal();
    return soma;
}

// Adds the quantities as the lines show them, without factors: 2 boxes of 12 and 3 loose units
// make 5.
Currency MovInterna::quantidade() const
{
    Currency soma;
    for (const ItemMovInterna& item : itens)
        soma += item.quant;
    return soma;
}

std::optional<MovInterna> CarregaMovInterna(Banco& banco, int numero)
{
    const auto versao = std::make_shared<VersaoDeDocumento>(banco, TipoDeDocumento::MovInterna, numero);
    const std::vector<Resultado> lidos = banco.AbreVarias({
        {"SELECT * FROM movintc WHERE codigo = $1", {numero}},
        comNomes(
            {"SELECT r.chavepri AS id, r.codigo AS codprod, r.quant, r.unitario, r.unemb, m.eanemb, r.fatorve, "
             "  d.locdep, 0 AS locdep2, r.grade, r.cor, r.lote, r.coduser, r.data, r.info FROM razaloja r "
             "LEFT JOIN razalocdep d ON d.chavepri = r.chavepri LEFT JOIN razaloja_emb m ON m.razaloja = r.chavepri "
             "WHERE r.processo = $1 AND r.movto = $2",
             {QString::number(numero), MovtoInterno::lancado}}),
        comNomes({"SELECT * FROM movint_tmp WHERE codigo = $1", {numero}}),
    });
    // The header alone decides whether the movement exists; one without lines still loads.
    if (lidos[0].vazio())
        return std::nullopt;
    const Linha cabecalho = lidos[0][0];
    MovInterna movimento{.numero = numero,
                         .posicao = cabecalho["posicao"].texto(),
                         .tipo = CarregaTipoMovInterna(banco, cabecalho["movint"].inteiro()),
                         .filial = cabecalho["codfil"].inteiro(),
                         .emissao = cabecalho["emissao"].dataHora(),
                         .codUser = cabecalho["coduser"].inteiro(),
                         .resp = cabecalho["resp"].inteiro(),
                         .vendor = cabecalho["vendor"].inteiro(),
                         .reptante = cabecalho["reptante"].inteiro(),
                         .filOp = cabecalho["filop"].inteiro(),
                         .est = cabecalho["est"].texto().trimmed().toUpper(),
                         .obs = cabecalho["obs"].texto(),
                         .referencias = referenciasDe(cabecalho),
                         .ocultarTributos = cabecalho["ocultar_tributos"].logico(),
                         .origem = cabecalho["codorigem"].inteiro(),
                         .pedido = cabecalho["npedido"].inteiro(),
                         .versao = versao};
    // The direction is the one it was saved with, whatever its type says today.
    if (const QString direcao = cabecalho["tipo"].texto().trimmed(); !direcao.isEmpty())
        movimento.tipo.movto = direcao;
    movimento.itens = itensDoRazao(lidos[1], movimento.tipo.sinal());
    // Draft rows serve only when the ledger has none for this movement, so the two are not mixed.
    // They are taken as they stand, already in the line's own unit and without a sign to undo.
    if (lidos[1].vazio())
        std::ranges::transform(lidos[2], std::back_inserter(movimento.itens), itemDe);
    return movimento;
}

ItensMovInterna UnidadesLancadas(const MovInterna& movimento)
{
    ItensMovInterna itens;
    for (const ItemMovInterna& item : movimento.itens) {
        // Lines without a ledger key were not posted and are left out.
        if (item.chave != 0)
            itens << item.emUnidades();
    }
    return itens;
}

QSet<int> NomeiaItens(Banco& banco, ItensMovInterna& itens)
{
    QList<int> grades, cores, lotes;
    for (const ItemMovInterna& item : std::as_const(itens)) {
        grades << item.grade;
        cores << item.cor;
        lotes << item.lote;
    }
    // The four lists run side by side, one entry for each line, and the ordinality keeps their
    // order through the joins. That is what lets row `i` be written to line `i` below.
    const Resultado nomes = banco.AbreSQL(
        Sql("SELECT e.codigo, e.nome, e.un, g.nome AS nomegrade, c.nome AS nomecor, l.nome AS nomelote, l.dtvalid "
            "FROM unnest($1::integer[], $2::integer[], $3::integer[], $4::integer[]) "
            "  WITH ORDINALITY i (codprod, grade, cor, lote, ordem)",
            {ProdutosDe(itens), grades, cores, lotes})
        + juncoesDosNomes + "ORDER BY i.ordem");
    QSet<int> desconhecidos;
    for (int i = 0; i < nomes.tamanho(); ++i) {
        leNomes(nomes[i], itens[i]);
        // The code comes from the product's register, so a null means that the product does not
        // exist. Its line stays, with an empty name, and the caller gets the code to deal with.
        if (nomes[i]["codigo"].nulo())
            desconhecidos << itens[i].codigo;
    }
    return desconhecidos;
}

void OrdenaPorNome(ItensMovInterna& itens)
{
    // The first of name, size and colour that differs decides. Lines equal in all three keep their
    // order, since the sort is stable.
    std::ranges::stable_sort(itens, [](const ItemMovInterna& a, const ItemMovInterna& b) {
        for (const auto nome : {&ItemMovInterna::nome, &ItemMovInterna::nomeGrade, &ItemMovInterna::nomeCor}) {
            if (a.*nome != b.*nome)
                return VemAntes(a.*nome, b.*nome);
        }
        return false;
    });
}

// One entry for each line, repeats included; `NomeiaItens` needs it as long as its other lists.
QList<int> ProdutosDe(const ItensMovInterna& itens)
{
    QList<int> produtos;
    std::ranges::transform(itens, std::back_inserter(produtos), &ItemMovInterna::codigo);
    return produtos;
}

QMap<int, QString> PontosDeEstoque(Banco& banco, int filial)
{
    QMap<int, QString> pontos;
    // Keyed by the place's number, so the map runs in numeric order and a repeated number keeps
    // the last text.
    for (const QString& ponto : est_CarregaLocaisEstoque(banco, filial))
        pontos[NumeroDoLocal(ponto)] = ponto;
    return pontos;
}

void ConferePontosDaTransferencia(const TipoMovInterna& tipo, int local, int destino, const QString& produto)
{
    // Equal places are refused only for transfers with stock kept by place; elsewhere the two
    // numbers may coincide.
    if (tConfig::EstQuantLoc() && tipo.transfere() && destino == local)
        AbortaComMsg("A transferência recursiva não pode ser igual a Ponto de Estoque.\n" + produto);
}

void ConfereAnoDaNota(const QString& ano)
{
    // Counts digits and ignores other characters: 5 is refused and 05 passes.
    if (soNumero(ano).size() != 2)
        AbortaComMsg("Insira dois dígitos para o Ano!");
}

void ConfereMesDaNota(const QString& mes)
{
    if (soNumero(mes).size() != 2)
        AbortaComMsg("Insira dois dígitos para o Mês!");
    // Reached only with two digits, so it is left to refuse 00 and 13 to 99.
    if (StrToInt2(mes) < 1 || StrToInt2(mes) > 12)
        AbortaComMsg("Mês inválido, preencha entre 01 e 12!");
}

void ConfereCnpjDaNota(const QString& cnpj)
{
    // Punctuation does not count, so the number passes with or without its dots, slash and dash.
    if (soNumero(cnpj).size() != 14)
        AbortaComMsg("CNPJ inválido! Deve conter 14 dígitos.");
}

void ConfereNotaModelo01(Banco& banco, const NotaModelo01& nota)
{
    // A state is valid if the table of cities has at least one city in it. The first check that
    // fails ends the operation, so the operator sees one message at a time.
    if (!banco.linha("SELECT 1 FROM cidades WHERE uf = $1 LIMIT 1", {nota.uf}))
        AbortaComMsg("Estado inválido!");
    ConfereAnoDaNota(nota.ano);
    ConfereMesDaNota(nota.mes);
}
