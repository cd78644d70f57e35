/*
 * Links the items of a supplier's invoice to the shop's own products through rows of `estcod`, and
 * keeps those links for later invoices. Items begin without a product; `ClassificaItens` fills in
 * those whose barcode or supplier key is stored, and `GravaVinculo` stores a link under either
 * code. `GravaCadastroInicial` prepares the registry's data when the product has to be created.
 * `GravaVinculosDaNota` then records the whole invoice's result, with the fiscal codes it brings.
 * Lookup and storage share the same helpers for building codes, so a change to a code's form
 * affects both.
 */
#include "purchasing/xml/Associacao.h"

#include "core/Configuracao.h"
#include "core/EmTransacao.h"
#include "core/Operador.h"
#include "core/Sessao.h"
#include "core/fiscal/CodTributario.h"
#include "core/fiscal/SituacaoTributaria.h"
#include "platform/Formatos.h"
#include "platform/Ini.h"
#include "platform/Texto.h"
#include "products/cadastro/CadastroDeProdutos.h"
#include "purchasing/recebimento/Item.h"
#include "purchasing/xml/Importacao.h"
#include "stock/CodBarras.h"
#include "stock/Lancamento.h"

namespace {

/// The codes that an item may be stored under, the first that exists being its link.
QStringList codigosDe(const ItemAssociado& item, int fornecedor)
{
    // Order matters: barcodes come first and the supplier key last, so a barcode link wins when
    // both are stored.
    QStringList codigos = item.codigosDeBarras();
    // With no known supplier there is no key to look for, and only the barcodes are tried.
    if (fornecedor > 0)
        codigos << item.chaveDoFornecedor(fornecedor);
    return codigos;
}

/// A barcode already stored keeps its zeros as they are there.
QString codBarrasAGravar(Banco& banco, const ItemAssociado& item)
{
    // The same barcode may be stored with or without leading zeros. `array_position` prefers the
    // spelling that comes first in `codigosDeBarras`, so the invoice's own spelling wins over the
    // stripped one.
    const Celula gravado =
        banco.escalar("SELECT ean FROM estcod WHERE ean = ANY ($1) ORDER BY array_position($1, ean::text) LIMIT 1",
                      {item.codigosDeBarras()});
    return gravado.nulo() ? item.codBarras() : gravado.texto();
}

void passaCodigoAoProduto(Banco& banco, int produto, const QString& codigo)
{
    const auto dono = IncluiCodBarrasSeLivre(banco, produto, {.ean = codigo});
    if (!dono)
        return;
    // Every other product loses the code here, and the second inclusion is needed only when the
    // first one answered that another product had it.
    banco.enfileira("DELETE FROM estcod WHERE ean = $1 AND codigo <> $2", {codigo, produto});
    if (dono->produto != produto)
        IncluiCodBarrasSeLivre(banco, produto, {.ean = codigo});
}

bool temDigitos(const QString& texto, int quantos)
{
    return texto.size() == quantos && SoTemDigitos(texto);
}

/// How many pieces the purchase unit holds, where the invoice is taxed by the piece; else 1.
Currency pecasDaEmbalagem(const ItemDoFornecedor& item)
{
    // A zero quantity would divide by zero. An item taxed by a measure, such as KG, has no pieces
    // to count.
    if (item.qCom == 0 || !MedidaDaUnidade(item.uTrib).isEmpty())
        return 1;
    // 2 "CX" taxed as 24 "UN" give 24 / 2 = 12 pieces in each.
    const Currency pecas = item.qTrib / item.qCom;
    // The count must be whole and must multiply back exactly, since the quotient is rounded to
    // four decimals: 60000.5 / 30000 becomes 2.0000, but 2 * 30000 is not 60000.5, so the answer
    // is 1. 10 / 3 fails earlier, as 3.3333 is not whole.
    return pecas > 1 && pecas == TruncToCurr(0, pecas) && pecas * item.qCom == item.qTrib ? pecas : 1;
}

QString semZerosAFrente(const QString& codBarras)
{
    // A text of zeros alone comes out empty, and so counts as no barcode.
    return codBarras.mid(std::ranges::find_if(codBarras, [](QChar digito) { return digito != u'0'; })
                         - codBarras.begin());
}

/// The barcode that a till scans; 14 digits are a case's.
QString codBarrasDaPeca(const ItemDoFornecedor& item)
{
    // The taxed unit's barcode is tried first, being the smaller unit's. Digits are counted
    // without leading zeros, so a 13-digit code padded to 14 still passes as a piece's, and it is
    // returned with its zeros.
    for (const QString& codigo : {item.cEanTrib, item.cEan}) {
        if (!codigo.isEmpty() && !temDigitos(semZerosAFrente(codigo), 14))
            return codigo;
    }
    return {};
}

/// Distributors bill a medicine's own box as "CX". A bale of them is a bale.
bool ehCaixaDeRemedio(const ItemDoFornecedor& item)
{
    return item.uCom.startsWith(u'C') && QStringList{"3002", "3003", "3004"}.contains(item.ncm.left(4));
}

/// The origin of the goods once this shop sells them: what its supplier imported was bought in Brazil.
QString origemNaVenda(const QString& orig)
{
    static const QMap<QString, QString> compradas{{"1", "2"}, {"6", "7"}};
    return compradas.value(orig, orig);
}

/// How the product is taxed on its sale, as far as the invoice tells: its substitution has been charged for good.
QString situacaoNaVenda(const IcmsDaNota& icms)
{
    if (icms.cst == cstMonofasicoCobrado)
        return SituacaoTributaria::substituida;
    // An invoice line carries either a CST or a CSOSN; the CST is read only when the CSOSN is
    // empty.
    const CodTributario& tributo = icms.csosn.isEmpty() ? fisco_Cst(icms.cst) : fisco_CodTributario(icms.csosn, true);
    // Any other taxation gives an empty text, which `PodeTerStPorGuia` reads as substitution not
    // yet charged.
    return tributo.letra == SituacaoTributaria::substituida ? tributo.letra : QString();
}

void atualizaClassificacaoFiscal(Banco& banco, const ItensAssociados& itens)
{
    const bool comNcm = ConfigLigada("Compra_AtualizarNCM");
    // Maps keep one entry per product, and their `keys()` and `values()` come in the same order,
    // which is what lets `unnest` pair them below.
    QMap<int, QString> ncms, cests;
    for (const ItemAssociado& item : itens) {
        // When two lines are the same product, the last valid NCM stays, while for the CEST below
        // the first one does.
        if (comNcm && temDigitos(item.ncm, 8) && item.ncm != "00000000")
            ncms[item.produto] = item.ncm;
        if (temDigitos(item.cest, 7) && !cests.contains(item.produto))
            cests[item.produto] = item.cest;
    }
    est_TravaProdutos(banco, ncms.keys() + cests.keys());
    // `estgen` is the NCM's first two digits as a number: "30049099" gives 30. The cast relies on
    // the check for eight digits above.
    banco.enfileira("UPDATE estoque e SET codncm = n.ncm, estgen = left(n.ncm, 2)::integer "
                    "FROM unnest($1::integer[], $2::text[]) n (codigo, ncm) WHERE e.codigo = n.codigo",
                    {ncms.keys(), ncms.values()});
    // A seven-character CEST already registered is kept, except '0123456', which counts as not
    // filled in.
    banco.enfileira("UPDATE estoque e SET codcest = n.cest FROM unnest($1::integer[], $2::text[]) n (codigo, cest) "
                    "WHERE e.codigo = n.codigo "
                    "AND (e.codcest IS NULL OR e.codcest = '0123456' OR length(trim(e.codcest)) <> 7)",
                    {cests.keys(), cests.values()});
}

QString campo(const QString& linha, int numero)
{
    // Fields are counted from 1, so field 2 of "A;B;C" is "B". A field past the end is empty.
    return linha.section(u';', numero - 1, numero - 1);
}

} // namespace

