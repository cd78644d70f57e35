/*
 * Validates, completes, saves and deletes products, and gives the warnings that follow a save.
 * ValidaProduto refuses bad input, PreparaFichaDoProduto fills in defaults while the old price is
 * still in the table, and GravaFilhosDoProduto runs once the `estoque` row exists. These steps
 * leave the transaction to the caller, so a refusal thrown midway must undo the whole of it.
 * RepassaPrecoAosSimilares and AlteraProduto open their own. The rest covers defaults, imported
 * data, photos and the on-line shop's list.
 */
#include "products/cadastro/CadastroDeProdutos.h"

#include "core/Caminhos.h"
#include "core/Configuracao.h"
#include "core/EmTransacao.h"
#include "core/Operador.h"
#include "core/Sessao.h"
#include "core/fiscal/TributosDoItem.h"
#include "platform/Formatos.h"
#include "platform/Ini.h"
#include "platform/Relogio.h"
#include "platform/Texto.h"
#include "products/cadastro/CodigosDeBarras.h"
#include "products/precos/Reajuste.h"
#include "stock/Arquivamento.h"
#include "stock/CodigoNaEtiqueta.h"
#include "stock/PrecoDeVenda.h"
#include "stock/Precos.h"
#include "stock/Produtos.h"
#include "stock/ProdutosLidos.h"

#include <QDir>
#include <QFileInfo>

