/*
 * Plants sales in the test database and reads back what a filter or a query finds there.
 * gravaVenda writes the sale, its register movement and its stock postings in one transaction, so
 * a test sees all of them or none. The reading helpers return plain values that compare directly
 * with expected ones.
 */
#include "sales_list/support/TesteComVendas.h"

#include "nfce/support/VendaDeTeste.h"
#include "stock/Lancamento.h"

void TesteComVendas::gravaVenda(int codigo, int nfce)
{
    const VendaDeTeste venda;
    Transacao transacao(banco);
    venda.grava(banco, codigo);
    // nullif turns the default note number 0 into null, and sign gives series 1 to a positive one:
    // 65 is stored as number 65, series 1.
    banco.ExecutaSQL("UPDATE venda SET codoff = codigo + 500, valor = 45, descacres = -5, condicao = '1', data = $3, "
                     "nfce_num = nullif($2, 0), nfce_ser = nullif(sign($2), 0) WHERE codigo = $1",
                     {codigo, nfce, Agora()});
    banco.ExecutaSQL("UPDATE movpdv SET ncaixa = 1, coduser = 2 WHERE processo = $1", {codigo});
    for (const ItemDbf& item : venda.itens) {
        est_LancaEstoque(banco,
                         {.codigo = item.codigo,
                          .movto = "VE",
                          .docto = QString::number(codigo),
                          .quant = -item.quant,
                          .unitario = item.venda});
    }
    transacao.confirma();
}

FiltroDeVendas TesteComVendas::deHoje()
{
    // Starting yesterday keeps a sale in range when midnight passes between writing it and
    // building the filter.
    return {.inicio = Hoje().addDays(-1), .fim = Hoje()};
}

QList<int> TesteComVendas::codigos(const FiltroDeVendas& filtro)
{
    QList<int> achados;
    for (const Linha& venda : ListaDeVendas(banco, filtro))
        achados << venda["codigo"].inteiro();
    // Sorted, so that expected codes can be given in ascending order whatever order the list uses.
    std::ranges::sort(achados);
    return achados;
}

QStringList TesteComVendas::tabela(const Sql& consulta)
{
    const Resultado resultado = banco.AbreSQL(consulta);
    QStringList linhas;
    for (const Linha& linha : resultado) {
        QStringList valores;
        for (int coluna = 0; coluna < resultado.colunas().size(); ++coluna)
            valores << linha[coluna].texto();
        linhas << valores.join(u'|');
    }
    return linhas;
}

Currency TesteComVendas::saldo(int produto)
{
    return banco.escalar("SELECT sum(qtl) FROM estqt WHERE codprod = $1", {produto}).valor();
}
