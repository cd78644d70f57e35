/*
 * Decides the CFOP under which a purchased item is booked, from the item's type and the supplier's
 * CFOP. Two tables serve this, one by type and one by supplier's CFOP. Each is filled from the
 * published lines or, when there are none, from the defaults below, and every record is validated
 * as it goes in. The type normally decides, and the second table is consulted when the type sets
 * no CFOP. Both must be loaded before the first lookup.
 */
#include "fiscal_files/RegrasFiscais.h"

#include "core/Embaralhador.h"
#include "core/Operador.h"
#include "core/fiscal/Cfop.h"
#include "platform/Formatos.h"

namespace {

// A type listed without CFOPs leaves the choice to the supplier's CFOP.
const tRegistroTipo tiposPadrao[] = {
    {"00", 1},           // for resale
    {"01", 1},           // raw material
    {"02", 1, 101, 401}, // packaging
    {"03", 1, 101, 401}, // work in progress
    {"04", 1},           // finished product
    {"05", 1},           // by-product
    {"06", 1, 101, 401}, // intermediate product
    {"07", 3, 556, 407}, // own use
    {"08", 3, 551, 406}, // fixed asset
    {"09", 3, 933, 933}, // service
    {"10", 1, 101, 401}, // other input
    {"99", 3, 949, 949}, // other
};

/// Each entry's CFOP, with the suppliers' CFOPs that lead to it.
const std::map<int, std::vector<int>> cfopsPadrao{
    {102, {101, 102, 103, 104, 105, 106, 107, 108, 109, 110, 115, 929}},
    {111, {111}},
    {113, {112, 113, 114}},
    {117, {116, 117}},
    {118, {118, 119}},
    {121, {120}},
    {122, {122, 123}},
    {152, {151, 152, 155, 156}},
    {202, {201, 202}},
    {209, {208, 209}},
    {253, {252, 253}},
    {303, {302, 303}},
    {353, {352, 353}},
    {403, {401, 402, 403, 404, 405}},
    {409, {408, 409}},
    {411, {410, 411}},
    {652, {651, 652, 654, 655}},
    {653, {653, 656}},
};

/// Operations whose two sides end in the same three digits.
constexpr int cfopsEspelhados[] = {124, 125, 551, 552, 557, 901, 902, 903, 905, 906, 907, 908, 909, 910, 911,
                                   912, 913, 915, 916, 917, 918, 919, 920, 921, 922, 923, 924, 925, 933, 949};

QStringList linhasDe(const Resultado& resultado)
{
    QStringList linhas;
    for (const Linha& linha : resultado)
        linhas << linha[0].texto();
    return linhas;
}

int campo(const QString& linha, int inicio, int tamanho)
{
    return StrToIntEstrito(linha.mid(inicio, tamanho));
}

bool entre(int numero, int minimo, int maximo)
{
    return numero >= minimo && numero <= maximo;
}

// All the fields are checked before aborting, so the message names every bad one at once.
void recusaSeHouverFalhas(const QString& descricao, std::initializer_list<std::pair<const char*, bool>> campos)
{
    QString falhas;
    for (const auto& [nome, valido] : campos) {
        if (!valido)
            falhas += QString("\n   ") + nome;
    }
    if (!falhas.isEmpty())
        AbortaComMsg(descricao + "\n--\nVerificar o(s) seguinte(s) campo(s):" + falhas);
}

} // namespace

void tFisco_RegraTipo::Carrega(const Resultado& publicadas)
{
    // The defaults come in only when no line was published. They are never mixed with published
    // ones: a single published line is enough to keep them all out.
    Carrega(linhasDe(publicadas));
    if (!m_registros.empty())
        return;
    for (const tRegistroTipo& registro : tiposPadrao)
        Adiciona(registro);
}

void tFisco_RegraTipo::Carrega(const QStringList& linhas)
{
    m_registros.clear();
    for (const QString& embaralhada : linhas) {
        const QString linha = DesembaralhaTexto(embaralhada);
        // An unscrambled line has fixed columns: two for the type, one for the tax and four for
        // each CFOP. "07305560407" reads as type "07", tax 3, CFOP 556 and CFOP 407.
        Adiciona({linha.left(2), campo(linha, 2, 1), campo(linha, 3, 4), campo(linha, 7, 4)});
    }
}

void tFisco_RegraTipo::Adiciona(tRegistroTipo registro)
{
    static const QRegularExpression tipoValido("^[019][0-9]$");
    // Here a CFOP has three digits, without the leading one that tells the kind of operation. Zero
    // is accepted and means that the type sets none.
    const auto cfopValido = [](int cfop) { return cfop == 0 || entre(cfop, 100, 999); };
    // The type is trimmed before it becomes the key, as `PegaRegistro` trims what it looks for.
    registro.Tipo = registro.Tipo.trimmed();
    recusaSeHouverFalhas(QString("Regra fiscal aplicada no Registro de Tipos é inválido.\nSegue os dados do registro:\n"
                                 "    Tipo: '%4'\n    Tributo: %1\n    CFOP Tributado: %2\n    CFOP Outros: %3")
                             .arg(registro.Tributo)
                             .arg(registro.CfopTributado)
                             .arg(registro.CfopOutros)
                             .arg(registro.Tipo),
                         {{"Tipo", tipoValido.match(registro.Tipo).hasMatch()},
                          {"Tributo", entre(registro.Tributo, 1, 3)},
                          {"CFOP Tributado", cfopValido(registro.CfopTributado)},
                          {"CFOP Outros", cfopValido(registro.CfopOutros)}});
    // `emplace` does not replace, so the first of two records for the same type stands.
    m_registros.emplace(registro.Tipo, registro);
}

