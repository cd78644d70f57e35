#include "movements/interna/TipoMovInterna.h"

#include "core/Configuracao.h"
#include "core/Operador.h"
#include "core/Sessao.h"
#include "core/fiscal/SituacaoTributaria.h"

namespace {

std::optional<bool> simOuNao(const Celula& celula)
{
    const QString letra = celula.texto().trimmed().toUpper();
    if (letra == "S" || letra == "1")
        return true;
    return letra == "N" || letra == "0" ? std::optional(false) : std::nullopt;
}

std::array<int, 4> cfopsDe(const TipoMovInterna& tipo)
{
    return {tipo.noEstado.tributado, tipo.noEstado.substituido, tipo.interestadual.tributado,
            tipo.interestadual.substituido};
}

} // namespace

bool TipoMovInterna::transfere() const
{
    return transf == true && tConfig::EstEstoqueDeposito();
}

bool TipoMovInterna::comEmbalagens() const
{
    return preco == Preco::Venda && tConfig::EstEmbalagemPorItem();
}

bool TipoMovInterna::referenciaNota() const
{
    static const QSet<int> devolucoes = {
        1201, 1202, 1203, 1204, 1208, 1209, 1410, 1411, 1503, 1504, 1505, 1506, 1553, 1660, 1661, 1662, 1903, 1918,
        1919, 2201, 2202, 2203, 2204, 2208, 2209, 2410, 2411, 2503, 2504, 2505, 2506, 2553, 2660, 2661, 2662, 2903,
        2918, 2919, 3201, 3202, 3211, 3503, 3553, 5201, 5202, 5208, 5209, 5210, 5410, 5411, 5412, 5413, 5503, 5553,
        5555, 5556, 5660, 5661, 5662, 5918, 5919, 5921, 6201, 6202, 6208, 6209, 6210, 6410, 6411, 6412, 6413, 6503,
        6553, 6555, 6556, 6660, 6661, 6662, 6918, 6919, 6921, 7201, 7202, 7210, 7211, 7553, 7556};
    return std::ranges::any_of(cfopsDe(*this), [](int cfop) { return devolucoes.contains(cfop); });
}

bool TipoMovInterna::devolveCompra() const
{
    static const QSet<int> deCompra = {5202, 5411, 6202, 6411};
    return std::ranges::all_of(cfopsDe(*this), [](int cfop) { return deCompra.contains(cfop); });
}

TipoMovInterna CarregaTipoMovInterna(Banco& banco, int codigo)
{
    using Preco = TipoMovInterna::Preco;
    const auto achada = banco.linha("SELECT * FROM movint WHERE codigo = $1", {codigo});
    if (!achada)
        return {};
    const Linha& linha = *achada;
    const auto texto = [&](const char* coluna) { return linha[coluna].texto().trimmed(); };
    const auto letra = [&](const char* coluna) { return texto(coluna).toUpper(); };
    const auto sim = [&](const char* coluna) { return simOuNao(linha[coluna]) == true; };
    return {.codigo = codigo,
            .nome = texto("nome"),
            .movto = letra("movto"),
            .status = letra("status"),
            .preco = QMap<QString, Preco>{{"V", Preco::Venda}, {"C", Preco::Custo}}.value(letra("preco"), Preco::Zero),
            .vendor = sim("vendor"),
            .reptante = sim("reptante"),
            .fil = sim("fil"),
            .transf = simOuNao(linha["transf"]),
            .bloqSemEst = sim("bloqsemest"),
            .multiplo = sim("multiplo"),
            .lancRotativo = sim("lancrotativo"),
            .inativos = sim("inativos"),
            .substItem = linha["substitem"].logico(),
            .movEntPreReq = linha["moventprereq"].logico(),
            .vinculoSaida = linha["vinculosaida"].logico(),
            .importPrecoCadastro = linha["importprecocadastro"].logico(),
            .travaValor = linha["alterarvalor"].logico(),
            .alterarCusto = linha["alterarcusto"].logico(),
            .ordemPorCodigo = letra("ordemitens") == "C",
            .relat = linha["relat"].inteiro(),
            .etiqItens = sim("etiqitens"),
            .ocultarTributos = sim("ocultar_tributos"),
            .noEstado = {linha["cfoptribe"].inteiro(), linha["cfopste"].inteiro()},
            .interestadual = {linha["cfoptribi"].inteiro(), linha["cfopsti"].inteiro()},
            .pisCof = linha["piscof"].inteiro(),
            .cstPorIcms = {{SituacaoTributaria::tributada, texto("cst1")},
                           {SituacaoTributaria::substituida, texto("cst2")},
                           {SituacaoTributaria::isenta, texto("cst3")},
                           {SituacaoTributaria::naoTributada, texto("cst4")}},
            .aliqIcms = linha["flagaliqicms"].logico() ? std::optional(linha["aliqicms"].valor()) : std::nullopt};
}

Sql TiposMovInternaDoUsuario()
{
    return {"(movint.userchk IN ('0', 'N') "
            " OR movint.codigo IN (SELECT codigo FROM movintu WHERE coduser = $1 AND inserir = '1'))",
            {CodUsuarioLogado()}};
}

bool est_MovintCheckUserRestrict(Banco& banco, int tipo, int usuario, const QString& flag)
{
    const QString operacao = flag.trimmed().toUpper();
    if (operacao != "INS" && operacao != "CAN")
        AbortaComMsg("Flag inválida em \"est_MovintCheckUserRestrict\"");
    const auto concessao = banco.linha("SELECT f.inserir, f.cancelar FROM movintu f "
                                       "JOIN movint m ON m.codigo = f.codigo AND m.userchk = '1' "
                                       "WHERE f.codigo = $1 AND f.coduser = $2",
                                       {tipo, usuario});
    return !concessao || (*concessao)[operacao == "INS" ? "inserir" : "cancelar"].texto() != "0";
}
