/*
 * Loads stores and cities and turns a store into the taxpayer that documents name. `SqlDaFilial`
 * and `FilialDa` are two halves of one read: the mapper relies on the column aliases that the
 * query gives. `ContribuinteDe` and `ContribuinteNoFisco` fill the same fields through
 * `contribuinte` and differ only in whether the configuration or the record wins.
 */
#include "core/LeituraDaFilial.h"

#include "core/Configuracao.h"
#include "core/Documentos.h"

std::optional<tMdlFilial> CarregaFilial(Banco& banco, int codigo)
{
    const auto linha = banco.linha(SqlDaFilial({"$1", {codigo}}));
    return linha ? std::optional(FilialDa(*linha)) : std::nullopt;
}

Sql SqlDaFilial(const Sql& codigo)
{
    // The city's columns need aliases because `f.*` already brings a `codigo` and a `nome`. The
    // left join keeps a store whose city is not registered; with an inner join such a store would
    // seem not to exist.
    return "SELECT f.*, c.codigo AS codcidade, c.nome AS nomecidade, c.uf AS ufcidade, c.ibge AS ibgecidade "
           "FROM filiais f LEFT JOIN cidades c ON c.codigo = f.cidade WHERE f.codigo ="
        + codigo;
}

tMdlFilial FilialDa(const Linha& filial)
{
    // Trimming turns a value of spaces into an empty one, which the choice between record and
    // configuration depends on.
    const auto texto = [&](const char* coluna) { return filial[coluna].texto().trimmed(); };
    return {
        .codigo = filial["codigo"].inteiro(),
        .nome = texto("nome"),
        .fantasia = texto("fantasia"),
        .cnpj = texto("cnpj"),
        .inscEst = texto("inscest"),
        .inscMunicipal = texto("inscm"),
        .endereco = texto("endereco"),
        .numero = filial["numero"].inteiro(),
        .complem = texto("complem"),
        .bairro = texto("bairro"),
        .cidade = {.codigo = filial["codcidade"].inteiro(),
                   .nome = texto("nomecidade"),
                   .uf = texto("ufcidade"),
                   .ibge = filial["ibgecidade"].inteiro()},
        .cep = texto("cep"),
        .fone = texto("fone"),
        .email = texto("email"),
        .enquadFisco = filial["enquadfisco"].inteiro(),
        .certNFCe = texto("cert_nfce"),
        .certTipo = texto("cert_tipo"),
        .tokenNFCe = texto("token_nfce"),
        .idTokenNFCe = texto("idtoken_nfce"),
        .bancoBol = filial["bancobol"].inteiro(),
        .valorMinBO = filial["valor_min_bo"].valor(),
        .valorMinCC = filial["valor_min_cc"].valor(),
        .valorMinCH = filial["valor_min_ch"].valor(),
        .valorMinCT = filial["valor_min_ct"].valor(),
        .valorMinCR = filial["valor_min_cr"].valor(),
    };
}

std::optional<tMdlCidade> CarregaCidade(Banco& banco, int codigo)
{
    const auto cidade = banco.linha("SELECT nome, uf, ibge FROM cidades WHERE codigo = $1", {codigo});
    if (!cidade)
        return std::nullopt;
    // The query does not select the code, so it is taken from the argument.
    return tMdlCidade{.codigo = codigo,
                      .nome = (*cidade)["nome"].texto().trimmed(),
                      .uf = (*cidade)["uf"].texto().trimmed(),
                      .ibge = (*cidade)["ibge"].inteiro()};
}

namespace {

/// Each item as `escolhe` has it, given its configuration key and what the store's record says.
tContribuinte contribuinte(const tMdlFilial& filial, QString (*escolhe)(const char* chave, const QString& daFilial))
{
    // A street number of 0 is passed as an empty text, so that it counts as absent and the other
    // source can fill it in. `ibge` has no configuration key and comes from the record even when
    // the city's name does not. The CNPJ is formatted after the choice, whichever source it came
    // from.
    return {
        .filial = filial.codigo,
        .razaoSocial = escolhe("RazaoSocial", filial.nome),
        .fantasia = escolhe("Fantasia", filial.fantasia),
        .cnpj = FormataCPFCNPJ(escolhe("CNPJ", filial.cnpj)),
        .inscEst = escolhe("InscEst", filial.inscEst),
        .inscMunicipal = escolhe("InscMunicipal", filial.inscMunicipal),
        .endereco = escolhe("Endereco", filial.endereco),
        .numero = escolhe("Numero", filial.numero > 0 ? QString::number(filial.numero) : QString()),
        .complem = escolhe("Complem", filial.complem),
        .bairro = escolhe("Bairro", filial.bairro),
        .cidade = escolhe("Cidade", filial.cidade.nome),
        .uf = escolhe("Estado", filial.cidade.uf).toUpper(),
        .ibge = filial.cidade.ibge,
        .cep = escolhe("CEP", filial.cep),
        .fone = escolhe("Fone", filial.fone),
        .email = escolhe("Email", filial.email),
    };
}

} // namespace

tContribuinte ContribuinteDe(const tMdlFilial& filial)
{
    // The keys describe the store this machine belongs to; used for another one, they would print
    // this store's name and CNPJ on its documents.
    if (filial.codigo != tConfig::IdEstabelecimento())
        return contribuinte(filial, [](const char*, const QString& daFilial) { return daFilial; });
    // With `Fantasia` configured as "LOJA A" and recorded as "LOJA B", this gives "LOJA A", and
    // "LOJA B" once the key is blank.
    return contribuinte(filial, [](const char* chave, const QString& daFilial) {
        const QString configurado = LerConfig(chave).trimmed();
        return configurado.isEmpty() ? daFilial : configurado;
    });
}

tContribuinte ContribuinteNoFisco(const tMdlFilial& filial)
{
    // The opposite order: in that same case this gives "LOJA B", and "LOJA A" only if the record
    // had none.
    return contribuinte(filial, [](const char* chave, const QString& daFilial) {
        return daFilial.isEmpty() ? LerConfig(chave).trimmed() : daFilial;
    });
}
