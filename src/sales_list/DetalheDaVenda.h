#pragma once

#include "platform/Banco.h"

/// One line of a stored sale, as the stock ledger has it.
struct ItemVendido {
    qint64 chavePri = 0; ///< Its ledger row.
    int ordem = 0;       ///< From 1.
    int produto = 0;
    QString nome; ///< With its size and colour, where those are kept.
    QString situacao;
    QString un;
    QString codAux1, codAux2, codAux3;
    QString lote;
    Currency quant;
    Currency unitario;
    Currency descAcres;

    Currency total() const { return RoundToCurr(2, quant * unitario) + descAcres; }
};

/// All that the central database knows of one sale.
struct DetalheDaVenda {
    int codigo = 0;
    int codOff = 0;
    QDateTime data;
    QString cliente; ///< Code and name, and the item served when there is one.
    QString dependente;
    QString supervisor;
    QString vendedor; ///< "0003-NAME"; empty for none.
    QString condicao;
    QString obs;
    int nfceNumero = 0;
    int nfceSerie = 0;
    QString nfceChave;
    int coo = 0;
    QString dadosEcf;
    QDateTime cancelado;
    QString motivo;
    Currency descAcres; ///< The sale's own.
    Currency total;

    QList<ItemVendido> itens;
    Resultado itensCancelados{};
    Resultado parcelas{};
    Resultado pagamentos{};

    Currency descAcresItens() const;
    /// Before any discount.
    Currency totalItens() const { return total - descAcres - descAcresItens(); }
    bool pagaComCartao() const;
    /// Only a sale in force that has no fiscal document may have an item replaced, and only where the shop allows it.
    bool permiteSubstituirItem() const;
};

/// Throws when there is no such sale.
DetalheDaVenda CarregaDetalheDaVenda(Banco& banco, int venda);

/// The sale's card payments: modalidade, operadora, autorizacao and parcelas.
Resultado CartoesDaVenda(Banco& banco, int venda);

bool VendaEhPedido(Banco& banco, int venda);

/// The item columns that the logged user asked to see, in capitals.
QStringList ColunasOpcionaisDosItens(Banco& banco);
void GravaColunaOpcionalDosItens(Banco& banco, const QString& campo, bool visivel);
