#pragma once

#include "core/AssinaturaDeProduto.h"
#include "platform/Banco.h"

// What is kept of the changes made to products.

/// A value that the logged user set for a product, for the pricing screens to show or apply later.
struct ProcessoArquivado {
    int codigo = 0;
    QString flagOp; ///< "P" a promotion, "V" a sale price, "C" a cost.
    Currency valor;
    QDateTime dt1, dt2; ///< A promotion's period.
};

/// Each user keeps one value for each product and kind.
void est_ArquivaProcesso(Banco& banco, const ProcessoArquivado& processo);
void est_ArquivaProcessos(Banco& banco, const QList<ProcessoArquivado>& processos);

/// Archives the new value of a product's field, in place of anyone's earlier one.
void est_ArquivaCampo(Banco& banco, int produto, const Atribuicao& campo);
void est_ArquivaCampos(Banco& banco, const QList<int>& produtos, const Atribuicoes& campos);

struct MudancaDeCadastro {
    int pk = 0;
    QString tabela;
    QString campo;
    QString valorAnterior;
    QString valorNovo;
};

void est_GravaLogCad(Banco& banco, const MudancaDeCadastro& mudanca);
void est_GravaLogsCad(Banco& banco, const QList<MudancaDeCadastro>& mudancas);

/// Renews the products' check codes from their rows as stored. Whoever writes a name, a price, a tax letter or a rate
/// calls it afterwards, in the same transaction.
void est_RenovaAssinatura(Banco& banco, const QList<int>& produtos);
void est_RenovaAssinatura(Banco& banco, int produto);

/// Gives products that were loaded with SQL, and so have neither, their registration and check code. A code that no
/// longer fits its product stays.
void est_RegistraProdutosCarregados(Banco& banco);

/// Notes that the product was counted now.
void est_GravaDataBalanco(Banco& banco, int produto);

/// Writes those columns of the product's invoice and production data.
void est_GravaEstOut(Banco& banco, int produto, const Atribuicoes& valores);

/// Whether the ledger has a movement of that package barcode.
bool est_EmbalagemMovimentada(Banco& banco, const QString& ean);
