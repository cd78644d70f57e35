/*
 * Works out how much discount a line or a whole sale may have, and decides whether a given one
 * passes, needs a supervisor or is refused. The limits are percentages from the store's settings
 * or from a sales plan, which DescontoMaximo turns into money. The check of a line ends the
 * operation when it refuses, while the check of the whole sale answers false and leaves the next
 * step to its caller. A supervisor who releases a discount is kept in the sale's `codSup`.
 */
#include "sales/Descontos.h"

#include "core/Configuracao.h"
#include "core/Operador.h"
#include "core/Sessao.h"
#include "platform/Formatos.h"

namespace {

/// "desconto vai até R$ 31,98 (10%).", as either may be typed.
QString ateQuanto(Currency bruto, Currency limite)
{
    return "desconto vai até R$ " + CurrToStr2(DescontoMaximo(bruto, limite)) + " (" + CurrToStr(limite.abs()) + "%).";
}

bool liberaDescontoTotal(tve_Venda& venda, Currency liquido, Currency limite, const AlcadaDeDesconto& alcada)
{
    // Measured from the gross: 200.00 brought down to 170.00 shows 15%. A gross of zero can't be
    // divided by, so it shows 100%.
    const Currency aplicado = venda.valorBruto == 0 ? Currency(100) : (1 - liquido / venda.valorBruto) * 100;
    // Cleared before asking, so that a release from an earlier attempt doesn't stay on the sale
    // when this one fails.
    venda.codSup = 0;
    const int supervisor =
        SolicitaLiberacaoSupervisor("Desconto acima do permitido pelo " + alcada.nome + ".|Desc. Aplicado: "
                                    + CurrToStr(aplicado) + "%\r\nLimite Desc: " + CurrToStr(limite) + "%");
    if (supervisor == 0) {
        MsgAtencao("Solicitação não confirmada.");
        return false;
    }
    alcada.exige(supervisor);
    venda.codSup = supervisor;
    return true;
}

/// How much the discount may come to, and how much of it is left to be typed.
QString avisoDoLimite(const tve_Venda& venda, Currency limite, Currency anterior)
{
    const QString aviso =
        "Desconto/Acréscimo atribuído ultrapassa o limite.\nAo todo, o " + ateQuanto(venda.valorBruto, limite);
    // A discount in `anterior` is negative, so subtracting it adds: gross 100.00, subtotal 95.00
    // and anterior -2.00 make 7.00 already given, and a 10% limit leaves 3.00.
    const Currency dado = venda.valorBruto - venda.subtotal - anterior;
    if (dado <= 0)
        return aviso;
    const Currency resta = DescontoMaximo(venda.valorBruto, limite) - dado;
    return aviso + "\nJá há R$ " + CurrToStr2(dado) + (resta > 0 ? ": aqui cabem R$ " + CurrToStr2(resta) + "." : ".");
}

bool aceitaDescontoTotal(tve_Venda& venda, Currency liquido, Currency anterior)
{
    // When nothing more comes off the subtotal, the discount is the lines' own and gets the
    // allowance for their rounding. Any further discount is held to the plain percentage of the
    // gross.
    const auto dentroDe = [&](Currency limite) {
        return venda.valorBruto - liquido <= (liquido >= venda.subtotal ? DescontoMaximoNosItens(venda, limite)
                                                                        : DescontoMaximo(venda.valorBruto, limite));
    };
    const tve_Plano& plano = venda.plano;
    const Currency semSupervisor = plano.codigo == 0 ? LimitesDescontoDaLoja().LimiteDescVndPdv : plano.descMaxP;
    if (dentroDe(semSupervisor))
        return true;
    // With descMaxP 5, descMaxSup 10 and the sale's own limit 15, a discount of 4% passes, 8%
    // needs the first right, 12% the second, and 20% is refused quoting 15%. Without a plan no
    // supervisor is asked.
    if (plano.codigo != 0 && dentroDe(plano.descMaxSup))
        return liberaDescontoTotal(venda, liquido, plano.descMaxP, acimaDoPlano);
    if (plano.codigo != 0 && dentroDe(venda.limitesPdv.LimiteDescVndPdv)) {
        return liberaDescontoTotal(venda, liquido, plano.descMaxSup,
                                   {"Supervisor no Plano", "nSuperPermiteDescAcimaSupervisorPlano"});
    }
    const Currency limite = plano.codigo == 0
        ? semSupervisor
        : std::max({semSupervisor, plano.descMaxSup, venda.limitesPdv.LimiteDescVndPdv});
    MsgAtencao(avisoDoLimite(venda, limite, anterior));
    return false;
}

} // namespace

LimitesDescontoPdv LimitesDescontoDaLoja()
{
    const Currency daVenda = tConfig::PdvDescMaxVnd().abs();
    return {.LimiteDescVndPdv = daVenda, .LimiteDescItemPdv = daVenda == 0 ? 0 : tConfig::PdvDescMaxItem().abs()};
}

LimitesDescontoPdv DefineLimitesDescontoPlano(Banco& banco, int plano)
{
    if (plano <= 0)
        return LimitesDescontoDaLoja();
    const auto linha = banco.linha("SELECT descmaxp, descmaxi FROM at_planove WHERE codigo = $1", {plano});
    if (!linha) {
        MsgAtencao(QString("Plano de Venda do código %1 não encontrado.").arg(plano));
        return LimitesDescontoDaLoja();
    }
    return {.LimiteDescVndPdv = (*linha)["descmaxp"].valor().abs(),
            .LimiteDescItemPdv = (*linha)["descmaxi"].valor().abs(),
            .PlanoTabelaPreco = tConfig::AtTabPreco() ? plano : 0};
}

