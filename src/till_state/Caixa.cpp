/*
 * Builds the till's state over the central database and ties off-line user lookup to its own
 * tables for as long as it lives.
 */
#include "till_state/Caixa.h"

#include "core/Configuracao.h"
#include "core/Usuarios.h"
#include "platform/Relogio.h"

Caixa::Caixa(Banco& central)
    : banco(central)
    , config(LeConfiguracaoCaixa())
    , dataHoraMovimento(Agora())
{
    limpaVenda();
    DefineUsuariosOffLine([this](int codigo) -> std::optional<Usuario> {
        const auto linha = dmECF.usuario.localiza(&UsuarioDbf::codigo, codigo);
        if (!linha)
            return std::nullopt;
        return Usuario{.codigo = codigo, .nome = linha->nome, .direitos = Direitos::deGuardado(linha->cod1)};
    });
}

Caixa::~Caixa()
{
    // The lookup captured `this`, so it is withdrawn before the tables it reads are destroyed.
    DefineUsuariosOffLine({});
    try {
        dmECF.GravaTabelasDbf();
    } catch (const Erro&) {
        // Nothing is lost: the next start takes it from the journal.
    }
}

int Caixa::controle()
{
    return dmECF.LeUltreg("PROCESSO");
}

QDate Caixa::diaDoMovimento() const
{
    return dataMovimento.isValid() ? dataMovimento : Hoje();
}

void Caixa::limpaVenda()
{
    venda = {.maxParcelas = tConfig::PdvNMaxParcela(), .diasEntreParcelas = tConfig::PdvNDias()};
    // A fresh value resets every field not named here; `TefManual` is read from the old payment
    // before the assignment replaces it.
    pagamento = {.TefManual = pagamento.TefManual};
}
