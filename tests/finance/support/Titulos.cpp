/*
 * Inserts one open instalment into the table that matches its type, receivable or payable, and
 * returns the new code.
 */
#include "finance/support/Titulos.h"

#include "core/Dados.h"

int LancaTitulo(Banco& banco, const TituloDeTeste& titulo)
{
    const QString tabela = TabelasDe(titulo.tipo).parcelas;
    const int codigo = PegaProximoNumero(banco, tabela);
    // Nothing is paid yet, so valorab starts equal to valor; fprocesso stays null unless the
    // process is a settlement.
    banco.insere(tabela,
                 {{"codigo", codigo},
                  {"docto", titulo.docto},
                  {"parcela", titulo.parcela},
                  {"resp", titulo.resp},
                  {"emissao", Hoje()},
                  {"vencto", titulo.vencto},
                  {"valor", titulo.valor},
                  {"valorab", titulo.valor},
                  {"processo", titulo.processo},
                  {"fprocesso", titulo.deQuitacao ? Parametro("F") : std::nullopt},
                  {"portador", titulo.portador},
                  {"codfil", 1}});
    return codigo;
}
