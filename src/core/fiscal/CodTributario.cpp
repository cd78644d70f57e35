/*
 * Two constant tables describe the ICMS tax codes, one for the two-digit CSTs and one for the
 * three-digit CSOSNs, and the functions search them or filter them by mark. The `simples` flag
 * picks the table, and the two are never mixed in one answer. A lookup goes through `procura`,
 * which answers a reference to a row of the table, or to one shared empty row when the code is
 * unknown, so the caller tests `conhecido()` and not a null. The order of the rows is also the
 * order in which lists of codes come out. The tables hold `QString`s and are built at program
 * start, so static initialisers in other source files must not count on them.
 */
#include "core/fiscal/CodTributario.h"

#include "core/fiscal/SituacaoTributaria.h"

namespace {

using namespace SituacaoTributaria;
using enum Icms;

// The start of reason 6, shared by two lists: `isentoComSt` appends more text to it and
// `semImposto` uses it as it stands, so a change here shows in both. It must stay above them,
// since they copy it while they are built.
const QString amazonia =
    "6-Utilitários e Motocicletas da Amazônia Ocidental e Áreas de Livre Comércio (Resolução 714/88 e 790/94";
// Shared by 20, 70 and 90. CST 51 has a reduced or deferred tax too, but names no reason.
const QStringList pelaReducao{"3-Uso na agropecuária", "9-Outros"};
const QStringList isentoComSt{amazonia + " –CONTRAN e suas alterações)", "7-SUFRAMA", "9-Outros"};
// Shared by 40, 41 and 50, so that a reason added here is offered for all three.
const QStringList semImposto{
    "1-Táxi",    "3-Produtor Agropecuário", "4-Frotista/Locadora",    "5-Diplomático/Consular", amazonia,
    "7-SUFRAMA", "8-Venda a Órgão Público", "9-Outros. (NT 2011/004)"};

// `codigo` leaves the origin out, because `fisco_CodTributario` cuts that digit off before it
// searches. The designated initialisers must keep the order of the struct's members, and what a
// row omits keeps its default: 90 has no `letraDoProduto`, so that stays empty. The marks are
// independent of each other and of the letter: 10 and 60 share the letter `substituida`, yet 10
// has `ComSt` and 60 has `Retido`.
const CodTributario csts[] = {
    {.codigo = "00",
     .descricao = "Tributada Integralmente.",
     .letra = tributada,
     .letraDoProduto = tributada,
     .marcas = {Integral, ComAliquota, ComFcp, SemMargem, ForaDoCfop4}},
    {.codigo = "10",
     .descricao = "Tributada e com cobrança do ICMS por Substituição Tributária.",
     .letra = substituida,
     .letraDoProduto = substituida,
     .marcas = {ComSt, ComAliquota, ComFcp}},
    {.codigo = "20",
     .descricao = "Com redução de base de cálculo.",
     .letra = tributada,
     .letraDoProduto = tributada,
     .marcas = {Reduzido, ComAliquota, ComFcp, SemMargem, CompraSemIcms},
     .motivosDeson = pelaReducao},
    {.codigo = "30",
     .descricao = "Isenta ou não tributada e com cobrança do ICMS por Substituição Tributária.",
     .letra = substituida,
     .letraDoProduto = substituida,
     .marcas = {ComSt, ComFcp, CompraSemIcms},
     .motivosDeson = isentoComSt},
    {.codigo = "40",
     .descricao = "Isenta.",
     .letra = isenta,
     .letraDoProduto = isenta,
     .marcas = {Isento, ForaDoCfop4, CompraSemIcms},
     .motivosDeson = semImposto},
    {.codigo = "41",
     .descricao = "Não Tributada.",
     .letra = naoTributada,
     .letraDoProduto = naoTributada,
     .marcas = {Isento, CompraSemIcms},
     .motivosDeson = semImposto},
    {.codigo = "50",
     .descricao = "Suspensão.",
     .letra = isenta,
     .letraDoProduto = isenta,
     .marcas = {CompraSemIcms},
     .motivosDeson = semImposto},
    {.codigo = "51",
     .descricao = "Diferimento.",
     .letra = tributada,
     .letraDoProduto = tributada,
     .marcas = {Diferido, ComAliquota, ComFcp, CompraSemIcms}},
    {.codigo = "60",
     .descricao = "ICMS cobrado anteriormente por Substituição Tributária.",
     .letra = substituida,
     .letraDoProduto = substituida,
     .marcas = {Retido, ForaDoCfop1, CompraSemIcms}},
    {.codigo = "70",
     .descricao = "Com redução de base de cálculo e cobrança do ICMS por Substituição Tributária.",
     .letra = substituida,
     .letraDoProduto = substituida,
     .marcas = {Reduzido, ComSt, ComAliquota, ComFcp, ForaDoCfop1},
     .motivosDeson = pelaReducao},
    {.codigo = "90",
     .descricao = "Outras.",
     .letra = tributada,
     .marcas = {Outros, ComFcp, CompraSemIcms},
     .motivosDeson = pelaReducao},
};

// No row here has `motivosDeson`, so `desoneraPelaReducao` is false for every CSOSN. Nor does one
// carry `ComFcp` or `CompraSemIcms`, and `fisco_CodigosCom` answers an empty list for those marks
// when `simples` is true. Just 102, 300, 400 and 500 have a `letraDoProduto`.
const CodTributario csosns[] = {
    {.codigo = "101",
     .descricao = "Tributada pelo Simples Nacional com permissão de crédito.",
     .letra = tributada,
     .marcas = {SoCredito, SoContribuinte, ComAliquota, SemMargem, ForaDoCfop4},
     .nota =
         "Classificam-se neste código as operações que permitem a indicação da alíquota do ICMS devido no Simples Nacional e o valor do crédito correspondente."},
    // A document under it states no ICMS, and is read as exempt. The goods are taxed all the same, within what a store
    // in the Simples Nacional pays on its revenue: so a product that is sold under it is a taxed one.
    {.codigo = "102",
     .descricao = "Tributada pelo Simples Nacional sem permissão de crédito.",
     .letra = isenta,
     .letraDoProduto = tributada,
     .marcas = {SemMargem, ForaDoCfop4},
     .nota =
         "Classificam-se neste código as operações que não permitem a indicação da alíquota do ICMS devido pelo Simples Nacional e do valor do crédito, e não estejam abrangidas nas hipóteses dos códigos 103, 203, 300, 400, 500 e 900."},
    {.codigo = "103",
     .descricao = "Isenção do ICMS no Simples Nacional para faixa de receita bruta.",
     .letra = isenta,
     .marcas = {Isento, ForaDoCfop4},
     .nota =
         "Classificam-se neste código as operações praticadas por optantes pelo Simples Nacional contemplados com isenção concedida para faixa de receita bruta nos termos da Lei Complementar nº 123, de 2006."},
    {.codigo = "201",
     .descricao =
         "Tributada pelo Simples Nacional com permissão de crédito e com cobrança do ICMS por substituição tributária.",
     .letra = substituida,
     .marcas = {ComSt, SoCredito, SoContribuinte, ComAliquota},
     .nota =
         "Classificam-se neste código as operações que permitem a indicação da alíquota do ICMS devido pelo Simples Nacional e do valor do crédito, e com cobrança do ICMS por substituição tributária."},
    {.codigo = "202",
     .descricao =
         "Tributada pelo Simples Nacional sem permissão de crédito e com cobrança do ICMS por substituição tributária.",
     .letra = substituida,
     .marcas = {ComSt, SoSt, SoContribuinte, ComAliquota},
     .nota =
         "Classificam-se neste código as operações que não permitem a indicação da alíquota do ICMS devido pelo Simples Nacional e do valor do crédito, e não estejam abrangidas nas hipóteses dos códigos 103, 203, 300, 400, 500 e 900, e com cobrança do ICMS por substituição tributária."},
    {.codigo = "203",
     .descricao =
         "Isenção do ICMS no Simples Nacional para faixa de receita bruta e com cobrança do ICMS por substituição tributária.",
     .letra = substituida,
     .marcas = {ComSt, ComAliquota},
     .nota =
         "Classificam-se neste código as operações praticadas por optantes pelo Simples Nacional contemplados com isenção para faixa de receita bruta nos termos da Lei Complementar nº 123, de 2006, e com cobrança do ICMS por substituição tributária."},
    {.codigo = "300",
     .descricao = "Imune.",
     .letra = isenta,
     .letraDoProduto = isenta,
     .marcas = {Isento},
     .nota =
         "Classificam-se neste código as operações praticadas por optantes pelo Simples Nacional contempladas com imunidade do ICMS."},
    {.codigo = "400",
     .descricao = "Não tributada pelo Simples Nacional.",
     .letra = naoTributada,
     .letraDoProduto = naoTributada,
     .marcas = {Isento},
     .nota =
         "Classificam-se neste código as operações praticadas por optantes pelo Simples Nacional não sujeitas à tributação pelo ICMS dentro do Simples Nacional."},
    {.codigo = "500",
     .descricao = "ICMS cobrado anteriormente por substituição tributária (substituído) ou por antecipação.",
     .letra = substituida,
     .letraDoProduto = substituida,
     .marcas = {Retido, ForaDoCfop1},
     .nota =
         "Classificam-se neste código as operações sujeitas exclusivamente ao regime de substituição tributária na condição de substituído tributário ou no caso de antecipações."},
    {.codigo = "900",
     .descricao = "Outros.",
     .letra = tributada,
     .marcas = {Outros, SoContribuinte},
     .nota =
         "Classificam-se neste código as demais operações que não se enquadrem nos códigos 101, 102, 103, 201, 202, 203, 300, 400 e 500."},
};

// The match is exact, on the whole of `codigo`, and the first row wins, so a code must occur once
// in its table. An empty code matches no row and ends as unknown.
const CodTributario& procura(std::span<const CodTributario> tabela, QStringView codigo)
{
    // Static, because the answer is a reference that must outlive the call. Its `codigo` and
    // letters are empty and it has no marks, so `conhecido()`, `cobraSt()` and `tem()` of whatever
    // mark are false for it.
    static const CodTributario desconhecido;
    const auto achado = std::ranges::find(tabela, codigo, &CodTributario::codigo);
    return achado == tabela.end() ? desconhecido : *achado;
}

} // namespace

