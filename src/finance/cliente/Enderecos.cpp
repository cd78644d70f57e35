/*
 * Keeps a customer's further addresses in `cliend`, one row each, tied by `resp`. The table holds
 * the type as a letter and the struct holds it as a name; `ClassificaTipoDeEndereco` translates on
 * the way in and on the way out. A row's `posicao` tells a cancelled address ('C') from an active
 * one, which is written as 'F'. The text of a stored address is not updated here: only its
 * `posicao` changes.
 */
#include "finance/cliente/Enderecos.h"

#include "core/Dados.h"
#include "core/Operador.h"
#include "core/Sessao.h"

QStringList TiposDeEndereco()
{
    // The order matters: `ClassificaTipoDeEndereco` pairs these names with its letters by
    // position, so a new type needs its letter at the same index there.
    return {"Residencial", "Comercial", "Entrega", "Cobrança", "Zna.Rural"};
}

QString ClassificaTipoDeEndereco(const QString& texto)
{
    // No letter is also a name, so one function can serve both directions. "E" is at index 2 and
    // gives "Entrega"; "Cobrança" is at index 3 and gives "F". The match is exact, so "e" or a
    // blank reaches the abort below.
    const QStringList letras{"R", "C", "E", "F", "Z"};
    const QStringList nomes = TiposDeEndereco();
    if (const qsizetype indice = letras.indexOf(texto); indice >= 0)
        return nomes[indice];
    if (const qsizetype indice = nomes.indexOf(texto); indice >= 0)
        return letras[indice];
    AbortaComMsg("Tipo de endereçamento não tratado: '" + texto + "'");
}

QList<EnderecoCliente> CarregaEnderecosCliente(Banco& banco, int cliente, bool ativos)
{
    QList<EnderecoCliente> enderecos;
    // `(posicao <> 'C') = $2` picks everything but the cancelled when `ativos` is true, and only
    // the cancelled when it is false. The LEFT JOIN keeps an address whose `municipio` is not in
    // `cidades`; it comes without city and state.
    for (const Linha& linha : banco.AbreSQL(R"(SELECT e.*, m.nome AS cidade, m.uf
                                               FROM cliend e LEFT JOIN cidades m ON m.codigo = e.municipio
                                               WHERE e.resp = $1 AND (e.posicao <> 'C') = $2 ORDER BY e.codigo)",
                                            {cliente, ativos})) {
        // A stored letter that is not one of the five ends the whole load, not just this row.
        enderecos << EnderecoCliente{
            .codigo = linha["codigo"].inteiro(),
            .tipo = ClassificaTipoDeEndereco(linha["tipo"].texto()),
            .endereco = linha["endereco"].texto(),
            .numero = linha["numero"].inteiro(),
            .compto = linha["compto"].texto(),
            .bairro = linha["bairro"].texto(),
            .municipio = linha["municipio"].inteiro(),
            .cidade = linha["cidade"].texto(),
            .uf = linha["uf"].texto(),
            .cep = linha["cep"].texto(),
        };
    }
    return enderecos;
}

void IncluiEnderecoCliente(Banco& banco, int cliente, const EnderecoCliente& endereco)
{
    // The given `codigo` is ignored and the new number is not handed back, so the caller has to
    // load the list again to learn it. `cidade` and `uf` are not stored either, since the load
    // derives them from `municipio`. A new address starts active.
    banco.insere("cliend",
                 {{"codigo", PegaProximoNumero(banco, "CLIEND")},
                  {"resp", cliente},
                  {"tipo", ClassificaTipoDeEndereco(endereco.tipo)},
                  {"endereco", endereco.endereco},
                  {"numero", endereco.numero},
                  {"compto", endereco.compto},
                  {"bairro", endereco.bairro},
                  {"municipio", endereco.municipio},
                  {"cep", endereco.cep},
                  {"coduser", CodUsuarioLogado()},
                  {"posicao", "F"}});
}

void AtivaEnderecoCliente(Banco& banco, int codigo, bool ativo)
{
    banco.ExecutaSQL("UPDATE cliend SET posicao = $2 WHERE codigo = $1", {codigo, ativo ? "F" : "C"});
}
