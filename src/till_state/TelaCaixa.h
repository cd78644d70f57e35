#pragma once

#include "offline/TabelasMovimento.h"

#include <QDate>

/// The till's title: one line alone in `lblTitleGeral1`, or two in `lblTitle1_1` and `lblTitle2_1`.
struct Letreiro {
    QString unica;
    QString superior;
    QString inferior;

    bool operator==(const Letreiro&) const = default;
};

/// The till screen, as the rules see it. This base shows nothing. What is shown must be painted before the call
/// returns, because long work follows.
class TelaCaixa {
public:
    virtual ~TelaCaixa() = default;

    virtual void mostraLetreiro(const Letreiro&) {}
    virtual void mostraTotal(Currency) {}
    /// What the last customer gets back, which the cashier may still be counting when the next one's first item is
    /// scanned. It shows until the second; 0 takes it away.
    virtual void mostraTrocoAnterior(Currency) {}
    /// Adds an item to the list and shows it as the last one entered.
    virtual void acrescentaItem(const ItemDbf&) {}
    /// Shows again an item that was repriced or cancelled.
    virtual void atualizaItem(const ItemDbf&) {}
    /// Back to the idle screen: no items, no price table, and a code field that only an open register enables.
    virtual void limpaVenda(bool /*caixaAberto*/) {}
    /// Adds a line of text to the item list and selects it. An amount other than 0 stands under those of the items.
    virtual void acrescentaLinha(const QString& /*texto*/, Currency /*valor*/) {}
    virtual void mostraTabelaPreco(const QString&) {}
    virtual void mostraDataMovimento(QDate) {}
    /// The customer's name and limit take the place of the operator's name.
    virtual void exibeCliente(bool) {}
    virtual void mostraLimiteCliente(const QString&) {}
    /// The off-line mark, and the caption of the menu item that offers the other mode.
    virtual void mostraModo(bool /*offLine*/, const QString& /*legendaDoMenu*/) {}
    virtual void mostraContingencia(bool) {}
    virtual void trazParaFrente() {}
};

/// The 2 x 40 display of the cashier's keyboard. Lines and columns count from 1.
class VisorTeclado {
public:
    static constexpr int colunas = 40;

    virtual ~VisorTeclado() = default;

    virtual void GoToXY(int linha, int coluna) = 0;
    virtual void DispStr(const QString& texto) = 0;
};