QString ItemAssociado::codBarras() const
{
    return semZerosAFrente(cEan);
}

QStringList ItemAssociado::codigosDeBarras() const
{
    QStringList codigos;
    // The order is the search order: as written, without zeros, then the equivalents.
    // `removeDuplicates` keeps the first of each, so it does not disturb that order.
    if (const QString semZeros = codBarras(); !semZeros.isEmpty())
        codigos << cEan << semZeros << CodBarrasEquivalentes(cEan);
    codigos.removeDuplicates();
    return codigos;
}

bool ItemAssociado::temCodBarrasDeCadastro() const
{
    // Leading zeros do not count, so a shorter code padded to 13 digits is refused.
    return temDigitos(codBarras(), 13) || temDigitos(codBarras(), 14);
}

bool ItemAssociado::temCodBarrasDeCaixa() const
{
    // It is a box's code when the piece's differs from it, or when it has 14 digits and no other
    // code is given for the piece.
    return !cEan.isEmpty() && semZerosAFrente(codBarrasDaPeca(*this)) != codBarras();
}

bool ItemAssociado::vemEmCaixas() const
{
    return MedidaDaUnidade(uCom).isEmpty() && !uCom.startsWith("UN") && pecasDaEmbalagem(*this) == 1;
}

QString ItemAssociado::chaveDoFornecedor(int fornecedor) const
{
    // The key shares the `ean` column with the barcodes; its "F" and "|" keep it from being taken
    // for one made of digits.
    return "F" + QString::number(fornecedor) + "|" + cProd.trimmed();
}