namespace {

const QString anpDoGlp = "210203001";
const QString codBarrasEmUso = "Já existe um item cadastrado com este Código de Barras.";

/// A column that holds a product's code.
struct Vinculo {
    const char* tabela;
    const char* coluna;
};

void validaGlp(const ProdutoDigitado& produto)
{
    if (produto.descAnp.isEmpty())
        throw CampoRecusado("descanp", "Descrição ANP deve ser preenchida.");
    // The sum must be exact: 60 + 30 + 10 passes, 60 + 30 + 9.99 is refused.
    if (produto.pGlp + produto.pGnn + produto.pGni != 100)
        throw CampoRecusado("pglp", " O somatório dos campos de Percentual GPL, GLGNn e GLGNi deve ser igual 100%.");
    if (produto.un != "KG")
        throw CampoRecusado("un", "Unidae de medida inválida para o código ANP informado");
    if (produto.vlPart == 0)
        throw CampoRecusado("vlpart", "Valor de partida tem que ser maior que 0.");
}

void validaMudancaDeLote(Banco& banco, const ProdutoDigitado& produto)
{
    // Finds a row only when the lot setting is being changed and a balance remains on the side
    // being left. Turning lots on looks for balances in lot 0, turning them off for balances in
    // any other lot. So 5 units in lot 0 block the activation until they are counted as 0.
    const bool saldoDoOutroModo =
        banco
            .linha("SELECT 1 FROM estoque e JOIN estqt q ON q.codprod = e.codigo WHERE e.codigo = $1 "
                   "AND (e.lote = '1') <> $2 AND (q.qtl <> 0 OR q.qtd <> 0) AND (q.lote = 0) = $2 LIMIT 1",
                   {produto.codigo, produto.lote})
            .has_value();
    if (saldoDoOutroModo)
        throw CampoRecusado("lote",
                            QString("O saldo em estoque do item precisa ser revisado para %1 do controle por lote.\n"
                                    "Conte 0 em %2, em cada loja e depósito, salve aqui e conte de novo.")
                                .arg(produto.lote ? "ativação" : "desativação", Caminho::balanco));
}

/// Locked first, so that the price read is the one that this change replaces.
Currency precoGravado(Banco& banco, int produto)
{
    return banco.escalar("SELECT venda FROM estoque WHERE codigo = $1 FOR NO KEY UPDATE", {produto}).valor();
}

void incluiPrimeiroCodBarras(Banco& banco, const FichaDeCadastro& ficha, const QString& digitado)
{
    const int produto = ficha.codigo();
    // A scale product gets its own code as its barcode, and whatever was typed is not used.
    if (ficha["balanca"].logico()) {
        // Should another product have that barcode, this one is still found by its code.
        IncluiCodBarrasSeLivre(banco, produto, {.ean = QString::number(produto)});
    } else if (!digitado.trimmed().isEmpty()) {
        // A true answer means that the barcode is taken. ValidaProduto checked it before, but
        // another workstation may have used it since.
        if (IncluiCodBarrasSeLivre(banco, produto, {.ean = CodBarrasDigitado(digitado)}))
            throw Erro(codBarrasEmUso);
    } else if (tConfig::EstNoBalanca() && ConfigLigada("Est_GeraEanAuto")) {
        // The internal EAN is derived from this product's code, so a row that already holds it is
        // removed to let the insert through.
        banco.ExecutaSQL("DELETE FROM estcod WHERE ean = $1", {EanInterno(produto)});
        IncluiCodBarrasSeLivre(banco, produto, {.ean = EanInterno(produto)});
    }
}

/// A column that was not edited keeps what the store has now, which another workstation may just have changed.
void gravaLinhaDaFilial(Banco& banco, const FichaDeCadastro& ficha)
{
    // Dereferenced without a test: GravaFilhosDoProduto has just updated the `estoque` row and,
    // for a new product, created the branch's row.
    const Linha atual = *LeDoCadastro(banco, Dados::tEstoque, PassoNoCadastro::Mesmo, ficha.codigo());
    const QStringList editadas = ficha.alteradas();
    const auto valor = [&](const char* coluna) { return editadas.contains(coluna) ? ficha[coluna] : atual[coluna]; };
    banco.atualiza("estoque_aux",
                   {{"icms_sai", valor("icms_sai").texto()},
                    {"fatorc", valor("fatorc").valor()},
                    {"aliquota", valor("aliquota").inteiro()}},
                   Sql("codigo = $1 AND codfil = $2", {ficha.codigo(), CodFilialAtual()}));
}

/// A product of a kind that keeps no stock has its balances set aside by its first movement. Given back a kind that
/// keeps them, it has them again, with what moved since.
void devolveSaldosGuardados(Banco& banco, int produto)
{
    // Balances set aside are held under the negative code. They return only if the kind now keeps
    // stock and no balance other than zero exists under the real code, which is why the last
    // insert may overwrite on conflict. Movements later than the newest date set aside are then
    // added: 10 put away, followed by -3 and +5, give 12. Kind 'D' goes to `qtd`, the others to
    // `qtl`. Location balances are added to, not overwritten. With nothing set aside, nothing
    // changes.
    banco.ExecutaSQL(R"(
        WITH guardado AS (
            DELETE FROM estqt WHERE codprod = -$1::integer
              AND EXISTS (SELECT FROM estoque WHERE codigo = $1 AND tipo NOT IN ('07', '08', '09'))
              AND NOT EXISTS (SELECT FROM estqt WHERE codprod = $1 AND (qtl <> 0 OR qtd <> 0))
            RETURNING *
        ), movido AS (
            SELECT r.*, d.locdep FROM razaloja r LEFT JOIN razalocdep d USING (chavepri)
            WHERE r.codigo = $1 AND EXISTS (SELECT FROM guardado)
              AND r.data > (SELECT coalesce(max(dt), '-infinity') FROM guardado)
        ), locais AS (
            INSERT INTO estlocqt AS l (codprod, codfil, codloc, quantd)
            SELECT codigo, codfil, locdep, sum(quant) FROM movido WHERE locdep > 0 GROUP BY 1, 2, 3
            ON CONFLICT (codprod, codfil, codloc) DO UPDATE SET quantd = l.quantd + excluded.quantd
        )
        INSERT INTO estqt AS q (codprod, codfil, lote, grade, cor, qtl, qtd, dt, ativo)
        SELECT $1, codfil, lote, grade, cor, sum(qtl), sum(qtd), max(dt), coalesce(max(ativo), 'S')
        FROM (SELECT codfil, lote, grade, cor, qtl, qtd, dt, ativo FROM guardado
              UNION ALL
              SELECT codfil, coalesce(lote, 0), coalesce(grade, 0), coalesce(cor, 0),
                     CASE tipo WHEN 'D' THEN 0 ELSE quant END, CASE tipo WHEN 'D' THEN quant ELSE 0 END, data, NULL
              FROM movido) partes
        GROUP BY codfil, lote, grade, cor
        ON CONFLICT (codprod, codfil, lote, grade, cor)
        DO UPDATE SET qtl = excluded.qtl, qtd = excluded.qtd, dt = excluded.dt)",
                     {produto});
}