tRegistroTipo tFisco_RegraTipo::PegaRegistro(const QString& tipo) const
{
    const auto achado = m_registros.find(tipo.trimmed());
    // `AbortaComMsg` does not come back, so the line after it is reached only with a record found.
    if (achado == m_registros.end())
        AbortaComMsg("Não foi possível encontrar o Registro de Tipos para o Tipo '" + tipo.trimmed() + "'.");
    return achado->second;
}

void tFisco_RegraCfop::Carrega(const Resultado& publicadas)
{
    Carrega(linhasDe(publicadas));
    if (!m_registros.empty())
        return;
    // The default table is written by destination but stored by origin: the row of 102 yields 101
    // to 102, 102 to 102, 103 to 102 and so on.
    for (const auto& [destino, origens] : cfopsPadrao) {
        for (const int origem : origens)
            Adiciona({origem, destino});
    }
    for (const int cfop : cfopsEspelhados)
        Adiciona({cfop, cfop});
}

void tFisco_RegraCfop::Carrega(const QStringList& linhas)
{
    m_registros.clear();
    for (const QString& embaralhada : linhas) {
        const QString linha = DesembaralhaTexto(embaralhada);
        // Two columns of four digits, origin then destination: "01040102" leads from 104 to 102.
        Adiciona({campo(linha, 0, 4), campo(linha, 4, 4)});
    }
}

void tFisco_RegraCfop::Adiciona(const tRegistroCfop& registro)
{
    // Unlike the types, these rules may carry all four digits, so a rule can be limited to one
    // leading digit.
    recusaSeHouverFalhas(QString("Regra fiscal aplicada no Registro de CFOP é inválido.\nSegue os dados do registro:\n"
                                 "    CFOP Origem: %1\n    CFOP Destino: %2")
                             .arg(registro.CfopOrigem)
                             .arg(registro.CfopDestino),
                         {{"CFOP Origem", entre(registro.CfopOrigem, 100, 9999)},
                          {"CFOP Destino", entre(registro.CfopDestino, 100, 9999)}});
    // As with the types, the first record for an origin is the one kept.
    m_registros.emplace(registro.CfopOrigem, registro);
}

std::optional<tRegistroCfop> tFisco_RegraCfop::procura(int cfop) const
{
    // The last three digits are tried first, then the whole number: 6104 looks for 104 and,
    // failing that, for 6104. When both exist the three-digit rule wins.
    for (const int origem : {cfop % 1000, cfop}) {
        if (const auto achado = m_registros.find(origem); achado != m_registros.end())
            return achado->second;
    }
    return std::nullopt;
}

tRegistroCfop tFisco_RegraCfop::PegaRegistro(int cfop) const
{
    if (const auto achado = procura(cfop))
        return *achado;
    AbortaComMsg(QString("Não é possível definir o CFOP nº %1 no Registro de Regras.").arg(cfop));
}

// Dividing by 10 and keeping two digits isolates the group whatever the leading digit: 5353 gives
// 535, then 35. When such a CFOP has no rule, the search goes on by the item's type instead of
// aborting.
int RegrasFiscais::CfopDeEntrada(const QString& tipo, int cfopDoFornecedor) const
{
    // Energy, communication and transport are what the supplier says, whatever the product that stands for them.
    if (QList{25, 30, 35}.contains(cfopDoFornecedor / 10 % 100)) {
        if (const auto regra = cfops.procura(cfopDoFornecedor))
            return regra->CfopDestino;
    }
    // An unknown type aborts here, even if the supplier's CFOP has a rule.
    const tRegistroTipo regra = tipos.PegaRegistro(tipo);
    // Type "07" gives 407 when the supplier's CFOP is one of substitution and 556 otherwise, by
    // the default rules.
    const int doTipo = CfopDeSubstituicao(cfopDoFornecedor) ? regra.CfopOutros : regra.CfopTributado;
    // The supplier's CFOP is looked up only when the type leaves 0, so a CFOP without a rule does
    // no harm to types that set their own.
    return doTipo != 0 ? doTipo : cfops.PegaRegistro(cfopDoFornecedor).CfopDestino;
}

RegrasFiscais Escrit_CarregaRegras(Banco& banco)
{
    // The order by `id` matters: when two lines have the same key, the one with the lower `id` is
    // kept. The results are used below in the order of the queries.
    const std::vector<Resultado> publicadas = banco.AbreVarias(
        {"SELECT conteudo FROM fc_regraw1 ORDER BY id", "SELECT conteudo FROM fc_regraw2 ORDER BY id"});
    RegrasFiscais regras;
    regras.tipos.Carrega(publicadas[0]);
    regras.cfops.Carrega(publicadas[1]);
    return regras;
}