QString ItemAssociado::associadoEm() const
{
    return produto == 0 ? QString() : QString::number(produto) + "." + nomeDoProduto;
}

ItensAssociados ItensParaAssociar(const NotaDoFornecedor& nota)
{
    ItensAssociados itens;
    for (const ItemDoFornecedor& item : nota.itens)
        itens.push_back({item});
    return itens;
}

void ClassificaItens(Banco& banco, ItensAssociados& itens, int fornecedor)
{
    auto semVinculo = itens | std::views::filter([](const ItemAssociado& item) { return item.produto == 0; });
    QStringList procurados;
    for (const ItemAssociado& item : semVinculo)
        procurados += codigosDe(item, fornecedor);

    // One query serves all the items. If a code belongs to several products, `DISTINCT ON` with
    // this ordering takes the lowest product number.
    QHash<QString, DonoDoCodigo> donos;
    for (const Linha& linha :
         banco.AbreSQL("SELECT DISTINCT ON (s.ean) s.ean, s.codigo, e.nome FROM estcod s "
                       "JOIN estoque e ON e.codigo = s.codigo WHERE s.ean = ANY($1) ORDER BY s.ean, s.codigo",
                       {procurados}))
        donos[linha["ean"].texto()] = {linha["codigo"].inteiro(), linha["nome"].texto().trimmed()};

    for (ItemAssociado& item : semVinculo) {
        const QStringList codigos = codigosDe(item, fornecedor);
        // The first code with an owner decides, in the order of `codigosDe`. An item with none
        // keeps product 0.
        const auto achado =
            std::ranges::find_if(codigos, [&](const QString& codigo) { return donos.contains(codigo); });
        if (achado == codigos.end())
            continue;
        item.produto = donos[*achado].produto;
        item.nomeDoProduto = donos[*achado].nome;
        item.vinculo = *achado == item.chaveDoFornecedor(fornecedor) ? TipoDeVinculo::manual : TipoDeVinculo::codBarras;
    }
}

std::optional<DonoDoCodigo> OutroDonoDoCodBarras(Banco& banco, const ItemAssociado& item)
{
    // It asks about the very spelling that `GravaVinculo` would store for a barcode link, so the
    // answer matches what that would take away.
    const auto dono = banco.linha("SELECT e.codigo, e.nome FROM estcod s JOIN estoque e ON e.codigo = s.codigo "
                                  "WHERE s.ean = $1 AND s.codigo <> $2",
                                  {codBarrasAGravar(banco, item), item.produto});
    return dono ? std::optional(DonoDoCodigo{(*dono)[0].inteiro(), (*dono)[1].texto().trimmed()}) : std::nullopt;
}

void GravaVinculo(Banco& banco, const ItemAssociado& item, int fornecedor, ChaveDoVinculo chave)
{
    // The supplier is required even for a link by barcode.
    if (fornecedor <= 0) {
        return MsgAtencao("Não é possível salvar o vínculo com fornecedor desconhecido.\nRegularize o cadastro do "
                          "fornecedor e importe o XML novamente.");
    }
    const QString codigo =
        chave == ChaveDoVinculo::CodBarras ? codBarrasAGravar(banco, item) : item.chaveDoFornecedor(fornecedor);
    // A code that is too long is refused rather than cut, since later searches use the whole key
    // and would not find a shortened one.
    if (codigo.size() > tamanhoDoCodBarras) {
        return Alo("Não é possível armazenar o vínculo estabelecido para futuras consultas no sistema, devido ao "
                   "tamanho do código gerado que ultrapassa o limite.\nPara registro permanente, regularize pelo "
                   "Código de Barras.");
    }
    AlteraProduto(banco, item.produto, [&] { passaCodigoAoProduto(banco, item.produto, codigo); });
}

