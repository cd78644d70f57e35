#pragma once

#include "support/TesteComLoja.h"
#include "till_state/Caixa.h"

#include <deque>

/// A till screen that remembers what it was told to show.
class TelaGravada : public TelaCaixa {
public:
    /// Whether a title holding this piece of text was shown.
    bool viu(const QString& trecho) const { return letreiros.join('\n').contains(trecho); }

    QStringList letreiros; ///< Two lines are joined by " / ".
    Currency total;
    std::vector<ItemDbf> itens;
    QString tabelaPreco;
    QDate dataMovimento;
    bool clienteVisivel = false;
    QString limiteCliente;
    bool offLine = false;
    QString legendaDoModo;
    bool contingencia = false;
    int trazidaParaFrente = 0;

    void mostraLetreiro(const Letreiro& letreiro) override;
    void mostraTotal(Currency valor) override { total = valor; }
    void acrescentaItem(const ItemDbf& item) override { itens.push_back(item); }
    void atualizaItem(const ItemDbf& item) override { itens.at(std::abs(item.item) - 1) = item; }
    void limpaVenda(bool) override { itens.clear(); }
    void mostraTabelaPreco(const QString& texto) override { tabelaPreco = texto; }
    void mostraDataMovimento(QDate data) override { dataMovimento = data; }
    void exibeCliente(bool visivel) override { clienteVisivel = visivel; }
    void mostraLimiteCliente(const QString& texto) override { limiteCliente = texto; }
    void mostraModo(bool semServidor, const QString& legenda) override;
    void mostraContingencia(bool ligada) override { contingencia = ligada; }
    void trazParaFrente() override { ++trazidaParaFrente; }
};

/// A supervisor who answers from a script. A release that the script did not foresee fails the test.
class SupervisorRoteirizado {
public:
    ~SupervisorRoteirizado();

    /// The next release's message must hold this piece of text.
    void libera(const QString& trecho, int codigo = LojaDemonstracao::supervisor, Currency valor = 0);
    void recusa(const QString& trecho);

    std::optional<Liberacao> responde(const PedidoLiberacao& pedido);
    std::vector<PedidoLiberacao> pedidos;

private:
    std::deque<std::pair<QString, std::optional<Liberacao>>> m_roteiro;
};

/// A fresh till, number 1, with its register closed and no fiscal printer.
class CaixaDeTeste {
protected:
    CaixaDeTeste();

    /// Opens a cash period without writing any movement; returns its number.
    int abreCaixa();
    /// Writes a key of config.ini, or of prn_conf.ini, and has the till read its settings again.
    void configura(const QString& chave, const QString& valor);
    void configuraPDV(const QString& chave, const QString& valor);

    TelaGravada tela;
    SupervisorRoteirizado supervisor;
    Caixa caixa;
    BaseOffLine& base = caixa.dmECF;
};

/// A till with empty tables and no database. It is off-line, and user 2, "CAIXA", works at store 1.
class TesteComCaixaSemBanco : public Teste, public CaixaDeTeste {
protected:
    TesteComCaixaSemBanco();
};

/// An on-line till of the demonstration shop, with the package published.
class TesteComCaixa : public TesteComLoja, public CaixaDeTeste {
protected:
    explicit TesteComCaixa(int produtos = LojaDemonstracao().produtos);

    /// Publishes again, after a test changed the central rows.
    void publica();
};