bool algumCita(Banco& banco, int produto, std::initializer_list<Vinculo> vinculos)
{
    return std::ranges::any_of(vinculos, [&](const Vinculo& vinculo) {
        // Table and column names cannot be bound as parameters, so they are put into the text; the
        // callers pass literals only. The search stops at the first table that names the product.
        const QString consulta = QString("SELECT 1 FROM %1 WHERE %2 = $1 LIMIT 1").arg(vinculo.tabela, vinculo.coluna);
        return banco.linha(Sql(consulta, {produto})).has_value();
    });
}

/// Why the product must stay; empty when nothing names it.
QString impedimentoDaExclusao(Banco& banco, int produto)
{
    // The first reason found is the one shown, so stock movement comes before documents and
    // compositions.
    if (algumCita(banco, produto, {{"razaloja", "codigo"}}))
        return "possui movimentação de estoque";
    if (algumCita(banco, produto,
                  {{"vendai", "codprod"},
                   {"prodcave", "codigo"},
                   {"at_pedidoi", "codprod"},
                   {"at_orcpedi", "codprod"},
                   {"davpre_i", "codprod"},
                   {"entrega_i", "codprod"},
                   {"estencomenda", "codprod"},
                   {"ipedido", "codprod"},
                   {"icompra", "codprod"},
                   {"fc_nfi", "codprod"},
                   {"movint_tmp", "codprod"}}))
        return "consta em um documento";
    // Here the product is a part of another. The rows of `itp` and `prodcad` where it is the
    // whole, found by `codigo`, are its own and go with it in ExcluiFilhosDoProduto.
    if (algumCita(banco, produto,
                  {{"itp", "codprod"},
                   {"prodcad", "codmat"},
                   {"est_rendimento_abate", "codparte"},
                   {"embalagem", "codprod"},
                   {"estoque", "selink"}}))
        return "faz parte de outro produto";
    return {};
}

QString campoCsv(const QString& texto)
{
    // A field is quoted if it holds a semicolon or a line break, or starts with a quote; inner
    // quotes are then doubled. So 1/2" stays as it is, and A;"B" becomes "A;""B""".
    static const QRegularExpression especial("[;\r\n]|^\"");
    return texto.contains(especial) ? u'"' + QString(texto).replace("\"", "\"\"") + u'"' : texto;
}

} // namespace

QStringList TiposDeItem()
{
    // Kind 09, which devolveSaldosGuardados counts among those without stock, is not offered here.
    return {"00 - Mercadoria para Revenda",
            "01 - Matéria-Prima",
            "02 - Embalagem",
            "03 - Produto em Processo",
            "04 - Produto Acabado",
            "05 - Subproduto",
            "06 - Produto Intermediário",
            "07 - Material de Uso e Consumo",
            "08 - Ativo Imobilizado",
            "10 - Outros Insumos",
            "99 - Outros"};
}

QStringList OrigensDaMercadoria()
{
    // Each entry stands at the position of its own code, 0 to 8; keep the order.
    return {"0 - Nacional",
            "1 - Estrangeira, importação direta",
            "2 - Estrangeira, adquirida no mercado interno",
            "3 - Nacional, conteúdo de importação acima de 40% e até 70%",
            "4 - Nacional, conforme os processos produtivos básicos",
            "5 - Nacional, conteúdo de importação de até 40%",
            "6 - Estrangeira, importação direta, sem similar (CAMEX)",
            "7 - Estrangeira, mercado interno, sem similar (CAMEX)",
            "8 - Nacional, conteúdo de importação acima de 70%"};
}

void ValidaProduto(Banco& banco, const ProdutoDigitado& produto)
{
    // For a unit without decimals the multiple must be whole: 2 passes, 2.5 is refused.
    if (est_MultiploAtivo() && est_CasasDecimaisUnidade(produto.un) == 0
        && produto.multiplo != TruncToCurr(0, produto.multiplo))
        throw CampoRecusado("multiplo", "Itens com Unidade inteiro não pode ser fracionado com múltiplos decimais.");
    // A maximum of 0 means that there is none, so any minimum is accepted with it.
    if (produto.quantMax > 0 && produto.quantM > produto.quantMax)
        throw CampoRecusado("quantm", "Quantidade Mínima não pode ser maior que Quantidade Máxima.");
    if (produto.codAnp == anpDoGlp)
        validaGlp(produto);
    if (produto.balanca && produto.un != "KG" && produto.un != "UN")
        throw CampoRecusado("un", "Item de balança deve ter a Unidade definida como \"UN\" ou \"KG\".");
    // A product with code 0 is not stored yet and has no balance to protect.
    if (tConfig::EstLote() && produto.codigo > 0)
        validaMudancaDeLote(banco, produto);
    // For a new product only. A stored one does not have its barcode checked here.
    if (produto.codigo == 0 && !produto.codBarras.isEmpty()
        && est_ProdutoLido(banco, {.codBarras = CodBarrasDigitado(produto.codBarras)}))
        throw CampoRecusado("ean", codBarrasEmUso);
}

