#pragma once

#include "core/Campos.h"
#include "core/forms/FormPadraoECF.h"
#include "core/forms/Grade.h"
#include "platform/Formatos.h"
#include "pos/caixa/DevolucaoNoCaixa.h"
#include "pos/forms/cliente/BuscaDeCliente.h"
#include "pos/pagamento/Especies.h"

/// Takes goods back and pays for them: those chosen from a sale or, in return mode, the lines rung up.
class TFormDevolucVnd : public TFormPadraoECF {
public:
    explicit TFormDevolucVnd(Pdv& pdv);

    /// Whether the cashier left to ring the goods up, having no sale to choose them from.
    bool semCupom() const { return m_semCupom; }

private:
    void FormShow() override;
    void btnF7Click() override;
    bool FormKeyDown(QKeyCombination tecla) override;
    void defineColunas();
    using Busca = int (*)(Banco& banco, int origem, int numero);
    /// Loads the sale with the number that a field has, unless that was left empty.
    void buscaVenda(TAlignEdit* campo, Busca localiza, TAlignEdit* origem);
    void escolheVenda();
    void carregaVenda(int venda);
    void mostra(Devolucao devolucao);
    void defineCliente(const QString& digitado);
    void pedeQuantidade(const QString& inicio);
    void defineQuantidade(int indice, Currency quant);
    /// Of the sale; 0 without one.
    Currency pagoEm(const QString& especie) const
    {
        return m_devolucao.venda > 0 ? PagoDaVendaEm(m_caixa.banco, m_devolucao.venda, especie) : 0;
    }
    void mostraTotal() { lblTotal->setText(CurrToStr2(TotalItensDevolucao(m_devolucao))); }

    Pdv& m_pdv;
    Caixa& m_caixa = m_pdv.caixa;
    const bool m_itensLancados = m_caixa.venda.modoDevolucao;
    Devolucao m_devolucao;
    bool m_semCupom = false;
    bool m_achadaPelaNota = false; ///< Which another store may have numbered alike.
    TAlignEdit* edtVenda = cria<TAlignEdit>("edtVenda", {.maximo = 9, .numerico = true});
    TAlignEdit* edtCaixa = cria<TAlignEdit>("edtCaixa", {.maximo = 3, .numerico = true});
    TAlignEdit* edtNota = cria<TAlignEdit>("edtNota", {.maximo = 9, .numerico = true});
    TAlignEdit* edtSerie = cria<TAlignEdit>("edtSerie", {.maximo = 3, .numerico = true});
    TAlignEdit* edtCoo = cria<TAlignEdit>("edtCoo", {.maximo = 9, .numerico = true});
    TVisor* lblData = cria<TVisor>("lblData");
    TVisor* lblComprador = cria<TVisor>("lblComprador");
    TVisor* lblPagamento = cria<TVisor>("lblPagamento");
    tGrade<t_ItensDev>* gridItens = cria<tGrade<t_ItensDev>>("gridItens");
    TEditNum* edtQuant = cria<TEditNum>("edtQuant", {.decimais = 3, .maximo = 99'999});
    TGrupoOpcoes* edtReembolso =
        cria<TGrupoOpcoes>("edtReembolso", {.itens = {"1. Dinheiro", "2. " + creditoDaLoja}, .colunas = 2});
    TAlignEdit* edtCliente = cria<TAlignEdit>("edtCliente", entradaDeCliente);
    TVisor* edtNomeCliente = cria<TVisor>("edtNomeCliente");
    TVisor* lblTotal = cria<TVisor>("lblTotal", Qt::AlignRight);
};
