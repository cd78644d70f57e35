/*
 * Moves the till between the server and the off-line tables. The connection state is the switch
 * that the rest reads through `EstaOnLine`: going off-line sets it, closes the central connection
 * and refreshes the screen, while coming back reconnects first and sets it only on success. The
 * session's store can also be filled from the local `filiais` table.
 */
#include "offline/Modo.h"

#include "core/Configuracao.h"
#include "core/Dados.h"
#include "core/Operador.h"
#include "core/Sessao.h"

// Also true with the server up, when the configuration asks for the off-line tables.
bool UsaBaseOffLine()
{
    return !EstaOnLine() || tConfig::EcfUsoOffLine();
}

void AtivaModoOffLine(Caixa& caixa)
{
    DefineStatusConexao(Conexao::OffLine);
    // With the server gone the rollback itself may fail; that is reported and the switch goes on.
    if (caixa.banco.emTransacao()) {
        try {
            caixa.banco.ExecutaSQL("ROLLBACK");
        } catch (const Erro&) {
            MsgAtencao("Falha na transação atual.\nInicializando módulo off-line.");
        }
    }
    caixa.banco.fecha();
    MostraModoDoCaixa(caixa);
}

// On success the state is left for the caller to set; on failure the till is already off-line when
// this returns.
bool ConectaServidor(Caixa& caixa)
{
    const StatusEmCurso status("Aguarde, acessando a Base de Dados...");
    caixa.banco.fecha();
    if (caixa.banco.reconecta())
        return true;
    MsgAtencao("Não foi possível acessar o Sevidor da Base de Dados.");
    AtivaModoOffLine(caixa);
    return false;
}

void AlternaModoOffLine(Caixa& caixa)
{
    if (EstaOnLine()) {
        if (PerguntaSimNao("Confirma modo de operação para Modelo Off-Line?"))
            AtivaModoOffLine(caixa);
    } else if (PerguntaSimNao("Confirma modo de operação On-Line ?") && ConectaServidor(caixa)) {
        DefineStatusConexao(Conexao::OnLine);
        MostraModoDoCaixa(caixa);
    }
}

void MostraModoDoCaixa(Caixa& caixa)
{
    // The caption names the mode opposite to the current one.
    caixa.tela().mostraModo(!EstaOnLine(), EstaOnLine() ? "Modo Off-Line" : "Modo On-Line");
}

void CarregaFilialOffLine(BaseOffLine& base)
{
    const int codigo = tConfig::IdEstabelecimento();
    const auto loja = base.filiais.localiza(&FilialDbf::codigo, codigo);
    if (!loja)
        throw Erro(QString("A filial %1 não consta na base off-line.").arg(codigo));
    // Reached only when the store was found, so a failure leaves the session as it was.
    SessaoAtual().multiLojas = base.filiais.quantidade() > 1;
    SessaoAtual().filial = {
        .codigo = codigo,
        .nome = loja->nome,
        .fantasia = loja->fantasia,
        .cnpj = loja->cnpj,
        .inscEst = loja->inscest,
        .inscMunicipal = loja->inscm,
        .endereco = loja->endereco,
        .numero = loja->numero,
        .complem = loja->complem,
        .bairro = loja->bairro,
        .cidade = {.codigo = loja->ibge, .nome = loja->municipio, .uf = loja->uf, .ibge = loja->ibge},
        .cep = loja->cep,
        .fone = loja->fone,
        .enquadFisco = loja->enquadfisco,
        .certNFCe = loja->cert_nfce,
        .certTipo = loja->cert_tipo,
        .certPin = loja->cert_pin,
        .tokenNFCe = loja->token_nfce,
        .idTokenNFCe = loja->idtoken,
    };
}