void PreparaFichaDoProduto(Banco& banco, FichaDeCadastro& ficha, bool precoMudou)
{
    if (ficha.nova())
        ficha.define("cadastro", Agora());
    // Zero stands for "not chosen" in both codes and is replaced by the shop's default.
    if (ficha["aliquota"].inteiro() == 0)
        ficha.define("aliquota", est_PegaAliquotaPadrao(banco));
    if (ficha["piscof"].inteiro() == 0)
        ficha.define("piscof", PisCofPadrao(banco));
    if (precoMudou) {
        // Must run before the `estoque` row is written, because the old price is read from the
        // table: a change from 10.00 to 12.00 keeps 10.00 in `ultvenda`.
        ficha.define("ultvenda", precoGravado(banco, ficha.codigo()));
        ficha.define("dtultvnd", Agora());
        ficha.define("usrultvnd", CodUsuarioLogado());
        if (VendePorQuantidade())
            est_AtualizaPrecoPorQuant(banco, ficha.codigo(), ficha["venda"].valor());
    }
}

void GravaFilhosDoProduto(Banco& banco, const FichaDeCadastro& ficha, const QString& codBarras)
{
    const int produto = ficha.codigo();
    // Besides stamping who changed it and when, this update proves that the row is still there: no
    // row touched means that it was deleted meanwhile.
    if (banco.atualiza("estoque",
                       {{"alterado", Agora()}, {"useratu", CodUsuarioLogado()}, {"codfil_aux", CodFilialAtual()}},
                       Sql("codigo = $1", {produto}))
        == 0)
        throw Erro("Registro não encontrado.\nEle foi excluído por outro usuário.");
    if (ficha.nova()) {
        incluiPrimeiroCodBarras(banco, ficha, codBarras);
        // Clears a row left under the same code, so that the insert finds none.
        banco.enfileira("DELETE FROM estinc WHERE codigo = $1", {produto});
        banco.insere("estinc", {{"codigo", produto}, {"coduser", CodUsuarioLogado()}});
    }
    if (tConfig::CompraCustoPorFilial()) {
        // A new product needs its branch rows first, since gravaLinhaDaFilial reads and updates
        // them without creating any.
        if (ficha.nova())
            AtualizaEstoqueAux(banco, produto, {.venda = true, .custo = true, .fator = true});
        gravaLinhaDaFilial(banco, ficha);
    }
    // Balances can have been set aside only for a stored product, and only a change of kind can
    // bring them back.
    if (!ficha.nova() && ficha.alteradas().contains("tipo"))
        devolveSaldosGuardados(banco, produto);
    // Last, so that the signature is renewed over what the steps above have written.
    est_RenovaAssinatura(banco, produto);
}

void ExcluiFilhosDoProduto(Banco& banco, int produto)
{
    // Rows that belong to the product itself and are no reason to keep it. A table in which
    // another record names the product goes into impedimentoDaExclusao instead.
    static const Vinculo proprios[] = {
        {"estinc", "codigo"},
        {"estcodemb", "codprod"},
        {"estoque_aux", "codigo"},
        {"estlocqt", "codprod"},
        {"est_precoporquant", "codprod"},
        {"at_preco", "codprod"},
        {"ipromoc", "codprod"},
        {"est_comissaopordesc", "codprod"},
        {"estarq", "codprod"},
        {"estsit", "codigo"},
        {"estout", "codigo"},
        {"estcfop", "codigo"},
        {"esticmsinteruf", "codigo"},
        {"itp", "codigo"},
        {"prodcad", "codigo"},
        {"est_rendimento_abate", "codigo"},
    };
    for (const auto& [tabela, coluna] : proprios)
        banco.enfileira(Sql(QString("DELETE FROM %1 WHERE %2 = $1").arg(tabela, coluna), {produto}));
    // The deletes above are already queued by now, so after this refusal the caller must not
    // commit.
    if (const QString motivo = impedimentoDaExclusao(banco, produto); !motivo.isEmpty())
        throw Erro("Não é possível excluir o produto: ele " + motivo + ".\nSe ele saiu de linha, inative-o.");
    // The negative code holds the balances set aside while the product's kind kept no stock.
    banco.enfileira("DELETE FROM estqt WHERE codprod = ANY($1)", {QList<int>{produto, -produto}});
    // Removes the barcodes of every code without an `estoque` row, so this product's go only if
    // its row has been deleted before this point.
    banco.ExecutaSQL("DELETE FROM estcod c WHERE NOT EXISTS (SELECT FROM estoque e WHERE e.codigo = c.codigo)");
}

