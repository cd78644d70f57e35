/*
 * Turns a collector's text file into product items and helps carry them into a document. The
 * import splits the file into raw readings, looks the distinct codes up together, stops at a bad
 * quantity, fills in the package factors and then shows the codes that matched no product. Its
 * items can afterwards be summed per product, handed one by one to a caller's function, or
 * resolved to a full product record. An operator who gives up makes these functions throw
 * `Abortado`, so a returned list is one that was accepted.
 */
#include "stock/Coletor.h"

#include "core/Telas.h"
#include "core/fiscal/TipoDeItem.h"
#include "platform/Arquivos.h"
#include "platform/CampoDeCada.h"
#include "platform/Formatos.h"
#include "platform/NumeroDigitado.h"
#include "platform/Texto.h"
#include "stock/Embalagens.h"
#include "stock/LinhasDeProduto.h"
#include "stock/PrecoDoCodBarras.h"
#include "stock/ProdutosAdmitidos.h"
#include "stock/ProdutosLidos.h"

#include <QFileInfo>

namespace {

constexpr int colunasDoCodigo = 13;
constexpr int colunasDaQuantidade = 6;

struct Leitura {
    int linha = 0; ///< Its number in the file.
    QString codigo;
    std::optional<Currency> quant; ///< Nothing when it cannot be read.
};

/// What was scanned and not counted has no quantity, which stands for one.
std::optional<Currency> leQuantidade(const QString& texto)
{
    return texto.trimmed().isEmpty() ? Currency() : QuantidadeDeArquivo(texto);
}

Leitura leLinha(int numero, const QString& linha, QChar separador)
{
    if (separador == u';') {
        const QStringList campos = linha.split(u';');
        // An empty first field means the form `;code;quantity`: `;789;5` takes fields 1 and 2. In
        // `789;5` there is no third field, so `value` gives an empty text and the quantity counts
        // as one.
        return {numero, campos.value(campos[0].isEmpty() ? 1 : 0).trimmed(), leQuantidade(campos.value(2))};
    }
    // Only the first separator divides the line, so with a comma `789,2,5` keeps `2,5` whole as
    // the quantity. A line without the separator falls through to the fixed columns.
    if (const qsizetype corte = linha.indexOf(separador); corte >= 0)
        return {numero, linha.left(corte).trimmed(), leQuantidade(linha.mid(corte + 1))};
    return {numero, linha.left(colunasDoCodigo).trimmed(),
            leQuantidade(linha.mid(colunasDoCodigo, colunasDaQuantidade))};
}

QList<Leitura> leArquivo(const QString& arquivo, QChar separador)
{
    QList<Leitura> leituras;
    int numero = 0;
    for (const QString& linha : LeLinhas(arquivo)) {
        // Blank lines are counted before they are skipped, so the number in a message is the
        // line's place in the file.
        ++numero;
        if (!linha.trimmed().isEmpty())
            leituras << leLinha(numero, linha, separador);
    }
    return leituras;
}

void defineFatores(Banco& banco, QList<tEst_ItensColetor>& itens)
{
    // The factor is looked up by product and barcode together; a pair without one counts as a
    // single unit.
    const auto fatores = FatoresDeEmbalagem(banco, CampoDeCada(itens, &tEst_ItensColetor::ean));
    for (tEst_ItensColetor& item : itens)
        item.fator = fatores.value({item.codigo, item.ean}, 1);
}

QString arquivoDeNaoEncontrados()
{
    return PastaSistema() + "ItensNaoEncontrado.txt";
}

} // namespace

QString CodigoNaoEncontrado(const QString& codigo, int linha)
{
    return codigo.isEmpty() || soNumero(codigo) != codigo ? "linha " + QString::number(linha) : codigo;
}

void MostraNaoEncontrados(const QStringList& codigos)
{
    // The old list is deleted even when nothing is missing now, so none is left over from an
    // earlier import.
    deleteFile2(arquivoDeNaoEncontrados());
    if (codigos.isEmpty())
        return;
    GravaLinhas(arquivoDeNaoEncontrados(), QStringList{"Registro de Itens não encontrado:"} + codigos);
    AbreTela(TelaArquivoDeTexto{"Itens não encontrados", arquivoDeNaoEncontrados()});
    if (!PerguntaSimNao("Registro de Item não encontrado.\nDeseja continuar e ignorar os itens do registro?"))
        throw Abortado();
}

