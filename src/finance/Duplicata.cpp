/*
 * Prints the duplicata of a sale. One query brings the sale's receivables and payments together,
 * `AdicionaParcela` collects them, and `monta` lays everything out in a single band. Most blocks
 * are placed at the height that the band has reached so far, so the order of the calls in `monta`
 * is the order on paper.
 */
#include "finance/Duplicata.h"

#include "core/Configuracao.h"
#include "core/Extenso.h"
#include "core/Operador.h"
#include "finance/Financ.h"
#include "finance/QuadroImpresso.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"
#include "platform/relatorio/Relatorio.h"

namespace {

constexpr double largura = 190;
constexpr int maximoDeParcelas = 10;
const EstiloTexto centrado{.pontos = 11, .negrito = true, .alinhamento = Qt::AlignHCenter};

/// Lines in a box below what the band holds.
void adicionaQuadro(Banda& banda, const QString& texto)
{
    // Taken before the text is drawn. The lower edge comes from what `texto` returns, so the box
    // grows with lines that wrap.
    const double topo = banda.altura();
    banda.caixa(QRectF(QPointF(0, topo), QPointF(largura, banda.texto(2, topo + 2, largura - 4, texto) + 2)));
}

void adicionaEmitente(Banda& banda, const tContribuinte& empresa)
{
    // A configured file that cannot be loaded gives a null image, just like no file at all. The
    // text then starts at 2 with a width of 136, instead of at 40 with 98.
    const QString arquivo = LerConfig("LogoRecibos");
    const QImage logo = arquivo.isEmpty() ? QImage() : QImage(arquivo);
    const double x = logo.isNull() ? 2 : 40;
    const double larguraTexto = 138 - x;
    banda.imagem({2, 2, 35, 24}, logo);
    banda.rotulo({x, 2, larguraTexto, 6}, empresa.razaoSocial, {.pontos = 12, .negrito = true});
    const EnderecoImpresso endereco = EnderecoDe(empresa);
    const QStringList linhas{
        endereco.texto("{rua} Nº {numero} {complem} - {bairro}"),
        endereco.texto("{cidade} - {uf} - CEP:  {cep}"),
        "FONE:  " + empresa.fone,
        "CNPJ:  " + empresa.cnpj + "      INSCRIÇÃO ESTADUAL:  " + empresa.inscEst,
    };
    for (int i = 0; i < linhas.size(); ++i)
        banda.rotulo({x, 9 + 4.3 * i, larguraTexto, 4.3}, linhas[i], {.pontos = 8.5});
    banda.fundo({140, 0, 50, 28});
    banda.rotulo({140, 0, 50, 28}, "DUPLICATA", {.pontos = 16, .negrito = true, .alinhamento = Qt::AlignHCenter});
    banda.caixa({0, 0, 140, 28});
    banda.caixa({140, 0, 50, 28});
}

void adicionaSacado(Banda& banda, const tMdlPessoa& sacado)
{
    const QString documento = RotuloCpfCnpj(sacado.cpfCgc);
    // One field holds either registration, so the label follows the kind of document: state
    // registration for a CNPJ, RG otherwise.
    const QString registro = documento == "CNPJ" ? "INSC. ESTADUAL:  " : "RG:  ";
    const QStringList linhas{
        "NOME DO SACADO:  " + sacado.nome,
        "ENDEREÇO:  " + EnderecoDe(sacado).texto("{rua} Nº {numero} {complem} - {bairro}"),
        "MUNICÍPIO:  " + sacado.cidade + "      ESTADO:  " + sacado.uf + "      CEP:  " + sacado.cep,
        "INSC. " + documento + ":  " + sacado.cpfCgc + "      " + registro + sacado.inscEstRg,
    };
    adicionaQuadro(banda, linhas.join(u'\n'));
}

/// Dashes fill the two lines, so that nothing can be written in.
void adicionaExtenso(Banda& banda, Currency valor)
{
    const EstiloTexto estilo{.negrito = true};
    // There are far more dashes than two lines can hold, and the surplus is cut after wrapping.
    // Wrapping and printing must share `estilo`, or the lines would break at another place.
    const QString preenchido = ValorPorExtenso(valor) + QString(" -").repeated(400);
    const QString texto = estilo.quebra(preenchido, largura - 3).mid(0, 2).join(u'\n');
    AdicionaCampos(banda, 12, {{largura, "VALOR POR EXTENSO", texto, estilo}});
}

void adicionaParcelas(Banda& banda, const QList<tDuplicata::Parcela>& parcelas)
{
    const double topo = banda.altura();
    AdicionaCampos(banda, 28, {{largura, "PARCELAS", ""}});
    // The sums cover all instalments, including those beyond the ten that are printed.
    Currency total, aPagar;
    for (const tDuplicata::Parcela& parcela : parcelas) {
        total += parcela.valor;
        aPagar += parcela.aberto;
    }
    // Shown only when something has been paid: with 100 paid out of 300, it says 200.
    if (aPagar < total)
        banda.rotulo({97, topo + 0.3, 90, 3.7}, "A PAGAR: R$ " + CurrToStr2(aPagar), {.pontos = 9, .negrito = true});
    // Counts only the instalments with a due date. Down payments have none and are printed without
    // a number, so this can lag behind `i`.
    int numero = 0;
    for (int i = 0; i < std::min<int>(parcelas.size(), maximoDeParcelas); ++i) {
        // The names are bound by position and must follow the order of the fields in `Parcela`.
        const auto& [paga, vencto, valor, aberto] = parcelas[i];
        QString texto = vencto.isValid()
            ? QString("%1 - %2 - %3%4").arg(++numero).arg(CurrToStr2(valor), FormataData(vencto), paga ? " (PG)" : "")
            : CurrToStr2(valor) + " - Entrada (PG)";
        // With twelve instalments, the tenth line ends in dots to show that the list goes on.
        if (i + 1 == maximoDeParcelas && parcelas.size() > maximoDeParcelas)
            texto += " ...";
        // Two columns of five: index 7 falls in the second column, third row, at 97 across and 13
        // below the top.
        banda.rotulo({2.0 + 95 * (i / 5), topo + 4 + 4.5 * (i % 5), 90, 4.5}, texto);
    }
}

} // namespace

