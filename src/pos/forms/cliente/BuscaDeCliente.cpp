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
    constexpr int digitosDoCodigo = 7;
    const bool nome = !texto.isEmpty() && !SoTemDigitos(texto);
    const bool cartao = !nome && texto.size() > digitosDoCodigo;
    const int codigo = nome ? EscolheCliente(caixa, texto) : StrToInt2(cartao ? CodBarrasCliente(texto) : texto);
    if ((nome || cartao) && codigo == 0)
        throw Abortado();
    const auto cliente = CarregaClienteDoCaixa(caixa, codigo);
    if (!cliente)
        AbortaComMsg("Cliente não encontrado.");
    return *cliente;
}

int EscolheCliente(Caixa& caixa, const QString& nome)
{
    if (!EstaOnLine()) {
        auto& clientes = caixa.dmECF.cliente;
        const auto cliente = nome.isEmpty() ? ConsultaDbf(clientes) : PesquisaDbf(clientes, nome, {{"CODIGO"}});
        return cliente.value_or(ClienteDbf()).codigo;
    }
    const auto linha = EscolheRegistro(
        Dados::tPessoa,
        {.cadastro = caixa.config.Ecf_HabilitarCadCli ? TFormRegCliente::CheckForm() : nullptr, .pesquisa = nome});
    return linha ? (*linha)["codigo"].inteiro() : 0;
}
