/*
 * Matches an invoice's issuer to a person in cliente by CNPJ or CPF, registers the issuer when
 * there is none, and fills gaps in a record that exists. New and completed records take their
 * address from the same helper, which also finds or adds the city by its IBGE code. A last
 * function looks the invoice up among the purchases already entered.
 */
#include "purchasing/xml/Fornecedor.h"

#include "core/Dados.h"
#include "core/Documentos.h"
#include "core/EmTransacao.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"
#include "purchasing/recebimento/Conferencia.h"

namespace {

int cidadeDe(Banco& banco, const ParteDaNota& emitente)
{
    if (emitente.ibge <= 0)
        return 0;
    if (const auto cidade = banco.linha("SELECT codigo FROM cidades WHERE ibge = $1 ORDER BY codigo", {emitente.ibge}))
        return (*cidade)[0].inteiro();
    // A city not found gets its IBGE number as its code too, which is why $1 fills both columns
    // and the same number is returned.
    banco.enfileira("INSERT INTO cidades (codigo, ibge, nome, uf) VALUES ($1, $1, $2, $3) ON CONFLICT DO NOTHING",
                    {emitente.ibge, emitente.cidade.left(60), emitente.uf.left(2)});
    return emitente.ibge;
}

Atribuicoes enderecoDe(Banco& banco, const ParteDaNota& emitente)
{
    return {{"endereco", emitente.logradouro.left(40)},
            {"numero", StrToInt2(soNumero(emitente.numero))},
            {"bairro", emitente.bairro.left(25)},
            {"municipio", cidadeDe(banco, emitente)},
            {"cep", FormataCEP(emitente.cep)}};
}

int incluiFornecedor(Banco& banco, const ParteDaNota& emitente)
{
    const int codigo = PegaProximoNumero(banco, "CLIENTE");
    Atribuicoes valores = enderecoDe(banco, emitente);
    valores.push_back({"codigo", codigo});
    valores.push_back({"nome", emitente.nome.left(40)});
    valores.push_back({"inscestrg", emitente.ie});
    valores.push_back({"cpfcgc", emitente.cpfCnpj});
    valores.push_back({"tpcad", TipoCadastro::fornecedor});
    banco.insere("cliente", valores);
    return codigo;
}

} // namespace

int FornecedorDaNota(Banco& banco, const ParteDaNota& emitente)
{
    return banco.escalar("SELECT min(codigo) FROM cliente WHERE cpfcgc = $1", {emitente.cpfCnpj}).inteiro();
}

int CadastraFornec(Banco& banco, const ParteDaNota& emitente)
{
    int codigo = 0;
    EmTransacao(banco, [&] {
        // The lock is keyed by the CNPJ or CPF and held until the transaction ends. It must come
        // before the lookup, so that a second workstation waits here and then finds the first
        // one's record instead of inserting another.
        banco.enfileira("SELECT pg_advisory_xact_lock(hashtext('cliente'), hashtext($1))", {emitente.cpfCnpj});
        codigo = FornecedorDaNota(banco, emitente);
        if (codigo == 0)
            codigo = incluiFornecedor(banco, emitente);
    });
    return codigo;
}

void CompletaFornecedor(Banco& banco, int fornecedor, const ParteDaNota& emitente)
{
    if (!emitente.ie.isEmpty()) {
        banco.ExecutaSQL("UPDATE cliente SET inscestrg = $2 WHERE codigo = $1 AND trim(coalesce(inscestrg, '')) = ''",
                         {fornecedor, emitente.ie});
    }
    // Without an IBGE code no city can be found or added, so the address is left alone as well.
    if (emitente.ibge <= 0)
        return;
    const Sql semCidade("codigo = $1 AND NOT EXISTS (SELECT FROM cidades WHERE codigo = municipio)", {fornecedor});
    const Sql semRua("codigo = $1 AND trim(coalesce(endereco, '')) = ''", {fornecedor});
    const auto completa = [&](const Sql& semEle, const std::function<Atribuicoes()>& valores) {
        // Tested first, so that a complete record opens no transaction, and again in the UPDATE,
        // so that what was filled in meanwhile is kept.
        if (banco.linha("SELECT FROM cliente WHERE" + semEle))
            EmTransacao(banco, [&] { banco.ExecutaSQL(SqlAtualiza("cliente", valores(), semEle)); });
    };
    // Goes before the city step because the address brings its own municipio.
    if (!emitente.logradouro.isEmpty())
        completa(semRua, [&] { return enderecoDe(banco, emitente); });
    completa(semCidade, [&] { return Atribuicoes{{"municipio", cidadeDe(banco, emitente)}}; });
}

QString PosicaoDaNota(Banco& banco, const NotaDoFornecedor& nota, int fornecedor)
{
    Recebimento compra{.modelo = nota.modelo, .numero = nota.numero, .serie = nota.serie};
    compra.fornecedor.codigo = fornecedor;
    compra.declarado.total = nota.totais.total;
    return CompraDoDocumento(banco, compra).posicao;
}
