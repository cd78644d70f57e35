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
    banco.enfileira("INSERT INTO cidades (codigo, ibge, nome, uf) VALUES ($1, $1, $2, $3) ON CONFLICT DO NOTHING",
                    {emitente.ibge, emitente.cidade.left(60), emitente.uf.left(2)});
    return emitente.ibge;
}

int incluiFornecedor(Banco& banco, const ParteDaNota& emitente)
{
    const int codigo = PegaProximoNumero(banco, "CLIENTE");
    banco.insere("cliente",
                 {{"codigo", codigo},
                  {"nome", emitente.nome.left(40)},
                  {"endereco", emitente.logradouro.left(40)},
                  {"numero", StrToInt2(soNumero(emitente.numero))},
                  {"bairro", emitente.bairro.left(25)},
                  {"municipio", cidadeDe(banco, emitente)},
                  {"cep", FormataCEP(emitente.cep)},
                  {"inscestrg", emitente.ie},
                  {"cpfcgc", emitente.cpfCnpj},
                  {"tpcad", TipoCadastro::fornecedor}});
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
        banco.enfileira("SELECT pg_advisory_xact_lock(hashtext('cliente'), hashtext($1))", {emitente.cpfCnpj});
        codigo = FornecedorDaNota(banco, emitente);
        if (codigo == 0)
            codigo = incluiFornecedor(banco, emitente);
    });
    return codigo;
}

QString PosicaoDaNota(Banco& banco, const NotaDoFornecedor& nota, int fornecedor)
{
    Recebimento compra{.modelo = nota.modelo, .numero = nota.numero, .serie = nota.serie};
    compra.fornecedor.codigo = fornecedor;
    compra.declarado.total = nota.totais.total;
    return CompraDoDocumento(banco, compra).posicao;
}