Currency DescontoMaximo(Currency bruto, Currency limite)
{
    return RoundToCurr(2, bruto * limite.abs() / 100);
}

Currency DescontoMaximoNosItens(const tve_Venda& venda, Currency limite)
{
    // Three lines of 0.06 at 10% may have 0.01 each, 0.03 together, while their gross of 0.18
    // allows 0.02. Cents can also round down line by line, hence the larger of the two.
    Currency linhaALinha;
    for (const tve_Itens& item : venda.itens)
        linhaALinha += item.cancelado ? 0 : DescontoMaximo(item.bruto(), limite);
    return std::max(DescontoMaximo(venda.valorBruto, limite), linhaALinha);
}

Currency TotalizaDescontoPlanoGrade(const QList<LinhaDaGrade>& linhas, Currency limiteDescVnd)
{
    Currency bruto, liquido;
    for (const LinhaDaGrade& linha : linhas) {
        if (linha.cancelado)
            continue;
        bruto += RoundToCurr(2, linha.quant * linha.unitario);
        liquido += linha.subtotal;
    }
    // Gross 200.00, net 190.00 and a limit of 10% leave 20.00 - 10.00 = 10.00. The answer is
    // negative when the lines already went beyond the limit.
    return DescontoMaximo(bruto, limiteDescVnd) + liquido - bruto;
}

Currency CalculaDescAcresItem(ValoresDoItem& valores)
{
    if (!valores.aceitaDesconto && valores.precoCad > valores.unitario) {
        MsgAtencao("O desconto no item selecionado está desativado.\n"
                   "Será aplicado o preço comum, contido no cadastro.");
        valores.unitario = valores.precoCad;
    }
    const Currency bruto = RoundToCurr(2, valores.precoCad * valores.quant);
    valores.precoAlterado = valores.unitario != valores.precoCad;
    if (valores.precoAlterado) {
        // Catalogue 10.00, typed 9.00, quantity 3: the difference of -3.00 becomes a discount of
        // 3.00 that replaces whatever was typed before, and the line totals 27.00. Without a
        // positive quantity the difference is that of one unit.
        const Currency diferenca =
            RoundToCurr(2, (valores.unitario - valores.precoCad) * (valores.quant > 0 ? valores.quant : 1));
        valores.acrescimo.valor = valores.desconto.valor = 0;
        DescAcres& ajuste = diferenca > 0 ? valores.acrescimo : valores.desconto;
        ajuste = {diferenca.abs()};
        // Back to the catalogue price, so that a second call finds no difference and keeps the
        // discount instead of working it out again.
        valores.unitario = valores.precoCad;
    }
    return bruto - valores.desconto.sobre(bruto) + valores.acrescimo.sobre(bruto);
}

void ConfereDescontoDoItem(tve_Venda& venda, Currency bruto, Currency liquido, Currency limiteSubgrupo,
                           const QString& consequencia)
{
    const auto dentroDe = [&](Currency limite) { return bruto - liquido <= DescontoMaximo(bruto, limite); };
    const auto recusa = [&](const QString& restricao, Currency limite) {
        if (vnd_AplicaRestricoes(venda)) {
            AbortaComMsg("Desconto atribuído em item ultrapassa o permitido.\n" + restricao + "\nO "
                         + ateQuanto(bruto, limite) + (consequencia.isEmpty() ? "" : ' ' + consequencia));
        }
    };
    const Currency daLoja = LimitesDescontoDaLoja().LimiteDescItemPdv;
    const Currency geral = venda.plano.codigo != 0 ? venda.plano.descMaxI : daLoja;

    // The subgroup's limit rules when it is the stricter one, or when the general limit is zero: 5
    // wins over 10 and over 0, but not over 3.
    if (limiteSubgrupo != 0 && (geral == 0 || geral > limiteSubgrupo.abs())) {
        if (!dentroDe(limiteSubgrupo))
            recusa("Restrição:  Subgrupo do Item.", limiteSubgrupo);
    } else if (venda.plano.codigo == 0 || !tConfig::AtTabPreco()) {
        if (!dentroDe(daLoja))
            recusa("Restrição:  Limite do Estabelecimento.", daLoja);
    } else if (!dentroDe(venda.plano.descMaxI)) {
        // Between the plan's limit and the store's a supervisor may release it; beyond both it is
        // refused. With 5% and 10%, a discount of 8% asks and one of 12% ends the operation.
        if (!dentroDe(daLoja))
            return recusa("Restrição:  Plano de Venda.", std::max(venda.plano.descMaxI, daLoja));
        if (!vnd_AplicaRestricoes(venda))
            return;
        venda.codSup = SolicitaLiberacaoSupervisor("Desconto do item acima do permitido pelo Plano.");
        if (venda.codSup == 0)
            AbortaComMsg("Solicitação não confirmada." + (consequencia.isEmpty() ? "" : '\n' + consequencia));
    }
}

void AlcadaDeDesconto::exige(int supervisor) const
{
    if (!UsuarioTemAcesso(direito, supervisor))
        AbortaComMsg("Supervisor não autorizado a dar desconto \n acima do permitido pelo " + nome + ".");
}

bool vnd_CheckDescTotal(tve_Venda& venda, DescAcres descAcres, Currency anterior)
{
    // Comes first because the check reads the gross and the subtotal. The typed value applies to
    // the subtotal but is judged on the gross: 100.00 with a subtotal of 95.00 and -10% gives
    // 85.50, a discount of 14.50.
    vnd_TotalizaVenda(venda);
    const Currency liquido = descAcres.aplicadoA(venda.subtotal);
    if (vnd_AplicaRestricoes(venda) && !aceitaDescontoTotal(venda, liquido, anterior))
        return false;
    venda.total = liquido;
    return true;
}
