#include "sales/Razao.h"

#include "core/Configuracao.h"

bool PedeLocalDeBaixa()
{
    return tConfig::ModoAtacado() && tConfig::EstQuantLoc() && ConfigLigada("AtPedirEstoqueDeBaixa");
}

QString LugarDoMovimento(const Linha& linha)
{
    return linha[tConfig::EstQuantLoc() && linha["locdep"].inteiro() > 0 ? "locdep" : "tipo"].texto();
}

LancamentoEstoque EstornoDe(const Linha& linha, const QString& movto)
{
    return {.codigo = linha["codigo"].inteiro(),
            .movto = movto,
            .docto = linha["processo"].texto(),
            .quant = -linha["quant"].valor(),
            .grade = linha["grade"].inteiro(),
            .cor = linha["cor"].inteiro(),
            .lote = linha["lote"].inteiro(),
            .unitario = linha["unitario"].valor(),
            .descAcres = linha["descacres"].valor(),
            .tipo = LugarDoMovimento(linha),
            .filial = linha["codfil"].inteiro()};
}

QList<LancamentoEstoque> EstornosDe(Banco& banco, const Sql& condicao)
{
    QList<LancamentoEstoque> estornos;
    for (const Linha& linha :
         banco.AbreSQL("SELECT r.*, d.locdep FROM razaloja r LEFT JOIN razalocdep d ON d.chavepri = r.chavepri "
                       "WHERE linha_de_venda(r) AND"
                       + condicao + "ORDER BY r.chavepri"))
        estornos << EstornoDe(linha, MovtoDoEstorno(MovtoEstoque::venda));
    return estornos;
}

void RetiraItemDaVenda(Banco& banco, qint64 chavePri, int codUser)
{
    for (LancamentoEstoque estorno : EstornosDe(banco, {"r.chavepri = $1", {chavePri}})) {
        estorno.codUser = codUser;
        estorno.info = "RET";
        if (banco.ExecutaSQL("UPDATE razaloja SET info = 'RET', movto = 'VE-' WHERE chavepri = $1 AND movto = 'VE'",
                             {chavePri}))
            est_LancaEstoque(banco, estorno);
    }
}
