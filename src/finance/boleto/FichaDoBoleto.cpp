/*
 * Draws boletos from data that is already complete. For each title MontaBoletos builds two bands,
 * the payer's receipt and the compensation slip, from the same header, data and payer blocks; the
 * slip adds the instructions and the barcode. The blocks are placed by the band's current height,
 * so the order of the calls is the order on paper. The bank's fields are worked out again from the
 * title in each block, and an account or value that the layout refuses throws while drawing.
 */
#include "finance/boleto/FichaDoBoleto.h"

#include "core/Documentos.h"
#include "finance/Pessoa.h"
#include "finance/QuadroImpresso.h"
#include "platform/Formatos.h"
#include "platform/relatorio/Relatorio.h"

namespace {

// The widths in a row of boxes add up to largura, as in 30 + 42 + 22 + 16 + 30 + 50 = 190.
// Widening one box means narrowing another, or the right-hand column no longer lines up.
constexpr double largura = 190;
constexpr double larguraDireita = 50;
constexpr double larguraEsquerda = largura - larguraDireita;
constexpr double alturaCampo = 8;
const EstiloTexto miudo{.pontos = 6.5};

// The callers split this at the line breaks and draw each line by itself, so the name with its
// document comes first and the address follows as it was broken.
QString identificacao(const ParteDoBoleto& parte)
{
    QString texto = parte.nome;
    if (!parte.cpfCgc.isEmpty())
        texto += " - " + RotuloCpfCnpj(parte.cpfCgc) + ": " + FormataCPFCNPJ(parte.cpfCgc);
    return texto + "\n" + parte.endereco;
}

Banda cabecalho(const TituloBoleto& titulo)
{
    // The vertical strokes at 39 and 59 frame the bank's code, and the typed line takes the rest
    // of the width.
    const IdentificacaoBancaria banco = titulo.noBanco();
    const EstiloTraco grosso{.espessura = 0.5};
    Banda banda;
    banda.rotulo({0, 0, 38, 9}, banco.nomeBanco, {.pontos = 12, .negrito = true});
    banda.linha({39, 2, 39, 9}, grosso);
    banda.rotulo({39, 0, 20, 9}, banco.codigoBanco, {.pontos = 15, .negrito = true, .alinhamento = Qt::AlignHCenter});
    banda.linha({59, 2, 59, 9}, grosso);
    banda.rotulo({61, 0, largura - 61, 9}, LinhaDigitavel(titulo.codigoDeBarras()),
                 {.pontos = 11, .negrito = true, .alinhamento = Qt::AlignRight});
    banda.linha({0, 9, largura, 9}, grosso);
    return banda;
}

/// The boxes that the receipt and the slip share, down to the document's value.
void adicionaDados(Banda& banda, const TituloBoleto& titulo)
{
    const IdentificacaoBancaria banco = titulo.noBanco();
    AdicionaCampos(banda, alturaCampo,
                   {{larguraEsquerda, "Local de Pagamento", titulo.localPagamento},
                    {larguraDireita, "Vencimento", FormataData(titulo.vencto), estiloEmDestaque}});
    // The beneficiary's box is added empty because its text takes more than one line and is drawn
    // over it below.
    AdicionaCampos(banda, 11,
                   {{larguraEsquerda, "Beneficiário", "", {}},
                    {larguraDireita, "Agência / Código do Beneficiário", banco.agenciaCodigo, estiloADireita}});
    const QStringList beneficiario = identificacao(titulo.beneficiario).split(u'\n');
    // The row is 11 high and already counted in the height, so the text starts 3 below its top,
    // under the title. Two lines of 3.8 take 7.6 of the 8 that are left.
    const double topo = banda.altura() - 8;
    for (int i = 0; i < beneficiario.size(); ++i)
        banda.rotulo({1, topo + 3.8 * i, larguraEsquerda - 2, 3.8}, beneficiario[i], {.pontos = 8});
    AdicionaCampos(banda, alturaCampo,
                   {{30, "Data do Documento", FormataData(titulo.dataDocumento)},
                    {42, "Nº do Documento", titulo.numeroDocumento},
                    {22, "Espécie Doc.", "DM"},
                    {16, "Aceite", "N"},
                    {30, "Data Processamento", FormataData(titulo.dataProcessamento)},
                    {larguraDireita, "Nosso Número", banco.nossoNumero, estiloADireita}});
    AdicionaCampos(banda, alturaCampo,
                   {{30, "Uso do Banco", ""},
                    {24, "Carteira", banco.carteira},
                    {18, "Espécie", "R$"},
                    {38, "Quantidade", ""},
                    {30, "Valor", ""},
                    {larguraDireita, "(=) Valor do Documento", CurrToStr2(titulo.valor), estiloEmDestaque}});
}

void adicionaInstrucoes(Banda& banda, const TituloBoleto& titulo)
{
    QStringList linhas = titulo.instrucoes;
    // The interest line goes first, and only when there is a daily amount to charge.
    if (titulo.jurosPorDia > 0)
        linhas.prepend("Após " + FormataData(titulo.jurosApos) + " cobrar juros de R$" + CurrToStr2(titulo.jurosPorDia)
                       + " por dia de atraso");
    const QString texto = linhas.join(u'\n');
    const EstiloTexto estilo{.pontos = 8};
    const QStringList acertos{"(-) Desconto / Abatimento", "(-) Outras Deduções", "(+) Mora / Multa",
                              "(+) Outros Acréscimos", "(=) Valor Cobrado"};
    const double topo = banda.altura();
    // At least 7 for each of the five boxes on the right, or more if the wrapped text needs it;
    // the 4 leaves room for the title.
    const double altura =
        std::max(7.0 * acertos.size(), 4 + estilo.quebra(texto, larguraEsquerda - 2).size() * estilo.alturaLinha());
    banda.campo({0, topo, larguraEsquerda, altura}, "Instruções (texto de responsabilidade do beneficiário)", texto,
                estilo);
    // The right-hand boxes share the height of the instructions so that both columns end together:
    // 7 each for a height of 35, 9 each for 45.
    const double passo = altura / acertos.size();
    for (int i = 0; i < acertos.size(); ++i)
        banda.campo({larguraEsquerda, topo + i * passo, larguraDireita, passo}, acertos[i], "");
}

void adicionaPagador(Banda& banda, const TituloBoleto& titulo, const QString& via)
{
    const EstiloTexto estilo{.pontos = 8.5};
    // Here the height is read before the row is added, so the text starts 2.8 below the top of the
    // payer's box. Reading it after the next line would put the text under the box.
    const double linha = estilo.alturaLinha(), topo = banda.altura() + 2.8;
    AdicionaCampos(banda, 15, {{largura, "Pagador", ""}});
    // Each by itself: a long street would take the room of the town.
    const QStringList pagador = identificacao(titulo.pagador).split(u'\n');
    for (int i = 0; i < pagador.size(); ++i)
        banda.rotulo({1, topo + linha * i, largura - 2, linha}, pagador[i], estilo);
    // It starts at 110 and is 80 wide, which ends it at the right edge of the boxes.
    banda.texto(110, banda.altura() + 0.5, 80, "Autenticação Mecânica - " + via,
                {.pontos = 7, .negrito = true, .alinhamento = Qt::AlignRight});
}

Banda reciboDoPagador(const TituloBoleto& titulo)
{
    Banda banda = cabecalho(titulo);
    adicionaDados(banda, titulo);
    adicionaPagador(banda, titulo, "Recibo do Pagador");
    banda.texto(0, banda.altura() - 3, 60, QString("Seu Número: %1").arg(titulo.seuNumero), miudo);
    // The blank space keeps the cut line away from the payer's data. What follows is placed by the
    // new height, so these calls cannot be reordered.
    banda.espaco(16);
    banda.texto(0, banda.altura(), largura, "Corte na linha pontilhada", {.pontos = 6, .alinhamento = Qt::AlignRight});
    banda.linha({0, banda.altura(), largura, banda.altura()}, {.tracejado = true});
    banda.espaco(6);
    return banda;
}

// The barcode comes last, below the payer. Interleaved 2 of 5 encodes digits in pairs, which the
// barcode's 44 digits allow.
Banda fichaDeCompensacao(const TituloBoleto& titulo)
{
    Banda banda = cabecalho(titulo);
    adicionaDados(banda, titulo);
    adicionaInstrucoes(banda, titulo);
    adicionaPagador(banda, titulo, "Ficha de Compensação");
    // The size that the banks' readers expect.
    banda.barras({0, banda.altura(), 103, 13}, CodigoBarras::intercalado25(titulo.codigoDeBarras()));
    return banda;
}

} // namespace

Impresso MontaBoletos(const QList<TituloBoleto>& titulos)
{
    Relatorio relatorio("Boletos");
    for (int i = 0; i < titulos.size(); ++i) {
        // Breaking before each boleto but the first leaves no blank page at either end.
        if (i > 0)
            relatorio.novaPagina();
        relatorio.adiciona(reciboDoPagador(titulos[i]));
        relatorio.adiciona(fichaDeCompensacao(titulos[i]));
    }
    return relatorio.conclui();
}