// A code without reasons answers false whatever its letter, as 00 and 51 do. Those with reasons
// but the letter `isenta` or `naoTributada`, which are 40, 41 and 50, answer false as well, since
// they have no reduced base to measure the relief by.
bool CodTributario::desoneraPelaReducao() const
{
    return !motivosDeson.isEmpty() && (letra == tributada || letra == substituida);
}

std::span<const CodTributario> fisco_CodigosTributarios(bool simples)
{
    // The tables are arrays of different lengths, hence of different types. Naming the span in one
    // branch gives both a common type, without which the conditional would not compile.
    return simples ? std::span<const CodTributario>(csosns) : csts;
}

const CodTributario& fisco_Cst(QStringView cst)
{
    // It takes exactly the two digits: "60" is found, while "060" is unknown here and has to go
    // through `fisco_CodTributario`.
    return procura(csts, cst);
}

const CodTributario& fisco_CodTributario(const QString& codigo, bool simples)
{
    // With `simples` false, "060" loses its origin and is searched as "60"; what follows the third
    // character is not looked at, and a code of a single character leaves nothing and is unknown.
    // With `simples` true, "500" is searched whole. The temporary text of `mid` dies after the
    // call, but the answer refers to the table and stays valid.
    return simples ? procura(csosns, codigo) : fisco_Cst(codigo.mid(1, 2));
}

// The CSTs come without their origin, so a whole code must lose its first digit before it is
// compared with them. `ForaDoCfop4`, for example, gives 00 and 40, or 101, 102 and 103 in the
// Simples Nacional.
QStringList fisco_CodigosCom(Icms marca, bool simples)
{
    QStringList codigos;
    for (const CodTributario& um : fisco_CodigosTributarios(simples)) {
        if (um.tem(marca))
            codigos << um.codigo;
    }
    return codigos;
}
