#include "sales/Buscas.h"

#include "core/Configuracao.h"
#include "core/Sessao.h"

TabelaDeDados TabelaDeItensSe()
{
    const QStringList dela =
        tConfig::ServCtrl() == 1 ? QStringList{"placa", "modelo"} : QStringList{"modelo", "fabricante"};
    return {.nome = "itemse",
            .titulo = tConfig::NomeItensSe(),
            .colunas = QStringList{"codigo"} + dela + QStringList{"cor", "pessoa_nome"},
            .extras = "(SELECT nome FROM cliente WHERE codigo = t.pessoa) AS pessoa_nome"};
}

bool PermiteCadastroItemSe()
{
    return tConfig::ServCtrl() > 0 && UsuarioTemAcesso("NCAD") && UsuarioTemAcesso("NCADITEMSE");
}

Sql VendedoresAtivos()
{
    return "at_funario.inativo <> '1'";
}

Sql Representantes()
{
    return "cliente.tpcad = 'P'";
}

Sql PlanosExceto(int plano)
{
    return {"at_planove.codigo <> $1", {plano}};
}
