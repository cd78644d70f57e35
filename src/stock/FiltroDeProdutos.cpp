/*
 * Holds the search filter and the last selection for the whole program, tells whether the filter
 * narrows anything and words its banner. Switching the filter off leaves the last selection
 * remembered.
 */
#include "stock/FiltroDeProdutos.h"

#include "core/Operador.h"
#include "platform/Formatos.h"

bool FiltroDeProdutos::ativo() const
{
    // A range counts once its bounds add up to more than zero: 0 to 50 is active, 0 to 0 is not.
    const bool porTipo = tipo == Tipo::FaixaDeValores ? valor1 + valor2 > 0 : tipo != Tipo::Nenhum && codigo > 0;
    return porTipo || saldoPositivo || fabricante > 0;
}

void FiltroDeProdutos::valida() const
{
    // Equal bounds pass, which searches for a single price.
    if (tipo == Tipo::FaixaDeValores && valor2 < valor1)
        AbortaComMsg("Faixa de valor inválida. O Valor 1 tem que ser menor que o Valor 2.");
}

QString FiltroDeProdutos::descricao() const
{
    QString texto = "Filtro ativado - Atenção para as configurações!";
    if (tipo == Tipo::Subgrupo && codigo > 0)
        texto = "Subgrupo :: " + nome;
    else if (tipo == Tipo::Grupo && codigo > 0)
        texto = "Grupo :: " + nome;
    else if (tipo == Tipo::FaixaDeValores)
        texto = "Faixa de Valor :: " + CurrToStr2(valor1) + " a " + CurrToStr2(valor2);
    if (fabricante > 0)
        texto += "  Fabricante :: " + nomeFabricante;
    if (saldoPositivo)
        texto += " - Somente saldo Positivo";
    return texto;
}

Sql FiltroDeFabricantes()
{
    return "cliente.tpcad IN ('B', 'F', 'P')";
}

MemoriaDaPesquisa& MemoriaDaPesquisaAtual()
{
    static MemoriaDaPesquisa memoria;
    return memoria;
}

void est_DesativaFiltroPesquisa()
{
    MemoriaDaPesquisaAtual().filtro = {};
}