// A paid instalment owes nothing, whatever `aberto` says; without `aberto`, an unpaid one owes its
// full value. An invalid date sorts before valid ones in Qt, so a down payment does not disturb
// the latest due date.
void tDuplicata::AdicionaParcela(bool paga, QDate venctoParcela, Currency valorParcela, std::optional<Currency> aberto)
{
    parcelas << Parcela{paga, venctoParcela, valorParcela, paga ? 0 : aberto.value_or(valorParcela)};
    vencto = std::max(vencto, venctoParcela);
}

Impresso tDuplicata::monta() const
{
    Banda banda;
    adicionaEmitente(banda, emitente);
    // A sale without any due date, paid in full at once, shows the issue date as its due date.
    AdicionaCampos(banda, 10,
                   {{45, "NÚMERO", ComZeros(6, numero), centrado},
                    {45, "EMISSÃO", FormataData(emissao), centrado},
                    {50, "VENCIMENTO", FormataData(std::max(vencto, emissao)), centrado},
                    {50, "VALOR R$", CurrToStr2(valor), centrado}});
    adicionaSacado(banda, sacado);
    adicionaExtenso(banda, valor);
    adicionaParcelas(banda, parcelas);
    adicionaQuadro(
        banda,
        "RECONHEÇO A EXATIDÃO DESTA DUPLICATA DE VENDA MERCANTIL/PRESTAÇÃO DE SERVIÇOS. NA IMPORTÂNCIA ACIMA QUE PAGAREI À "
            + emitente.razaoSocial + ".");
    AdicionaCampos(banda, 18,
                   {{35, "DATA DO ACEITE", FormataData(emissao)},
                    {85, "ASSINATURA DO SACADO", ""},
                    {70, "ASSINATURA DO EMITENTE", ""}});

    Relatorio relatorio("Duplicata " + ComZeros(6, numero));
    relatorio.adiciona(banda);
    return relatorio.conclui();
}

