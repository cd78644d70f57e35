/*
 * Gives messages one shared spelling for the places they send the operator to, as ready-made
 * strings with the steps parted by a comma and a blank. A text inserts the constant as it stands,
 * so a renamed menu is corrected here and not in the messages. Being `inline`, each constant is
 * one object however many files include it.
 */
#pragma once

#include <QString>

/// The ways through the menus that texts name, each whole and as the menus write it.
namespace Caminho {

// Three steps: the area, its menu and the command, as in "Retaguarda", "Estoque", "Balanço".
inline const QString cadastroDeProdutos = "Retaguarda, Produtos, Cadastro de Produtos";
inline const QString precificacaoAvulsa = "Retaguarda, Produtos, Precificação Avulsa";
inline const QString movimentacaoInterna = "Retaguarda, Estoque, Movimentação Interna";
inline const QString abrirMovimentacaoInterna = "Retaguarda, Estoque, Abrir Movimentação Interna";
inline const QString balanco = "Retaguarda, Estoque, Balanço";
inline const QString ordemDeProducao = "Retaguarda, Estoque, Ordem de Produção";
inline const QString transferenciaDeEstoque = "Retaguarda, Estoque, Transferência de Estoque";
inline const QString comprasEmAberto = "Retaguarda, Compras, Compras em Aberto";
inline const QString clientes = "Retaguarda, Vendas, Clientes";
inline const QString consultaDeVendas = "Retaguarda, Vendas, Consulta de Vendas";
inline const QString pedidosDeVenda = "Retaguarda, Vendas, Pedidos de Venda";
inline const QString dav = "Retaguarda, Vendas, DAV";
inline const QString lancamentoAvulsoAPagar = "Retaguarda, Financeiro, Lançamento Avulso a Pagar";
inline const QString quitacaoAReceber = "Retaguarda, Financeiro, Quitação a Receber";
inline const QString lancamentoAvulsoAReceber = "Retaguarda, Financeiro, Lançamento Avulso a Receber";
inline const QString quitacaoAPagar = "Retaguarda, Financeiro, Quitação a Pagar";
inline const QString notasFiscais = "Retaguarda, Fiscal, Notas Fiscais";

// Two steps from here on: the menu and the command. Code that splits a path can't count on a
// third.
inline const QString transacoes = "Venda, Transações";
inline const QString devolucao = "Venda, Devolução";
inline const QString importarDav = "Venda, Importar DAV";
inline const QString trocarOperador = "Caixa, Trocar Operador";
inline const QString tefFuncoes = "Utilitários, TEF - Funções";
inline const QString exportar = "Off-Line, Exportar";
inline const QString modoOnLine = "Off-Line, Modo On-Line";

} // namespace Caminho