bool PodeTerStPorGuia(const ItemDoFornecedor& item)
{
    // A CFOP that begins with 6 is a sale between states, and a CEST marks goods that substitution
    // may cover.
    return item.cfop.startsWith(u'6') && !item.cest.isEmpty() && situacaoNaVenda(item.icms).isEmpty();
}

QString GravaCadastroInicial(const ItemDoFornecedor& item)
{
    const Currency pecas = pecasDaEmbalagem(item);
    const QString ean = codBarrasDaPeca(item);
    // The item is wrapped only to use the test that `ItemAssociado` has.
    const bool codigoDeCaixa = ItemAssociado{item}.temCodBarrasDeCaixa();
    // A box barcode is enough to make it a box, whatever the unit says. A medicine's "CX" without
    // a piece count is instead the product itself, sold as it comes.
    const bool emCaixas = codigoDeCaixa || (UnidadeDeCaixa(item.uCom) && !(pecas == 1 && ehCaixaDeRemedio(item)));
    const bool aMedida = !MedidaDaUnidade(item.uCom).isEmpty();
    // The product is what the barcode is on. Toilet paper's is on the pack, but none is on a box or a kilo.
    const bool pelaPeca = pecas > 1 && (emCaixas || aMedida || item.cEan.isEmpty());
    // A box whose contents are unknown: neither the unit nor the cost of a piece can be worked out
    // from the invoice.
    const bool semPecas = pecas == 1 && emCaixas && !aMedida;
    QString un = pelaPeca ? item.uTrib : item.uCom;
    // Most of a medicine's listed price is taken off its line, and substitution is added to that of beer. What is given
    // away says by its listed price what it would cost.
    const bool dado = item.vProd - item.vDesc <= item.qCom * 0.01_rs;
    // The share of the listed price that was really paid. With 100.00 listed and a cost of 40.00,
    // it is 0.4, and a piece listed at 2.00 costs 0.80. Taking 1 for goods given away also avoids
    // dividing by a listed value of zero.
    const Fracao pago = dado ? Fracao(1) : CustoDoItem(item) / item.vProd;
    Currency custo = (pelaPeca ? item.vUnTrib : item.vUnCom) * pago;
    QStringList avisos;
    if (semPecas) {
        // Equal quantities say nothing new about the box. 5 "CX" taxed as 60 "KG" do, and the
        // message then shows both.
        const QString medidaTributada = item.qTrib == item.qCom ? QString() : MedidaDaUnidade(item.uTrib);
        // Left blank so that the price of a box is not registered as that of a piece.
        un.clear();
        custo = 0;
        avisos << (medidaTributada.isEmpty()
                       ? "A nota traz este item em caixas, e não diz quantas unidades há em cada uma.\nInforme"
                       : QString("A nota traz este item em caixas: %1 %2, tributadas como %3 %4.\nSe o vende por %4, "
                                 "informe no cadastro essa unidade e o custo de 1 %4. Senão, informe")
                             .arg(CurrToStr(item.qCom), item.uCom.trimmed(), CurrToStr(item.qTrib), medidaTributada))
                + " no cadastro " + (codigoDeCaixa && !ean.isEmpty() ? "" : "o código de barras e ")
                + "o custo de uma unidade e, em \"Fator de Compra\", quantas vêm na caixa.";
    }
    // Feed may be sold by the kilo, and its sack would then go at the price of one.
    constexpr int quilosDeUmSaco = 10;
    // 3 sacks taxed as 75 KG pass, since 75 >= 3 * 10. Goods bought by the kilo do not, as both
    // quantities are the same.
    const bool emSacos = MedidaDaUnidade(item.uTrib) == "KG" && item.qTrib >= item.qCom * quilosDeUmSaco;
    if ((semPecas || emSacos) && !codigoDeCaixa && !ean.isEmpty())
        avisos << "O código " + ean + ", que a nota traz, pode ser o da caixa. Deixe-o só se for o da unidade.";
    if (!avisos.isEmpty())
        Alo(avisos.join(u'\n'));
    // The registry's unit has two letters: "MT2" would become metres, and "SE" would make the goods a service.
    if (const QString medida = MedidaDaUnidade(un); un.trimmed().size() > 2 && !medida.isEmpty())
        un = medida;
    if (un.startsWith("SE", Qt::CaseInsensitive))
        un.clear();
    // The exemption may be the supplier's own, as a farmer's is.
    if (PegaFilialAtual().isRegimeNormal() && QStringList{"40", "41"}.contains(item.icms.cst)) {
        Alo("Na nota, este item não paga ICMS (CST " + item.icms.orig + item.icms.cst
            + "). Confira a Tributação com o contador.");
    }
    const QString arquivo = PastaTemp() + "regest.ini";
    // The name is fixed, so each call replaces the former file, which has to be read before the
    // next call. Deleting it first keeps out values left from another product.
    deleteFile2(arquivo);
    Ini ini(arquivo);
    // Unit, cost and factor must describe the same thing. For 2 "CX" taxed as 24 "UN", registered
    // by the piece, they are "UN", the cost of one piece and 12; otherwise the factor is 1.
    const std::pair<QString, QString> campos[] = {{"NOME", item.xProd},
                                                  {"CODNCM", item.ncm},
                                                  {"CODCEST", item.cest},
                                                  {"UN", un},
                                                  {"EAN", ean},
                                                  {"CUSTO", CurrToStr(custo)},
                                                  {"FATORC", CurrToStr(pelaPeca ? pecas : 1)},
                                                  {"ICMS_SAI", situacaoNaVenda(item.icms)},
                                                  {"ORIGEM", origemNaVenda(item.icms.orig)}};
    for (const auto& [chave, valor] : campos)
        ini.grava("REG", chave, valor);
    ini.salva();
    return arquivo;
}

