/*
 * Adds up the movement rows of the open cash period by species and by kind of movement and, when
 * two settings ask for it, counts its sales. CalculaTotaisFechamento groups the rows by `codigo`;
 * contaVenda then judges each group by its first row, while somaMovimentos filters and adds row by
 * row.
 */
#include "pos/pagamento/TotaisFechamento.h"

#include "core/Configuracao.h"
#include "core/Operador.h"
#include "pos/pagamento/RegistroVenda.h"

namespace {

using Processo = std::vector<MovpdvDbf>;

bool ehMarca(const MovpdvDbf& linha)
{
    return linha.especie == Especie::naoFinalizada;
}

Currency* campoDaEspecie(PorEspecie<Currency>& totais, const QString& especie)
{
    // The species that belong to cash share one total, so change given is netted there. Null means
    // that the species has no total.
    return totais.busca(Especie::doDinheiro.contains(especie) ? Especie::dinheiro : especie);
}

Currency* campoDoMovimento(TotaisFechamento& totais, const QString& movto, const QString& especie)
{
    const QHash<QString, Currency*> campos = {
        {MovtoCaixa::venda, &totais.vendas},
        {MovtoCaixa::recebimento, &totais.recebimentos},
        {MovtoCaixa::sangria, &totais.sangrias},
        {MovtoCaixa::suprimento, &totais.suprimentos},
        {MovtoCaixa::devolucao, especie == Especie::trocoCredito ? nullptr : &totais.devolucoes},
        {MovtoCaixa::fechamento, nullptr},
        {"AA", nullptr}};
    // Null and absent differ: a kind listed with null is left out on purpose, while a kind not
    // listed falls into `outros`.
    return campos.value(movto, &totais.outros);
}

void somaMovimentos(TotaisFechamento& totais, const Caixa& caixa, const std::map<int, Processo>& processos)
{
    std::map<std::pair<QString, QString>, Currency> somas;
    for (const MovpdvDbf& linha : processos | std::views::values | std::views::join) {
        // A row with `ecfcod` 0 was made without the fiscal printer, so it counts only while the
        // printer is off.
        const bool doCaixa = linha.ncaixa == caixa.config.NCAIXA && (linha.ecfcod == 0) == caixa.ecf.EcfDesligado;
        if (doCaixa && linha.movto != MovtoCaixa::vendaCancelada && !ehMarca(linha))
            somas[{linha.especie.trimmed().toUpper(), linha.movto.trimmed()}] += linha.valor;
    }
    // Summing first means that an unknown species warns once for each kind of movement, not once
    // for each row. Its money still enters the movement's total.
    for (const auto& [chave, soma] : somas) {
        const auto& [especie, movto] = chave;
        if (Currency* campo = campoDaEspecie(totais.especies, especie))
            *campo += soma;
        else if (!especie.isEmpty() && especie != Especie::fechamento && especie != Especie::trocoCredito)
            MsgAtencao("Espécie desconhecida: '" + especie + "'.");
        if (Currency* campo = campoDoMovimento(totais, movto, especie))
            *campo += soma;
    }
}

void contaVenda(TotaisFechamento& totais, BaseOffLine& dmECF, const Processo& linhas)
{
    const MovpdvDbf& primeira = linhas.front();
    // Groups without a `venda` row are not sales and are not counted.
    if (!dmECF.venda.existe(&VendaDbf::codigo, primeira.codigo))
        return;
    if (primeira.movto == MovtoCaixa::vendaCancelada && !ehMarca(primeira)) {
        ++totais.vendasCanceladas;
        for (const MovpdvDbf& linha : linhas)
            totais.valorCancelado += linha.valor;
    } else if (primeira.movto == MovtoCaixa::venda && ehMarca(primeira)) {
        ++totais.vendasNaoFinalizadas;
        // The value comes from the items, as the "NN" row stands for a sale still without its
        // payment.
        totais.valorNaoFinalizado += SubtotalGravado(dmECF, primeira.codigo);
    } else if (primeira.movto == MovtoCaixa::venda) {
        ++totais.vendasValidas;
        for (const ItemDbf& item : dmECF.itens.onde(&ItemDbf::nvenda, primeira.codigo))
            totais.quantItens += item.item > 0 ? item.quant : 0;
    }
}

} // namespace

TotaisFechamento CalculaTotaisFechamento(Caixa& caixa)
{
    std::map<int, Processo> processos;
    // A group exists only once it has a row, so contaVenda can take its first one.
    for (MovpdvDbf& linha : caixa.dmECF.movpdv.onde(&MovpdvDbf::controle, caixa.controle()))
        processos[linha.codigo].push_back(std::move(linha));

    TotaisFechamento totais;
    totais.comIndicadores = ConfigLigada("ECF_DADOSFECHTO") && ConfigLigada("Ecf_DadosFechtoIndic");
    if (totais.comIndicadores) {
        for (const Processo& linhas : processos | std::views::values)
            contaVenda(totais, caixa.dmECF, linhas);
    }
    somaMovimentos(totais, caixa, processos);
    return totais;
}
