#pragma once

#include "platform/Sql.h"

/// A table of the central database, as lookups and registry forms see it. An area may describe others of its own.
struct TabelaDeDados {
    QString nome;
    QString titulo;
    /// What its list shows until the user chooses otherwise: first the code to type, then what it is searched by.
    QStringList colunas = {"codigo", "nome"};
    /// More columns for its select list, where the table is `t`.
    QString extras;
    /// What a registry form does not save blank or zero.
    QStringList obrigatorios;
    /// Its name for `checkCadDescart`, when a chain keeps it at the head office.
    QString cadastroDaMatriz;
    /// Products only: read with the current store's own prices and costs, when those are kept.
    bool porFilial = false;
};

/// The SELECT of every column of a table, its extras included, to which the caller appends a WHERE. A column may be
/// qualified by the table's name.
Sql SQL_CODIGO(const TabelaDeDados& tabela);

namespace Dados {

extern const TabelaDeDados tPessoa; ///< cliente
extern const TabelaDeDados tClidep;
extern const TabelaDeDados tCliEnd;
extern const TabelaDeDados tCliSegto;
extern const TabelaDeDados tCidades;
extern const TabelaDeDados tFiliais;
extern const TabelaDeDados tUsers;   ///< usuario
extern const TabelaDeDados tFunario; ///< at_funario
extern const TabelaDeDados tRota;    ///< at_rota

extern const TabelaDeDados tEstoque;
extern const TabelaDeDados tGrupo;
extern const TabelaDeDados tSubgrupo;
extern const TabelaDeDados tArtigo;
extern const TabelaDeDados tLinha;
extern const TabelaDeDados tColecao;
extern const TabelaDeDados tLocais;
extern const TabelaDeDados tSimilar;
extern const TabelaDeDados tTamanho; ///< grade
extern const TabelaDeDados tCor;
extern const TabelaDeDados tIndexador;
extern const TabelaDeDados tEmbalagem;
extern const TabelaDeDados tEstLote;
extern const TabelaDeDados tEstLoc;
extern const TabelaDeDados tEtiq_Cad;
extern const TabelaDeDados tMovint;
extern const TabelaDeDados tMovintc;
extern const TabelaDeDados tTransest;
extern const TabelaDeDados tProducao;
extern const TabelaDeDados tConsig; ///< at_consig

extern const TabelaDeDados tAliquota;
extern const TabelaDeDados tPisCof;
extern const TabelaDeDados tEstNatRecPisCof;
extern const TabelaDeDados tEstGen;
extern const TabelaDeDados tPlanoContaContabil; ///< fisco_planocontacontabil

extern const TabelaDeDados tPlanove; ///< at_planove
extern const TabelaDeDados tVenda;
extern const TabelaDeDados tAtPedido; ///< at_pedido
extern const TabelaDeDados tOrcPed;   ///< at_orcped
extern const TabelaDeDados tDavpre;
extern const TabelaDeDados tDavOp;
extern const TabelaDeDados tAt_Romaneio; ///< at_rneio
extern const TabelaDeDados tItemSeTipo;

extern const TabelaDeDados tReceber;
extern const TabelaDeDados tPagar;
extern const TabelaDeDados tCredito;
extern const TabelaDeDados tPort; ///< portador
extern const TabelaDeDados tAdmc;
extern const TabelaDeDados tChPagB;
extern const TabelaDeDados tPlanoDeContas; ///< gr_placon
extern const TabelaDeDados tCentroDeCusto; ///< gr_cntcusto

extern const TabelaDeDados tPedido;
extern const TabelaDeDados tCompra;
extern const TabelaDeDados tNf; ///< fc_nf

} // namespace Dados