void GravaVinculosDaNota(Banco& banco, const QString& chave, const ItensAssociados& itens)
{
    // These lists and that of `ProdutosAssociados` run in parallel: `unnest` pairs them by
    // position, so each item must add one entry to every list.
    QList<int> numeros;
    QStringList codigos, barras;
    for (const ItemAssociado& item : itens) {
        numeros << item.nItem;
        codigos << item.cProd.left(60);
        barras << item.codBarras().left(14);
    }
    EmTransacao(banco, [&] {
        // Two sessions that record the same invoice take turns, and the lock lasts until the
        // transaction ends. Without it, both could delete first and then insert the rows twice.
        banco.enfileira("SELECT pg_advisory_xact_lock(hashtext('sys_refprodcompra'), hashtext($1))", {chave});
        // Recording an invoice again replaces its former rows.
        banco.enfileira("DELETE FROM sys_refprodcompra WHERE chavenfe = $1", {chave});
        banco.enfileira("INSERT INTO sys_refprodcompra (chavenfe, seq, codprodfornec, eanprodfornec, codprodsys) "
                        "SELECT $1, * FROM unnest($2::integer[], $3::text[], $4::text[], $5::integer[])",
                        {chave, numeros, codigos, barras, ProdutosAssociados(itens)});
        // Inside the transaction, so that the links and the fiscal codes are saved together or not
        // at all.
        atualizaClassificacaoFiscal(banco, itens);
    });
}

ItensAssociados ItensDasLinhas(const QStringList& linhas)
{
    ItensAssociados itens;
    // Numbers start at 1 and give the line's position, by which `LinhasAssociadas` finds it again.
    for (int numero = 0; const QString& linha : linhas)
        itens.push_back({{.nItem = ++numero, .cProd = campo(linha, 1), .xProd = campo(linha, 2)}});
    return itens;
}

QStringList LinhasAssociadas(Banco& banco, const QStringList& linhas, const ItensAssociados& itens)
{
    QHash<int, QString> nomes;
    // A ";" in a name would split it into two fields of the answer, so it becomes a comma.
    for (const Linha& produto :
         banco.AbreSQL("SELECT codigo, nome FROM estoque WHERE codigo = ANY($1)", {ProdutosAssociados(itens)}))
        nomes[produto["codigo"].inteiro()] = produto["nome"].texto().trimmed().replace(u';', u',');

    QStringList associadas;
    for (const ItemAssociado& item : itens) {
        // `linhas` must be the same list, in the same order, that `ItensDasLinhas` was given.
        const QString& linha = linhas.at(item.nItem - 1);
        // The product's number and name replace the first two fields, and the next two go back as
        // they came: "X1;BOLT;10;CX" linked to product 12 becomes "12;NAME;10;CX".
        associadas << QStringList{QString::number(item.produto), nomes[item.produto], campo(linha, 3), campo(linha, 4)}
                          .join(u';');
    }
    return associadas;
}

QList<int> ProdutosAssociados(const ItensAssociados& itens)
{
    // One entry per item, in order, with repeats and zeros kept, because `GravaVinculosDaNota`
    // pairs it with its other lists.
    QList<int> produtos;
    for (const ItemAssociado& item : itens)
        produtos << item.produto;
    return produtos;
}
