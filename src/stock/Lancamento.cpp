#include "stock/Lancamento.h"

#include "core/Configuracao.h"
#include "core/Operador.h"
#include "platform/Formatos.h"
#include "stock/GradeCor.h"
#include "stock/Locais.h"

namespace {

struct Lugar {
    QString tipo;
    int local = -1;
};

Lugar lugarComLocais(const QString& tipo)
{
    if (tipo == "D")
        AbortaComMsg("Informação do local de estoque depósito não informado.");
    if (tipo == "L")
        return {tipo};
    const int local = NumeroDoLocal(tipo);
    return {local == 0 ? "L" : "D", local};
}

Lugar resolveLugar(const QString& tipo)
{
    if (tipo.isEmpty())
        AbortaComMsg("Tipo para lançamento em estoque não informado.");
    if (tConfig::EstQuantLoc())
        return lugarComLocais(tipo);
    const QString letra = tipo.startsWith(u'0') ? "L" : tipo.left(1);
    if (letra != "L" && letra != "D")
        AbortaComMsg("Tipo para lançamento em estoque inválido: '" + letra + "'.");
    return {letra};
}

void exigeGrade(Banco& banco, const LancamentoEstoque& linha, const QString& movto)
{
    if (linha.grade == 0 && est_ProdutoTemGrades(banco, linha.codigo)) {
        AbortaComMsg(QString("Grade não declarada no item cód. %1 do dia %2 do movimento '%3' de número %4.")
                         .arg(QString::number(linha.codigo), FormataData(Hoje()), movto, linha.docto));
    }
}

void marcaUltimoMovimento(Banco& banco, const LancamentoEstoque& linha, const QString& coluna)
{
    banco.ExecutaSQL(Sql(QString("WITH geral AS (UPDATE estoque SET %1 = $1 WHERE codigo = $2) "
                                 "UPDATE estoque_aux SET %1 = $1 WHERE codigo = $2 AND codfil = $3")
                             .arg(coluna),
                         {linha.data, linha.codigo, linha.filial}));
}

bool ehEstorno(const QString& movto)
{
    return movto.mid(2) == "-" || movto == "MIX";
}

/// A reversal moves the components exactly when the movement that it undoes did.
bool moveComponentes(const QString& movto, Currency quant)
{
    static const QStringList semComponentes = {"VE", "CO", "IT", "BL"};
    return !semComponentes.contains(movto.left(2)) && (ehEstorno(movto) ? quant > 0 : quant < 0);
}

void lancaComponentes(Banco& banco, const LancamentoEstoque& kit, const QString& movto)
{
    const Resultado componentes =
        banco.AbreSQL("SELECT i.codprod, i.quant, e.custo FROM itp i LEFT JOIN" + SqlTabelaEstoqueFilial()
                      + Sql("e ON e.codigo = i.codprod WHERE i.codigo = $1 ORDER BY i.codprod", {kit.codigo}));
    for (const Linha& componente : componentes) {
        est_LancaEstoque(banco,
                         {.codigo = componente["codprod"].inteiro(),
                          .movto = ehEstorno(movto) ? "IT-" : "IT",
                          .docto = kit.docto,
                          .data = kit.data,
                          .quant = kit.quant * componente["quant"].valor(),
                          .unitario = componente["custo"].valor(),
                          .info = movto,
                          .filial = kit.filial});
    }
}

} // namespace

qint64 est_LancaEstoque(Banco& banco, const LancamentoEstoque& linha)
{
    const QString movto = linha.movto.trimmed();
    const Lugar lugar = resolveLugar(linha.tipo.trimmed());
    exigeGrade(banco, linha, movto);

    const bool comGrade = tConfig::EstGradeCor();
    const qint64 chave =
        banco
            .escalar("SELECT usp_AtuEstoque($1, $2, $3, $4, $5, $6, $7, $8, $9, $10, $11, $12, $13, $14, $15, $16)",
                     {linha.codigo, linha.data, movto, linha.docto, linha.quant, linha.unitario, linha.descAcres,
                      lugar.tipo, linha.codUser, linha.filial, linha.info, lugar.local, linha.lote,
                      comGrade ? linha.grade : 0, comGrade ? linha.cor : 0, tConfig::CompraCustoPorFilial()})
            .inteiroLongo();

    if (movto == "VE")
        marcaUltimoMovimento(banco, linha, "dtultve");
    else if (movto == "CO")
        marcaUltimoMovimento(banco, linha, "dtultco");
    else if (moveComponentes(movto, linha.quant))
        lancaComponentes(banco, linha, movto);
    return chave;
}

void est_TravaProdutos(Banco& banco, const QList<int>& produtos)
{
    banco.ExecutaSQL("SELECT usp_TravaProdutos($1)", {produtos});
}
