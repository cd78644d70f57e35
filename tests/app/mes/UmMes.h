#pragma once

#include "app/mes/Caderno.h"
#include "app/support/TesteNoBalcao.h"
#include "nfe/support/TransmissorDeTeste.h"

/// As `pdv-admin init --regime` takes it.
enum class Regime { Simples = 1, Normal = 3 };

/// March 2026 in a new shop of either tax regime, with an office workstation and two tills. Each step presses the keys,
/// and writes in the `caderno` what it typed.
class UmMes : public TesteNoBalcao, public testing::WithParamInterface<Regime> {
protected:
    static constexpr int caixaDeNFCe = 1, caixaComEcf = 2, escritorio = 9;
    static QDate marco(int dia) { return {2026, 3, dia}; }
    static bool simples() { return GetParam() == Regime::Simples; }

    // Instalacao.cpp
    void montaALoja();
    /// Moves every clock to that hour of that day, and starts the program there.
    void vaiPara(int estacao, int dia, int hora);
    void guardaOsArquivos();

    // Mercadorias.cpp
    void cadastraPessoas();
    void cadastraMercadorias();
    void recebeOXmlDoArmazem();
    void digitaANotaDaDistribuidora();
    void produzBolos();
    void daPrecos();
    void imprimeEtiquetas();
    void transferePerdeEConta();
    void devolveADistribuidora();

    // Vendas.cpp
    void diaNoCaixaDeNFCe();
    void diaNoCaixaComEcf();
    void outroDiaNoCaixaComEcf();
    void pedidoFaturadoEFechado();
    void pedidoFaturadoEDesfeito();

    // FimDoMes.cpp
    void quitaAsContas();
    void geraOsArquivosFiscais();

    // Conciliacao.cpp
    void conciliaEstoque();
    void conciliaExtratos();
    void conciliaIcms();
    void conciliaItens();
    void conciliaSintegra();
    void conciliaSped();

    // Perguntas.cpp
    void conciliaPerguntas();

    Caderno caderno{.simples = simples()};

    using Campos = std::vector<std::pair<const char*, QString>>;

    /// Types each text in its control, or moves a combo to the item that begins with it, and presses Enter.
    static void preenche(const Campos& campos);
    /// Opens a screen from the menu, works it, and leaves it with Esc.
    template <class Form>
    void em(const QString& entrada, const Passo& roteiro)
    {
        SCOPED_TRACE(entrada.toStdString());
        tela::aoAbrir<Form>([&](Form& form) {
            roteiro();
            for (int vez = 0; vez < 3 && form.isVisible(); ++vez)
                tela::tecla(Qt::Key_Escape);
        });
        menu(entrada);
    }

    void fechaOCaixa(Currency naGaveta);
    /// With the slip of the bank's machine, typed.
    static void pagaNoCartao(int parcelas);
    void lancaPedido(const Cesta& cesta, const QString& desconto, int cliente = Pessoa::restaurante);
    /// The order that the list is on gets another item.
    void corrigeOPedido(const Porcao& porcao);
    void faturaOsPedidos();
    /// Prices whatever begins with that name.
    void precifica(const QString& nome, const Campos& precos);
    /// In the place of whoever is logged in.
    void entraOSupervisor();
    /// One on approval, which the customer does not keep.
    void emprestaEPegaDeVolta(int cliente, const QString& produto);
    /// Goods of that purchase go back to their supplier, with an NF-e that the shop's type and the purchase fill in.
    void devolve(int fornecedor, int compra, const Porcao& porcao);
    /// Runs the SQL that a section of the manual gives.
    void carregaDoManual(const QString& secao);

    std::optional<TransmissorDeTeste> m_transmissor;

private:
    struct Etiqueta {
        QString codBarras;
        QString preco;
    };

    void instalaEstacao(int estacao);
    void acertaOsRelogios(const QDateTime& momento);
    void finalizaCompra(int fornecedor, const std::vector<Currency>& parcelas);
    Currency vende(DocumentoAnotado documento, const Cesta& cesta);
    Currency vendeSemServidor(const DocumentoAnotado& documento, const Cesta& cesta);
    void vendeNoCartao(const DocumentoAnotado& documento, const Cesta& cesta);
    void quita(const QString& entrada, int pessoa, int parcelas, Currency valor);

    QString pastaCompartilhada() const { return pasta + "compartilhada/"; }
    QString arquivo(const QString& nome) const { return pasta + "arquivos/" + nome; }
    QStringList arquivosDoTransmissor(const QString& padrao) const;
    /// The files of the invoices and consumer's notes that stand.
    QStringList notasEmVigor() const;

    QList<Etiqueta> m_etiquetas;
};