void tDuplicata::Emite(bool visualizar) const
{
    VisualizaOuImprime(monta(), visualizar);
}

// The query gives one row for each receivable or payment and repeats the sale's data in all of
// them. Down payments have no due date and come first. For an order whose value is the sum of its
// rows, a down payment of 50 and two instalments of 100 put 250 in `total` on each of the three
// rows.
void ImprimeDuplicataVenda(Banco& banco, int venda, bool visualizar)
{
    // What an order received at its closing is in a table of its own, and its down payment in the order. A cheque is
    // both a payment row and a receivable: the receivable, which has its date, stands for it. An order is worth what
    // these add up to once it is closed, as goods may have come back since, or billed in instalments, as those may
    // have been evened out to its invoice.
    const Resultado linhas = banco.AbreSQL(
        R"(WITH r AS (SELECT *, especie_do_titulo(receber) AS especie FROM receber
                      WHERE processo = $1 AND titulo_de_venda(receber)),
                pagos AS (SELECT especie, valor, chavepri AS ordem FROM movpdv WHERE processo = $1 AND movto = 'VE'
                          UNION ALL SELECT especie, valor, 0 FROM at_pedpg WHERE codigo = $1
                          UNION ALL SELECT 'DN', entrada, -1 FROM at_pedido WHERE codigo = $1 AND entrada > 0)
           SELECT coalesce((SELECT min(coo) FROM fc_ecfops WHERE codvnd = v.codigo), v.codoff) AS numero,
                  v.data, v.resp, v.codfil, p.vencto, p.valor, p.valorab, p.posicao,
                  CASE WHEN EXISTS (SELECT FROM at_pedido WHERE codigo = v.codigo
                                    AND (posicao = 'F' OR posicao = 'V' AND EXISTS (SELECT FROM r WHERE posicao <> 'CA')))
                       THEN sum(p.valor) OVER () ELSE v.valor END AS total
           FROM venda v,
                (SELECT vencto, valor, valorab, posicao, codigo AS ordem FROM r WHERE posicao <> 'CA'
                 UNION ALL
                 SELECT NULL, valor, 0, 'PG', ordem FROM pagos
                 WHERE especie NOT IN ('CC', 'NN')
                   AND NOT (especie = 'CH' AND EXISTS (SELECT FROM r WHERE r.especie = 'CH'))) AS p
           WHERE v.codigo = $1
           ORDER BY p.vencto NULLS FIRST, p.valor <= 0, p.ordem)",
        {venda});
    // A sale that exists but has neither receivables nor payments also ends here, since the join
    // then yields no row.
    if (linhas.vazio())
        AbortaComMsg("Registro não encontrado.");

    const Linha primeira = linhas[0];
    // The issuer is the branch that made the sale; the current branch stands in only when that one
    // cannot be loaded.
    tDuplicata duplicata{
        .numero = primeira["numero"].inteiro(),
        .valor = primeira["total"].valor(),
        .emissao = primeira["data"].data(),
        .sacado = tPessoa(banco, primeira["resp"].inteiro()),
        .emitente = ContribuinteDe(CarregaFilial(banco, primeira["codfil"].inteiro()).value_or(PegaFilialAtual())),
    };
    // Positive amounts sort first within the same date, so the first row has none only when no
    // positive amount shares its date. The box of instalments then stays empty.
    if (primeira["valor"].valor() > 0) {
        for (const Linha& linha : linhas)
            duplicata.AdicionaParcela(linha["posicao"].texto() == PosicaoFinanc::paga, linha["vencto"].data(),
                                      linha["valor"].valor(), linha["valorab"].valor());
    }
    duplicata.Emite(visualizar);
}