void RepassaPrecoAosSimilares(Banco& banco, int produto, Currency venda)
{
    EmTransacao(banco, [&] {
        est_AtualizaPrecoSimilares(banco, AcaoNosSimilares::Atualiza, {.codigo = produto, .venda = venda});
    });
}

void AlteraProduto(Banco& banco, int produto, const std::function<void()>& alteracao)
{
    EmTransacao(banco, [&] {
        // The lock lasts until the transaction ends, so no one else can change or delete the
        // product while `alteracao` runs. If that throws, its writes are undone too.
        if (!banco.linha("SELECT 1 FROM estoque WHERE codigo = $1 FOR NO KEY UPDATE", {produto}))
            throw Erro(QString("Registro de estoque cód. %1 não encontrado.").arg(produto));
        alteracao();
    });
}

void VerificaAcessoAosProdutos()
{
    for (const char* area : {"NCAD", "NCADEST", "NCADESTCAD"})
        VerificaAcesso(area);
}

bool AvisaSeFaltaNcm(Banco& banco, int produto)
{
    constexpr int sempreNFCe = 4;
    // Only a shop set to issue an NFC-e for all its sales is warned.
    if (tConfig::EcfTipoEmissaoFiscal() != sempreNFCe)
        return false;
    // What the shop uses up or keeps is not for sale.
    const auto aVenda = banco.linha("SELECT codncm, piscof, tipo, un FROM estoque "
                                    "WHERE codigo = $1 AND situacao = 'A' AND tipo NOT IN ('07', '08')",
                                    {produto});
    // No row means that the product is missing, inactive or of a kind not for sale; services that
    // stay out of the note need no NCM either.
    if (!aVenda || ServicoForaDaNota((*aVenda)["tipo"].texto(), (*aVenda)["un"].texto()))
        return false;
    // Only digits count, so an NCM typed with dots, such as 8471.30.12, passes as 8 digits.
    const QString ncm = soNumero((*aVenda)["codncm"].texto()), onde = " no Cadastro de Produtos (F4, Tributação)";
    QStringList faltas;
    if (ncm.isEmpty())
        faltas << "está sem o NCM, e a venda dele ficaria sem NFC-e.\nInforme o NCM" + onde
                + ": ele está na nota do fornecedor. Se é a loja que faz o produto, pergunte ao contador.\n"
                  "Refeição precisa de NCM. Serviço não: use a unidade SE.";
    else if (ncm.size() != digitosDoNcm)
        faltas << "o NCM dele, " + ncm + ", não tem 8 dígitos, e a venda ficaria sem NFC-e.\nCorrija o NCM" + onde
                + ": ele está na nota do fornecedor.";
    // Checked apart from the NCM, so one message may report both gaps.
    if ((*aVenda)["piscof"].inteiro() == 0)
        faltas << "está sem o código de PIS/COFINS: a NFC-e sairia sem esses tributos, e a NF-e seria recusada.\n"
                  "Informe-o"
                + onde + ". O contador sabe qual é.";
    if (!faltas.isEmpty())
        MsgAtencao("O produto foi salvo, mas " + faltas.join("\n\nAlém disso, "));
    return !faltas.isEmpty();
}

