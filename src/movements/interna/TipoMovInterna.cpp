/*
 * Turns a row of `movint` into a `TipoMovInterna`, answers questions that several of its columns
 * decide together, and tells which types a user may work with. The loaded type is a plain value,
 * so its predicates run no query on `movint`, though some also depend on the shop's configuration.
 * The user rules take no loaded type: they work on the tables themselves.
 */
#include "movements/interna/TipoMovInterna.h"

#include "core/Configuracao.h"
#include "core/Operador.h"
#include "core/Sessao.h"
#include "core/fiscal/Cfop.h"
#include "core/fiscal/SituacaoTributaria.h"

namespace {

// There are three answers: `S` or `1` is yes, `N` or `0` is no, and anything else is nothing. Case
// and surrounding spaces do not matter.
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
    // An undecided `transf` is not equal to true, so such a type does not transfer.
    return transf == true && tConfig::EstEstoqueDeposito();
}

bool TipoMovInterna::comEmbalagens() const
{
    return preco == Preco::Venda && tConfig::EstEmbalagemPorItem();
}

bool TipoMovInterna::soBaixa() const
{
    constexpr int cfopDePerda = 5927;
    // `transf != true` also lets an undecided column through. A type without an invoice is judged
    // by the other conditions alone; with one, at least one of its four CFOPs must be 5927.
    return saida() && preco == Preco::Custo && status == PosicaoMovInterna::finalizada && !fil && transf != true
        && (!nfeLancto || std::ranges::count(cfopsDe(*this), cfopDePerda) > 0);
}

bool TipoMovInterna::referenciaNota() const
{
    // One return CFOP among the four is enough here, whereas `devolveCompra` wants all of them.
    return std::ranges::any_of(cfopsDe(*this), [](int cfop) { return CfopsDeDevolucao().contains(cfop); });
}

bool TipoMovInterna::devolveCompra() const
{
    static const QSet<int> deCompra = {5202, 5411, 6202, 6411};
    // A type with 5202, 5411, 6202 and a fourth CFOP of 0 does not pass, since 0 is not in the
    // set.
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
    // Flattens an undecided column to no. `transf` is read without it, to keep the difference.
    const auto sim = [&](const char* coluna) { return simOuNao(linha[coluna]) == true; };
    // Designated initialisers must follow the order of the struct's fields, so a new one goes in
    // at its matching place.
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
            .nfeLancto = sim("nfelancto"),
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
    // A type that restricts its users is listed only with a grant whose `inserir` is 1; without a
    // grant it is left out.
    return {"(movint.userchk IN ('0', 'N') "
            " OR movint.codigo IN (SELECT codigo FROM movintu WHERE coduser = $1 AND inserir = '1'))",
            {CodUsuarioLogado()}};
}

bool est_MovintCheckUserRestrict(Banco& banco, int tipo, int usuario, const QString& flag)
{
    const QString operacao = flag.trimmed().toUpper();
    if (operacao != "INS" && operacao != "CAN")
        AbortaComMsg("Flag inválida em \"est_MovintCheckUserRestrict\"");
    // The join drops grants of types that do not restrict their users. No row then means yes, just
    // as when the user has no grant.
    const auto concessao = banco.linha("SELECT f.inserir, f.cancelar FROM movintu f "
                                       "JOIN movint m ON m.codigo = f.codigo AND m.userchk = '1' "
                                       "WHERE f.codigo = $1 AND f.coduser = $2",
                                       {tipo, usuario});
    return !concessao || (*concessao)[operacao == "INS" ? "inserir" : "cancelar"].texto() != "0";
}
