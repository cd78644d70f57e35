#pragma once

#include "platform/Formatos.h"
#include "purchasing/forms/RegistroDeTelas.h"
#include "purchasing/forms/recebimento/FormCompraRecebimento.h"
#include "purchasing/forms/xml/FormCompraRecebimentoXML.h"
#include "purchasing/recebimento/Colunas.h"
#include "purchasing/recebimento/Leitura.h"
#include "purchasing/support/NotaDeFornecedor.h"
#include "purchasing/support/TesteDeCompras.h"
#include "purchasing/xml/Fornecedor.h"
#include "purchasing/xml/Importacao.h"
#include "stock/LinhasDeProduto.h"
#include "stock/TelasDeEstoque.h"
#include "support/Tela.h"

#include <QFileDialog>

/// Suppliers' invoices coming into the demonstration shop, with and without the screens.
class TesteDeXml : public TesteDeCompras {
protected:
    explicit TesteDeXml(int produtos = LojaDemonstracao().produtos)
        : TesteDeCompras(produtos)
    {
        RegistraTelasDeCompras();
        RegistraTela<TelaPesquisaProduto>([this](const auto&) { return LinhaDoProduto(banco, {m_escolhido}); });
    }

    void TearDown() override
    {
        if (qEnvironmentVariableIsEmpty("NFE_ESQUEMAS") && !HasFailure())
            GTEST_SKIP() << "The invoices were not checked: set NFE_ESQUEMAS to the folder of the official schemas.";
    }

    /// The file of an invoice that the official schema accepts.
    QString arquivoDe(const NotaDeFornecedor& nota, const QString& nome = "nota.xml")
    {
        EXPECT_EQ(nota.queixasDoEsquema(), "");
        return nota.grava(pasta + nome);
    }

    /// The file's receipt, with its supplier registered. An item without a link is product 3.
    Recebimento importa(const QString& arquivo)
    {
        const NotaDoFornecedor nota = LeNotaDoFornecedor(arquivo);
        ItensAssociados itens = ItensParaAssociar(nota);
        ClassificaItens(banco, itens, CadastraFornec(banco, nota.emitente));
        for (ItemAssociado& item : itens)
            item.produto = item.produto == 0 ? 3 : item.produto;
        return RecebimentoDaNota(banco, nota, itens);
    }

    /// The header, the totals and each line, to compare two receipts.
    static QStringList retrato(const Recebimento& compra)
    {
        QStringList textos{compra.refcia(), compra.serie, compra.chave, FormataData(compra.emissao),
                           compra.fornecedor.nome};
        for (const auto& [coluna, campo] : ColunasDaCompra::dosTotais)
            textos << coluna + (compra.declarado.*campo).texto();
        for (const ItemDeCompra& item : compra.itens) {
            textos << item.identificacao() << item.cfop << item.cst << item.codre;
            for (const auto& [coluna, campo] : ColunasDaCompra::doItem)
                textos << coluna + (item.*campo).texto();
            for (const auto& [coluna, campo] : ColunasDaCompra::daNota)
                textos << coluna + (item.daNota.*campo).value_or(-1).texto();
        }
        return textos;
    }

    /// In the receipt form: opens the import and runs the script there.
    static void naImportacao(const std::function<void()>& roteiro)
    {
        tela::aoAbrir<TFormCompraRecebimentoXML>([&](auto&) { roteiro(); });
        tela::atual().findChild<QAction*>("ImportardoXMLNFe1")->trigger();
    }

    static void carrega(const QString& arquivo)
    {
        tela::aoAbrir<QFileDialog>([&](auto&) {
            tela::controle<QLineEdit>("fileNameEdit").setText(arquivo);
            tela::digita("\n");
        });
        tela::tecla(Qt::Key_F2);
    }

    /// F6 on that row, choosing an existing product. The last answer is for a barcode of another product.
    void anexa(int linha, int produto, std::optional<bool> peloCodBarras = {}, std::optional<bool> passa = {})
    {
        m_escolhido = produto;
        tela::controle<GradeBase>("grid").vaiPara(linha);
        operador.escolhera("Opções:", OpcaoEscolhida{1, {}});
        operador.responde(QString("entra como %1.").arg(produto), true);
        if (peloCodBarras)
            operador.responde("utilizando o Código de Barras?", *peloCodBarras);
        if (passa)
            operador.responde("7899900000011 é do produto 1.CAFE", *passa);
        tela::tecla(Qt::Key_F6);
    }

    /// What the operator was told since the last call.
    QString novasMensagens() { return std::exchange(operador.mensagens, {}).join(u'\n'); }

private:
    int m_escolhido = 0;
};
