/*
 * Turns typed text or a search into a customer. ClienteDigitado tells name, document, card and
 * code apart and loads the record; EscolheCliente searches the server, or the local table when
 * offline, and its callers take 0 as nothing chosen.
 */
#include "pos/forms/cliente/BuscaDeCliente.h"

#include "core/Dados.h"
#include "core/Operador.h"
#include "core/forms/FormConsulta.h"
#include "finance/forms/cliente/FormRegCliente.h"
#include "offline/forms/ConsultaDbf.h"
#include "platform/Formatos.h"
#include "platform/Texto.h"
#include "sales/ClienteDaVenda.h"

ClienteDoCaixa ClienteDigitado(Caixa& caixa, const QString& texto)
{
    constexpr int digitosDoCodigo = 7, digitosDoCartao = 12;
    const bool nome = !texto.isEmpty() && !SoTemDigitos(texto);
    const bool longo = !nome && texto.size() > digitosDoCodigo;
    // Online, 8 to 11 digits are a document, and 12 or more only if EhCnpj agrees; otherwise they
    // are a card. Offline, anything over 7 digits is a card.
    const bool documento = longo && (texto.size() < digitosDoCartao || EhCnpj(texto)) && EstaOnLine();
    const int codigo = nome ? EscolheCliente(caixa, texto)
        : documento         ? EscolheCliente(caixa, texto, "cpfcgc")
                            : StrToInt2(longo ? CodBarrasCliente(texto) : texto);
    // A short code of 0 or an empty text is let through to the loading below.
    if ((nome || longo) && codigo == 0)
        throw Abortado();
    const auto cliente = CarregaClienteDoCaixa(caixa, codigo);
    if (!cliente)
        AbortaComMsg("Cliente não encontrado.");
    return *cliente;
}

int EscolheCliente(Caixa& caixa, const QString& procurado, const QString& coluna)
{
    if (!EstaOnLine()) {
        auto& clientes = caixa.dmECF.cliente;
        const auto cliente =
            procurado.isEmpty() ? ConsultaDbf(clientes) : PesquisaDbf(clientes, procurado, {{"CODIGO"}});
        return cliente.value_or(ClienteDbf()).codigo;
    }
    // The registration form is offered only where Ecf_HabilitarCadCli is on.
    const auto linha =
        EscolheRegistro(Dados::tPessoa,
                        {.cadastro = caixa.config.Ecf_HabilitarCadCli ? TFormRegCliente::CheckForm() : nullptr,
                         .pesquisa = procurado,
                         .coluna = coluna});
    return linha ? (*linha)["codigo"].inteiro() : 0;
}