void AvisaSeNaoCabeNaEtiqueta(int produto)
{
    // Other values of this setting bring no warning.
    if (!QStringList{"0", "1"}.contains(LerConfig("CALCBALANCA").trimmed()))
        return;
    const int digitos =
        TrechoConfigurado(LerConfig("CodProdBalanca1"), LerConfig("CodProdBalanca2"), trechoUsualDoCodigo).digitos();
    // With a stretch of 5 digits, 12345 fits and 123456 brings the warning.
    if (QString::number(produto).size() > digitos) {
        MsgAtencao(
            QString("O código %1 não cabe nas etiquetas da balança, que levam %2 dígitos.").arg(produto).arg(digitos));
    }
}

int PisCofPadrao(Banco& banco)
{
    // The normal regime gets no default: the code stays 0, and AvisaSeFaltaNcm can then point it
    // out.
    if (PegaFilialAtual().isRegimeNormal())
        return 0;
    // False sorts before true, so a row with `entrada` 71 comes first, and the lowest code decides
    // among equals.
    return banco.escalar("SELECT codigo FROM piscof WHERE saida = '07' ORDER BY entrada <> '71', codigo").inteiro();
}

bool PedeNaturezaDaReceita(int pisCof, const QString& cstSaida)
{
    const int cst = StrToInt2(cstSaida);
    // Either the code or the outgoing CST is enough: code 1 with CST "06" asks for it, code 1 with
    // "01" does not.
    return (pisCof >= 2 && pisCof <= 4) || (cst >= 4 && cst <= 9);
}

std::optional<CadastroInicial> ConsomeCadastroInicial(const QString& arquivo)
{
    if (!QFileInfo(arquivo).isFile())
        return std::nullopt;
    const Ini ini(arquivo);
    const auto le = [&ini](const char* chave) { return ini.le("REG", chave).trimmed(); };
    // Deleted so that the same data is not offered twice. The values are read after this, so it
    // relies on `ini` having loaded the file when it was built.
    deleteFile2(arquivo);
    // "SEM GTIN" is how an NF-e says that there is no barcode, so it is taken as an empty one.
    return CadastroInicial{.nome = le("NOME"),
                           .un = le("UN").toUpper(),
                           .codNcm = le("CODNCM"),
                           .codCest = le("CODCEST"),
                           .estGen = le("ESTGEN"),
                           .ean = le("EAN") == "SEM GTIN" ? QString() : le("EAN"),
                           .icmsSai = le("ICMS_SAI"),
                           .origem = StrToInt2(le("ORIGEM")),
                           .custo = StrToCurr2(le("CUSTO")),
                           .fatorC = StrToCurr2(le("FATORC"))};
}

void GravaFotoDoProduto(int produto, const QString& arquivo)
{
    const QString semExtensao = tConfig::PastaImagens() + "ITEM_" + QString::number(produto) + u'.';
    // In lower case, so that the comparison below does not take the file just written for an old
    // one.
    const QString extensao = QFileInfo(arquivo).suffix().toLower();
    try {
        // The new photo is written before the others go, so a failed write does not cost the old
        // one. For product 25, a new ITEM_25.png then removes ITEM_25.jpg.
        GravaArquivo(semExtensao + extensao, LeArquivo(arquivo));
        for (const QString& outra : extensoesDeFoto) {
            if (outra != extensao)
                deleteFile2(semExtensao + outra);
        }
    } catch (const Erro& erro) {
        throw Erro("Falha ao salvar a foto na base de dados.\n" + erro.mensagem());
    }
}

QString ExportaProdutosDaLojaVirtual(Banco& banco, const QString& pasta)
{
    QStringList linhas{"CODIGO;NOME;QUANT;CUSTO;VENDA"};
    // The quantity adds `qtl` over all the product's balance rows, whatever their branch, lot,
    // grid or colour; `qtd` is left out.
    for (const Linha& produto :
         banco.AbreSQL("SELECT codigo, nome, (SELECT sum(qtl) FROM estqt WHERE codprod = e.codigo) AS quant, custo, "
                       "venda FROM estoque e WHERE prodweb = '1' ORDER BY codigo")) {
        // Only the name is free text, so it alone needs quoting.
        QStringList campos{produto["codigo"].texto(), campoCsv(produto["nome"].texto().trimmed())};
        for (const char* coluna : {"quant", "custo", "venda"})
            campos << CurrToStr(produto[coluna].valor());
        linhas << campos.join(u';');
    }
    const QString arquivo = QDir(pasta).filePath("produtosecommerce.csv");
    GravaLinhas(arquivo, linhas);
    return arquivo;
}
