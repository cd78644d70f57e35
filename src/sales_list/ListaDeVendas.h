#pragma once

#include "core/Campos.h"
#include "core/FiltroDeLista.h"
#include "fiscal_files/NotasPendentes.h"

FiltrosDeLista FiltrosDasVendas();

enum class BaseDoPeriodo { Emissao, ProcessamentoNFCe };
enum class PosicaoDaVenda { Geral, Confirmadas, Canceladas };
enum class PosicaoDaNFCe { Geral, EmContingencia, Autorizada, Cancelada, Inutilizada, AProcessar };

struct FiltroDeVendas {
    QDate inicio;
    QDate fim;
    BaseDoPeriodo base = BaseDoPeriodo::Emissao;
    PosicaoDaVenda posicao = PosicaoDaVenda::Geral;
    PosicaoDaNFCe posicaoNFCe = PosicaoDaNFCe::Geral;
    bool semSeriesExcluidas = false;
    FiltroEscolhido escolhido;
};

/// The sales made at the tills, one row each, by date and customer. With items, a row for each product of each sale.
Sql qryPesq(const FiltroDeVendas& filtro, bool comItens = false);

/// The rows of the list.
std::vector<Linha> ListaDeVendas(Banco& banco, const FiltroDeVendas& filtro);

/// The NFC-e that wait, of the stores that the list shows.
NotasPendentes PendentesDaLista(Banco& banco);

/// Gives the list's columns their titles, and hides those that are only for the actions.
void DescreveListaDeVendas(DescricoesDeCampos& campos);

/// The NFC-e series in use.
QStringList SeriesDeNFCe(Banco& banco);

/// Whether sales are made under a sale plan.
bool UsaPlanoDeVenda();

/// "À vista" or "A prazo", from `venda.condicao` as a till or an order writes it.
QString TextoDaCondicao(const QString& condicao);