QList<tEst_ItensColetor> est_ImportaArquivoColetor(Banco& banco, const QString& arquivo, QChar separador)
{
    if (!QFileInfo(arquivo).isFile())
        AbortaComMsg("Arquivo do coletor não encontrado: '" + arquivo + "'.");

    QList<tEst_ItensColetor> itens;
    QStringList naoEncontrados;
    {
        // The inner block closes this notice before the list of missing codes opens and asks its
        // question.
        const StatusEmCurso status("Aguarde...");
        const QList<Leitura> leituras = leArquivo(arquivo, separador);
        QStringList codigos = CampoDeCada(leituras, &Leitura::codigo);
        codigos.removeDuplicates();
        const auto produtos = est_ProdutosLidos(banco, codigos);
        for (const Leitura& leitura : leituras) {
            const auto produto = produtos.constFind(leitura.codigo);
            const bool achado = produto != produtos.constEnd();
            // An unreadable quantity becomes -1, so the test for negative ones refuses it too.
            const Currency quant = leitura.quant.value_or(-1);
            const bool inteiro = achado && est_CasasDecimaisUnidade(produto->un) == 0;
            // This comes before the unknown codes are set apart, so an unreadable quantity ends
            // the import even on a line whose code matches nothing. Whole numbers are demanded
            // only of a product that was found, as 1.5 of a unit with no decimals.
            if (quant < 0 || (inteiro && quant != TruncToCurr(0, quant)))
                throw Erro("Quantidade inválida no arquivo do coletor, na linha " + QString::number(leitura.linha)
                           + ".");
            if (achado)
                itens << tEst_ItensColetor{.codigo = produto->codigo,
                                           .codLido = leitura.codigo,
                                           .nome = produto->nome,
                                           .un = produto->un,
                                           .quant = quant == 0 ? 1 : quant,
                                           .ean = produto->ean};
            else
                naoEncontrados << CodigoNaoEncontrado(leitura.codigo, leitura.linha);
        }
        defineFatores(banco, itens);
    }
    MostraNaoEncontrados(naoEncontrados);
    return itens;
}

void IncluiColetados(const QList<tEst_ItensColetor>& lidos, const std::function<bool(const tEst_ItensColetor&)>& inclui)
{
    for (const tEst_ItensColetor& lido : lidos) {
        QString motivo;
        try {
            if (inclui(lido))
                continue;
            // This reason goes only with a plain refusal. After an `Abortado` it stays empty, and
            // other exceptions pass through to the caller.
            motivo = "\nEle está inativo ou não consta no documento vinculado.";
        } catch (const Abortado&) {
            // The reason was told already.
        }
        // Earlier items are not undone here: the caller has to discard what `inclui` did with them
        // when `Abortado` arrives.
        if (!PerguntaDefNao("Importação interrompida no item " + lido.codLido + " - " + lido.nome + "." + motivo
                            + "\nDeseja continuar sem ele? Com \"Não\", nada do arquivo entra."))
            throw Abortado();
    }
}

QList<tEst_ItensColetor> SomaColetados(const QList<tEst_ItensColetor>& lidos)
{
    QList<tEst_ItensColetor> somados;
    for (const tEst_ItensColetor& lido : lidos) {
        auto soma = std::ranges::find(somados, lido.codigo, &tEst_ItensColetor::codigo);
        // A new entry starts at quantity zero and factor 1, without the barcode, so its total is
        // in loose units: two packages of 12 and then 3 loose ones make 27.
        if (soma == somados.end())
            soma = somados.insert(soma,
                                  {.codigo = lido.codigo, .codLido = lido.codLido, .nome = lido.nome, .un = lido.un});
        soma->quant += lido.unidades();
    }
    return somados;
}

std::optional<b_CheckCadEstoque> ProdutoColetado(Banco& banco, const tEst_ItensColetor& lido,
                                                 const PedidoDeProduto& pedido)
{
    const Sql dele("e.codigo = $1", {lido.codigo});
    // The query needs no columns, since a row coming back is the whole answer. The lookup below
    // uses its own row unchecked, relying on the product having been found here.
    if (!banco.linha("SELECT FROM estoque e" + ProdutosAdmitidos(pedido).e(dele).comoWhere()))
        return std::nullopt;
    const auto linha = banco.linha(SqlLinhasDeProduto({{lido.codigo, lido.ean}},
                                                      {.tabela = TabelaEmVigor(banco, pedido.tabelaPreco),
                                                       .comEan = true,
                                                       .gradeCor = est_EtiquetaLida(banco, lido.codLido)}));
    b_CheckCadEstoque produto = ProdutoDaLinha(*linha);
    if (produto.fatorEan != 1 && pedido.embalagem == EscolhaDeEmbalagem::Todas && produto.tipo == TipoDeItem::revenda)
        EscolheEmbalagemPorCodBarras(banco, produto, produto.ean, pedido.tabelaPreco);
    return produto;
}
