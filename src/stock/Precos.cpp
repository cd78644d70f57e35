#include "stock/Precos.h"

#include "core/Configuracao.h"
#include "core/Sessao.h"
#include "platform/Formatos.h"
#include "stock/Arquivamento.h"

namespace {

/// The product as it stands before a change, locked.
Linha cadastroAnterior(Banco& banco, int produto)
{
    const auto linha =
        banco.linha("SELECT venda, usrultvnd, custo FROM estoque WHERE codigo = $1 FOR NO KEY UPDATE", {produto});
    if (!linha)
        throw Erro(QString("Registro de estoque cód. %1 não encontrado.").arg(produto));
    return *linha;
}

void registraMudanca(Banco& banco, int produto, const QString& campo, const QString& anterior, const QString& novo)
{
    est_GravaLogCad(banco,
                    {.pk = produto, .tabela = "ESTOQUE", .campo = campo, .valorAnterior = anterior, .valorNovo = novo});
}

Resultado similaresDe(Banco& banco, int produto)
{
    return banco.AbreSQL(R"(SELECT codigo FROM estoque
                            WHERE "similar" = (SELECT nullif("similar", 0) FROM estoque WHERE codigo = $1)
                              AND codigo <> $1 ORDER BY codigo)",
                         {produto});
}

} // namespace

void est_AtualizaPrecoVenda(Banco& banco, const NovoPreco& preco)
{
    if (preco.venda == 0)
        return;
    Transacao transacao(banco);
    const Linha anterior = cadastroAnterior(banco, preco.codigo);
    if (ConfigLigada("ECFPRECODIFERENCIADO"))
        est_AtualizaPrecoPorQuant(banco, preco.codigo, preco.venda);
    banco.ExecutaSQL("SELECT usp_AtuVendaEstoque($1, $2, $3, $4)",
                     {preco.codigo, preco.venda, preco.precific, CodUsuarioLogado()});
    if (tConfig::CompraCustoPorFilial()) {
        AtualizaEstoqueAux(banco, preco.codigo, {.venda = true});
    } else {
        registraMudanca(banco, preco.codigo, "VENDA", CurrToStr2(anterior["venda"].valor()), CurrToStr2(preco.venda));
        registraMudanca(banco, preco.codigo, "USRULTVND", anterior["usrultvnd"].texto(),
                        QString::number(CodUsuarioLogado()));
    }
    transacao.confirma();
}

void est_AtualizaCusto(Banco& banco, int produto, Currency custo)
{
    Transacao transacao(banco);
    const Linha anterior = cadastroAnterior(banco, produto);
    banco.ExecutaSQL("SELECT usp_AtuCustoEstoque($1, $2, $3)", {produto, custo, CodUsuarioLogado()});
    if (tConfig::CompraCustoPorFilial())
        AtualizaEstoqueAux(banco, produto, {.custo = true, .fator = !ConfigLigada("BloqueiaAlteFatProd")});
    else
        registraMudanca(banco, produto, "CUSTO", CurrToStr2(anterior["custo"].valor()), CurrToStr2(custo));
    transacao.confirma();
}

void est_AtualizaPrecoPorQuant(Banco& banco, int produto, Currency venda)
{
    for (const Linha& faixa : banco.AbreSQL(
             "SELECT quant, valor, percdesc FROM est_precoporquant WHERE codprod = $1 ORDER BY quant", {produto})) {
        const Currency valor = venda - venda * faixa["percdesc"].valor() / 100;
        banco.ExecutaSQL("UPDATE est_precoporquant SET valor = $3 WHERE codprod = $1 AND quant = $2",
                         {produto, faixa["quant"].valor(), valor});
        est_GravaLogCad(
            banco,
            {.pk = produto,
             .tabela = "PRECODIF",
             .campo = "ALTERAÇÃO",
             .valorAnterior = "''",
             .valorNovo = QString("De '%1' para '%2'").arg(CurrToStr2(faixa["valor"].valor()), CurrToStr2(valor))});
    }
}

void est_AtualizaDifVendaEmbalagens(Banco& banco, int produto, Currency venda)
{
    Transacao transacao(banco);
    for (const Linha& embalagem : banco.AbreSQL(
             "SELECT fator, difvenda, ean FROM estcod WHERE codigo = $1 AND un IS NOT NULL ORDER BY ean", {produto})) {
        const Currency fator = embalagem["fator"].valor();
        const Currency base = fator * venda;
        if (base == 0)
            continue;
        const Currency preco = base * (1 + embalagem["difvenda"].valor() / 100);
        const Currency precoEmCentavos = fator * RoundToCurr(2, preco / fator);
        banco.ExecutaSQL("UPDATE estcod SET difvenda = $3 WHERE codigo = $1 AND ean = $2",
                         {produto, embalagem["ean"].texto(), (precoEmCentavos - base) / base * 100});
    }
    transacao.confirma();
}

void est_AtualizaPrecoSimilares(Banco& banco, AcaoNosSimilares acao, const NovoPreco& preco)
{
    for (const Linha& similar : similaresDe(banco, preco.codigo)) {
        const int codigo = similar["codigo"].inteiro();
        if (acao == AcaoNosSimilares::Atualiza)
            est_AtualizaPrecoVenda(banco, {.codigo = codigo, .precific = preco.precific, .venda = preco.venda});
        else
            est_ArquivaProcesso(banco, {.codigo = codigo, .flagOp = "V", .valor = preco.venda});
    }
}

int est_ContaSimilares(Banco& banco, int produto)
{
    return similaresDe(banco, produto).tamanho();
}

void AtualizaEstoqueAux(Banco& banco, int produto, const CopiaParaFiliais& copia)
{
    banco.ExecutaSQL("INSERT INTO estoque_aux (codigo, codfil) SELECT $1, codigo FROM filiais ON CONFLICT DO NOTHING",
                     {produto});
    QStringList colunas;
    if (copia.venda)
        colunas << "venda"
                << "ultvenda"
                << "usrultvnd"
                << "dtultvnd";
    if (copia.custo)
        colunas << "custo"
                << "custoant";
    if (copia.fator)
        colunas << "fatorc";
    if (colunas.isEmpty())
        return;
    banco.ExecutaSQL(
        Sql(QString("UPDATE estoque_aux SET (%1) = (SELECT %1 FROM estoque WHERE codigo = $1) WHERE codigo = $1")
                .arg(colunas.join(", ")),
            {produto}));
}
