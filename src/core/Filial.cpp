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
    return "SELECT f.*, c.codigo AS codcidade, c.nome AS nomecidade, c.uf AS ufcidade, c.ibge AS ibgecidade "
           "FROM filiais f LEFT JOIN cidades c ON c.codigo = f.cidade WHERE f.codigo ="
        + codigo;
}

tMdlFilial FilialDa(const Linha& filial)
{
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
    return tMdlCidade{.codigo = codigo,
                      .nome = (*cidade)["nome"].texto().trimmed(),
                      .uf = (*cidade)["uf"].texto().trimmed(),
                      .ibge = (*cidade)["ibge"].inteiro()};
}

tContribuinte ContribuinteDe(const tMdlFilial& filial)
{
    const auto configurado = [](const char* chave, const QString& daFilial) {
        const QString valor = LerConfig(chave).trimmed();
        return valor.isEmpty() ? daFilial : valor;
    };
    return {
        .filial = filial.codigo,
        .razaoSocial = configurado("RazaoSocial", filial.nome),
        .fantasia = configurado("Fantasia", filial.fantasia),
        .cnpj = FormataCPFCNPJ(configurado("CNPJ", filial.cnpj)),
        .inscEst = configurado("InscEst", filial.inscEst),
        .inscMunicipal = configurado("InscMunicipal", filial.inscMunicipal),
        .endereco = configurado("Endereco", filial.endereco),
        .numero = configurado("Numero", filial.numero > 0 ? QString::number(filial.numero) : QString()),
        .complem = configurado("Complem", filial.complem),
        .bairro = configurado("Bairro", filial.bairro),
        .cidade = configurado("Cidade", filial.cidade.nome),
        .uf = configurado("Estado", filial.cidade.uf).toUpper(),
        .ibge = filial.cidade.ibge,
        .cep = configurado("CEP", filial.cep),
        .fone = configurado("Fone", filial.fone),
        .email = configurado("Email", filial.email),
    };
}
