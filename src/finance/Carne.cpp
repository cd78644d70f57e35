/*
 * Draws and prints a payment book, one sheet for each instalment. `ImprimeCarne` picks the layout,
 * has stub and coupon drawn as separate bands, and `folha` sets them side by side with dashed
 * lines to cut along. Each band grows from the top down: a row of boxes goes under what is already
 * there, and the height reached so far places whatever is positioned by hand next. The charges and
 * the general note come from the configuration, not from the instalment.
 */
#include "finance/Carne.h"

#include "core/Configuracao.h"
#include "finance/Financ.h"
#include "finance/QuadroImpresso.h"
#include "platform/Formatos.h"
#include "platform/Relogio.h"
#include "platform/Texto.h"
#include "platform/relatorio/Relatorio.h"

namespace {

// Both layouts must add up to this with the two gaps around the cut: 44 + 6 + 140 in the standard
// one, 92 + 6 + 92 in the crediário one.
constexpr double largura = 190;
constexpr double folgaDoCorte = 3;
constexpr double alturaCampo = 7.5;
const EstiloTexto miudo{.pontos = 7.5};

QString documentoDe(const tMdlPessoa& sacado)
{
    return RotuloCpfCnpj(sacado.cpfCgc) + ":  " + sacado.cpfCgc;
}

/// Side by side, with the lines to cut along.
Banda folha(const Banda& canhoto, double larguraCanhoto, const Banda& cupom)
{
    const EstiloTraco corte{.tracejado = true};
    Banda banda;
    banda.inclui(canhoto, {0, folgaDoCorte});
    // Two gaps, so that the vertical cut has the same room on either side: a stub of 44 puts the
    // cut at 47 and the coupon at 50.
    banda.inclui(cupom, {larguraCanhoto + 2 * folgaDoCorte, folgaDoCorte});
    // Measured once both parts are in, so that the horizontal cut clears the taller one.
    const double pe = banda.altura() + folgaDoCorte;
    banda.linha({larguraCanhoto + folgaDoCorte, 0, larguraCanhoto + folgaDoCorte, pe}, corte);
    banda.linha({0, pe, largura, pe}, corte);
    return banda;
}

/// The value, and the boxes that the cashier fills in on payment.
void adicionaValores(Banda& banda, double larguraCampo, Currency valor)
{
    // One row of 7.5 and four of 6 make a column 31.5 high, which `cupomPadrao` sets beside its
    // notes.
    AdicionaCampos(banda, alturaCampo,
                   {{larguraCampo, "( = ) VALOR DO DOCUMENTO", CurrToStr2(valor), estiloEmDestaque}});
    for (const char* legenda : {"( - ) DESCONTOS", "( + ) MORA/MULTA", "( + ) OUTROS", "( = ) VALOR COBRADO"})
        AdicionaCampos(banda, 6, {{larguraCampo, legenda, ""}});
}

// Up to three lines: fine, daily interest, general note. The grace period is told once, on the
// first charge that applies. With 5 days, a fine and interest, only the fine's line starts "APÓS 5
// DIAS DO VENCIMENTO"; without a fine, the interest line takes it over.
QString observacoesGerais()
{
    const Encargos encargos = Encargos::configurados();
    const int dias = encargos.carencia;
    const QString comCarencia =
        dias > 0 ? QString("APÓS %1 %2 DO VENCIMENTO, ").arg(dias).arg(dias == 1 ? "DIA" : "DIAS") : QString();
    QStringList linhas;
    if (encargos.multa > 0)
        linhas << (dias > 0 ? comCarencia : "APÓS VENCIMENTO, ") + "CALCULAR MULTA DE " + fCurrStr(2, encargos.multa)
                + "%.";
    // Two decimals would falsify a small daily rate: 0.033 would be shown as 0.03. Such a rate is
    // written by `CurrToStr` instead.
    const bool emCentesimos = encargos.juros == RoundToCurr(2, encargos.juros);
    const QString juros = emCentesimos ? fCurrStr(2, encargos.juros) : CurrToStr(encargos.juros);
    if (encargos.juros > 0)
        linhas << (linhas.isEmpty() ? comCarencia : QString()) + "MORA DIÁRIA DE " + juros + "%.";
    linhas << LerConfig("ObsGeralCarne").trimmed();
    // An empty general note leaves a line break at the end, which this last trim removes.
    return linhas.join(u'\n').trimmed();
}

Banda canhotoPadrao(const ParcelaCarne& parcela)
{
    Banda banda;
    AdicionaCampos(banda, alturaCampo,
                   {{14, "PARC.", QString::number(parcela.parcela)},
                    {30, "VENCIMENTO", FormataData(parcela.vencto), estiloEmDestaque}});
    AdicionaCampos(banda, alturaCampo, {{44, "NÚMERO", parcela.docto}});
    adicionaValores(banda, 44, parcela.valor);
    AdicionaCampos(
        banda, 14,
        {{44, "SACADO:", parcela.sacado.nome.left(44) + "\nCÓD.:  " + ComZeros(6, parcela.sacado.codigo), miudo}});
    return banda;
}

Banda cupomPadrao(const ParcelaCarne& parcela)
{
    const tMdlPessoa& sacado = parcela.sacado;
    Banda banda;
    AdicionaCampos(banda, alturaCampo,
                   {{86, "LOCAL DE PAGAMENTO", "REALIZAR O PAGAMENTO NO ESTABELECIMENTO"},
                    {14, "PARC.", QString::number(parcela.parcela)},
                    {40, "VENCIMENTO", FormataData(parcela.vencto), estiloEmDestaque}});
    AdicionaCampos(banda, alturaCampo,
                   {{100, "CEDENTE", parcela.cedente}, {40, "NÚMERO", parcela.docto, estiloADireita}});

    // Kept in a band of its own because it stands to the right of the issue row and the notes, not
    // under them.
    Banda valores;
    adicionaValores(valores, 40, parcela.valor);
    const double topo = banda.altura();
    AdicionaCampos(banda, alturaCampo,
                   {{28, "EMISSÃO", FormataData(parcela.emissao)},
                    {24, "ESPÉCIE", "CARNÊ"},
                    {48, "DATA/HORA PROCESSAMENTO", FormataDataHora(Agora())}});
    const double topoNotas = banda.altura();
    const double fimNotas = banda.texto(1, topoNotas + 1, 98, observacoesGerais(), miudo);
    // The longer side decides: the notes, with 5 more for the seller's line, or the column of
    // values. Long notes thus push the customer's box down instead of running into it.
    const double pe = std::max(fimNotas + 5, topo + valores.altura());
    banda.rotulo({1, pe - 4.5, 98, 4}, "VENDEDOR:  " + parcela.vendorNome, miudo);
    banda.caixa({0, topoNotas, 100, pe - topoNotas});
    // Must come after the issue row and the notes. Included earlier, it would have raised the
    // height of the band, and they would have started below the values.
    banda.inclui(valores, {100, topo});

    const QStringList linhas{
        sacado.nome + "  -  " + documentoDe(sacado) + "  -  CÓD.:  " + ComZeros(6, sacado.codigo),
        EnderecoDe(sacado).texto("{rua} Nº {numero} {complem} - {bairro}"),
        EnderecoDe(sacado).texto("{cidade}/{uf} - CEP:  {cep}"),
    };
    AdicionaCampos(banda, 14, {{140, "SACADO:", ""}});
    for (int i = 0; i < linhas.size(); ++i)
        banda.rotulo({1, pe + 3 + 3.5 * i, 138, 3.5}, linhas[i], miudo);
    return banda;
}

/// In the crediário book the stub and the coupon are alike.
Banda viaCrediario(const ParcelaCarne& parcela)
{
    const tMdlPessoa& sacado = parcela.sacado;
    Banda banda;
    banda.fundo({0, 0, 92, 6});
    banda.rotulo({1, 0, 90, 6}, parcela.cedente, {.negrito = true, .alinhamento = Qt::AlignHCenter});
    banda.caixa({0, 0, 92, 6});
    AdicionaCampos(banda, alturaCampo, {{92, "Cliente:", sacado.nome + " - " + ComZeros(6, sacado.codigo)}});
    AdicionaCampos(banda, alturaCampo,
                   {{46, "", documentoDe(sacado), miudo}, {46, "", EnderecoDe(sacado).texto("{cidade}/{uf}"), miudo}});
    AdicionaCampos(banda, alturaCampo, {{62, "Bairro:", sacado.bairro}, {30, "CEP:", sacado.cep}});
    AdicionaCampos(banda, alturaCampo,
                   {{24, "Documento", parcela.docto},
                    {13, "Parcela", QString::number(parcela.parcela)},
                    {25, "Vencimento", FormataData(parcela.vencto), estiloEmDestaque},
                    {30, "V. Prestação", CurrToStr2(parcela.valor), estiloEmDestaque}});
    AdicionaCampos(banda, 9, {{31, "Acréscimo", ""}, {31, "Desconto", ""}, {30, "Dt. Pagamento", ""}});
    // Only the configured note goes here; the fine and interest lines belong to the standard
    // coupon.
    banda.texto(1, banda.altura() + 1, 90, LerConfig("ObsGeralCarne").trimmed(), miudo);
    return banda;
}

} // namespace

void ImprimeCarne(const QList<ParcelaCarne>& parcelas, bool visualizar, const DestinoImpressao& destino)
{
    // The title below reads the first instalment, so an empty list has to leave here.
    if (parcelas.isEmpty())
        return;
    Relatorio relatorio("Carnê " + parcelas.first().docto);
    for (const ParcelaCarne& parcela : parcelas) {
        if (ConfigLigada("CARNECREDIARIO"))
            relatorio.adiciona(folha(viaCrediario(parcela), 92, viaCrediario(parcela)));
        else
            relatorio.adiciona(folha(canhotoPadrao(parcela), 44, cupomPadrao(parcela)));
    }
    VisualizaOuImprime(relatorio.conclui(), visualizar, destino);
}
