#pragma once

#include "platform/Banco.h"
#include "sales/Venda.h"

enum class LugarDoEstoque { Loja, Deposito, Ambos };

/// What the document's lines before this one take of the goods that it draws on, in base units, and the balance does
/// not show yet. A line not yet in the document, with `seq` 0, comes after all of them.
Currency QuantJaLancada(const tve_Venda& venda, const tve_Itens& item);

/// What this store, without its deposit, has of the line's size, colour and lot.
Currency SaldoNaLoja(Banco& banco, tve_Itens item);

/// Marks as `semEstoque` the unreleased lines that the balance does not cover, and answers whether there is none.
/// Lines already posted are left alone unless `incluiGravados`.
bool ve_CheckEstoqueDoDavPre(Banco& banco, tve_Venda& venda, LugarDoEstoque lugar, bool incluiGravados);

/// What the operator may do about the lines that are short.
struct OpcoesDeLiberacao {
    bool supervisor = true; ///< Have them released as they are.
    bool acoes = false;     ///< Cut them down to the balance, or cancel them.
};

/// Shows the new lines that are short of stock, if any, and answers whether the document may be finished.
[[nodiscard]] bool vnd_ChecaLiberacaoItensFinal(Banco& banco, tve_Venda& venda, OpcoesDeLiberacao opcoes = {});

/// A line that is short. The balances are in base units.
struct ItemEmFalta {
    tve_Itens item;
    Currency loja;
    Currency deposito;
    QString nome, un;   ///< Of a loose unit of it.
    Currency jaLancado; ///< What earlier lines of the document take of both.
    bool saldoAplicado = false;

    Currency saldo() const { return loja + deposito - jaLancado; }
    /// The balance in the line's packages: whole ones, unless it divides exactly.
    Currency quantDoSaldo() const;
};

/// The short lines of a document, while the operator deals with them. The document changes only on a release.
class ItensSemEstoque {
public:
    ItensSemEstoque(Banco& banco, tve_Venda& venda);

    const tve_Venda& venda() const { return m_venda; }
    const QList<ItemEmFalta>& linhas() const { return m_linhas; }

    void aplicaSaldo(int linha);
    void apaga(int linha);
    void apagaTudo();

    // Both need a supervisor, and end the operation without one.

    /// Carries out what was chosen for each line.
    void finaliza();
    /// Releases the lines still listed as they are. False when some were taken off the list: those stay short.
    bool libera();

private:
    void exigeSemSaldoAplicado(int linha) const;
    void deixaParaAsSeguintes(const tve_Itens& item, Currency quantBase);
    tve_Itens& itemDaVenda(const ItemEmFalta& linha);

    tve_Venda& m_venda;
    QList<ItemEmFalta> m_linhas;
    QList<ItemEmFalta> m_apagadas;
};
