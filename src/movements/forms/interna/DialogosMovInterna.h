#pragma once

#include "core/Tabelas.h"
#include "core/forms/FormConfRelat2.h"
#include "core/forms/FormRegLancto.h"
#include "movements/interna/ImportacaoMovInterna.h"
#include "movements/interna/SaldosMovInterna.h"

// The dialogs that ask where a movement's lines are to come from, and the one that shows those without stock.

/// Finds a saved movement.
class TFormPesquisaMovInterna : public TFormConfRelat2 {
public:
    TFormPesquisaMovInterna();

    /// The number chosen; 0 when the operator gave up.
    int escolhe() { return exibe() ? edtCodMovInt->inteiro() : 0; }

protected:
    /// What is looked up: the columns and captions of the fields beside the code and the date.
    struct Documento {
        QString titulo, rotulo;
        const TabelaDeDados& tabela;
        QString pessoa, rotuloDaPessoa, nome, rotuloDoNome;
    };

    explicit TFormPesquisaMovInterna(const Documento& documento);

private:
    void ProcessarRelat() override;

    TEditCodigo* edtCodMovInt = cria<TEditCodigo>("edtCodMovInt");
    TVisor* edtPessoaNome = cria<TVisor>("edtPessoaNome");
    TVisor* edtMovIntEmissao = cria<TVisor>("edtMovIntEmissao");
    TVisor* edtMovIntNome = cria<TVisor>("edtMovIntNome");
};

class TFormPesquisaPedidoCompra : public TFormPesquisaMovInterna {
public:
    TFormPesquisaPedidoCompra();
};

/// Finds a finished purchase by its invoice's number.
class TFormPesquisaCompra : public TFormConfRelat2 {
public:
    TFormPesquisaCompra();

    /// The purchase chosen; 0 when the operator gave up.
    int escolhe() { return exibe() ? edtCodCompraNF->inteiro() : 0; }

private:
    void ProcessarRelat() override;

    TAlignEdit* edtNumero = cria<TAlignEdit>("edtNumero", {.maximo = 12});
    TEditCodigo* edtCodCompraNF = cria<TEditCodigo>("edtCodCompraNF");
    TVisor* edtFornecNome = cria<TVisor>("edtFornecNome");
    TVisor* edtCompraVlr = cria<TVisor>("edtCompraVlr", Qt::AlignRight);
    TVisor* edtCompraDtEntrada = cria<TVisor>("edtCompraDtEntrada");
};

/// Asks for another store's shipment in transit.
class TFormEstMovInterna_Import : public TFormConfRelat2 {
public:
    TFormEstMovInterna_Import();

    int numero() const { return edtCodigo->inteiro(); }

private:
    void ProcessarRelat() override;

    TEditCodigo* edtCodigo = cria<TEditCodigo>("edtCodigo");
    TVisor* edtDtStatus = cria<TVisor>("edtDtStatus");
    TVisor* edtMovto = cria<TVisor>("edtMovto");
    TVisor* edtObs = cria<TVisor>("edtObs");
};

class TFormEstMovInterna_ImportCSV : public TFormConfRelat2 {
public:
    TFormEstMovInterna_ImportCSV();

    QString arquivo() const { return edtArq->texto(); }

private:
    void ProcessarRelat() override;

    TAlignEdit* edtArq = cria<TAlignEdit>("edtArq");
};

class TFormEstMovInterna_ItensVendidosPorFilial : public TFormConfRelat2 {
public:
    TFormEstMovInterna_ItensVendidosPorFilial();

    VendasDaFilial vendas() const { return {edtFilial->inteiro(), edtDt1->Data(), edtDt2->Data()}; }

private:
    void ProcessarRelat() override;

    TEditDate* edtDt1 = cria<TEditDate>("edtDt1", TEditDate::Passado);
    TEditDate* edtDt2 = cria<TEditDate>("edtDt2", TEditDate::Passado);
    TEditCodigo* edtFilial = cria<TEditCodigo>("edtFilial");
    TVisor* edtFilialNome = cria<TVisor>("edtFilialNome");
};

/// The imported lines that lack stock, which the operator may delete from the movement.
class TFormEstMovInternaChecaItem : public TFormRegLancto<ItemSemSaldo> {
public:
    explicit TFormEstMovInternaChecaItem(const TelaItensSemSaldo& tela);

    QList<qsizetype> apagados;

private:
    void FormShow() override { Foca(grid); }
    void procDelete() override { apagados << grid->atual()->indice; }
    void btnApagarTudoClick();
};
